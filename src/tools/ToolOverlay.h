#pragma once

#include "render/scene/PlotData.h"

// What the mouse tools draw over the model. Red is the lowest byte of a colour.

inline constexpr TColor ToolBlack = 0x000000, ToolWhite = 0xFFFFFF, ToolRed = 0x0000FF, ToolGreen = 0x008000;

// Puts the record in front of the model and keeps it from being picked.
inline void MakeOverlay(TPlotRec& Record)
{
    Record.IsDepthSensitive = false;
    Record.IsSelected = true;
}

// A rubber band, or a piece of a ruler.
inline void AddToolPipe(TPlotData& Scene, const TSvkPoint& Start, const TSvkPoint& End, TColor Color)
{
    if (Start != End)
        MakeOverlay(Scene.AddPipe(Start, End, layerInteraction, {.Color = Color, .Width = 1.25}));
}
