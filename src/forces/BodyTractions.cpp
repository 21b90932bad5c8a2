/*
 * Integrates water pressure and effective traction over each boundary side, adds them to the
 * totals by kind, and joins connected sides in one plane into stretches. TSideGeometry supplies
 * positions, normals and measures, from which IntegrateSide forms the sums of one side. Sides are
 * integrated in parallel, each writing only to its own entry, while totals and stretches are
 * summed serially, in the order of the sides. The centroid and the kinds of the sides must be
 * known beforehand.
 */
#include "core/tasks/Tasks.h"
#include "forces/BodyParts.h"
#include "forces/Quadrature.h"
#include "model/mesh/SoilElem.h"

#include <numeric>

// The integrals over the boundary of a body.

namespace {

// Sides whose normals differ by less than a degree lie in one stretch.
constexpr double MinStretchCosine = 0.9999;

// An element side as a map from the unit line, triangle or square into the model.
class TSideGeometry
{
public:
    struct TPoint
    {
        TShapeArray Shape;
        TSvkPoint Position;
        TSvkPoint Normal; // outward
        double Measure;   // length or area per unit of S and T
    };

    // Sets up the map of S and T to local coordinates: an origin at the first node of the side,
    // and one vector for each direction. The mean of the element's nodes serves as an inner point,
    // to tell outward from inward.
    TSideGeometry(const TMesh& Mesh, std::span<const TSvkPoint> Coords, const TSoilElemSide& Side)
        : FType(Mesh.ElementType())
    {
        for (const int Node : Mesh.ElementNodes(Side.Element)) {
            FNodes.Add(Coords[Node]);
            FInside += (1.0 / FType.NrNodes) * Coords[Node];
        }
        // That of the type: a collapsed face of a wedge is still a square in local coordinates.
        const auto& Nodes = FType.SideShapeData[Side.Side - FType.FirstSide]->NodeIndices;
        const auto Location = [&](int Index) { return FType.ShapeData->Locations[Nodes[Index]]; };
        // In 3D a face with 8 nodes is a square; any other is taken as a triangle.
        const bool IsSquare = Nodes.Count() == 8;
        FOrigin = Location(0);
        // A 2D side runs from its first node to its last. On a face, nodes 0, 1 and 2, or 0, 1 and
        // 3 of a square, span the local axes.
        FAlongS = Location(FType.Is3D() ? 1 : Nodes.Count() - 1) + -1 * FOrigin;
        if (FType.Is3D())
            FAlongT = Location(IsSquare ? 3 : 2) + -1 * FOrigin;
        FRule = !FType.Is3D() ? LineRule() : IsSquare ? SquareRule() : TriangleRule();
        FMiddle = FType.Is3D() && !IsSquare ? 1. / 3 : 1. / 2;

        const TPoint Center = Middle();
        // Middle already uses FSign, which must still be 1 here. If its normal points towards the
        // inner point, all normals of this side are reversed.
        FSign = TSvkPoint::InProd(Center.Normal, Center.Position - FInside) < 0 ? -1 : 1;
    }

