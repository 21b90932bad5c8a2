#pragma once

#include "results/NodeSmoothing.h"
#include "results/ResultData.h"

#include <optional>

// The steady pore pressures around the water level. Most of a large model lies above or below it, and needs
// no averages at its nodes to know so.
class TNearWaterLevel
{
public:
    explicit TNearWaterLevel(const TResultData& Results);

    // In order: all elements that the level cuts or runs along, and some more.
    std::span<const int> Elements() const { return FElements; }
    // The smoothed pressure at a node of these elements, in storage units: 0 where it is negligible, NaN
    // where the element has none. Thread-safe.
    double PressureAt(int Element, int Local) const;

private:
    void FindElements();
    double StoredPressure(int Element, int Local) const;

    const TResultData& FResults;
    double FNegligible = 0; // smaller pressures count as 0
    std::vector<int> FElements;
    std::optional<TNodeSmoothing> FSmoothing; // only at the nodes of these elements
    std::vector<double> FShared;              // the value of each of its entries
};
