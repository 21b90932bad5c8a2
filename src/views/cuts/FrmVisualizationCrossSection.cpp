/*
 * Equips the window of a cut through the soil with its tools, menu items and the further windows
 * opened from it. Moving the cut and drawing it again is left to FCutControls, which
 * InitializeControls starts. The manipulation form is linked both ways: its Changed signal makes
 * the view cut again, and a change in the project's open cuts makes the form show the location
 * anew. Several methods ask first whether the cut is a line, since that decides which tools,
 * structure items and windows it gets.
 */
#include "views/cuts/FrmVisualizationCrossSection.h"

#include "core/text/Translate.h"
#include "project/OpenCuts.h"
#include "project/OutputProjectManager.h"
#include "project/views/CutCaption.h"
#include "tools/cuts/CutTools.h"
#include "tools/hint/HintTool.h"
#include "tools/measure/InteractiveRuler.h"
#include "tools/measure/Scanline.h"
#include "views/cuts/CSManipulationForm.h"
#include "views/cuts/CutMenuRules.h"
#include "views/panels/ViewPanels.h"
#include "widgets/ModalDialog.h"
#include "windows/ViewFactory.h"
#include "windows/ViewHost.h"
#include "windows/steps/SelectSteps.h"

namespace {

const char* IconOf(TCrossSectionType Type)
{
    switch (Type) {
    case cstHorizontal:
        return "tool-cut-horizontal";
    case cstVertical:
        return "tool-cut-vertical";
    case cstFree:
        return "tool-cut-free";
    case cst3DLine:
        return "tool-cut-line";
    default:
        return "view-cut";
    }
}

} // namespace

TFrmVisualizationCrossSection::TFrmVisualizationCrossSection(
    TViewHost& Host, std::unique_ptr<TVisualizationDataCrossSection> Document)
    : TFrmVisualization(Host, std::move(Document), CutMenuRules())
{
    SetViewDescription(TranslateText("Cross section"));
}

void TFrmVisualizationCrossSection::BuildManipulatorList()
{
    Tools().AddStartGroup(Document().Is3DView());
    Tools().AddSelectionPair();
    const bool IsLine = Cut().GetCSPoints().IsLine();
    // A cut that is itself a line gets the ruler in place of this tool. The order of the calls
    // puts the scan line and the hint between the two.
    if (!IsLine)
        Tools().Add<TManipulator3DLineCS>();
    Tools().Add<TManipulatorScanline>();
    Tools().Add<TManipulatorHint>();
    if (IsLine)
        Tools().Add<TManipulatorIRuler>();
}

// The type of a cut never changes, so an item that does not suit it is simply not bound.
void TFrmVisualizationCrossSection::InitializeControls()
{
    TViewMenus& Menus = ViewMenus();
    const TViewFactory& Factory = Host().ViewFactory();
    ModelTables().FillCrossSectionMenus(Menus.Menu(mnuProject));
    SetViewIcon(IconOf(Cut().CrossSectionType()));
    FCutControls.Initialize();

    Commands().BindGeometryFlag(mnuDisplayElementContours, gfCSElementContours);
    BindStructureItems();
    for (const TViewMenuItem Item : {mnuCrossSectionOptions, mnuCSOptions})
        Menus.Bind(Item, [this] { ShowManipulationForm(); });
    if (Factory.Offers(TViewKind::CrossSectionTable))
        Menus.Bind(mnuTable, [this] { ShowTable(); });
    // Curves need both a factory that offers them and a cut that is a line; otherwise the item
    // stays unbound.
    if (Factory.Offers(TViewKind::CSCurves) && Cut().GetCSPoints().IsLine())
        Menus.Bind(mnuCSCurve, [this] { ShowCurves(); });
}

void TFrmVisualizationCrossSection::AdjustMenuToCurrentView(TMenuVisibiltyData& Data) const
{
    Data.OutputTypes = {otImage}; // mnuTable has the table
    Data.StructureTypeSet = {fsNone, fsSoil};
    Data.CSType = Cut().CrossSectionType();
}

void TFrmVisualizationCrossSection::ReInitializeDisplay()
{
    TFrmVisualization::ReInitializeDisplay();
    // The form pointer is null until the form is first opened, and becomes null again if the form
    // is deleted. Without a step the form keeps what it shows.
    if (FCrossectionManipulationForm && ProjectManager().HasStep())
        FCrossectionManipulationForm->SetData();
}

void TFrmVisualizationCrossSection::PrepareClosing()
{
    // The handler holds a plain pointer to the form, so it is unlinked before the base class
    // starts closing. A cut moved later could otherwise call a form that is gone.
    FCutMoved.Unlink();
    TFrmVisualization::PrepareClosing();
}

// --- Structures

