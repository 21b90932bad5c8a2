/*
 * Works out which rectangle of the model plane the drawing surface shows and builds an
 * orthographic transform from it. The state is a centre, a zoom factor and FSeenAspect, the
 * surface shape that a stored or copied factor belongs to, or 0. ViewSize gives the view at factor
 * 1, and ShownFactor lowers the factor where the present surface would cut off what was seen. Pan
 * settles that factor before it moves the centre, and ApplyZoom relies on this.
 */
#include "render/camera/PlotWorld.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {
// The size of the model and its margins, which have room for the axes beside it.
TSvkPoint WithMargins(const TBox& Box, double MeshDiag)
{
    const TSvkPoint Size = Box.Max - Box.Min;
    // A box of 10 by 1 in a larger mesh has Axes 0.70: its width becomes 12 by the 20 percent, its
    // height 2.41 by the room for the axes.
    const double Axes = 0.07 * std::min(MeshDiag, std::hypot(Size.X, Size.Y));
    return {std::max(1.2 * Size.X, Size.X + 2 * Axes), std::max(1.2 * Size.Y, Size.Y + 2 * Axes), 0};
}
} // namespace

std::unique_ptr<TPlotWorld> TPlotWorld2D::Clone() const
{
    auto Copy = std::make_unique<TPlotWorld2D>();
    Copy->Assign(*this);
    return Copy;
}

void TPlotWorld2D::Assign(const TPlotWorld& Source)
{
    const auto* Other = dynamic_cast<const TPlotWorld2D*>(&Source);
    if (!Other)
        return;
    AssignBase(Source);
    FCenterView = Other->FCenterView;
    // The copy may get another surface. A stored view has a float, too, and looks the same to the pixel.
    FSeenAspect = Other->FDrawingHeight > 0 ? float(Other->SeenAspect()) : Other->FSeenAspect;
}

TSvkPoint TPlotWorld2D::ViewSize(double Aspect) const
{
    auto [Width, Height, Depth] = WithMargins(FBoundingBox, MeshDiag());
    if (!(std::max(Width, Height) > 0))
        Width = Height = 1; // no model, or a point
    // Only the side that is too short for the surface grows, so the whole model stays in view: 12
    // by 4 becomes 12 by 6 at aspect 2 and 16 by 4 at aspect 4.
    if (Width > Height * Aspect)
        Height = Width / Aspect;
    else
        Width = Height * Aspect;
    return {Width, Height, 0};
}

double TPlotWorld2D::ShownFactor() const
{
    const double Factor = FZoomInfo.Factor;
    const TSvkPoint Whole = WithMargins(FBoundingBox, MeshDiag()), Middle = FBoundingBox.CenterPoint(),
                    Seen = 1 / Factor * ViewSize(SeenAspect()), Unzoomed = ViewSize(Aspect());
    // How far from the centre the seen part of the model reaches along an axis.
    const auto Reach = [](double Center, double SeenSize, double Middle, double Size) {
        const double Low = std::max(-SeenSize / 2, Middle - Size / 2 - Center),
                     High = std::min(SeenSize / 2, Middle + Size / 2 - Center);
        // 0 means that nothing of the model is seen along this axis. The quotient below is then
        // infinite and cannot lower the factor.
        return Low < High ? std::max(std::abs(Low), std::abs(High)) : 0;
    };
    // Example: 24 by 12 with margins, centred and seen at factor 2 on a square surface, reaches 6
    // along both axes. At aspect 2 the unzoomed view is 24 by 12, so the quotients are 2 and 1,
    // and the factor falls to 1.
    const double Fitting = std::min(Unzoomed.X / (2 * Reach(FCenterView.X, Seen.X, Middle.X, Whole.X)),
                                    Unzoomed.Y / (2 * Reach(FCenterView.Y, Seen.Y, Middle.Y, Whole.Y)));
    return Fitting < (1 - 1e-6) * Factor ? Fitting : Factor;
}

void TPlotWorld2D::TakeShownFactor()
{
    if (FSeenAspect == 0 || FDrawingWidth <= 0 || FDrawingHeight <= 0)
        return;
    FZoomInfo.Factor = ShownFactor();
    FSeenAspect = 0;
}

TRRect TPlotWorld2D::GetViewRect() const
{
    const TSvkPoint Half = 0.5 / ShownFactor() * ViewSize(Aspect());
    return {FCenterView.X - Half.X, FCenterView.Y - Half.Y, FCenterView.X + Half.X, FCenterView.Y + Half.Y};
}

