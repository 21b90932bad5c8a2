/*
 * Narrows a structures view by position or by value. StructureFilters looks at the display type
 * and plot type and offers the functions that fit. Each of these collects the leaves of the view,
 * either structures, nodes or stress points, and hands ApplyFilter a verdict for one leaf.
 * Structures are judged by one value or by the span over their nodes, points by the places at
 * which they have a value.
 */
#include "documents/structures/StructureFilters.h"

#include "catalogue/PlotTypeFacts.h"
#include "catalogue/ReportCatalogue.h"
#include "documents/PlotFilters.h"
#include "documents/structures/VisualizationDataStructures.h"
#include "results/ResultQuery.h"

#include <map>

namespace {

// The cast holds because these functions are offered only by StructureFilters, which takes a
// structures document.
const TViewStructures& StructuresOf(const TVisualizationData& Document)
{
    return static_cast<const TVisualizationDataStructures&>(Document).Structures();
}

void FilterStructures(TVisualizationData& Document, const TValueFilter& Filter,
                      const std::function<bool(const TStructure&)>& Verdict)
{
    // Leaves are the GlobalIDs of the structures in this view. Find is dereferenced without a
    // test, since the IDs come from the same list.
    const TStructureList& All = Document.DataModel().Structures;
    std::vector<int> IDs;
    for (const TStructure& Structure : StructuresOf(Document).In(All))
        IDs.push_back(Structure.GlobalID);
    ApplyFilter(Document, Filter, TLeafRange::Of(TEntityKind::Structure, IDs),
                [&](int ID) { return Verdict(*All.Find(ID)); });
}

// The places at which each leaf has a value. A node has one per element.
using TPlacesOfLeaves = std::map<int, std::vector<TResultEntity>>;

// A leaf passes if one of its places does.
void FilterPoints(TVisualizationData& Document, const TValueFilter& Filter, TEntityKind Kind,
                  const TPlacesOfLeaves& Places, const std::function<bool(const TResultEntity&)>& Verdict)
{
    // The keys of a map are sorted and unique, so a node shared by several structures is a single
    // leaf.
    const auto Keys = Places | std::views::keys;
    const std::vector<int> Leaves(Keys.begin(), Keys.end());
    // Example: a node with the values 3 and 8 in two structures passes a filter from 5 to 10,
    // because of the 8.
    ApplyFilter(Document, Filter, TLeafRange::Of(Kind, Leaves),
                [&](int Leaf) { return std::ranges::any_of(Places.at(Leaf), Verdict); });
}

void FilterStructurePoints(TVisualizationData& Document, const TValueFilter& Filter,
                           const std::function<bool(const TResultEntity&)>& Verdict)
{
    const TDataModel& Model = Document.DataModel();
    TPlacesOfLeaves Places;
    // Leaves of stress points count from zero while GlobalID counts from one, so the point with
    // GlobalID 1 is leaf 0.
    for (const TStructure& Structure : StructuresOf(Document).In(Model.Structures))
        for (int Local = 0; Local < Structure.NrStressPoints(); ++Local)
            Places[TStructureStressPoint(Model.Mesh, Model.Structures, Structure, Local).GlobalID() - 1]
                .push_back(TResultEntity::StructureStressPoint(Structure.GlobalID, Local));
    FilterPoints(Document, Filter, TEntityKind::StressPoint, Places, Verdict);
}

// ---- Structure elements ----

void FilterStructureBoxes(TVisualizationData& Document, const TCoordinatesFilter& Filter)
{
    const auto Coords = Document.DataModel().Mesh.UpdatedCoords();
    const double Factor = Document.LengthFactor();
    FilterStructures(Document, Filter, [&](const TStructure& Structure) {
        TValueSpan Span;
        // Only the first NodeCount entries of Nodes are in use. A structure with nodes at 2 and 6
        // is judged by the span from 2 to 6, after scaling to the length unit of the view.
        for (const int Node : std::span(Structure.Nodes).first(Structure.NodeCount))
            Span.Add(Factor * Filter.Coordinate(Coords[Node], Filter.UsedContourType));
        return Filter.FilterValues(Span.Min, Span.Max);
    });
}

void FilterStructureNodeRanges(TVisualizationData& Document, const TValueFilter& Filter)
{
    // Values are asked per structure and local node, so a neighbour that shares a node but has
    // another value there does not widen the span.
    const TResultQuery Query = QueryOf(Document);
    FilterStructures(Document, Filter, [&](const TStructure& Structure) {
        TValueSpan Span;
        for (int Local = 0; Local < Structure.NodeCount; ++Local)
            Span.Add(Query.Value(TResultEntity::StructureNode(Structure.GlobalID, Local)));
        return Filter.FilterValues(Span.Min, Span.Max);
    });
}

void FilterStructureValues(TVisualizationData& Document, const TValueFilter& Filter)
{
    const TResultQuery Query = QueryOf(Document);
    FilterStructures(Document, Filter, [&](const TStructure& Structure) {
        // Used for quantities with one value per structure, which need no span.
        return Filter.FilterValue(Query.Value(TResultEntity::StructureElement(Structure.GlobalID)));
    });
}

// ---- Their nodes and stress points ----

void FilterStructureNodeValues(TVisualizationData& Document, const TValueFilter& Filter)
{
    // Node numbers serve as leaves unchanged, without the shift by one that stress points need.
    // Each structure at a node adds a place of its own.
    TPlacesOfLeaves Places;
    for (const TStructure& Structure : StructuresOf(Document).In(Document.DataModel().Structures))
        for (int Local = 0; Local < Structure.NodeCount; ++Local)
            Places[Structure.Nodes[Local]].push_back(TResultEntity::StructureNode(Structure.GlobalID, Local));
    const TResultQuery Query = QueryOf(Document);
    FilterPoints(Document, Filter, TEntityKind::Node, Places,
                 [&](const TResultEntity& Place) { return Filter.FilterValue(Query.Value(Place)); });
}

void FilterStructurePointPositions(TVisualizationData& Document, const TCoordinatesFilter& Filter)
{
    const TDataModel& Model = Document.DataModel();
    const double Factor = Document.LengthFactor();
    // Place.Element is the GlobalID of a structure taken from this same list, so Find meets it.
    FilterStructurePoints(Document, Filter, [&](const TResultEntity& Place) {
        return Filter.FilterCoordinate(
            Factor * Model.Structures.Find(Place.Element)->StressPointCoord(Model.Mesh, Place.Local, true));
    });
}

void FilterStructurePointValues(TVisualizationData& Document, const TValueFilter& Filter)
{
    const TResultQuery Query = QueryOf(Document);
    FilterStructurePoints(Document, Filter,
                          [&](const TResultEntity& Place) { return Filter.FilterValue(Query.Value(Place)); });
}

} // namespace

