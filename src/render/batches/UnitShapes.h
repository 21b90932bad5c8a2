#pragma once

#include <cstdint>
#include <map>
#include <vector>

enum TPrimitive : std::uint8_t { prTriangles, prLines };
constexpr int CornersOf(TPrimitive Primitive)
{
    return Primitive == prTriangles ? 3 : 2;
}

// A shape of size 1 around the origin that is drawn at many places.
struct TUnitShape
{
    TPrimitive Primitive = prTriangles;
    std::vector<float> Vectors; // x, y, z per corner
    std::vector<float> Normals; // the same; empty for lines
    std::vector<std::uint32_t> Indices;
};

// Shapes are made once per precision and live as long as the program. Precision is the number of sides with
// which round things are drawn, 4 and up.
using TShapeOfPrecision = const TUnitShape& (*)(int Precision);

// A sphere of radius 1/2.
const TUnitShape& UnitSphere(int Precision);
// A line from the centre to (0, 0, 1).
const TUnitShape& UnitSegment(int Precision);

// Around that line:
const TUnitShape& UnitTube(int Precision);     // of radius 1/2, open at both ends
const TUnitShape& UnitCylinder(int Precision); // closed by flat discs
const TUnitShape& UnitCone(int Precision);     // from a disc of radius 1/2 around the centre to the tip
// A flat dome for a rounded end of a tube: a fifth of its radius high.
const TUnitShape& UnitDome(int Precision);

// Calls Make for each precision once.
template <TUnitShape (*Make)(int Precision)> const TUnitShape& MadeOnce(int Precision)
{
    static std::map<int, TUnitShape> Shapes;
    const auto [Found, IsNew] = Shapes.try_emplace(Precision);
    if (IsNew)
        Found->second = Make(Precision);
    return Found->second;
}
