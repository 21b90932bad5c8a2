/*
 * Builds the flat-faced solids, flat symbols and line drawings from short lists of corners.
 * Polygons go through Faces, which makes triangles with one normal per face, and open or closed
 * lines go through Polylines, which makes pairs of indices. Small helpers close, reverse and
 * combine polygons first, and the corner order they keep decides which way a face looks. The
 * finished shapes are function statics, built on the first call and returned by reference from
 * then on.
 */
#include "render/shapes/SymbolShapes.h"

#include <cmath>
#include <numbers>

namespace {
using TPolygon = std::vector<TSvkPoint>;

// Convex faces whose corners run counter-clockwise seen from outside.
TUnitShape Faces(double Scale, const std::vector<TPolygon>& Polygons)
{
    TUnitShape Shape;
    for (const TPolygon& Corners : Polygons) {
        // The first three corners set the normal for the whole polygon, so the corners must lie in
        // one plane and the first three not on one line.
        const TSvkPoint Normal = TSvkPoint::UitProd(Corners[1] - Corners[0], Corners[2] - Corners[0]);
        // Faces share no vertices, even where they meet, which keeps a separate normal on each
        // side of an edge.
        const auto First = std::uint32_t(Shape.Vectors.size() / 3);
        // A fan around the first corner: a square gives triangles 0, 1, 2 and 0, 2, 3. The first
        // two corners only add vertices.
        for (const TSvkPoint& Corner : Corners)
            if (const std::uint32_t Index = Shape.AddVertex(Scale * Corner, Normal); Index >= First + 2)
                Shape.Indices.insert(Shape.Indices.end(), {First, Index - 1, Index});
    }
    return Shape;
}

TUnitShape Polylines(double Scale, const std::vector<TPolygon>& Lines)
{
    TUnitShape Shape;
    Shape.Primitive = prLines;
    for (const TPolygon& Points : Lines) {
        const auto First = std::uint32_t(Shape.Vectors.size() / 3);
        // Each point after the first is joined to the one before it, so n points give n - 1
        // segments and separate lines stay unconnected.
        for (const TSvkPoint& Point : Points)
            if (const std::uint32_t Index = Shape.AddVertex(Scale * Point); Index > First)
                Shape.Indices.insert(Shape.Indices.end(), {Index - 1, Index});
    }
    return Shape;
}

// Polylines does not return to the start by itself, so the first point is repeated at the end. The
// polygon must not be empty.
TPolygon Closed(TPolygon Polygon)
{
    Polygon.push_back(Polygon.front());
    return Polygon;
}

// The same polygon facing the other way.
TPolygon Reversed(const TPolygon& Polygon)
{
    return {Polygon.rbegin(), Polygon.rend()};
}

// A horizontal square, counter-clockwise seen from +Y.
TPolygon SquareAt(double Y)
{
    return {{-1, Y, -1}, {-1, Y, 1}, {1, Y, 1}, {1, Y, -1}};
}

// Adds the sides of a pyramid whose base runs counter-clockwise seen from the apex.
std::vector<TPolygon> WithPyramid(std::vector<TPolygon> Polygons, const TPolygon& Base, const TSvkPoint& Apex)
{
    // The modulo joins the last corner to the first. With the base in the required order, base
    // corner, next corner, apex runs counter-clockwise from outside.
    for (std::size_t Index = 0; Index < Base.size(); ++Index)
        Polygons.push_back({Base[Index], Base[(Index + 1) % Base.size()], Apex});
    return Polygons;
}

// The sides need the base as seen from the apex, but the base itself faces away from it and is
// therefore reversed.
TUnitShape Pyramid(const TPolygon& Base, const TSvkPoint& Apex)
{
    return Faces(0.5, WithPyramid({Reversed(Base)}, Base, Apex));
}

// The base lies inside the solid and gets no face. The lower half sees it from below, so its order
// is reversed there.
TUnitShape DoublePyramid(const TPolygon& Base)
{
    return Faces(0.5, WithPyramid(WithPyramid({}, Base, {0, 1, 0}), Reversed(Base), {0, -1, 0}));
}

// Turns +Y to +Z.
TUnitShape WithZUp(TUnitShape Shape)
{
    for (std::vector<float>* Vectors : {&Shape.Vectors, &Shape.Normals})
        for (std::size_t X = 0; X < Vectors->size(); X += 3)
            (*Vectors)[X + 1] = -std::exchange((*Vectors)[X + 2], (*Vectors)[X + 1]);
    return Shape;
}

// The forms of one symbol: filled and outlined for 2D, and a solid for either upward axis. The
// polygon must run counter-clockwise seen from +Z, so that Flat faces the viewer.
struct TPlasticPointShapes
{
    TPlasticPointShapes(const TPolygon& Polygon, const TUnitShape& Solid)
        : Flat(Faces(0.5, {Polygon})), Outline(Polylines(0.5, {Closed(Polygon)})), SolidYUp(Solid),
          SolidZUp(WithZUp(Solid))
    {
    }
    TUnitShape Flat, Outline, SolidYUp, SolidZUp;
};

const TPlasticPointShapes& ShapesOf(TSymbol Symbol)
{
    // The first call builds all four sets, whichever symbol it asks for. Without assertions, a
    // symbol that is no plastic point would get Rect.
    Q_ASSERT(IsPlasticPoint(Symbol));
    static const TPlasticPointShapes Rect({{1, -1, 0}, {1, 1, 0}, {-1, 1, 0}, {-1, -1, 0}}, UnitCube());
    // The tip points down, so the base on top is reversed to run counter-clockwise as seen from
    // that tip.
    static const TPlasticPointShapes Cap({{0, -1, 0}, {1, 1, 0}, {-1, 1, 0}},
                                         Pyramid(Reversed(SquareAt(1)), {0, -1, 0}));
    static const TPlasticPointShapes Hardening({{0, 1, 0}, {-1, -1, 0}, {1, -1, 0}},
                                               Pyramid(SquareAt(-1), {0, 1, 0}));
    static const TPlasticPointShapes Both({{0, 1, 0}, {-1, 0, 0}, {0, -1, 0}, {1, 0, 0}},
                                          DoublePyramid(SquareAt(0)));
    return Symbol == symCap            ? Cap
           : Symbol == symHardening    ? Hardening
           : Symbol == symCapHardening ? Both
                                       : Rect;
}
} // namespace

