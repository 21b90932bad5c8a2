/*
 * Keeps the batches of a scene in step with its records and the camera. Prepare empties stale
 * layers; once they are refilled, UpdateBatches remakes the renderers of layers whose revision
 * differs, and FollowCamera lets renderers adapt to a frame from MakeFrame. Both work through
 * ChangeBatches, which calls PlaceBatches to assign depths, picking ids and drawing order again.
 * FindById reverses that numbering, so an id is valid only until pickable batches or labels
 * change. The placed lists hold raw pointers into the renderers owned by FLayers and must be
 * rebuilt whenever those are replaced.
 */
#include "render/Renderer.h"

#include <algorithm>
#include <cmath>

namespace {
bool HasPickable(TBasePlotRecRenderer& Renderer)
{
    const auto IsPickable = [](const auto& Drawn) { return Drawn.Passes.Has(rqPicking); };
    return std::ranges::any_of(Renderer.Batches(), IsPickable) ||
           std::ranges::any_of(Renderer.Labels(), IsPickable);
}

bool HasPickable(const TPlotRecRendererList& Renderers)
{
    return std::ranges::any_of(Renderers, [](const auto& Renderer) { return HasPickable(*Renderer); });
}

// In a 2D view.
double UnitsPerPixel(const TViewTransform& View)
{
    // Clip space is 2 wide, so the visible width is 2 / At(0, 0). With an entry of 0.02, 100 units
    // are visible, and a window of 1000 pixels gives 0.1 units per pixel.
    return 2 / (View.Projection.At(0, 0) * View.Width);
}

// The ids of labels. Their highest byte is 255: the fixed-function pipeline takes it from the letters' alpha.
constexpr std::uint32_t FirstLabelId = 0xFF000000;
} // namespace

TRenderer::TRenderer(TRenderedView View) : FView(std::move(View)) {}

void TRenderer::Prepare(const TVisChangeModesSet& Changes, const TPlotRecLayers& Keep)
{
    for (int Index = 0; Index < PlotRecLayerCount; ++Index) {
        const auto Layer = TPlotRecLayer(Index);
        // Layers without a change mode of their own are emptied by vcmAllChanged alone. A change
        // of camera or zoom empties none.
        const TVisChangeModes OwnChange = Layer == layerCrossSection  ? vcmCrossSectionChanged
                                          : Layer == layerSelection   ? vcmSelectionChanged
                                          : Layer == layerInteraction ? vcmInteractionChanged
                                                                      : vcmAllChanged;
        if (Changes.Intersects({vcmAllChanged, OwnChange}) && !Keep.Has(Layer))
            FView.PlotData->Clear(Layer);
    }
}

// ---- Between the model and the screen ----

double TRenderer::SymbolDrawFactor(const TPlotWorld& PlotWorld) const
{
    // Dividing by the zoom cancels it on the screen: with a setting of 0.01 and a diagonal of 100,
    // a symbol is 1 unit long at zoom 1 and 0.25 at zoom 4.
    const double Size = PlotWorld.Is3D() ? PlotWorld.MeshDiag()
                                         : PlotWorld.BoundingBox().Diagonal() / PlotWorld.ShownFactor();
    return FView.RenderSettings->SymbolSize() * Size;
}

double TRenderer::DrawingScale(const TPlotWorld& PlotWorld)
{
    constexpr double UsualSize = 1200; // of a model's diagonal, in pixels
    // Multiplying by the zoom gives the units per pixel at zoom 1, so the scale depends on the
    // window but not on zooming. A diagonal of 120 at 0.1 units per pixel takes 1200 pixels and
    // gives 1; in a window half as large the result is 0.5.
    const double Unzoomed = UnitsPerPixel(PlotWorld.ViewTransform()) * PlotWorld.ShownFactor();
    // The negated comparisons also send NaN to the scale 1.
    return PlotWorld.Is3D() || !(Unzoomed > 0) || !(PlotWorld.MeshDiag() > 0)
               ? 1
               : PlotWorld.MeshDiag() / Unzoomed / UsualSize;
}

