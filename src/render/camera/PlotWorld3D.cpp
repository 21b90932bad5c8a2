/*
 * Places a perspective camera around a model and turns it by two angles, with a variant for models
 * whose Z axis points up. UpdateCamera derives the camera position and the up vector from the
 * angles and the look-at point, so it has to run after a change of either angle. Pan shifts
 * position and look-at point together and needs no update. Zooming narrows the field of view in
 * ViewTransform and leaves the camera in place. Set3DCamera translates a camera given from outside
 * into the same angles and a zoom factor.
 */
#include "core/text/Translate.h"
#include "render/camera/PlotWorld.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr double Pi = std::numbers::pi;
// SetViewPoint turns the two defaults into an azimuth of 63 and an elevation of 36 degrees. With Z
// up the azimuth is 153.
constexpr double DefaultAngle1 = -27 * Pi / 180;
constexpr double DefaultAngle2 = -36 * Pi / 180;
// An external camera with a smaller field of view, or nearer to its look-at point, is ignored.
constexpr double MinFieldOfView = 1e-10;
constexpr double MinCameraDistance = 1e-5;
// An elevation this close to a pole counts as straight from above or below.
constexpr double PoleTolerance = 1e-5;
// A zoom rectangle that gives a smaller factor comes from an empty client area.
constexpr double MinZoomFactor = 1e-10;

// Azimuth from X towards Z and elevation towards Y.
TSvkPoint FromAngles(double Azimuth, double Elevation)
{
    return {std::cos(Elevation) * std::cos(Azimuth), std::sin(Elevation),
            std::cos(Elevation) * std::sin(Azimuth)};
}

} // namespace

TPlotWorldGimbleLock::TPlotWorldGimbleLock()
{
    TPlotWorldGimbleLock::SetViewPoint(DefaultAngle1, DefaultAngle2);
}

std::unique_ptr<TPlotWorld> TPlotWorldGimbleLock::Clone() const
{
    auto Copy = std::make_unique<TPlotWorldGimbleLock>();
    Copy->Assign(*this);
    return Copy;
}

void TPlotWorldGimbleLock::Assign(const TPlotWorld& Source)
{
    const auto* Other = dynamic_cast<const TPlotWorldGimbleLock*>(&Source);
    if (!Other)
        return;
    AssignBase(Source);
    FAlpha_1 = Other->FAlpha_1;
    FAlpha_2 = Other->FAlpha_2;
    FLookAtPoint = Other->FLookAtPoint;
    FCamPosition = Other->FCamPosition;
    FVUV = Other->FVUV;
    FGotCameraFromInput = Other->FGotCameraFromInput;
    FFixedFoV = Other->FFixedFoV;
}

// ---- Projection ----

void TPlotWorldGimbleLock::UpdateCamera()
{
    const double Distance = FGotCameraFromInput ? TSvkPoint::Distance(FCamPosition, FLookAtPoint)
                                                : 5 * std::max(FMeshDiag, FBoundingBox.Diagonal());
    FCamPosition = FLookAtPoint + Distance * ToModelAxes(FromAngles(FAlpha_1, FAlpha_2));
    // A quarter turn above the view direction, hence always perpendicular to it. Even straight
    // from above it is a definite horizontal vector, where a fixed vertical one would be parallel
    // to the view and leave LookAt without a side axis.
    FVUV = ToModelAxes(FromAngles(FAlpha_1, FAlpha_2 + Pi / 2));
}

double TPlotWorldGimbleLock::FOV() const
{
    const double Distance = TSvkPoint::Distance(FCamPosition, FBoundingBox.CenterPoint());
    // From 5 diagonals away this is 2 * atan(0.1), about 11.4 degrees.
    const double WholeModel = 2 * std::atan2(FBoundingBox.Diagonal(), 2 * Distance);
    // The angle is the vertical one. In a window narrower than high the width decides, so aspect
    // 0.5 doubles it.
    if (Aspect() < 1)
        return WholeModel / Aspect();
    return FGotCameraFromInput ? FFixedFoV : WholeModel;
}

