/*
 * Creates, shows and closes the dialogs of a plot window and passes their changes to its document.
 * Initialize adds the model explorer and binds the menu items. Floating dialogs are made on first
 * use and owned by FFloating, while plain pointers to them tell whether they exist. Modal dialogs
 * live on the stack and hold the views open while they run. SetSuspended hides or restores the
 * floating dialogs and takes the 3D mouse away or back with them.
 */
#include "views/window/ViewDialogs.h"

#include "builders/PlotQuantities.h"
#include "model/MaterialLookup.h"
#include "project/OutputProjectManager.h"
#include "views/dialogs/CalculationResultsForm.h"
#include "views/dialogs/LegendDialog.h"
#include "views/dialogs/OpenGLPropForm.h"
#include "views/dialogs/PlasticPointsDialog.h"
#include "views/dialogs/QuickSettings.h"
#include "views/dialogs/ScaleFactorDialog.h"
#include "views/dialogs/ViewpointDialog.h"
#include "views/explorer/PartialGeometryDialog.h"
#include "views/panels/ViewPanels.h"
#include "views/window/FrmVisualization.h"
#include "widgets/LoadingNotice.h"
#include "widgets/grid/FilterForm.h"
#include "windows/ViewHost.h"

#include <QMainWindow>

void TViewDialogs::Initialize()
{
    auto* Explorer =
        new TFrmPartialGeometryDialog(&FView, FView.Document().VisibilityManager(), FView.ProjectManager());
    Explorer->RemoveRightMargin();
    FView.Panels().SetModelExplorer(Explorer);

    TViewMenus& Menus = FView.ViewMenus();
    Menus.Bind(mnuScale, [this] { OnScaleClick(); });
    Menus.Bind(mnuLegendSettings, [this] { OnIntervalClick(); });
    Menus.Bind(mnuFilter, [this] { OnFilterClick(); });
    Menus.Bind(mnuCustomFormulas, [this] { OnCustomFormulasClick(); });
    Menus.Bind(mnuQuickSettings, [this] { ShowQuickSettings(); });
    Menus.Bind(mnuOpenGLProperties, [this] {
        TFormOpenGLProp::ShowDisplayInfo(FView);
        FView.Redraw(vcmAllChanged); // it is empty until the next frame
    });
    // In other views the item stays unbound here, so this path never creates a viewpoint dialog
    // there.
    if (FView.Document().Is3DView())
        Menus.Bind(mnuViewpoint, [this] {
            // Made at the first click and kept for later ones; activating it brings forward a
            // dialog that was already open.
            if (!FViewpointDialog)
                CreateViewpointDialog();
            FFloating.SetShown(*FViewpointDialog, true);
            FViewpointDialog->activateWindow();
        });
}

void TViewDialogs::Close()
{
    // The mouse handler goes first, so it can't call back into a closing view. Clearing FFloating
    // destroys the dialogs it owns; the pointers are then reset because the null tests elsewhere
    // rely on them.
    F3DMouseHandler.reset();
    FFloating.Clear();
    FViewpointDialog = nullptr;
    FPlasticPointsDialog = nullptr;
    FFormQuickSettings = nullptr;
}

void TViewDialogs::SetSuspended(bool IsSuspended)
{
    if (IsSuspended) {
        FFloating.HideFloatingDialogs();
        F3DMouseHandler.reset();
    } else {
        FFloating.RestoreFloatingDialogs();
        // Each resume builds a fresh handler and connects it again, since suspending destroyed the
        // old one along with its OnChange.
        F3DMouseHandler.emplace().OnChange = [this] { Handle3DMouseChange(); };
    }
}

bool TViewDialogs::LoadResults(const TReportInformation& Entry, TResultParameter Parameter)
{
    // Declared first and so destroyed last, after the notice has gone.
    const TKeepViewsOpen KeepOpen;
    TOutputProjectManager& Project = FView.ProjectManager();
    std::optional<TLoadingNotice> Notice; // only if results must be read
    // Stays true if the progress callback is never called, so results that need no reading count
    // as loaded.
    bool GoesOn = true;
    Project.PrepareResultData(PlotQuantities(Project.DataModel(), Entry, Parameter),
                              [&](double Done, const QString& Activity) {
                                  // The notice appears at the first progress report and is reused
                                  // for the later ones.
                                  if (!Notice)
                                      Notice.emplace(&FView.Host().MainForm());
                                  // The answer goes two ways: back to PrepareResultData, and into
                                  // GoesOn as the result of LoadResults. False means that the
                                  // caller must not switch to the new result.
                                  return GoesOn = (*Notice)(Done, Activity);
                              });
    return GoesOn;
}

// --- Floating dialogs

void TViewDialogs::CreateViewpointDialog()
{
    const TVisualizationData& Document = FView.Document();
    const TGenInfo& Info = Document.DataModel().GenInfo;
    FViewpointDialog = FFloating.Add(std::make_unique<TFrmViewpointDialog>(
        &FView, Document.PlotWorld(), Document.DataModel().Mesh.Bounds().Diagonal(), Info.IsYUP,
        Info.StorageUnits.ProjectUnit(unLength)));
    QObject::connect(FViewpointDialog, &TFrmViewpointDialog::ViewpointChanged, &FView,
                     [this] { FView.Redraw(); });
}

void TViewDialogs::ShowCamera()
{
    // The camera may move before the dialog was ever opened; then there is nothing to update.
    if (FViewpointDialog)
        FViewpointDialog->FollowCamera();
}

