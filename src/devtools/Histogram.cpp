/*
 * Sorts values into bins of equal width, and counts for the nodes of a mesh how many nodes they
 * are connected with through their elements. The two do not call each other; the counts are
 * returned as doubles so that they can be shown like other values.
 */
#include "devtools/Histogram.h"

#include "model/mesh/Mesh.h"
#include "widgets/chart/Chart.h"

#include <numeric>
#include <ranges>

THistogram::THistogram(std::span<const double> Values, int NrBins, bool IsCumulative)
{
    Q_ASSERT(NrBins > 0);
    auto Known = Values | std::views::filter([](double Value) { return IsPlottable({Value, 0}); });
    if (Known.empty())
        return;
    const auto [Smallest, Largest] = std::ranges::minmax(Known);
    Min = Smallest;
    BinWidth = (Largest - Smallest) / NrBins;
    // For the value 10 and 5 bins the width is 2 and Min is 5, so 10 falls in bin 2, the middle
    // one.
    if (BinWidth <= 0) { // one value only: its bar stands over it, in the middle
        BinWidth = (Smallest != 0 ? std::abs(Smallest) : 1) / NrBins;
        Min = Smallest - (NrBins / 2 + 0.5) * BinWidth;
    }
    Counts.resize(NrBins);
    // The largest value would land one past the end: with 5 bins from 0 to 10, 10 / 2 gives 5,
    // which becomes 4.
    for (const double Value : Known)
        ++Counts[std::clamp(int((Value - Min) / BinWidth), 0, NrBins - 1)];
    if (IsCumulative)
        std::partial_sum(Counts.begin(), Counts.end(), Counts.begin());
}

std::vector<double> NodeInfluenceCounts(const TMesh& Mesh, TNodeKind Kind)
{
    const int NodeCount = Mesh.FileNodeCount();
    const TElementFamily Family = Mesh.ElementType().Family;
    // Relies on element nodes being listed with the corners first.
    const int CornerCount = Family == efTriangle ? 3 : Family == efWedge ? 6 : 4;
    std::vector<std::pair<int, int>> Uses; // node and element
    std::vector<TNodeKind> Kinds(NodeCount, TNodeKind::Other);
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        for (int Local = 0; const int Node : Mesh.ElementNodes(Element)) {
            Uses.emplace_back(Node, Element);
            if (Local++ < CornerCount)
                Kinds[Node] = TNodeKind::Corner;
        }
    std::ranges::sort(Uses);

    // Uses are sorted by node, so one mark per node is enough to count it once for each Node. Node
    // counts itself too: if it is used by a single element of 6 nodes, it gets 6.
    std::vector<int> Counts(NodeCount), LastCountedFor(NodeCount, -1);
    for (const auto& [Node, Element] : Uses)
        for (const int Other : Mesh.ElementNodes(Element))
            Counts[Node] += std::exchange(LastCountedFor[Other], Node) != Node;

    std::vector<double> Result;
    for (int Node = 0; Node < NodeCount; ++Node)
        if (Kinds[Node] == Kind)
            Result.push_back(Counts[Node]);
    return Result;
}
