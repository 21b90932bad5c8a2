#include "widgets/chart/ChartLayout.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"

#include <QFontMetricsF>

namespace {

constexpr double Padding = 8, LegendGap = 18;
// The least distance between ticks, in text lines.
constexpr double XTickDistance = 3.2, YTickDistance = 2;

double WidestLabel(const TChartAxis& Axis, const std::vector<TAxisTick>& Ticks, const QFont& Font)
{
    double Width = 0;
    if (Axis.LabelsVisible)
        for (const TAxisTick& Tick : Ticks)
            Width = std::max(Width, TMarkupLayout(Tick.Label, Font).Width());
    return Width;
}

// Keeps an end that is fixed or zero, unless the user has zoomed.
void Widen(TAxisRange& Range, double Span, const TChartAxis& Axis, bool Zoomed)
{
    const bool KeepMin = !Zoomed && (Axis.Minimum || Range.Min == 0);
    const bool KeepMax = !Zoomed && (Axis.Maximum || Range.Max == 0);
    const double Extra = Span - Range.Span();
    Range.Min -= KeepMin ? 0 : KeepMax ? Extra : Extra / 2;
    Range.Max = Range.Min + Span;
}

} // namespace

TChartLayout::TChartLayout(const TChart& Chart, const QRectF& Area, const TChartStyle& Style,
                           const std::optional<TChartView>& Zoom)
{
    QRectF Free = Area.adjusted(Padding, Padding, -Padding, -Padding);
    const double Line = QFontMetricsF(Style.Font).height();
    if (!Chart.Title.isEmpty()) {
        Title = {Free.topLeft(), QSizeF(Free.width(), 1.7 * Line)};
        Free.setTop(Title.bottom());
    }
    if (Chart.LegendVisible)
        PlaceLegend(Chart, Style.Font, Free);
    // Titles have room for sub- and superscripts.
    const double BottomHeight = Chart.BottomAxis.Title.isEmpty() ? 0 : 1.5 * Line;
    const double LeftWidth = Chart.LeftAxis.Title.isEmpty() ? 0 : 1.5 * Line;
    Free.adjust(LeftWidth, 0, 0, -BottomHeight);
    PlaceAxes(Chart, Style.Font, Free, Zoom);
    if (TMarkupLayout(Chart.Title, Style.TitleFont()).Width() <= Plot.width())
        Title = {Plot.left(), Title.top(), Plot.width(), Title.height()};
    BottomTitle = {Plot.left(), Free.bottom(), Plot.width(), BottomHeight};
    LeftTitle = {Free.left() - LeftWidth - LabelGap, Plot.top(), LeftWidth, Plot.height()};
}

// In columns below the plot, in at most a third of the height.
void TChartLayout::PlaceLegend(const TChart& Chart, const QFont& Font, QRectF& Free)
{
    double Widest = 0, Total = 0;
    const double RowHeight = 1.3 * QFontMetricsF(Font).height();
    for (std::size_t Index = 0; Index < Chart.Series.size(); ++Index)
        if (const TChartSeries& Series = Chart.Series[Index];
            Series.ShowInLegend && !Series.Title.isEmpty()) {
            const double Width = LegendTextIndent + std::ceil(TMarkupLayout(Series.Title, Font).Width()) + 1;
            Legend.push_back({Index, Series.Title, {0, 0, Width, RowHeight}});
            Widest = std::max(Widest, Width);
            Total += Width + LegendGap;
        }
    if (Legend.empty())
        return;

    const bool OneRow = Total - LegendGap <= Free.width();
    Widest = std::min(Widest, Free.width());
    const auto Columns = OneRow
                             ? Legend.size()
                             : std::size_t(std::max(1.0, (Free.width() + LegendGap) / (Widest + LegendGap)));
    const auto MaxRows = std::size_t(std::max(1.0, Free.height() / 3 / RowHeight));
    if (const std::size_t Room = Columns * MaxRows; Legend.size() > Room) {
        const QString More = TranslateFormat("and %d more", int(Legend.size() - Room + 1));
        Legend.resize(Room);
        Legend.back() = {std::nullopt, More, {}};
        Widest = std::max(Widest, TMarkupLayout(More, Font).Width());
    }
    const std::size_t Rows = (Legend.size() + Columns - 1) / Columns;
    const double Width = (OneRow ? Total : double(Columns) * (Widest + LegendGap)) - LegendGap;
    const QPointF Start(Free.center().x() - Width / 2, Free.bottom() - double(Rows) * RowHeight);
    QPointF Next = Start;
    for (std::size_t Index = 0; Index < Legend.size(); ++Index) {
        QRectF& Rect = Legend[Index].Rect;
        Rect = {Next, QSizeF(OneRow ? Rect.width() : Widest, RowHeight)};
        Next = (Index + 1) % Columns ? Rect.topRight() + QPointF(LegendGap, 0)
                                     : QPointF(Start.x(), Rect.bottom());
    }
    Free.setBottom(Start.y() - LabelGap);
}

