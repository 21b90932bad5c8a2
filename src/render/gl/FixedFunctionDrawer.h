#pragma once

#include "render/gl/BatchDrawer.h"

#include <QOpenGLFunctions_1_1>

// Levels 1 to 4: what OpenGL could do before it had shaders. The derived classes differ only in how corners
// reach the card.
class TFixedFunctionDrawer : public TBatchDrawer
{
public:
    // IsRecorded: what a batch sends is recorded in a display list and replayed.
    TFixedFunctionDrawer(QOpenGLContext& Context, bool IsRecorded);

    void BeginFrame(const TFrame& Frame) override;
    void Draw(TBatch& Batch) override;
    void DrawPictures(const TBatchState& State, std::span<const float> Vectors,
                      std::span<const float> TexCoords, std::span<const std::uint32_t> Ids,
                      const QImage& Atlas) override;
    void EndFrame() override;

protected:
    virtual void SendPlain(const TBatch& Batch) = 0;
    virtual void SendShape(const TUnitShape& Shape) = 0;

    QOpenGLFunctions_1_1& Fixed;

private:
    void Send(const TBatch& Batch);
    void SendInstances(const TBatch& Batch);

    bool FIsRecorded;
};

class TImmediateDrawer : public TFixedFunctionDrawer
{
public:
    using TFixedFunctionDrawer::TFixedFunctionDrawer;

private:
    void SendPlain(const TBatch& Batch) override;
    void SendShape(const TUnitShape& Shape) override;
};

class TArrayDrawer : public TFixedFunctionDrawer
{
public:
    using TFixedFunctionDrawer::TFixedFunctionDrawer;

private:
    void SendPlain(const TBatch& Batch) override;
    void SendShape(const TUnitShape& Shape) override;
};