void TViewDialogs::CreatePlasticPointsDialog()
{
    FPlasticPointsDialog = FFloating.Add(std::make_unique<TFrmPlasticPointsDialog>(&FView, false, false));
    QObject::connect(FPlasticPointsDialog, &TFrmPlasticPointsDialog::OnChange, &FView, [this] {
        // The options go into the display manager before the redraw, as the new frame is drawn
        // from there.
        FView.Document().DisplayManager().SetDisplayedPlasticPoints(
            FPlasticPointsDialog->GetPlasticPointsOptions());
        FView.Redraw(vcmAllChanged);
    });
}

void TViewDialogs::UpdatePlasticPointsDialog()
{
    const TDisplayManager& Display = FView.Document().DisplayManager();
    const TDataModel& Model = FView.Document().DataModel();
    // Wanted only for these two call types, and only if the displayed result has both plastic
    // points and a vector.
    const bool IsWanted =
        (Model.CallType == catCalculationResults || Model.CallType == catPreviewIntermediateResults) &&
        Display.DisplayType().HasPlasticPoints() && Display.DisplayType().HasVector;
    // Created when first wanted, filled anew on each update and shown last, so it never appears
    // with old options. When no longer wanted it is hidden, not destroyed.
    if (IsWanted && !FPlasticPointsDialog)
        CreatePlasticPointsDialog();
    ReInitializePlasticPointsDialog();
    if (FPlasticPointsDialog)
        FFloating.SetShown(*FPlasticPointsDialog, IsWanted);
}

void TViewDialogs::ReInitializePlasticPointsDialog()
{
    if (!FPlasticPointsDialog)
        return;
    const TDataModel& Model = FView.Document().DataModel();
    FPlasticPointsDialog->ReInitialize(Model.AnySoilIs(MaterialIsCamClay),
                                       Model.AnySoilIs(MaterialIsSoftening));
    // Takes the options from the current geometry flags, so the dialog follows changes made
    // through the menus.
    FPlasticPointsDialog->SetPlasticPointsOptions(FView.DisplayManager()->FlagManager().GeometryFlags());
}

void TViewDialogs::ShowQuickSettings()
{
    if (!FFormQuickSettings) {
        FFormQuickSettings = FFloating.Add(std::make_unique<TFormQuickSettings>(&FView));
        FFormQuickSettings->LinkMenuItems([this](TSwitchedFlag Flag) {
            // Finds the menu action that switches the same flag, so that dialog and menu work on
            // one action. A flag without a menu row gives null.
            const auto Row = std::ranges::find(ViewMenuRows(), Flag, &TViewMenuRow::Flag);
            return Row == ViewMenuRows().end() ? nullptr : FView.ViewMenus().Action(Row->Item);
        });
    }
    FFloating.SetShown(*FFormQuickSettings, true);
}

// --- Modal dialogs. They refer to the document, so the view must stay open.

void TViewDialogs::OnScaleClick()
{
    const TKeepViewsOpen KeepOpen;
    TDisplayManager& Display = FView.Document().DisplayManager();
    // Used twice: the dialog gets it to redraw while it is still open, and accepting the dialog
    // redraws once more.
    const auto ScaleChanged = [this] { FView.Redraw(vcmAllChanged); };
    TScaleFactorDialogForm Dialog(&FView, Display.DisplayType(), Display.ScaleFactors(), ScaleChanged,
                                  FView.GetScaleGroups());
    if (Dialog.exec() == QDialog::Accepted)
        ScaleChanged();
}

void TViewDialogs::OnIntervalClick()
{
    TDisplayManager& Display = FView.Document().DisplayManager();
    // This legend mode has no intervals to edit here, so the click does nothing.
    if (Display.GetLegendMode() == lmDistance)
        return;
    const TKeepViewsOpen KeepOpen;
    TFrmLegendDialog Dialog(&FView, FView.Document().GetUnitText());
    Dialog.FillForm(Display.GetLegendMode(), Display.LegendData());
    if (Dialog.exec() != QDialog::Accepted)
        return;
    // The form is filled from the legend data but read back only after acceptance, so cancelling
    // changes nothing.
    Dialog.ReadLegendData(Display.LegendData());
    FView.Redraw(vcmAllChanged);
}

void TViewDialogs::OnFilterClick()
{
    if (!FView.IsModelReady())
        return;
    const TKeepViewsOpen KeepOpen;
    TFilterForm Form(&FView);
    // The filters must be set before CanShow is asked, which decides whether the form opens at
    // all.
    Form.SetFilters(FView.Document().GetFilters());
    Form.SetOnShowAll([this] { FView.Document().ShowAllFiltered(); });
    if (Form.CanShow())
        Form.exec();
}

void TViewDialogs::OnCustomFormulasClick()
{
    const TKeepViewsOpen KeepOpen;
    TCalculationResultsForm Form(&FView, FView.ProjectManager());
    Form.exec();
    // Runs however the form was closed, as its result is not looked at.
    FView.ProjectManager().ReInitializeViews(); // any of them may show a formula
}

// --- 3D mouse

void TViewDialogs::Handle3DMouseChange()
{
    // The handler exists here because this is called only from its own OnChange.
    const T3DMouseHandler& Mouse = *F3DMouseHandler;
    TPlotWorld& World = FView.Document().PlotWorld();
    World.Pan(Mouse.TX * 0.0002, Mouse.TZ * 0.0002);
    // Zoom takes a factor, hence the + 1: a TY of 0 gives 1 and keeps the size, 100 gives 1.1 and
    // -100 gives 0.9. Pan and rotation are plain offsets, so a TX of 100 pans by 0.02.
    World.Zoom(Mouse.TY * 0.001 + 1);
    // R2 goes in first and R1 second; swapping them would exchange the two rotations.
    World.Rotate(Mouse.R2 * 0.0005, Mouse.R1 * 0.0005);
    // A report that leaves the camera where it was costs no new frame.
    if (World.Changed())
        FView.Redraw();
}
