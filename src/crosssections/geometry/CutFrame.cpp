#include "crosssections/geometry/CutFrame.h"

#include "model/DataModel.h"

#include <algorithm>
#include <tuple>

namespace {

constexpr double RelativeTolerance = 1e-9;
// Beyond the model, in diagonals.
constexpr double PlaneOverhang = 0.03;
constexpr double FarthestEnd = 0.1;

std::optional<TSvkPoint> UnitVector(const TSvkPoint& Vector, double MinLength)
{
    const double Length = Vector.GetLength();
    if (!std::isfinite(Length) || Length <= MinLength)
        return std::nullopt;
    return TSvkPoint{Vector.X / Length, Vector.Y / Length, Vector.Z / Length};
}

TSvkPoint WithoutComponent(const TSvkPoint& Vector, const TSvkPoint& Axis)
{
    return Vector - TSvkPoint::InProd(Vector, Axis) * Axis;
}

std::optional<TSvkPoint> NormalOf(const TCutFrame& Frame, const TCrossSectionPoints& Points)
{
    if (Frame.Type == cst2D)
        return Frame.Tangent.Perp2D();
    if (Frame.Type == cstFree)
        return UnitVector(TSvkPoint::CrossProd(Frame.Tangent, Points.P3 - Points.P1), Frame.Tolerance);
    if (const auto Normal = UnitVector(TSvkPoint::CrossProd(Frame.Up, Frame.Tangent), RelativeTolerance))
        return Normal;
    return UnitVector(WithoutComponent(TSvkPoint::UnitX(), Frame.Tangent), 0); // a plumb line
}

// The range of the box along an axis through Origin, with a margin at both ends.
std::pair<double, double> ExtentOf(const TBox& Box, const TSvkPoint& Origin, const TSvkPoint& Axis,
                                   double Margin)
{
    const TSvkPoint Half = 0.5 * (Box.Max - Box.Min);
    const double Center = TSvkPoint::InProd(Axis, Box.CenterPoint() - Origin);
    const double Reach = std::abs(Axis.X * Half.X) + std::abs(Axis.Y * Half.Y) + std::abs(Axis.Z * Half.Z);
    return {Center - Reach - Margin, Center + Reach + Margin};
}

} // namespace

std::optional<TCutFrame> TCutFrame::Of(const TCrossSectionPoints& Points, const TDataModel& Model)
{
    const TCrossSectionType Type = Points.CSType;
    if (!Points.Fits(Model.Mesh.ElementType().Is3D()) || !Points.P1.IsFinite())
        return std::nullopt;

    // Only these two types record the vertical axis.
    const bool IsYUP = Type == cstHorizontal || Type == cstVertical ? Points.IsYUP : Model.GenInfo.IsYUP;
    TCutFrame Frame{.Type = Type,
                    .Origin = Points.P1,
                    .Up = IsYUP ? TSvkPoint::UnitY() : TSvkPoint::UnitZ(),
                    .Tolerance = RelativeTolerance * Model.Mesh.Bounds().Diagonal()};
    if (Type == cstHorizontal) {
        Frame.Tangent = TSvkPoint::UnitX();
        Frame.Normal = Frame.Up;
        return Frame;
    }

    TSvkPoint Direction = Points.P2 - Points.P1;
    if (Type == cstVertical)
        Direction = WithoutComponent(Direction, Frame.Up);
    if (Type == cst2D)
        Direction.Z = Frame.Origin.Z = 0;
    const auto Tangent = UnitVector(Direction, Frame.Tolerance);
    if (!Tangent)
        return std::nullopt;
    Frame.Tangent = *Tangent;
    const auto Normal = NormalOf(Frame, Points);
    if (!Normal)
        return std::nullopt;
    Frame.Normal = *Normal;
    if (Type != cstFree && !Points.IsInfinite) {
        Frame.Start = 0;
        Frame.End = Direction.GetLength();
    }
    return Frame;
}

TSvkPoint TCutFrame::SideToShow() const
{
    constexpr double Steep = 0.5;
    for (const TSvkPoint& Axis : {Normal, Type == cst3DLine ? Binormal() : Normal})
        if (const double Rise = TSvkPoint::InProd(Axis, Up); std::abs(Rise) > Steep)
            return Rise > 0 ? -Axis : Axis;
    return -Normal;
}

std::vector<TSvkPoint> TCutFrame::Outline(const TBox& Box) const
{
    // A plane that ended at the box would be hidden inside the model.
    const double Margin = IsLine() ? 0 : PlaneOverhang * Box.Diagonal();
    const bool HasEnds = std::isfinite(Start);
    auto [From, To] = ExtentOf(Box, Origin, Tangent, HasEnds ? FarthestEnd * Box.Diagonal() : Margin);
    if (HasEnds) // the marks of farther ones would be out of sight
        std::tie(From, To) = std::pair(std::clamp(Start, From, To), std::clamp(End, From, To));
    if (IsLine())
        return {PointAt(From), PointAt(To)};
    const TSvkPoint Across = Binormal();
    const auto [Low, High] = ExtentOf(Box, Origin, Across, Margin);
    return {PointAt(From) + High * Across, PointAt(From) + Low * Across, PointAt(To) + Low * Across,
            PointAt(To) + High * Across};
}
