#pragma once

#include "catalogue/ColorManager.h"
#include "entities/states/VisibilityManager.h"
#include "render/scene/PlotData.h"
#include "results/ResultQuery.h"
#include "visualization/settings/DisplayManager.h"

class TOpenCuts;
class TOutputProjectManager;
class TPlotAnnotationList;
class TSelectionManager;

// What the drawers of a plot read, and the scene that they fill.
//
// The builder makes one for each rebuild, after it has loaded the wanted results and set the displayed range.
// It owns nothing and is not kept: a view may be switched to another project between two rebuilds. Everything
// but the scene is const, so a drawer can neither change a setting nor fire an event.
struct TPlotContext
{
    TPlotContext(TOutputProjectManager& Project, const TDisplayManager& DisplayManager,
                 const TVisibilityManager& VisibilityManager, const TPlotAnnotationList& LocalPlotAnnotations,
                 TPlotData& PlotData);

    // ---- Of the project ----
    const TDataModel& DataModel;
    const TResultData& ResultData;
    const TColorManager& ColorManager;
    const TSelectionManager& SelectionManager;
    const TOpenCuts& OpenCuts;
    const TPlotAnnotationList& GlobalPlotAnnotations;

    // ---- Of the view ----
    const TDisplayManager& DisplayManager;
    const TVisibilityManager& VisibilityManager;
    const TPlotAnnotationList& LocalPlotAnnotations;
    TPlotData& PlotData;

    TColor Color(TColorIndex Index) const { return ToTColor(ColorManager.Color(Index)); }
    bool Shows(TGeometryFlag Flag) const { return DisplayManager.FlagManager().IsGeometryFlagSet(Flag); }
    bool Shows(TViewFlag Flag) const { return DisplayManager.FlagManager().IsViewFlagSet(Flag); }
    // A soil element, structure, node or stress point.
    template <typename T> bool IsVisible(const T& Entity) const
    {
        return VisibilityManager.Visibilities.GetState(Entity);
    }

    // The point that an exploded view moves away from, and the length that loads and axes are sized by.
    TSvkPoint ModelCenter() const { return DataModel.Mesh.Bounds().CenterPoint(); }
    double MeshDiagonal() const { return DataModel.Mesh.Bounds().Diagonal(); }
    // The displayed quantity, in display units and with the view's smoothing.
    TResultQuery DisplayedQuantity() const { return DisplayManager.Query(ResultData); }
};