TFilterList StructureFilters(TVisualizationDataStructures& Document)
{
    const TDisplayManager& Display = Document.DisplayManager();
    // Generic in Apply because some of the functions take a TCoordinatesFilter and others a
    // TValueFilter.
    const auto Offer = [&](TFilterWholeOne WholeOrOne, auto Apply) {
        return OfferFilter(Document, WholeOrOne, Apply);
    };
    // Decided before the plot type is looked at: these two displays get no filters at all.
    if (Display.DisplayType().ID == riConnectivityPlot || Display.DisplayType().HasPlasticPoints())
        return {};
    // In each list the filter on places comes before the one on values. fwoWhole goes with filters
    // that judge a span, where a structure can lie partly within the limits; fwoNoQuestion goes
    // with those that judge single values or points.
    switch (FactsOf(Display.PlotType()).Filtered) {
    case TFilteredItems::AnyElements:
        return ListOfFilters(Offer(fwoWhole, FilterStructureBoxes));
    case TFilteredItems::Nodes:
        return ListOfFilters(Offer(fwoNoQuestion, FilterNodePositions),
                             Offer(fwoNoQuestion, FilterStructureNodeValues));
    case TFilteredItems::Elements:
    // Mesh quality and geometry quantities are judged by the value of the element, all others by
    // the span of the values at its nodes.
    case TFilteredItems::StructureElements:
        return ListOfFilters(Offer(fwoWhole, FilterStructureBoxes),
                             IsMeshQualityOrGeometryContourType(Display.Quantity())
                                 ? Offer(fwoNoQuestion, FilterStructureValues)
                                 : Offer(fwoWhole, FilterStructureNodeRanges));
    case TFilteredItems::StressPoints:
        return ListOfFilters(Offer(fwoNoQuestion, FilterStructurePointPositions),
                             Offer(fwoNoQuestion, FilterStructurePointValues));
    case TFilteredItems::None:
        break;
    }
    return {};
}
