/*
 * Builds the table of soil results by node, stress point or element. The rows are created first,
 * then the header columns, then the value columns, which query the results through those rows.
 * Clusters for which a quantity is not to be displayed show no value. The cells refer to FRows, so
 * this object must outlive the columns.
 */
#include "tables/results/TableConstructorSoil.h"

#include "core/text/Translate.h"
#include "results/ResultInfo.h"
#include "results/ResultPoint.h"
#include "results/SkippedResults.h"
#include "results/SmoothedField.h"

namespace {

// ValueOf(Element, Local) is not called in the clusters that IsSkipped marks.
template <typename TFunction>
TCellSource SoilValues(const TElementColumnDataSoilElement& Rows, std::vector<bool> IsSkipped,
                       TFunction ValueOf)
{
    // Holds Rows by reference but its own copy of the marks, which are indexed by cluster index.
    // Local numbers start at 1 in the rows and at 0 in the queries.
    return Rows.ByRow([&Rows, IsSkipped = std::move(IsSkipped), ValueOf](const TElementColumnData& Row) {
        return IsSkipped[Rows.Cluster(Row)] ? TResultPoint::NoValue
                                            : ValueOf(Rows.SoilElement(Row), Row.LocalEnumeration - 1);
    });
}

} // namespace

TTableConstructorReportSoilElement::TTableConstructorReportSoilElement(const TResultData& Results,
                                                                       TOptions Options, TNSPType Kind,
                                                                       std::vector<int> Elements)
    : TTableConstructorReport(Results, std::move(Options)), FKind(Kind), FSoilElements(std::move(Elements))
{
    Q_ASSERT(Kind == nspNode || Kind == nspStressPoint || Kind == nspSoilElement);
}

// Needs the rows, so it may be called only after CreateRows. Number counts from 1, the mesh from
// 0. A node is given with the row's element, since several elements can share it.
std::optional<TNodeStressPoint> TTableConstructorReportSoilElement::CurvePointOf(int Row) const
{
    const TMesh& Mesh = DataModel().Mesh;
    const TElementColumnData& Item = FRows->Items(Row);
    const int Index = FRows->Number(Item) - 1;
    if (FKind == nspNode)
        return TNodeStressPoint(Mesh.Node(Index), Mesh.Element(FRows->SoilElement(Item)));
    if (FKind == nspStressPoint)
        return Mesh.StressPoint(Index);
    return std::nullopt;
}

void TTableConstructorReportSoilElement::CreateRows()
{
    // The list is moved out, so FSoilElements is no longer usable afterwards.
    FRows.emplace(DataModel(), std::move(FSoilElements), FKind);
}

void TTableConstructorReportSoilElement::CreateColumns()
{
    TableManager().DefaultSearchColumn = &AddColumn(FRows->MakeSoilElementColumn());
    TColumn& Material = AddColumn(FRows->MakeSoilMaterialColumn());
    if (FKind != nspSoilElement) {
        Material.Width = 0; // the second row of each element names it
        AddColumn(FRows->MakeClusterColumn());
        AddColumn(
            FRows->MakeNumberColumn(FKind == nspNode ? TranslateText("Node") : TranslateText("Stress point"),
                                    &TElementColumnDataList::Number));
        AddLocalNumberColumn(*FRows);
    }
    // One row per cluster is enough to try each material that the table lists.
    AddContourTypeColumns(*FRows, FKind, FRows->FirstRowsOfClusters());
    if (FKind == nspSoilElement)
        AddColumn(FRows->MakeClusterColumn());
}

TColumnDataAdaptor TTableConstructorReportSoilElement::ValueAdaptor(const TResultColumn& Column) const
{
    const TContourType Quantity = Column.Quantity;
    std::vector<bool> IsSkipped;
    // Must follow the order of the model's clusters, as the marks are looked up by index.
    for (const TCluster& Cluster : DataModel().Clusters)
        IsSkipped.push_back(DoSkipResultDisplay(DataModel(), {Quantity, Column.Parameter}, Cluster));

    const TQueryOptions Options{.IsSmoothed = Smoothed() && FKind == nspNode,
                                .Parameter = Column.Parameter,
                                .NoStateParameterResult = std::numeric_limits<double>::infinity()};
    const TResultQuery Query(Results(), Quantity, Options);
    // The query is copied into the lambda, because the local one ends with this method while the
    // cells are read later.
    TColumnDataAdaptorDouble Adaptor(
        SoilValues(*FRows, IsSkipped, [Query, Kind = FKind](int Element, int Local) {
            return Query.Value({Kind, Element, Local});
        }));
    // Where elements share node values that are not stored per node, a bulk read builds one field
    // and takes its cells from that instead of querying each. The shared pointer keeps the field
    // alive as long as the cell source.
    if (Query.SharesNodeValues() && !IsStoredPerNode(Quantity))
        Adaptor.BulkValues = [=, this] {
            const auto Field = std::make_shared<TSmoothedField>(Results(), Quantity, Options);
            return SoilValues(*FRows, IsSkipped,
                              [Field](int Element, int Local) { return Field->At(Element, Local); });
        };
    return Adaptor;
}
