/*
 * Computes the geometry of a single soil element and of its stress points: positions, volume,
 * tests for collapsed or curved shapes, location of a point inside, shape quality and contact with
 * a horizontal plane. Most methods read node positions through TNodeCoords, from the undeformed or
 * the deformed mesh, and then branch on the element's family: triangle, tetrahedron or wedge.
 * MeasureDet and the Test methods work from nodes and positions alone, whereas Det for the
 * undeformed mesh reads the stored value, which exists only once the mesh is finished.
 */
#include "model/mesh/SoilElem.h"

#include "core/ValidIndex.h"
#include "core/math/Tolerances.h"
#include "model/elements/Simplices.h"
#include "model/elements/SubTetrahedra.h"
#include "model/mesh/Workplanes.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {
using TIndices3 = std::array<std::uint8_t, 3>;
using TIndices4 = std::array<std::uint8_t, 4>;

// The face {0, 1, 2} must stay first: WorstFace takes it alone as the corners of a 2D triangle.
constexpr TIndices4 TetraFaces[] = {
    {0, 1, 2, 3}, {1, 2, 3, 0}, {0, 2, 3, 1}, {0, 1, 3, 2}}; // last: opposite corner

// Corners and middle node of every edge that can be curved.
constexpr TIndices3 TriangleEdges[] = {{0, 1, 3}, {1, 2, 4}, {2, 0, 5}};
// Only the bottom triangle is listed, so the top edges have no part in the curvature test of a
// wedge.
constexpr TIndices3 WedgeBottomEdges[] = {{0, 1, 6}, {1, 2, 7}, {2, 0, 8}};
constexpr TIndices3 TetraEdges[] = {{0, 1, 4}, {1, 2, 5}, {0, 2, 6}, {0, 3, 7}, {1, 3, 8}, {2, 3, 9}};

// Radius of the sphere through four points; -1 when they lie in a plane.
double Circumradius(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3, const TSvkPoint& P4)
{
    const TSvkPoint A = P2 - P1, B = P3 - P1, C = P4 - P1;
    const double Determinant = TSvkPoint::InProd(A, TSvkPoint::CrossProd(B, C));
    if (Determinant == 0)
        return -1;
    // The sum divided by the determinant is the vector from P1 to the opposite point of the
    // sphere. Edges of length 1 along the three axes give (1, 1, 1) and a determinant of 1, so the
    // radius is 1.732 / 2 = 0.866.
    const TSvkPoint Diameter = A.GetSquaredLength() * TSvkPoint::CrossProd(B, C) +
                               B.GetSquaredLength() * TSvkPoint::CrossProd(C, A) +
                               C.GetSquaredLength() * TSvkPoint::CrossProd(A, B);
    return Diameter.GetLength() / std::abs(Determinant) / 2;
}

// How far the direction turns from the first half of an edge to the second.
double Bend(const TSvkPoint& Corner1, const TSvkPoint& Corner2, const TSvkPoint& Middle)
{
    // The difference of two unit vectors: 0 for a straight edge, close to the angle in radians for
    // a small turn, 1.414 for a right angle and at most 2. The length of the edge has no
    // influence.
    return ((Middle - Corner1).Normalized() - (Corner2 - Middle).Normalized()).GetLength();
}

// False for a level that is NaN, so callers that give NaN a meaning must test for it first.
bool IsOnLevel(const TSvkPoint& P, double Level)
{
    return std::abs(P.Y - Level) < TWorkplanes::Tolerance;
}

// The positions of an element's nodes.
class TNodeCoords
{
public:
    // Holds views into the mesh, not copies; adding nodes or replacing the deformed positions can
    // invalidate them. Only the element's own nodes are covered, not the created middle ones.
    TNodeCoords(const TMesh& Mesh, int Element, bool IsUpdatedMesh = false)
        : FCoords(Mesh.Coords(IsUpdatedMesh)), FNodes(Mesh.ElementNodes(Element))
    {
    }
    const TSvkPoint& operator[](int Local) const { return FCoords[FNodes[Local]]; }
    int Count() const { return int(FNodes.size()); }

private:
    std::span<const TSvkPoint> FCoords;
    std::span<const std::int32_t> FNodes;
};

