#include "documents/structures/StructureFilters.h"

#include "catalogue/PlotTypeFacts.h"
#include "catalogue/ReportCatalogue.h"
#include "documents/PlotFilters.h"
#include "documents/structures/VisualizationDataStructures.h"

#include <map>

namespace {

// The ids of the view's structures in this step. None in another kind of view, whatever a file says.
std::vector<int> StructuresOf(const TFilterRun& Run)
{
    std::vector<int> IDs;
    if (const auto* Document = dynamic_cast<const TVisualizationDataStructures*>(&Run.Document))
        for (const TStructure& Structure : Document->Structures().In(Document->DataModel().Structures))
            IDs.push_back(Structure.GlobalID);
    return IDs;
}

void TestStructures(TFilterRun& Run, const std::function<bool(const TStructure&)>& Verdict)
{
    const TStructureList& All = Run.Document.DataModel().Structures;
    const std::vector<int> IDs = StructuresOf(Run);
    Run.Test(TLeafRange::Of(TEntityKind::Structure, IDs), [&](int ID) { return Verdict(*All.Find(ID)); });
}

// The places at which each leaf has a value. A node has one per element.
using TPlacesOfLeaves = std::map<int, std::vector<TResultEntity>>;

// A leaf passes if one of its places does.
void TestPoints(TFilterRun& Run, TEntityKind Kind, const TPlacesOfLeaves& Places,
                const std::function<bool(const TResultEntity&)>& Verdict)
{
    const auto Keys = Places | std::views::keys;
    const std::vector<int> Leaves(Keys.begin(), Keys.end());
    Run.Test(TLeafRange::Of(Kind, Leaves),
             [&](int Leaf) { return std::ranges::any_of(Places.at(Leaf), Verdict); });
}

void TestStressPoints(TFilterRun& Run, const std::function<bool(const TResultEntity&)>& Verdict)
{
    const TDataModel& Model = Run.Document.DataModel();
    TPlacesOfLeaves Places;
    for (const int ID : StructuresOf(Run)) {
        const TStructure& Structure = *Model.Structures.Find(ID);
        for (int Local = 0; Local < Structure.NrStressPoints(); ++Local)
            Places[TStructureStressPoint(Model.Mesh, Model.Structures, Structure, Local).GlobalID() - 1]
                .push_back(TResultEntity::StructureStressPoint(ID, Local));
    }
    TestPoints(Run, TEntityKind::StressPoint, Places, Verdict);
}

} // namespace

void RunStructureBoxFilter(TFilterRun& Run)
{
    const auto Coords = Run.Document.DataModel().Mesh.Coords();
    const double Factor = Run.Document.LengthFactor();
    TestStructures(Run, [&](const TStructure& Structure) {
        TValueSpan Span;
        for (const int Node : std::span(Structure.Nodes).first(Structure.NodeCount))
            Span.Add(Factor * Run.Filter.Coordinate(Coords[Node], Run.Filter.UsedContourType));
        return Run.Filter.FilterValues(Span.Min, Span.Max);
    });
}

void RunStructureNodeRangeFilter(TFilterRun& Run)
{
    const TResultQuery Query = Run.Query();
    TestStructures(Run, [&](const TStructure& Structure) {
        TValueSpan Span;
        for (int Local = 0; Local < Structure.NodeCount; ++Local)
            Span.Add(Query.Value(TResultEntity::StructureNode(Structure.GlobalID, Local)));
        return Run.Filter.FilterValues(Span.Min, Span.Max);
    });
}

void RunStructureValueFilter(TFilterRun& Run)
{
    const TResultQuery Query = Run.Query();
    TestStructures(Run, [&](const TStructure& Structure) {
        return Run.Filter.FilterValue(Query.Value(TResultEntity::StructureElement(Structure.GlobalID)));
    });
}

void RunStructureNodeValueFilter(TFilterRun& Run)
{
    TPlacesOfLeaves Places;
    for (const int ID : StructuresOf(Run)) {
        const TStructure& Structure = *Run.Document.DataModel().Structures.Find(ID);
        for (int Local = 0; Local < Structure.NodeCount; ++Local)
            Places[Structure.Nodes[Local]].push_back(TResultEntity::StructureNode(ID, Local));
    }
    const TResultQuery Query = Run.Query();
    TestPoints(Run, TEntityKind::Node, Places,
               [&](const TResultEntity& Place) { return Run.Filter.FilterValue(Query.Value(Place)); });
}

void RunStructureStressPointPositionFilter(TFilterRun& Run)
{
    const TDataModel& Model = Run.Document.DataModel();
    const double Factor = Run.Document.LengthFactor();
    TestStressPoints(Run, [&](const TResultEntity& Place) {
        return Run.Filter.FilterCoordinate(
            Factor * Model.Structures.Find(Place.Element)->StressPointCoord(Model.Mesh, Place.Local));
    });
}

void RunStructureStressPointValueFilter(TFilterRun& Run)
{
    const TResultQuery Query = Run.Query();
    TestStressPoints(Run,
                     [&](const TResultEntity& Place) { return Run.Filter.FilterValue(Query.Value(Place)); });
}

TFilterList StructureFilters(TVisualizationDataStructures& Document)
{
    using enum TFilterTest;
    const TDisplayManager& Display = Document.DisplayManager();
    if (Display.DisplayType().ID == riConnectivityPlot || Display.DisplayType().HasPlasticPoints())
        return {};
    switch (FactsOf(Display.PlotType()).Filtered) {
    case TFilteredItems::AnyElements:
        return ListOfFilters(OfferFilter(Document, StructureBox, fwoWhole));
    case TFilteredItems::Nodes:
        return ListOfFilters(OfferFilter(Document, NodePosition, fwoNoQuestion),
                             OfferFilter(Document, StructureNodeValue, fwoNoQuestion));
    case TFilteredItems::Elements:
    case TFilteredItems::StructureElements:
        return ListOfFilters(OfferFilter(Document, StructureBox, fwoWhole),
                             IsMeshQualityOrGeometryContourType(Display.Quantity())
                                 ? OfferFilter(Document, StructureValue, fwoNoQuestion)
                                 : OfferFilter(Document, StructureNodeRange, fwoWhole));
    case TFilteredItems::StressPoints:
        return ListOfFilters(OfferFilter(Document, StructureStressPointPosition, fwoNoQuestion),
                             OfferFilter(Document, StructureStressPointValue, fwoNoQuestion));
    case TFilteredItems::None:
        break;
    }
    return {};
}
