#include "app/CurveWindows.h"

#include "charts/points/ChartMainForm.h"
#include "documents/VisualizationData.h"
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

TCurveWindows::~TCurveWindows()
{
    delete FChartMainForm;
    delete FFormSelectPoints;
}

void TCurveWindows::OnCurvesClick()
{
    if (!FChartMainForm)
        FChartMainForm = new TChartMainForm(FHost);
    Show(*FChartMainForm);
    BringWindowToFront(*FChartMainForm);
}

// The keyboard stays with the plot, in which the user goes on clicking.
void TCurveWindows::OnMeshPointClick()
{
    if (!FFormSelectPoints) {
        FFormSelectPoints = new TFormSelectPoints(&FHost.MainForm());
        FFormSelectPoints->setAttribute(Qt::WA_ShowWithoutActivating);
    }
    Show(*FFormSelectPoints);

    TSelectionManager& Selection = FHost.ViewArea().ActiveView()->ProjectManager().SelectionManager();
    FPointSelectionChanged = Selection.OnPointSelectionChanged.AddHandler([this, &Selection] {
        if (!Selection.SelectsPoints())
            FFormSelectPoints->hide();
    });
}

void TCurveWindows::Show(TCurvePointsForm& Form)
{
    Follow(Form);
    Form.show();
}

void TCurveWindows::FollowActiveView()
{
    if (FFormSelectPoints && !HasSelector(FHost.ViewArea().ActiveView()))
        FFormSelectPoints->hide(); // it would cover a chart or a table
    for (TCurvePointsForm* Form : {FChartMainForm, FFormSelectPoints})
        if (Form && Form->isVisible())
            Follow(*Form);
}

void TCurveWindows::Follow(TCurvePointsForm& Form)
{
    QPointer View = FHost.ViewArea().ActiveView();
    TOutputProjectManager* Project = View ? &View->ProjectManager() : nullptr;
    if (Form.ProjectManager() != Project)
        Form.hide();
    Form.UpdateProject(Project);

    // A chart and a table have no points to search: those of another view will do.
    if (Project && !PlotOf(View)) {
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
