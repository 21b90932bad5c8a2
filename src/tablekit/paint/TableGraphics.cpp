/*
 * Paints single table cells and works out their colours and fonts. A TTableGraphics serves one
 * cell: its constructor settles a readable text colour, and the drawing methods share its
 * rectangle, look and style. On screen FillRect covers the whole cell, so text, focus frame and
 * sort arrow have to be drawn after it.
 */
#include "tablekit/paint/TableGraphics.h"

#include "core/text/MarkupText.h"

#include <QFontMetricsF>

namespace {

int Luminance(const QColor& Color)
{
    // The weights add up to 1000, so the result runs from 0 to 255; pure green gives 149, pure
    // blue 29.
    return (299 * Color.red() + 587 * Color.green() + 114 * Color.blue()) / 1000;
}

QColor Mix(const QColor& From, const QColor& To, float Share)
{
    return QColor::fromRgbF(std::lerp(From.redF(), To.redF(), Share),
                            std::lerp(From.greenF(), To.greenF(), Share),
                            std::lerp(From.blueF(), To.blueF(), Share));
}

bool IsDark(const QColor& Color)
{
    return Luminance(Color) < 128;
}

// Darker by Factor; on a dark background, where that could not be seen, lighter by as much.
QColor Shade(const QColor& Background, float Factor)
{
    // With Factor 0.8 white takes a fifth of black and becomes 204, while black takes a fifth of
    // white and becomes 51.
    return Mix(Background, IsDark(Background) ? Qt::white : Qt::black, 1 - Factor);
}

} // namespace

TTableColors TTableColors::FromPalette(const QPalette& Palette)
{
    const auto Role = [&](QPalette::ColorRole Name) { return Palette.color(Name); };
    TTableColors Colors{Role(QPalette::Base),      Role(QPalette::Text),
                        Role(QPalette::Button),    Role(QPalette::ButtonText),
                        Role(QPalette::Highlight), Role(QPalette::HighlightedText)};
    // A light cell keeps the default lines; the black of FullLine would vanish on a dark one.
    if (IsDark(Colors.Cell)) {
        Colors.LightLine = Shade(Colors.Cell, 0.8f);
        Colors.FullLine = Shade(Colors.Cell, 0.4f);
    }
    return Colors;
}

QFont TTableLook::ScaledFont(double PointSize) const
{
    QFont Result = Font;
    // Qt rejects point sizes of zero or less, so the product is kept above that.
    Result.setPointSizeF(std::max(0.1, PointSize * ViewFactor * FontSizeMultiplication));
    return Result;
}

QColor ContrastingTextColor(const QColor& Text, const QColor& Background)
{
    const QColor Inverse = QColor::fromRgb(~Background.rgb());
    // Yellow text (225) on white (255) is only 30 away and gives way to the inverse, black. On a
    // grey of 128 the inverse is 127, so the last line decides; black or white is then at least
    // 127 away.
    for (const QColor& Candidate : {Text, Inverse})
        if (std::abs(Luminance(Candidate) - Luminance(Background)) >= 120)
            return Candidate;
    return IsDark(Background) ? Qt::white : Qt::black; // the inverse of a middle tone is another one
}

// Look is kept by reference and must outlive this object.
TTableGraphics::TTableGraphics(QPainter& Canvas, const QRect& Rect, const TTableLook& Look, TStyle Style)
    : FCanvas(Canvas), FRect(Rect), FLook(Look), FStyle(std::move(Style))
{
    FStyle.Foreground =
        Look.IsPrinter ? Qt::black : ContrastingTextColor(FStyle.Foreground, FStyle.Background);
}

void TTableGraphics::FillRect() const
{
    if (!FLook.IsPrinter)
        FCanvas.fillRect(FRect, FStyle.Background);
    const int Line = FLook.Pixel, X = FRect.x(), Y = FRect.y(), Width = FRect.width(),
              Height = FRect.height();
    // Indexed by Side, so the order left, right, top, bottom has to follow the values of
    // TCellBorder.
    const QRect Sides[] = {{X, Y, Line, Height},
                           {X + Width - Line, Y, Line, Height},
                           {X, Y, Width, Line},
                           {X, Y + Height - Line, Width, Line}};
    // Light lines go first, so that full ones lie on top where they meet in a corner.
    for (const TCellBorderStyle Style : {cbsLight, cbsFull})
        for (const TCellBorder Side : {cbLeft, cbRight, cbTop, cbBottom})
            if (FStyle.CellBorders[Side] == Style)
                FCanvas.fillRect(Sides[Side],
                                 Style == cbsFull ? FLook.Colors.FullLine : FLook.Colors.LightLine);
}