int TRenderer::Precision(const TPlotWorld& PlotWorld, TRenderQuality Quality) const
{
    const bool Is3D = PlotWorld.Is3D();
    if (Quality == rqBetter)
        return Is3D ? 20 : 24;
    const std::size_t Count = FView.PlotData->ShapeCount();
    if (Count == 0)
        return 4;
    // The budget is shared by all shapes, so crowded scenes get coarser ones. In 3D a symbol size
    // of 0.01 gives 57270; 10000 shapes get 5.7, rounded to 6, and 100000 shapes get the minimum
    // of 4.
    const double Budget = FView.RenderSettings->SymbolSize() * (Is3D ? 5.727e6 : 1e6);
    return int(std::clamp(std::round(Budget / double(Count)), 4.0, Is3D ? 8.0 : 12.0));
}

TFrame TRenderer::MakeFrame(const TPlotWorld& PlotWorld, TRenderQuality Quality, double PixelRatio) const
{
    const double DiffuseFactor = FView.RenderSettings->DiffuseFactor();
    TFrame Frame;
    Frame.SymbolDrawFactor = SymbolDrawFactor(PlotWorld);
    // The view transform takes the symbol length, so that must be known first.
    Frame.View = PlotWorld.ViewTransform(Frame.SymbolDrawFactor);
    Frame.Quality = Quality;
    Frame.Is3D = PlotWorld.Is3D();
    Frame.IsZUp = PlotWorld.IsZUp();
    Frame.HasLegend = FView.PlotOutputSettings->HasLegend;
    Frame.Zoom = PlotWorld.ShownFactor();
    Frame.Precision = Precision(PlotWorld, Quality);
    Frame.Light = PlotWorld.GetLightPosition().Normalized();
    Frame.Ambient = std::pow(1 - DiffuseFactor, 0.8);
    Frame.Diffuse = std::pow(DiffuseFactor, 0.8);
    // Raises the ambient part until ambient + diffuse * Light.Z is at least 1. With a diffuse
    // factor of 0.2 and Light.Z at 0.5, ambient goes from 0.837 to 0.862.
    if (!Frame.Is3D) // its faces have the colours of the legend
        Frame.Ambient = std::max(Frame.Ambient, 1 - Frame.Diffuse * Frame.Light.Z);
    Frame.PixelRatio = PixelRatio;
    // The setting is the size in a usual model, whose diagonal has this length.
    constexpr double UsualModel = 57.27;
    // A model with twice the usual diagonal gets numbers twice as high in model units; without a
    // mesh the setting is used unscaled.
    Frame.FontSize =
        FView.RenderSettings->FontSize() * (PlotWorld.MeshDiag() > 0 ? PlotWorld.MeshDiag() / UsualModel : 1);
    if (!Frame.Is3D)
        Frame.UnitsPerPixel = UnitsPerPixel(Frame.View);
    const double Distance =
        Frame.Is3D ? TSvkPoint::Distance(PlotWorld.CamPosition(), PlotWorld.BoundingBox().CenterPoint()) : 1;
    // In 3D this holds at the distance of the model's centre. Unlike UnitsPerPixel it counts
    // logical pixels: an entry of 2, a height of 1000, a distance of 100 and a pixel ratio of 2
    // give 5.
    Frame.PixelsPerUnit = Frame.View.Projection.At(1, 1) * Frame.View.Height / 2 / Distance / PixelRatio;
    Frame.DrawingScale = DrawingScale(PlotWorld);
    constexpr double UsualDiagonal = 1810; // pixels
    Frame.ScreenFactor = std::hypot(Frame.View.Width, Frame.View.Height) / UsualDiagonal;
    return Frame;
}

std::optional<QPoint> TRenderer::WorldToClient(const TSvkPoint& World) const
{
    const TViewTransform View = FView.PlotWorld->ViewTransform(GetSymbolDrawFactor());
    const auto Window = View.Project(World);
    // The limit keeps the rounded coordinates within the range of int, for points that project far
    // outside the window.
    if (!Window || std::abs(Window->X) > 1e9 || std::abs(Window->Y) > 1e9)
        return {};
    // Project counts Y from the bottom, QPoint from the top: in a height of 800, a Y of 100
    // becomes 700.
    return QPoint(int(std::lround(Window->X)), int(std::lround(View.Height - Window->Y)));
}

