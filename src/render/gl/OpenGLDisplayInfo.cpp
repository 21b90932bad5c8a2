/*
 * Collects the statistics of a view's last frame. DisplayInfo() walks the placed batches for
 * lines, areas and GPU caches, takes symbols and arrows from the plot records, and then adds
 * memory and camera data. What does not apply keeps its default.
 */
#include "render/gl/OpenGLDisplayInfo.h"

#include "render/gl/OpenGLRenderer.h"

#include <set>

namespace {

// The fold expression calls Add once per type in TRecs, so a single walk over the layers sums them
// all.
template <typename... TRecs> std::int64_t CountItems(const TPlotData& Scene)
{
    std::int64_t Count = 0;
    const auto Add = [&](const auto& Records) {
        for (const auto& Record : Records)
            Count += Record.ItemCount();
    };
    for (int Layer = 0; Layer < PlotRecLayerCount; ++Layer)
        (..., Add(Scene.Layer(TPlotRecLayer(Layer)).Records<TRecs>()));
    return Count;
}

void AddMemory(TOpenGLDisplayInfo& Info)
{
    constexpr GLenum TotalMemory = 0x9048, FreeMemory = 0x9049;
    QOpenGLContext* Context = QOpenGLContext::currentContext();
    if (!Context || !Context->hasExtension("GL_NVX_gpu_memory_info"))
        return;
    Context->functions()->glGetIntegerv(TotalMemory, &Info.TotalMemory);
    Context->functions()->glGetIntegerv(FreeMemory, &Info.FreemMemory);
    // Stays false if the driver left the total at 0.
    Info.HasMemoryInfo = Info.TotalMemory > 0;
}

void AddCamera(TOpenGLDisplayInfo& Info, const TPlotWorld& World)
{
    Info.ScreenX = World.DrawingWidth();
    Info.ScreenY = World.DrawingHeight();
    // For another kind of world the cast gives null, and the camera fields stay at their defaults.
    if (const auto* Camera = dynamic_cast<const TPlotWorldGimbleLock*>(&World)) {
        Info.CameraPos = Camera->CamPosition();
        Info.LookAtPos = Camera->LookAtPoint();
        Info.VUV = Camera->VUV();
        Info.FOV = Camera->FOV();
        Camera->GetClipPlanes(Info.ClipNear, Info.ClipFar);
    }
}

} // namespace

TOpenGLDisplayInfo TOpenGLRenderer::DisplayInfo() const
{
    TOpenGLDisplayInfo Info;
    Info.Elapsed = FElapsed;
    const bool UsesBuffers = FHardwareMode >= 5;
    // A set, because one renderer may have placed several batches.
    std::set<const TBasePlotRecRenderer*> Renderers;
    for (const TPlacedBatch& Placed : PlacedBatches()) {
        const TBatch& Batch = Placed.Batch();
        Renderers.insert(Placed.Renderer);
        const bool IsShown = Batch.Passes.Has(rqNormal);
        if (IsShown && !Batch.Shape)
            (Batch.Primitive == prTriangles ? Info.AreaCount : Info.LineCount) += Batch.ItemCount();
        // Tests for equality: a batch that serves picking and another pass counts as a normal one.
        // For example, a cached batch for picking alone adds to SelectCallListsCount in mode 4,
        // and to SelectVBOCount in mode 5.
        if (Batch.GpuCache && Batch.Passes == TRenderPasses{rqPicking})
            ++(UsesBuffers ? Info.SelectVBOCount : Info.SelectCallListsCount);
        else if (Batch.GpuCache)
            ++(UsesBuffers ? Info.VBOCount : Info.CallListsCount);
    }
    Info.RendererCount = int(Renderers.size());
    const TPlotData& Scene = *View().PlotData;
    Info.SymbolCount =
        CountItems<TPlotRecSymbolCollection, TPlotRecSymbol, TPlotRecPositionGlyph, TPlotRecDirectionGlyph>(
            Scene);
    Info.ArrowCount = CountItems<TPlotRecArrows, TPlotRecArrow, TPlotRecRotationArrow>(Scene);
    AddMemory(Info);
    AddCamera(Info, *View().PlotWorld);
    return Info;
}
