#pragma once

#include "builders/VisualizationBase.h"
#include "builders/model3d/OuterFaces.h"

#include <future>

class TSoilFaceDrawer;
class TSurfaceNodes;

// The builder of a 3D model view: the surface of the visible soil or the iso-surfaces in it, the result plot,
// and the structures, supports and overlays. Views of work planes and forces derive from it.
class TVisualizationModel3D : public TVisualizationBase
{
public:
    using TVisualizationBase::TVisualizationBase;

protected:
    // ---- The range ----
    std::optional<TDisplayedRange> FindRange(const TPlotContext& Context) override;
    virtual TDisplayedRange CalcSoilNodeMinMax(const TPlotContext& Context);
    virtual TDisplayedRange CalcSoilStressPointMinMax(const TPlotContext& Context);
    virtual TDisplayedRange CalcSoilElementMinMax(const TPlotContext& Context);
    virtual TDisplayedRange CalcPrincipalValuesMinMax(const TPlotContext& Context);
    // These three count hidden elements too.
    virtual TDisplayedRange CalcDeformedMeshMinMax(const TPlotContext& Context);
    virtual TDisplayedRange CalcConnectivityMinMax(const TPlotContext& Context);
    virtual TDisplayedRange CalcAllSoilNodeMinMax(const TPlotContext& Context);

    // ---- The soil ----
    void DrawSurface(const TPlotContext& Context) override;
    bool SurfaceFollowsLegend() const override;
    // Cached; valid until the next call.
    virtual const TSoilFaces& OuterFaces(const TPlotContext& Context);

    // ---- Everything else ----
    void DoDrawPlot(const TPlotContext& Context) override;
    // Contour lines, arrows, directions, glyphs and labels.
    virtual void DrawResults(const TPlotContext& Context);
    // Nodes, fixities, boundary conditions, stress points and plastic points.
    virtual void DrawPoints(const TPlotContext& Context);
    virtual void DrawEdgeStressPoints(const TPlotContext& Context, const TSurfaceNodes& Nodes);
    // With their loads and connections.
    virtual void DrawModelStructures(const TPlotContext& Context);
    virtual void DrawClusterBorders(const TPlotContext& Context);

    void DrawCrossSections(const TPlotContext& Context) override;
    void DrawSelectedNodes(const TPlotContext& Context) override;
    void DrawSelectedSoilElement(const TPlotContext& Context, const TSoilElem& Element, TPlotRecLayer Layer,
                                 TColor Color) override;
    virtual void DrawSelectedSoilElementSide(const TPlotContext& Context, const TSoilElemSide& Face,
                                             TPlotRecLayer Layer, TColor Color);

private:
    void DrawSoilSurface(const TPlotContext& Context);
    void DrawSoil(const TPlotContext& Context);
    void DrawContouredSoil(const TPlotContext& Context, const TSoilFaces& Faces);
    void DrawShadedFaces(const TPlotContext& Context, const TSoilFaceDrawer& Faces);
    void DrawShrunkElements(const TPlotContext& Context);

    // The revisions of the results and of the states of elements and structures; whether it is a connectivity
    // plot.
    using TFacesKey = std::tuple<std::uint64_t, std::uint64_t, std::uint64_t, bool, TOuterFaceRules>;
    TStage<TFacesKey, TSoilFaces> FOuterFaces;
    std::future<void> FWaterLevel; // being found, from DrawSurface to DoDrawPlot
};