TViewTransform TPlotWorld2D::ViewTransform(double SymbolDrawFactor) const
{
    const TRRect Rect = GetViewRect();
    const double Depth = std::max(1.0, 2 * SymbolDrawFactor);
    return {TMatrix4::Identity(),
            TMatrix4::Ortho(Rect.Left, Rect.Right, Rect.Top, Rect.Bottom, -Depth, Depth),
            std::max(FDrawingWidth, 1), std::max(FDrawingHeight, 1)};
}

TSvkPoint TPlotWorld2D::GetLightPosition() const
{
    constexpr double Azimuth = -std::numbers::pi / 6;
    constexpr double Elevation = -std::numbers::pi / 8 - 0.2;
    return FBoundingBox.Diagonal() * TSvkPoint{-std::sin(Azimuth) * std::cos(Elevation), -std::sin(Elevation),
                                               std::cos(Azimuth) * std::cos(Elevation)};
}

void TPlotWorld2D::Pan(double X, double Y)
{
    // Must come first: the shift is a share of what is shown, so it needs the factor in effect.
    TakeShownFactor();
    const TSvkPoint Size = ViewSize(Aspect());
    // The picture moves right when the centre moves left: X = 0.25 at factor 2 and a view size of
    // 24 takes off 3. Y has the other sign because it counts downwards in the window.
    FCenterView.X -= X * Size.X / FZoomInfo.Factor;
    FCenterView.Y += Y * Size.Y / FZoomInfo.Factor;
    SetChanged(true);
}

void TPlotWorld2D::SetViewPort2D(const TSvkPoint& TopLeft, const TSvkPoint& BottomRight)
{
    const double Width = std::abs(TopLeft.X - BottomRight.X);
    const double Height = std::abs(TopLeft.Y - BottomRight.Y);
    const TSvkPoint Whole = WithMargins(FBoundingBox, MeshDiag());
    const double NoSide = 1e-7 * FBoundingBox.Diagonal();
    const auto FactorOf = [&](double Extent, double Side) { return Side > NoSide ? Extent / Side : 0; };
    const double Factor = std::max(FactorOf(Whole.X, Width), FactorOf(Whole.Y, Height));
    // Tested before anything is set, so a refused rectangle leaves the view as it was.
    if (!(Factor > 0) || !IsInReach(TopLeft) || !IsInReach(BottomRight))
        return;
    SetCenter(TSvkPoint::Average(TopLeft, BottomRight));
    FZoomInfo.Factor = Factor;
    // The new factor is meant for the present surface. A shape left here could make ShownFactor
    // lower it.
    FSeenAspect = 0;
    FactorChanged();
}

void TPlotWorld2D::ApplyZoom(const QRectF& ZoomRect, const QRectF& ClientRect)
{
    if (IsClick(ZoomRect) || ClientRect.isEmpty()) {
        MultiplyFactor(ClickStep);
        return;
    }
    const QPointF Shift = ClientRect.center() - ZoomRect.center();
    // The shift is measured in the old view, so the pan precedes the new factor. In a client area
    // 800 wide, a rectangle 200 wide around x = 500 gives -0.125 and then 4 times the factor.
    Pan(Shift.x() / ClientRect.width(), Shift.y() / ClientRect.height());
    FZoomInfo.Factor =
        std::min(FZoomInfo.Factor * ClientRect.width() / std::abs(ZoomRect.width()), MaxFactor);
    SetZoomChanged(true);
}

void TPlotWorld2D::FactorChanged()
{
    SetZoomChanged(true);
    SetChanged(true);
}

void TPlotWorld2D::VisitValues(const TVisitValue& Visit)
{
    // The size follows from the model and the shape of the surface, which alone is read.
    TSvkPoint Size = ViewSize(float(SeenAspect())); // a float comes back unchanged
    Visit("CenterX", FCenterView.X);
    Visit("CenterY", FCenterView.Y);
    Visit("ScaleX", Size.X);
    Visit("ScaleY", Size.Y);
    // Visit may have replaced both sizes, of which only the quotient is kept: 24 and 12 give 2.
    // Values outside the limits, or not a number, leave the old shape.
    if (const double Aspect = Size.X / Size.Y; Aspect > 0.01 && Aspect < 100)
        FSeenAspect = float(Aspect);
}
