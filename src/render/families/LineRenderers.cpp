#include "render/families/LineRenderers.h"

TPlotRecLinePiecesRenderer::TPlotRecLinePiecesRenderer(const std::deque<TPlotRecLinePieces>& Records)
{
    for (const TPlotRecLinePieces& Record : Records) {
        TBatch& Batch = FBatches.emplace_back();
        Batch.State = StateOf(Record);
        Batch.State.DrawsOverEqualDepth = Record.ElemSide.Side == esPhreaticSurface;
        Batch.State.LineWidth = PenWidth(Record);
        Batch.Passes = {rqNormal, rqBetter};
        Batch.Origin = Record.Origin();
        Batch.Primitive = prLines;
        Batch.Vectors = Record.Vectors();
        Batch.Colors = Record.Colors();
        Batch.Alpha = Record.Alpha();
        Batch.Order = Record.Order;
    }
}

TPlotRecLineRenderer::TPlotRecLineRenderer(const std::deque<TPlotRecLine>& Records, bool Is3D)
    : TJoiningRenderer(Is3D)
{
    for (const TPlotRecLine& Record : Records) {
        const TBatchState State{.IsTransparent = Record.IsTransparent,
                                .LineWidth = PenWidth(Record),
                                .LineStyle = Record.LineStyle};
        TRenderPasses Passes{rqNormal, rqBetter};
        // While a 2D view moves, the outlines of the clusters stay visible.
        if (!Is3D && Record.ElemSide.Side == esClusterBorder)
            Passes.Include(rqLower);
        TGroup& Group = AddRecord(Record, State, WithPicking(Passes, Record));
        AddPoint(Group, Record.StartPoint);
        AddPoint(Group, Record.EndPoint);
    }
    Finish(prLines);
}