// Also of an inclined or deformed one.
double WedgeVolume(const TNodeCoords& X)
{
    // Six times the volume between a triangle and the first corner.
    const auto Cone = [&](int A, int B, int C) {
        return TSvkPoint::InProd(X[A] - X[0], TSvkPoint::CrossProd(X[B] - X[0], X[C] - X[0]));
    };
    // The surface is summed as cones from corner 0, so the bottom triangle, which contains that
    // corner, adds nothing. For a right prism with unit legs and height the top gives -1 and the
    // side face opposite corner 0 gives -2, hence 3 / 6 = 0.5. The sign depends only on the order
    // of the nodes.
    double Sum = Cone(3, 4, 5);
    for (int A = 0; A < 3; ++A) {
        const int B = (A + 1) % 3, TopA = A + 3, TopB = B + 3;
        // A twisted side face lies half way between the two ways to divide it into triangles.
        Sum += (Cone(A, B, TopB) + Cone(A, TopB, TopA) + Cone(A, B, TopA) + Cone(B, TopB, TopA)) / 2;
    }
    return std::abs(Sum) / 6;
}

// A wedge seen from above: the bottom triangle's weights, and the heights of its bottom and top there.
struct TWedgeColumn
{
    TWeights<3> Weights;
    double Bottom = 0;
    double Top = 0;
};

// The height of P is ignored; callers compare it with Bottom and Top. Both are interpolated
// linearly from the corners, so middle nodes do not count.
TWedgeColumn WedgeColumnAt(const TNodeCoords& Nodes, const TSvkPoint& P)
{
    const auto FromAbove = [](const TSvkPoint& Point) { return TSvkPoint{Point.X, 0, Point.Z}; };
    TWedgeColumn Result{
        TriangleWeights(FromAbove(Nodes[0]), FromAbove(Nodes[1]), FromAbove(Nodes[2]), FromAbove(P))};
    for (int Corner = 0; Corner < 3; ++Corner) {
        Result.Bottom += Result.Weights.Weight[Corner] * Nodes[Corner].Y;
        Result.Top += Result.Weights.Weight[Corner] * Nodes[Corner + 3].Y;
    }
    return Result;
}
} // namespace

TSvkPoint TStressPoint::Coord(bool IsUpdatedMesh) const
{
    const TNodeCoords Nodes(*FMesh, ElementIndex(), IsUpdatedMesh);
    const TShapeArray& Values = FMesh->ElementType().ShapeFunctions->StressPointValues[LocalIndex()];
    // The offset is the start of the sum and is added unchanged in the deformed mesh too.
    TSvkPoint Result = FMesh->StressPointOffset(FIndex);
    for (int Local = 0; Local < Nodes.Count(); ++Local)
        Result += Values[Local] * Nodes[Local];
    return Result;
}

TPlasticPointSet TStressPoint::IPLHistory() const
{
    TPlasticPointSet Result;
    // Bit n of the history stands for state n: the value 5, binary 101, gives the states 0 and 2.
    for (std::uint8_t State = 0; State < 16; ++State)
        if (FMesh->PlasticHistory(FIndex) >> State & 1)
            Result.Include(State);
    return Result;
}

// --- What it consists of

int TSoilElem::LocalIndexOf(const TNode& Node) const
{
    const auto Nodes = FMesh->AllElementNodes(FIndex);
    const auto Found = std::ranges::find(Nodes, Node.Index());
    // An empty node has the index -1, which would match the -1 entries of a collapsed side face;
    // hence the test of Node itself. A node used twice gives its first place.
    return Node && Found != Nodes.end() ? int(Found - Nodes.begin()) : -1;
}

