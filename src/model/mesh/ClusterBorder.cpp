/*
 * Finds the feature lines of the soil volumes in 3D. For each side of an active element that
 * borders on another material, an inactive element or nothing, it walks around the edges of that
 * face to the next border face. The angle between the two normals then decides between a hard
 * line, a soft line and none. Elements are handled in parallel ranges, whose parts are joined in
 * element order before duplicates are removed.
 */
#include "model/mesh/ClusterBorder.h"

#include "core/tasks/Tasks.h"
#include "model/mesh/SoilElem.h"

#include <algorithm>
#include <cstdint>
#include <mutex>
#include <numbers>
#include <optional>
#include <unordered_set>

namespace {
struct TFace
{
    int Element;
    int Side;
};

class TClusterBorderBuilder3D
{
public:
    TClusterBorderBuilder3D(const TMesh& Mesh, std::span<const int> MaterialOfCluster)
        : FMesh(Mesh), FMaterials(MaterialOfCluster)
    {
    }

    void AddLinesOf(int Element, TClusterBorder3D& Border) const
    {
        if (!FMesh.IsActive(Element))
            return;
        const TElementTraits& Type = FMesh.ElementType();
        for (int Side = Type.FirstSide; Side < Type.FirstSide + Type.SideCount; ++Side) {
            // A negative index means that nothing adjoins this side. Where two active materials
            // touch, both elements add their face and each walks inside its own soil, so the same
            // edge can come up more than once.
            const int Other = FMesh.AdjacentElement(Element, Side);
            if (Other >= 0 && FMesh.IsActive(Other) && MaterialOf(Other) == MaterialOf(Element))
                continue;
            AddLinesOf({Element, Side}, Border);
        }
    }

private:
    int MaterialOf(int Element) const { return FMaterials[FMesh.ClusterOf(Element)]; }
    int NodeAt(const TFace& Face, const TShapeData& Shape, int Position) const
    {
        return FMesh.AllElementNodes(Face.Element)[Shape.NodeIndices[Position]];
    }

    void AddLinesOf(const TFace& Face, TClusterBorder3D& Border) const
    {
        const TShapeData* Shape = TSoilElem(FMesh, Face.Element).SideShapeData(Face.Side);
        // Faces without middle nodes have no outline.
        if (!Shape || (Shape->NodeIndices.Count() != 6 && Shape->NodeIndices.Count() != 8))
            return;
        // Two equal corners mean a face collapsed to a line, which has no usable normal.
        const int N0 = NodeAt(Face, *Shape, 0), N1 = NodeAt(Face, *Shape, 1), N2 = NodeAt(Face, *Shape, 2);
        if (N0 == N1 || N1 == N2 || N2 == N0)
            return;
        // The corners come first, then the edge middles in the same order. With 8 nodes the edge
        // from corner 3 has its middle at position 7 and ends at corner (3 + 1) % 4 = 0.
        const int CornerCount = Shape->NodeIndices.Count() / 2;
        for (int Corner = 0; Corner < CornerCount; ++Corner)
            AddEdge(Face, NodeAt(Face, *Shape, Corner), NodeAt(Face, *Shape, CornerCount + Corner),
                    NodeAt(Face, *Shape, (Corner + 1) % CornerCount), Border);
    }

    void AddEdge(const TFace& Face, int A, int Middle, int B, TClusterBorder3D& Border) const
    {
        const std::optional<TFace> Other = OtherFaceAt(Face, A, B);
        // The face with the lower element adds the edge for both.
        if (!Other || Other->Element < Face.Element ||
            (Other->Element == Face.Element && Other->Side > Face.Side))
            return;
        const TSvkPoint Normal1 = NormalOf(Face), Normal2 = NormalOf(*Other);
        const double Angle = TSvkPoint::Angle(Normal1, Normal2);
        constexpr double Degree = std::numbers::pi / 180;
        if ((Normal1 - Normal2).GetLength() <= 1e-5 || Angle <= Degree)
            return;

        // The corners of a hexagon, which stands for something round, differ a little from 60 degrees.
        const bool IsHard = Angle > 60.1 * Degree;
        // Pieces are stored with the lower node first, so that RemoveDuplicates recognises them.
        // Turning a soft piece around swaps its normals too, which keeps them matched to its
        // direction.
        const auto Add = [&](int From, int To) {
            if (IsHard)
                Border.HardLines.push_back({std::min(From, To), std::max(From, To), {}, {}});
            else if (From < To)
                Border.SoftLines.push_back({From, To, Normal1, Normal2});
            else
                Border.SoftLines.push_back({To, From, Normal2, Normal1});
        };
        // A curved edge bends at its middle node and needs two pieces; otherwise one piece joins
        // the corners.
        if (FMesh.IsCurved(Face.Element)) {
            Add(A, Middle);
            Add(Middle, B);
        } else {
            Add(A, B);
        }
    }

