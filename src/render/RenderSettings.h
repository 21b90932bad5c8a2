#pragma once

#include "core/EnumSet.h"

#include <QString>

#include <cstdint>

// The passes in which a scene is drawn: ids for picking, the quick picture of a moving view, the usual
// picture, and the one for printing and export.
enum TRenderQuality : std::uint8_t { rqPicking, rqLower, rqNormal, rqBetter };
using TRenderPasses = TEnumSet<TRenderQuality, 4>;

// Anti-aliasing: samples per pixel. The "q" modes belong to one maker's cards and are never offered.
enum TAAModes : std::uint8_t { aaNone, aa2x, aa2q, aa4x, aa4q, aa8x, aa8q, aa16x, aa16q };
constexpr int AAModeCount = 9;
QString CaptionOf(TAAModes Mode);
// 0 without anti-aliasing.
int SampleCount(TAAModes Mode);

// How the user wants scenes to be drawn. All views of a project share one.
class TOpenGLRenderSettings
{
public:
    // The stored settings of the user; the defaults where there are none. No more than the card offers.
    TOpenGLRenderSettings() { ReadFromRegistry(); }

    // Sizes of symbols as a share of the model's size, and the share of direct light. A value that is no
    // number is ignored.
    double SymbolSize() const { return FSymbolSize; }
    void SetSymbolSize(double Value);
    double FontSize() const { return FFontSize; } // size factor of plot texts
    void SetFontSize(double Value);
    double DiffuseFactor() const { return FDiffuseFactor; } // 0 to 1
    void SetDiffuseFactor(double Value);

    TAAModes AAMode() const { return FAAMode; }
    // The highest mode that the card has, not above Value.
    void SetAAMode(TAAModes Value);
    // The way to the card, 1 to 6: see gl/BatchDrawer.h. All ways give the same picture.
    int HardwareMode() const { return FHardwareMode; }
    void SetHardwareMode(int Value);

    bool Sleep = false;

    void WriteToRegistry() const;

private:
    void ReadFromRegistry();

    double FSymbolSize = 0.01;
    double FFontSize = 3;
    double FDiffuseFactor = 0.2;
    TAAModes FAAMode = aa4x;
    int FHardwareMode = 5;
};
