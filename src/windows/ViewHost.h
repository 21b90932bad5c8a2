#pragma once

class QAction;
class QMainWindow;
class TOutputProjectManager;
class TOutputViewList;
class TViewArea;
class TViewFactory;

// The commands of the main window that views put into their own menus or trigger from their keys.
enum class THostCommand {
    SaveView,
    ShowSavedViews,
    DisplayUnits,
    PreviousStep,
    NextStep,
    Print,
    Copy,
    Export,
    Settings,
    CurvesManager,
    SelectPoints
};

// The main window as a view sees it. It outlives every view.
class TViewHost
{
public:
    // The parent for windows that outlive a view, and the owner of the menu bar.
    virtual QMainWindow& MainForm() = 0;
    virtual TViewArea& ViewArea() = 0;
    virtual TViewFactory& ViewFactory() = 0;
    // The project must be open in this window; a work copy has no views.
    virtual TOutputViewList& ViewList(const TOutputProjectManager& Project) = 0;
    // The command acts on the active view. Null when the main window does not offer it; it then belongs in no
    // menu.
    virtual QAction* Command(THostCommand Command) const = 0;

protected:
    ~TViewHost() = default;
};
