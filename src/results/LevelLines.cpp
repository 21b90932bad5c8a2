/*
 * Draws level lines through a 2D mesh as loose segments. BuildIsoLine takes the smoothed values at
 * the nodes less the value of the line, cuts each small triangle of the elements at zero, and adds
 * pieces along sides where the soil ends or the cluster changes. The phreatic line is such a line
 * for zero pressure, extended by the water surface above loaded ground; the frost line is one at
 * the freezing point.
 */
#include "results/LevelLines.h"

#include "model/mesh/SoilElem.h"
#include "model/phases/DisplayUnits.h"
#include "model/structures/ElementBehind.h"
#include "results/BorderJump.h"
#include "results/SkippedResults.h"
#include "results/SmoothedField.h"
#include "results/WaterOnGround.h"

#include <set>

namespace {

// A node of one element. The same node can have another value in a neighbouring element, so points
// are made per element.
struct TLevelPoint
{
    int Node = -1;
    TSvkPoint Position;
    double Value = 0; // less the value of the line
};
using TNodePairs = std::set<std::pair<int, int>>;

// Linear between the points: values -1 and 3 give -1 / (-1 - 3) = 0.25, a quarter of the way from
// A to B. Equal values would divide by zero; CutTriangle passes them when both are 0, and then A
// itself is on the line.
TSvkPoint Crossing(const TLevelPoint& A, const TLevelPoint& B)
{
    if (A.Value == B.Value)
        return A.Position;
    return A.Position + A.Value / (A.Value - B.Value) * (B.Position - A.Position);
}

void AddSegment(std::vector<TSvkPoint>& Line, const TSvkPoint& P1, const TSvkPoint& P2)
{
    // Drops segments without length, as when the line only touches a corner, and those with an
    // unknown position.
    if (P1.IsFinite() && P2.IsFinite() && !(P1 == P2))
        Line.insert(Line.end(), {P1, P2});
}

// The line through one small triangle of an element. Where it runs from node to node, the triangle on the
// other side finds it, too: Known keeps it single.
void CutTriangle(std::array<TLevelPoint, 3> P, std::vector<TSvkPoint>& Line, TNodePairs& Known)
{
    // With the lowest value first and the highest last, the line always crosses the edge between
    // these two.
    std::ranges::sort(P, {}, &TLevelPoint::Value);
    // No corner on one of the sides means no line, and a triangle that is zero throughout has no
    // single line either.
    if (P[0].Value > 0 || P[2].Value < 0 || (P[0].Value == 0 && P[2].Value == 0))
        return;
    // Two corners at zero: the line is the edge between them. The pair is stored smaller number
    // first, so both triangles look up the same key.
    if (P[1].Value == 0 && (P[0].Value == 0 || P[2].Value == 0))
        if (const int Node = P[P[0].Value == 0 ? 0 : 2].Node;
            !Known.insert(std::minmax(Node, P[1].Node)).second)
            return;
    // The other end is on the edge from the middle point to the corner across the line. For -2, 1,
    // 2 the ends are halfway from the first to the last and two thirds of the way from the first
    // to the middle one.
    AddSegment(Line, Crossing(P[0], P[2]), P[1].Value > 0 ? Crossing(P[0], P[1]) : Crossing(P[1], P[2]));
}

} // namespace

