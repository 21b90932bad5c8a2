/*
 * Computes the shared node values once, on construction, and measures their range.
 */
#include "results/SmoothedField.h"

#include <limits>

// FQuery must stay declared before FSmoothing, whose initializer uses it.
TSmoothedField::TSmoothedField(const TResultData& Results, TContourType Quantity,
                               const TQueryOptions& Options)
    : FQuery(Results, Quantity, Options),
      FSmoothing(FQuery.SharesNodeValues() ? &Results.NodeSmoothing() : nullptr)
{
    if (FSmoothing)
        FShared = FQuery.SmoothedValues();
}

double TSmoothedField::Spread() const
{
    // Without a finite value Max - Min is minus infinity, which the last line turns into 0.
    double Min = std::numeric_limits<double>::infinity(), Max = -Min;
    for (const double Value : FShared)
        if (std::isfinite(Value)) {
            Min = std::min(Min, Value);
            Max = std::max(Max, Value);
        }
    return std::max(Max - Min, 0.0);
}