std::optional<TSvkPoint> TRenderer::ClientToWorldNoHit(int X, int Y) const
{
    const TViewTransform View = FView.PlotWorld->ViewTransform(GetSymbolDrawFactor());
    if (FView.PlotWorld->Is3D())
        return View.Unproject({double(X), double(View.Height - Y - 1), 0.5});
    // Aims at the centre of the pixel. The depth is arbitrary in 2D, because Z is set to the model
    // plane afterwards.
    auto Point = View.Unproject({X + 0.5, View.Height - (Y + 0.5), 0.5});
    if (Point)
        Point->Z = 0;
    return Point;
}

std::optional<TPickRay> TRenderer::PickRay(int X, int Y) const
{
    const auto Through = ClientToWorldNoHit(X, Y);
    if (!Through)
        return {};
    if (!FView.PlotWorld->Is3D())
        return TPickRay{*Through, TSvkPoint::UnitZ()};
    const TSvkPoint Eye = FView.PlotWorld->CamPosition();
    // The direction is not normalised: its length is the distance from the eye to the unprojected
    // point.
    return TPickRay{Eye, *Through - Eye};
}

// ---- The scene as batches ----

bool TRenderer::HasPickableTopMost() const
{
    return HasPickable(FLayers[layerTopMost].Renderers);
}

template <typename F> void TRenderer::ChangeBatches(F Change)
{
    try {
        if (Change())
            PlaceBatches();
    } catch (...) {
        // The lists point into the renderers, so they go together with FLayers. Empty layers have
        // no revision, which differs from any real one and makes the next UpdateBatches build them
        // all.
        FPlacedBatches.clear();
        FBatchesById.clear();
        FLabels.clear();
        FModelLabelCount = 0;
        FLabelsById.clear();
        FLayers = {};
        throw;
    }
}

bool TRenderer::UpdateBatches()
{
    // Compare before FIs3D is overwritten: renderers are made for either 2D or 3D, so a switch
    // replaces them even where the revisions agree.
    const bool IsAllNew = FIs3D != FView.PlotWorld->Is3D();
    FIs3D = FView.PlotWorld->Is3D();
    bool HasOtherIds = false;
    ChangeBatches([&] {
        bool HasChanged = false;
        for (int Index = 0; Index < PlotRecLayerCount; ++Index) {
            const TPlotLayer& Source = FView.PlotData->Layer(TPlotRecLayer(Index));
            TLayer& Layer = FLayers[Index];
            if (!IsAllNew && Layer.Revision == Source.Revision())
                continue;
            HasChanged = true;
            Layer.Revision = Source.Revision();
            // Check both before and after the replacement: a layer that loses its last pickable
            // item makes the old ids stale just as a new item does.
            HasOtherIds |= HasPickable(Layer.Renderers);
            Layer.Renderers = MakeRenderers(Source, FIs3D);
            HasOtherIds |= HasPickable(Layer.Renderers);
            Layer.RecordCount = Source.RecordCount();
        }
        return HasChanged;
    });
    return HasOtherIds;
}

TPlotRecRendererList TRenderer::MakeRenderers(const TPlotLayer& Layer, bool Is3D) const
{
    return MakePlotRecRenderers(Layer, Is3D, FView.Colors);
}

bool TRenderer::FollowCamera(const TFrame& Frame)
{
    bool HasOtherIds = false;
    ChangeBatches([&] {
        bool HasChanged = false;
        for (TLayer& Layer : FLayers)
            for (const auto& Renderer : Layer.Renderers) {
                // Ask before the call, which may change the renderer's batches.
                const bool HadPickable = HasPickable(*Renderer);
                if (!Renderer->FollowCamera(Frame))
                    continue;
                HasChanged = true;
                HasOtherIds |= HadPickable || HasPickable(*Renderer);
            }
        return HasChanged;
    });
    return HasOtherIds;
}

