#pragma once

#include "printing/ProjectPrintSettings.h"
#include "widgets/MergedMenus.h"

#include <QImage>
#include <QWidget>

#include <memory>

class TCutNumber;
class TDisplayManager;
class TGlobalSettings;
class TOutputProjectManager;
class TOutputViewList;
class TUnitConverter;
class TViewHost;
class TVisualizationDataBase;

// How the print dialog starts for a view.
struct TViewPrintOptions
{
    // Tables (psgTable) are copied and exported without the dialog. "All windows" leaves them out, but for
    // the one whose dialog it is.
    TPrintSettingsGroup Group = psgMaster;
    QString Subject{}; // the part of the model that is shown, such as "Wall"
    // Of title, legend and rulers: which the user may choose, and which the view shows. A view without any
    // always has its frame.
    TPlotElements Offered{}, Shown{};
};

// A window inside the main window that shows something of one project: a plot, a table or a chart. Its tab
// shows its window title and icon.
//
// TViewFactory creates it, calls Initialize and adds it to the project's TOutputViewList. When it closes, the
// list calls PrepareClosing and frees the document; the window is deleted later, by the event loop. After
// PrepareClosing a view must not touch its document or its project, not even in its destructor; its TCommands
// are stopped for it.
class TFrmMDIViewBase : public QWidget
{
    Q_OBJECT
public:
    TFrmMDIViewBase(TViewHost& Host, std::unique_ptr<TVisualizationDataBase> Document);
    // For a view without a document, such as a chart.
    TFrmMDIViewBase(TViewHost& Host, TOutputProjectManager& ProjectManager);
    ~TFrmMDIViewBase() override;

    // Builds the first display. The document is not initialized yet.
    virtual void Initialize();
    // False when there is nothing to show, such as a cut that meets no element. Asked after Initialize.
    virtual bool CanShowForm() const { return true; }
    // Closes and deletes a view that was never added to a list.
    static void Discard(std::unique_ptr<TFrmMDIViewBase> View);

    TViewHost& Host() const { return FHost; }
    bool IsClosed() const { return !FProjectManager; }
    TOutputProjectManager& ProjectManager() const;
    TVisualizationDataBase* VisualizationData() const { return FVisualizationData.get(); }
    // False for tables and charts.
    virtual bool IsPlot() const { return false; }
    // Null for a view that has none. New plots start from the settings of the active one.
    virtual const TDisplayManager* DisplayManager() const { return nullptr; }
    // What the project manager window calls the view.
    const QString& ViewDescription() const { return FViewDescription; }
    void SetViewDescription(const QString& Value) { FViewDescription = Value; }

    // A view or table of a cut gets its number before Initialize, and lets go of it when it closes. Null for
    // other views.
    TCutNumber* CutNumber() const { return FCutNumber.get(); }
    void SetCutNumber(std::unique_ptr<TCutNumber> Value);

    // --- What it adds to the main window while it is active. The view owns all of them.
    virtual std::vector<TPlacedMenu> Menus() const { return {}; }
    virtual QList<QAction*> ToolBarActions() const { return {}; }
    // One action per mouse tool, with icon and tool tip, named after the icon.
    virtual QList<QAction*> ToolActions() const { return {}; }
    // One checkable action per plot type that it offers now; data() is the TPlotType as an int.
    virtual QList<QAction*> PlotTypeActions() const { return {}; }

    // --- Called by the view area
    virtual void FormActivate() {}
    virtual void FormDeactivate() {}
    // Other windows hide the view completely, or no longer do. It needs not follow changes meanwhile, except
    // with its title.
    virtual void SetCovered(bool /*IsCovered*/) {}

    // --- Called by the view list
    // Another view is active: hide the floating dialogs.
    virtual void DeactivateForm() {}
    // Results are about to be read. Until the project's IsLoading ends, keep the last frame.
    virtual void PrepareLoadingData() {}
    // The step or a setting changed. After a failed step change the project may have no step (HasStep).
    virtual void ReInitializeDisplay() = 0;
    virtual void UnitsChanged(const TUnitConverter& OldUnits, const TUnitConverter& NewUnits) = 0;
    // Drop every link to the project and the document. Also called when Initialize threw or the view is never
    // shown.
    virtual void PrepareClosing() {}

    // --- Called by the main window
    // A text command; a view that knows it leaves Result unchanged.
    virtual void HandleCommand(const QString& Command, QString& Result);
    // The settings dialog changed the project's colours or render settings, or what Settings flags as
    // changed.
    virtual void ApplySettings(const TGlobalSettings& /*Settings*/) {}
    // Whether PrintDisplay can serve the destination; the main window offers only those.
    virtual bool CanPrintDisplay(TCopyDestination /*Destination*/) const { return false; }
    virtual TViewPrintOptions PrintOptions() const { return {}; }
    virtual void PrintDisplay(TCopyDestination /*Destination*/, const TPrintRecord& /*PrintRecord*/) {}
    virtual QImage PlotToGraphic(const TPrintRecord& /*PrintRecord*/) { return {}; }

    // True when the view has a document of a registered kind.
    bool CanSaveView() const;
    // Adds it to the project's stored views; unless it is temporary, the user is asked for a description.
    virtual void SaveView(bool IsTemporary);
    // For developers: copies the captions of the main window's menus, with those of the active view, to the
    // clipboard.
    void ExportMenu() const;

Q_SIGNALS:
    // Menus or one of the lists of actions would now be different.
    void ActionsChanged();

protected:
    void closeEvent(QCloseEvent* Event) override;

private:
    friend class TOutputViewList;
    void Release();

    TViewHost& FHost;
    TOutputProjectManager* FProjectManager;
    TOutputViewList* FViewList = nullptr;
    std::unique_ptr<TCutNumber> FCutNumber;
    std::unique_ptr<TVisualizationDataBase> FVisualizationData;
    QString FViewDescription;
};

// While one exists, the user can neither close a view or a project nor change the step. Hold it during work
// that handles events, such as printing.
class TKeepViewsOpen
{
public:
    TKeepViewsOpen() { ++FCount; }
    ~TKeepViewsOpen() { --FCount; }
    Q_DISABLE_COPY_MOVE(TKeepViewsOpen)

    static bool IsHeld() { return FCount > 0; }

private:
    static inline int FCount = 0;
};

// The picture of a project in tabs and trees.
QIcon ProjectIcon(const TOutputProjectManager& Project);
