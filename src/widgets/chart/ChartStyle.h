#pragma once

#include "widgets/chart/Chart.h"

#include <QFont>
#include <QPen>

class QPalette;

// The font and the colours of a chart.
struct TChartStyle
{
    QFont Font{};
    QColor Background = Qt::white, Text = Qt::black;

    // Black on white, whatever the desktop's colours.
    static TChartStyle Paper();
    static TChartStyle Screen(const QFont& Font, const QPalette& Palette);

    QFont TitleFont() const;
    // From the background (0) to the text colour (1), for grid and border.
    QColor Shade(double Strength) const;
    // The pen of the chart's series number Index. A colour of its own is lightened if a dark background hides
    // it.
    QPen SeriesPen(const TChartSeries& Series, std::size_t Index) const;
};
