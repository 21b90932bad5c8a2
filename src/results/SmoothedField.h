#pragma once

#include "results/NodeSmoothing.h"
#include "results/ResultQuery.h"

#include <limits>

// A whole field of node values in the project's units, for builders that visit the mesh element by element:
// made in parallel, then read at the cost of a look-up.
class TSmoothedField
{
public:
    TSmoothedField(const TResultData& Results, TContourType Quantity)
        : FSmoothing(Results.NodeSmoothing()),
          FQuery(Results, Quantity, {.IsSmoothed = true, .InStorageUnits = true}),
          FValues(FQuery.SmoothedValues())
    {
    }

    // NaN where the element has no value.
    double At(int Element, int Local) const
    {
        const int Entry = FSmoothing.EntryOf(Element, Local);
        return Entry >= 0 ? FValues[Entry] : FQuery.Value(TResultEntity::SoilNode(Element, Local));
    }

    // The largest finite value less the smallest, over the nodes that elements share.
    double Spread() const
    {
        double Min = std::numeric_limits<double>::infinity(), Max = -Min;
        for (const double Value : FValues)
            if (std::isfinite(Value)) {
                Min = std::min(Min, Value);
                Max = std::max(Max, Value);
            }
        return std::max(Max - Min, 0.0);
    }

private:
    const TNodeSmoothing& FSmoothing;
    const TResultQuery FQuery;
    const std::vector<double> FValues;
};