// Only corners have a stress point of their own here; middle nodes, nodes of other elements and
// triangles get an empty accessor. The 4-node tetrahedron is the exception: it answers with point
// 0 for whatever node is asked.
TStressPoint TSoilElem::StressPointForNode(const TNode& Node) const
{
    constexpr int NearWedgeCorner[] = {1, 2, 0, 4, 5, 3};
    const int Local = LocalIndexOf(Node);
    if (Type().SoilElemType == set3DTetra4Nodes)
        return StressPoint(0);
    if (Type().Family == efWedge && Local >= 0 && Local < 6)
        return StressPoint(NearWedgeCorner[Local]);
    if (Type().Family == efTetrahedron && Local >= 0 && Local < 4)
        return StressPoint(Local);
    return {};
}

// Null for a side that the type does not have, and for a side face of a wedge that has shrunk to a
// line.
const TShapeData* TSoilElem::SideShapeData(int Side) const
{
    if (!Type().SupportsSideType(Side))
        return nullptr;
    const TShapeData* Whole = Type().SideShapeData[Side - Type().FirstSide];
    if (Type().Family != efWedge || Side < 6)
        return Whole;
    // A vertical edge whose ends are one node turns the side face into a triangle, two of them into a line.
    constexpr int VerticalEdges[3][2] = {
        {0, 2}, {0, 1}, {1, 2}}; // by their bottom corner; the top is 3 further
    const auto Nodes = FMesh->ElementNodes(FIndex);
    const auto IsCollapsed = [&](int Edge) {
        const int Corner = VerticalEdges[Side - 6][Edge];
        return Nodes[Corner] == Nodes[Corner + 3];
    };
    // The second index tells which of the two vertical edges has collapsed, in the order of
    // VerticalEdges.
    if (IsCollapsed(0))
        return IsCollapsed(1) ? nullptr : &ShapeDataPrismCollapsedSides[Side - 6][0];
    return IsCollapsed(1) ? &ShapeDataPrismCollapsedSides[Side - 6][1] : Whole;
}

// --- Measured and tested when the mesh is finished

double TSoilElem::MeasureDet(bool IsUpdatedMesh) const
{
    const TNodeCoords X(*FMesh, FIndex, IsUpdatedMesh);
    switch (Type().Family) {
    case efTriangle:
        return 2 * TSvkPoint::TriArea(X[0], X[1], X[2]);
    case efTetrahedron:
        return TSvkPoint::Volume(X[0], X[1], X[2], X[3]);
    case efWedge:
        break;
    }
    return WedgeVolume(X);
}

bool TSoilElem::TestCollapsed() const
{
    const auto Nodes = FMesh->ElementNodes(FIndex);
    // A wedge has collapsed only when all three vertical edges have. With one or two it still has
    // a volume and is kept as degenerated.
    if (Type().Family == efWedge)
        return Nodes[0] == Nodes[3] && Nodes[1] == Nodes[4] && Nodes[2] == Nodes[5];
    if (Type().SoilElemType != set3DTetra10Nodes) {
        const int CornerCount = Type().Is3D() ? 4 : 3;
        for (int First = 0; First < CornerCount; ++First)
            if (std::find(Nodes.begin() + First + 1, Nodes.begin() + CornerCount, Nodes[First]) !=
                Nodes.begin() + CornerCount)
                return true;
        return false;
    }
    // An edge has collapsed when its ends are one node, and so are the middles of the edges from there to
    // each of the two other corners.
    constexpr int Middle[4][4] = {{-1, 4, 6, 7}, {4, -1, 5, 8}, {6, 5, -1, 9}, {7, 8, 9, -1}};
    for (int A = 0; A < 4; ++A)
        for (int B = A + 1; B < 4; ++B) {
            bool HasCollapsed = Nodes[A] == Nodes[B];
            for (int Other = 0; Other < 4; ++Other)
                if (Other != A && Other != B)
                    HasCollapsed = HasCollapsed && Nodes[Middle[A][Other]] == Nodes[Middle[B][Other]];
            if (HasCollapsed)
                return true;
        }
    return false;
}

