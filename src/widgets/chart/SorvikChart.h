#pragma once

#include "widgets/chart/ChartPainter.h"

#include <QWidget>

// The program's chart widget. The wheel or a dragged rectangle zooms, the middle or right button pans, and a
// double click shows everything again; the keys +, -, the arrows and Home do the same.
class TSorvikChart : public QWidget
{
    Q_OBJECT
public:
    explicit TSorvikChart(QWidget* Parent = nullptr);

    const TChart& Chart() const { return FChart; }
    // Also resets the zoom.
    void SetChart(TChart Chart);
    // For a change that keeps the zoom. These schedule a repaint, so use the reference right away.
    TChart& EditChart();
    TChartSeries& AddLineSeries() { return EditChart().AddLineSeries(); }
    TChartSeries& AddBarSeries() { return EditChart().AddBarSeries(); }
    void SetLeftAxisTitleText(const QString& Text) { EditChart().LeftAxis.Title = Text; }
    void SetBottomAxisTitleText(const QString& Text) { EditChart().BottomAxis.Title = Text; }
    void SetOrthoNormal(bool OrthoNormal) { EditChart().OrthoNormal = OrthoNormal; }

    bool IsZoomed() const { return FZoom.has_value(); }
    // Ignored when the view is too small or too large to be drawn.
    void ZoomTo(const TChartView& View);
    void ZoomIn();
    void ZoomOut();
    void ResetView();
    // As it is on the screen now.
    TChartLayout ChartLayout() const;

    // Paints the chart as it is zoomed, in the colours of paper. For Scale see TChartPaintOptions.
    void PrintPartialCanvas(QPainter& Painter, const QRectF& Rect, std::optional<double> Scale = {}) const;

    QSize sizeHint() const override { return {560, 380}; }
    QSize minimumSizeHint() const override { return {160, 120}; }

Q_SIGNALS:
    void ViewChanged();

protected:
    void keyPressEvent(QKeyEvent* Event) override;
    void mouseDoubleClickEvent(QMouseEvent* Event) override;
    void mouseMoveEvent(QMouseEvent* Event) override;
    void mousePressEvent(QMouseEvent* Event) override;
    void mouseReleaseEvent(QMouseEvent* Event) override;
    void paintEvent(QPaintEvent* Event) override;
    void wheelEvent(QWheelEvent* Event) override;

private:
    struct TDrag
    {
        Qt::MouseButton Button;
        QPointF Start, Current;
        TChartLayout Layout; // at the start
    };

    void ZoomBy(double Factor, std::optional<QPointF> Center = {});
    void ShowPixels(const TChartLayout& Layout, const QRectF& Pixels);
    QRectF RubberBand() const;

    TChart FChart;
    std::optional<TChartView> FZoom;
    std::optional<TDrag> FDrag;
};
