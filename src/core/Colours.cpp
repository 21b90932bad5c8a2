/*
 * Converts colours between RGB and whole-number HSL, and changes lightness by going there and
 * back. The rounding means that a round trip may alter a colour slightly.
 */
#include "core/Colours.h"

#include <algorithm>
#include <cmath>

THSL RGBToHSL(const QColor& Color)
{
    const double R = Color.red() / 255.0, G = Color.green() / 255.0, B = Color.blue() / 255.0;
    const double Max = std::max({R, G, B}), Min = std::min({R, G, B}), Delta = Max - Min;
    const double L = (Max + Min) / 2;
    // A grey has no hue, and Delta would be a divisor below.
    if (Delta == 0)
        return {0, 0, static_cast<int>(std::nearbyint(100 * L))};
    const double S = Delta / (L > 0.5 ? 2 - Max - Min : Max + Min);
    const double H = Max == R ? (G - B) / Delta : Max == G ? (B - R) / Delta + 2 : (R - G) / Delta + 4;
    const int Hue = static_cast<int>(std::nearbyint(60 * H));
    // Reds with more blue than green get a negative hue: 255, 0, 128 gives -30, which becomes 330.
    return {(Hue + 360) % 360, std::min(static_cast<int>(std::nearbyint(100 * S)), 100),
            static_cast<int>(std::nearbyint(100 * L))};
}

QColor HSLToRGB(const THSL& HSL)
{
    const double H = HSL.Hue / 360.0, S = HSL.Saturation / 100.0, L = HSL.Lightness / 100.0;
    const double Q = L >= 0.5 ? L + S - L * S : L * (1 + S), P = 2 * L - Q;
    const auto Component = [&](double T) {
        // Wraps the hue into 0 to 1, as the shifts by a third can leave that range.
        T -= std::floor(T);
        const double Value = 6 * T < 1   ? P + 6 * (Q - P) * T
                             : 2 * T < 1 ? Q
                             : 3 * T < 2 ? P + 6 * (Q - P) * (2.0 / 3 - T)
                                         : P;
        return std::clamp(static_cast<int>(std::nearbyint(255 * Value)), 0, 255);
    };
    return {Component(H + 1.0 / 3), Component(H), Component(H - 1.0 / 3)};
}

QColor AdjustColorLightness(const QColor& Color, int Step)
{
    THSL HSL = RGBToHSL(Color);
    // Step 2 adds nothing; a lightness of 50 becomes 70 at step 0 and 30 at step 4. The limits
    // apply at step 2 as well, so black comes out at 5.
    HSL.Lightness = std::clamp(HSL.Lightness + 20 - 10 * std::clamp(Step, 0, 4), 5, 95);
    return HSLToRGB(HSL);
}
