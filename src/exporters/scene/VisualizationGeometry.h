#pragma once

#include "core/Colours.h"
#include "core/math/SvkPoint.h"

#include <vector>

struct TVGTriangle
{
    TSvkPoint P1, P2, P3;
    TColor Color = 0;
    bool IsTransparent = false;
};

struct TVGLine
{
    TSvkPoint P1, P2;
    TColor Color = 0;
};

// A line drawn as a tube.
struct TVGPipe : TVGLine
{
    double Width = 0; // model units
};

// The bare surfaces and lines of a view in model coordinates, without texts, symbols or arrows. A plain
// value: a copy is independent.
struct TVisualizationGeometry
{
    std::vector<TVGTriangle> VGTriangleList;
    std::vector<TVGLine> VGLineList;
    std::vector<TVGPipe> VGPipeList;

    void Clear() { *this = {}; }
};
