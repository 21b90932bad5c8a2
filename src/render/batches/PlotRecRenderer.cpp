/*
 * Small helpers translate the flags of a record into the state, passes and line width of its
 * batch.
 */
#include "render/batches/PlotRecRenderer.h"

TBatchState StateOf(const TPlotRec& Record)
{
    TBatchState State{.IsTransparent = Record.IsTransparent,
                      .TestsDepth = Record.IsDepthSensitive,
                      .WritesDepth = Record.WritesDepth()};
    // This is below the default of 2, so a selected face wins over unselected ones in the same
    // plane.
    if (Record.IsSelected)
        State.PolygonOffset = -1;
    return State;
}

TRenderPasses WithPicking(TRenderPasses Passes, const TPlotRec& Record)
{
    return Record.ElemSide.IsNone() ? Passes : Passes.Include(rqPicking);
}

float PenWidth(const TPlotRec& Record)
{
    return Record.LineWidth > 0 ? float(Record.LineWidth) : 1;
}
