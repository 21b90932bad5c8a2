/*
 * Draws diagrams of values along segments, each end standing off its base by its scaled value. The
 * distribution methods split a segment where the sign changes, then fill the pieces and draw their
 * lines; envelopes are drawn as one quad between two values. The lines across the diagram are
 * gathered in FCrossLines and thinned out in the destructor, so a diagram is complete only once
 * its drawer is destroyed. The context must outlive the drawer.
 */
#include "builders/drawers/Distributions.h"

#include "builders/glyphs/Spacing.h"

namespace {

// A smaller value has no sign.
constexpr double SignTolerance = 1e-15;

bool HasSignChange(double A, double B)
{
    // Both values must exceed the tolerance, so -1e-16 against 5 is no change and gives no sliver
    // of a piece.
    return std::abs(A) > SignTolerance && std::abs(B) > SignTolerance && (A < 0) != (B < 0);
}

// The place between two ends with different values at which the value is Value.
TDistributionEnd GetIntervalPoints(const TDistributionEnd& A, const TDistributionEnd& B, double Value)
{
    // The values must differ, or this divides by zero. Between 2 and 6 the value 3 lies at a share
    // of 0.25.
    const double Share = (Value - A.Value) / (B.Value - A.Value);
    return {A.Base + Share * (B.Base - A.Base), A.Direction + Share * (B.Direction - A.Direction), Value};
}

// Calls Draw for the segment, or for its two pieces if the value changes its sign.
template <typename F> void ForEachPiece(const TDistributionEnd& A, const TDistributionEnd& B, F Draw)
{
    // One NaN or infinite end drops the whole segment.
    if (!std::isfinite(A.Value) || !std::isfinite(B.Value))
        return;
    if (!HasSignChange(A.Value, B.Value))
        return Draw(A, B);
    // For 2 and -6 the share is (0 - 2) / (-6 - 2) = 0.25, a quarter of the way from A. Each piece
    // keeps the direction of its own end throughout, so bands cut from it don't turn.
    const TSvkPoint ZeroCrossing = GetIntervalPoints(A, B, 0).Base;
    Draw(A, TDistributionEnd{ZeroCrossing, A.Direction, 0});
    Draw(TDistributionEnd{ZeroCrossing, B.Direction, 0}, B);
}

} // namespace

// Both records are added at once, even if nothing is drawn later. A given style replaces the scale
// group of the display and the colours, except in contoured diagrams and envelopes.
TDistributionDrawer::TDistributionDrawer(const TPlotContext& Context, const std::optional<TStyle>& Style)
    : FContext(Context), FStyle(Style), FTris(Context.PlotData.AddPlotRecTris(layerGeo, false, true)),
      FLines(Context.PlotData.AddPlotRecLinePieces(layerGeo))
{
}

// Where elements meet without a jump, one line in a few pixels is enough: more would cover the filling.
TDistributionDrawer::~TDistributionDrawer()
{
    TSpacing Spacing(FContext.MeshDiagonal());
    // Sorting brings lines with the same base place together, which the grouping below depends on.
    // For the places P, P, Q the groups are [0, 2) and [2, 3).
    std::ranges::stable_sort(FCrossLines, {},
                             [&](const TCrossLine& Line) { return Spacing.PlaceOf(Line.Base); });
    for (std::size_t First = 0, End; First < FCrossLines.size(); First = End) {
        const TCrossLine& Line = FCrossLines[First];
        for (End = First + 1;
             End < FCrossLines.size() && Spacing.PlaceOf(FCrossLines[End].Base) == Spacing.PlaceOf(Line.Base);
             ++End) {
        }
        const auto HasSameTip = [&](const TCrossLine& Other) {
            return Spacing.PlaceOf(Other.Tip) == Spacing.PlaceOf(Line.Tip);
        };
        const auto Here = std::span(FCrossLines).subspan(First, End - First);
        // Equal tips mean that the value doesn't jump here, and one line is drawn if the spacing
        // has room. A single line, as at the end of a diagram, or one at a jump is drawn
        // regardless of the spacing.
        if (Here.size() > 1 && std::ranges::all_of(Here, HasSameTip)) {
            if (Spacing.Takes(Line.Base))
                FLines.AddLine(Line.Base, Line.Tip, Line.Color);
            continue;
        }
        for (const TCrossLine& Other : Here)
            FLines.AddLine(Other.Base, Other.Tip, Other.Color);
    }
}

TSvkPoint TDistributionDrawer::Tip(const TDistributionEnd& End) const
{
    const TDisplayManager& Display = FContext.DisplayManager;
    // The sign stays in the product, so a negative value lies on the other side of the base, and 0
    // gives the base itself.
    return End.Base + Display.ScaleFactors().ScaleVector(
                          FStyle ? FStyle->ScaleGroup : Display.GetScaleGroup(), End.Value * End.Direction);
}

TColor TDistributionDrawer::GetDistributionColor(const TDistributionEnd& A, const TDistributionEnd& B) const
{
    if (FStyle)
        return FStyle->Line;
    // The smaller value suffices because a piece doesn't change its sign: 0 and -4 give the
    // negative colour, 0 and 4 the positive one.
    return FContext.Color(std::min(A.Value, B.Value) < -SignTolerance ? clNegative : clPositive);
}

void TDistributionDrawer::Fill(const TDistributionEnd& A, const TDistributionEnd& B, TColor Color,
                               const T3DElemSide& Item)
{
    // At a value of 0 the tip falls on the base, so a triangle remains, or nothing if both are 0.
    // The exact comparison works at a crossing because ForEachPiece puts a plain 0 there.
    if (A.Value != 0 && B.Value != 0)
        FTris.AddQuad(A.Base, Tip(A), Tip(B), B.Base, Color, Item);
    else if (A.Value != 0 || B.Value != 0)
        FTris.AddTri(A.Base, Tip(A.Value != 0 ? A : B), B.Base, Color, Item);
}

