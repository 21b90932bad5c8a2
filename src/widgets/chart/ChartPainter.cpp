#include "widgets/chart/ChartPainter.h"

#include "core/text/MarkupText.h"
#include "widgets/chart/SeriesGeometry.h"

#include <QPaintEngine>
#include <QPainter>

namespace {

// Beyond these a line is drawn one device pixel wide, and then without antialiasing: stroking a wide pen
// would take many frames, and would only fill the plot.
constexpr double WideLineLength = 20'000, SmoothLineLength = 300'000;
constexpr std::size_t WideLinePoints = 10'000;
// The raster engine's time for a wide polyline grows faster than its number of points.
constexpr std::size_t PointsPerStroke = 32;

class TChartPainter
{
public:
    TChartPainter(QPainter& Painter, const TChart& Chart, const TChartStyle& Style,
                  const TChartLayout& Layout)
        : FPainter(Painter), FChart(Chart), FStyle(Style), FLayout(Layout),
          FDevicePixel(1 / std::sqrt(std::abs(Painter.deviceTransform().determinant()))),
          FIsRaster(Painter.paintEngine()->type() == QPaintEngine::Raster)
    {
    }

    void Paint()
    {
        DrawGrid();
        DrawTexts();
        FPainter.setRenderHint(QPainter::Antialiasing);
        for (std::size_t Index = 0; Index < FChart.Series.size(); ++Index) {
            const TChartSeries& Series = FChart.Series[Index];
            const QPen Pen = FStyle.SeriesPen(Series, Index);
            Series.Kind == TSeriesKind::Bars ? DrawBars(Series, Pen.color()) : DrawLine(Series, Pen);
        }
        DrawLegend();
    }

private:
    void DrawGrid()
    {
        const QRectF& Plot = FLayout.Plot;
        const auto SetPen = [this](double Strength) {
            const double Width =
                FIsRaster ? std::max(1.0, std::floor(1.01 / FDevicePixel)) * FDevicePixel : 0.7;
            FPainter.setPen(QPen(FStyle.Shade(Strength), Width, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin));
        };
        constexpr double Grid = 0.11, Zero = 0.35, Border = 0.55;
        FPainter.setRenderHint(QPainter::Antialiasing, false);
        for (const TAxisTick& Tick : FLayout.XTicks) {
            const double X = FLayout.X.ToPixel(Tick.Value);
            SetPen(Tick.Value == 0 ? Zero : Grid);
            FPainter.drawLine(QLineF(X, Plot.top(), X, Plot.bottom()));
            SetPen(Border);
            if (FChart.BottomAxis.LabelsVisible)
                FPainter.drawLine(QLineF(X, Plot.bottom(), X, Plot.bottom() + TChartLayout::TickLength));
        }
        for (const TAxisTick& Tick : FLayout.YTicks) {
            const double Y = FLayout.Y.ToPixel(Tick.Value);
            SetPen(Tick.Value == 0 ? Zero : Grid);
            FPainter.drawLine(QLineF(Plot.left(), Y, Plot.right(), Y));
            SetPen(Border);
            if (FChart.LeftAxis.LabelsVisible)
                FPainter.drawLine(QLineF(Plot.left() - TChartLayout::TickLength, Y, Plot.left(), Y));
        }
        SetPen(Border);
        FPainter.setBrush(Qt::NoBrush);
        FPainter.drawRect(Plot);
    }

    // A title that is too long gets a smaller font before it loses its end.
    void DrawTitle(const QRectF& Rect, const QString& Text, QFont Font)
    {
        const auto Fits = [&] { return TMarkupLayout(Text, Font).Width() <= Rect.width(); };
        for (const int Least = Font.pixelSize() * 3 / 4; Font.pixelSize() > std::max(Least, 1) && !Fits();)
            Font.setPixelSize(Font.pixelSize() - 1);
        FPainter.setFont(Font);
        DrawText(Rect, Text, Fits());
    }

