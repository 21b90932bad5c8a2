/*
 * Line records become batches in two ways. Line pieces get one batch per record, which refers to
 * the record's own arrays, so the records must outlive it. Single lines are collected instead:
 * each goes with its state and passes to AddRecord, adds its two end points to the group that this
 * returns, and Finish follows once after the last record.
 */
#include "render/batches/LineRenderers.h"

namespace {
// What has no width is drawn one pixel wide.
float PenWidth(const TPlotRec& Record)
{
    return Record.LineWidth > 0 ? float(Record.LineWidth) : 1;
}
} // namespace

TPlotRecLinePiecesRenderer::TPlotRecLinePiecesRenderer(const std::deque<TPlotRecLinePieces>& Records)
{
    for (const TPlotRecLinePieces& Record : Records) {
        TBatch& Batch = FBatches.emplace_back();
        Batch.State = {.IsTransparent = Record.IsTransparent,
                       .TestsDepth = Record.IsDepthSensitive,
                       .WritesDepth = Record.WritesDepth(),
                       .DrawsOverEqualDepth = Record.ElemSide.Side == esPhreaticSurface,
                       .LineWidth = PenWidth(Record)};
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
        // While a flat view moves, the outlines of the clusters stay visible.
        if (!Is3D && Record.ElemSide.Side == esClusterBorder)
            Passes.Include(rqLower);
        if (!Record.ElemSide.IsNone())
            Passes.Include(rqPicking);
        TGroup& Group = AddRecord(Record, State, Passes);
        // prLines reads its corners in pairs, so each record must add exactly two points; an odd
        // number would shift the lines that follow in the group.
        AddPoint(Group, Record.StartPoint);
        AddPoint(Group, Record.EndPoint);
    }
    Finish(prLines);
}
