/*
 * Runs a window of chosen structures by overriding the steps of the general window: preparing,
 * adding tools, filling menus, and opening tables and cuts. Two sets of structures pass through
 * it. The shown ones are those the document holds for this view and decide what the menus offer;
 * the visible ones lack what is hidden and go to tables and cuts.
 */
#include "views/structures/FrmVisualizationStructures.h"

#include "entities/selection/PickedItems.h"
#include "entities/selection/SelectionManager.h"
#include "project/OutputProjectManager.h"
#include "results/StructureResults.h"
#include "tools/NodeStressPointSelector.h"
#include "tools/hint/HintTool.h"
#include "tools/measure/InteractiveRuler.h"
#include "tools/measure/Scanline.h"
#include "views/panels/ViewPanels.h"
#include "views/structures/StructureMenuRules.h"
#include "views/window/CurvePointItems.h"
#include "windows/ViewFactory.h"
#include "windows/ViewHost.h"

// Passes on the usual menu rules. A derived window hands its own to the protected constructor.
TFrmVisualizationStructures::TFrmVisualizationStructures(
    TViewHost& Host, std::unique_ptr<TVisualizationDataStructures> Document)
    : TFrmVisualizationStructures(Host, std::move(Document), StructureMenuRules())
{
}

TFrmVisualizationStructures::TFrmVisualizationStructures(
    TViewHost& Host, std::unique_ptr<TVisualizationDataStructures> Document,
    std::span<const TMenuRule> MenuRules)
    : TFrmVisualization(Host, std::move(Document), MenuRules)
{
}

void TFrmVisualizationStructures::Initialize()
{
    // Stress points are switched off and the selection is emptied before the base class
    // initializes, so that it already starts from this state.
    Document().VisibilityManager().Visibilities.SetStateByClass(TEntityClass::StressPointGroupEntity, false);
    ProjectManager().SelectionManager().RemoveAllElements();
    TFrmVisualization::Initialize();
}

void TFrmVisualizationStructures::BuildManipulatorList()
{
    Tools().AddStartGroup(Document().Is3DView());
    Tools().AddSelectionPair();
    Tools().Add<TManipulatorNodeStressPointSelector>();
    // One of the four types is enough, but a 2D model gets no cut tools whatever it contains.
    const bool ShowsAreas = Document().Is3D() && GetVisualizationData().StructureTypes().Intersects(
                                                     {esWall, esPlate, esInterface, esGeoGrid});
    // The scanline depends on the cut group: if that is not added, the scanline is left out too.
    if (ShowsAreas && Tools().AddCutGroup())
        Tools().Add<TManipulatorScanline>();
    Tools().Add<TManipulatorHint>();
    Tools().Add<TManipulatorIRuler>();
}

void TFrmVisualizationStructures::InitializeControls()
{
    ModelTables().FillStructureMenus(ViewMenus().Menu(mnuProject));
    SetViewIcon(Document().Is3D() ? "view-structures-3d" : "view-structures");
    if (Host().ViewFactory().Offers(TViewKind::StructuresTable))
        ViewMenus().Bind(mnuTable, [this] { OnTableClick(); });
}

void TFrmVisualizationStructures::AdjustMenuToCurrentView(TMenuVisibiltyData& Data) const
{
    Data.StructureTypeSet = ShownStructures().Types;
    // The window of a cross section calls this method first and then puts in its own type.
    Data.CSType = cstNone;
    // Nothing that belongs to the soil
    Data.SoilModelTypes = {smNone};
    Data.StateParameters.clear();
    Data.CalcParameters.clear();
    // Wraps the former test, which is copied into the capture; calling it through Data would make
    // the new test call itself without end. A quantity stays on offer if one structure has it: of
    // three structures, two may lack it. The empty list is tested apart, because all_of is true
    // for it and would hide every quantity. The test uses this window, so it must not outlive it.
    Data.IsContourTypePresent = [this, IsPresent = Data.IsContourTypePresent](TContourType Quantity) {
        const TStructureList& All = Document().DataModel().Structures;
        // Read at each call, so that the answer follows the structures the document holds at that
        // time.
        const std::vector<int> IDs = GetVisualizationData().StructureIndices();
        const auto Lacks = [&](int ID) { return LacksQuality(*All.Find(ID), Quantity); };
        return IsPresent(Quantity) && (IDs.empty() || !std::ranges::all_of(IDs, Lacks));
    };
}

void TFrmVisualizationStructures::OnPopupMenuPopup(QMenu& Popup, const QPoint& Pixel)
{
    AddCurvePointItems(*this, Popup, Pixel);
}

// --- Tables and cuts

TStructureChoice TFrmVisualizationStructures::ShownStructures() const
{
    return {ElementTypesToStructureTypes(Document().Is3D(), GetVisualizationData().StructureTypes()),
            GetVisualizationData().StructureIndices()};
}

TStructureChoice TFrmVisualizationStructures::VisibleStructures() const
{
    // ShownStructures fills Indices, so the list can be dereferenced below.
    TStructureChoice Choice = ShownStructures();
    // What is only inactive in this step returns with another one.
    std::erase_if(*Choice.Indices, [this](int ID) {
        // A structure is dropped if the model does not have its ID or if both states are false.
        // One true state keeps it.
        const TStructure* Structure = Document().DataModel().Structures.Find(ID);
        const TVisibilityManager& States = Document().VisibilityManager();
        return !Structure ||
               (!States.Visibilities.GetState(*Structure) && !States.AutomaticStates.GetState(*Structure));
    });
    return Choice;
}

void TFrmVisualizationStructures::OnTableClick()
{
    // The handler is virtual, so the same click opens the table of a cut in the window of a cross
    // section.
    if (IsModelReady())
        HandleTableReportInformationClicked(DisplayManager()->DisplayType());
}

void TFrmVisualizationStructures::HandleTableReportInformationClicked(const TReportInformation& Entry)
{
    Host().ViewFactory().AddStructuresTableView(ProjectManager(), Entry, VisibleStructures());
}

void TFrmVisualizationStructures::HandleCreateCrossSection(const TCrossSectionPoints& Points)
{
    // A selection counts if this view shows it: it may have been made in another window.
    TStructureChoice Structures = VisibleStructures();
    // With 1, 2 and 3 visible, a selection in 2 and 7 cuts only 2. A selection in 7 alone leaves
    // this list empty, and all three are cut.
    std::vector<int> Selected;
    for (const T3DElemSide& Item : ProjectManager().SelectionManager().Elements())
        if (const TStructure* Structure = StructureOf(Document().DataModel(), Item);
            Structure && std::ranges::count(*Structures.Indices, Structure->GlobalID) > 0)
            Selected.push_back(Structure->GlobalID);
    // Narrows only the indices; the types remain those of the whole view.
    if (!Selected.empty())
        Structures.Indices = std::move(Selected);
    Host().ViewFactory().AddCSStructureView(ProjectManager(), DisplayManager(), std::move(Structures),
                                            Points);
}
