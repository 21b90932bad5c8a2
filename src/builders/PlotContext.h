#pragma once

#include "builders/DeformationHelper.h"
#include "builders/stages/DisplayedValues.h"
#include "catalogue/ColorManager.h"
#include "entities/states/VisibilityManager.h"
#include "render/scene/PlotData.h"
#include "results/ResultQuery.h"
#include "visualization/settings/DisplayManager.h"

#include <ranges>

class TOpenCuts;
class TOutputProjectManager;
class TPlotAnnotationList;
class TSelectionManager;
class TVisualizationBase;

// The layer of the cached surface (TVisualizationBase::DrawSurface). It lies below all others.
inline constexpr TPlotRecLayer layerSurface = layerMaterial;

// What the drawers of a plot read, and the scene that they fill.
//
// The builder makes one for each stage. It owns nothing and is not kept: a view may be switched to another
// project between two rebuilds. Everything but the scene is const, so a drawer can neither change a setting
// nor fire an event. Its functions are thread-safe; those of Values and PlotData are not.
struct TPlotContext
{
    TPlotContext(const TVisualizationBase& Builder, const TPlotAnnotationList& LocalPlotAnnotations,
                 TValueCache& ValueCache);
    Q_DISABLE_COPY_MOVE(TPlotContext)

    // ---- Of the project ----
    const TDataModel& DataModel;
    const TMesh& Mesh;
    const TResultData& ResultData;
    const TColorManager& ColorManager;
    const TSelectionManager& SelectionManager;
    const TOpenCuts& OpenCuts;
    const TPlotAnnotationList& GlobalPlotAnnotations;

    // ---- Of the view ----
    const TDisplayManager& DisplayManager;
    const TLegendData& Legend;
    const TVisibilityManager& VisibilityManager;
    const TPlotAnnotationList& LocalPlotAnnotations;
    TPlotData& PlotData;

    const TDeformationHelper Deformation; // where nodes and stress points are drawn
    const TDisplayedValues Values;        // fields and ranges of the soil

    // ---- What is shown ----
    bool Shows(TGeometryFlag Flag) const { return DisplayManager.FlagManager().IsGeometryFlagSet(Flag); }
    bool Shows(TViewFlag Flag) const { return DisplayManager.FlagManager().IsViewFlagSet(Flag); }
    // The visibility state of a soil element, structure, node or stress point.
    template <typename T> bool IsVisible(const T& Entity) const
    {
        return VisibilityManager.Visibilities.GetState(Entity);
    }
    template <typename T> bool PassesFilter(const T& Entity) const
    {
        return VisibilityManager.FilterStates.GetState(Entity);
    }
    // Visible, and among the structures of this kind of view.
    bool IsStructureVisible(const TStructure& Structure) const;
    auto VisibleStructures(TStructureType Type) const
    {
        return DataModel.Structures.Items(Type) | std::views::filter([this](const TStructure& Structure) {
                   return IsStructureVisible(Structure);
               });
    }
    // Active and visible.
    bool IsElementShown(int Element) const
    {
        return Mesh.IsActive(Element) && Element < FElementStates.Count() &&
               FElementStates.Get(Element, stVisibility);
    }
    // The displayed quantity does not apply in the element's cluster.
    bool IsElementSkipped(int Element) const { return FClusters[Mesh.ClusterOf(Element)].IsSkipped; }

    // ---- Colours ----
    TColor Color(TColorIndex Index) const { return ToTColor(ColorManager.Color(Index)); }
    TColor ApplyColorScheme(const QColor& Color) const;
    // In the view's colour scheme.
    TColor MaterialColor(int Element) const { return FClusters[Mesh.ClusterOf(Element)].Color; }

    // The point that an exploded view moves away from, and the length that loads and axes are sized by.
    TSvkPoint ModelCenter() const { return Mesh.Bounds().CenterPoint(); }
    double MeshDiagonal() const { return Mesh.Bounds().Diagonal(); }
    // The displayed quantity, in display units and with the view's smoothing.
    TResultQuery DisplayedQuantity() const { return DisplayManager.Query(ResultData); }
    // The water level of a 3D model, computed on first use. Main thread only.
    const TTriangulatedSurface& PhreaticSurface() const;

private:
    struct TClusterLook
    {
        TColor Color;
        bool IsSkipped;
    };

    const TVisualizationBase& FBuilder;
    const TLeafStates& FElementStates;
    std::vector<TClusterLook> FClusters;
};

// The colour of the mesh lines inside a face of this colour.
TColor Darkened(TColor Color);
