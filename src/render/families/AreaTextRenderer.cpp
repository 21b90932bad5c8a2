#include "render/families/AreaTextRenderer.h"

#include "core/math/Math3D.h"
#include "render/shapes/DigitShapes.h"

#include <algorithm>
#include <cmath>

namespace {
// A component of a unit normal below this counts as 0.
constexpr double NormalTolerance = 1e-10;
// A text whose circle has a smaller radius on the screen, in pixels, is not drawn.
constexpr double MinTextRadius = 1.5;
// Where Z is vertical, a face whose unit normal has a larger Z counts as level: slopes up to about 40
// degrees.
constexpr double LevelNormalZ = 0.75;

TSvkPoint ProjectedOnFace(const TSvkPoint& Axis, const TSvkPoint& Normal)
{
    return TSvkPoint::UitProd(Normal, TSvkPoint::UitProd(Axis, Normal));
}

// Texts stand upright on steep faces. On level ones they read as on a map: uphill would be another direction
// on every face of uneven ground.
TSvkPoint UpDirectionWithZUp(const TSvkPoint& Normal)
{
    const bool IsLevel = std::abs(Normal.Z) > LevelNormalZ;
    return ProjectedOnFace(IsLevel ? TSvkPoint::UnitY() : TSvkPoint::UnitZ(), Normal);
}

TSvkPoint UpDirectionWithYUp(const TSvkPoint& Normal, TElementType Side)
{
    const auto IsAlong = [&](const TSvkPoint& Axis) {
        return TSvkPoint::Distance(Normal, Axis) <= NormalTolerance;
    };
    if (IsAlong(TSvkPoint::UnitY()))
        return -TSvkPoint::UnitX();
    if (IsAlong(TSvkPoint::UnitX()) || IsAlong(TSvkPoint::UnitZ()))
        return TSvkPoint::UnitY();
    // The triangular ends of a wedge: in the X-Y plane, towards -X.
    if (Side == esSoil_Tr_Front || Side == esSoil_Tr_Rear) {
        if (std::abs(Normal.X) < NormalTolerance)
            return -TSvkPoint::UnitX();
        const double Angle = std::atan(Normal.Y / Normal.X);
        return (Angle < 0 ? -1 : 1) * TSvkPoint{-std::sin(Angle), std::cos(Angle), 0};
    }
    if (IsAlong(-TSvkPoint::UnitY()))
        return TSvkPoint::UnitZ();
    return ProjectedOnFace(TSvkPoint::UnitY(), Normal);
}

bool IsVisible(const TTextCircle& Circle, const TViewTransform& View)
{
    const auto Center = View.Project(Circle.Center);
    const auto Rim = View.Project(Circle.Center + Circle.Radius * View.TowardsRight());
    if (!Center || !Rim)
        return false;
    const double Radius = std::abs(Rim->X - Center->X);
    return Radius >= MinTextRadius && Center->X > -Radius && Center->X < View.Width + Radius &&
           Center->Y > -Radius && Center->Y < View.Height + Radius;
}
} // namespace

QString AreaText(const T3DElemSide& ElemSide, TMaterialInfoText MaterialInfoText)
{
    const TElementType Side = ElemSide.Side;
    const bool IsSoil = ElemSide.IsSoilSide();
    if (!IsSoil && Side != esWall && Side != esPlate && Side != esInterface && Side != esGeoGrid)
        return {};
    switch (MaterialInfoText) {
    case mitElement:
        return QString::number(ElemSide.ElemNo);
    case mitCluster:
        return IsSoil ? QString::number(ElemSide.ClusterID) : QString();
    case mitClusterSubCluster:
        return IsSoil ? QStringLiteral("%1#%2").arg(ElemSide.ClusterID).arg(ElemSide.ClusterNo) : QString();
    case mitMaterial:
        return QString::number(ElemSide.MatNo);
    case mitChain:
        return IsSoil ? QString() : QString::number(ElemSide.ChainNo);
    case mitGroup:
        return QString::number(ElemSide.GroupId);
    case mitSide:
        return QString::number(int(Side));
    case mitNone:
        break;
    }
    return {};
}

