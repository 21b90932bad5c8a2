#pragma once

#include "render/families/ShapeRenderer.h"

// Where the label of a node, stress point or support stands. In 3D a leader line runs from the symbol to the
// label.
struct TSymbolLabelPlace
{
    TSvkPoint Offset; // from the symbol, in multiples of the symbol draw factor
    Qt::Alignment Alignment;

    static TSymbolLabelPlace Of(TSymbol Symbol, double RelativeSize, const TSvkPoint& Normal,
                                const TFrame& Frame);
};

// Single symbols with their labels: nodes, stress points, plastic points, supports, anchors and fixities.
class TPlotRecSymbolRenderer : public TRecordShapeRenderer<TPlotRecSymbol>
{
public:
    using TRecordShapeRenderer::TRecordShapeRenderer;

private:
    void AddRecord(const TPlotRecSymbol& Record, const TFrame& Frame) override;
    void AddAnchor(const TPlotRecSymbol& Record, const TShapeStyle& Style, double Size);
    void AddFixity(const TPlotRecSymbol& Record, const TShapeStyle& Style, double Size, bool Is3D);
    void AddSymbolLabel(const TPlotRecSymbol& Record, const TShapeStyle& Style, const TFrame& Frame);
};
