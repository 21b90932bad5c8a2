/*
 * Builds the meshes of round unit shapes by turning a profile around the Z axis. The Make
 * functions list the rings of a profile from below, each with its normal; Revolve places corners
 * on them and joins neighbouring rings with triangles. MadeOnce keeps the results for the public
 * functions, except for the segment, which is one fixed line.
 */
#include "render/batches/UnitShapes.h"

#include <cmath>
#include <numbers>

namespace {
// One circle of a surface around the Z axis, with the direction in which the surface looks there.
struct TRing
{
    double Radius, Z;
    double Across, Along; // the normal: away from the axis, and in its direction

    // One corner is enough here, as its normal is the same for all sides. The tip of a cone has
    // radius 0 too, but its normals lean outwards, so it gets a corner per side.
    bool IsPole() const { return Radius == 0 && Across == 0; }
    bool IsAt(const TRing& Other) const { return Radius == Other.Radius && Z == Other.Z; }
};

// The surface that passes through the rings from below. Two rings at one place make an edge there.
TUnitShape Revolve(const std::vector<TRing>& Rings, int Sides)
{
    TUnitShape Result;
    std::vector<std::uint32_t> FirstCorners;
    for (const TRing& Ring : Rings) {
        FirstCorners.push_back(std::uint32_t(Result.Vectors.size() / 3));
        for (int Side = 0; Side < (Ring.IsPole() ? 1 : Sides); ++Side) {
            const double Angle = Side * 2 * std::numbers::pi / Sides;
            const double X = std::cos(Angle), Y = std::sin(Angle);
            for (double Value : {Ring.Radius * X, Ring.Radius * Y, Ring.Z})
                Result.Vectors.push_back(float(Value));
            for (double Value : {Ring.Across * X, Ring.Across * Y, Ring.Along})
                Result.Normals.push_back(float(Value));
        }
    }
    const auto CornerAt = [&](std::size_t Ring, int Side) {
        return FirstCorners[Ring] + (Rings[Ring].IsPole() ? 0 : Side % Sides);
    };
    for (std::size_t Upper = 1; Upper < Rings.size(); ++Upper) {
        const std::size_t Lower = Upper - 1;
        if (Rings[Lower].IsAt(Rings[Upper]))
            continue;
        for (int Side = 0; Side < Sides; ++Side) {
            // On a ring of radius 0 this triangle would have two corners in one place, so it is
            // left out; the second test does the same for the upper ring. A cylinder of 8 sides
            // gets 8 + 16 + 8 triangles.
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
    // Precision 8 gives 6 stacks, so 5 rings between the poles, and 12 sides.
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
    return Revolve(
        {{0, 0, 0, -1}, {0.5, 0, 0, -1}, {0.5, 0, 1, 0}, {0.5, 1, 1, 0}, {0.5, 1, 0, 1}, {0, 1, 0, 1}},
        Precision);
}

TUnitShape MakeCone(int Precision)
{
    // The side rises by 1 while the radius shrinks by 1/2, so its normal is (1, 1/2) brought to
    // length 1.
    const double Across = 2 / std::sqrt(5), Along = 1 / std::sqrt(5);
    return Revolve({{0, 0, 0, -1}, {0.5, 0, 0, -1}, {0.5, 0, Across, Along}, {0, 1, Across, Along}},
                   Precision);
}

TUnitShape MakeDome(int Precision)
{
    // The normal turns from sideways at the rim, as on the tube, to straight up in the middle.
    return Revolve({{0.5, 0, 1, 0}, {0, 0.1, 0, 1}}, Precision);
}
} // namespace

const TUnitShape& UnitSphere(int Precision)
{
    // Each Make function has its own map in MadeOnce, and std::map does not move its entries, so
    // the reference stays valid.
    return MadeOnce<MakeSphere>(Precision);
}

const TUnitShape& UnitSegment(int)
{
    static const TUnitShape Segment{prLines, {0, 0, 0, 0, 0, 1}, {}, {0, 1}};
    return Segment;
}

const TUnitShape& UnitTube(int Precision)
{
    return MadeOnce<MakeTube>(Precision);
}

const TUnitShape& UnitCylinder(int Precision)
{
    return MadeOnce<MakeCylinder>(Precision);
}

const TUnitShape& UnitCone(int Precision)
{
    return MadeOnce<MakeCone>(Precision);
}

const TUnitShape& UnitDome(int Precision)
{
    return MadeOnce<MakeDome>(Precision);
}