void TPlotWorldGimbleLock::GetClipPlanes(double& ClipNear, double& ClipFar) const
{
    const TSvkPoint Direction = (FLookAtPoint - FCamPosition).Normalized();
    const double ToCenter = TSvkPoint::InProd(Direction, FBoundingBox.CenterPoint() - FCamPosition);
    constexpr double NearestShare = 0.00175; // of the model's size
    // Near must stay above 0 for the perspective division. With a diagonal of 10, a centre 50
    // ahead gives planes at 40 and 60; a centre 5 ahead gives 0.0175 and 15.
    ClipNear = std::max(ToCenter - FBoundingBox.Diagonal(), NearestShare * FBoundingBox.Diagonal());
    ClipFar = ToCenter + FBoundingBox.Diagonal();
    if (ClipFar <= ClipNear) // the model is behind the camera, or a single point
        ClipFar = 2 * ClipNear;
}

TViewTransform TPlotWorldGimbleLock::ViewTransform(double) const
{
    double ClipNear, ClipFar;
    GetClipPlanes(ClipNear, ClipFar);
    // A very narrow window would need a field of view above 180 degrees.
    const double FoVY = std::min(FOV() / FZoomInfo.Factor, 170 * Pi / 180);
    return {TMatrix4::LookAt(FCamPosition, FLookAtPoint, FVUV),
            TMatrix4::Perspective(FoVY, Aspect(), ClipNear, ClipFar), std::max(FDrawingWidth, 1),
            std::max(FDrawingHeight, 1)};
}

TSvkPoint TPlotWorldGimbleLock::GetLightPosition() const
{
    // Above the camera's shoulder.
    return FBoundingBox.Diagonal() * ToModelAxes(FromAngles(FAlpha_1, FAlpha_2 + 0.2));
}

// ---- Moving ----

void TPlotWorldGimbleLock::SetCenter(const TSvkPoint& Value)
{
    FLookAtPoint = Value;
    UpdateCamera();
}

void TPlotWorldGimbleLock::SetAlpha_1(double Value)
{
    FAlpha_1 = Value;
    SetChanged(true);
    UpdateCamera();
}

void TPlotWorldGimbleLock::SetAlpha_2(double Value)
{
    // Past a pole the up vector would tip over and show the model upside down.
    FAlpha_2 = std::clamp(Value, -Pi / 2, Pi / 2);
    SetChanged(true);
    UpdateCamera();
}

void TPlotWorldGimbleLock::SetViewPoint(double Angle1, double Angle2)
{
    SetAlpha_1(Angle1 + Pi / 2 + AzimuthOffset());
    SetAlpha_2(-Angle2);
}

void TPlotWorldGimbleLock::TopView()
{
    SetViewPoint(0, -Pi / 2);
}

void TPlotWorldGimbleLock::Rotate(double X, double Y)
{
    // A shift of 1 is half a turn, so 0.1 turns by 18 degrees.
    SetAlpha_1(FAlpha_1 + X * Pi);
    SetAlpha_2(FAlpha_2 + Y * Pi);
}

void TPlotWorldGimbleLock::Pan(double X, double Y)
{
    // The width and height of the view in the model, at window depth 0.5.
    const TViewTransform View = ViewTransform();
    // Depth 0.5 is not halfway between the clip planes: for 40 and 60 it lies 48 in front of the
    // camera, close to the model's centre at 50. The differences of the three points are the
    // window's width and height as vectors in the model.
    const auto Origin = View.Unproject({0, 0, 0.5});
    const auto Right = View.Unproject({double(View.Width), 0, 0.5});
    const auto Top = View.Unproject({0, double(View.Height), 0.5});
    if (!Origin || !Right || !Top)
        return;
    // The camera moves against the picture. Both points get the same shift, so direction, distance
    // and angles stay valid.
    const TSvkPoint Shift = -X * (*Right - *Origin) + Y * (*Top - *Origin);
    FLookAtPoint += Shift;
    FCamPosition += Shift;
    SetChanged(true);
}

