#pragma once

#include <QColor>

// A colour as stored in files and used by the input program and plots: 0x00BBGGRR.
using TColor = int;

inline TColor ToTColor(const QColor& Color)
{
    return Color.red() | Color.green() << 8 | Color.blue() << 16;
}
inline QColor ToQColor(TColor Color)
{
    return {Color & 0xFF, Color >> 8 & 0xFF, Color >> 16 & 0xFF};
}

// Hue 0 to 359, saturation and lightness 0 to 100, all whole numbers.
struct THSL
{
    int Hue = 0, Saturation = 0, Lightness = 0;
    bool operator==(const THSL&) const = default;
};

THSL RGBToHSL(const QColor& Color);
QColor HSLToRGB(const THSL& HSL);

// Steps 0 and 1 make a colour lighter, 3 and 4 darker, by 10 points of lightness each.
QColor AdjustColorLightness(const QColor& Color, int Step);
