/*
 * Makes batches of line segments in two ways. Sets of segments pass their arrays on in ranges, one
 * batch per length group, while single lines are joined by state through the base class.
 */
#include "render/families/LineRenderers.h"

#include <ranges>

TPlotRecLinePiecesRenderer::TPlotRecLinePiecesRenderer(const std::deque<TPlotRecLinePieces>& Records)
{
    const auto AddBatch = [this](const TPlotRecLinePieces& Record, std::size_t First, std::size_t End) {
        TBatch& Batch = FBatches.emplace_back();
        Batch.State = StateOf(Record);
        Batch.State.DrawsOverEqualDepth = Record.ElemSide.Side == esPhreaticSurface;
        Batch.State.LineWidth = PenWidth(Record);
        Batch.Passes = {rqNormal, rqBetter};
        Batch.Origin = Record.Origin();
        Batch.Primitive = prLines;
        // A segment has six floats, two points of three coordinates, but one colour. Segments 2 up
        // to 5 take 18 floats from offset 12.
        Batch.Vectors = Record.Vectors().subspan(6 * First, 6 * (End - First));
        Batch.Colors = Record.Colors().subspan(First, End - First);
        Batch.Alpha = Record.Alpha();
        Batch.Order = Record.Order;
    };
    for (const TPlotRecLinePieces& Record : Records) {
        std::size_t End = Record.Count();
        if (Record.LengthGroups().empty())
            AddBatch(Record, 0, End);
        // A group runs up to the start of the next, so going backwards gives each its end. Groups
        // starting at 0 and 40 in a record of 100 give 40 to 100, then 0 to 40.
        for (const TLineLengthGroup& Group : Record.LengthGroups() | std::views::reverse) {
            AddBatch(Record, Group.First, End);
            FBatches.back().FadingLength = Group.Length;
            End = Group.First;
        }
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
        // Both points must follow before the next record is added, because AddPoint takes the
        // order from the last record of the group.
        TGroup& Group = AddRecord(Record, State, WithPicking(Passes, Record));
        AddPoint(Group, Record.StartPoint);
        AddPoint(Group, Record.EndPoint);
    }
    Finish(prLines);
}
