/*
 * Generates the round unit shapes, plus a circle and a segment made of lines. Most solids are
 * given as a profile of rings from bottom to top, which Revolve turns around Z into vertices,
 * normals and triangles. The public functions hand their generator to CachedShape, so a mesh is
 * made once per precision and then shared.
 */
#include "render/shapes/UnitShapes.h"

#include <cmath>
#include <numbers>

namespace {
// One circle of a surface around the Z axis, with the normal of the surface there.
struct TRing
{
    double Radius, Z;
    double Across, Along; // the normal: away from the axis, and in its direction

    // One vertex will do where the normal is along the axis. The tip of a cone also has radius 0,
    // but its normals differ per side, so it is not a pole.
    bool IsPole() const { return Radius == 0 && Across == 0; }
    bool IsAt(const TRing& Other) const { return Radius == Other.Radius && Z == Other.Z; }
};

// The surface that passes through the rings from below. Two rings at one place make an edge there.
TUnitShape Revolve(const std::vector<TRing>& Rings, int Sides)
{
    TUnitShape Result;
    // Rings have one vertex or Sides vertices, so where a ring starts has to be recorded.
    std::vector<std::uint32_t> FirstCorners;
    for (const TRing& Ring : Rings) {
        FirstCorners.push_back(std::uint32_t(Result.Vectors.size() / 3));
        for (int Side = 0; Side < (Ring.IsPole() ? 1 : Sides); ++Side) {
            const double Angle = Side * 2 * std::numbers::pi / Sides;
            const double X = std::cos(Angle), Y = std::sin(Angle);
            Result.AddVertex({Ring.Radius * X, Ring.Radius * Y, Ring.Z},
                             {Ring.Across * X, Ring.Across * Y, Ring.Along});
        }
    }
    const auto CornerAt = [&](std::size_t Ring, int Side) {
        // Corner number Sides is corner 0 again, which closes the ring.
        return FirstCorners[Ring] + (Rings[Ring].IsPole() ? 0 : Side % Sides);
    };
    for (std::size_t Upper = 1; Upper < Rings.size(); ++Upper) {
        const std::size_t Lower = Upper - 1;
        // Such rings differ only in their normals; a band between them would have no height. The
        // comparison is exact, so both must be given the same values.
        if (Rings[Lower].IsAt(Rings[Upper]))
            continue;
        for (int Side = 0; Side < Sides; ++Side) {
            // A band side is a quad of two triangles. At radius 0 one of them would collapse into
            // a line, so it is left out.
            if (Rings[Lower].Radius > 0)
                for (std::uint32_t Corner :
                     {CornerAt(Lower, Side), CornerAt(Lower, Side + 1), CornerAt(Upper, Side + 1)})
                    Result.Indices.push_back(Corner);
            if (Rings[Upper].Radius > 0)
                for (std::uint32_t Corner :
                     {CornerAt(Lower, Side), CornerAt(Upper, Side + 1), CornerAt(Upper, Side)})
                    Result.Indices.push_back(Corner);
        }
    }
    return Result;
}

TUnitShape MakeSphere(int Precision)
{
    // Precision 8 gives 6 stacks and 12 sides: five full rings and two poles, or 62 vertices.
    const int Stacks = int(std::lround(0.75 * Precision));
    std::vector<TRing> Rings{{0, -0.5, 0, -1}};
    for (int Stack = 1; Stack < Stacks; ++Stack) {
        const double Angle = Stack * std::numbers::pi / Stacks;
        const double Across = std::sin(Angle), Along = -std::cos(Angle);
        Rings.push_back({Across / 2, Along / 2, Across, Along});
    }
    Rings.push_back({0, 0.5, 0, 1});
    return Revolve(Rings, int(std::lround(1.5 * Precision)));
}

TUnitShape MakeTube(int Precision)
{
    return Revolve({{0.5, 0, 1, 0}, {0.5, 1, 1, 0}}, Precision);
}

TUnitShape MakeCylinder(int Precision)
{
    // Both rims appear twice, once with the normal of the disc and once with that of the side, so
    // the edges stay sharp.
    return Revolve(
        {{0, 0, 0, -1}, {0.5, 0, 0, -1}, {0.5, 0, 1, 0}, {0.5, 1, 1, 0}, {0.5, 1, 0, 1}, {0, 1, 0, 1}},
        Precision);
}

TUnitShape MakeCone(int Precision)
{
    // The side falls 1 while it widens by 0.5, so its normal is (1, 0.5) scaled to length 1.
    const double Across = 2 / std::sqrt(5), Along = 1 / std::sqrt(5);
    return Revolve({{0, 0, 0, -1}, {0.5, 0, 0, -1}, {0.5, 0, Across, Along}, {0, 1, Across, Along}},
                   Precision);
}

TUnitShape MakeDome(int Precision)
{
    // The rim has the outward normal of a tube and the top has +Z. Shading between them makes a
    // single slanted band look rounded.
    return Revolve({{0.5, 0, 1, 0}, {0, 0.1, 0, 1}}, Precision);
}

TUnitShape MakeArrow(int Precision)
{
    constexpr double Shaft = ArrowShaftRadius, Head = ArrowHeadRadius, Neck = ArrowHeadStart;
    // The normal of the head is perpendicular to its slope: 0.07 wide and 0.25 high gives Across
    // 0.96 and Along 0.27.
    const double Slant = std::hypot(Head, 1 - Neck), Across = (1 - Neck) / Slant, Along = Head / Slant;
    return Revolve({{0, 0, 0, -1},
                    {Shaft, 0, 0, -1},
                    {Shaft, 0, 1, 0},
                    {Shaft, Neck, 1, 0},
                    {Shaft, Neck, 0, -1},
                    {Head, Neck, 0, -1},
                    {Head, Neck, Across, Along},
                    {0, 1, Across, Along}},
                   Precision);
}

TUnitShape MakeDisc(int Precision)
{
    // The outer ring comes first, so that the triangles face +Z. Twice the sides make for a
    // smoother outline.
    return Revolve({{0.5, 0, 0, 1}, {0, 0, 0, 1}}, 2 * Precision);
}

TUnitShape MakeCircle(int Segments)
{
    TUnitShape Result;
    Result.Primitive = prLines;
    for (int Segment = 0; Segment < Segments; ++Segment) {
        const double Angle = Segment * 2 * std::numbers::pi / Segments;
        const std::uint32_t Index = Result.AddVertex({std::sin(Angle), std::cos(Angle), 0});
        // The modulo links the last point to the first. Vertex and segment numbers agree because
        // the shape starts empty.
        Result.Indices.insert(Result.Indices.end(), {Index, (Index + 1) % Segments});
    }
    return Result;
}
} // namespace