const TUnitShape& UnitCube()
{
    static const TUnitShape Shape = [] {
        const TPolygon Top = SquareAt(1), Bottom = SquareAt(-1);
        std::vector<TPolygon> Polygons{Top, Reversed(Bottom)};
        // SquareAt gives both squares the same order, so equal indices lie above each other. The
        // six faces have 24 vertices and 12 triangles.
        for (int Side = 0; Side < 4; ++Side)
            Polygons.push_back({Bottom[Side], Bottom[(Side + 1) % 4], Top[(Side + 1) % 4], Top[Side]});
        return Faces(0.5, Polygons);
    }();
    return Shape;
}

const TUnitShape& UnitWireCube()
{
    static const TUnitShape Shape = [] {
        const TPolygon Top = SquareAt(1), Bottom = SquareAt(-1);
        std::vector<TPolygon> Lines{Closed(Top), Closed(Bottom)};
        // The uprights complete the 12 edges: four from each closed square and four here.
        for (int Side = 0; Side < 4; ++Side)
            Lines.push_back({Bottom[Side], Top[Side]});
        return Polylines(0.5, Lines);
    }();
    return Shape;
}

const TUnitShape& UnitOctahedron()
{
    // The base has its corners on the X and Z axes, unlike the double pyramid of ShapesOf, whose
    // base has its sides along them.
    static const TUnitShape Shape = DoublePyramid({{0, 0, -1}, {-1, 0, 0}, {0, 0, 1}, {1, 0, 0}});
    return Shape;
}

const TUnitShape& UnitSquare()
{
    return ShapesOf(symPlasticPointRect).Flat;
}

const TUnitShape& UnitSquareOutline()
{
    return ShapesOf(symPlasticPointRect).Outline;
}

const TUnitShape& UnitTriangle()
{
    static const TUnitShape Shape = Faces(1, {{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}});
    return Shape;
}

bool IsPlasticPoint(TSymbol Symbol)
{
    return Symbol == symPlasticPointRect || Symbol == symHardening || Symbol == symCapHardening ||
           Symbol == symCap;
}

const TUnitShape& PlasticPointShape(TSymbol Symbol, bool Is3D, bool IsZUp)
{
    const TPlasticPointShapes& Shapes = ShapesOf(Symbol);
    return !Is3D ? Shapes.Flat : IsZUp ? Shapes.SolidZUp : Shapes.SolidYUp;
}

const TUnitShape& PlasticPointOutline(TSymbol Symbol)
{
    return ShapesOf(Symbol).Outline;
}

bool IsLightColor(TColor Color)
{
    // Sums the three low bytes, so their order is irrelevant. Full values in two of them give 510
    // and count as light; one gives 255 and does not.
    return (Color & 255) + (Color >> 8 & 255) + (Color >> 16 & 255) > 500;
}

const TUnitShape& FixityLines()
{
    static const TUnitShape Shape =
        Polylines(1, {{{0.6, 0.95, 0}, {0.6, -0.95, 0}}, {{-0.6, 0.95, 0}, {-0.6, -0.95, 0}}});
    return Shape;
}

const TUnitShape& RotationArrowLines()
{
    static const TUnitShape Shape = [] {
        constexpr int Segments = 21;
        TPolygon Arc;
        for (int Index = 0; Index <= Segments; ++Index) {
            // 21 steps of about 12.9 degrees run from (0, 2) through (2, 0) and (0, -2) to (-2,
            // 0).
            const double Angle = Index * 1.5 * std::numbers::pi / Segments;
            Arc.push_back({2 * std::sin(Angle), 2 * std::cos(Angle), 0});
        }
        // The head's tip is at (-2, 0.5), just past the end of the arc, and points up, the way the
        // arc is going there.
        return Polylines(1, {Arc, {{-3, -0.5, 0}, {-2, 0.5, 0}, {-1, -0.5, 0}}});
    }();
    return Shape;
}

std::array<TSvkPoint, 2> AxisOf(const TPlotRecDisk& Disk, double SymbolDrawFactor)
{
    if (!Disk.AsSymbol)
        return {Disk.StartPoint, Disk.EndPoint};
    constexpr double HalfThickness = 0.29; // of the radius
    // The direction is normalized, so the distance between the end points has no influence on a
    // symbol: radius 2 and factor 1 give 0.58 on either side of the centre.
    const TSvkPoint Half =
        HalfThickness * SymbolDrawFactor * Disk.Radius * (Disk.EndPoint - Disk.StartPoint).Normalized();
    return {Disk.CenterPoint - Half, Disk.CenterPoint + Half};
}

const TUnitShape& FlatArrowShaft()
{
    // The shaft runs to 0.8 while the head starts at 0.79, so the two overlap and leave no gap.
    static const TUnitShape Shape = Faces(1, {{{0, -0.5, 0}, {0, 0.5, 0}, {0, 0.5, 0.8}, {0, -0.5, 0.8}}});
    return Shape;
}

const TUnitShape& FlatArrowHead()
{
    static const TUnitShape Shape = Faces(1, {{{0, -0.08, 0.79}, {0, 0.08, 0.79}, {0, 0, 0.99}}});
    return Shape;
}
