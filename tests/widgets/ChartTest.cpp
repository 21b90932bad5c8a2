/*
 * Checks the chart from its axis numbers to its pixels, its mouse handling and its printed text.
 * AutomaticRange and AxisTicks are tried directly; drawing is tried through TPainted, which paints
 * into an image and uses a TChartLayout of the same size and zoom to find the pixel of a data
 * point. The widget tests ask for a new layout after each change, because size, zoom and axis
 * settings all move the points.
 */
#include "core/text/MarkupText.h"
#include "printing/PdfPrintJob.h"
#include "support/PdfText.h"
#include "support/ProjectFolder.h"
#include "widgets/chart/SorvikChart.h"

#include <gtest/gtest.h>

#include <QTest>

namespace {

TChart RedLine(std::vector<QPointF> Points)
{
    // Red sets the series off from axes and text, which IsRedAt relies on.
    return {.Series = {{.Points = std::move(Points), .Color = Qt::red, .LineWidth = 2}}};
}

// A chart in an image, to be looked at by value.
struct TPainted
{
    explicit TPainted(const TChart& Chart, std::optional<TChartView> Zoom = {})
        : Layout(Chart, Image.rect(), TChartStyle::Paper(), Zoom)
    {
        QPainter Painter(&Image);
        PaintChart(Painter, Image.rect(), Chart, {.Scale = 1, .Zoom = Zoom});
    }

    // Looks at 5 by 5 pixels, since rounding and smoothing can shift a thin line slightly. The
    // difference of red and green is 0 for white, grey and black, and stays above 80 for red that
    // is partly blended with the background.
    bool IsRedAt(double X, double Y) const
    {
        const QPoint Center = Layout.ToPixel({X, Y}).toPoint();
        for (int Row = -2; Row <= 2; ++Row)
            for (int Column = -2; Column <= 2; ++Column)
                if (const QRgb Color = Image.pixel(Center + QPoint(Column, Row));
                    qRed(Color) - qGreen(Color) > 80)
                    return true;
        return false;
    }