void TRenderer::PlaceBatches()
{
    FPlacedBatches.clear();
    FBatchesById.clear();
    FLabels.clear();
    FLabelsById.clear();
    std::uint32_t NextId = 1;
    static_assert(layerTopMost == PlotRecLayerCount - 1);
    for (int Index = 0; Index < PlotRecLayerCount; ++Index) {
        if (Index == layerTopMost)
            FModelLabelCount = FLabels.size();
        TLayer& Layer = FLayers[Index];
        // Each layer has a tenth of the depth range of a 2D view, and each record an equal share of that.
        const double Share = 0.1 / (Layer.RecordCount + 2);
        // For layer 2 with 8 records the share is 0.01: order 0 lies at 0.79 and order 7 at 0.72,
        // with its label at 0.715. The 2 extra shares keep records and labels clear of the next
        // layer, which starts below 0.7.
        const auto DepthOf = [&](std::uint32_t Order) { return 1 - 0.1 * Index - Share * (Order + 1); };
        for (const auto& Renderer : Layer.Renderers) {
            for (int Number = 0; Number < int(Renderer->Batches().size()); ++Number) {
                const TPlacedBatch Placed{Renderer.get(), Number, TPlotRecLayer(Index)};
                TBatch& Batch = Placed.Batch();
                Batch.Depth = DepthOf(Batch.Order);
                // Matches the step of DepthOf, so items with an order of their own continue the
                // same sequence within the batch.
                Batch.DepthPerOrder = Batch.HasOrderInZ ? -Share : 0;
                FPlacedBatches.push_back(Placed);
                if (Batch.Passes.Has(rqPicking)) {
                    // Ids run on through the pickable batches only, starting at 1: after a first
                    // batch of 5 items the next starts at 6. Replacing a batch that can't be
                    // picked therefore leaves the other ids unchanged.
                    Batch.FirstId = NextId;
                    NextId += std::uint32_t(Batch.ItemCount());
                    FBatchesById.push_back(Placed);
                }
            }
            for (TLabel& Label : Renderer->Labels()) {
                Label.Depth = DepthOf(Label.Order) - Share / 2; // in front of its own record
                FLabels.push_back(&Label);
                if (Label.Passes.Has(rqPicking)) {
                    Label.Id = FirstLabelId + std::uint32_t(FLabelsById.size());
                    FLabelsById.push_back(&Label);
                }
            }
        }
    }
    // Only the drawing list is sorted. FBatchesById keeps the order of numbering, on which the
    // binary search in FindById relies. The sort is stable, so equal batches stay in the order of
    // their renderers.
    std::ranges::stable_sort(FPlacedBatches, {}, [](const TPlacedBatch& Placed) {
        const TBatch& Batch = Placed.Batch();
        // What blends needs all that it lies on.
        const int Blending = Batch.State.IsTransparent ? 2 : Batch.FadingLength > 0 ? 1 : 0;
        return std::tuple(!Batch.State.TestsDepth, Blending, Placed.Layer, Batch.Order);
    });
}

std::optional<TPickedPlotRec> TRenderer::FindById(std::uint32_t Id, const TPickRay& Ray) const
{
    if (Id >= FirstLabelId) {
        const std::size_t Number = Id - FirstLabelId;
        if (Number >= FLabelsById.size())
            return {};
        return TPickedPlotRec{FLabelsById[Number]->ElemSide, FLabelsById[Number]->Text, {}};
    }
    auto Found = std::ranges::upper_bound(FBatchesById, Id, {},
                                          [](const TPlacedBatch& Placed) { return Placed.Batch().FirstId; });
    if (Found == FBatchesById.begin())
        return {};
    // Steps back to the last batch that starts at or before the id. With batches at 1 (5 items)
    // and 6 (3 items), id 7 is item 1 of the second, while id 9 lies past its end and finds
    // nothing.
    --Found;
    const std::size_t Item = Id - Found->Batch().FirstId;
    if (Item >= Found->Batch().ItemCount())
        return {};
    return Found->Renderer->ItemAt(Found->Index, Item, Ray);
}