void TTableGraphics::FrameRect() const
{
    // Half a pixel puts the pen on pixel centres; on a side with a border the frame moves in by
    // one more, beside that line.
    const auto Inset = [this](TCellBorder Side) { return 0.5 + (FStyle.CellBorders[Side] != cbsNone); };
    FCanvas.save();
    FCanvas.setRenderHint(QPainter::Antialiasing);
    FCanvas.setPen(QPen(FStyle.Foreground, 1, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
    FCanvas.setBrush(Qt::NoBrush);
    FCanvas.drawRect(QRectF(FRect).adjusted(Inset(cbLeft), Inset(cbTop), -Inset(cbRight), -Inset(cbBottom)));
    FCanvas.restore();
}

QRect TTableGraphics::TextArea(const QRect& Area) const
{
    return Area.adjusted(2 * FLook.Pixel, 0, -3 * FLook.Pixel, 0);
}

QPointF TTableGraphics::Place(const QRect& Area, const QSizeF& Size) const
{
    // Justify holds the horizontal place in its remainder by 3 and the vertical one in its
    // quotient, with 0, 1 and 2 for none, half or all of the spare room. A text 35 wide in an area
    // of 95 thus starts at 0, 30 or 60. One that is too wide starts at the left edge.
    return {Area.x() + std::max(0.0, Area.width() - Size.width()) * (FStyle.Justify % 3) / 2,
            Area.y() + (Area.height() - Size.height()) * (FStyle.Justify / 3) / 2};
}

void TTableGraphics::TextRect(const QString& Text) const
{
    const QRect Area = TextArea(FRect);
    if (Text.isEmpty() || Area.width() <= 0)
        return;
    QString Shown = Text;
    QFont Font = FStyle.Font;
    QFontMetricsF Metrics(Font, FCanvas.device());
    double Width = Metrics.horizontalAdvance(Text);
    if (Width > Area.width()) {
        // On paper a 10 point text of width 120 in an area of 90 is set at 7.5 points.
        if (FLook.IsPrinter)
            Font.setPointSizeF(Font.pointSizeF() * Area.width() / Width);
        else
            Shown = Metrics.elidedText(Text, Qt::ElideRight, Area.width());
        // Font or text has changed, and the place depends on the new measures.
        Metrics = QFontMetricsF(Font, FCanvas.device());
        Width = Metrics.horizontalAdvance(Shown);
    }
    FCanvas.setFont(Font);
    FCanvas.setPen(FStyle.Foreground);
    // drawText expects the baseline, hence the ascent below the top that Place returns.
    FCanvas.drawText(Place(Area, {Width, Metrics.height()}) + QPointF(0, Metrics.ascent()), Shown);
}

void TTableGraphics::MarkupRect(const QString& Markup, const QRect& Area) const
{
    const TMarkupLayout Layout(Markup, FStyle.Font, mmMarkup, FCanvas.device());
    // By the height of the line, so that captions with and without subscripts share their baseline.
    const QSizeF Size(Layout.Width(), QFontMetricsF(FStyle.Font, FCanvas.device()).height());
    FCanvas.save();
    // Clipped to the cell and not to Area, so a long caption may run past its part but not into a
    // neighbouring cell.
    FCanvas.setClipRect(FRect, Qt::IntersectClip);
    FCanvas.setPen(FStyle.Foreground);
    Layout.Draw(FCanvas, Place(TextArea(Area), Size));
    FCanvas.restore();
}

QRect TTableGraphics::GetSortArrowRect(const QRect& Cell, double ViewFactor)
{
    const int Size = qRound(10 * ViewFactor);
    // At factor 1 a cell 100 wide at the origin has its arrow at x 84 and y 4, with 6 pixels free
    // on the right.
    return {Cell.x() + Cell.width() - qRound(16 * ViewFactor), Cell.y() + qRound(4 * ViewFactor), Size, Size};
}

void TTableGraphics::DrawSortArrow(bool Ascending, int SortIndex) const
{
    if (FLook.IsPrinter)
        return;
    const QRectF Arrow = QRectF(GetSortArrowRect(FRect, FLook.ViewFactor)).translated(0.5, 0.5);
    const double Base = Ascending ? Arrow.bottom() : Arrow.top(),
                 Tip = Ascending ? Arrow.top() : Arrow.bottom();
    // The primary key gets a red outline with grey inside, a further key a stronger outline filled
    // with the background, and a column that is no key a faint solid arrow.
    const QColor Pen = SortIndex == 0 ? Qt::red : Shade(FStyle.Background, SortIndex > 0 ? 0.5f : 0.8f);
    FCanvas.save();
    FCanvas.setClipRect(FRect, Qt::IntersectClip);
    FCanvas.setRenderHint(QPainter::Antialiasing);
    FCanvas.setPen(Pen);
    FCanvas.setBrush(SortIndex == 0 ? QColor(192, 192, 192) : SortIndex > 0 ? FStyle.Background : Pen);
    FCanvas.drawPolygon(QPolygonF({{Arrow.left(), Base}, {Arrow.center().x(), Tip}, {Arrow.right(), Base}}));
    FCanvas.restore();
}
