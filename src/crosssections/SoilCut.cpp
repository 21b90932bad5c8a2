/*
 * Finds the soil elements that a plane or a line may meet and collects the pieces it cuts from
 * them. The search classifies nodes against a box around the cut and drops elements that lie
 * wholly beyond one face, before the costlier geometry runs. CutSoil does this for every layer and
 * appends the pieces to one TSoilCut. For many cuts in one place, FindElementsNearCut is called
 * once and CutSoilElements then works on its list.
 */
#include "crosssections/SoilCut.h"

#include "core/RawVector.h"
#include "core/tasks/Tasks.h"
#include "crosssections/StructureCut.h"
#include "crosssections/geometry/LineCut.h"
#include "crosssections/geometry/PlaneCut.h"
#include "crosssections/geometry/StraightElement.h"
#include "results/NodeSmoothing.h"

#include <unordered_set>

namespace {

// The box around a cut, open where the cut has no end. An element whose corners all lie beyond the same face
// cannot meet the cut.
class TCutBox
{
public:
    TCutBox(const TCutFrame& Frame, double Reach)
        : FFrame(Frame), FAcross(Frame.Type == cst3DLine ? Frame.Binormal() : TSvkPoint()),
          FMargin(Reach + 2 * Frame.Tolerance)
    {
    }

    // One bit for every face that the point lies beyond.
    std::uint8_t OutCode(const TSvkPoint& P) const
    {
        // For a point beyond the far side of the plane and beyond the end, bits 1 and 5 are set: 2
        // + 32 = 34. FAcross is zero unless the cut is a 3D line, so bits 2 and 3 then stay clear.
        const double Distance = FFrame.DistanceTo(P), Along = FFrame.Along(P);
        const double Across = TSvkPoint::InProd(FAcross, P - FFrame.Origin);
        return std::uint8_t((Distance < -FMargin) | (Distance > FMargin) << 1 | (Across < -FMargin) << 2 |
                            (Across > FMargin) << 3 | (Along < FFrame.Start - FMargin) << 4 |
                            (Along > FFrame.End + FMargin) << 5);
    }

private:
    const TCutFrame FFrame;
    const TSvkPoint FAcross;
    const double FMargin;
};

std::size_t CornerCountOf(const TMesh& Mesh)
{
    return TStraightElement::ShapeOf(Mesh.ElementType()).NodeIndices.Count();
}

// A curved side reaches beyond the corners.
template <typename F> bool IsNear(const TMesh& Mesh, int Element, std::size_t CornerCount, F OutCodeOfNode)
{
    const auto Nodes = Mesh.ElementNodes(Element);
    // A bit survives only if all nodes share it. Codes 34 and 33 leave 32, so both lie beyond the
    // end and the element is dropped; codes 1 and 2 leave 0, as the element spans the cut. The
    // test may keep an element that misses the cut, but the exact geometry sorts that out later.
    std::uint8_t Common = 0xFF;
    for (const int Node : Mesh.IsCurved(Element) ? Nodes : Nodes.first(CornerCount))
        Common &= OutCodeOfNode(Node);
    return Common == 0;
}

void AppendLayer(TSoilCut& Cut, const TCutFrame& Frame, std::span<const int> Elements, const TSideRule& Rule,
                 std::uint8_t Layer)
{
    if (Frame.IsLine())
        AppendLinePieces(Cut, Frame, Elements, Rule, Layer);
    else
        AppendPolygons(Cut, Frame, Elements, Rule, Layer);
}

} // namespace

std::vector<int> TSoilCut::Elements() const
{
    std::vector<int> Result;
    std::unordered_set<int> Seen;
    // A curved element may have several pieces; the set lets only its first one through, which
    // keeps the order of the pieces.
    for (const TCutPiece& Piece : Pieces)
        if (Seen.insert(Piece.Element).second)
            Result.push_back(Piece.Element);
    return Result;
}

std::vector<int> FindElementsNearCut(const TMesh& Mesh, const TCutFrame& Frame, double Reach)
{
    constexpr std::int64_t MinimumPerRange = 20000;
    const auto Coords = Mesh.UpdatedCoords();
    // Nodes are classified first, once each, although several elements share them. This loop must
    // be complete before the elements are tested.
    TRawVector<std::uint8_t> OutCodes(Coords.size());
    ParallelFor(
        std::ssize(Coords),
        [&](std::int64_t First, std::int64_t End) {
            const TCutBox Box(Frame, Reach);
            std::transform(Coords.begin() + First, Coords.begin() + End, OutCodes.begin() + First,
                           [&Box](const TSvkPoint& P) { return Box.OutCode(P); });
        },
        MinimumPerRange);

    const std::size_t CornerCount = CornerCountOf(Mesh);
    const std::vector<TLoopRange> Ranges =
        SplitLoop(Mesh.ElementCount(), LogicalProcessorCount(), MinimumPerRange);
    // Each range fills its own list, so no lock is needed, and joining the lists in order of the
    // ranges keeps the elements ascending.
    std::vector<std::vector<int>> Found(Ranges.size());
    ParallelFor(std::ssize(Ranges), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Range = First; Range < End; ++Range)
            for (int Element = int(Ranges[Range].First); Element < Ranges[Range].End; ++Element)
                if (IsNear(Mesh, Element, CornerCount, [&](int Node) { return OutCodes[Node]; }) &&
                    Mesh.IsActive(Element))
                    Found[Range].push_back(Element);
    });
    std::vector<int> Result;
    for (const std::vector<int>& Elements : Found)
        Result.insert(Result.end(), Elements.begin(), Elements.end());
    return Result;
}

TSoilCut CutSoil(const TDataModel& Model, std::span<const TCutFrame> Layers)
{
    // The layer index is stored in 8 bits, so 256 layers use 0 to 255 and one more would wrap
    // around.
    Q_ASSERT(Layers.size() <= 256);
    TSoilCut Cut;
    Cut.Mesh = &Model.Mesh;
    TSideRule Rule;
    for (const TCluster& Cluster : Model.Clusters)
        Rule.Soils.push_back(ContinuityKey(Cluster));
    std::uint8_t Layer = 0;
    for (const TCutFrame& Frame : Layers) {
        // Decided anew for every layer, since one copy of the cut may run along a wall while the
        // next does not.
        Rule.IsOneSided = RunsAlongWall(Frame, Model.Structures, Model.Mesh);
        AppendLayer(Cut, Frame, FindElementsNearCut(Model.Mesh, Frame), Rule, Layer++);
    }
    return Cut;
}

TSoilCut CutSoilElements(const TMesh& Mesh, const TCutFrame& Frame, std::span<const int> Elements,
                         const TSideRule& Rule)
{
    // Nodes are classified on demand here, which suits a short list. Whether an element is active
    // is not tested; the caller's list decides.
    const TCutBox Box(Frame, 0);
    const auto Coords = Mesh.UpdatedCoords();
    const std::size_t CornerCount = CornerCountOf(Mesh);
    std::vector<int> Near;
    for (const int Element : Elements)
        if (IsNear(Mesh, Element, CornerCount, [&](int Node) { return Box.OutCode(Coords[Node]); }))
            Near.push_back(Element);
    TSoilCut Cut;
    Cut.Mesh = &Mesh;
    AppendLayer(Cut, Frame, Near, Rule, 0);
    return Cut;
}
