#pragma once

#include "render/batches/Batch.h"
#include "render/batches/Frame.h"
#include "render/scene/PlotData.h"

#include <concepts>
#include <functional>

// Returns the user's colour for a TColorIndex.
using TColorTable = std::function<TColor(int Index)>;

// What lies under a pixel: which item of the model, its hint text, and where on it the pixel is.
struct TPickedPlotRec
{
    T3DElemSide ElemSide;
    QString ShortDescription;
    std::optional<TSvkPoint> WorldPoint;
    std::optional<std::array<TSvkPoint, 2>> PipeEnds = {}; // start and end point, when it is a pipe
    int Distance = 0;                                      // from the pixel asked for, in pixels
};

template <typename TRec> TPickedPlotRec DescribeRecord(const TRec& Record, int Index, const TPickRay& Ray)
{
    TPickedPlotRec Picked{Record.SubItem(Index), Record.ShortDescription(Index), Record.PointOn(Index, Ray)};
    if constexpr (std::derived_from<TRec, TPlotRecPipe>)
        Picked.PipeEnds = {Record.StartPoint, Record.EndPoint};
    return Picked;
}

// The record's transparency and depth flags. A selected record is pulled towards the viewer.
TBatchState StateOf(const TPlotRec& Record);
// Adds the picking pass when the record shows an item of the model.
TRenderPasses WithPicking(TRenderPasses Passes, const TPlotRec& Record);
// The record's line width in pixels; 0 means one pixel.
float PenWidth(const TPlotRec& Record);

// Describes the records of one type in one layer as batches and labels, without using OpenGL. There is one
// class per family of records, in families/, listed in PlotRecRendererFactory.cpp. Its batches refer to the
// records, so it must not be drawn after they have changed.
class TBasePlotRecRenderer
{
public:
    virtual ~TBasePlotRecRenderer() = default;

    std::vector<TBatch>& Batches() { return FBatches; }
    std::vector<TLabel>& Labels() { return FLabels; }
    // What item Index of batch Batch shows. Called only for batches of the picking pass.
    virtual TPickedPlotRec ItemAt(int /*Batch*/, std::size_t /*Index*/, const TPickRay&) const { return {}; }
    // Called before every frame, for families that depend on the camera or the symbol size. Returns true when
    // the batches or labels were rebuilt. A batch that stays but gets other arrays must reset its GpuCache.
    virtual bool FollowCamera(const TFrame&) { return false; }

protected:
    std::vector<TBatch> FBatches;
    std::vector<TLabel> FLabels;
};

using TPlotRecRendererList = std::vector<std::unique_ptr<TBasePlotRecRenderer>>;

// The renderers of all families that have records in the layer.
TPlotRecRendererList MakePlotRecRenderers(const TPlotLayer& Layer, bool Is3D, const TColorTable& Colors);
