/*
 * Turns the record lists of a layer into renderers, chosen by record type. MakePlotRecRenderers
 * walks the lists, passes them to the overloads of TFactory and keeps the results that are not
 * null, so the renderers stand in the order in which ForEachList visits the lists.
 */
#include "render/LineRenderers.h"
#include "render/NodeRenderer.h"
#include "render/SurfaceRenderers.h"

namespace {
struct TFactory
{
    bool Is3D;
    const TColorTable& Colors;

    using TResult = std::unique_ptr<TBasePlotRecRenderer>;

    // To draw another record type, add an overload for its deque. An exact non-template match wins
    // over the template below, which otherwise accepts the type silently and returns null.
    TResult operator()(const std::deque<TPlotRecTris>& Records) const
    {
        return std::make_unique<TPlotRecTrisRenderer>(Records);
    }
    TResult operator()(const std::deque<TPlotRecTriangle>& Records) const
    {
        return std::make_unique<TPlotRecTriangleRenderer>(Records, Is3D);
    }
    TResult operator()(const std::deque<TPlotRecLinePieces>& Records) const
    {
        return std::make_unique<TPlotRecLinePiecesRenderer>(Records);
    }
    TResult operator()(const std::deque<TPlotRecLine>& Records) const
    {
        return std::make_unique<TPlotRecLineRenderer>(Records, Is3D);
    }
    TResult operator()(const std::deque<TPlotRecSymbolCollection>& Records) const
    {
        return std::make_unique<TPlotRecNodeCollectionRenderer>(Records, Is3D, Colors);
    }
    // Records without a renderer are not drawn.
    template <typename TRec> TResult operator()(const std::deque<TRec>&) const { return nullptr; }
};
} // namespace

TPlotRecRendererList MakePlotRecRenderers(const TPlotLayer& Layer, bool Is3D, const TColorTable& Colors)
{
    TPlotRecRendererList Result;
    const TFactory Factory{Is3D, Colors};
    Layer.ForEachList([&](const auto& Records) {
        // Null must stay out of the list, as TRenderer dereferences its entries unchecked.
        if (auto Renderer = Factory(Records))
            Result.push_back(std::move(Renderer));
    });
    return Result;
}
