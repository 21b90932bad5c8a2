/*
 * Lists the charts of a project and lets the user create, open and delete them. A row of the list
 * is the position of the graph in Graphs(), so ListCharts fills the list anew whenever that
 * collection reports a change. The commands decide from the project and the current row whether
 * they are enabled, and have to be updated when either changes. Dialogs let other events through
 * while they are open, so NewChart and DeleteChart check afterwards that the project is still the
 * same.
 */
#include "charts/points/ChartMainForm.h"

#include "charts/ChartSettingsDialog.h"
#include "charts/FrmChart.h"
#include "core/text/Translate.h"
#include "curves/CurvesManager.h"
#include "curves/GraphList.h"
#include "project/OutputProjectManager.h"
#include "widgets/CommandButton.h"
#include "widgets/FormPosition.h"
#include "widgets/MessageBoxes.h"
#include "widgets/ModalDialog.h"
#include "windows/OutputViewList.h"
#include "windows/ViewArea.h"
#include "windows/ViewFactory.h"
#include "windows/ViewHost.h"
#include "windows/steps/SelectSteps.h"

#include <QBoxLayout>
#include <QGroupBox>
#include <QListWidget>
#include <QMainWindow>
#include <QShortcut>

TChartMainForm::TChartMainForm(TViewHost& Host)
    : TCurvePointsForm(&Host.MainForm(), TranslateText("Curves manager")), FHost(Host),
      FCharts(new QListWidget)
{
    auto* Group = new QGroupBox(TranslateText("&Charts"));
    FColumns->insertWidget(0, Group, 1);
    auto* Layout = new QVBoxLayout(Group);
    FCharts->setObjectName("lstCharts");
    Layout->addWidget(FCharts);
    auto* Buttons = new QHBoxLayout;
    Layout->addLayout(Buttons);

    // Before a calculation there are no steps to draw.
    const auto HasSteps = [this] {
        return ProjectManager() && ProjectManager()->CallType() != catMeshPointSelection;
    };
    const auto HasChart = [this] { return FCharts->currentRow() >= 0; };
    // This captures by reference and is used only within the constructor. The conditions given to
    // the commands outlive it and are therefore copied into them.
    const auto Add = [&](TCommand Command) {
        QAction* Action = FCommands.Add(std::move(Command));
        auto* Button = new TCommandButton(*Action);
        // Otherwise Enter in this dialog could press a button instead of opening the selected
        // chart.
        Button->setAutoDefault(false);
        Buttons->addWidget(Button);
        return Action;
    };
    Add({.Name = "btnNewChart", .Text = TranslateText("&New..."), .IsEnabled = HasSteps, .Run = [this] {
             NewChart();
         }});
    // Double click and the Enter keys go through the same action, so they do nothing while it is
    // disabled.
    QAction* Open = Add({.Name = "btnOpenChart",
                         .Text = TranslateText("&Open"),
                         .IsEnabled = [=] { return HasSteps() && HasChart(); },
                         .Run = [this] { OpenChart(); }});
    Add({.Name = "btnDeleteChart", .Text = TranslateText("&Delete"), .IsEnabled = HasChart, .Run = [this] {
             DeleteChart();
         }});
    connect(FCharts, &QListWidget::currentRowChanged, this, [this] { FCommands.Update(); });
    connect(FCharts, &QListWidget::itemDoubleClicked, Open, &QAction::trigger);
    auto* Enter = new QShortcut(FCharts); // itemActivated may also come with a single click
    Enter->setKeys({Qt::Key_Return, Qt::Key_Enter});
    // The keys work only while the list itself has the focus and stay free for the other controls.
    Enter->setContext(Qt::WidgetShortcut);
    connect(Enter, &QShortcut::activated, Open, &QAction::trigger);
    FCommands.Update();
    // The start size comes first, so that a stored position can replace it.
    SetStartSize(*this, 150, 26);
    RestoreFormPosition(*this);
}

// There must be a project: callers test for one first, or run from a command that is enabled only
// with one.
TGraphList& TChartMainForm::Graphs() const
{
    return ProjectManager()->CurvesManager().PrepareGraphs();
}

void TChartMainForm::ProjectChanged()
{
    if (ProjectManager())
        FProjectLinks.push_back(Graphs().OnChanged.AddHandler([this] { ListCharts(); }));
    // Also called without a project, which empties the list.
    ListCharts();
    FCharts->setFocus(); // closing disables the button that had it
}

void TChartMainForm::ListCharts()
{
    // Clearing the list loses the current row, so it is kept and then limited to what is left:
    // after deleting row 2 of three charts, row 1 is chosen. An empty list gives -1, which is no
    // row.
    const int Row = std::max(FCharts->currentRow(), 0);
    FCharts->clear();
    if (ProjectManager())
        for (const TGraph& Graph : Graphs())
            FCharts->addItem(Graph.Name(ProjectManager()->DataModel()));
    FCharts->setCurrentRow(std::min(Row, FCharts->count() - 1));
    // The row may be the same as before, and then no signal updates the commands.
    FCommands.Update();
}

void TChartMainForm::NewChart()
{
    TOutputProjectManager* Project = ProjectManager();
    // They decide which quantities are offered.
    if (!ReadPhaseResults(this, *Project, TStepNotes::LastOfPhases))
        return;
    TGraph Graph;
    // One that is still free: others may have been deleted.
    for (int Number = Graphs().Count() + 1; Graph.Settings.ChartTitle.isEmpty(); ++Number)
        if (const QString Title = TranslateFormat("Chart %d", Number); std::ranges::none_of(
                Graphs(), [&](const TGraph& Other) { return Other.Settings.ChartTitle == Title; }))
            Graph.Settings.ChartTitle = Title;
    {
        const TModalDialog<TChartSettingsDialog> Dialog(this, *Project, Graph);
        // Project is only compared here, since the project may have been closed while the dialog
        // was open.
        if (!Dialog.Run() || ProjectManager() != Project)
            return;
        Graph = Dialog->Graph();
    }
    close(); // it would cover the chart
    FHost.ViewFactory().AddChartView(*Project, Graph);
}

void TChartMainForm::OpenChart()
{
    TOutputProjectManager& Project = *ProjectManager();
    // A copy, taken while the row is still the one that the user chose.
    TGraph Graph = Graphs().GetGraph(FCharts->currentRow());
    close();
    // A chart that is already open is brought to the front. It is recognised by its key, because
    // its view holds its own copy of the graph, whose title may differ.
    for (TFrmMDIViewBase* View : FHost.ViewList(Project).Views())
        if (const auto* Chart = qobject_cast<TFrmChart*>(View); Chart && Chart->Graph().Key == Graph.Key)
            return FHost.ViewArea().ActivateView(*View);
    FHost.ViewFactory().AddChartView(Project, Graph);
}

void TChartMainForm::DeleteChart()
{
    const TKeepViewsOpen KeepOpen;
    const TOutputProjectManager* Project = ProjectManager();
    // The copy keeps the name and the key usable whatever happens to the list during the question.
    const TGraph Graph = Graphs().GetGraph(FCharts->currentRow());
    if (!AskYesNo(TranslateFormat("Delete the chart \"%s\"?", Graph.Name(Project->DataModel())),
                  windowTitle()) ||
        ProjectManager() != Project)
        return;
    // The list may have changed during the question.
    if (const auto Found = std::ranges::find(Graphs(), Graph.Key, &TGraph::Key); Found != Graphs().end())
        Graphs().Delete(int(Found - Graphs().begin()));
}
