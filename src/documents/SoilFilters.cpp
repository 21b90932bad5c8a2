#include "documents/SoilFilters.h"

#include "documents/PlotFilters.h"
#include "documents/VisualizationData.h"
#include "model/mesh/SoilElem.h"
#include "project/OutputProjectManager.h"
#include "results/SkippedResults.h"
#include "results/SmoothedField.h"

namespace {

void TestElements(TFilterRun& Run, const std::function<bool(int)>& Verdict)
{
    Run.Test({TEntityKind::SoilElem, Run.Document.DataModel().Mesh.ElementCount()}, Verdict);
}

void TestNodes(TFilterRun& Run, const std::function<bool(int)>& Verdict)
{
    Run.Test({TEntityKind::Node, int(Run.Outcomes.size())}, Verdict);
}

void TestStressPoints(TFilterRun& Run, const std::function<bool(int)>& Verdict)
{
    Run.Test({TEntityKind::StressPoint, Run.Document.DataModel().Mesh.StressPointCount()}, Verdict);
}

// The clusters in which the quantity does not apply.
std::vector<std::uint8_t> SkippedClusters(const TFilterRun& Run)
{
    const TDataModel& Model = Run.Document.DataModel();
    std::vector<std::uint8_t> Skipped;
    for (const TCluster& Cluster : Model.Clusters)
        Skipped.push_back(DoSkipResultDisplay(Model, {Run.Quantity, Run.Options.Parameter}, Cluster));
    return Skipped;
}

// A node by itself has no stresses or strains; it then takes the value that its label shows, or will show
// once its soil is visible again.
std::vector<double> ValuesPerNode(const TFilterRun& Run)
{
    const TPlotContext Context = Run.Document.Visualization().Context();
    const TMesh& Mesh = Context.Mesh;
    const std::vector<std::uint8_t> Skipped = SkippedClusters(Run);
    const auto RankOf = [&](int Element) {
        if (!Mesh.IsActive(Element))
            return 0;
        return !Context.IsElementShown(Element) ? 1 : Skipped[Mesh.ClusterOf(Element)] ? 2 : 3;
    };
    std::vector<TResultEntity> Places(Mesh.NodeCount());
    for (int Node = 0; Node < Mesh.NodeCount(); ++Node)
        Places[Node] = TResultEntity::Node(Node);
    std::vector<std::uint8_t> Ranks(Places.size());
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element) {
        const int Rank = RankOf(Element);
        for (int Local = 0; const int Node : Mesh.ElementNodes(Element)) {
            if (Rank > Ranks[Node]) {
                Ranks[Node] = Rank;
                Places[Node] = TResultEntity::SoilNode(Element, Local);
            }
            ++Local;
        }
    }
    std::vector<double> Values(Places.size());
    Run.Query().Values(Places, Values);
    return Values;
}

TResultEntity SoilStressPointAt(const TMesh& Mesh, int Index)
{
    const int PerElement = Mesh.ElementType().NrStressPoints;
    return TResultEntity::SoilStressPoint(Index / PerElement, Index % PerElement);
}

} // namespace

void RunElementBoxFilter(TFilterRun& Run)
{
    const TMesh& Mesh = Run.Document.DataModel().Mesh;
    const double Factor = Run.Document.LengthFactor();
    TestElements(Run, [&](int Element) {
        TValueSpan Span;
        for (const int Node : Mesh.ElementNodes(Element))
            Span.Add(Factor * Run.Filter.Coordinate(Mesh.Coords()[Node], Run.Filter.UsedContourType));
        return Run.Filter.FilterValues(Span.Min, Span.Max);
    });
}

void RunElementValueFilter(TFilterRun& Run)
{
    const TResultQuery Query = Run.Query();
    TestElements(Run, [&](int Element) {
        return Run.Filter.FilterValue(Query.Value(TResultEntity::SoilElement(Element)));
    });
}

void RunElementNodeRangeFilter(TFilterRun& Run)
{
    const TMesh& Mesh = Run.Document.DataModel().Mesh;
    const TSmoothedField Field(Run.Document.ProjectManager().ResultData(), Run.Quantity, Run.Options);
    const std::vector<std::uint8_t> Skipped = SkippedClusters(Run);
    TestElements(Run, [&](int Element) {
        TValueSpan Span;
        for (int Local = 0; Local < Mesh.ElementType().NrNodes && !Skipped[Mesh.ClusterOf(Element)]; ++Local)
            Span.Add(Field.At(Element, Local));
        return Run.Filter.FilterValues(Span.Min, Span.Max);
    });
}

void RunNodePositionFilter(TFilterRun& Run)
{
    const TMesh& Mesh = Run.Document.DataModel().Mesh;
    const double Factor = Run.Document.LengthFactor();
    TestNodes(Run, [&](int Node) { return Run.Filter.FilterCoordinate(Factor * Mesh.Coords()[Node]); });
}

void RunNodeValueFilter(TFilterRun& Run)
{
    const std::vector<double> Values = ValuesPerNode(Run);
    TestNodes(Run, [&](int Node) { return Run.Filter.FilterValue(Values[Node]); });
}

void RunStressPointPositionFilter(TFilterRun& Run)
{
    const TMesh& Mesh = Run.Document.DataModel().Mesh;
    const double Factor = Run.Document.LengthFactor();
    TestStressPoints(Run, [&](int Point) {
        return Run.Filter.FilterCoordinate(Factor * Mesh.StressPoint(Point).Coord());
    });
}

void RunStressPointValueFilter(TFilterRun& Run)
{
    const TMesh& Mesh = Run.Document.DataModel().Mesh;
    const TResultQuery Query = Run.Query();
    TestStressPoints(
        Run, [&](int Point) { return Run.Filter.FilterValue(Query.Value(SoilStressPointAt(Mesh, Point))); });
}

void RunStressPointPrincipalFilter(TFilterRun& Run)
{
    const TMesh& Mesh = Run.Document.DataModel().Mesh;
    const TResultQuery Query = Run.Query();
    TestStressPoints(Run, [&](int Point) {
        const TSvkPoint V = Query.Vector(SoilStressPointAt(Mesh, Point));
        return Run.Filter.FilterValues(std::min({V.X, V.Y, V.Z}), std::max({V.X, V.Y, V.Z}));
    });
}
