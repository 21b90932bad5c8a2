#pragma once

#include "core/math/SvkPoint.h"

#include <unordered_map>

class TDataModel;

// Vectors that few nodes have; all others have (0, 0, 0).
using TNodeVectors = std::unordered_map<int, TSvkPoint>;
inline TSvkPoint VectorAt(const TNodeVectors& Vectors, int Node)
{
    const auto Found = Vectors.find(Node);
    return Found == Vectors.end() ? TSvkPoint() : Found->second;
}

// Where interfaces double the mesh or structures are connected: a unit vector per node, the direction in
// which the two sides are drawn apart.
struct TConnectivityDisplacements
{
    TNodeVectors Soil;
    TNodeVectors Structure;

    explicit TConnectivityDisplacements(const TDataModel& Model);
};