void TPlotWorldGimbleLock::Set3DCamera(const TSvkPoint& CameraPos, const TSvkPoint& LookAtPoint,
                                       const TSvkPoint& ViewUpVector, double FieldOfView)
{
    // The negated comparisons also refuse values that are not a number.
    if (!(FieldOfView >= MinFieldOfView) ||
        !(TSvkPoint::Distance(CameraPos, LookAtPoint) >= MinCameraDistance) || !IsInReach(CameraPos) ||
        !IsInReach(LookAtPoint) || !IsInReach(ViewUpVector))
        return;
    FCamPosition = CameraPos;
    FLookAtPoint = LookAtPoint;
    FVUV = ViewUpVector;
    // FOV reads the camera position, which is therefore set before. If it gives 20 degrees, a
    // field of 5 means factor 4. A field of 40 would mean 0.5, so the factor becomes 1 and the
    // field itself is kept.
    FZoomInfo.Factor = FOV() / FieldOfView;
    if (FZoomInfo.Factor < 1) {
        FZoomInfo.Factor = 1;
        FGotCameraFromInput = true;
        FFixedFoV = FieldOfView;
    }

    const auto Azimuth = [](const TSvkPoint& V) { return std::atan2(V.Y, V.X); };
    const TSvkPoint V = (CameraPos - LookAtPoint).Normalized();
    FAlpha_2 = std::atan2(V.Z, std::hypot(V.X, V.Y));
    // Straight from above or below only the up vector gives the azimuth.
    const bool IsTop = std::abs(FAlpha_2 - Pi / 2) < PoleTolerance;
    const bool IsBottom = std::abs(FAlpha_2 + Pi / 2) < PoleTolerance;
    // From above, the camera would sink towards the side opposite to the up vector; from below, it
    // would rise towards the side of the up vector. Hence the two signs. Seen from above with Y up
    // on the screen, the azimuth is -90 degrees and FAlpha_1 180.
    FAlpha_1 = Pi / 2 - Azimuth(IsTop ? V - ViewUpVector : IsBottom ? V + ViewUpVector : V);
    SetChanged(true);
    UpdateCamera();
}

// ---- Zooming ----

void TPlotWorldGimbleLock::ApplyZoom(const QRectF& ZoomRect, const QRectF& ClientRect)
{
    if (IsClick(ZoomRect)) {
        MultiplyFactor(ClickStep);
        return;
    }
    const double FactorX = ClientRect.width() * FZoomInfo.Factor / std::abs(ZoomRect.width());
    const double FactorY = ClientRect.height() * FZoomInfo.Factor / std::abs(ZoomRect.height());
    const double Ratio = std::abs(FactorX / FactorY);
    // There is one factor for both directions, so they may differ by about a tenth at most: 200 by
    // 150 in 800 by 600 gives 4 and 4, but 200 by 100 gives 4 and 6 and throws. Nothing has moved
    // by then.
    if (std::abs(FactorX) < MinZoomFactor || std::abs(FactorY) < MinZoomFactor ||
        !(Ratio >= 0.9 && Ratio <= 1.1))
        throw EPlotWorld(
            TranslateText(QStringLiteral("Zoom rectangle has wrong aspect ratio. Cannot zoom.")));
    const QPointF Shift = ClientRect.center() - ZoomRect.center();
    Pan(Shift.x() / ClientRect.width(), Shift.y() / ClientRect.height());
    FZoomInfo.Factor = std::min((FactorX + FactorY) / 2, MaxFactor);
}

void TPlotWorldGimbleLock::ResetZoom()
{
    TPlotWorld::ResetZoom();
    SetViewPoint(DefaultAngle1, DefaultAngle2);
}

// ---- Storage ----

void TPlotWorldGimbleLock::VisitValues(const TVisitValue& Visit)
{
    // The up vector is left out, as UpdateCamera derives it from the angles.
    Visit("Alpha1", FAlpha_1);
    Visit("Alpha2", FAlpha_2);
    Visit("ViewPX", FCamPosition.X);
    Visit("ViewPY", FCamPosition.Y);
    Visit("ViewPZ", FCamPosition.Z);
    Visit("LookAtX", FLookAtPoint.X);
    Visit("LookAtY", FLookAtPoint.Y);
    Visit("LookAtZ", FLookAtPoint.Z);
}

// ---- Z up ----

TPlotWorldGimbleLockZTop::TPlotWorldGimbleLockZTop()
{
    // Repeats the call of the base constructor, during which the AzimuthOffset of this class is
    // not yet in effect. Without it the camera would start a quarter turn off.
    SetViewPoint(DefaultAngle1, DefaultAngle2);
}

std::unique_ptr<TPlotWorld> TPlotWorldGimbleLockZTop::Clone() const
{
    auto Copy = std::make_unique<TPlotWorldGimbleLockZTop>();
    Copy->Assign(*this);
    return Copy;
}

double TPlotWorldGimbleLockZTop::AzimuthOffset() const
{
    return Pi / 2;
}
