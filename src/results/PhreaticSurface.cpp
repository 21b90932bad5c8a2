/*
 * Cuts the mesh where the smoothed steady pore pressure changes sign and adds the free water
 * standing on the ground, as one triangulated surface. The cutting works on blocks of elements,
 * which read the builder and fill TPolygons of their own; afterwards AddPolygon takes these one by
 * one, merges their points in FPoints and splits them into triangles. For water loads,
 * AddWaterLevel makes a polygon per ground triangle and hands it to AddPolygon directly.
 * TakeSurface moves the points and triangles out, so it comes last.
 */
#include "results/PhreaticSurface.h"

#include "core/program/Toggles.h"
#include "core/tasks/FillBlocks.h"
#include "model/MaterialLookup.h"
#include "model/mesh/PointHash.h"
#include "model/mesh/SoilElem.h"
#include "model/structures/ElementBehind.h"
#include "results/BorderJump.h"
#include "results/SmoothedField.h"
#include "results/WaterOnGround.h"

#include <utility>

namespace {

// Elements are cut as the small straight cells that their nodes make.
using TCell = TShortList<std::uint8_t, 6>; // 4 corners of a tetrahedron, 3 below and 3 above of a prism
constexpr TCell Tetra4Cells[] = {{0, 1, 2, 3}};
// The first four cells hold a corner each; the other four fill the octahedron between the edge
// middles and share its diagonal from node 5 to node 7.
constexpr TCell Tetra10Cells[] = {{0, 4, 6, 7}, {1, 5, 4, 8}, {2, 6, 5, 9}, {3, 7, 8, 9},
                                  {5, 7, 4, 8}, {5, 7, 6, 9}, {5, 7, 8, 9}, {5, 7, 4, 6}};
// Two layers of four prisms: the first four reach from the nodes at half height, 9 to 11 and 15 to
// 17, up to the top face, the last four from the bottom face up to these nodes.
constexpr TCell WedgeCells[] = {{16, 10, 17, 12, 4, 13},  {17, 11, 15, 13, 5, 14}, {9, 16, 15, 3, 12, 14},
                                {16, 17, 15, 12, 13, 14}, {6, 1, 7, 16, 10, 17},   {7, 2, 8, 17, 11, 15},
                                {0, 6, 8, 9, 16, 15},     {6, 7, 8, 16, 17, 15}};

// Seen from outside all faces run the same way round: two faces run along their common edge in opposite
// directions.
constexpr TFaceNodes TetraFaces[] = {{0, 2, 1}, {0, 1, 3}, {1, 2, 3}, {0, 3, 2}};
constexpr TFaceNodes PrismFaces[] = {{0, 2, 1}, {3, 4, 5}, {0, 1, 4, 3}, {1, 2, 5, 4}, {2, 0, 3, 5}};

constexpr int TopFaceSide = 5; // of wedges
constexpr TFaceNodes WedgeTopTriangles[] = {{3, 14, 12}, {14, 13, 12}, {14, 5, 13}, {13, 4, 12}};

std::span<const TCell> CellsOf(const TElementTraits& Type)
{
    if (Type.Family == efWedge)
        return WedgeCells;
    return Type.NrNodes == 10 ? std::span<const TCell>(Tetra10Cells) : Tetra4Cells;
}

// Polygons one after another in flat arrays.
class TPolygons
{
public:
    void Add(std::span<const TSvkPoint> Polygon)
    {
        FPoints.insert(FPoints.end(), Polygon.begin(), Polygon.end());
        FEnds.push_back(FPoints.size());
    }
    // After polygons of 3 and 4 points FEnds holds 3 and 7, so the second visit gets 4 points from
    // index 3.
    template <typename F> void ForEach(F Visit) const
    {
        std::size_t First = 0;
        for (const std::size_t End : FEnds) {
            Visit(std::span(FPoints).subspan(First, End - First));
            First = End;
        }
    }

private:
    std::vector<TSvkPoint> FPoints;
    std::vector<std::size_t> FEnds;
};

class TPhreaticSurfaceBuilder
{
public:
    explicit TPhreaticSurfaceBuilder(const TResultData& Results)
        : FResults(Results), FModel(Results.Model()), FMesh(FModel.Mesh), FCoords(FMesh.UpdatedCoords()),
          FIsWedge(FMesh.ElementType().Family == efWedge), FPoints(SamePlaceIn(FMesh.Bounds()))
    {
    }

