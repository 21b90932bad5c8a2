#pragma once

#include <QFont>
#include <QPainter>

// What the drawers of title, legend and rulers have in common. They paint in the painter's font and pen
// colour, leave the painter as they found it, and stay inside their frame. Lengths in pixels are meant for an
// 8 point font at 96 pixels per inch and grow with the painter's font, so that a page looks like the screen.

// In pixels at 96 pixels per inch.
constexpr int VerticalRulerWidth = 70, HorizontalRulerHeight = 40, LegendPanelWidth = 112;

// The font of these panels at a resolution, on any paint device.
QFont PanelFont(double PixelsPerInch);

// Prepares a painter for one panel and restores it at the end.
class TPanelPainter
{
public:
    TPanelPainter(QPainter& Painter, const QRect& Frame);
    ~TPanelPainter() { FPainter.restore(); }
    TPanelPainter(const TPanelPainter&) = delete;
    TPanelPainter& operator=(const TPanelPainter&) = delete;

    QPainter& Painter() const { return FPainter; }
    QColor TextColor() const { return FTextColor; }
    int Pixels(double At96PixelsPerInch) const;
    int LineWidth() const { return std::max(1, Pixels(1)); }

    // ---- Text in the current font ----
    int TextWidth(const QString& PlainText) const;
    int TextHeight() const;
    QRectF MarkupBounds(const QString& Markup) const;
    // Multiplies the font size by about Factor, rounding down. False if it is at its smallest already.
    bool ScaleFont(double Factor);
    void SetBold(bool IsBold);

    // ---- Crisp lines of LineWidth, centred on a pixel row or column; both ends are included ----
    void HorizontalLine(int Left, int Right, int Y, const QColor& Color) const;
    void VerticalLine(int X, int Top, int Bottom, const QColor& Color) const;
    void Outline(const QRect& Rect, const QColor& Color) const;

private:
    QPainter& FPainter;
    QColor FTextColor;
    double FScale;
};

// To the nearest integer, halves to even; far outside any canvas for huge values and NaN.
int RoundToPixel(double Value);
// How many decimals the labels of a scale need: two, or as many as it takes to write the multiples of Step,
// of which two digits count.
int LabelDecimals(double Step);
