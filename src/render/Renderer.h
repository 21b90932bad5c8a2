#pragma once

#include "render/ProgressFuncs.h"
#include "render/batches/Frame.h"
#include "render/batches/PlotRecRenderer.h"
#include "render/camera/PlotWorld.h"

// What changed since the last frame. The first four mean that records are rebuilt.
enum TVisChangeModes : std::uint8_t {
    vcmAllChanged,
    vcmCrossSectionChanged,
    vcmSelectionChanged,
    vcmInteractionChanged,
    vcmCameraChanged,
    vcmZoomChanged
};
using TVisChangeModesSet = TEnumSet<TVisChangeModes, 6>;

// The objects that make up a view. They belong to its document and outlive its renderer.
struct TRenderedView
{
    TPlotData* PlotData = nullptr;
    TPlotWorld* PlotWorld = nullptr;
    const TPlotOutputSettings* PlotOutputSettings = nullptr;
    const TOpenGLRenderSettings* RenderSettings = nullptr;
    TColorTable Colors;
};

// Converts the scene of a view into batches and maps picking ids back to items. Uses no OpenGL and needs no
// display, so it also serves measuring and exporting.
class TRenderer
{
public:
    explicit TRenderer(TRenderedView View);
    virtual ~TRenderer() = default;
    TRenderer(const TRenderer&) = delete;
    TRenderer& operator=(const TRenderer&) = delete;

    const TRenderedView& View() const { return FView; }
    void SetPlotWorld(TPlotWorld& PlotWorld) { FView.PlotWorld = &PlotWorld; }
    // Reports slow drawing to the user; may be null.
    void SetProgressFuncs(TProgressFuncs* ProgressFuncs) { FProgressFuncs = ProgressFuncs; }

    // Of the next pass on the screen; lower while the user drags this view.
    TRenderQuality Quality() const { return FQuality; }
    void SetQuality(TRenderQuality Quality) { FQuality = Quality; }

    // Empties the layers that the change makes stale; then the builder fills them again. The layers in Keep
    // stay as they are, also on the GPU.
    void Prepare(const TVisChangeModesSet& Changes, const TPlotRecLayers& Keep = {});

    // Length in the model of a symbol of size 1. In 2D views symbols keep their size on the screen.
    double GetSymbolDrawFactor() const { return SymbolDrawFactor(*FView.PlotWorld); }

    // Device pixels per unit of an offset that follows the drawing.
    double DrawingScale() const { return DrawingScale(*FView.PlotWorld); }

    // Pixels count from the upper left corner of the drawing, in pixels of the device.
    std::optional<QPoint> WorldToClient(const TSvkPoint& World) const;
    // A point in line with a pixel, whatever is drawn there: half way through the view, or in the plane of a
    // 2D view. It places what is drawn over the model. A tool finds the place under the mouse with
    // TPickedPlace.
    std::optional<TSvkPoint> ClientToWorldNoHit(int X, int Y) const;
    // The line of sight through a pixel.
    std::optional<TPickRay> PickRay(int X, int Y) const;

protected:
    TProgressFuncs* ProgressFuncs() const { return FProgressFuncs; }

    // Describes the records of a layer. Override it for families that only some views have.
    virtual TPlotRecRendererList MakeRenderers(const TPlotLayer& Layer, bool Is3D) const;

    // A batch that is part of the scene, with what is needed to order and name it.
    struct TPlacedBatch
    {
        TBasePlotRecRenderer* Renderer;
        int Index; // in the renderer
        TPlotRecLayer Layer;
        TBatch& Batch() const { return Renderer->Batches()[Index]; }
    };

    // Rebuilds the batches of the layers that changed. Returns true when the id buffer is stale; a hover
    // highlight cannot be picked and does not make it so.
    bool UpdateBatches();
    // The same for the families that depend on the camera or the symbol size. Call it before every frame.
    bool FollowCamera(const TFrame& Frame);
    // In drawing order: opaque, transparent, then what ignores depth; within these by layer and order.
    std::span<const TPlacedBatch> PlacedBatches() const { return FPlacedBatches; }
    std::span<const TLabel* const> Labels() const { return FLabels; }
    // Without those of layerTopMost.
    std::span<const TLabel* const> ModelLabels() const { return Labels().first(FModelLabelCount); }
    // Whether layerTopMost has anything that can be picked.
    bool HasPickableTopMost() const;
    // The item with an id of the id buffer. Id 0 is the background.
    std::optional<TPickedPlotRec> FindById(std::uint32_t Id, const TPickRay& Ray) const;

    TFrame MakeFrame(const TPlotWorld& PlotWorld, TRenderQuality Quality, double PixelRatio) const;

private:
    struct TLayer
    {
        std::optional<TPlotLayer::TRevision> Revision;
        TPlotRecRendererList Renderers;
        int RecordCount = 0; // in 2D views the records share the depth range of the layer
    };

    double SymbolDrawFactor(const TPlotWorld& PlotWorld) const;
    static double DrawingScale(const TPlotWorld& PlotWorld);
    int Precision(const TPlotWorld& PlotWorld, TRenderQuality Quality) const;
    // Calls PlaceBatches when Change returns true. After an exception the next frame rebuilds everything.
    template <typename F> void ChangeBatches(F Change);
    void PlaceBatches();

    TRenderedView FView;
    TRenderQuality FQuality = rqNormal;
    TProgressFuncs* FProgressFuncs = nullptr;
    std::array<TLayer, PlotRecLayerCount> FLayers;
    bool FIs3D = true; // what the renderers were made for
    std::vector<TPlacedBatch> FPlacedBatches;
    std::vector<const TLabel*> FLabels;
    std::size_t FModelLabelCount = 0;
    // Those that can be picked.
    std::vector<TPlacedBatch> FBatchesById;
    std::vector<const TLabel*> FLabelsById;
};
