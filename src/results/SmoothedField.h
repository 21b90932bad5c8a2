#pragma once

#include "results/NodeSmoothing.h"
#include "results/ResultQuery.h"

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

    // The largest value less the smallest, over the nodes that elements share.
    double Spread() const
    {
        double Min = 0, Max = 0;
        bool IsFirst = true;
        for (const double Value : FValues) {
            if (std::isnan(Value))
                continue;
            Min = IsFirst ? Value : std::min(Min, Value);
            Max = IsFirst ? Value : std::max(Max, Value);
            IsFirst = false;
        }
        return Max - Min;
    }

private:
    const TNodeSmoothing& FSmoothing;
    const TResultQuery FQuery;
    const std::vector<double> FValues;
};
