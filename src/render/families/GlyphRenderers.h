#pragma once

#include "render/families/ShapeRenderer.h"

// A box, sphere or rounded cube of a given size at each point of a grid.
class TPlotRecPositionGlyphRenderer : public TRecordShapeRenderer<TPlotRecPositionGlyph>
{
public:
    using TRecordShapeRenderer::TRecordShapeRenderer;

private:
    TKey KeyOf(const TFrame&) const override { return {}; }
    void AddRecord(const TPlotRecPositionGlyph& Record, const TFrame& Frame) override;
};

// Superquadrics along three axes, whatever the glyph type. A glyph of one colour is as large as its values.
// One of three colours is as large as a symbol and shows the anisotropy of its values by its roundness.
class TPlotRecDirectionGlyphRenderer : public TRecordShapeRenderer<TPlotRecDirectionGlyph>
{
public:
    using TRecordShapeRenderer::TRecordShapeRenderer;

private:
    void AddRecord(const TPlotRecDirectionGlyph& Record, const TFrame& Frame) override;
};