bool TSoilElem::TestDegenerated() const
{
    if (Type().Family != efWedge)
        return false;
    // Has no initial values, so the copy must fill all 15 entries before they are sorted. Sorting
    // a copy brings equal nodes together and leaves the mesh's own order alone.
    std::array<std::int32_t, 15> Nodes;
    std::ranges::copy(FMesh->ElementNodes(FIndex), Nodes.begin());
    std::ranges::sort(Nodes);
    return std::ranges::adjacent_find(Nodes) != Nodes.end();
}

bool TSoilElem::TestCurved() const
{
    const TNodeCoords X(*FMesh, FIndex);
    const auto IsBent = [&](const TIndices3& Edge) {
        return Bend(X[Edge[0]], X[Edge[1]], X[Edge[2]]) > 1e-4;
    };
    switch (Type().SoilElemType) {
    case set2DTriangle6Nodes:
    case set2DTriangle15Nodes:
        return std::ranges::any_of(TriangleEdges, IsBent);
    case set3DPrism15Nodes:
        return std::ranges::any_of(WedgeBottomEdges, IsBent);
    case set3DTetra10Nodes:
        // The area between the edge and its middle node is compared with the square of the edge's
        // length. A middle node that is off centre but still on the line through the corners spans
        // no area, and the edge counts as straight.
        return std::ranges::any_of(TetraEdges, [&](const TIndices3& Edge) {
            const TSvkPoint &A = X[Edge[0]], &B = X[Edge[1]];
            return TSvkPoint::TriArea(A, B, X[Edge[2]]) > Tolerance(1e-5, (B - A).GetSquaredLength());
        });
    default:
        return false;
    }
}

double TSoilElem::MaxCurve() const
{
    if (Type().SoilElemType != set3DTetra10Nodes)
        return 0;
    const TNodeCoords X(*FMesh, FIndex);
    double Result = 0;
    for (const TIndices3& Edge : TetraEdges)
        Result = std::max(Result, Bend(X[Edge[0]], X[Edge[1]], X[Edge[2]]));
    // Rounding leaves tiny values for straight edges; they become exactly 0.
    return Result < RoundOff ? 0 : Result;
}

// Looks at the stress points only, not at the whole volume, and at the undeformed positions.
bool TSoilElem::IsInsideOut() const
{
    if (Type().SoilElemType != set3DTetra10Nodes)
        return false;
    const TNodeCoords X(*FMesh, FIndex);
    std::array<TSvkPoint, 10> Coords;
    for (int Local = 0; Local < 10; ++Local)
        Coords[Local] = X[Local];
    const auto& Derivatives = Type().ShapeFunctions->StressPointDerivatives;
    return std::any_of(Derivatives.begin(), Derivatives.begin() + NrStressPoints(), [&](const auto& AtPoint) {
        // Written as a negation so that a determinant that is NaN also counts as inside out. Zero
        // does not.
        return !(CalcJacobianDeterminant3D(AtPoint, Coords) >= 0);
    });
}

// --- Geometry

double TSoilElem::Det(bool IsUpdatedMesh) const
{
    // The deformed volume is measured anew on every call, so loops should keep the result.
    return IsUpdatedMesh ? MeasureDet(true) : FMesh->Det(FIndex);
}

// The plain average of all nodes, middle nodes included. On a degenerated wedge a node that is
// used twice also counts twice, which draws the result towards it.
TSvkPoint TSoilElem::CenterPoint() const
{
    const TNodeCoords X(*FMesh, FIndex);
    TSvkPoint Sum;
    for (int Local = 0; Local < X.Count(); ++Local)
        Sum += X[Local];
    return 1. / X.Count() * Sum;
}

// Tests against the straight-sided shape between the corners, even if the element is curved. The
// margins let a point on a common border belong to both neighbours.
bool TSoilElem::ContainsPoint(const TSvkPoint& P) const
{
    const TNodeCoords X(*FMesh, FIndex);
    switch (Type().Family) {
    case efTriangle:
        return TriangleWeights(X[0], X[1], X[2], P).IsInside(1e-5);
    case efTetrahedron:
        return TetrahedronWeights(X[0], X[1], X[2], X[3], P).IsInside(NrNodes() == 10 ? 1e-8 : 1e-5);
    case efWedge:
        break;
    }
    const TWedgeColumn Column = WedgeColumnAt(X, P);
    // The margin depends on the height of the column at P, not on that of the whole element.
    const double Margin = Tolerance(1e-5, std::abs(Column.Top - Column.Bottom));
    return Column.Weights.IsInside(1e-5) && P.Y >= Column.Bottom - Margin && P.Y <= Column.Top + Margin;
}

