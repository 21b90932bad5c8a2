#pragma once

#include "render/families/ShapeRenderer.h"

// Nodes, stress points and plastic points by the million: one instanced shape per collection.
class TPlotRecSymbolCollectionRenderer : public TBasePlotRecRenderer
{
public:
    TPlotRecSymbolCollectionRenderer(const std::deque<TPlotRecSymbolCollection>& Records, bool Is3D);
    TPickedPlotRec ItemAt(int Batch, std::size_t Index, const TPickRay& Ray) const override;
    // Turns plastic points upright.
    bool FollowCamera(const TFrame& Frame) override;

private:
    TBatch& AddBatch(const TPlotRecSymbolCollection& Record);
    // Where they would cover each other, most wait until the user zooms in.
    void AddPlasticPoints(const TPlotRecSymbolCollection& Record, bool Is3D);
    // In a flat view, so that dense dots leave the model visible.
    void KeepApart(TBatch& Batch);

    // By batch
    std::vector<const TPlotRecSymbolCollection*> FRecords;
    std::vector<std::vector<int>> FIndices; // of its symbols in the record; empty for all of them
    std::deque<std::vector<TSymbolInstance>> FOwnInstances;
};

// The labels of collections and their leader lines. Only those in view are built, each time the camera has
// come to rest.
class TPlotRecSymbolLabelRenderer : public TRecordShapeRenderer<TPlotRecSymbolCollection>
{
public:
    using TRecordShapeRenderer::TRecordShapeRenderer;

private:
    TKey KeyOf(const TFrame& Frame) const override { return KeyOfView(Frame); }
    void AddRecord(const TPlotRecSymbolCollection& Record, const TFrame& Frame) override;
};
