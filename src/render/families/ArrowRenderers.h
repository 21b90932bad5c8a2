#pragma once

#include "render/families/ShapeRenderer.h"

// Vector fields: one instanced arrow per set. Zooming rebuilds nothing.
class TPlotRecArrowsRenderer : public TBasePlotRecRenderer
{
public:
    TPlotRecArrowsRenderer(const std::deque<TPlotRecArrows>& Records, bool Is3D);

private:
    struct TArrows
    {
        std::vector<TSymbolInstance> Instances;
        std::vector<TShapeAxes> Axes;
    };
    void AddArrows(const TPlotRecArrows& Record, std::span<const int> Indices, double Spacing, bool Is3D);

    std::deque<TArrows> FArrows;
};

// Single arrows: a cylinder and a cone in 3D, a line and a triangle in 2D.
class TPlotRecArrowRenderer : public TRecordShapeRenderer<TPlotRecArrow>
{
public:
    using TRecordShapeRenderer::TRecordShapeRenderer;

private:
    TKey KeyOf(const TFrame& Frame) const override;
    void AddRecord(const TPlotRecArrow& Record, const TFrame& Frame) override;
    void Add2D(const TPlotRecArrow& Record, const TFrame& Frame);
    void Add3D(const TPlotRecArrow& Record, const TFrame& Frame);
};

// Circular arrows in the X-Y plane.
class TPlotRecRotationArrowRenderer : public TRecordShapeRenderer<TPlotRecRotationArrow>
{
public:
    using TRecordShapeRenderer::TRecordShapeRenderer;

private:
    void AddRecord(const TPlotRecRotationArrow& Record, const TFrame& Frame) override;
};

// Curved arrows in space: an arc of tube segments with a cone at each end.
class TPlotRecTorusSegmentWithArrowsRenderer : public TRecordShapeRenderer<TPlotRecTorusSegmentWithArrows>
{
public:
    using TRecordShapeRenderer::TRecordShapeRenderer;

private:
    void AddRecord(const TPlotRecTorusSegmentWithArrows& Record, const TFrame& Frame) override;
};