// Triangles and tetrahedra return nothing for a point outside. A wedge is not tested for that: it
// gives factors for outside points as well, and fails only when its bottom triangle has no area
// seen from above.
std::optional<TLocalPos> TSoilElem::PointFactors(const TSvkPoint& P) const
{
    const TNodeCoords X(*FMesh, FIndex);
    if (Type().Family == efWedge) {
        const TWedgeColumn Column = WedgeColumnAt(X, P);
        if (!(Column.Weights.Measure > 0))
            return std::nullopt;
        // On a collapsed vertical edge there is no height to divide.
        const double Height = Column.Top - Column.Bottom;
        // Runs from -1 at the bottom to 1 at the top: between the heights 2 and 6 a point at 5
        // gets 1 - 2 * 1 / 4 = 0.5.
        const double Zeta = Height == 0 ? 0 : 1 - 2 * (Column.Top - P.Y) / Height;
        return TLocalPos{Column.Weights.Weight[1], Column.Weights.Weight[2], Zeta};
    }
    if (!ContainsPoint(P))
        return std::nullopt;
    if (Type().Family == efTriangle) {
        const auto Weight = TriangleWeights(X[0], X[1], X[2], P).Weight;
        return TLocalPos{Weight[1], Weight[2], 0};
    }
    const auto Weight = TetrahedronWeights(X[0], X[1], X[2], X[3], P).Weight;
    // The local coordinates belong to corners 2, 3 and 1 in this order, unlike those of triangles
    // and wedges, which start with corner 1. The weight of corner 0 is the rest to 1.
    return TLocalPos{Weight[2], Weight[3], Weight[1]};
}

// Coords holds the caller's positions in the order of the element's own nodes, not by mesh index.
// The element is searched in pieces, tetrahedra or triangles with element nodes as their corners,
// so that displaced middle nodes can be taken into account.
std::optional<TLocalPos> TSoilElem::DeformedPointFactors(std::span<const TSvkPoint> Coords,
                                                         const TSvkPoint& P) const
{
    Q_ASSERT(std::ssize(Coords) >= NrNodes());
    const TShapeData& Shape = *Type().ShapeData;
    const auto InTriangle = [&](const TFaceNodes& Corners) {
        return TriangleWeights(Coords[Corners[0]], Coords[Corners[1]], Coords[Corners[2]], P);
    };
    const auto InTetrahedron = [&](const TIndices4& Corners) {
        return TetrahedronWeights(Coords[Corners[0]], Coords[Corners[1]], Coords[Corners[2]],
                                  Coords[Corners[3]], P);
    };
    switch (Type().SoilElemType) {
    case set3DTetra10Nodes:
        return Locate(SubTetrahedra10, Shape, InTetrahedron);
    case set3DTetra4Nodes:
        return Locate(SubTetrahedra4, Shape, InTetrahedron);
    case set3DPrism15Nodes:
        return Locate(SubTetrahedra15, Shape, InTetrahedron);
    default:
        return Locate(Shape.Faces, Shape, InTriangle);
    }
}

// Uses all nodes, whereas PointFactors works with the corners alone. In a curved element the
// position can therefore differ from the point whose factors were passed in.
TSvkPoint TSoilElem::PositionAt(const TLocalPos& Local, bool IsUpdatedMesh) const
{
    const TNodeCoords X(*FMesh, FIndex, IsUpdatedMesh);
    const TShapeArray Values = Type().ShapeFunctions->ShapeValues(Local);
    TSvkPoint Result;
    for (int Node = 0; Node < X.Count(); ++Node)
        Result += Values[Node] * X[Node];
    return Result;
}

