#pragma once

#include "render/gl/BatchDrawer.h"

#include <QOpenGLFunctions_1_1>

// Levels 1 to 4: the fixed-function pipeline. The derived classes differ only in how they send vertices.
class TFixedFunctionDrawer : public TBatchDrawer
{
public:
    // UsesLists: each batch is compiled into a display list.
    TFixedFunctionDrawer(QOpenGLContext& Context, bool UsesLists);

    void BeginFrame(const TFrame& Frame) override;
    void Draw(TBatch& Batch) override;
    void DrawLabels(const TBatchState& State, std::span<const float> Vectors,
                    std::span<const float> TexCoords, std::span<const std::uint32_t> Ids,
                    const QImage& Atlas) override;
    void EndFrame() override;

protected:
    // TexCoords has one per corner of a shading, and is empty otherwise.
    virtual void SendPlain(const TBatch& Batch, std::span<const float> TexCoords) = 0;
    virtual void SendShape(const TUnitShape& Shape) = 0;

    QOpenGLFunctions_1_1& Fixed;

private:
    void LoadMatrices(const TBatch& Batch);
    void DrawShading(TBatch& Batch);
    // Calls the display list of the batch, or sends its vertices.
    void DrawGeometry(TBatch& Batch);
    void Send(const TBatch& Batch);
    void SendInstances(const TBatch& Batch);

    bool FUsesLists;
};

class TImmediateDrawer : public TFixedFunctionDrawer
{
public:
    using TFixedFunctionDrawer::TFixedFunctionDrawer;

private:
    void SendPlain(const TBatch& Batch, std::span<const float> TexCoords) override;
    void SendShape(const TUnitShape& Shape) override;
};

class TArrayDrawer : public TFixedFunctionDrawer
{
public:
    using TFixedFunctionDrawer::TFixedFunctionDrawer;

private:
    void SendPlain(const TBatch& Batch, std::span<const float> TexCoords) override;
    void SendShape(const TUnitShape& Shape) override;
};
