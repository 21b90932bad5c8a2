/*
 * Picks the renderers that the records of one plot layer need: each record type handled here gets
 * one renderer if it has any records, in the fixed order of the calls.
 */
#include "render/batches/LineRenderers.h"
#include "render/batches/NodeRenderer.h"
#include "render/batches/SurfaceRenderers.h"

namespace {
template <typename TFamily, typename TRec, typename... TArguments>
void Add(TPlotRecRendererList& List, const std::deque<TRec>& Records, const TArguments&... Arguments)
{
    if (!Records.empty())
        List.push_back(std::make_unique<TFamily>(Records, Arguments...));
}
} // namespace

// Records of a type that is missing here are not drawn.
TPlotRecRendererList MakePlotRecRenderers(const TPlotLayer& Layer, bool Is3D, const TColorTable& Colors)
{
    TPlotRecRendererList List;
    // The renderer refers to this deque instead of copying it, so the deque must outlive the
    // returned list.
    Add<TPlotRecTrisRenderer>(List, Layer.Records<TPlotRecTris>());
    Add<TPlotRecTriangleRenderer>(List, Layer.Records<TPlotRecTriangle>(), Is3D);
    Add<TPlotRecLinePiecesRenderer>(List, Layer.Records<TPlotRecLinePieces>());
    Add<TPlotRecLineRenderer>(List, Layer.Records<TPlotRecLine>(), Is3D);
    Add<TPlotRecNodeCollectionRenderer>(List, Layer.Records<TPlotRecSymbolCollection>(), Is3D, Colors);
    return List;
}
