#pragma once

#include "builders/PlotContext.h"

// One end of a segment of a structure or cut line, with the value to draw there.
struct TDistributionEnd
{
    TSvkPoint Base;
    TSvkPoint Direction; // in which a positive value is drawn
    double Value = 0;
};

// The same with the values of the two envelope curves.
struct TEnvelopeEnd
{
    TSvkPoint Base;
    TSvkPoint Direction;
    double Value1 = 0, Value2 = 0;
};

// Draws results along a line as diagrams, segment by segment, in layerGeo. Each value is an offset from the
// line, scaled by the view's factor. A segment with a NaN or infinite value is left out.
class TDistributionDrawer
{
public:
    // For diagrams of something other than the displayed quantity. Without it, the colours follow the sign.
    struct TStyle
    {
        TScaleGroup ScaleGroup;
        TColor Fill, Line;
    };

    explicit TDistributionDrawer(const TPlotContext& Context, const std::optional<TStyle>& Style = {});
    ~TDistributionDrawer(); // draws the lines across the diagrams
    TDistributionDrawer(const TDistributionDrawer&) = delete;
    TDistributionDrawer& operator=(const TDistributionDrawer&) = delete;

    // Filled in the colours of the signs, or in the bands of the legend; both outlined.
    void DrawDistributionFilled(const TDistributionEnd& A, const TDistributionEnd& B,
                                const T3DElemSide& Item = {});
    void DrawDistributionContoured(const TDistributionEnd& A, const TDistributionEnd& B,
                                   const T3DElemSide& Item = {});
    // In the colours of the signs: the whole outline, or only the curve.
    void DrawDistributionOutline(const TDistributionEnd& A, const TDistributionEnd& B);
    void DrawDistributionLine(const TDistributionEnd& A, const TDistributionEnd& B);

    // The band between two curves.
    void DrawEnvelopeFilled(const TEnvelopeEnd& A, const TEnvelopeEnd& B, const T3DElemSide& Item = {});
    void DrawEnvelopeOutline(const TEnvelopeEnd& A, const TEnvelopeEnd& B);

private:
    TSvkPoint Tip(const TDistributionEnd& End) const;
    // In order around the band; nullopt if a value is not finite.
    std::optional<std::array<TSvkPoint, 4>> EnvelopeCorners(const TEnvelopeEnd& A,
                                                            const TEnvelopeEnd& B) const;
    TColor GetDistributionColor(const TDistributionEnd& A, const TDistributionEnd& B) const;
    // For a piece without a change of sign.
    void Fill(const TDistributionEnd& A, const TDistributionEnd& B, TColor Color, const T3DElemSide& Item);
    void FillBands(const TDistributionEnd& A, const TDistributionEnd& B, const T3DElemSide& Item);
    void Outline(const TDistributionEnd& A, const TDistributionEnd& B, TColor Color);

    // From a structure to the tip of its diagram.
    struct TCrossLine
    {
        TSvkPoint Base, Tip;
        TColor Color;
    };

    const TPlotContext& FContext;
    const std::optional<TStyle> FStyle;
    std::vector<TCrossLine> FCrossLines;
    TPlotRecTris& FTris;
    TPlotRecLinePieces& FLines;
};
