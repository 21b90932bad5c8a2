/*
 * Makes a plot of the soil and its structures: it picks the 2D or 3D builder, adds the extremes on
 * a work plane to the title, finds points for curves, and hides or shows parts of the model. The
 * hiding methods turn a number from the user into an element or cluster index and set states in
 * the visibility manager. Its change event makes the base class re-initialise the builder, so the
 * picture follows at the next UpdateScene.
 */
#include "documents/VisualizationDataModel.h"

#include "builders/model2d/VisualizationModel2D.h"
#include "builders/model3d/VisualizationModel3D.h"
#include "catalogue/PlotTypeFacts.h"
#include "catalogue/ReportCatalogue.h"
#include "core/text/Translate.h"
#include "documents/ClosestPoints.h"
#include "documents/ReadableValue.h"
#include "documents/SoilFilters.h"
#include "documents/VisibleSoil.h"
#include "model/mesh/SoilElem.h"
#include "project/OutputProjectManager.h"
#include "visualization/settings/DisplayManagerModel.h"

#include <QXmlStreamWriter>

namespace {

// Structures of other types give no curve points, even when they are visible.
const TStructureTypeSet StructuresWithCurves{
    fsBeam,     fsPlate,        fsPlate2D,        fsWall,        fsInterface,        fsGeoGrid,
    fsHeatpipe, fsEmbeddedPile, fsVolumePile,     fsFixedAnchor, fsNodeToNodeAnchor, fsAnchorGroutBody,
    fsFloor,    fsGeoGrid2D,    fsEmbeddedPileRow};

} // namespace

TVisualizationDataModel::TVisualizationDataModel(TOutputProjectManager& ProjectManager,
                                                 const TDisplayManager* DisplayManager,
                                                 const TReportInformation* DisplayType)
    : TVisualizationData(ProjectManager,
                         std::make_unique<TDisplayManagerModel>(
                             DisplayType, DisplayManager,
                             TDisplayManager::FillDisplayManProjectData(ProjectManager.ResultData())))
{
    // The base chose its camera by the same test, so builder and camera fit each other.
    if (Is3DView())
        SetVisualization(std::make_unique<TVisualizationModel3D>(ProjectManager, BuilderParts()));
    else
        SetVisualization(std::make_unique<TVisualizationModel2D>(ProjectManager, BuilderParts()));
}

std::unique_ptr<TVisualizationDataModel>
TVisualizationDataModel::CreateEmpty(TOutputProjectManager& ProjectManager)
{
    return std::make_unique<TVisualizationDataModel>(ProjectManager, nullptr, nullptr);
}

void TVisualizationDataModel::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeAttribute("Hint", "Model"); // attributes precede the children
    TVisualizationData::SaveToXML(Writer);
}

QString TVisualizationDataModel::GetDescription() const
{
    return DescriptionOf(DisplayManager().GetTitle());
}

TTitleTextArray TVisualizationDataModel::DetermineTitleText() const
{
    TTitleTextArray Lines = TVisualizationData::DetermineTitleText();
    const TDisplayManager& Display = DisplayManager();
    // A copy, because its rounding is changed below for this text alone.
    TDisplayedRange OnPlane = Display.WorkplaneRange();
    // The base's lines stand when no plane is chosen, which is -1, or when the plot has no single
    // range of values to report for it.
    if (Display.CurrentWorkplane() == -1 || Display.DisplayType().HasPlasticPoints() || ShowsNoQuantity() ||
        Display.Quantity() == ctNone || Display.IsPrincipalDirections())
        return Lines;

    // Makes room in the third line for the plane. If the second line is "A" and the third "B", the
    // second becomes "A / B".
    if (!Lines[2].trimmed().isEmpty())
        Lines[1] += " / " + Lines[2];
    OnPlane.RoundOff = RoundOffBeside(Display.DisplayedRange()); // the plane may hardly move
    const auto [Maximum, Minimum] = ExtremesText(OnPlane);
    // A maximum below the minimum marks a range that no value has entered. A plane with one value
    // has both equal and still gets its numbers.
    Lines[2] =
        TranslateText("On the work plane") + ": " +
        (OnPlane.MaxValue < OnPlane.MinValue ? TranslateText("No results") : Maximum + " / " + Minimum);
    return Lines;
}

QStringList TVisualizationDataModel::HiddenParts() const
{
    QStringList Texts = TVisualizationData::HiddenParts();
    const TDisplayManager& Display = DisplayManager();
    // Soil is reported as hidden only where the plot would put its result on the soil's surface;
    // elsewhere its absence hides no result.
    const bool IsOnSurface = Is(Display.PlotType(), TPlotTrait::ShadesSoil) || Display.CanDisplayScanline();
    if (Is3DView() && IsOnSurface && !Display.FlagManager().IsGeometryFlagSet(gfMaterials))
        Texts += TranslateFormat("Hidden: %s", TranslateText("Soil"));
    return Texts;
}

TFilterList TVisualizationDataModel::GetFilters()
{
    return SoilFilters(*this);
}

