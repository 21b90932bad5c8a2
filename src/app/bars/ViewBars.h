#pragma once

class QMainWindow;
class QToolBar;
class TFrmMDIViewBase;
class TPlotTypeBar;

// The tool bars that show the actions of the active view: its commands and camera tools, its plot types, and
// at the left edge its other mouse tools.
class TViewBars
{
public:
    // The steps bar is placed between them.
    TViewBars(QMainWindow& MainForm, QToolBar& StepsBar);

    // Null when no view is active.
    void ShowView(const TFrmMDIViewBase* View);
    TPlotTypeBar& PlotTypeBar() const { return *FPlotTypes; }

private:
    QToolBar* FCommands;
    TPlotTypeBar* FPlotTypes;
    QToolBar* FManipulators;
};
