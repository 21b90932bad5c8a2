#pragma once

#include "render/families/ShapeRenderer.h"

// The number that a face shows; "#" separates two lines. Empty when the item has no such number.
QString AreaText(const T3DElemSide& ElemSide, TMaterialInfoText MaterialInfoText);

// The circle on a face into which its text must fit.
struct TTextCircle
{
    TSvkPoint Center;
    double Radius = 0;
    TSvkPoint Normal; // unit vector out of the front of the face
};
// None for a degenerate face.
std::optional<TTextCircle> TextCircleOf(const TPlotRecTriText& Record);
std::optional<TTextCircle> TextCircleOf(const TPlotRecQuadText& Record);
// The unit vector in a face with this normal towards the top of its text.
TSvkPoint TextUpDirection(const TSvkPoint& Normal, TElementType Side, bool IsZUp);

// Writes numbers flat on triangles or quadrilaterals, readable from their front; in 2D always from the
// viewer's side. Only texts that are in view and more than a speck are built, each time the camera has come
// to rest.
template <typename TRec> class TAreaTextRenderer : public TRecordShapeRenderer<TRec>
{
public:
    using TRecordShapeRenderer<TRec>::TRecordShapeRenderer;

private:
    TShapeRenderer::TKey KeyOf(const TFrame& Frame) const override { return this->KeyOfView(Frame); }
    void AddRecord(const TRec& Record, const TFrame& Frame) override;
    void AddText(const QString& Text, const TTextCircle& Circle, TElementType Side, const TFrame& Frame);
};

using TPlotRecTriTextRenderer = TAreaTextRenderer<TPlotRecTriText>;
using TPlotRecQuadTextRenderer = TAreaTextRenderer<TPlotRecQuadText>;