    // Not DrawMarkupTextInRect, which would scale the offsets of scripts by the device's resolution once
    // more.
    void DrawText(const QRectF& Rect, const QString& Text, bool Centered)
    {
        FPainter.save();
        FPainter.setClipRect(Rect.adjusted(-1, -Rect.height(), 1, Rect.height()), Qt::IntersectClip);
        const QPointF Point(Centered ? Rect.center().x() : Rect.left(), Rect.center().y());
        TMarkupLayout(Text, FPainter.font()).Draw(FPainter, Point, Centered ? maCenter : maCenterY);
        FPainter.restore();
    }

    void DrawTexts()
    {
        const QRectF& Plot = FLayout.Plot;
        constexpr double Distance = TChartLayout::TickLength + TChartLayout::LabelGap;
        FPainter.setPen(FStyle.Shade(0.85));
        FPainter.setFont(FStyle.Font);
        if (FChart.BottomAxis.LabelsVisible)
            for (const TAxisTick& Tick : FLayout.XTicks)
                TMarkupLayout(Tick.Label, FStyle.Font)
                    .Draw(FPainter, {FLayout.X.ToPixel(Tick.Value), Plot.bottom() + Distance}, maCenterX);
        if (FChart.LeftAxis.LabelsVisible)
            for (const TAxisTick& Tick : FLayout.YTicks)
                TMarkupLayout(Tick.Label, FStyle.Font)
                    .Draw(FPainter, {Plot.left() - Distance, FLayout.Y.ToPixel(Tick.Value)}, maRightCenterY);

        FPainter.setPen(FStyle.Text);
        DrawTitle(FLayout.Title, FChart.Title, FStyle.TitleFont());
        DrawTitle(FLayout.BottomTitle, FChart.BottomAxis.Title, FStyle.Font);
        FPainter.save();
        FPainter.translate(FLayout.LeftTitle.bottomLeft());
        FPainter.rotate(-90);
        DrawTitle({{}, FLayout.LeftTitle.size().transposed()}, FChart.LeftAxis.Title, FStyle.Font);
        FPainter.restore();
    }

    void DrawBars(const TChartSeries& Series, const QColor& Color)
    {
        FPainter.save();
        FPainter.setRenderHint(QPainter::Antialiasing, false);
        const QRectF& Plot = FLayout.Plot;
        const auto Corner = [&](double X, double Y) {
            const QPointF Pixel = FLayout.ToPixel({X, Y});
            return QPointF(std::clamp(Pixel.x(), Plot.left(), Plot.right()),
                           std::clamp(Pixel.y(), Plot.top(), Plot.bottom()));
        };
        for (const QPointF& Point : Series.Points) {
            if (!IsPlottable(Point))
                continue;
            const double Half = Series.BarWidth / 2;
            QRectF Bar =
                QRectF(Corner(Point.x() - Half, 0), Corner(Point.x() + Half, Point.y())).normalized();
            if (Bar.isEmpty())
                continue;
            // Wide bars stand apart; no bar is too small to be seen.
            if (Bar.width() >= 4)
                Bar.adjust(1, 0, 0, 0);
            Bar.setWidth(std::max(Bar.width(), FDevicePixel));
            Bar.setTop(std::min(Bar.top(), Bar.bottom() - FDevicePixel));
            FPainter.fillRect(Bar, Color);
        }
        FPainter.restore();
    }

    void DrawLine(const TChartSeries& Series, QPen Pen)
    {
        const TSeriesGeometry Geometry(Series, FLayout, FDevicePixel);
        FPainter.save();
        // A line along the border keeps its full width.
        FPainter.setClipRect(FLayout.Plot + (QMarginsF() + std::ceil(Pen.widthF() / 2)), Qt::IntersectClip);
        const bool Dense = Geometry.Length > WideLineLength || Geometry.PointCount > WideLinePoints;
        if (Dense)
            Pen.setWidthF(FIsRaster ? 0 : std::min(Pen.widthF(), 0.7));
        FPainter.setRenderHint(QPainter::Antialiasing, Geometry.Length <= SmoothLineLength);
        FPainter.setPen(Pen);
        const bool InPieces = FIsRaster && !Dense && Pen.style() == Qt::SolidLine;
        for (const auto& Line : Geometry.Lines) {
            const std::size_t Piece = InPieces ? PointsPerStroke : Line.size();
            for (std::size_t First = 0; First + 1 < Line.size(); First += Piece)
                FPainter.drawPolyline(&Line[First], int(std::min(Piece + 1, Line.size() - First)));
        }
        FPainter.restore();
        DrawMarkers(Geometry.Markers, Series.Marker, Pen.color());
        // A line whose points all coincide has no length either.
        if (Geometry.Length < 1 && Geometry.Markers.empty() && !Geometry.Lines.empty() &&
            FLayout.Plot.adjusted(-1, -1, 1, 1).contains(Geometry.Lines[0][0]))
            DrawMarkers({Geometry.Lines[0][0]}, Series.Marker, Pen.color());
    }

