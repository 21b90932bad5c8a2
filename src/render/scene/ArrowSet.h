#pragma once

#include "render/scene/SymbolCollection.h"

#include <array>

// The arrows of a vector field, 36 bytes each. They look like a default TPlotRecArrow and cannot be picked.
// Tasks that build one field fill sets of their own and Append them.
class TPlotRecArrows : public TPlotRec
{
public:
    explicit TPlotRecArrows(const TSvkPoint& Origin = {}) : FOrigin(Origin) {}

    bool IsThinnedOut = false; // where arrows are only some pixels apart, most wait until the user zooms in

    // Ignores an arrow whose length is zero, NaN or infinite.
    void Add(const TSvkPoint& StartPoint, const TSvkPoint& EndPoint, TColor Color);
    void Append(const TPlotRecArrows& Other);

    int Count() const { return int(FInstances.size()); }
    const TSvkPoint& Origin() const { return FOrigin; }
    // Start point, colour and, as RelativeSize, length of each arrow.
    std::span<const TSymbolInstance> Instances() const { return FInstances; }
    TSvkPoint Direction(int Index) const; // a unit vector
    // One arrow as a record of its own, for exporters.
    TPlotRecArrow Arrow(int Index) const;

    int ItemCount() const { return Count(); }
    int SubItemCount() const { return 0; }
    void ExpandBoundingBox(TBox& Box) const;

private:
    TSvkPoint FOrigin;
    std::vector<TSymbolInstance> FInstances;
    std::vector<std::array<float, 3>> FDirections;
    TBox FBox;
};
