/*
 * Paints a cursor from an arrow and the icon of a tool. MakeToolCursor sizes a transparent picture
 * in logical pixels, DrawWithHalo puts the icon below and to the right of the arrow's tip, and
 * DrawArrow adds the arrow in the corner that serves as hot spot.
 */
#include "render/ToolCursors.h"

#include <QPainter>

namespace {

// No platform lends out the picture of its arrow. The tip is the hot spot.
void DrawArrow(QPainter& Painter)
{
    const QPointF Outline[] = {{0.5, 0.5},   {0.5, 16.5}, {4.5, 13},   {7.5, 19.5},
                               {10.5, 18.5}, {7.5, 11.5}, {12.5, 11.5}};
    Painter.setRenderHint(QPainter::Antialiasing);
    Painter.setPen(QPen(Qt::black, 1));
    Painter.setBrush(Qt::white);
    Painter.drawPolygon(Outline, int(std::size(Outline)));
}

// A black line icon alone is lost on a dark shading.
void DrawWithHalo(QPainter& Painter, const QPointF& Position, const QPixmap& Icon)
{
    // Painting on the copy detaches it, so the caller's icon keeps its colours. SourceIn then
    // takes white for the colour and the icon's own alpha for the shape.
    QPixmap Halo = Icon;
    QPainter HaloPainter(&Halo);
    HaloPainter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    HaloPainter.fillRect(Halo.rect(), Qt::white);
    // The painter must release the pixmap before that is drawn itself.
    HaloPainter.end();
    for (const int Y : {-1, 0, 1})
        for (const int X : {-1, 0, 1})
            Painter.drawPixmap(Position + QPointF(X, Y), Halo);
    Painter.drawPixmap(Position, Icon);
}

} // namespace

QCursor MakeToolCursor(const QPixmap& Icon)
{
    constexpr QSizeF Arrow(16, 20);
    const QSizeF IconSize = Icon.deviceIndependentSize();
    const double Ratio = Icon.devicePixelRatio();
    // The icon starts at half the arrow's width, and the maximum leaves room for the whole arrow
    // beside a narrow icon. An icon of 24 by 24 gives 32 by 44, or 64 by 88 device pixels at a
    // ratio of 2.
    const QSizeF Size(Arrow.width() / 2 + std::max(IconSize.width(), Arrow.width() / 2),
                      Arrow.height() + IconSize.height());
    QPixmap Picture((Size * Ratio).toSize());
    Picture.setDevicePixelRatio(Ratio);
    // A new pixmap has undefined contents, so it must be cleared before painting.
    Picture.fill(Qt::transparent);
    QPainter Painter(&Picture);
    DrawWithHalo(Painter, {Arrow.width() / 2, Arrow.height()}, Icon);
    DrawArrow(Painter);
    Painter.end();
    return QCursor(Picture, 0, 0);
}