    void AddPorePressureLevel();
    void AddWaterLevels();
    TTriangulatedSurface TakeSurface() { return {FPoints.TakePoints(), std::move(FTriangles)}; }

private:
    struct TCorner
    {
        TSvkPoint Position;
        double Value = 0;
        // Zero counts as not negative, so a corner whose value was snapped to 0 lies on the
        // positive side.
        bool IsNegative() const { return Value < 0; }
    };

    bool HasUserDefinedLevel(int Element) const
    {
        return FModel.Clusters[FMesh.ClusterOf(Element)].PhreaticSurfaceType == psUserDefinedPhreaticLevel;
    }
    bool IsWet(int Element) const;
    double ValueAt(const TSmoothedField& Field, int Element, int Local) const;
    TCorner CornerAt(const TSmoothedField& Field, int Element, int Local) const;
    bool IsCut(const TSmoothedField& Field, int Element) const;
    static void CutCell(std::span<const TCorner> Corners, TPolygons& Polygons);
    void AddLayerInterface(const TSmoothedField& Field, int Element, TPolygons& Polygons) const;
    void AddJumps(const TSmoothedField& Field, int Element, TPolygons& Polygons) const;
    void AddWaterLevel(const std::array<TWaterOnGround, 3>& Nodes);
    void AddPolygon(std::span<const TSvkPoint> Polygon);

    // Returns a reference into the caller's point, so that a height can be raised as well as read.
    double& Height(TSvkPoint& Point) const { return FModel.GenInfo.IsYUP ? Point.Y : Point.Z; }

