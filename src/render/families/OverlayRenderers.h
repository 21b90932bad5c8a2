#pragma once

#include "render/families/ShapeRenderer.h"

// Free texts that face the screen: annotations, measurements.
class TPlotRecTextRenderer : public TBasePlotRecRenderer
{
public:
    explicit TPlotRecTextRenderer(const std::deque<TPlotRecText>& Records);
};

// The line or plane of each cross section with its letters. They appear on the screen only.
class TPlotRecCrossSecRenderer : public TRecordShapeRenderer<TPlotRecCrossSec>
{
public:
    using TRecordShapeRenderer::TRecordShapeRenderer;

private:
    void AddRecord(const TPlotRecCrossSec& Record, const TFrame& Frame) override;
};

// The scan line, with a sphere and a label at the extremes and at each crossing of a contour line.
class TPlotRecScanlineRenderer : public TRecordShapeRenderer<TPlotRecScanline>
{
public:
    using TRecordShapeRenderer::TRecordShapeRenderer;

private:
    TKey KeyOf(const TFrame& Frame) const override;
    void AddRecord(const TPlotRecScanline& Record, const TFrame& Frame) override;
    void AddMark(const TPlotRecScanline& Record, const TScanPoint& Point, const QString& Text, double Radius,
                 const TFrame& Frame);
};

// The axes in the lower right corner. They have a camera of their own that rotates with the view's.
class TPlotRecModelAxis3DRenderer : public TRecordShapeRenderer<TPlotRec3DModelAxis>
{
public:
    using TRecordShapeRenderer::TRecordShapeRenderer;
    bool FollowCamera(const TFrame& Frame) override;

private:
    TKey KeyOf(const TFrame&) const override { return {}; }
    void AddRecord(const TPlotRec3DModelAxis& Record, const TFrame& Frame) override;

    TViewTransform FCornerView;
};
