#pragma once

#include "core/EnumSet.h"

#include <QString>

#include <cstdint>

// The passes in which a scene is drawn: ids for picking, the quick frame of a moving view, the normal frame,
// and the one for printing and export.
enum TRenderQuality : std::uint8_t { rqPicking, rqLower, rqNormal, rqBetter };
using TRenderPasses = TEnumSet<TRenderQuality, 4>;

// Anti-aliasing: samples per pixel. The "q" modes are vendor-specific and are never offered.
enum TAAModes : std::uint8_t { aaNone, aa2x, aa2q, aa4x, aa4q, aa8x, aa8q, aa16x, aa16q };
constexpr int AAModeCount = 9;
QString CaptionOf(TAAModes Mode);
// 0 without anti-aliasing.
int SampleCount(TAAModes Mode);

// How the user wants scenes to be drawn. All views of a project share one.
class TOpenGLRenderSettings
{
public:
    // The stored settings of the user; the defaults where there are none. Limited to what the GPU supports.
    TOpenGLRenderSettings() { ReadFromRegistry(); }

    // The range of the user's choice: smaller symbols, such as structures, can't be seen, larger ones cover
    // the model.
    static constexpr double MinSymbolSize = 0.002, MaxSymbolSize = 0.04;

    // Sizes of symbols as a fraction of the model's size, and the fraction of directional light. NaN and
    // infinite values are ignored.
    double SymbolSize() const { return FSymbolSize; }
    void SetSymbolSize(double Value);
    double FontSize() const { return FFontSize; } // greatest height of the numbers on faces
    void SetFontSize(double Value);
    double DiffuseFactor() const { return FDiffuseFactor; } // 0 to 1
    void SetDiffuseFactor(double Value);

    TAAModes AAMode() const { return FAAMode; }
    // Sets the highest mode that the GPU supports, not above Value.
    void SetAAMode(TAAModes Value);
    // The hardware level, 1 to 6: see gl/BatchDrawer.h. All levels give the same image.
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
