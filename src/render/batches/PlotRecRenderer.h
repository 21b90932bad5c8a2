#pragma once

#include "render/batches/Batch.h"
#include "render/batches/Frame.h"
#include "render/scene/PlotData.h"

#include <functional>

// The user's colour with a TColorIndex.
using TColorTable = std::function<TColor(int Index)>;

// What lies under a pixel: which item of the model, its hint text, and where on it the pixel is.
struct TPickedPlotRec
{
    T3DElemSide ElemSide;
    QString ShortDescription;
    std::optional<TSvkPoint> WorldPoint;
    int Distance = 0; // from the pixel asked for, in pixels
};

template <typename TRec> TPickedPlotRec DescribeRecord(const TRec& Record, int Index, const TPickRay& Ray)
{
    return {Record.SubItem(Index), Record.ShortDescription(Index), Record.PointOn(Index, Ray)};
}

// Describes the records of one type in one layer as batches and labels. There is a class per family of
// records; they know nothing of OpenGL. A new one is named in PlotRecRendererFactory.cpp and needs no change
// anywhere else. Its batches refer to the records, so it ends with them.
class TBasePlotRecRenderer
{
public:
    virtual ~TBasePlotRecRenderer() = default;

    std::vector<TBatch>& Batches() { return FBatches; }
    std::vector<TLabel>& Labels() { return FLabels; }
    // What item Index of batch Batch shows.
    virtual TPickedPlotRec ItemAt(int Batch, std::size_t Index, const TPickRay& Ray) const = 0;
    // Comes before every picture, for families that look different from each side or at each zoom. True when
    // there are other batches, items or labels than before. A batch that stays but gets other arrays must
    // reset what is Kept of it.
    virtual bool FollowCamera(const TFrame&) { return false; }

protected:
    std::vector<TBatch> FBatches;
    std::vector<TLabel> FLabels;
};

using TPlotRecRendererList = std::vector<std::unique_ptr<TBasePlotRecRenderer>>;

// The renderers of all families that have records in the layer. Is3D: by depth; flat views go by order.
TPlotRecRendererList MakePlotRecRenderers(const TPlotLayer& Layer, bool Is3D, const TColorTable& Colors);
