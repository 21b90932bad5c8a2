/*
 * Keeps two floating windows in line with the active view: the curves manager and the list of
 * selected points. The click handlers create them when needed, and FollowActiveView then shows,
 * hides or redirects them whenever another view comes to the front. Follow gives a window the
 * project and a function that finds points in one of its plots. FWantsPointList remembers that the
 * user asked for the list, even while the active view doesn't allow it.
 */
#include "app/CurveWindows.h"

#include "charts/points/ChartMainForm.h"
#include "documents/VisualizationData.h"
#include "entities/selection/SelectionManager.h"
#include "project/OutputProjectManager.h"
#include "tools/NodeStressPointSelector.h"
#include "widgets/MessageBoxes.h"
#include "windows/MDIViewBase.h"
#include "windows/OutputViewList.h"
#include "windows/ViewArea.h"
#include "windows/ViewHost.h"

#include <QAction>
#include <QMainWindow>

namespace {

// Whether a view has the tool for selecting points.
bool HasSelector(const TFrmMDIViewBase* View)
{
    return View && std::ranges::any_of(View->ToolActions(), [](const QAction* Tool) {
               return Tool->objectName() == TManipulatorNodeStressPointSelector::Icon;
           });
}

// Null for a table or a chart.
const TVisualizationData* PlotOf(const TFrmMDIViewBase* View)
{
    return View ? dynamic_cast<const TVisualizationData*>(View->VisualizationData()) : nullptr;
}

} // namespace

// The signal handlers of both windows capture this object, so the windows must not outlive it.
// Deleting one that was never created does nothing.
TCurveWindows::~TCurveWindows()
{
    delete FChartMainForm;
    delete FFormSelectPoints;
}

void TCurveWindows::OnCurvesClick()
{
    if (!FChartMainForm) {
        FChartMainForm = new TChartMainForm(FHost);
        FChartMainForm->setAttribute(Qt::WA_ShowWithoutActivating); // when its project comes to the front
        // A closed window gives up its project. FollowActiveView takes a window without a project
        // as closed by the user and doesn't bring it back.
        QObject::connect(FChartMainForm, &QDialog::finished, FChartMainForm,
                         [this] { FChartMainForm->UpdateProject(nullptr); });
    }
    Follow(*FChartMainForm);
    FChartMainForm->show();
    BringWindowToFront(*FChartMainForm);
}

// The keyboard stays with the plot, in which the user goes on clicking.
void TCurveWindows::OnMeshPointClick()
{
    if (!FFormSelectPoints) {
        FFormSelectPoints = new TFormSelectPoints(&FHost.MainForm());
        FFormSelectPoints->setAttribute(Qt::WA_ShowWithoutActivating);
        QObject::connect(FFormSelectPoints, &QDialog::rejected, FFormSelectPoints, [this] {
            // Cleared before the selection mode changes, so that an UpdatePointList caused by that
            // change can't show the window again.
            FWantsPointList = false;
            TSelectionManager& Selection = FFormSelectPoints->ProjectManager()->SelectionManager();
            if (Selection.SelectsCurvePoints()) // before a calculation there is nothing else to do
                Selection.SetNodeSelectionMode(nsmNone);
        });
    }
    FWantsPointList = true;
    // Also renews the subscription to the selection and lets UpdatePointList decide whether the
    // window may appear now.
    FollowActiveView();
}

void TCurveWindows::FollowActiveView()
{
    const TFrmMDIViewBase* View = FHost.ViewArea().ActiveView();
    if (FChartMainForm && FChartMainForm->ProjectManager()) {
        // Compares projects, not views: going from one view to another of the same project keeps
        // the window open, and only its source of points changes.
        const bool IsOfProject = View && &View->ProjectManager() == FChartMainForm->ProjectManager();
        if (IsOfProject)
            Follow(*FChartMainForm);
        FChartMainForm->setVisible(IsOfProject);
    }
    // Assigning the new link drops the one to the former project, so only the active project's
    // selection drives the list. Without a view the link is empty.
    FPointSelectionChanged =
        View ? View->ProjectManager().SelectionManager().OnPointSelectionChanged.AddHandler(
                   [this] { UpdatePointList(); })
             : TEventLink();
    UpdatePointList();
}

void TCurveWindows::UpdatePointList()
{
    if (!FFormSelectPoints)
        return;
    // HasSelector is false for a null view, which is why the rest of the condition may use View
    // without a test.
    const TFrmMDIViewBase* View = FHost.ViewArea().ActiveView();
    const bool IsShown = FWantsPointList && HasSelector(View) && // it would cover a chart or a table
                         View->ProjectManager().SelectionManager().SelectsPoints();
    if (IsShown)
        Follow(*FFormSelectPoints);
    FFormSelectPoints->setVisible(IsShown);
}

void TCurveWindows::Follow(TCurvePointsForm& Form)
{
    // The function below may be called long after this view has gone. The QPointer turns null when
    // the view is destroyed, and IsClosed covers the time between closing and destruction. Plot is
    // a bare pointer into the view and is used only after both tests.
    QPointer View = FHost.ViewArea().ActiveView();
    TOutputProjectManager* Project = View ? &View->ProjectManager() : nullptr;
    Form.UpdateProject(Project);

    // A chart and a table have no points to search: those of another view will do.
    if (Project && !PlotOf(View)) {
        // With a table in front, the first view in the project's list that has a plot is searched
        // instead. If there is none, the form gets an empty function.
        const std::vector<TFrmMDIViewBase*>& Views = FHost.ViewList(*Project).Views();
        const auto Found = std::ranges::find_if(Views, PlotOf);
        View = Found == Views.end() ? nullptr : *Found;
    }
    const TVisualizationData* Plot = PlotOf(View);
    if (!Plot)
        return Form.SetGetClosestNodesandStressPointsFunc({});
    Form.SetGetClosestNodesandStressPointsFunc([View, Plot](const TSvkPoint& Point) {
        return View && !View->IsClosed() ? Plot->GetClosestNodesandStressPoints(Point)
                                         : std::vector<TNodeStressPoint>();
    });
}
