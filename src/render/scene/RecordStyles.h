#pragma once

#include "render/scene/PlotRec.h"

// How a record of a scene looks, and the item that a pick on it finds:
//     Scene.AddLine(A, B, layerMain, {.Color = Red, .Pen = Qt::DotLine});

struct TSceneLineStyle
{
    TColor Color = 0;
    double Width = 0;
    Qt::PenStyle Pen = Qt::SolidLine;
    T3DElemSide Item{};
};

// Of pipes and arrows.
struct TPipeStyle
{
    TColor Color = 0;
    double Width = 0;
    T3DElemSide Item{};
};

struct TFaceStyle
{
    TColor Color = 0;
    bool IsTransparent = false;
    bool IsTwoSided = false;
    T3DElemSide Item{};
};

struct TDiskStyle
{
    TColor Color = 0;
    bool IsFilled = false;
    bool AsSymbol = false;
    const TSvkPoint* Normal = nullptr; // without one, the disc lies in the X-Y plane
    T3DElemSide Item{};
};

struct TSymbolStyle
{
    TColor Color = 0;
    double Size = 1; // relative
    bool HasText = false;
    bool IsSelected = false;
    const TSvkPoint* Normal = nullptr;
    T3DElemSide Item{};
};

struct TTextStyle
{
    TColor Color = 0;
    TColor Background = 0;
    bool IsTransparent = false; // without a background
    TTextFont Font{};
    Qt::Alignment Alignment = Qt::AlignCenter;
};
