/*
 * Decides whether values, ranges and coordinates are visible, and runs the functions bound to
 * filters. Passes makes the bare comparison; FilterValue and FilterValues turn its answer into
 * visibility by EnableDisable, and the coordinate filter picks one axis and goes through them.
 */
#include "tablekit/filters/Filters.h"

#include <cmath>

bool TValueFilter::Passes(double Value) const
{
    if (std::isnan(Value))
        return CompareType == fctLess || CompareType == fctEqual;
    switch (CompareType) {
    case fctLess:
        return Value < TestValue;
    case fctEqual:
        return Value == TestValue;
    case fctLarger:
        return Value > TestValue;
    case fctUnEqual:
        return Value != TestValue;
    }
    return false;
}

bool TValueFilter::FilterValue(double Value) const
{
    // Disabling inverts the answer: with fctLess and a TestValue of 5, a 3 passes and is therefore
    // hidden, while a 7 stays visible.
    return Passes(Value) != (EnableDisable == fedDisable);
}

bool TValueFilter::FilterValues(double MinValue, double MaxValue) const
{
    const bool Passed =
        WholeorOne == fwoWhole ? Passes(MinValue) && Passes(MaxValue) : Passes(MinValue) || Passes(MaxValue);
    return Passed != (EnableDisable == fedDisable);
}

double TCoordinatesFilter::Coordinate(const TSvkPoint& Point, TContourType Axis)
{
    return Axis == ctX ? Point.X : Axis == ctY ? Point.Y : Point.Z;
}

bool TCoordinatesFilter::FilterCoordinate(const TSvkPoint& Point) const
{
    return FilterValue(Coordinate(Point, UsedContourType));
}

bool TCoordinatesFilter::FilterCoordinates(const TBox& Bounds) const
{
    return FilterValues(Coordinate(Bounds.Min, UsedContourType), Coordinate(Bounds.Max, UsedContourType));
}

void TFilter::ExecuteFilter() const
{
    if (FFilterFunc)
        FFilterFunc();
}

void TFilter::Prepare()
{
    // Emptied before the call, so that a Prepare from within Run does not start it again.
    if (const auto Run = std::exchange(OnPrepare, nullptr))
        Run();
}
