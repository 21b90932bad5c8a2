/*
 * Builds a result table for pieces of cut structures, with a block of rows for each piece and a
 * row for each of its points. CreateRows must run before CreateColumns, because the columns and
 * ValuesOf use FRows. Each requested quantity becomes a column whose values are looked up once,
 * when the column is made.
 */
#include "tables/cuts/TableConstructorCSStructure.h"

#include "core/text/Translate.h"
#include "crosssections/CutQuery.h"
#include "results/FailedQuery.h"
#include "results/ResultInfo.h"

TTableConstructorCSStructure::TTableConstructorCSStructure(const TResultData& Results,
                                                           TCrossSectionStructureList Pieces,
                                                           TTableConstructorReport::TOptions Options)
    : TTableConstructor(Results), FCSStructureList(std::move(Pieces)), FOptions(std::move(Options))
{
}

void TTableConstructorCSStructure::CreateRows()
{
    std::vector<TElementColumnDataStructureElement::TItem> Blocks;
    std::vector<int> RowCounts;
    for (const TCrossSectionStructure& Piece : FCSStructureList) {
        // Blocks and RowCounts follow the order of FCSStructureList, so that ValuesOf can pass the
        // index of a piece to FirstRowOf.
        Blocks.push_back({Piece.Structure});
        RowCounts.push_back(Piece.NrPoints());
    }
    FRows.emplace(DataModel(), Blocks, RowCounts);
}

void TTableConstructorCSStructure::CreateColumns()
{
    TableManager().DefaultSearchColumn = &AddColumn(FRows->MakeStructuralElementColumn());
    AddColumn(FRows->MakeLocalNumberColumn(TranslateText("Number")));
    for (const TContourType Quantity : FOptions.ContourTypes)
        AddColumn(
            FRows->MakeValueColumn(ColumnCaptionOf(Quantity), GetUnit(DataModel(), Quantity),
                                   TColumnDataAdaptorDouble(PerRow(
                                       [Values = ValuesOf(Quantity)](int Row) { return Values[Row]; }))));
}

std::vector<double> TTableConstructorCSStructure::ValuesOf(TContourType Quantity) const
{
    // NAN stays wherever no value is found; a quantity that the results lack still gets its
    // column, filled with NAN.
    std::vector<double> Values(FRows->Count(), NAN);
    if (!Results().IsContourTypePresent(Quantity))
        return Values;
    // No result of a structure depends on the direction of the cut.
    const TCutQuery Query(Results(), {}, Quantity, {.IsSmoothed = FOptions.Smoothed});
    for (int Piece = 0; Piece < std::ssize(FCSStructureList); ++Piece)
        try {
            // Values are written point by point, so those found before an exception are kept, and
            // the next pieces still get their turn.
            std::ranges::transform(FCSStructureList[Piece].Points, Values.begin() + FRows->FirstRowOf(Piece),
                                   [&](const TCSStructurePoint& Point) { return Query.Value(Point); });
        } catch (const ESvkException&) { // this kind of structure does not have the quantity
            TakeFailedQuery();
        }
    return Values;
}