    const TResultData& FResults;
    const TDataModel& FModel;
    const TMesh& FMesh;
    const std::span<const TSvkPoint> FCoords;
    const bool FIsWedge;
    double FSnappingTolerance = 0; // smaller values count as 0
    TSvkPointHash FPoints;
    std::vector<TMshTriangleConnectivity> FTriangles;
};

// An inactive element still counts when its cluster has a user-defined level. The material is
// tested for null before it is passed on.
bool TPhreaticSurfaceBuilder::IsWet(int Element) const
{
    const TCluster& Cluster = FModel.Clusters[FMesh.ClusterOf(Element)];
    return Cluster.Material && !MaterialIsNonporous(Cluster.Material) &&
           (FMesh.IsActive(Element) || HasUserDefinedLevel(Element));
}

// Keeps rounding noise around zero from passing for a change of sign: with a tolerance of 5e-5, a
// value of -2e-5 becomes 0 and is no longer negative. NaN fails the comparison and is returned as
// it is.
double TPhreaticSurfaceBuilder::ValueAt(const TSmoothedField& Field, int Element, int Local) const
{
    const double Value = Field.At(Element, Local);
    return std::abs(Value) < FSnappingTolerance ? 0 : Value;
}

TPhreaticSurfaceBuilder::TCorner TPhreaticSurfaceBuilder::CornerAt(const TSmoothedField& Field, int Element,
                                                                   int Local) const
{
    // A side face that collapsed to a line has no middle node: the middle of its upper edge is there, too.
    constexpr std::uint8_t UpperMiddles[] = {14, 12, 13};
    // Only the side middles, locals 15 to 17, may lack a node, or the index would leave the table.
    // Local 16 becomes 12, and both position and value are then taken there.
    if (FMesh.AllElementNodes(Element)[Local] < 0)
        Local = UpperMiddles[Local - 15];
    return {FCoords[FMesh.AllElementNodes(Element)[Local]], ValueAt(Field, Element, Local)};
}

bool TPhreaticSurfaceBuilder::IsCut(const TSmoothedField& Field, int Element) const
{
    if (!IsWet(Element))
        return false;
    const int NodeCount = FMesh.ElementType().NrNodes;
    int Negative = 0, Positive = 0;
    for (int Local = 0; Local < NodeCount; ++Local) {
        const double Value = ValueAt(Field, Element, Local);
        Negative += Value < 0;
        Positive += Value >= 0;
    }
    // NaN is neither negative nor positive: with one among 10 nodes the counts add up to 9 and the
    // element is left out.
    return Negative > 0 && Positive > 0 && Negative + Positive == NodeCount;
}

void TPhreaticSurfaceBuilder::AddPorePressureLevel()
{
    const TSmoothedField Field(FResults, ctPSteadyWithSuction, {.IsSmoothed = true, .InStorageUnits = true});
    FSnappingTolerance = 1e-7 * Field.Spread();
    const auto CutElements = [&](TPolygons& Polygons, int First, int End) {
        for (int Element = First; Element < End; ++Element) {
            if (IsCut(Field, Element))
                for (const TCell& Cell : CellsOf(FMesh.ElementType())) {
                    std::array<TCorner, 6> Corners;
                    for (int Index = 0; Index < Cell.Count(); ++Index)
                        Corners[Index] = CornerAt(Field, Element, Cell[Index]);
                    CutCell(std::span(Corners).first(Cell.Count()), Polygons);
                }
            // Not limited to cut elements: where one layer is entirely negative and the next
            // entirely positive, neither is cut and the level is the face between them.
            if (FIsWedge)
                AddLayerInterface(Field, Element, Polygons);
            if (FMesh.ElementType().NrStressPoints == 1)
                AddJumps(Field, Element, Polygons);
        }
    };
    // The polygons enter FPoints and FTriangles here and not in the blocks, which share the
    // builder.
    for (const TPolygons& Part : FillBlocks(FMesh.ElementCount(), TPolygons(), CutElements))
        Part.ForEach([this](std::span<const TSvkPoint> Polygon) { AddPolygon(Polygon); });
}

// Follows the cut around the cell: on every face it leads from an edge where the values become positive to
// the next one where they become negative, and there into the next face.
void TPhreaticSurfaceBuilder::CutCell(std::span<const TCorner> Corners, TPolygons& Polygons)
{
    const auto NegativeCount = std::ranges::count_if(Corners, &TCorner::IsNegative);
    if (NegativeCount == 0 || NegativeCount == std::ssize(Corners))
        return;
    // The smaller corner comes first, so both faces at an edge find the same key: corners 4 and 1
    // give 6 * 1 + 4 = 10, which / 6 and % 6 split again.
    const auto EdgeOf = [](int A, int B) { return 6 * std::min(A, B) + std::max(A, B); };
    const auto IsNegative = [&](int Corner) { return Corners[Corner].IsNegative(); };
    // For the key of a cut edge, the key of the next one along the polygon; -1 for edges that are
    // not cut or were already visited.
    std::array<std::int8_t, 36> Next;
    Next.fill(-1);
    for (const TFaceNodes& Face :
         Corners.size() == 4 ? std::span<const TFaceNodes>(TetraFaces) : PrismFaces) {
        const auto At = [&](int Index) { return Face[Index % Face.Count()]; };
        for (int Index = 0; Index < Face.Count(); ++Index) {
            // A step from negative to not negative starts a link. A quadrilateral with alternating
            // signs has two such steps and gets two links.
            if (!IsNegative(At(Index)) || IsNegative(At(Index + 1)))
                continue;
            // Ends at the latest before the negative corner it started from, because At wraps
            // round.
            int Last = Index + 1;
            while (!IsNegative(At(Last + 1)))
                ++Last;
            // Neighbouring faces run along an edge in opposite directions, so where one link ends
            // the next face starts another, and the links close. If only corner 0 of a tetrahedron
            // is negative, the keys lead from 2 to 1, 1 to 3 and 3 to 2: a triangle through the
            // edges 0-2, 0-1 and 0-3.
            Next[EdgeOf(At(Index), At(Index + 1))] = std::int8_t(EdgeOf(At(Last), At(Last + 1)));
        }
    }

    std::vector<TSvkPoint> Polygon;
    for (int Start = 0; Start < std::ssize(Next); ++Start) {
        Polygon.clear();
        // Taking a link out as it is followed ends the walk on return to the start and keeps later
        // starts from repeating the polygon. More than one can come out: a prism with only corners
        // 0 and 4 positive gives two triangles.
        for (int Edge = Start; Next[Edge] >= 0; Edge = std::exchange(Next[Edge], std::int8_t(-1))) {
            const TCorner &A = Corners[Edge / 6], &B = Corners[Edge % 6];
            // One end is negative and the other is not, so the difference is never 0: values of -2
            // and 6 give -2 / -8, a quarter of the way from A to B. If an end is 0, the point
            // falls on that corner.
            Polygon.push_back(A.Position + A.Value / (A.Value - B.Value) * (B.Position - A.Position));
        }
        if (!Polygon.empty())
            Polygons.Add(Polygon);
    }
}

// Where the pressure jumps from one layer to the next, the level follows the face between them.
void TPhreaticSurfaceBuilder::AddLayerInterface(const TSmoothedField& Field, int Element,
                                                TPolygons& Polygons) const
{
    // Looks only upwards, so that a face between two layers is handled once, by the element below.
    const int Above = FMesh.AdjacentElement(Element, TopFaceSide);
    if (Above < 0 || !FMesh.IsActive(Element) || FMesh.ClusterOf(Above) == FMesh.ClusterOf(Element))
        return;
    const auto Nodes = FMesh.ElementNodes(Element), NodesAbove = FMesh.ElementNodes(Above);
    // Compares the signs at the same mesh node on both sides. A node that the element above
    // doesn't have counts as no jump.
    const auto IsJump = [&](int Local) {
        const auto Same = std::ranges::find(NodesAbove, Nodes[Local]);
        return Same != NodesAbove.end() && (ValueAt(Field, Element, Local) < 0) !=
                                               (ValueAt(Field, Above, int(Same - NodesAbove.begin())) < 0);
    };
    for (const TFaceNodes& Triangle : WedgeTopTriangles)
        if (std::ranges::any_of(Triangle, IsJump))
            Polygons.Add(std::array{FCoords[Nodes[Triangle[0]]], FCoords[Nodes[Triangle[1]]],
                                    FCoords[Nodes[Triangle[2]]]});
}

void TPhreaticSurfaceBuilder::AddJumps(const TSmoothedField& Field, int Element, TPolygons& Polygons) const
{
    const TElementTraits& Type = FMesh.ElementType();
    for (int Side = Type.FirstSide; Type.SupportsSideType(Side); ++Side) {
        const int Other = FMesh.AdjacentElement(Element, Side);
        if (Other < 0 || FMesh.ClusterOf(Other) == FMesh.ClusterOf(Element) || !IsWet(Element) ||
            !IsWet(Other))
            continue;
        std::vector<TBorderPoint> Border;
        for (const int Local : Type.SideShapeData[Side - Type.FirstSide]->NodeIndices) {
            const TCorner Here = CornerAt(Field, Element, Local);
            const auto Nodes = FMesh.ElementNodes(Other);
            // The same node has another local number in the neighbour; the search relies on both
            // elements having the nodes of their common side.
            const auto Across = std::ranges::find(Nodes, FMesh.ElementNodes(Element)[Local]);
            Border.push_back({Here.Position, Here.Value, ValueAt(Field, Other, int(Across - Nodes.begin()))});
        }
        Polygons.Add(JumpAlong(std::move(Border)));
    }
}

void TPhreaticSurfaceBuilder::AddWaterLevels()
{
    const TQueryOptions Stored{.IsSmoothed = false, .InStorageUnits = true};
    const TResultQuery Head(FResults, ctGWHead, Stored), Pressure(FResults, ctPWater, Stored);
    for (const TStructure& Load : FModel.Structures.Items(fsWDistLoad)) {
        const TSoilElemSide Soil = ActiveSoilUnder(FModel, Load);
        if (!Load.Enabled || !Load.ShapeData() || !Soil)
            continue;
        const int Other = FMesh.AdjacentElement(Soil.Element, Soil.Side);
        // On layered meshes only the ground carries water, and a level of its own inside a cluster counts.
        if (FIsWedge ? Soil.Side != TopFaceSide || (Other >= 0 && HasUserDefinedLevel(Other))
                     : Other >= 0 && FMesh.IsActive(Other))
            continue;

        for (const TFaceNodes& Face : Load.ShapeData()->Faces) {
            std::array<TWaterOnGround, 3> Nodes;
            for (int Index = 0; Index < 3; ++Index) {
                const TResultEntity Node = TResultEntity::StructureNode(Load.GlobalID, Face[Index]);
                Nodes[Index].Ground = FCoords[Load.Nodes[Face[Index]]];
                // Without pressure the node keeps its default depth. Ground at 2 with a head of 5
                // gives a depth of 3.
                if (Pressure.Value(Node) != 0)
                    Nodes[Index].Depth = Head.Value(Node) - Height(Nodes[Index].Ground);
            }
            // The normal of a load points into the soil: down, where the water can have a level.
            TSvkPoint Normal = TSvkPoint::TriNormal(Nodes[0].Ground, Nodes[1].Ground, Nodes[2].Ground);
            if (FIsWedge || Height(Normal) <= -1e-5)
                AddWaterLevel(Nodes);
        }
    }
}

// The level over a triangle of the ground, up to the shore.
void TPhreaticSurfaceBuilder::AddWaterLevel(const std::array<TWaterOnGround, 3>& Nodes)
{
    // Goes round the triangle once, so the points come out in order: one wet corner with two
    // shores gives 3 points, two wet corners with two shores give 4. A dry triangle gives none.
    std::vector<TSvkPoint> Polygon;
    for (int Index = 0; Index < 3; ++Index) {
        const TWaterOnGround &Node = Nodes[Index], &Next = Nodes[(Index + 1) % 3];
        if (Node.IsWet()) {
            Polygon.push_back(Node.Ground);
            Height(Polygon.back()) += Node.Depth;
        }
        if (Node.IsWet() == Next.IsWet())
            continue;
        // Copies, because Height takes a point that it may change. The wet end comes first
        // whichever way the edge is run.
        TWaterOnGround Wet = Node.IsWet() ? Node : Next, Dry = Node.IsWet() ? Next : Node;
        if (const auto Shore = ShoreBetween(Wet, Dry, Height(Dry.Ground) - Height(Wet.Ground)))
            Polygon.push_back(*Shore);
    }
    AddPolygon(Polygon);
}

void TPhreaticSurfaceBuilder::AddPolygon(std::span<const TSvkPoint> Polygon)
{
    if (!std::ranges::all_of(Polygon, &TSvkPoint::IsFinite))
        return;
    // Points that fall on the same place in FPoints count once; fewer than three different ones
    // leave no triangle.
    std::vector<int> Indices;
    for (const TSvkPoint& Point : Polygon)
        if (const int Index = FPoints.FindOrAdd(Point); std::ranges::find(Indices, Index) == Indices.end())
            Indices.push_back(Index);
    // A fan around the first point: four points give the triangles 0-1-2 and 0-2-3.
    for (std::size_t Last = 2; Last < Indices.size(); ++Last)
        FTriangles.push_back({Indices[0], Indices[Last - 1], Indices[Last]});
}

} // namespace

// One builder for both passes lets their levels share points where they meet. Neither pass needs
// the other, so either can be left out; with both hidden the surface is empty.
TTriangulatedSurface BuildPhreaticSurface(const TResultData& Results)
{
    TPhreaticSurfaceBuilder Builder(Results);
    if (!IsToggleOn("OUTPUT_HIDE_PHREATIC_LEVEL_PP"))
        Builder.AddPorePressureLevel();
    if (!IsToggleOn("OUTPUT_HIDE_PHREATIC_LEVEL_WL"))
        Builder.AddWaterLevels();
    return Builder.TakeSurface();
}
