/*
 * Picks the elements near zero steady pore pressure and smooths the pressures only at their nodes.
 * FindElements has to run first, as it sets both the list and the threshold for negligible values.
 * The constructor then excludes all other nodes from smoothing and calculates one value per
 * smoothing entry in parallel. PressureAt reads from that table, or calculates the value for
 * elements that don't share an entry. The results are held by reference and must outlive the
 * object.
 */
#include "results/NearWaterLevel.h"

#include "core/tasks/FillBlocks.h"
#include "results/SoilResultPoint.h"
#include "results/StructureResults.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <limits>
#include <numeric>

namespace {

// Bits, so that the signs of several elements combine with a bitwise or: 1 | 2 is sgBoth.
enum TSigns : std::uint8_t { sgNone = 0, sgNegative = 1, sgOther = 2, sgBoth = 3 };

struct TRange
{
    // An empty range has Min above Max, which FindElements uses to recognize it.
    double Min = std::numeric_limits<double>::infinity(), Max = -Min;
    bool IsFinite = true;

    // NaN fails both comparisons and leaves the limits as they are; only IsFinite tells of it.
    void Add(double Value)
    {
        Min = std::min(Min, Value);
        Max = std::max(Max, Value);
        IsFinite = IsFinite && std::isfinite(Value);
    }
};

// How far values at the nodes of an element may lie outside those at its points, as a share of their range:
// the weights of each node sum to 1, but some are negative.
double OvershootOf(const TElementTraits& Type, bool IsAtElementNodes)
{
    // Adds up the sizes of the negative weights. For 1.2, -0.3 and 0.1 that is 0.3: with values
    // from 0 to 10, a node can then reach from -3 to 13.
    const auto NegativeSum = [](double Sum, double Weight) { return Sum - std::min(Weight, 0.0); };
    const auto Largest = [&](const auto& Rows) {
        double Result = 0;
        for (const auto& Weights : Rows)
            Result = std::max(Result, std::accumulate(Weights.begin(), Weights.end(), 0.0, NegativeSum));
        return Result;
    };
    return IsAtElementNodes ? Largest(Type.ShapeFunctions->SideMiddleValues)
                            : Largest(Type.ShapeFunctions->Extrapolation);
}

} // namespace

TNearWaterLevel::TNearWaterLevel(const TResultData& Results) : FResults(Results)
{
    FindElements();
    // Without elements there is no smoothing either, so PressureAt may only be called for elements
    // in the list.
    if (FElements.empty())
        return;
    const TMesh& Mesh = Results.Model().Mesh;
    std::vector<std::uint8_t> IsNear(Mesh.NodeCount(), 0);
    for (const int Element : FElements)
        for (const int Node : Mesh.AllElementNodes(Element))
            if (Node >= 0)
                IsNear[Node] = 1;
    // Nodes that are never smoothed at structures, plus all that are not near the level.
    std::vector<int> Unsmoothed = UnsmoothedStructureNodes(Results.Model());
    Unsmoothed.reserve(Unsmoothed.size() + Mesh.NodeCount());
    for (int Node = 0; Node < Mesh.NodeCount(); ++Node)
        if (!IsNear[Node])
            Unsmoothed.push_back(Node);
    FSmoothing.emplace(Results.Model(), Unsmoothed);

    FShared.resize(FSmoothing->EntryCount());
    // Each entry is written by one thread only, so the table needs no lock.
    ParallelFor(std::ssize(FShared), [this](std::int64_t First, std::int64_t End) {
        for (int Entry = int(First); Entry < End; ++Entry) {
            const auto [Element, Local] = FSmoothing->SampleOf(Entry);
            FShared[Entry] = StoredPressure(Element, Local);
        }
    });
}

double TNearWaterLevel::StoredPressure(int Element, int Local) const
{
    return TSoilResultPoint(FResults, TResultEntity::SoilNode(Element, Local), {.IsSmoothed = true},
                            &*FSmoothing)
        .Scalar(ctPSteadyWithSuction);
}

double TNearWaterLevel::PressureAt(int Element, int Local) const
{
    const int Entry = FSmoothing->EntryOf(Element, Local);
    // An element can be given an entry whose key is not its own; it must not take that shared
    // value.
    const double Value =
        Entry >= 0 && FSmoothing->IsMember(Entry, Element) ? FShared[Entry] : StoredPressure(Element, Local);
    // NaN is not below the threshold and passes through unchanged.
    return std::abs(Value) < FNegligible ? 0 : Value;
}