std::vector<TSvkPoint> BuildIsoLine(const TResultData& Results, TContourType Quantity, double Value)
{
    const TDataModel& Model = Results.Model();
    const TMesh& Mesh = Model.Mesh;
    const std::span<const TSvkPoint> Coords = Mesh.UpdatedCoords();
    const TSmoothedField Field(Results, Quantity, {.IsSmoothed = true, .InStorageUnits = true});
    // Differences below this become exactly 0, so that the line runs through the node instead of
    // cutting off slivers beside it. A spread of 200 gives 2e-5.
    const double Noise = 1e-7 * Field.Spread(); // of values that should be the line's own
    const auto PointAt = [&](int Element, int Local) {
        const int Node = Mesh.ElementNodes(Element)[Local];
        const double Difference = Field.At(Element, Local) - Value;
        return TLevelPoint{Node, Coords[Node], std::abs(Difference) < Noise ? 0 : Difference};
    };
    const auto IsSkipped = [&](int Element) {
        return DoSkipResultDisplay(Model, {Quantity}, Model.Clusters[Mesh.ClusterOf(Element)]);
    };
    std::vector<TSvkPoint> Line;
    TNodePairs NodeToNode;

    for (int Index = 0; Index < Mesh.ElementCount(); ++Index) {
        if (IsSkipped(Index))
            continue;
        std::array<TLevelPoint, 15> Points;
        for (int Local = 0; Local < Mesh.ElementType().NrNodes; ++Local)
            Points[Local] = PointAt(Index, Local);
        for (const TFaceNodes& Face : Mesh.ElementType().ShapeData->Faces)
            CutTriangle({Points[Face[0]], Points[Face[1]], Points[Face[2]]}, Line, NodeToNode);

        // Where the soil ends or changes, the line closes along the side between two crossings.
        const TSoilElem Element = Mesh.Element(Index);
        for (int Side = Mesh.ElementType().FirstSide; Mesh.ElementType().SupportsSideType(Side); ++Side) {
            const int Other = Mesh.AdjacentElement(Index, Side);
            const TShapeData* Shape = Element.SideShapeData(Side);
            // Inside one cluster the triangles on both sides already carry the line on.
            if (!Shape || (Other >= 0 && Mesh.ClusterOf(Other) == Mesh.ClusterOf(Index)))
                continue;
            std::vector<TSvkPoint> Crossings;
            for (int Node = 1; Node < Shape->NodeIndices.Count(); ++Node) {
                const TLevelPoint &A = Points[Shape->NodeIndices[Node - 1]],
                                  &B = Points[Shape->NodeIndices[Node]];
                // Strictly opposite signs only: a node exactly on the line counts as no crossing.
                if (A.Value * B.Value < 0)
                    Crossings.push_back(Crossing(A, B));
            }
            // Crossings pair up in order along the side, first with second, third with fourth. One
            // left over has no partner and adds nothing.
            for (std::size_t Second = 1; Second < Crossings.size(); Second += 2)
                AddSegment(Line, Crossings[Second - 1], Crossings[Second]);
            // Only elements with a single stress point go on, at a border with a cluster that is
            // shown too. There the values of both sides are compared node by node.
            if (Mesh.ElementType().NrStressPoints > 1 || Other < 0 || IsSkipped(Other))
                continue;
            std::vector<TBorderPoint> Border;
            for (const int Local : Shape->NodeIndices) {
                const TLevelPoint& Point = Points[Local];
                const auto Across = std::ranges::find(Mesh.ElementNodes(Other), Point.Node);
                Border.push_back({Point.Position, Point.Value,
                                  PointAt(Other, int(Across - Mesh.ElementNodes(Other).begin())).Value});
            }
            if (const auto Jump = JumpAlong(std::move(Border)); Jump.size() > 1)
                AddSegment(Line, Jump[0], Jump[1]);
        }
    }
    return Line;
}

std::vector<TSvkPoint> BuildPhreaticLine(const TResultData& Results)
{
    std::vector<TSvkPoint> Line = BuildIsoLine(Results, ctPSteadyWithSuction, 0);

    const TDataModel& Model = Results.Model();
    const TMesh& Mesh = Model.Mesh;
    const std::span<const TSvkPoint> Coords = Mesh.UpdatedCoords();
    // In storage units, the head can be compared directly with the Y of the ground.
    const TQueryOptions Stored{.IsSmoothed = false, .InStorageUnits = true};
    const TResultQuery Head(Results, ctGWHead, Stored), Pressure(Results, ctPWater, Stored);
    for (const TStructure& Load : Model.Structures.Items(fsWDistLoad)) {
        const TSoilElemSide Soil = ActiveSoilUnder(Model, Load);
        if (!Soil)
            continue;
        const int Other = Mesh.AdjacentElement(Soil.Element, Soil.Side);
        const TShapeData* Side = Mesh.Element(Soil.Element).SideShapeData(Soil.Side);
        // With active soil on both sides, the load is not on the surface of the ground.
        if (!Side || (Other >= 0 && Mesh.IsActive(Other)))
            continue;
        // Elements run counter-clockwise: along ground under water their sides lead to the left.
        const auto X = [&](int Node) {
            return Coords[Mesh.ElementNodes(Soil.Element)[Side->NodeIndices[Node]]].X;
        };
        // Also leaves out vertical sides, whose ends have the same X.
        if (!(X(0) > X(Side->NodeIndices.Count() - 1)))
            continue;

        const auto WaterAt = [&](int Local) {
            const TResultEntity Node = TResultEntity::StructureNode(Load.GlobalID, Local);
            const TSvkPoint& Ground = Coords[Load.Nodes[Local]];
            // Zero pressure means no water, whatever the head says. Otherwise a head of 12 over
            // ground at 9.5 gives a depth of 2.5.
            const bool IsDry = Pressure.Value(Node) == 0;
            return TWaterOnGround{Ground, IsDry ? 0 : Head.Value(Node) - Ground.Y};
        };
        // The level over a point, or the shore between it and its wet neighbour.
        const auto EndOf = [](const TWaterOnGround& Water, const TWaterOnGround& Neighbour) {
            return Water.IsWet() ? std::optional(Water.Ground + Water.Depth * TSvkPoint::UnitY())
                                 : ShoreBetween(Neighbour, Water, Water.Ground.Y - Neighbour.Ground.Y);
        };
        // One wet end is enough for a segment, which then ends at the shore; if no shore is found,
        // there is none.
        for (int Local = 1; Local < Load.NodeCount; ++Local)
            if (const auto A = WaterAt(Local - 1), B = WaterAt(Local); A.IsWet() || B.IsWet())
                if (const auto P1 = EndOf(A, B), P2 = EndOf(B, A); P1 && P2)
                    AddSegment(Line, *P1, *P2);
    }
    return Line;
}

std::vector<TSvkPoint> BuildFrostLine(const TResultData& Results)
{
    // FreezingPoint has to be in storage units, since BuildIsoLine compares it with stored values.
    return BuildIsoLine(Results, ctSoilTemperatures, FreezingPoint);
}
