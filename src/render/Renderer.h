#pragma once

#include "render/ProgressFuncs.h"
#include "render/batches/Frame.h"
#include "render/batches/PlotRecRenderer.h"
#include "render/camera/PlotWorld.h"

// What happened since the last picture. The first four mean that records are made anew.
enum TVisChangeModes : std::uint8_t {
    vcmAllChanged,
    vcmCrossSectionChanged,
    vcmSelectionChanged,
    vcmInteractionChanged,
    vcmCameraChanged,
    vcmZoomChanged
};
using TVisChangeModesSet = TEnumSet<TVisChangeModes, 6>;

// The objects that make up a view. They belong to its document and live longer than its renderer.
struct TRenderedView
{
    TPlotData* PlotData = nullptr;
    TPlotWorld* PlotWorld = nullptr;
    const TPlotOutputSettings* PlotOutputSettings = nullptr;
    const TOpenGLRenderSettings* RenderSettings = nullptr;
    TColorTable Colors;
};

// Turns the scene of a view into batches and knows which item each of them shows. Knows nothing of OpenGL and
// needs no display: measuring and exporting work with it as it is.
class TRenderer
{
public:
    explicit TRenderer(TRenderedView View);
    virtual ~TRenderer() = default;
    TRenderer(const TRenderer&) = delete;
    TRenderer& operator=(const TRenderer&) = delete;

    const TRenderedView& View() const { return FView; }
    void SetPlotWorld(TPlotWorld& PlotWorld) { FView.PlotWorld = &PlotWorld; }
    // Who tells the user about drawing that takes long; may be null.
    void SetProgressFuncs(TProgressFuncs* ProgressFuncs) { FProgressFuncs = ProgressFuncs; }

    // Of the next pass on the screen; lower while the user drags this view.
    TRenderQuality Quality() const { return FQuality; }
    void SetQuality(TRenderQuality Quality) { FQuality = Quality; }

    // Empties the layers that the change makes stale; then the builder fills them again.
    void Prepare(const TVisChangeModesSet& Changes);

    // Length in the model of a symbol of size 1. In flat views symbols keep their size on the screen.
    double GetSymbolDrawFactor() const { return SymbolDrawFactor(*FView.PlotWorld); }

    // Pixels count from the upper left corner of the drawing, in pixels of the device.
    std::optional<QPoint> WorldToClient(const TSvkPoint& World) const;
    // A point of the model under a pixel, whatever is drawn there: half way through the view, or in the plane
    // of a flat one.
    std::optional<TSvkPoint> ClientToWorldNoHit(int X, int Y) const;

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

    // Follows the changes of the scene: makes batches of the layers that are not what they were; those of
    // other layers stay. True when there is something else to pick: marking what the mouse points at is no
    // such change.
    bool UpdateBatches();
    // Lets those families change that look different from each side. True when ids have changed with them.
    bool FollowCamera(const TFrame& Frame);
    // In drawing order: opaque, transparent, then what ignores depth; within these by layer and order.
    std::span<const TPlacedBatch> PlacedBatches() const { return FPlacedBatches; }
    std::span<const TLabel* const> Labels() const { return FLabels; }
    // The item with an id of the picking picture. Id 0 is the background.
    std::optional<TPickedPlotRec> FindById(std::uint32_t Id, const TPickRay& Ray) const;

    TFrame MakeFrame(const TPlotWorld& PlotWorld, TRenderQuality Quality, double PixelRatio) const;
    std::optional<TPickRay> PickRay(int X, int Y) const;

private:
    struct TLayer
    {
        std::uint64_t Revision = ~std::uint64_t(0);
        TPlotRecRendererList Renderers;
        // Of the orders in the layer: they become depths in flat views.
        std::uint32_t FirstOrder = 0, LastOrder = 0;
    };

    double SymbolDrawFactor(const TPlotWorld& PlotWorld) const;
    int Precision(const TPlotWorld& PlotWorld, TRenderQuality Quality) const;
    // Places all batches anew when Change answers true, and says so too. After a failure half way the next
    // picture starts from nothing.
    template <typename F> bool ChangeBatches(F Change);
    void PlaceBatches();

    TRenderedView FView;
    TRenderQuality FQuality = rqNormal;
    TProgressFuncs* FProgressFuncs = nullptr;
    std::array<TLayer, PlotRecLayerCount> FLayers;
    bool FIs3D = true; // what the renderers were made for
    std::vector<TPlacedBatch> FPlacedBatches;
    std::vector<const TLabel*> FLabels;
    // Those that can be picked.
    std::vector<TPlacedBatch> FBatchesById;
    std::vector<const TLabel*> FLabelsById;
};
