#pragma once

#include <span>
#include <vector>

class TMesh;

// Bins of equal width from the smallest to the largest value; the last includes its upper end.
struct THistogram
{
    // Leaves out NaN and the huge numbers that stand for "no value". Without values there are no bins.
    THistogram(std::span<const double> Values, int NrBins, bool IsCumulative);

    double Min = 0, BinWidth = 1;
    std::vector<double> Counts;
};

enum class TNodeKind { Corner, Other };

// For every node of the kind, in node order: how many nodes the soil elements that use it have together.
std::vector<double> NodeInfluenceCounts(const TMesh& Mesh, TNodeKind Kind);