void TChartLayout::PlaceAxes(const TChart& Chart, const QFont& Font, const QRectF& Free,
                             const std::optional<TChartView>& Zoom)
{
    const TChartAxis &XAxis = Chart.BottomAxis, &YAxis = Chart.LeftAxis;
    const double Line = QFontMetricsF(Font).height();
    const std::optional<TChartView> Data = Zoom ? Zoom : DataBounds(Chart);
    const double Below = XAxis.LabelsVisible ? TickLength + LabelGap + Line : 0;
    const double Above = YAxis.LabelsVisible ? Line / 2 : 0;

    // The labels decide the margins, and the margins the ticks. Margins only grow, so a few passes settle it.
    double XLabelWidth = 0, YLabelWidth = 0;
    for (int Pass = 0; Pass < 4; ++Pass) {
        const double Left =
            std::max(YAxis.LabelsVisible ? YLabelWidth + TickLength + LabelGap : 0, XLabelWidth / 2);
        Plot = QRectF(QPointF(std::ceil(Free.left() + Left), std::ceil(Free.top() + Above)),
                      QPointF(std::floor(Free.right() - XLabelWidth / 2), std::floor(Free.bottom() - Below)));
        if (!IsValid())
            return;
        const double XIntervals = Plot.width() / std::max(XTickDistance * Line, XLabelWidth + Line);
        const double YIntervals = Plot.height() / (YTickDistance * Line);
        X.Range =
            Zoom ? Zoom->X : AutomaticRange(XAxis, Data ? std::optional(Data->X) : std::nullopt, XIntervals);
        Y.Range =
            Zoom ? Zoom->Y : AutomaticRange(YAxis, Data ? std::optional(Data->Y) : std::nullopt, YIntervals);
        if (Chart.OrthoNormal) {
            const double PerPixel = std::max(X.Range.Span() / Plot.width(), Y.Range.Span() / Plot.height());
            Widen(X.Range, PerPixel * Plot.width(), XAxis, Zoom.has_value());
            Widen(Y.Range, PerPixel * Plot.height(), YAxis, Zoom.has_value());
        }
        XTicks = AxisTicks(XAxis, X.Range, XIntervals);
        YTicks = AxisTicks(YAxis, Y.Range, YIntervals);

        const double XWidth = WidestLabel(XAxis, XTicks, Font), YWidth = WidestLabel(YAxis, YTicks, Font);
        if (XWidth <= XLabelWidth && YWidth <= YLabelWidth)
            break;
        XLabelWidth = std::max(XLabelWidth, XWidth);
        YLabelWidth = std::max(YLabelWidth, YWidth);
    }
    // An axis has a few ticks however narrow it is, but their labels must not run into each other.
    if (XTicks.size() > 1) {
        const double Distance = (XTicks[1].Value - XTicks[0].Value) / X.Range.Span() * Plot.width();
        const double Stride = std::ceil((WidestLabel(XAxis, XTicks, Font) + LabelGap) / Distance);
        for (std::size_t Index = 0; Index < XTicks.size(); ++Index)
            if (std::fmod(double(Index), Stride) != 0)
                XTicks[Index].Label.clear();
    }
    X = XAxis.Inverted ? TAxisScale{X.Range, Plot.right(), Plot.left()}
                       : TAxisScale{X.Range, Plot.left(), Plot.right()};
    Y = YAxis.Inverted ? TAxisScale{Y.Range, Plot.top(), Plot.bottom()}
                       : TAxisScale{Y.Range, Plot.bottom(), Plot.top()};
}
