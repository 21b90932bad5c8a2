#pragma once

#include "documents/VisualizationData.h"
#include "entities/selection/SelectionManager.h"
#include "tableviews/ProjectTables.h"
#include "views/menus/ViewMenus.h"
#include "views/window/ViewCommands.h"
#include "views/window/ViewDialogs.h"
#include "views/window/ViewTools.h"
#include "windows/MDIViewBase.h"

#include <QTimer>

class TViewPanels;
class TViewStatusBar;
struct TCrossSectionPoints;

// The window of a plot. It owns its parts and connects them to the document:
//
//   TViewPanels      plot, rulers, legend, title and explorer
//   TViewStatusBar   mouse position, viewpoint, progress
//   TViewMenus       the actions; TMenuRules decides which are available
//   TViewCommands    what menu items, keys and text commands do
//   TViewDialogs     the modal and the floating dialogs
//   TViewTools       the mouse tools
//
// A kind of view is a subclass that names its tools and menu rules and binds its own commands.
//
// Whoever changes what is shown calls Redraw. The scene, the panels and the menus then follow once, before
// the next frame; those of a covered window follow when it is seen again.
class TFrmVisualization : public TFrmMDIViewBase
{
    Q_OBJECT
public:
    ~TFrmVisualization() override;

    // --- Parts
    TVisualizationData& Document() const { return static_cast<TVisualizationData&>(*VisualizationData()); }
    TViewPanels& Panels() const { return *FPanels; }
    TViewMenus& ViewMenus() { return FMenus; }
    TViewCommands& Commands() { return FCommands; }
    TViewDialogs& Dialogs() { return FDialogs; }
    TViewTools& Tools() { return FTools; }
    TProjectTables& ModelTables() { return FModelTables; }

    // --- Drawing
    // Changed display settings, camera, selection and cuts are noticed; for anything else name the change.
    void Redraw();
    void Redraw(TVisChangeModes Change);
    // Does now what Redraw has asked for.
    void DrawPlot();
    // Names on the tab what the document shows now.
    void UpdateCaption();
    // False while the model may not be queried: during loading, a report or an animation, and without a step.
    bool IsModelReady() const;
    // The plot windows of the same project, this one included.
    std::vector<TFrmVisualization*> ProjectPlots() const;

    // --- What differs between kinds of view
    // A table entry of the result menus was chosen.
    virtual void HandleTableReportInformationClicked(const TReportInformation&) {}
    // The user selected structures with a double click, or wants to view the found ones.
    virtual void HandleSelection();
    // Enter, or "Structures" in the popup menu.
    virtual void OnStructuresClick() { HandleSelection(); }
    // A cut tool has finished. Unless overridden, opens a view of the soil on the cut.
    virtual void HandleCreateCrossSection(const TCrossSectionPoints& Points);
    // The groups that the scale dialog offers; none for that of the displayed quantity.
    virtual TScaleGroupSet GetScaleGroups() const { return {}; }
    virtual TNodeSelectionMode CurvePointSelectionMode() const { return nsmPostCalc; }
    virtual bool CanDisplayScanline() const { return DisplayManager()->CanDisplayScanline(); }

    // Has the main window open the list of selected points, as soon as this view is the active one.
    void ShowPointSelection();

    // --- TFrmMDIViewBase
    void Initialize() override;
    bool CanShowForm() const override { return Document().Visualization().HasCorrectData(); }
    bool IsPlot() const override { return true; }
    const TDisplayManager* DisplayManager() const override { return &Document().DisplayManager(); }
    std::vector<TPlacedMenu> Menus() const override { return FMenus.Menus(); }
    QList<QAction*> ToolBarActions() const override;
    QList<QAction*> ToolActions() const override { return FTools.Actions(); }
    QList<QAction*> PlotTypeActions() const override { return FMenus.PlotTypeActions(); }
    void FormActivate() override;
    void FormDeactivate() override;
    void SetCovered(bool IsCovered) override;
    void DeactivateForm() override { SetSuspended(true); }
    void ReInitializeDisplay() override;
    void UnitsChanged(const TUnitConverter& OldUnits, const TUnitConverter& NewUnits) override;
    void PrepareClosing() override;
    void SaveView(bool IsTemporary) override;
    void HandleCommand(const QString& Command, QString& Result) override;
    void ApplySettings(const TGlobalSettings& Settings) override;
    bool CanPrintDisplay(TCopyDestination Destination) const override;
    TViewPrintOptions PrintOptions() const override;
    void PrintDisplay(TCopyDestination Destination, const TPrintRecord& PrintRecord) override;
    QImage PlotToGraphic(const TPrintRecord& PrintRecord) override;

protected:
    TFrmVisualization(TViewHost& Host, std::unique_ptr<TVisualizationData> Document,
                      std::span<const TMenuRule> MenuRules);

    // The picture of this kind of view, beside its title and on its tab.
    void SetViewIcon(const QString& Name);

    // These two are called once, in this order, before the menus are built.
    virtual void BuildManipulatorList() = 0;
    // Binds the view's own commands, fills the Project menu and sets the icon.
    virtual void InitializeControls() = 0;
    // Says which results the view can show: StructureTypeSet and CSType.
    virtual void AdjustMenuToCurrentView(TMenuVisibiltyData& Data) const = 0;
    // Adds the view's own items for what lies at the pixel.
    virtual void OnPopupMenuPopup(QMenu& /*Popup*/, const QPoint& /*Pixel*/) {}

    bool event(QEvent* Event) override;
    void keyPressEvent(QKeyEvent* Event) override;
    void keyReleaseEvent(QKeyEvent* Event) override;
    QSize sizeHint() const override { return {800, 600}; }

private:
    friend class TViewCommands;

    bool IsCovered() const;
    // Does what Redraw has asked for, now or when the view is seen again.
    void DrawWhenSeen();
    void ConnectPanels();
    void FollowDocument();
    void ApplyProjectKind();
    // After a change of step, quantity or formulas.
    void RefreshMenus();
    void UpdateMenuEnabling();
    TMenuFacts MenuFacts() const;
    void ShowPopupMenu(const QPoint& Position);
    bool IsActiveView() const;
    void SetSuspended(bool IsSuspended);

    TViewPanels* FPanels;
    TViewStatusBar* FStatusBar;
    TMenuRules FMenuRules;
    TViewMenus FMenus{*this};
    TViewCommands FCommands{*this};
    TViewDialogs FDialogs{*this};
    TViewTools FTools{*this};
    TProjectTables FModelTables;
    QTimer FRedrawTimer;
    std::vector<TEventLink> FLinks;
    TViewTransform FShownView; // of the texts in the status bar
    bool FIsDrawing = false;
    bool FHasFormulaEditor = false;
};
