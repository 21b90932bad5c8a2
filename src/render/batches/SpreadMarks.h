#pragma once

#include "render/scene/SymbolCollection.h"

struct TSpreadGroup
{
    std::vector<int> Marks; // indices
    double Spacing;         // in the model, from these marks to each other and to those of earlier groups
};

// Sorts marks into groups, the farthest apart first, so that a view can leave out those that would cover each
// other. The first group has no spacing: it is always shown. Marks in one place stay together.
std::vector<TSpreadGroup> SpreadOut(std::span<const TSymbolInstance> Marks);