    // Walks around the edge A-B, from element to element inside the same soil, to the border face at its
    // other end.
    std::optional<TFace> OtherFaceAt(const TFace& Start, int A, int B) const
    {
        const TElementTraits& Type = FMesh.ElementType();
        TFace From = Start;
        // The limit ends a walk that circles the edge without meeting a border; such an edge gets
        // no line.
        for (int Step = 0; Step <= 100; ++Step) {
            int Side = Type.FirstSide;
            while (Side < Type.FirstSide + Type.SideCount &&
                   (Side == From.Side || !HasEdge({From.Element, Side}, A, B)))
                ++Side;
            if (Side == Type.FirstSide + Type.SideCount)
                return std::nullopt;
            const int Next = FMesh.AdjacentElement(From.Element, Side);
            if (Next < 0 || !FMesh.IsActive(Next) || MaterialOf(Next) != MaterialOf(From.Element))
                return TFace{From.Element, Side};
            From = {Next, FMesh.SideTowards(Next, From.Element)};
            if (From.Side == 0)
                return std::nullopt;
        }
        return std::nullopt;
    }

    // Only corners are compared, the first half of the positions. The order of A and B does not
    // matter.
    bool HasEdge(const TFace& Face, int A, int B) const
    {
        const TShapeData* Shape = TSoilElem(FMesh, Face.Element).SideShapeData(Face.Side);
        if (!Shape)
            return false;
        const auto Has = [&](int Node) {
            for (int Position = 0; Position < Shape->NodeIndices.Count() / 2; ++Position)
                if (NodeAt(Face, *Shape, Position) == Node)
                    return true;
            return false;
        };
        return Has(A) && Has(B);
    }

    // The side must have shape data. AddLinesOf checks this for the starting face, HasEdge for the
    // face at the end of the walk.
    TSvkPoint NormalOf(const TFace& Face) const
    {
        const TShapeData& Shape = *TSoilElem(FMesh, Face.Element).SideShapeData(Face.Side);
        const auto Position = [&](int Index) { return FMesh.Coords()[NodeAt(Face, Shape, Index)]; };
        return TSvkPoint::TriNormal(Position(0), Position(1), Position(2));
    }

    const TMesh& FMesh;
    std::span<const int> FMaterials;
};

// Of several pieces between the same nodes the first one stays.
void RemoveDuplicates(std::vector<TClusterLinePiece>& Lines)
{
    // Both node indices form one key: P1 = 2 and P2 = 5 give 2 * 2^32 + 5. A piece whose key is
    // already in the set is erased.
    std::unordered_set<std::uint64_t> Known;
    std::erase_if(Lines, [&](const TClusterLinePiece& Piece) {
        return !Known.insert(std::uint64_t(Piece.P1) << 32 | std::uint32_t(Piece.P2)).second;
    });
}
} // namespace

TClusterBorder3D BuildClusterBorder3D(const TMesh& Mesh, std::span<const int> MaterialOfCluster)
{
    const TClusterBorderBuilder3D Builder(Mesh, MaterialOfCluster);
    std::vector<std::pair<std::int64_t, TClusterBorder3D>> Parts; // by first element
    std::mutex Lock;
    ParallelFor(Mesh.ElementCount(), [&](std::int64_t First, std::int64_t End) {
        TClusterBorder3D Part;
        for (int Element = int(First); Element < End; ++Element)
            Builder.AddLinesOf(Element, Part);
        const std::lock_guard Guard(Lock);
        Parts.emplace_back(First, std::move(Part));
    });

    // The ranges finish in no fixed order. Sorting by first element makes the result repeatable,
    // including which of several soft pieces, with its normals, survives RemoveDuplicates.
    std::ranges::sort(Parts, {}, [](const auto& Part) { return Part.first; });
    TClusterBorder3D Result;
    for (const auto& [First, Part] : Parts) {
        Result.HardLines.insert(Result.HardLines.end(), Part.HardLines.begin(), Part.HardLines.end());
        Result.SoftLines.insert(Result.SoftLines.end(), Part.SoftLines.begin(), Part.SoftLines.end());
    }
    RemoveDuplicates(Result.HardLines);
    RemoveDuplicates(Result.SoftLines);
    return Result;
}
