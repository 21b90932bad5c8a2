#include "builders/PlotContext.h"

#include "project/OutputProjectManager.h"

TPlotContext::TPlotContext(TOutputProjectManager& Project, const TDisplayManager& ADisplayManager,
                           const TVisibilityManager& AVisibilityManager,
                           const TPlotAnnotationList& ALocalPlotAnnotations, TPlotData& APlotData)
    : DataModel(Project.DataModel()), ResultData(Project.ResultData()), ColorManager(Project.ColorManager()),
      SelectionManager(Project.SelectionManager()), OpenCuts(Project.OpenCuts()),
      GlobalPlotAnnotations(Project.GlobalPlotAnnotations()), DisplayManager(ADisplayManager),
      VisibilityManager(AVisibilityManager), LocalPlotAnnotations(ALocalPlotAnnotations), PlotData(APlotData)
{
}