std::uint32_t TUnitShape::AddVertex(const TSvkPoint& Position)
{
    Vectors.insert(Vectors.end(), {float(Position.X), float(Position.Y), float(Position.Z)});
    return std::uint32_t(Vectors.size() / 3 - 1);
}

std::uint32_t TUnitShape::AddVertex(const TSvkPoint& Position, const TSvkPoint& Normal)
{
    // Normals and positions share one index, so a shape must not mix the two overloads.
    Normals.insert(Normals.end(), {float(Normal.X), float(Normal.Y), float(Normal.Z)});
    return AddVertex(Position);
}

// The generator is a template argument of CachedShape, so each kind of shape has its own cache and
// equal precisions do not clash.
const TUnitShape& UnitDisc(int Precision)
{
    return CachedShape<MakeDisc>(Precision);
}

const TUnitShape& UnitCircle(int Segments)
{
    return CachedShape<MakeCircle>(Segments);
}

const TUnitShape& UnitArrow(int Precision)
{
    return CachedShape<MakeArrow>(Precision);
}

const TUnitShape& UnitSphere(int Precision)
{
    return CachedShape<MakeSphere>(Precision);
}

const TUnitShape& UnitSegment()
{
    // In the order of the members: primitive, two points, no normals, and the one pair of indices.
    static const TUnitShape Segment{prLines, {0, 0, 0, 0, 0, 1}, {}, {0, 1}};
    return Segment;
}

const TUnitShape& UnitTube(int Precision)
{
    return CachedShape<MakeTube>(Precision);
}

const TUnitShape& UnitCylinder(int Precision)
{
    return CachedShape<MakeCylinder>(Precision);
}

const TUnitShape& UnitCone(int Precision)
{
    return CachedShape<MakeCone>(Precision);
}

const TUnitShape& UnitDome(int Precision)
{
    return CachedShape<MakeDome>(Precision);
}
