#pragma once

#include "render/families/JoiningRenderer.h"

// Sets of many segments: mesh edges, iso-lines, outlines. They vanish while the view moves and are never
// picked.
class TPlotRecLinePiecesRenderer : public TBasePlotRecRenderer
{
public:
    explicit TPlotRecLinePiecesRenderer(const std::deque<TPlotRecLinePieces>& Records);
};

// Single lines, joined by width and style.
class TPlotRecLineRenderer : public TJoiningRenderer<TPlotRecLine>
{
public:
    TPlotRecLineRenderer(const std::deque<TPlotRecLine>& Records, bool Is3D);
};
