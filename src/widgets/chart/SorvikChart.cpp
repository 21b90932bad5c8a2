/*
 * Shows a chart and lets the user zoom and pan it. Wheel, keys and mouse drags are expressed as a
 * rectangle of pixels, which ShowPixels converts into axis ranges and ZoomTo stores. The layout is
 * computed afresh from chart, size, style and zoom whenever it is needed; only a drag keeps the
 * one it began with.
 */
#include "widgets/chart/SorvikChart.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>

namespace {

constexpr double ZoomStep = 1.25;
constexpr double PanStep = 0.1; // of the plot's size

TAxisRange Between(double A, double B)
{
    return {std::min(A, B), std::max(A, B)};
}

} // namespace

TSorvikChart::TSorvikChart(QWidget* Parent) : QWidget(Parent)
{
    // Qt no longer clears the widget before paintEvent, so the painting has to cover all of it.
    setAttribute(Qt::WA_OpaquePaintEvent);
    setFocusPolicy(Qt::ClickFocus);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void TSorvikChart::SetChart(TChart Chart)
{
    EditChart() = std::move(Chart);
    ResetView();
}

TChart& TSorvikChart::EditChart()
{
    // This only schedules the repaint, so changes the caller makes through the reference right
    // away are still in time for it.
    update();
    return FChart;
}

TChartLayout TSorvikChart::ChartLayout() const
{
    return {FChart, rect(), TChartStyle::Screen(font(), palette()), FZoom};
}

void TSorvikChart::ZoomTo(const TChartView& View)
{
    // A refused view leaves the old zoom in place and emits nothing, so zooming simply stops at
    // the limit.
    if (!IsUsableRange(View.X) || !IsUsableRange(View.Y))
        return;
    FZoom = View;
    update();
    Q_EMIT ViewChanged();
}

void TSorvikChart::ZoomIn()
{
    ZoomBy(ZoomStep);
}

void TSorvikChart::ZoomOut()
{
    ZoomBy(1 / ZoomStep);
}

void TSorvikChart::ResetView()
{
    FDrag.reset();
    update();
    // The signal is emitted only if there was a zoom to drop.
    if (std::exchange(FZoom, std::nullopt))
        Q_EMIT ViewChanged();
}

void TSorvikChart::ZoomBy(double Factor, std::optional<QPointF> Center)
{
    const TChartLayout Layout = ChartLayout();
    // The fixed point keeps its relative place. With a plot from 0 to 500, a factor of 1.25 and
    // the point at 100, pixels 20 to 420 are shown, and the point is 20% from the left before and
    // after.
    const QPointF Fixed = Center && Layout.Plot.contains(*Center) ? *Center : Layout.Plot.center();
    ShowPixels(Layout, {Fixed + (Layout.Plot.topLeft() - Fixed) / Factor, Layout.Plot.size() / Factor});
}

void TSorvikChart::ShowPixels(const TChartLayout& Layout, const QRectF& Pixels)
{
    if (!Layout.IsValid())
        return;
    // Pixels grow downward while values usually grow upward, so the corners may come out swapped;
    // Between sorts them.
    const QPointF A = Layout.ToValue(Pixels.topLeft()), B = Layout.ToValue(Pixels.bottomRight());
    ZoomTo({Between(A.x(), B.x()), Between(A.y(), B.y())});
}

// Empty while there is none, or while the drag is no more than a shaky click.
QRectF TSorvikChart::RubberBand() const
{
    if (!FDrag || FDrag->Button != Qt::LeftButton)
        return {};
    const QRectF Band = QRectF(FDrag->Start, FDrag->Current).normalized() & FDrag->Layout.Plot;
    return std::min(Band.width(), Band.height()) >= 4 ? Band : QRectF();
}

void TSorvikChart::PrintPartialCanvas(QPainter& Painter, const QRectF& Rect,
                                      std::optional<double> Scale) const
{
    PaintChart(Painter, Rect, FChart, {.Scale = Scale, .Zoom = FZoom});
}

void TSorvikChart::paintEvent(QPaintEvent*)
{
    QPainter Painter(this);
    PaintChart(Painter, rect(), FChart,
               {.Scale = 1, .Style = TChartStyle::Screen(font(), palette()), .Zoom = FZoom});
    if (const QRectF Band = RubberBand(); !Band.isEmpty()) {
        QColor Color = palette().color(QPalette::Highlight);
        Painter.setPen(Color);
        // The outline has already taken the full colour; only the fill becomes translucent.
        Color.setAlpha(40);
        Painter.setBrush(Color);
        Painter.drawRect(Band);
    }
}

void TSorvikChart::mousePressEvent(QMouseEvent* Event)
{
    TChartLayout Layout = ChartLayout();
    // Another button doesn't disturb a drag whose own button is still down. If that button is up,
    // its release was missed and the old drag is dropped.
    if (FDrag && Event->buttons() & FDrag->Button && Event->button() != FDrag->Button)
        return;
    FDrag.reset();
    if (Layout.IsValid())
        FDrag = {Event->button(), Event->position(), Event->position(), std::move(Layout)};
}

void TSorvikChart::mouseMoveEvent(QMouseEvent* Event)
{
    if (!FDrag)
        return;
    FDrag->Current = Event->position();
    // Panning always starts from the layout of the press, so moves don't add up. Dragging 30
    // pixels to the right shows the plot area shifted 30 to the left, and the chart follows the
    // mouse.
    if (FDrag->Button == Qt::LeftButton)
        update();
    else
        ShowPixels(FDrag->Layout, FDrag->Layout.Plot.translated(FDrag->Start - FDrag->Current));
}

void TSorvikChart::mouseReleaseEvent(QMouseEvent* Event)
{
    if (!FDrag || Event->button() != FDrag->Button)
        return;
    FDrag->Current = Event->position();
    if (const QRectF Band = RubberBand(); !Band.isEmpty())
        ShowPixels(FDrag->Layout, Band);
    // ShowPixels uses the layout inside FDrag, so the drag ends only after it.
    FDrag.reset();
    update();
}

void TSorvikChart::mouseDoubleClickEvent(QMouseEvent* Event)
{
    // Qt sends a double click instead of the second press, so the other buttons must start their
    // drag here.
    Event->button() == Qt::LeftButton ? ResetView() : mousePressEvent(Event);
}

void TSorvikChart::wheelEvent(QWheelEvent* Event)
{
    if (Event->angleDelta().y() == 0 || FDrag)
        return Event->ignore();
    // A wheel notch is 120 units. The power makes partial steps add up: two of 60 zoom as much as
    // one of 120, and -120 undoes it.
    ZoomBy(std::pow(ZoomStep, Event->angleDelta().y() / 120.0), Event->position());
}

void TSorvikChart::keyPressEvent(QKeyEvent* Event)
{
    const auto Pan = [this](int Right, int Down) {
        const TChartLayout Layout = ChartLayout();
        const QSizeF Step = Layout.Plot.size() * PanStep;
        ShowPixels(Layout, Layout.Plot.translated(Right * Step.width(), Down * Step.height()));
    };
    switch (Event->key()) {
    case Qt::Key_Plus:
        return ZoomIn();
    case Qt::Key_Minus:
        return ZoomOut();
    case Qt::Key_Home:
        return ResetView();
    case Qt::Key_Left:
        return Pan(-1, 0);
    case Qt::Key_Right:
        return Pan(1, 0);
    case Qt::Key_Up:
        return Pan(0, -1);
    case Qt::Key_Down:
        return Pan(0, 1);
    case Qt::Key_Escape:
        // Without a drag, Escape goes on to the base class, so that a surrounding dialog can still
        // react to it.
        if (!std::exchange(FDrag, std::nullopt))
            break;
        return update();
    default:
        break;
    }
    QWidget::keyPressEvent(Event);
}
