#pragma once

#include "model/elements/ShapeFunctions.h"
#include "results/ResultQuery.h"

#include <functional>

// Whether the soil element with this index is part of the soil under consideration. It must be active then.
// Called from several threads.
using TElementChoice = std::function<bool(int Element)>;

// What must be loaded before forces are computed.
inline TContourTypeArray ForceQuantities()
{
    return {ctSigxxE, ctPActive, ctEffSaturation};
}
// False for meshes and previews, and for the steps of flow and heat calculations. Their stresses read as 0,
// or are those of an earlier step.
bool HasStresses(const TResultData& Results);

// The stresses at a point of the soil, in storage units. Compression is negative.
struct TSoilStress
{
    TSymmetricTensor Effective;
    double PActive = 0; // 0 in a dry cluster

    static TSoilStress At(const TResultData& Results, const TResultEntity& Entity, bool IsSmoothed);

    // On a surface with this outward unit normal.
    TSvkPoint EffectiveTraction(const TSvkPoint& Normal) const;
    TSvkPoint TotalTraction(const TSvkPoint& Normal) const
    {
        return EffectiveTraction(Normal) + PActive * Normal;
    }
};

// The stresses at the nodes of one soil element, and between them.
class TElementStresses
{
public:
    TElementStresses() = default;
    // Only the nodes of Side, if it is given; At then holds on that side alone.
    TElementStresses(const TResultData& Results, int Element, bool IsSmoothed,
                     const TShapeData* Side = nullptr);

    TSoilStress At(const TShapeArray& Weights) const;

private:
    std::array<TSoilStress, std::tuple_size_v<TShapeArray>> FNodes;
};