void TFrmVisualizationCrossSection::BindStructureItems()
{
    TViewMenus& Menus = ViewMenus();
    TFlagManager& Flags = Document().DisplayManager().FlagManager();
    // Switching one flag on clears the other, but switching it off leaves the other alone, so both
    // may be off. With whole structures shown, the other item replaces them; a second click on it
    // leaves neither. The flags are captured by value, as the parameters end with this call.
    const auto BindExclusive = [&](TViewMenuItem Item, TGeometryFlag Flag, TGeometryFlag Other) {
        const auto Switch = [&Flags, Flag, Other] {
            Flags.SwitchGeometryFlag(Flag);
            if (Flags.IsGeometryFlagSet(Flag))
                Flags.RemoveGeometryFlag(Other);
        };
        Menus.Bind(Item, Switch, [&Flags, Flag] { return Flags.IsGeometryFlagSet(Flag); });
    };
    BindExclusive(mnuShowWholeStructures, gfWholeStructuresInCrossSection, gfStructuresInCrossSection);
    // A line cut gets the item for whole structures and nothing more.
    if (Cut().GetCSPoints().IsLine())
        return;
    BindExclusive(mnuShowStructureonCrossSection, gfStructuresInCrossSection,
                  gfWholeStructuresInCrossSection);
    if (Host().ViewFactory().Offers(TViewKind::CSStructures))
        Menus.Bind(mnuCrosssectionStructures, [this] { HandleSelection(); });
}

void TFrmVisualizationCrossSection::HandleSelection()
{
    // One plate, wall, interface or geogrid in a mixed selection is enough to leave the first
    // branch. A cut that is not a line then opens the structures in a view with the same points.
    // Among line cuts, cst2D falls back to the base class, and the other types do nothing.
    const TModelComponentSet Kinds = ProjectManager().SelectionManager().GetSelectedElementTypes();
    if (!Kinds.Intersects({esWall, esPlate, esInterface, esGeoGrid}))
        Commands().HandleStructureAction();
    else if (!Cut().GetCSPoints().IsLine())
        Host().ViewFactory().AddCSStructureView(ProjectManager(), DisplayManager(), {}, Cut().GetCSPoints());
    else if (Cut().CrossSectionType() == cst2D)
        TFrmVisualization::HandleSelection();
}

TViewPrintOptions TFrmVisualizationCrossSection::PrintOptions() const
{
    TViewPrintOptions Options = TFrmVisualization::PrintOptions();
    Options.Subject = NameOnCut(TranslateText("Cross section"), Cut().ID()) + ", " +
                      PlaceOfCut(Cut().GetCSPoints(), Document().DataModel());
    return Options;
}

// --- Other windows

void TFrmVisualizationCrossSection::ShowManipulationForm()
{
    if (!IsModelReady())
        return;
    // The form is created and wired on the first call; later calls just show it again. CanChange
    // ties its input to the model, so input made while the model is not ready is undone.
    if (!FCrossectionManipulationForm) {
        auto* Form = Dialogs().Floating().Add(
            std::make_unique<TCrossectionManipulationForm>(this, Cut(), Document().DataModel().GenInfo));
        FCrossectionManipulationForm = Form;
        Form->CanChange = [this] { return IsModelReady(); };
        connect(Form, &TCrossectionManipulationForm::Changed, this, [this] { FCutControls.CutChanged(); });
        FCutMoved = ProjectManager().OpenCuts().OnChanged.AddHandler([Form] { Form->ShowLocation(); });
    }
    Dialogs().Floating().SetShown(*FCrossectionManipulationForm, true);
}

void TFrmVisualizationCrossSection::ShowTable()
{
    if (IsModelReady())
        Host().ViewFactory().AddCrossSectionTableView(ProjectManager(), Document().DisplayManager(),
                                                      CrossSectionNumber(), Cut().GetCSPoints(), &Document());
}

void TFrmVisualizationCrossSection::ShowCurves()
{
    // The order matters: the phase results are read only once the model is ready, and if reading
    // fails no dialog appears.
    if (!IsModelReady() || !ReadPhaseResults(this, ProjectManager(), TStepNotes::All))
        return;
    const TModalDialog<TFormSelectSteps> Dialog(this, ProjectManager());
    // The dialog handles events while it runs, so this view may be closed in the meantime.
    // IsClosed is therefore tested before the view is used again.
    if (!Dialog.Run() || IsClosed())
        return;
    // An empty choice opens nothing. The steps are moved into the new view, so the vector must not
    // be used after the call.
    if (std::vector<int> Steps = Dialog->GetSelectedStep(); !Steps.empty())
        Host().ViewFactory().AddCSCurvesView(ProjectManager(), Document().DisplayManager(),
                                             Cut().GetCSPoints(), std::move(Steps));
}