    std::span<const TGaussPoint> Rule() const { return FRule; }
    TPoint Middle() const { return At(FMiddle, FMiddle); }
    // Sums arms from the inner point instead of full coordinates, which keeps round-off small far
    // from the origin. The tangents are unaffected, because shape function derivatives add up to
    // zero.
    TPoint At(double S, double T) const
    {
        const TLocalPos Local = FOrigin + S * FAlongS + T * FAlongT;
        const TShapeDerivativeArray Derivatives = FType.ShapeFunctions->ShapeDerivatives(Local);
        TPoint Point{FType.ShapeFunctions->ShapeValues(Local), FInside, {}, 0};
        // In 2D the second tangent is the unit Z vector, so the cross product has the length of
        // the first tangent and lies in the plane: (2, 0, 0) gives (0, -2, 0), a measure of 2.
        TSvkPoint TangentS, TangentT = FType.Is3D() ? TSvkPoint() : TSvkPoint::UnitZ();
        for (int Node = 0; Node < FNodes.Count(); ++Node) {
            const auto Slope = [&D = Derivatives[Node]](const TLocalPos& Along) {
                return D[0] * Along.Xi + D[1] * Along.Eta + D[2] * Along.Zeta;
            };
            const TSvkPoint Arm = FNodes[Node] - FInside;
            Point.Position += Point.Shape[Node] * Arm;
            TangentS += Slope(FAlongS) * Arm;
            TangentT += Slope(FAlongT) * Arm;
        }
        const TSvkPoint Product = TSvkPoint::CrossProd(TangentS, TangentT);
        Point.Measure = Product.GetLength();
        // A degenerate point gets a zero normal, not NaN.
        Point.Normal = (Point.Measure > 0 ? FSign / Point.Measure : 0) * Product;
        return Point;
    }

private:
    const TElementTraits& FType;
    TShortList<TSvkPoint, std::tuple_size_v<TShapeArray>> FNodes;
    TSvkPoint FInside;
    TLocalPos FOrigin, FAlongS, FAlongT;
    std::span<const TGaussPoint> FRule;
    double FMiddle = 0, FSign = 1;
};

// The resultants include the radius in axisymmetry and have their moments about the centroid.
// Measure is the plain length or area, which serves as the weight when sides are joined.
struct TSideSums
{
    TResultant Water, Normal, Shear;
    double Measure = 0;
    TSvkPoint Center, Direction;
    TSvkPoint UndeformedNormal;
};

TSideSums IntegrateSide(const TBody& Body, bool IsSmoothed, const TSvkPoint& Centroid, TBodySide& Side)
{
    const TShapeData& Shape = *Body.Mesh.Element(Side.Side.Element).SideShapeData(Side.Side.Side);
    // The stresses jump at a structure or load, and the jump is its force.
    const int Other = Body.Mesh.AdjacentElement(Side.Side.Element, Side.Side.Side);
    // The last case is a side with the body on both sides of it. Smoothing would average the
    // stresses across the jump and so lose the force, so these sides use unsmoothed stresses.
    const bool MayJump = Side.Kind == TForceKind::Structure || Side.Kind == TForceKind::Load ||
                         (Other >= 0 && Body.HasElement[Other]);
    const TElementStresses Stresses(Body.Results, Side.Side.Element, IsSmoothed && !MayJump, &Shape);
    const TSideGeometry Geometry(Body.Mesh, Body.Coords, Side.Side);
    const auto TractionAt = [&](const TSideGeometry::TPoint& Point) {
        const TSoilStress Stress = Stresses.At(Point.Shape);
        return TTraction{Point.Position, Point.Normal, Stress.EffectiveTraction(Point.Normal),
                         Stress.PActive};
    };

    const TSideGeometry::TPoint Middle = Geometry.Middle();
    TSideSums Sums;
    Sums.Center = Middle.Position;
    Sums.Direction = Middle.Normal;
    // Stretches are found by the undeformed normals, so that a straight boundary which has bent in
    // an updated mesh isn't split up.
    Sums.UndeformedNormal = Body.Model.CalcInfo.UpdatedMesh
                                ? TSideGeometry(Body.Mesh, Body.Mesh.Coords(), Side.Side).Middle().Normal
                                : Middle.Normal;
    for (const auto& [S, T, Weight] : Geometry.Rule()) {
        const TSideGeometry::TPoint Point = Geometry.At(S, T);
        const auto [Position, Normal, Effective, PActive] = TractionAt(Point);
        const double Area = Weight * Point.Measure * Body.Thickness(Position);
        // The part along the normal; the rest is shear. For a traction (3, 4, 0) on the normal (0,
        // 1, 0) these are (0, 4, 0) and (3, 0, 0).
        const TSvkPoint Across = TSvkPoint::InProd(Effective, Normal) * Normal;
        Sums.Water.Add(Position - Centroid, Area * PActive * Normal);
        Sums.Normal.Add(Position - Centroid, Area * Across);
        Sums.Shear.Add(Position - Centroid, Area * (Effective - Across));
        Sums.Measure += Weight * Point.Measure;
    }

    if (Body.Mesh.ElementType().Is3D())
        Side.Tractions.Add(TractionAt(Middle));
    else
        for (int Node = 0, Last = Shape.NodeIndices.Count() - 1; Node <= Last; ++Node)
            Side.Tractions.Add(TractionAt(Geometry.At(double(Node) / Last, 0)));
    return Sums;
}

// For each side, the first side of its stretch.
std::vector<int> FindStretches(const TBody& Body, std::span<const TBodySide> Sides,
                               std::span<const TSideSums> Sums)
{
    // Pairs of node and side index. Sorting brings the sides that share a node together.
    std::vector<std::pair<int, int>> SidesOfNodes;
    for (int Index = 0; Index < std::ssize(Sides); ++Index) {
        const auto [Element, Side] = Sides[Index].Side;
        for (const int Local : Body.Mesh.Element(Element).SideShapeData(Side)->NodeIndices)
            if (Local <
                (Body.Mesh.ElementType().Is3D() ? Body.Mesh.ElementType().ShapeData->NodeIndices.Count() : 3))
                SidesOfNodes.emplace_back(Body.Mesh.ElementNodes(Element)[Local], Index);
    }
    std::ranges::sort(SidesOfNodes);

    // A union-find structure: each entry leads towards the first side of its set, and RootOf
    // shortens the path on the way. A root refers to itself.
    std::vector<int> Roots(Sides.size());
    std::iota(Roots.begin(), Roots.end(), 0);
    const auto RootOf = [&](int Index) {
        while (Roots[Index] != Index)
            Index = Roots[Index] = Roots[Roots[Index]];
        return Index;
    };
    for (auto A = SidesOfNodes.begin(); A != SidesOfNodes.end(); ++A)
        for (auto B = A + 1; B != SidesOfNodes.end() && B->first == A->first; ++B) {
            // The braces make minmax return values; with two separate arguments it would return
            // references to temporaries. The higher root is always attached to the lower one, so a
            // root is the lowest index of its set. The two faces of a plate have opposite normals
            // and stay apart.
            const auto [Low, High] = std::minmax({RootOf(A->second), RootOf(B->second)});
            // By the normals of the first sides, so that a stretch does not creep around a fine curve.
            if (Sides[Low].Kind == Sides[High].Kind &&
                TSvkPoint::InProd(Sums[Low].UndeformedNormal, Sums[High].UndeformedNormal) > MinStretchCosine)
                Roots[High] = Low;
        }
    for (int Index = 0; Index < std::ssize(Roots); ++Index)
        Roots[Index] = RootOf(Index);
    return Roots;
}

std::vector<TBodyStretch> SumStretches(const TBody& Body, std::span<const TBodySide> Sides,
                                       std::span<const TSideSums> Sums)
{
    std::vector<int> StretchOf = FindStretches(Body, Sides, Sums);
    std::vector<TBodyStretch> Stretches;
    std::vector<double> Measures;
    for (int Index = 0; Index < std::ssize(Sides); ++Index) {
        const bool IsFirst = StretchOf[Index] == Index;
        // Replaces the first side by the number of the stretch, in the same array. This works
        // because a first side never comes after its members, so its entry is already converted:
        // 0, 0, 2, 0 becomes 0, 0, 1, 0.
        StretchOf[Index] = IsFirst ? int(Stretches.size()) : StretchOf[StretchOf[Index]];
        if (IsFirst) {
            Stretches.emplace_back().Kind = Sides[Index].Kind;
            Measures.push_back(0);
        }
        const TSideSums& Side = Sums[Index];
        TBodyStretch& Stretch = Stretches[StretchOf[Index]];
        (Stretch.Effective += Side.Normal) += Side.Shear;
        Stretch.Water += Side.Water;
        Stretch.Center += Side.Measure * Side.Center;
        Stretch.Normal += Side.Measure * Side.Direction;
        Measures[StretchOf[Index]] += Side.Measure;
    }
    for (std::size_t Index = 0; Index < Stretches.size(); ++Index) {
        // Turns the sums weighted by measure into a mean center and a unit normal.
        Stretches[Index].Center *= 1 / Measures[Index];
        Stretches[Index].Normal *= 1 / Stretches[Index].Normal.GetLength();
    }
    // Needs a loop of its own, because the centers must be final. Two sides of length 2 in line
    // have their centers at a distance of 1 from the common one, which gives a radius of 1 + 2 / 2
    // = 2. A face counts with the square root of its area.
    for (int Index = 0; Index < std::ssize(Sides); ++Index) {
        TBodyStretch& Stretch = Stretches[StretchOf[Index]];
        const double Size =
            Body.Mesh.ElementType().Is3D() ? std::sqrt(Sums[Index].Measure) : Sums[Index].Measure;
        Stretch.Radius =
            std::max(Stretch.Radius, TSvkPoint::Distance(Sums[Index].Center, Stretch.Center) + Size / 2);
    }
    return Stretches;
}

} // namespace

void IntegrateBoundary(const TBody& Body, bool IsSmoothed, TBodyForces& Forces)
{
    if (IsSmoothed)
        Body.Results.NodeSmoothing(); // it is built in parallel only outside a parallel loop
    std::vector<TSideSums> Sums(Forces.Sides.size());
    ParallelFor(std::ssize(Sums), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Index = First; Index < End; ++Index)
            Sums[Index] = IntegrateSide(Body, IsSmoothed, Forces.Centroid, Forces.Sides[Index]);
    });

    for (std::size_t Index = 0; Index < Sums.size(); ++Index) {
        const TForceKind Kind = Forces.Sides[Index].Kind;
        Forces[TForceKind::Water] += Sums[Index].Water;
        Forces[Kind] += Sums[Index].Normal;
        // Only plain soil has separate totals for normal and shear; other kinds take both parts.
        Forces[Kind == TForceKind::SoilNormal ? TForceKind::SoilShear : Kind] += Sums[Index].Shear;
    }
    Forces.Stretches = SumStretches(Body, Forces.Sides, Sums);
}
