/*
 * Gathers references to the project and the view for the drawers, and works out once per cluster
 * what they ask for each element. Questions that depend on the kind of view go back to the
 * builder, so a context must not outlive it.
 */
#include "builders/PlotContext.h"

#include "builders/VisualizationBase.h"
#include "project/OutputProjectManager.h"
#include "results/SkippedResults.h"

// Members are initialised in the order of their declaration, so Mesh can use DataModel, and
// Deformation can use ResultData and DisplayManager. Values receives the context while FClusters
// is still empty.
TPlotContext::TPlotContext(const TVisualizationBase& Builder,
                           const TPlotAnnotationList& ALocalPlotAnnotations, TValueCache& ValueCache)
    : DataModel(Builder.DataModel()), Mesh(DataModel.Mesh), ResultData(Builder.ProjectManager().ResultData()),
      ColorManager(Builder.ProjectManager().ColorManager()),
      SelectionManager(Builder.ProjectManager().SelectionManager()),
      OpenCuts(Builder.ProjectManager().OpenCuts()),
      GlobalPlotAnnotations(Builder.ProjectManager().GlobalPlotAnnotations()),
      DisplayManager(Builder.DisplayManager()), Legend(DisplayManager.LegendData()),
      VisibilityManager(Builder.VisibilityManager()), LocalPlotAnnotations(ALocalPlotAnnotations),
      PlotData(Builder.PlotData()), Deformation(ResultData, DisplayManager), Values(*this, ValueCache),
      FBuilder(Builder), FElementStates(VisibilityManager.Leaves(TEntityKind::SoilElem))
{
    // In the order of the model's clusters, because FClusters is indexed by Mesh.ClusterOf.
    for (const TCluster& Cluster : DataModel.Clusters)
        FClusters.push_back(
            {ApplyColorScheme(Cluster.SoilMatColor()),
             DoSkipResultDisplay(DataModel, {DisplayManager.Quantity(), DisplayManager.Parameter}, Cluster)});
}

bool TPlotContext::IsStructureVisible(const TStructure& Structure) const
{
    return FBuilder.IsStructureVisible(Structure);
}

TColor TPlotContext::ApplyColorScheme(const QColor& AColor) const
{
    return ToTColor(AdjustColorLightness(AColor, DisplayManager.ColorScheme()));
}

const TTriangulatedSurface& TPlotContext::PhreaticSurface() const
{
    return FBuilder.ProjectManager().PhreaticSurface();
}

TColor Darkened(TColor Color)
{
    // Nine tenths, rounded to the nearest: 255 becomes 230. Bits above the three channels are
    // dropped.
    const auto Channel = [Color](int Shift) { return ((Color >> Shift & 0xFF) * 9 + 5) / 10 << Shift; };
    return Channel(0) | Channel(8) | Channel(16);
}
