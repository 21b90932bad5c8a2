#pragma once

#include "widgets/chart/Chart.h"

// What a chart of results shows, in display units. Its picture and its tables are both made from this.
// Captions, units and the titles of curves are markup.
struct TChartData
{
    struct TAxis
    {
        QString Caption{}, Unit{};
        bool IsInverted = false;
        bool HasWholeNumbers = false;
        // Of an axis of steps whose order is not that of their numbers: they stand side by side in this one.
        std::vector<int> StepOrder{};
    };
    struct TPoint
    {
        int Step;
        double X, Y; // NaN is a gap
    };
    struct TSeries
    {
        QString Title{};
        QString XCaption{}, YCaption{}; // for its table
        std::vector<TPoint> Points{};
    };

    QString Title{}; // plain text
    TAxis X{}, Y{};
    bool HasLegend = true;
    bool HasMarkers = false;
    std::vector<TSeries> Series{};

    TChart ToChart() const;
};
