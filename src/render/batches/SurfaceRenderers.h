#pragma once

#include "render/batches/JoiningRenderer.h"

// Triangle sets: the bulk of every model view.
class TPlotRecTrisRenderer : public TBasePlotRecRenderer
{
public:
    explicit TPlotRecTrisRenderer(const std::deque<TPlotRecTris>& Records);
    TPickedPlotRec ItemAt(int Batch, std::size_t Index, const TPickRay& Ray) const override;

private:
    const std::deque<TPlotRecTris>& FRecords;  // one batch each
    std::deque<std::array<float, 3>> FNormals; // of the sets that have one for all
};

// Single triangles, joined by state, and those that mark what is selected.
class TPlotRecTriangleRenderer : public TJoiningRenderer<TPlotRecTriangle>
{
public:
    TPlotRecTriangleRenderer(const std::deque<TPlotRecTriangle>& Records, bool Is3D);
};
