/*
 * Draws glyphs at points, either as simple shapes of a given size or as superquadrics oriented
 * along three axes. The values of the axes are made positive and sorted first, since both the
 * proportions and the roundness are derived from them in descending order. One colour gives a
 * single shape, and different colours give one set of patches per axis.
 */
#include "render/families/GlyphRenderers.h"

#include "render/shapes/Superquadric.h"
#include "render/shapes/SymbolShapes.h"

#include <algorithm>
#include <cmath>

namespace {
// A glyph is at least this thick, as a fraction of its length: without thickness it has no normals.
constexpr double MinThickness = 1e-3;

// Left-handed axes would turn the shape inside out. Glyphs are symmetric, so one axis may be reversed.
TShapeAxes RightHanded(const TSvkPoint& X, const TSvkPoint& Y, const TSvkPoint& Z)
{
    // A negative triple product means left-handed: for X, Y and a Z of (0, 0, -1) it is -1, and Z
    // becomes (0, 0, 1).
    return MakeAxes(X, Y, TSvkPoint::InProd(TSvkPoint::CrossProd(X, Y), Z) < 0 ? -Z : Z);
}
} // namespace

void TPlotRecPositionGlyphRenderer::AddRecord(const TPlotRecPositionGlyph& Record, const TFrame& Frame)
{
    const TUnitShape& Box = Frame.Is3D ? UnitCube() : UnitSquare();
    const TUnitShape& Shape = Record.GlyphType == pgtBox      ? Box
                              : Record.GlyphType == pgtSphere ? UnitSphere(Precision())
                                                              : UnitSuperquadric(Precision());
    AddShape(TShapeStyle::Of(Record, {rqNormal, rqBetter}), Shape, Record.Position, std::abs(Record.Size));
}

void TPlotRecDirectionGlyphRenderer::AddRecord(const TPlotRecDirectionGlyph& Record, const TFrame& Frame)
{
    using TAxis = TPlotRecDirectionGlyph::TAxis;
    // A copy, so that the record keeps its signs and order.
    std::array<TAxis, 3> Axes = std::to_array(Record.Axes);
    double Sum = 0;
    for (TAxis& Axis : Axes)
        Sum += Axis.Value = std::abs(Axis.Value);
    // Rejects a sum that is zero, infinite or NaN, from which no proportions can be derived.
    if (!std::isnormal(Sum))
        return;
    // Axis and colour move along with their value. Equal values keep the order of the record.
    std::ranges::stable_sort(Axes, std::greater(), &TAxis::Value);
    auto Style = TShapeStyle::Of(Record, {rqNormal, rqBetter});

    if (Axes[0].Color == Axes[1].Color && Axes[1].Color == Axes[2].Color) {
        const auto Extent = [&](int Index) {
            // Values of 10, 4 and 0 give extents of 10, 4 and 0.01.
            return std::max(Axes[Index].Value, MinThickness * Axes[0].Value) * Axes[Index].Axis;
        };
        AddShape(Style, UnitSuperquadric(Precision()), Record.Position,
                 RightHanded(Extent(0), Extent(1), Extent(2)));
        return;
    }
    const double Size = Frame.SymbolDrawFactor;
    const TShapeAxes Oriented = RightHanded(Size * Axes[0].Axis, Size * Axes[1].Axis, Size * Axes[2].Axis);
    const auto Exponents = TensorExponents({Axes[0].Value, Axes[1].Value, Axes[2].Value});
    for (int Index = 0; Index < 3; ++Index) {
        // The patches of all three axes share one orientation and one set of exponents, so
        // together they form one surface.
        Style.Color = Axes[Index].Color;
        AddShape(Style, SuperquadricPatches(Index, Exponents, Precision()), Record.Position, Oriented);
    }
}
