#pragma once

#include "builders/forces/DisplayManagerSoilStructure.h"
#include "builders/model2d/VisualizationModel2D.h"

// The builder of the view of structural forces in volumes: a 2D model, its centre lines, and the diagram of
// one force along them. Its display manager is a TDisplayManagerSoilStructure.
class TVisualizationSoilStructureForces final : public TVisualizationModel2D
{
public:
    using TVisualizationModel2D::TVisualizationModel2D;

    // After changing these, call Invalidate: vcmInteractionChanged shows new radii, vcmAllChanged their
    // forces.
    TCenterLines FCenterLines;
    bool FShowRadiiInfluence = false;
    int FSelectedSegment = -1; // index

    // The index of a picked segment; -1 for any other item.
    int SegmentOf(const T3DElemSide& Item) const;
    // The least and greatest value of the diagram, and where they are; valid while the range is not empty.
    const std::array<TSvkPoint, 2>& ExtremePositions() const { return FExtremePositions; }

private:
    TContourTypeArray WantedQuantities() const override { return ForceQuantities(); }
    std::optional<TDisplayedRange> FindRange(const TPlotContext& Context) override;
    void DoDrawPlot(const TPlotContext& Context) override;
    void DrawHighlights(const TPlotContext& Context) override;
    std::vector<double> CollectValues(const TPlotContext& Context) const override;

    TSectionForce ShownForce() const;
    double UnitFactor() const;
    // Computed on first use, and again when that segment or the soil has changed.
    const TSectionForces& ForcesOf(const TPlotContext& Context, int Segment) const;

    // The revisions of the results and of the elements' states; the smoothing switch.
    using TKey = std::tuple<std::uint64_t, std::uint64_t, bool, TCenterLineSegment>;
    mutable std::vector<TStage<TKey, TSectionForces>> FForces;
    std::array<TSvkPoint, 2> FExtremePositions;
};
