/*
 * Lists the visible points of the chosen pieces of a soil cut, one row each, grouped by element.
 * CreateRows goes through the pieces once, collecting the point index of every row in FPoints and
 * the number of rows per element in FRows. CreateColumns relies on both, so the rows must be made
 * first: each coordinate or value column turns its row into a point index through FPoints and then
 * reads the data of that point. Coordinates are converted to display units here, while the values
 * of the extra columns are shown as they were passed in.
 */
#include "tables/cuts/TableConstructorCrossSection.h"

#include "crosssections/SoilCut.h"
#include "results/ResultInfo.h"

#include <numeric>

namespace {

std::vector<int> AllPiecesOf(const TSoilCut& Cut)
{
    std::vector<int> Pieces(Cut.Count());
    std::iota(Pieces.begin(), Pieces.end(), 0);
    return Pieces;
}

} // namespace

TTableConstructorCrossSection::TTableConstructorCrossSection(const TResultData& Results, const TSoilCut& Cut,
                                                             QString Caption,
                                                             std::vector<TValueColumn> ValueColumns,
                                                             std::optional<std::vector<int>> Pieces)
    : TTableConstructor(Results), FCrossSectionSoilElemList(Cut),
      FPieces(Pieces ? std::move(*Pieces) : AllPiecesOf(Cut)), FCaption(std::move(Caption)),
      FValueColumns(std::move(ValueColumns))
{
}

void TTableConstructorCrossSection::CreateRows()
{
    const TSoilCut& Cut = FCrossSectionSoilElemList;
    std::vector<int> Elements, RowCounts;
    for (const int Piece : FPieces) {
        // A curved element may have several in a row.
        if (const int Element = Cut.Pieces[Piece].Element; Elements.empty() || Elements.back() != Element) {
            // Only neighbouring pieces are merged. Pieces of elements 5, 5 and 8 with 3, 3 and 4
            // visible points give Elements {5, 8} and RowCounts {6, 4}, and FPoints gets 10
            // entries in the same order.
            Elements.push_back(Element);
            RowCounts.push_back(0);
        }
        RowCounts.back() += Cut[Piece].NrVisiblePoints();
        for (int Point = 0; Point < Cut[Piece].NrVisiblePoints(); ++Point)
            FPoints.push_back(Cut[Piece].PointIndex(Point));
    }
    FRows.emplace(DataModel(), std::move(Elements), RowCounts);
}

template <typename F>
void TTableConstructorCrossSection::AddPointColumn(const QString& Header, const QString& Unit, F ValueOf)
{
    const auto OfRow = [&Points = FPoints, ValueOf](int Row) { return ValueOf(Points[Row]); };
    AddColumn(FRows->MakeValueColumn(Header, Unit, TColumnDataAdaptorDouble(PerRow(OfRow))));
}

void TTableConstructorCrossSection::CreateColumns()
{
    TableManager().DefaultSearchColumn = &AddColumn(FRows->MakeSoilElementColumn());
    AddColumn(FRows->MakeSoilMaterialColumn()).Width = 0; // the second row of each element names it
    AddColumn(FRows->MakeClusterColumn());
    AddColumn(FRows->MakeLocalNumberColumn(TranslateText("Local number")));

    const TGenInfo& Project = DataModel().GenInfo;
    const double Factor = Project.GetConversionFactor(utDistance);
    // All axes are lengths and share the unit of ctX; Z gets a column in 3D projects only.
    for (const auto& [Quantity, Axis] :
         {std::pair(ctX, &TSvkPoint::X), {ctY, &TSvkPoint::Y}, {ctZ, &TSvkPoint::Z}})
        if (Quantity != ctZ || Project.Is3D)
            AddPointColumn(ColumnCaptionOf(Quantity), GetUnit(DataModel(), ctX),
                           [&Coords = FCrossSectionSoilElemList.Coords, Factor, Axis = Axis](int Point) {
                               return Factor * (Coords[Point].*Axis);
                           });
    for (const TValueColumn& Column : FValueColumns) {
        // Values are looked up by point of the whole cut and not by row, so the sizes must agree
        // even if FPieces lists just a few pieces.
        Q_ASSERT(Column.Values.size() == FCrossSectionSoilElemList.Coords.size());
        AddPointColumn(Column.Header, Column.Unit, [&Column](int Point) { return Column.Values[Point]; });
    }
}