std::optional<TTextCircle> TextCircleOf(const TPlotRecTriText& Record)
{
    const auto Circle = TMath3D::InnerCircle(Record.P1, Record.P2, Record.P3);
    if (!Circle)
        return {};
    return TTextCircle{Circle->Center, Circle->Radius,
                       -TSvkPoint::TriNormal(Record.P1, Record.P2, Record.P3)};
}

std::optional<TTextCircle> TextCircleOf(const TPlotRecQuadText& Record)
{
    // A-B and C-D are opposite edges, as are A-C and B-D.
    const TSvkPoint &A = Record.P1, &B = Record.P2, &C = Record.P4, &D = Record.P3;
    const auto Mean = [](const TSvkPoint& U, const TSvkPoint& V) {
        return TSvkPoint::Average(U.Normalized(), V.Normalized());
    };
    const auto Center = TMath3D::IntersectionOrClosestPoint(TSvkPoint::Average(B, D), Mean(B - A, D - C),
                                                            TSvkPoint::Average(D, C), Mean(D - B, C - A));
    if (!Center)
        return {};
    const double Radius = std::min(TMath3D::DistancePointLine(*Center, B, B - A),
                                   TMath3D::DistancePointLine(*Center, A, B - D));
    return TTextCircle{*Center, Radius, TSvkPoint::UitProd(B - A, D - A)};
}

TSvkPoint TextUpDirection(const TSvkPoint& Normal, TElementType Side, bool IsZUp)
{
    return IsZUp ? UpDirectionWithZUp(Normal) : UpDirectionWithYUp(Normal, Side);
}

template <typename TRec> void TAreaTextRenderer<TRec>::AddRecord(const TRec& Record, const TFrame& Frame)
{
    auto Circle = TextCircleOf(Record);
    if (!Circle || !IsVisible(*Circle, Frame.View))
        return;
    const QString Text = AreaText(Record.ElemSide, Record.MaterialInfoText);
    // Numbers are never negative: -1 stands for none, and there is no shape for the sign.
    if (Text.isEmpty() || Text.startsWith(u'-'))
        return;
    if (!Frame.Is3D)
        Circle->Normal = TSvkPoint::UnitZ();
    AddText(Text, *Circle, Record.ElemSide.Side, Frame);
    if (Frame.Is3D && Record.IsTwoSided) {
        Circle->Normal = -Circle->Normal;
        AddText(Text, *Circle, Record.ElemSide.Side, Frame);
    }
}

template <typename TRec>
void TAreaTextRenderer<TRec>::AddText(const QString& Text, const TTextCircle& Circle, TElementType Side,
                                      const TFrame& Frame)
{
    // The diagonal of the text's box is the diameter of the circle.
    const double Width = DigitTextWidth(Text), Height = DigitTextHeight(Text);
    const double Scale = std::min(2 * Circle.Radius / std::hypot(Width, Height), Frame.FontSize / Height);
    const TSvkPoint Up = TextUpDirection(Circle.Normal, Side, Frame.IsZUp);
    const TSvkPoint Right = TSvkPoint::UitProd(Up, Circle.Normal);
    // Each line continues where the one before ended, half a line lower.
    const TSvkPoint HalfLine = Scale * Height / (DigitTextLines(Text) + 1) * Up;
    TSvkPoint Pen = Circle.Center + Scale / 2 * (Height * Up - Width * Right) - 2 * HalfLine;

    // Without a polygon offset the digits lie in front of their face.
    const TShapeStyle Style{{.IsLit = false, .PolygonOffset = 0}, {rqNormal, rqBetter}};
    for (QChar Character : Text) {
        if (Character == u'#')
            Pen -= HalfLine;
        else if (const TShapeRef Digit = UnitDigit(Character)) {
            const TSvkPoint Advance = Scale * DigitTextWidth(Character) * Right;
            this->AddShape(Style, Digit(this->Precision()), Pen,
                           MakeAxes(Advance, 2 * HalfLine, Circle.Normal));
            Pen += Advance;
        }
    }
}

template class TAreaTextRenderer<TPlotRecTriText>;
template class TAreaTextRenderer<TPlotRecQuadText>;
