#pragma once

#include "builders/VisualizationBase.h"

class TLabelAnnotation;

// The builder of the model view of a 2D project: the soil with a result on it, the structures, loads,
// boundary conditions and annotations.
//
// The other 2D views derive from it. One that does not show the soil overrides DrawSurface as well as
// DoDrawPlot, and composes its picture from the functions below and the drawers in this folder.
class TVisualizationModel2D : public TVisualizationBase
{
public:
    using TVisualizationBase::TVisualizationBase;

protected:
    std::optional<TDisplayedRange> FindRange(const TPlotContext& Context) override;
    void DrawSurface(const TPlotContext& Context) override;
    bool SurfaceFollowsLegend() const override;
    void DoDrawPlot(const TPlotContext& Context) override;
    void DrawModelContour(const TPlotContext& Context) override;

    void DrawCrossSections(const TPlotContext& Context) override;
    void DrawSelectedStructure(const TPlotContext& Context, const TStructure& Structure, TPlotRecLayer Layer,
                               TColor Color) override;
    void DrawSelectedSoilElement(const TPlotContext& Context, const TSoilElem& Element, TPlotRecLayer Layer,
                                 TColor Color) override;

    // ---- Parts of DoDrawPlot ----
    // The collections that all symbols of nodes and stress points go into.
    void AddPointCollections();
    virtual void DrawClusterBorders(const TPlotContext& Context, TPlotRecLayer Layer);
    virtual void DrawLoads(const TPlotContext& Context);
    // Those of the project, then those of the view.
    void DrawPlotAnnotations(const TPlotContext& Context) const;
    // How far a label with smart positioning is moved from its node, in model units; none if it is not drawn.
    virtual std::optional<TSvkPoint> GetAnnotationOffset(const TPlotContext&, const TLabelAnnotation&,
                                                         int /*Node*/) const
    {
        return TSvkPoint();
    }
};
