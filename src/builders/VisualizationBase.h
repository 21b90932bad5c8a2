#pragma once

#include "builders/HitData.h"
#include "builders/PlotContext.h"
#include "builders/stages/SurfaceKey.h"
#include "loading/projects/WantedResults.h"
#include "render/Renderer.h"

// The parts of a view that its builder works with. They belong to the document and outlive the builder.
struct TViewParts
{
    TDisplayManager& DisplayManager;
    const TVisibilityManager& VisibilityManager;
    const TPlotAnnotationList& LocalPlotAnnotations;
    TPlotOutputSettings& PlotOutputSettings;
    TRenderer& Renderer; // its View() has the scene and the camera
};

// The builder of a plot: it turns the model, the display settings and the visibilities into scene records.
// Each kind of plot is a subclass, which composes its picture from the drawers in drawers/.
//
// A full rebuild runs these stages:
//
//   PrepareResultData   loads what the quantity needs
//   FindRange           the extremes, which set legend and scale factor
//   DrawSurface         layerSurface; skipped while its key is unchanged, so that it stays on the GPU
//   DoDrawPlot          all other layers of the model
//   DrawCrossSections, DrawSelections, DrawHighlights      each also runs alone, after its own change
class TVisualizationBase
{
public:
    TVisualizationBase(TOutputProjectManager& ProjectManager, const TViewParts& Parts);
    virtual ~TVisualizationBase() = default;
    Q_DISABLE_COPY_MOVE(TVisualizationBase)

    TOutputProjectManager& ProjectManager() const { return FProjectManager; }
    const TDataModel& DataModel() const;
    TDisplayManager& DisplayManager() const { return FParts.DisplayManager; }
    const TVisibilityManager& VisibilityManager() const { return FParts.VisibilityManager; }
    TPlotOutputSettings& PlotOutputSettings() const { return FParts.PlotOutputSettings; }
    TRenderer& Renderer() const { return FParts.Renderer; }
    TPlotData& PlotData() const { return *Renderer().View().PlotData; }
    TPlotWorld& PlotWorld() const { return *Renderer().View().PlotWorld; }

    // ---- Keeping the scene up to date ----
    // Marks a part of the scene for the next UpdateScene. Changed display settings, camera, selection,
    // highlights and open cuts are noticed without it.
    void Invalidate(TVisChangeModes Change = vcmAllChanged) { FVisualizationChanged.Include(Change); }
    // What changed since the last UpdateScene; during one, what it is working on.
    TVisChangeModesSet VisualizationChanged() const;
    // After a change of step, visibility or project.
    virtual void Initialize() { Invalidate(); }
    // Loads and rebuilds what changed; the renderer then draws it. Never call it from a paint event. It does
    // nothing while the project is loading. Cuts, selections and highlights wait for normal render quality.
    void UpdateScene();

    TMulticastEvent<> OnMinMaxCalculated;
    // At the end of every UpdateScene, in this order.
    TMulticastEvent<> OnDrawInteractive, OnDrawPanels;

    // ---- Queries. Unless overridden, they are about the soil. ----
    void PrepareResultData();
    // Loads the results and hands their range to the display manager.
    void CalcMinMax();
    // The finite values that the view shows.
    std::vector<double> GetValues();
    // Completes a pick with its element and its local coordinates there.
    virtual void ProcessHitData(THitData& HitData) const;
    // Where the material at a completed pick is in the loaded step, or in the mesh file.
    virtual TSvkPoint CoordAtHit(const THitData& HitData, bool IsUpdatedMesh) const;
    // The value of a loaded quantity at a completed pick; NaN where the plot shows none.
    double GetHitDataContourTypeValues(TContourType Quantity, const THitData& HitData) const;
    // Where the mouse is taken to be beside a 3D model: the displayed work plane, or else the ground level.
    THitPlane GroundPlane() const;
    // False if the plot cannot be drawn, so that its window should not open.
    virtual bool HasCorrectData() const { return true; }
    // Thread-safe.
    virtual bool IsStructureVisible(const TStructure& Structure) const;
    // For immediate use: it is outdated by the next change of the project or the settings.
    TPlotContext Context() const;

protected:
    // ---- The stages of a full rebuild ----
    // What PrepareResultData loads. Unless overridden, what the displayed entry plots.
    virtual TContourTypeArray WantedQuantities() const;
    // Context.Values scans the soil and caches the result. Nullopt leaves the displayed range as it is.
    virtual std::optional<TDisplayedRange> FindRange(const TPlotContext& Context) = 0;
    // Fills layerSurface, and only that, from what TSurfaceKey lists.
    virtual void DrawSurface(const TPlotContext&) {}
    // Whether DrawSurface reads the legend's intervals, colours or iso value. A shading from AddShading does
    // not count.
    virtual bool SurfaceFollowsLegend() const { return DisplayManager().LegendData().Logarithmic(); }
    virtual void DoDrawPlot(const TPlotContext& Context) = 0;
    // After DoDrawPlot. Unless overridden, the box around a 3D model.
    virtual void DrawModelContour(const TPlotContext& Context);
    // What an unzoomed view has room for. Unless overridden, what is drawn.
    virtual TBox SceneBox() const { return PlotData().BoundingBox(); }

    // For DrawSurface: a shading whose bands follow the legend without a rebuild. It cannot show a
    // logarithmic legend.
    TPlotRecContourTris& AddShading(bool TwoSided, bool OneNormal = false);
    // For a surface that depends on more than its key, such as the position of a cut.
    void InvalidateSurface();

    // ---- The layers above the model ----
    virtual void DrawCrossSections(const TPlotContext&) {}
    virtual void DrawSelections(const TPlotContext& Context);
    virtual void DrawHighlights(const TPlotContext& Context);
    virtual void DrawSelectedNodes(const TPlotContext& Context);
    virtual void DrawSelectedStructure(const TPlotContext& Context, const TStructure& Structure,
                                       TPlotRecLayer Layer, TColor Color);
    virtual void DrawSelectedSoilElement(const TPlotContext&, const TSoilElem&, TPlotRecLayer, TColor) {}

    virtual std::vector<double> CollectValues(const TPlotContext& Context) const;
    // Only called where the quantity is a number.
    virtual double ValueAtHit(TContourType Quantity, const THitData& HitData) const;

private:
    void SetUpLegend();
    void RebuildModel(const TVisChangeModesSet& Changes);
    void FitCameraToScene();
    // Marks a soil side or structure element that is still there and visible.
    void DrawSelectedElement(const TPlotContext& Context, const T3DElemSide& Item, TPlotRecLayer Layer,
                             TColor Color);

    TOutputProjectManager& FProjectManager;
    const TViewParts FParts;
    TVisChangeModesSet FVisualizationChanged{vcmAllChanged};
    TWantedResults FWantedResults;
    TEventLink FSelectionChanged, FHighlightChanged, FCutsChanged;

    mutable TValueCache FValueCache;
    std::optional<TSurfaceKey> FSurfaceKey;      // of what layerSurface holds
    std::vector<TPlotRecContourTris*> FShadings; // in layerSurface
};