// --- Quality

double TSoilElem::LengthQuality(bool IsUpdatedMesh) const
{
    if (Type().Family == efWedge)
        return 1;
    // The lengths below see only the corners and would miss an element turned inside out by its
    // middle nodes. The flag goes first because it spares straight elements the Jacobians.
    if (IsCurved() && IsInsideOut())
        return 0;
    const TNodeCoords X(*FMesh, FIndex, IsUpdatedMesh);
    const int CornerCount = Type().Is3D() ? 4 : 3;
    double Shortest = 1e100, Longest = -1e100;
    for (int A = 0; A < CornerCount; ++A)
        for (int B = A + 1; B < CornerCount; ++B) {
            const double Length = TSvkPoint::Distance(X[A], X[B]);
            Shortest = std::min(Shortest, Length);
            Longest = std::max(Longest, Length);
        }
    return Longest > 0 ? Shortest / Longest : 0;
}

double TSoilElem::AreaQuality(bool IsUpdatedMesh) const
{
    if (Type().Family != efTetrahedron)
        return 1;
    if (IsCurved() && IsInsideOut())
        return 0;
    const TNodeCoords X(*FMesh, FIndex, IsUpdatedMesh);
    double Smallest = 1e100, Largest = -1e100;
    for (const TIndices4& Face : TetraFaces) {
        const double Area = TSvkPoint::TriArea(X[Face[0]], X[Face[1]], X[Face[2]]);
        Smallest = std::min(Smallest, Area);
        Largest = std::max(Largest, Area);
    }
    // All faces without area, as when the corners lie on one line, give 0 instead of a division by
    // zero.
    return Largest > 0 ? Smallest / Largest : 0;
}

namespace {
// The worst value for a triangle itself, or over the faces of a tetrahedron.
template <typename F> double WorstFace(const TElementTraits& Type, const TNodeCoords& X, F Measure)
{
    double Result = 1e100;
    // The faces index the corners of a tetrahedron or triangle, so callers must deal with wedges
    // before.
    for (const TIndices4& Face : std::span(TetraFaces).first(Type.Is3D() ? 4 : 1))
        Result = std::min(Result, Measure(X[Face[0]], X[Face[1]], X[Face[2]]));
    return Result;
}
} // namespace

double TSoilElem::AngleQuality(bool IsUpdatedMesh) const
{
    if (Type().Family == efWedge)
        return 1;
    if (IsCurved() && IsInsideOut())
        return 0;
    // The smallest angle of a triangle is at most 60 degrees, which this scales to 1; 45 degrees
    // gives 0.75.
    return WorstFace(Type(), TNodeCoords(*FMesh, FIndex, IsUpdatedMesh), SmallestAngle) * 3 /
           std::numbers::pi;
}

double TSoilElem::QQuality(bool IsUpdatedMesh) const
{
    if (Type().Family == efWedge)
        return 1;
    if (IsCurved() && IsInsideOut())
        return 0;
    return WorstFace(Type(), TNodeCoords(*FMesh, FIndex, IsUpdatedMesh), TriangleQ);
}

