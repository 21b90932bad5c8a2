/*
 * Hands painting, dragging and double clicks to callbacks, each of which may be left unset.
 */
#include "views/panels/SvkDrawPanel.h"

#include "visualization/drawers/PanelPainting.h"

#include <QMouseEvent>

TSvkDrawPanel::TSvkDrawPanel(const QString& Name, QWidget* Parent) : QWidget(Parent)
{
    setObjectName(Name);
    setAutoFillBackground(true);
}

void TSvkDrawPanel::paintEvent(QPaintEvent*)
{
    if (!OnPaint)
        return;
    const double Ratio = devicePixelRatio();
    QPainter Painter(this);
    // Undoes Qt's scaling. At a ratio of 1.5, a panel of 200 by 100 gets a frame of 300 by 150,
    // and one painter unit is one device pixel.
    Painter.scale(1 / Ratio, 1 / Ratio);
    Painter.setFont(PanelFont(PixelsPerInch * Ratio));
    Painter.setPen(palette().color(QPalette::WindowText));
    OnPaint(Painter, QRect(QPoint(), size() * Ratio));
}

void TSvkDrawPanel::mouseMoveEvent(QMouseEvent* Event)
{
    if (OnDrag && Event->buttons() & Qt::LeftButton)
        OnDrag((Event->position() * devicePixelRatio()).toPoint());
}

void TSvkDrawPanel::mouseDoubleClickEvent(QMouseEvent* Event)
{
    if (OnDoubleClick && Event->button() == Qt::LeftButton)
        OnDoubleClick();
}
