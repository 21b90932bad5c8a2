#include "documents/structures/StructureFilters.h"

#include "catalogue/PlotTypeFacts.h"
#include "catalogue/ReportCatalogue.h"
#include "documents/PlotFilters.h"
#include "documents/structures/VisualizationDataStructures.h"
#include "project/OutputProjectManager.h"

#include <map>

namespace {

using TDocument = TVisualizationDataStructures;

void FilterStructures(const TValueFilter& Filter, TDocument& Document,
                      const std::function<bool(const TStructure&)>& Verdict)
{
    const TStructureList& All = Document.DataModel().Structures;
    ApplyFilter(Filter, Document.VisibilityManager(), stVisibility,
                TLeafRange::Of(TEntityKind::Structure, Document.Structures().IDs()),
                [&](int ID) { return Verdict(*All.Find(ID)); });
}

// The places at which each leaf has a value. A node has one per element.
using TPlacesOfLeaves = std::map<int, std::vector<TResultEntity>>;

// A leaf passes if one of its places does.
void FilterPoints(const TValueFilter& Filter, TDocument& Document, TEntityKind Kind,
                  const TPlacesOfLeaves& Places, const std::function<bool(const TResultEntity&)>& Verdict)
{
    const auto Keys = Places | std::views::keys;
    const std::vector<int> Leaves(Keys.begin(), Keys.end());
    ApplyFilter(Filter, Document.VisibilityManager(), stFiltered, TLeafRange::Of(Kind, Leaves),
                [&](int Leaf) { return std::ranges::any_of(Places.at(Leaf), Verdict); });
}

void FilterNodes(const TValueFilter& Filter, TDocument& Document,
                 const std::function<bool(const TResultEntity&)>& Verdict)
{
    TPlacesOfLeaves Places;
    for (const TStructure& Structure : Document.Structures().In(Document.DataModel().Structures))
        for (int Local = 0; Local < Structure.NodeCount; ++Local)
            Places[Structure.Nodes[Local]].push_back(TResultEntity::StructureNode(Structure.GlobalID, Local));
    FilterPoints(Filter, Document, TEntityKind::Node, Places, Verdict);
}

void FilterStressPoints(const TValueFilter& Filter, TDocument& Document,
                        const std::function<bool(const TResultEntity&)>& Verdict)
{
    const TDataModel& Model = Document.DataModel();
    TPlacesOfLeaves Places;
    for (const TStructure& Structure : Document.Structures().In(Model.Structures))
        for (int Local = 0; Local < Structure.NrStressPoints(); ++Local)
            Places[TStructureStressPoint(Model.Mesh, Model.Structures, Structure, Local).GlobalID() - 1]
                .push_back(TResultEntity::StructureStressPoint(Structure.GlobalID, Local));
    FilterPoints(Filter, Document, TEntityKind::StressPoint, Places, Verdict);
}

TFilter StructureCoordinatesFilter(TDocument& Document)
{
    return {MakeCoordinatesFilter(Document, fwoWhole), [&Document](const TCoordinatesFilter& Filter) {
                const auto Coords = Document.DataModel().Mesh.Coords();
                const double Factor = Document.LengthFactor();
                FilterStructures(Filter, Document, [&](const TStructure& Structure) {
                    TValueSpan Span;
                    for (const int Node : std::span(Structure.Nodes).first(Structure.NodeCount))
                        Span.Add(Factor * Filter.Coordinate(Coords[Node], Filter.UsedContourType));
                    return Filter.FilterValues(Span.Min, Span.Max);
                });
            }};
}

TFilter StructureNodeRangeFilter(TDocument& Document)
{
    return {MakeValueFilter(Document, fwoWhole, nspStructureNode), [&Document](const TValueFilter& Filter) {
                const TResultQuery Query = FilteredQuantity(Document);
                FilterStructures(Filter, Document, [&](const TStructure& Structure) {
                    TValueSpan Span;
                    for (int Local = 0; Local < Structure.NodeCount; ++Local)
                        Span.Add(Query.Value(TResultEntity::StructureNode(Structure.GlobalID, Local)));
                    return Filter.FilterValues(Span.Min, Span.Max);
                });
            }};
}

TFilter StructureValueFilter(TDocument& Document)
{
    return {MakeValueFilter(Document, fwoNoQuestion, nspStructureElement),
            [&Document](const TValueFilter& Filter) {
                const TResultQuery Query = FilteredQuantity(Document);
                FilterStructures(Filter, Document, [&](const TStructure& Structure) {
                    return Filter.FilterValue(
                        Query.Value(TResultEntity::StructureElement(Structure.GlobalID)));
                });
            }};
}

// Apply is FilterNodes or FilterStressPoints.
TFilter PointValueFilter(TDocument& Document, TNSPType Places, decltype(&FilterNodes) Apply)
{
    return {MakeValueFilter(Document, fwoNoQuestion, Places), [&Document, Apply](const TValueFilter& Filter) {
                const TResultQuery Query = FilteredQuantity(Document);
                Apply(Filter, Document,
                      [&](const TResultEntity& Place) { return Filter.FilterValue(Query.Value(Place)); });
            }};
}

TFilter StressPointCoordinatesFilter(TDocument& Document)
{
    return {MakeCoordinatesFilter(Document, fwoNoQuestion), [&Document](const TCoordinatesFilter& Filter) {
                const TDataModel& Model = Document.DataModel();
                const double Factor = Document.LengthFactor();
                FilterStressPoints(Filter, Document, [&](const TResultEntity& Place) {
                    return Filter.FilterCoordinate(
                        Factor *
                        Model.Structures.Find(Place.Element)->StressPointCoord(Model.Mesh, Place.Local));
                });
            }};
}

} // namespace

TFilterList StructureFilters(TVisualizationDataStructures& Document)
{
    const TDisplayManager& Display = Document.DisplayManager();
    if (Display.DisplayType().ID == riConnectivityPlot || Display.DisplayType().HasPlasticPoints())
        return {};
    switch (FactsOf(Display.PlotType()).Filtered) {
    case TFilteredItems::AnyElements:
        return ListOfFilters(StructureCoordinatesFilter(Document));
    case TFilteredItems::Nodes:
        return ListOfFilters(NodeCoordinatesFilter(Document),
                             PointValueFilter(Document, nspStructureNode, FilterNodes));
    case TFilteredItems::Elements:
    case TFilteredItems::StructureElements:
        return ListOfFilters(StructureCoordinatesFilter(Document),
                             IsMeshQualityOrGeometryContourType(Display.Quantity())
                                 ? StructureValueFilter(Document)
                                 : StructureNodeRangeFilter(Document));
    case TFilteredItems::StressPoints:
        return ListOfFilters(StressPointCoordinatesFilter(Document),
                             PointValueFilter(Document, nspStructureStressPoint, FilterStressPoints));
    case TFilteredItems::None:
        break;
    }
    return {};
}