double TSoilElem::VolumeQQuality(bool IsUpdatedMesh) const
{
    if (Type().Family == efTriangle)
        return 1;
    if (Type().Family == efTetrahedron) {
        if (IsCurved() && IsInsideOut())
            return 0;
        const TNodeCoords X(*FMesh, FIndex, IsUpdatedMesh);
        const double Outer = Circumradius(X[0], X[1], X[2], X[3]);
        double Surface = 0;
        for (const TIndices4& Face : TetraFaces)
            Surface += TSvkPoint::TriArea(X[Face[0]], X[Face[1]], X[Face[2]]);
        // Three times the volume divided by the surface is the radius of the inscribed sphere. In
        // a regular tetrahedron the outer radius is three times that, which gives 1. The corner of
        // a cube with unit edges has 0.211 and 0.866, so 0.73. A flat element has the outer radius
        // -1 and gets 0.
        return Outer > 0 ? 3 * (3 * Det(IsUpdatedMesh) / Surface) / Outer : 0;
    }

    // A wedge is measured where it was before any deformation.
    const TNodeCoords X(*FMesh, FIndex);
    // Each sphere passes through the bottom triangle and one top corner, and the largest counts. A
    // top corner that is the same node as a bottom one yields -1 and drops out; if all do, the
    // result is 0.
    double Outer = -1;
    for (int Top = 3; Top < 6; ++Top)
        Outer = std::max(Outer, Circumradius(X[0], X[1], X[2], X[Top]));
    const auto Side = [&](int From, int To) { return std::hypot(X[From].X - X[To].X, X[From].Z - X[To].Z); };
    const double A = Side(0, 1), B = Side(1, 2), C = Side(2, 0), Half = (A + B + C) / 2;
    // Radius of the circle inscribed in the bottom triangle seen from above: sides 3, 4 and 5 give
    // sqrt(3 * 2 * 1 / 6) = 1. Rounding can make the product negative in a very thin triangle,
    // hence the lower limit.
    const double Inner = std::sqrt(std::max(0., (Half - A) * (Half - B) * (Half - C) / Half));
    // Three height differences, divided by 3 for the mean and by 2 for the half.
    const double HalfHeight = (X[3].Y + X[4].Y + X[5].Y - X[0].Y - X[1].Y - X[2].Y) / 6;
    // With that triangle and a height of 2, a right prism has the outer radius 2.69 and gets 3 * 1
    // / (1 + 2.69) = 0.81.
    return Outer > 0 ? 3 * std::min(HalfHeight, Inner) / (HalfHeight + Outer) : 0;
}

// --- Horizontal planes

TWorkplanePos TSoilElem::TestOnWorkplane(double Level) const
{
    const TNodeCoords X(*FMesh, FIndex);
    if (Type().Family == efTriangle)
        return wppNotOnWorkplane;
    if (Type().Family == efWedge) {
        const auto AreOnLevel = [&](int First) {
            return IsOnLevel(X[First], Level) && IsOnLevel(X[First + 1], Level) &&
                   IsOnLevel(X[First + 2], Level);
        };
        // The bottom is tested first, so a wedge so thin that both triangles are on the level
        // counts as above.
        return AreOnLevel(0) ? wppAboveWorkplane : AreOnLevel(3) ? wppUnderWorkplane : wppNotOnWorkplane;
    }
    int On = -1, Off = -1;
    // Running backwards leaves the lowest local index in each variable, so corners take precedence
    // over middle nodes. One node on the level is enough for a tetrahedron.
    for (int Local = X.Count() - 1; Local >= 0; --Local)
        (IsOnLevel(X[Local], Level) ? On : Off) = Local;
    if (On < 0 || Off < 0)
        return wppNotOnWorkplane;
    // A single node off the level decides the side; the others are not compared.
    return X[Off].Y > X[On].Y ? wppAboveWorkplane : wppUnderWorkplane;
}

// A level of NaN stands for no particular plane and selects the points of all corners. Element
// types other than wedges and 10-node tetrahedra give an empty list.
std::vector<int> TSoilElem::WorkplaneStressPoints(double Level) const
{
    const TNodeCoords X(*FMesh, FIndex);
    if (Type().Family == efWedge) {
        if (std::isnan(Level))
            return {0, 1, 2, 3, 4, 5};
        // The first corner speaks for the whole triangle; the other two are not tested, unlike in
        // TestOnWorkplane.
        if (IsOnLevel(X[0], Level))
            return {0, 1, 2};
        return IsOnLevel(X[3], Level) ? std::vector{3, 4, 5} : std::vector<int>();
    }
    std::vector<int> Result;
    // Stress point and corner share their local index here, as in StressPointForNode, so the
    // corner is returned as it is.
    if (Type().SoilElemType == set3DTetra10Nodes)
        for (int Corner = 0; Corner < 4; ++Corner)
            if (std::isnan(Level) || IsOnLevel(X[Corner], Level))
                Result.push_back(Corner);
    return Result;
}
