/*
 * Sets up the window of a model view: its tools, menu entries and keys, and the further views that
 * open from it. InitializeControls binds the menus and has FillWorkplaneMenu add an entry for each
 * work plane. Tables and work planes are opened through the host's view factory, which is first
 * asked whether it offers that kind of view. A derived view passes its own menu rules to the
 * protected constructor and can override ShowWorkplane, which every work plane entry goes through.
 */
#include "views/model/FrmVisualizationModel.h"

#include "core/text/LocalNumber.h"
#include "core/text/PlaceText.h"
#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"
#include "tools/NodeStressPointSelector.h"
#include "tools/cuts/CutTools.h"
#include "tools/hint/HintTool.h"
#include "tools/measure/DistanceTool.h"
#include "tools/measure/Scanline.h"
#include "views/model/ModelMenuRules.h"
#include "views/panels/ViewPanels.h"
#include "views/window/CurvePointItems.h"
#include "windows/ViewFactory.h"
#include "windows/ViewHost.h"

// The vector of rules is a temporary that lives until the delegated constructor returns, so the
// span made from it is valid during construction only.
TFrmVisualizationModel::TFrmVisualizationModel(TViewHost& Host,
                                               std::unique_ptr<TVisualizationDataModel> Document)
    : TFrmVisualizationModel(Host, std::move(Document), ModelMenuRules())
{
}

TFrmVisualizationModel::TFrmVisualizationModel(TViewHost& Host,
                                               std::unique_ptr<TVisualizationDataModel> Document,
                                               std::span<const TMenuRule> MenuRules)
    : TFrmVisualization(Host, std::move(Document), MenuRules)
{
    SetViewDescription(TranslateText("Model view"));
}

void TFrmVisualizationModel::BuildManipulatorList()
{
    Tools().AddStartGroup(Document().Is3DView());
    Tools().AddSelectionPair();
    Tools().AddVisibilityPair();
    Tools().Add<TManipulatorNodeStressPointSelector>();
    // AddCutGroup has to stay left of the &&, so that it also runs in a 2D project. Only the
    // two-point line depends on both its result and 3D.
    if (Tools().AddCutGroup() && Document().Is3D())
        Tools().Add<TManipulatorTwoPointLineCS>();
    const TCallTypeSet WithContours{catWaterPreview, catPreview, catCalculationResults,
                                    catPreviewIntermediateResults};
    // Matches the menu rules of this view, which disable the scan line item in 3D.
    if (!Document().Is3D() && WithContours.Has(ProjectManager().CallType()))
        Tools().Add<TManipulatorScanline>();
    Tools().Add<TManipulatorDistanceMes>();
    Tools().Add<TManipulatorHint>();
}

void TFrmVisualizationModel::InitializeControls()
{
    TViewMenus& Menus = ViewMenus();
    ModelTables().FillModelMenus(Menus.Menu(mnuProject));
    SetViewIcon(Document().Is3D() ? "model-3d" : "model-2d");
    FillWorkplaneMenu();

    if (Host().ViewFactory().Offers(TViewKind::ModelTable))
        Menus.Bind(mnuTable, [this] { OnTableClick(); });
    Menus.AddKey("ShowAllSoil", CtrlAltOrCtrlShift(Qt::Key_A),
                 [this] { GetVisualizationData().CompleteSoilSelection(true); });
    Menus.AddKey("HideAllSoil", CtrlAltOrCtrlShift(Qt::Key_N),
                 [this] { GetVisualizationData().CompleteSoilSelection(false); });
    // Goes through the menu item, so that key and menu run the same handler.
    Menus.AddKey("OpenForcesView", CtrlAltOrCtrlShift(Qt::Key_F),
                 [this] { ViewMenus().Trigger(mnuForcesView); });
}

// As the title of the work plane's view.
static QString LevelText(const TDataModel& Model, int Workplane)
{
    // Levels are stored in model units: with a factor of 100, a level of 2.5 is shown as 250. The
    // decimals follow from the mesh diagonal in the same display unit. Workplane must be a valid
    // index, which the caller checks.
    const double Factor = Model.GenInfo.GetConversionFactor(utDistance);
    return FormatFixed(Factor * Model.Workplanes.Levels()[Workplane],
                       PlaceDecimals(Factor * Model.Mesh.Bounds().Diagonal()));
}

void TFrmVisualizationModel::FillWorkplaneMenu()
{
    // Returning on an empty list also keeps the last index, computed below as size - 1, from
    // becoming -1.
    const std::span<const double> Levels = Document().DataModel().Workplanes.Levels();
    if (Levels.empty() || !Host().ViewFactory().Offers(TViewKind::Workplane))
        return;
    // Makes the handler for one work plane. It does nothing once the window is closed.
    const auto Opener = [this](int Index) {
        return [this, Index] {
            if (!IsClosed())
                ShowWorkplane(Index);
        };
    };
    QMenu& Menu = ViewMenus().Menu(mnuWorkplanes);
    for (int Index = 0; Index < std::ssize(Levels); ++Index) {
        QAction* const Action = Menu.addAction({}, this, Opener(Index));
        // Reads the levels anew at each call instead of keeping the span, and leaves the text
        // alone if there are fewer levels by then.
        const auto ShowLevel = [this, Action, Index] {
            if (const TDataModel& Model = Document().DataModel();
                Index < std::ssize(Model.Workplanes.Levels()))
                Action->setText(LevelText(Model, Index));
        };
        ShowLevel();
        // With Action as the context object, the connection ends when the action is deleted.
        connect(&Menu, &QMenu::aboutToShow, Action, ShowLevel); // the display units may have changed
    }
    // The model view itself is on no work plane, so next starts at the first and previous at the
    // last: with four levels, at index 0 and 3.
    ViewMenus().Bind(mnuNextWorkplane, Opener(0));
    ViewMenus().Bind(mnuPreviousWorkplane, Opener(int(Levels.size()) - 1));
}

void TFrmVisualizationModel::ShowWorkplane(int Index)
{
    Host().ViewFactory().AddWorkPlaneView(ProjectManager(), Index);
}

void TFrmVisualizationModel::AdjustMenuToCurrentView(TMenuVisibiltyData& Data) const
{
    Data.StructureTypeSet = {fsNone, fsSoil};
    Data.CSType = cstNone;
}

void TFrmVisualizationModel::OnPopupMenuPopup(QMenu& Popup, const QPoint& Pixel)
{
    AddCurvePointItems(*this, Popup, Pixel);
}

// --- Tables

void TFrmVisualizationModel::OnTableClick()
{
    if (!IsModelReady())
        return;
    Host().ViewFactory().AddModelTableView(ProjectManager(), Document().DisplayManager(),
                                           GetVisualizationData().GetVisibleSoilElements(true));
}

// Of all active soil.
void TFrmVisualizationModel::HandleTableReportInformationClicked(const TReportInformation& Entry)
{
    Host().ViewFactory().AddModelTableView(ProjectManager(), Entry, {});
}
