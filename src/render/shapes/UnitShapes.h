#pragma once

#include "core/math/SvkPoint.h"

#include <cstdint>
#include <map>
#include <vector>

enum TPrimitive : std::uint8_t { prTriangles, prLines };
constexpr int CornersOf(TPrimitive Primitive)
{
    return Primitive == prTriangles ? 3 : 2;
}

// A small mesh around the origin that is drawn by instancing. Shapes are built on first use, on the main
// thread, and live as long as the program.
struct TUnitShape
{
    TPrimitive Primitive = prTriangles;
    std::vector<float> Vectors; // x, y, z per vertex
    std::vector<float> Normals; // the same; empty for lines
    std::vector<std::uint32_t> Indices;

    // Returns the index of the new vertex.
    std::uint32_t AddVertex(const TSvkPoint& Position);
    std::uint32_t AddVertex(const TSvkPoint& Position, const TSvkPoint& Normal);
};

// Refers to one unit shape, or to a round one that follows the precision of the frame. The precision is the
// number of sides of round shapes, 4 and up.
class TShapeRef
{
public:
    using TOfPrecision = const TUnitShape& (*)(int Precision);

    TShapeRef() = default;
    constexpr TShapeRef(TOfPrecision OfPrecision) : FOfPrecision(OfPrecision) {}
    TShapeRef(const TUnitShape& Shape) : FShape(&Shape) {}
    TShapeRef(TUnitShape&&) = delete;

    explicit operator bool() const { return FShape || FOfPrecision; }
    const TUnitShape& operator()(int Precision) const { return FShape ? *FShape : FOfPrecision(Precision); }

private:
    TOfPrecision FOfPrecision = nullptr;
    const TUnitShape* FShape = nullptr;
};

// A sphere of radius 1/2.
const TUnitShape& UnitSphere(int Precision);
// A filled circle of radius 1/2 that faces +Z.
const TUnitShape& UnitDisc(int Precision);
// A circle of radius 1 in the X-Y plane, as lines.
const TUnitShape& UnitCircle(int Segments);
// A line from the origin to (0, 0, 1).
const TUnitShape& UnitSegment();

// Around that line:
const TUnitShape& UnitTube(int Precision);     // of radius 1/2, open at both ends
const TUnitShape& UnitCylinder(int Precision); // closed by flat discs
const TUnitShape& UnitCone(int Precision);     // from a disc of radius 1/2 around the origin to the tip
const TUnitShape& UnitArrow(int Precision);    // shaft and head in the proportions below
// A flat dome for a rounded end of a tube: a fifth of its radius high.
const TUnitShape& UnitDome(int Precision);

// Proportions of a 3D arrow, as fractions of its length.
constexpr double ArrowShaftRadius = 0.0175;
constexpr double ArrowHeadRadius = 4 * ArrowShaftRadius;
constexpr double ArrowHeadStart = 0.75;

// Calls Make once for each precision.
template <TUnitShape (*Make)(int Precision)> const TUnitShape& CachedShape(int Precision)
{
    static std::map<int, TUnitShape> Shapes;
    const auto [Found, IsNew] = Shapes.try_emplace(Precision);
    if (IsNew)
        Found->second = Make(Precision);
    return Found->second;
}