    void DrawMarkers(const std::vector<QPointF>& Centers, TChartMarker Marker, const QColor& Color)
    {
        constexpr double R = ChartMarkerSize / 2;
        FPainter.setPen(Qt::NoPen);
        FPainter.setBrush(Color);
        QPolygonF Shape;
        if (Marker == TChartMarker::Square)
            Shape = QRectF(-0.9 * R, -0.9 * R, 1.8 * R, 1.8 * R);
        else if (Marker == TChartMarker::Triangle)
            Shape = QPolygonF({{0, -1.35 * R}, {1.2 * R, 0.75 * R}, {-1.2 * R, 0.75 * R}});
        else if (Marker == TChartMarker::Diamond)
            Shape = QPolygonF({{0, -1.25 * R}, {1.25 * R, 0}, {0, 1.25 * R}, {-1.25 * R, 0}});
        const double Radius = Marker == TChartMarker::None ? 0.7 * R : R;
        for (const QPointF& Center : Centers)
            Shape.isEmpty() ? FPainter.drawEllipse(Center, Radius, Radius)
                            : FPainter.drawConvexPolygon(Shape.translated(Center));
    }

    void DrawLegend()
    {
        FPainter.setFont(FStyle.Font);
        for (const TChartLayout::TLegendEntry& Entry : FLayout.Legend) {
            FPainter.setPen(FStyle.Text);
            const double Indent = Entry.Series ? TChartLayout::LegendTextIndent : 0;
            DrawText(Entry.Rect.adjusted(Indent, 0, 0, 0), Entry.Text, false);
            if (!Entry.Series)
                continue;
            const TChartSeries& Series = FChart.Series[*Entry.Series];
            const QPen Pen = FStyle.SeriesPen(Series, *Entry.Series);
            const QPointF Half(TChartLayout::LegendSampleWidth / 2, 0);
            const QPointF Center = QPointF(Entry.Rect.left(), Entry.Rect.center().y()) + Half;
            if (Series.Kind == TSeriesKind::Bars) {
                FPainter.fillRect(QRectF(Center - QPointF(8, 5), QSizeF(16, 10)), Pen.color());
                continue;
            }
            FPainter.setPen(Pen);
            FPainter.drawLine(Center - Half, Center + Half);
            if (Series.Marker != TChartMarker::None)
                DrawMarkers({Center}, Series.Marker, Pen.color());
        }
    }

    QPainter& FPainter;
    const TChart& FChart;
    const TChartStyle& FStyle;
    const TChartLayout& FLayout;
    const double FDevicePixel;
    const bool FIsRaster;
};

} // namespace

void PaintChart(QPainter& Painter, const QRectF& Rect, const TChart& Chart, const TChartPaintOptions& Options)
{
    const double Scale = Options.Scale.value_or(Painter.device()->logicalDpiX() / 96.0);
    Q_ASSERT(Scale > 0);
    Painter.save();
    Painter.setClipRect(Rect, Qt::IntersectClip);
    Painter.fillRect(Rect, Options.Style.Background);
    Painter.translate(Rect.topLeft());
    Painter.scale(Scale, Scale);
    if (const TChartLayout Layout(Chart, {{}, Rect.size() / Scale}, Options.Style, Options.Zoom);
        Layout.IsValid())
        TChartPainter(Painter, Chart, Options.Style, Layout).Paint();
    Painter.restore();
}
