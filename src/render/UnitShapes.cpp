/*
 * Supplies shared meshes that are placed and scaled elsewhere. UnitSphere builds a mesh through
 * MakeSphere at the first request for a precision and returns the stored one afterwards;
 * UnitSegment has one line for every precision.
 */
#include "render/UnitShapes.h"

#include <cmath>
#include <map>
#include <numbers>

namespace {
TUnitShape MakeSphere(int Slices, int Stacks)
{
    TUnitShape Result;
    const auto AddVertex = [&](int Stack, int Slice) {
        const double Phi = Stack * std::numbers::pi / Stacks;
        const double Theta = Slice * 2 * std::numbers::pi / Slices;
        for (double Value :
             {std::sin(Phi) * std::sin(Theta), std::sin(Phi) * std::cos(Theta), std::cos(Phi)}) {
            Result.Normals.push_back(float(Value));
            // The normals have length 1, so half of each is a corner at radius 1/2.
            Result.Vectors.push_back(float(Value / 2));
        }
    };
    for (int Stack = 1; Stack < Stacks; ++Stack)
        for (int Slice = 0; Slice < Slices; ++Slice)
            AddVertex(Stack, Slice);
    // The poles follow the rings, one corner each. With 6 slices and 3 stacks the rings take the
    // indices 0 to 11 and the poles 12 and 13.
    AddVertex(0, 0);
    AddVertex(Stacks, 0);

    const std::uint32_t FirstPole = Slices * (Stacks - 1);
    const std::uint32_t LastRing = Slices * (Stacks - 2);
    for (std::uint32_t Slice = 0; Slice < std::uint32_t(Slices); ++Slice) {
        // The last slice joins the first one again, so no corners are doubled at the seam.
        const std::uint32_t Next = (Slice + 1) % Slices;
        for (std::uint32_t Ring = 0; Ring < LastRing; Ring += Slices) {
            const std::uint32_t Below = Ring + Slices;
            // All triangles, including those at the poles, run counterclockwise seen from outside;
            // keep that order when changing indices.
            for (std::uint32_t Index :
                 {Ring + Slice, Ring + Next, Below + Next, Ring + Slice, Below + Next, Below + Slice})
                Result.Indices.push_back(Index);
        }
        for (std::uint32_t Index : {FirstPole, Next, Slice, FirstPole + 1, LastRing + Slice, LastRing + Next})
            Result.Indices.push_back(Index);
    }
    return Result;
}
} // namespace

const TUnitShape& UnitSphere(int Precision)
{
    static std::map<int, TUnitShape> Spheres;
    // References into a std::map survive later insertions, so shapes handed out earlier stay
    // valid. An entry without indices has not been built yet.
    TUnitShape& Sphere = Spheres[Precision];
    if (Sphere.Indices.empty())
        Sphere = MakeSphere(std::lround(1.5 * Precision), std::lround(0.75 * Precision));
    return Sphere;
}

const TUnitShape& UnitSegment(int)
{
    static const TUnitShape Segment{prLines, {0, 0, 0, 0, 0, 1}, {}, {0, 1}};
    return Segment;
}
