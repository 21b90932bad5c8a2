/*
 * Opens the window of temperatures along one heat pipe, chosen by the request or else by the
 * selection. The document takes its values from the project at each call of ChartData, so showing
 * the chart again is enough after a change of step.
 */
#include "charts/FrmHeatFlowCurves.h"

#include "charts/documents/HeatFlowCurves.h"
#include "entities/selection/SelectionManager.h"
#include "project/OutputProjectManager.h"
#include "windows/ViewFactory.h"

TFrmHeatFlowCurves::TFrmHeatFlowCurves(TViewHost& Host, TOutputProjectManager& ProjectManager, int Heatpipe)
    : TChartWindow(Host, std::make_unique<THeatFlowCurves>(ProjectManager, Heatpipe))
{
    AddHostCommands();
}

std::unique_ptr<TFrmMDIViewBase> TFrmHeatFlowCurves::Create(TViewHost& Host,
                                                            TOutputProjectManager& ProjectManager,
                                                            const TViewRequest& Request)
{
    const T3DElemSide* First = ProjectManager.SelectionManager().GetElementWithIndex(0);
    // ChainNo counts from 1: a selected element with ChainNo 3 gives heat pipe 2. Without a
    // request or a selection the number stays negative and no window is made.
    const int Heatpipe = Request.Heatpipe < 0 && First ? First->ChainNo - 1 : Request.Heatpipe;
    return Heatpipe < 0 ? nullptr : std::make_unique<TFrmHeatFlowCurves>(Host, ProjectManager, Heatpipe);
}
