#include "crosssections/geometry/StraightElement.h"

#include "model/elements/Simplices.h"

TStraightElement::TStraightElement(const TSoilElem& Element) : FElement(Element)
{
    for (const int Corner : Shape().NodeIndices)
        FCorners.Add(Element.Node(Corner).UpdatedCoord());
}

const TShapeData& TStraightElement::ShapeOf(const TElementTraits& Type)
{
    return Type.Family == efTriangle      ? ShapeData2DDeformed3Nodes
           : Type.Family == efTetrahedron ? ShapeDataTetra
                                          : ShapeDataPrism;
}

bool TStraightElement::HasVolume(double Tolerance) const
{
    double SquaredSize = 0;
    for (const TSvkPoint& Corner : FCorners) {
        if (!Corner.IsFinite())
            return false;
        SquaredSize = std::max(SquaredSize, (Corner - FCorners[0]).GetSquaredLength());
    }
    const TElementFamily Family = FElement.Type().Family;
    if (Family == efWedge && !FElement.PointFactors(FCorners[0])) // no area seen from above
        return false;
    return std::abs(FElement.Det()) >
           Tolerance * (Family == efTriangle ? std::sqrt(SquaredSize) : SquaredSize);
}

TLocalPos TStraightElement::LocalPosition(const TSvkPoint& P) const
{
    TLocalPos Local = StraightPosition(P);
    if (!FElement.IsCurved() && !FElement.Mesh().HasUpdatedCoords()) // which has bent all sides
        return Local;
    constexpr int MaxIterations = 20;
    constexpr double Near = 1e-9; // of an edge
    TSvkPoint Target = P;
    for (int Iteration = 0; Iteration < MaxIterations; ++Iteration) {
        const TSvkPoint Miss = P - FElement.PositionAt(Local, true);
        if (Miss.GetLength() <= Near * TSvkPoint::Distance(FCorners[0], FCorners[1]))
            break;
        Target += Miss;
        Local = StraightPosition(Target);
    }
    return Local;
}

// TSoilElem::PointFactors refuses points that miss a small simplex by the cut's tolerance.
TLocalPos TStraightElement::StraightPosition(const TSvkPoint& P) const
{
    const TCorners& C = FCorners;
    switch (FElement.Type().Family) {
    case efTriangle: {
        const auto Weight = TriangleWeights(C[0], C[1], C[2], P).Weight;
        return {Weight[1], Weight[2], 0};
    }
    case efTetrahedron: {
        const auto Weight = TetrahedronWeights(C[0], C[1], C[2], C[3], P).Weight;
        return {Weight[2], Weight[3], Weight[1]};
    }
    case efWedge:
        break;
    }
    TCorners Before; // PointFactors looks there
    for (const int Corner : Shape().NodeIndices)
        Before.Add(FElement.Node(Corner).Coord());
    TLocalPos Local = FElement.PointFactors(P - (CenterOf(C) - CenterOf(Before))).value_or(TLocalPos());
    // At a collapsed edge the height is round-off.
    Local.Zeta = std::clamp(Local.Zeta, -1.0, 1.0);
    return Local;
}
