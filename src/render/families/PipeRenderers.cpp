#include "render/families/PipeRenderers.h"

#include "render/shapes/SymbolShapes.h"

#include <algorithm>
#include <cmath>

namespace {
// Shorter pipes are not drawn, in symbol sizes.
constexpr double MinPipeLength = 2e-5;

// 0 for a pipe that is too short.
double RadiusOf(const TPlotRecPipe& Pipe, const TFrame& Frame)
{
    const bool IsShort =
        TSvkPoint::Distance(Pipe.StartPoint, Pipe.EndPoint) < MinPipeLength * Frame.SymbolDrawFactor;
    return IsShort ? 0 : 0.1 * Pipe.LineWidth * Frame.SymbolDrawFactor;
}

// Enough segments to stay within a quarter of a pixel of the true circle; a multiple of 4, so that few shapes
// are cached.
int CircleSegments(double RadiusInPixels)
{
    return 4 * int(std::clamp(std::ceil(1.2 * std::sqrt(RadiusInPixels)), 5.0, 64.0));
}
} // namespace

void TPlotRecPipeRenderer::AddRecord(const TPlotRecPipe& Record, const TFrame& Frame)
{
    const auto Style = TShapeStyle::Of(Record, WithPicking({rqLower, rqNormal, rqBetter}, Record));
    if (Frame.Is3D || Record.IsSelected)
        AddRoundedPipe(Style, Record.StartPoint, Record.EndPoint, RadiusOf(Record, Frame));
    else
        AddAlong(Style, UnitCylinder(Precision()), Record.StartPoint, Record.EndPoint,
                 RadiusOf(Record, Frame));
}

TShapeRenderer::TKey TPlotRecSoftClusterPipeRenderer::KeyOf(const TFrame& Frame) const
{
    const TSvkPoint ToEye = Frame.View.TowardsEye();
    return {Frame.SymbolDrawFactor, ToEye.X, ToEye.Y, ToEye.Z};
}

void TPlotRecSoftClusterPipeRenderer::AddRecord(const TPlotRecSoftClusterPipe& Record, const TFrame& Frame)
{
    // A normal of length 0 counts as facing the viewer.
    const auto Facing = [&](const TSvkPoint& Normal) {
        return Normal == TSvkPoint::Zero() ? 1 : TSvkPoint::InProd(Frame.View.TowardsEye(), Normal);
    };
    if (Facing(Record.Normal1) * Facing(Record.Normal2) <= 0)
        AddRoundedPipe(TShapeStyle::Of(Record, {rqLower, rqNormal, rqBetter}), Record.StartPoint,
                       Record.EndPoint, RadiusOf(Record, Frame));
}

TShapeRenderer::TKey TPlotRecDiskRenderer::KeyOf(const TFrame& Frame) const
{
    return {Frame.SymbolDrawFactor, Frame.UnitsPerPixel, double(Frame.Quality == rqBetter)};
}

void TPlotRecDiskRenderer::AddRecord(const TPlotRecDisk& Record, const TFrame& Frame)
{
    auto Style = TShapeStyle::Of(Record, {rqPicking, rqLower, rqNormal, rqBetter});
    if (!Frame.Is3D) {
        const double Radius = Record.AsSymbol ? Record.Radius * Frame.SymbolDrawFactor : Record.Radius;
        if (!(Radius > 0))
            return;
        const int Segments = Record.AsSymbol ? (Frame.Quality == rqBetter ? 50 : 20)
                                             : CircleSegments(Radius / Frame.UnitsPerPixel);
        AddShape(Style, UnitCircle(Segments), Record.CenterPoint, Radius);
        // A hairline is hard to hit, so a symbol is also picked inside its circle.
        if (Record.AsSymbol && !Record.IsSelected && !Record.ElemSide.IsNone()) {
            Style.Passes = {rqPicking};
            AddShape(Style, UnitDisc(Precision()), Record.CenterPoint, 2 * Radius);
        }
        return;
    }
    const double Radius = 0.5 * Record.Radius * Frame.SymbolDrawFactor;
    if (Record.StartPoint == Record.EndPoint) {
        Style.State.IsTwoSided = true;
        AddShape(Style, UnitDisc(Precision()), Record.StartPoint, 2 * Radius);
        return;
    }
    const auto [Start, End] = AxisOf(Record, Frame.SymbolDrawFactor);
    AddAlong(Style, UnitCylinder(Precision()), Start, End, Radius);
}
