/*
 * Works out how a shape is oriented, scaled and faded for a frame. AxesAlong builds the axes of a
 * shape from its direction, while OpacityIn and TShapeScale::Of turn the pixel and symbol sizes of
 * TFrame into an opacity and into limits for widths.
 */
#include "render/batches/Batch.h"

#include <cmath>

TShapeAxes MakeAxes(const TSvkPoint& X, const TSvkPoint& Y, const TSvkPoint& Z)
{
    return {{float(X.X), float(X.Y), float(X.Z)},
            {float(Y.X), float(Y.Y), float(Y.Z)},
            {float(Z.X), float(Z.Y), float(Z.Z)}};
}

TShapeAxes AxesAlong(const TSvkPoint& Direction, double Width)
{
    const TSvkPoint Z = Direction.Normalized();
    // UnitZ can't give a sideways axis for a direction parallel to it, so UnitX replaces it there.
    const bool IsVertical = std::abs(Z.X) + std::abs(Z.Y) < 1e-5;
    const TSvkPoint Y = TSvkPoint::UitProd(Z, IsVertical ? TSvkPoint::UnitX() : TSvkPoint::UnitZ());
    // The third axis keeps the length of Direction: a shape of length 1 along Z becomes as long as
    // Direction, and Width affects only the other two.
    return MakeAxes(Width * TSvkPoint::CrossProd(Y, Z), Width * Y, Direction);
}

double TBatch::OpacityIn(const TFrame& Frame) const
{
    constexpr double InFull = 16, Invisible = 2, MinSpacing = 8; // pixels
    // Lines that lie too close vanish at once, whatever their fading: a spacing of 3 units at 2
    // pixels per unit is 6 pixels, below the 8 required.
    if (Spacing > 0 && Spacing * Frame.PixelsPerUnit < MinSpacing)
        return 0;
    if (FadingLength == 0)
        return 1;
    const double Pixels = FadingLength * Frame.PixelsPerUnit;
    // Rises linearly between the limits: 2 pixels give 0, 9 give 0.5 and 16 give 1.
    return std::clamp((Pixels - Invisible) / (InFull - Invisible), 0., 1.);
}

TShapeScale TShapeScale::Of(TShapeUnit Unit, const TFrame& Frame)
{
    const auto Symbol = float(Frame.SymbolDrawFactor);
    switch (Unit) {
    case suModel:
        break;
    case suSymbol:
    case suOneSymbol:
        return {Symbol, Symbol};
    case suUpToOneSymbol:
        // Never so small that it could be neither seen nor picked.
        return {.Along = 0,
                .MinWidth = std::min(Symbol, float(2 * Frame.PixelRatio * Frame.UnitsPerPixel)),
                .MaxWidth = Symbol};
    case suArrowPen: {
        const double Pixel = Frame.UnitsPerPixel;
        // Rounds to whole device pixels, at least one. At a pixel ratio of 1.25, Pen(1) is 1 pixel
        // wide and Pen(4) is 5.
        const auto Pen = [&](int Pixels) {
            return float(std::max(std::round(Pixels * Frame.PixelRatio), 1.0) * Pixel);
        };
        constexpr double PenPerLength = 0.5 * 52 / 1200; // in a window that a model of the usual size fills
        return {1, float(PenPerLength * Frame.ScreenFactor / Frame.DrawingScale), Pen(1), Pen(4)};
    }
    }
    return {};
}
