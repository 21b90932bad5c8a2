/*
 * Runs the window of a chart over steps and keeps its graph in the curves manager's list. Edited
 * settings pass through UpdateGraph, which replaces the graph, stores it and then redraws or reads
 * again. The list itself is the only record of being saved: a graph counts as saved while an equal
 * one is in it.
 */
#include "charts/FrmChart.h"

#include "charts/ChartSettingsDialog.h"
#include "core/text/Translate.h"
#include "curves/CurvesManager.h"
#include "curves/GraphList.h"
#include "project/OutputProjectManager.h"
#include "widgets/ModalDialog.h"
#include "windows/ViewFactory.h"
#include "windows/steps/SelectSteps.h"

TFrmChart::TFrmChart(TViewHost& Host, TOutputProjectManager& ProjectManager, const TGraph& Graph)
    : TChartWindow(Host, std::make_unique<TVisualizationDataCurves>(ProjectManager, Graph)),
      FListChanged(ProjectManager.CurvesManager().PrepareGraphs().OnChanged.AddHandler([this] {
          // The list can change when the window is already closed, and then no note is shown.
          if (!IsClosed())
              ShowNote();
      }))
{
    AddCommand({.Name = "mnuChartSettings",
                .Text = TranslateText("&Settings..."),
                .Shortcuts = {Qt::Key_F4},
                .Icon = "settings",
                .Run = [this] { EditSettings(); }});
    AddCommand({.Name = "mnuSaveChart",
                .Text = TranslateText("Save &chart"),
                .Shortcuts = {QKeySequence::Save},
                .Icon = "save",
                .Run = [this] { Curves().Save(); }});
    AddHostCommands();
}

std::unique_ptr<TFrmMDIViewBase> TFrmChart::Create(TViewHost& Host, TOutputProjectManager& ProjectManager,
                                                   const TViewRequest& Request)
{
    if (!Request.Graph)
        return nullptr;
    return std::make_unique<TFrmChart>(Host, ProjectManager, *Request.Graph);
}

void TFrmChart::Initialize()
{
    // Asked before the base initializes, because a graph that changes there no longer equals its
    // entry in the list. A chart that is neither new nor saved stays out of the list.
    const bool IsToSave = Graph().Key == TGraph::NewKey || IsSaved();
    TChartWindow::Initialize(); // finds the formulas of a chart from a file
    if (IsToSave)
        Keep();
}

void TFrmChart::ReInitializeDisplay()
{
    // As in Initialize, the answer is needed from before the base call; a chart that the user
    // deleted from the list is not put back.
    const bool WasSaved = IsSaved();
    TChartWindow::ReInitializeDisplay();
    if (WasSaved)
        Keep();
}

void TFrmChart::UpdateGraph(TGraph Graph)
{
    Curves().SetGraph(std::move(Graph));
    Keep();
    // Still initialized after SetGraph means that the values read earlier also serve the new
    // graph.
    if (Curves().IsInitialized())
        return UpdateChart(); // another title does not end a zoom
    ReadValues();
    WarnOfMissingSteps();
    ShowChart();
}

void TFrmChart::Keep()
{
    if (!IsSaved())
        Curves().Save();
}

void TFrmChart::EditSettings()
{
    // They decide which quantities are offered.
    if (!ReadPhaseResults(this, ProjectManager(), TStepNotes::LastOfPhases))
        return;
    const TModalDialog<TChartSettingsDialog> Dialog(this, ProjectManager(), Graph());
    // The window may be closed while the dialog runs, so this is tested again before the graph is
    // touched.
    if (Dialog.Run() && !IsClosed())
        UpdateGraph(Dialog->Graph());
}

bool TFrmChart::IsSaved() const
{
    return std::ranges::count(ProjectManager().CurvesManager().PrepareGraphs(), Graph()) > 0;
}

QString TFrmChart::Note() const
{
    const QString Text = TChartWindow::Note();
    // Trimming removes the leading space that is left when the base has no note.
    return IsSaved() ? Text : (Text + ' ' + TranslateText("This chart is not saved.")).trimmed();
}

TViewPrintOptions TFrmChart::PrintOptions() const
{
    TViewPrintOptions Options = TChartWindow::PrintOptions();
    Options.Group = psgChart;
    return Options;
}
