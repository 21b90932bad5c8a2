#include "tables/cuts/TableConstructorCrossSection.h"

#include "crosssections/SoilCut.h"
#include "results/ResultInfo.h"

TTableConstructorCrossSection::TTableConstructorCrossSection(const TResultData& Results, const TSoilCut& Cut,
                                                             QString Caption,
                                                             std::vector<TValueColumn> ValueColumns)
    : TTableConstructor(Results), FCrossSectionSoilElemList(Cut), FCaption(std::move(Caption)),
      FValueColumns(std::move(ValueColumns))
{
}

void TTableConstructorCrossSection::CreateRows()
{
    const TSoilCut& Cut = FCrossSectionSoilElemList;
    std::vector<int> Elements, RowCounts;
    for (int Piece = 0; Piece < Cut.Count(); ++Piece) {
        Elements.push_back(Cut.Pieces[Piece].Element);
        RowCounts.push_back(Cut[Piece].NrVisiblePoints());
    }
    FRows.emplace(DataModel(), std::move(Elements), RowCounts);
}

template <typename F>
void TTableConstructorCrossSection::AddPointColumn(const QString& Header, const QString& Unit, F ValueOf)
{
    const auto OfRow = [&Cut = FCrossSectionSoilElemList, ValueOf](const TElementColumnData& Row) {
        return ValueOf(Cut[Row.Element].PointIndex(Row.LocalEnumeration - 1));
    };
    AddColumn(FRows->MakeValueColumn(Header, Unit, TColumnDataAdaptorDouble(FRows->ByRow(OfRow))));
}

void TTableConstructorCrossSection::CreateColumns()
{
    TableManager().DefaultSearchColumn = &AddColumn(FRows->MakeSoilElementColumn());
    AddColumn(FRows->MakeSoilMaterialColumn()).Width = 0; // the second row of each element names it
    AddColumn(FRows->MakeClusterColumn());
    AddColumn(FRows->MakeLocalNumberColumn(TranslateText("Local number")));

    const TGenInfo& Project = DataModel().GenInfo;
    const double Factor = Project.GetConversionFactor(utDistance);
    for (const auto& [Quantity, Axis] :
         {std::pair(ctX, &TSvkPoint::X), {ctY, &TSvkPoint::Y}, {ctZ, &TSvkPoint::Z}})
        if (Quantity != ctZ || Project.Is3D)
            AddPointColumn(ColumnCaptionOf(Quantity), GetUnit(DataModel(), ctX),
                           [&Coords = FCrossSectionSoilElemList.Coords, Factor, Axis = Axis](int Point) {
                               return Factor * (Coords[Point].*Axis);
                           });
    for (const TValueColumn& Column : FValueColumns) {
        Q_ASSERT(Column.Values.size() == FCrossSectionSoilElemList.Coords.size());
        AddPointColumn(Column.Header, Column.Unit, [&Column](int Point) { return Column.Values[Point]; });
    }
}
