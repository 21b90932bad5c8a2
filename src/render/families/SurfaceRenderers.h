#pragma once

#include "render/families/JoiningRenderer.h"

// Triangle sets and contour shadings: the bulk of every model view.
class TPlotRecTrisRenderer : public TBasePlotRecRenderer
{
public:
    explicit TPlotRecTrisRenderer(const std::deque<TPlotRecTris>& Records);
    explicit TPlotRecTrisRenderer(const std::deque<TPlotRecContourTris>& Records);
    TPickedPlotRec ItemAt(int Batch, std::size_t Index, const TPickRay& Ray) const override;

private:
    // Draws the triangles of Set with the flags of Record.
    TBatch& AddBatch(const TPlotRecTris& Record, const TPlotRecTris& Set);

    std::vector<const TPlotRecTris*> FSets;    // by batch
    std::deque<std::array<float, 3>> FNormals; // of the sets that have one for all
};

// Single triangles, joined by state, and those that mark a selection.
class TPlotRecTriangleRenderer : public TJoiningRenderer<TPlotRecTriangle>
{
public:
    TPlotRecTriangleRenderer(const std::deque<TPlotRecTriangle>& Records, bool Is3D);
};