// Each band covers the stretch of the piece in which the value lies in its interval.
void TDistributionDrawer::FillBands(const TDistributionEnd& A, const TDistributionEnd& B,
                                    const T3DElemSide& Item)
{
    const TContourIntervalArray& Intervals = FContext.Legend.ContourIntervalArray();
    // A constant value is handled apart, since GetIntervalPoints can't divide by a difference of
    // 0. A value without a colour in the legend isn't filled.
    if (A.Value == B.Value) {
        constexpr TColor Outside = -1;
        if (const TColor Color = FContext.Legend.GetValueColor(A.Value, Outside); Color != Outside)
            Fill(A, B, Color, Item);
        return;
    }
    const bool Rises = A.Value < B.Value;
    const TDistributionEnd &Low = Rises ? A : B, &High = Rises ? B : A;
    for (const TContourInterval& Interval : Intervals) {
        if (Interval.High <= Low.Value || Interval.Low >= High.Value)
            continue;
        // The interval is clipped to the piece: for A = 1, B = 5 and an interval from 2 to 4, the
        // band runs from a share of 0.25 to 0.75.
        const TDistributionEnd From = Interval.Low > Low.Value ? GetIntervalPoints(A, B, Interval.Low) : Low;
        const TDistributionEnd To =
            Interval.High < High.Value ? GetIntervalPoints(A, B, Interval.High) : High;
        // From is the lower end, so for falling values the two are swapped. The band then runs
        // from A to B like an undivided filling.
        Fill(Rises ? From : To, Rises ? To : From, Interval.Color, Item);
    }
}

void TDistributionDrawer::Outline(const TDistributionEnd& A, const TDistributionEnd& B, TColor Color)
{
    // These lines wait for the destructor, which has to see the neighbouring segments to find
    // jumps.
    for (const TDistributionEnd& End : {A, B})
        if (End.Value != 0)
            FCrossLines.push_back({End.Base, Tip(End), Color});
    if (A.Value != 0 || B.Value != 0)
        FLines.AddLine(Tip(A), Tip(B), Color);
    FLines.AddLine(B.Base, A.Base, Color);
}

void TDistributionDrawer::DrawDistributionFilled(const TDistributionEnd& A, const TDistributionEnd& B,
                                                 const T3DElemSide& Item)
{
    ForEachPiece(A, B, [&](const TDistributionEnd& From, const TDistributionEnd& To) {
        Fill(From, To, FStyle ? FStyle->Fill : GetDistributionColor(From, To), Item);
        Outline(From, To, FStyle ? FStyle->Line : FContext.Color(clForcesContour));
    });
}

void TDistributionDrawer::DrawDistributionContoured(const TDistributionEnd& A, const TDistributionEnd& B,
                                                    const T3DElemSide& Item)
{
    // The filling comes from the legend and the outline from the display, so a style affects only
    // the scale here.
    ForEachPiece(A, B, [&](const TDistributionEnd& From, const TDistributionEnd& To) {
        FillBands(From, To, Item);
        Outline(From, To, FContext.Color(clForcesContour));
    });
}

void TDistributionDrawer::DrawDistributionOutline(const TDistributionEnd& A, const TDistributionEnd& B)
{
    ForEachPiece(A, B, [&](const TDistributionEnd& From, const TDistributionEnd& To) {
        Outline(From, To, GetDistributionColor(From, To));
    });
}

void TDistributionDrawer::DrawDistributionLine(const TDistributionEnd& A, const TDistributionEnd& B)
{
    // Both pieces reach the base at a crossing, so the line stays connected while its colour
    // changes.
    ForEachPiece(A, B, [&](const TDistributionEnd& From, const TDistributionEnd& To) {
        FLines.AddLine(Tip(From), Tip(To), GetDistributionColor(From, To));
    });
}

// ---- Envelopes ----

std::optional<std::array<TSvkPoint, 4>> TDistributionDrawer::EnvelopeCorners(const TEnvelopeEnd& A,
                                                                             const TEnvelopeEnd& B) const
{
    for (const double Value : {A.Value1, A.Value2, B.Value1, B.Value2})
        if (!std::isfinite(Value))
            return {};
    // The corners go around the quad, up one end and back down the other, so that consecutive ones
    // share an edge.
    return std::array{Tip({A.Base, A.Direction, A.Value2}), Tip({A.Base, A.Direction, A.Value1}),
                      Tip({B.Base, B.Direction, B.Value1}), Tip({B.Base, B.Direction, B.Value2})};
}

void TDistributionDrawer::DrawEnvelopeFilled(const TEnvelopeEnd& A, const TEnvelopeEnd& B,
                                             const T3DElemSide& Item)
{
    if (const auto Corners = EnvelopeCorners(A, B)) {
        const auto& [P2, P1, Q1, Q2] = *Corners;
        FTris.AddQuad(P2, P1, Q1, Q2, FContext.Color(clEnvelope), Item);
    }
    // Called outside the test, as the outline checks the corners itself.
    DrawEnvelopeOutline(A, B);
}

void TDistributionDrawer::DrawEnvelopeOutline(const TEnvelopeEnd& A, const TEnvelopeEnd& B)
{
    // The remainder closes the loop: corner 3 connects to corner 0.
    if (const auto Corners = EnvelopeCorners(A, B))
        for (int Corner = 0; Corner < 4; ++Corner)
            FLines.AddLine((*Corners)[Corner], (*Corners)[(Corner + 1) % 4], FContext.Color(clEnvelopeLine));
}
