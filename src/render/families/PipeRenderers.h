#pragma once

#include "render/families/ShapeRenderer.h"

// Beams, anchors and other line structures: cylinders whose radius follows the symbol size.
class TPlotRecPipeRenderer : public TRecordShapeRenderer<TPlotRecPipe>
{
public:
    using TRecordShapeRenderer::TRecordShapeRenderer;

private:
    void AddRecord(const TPlotRecPipe& Record, const TFrame& Frame) override;
};

// Cluster edges, drawn only where they lie on the silhouette.
class TPlotRecSoftClusterPipeRenderer : public TRecordShapeRenderer<TPlotRecSoftClusterPipe>
{
public:
    using TRecordShapeRenderer::TRecordShapeRenderer;

private:
    TKey KeyOf(const TFrame& Frame) const override;
    void AddRecord(const TPlotRecSoftClusterPipe& Record, const TFrame& Frame) override;
};

// Short cylinders in 3D, circles in 2D.
class TPlotRecDiskRenderer : public TRecordShapeRenderer<TPlotRecDisk>
{
public:
    using TRecordShapeRenderer::TRecordShapeRenderer;

private:
    TKey KeyOf(const TFrame& Frame) const override;
    void AddRecord(const TPlotRecDisk& Record, const TFrame& Frame) override;
};