std::vector<TNodeStressPoint>
TVisualizationDataModel::GetClosestNodesandStressPoints(const TSvkPoint& Point) const
{
    const TDataModel& Model = DataModel();
    TClosestPoints Closest(Point);
    // False leaves out the elements that the current step lacks.
    Closest.AddSoil(Model.Mesh, GetVisibleSoilElements(false));
    Model.Structures.ForEach([&](const TStructure& Structure) {
        // Enabled is tested as well as the state, because disabled structures can be visible when
        // the global setting displays them. They are no candidates.
        if (StructuresWithCurves.Has(Structure.StructureType()) && Structure.Enabled &&
            VisibilityManager().Visibilities.GetState(Structure))
            Closest.AddNodesOf(Structure, Model.Mesh);
    });
    return Closest.Points();
}

// ---- Hiding and showing ----

void TVisualizationDataModel::DeleteSoilElement(int ElementNumber)
{
    if (const TSoilElem Element = FindElement(ElementNumber))
        VisibilityManager().Visibilities.SetState(Element, false);
}

void TVisualizationDataModel::DeleteSoilElementCluster(int ElementNumber)
{
    if (const TSoilElem Element = FindElement(ElementNumber))
        HideCluster(Element.ClusterIndex());
}

void TVisualizationDataModel::DeleteSoilElementClusterGroup(int ElementNumber)
{
    const TSoilElem Element = FindElement(ElementNumber);
    if (!Element)
        return;
    // Makes one update of the whole loop. Without it, each hidden cluster would be a change of its
    // own and re-initialise the builder.
    const TStateUpdate Update(VisibilityManager(), {auaPropagation});
    const TClusterList& Clusters = DataModel().Clusters;
    // Several clusters can share an ID, so all are compared. If clusters 0, 2 and 5 have the ID of
    // the element's cluster, all three are hidden.
    for (int Cluster = 0; Cluster < std::ssize(Clusters); ++Cluster)
        if (Clusters[Cluster].ID == DataModel().ClusterOf(Element).ID)
            HideCluster(Cluster);
}

void TVisualizationDataModel::DeleteSoilElementClusterException(int ElementNumber)
{
    const TSoilElem Element = FindElement(ElementNumber);
    if (!Element)
        return;
    const TStateUpdate Update(VisibilityManager(), {auaPropagation});
    // Hiding comes first; done last, it would take away the element and neighbours shown below.
    HideCluster(Element.ClusterIndex());
    VisibilityManager().Visibilities.SetState(Element, true);
    // A side without a neighbour gives an empty element and is skipped. Neighbours in other
    // clusters keep their state, so one that was hidden does not reappear.
    for (int Side = esSoil_Tr_Front; Side <= esSoil_TSide_4; ++Side)
        if (const TSoilElem Other = Element.AdjacentElement(Side);
            Other && Other.ClusterIndex() == Element.ClusterIndex())
            VisibilityManager().Visibilities.SetState(Other, true);
}

void TVisualizationDataModel::DeleteSoilElementExceptNode(int NodeNumber)
{
    const TMesh& Mesh = DataModel().Mesh;
    const int Node = Mesh.FindNode(NodeNumber);
    // Bytes, since a vector of bool packs its values into bits and cannot be passed on as a plain
    // array.
    std::vector<std::uint8_t> UsesNode(Mesh.ElementCount());
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        UsesNode[Element] = std::ranges::count(Mesh.ElementNodes(Element), Node) > 0;
    // Sets the state of each element, so those hidden earlier reappear if they use the node.
    VisibilityManager().Visibilities.SetStates(TEntityKind::SoilElem, UsesNode);
}

// The neighbour may lie in another cluster. At the edge of the mesh there is none, and nothing
// changes.
void TVisualizationDataModel::AddAdjacentSoilElement(int ElementNumber, int Side)
{
    if (const TSoilElem Element = FindElement(ElementNumber); Element && Element.AdjacentElement(Side))
        VisibilityManager().Visibilities.SetState(Element.AdjacentElement(Side), true);
}

void TVisualizationDataModel::CompleteSoilSelection(bool Visible)
{
    VisibilityManager().Visibilities.SetStates({TEntityKind::SoilElem, DataModel().Mesh.ElementCount()},
                                               Visible);
}

void TVisualizationDataModel::DeleteStructure(const TStructure& Structure)
{
    VisibilityManager().Visibilities.SetState(Structure, false);
}

// One call for the whole group, and so one update, where a loop over DeleteStructure would make
// one for each structure.
void TVisualizationDataModel::DeleteStructureGroup(const TStructureGroup& Group)
{
    VisibilityManager().Visibilities.SetStates(TLeafRange::Of(TEntityKind::Structure, Group.Structures),
                                               false);
}

std::vector<int> TVisualizationDataModel::GetVisibleSoilElements(bool IncludeInActive) const
{
    return VisibleSoilElements(*this, IncludeInActive);
}

// Goes from the number to the mesh index and then to the element. An unknown number ends in an
// empty element, which callers must test before use.
TSoilElem TVisualizationDataModel::FindElement(int Number) const
{
    return DataModel().Mesh.Element(DataModel().Mesh.FindElement(Number));
}

// Expects the index of a cluster, not its ID, which need not be unique.
void TVisualizationDataModel::HideCluster(int Cluster)
{
    VisibilityManager().Visibilities.SetStates(
        TLeafRange::Of(TEntityKind::SoilElem, DataModel().Mesh.ElementsOfCluster(Cluster)), false);
}