void TNearWaterLevel::FindElements()
{
    const TMesh& Mesh = FResults.Model().Mesh;
    const TElementTraits& Type = Mesh.ElementType();
    const bool IsAtElementNodes = FResults.IsAtElementNodes(rbPSteadyWithSuction);
    const std::size_t PointCount = IsAtElementNodes ? Type.NrNodes : Type.NrStressPoints;
    const std::span<const double> Pressures = FResults.Values(rbPSteadyWithSuction);
    // If the pressures are missing or don't match the mesh, the list stays empty.
    if (Pressures.size() != PointCount * Mesh.ElementCount())
        return;
    const auto IsDry = [&](int Element) { return FResults.Model().Clusters[Mesh.ClusterOf(Element)].IsDry; };
    const auto RangeOf = [&](int Element) {
        TRange Range;
        for (const double Value : Pressures.subspan(Element * PointCount, PointCount))
            Range.Add(Value);
        return Range;
    };

    TRange Whole;
    const auto AddRanges = [&](TRange& Part, int First, int End) {
        for (int Element = First; Element < End; ++Element)
            if (const TRange Range = RangeOf(Element);
                Range.IsFinite && Mesh.IsActive(Element) && !IsDry(Element)) {
                Part.Add(Range.Min);
                Part.Add(Range.Max);
            }
    };
    // A block without usable elements still has infinite limits, which would spoil the whole
    // range.
    for (const TRange& Part : FillBlocks(Mesh.ElementCount(), TRange(), AddRanges))
        if (Part.Min <= Part.Max) {
            Whole.Add(Part.Min);
            Whole.Add(Part.Max);
        }
    // A range from -500 to 0 gives 5e-5. If no element counted, the difference is negative
    // infinity and the threshold becomes 0.
    FNegligible = 1e-7 * std::max(Whole.Max - Whole.Min, 0.0);

    // The signs that the elements around a node bring there. Averages have no others.
    const double Overshoot = OvershootOf(Type, IsAtElementNodes);
    const auto SignsOf = [&](int Element) {
        const TRange Range = RangeOf(Element);
        // Nothing can be ruled out without finite values, so the element counts as having both
        // signs.
        if (!Range.IsFinite)
            return sgBoth;
        const double Margin = Overshoot * (Range.Max - Range.Min);
        // The limit lies a little below zero, so that pressures which PressureAt rounds to 0 count
        // as well. For values from -10 to -2 and an overshoot of 0.3 the margin is 2.4: the
        // maximum may reach 0.4, and the element brings both signs.
        const bool HasOther = Range.Max + Margin > -2 * FNegligible || IsDry(Element);
        return TSigns((Range.Min - Margin < 0 ? sgNegative : sgNone) | (HasOther ? sgOther : sgNone));
    };
    std::vector<std::uint8_t> Signs(Mesh.NodeCount(), sgNone);
    ParallelFor(Mesh.ElementCount(), [&](std::int64_t First, std::int64_t End) {
        for (int Element = int(First); Element < End; ++Element) {
            const TSigns OfElement = SignsOf(Element);
            // Threads share nodes, so the bits are set atomically. Reading first saves the write
            // where the bits are already there, and as bits are only added, their order doesn't
            // matter.
            for (const int Node : Mesh.AllElementNodes(Element))
                if (Node >= 0)
                    if (std::atomic_ref Sign(Signs[Node]);
                        (Sign.load(std::memory_order_relaxed) & OfElement) != OfElement)
                        Sign.fetch_or(OfElement, std::memory_order_relaxed);
        }
    });

    const auto Find = [&](std::vector<int>& Part, int First, int End) {
        for (int Element = First; Element < End; ++Element) {
            int OfElement = 0;
            for (const int Node : Mesh.AllElementNodes(Element))
                OfElement |= Node >= 0 ? int(Signs[Node]) : 0;
            // The signs at a node include those of the elements around it, so an element is also
            // found when only its neighbours bring the other sign.
            if (OfElement == sgBoth)
                Part.push_back(Element);
        }
    };
    for (const auto& Part : FillBlocks(Mesh.ElementCount(), std::vector<int>(), Find))
        FElements.insert(FElements.end(), Part.begin(), Part.end());
}
