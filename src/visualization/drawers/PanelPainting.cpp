/*
 * Lends a painter to one panel: construction saves its state, clips to the frame and derives one
 * scale from the font in use, and the destructor restores the painter. That scale stays fixed, so
 * ScaleFont and SetBold change what the text measurements return but not line widths and gaps.
 */
#include "visualization/drawers/PanelPainting.h"

#include "core/text/MarkupText.h"

#include <QFontMetricsF>

#include <cmath>

namespace {

constexpr double PanelFontPoints = 8, SmallestFontPoints = 4;

// A font set in points reports a pixel size of -1 and is converted through the device: 9 points at
// 96 dots per inch are 12 pixels.
double FontPixels(const QPainter& Painter)
{
    const QFont& Font = Painter.font();
    return Font.pixelSize() > 0 ? Font.pixelSize() : Font.pointSizeF() * Painter.device()->logicalDpiY() / 72;
}

} // namespace

QFont PanelFont(double PixelsPerInch)
{
    QFont Font;
    Font.setPixelSize(std::max(1, RoundToPixel(PanelFontPoints * PixelsPerInch / 72)));
    Font.setStyleStrategy(QFont::NoSubpixelAntialias); // coloured fringes would be printed
    return Font;
}

TPanelPainter::TPanelPainter(QPainter& Painter, const QRect& Frame)
    : FPainter(Painter), FTextColor(Painter.pen().color()),
      FScale(FontPixels(Painter) / PanelFont(96).pixelSize())
{
    Painter.save();
    Painter.setClipRect(Frame, Qt::IntersectClip);
    Painter.setBackgroundMode(Qt::TransparentMode);
    Painter.setRenderHint(QPainter::Antialiasing, false);
}

int TPanelPainter::Pixels(double At96PixelsPerInch) const
{
    return RoundToPixel(At96PixelsPerInch * FScale);
}

int TPanelPainter::TextWidth(const QString& PlainText) const
{
    return qCeil(QFontMetricsF(FPainter.font(), FPainter.device()).horizontalAdvance(PlainText));
}

int TPanelPainter::TextHeight() const
{
    return RoundToPixel(QFontMetricsF(FPainter.font(), FPainter.device()).height());
}

QRectF TPanelPainter::MarkupBounds(const QString& Markup) const
{
    return TMarkupLayout(Markup, FPainter.font(), mmMarkup, FPainter.device()).Bounds();
}

bool TPanelPainter::ScaleFont(double Factor)
{
    const double Old = FontPixels(FPainter);
    const int Smallest = std::max(1, Pixels(SmallestFontPoints * 96 / 72));
    // Rounding down makes a factor below 1 shrink the font each time, 11 * 0.95 giving 10, until
    // Smallest is reached; a caller can therefore loop until the result is false.
    const int New = std::max(Smallest, RoundToPixel(std::floor(Old * Factor)));
    QFont Font = FPainter.font();
    Font.setPixelSize(New);
    FPainter.setFont(Font);
    return Factor >= 1 || New < Old;
}

void TPanelPainter::SetBold(bool IsBold)
{
    QFont Font = FPainter.font();
    Font.setBold(IsBold);
    FPainter.setFont(Font);
}

void TPanelPainter::HorizontalLine(int Left, int Right, int Y, const QColor& Color) const
{
    // A width of 3 at Y = 10 fills rows 9 to 11, and the ends reach out as well, which closes the
    // corners of Outline.
    const int Width = LineWidth();
    FPainter.fillRect(Left - Width / 2, Y - Width / 2, Right - Left + Width, Width, Color);
}

void TPanelPainter::VerticalLine(int X, int Top, int Bottom, const QColor& Color) const
{
    const int Width = LineWidth();
    FPainter.fillRect(X - Width / 2, Top - Width / 2, Width, Bottom - Top + Width, Color);
}

void TPanelPainter::Outline(const QRect& Rect, const QColor& Color) const
{
    for (const int Y : {Rect.top(), Rect.bottom()})
        HorizontalLine(Rect.left(), Rect.right(), Y, Color);
    for (const int X : {Rect.left(), Rect.right()})
        VerticalLine(X, Rect.top(), Rect.bottom(), Color);
}

int RoundToPixel(double Value)
{
    // Converting a double outside the range of int is undefined, hence the clamp, and NaN would
    // pass through it.
    constexpr double FarAway = 1e8;
    return static_cast<int>(std::isnan(Value) ? FarAway
                                              : std::nearbyint(std::clamp(Value, -FarAway, FarAway)));
}

int LabelDecimals(double Step)
{
    // 0.025 is 2.5 after scaling, takes a third decimal and stops at 25; 0.02 is 2 at once and
    // keeps two. The tolerance is relative, so binary noise adds no digits.
    int Decimals = 2;
    for (double Scaled = Step * 100;
         Decimals < 12 && Scaled < 10 && std::abs(Scaled - std::round(Scaled)) > 1e-6 * Scaled; Scaled *= 10)
        ++Decimals;
    return Decimals;
}
