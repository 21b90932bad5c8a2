#pragma once

#include "core/math/SvkPoint.h"

#include <array>
#include <span>
#include <vector>

// A piece of a line, and how the path that it belongs to runs along it.
struct TPathPiece
{
    int Index = 0;
    bool IsReversed = false;
    bool StartsPath = false;
};

// Joins pieces, given by their two ends, to paths, and returns them in the order in which one walks along
// them. Pieces come in any order and direction. Each path runs as its first piece does. Ends that are nearer
// than the tolerance are one point.
std::vector<TPathPiece> JoinToPaths(std::span<const std::array<TSvkPoint, 2>> Ends, double Tolerance);
