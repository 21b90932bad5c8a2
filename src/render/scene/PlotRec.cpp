/*
 * Works out the extent, picking and hover text of triangles, spans, torus segments and symbols.
 * Nothing here is virtual, so a call through a TPlotRec reference gets the base's default, such as
 * one sub-item for a fixity.
 */
#include "render/scene/PlotRec.h"

#include "core/math/Math3D.h"
#include "core/text/Translate.h"

#include <algorithm>

void TPlotRecTriangle::ExpandBoundingBox(TBox& Box) const
{
    for (const TSvkPoint& Corner : {P1, P2, P3})
        Box.ExpandToContain(Corner);
}

std::optional<TSvkPoint> TPlotRecTriangle::PointOn(int, const TPickRay& Ray) const
{
    return TPoly{P1, P2, P3}.IntersectPoint(Ray.Start, Ray.Direction);
}

void TPlotRecSpan::ExpandBoundingBox(TBox& Box) const
{
    Box.ExpandToContain(StartPoint);
    Box.ExpandToContain(EndPoint);
}

std::optional<TSvkPoint> TPlotRecSpan::NearestPoint(const TPickRay& Ray) const
{
    const TSvkPoint Axis = (EndPoint - StartPoint).Normalized();
    const auto OnAxis = TMath3D::IntersectionOrClosestPointOnFirstLine(StartPoint, Axis, Ray.Start,
                                                                       Ray.Direction.Normalized());
    if (!OnAxis)
        return {};
    // The point found lies on the endless line through the span, so its distance along the axis is
    // clamped: on a span of length 5, 7 becomes 5, the end point, and -2 becomes 0, the start.
    const double Along = TSvkPoint::InProd(*OnAxis - StartPoint, Axis);
    return StartPoint + std::clamp(Along, 0.0, TSvkPoint::Distance(StartPoint, EndPoint)) * Axis;
}

void TPlotRecTorusSegmentWithArrows::ExpandBoundingBox(TBox& Box) const
{
    // A cube around the whole ring, whatever its axes, Start and Stop, so it can be larger than
    // the drawn part.
    const TSvkPoint Extent{Radius, Radius, Radius};
    Box.ExpandToContain(P - Extent);
    Box.ExpandToContain(P + Extent);
}

int TPlotRecSymbol::ID() const
{
    if (SymbolType == symPointSupport || SymbolType == symAnchor)
        return ElemSide.IsNone() ? 0 : ElemSide.ElemNo;
    return ElemSide.Side == esNode || ElemSide.Side == esStressPoint ? ElemSide.Elem : 0;
}

int TPlotRecSymbol::SubItemCount() const
{
    // Relies on the order of TSymbol: fixities must stay contiguous from symXFixation to
    // symRoxFix.
    const bool IsFixity = SymbolType >= symXFixation && SymbolType <= symRoxFix;
    const bool IsNode = SymbolType == symNode || SymbolType == symPipe;
    return IsFixity || (IsNode && ElemSide.IsNone()) ? 0 : 1;
}

QString TPlotRecSymbol::ShortDescription(int) const
{
    if (ElemSide.Side != esNode && ElemSide.Side != esStressPoint)
        return ElemSide.ShortDescription();
    return TranslateText(ElemSide.Side == esNode ? "Node" : "Stress point") + u' ' + QString::number(ID());
}
