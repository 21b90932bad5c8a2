#pragma once

#include "builders/PlotContext.h"

#include <functional>

// The automatic scale of the diagrams and arrows on a cut. It is chosen for all that a view shows, and stays
// while only the cut moves, so that larger values are drawn larger. For that, it also suits the largest value
// that the cut could meet.
class TCutScale
{
public:
    // Hands the range of what the cut shows now to the view's display manager. Everywhere returns that of the
    // whole model, whose largest value need not be exact.
    void SetRange(const TPlotContext& Context, TDisplayManager& Display, TDisplayedRange Range,
                  const std::function<TDisplayedRange()>& Everywhere);

private:
    // What decides the range, but for the place of the cut.
    struct TKey
    {
        explicit TKey(const TPlotContext& Context);

        int Phase, Step;
        TContourType Quantity;
        TResultParameter Parameter;
        std::vector<TCalculatedResult> Formulas;
        bool IsSmoothed;
        TPlotType PlotType; // values at points of the cut, at nodes, along principal directions
        std::uint64_t SoilStates, StructureStates; // revisions
        bool operator==(const TKey&) const = default;
    };
    std::optional<TKey> FKey;
    double FLargest = 0; // of the values that the scale was chosen for, in storage units
};
