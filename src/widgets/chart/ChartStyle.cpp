/*
 * Turns a chart's fonts and palette into what the painting code draws with. Two factories build a
 * style, one for paper and one for the screen, and the remaining methods derive from its font,
 * background and text colour. SeriesPen works out for itself whether the background is dark.
 */
#include "widgets/chart/ChartStyle.h"

#include <QFontInfo>
#include <QGuiApplication>
#include <QPalette>

namespace {

struct TSeriesColor
{
    QRgb OnLight, OnDark;
};
// Neighbours differ in lightness as well as in hue, for grey prints and colour-blind readers.
constexpr TSeriesColor SeriesColors[] = {{0x1660a8, 0x62aef5}, {0xe0701a, 0xffa552}, {0x23854a, 0x5fcf8b},
                                         {0xc42b3a, 0xff7480}, {0x7a4fb5, 0xbd9bf2}, {0x12a0ad, 0x55dbe6},
                                         {0x85552f, 0xcfa67f}, {0xd45aa6, 0xf59ad3}, {0x5c6670, 0xb4bec8},
                                         {0x9c9a12, 0xd9d75a}};
// When the colours run out they return with another dash pattern.
constexpr Qt::PenStyle RepeatStyles[] = {Qt::SolidLine, Qt::DashLine, Qt::DashDotLine, Qt::DotLine};

QColor Mix(const QColor& From, const QColor& To, double Share)
{
    // Each channel is interpolated and rounded on its own: black to white with a share of 0.55
    // gives 140 for all three.
    const auto Channel = [Share](int A, int B) { return qRound(A + (B - A) * Share); };
    return {Channel(From.red(), To.red()), Channel(From.green(), To.green()),
            Channel(From.blue(), To.blue())};
}

} // namespace

TChartStyle TChartStyle::Paper()
{
    QFont Font(QGuiApplication::font().family());
    Font.setPixelSize(12);
    Font.setHintingPreference(QFont::PreferNoHinting); // hinted widths don't scale
    Font.setStyleStrategy(QFont::NoSubpixelAntialias);
    return {.Font = Font};
}

TChartStyle TChartStyle::Screen(const QFont& Font, const QPalette& Palette)
{
    TChartStyle Style{Font, Palette.color(QPalette::Base), Palette.color(QPalette::Text)};
    // A font set in points reports a pixel size of -1, so the size is resolved here; TitleFont
    // multiplies it.
    Style.Font.setPixelSize(QFontInfo(Font).pixelSize());
    Style.Font.setStyleStrategy(QFont::NoSubpixelAntialias); // rotated text would get colour fringes
    return Style;
}

QFont TChartStyle::TitleFont() const
{
    QFont Title = Font;
    // A 12 pixel font gives 14.4, hence a title of 14.
    Title.setPixelSize(qRound(Font.pixelSize() * 1.2));
    Title.setBold(true);
    return Title;
}

QColor TChartStyle::Shade(double Strength) const
{
    return Mix(Background, Text, Strength);
}

QPen TChartStyle::SeriesPen(const TChartSeries& Series, std::size_t Index) const
{
    const bool Dark = Background.lightness() < Text.lightness();
    QColor Color = Series.Color;
    Qt::PenStyle LineStyle = Series.LineStyle;
    if (!Color.isValid()) {
        // Ten colours, four patterns: index 23 takes colour 3 with pattern 2, a dash-dot line, and
        // index 40 looks like index 0 again.
        const TSeriesColor& Own = SeriesColors[Index % std::size(SeriesColors)];
        Color = Dark ? Own.OnDark : Own.OnLight;
        // A pattern chosen for the series itself wins over the repeat pattern.
        if (LineStyle == Qt::SolidLine)
            LineStyle = RepeatStyles[Index / std::size(SeriesColors) % std::size(RepeatStyles)];
    } else if (Dark && qGray(Color.rgb()) < 100)
        Color = Mix(Color, Qt::white, 0.55);
    return {Color, Series.LineWidth, LineStyle, Qt::RoundCap, Qt::RoundJoin};
}
