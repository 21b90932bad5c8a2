#pragma once

#include "builders/model3d/VisualizationModel3D.h"

// The builder of a work-plane view: the element faces on the display manager's current work plane, with the
// structures and stress points next to it. The legend spans the whole model.
class TVisualizationWorkplane final : public TVisualizationModel3D
{
public:
    using TVisualizationModel3D::TVisualizationModel3D;

    bool IsStructureVisible(const TStructure& Structure) const override;

private:
    std::optional<TDisplayedRange> FindRange(const TPlotContext& Context) override;
    TDisplayedRange RangeOnPlane(const TPlotContext& Context);
    // Those of the shown elements below the plane; where there is none, of the element above.
    const TSoilFaces& OuterFaces(const TPlotContext& Context) override;
    void DrawResults(const TPlotContext& Context) override;
    void DrawEdgeStressPoints(const TPlotContext& Context, const TSurfaceNodes& Nodes) override;
    void DrawSelectedSoilElement(const TPlotContext& Context, const TSoilElem& Element, TPlotRecLayer Layer,
                                 TColor Color) override;

    // The revisions of the results and of the elements' states; the plane.
    TStage<std::tuple<std::uint64_t, std::uint64_t, int>, TSoilFaces> FFaces;
};
