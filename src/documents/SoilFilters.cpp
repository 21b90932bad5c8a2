/*
 * Chooses the filters that suit the current soil plot and carries them out. SoilFilters goes by
 * display type, quantity and plot type, and offers functions that later receive the user's
 * criterion. Each of those defined here hands ApplyFilter a verdict on one element, node or stress
 * point. Verdicts run on several threads, so the queries, fields and tables they share are made
 * before ApplyFilter is called.
 */
#include "documents/SoilFilters.h"

#include "catalogue/PlotTypeFacts.h"
#include "catalogue/ReportCatalogue.h"
#include "documents/PlotFilters.h"
#include "documents/VisualizationData.h"
#include "model/mesh/SoilElem.h"
#include "project/OutputProjectManager.h"
#include "results/SkippedResults.h"
#include "results/SmoothedField.h"

namespace {

// The clusters in which the quantity does not apply.
std::vector<std::uint8_t> SkippedClusters(const TVisualizationData& Document)
{
    const TDataModel& Model = Document.DataModel();
    const TDisplayManager& Display = Document.DisplayManager();
    // One entry per cluster in the order of Model.Clusters, so that ClusterOf can index it.
    std::vector<std::uint8_t> Skipped;
    for (const TCluster& Cluster : Model.Clusters)
        Skipped.push_back(DoSkipResultDisplay(Model, {Display.Quantity(), Display.Parameter}, Cluster));
    return Skipped;
}

// A node by itself has no stresses or strains; it then takes the value that its label shows, or will show
// once its soil is visible again.
std::vector<double> ValuesPerNode(const TVisualizationData& Document)
{
    const TPlotContext Context = Document.Visualization().Context();
    const TMesh& Mesh = Context.Mesh;
    const std::vector<std::uint8_t> Skipped = SkippedClusters(Document);
    // Ranks how well an element can speak for its nodes: 0 if inactive, 1 if active but hidden, 2
    // if shown where the quantity does not apply, 3 if shown with a value.
    const auto RankOf = [&](int Element) {
        if (!Mesh.IsActive(Element))
            return 0;
        return !Context.IsElementShown(Element) ? 1 : Skipped[Mesh.ClusterOf(Element)] ? 2 : 3;
    };
    std::vector<TResultEntity> Places(Mesh.NodeCount());
    // Nodes that touch no active element keep this entry and are queried as bare nodes.
    for (int Node = 0; Node < Mesh.NodeCount(); ++Node)
        Places[Node] = TResultEntity::Node(Node);
    // All start at 0, so an inactive element never replaces the bare node.
    std::vector<std::uint8_t> Ranks(Places.size());
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element) {
        const int Rank = RankOf(Element);
        for (int Local = 0; const int Node : Mesh.ElementNodes(Element)) {
            // Only a higher rank wins, so among equals the first element stays. If elements 4, 7
            // and 9 share a node with ranks 1, 3 and 3, the node takes its value from element 7.
            if (Rank > Ranks[Node]) {
                Ranks[Node] = Rank;
                Places[Node] = TResultEntity::SoilNode(Element, Local);
            }
            ++Local;
        }
    }
    std::vector<double> Values(Places.size());
    // Values come back in the order of Places, so the node number is the index.
    QueryOf(Document).Values(Places, Values);
    return Values;
}

TResultEntity SoilStressPointAt(const TMesh& Mesh, int Index)
{
    // Stress points are numbered element by element: with 12 in each, index 30 is point 6 of
    // element 2, both counted from 0.
    const int PerElement = Mesh.ElementType().NrStressPoints;
    return TResultEntity::SoilStressPoint(Index / PerElement, Index % PerElement);
}

// ---- Soil elements ----

void FilterElementBoxes(TVisualizationData& Document, const TCoordinatesFilter& Filter)
{
    const TMesh& Mesh = Document.DataModel().Mesh;
    const double Factor = Document.LengthFactor();
    ApplyFilter(Document, Filter, {TEntityKind::SoilElem, Mesh.ElementCount()}, [&](int Element) {
        TValueSpan Span;
        // The element is judged by the span of its nodes along the filter's coordinate, in the
        // length unit of the plot. Nodes at 2, 3 and 5 give 2 to 5.
        for (const int Node : Mesh.ElementNodes(Element))
            Span.Add(Factor * Filter.Coordinate(Mesh.UpdatedCoords()[Node], Filter.UsedContourType));
        return Filter.FilterValues(Span.Min, Span.Max);
    });
}

void FilterElementValues(TVisualizationData& Document, const TValueFilter& Filter)
{
    const TResultQuery Query = QueryOf(Document);
    ApplyFilter(
        Document, Filter, {TEntityKind::SoilElem, Document.DataModel().Mesh.ElementCount()},
        [&](int Element) { return Filter.FilterValue(Query.Value(TResultEntity::SoilElement(Element))); });
}

