#pragma once

#include "core/math/SvkPoint.h"

#include <unordered_map>

class TDataModel;

// Sparse vectors by node index; missing nodes have (0, 0, 0).
using TNodeVectors = std::unordered_map<int, TSvkPoint>;
inline TSvkPoint VectorAt(const TNodeVectors& Vectors, int Node)
{
    const auto Found = Vectors.find(Node);
    return Found == Vectors.end() ? TSvkPoint() : Found->second;
}

// For nodes that interfaces or connections duplicate: the unit direction in which the two sides are drawn
// apart.
struct TConnectivityDisplacements
{
    TNodeVectors Soil;
    TNodeVectors Structure;

    explicit TConnectivityDisplacements(const TDataModel& Model);
};
