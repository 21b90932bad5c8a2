#pragma once

#include "core/math/SvkPoint.h"

#include <cstdint>

// Statistics of the last frame of a view.
struct TOpenGLDisplayInfo
{
    int Elapsed = 0; // milliseconds
    int RendererCount = 0;
    std::int64_t LineCount = 0, AreaCount = 0, SymbolCount = 0, ArrowCount = 0;
    // Batches that are held in display lists or buffer objects; Select: those that serve only picking.
    int CallListsCount = 0, VBOCount = 0, SelectCallListsCount = 0, SelectVBOCount = 0;
    bool HasMemoryInfo = false;
    int TotalMemory = 0, FreemMemory = 0; // kilobytes
    TSvkPoint CameraPos, LookAtPos, VUV;  // 3D views only, as are the next three
    double FOV = 0, ClipNear = 0, ClipFar = 0;
    int ScreenX = 0, ScreenY = 0;
};