void FilterElementNodeRanges(TVisualizationData& Document, const TValueFilter& Filter)
{
    const TMesh& Mesh = Document.DataModel().Mesh;
    const TDisplayManager& Display = Document.DisplayManager();
    const TSmoothedField Field(Document.ProjectManager().ResultData(), Display.Quantity(),
                               Display.QueryOptions());
    const std::vector<std::uint8_t> Skipped = SkippedClusters(Document);
    ApplyFilter(Document, Filter, {TEntityKind::SoilElem, Mesh.ElementCount()}, [&](int Element) {
        TValueSpan Span;
        // The cluster test does not depend on Local, so an element adds all its nodes or none. In
        // a skipped cluster the span stays NaN, which the filter takes as no value.
        for (int Local = 0; Local < Mesh.ElementType().NrNodes && !Skipped[Mesh.ClusterOf(Element)]; ++Local)
            Span.Add(Field.At(Element, Local));
        return Filter.FilterValues(Span.Min, Span.Max);
    });
}

// ---- Nodes and stress points ----

void FilterNodeValues(TVisualizationData& Document, const TValueFilter& Filter)
{
    // Worked out for all nodes at once, as the best element for a node is known only after a pass
    // over the whole mesh.
    const std::vector<double> Values = ValuesPerNode(Document);
    ApplyFilter(Document, Filter, {TEntityKind::Node, int(Values.size())},
                [&](int Node) { return Filter.FilterValue(Values[Node]); });
}

void FilterStressPointPositions(TVisualizationData& Document, const TCoordinatesFilter& Filter)
{
    const TMesh& Mesh = Document.DataModel().Mesh;
    const double Factor = Document.LengthFactor();
    ApplyFilter(Document, Filter, {TEntityKind::StressPoint, Mesh.StressPointCount()}, [&](int Point) {
        return Filter.FilterCoordinate(Factor * Mesh.StressPoint(Point).Coord(true));
    });
}

void FilterStressPointValues(TVisualizationData& Document, const TValueFilter& Filter)
{
    const TMesh& Mesh = Document.DataModel().Mesh;
    const TResultQuery Query = QueryOf(Document);
    ApplyFilter(Document, Filter, {TEntityKind::StressPoint, Mesh.StressPointCount()},
                [&](int Point) { return Filter.FilterValue(Query.Value(SoilStressPointAt(Mesh, Point))); });
}

void FilterPrincipalValues(TVisualizationData& Document, const TValueFilter& Filter)
{
    const TMesh& Mesh = Document.DataModel().Mesh;
    const TResultQuery Query = QueryOf(Document);
    ApplyFilter(Document, Filter, {TEntityKind::StressPoint, Mesh.StressPointCount()}, [&](int Point) {
        // The three components are not assumed to be sorted: -120, -80 and -95 are judged as the
        // span from -120 to -80.
        const TSvkPoint V = Query.Vector(SoilStressPointAt(Mesh, Point));
        return Filter.FilterValues(std::min({V.X, V.Y, V.Z}), std::max({V.X, V.Y, V.Z}));
    });
}

} // namespace

TFilterList SoilFilters(TVisualizationData& Document)
{
    const TDisplayManager& Display = Document.DisplayManager();
    // The type of Apply is kept, as its filter parameter selects the OfferFilter overload for
    // values or for coordinates.
    const auto Offer = [&](TFilterWholeOne WholeOrOne, auto Apply) {
        return OfferFilter(Document, WholeOrOne, Apply);
    };
    // Comes before the switch, so these plots get no filters, whatever the facts of their plot
    // type say.
    if (Display.DisplayType().ID == riConnectivityPlot || Display.DisplayType().HasPlasticPoints())
        return {};
    // Mesh quality has one value per element, so elements are filtered whatever the plot type.
    if (IsMeshQualityContourType(Display.Quantity()))
        return ListOfFilters(Offer(fwoWhole, FilterElementBoxes), Offer(fwoWhole, FilterElementValues));

    // In these cases fwoWhole goes with filters that judge a span, where an item can lie partly
    // inside the limits. Items with a single value or position get fwoNoQuestion.
    switch (FactsOf(Display.PlotType()).Filtered) {
    case TFilteredItems::AnyElements:
        return ListOfFilters(Offer(fwoWhole, FilterElementBoxes));
    case TFilteredItems::Nodes:
        return ListOfFilters(Offer(fwoNoQuestion, FilterNodePositions),
                             Offer(fwoNoQuestion, FilterNodeValues));
    case TFilteredItems::Elements:
        // Quantities of the mesh or geometry have one value per element; others vary over its
        // nodes and need the range.
        return ListOfFilters(Offer(fwoWhole, FilterElementBoxes),
                             IsMeshQualityOrGeometryContourType(Display.Quantity())
                                 ? Offer(fwoNoQuestion, FilterElementValues)
                                 : Offer(fwoWhole, FilterElementNodeRanges));
    case TFilteredItems::StressPoints:
        // With three principal axes a point has three values, so their span is judged instead of
        // one number.
        return ListOfFilters(Offer(fwoNoQuestion, FilterStressPointPositions),
                             Display.Is3AxesPrincipalDirections() &&
                                     Is(Display.PlotType(), TPlotTrait::HasDirections)
                                 ? Offer(fwoWhole, FilterPrincipalValues)
                                 : Offer(fwoNoQuestion, FilterStressPointValues));
    case TFilteredItems::StructureElements:
    case TFilteredItems::None:
        break;
    }
    return {};
}