    // Must stay before Layout: members are initialized in the order of declaration, and Layout
    // takes its rectangle from Image.
    QImage Image{600, 400, QImage::Format_RGB32};
    TChartLayout Layout;
};

TEST(Chart, AxesAreSensibleForAnyValues)
{
    // Ranges without extent are widened: 0 to -1 and 1, other values by a tenth, so -50 gives -55
    // to -45. 0.1 + 0.2 lies just above 0.3 in doubles and must not add a tick at 0.35. With a
    // minimum of 0, data from -9 to -7 leave nothing to show, and the axis looks as if it had no
    // data. In the labels, ^ and # enclose an exponent.
    const struct
    {
        std::optional<TAxisRange> Data;
        const char* Labels;
        TChartAxis Axis{};
    } Rows[] = {
        {std::nullopt, "0 0.2 0.4 0.6 0.8 1.0"},
        {{{0, 0}}, "−1.0 −0.5 0 0.5 1.0"},
        {{{-50, -50}}, "−55 −50 −45"},
        {{{100, 100 + 1e-13}}, "90 95 100 105 110"},
        {{{0.1, 0.1 + 0.2}}, "0.10 0.15 0.20 0.25 0.30"},
        {{{-0.069, -0.017}}, "−0.08 −0.06 −0.04 −0.02 0"},
        {{{0, 3e-7}}, "0 100×10^−9# 200×10^−9# 300×10^−9#"},
        {{{1e6, 2.4e6}}, "1.0×10^6# 1.5×10^6# 2.0×10^6# 2.5×10^6#"},
        {{{1, 2}}, "1 2", {.WholeNumbers = true}},
        {{{7, 9}}, "0 2 4 6 8 10", {.Minimum = 0}},
        {{{-9, -7}}, "0 0.2 0.4 0.6 0.8 1.0", {.Minimum = 0}},
    };
    for (const auto& [Data, Labels, Axis] : Rows) {
        QStringList Found;
        for (const TAxisTick& Tick : AxisTicks(Axis, AutomaticRange(Axis, Data, 5), 5))
            Found += Tick.Label;
        EXPECT_EQ(Found.join(' '), QString(Labels));
    }
}

TEST(Chart, LongLabelsOfANarrowAxisDoNotOverlap)
{
    const TChartStyle Style = TChartStyle::Paper();
    const TChartLayout Layout(RedLine({{5400000, 0}, {5400000.1, 1}}), {0, 0, 260, 200}, Style, {});
    // The right end of the previous label. Minus infinity lets the first one start anywhere, and
    // the check after the loop fails if no tick had a label.
    double End = -INFINITY;
    for (const TAxisTick& Tick : Layout.XTicks)
        if (!Tick.Label.isEmpty()) {
            const double Half = TMarkupLayout(Tick.Label, Style.Font).Width() / 2;
            EXPECT_GT(Layout.X.ToPixel(Tick.Value) - Half, End);
            End = Layout.X.ToPixel(Tick.Value) + Half;
        }
    EXPECT_GT(End, 0);
}

// A zoomed range ends anywhere, not at ticks.
TEST(Chart, AZoomedAxisHasTwoNumbersHoweverSmallItIs)
{
    for (const double Start : {-7.77, 0.0, 1234.567})
        for (double Span = 0.01; Span < 100; Span *= 1.1)
            for (const double MaxIntervals : {0.5, 2.5, 3.5, 4.9})
                EXPECT_GE(AxisTicks({}, {Start, Start + Span}, MaxIntervals).size(), 2u)
                    << Start << " + " << Span << ", " << MaxIntervals;
}

TEST(Chart, AGapBreaksTheLineAndALonePointStaysVisible)
{
    // The points at 3 and 5 are not finite. The point at 4 stands between them without a neighbour
    // to join, so it needs a mark of its own.
    const TPainted Chart(RedLine({{0, 1}, {2, 1}, {3, NAN}, {4, 1}, {5, INFINITY}, {6, 1}, {8, 1}}));
    EXPECT_TRUE(Chart.IsRedAt(1, 1) && Chart.IsRedAt(4, 1) && Chart.IsRedAt(7, 1));
    EXPECT_FALSE(Chart.IsRedAt(3, 1) || Chart.IsRedAt(5, 1));
    // Two equal points make a line without length, and ranges without extent.
    EXPECT_TRUE(TPainted(RedLine({{3, 4}, {3, 4}})).IsRedAt(3, 4));
}

TEST(Chart, ASinglePeakAmongManyPointsIsDrawn)
{
    std::vector<QPointF> Points;
    // Over 160 points share each pixel column, so drawing one point per column would lose the
    // peaks. Two peaks in opposite directions, two points apart, need both the highest and the
    // lowest value of a column.
    for (int Index = 0; Index < 100'000; ++Index)
        Points.emplace_back(Index, Index == 31'234 ? 9 : Index == 31'236 ? -7 : 0);
    const TPainted Chart(RedLine(Points));
    EXPECT_TRUE(Chart.IsRedAt(31'234, 8.9) && Chart.IsRedAt(31'236, -6.9));
    // This is about ten pixels from the peaks at most: they must not widen into a block.
    EXPECT_FALSE(Chart.IsRedAt(33'000, 2));
}

TEST(Chart, ALineWhoseEndsLieFarOutsideTheZoomKeepsItsPlace)
{
    // The first line is y = 2x, so it passes (0.4, 0.8). Moving its ends to the corners of the
    // view instead of cutting the line would make it y = x, red at (0.8, 0.8). In pixels, 1e9 is
    // also far beyond the range of an int here.
    const TPainted Chart(RedLine({{-1e9, -2e9}, {1e9, 2e9}, {1e9, 0}, {0, -1e9}}),
                         TChartView{{-1, 1}, {-1, 1}});
    EXPECT_TRUE(Chart.IsRedAt(0.4, 0.8) && Chart.IsRedAt(-0.4, -0.8));
    EXPECT_FALSE(Chart.IsRedAt(0.8, 0.8) || Chart.IsRedAt(0.8, -0.8));
}

TEST(Chart, BarsStandOnZero)
{
    const TPainted Chart(
        {.Series = {{.Kind = TSeriesKind::Bars, .Points = {{1, 10}, {2, 20}}, .Color = Qt::red}}});
    // The axis has to reach down to 0 although the data start at 10. The bars extend at least 0.4
    // to either side of their value.
    EXPECT_TRUE(Chart.IsRedAt(0.6, 1) && Chart.IsRedAt(1, 9) && Chart.IsRedAt(2.4, 19));
    EXPECT_FALSE(Chart.IsRedAt(1, 11));
}

TEST(Chart, EqualScalesAndAnInvertedAxisHoldAtEverySizeAndZoom)
{
    TSorvikChart Widget;
    Widget.SetChart(RedLine({{-200, 0}, {-150, 50}, {-100, 0}}));
    Widget.SetOrthoNormal(true);
    Widget.EditChart().BottomAxis.Inverted = true;
    const auto Check = [&] {
        const TChartLayout Layout = Widget.ChartLayout();
        const QPointF Unit = Layout.ToPixel({1, 1}) - Layout.ToPixel({0, 0});
        EXPECT_LT(Unit.x(), 0);
        // Pixels count downwards, so one unit up is negative in y, and the inverted axis makes one
        // unit to the right negative in x. Equal scales therefore give equal values, signs
        // included.
        EXPECT_NEAR(Unit.x(), Unit.y(), 1e-9);
        EXPECT_TRUE(Layout.Plot.adjusted(-1, -1, 1, 1).contains(Layout.ToPixel({-150, 50})));
    };
    for (const QSize Size : {QSize(900, 200), QSize(200, 900)}) {
        Widget.resize(Size);
        Check();
    }
    // 2 units by 40 don't fit the shape of the widget, so equal scales must show more than was
    // asked for.
    Widget.ZoomTo({{-151, -149}, {20, 60}});
    Check();
}

TEST(Chart, TheMouseZoomsPansAndResets)
{
    TSorvikChart Widget;
    Widget.resize(600, 400);
    Widget.SetChart(RedLine({{0, 0}, {10, 100}}));
    Widget.EditChart().LeftAxis.Inverted = true;
    const TChartView Whole = Widget.ChartLayout().View();
    const auto Drag = [&](Qt::MouseButton Button, QPointF From, QPointF To) {
        // Taken once before the press, because the drag itself changes which pixel belongs to a
        // value.
        const TChartLayout Layout = Widget.ChartLayout();
        QTest::mousePress(&Widget, Button, {}, Layout.ToPixel(From).toPoint());
        QTest::mouseMove(&Widget, Layout.ToPixel(To).toPoint());
        QTest::mouseRelease(&Widget, Button, {}, Layout.ToPixel(To).toPoint());
    };
    // A click without movement must not zoom into an empty range.
    Drag(Qt::LeftButton, {5, 50}, {5, 50});
    EXPECT_FALSE(Widget.IsZoomed());
    // Zooms to 2..6 and 20..70, though drawn from right to left. The middle button then takes the
    // content along by -1 and +10, which moves the view to 3..7 and 10..60. The tolerances allow
    // for whole mouse pixels.
    Drag(Qt::LeftButton, {6, 20}, {2, 70});
    Drag(Qt::MiddleButton, {4, 50}, {3, 60});
    const TChartView View = Widget.ChartLayout().View();
    EXPECT_NEAR(View.X.Min, 3, 0.05);
    EXPECT_NEAR(View.X.Max, 7, 0.05);
    EXPECT_NEAR(View.Y.Min, 10, 0.5);
    EXPECT_NEAR(View.Y.Max, 60, 0.5);

    for (int Step = 0; Step < 200; ++Step)
        Widget.ZoomIn();
    const std::vector<TAxisTick> Ticks = Widget.ChartLayout().XTicks;
    ASSERT_GE(Ticks.size(), 2u);
    EXPECT_NE(Ticks[0].Label, Ticks[1].Label) << "the zoom stops before doubles run out of digits";

    QTest::mouseDClick(&Widget, Qt::LeftButton);
    EXPECT_EQ(Widget.ChartLayout().View(), Whole);
}

TEST(Chart, PrintsAsTextAndStaysInsideItsRectangle)
{
    TChart Chart = RedLine({{0, 0}, {10, 100}});
    Chart.Title = "Crest";
    Chart.BottomAxis.Title = "@s# [kPa]";
    Chart.Series[0].Title = "Node 7";
    Chart.Series.push_back({.Title = "Failure line", .ShowInLegend = false});

    const TProjectFolder Folder;
    TPdfPrintJob Job(Folder("chart.pdf"));
    Job.Begin();
    PaintChart(*Job.Painter(), {300, 500, 1500, 1000}, Chart);
    Job.Finish();
    const QString Text = PdfPages(Folder("chart.pdf")).value(0);
    // The title of the second series would come last if it were in the legend.
    EXPECT_TRUE(Text.startsWith("Crest 100") && Text.endsWith("σ [kPa] Node 7")) << Text.toStdString();

    // The second rectangle is too small for any chart. Covering the rectangle with the page's
    // green afterwards leaves only what was painted outside it to differ from the blank page.
    for (const QRect Rect : {QRect(50, 40, 200, 150), QRect(50, 40, 20, 5)}) {
        QImage Page(300, 250, QImage::Format_RGB32);
        Page.fill(Qt::green);
        const QImage Blank = Page.copy();
        QPainter Painter(&Page);
        PaintChart(Painter, Rect, Chart);
        Painter.fillRect(Rect, Qt::green);
        EXPECT_TRUE(Page == Blank);
    }
}

} // namespace
