/*
 * Keeps the scene of a view in step with its project and settings, and answers what lies under the
 * mouse. Changes gather as marks until UpdateScene acts on them: a full change rebuilds the model,
 * a lesser one redraws just the marked overlays. A rebuild loads results and finds the value range
 * before it draws, and keeps the costly surface if its key is unchanged. Each stage reads through
 * a fresh TPlotContext, while the value cache and the surface key live on in the view.
 */
#include "builders/VisualizationBase.h"

#include "builders/PlotLog.h"
#include "builders/PlotQuantities.h"
#include "builders/drawers/Overlays.h"
#include "builders/drawers/Selections.h"
#include "builders/drawers/Structures.h"
#include "builders/stages/RoundOff.h"
#include "catalogue/PlotTypeFacts.h"
#include "core/program/ScopedTimer.h"
#include "entities/selection/SelectionManager.h"
#include "project/OpenCuts.h"
#include "project/OutputProjectManager.h"
#include "results/SkippedResults.h"

// The handlers capture this, so they must not outlive the view. Each passes its own mode, which
// lets UpdateScene redraw one overlay without rebuilding the model.
TVisualizationBase::TVisualizationBase(TOutputProjectManager& ProjectManager, const TViewParts& Parts)
    : FProjectManager(ProjectManager), FParts(Parts), FWantedResults(ProjectManager)
{
    TSelectionManager& Selection = ProjectManager.SelectionManager();
    FSelectionChanged = Selection.OnSelectionChanged.AddHandler([this] { Invalidate(vcmSelectionChanged); });
    FHighlightChanged =
        Selection.OnHighLightChanged.AddHandler([this] { Invalidate(vcmInteractionChanged); });
    FCutsChanged =
        ProjectManager.OpenCuts().OnChanged.AddHandler([this] { Invalidate(vcmCrossSectionChanged); });
}

const TDataModel& TVisualizationBase::DataModel() const
{
    return FProjectManager.DataModel();
}

TPlotContext TVisualizationBase::Context() const
{
    // Constructed directly in the caller's variable, since a context can be neither copied nor
    // moved.
    return {*this, FParts.LocalPlotAnnotations, FValueCache};
}

// ---- Keeping the scene up to date ----

TVisChangeModesSet TVisualizationBase::VisualizationChanged() const
{
    // The marks are copied, not cleared. Camera, zoom and display settings are asked for their
    // state here, and changed settings count as a change of everything.
    TVisChangeModesSet Changes = FVisualizationChanged;
    if (PlotWorld().Changed())
        Changes.Include(vcmCameraChanged);
    if (PlotWorld().ZoomChanged())
        Changes.Include(vcmZoomChanged);
    if (DisplayManager().ChangedDisplaySettings())
        Changes.Include(vcmAllChanged);
    return Changes;
}

void TVisualizationBase::InvalidateSurface()
{
    // An empty key equals no other, so the next rebuild draws the surface even if nothing that the
    // key compares has changed.
    FSurfaceKey.reset();
    Invalidate();
}

void TVisualizationBase::UpdateScene()
{
    // The marks stay, so a call after loading still finds them.
    if (FProjectManager.IsLoading())
        return;

    // The changes stay marked until the end, so that an exception loses none.
    const TVisChangeModesSet Changes = FVisualizationChanged = VisualizationChanged();
    const bool RebuildsAll = Changes.Has(vcmAllChanged);
    if (RebuildsAll) {
        try {
            RebuildModel(Changes);
        } catch (...) { // out of memory: the former picture must not pass for that of another phase
            // Without a key the next attempt draws the surface anew instead of keeping the one
            // cleared here.
            FSurfaceKey.reset();
            PlotData().Clear();
            DisplayManager().ResetMinMaxValues();
            throw;
        }
    } else {
        Renderer().Prepare(Changes);
    }

    const TVisChangeModesSet Overlays{vcmCrossSectionChanged, vcmSelectionChanged, vcmInteractionChanged};
    // A rebuild needs all three overlays again, marked or not. Otherwise a change of camera and
    // selection, for example, leaves only the selection to draw.
    TVisChangeModesSet Pending = RebuildsAll ? Overlays : Changes & Overlays;
    const bool DrawsOverlays = Renderer().Quality() == rqNormal;
    // Before the overlays: neither the cuts of other windows nor what a tool draws may change the size of the
    // model.
    if (RebuildsAll)
        FitCameraToScene();
    if (DrawsOverlays && Pending.Has(vcmCrossSectionChanged))
        DrawCrossSections(Context());
    if (DrawsOverlays && Pending.Has(vcmSelectionChanged))
        DrawSelections(Context());
    if (RebuildsAll)
        DrawAxes(Context());
    if (DrawsOverlays && Pending.Has(vcmInteractionChanged))
        DrawHighlights(Context());
    // At any other quality the overlays stay pending and are marked again below, so the next
    // update at normal quality draws them.
    if (DrawsOverlays)
        Pending = {};

    OnDrawInteractive.Notify();
    OnDrawPanels.Notify();
    FVisualizationChanged = Pending;
    // Otherwise VisualizationChanged would report a full change again and every update would
    // rebuild the model.
    DisplayManager().SetChangedDisplaySettings(false);
}

void TVisualizationBase::RebuildModel(const TVisChangeModesSet& Changes)
{
    const TScopedTimer Timer("BuildModelPlotRecs");
    // Loading may show progress. The old scene stays until then, for windows that repaint meanwhile.
    SetUpLegend();
    // Comes before all drawing because it also loads the results that the drawers read.
    CalcMinMax();
    PlotOutputSettings().HasLegend = DisplayManager().FlagManager().IsViewFlagSet(vfLegend);

    const TPlotContext Context = this->Context();
    TSurfaceKey SurfaceKey(Context, SurfaceFollowsLegend());
    // If the keys match, Prepare is told to keep the surface layer and DrawSurface is skipped. The
    // rest of the plot is drawn in either case.
    const bool KeepsSurface = FSurfaceKey == SurfaceKey;
    Renderer().Prepare(Changes, KeepsSurface ? TPlotRecLayers{layerSurface} : TPlotRecLayers{});
    PlotData().SetChanged(true);
    if (!KeepsSurface) {
        // The key stays empty until DrawSurface has finished, so an exception cannot leave a key
        // that vouches for half a surface. The shadings point to records of the former surface and
        // must go with it.
        FSurfaceKey.reset();
        FShadings.clear();
        PlotData().SetOrigin(Context.ModelCenter());
        DrawSurface(Context);
        FSurfaceKey = std::move(SurfaceKey);
    }
    // Done for a kept surface too, so that it takes on new legend intervals without being drawn
    // again.
    for (TPlotRecContourTris* Shading : FShadings)
        Shading->SetBands(Context.Legend.ContourIntervalArray(), Context.Shows(gfMaterials));
    PlotData().HitPlane = GroundPlane(); // some plots have a plane of their own
    DoDrawPlot(Context);
    DrawModelContour(Context);
    if (Diagnostics().isDebugEnabled()) {
        // A plain mesh would make the log's own work most of what its timers measure.
        const bool PlotsValues = DisplayManager().PlotType() != ptNone;
        LogPlot(Context, WantedQuantities(), PlotsValues ? CollectValues(Context) : std::vector<double>());
    }
}

// A 2D model, or a 3D one without workplanes whose Y axis is not up, gets the plane Z = 0; with Y
// up it is Y = 0. Otherwise the current workplane gives the level. An index out of range takes the
// last one: with levels 0, -2 and -5, an index of -1 or 3 gives Y = -5.
THitPlane TVisualizationBase::GroundPlane() const
{
    const TWorkplanes& Workplanes = DataModel().Workplanes;
    const int Current = DisplayManager().CurrentWorkplane();
    THitPlane Plane;
    if (!DataModel().GenInfo.Is3D || (Workplanes.Count() == 0 && !DataModel().GenInfo.IsYUP))
        Plane.SetZPlane(0);
    else if (Workplanes.Count() == 0)
        Plane.SetYPlane(0);
    else
        Plane.SetYPlane(Current >= 0 && Current < Workplanes.Count() ? Workplanes.Level(Current)
                                                                     : Workplanes.Levels().back());
    return Plane;
}

void TVisualizationBase::DrawModelContour(const TPlotContext& Context)
{
    DrawModelContour3D(Context);
}

// The record is remembered as well as returned, because RebuildModel sets the bands of all
// shadings after the surface is drawn.
TPlotRecContourTris& TVisualizationBase::AddShading(bool TwoSided, bool OneNormal)
{
    return *FShadings.emplace_back(&PlotData().AddPlotRecContourTris(
        layerSurface, DisplayManager().ContourTransparent(), TwoSided, OneNormal));
}

// Mesh quality runs from red to green, unless the user chose other colours.
void TVisualizationBase::SetUpLegend()
{
    TLegendData& Legend = DisplayManager().LegendData();
    const bool IsQuality = IsMeshQualityContourType(DisplayManager().Quantity());
    // Swaps only the default of the other case: rainbow on entering mesh quality, red to green on
    // leaving it. Any other mode is left alone.
    if (Legend.ColorMode() == (IsQuality ? TLegendData::Rainbow : TLegendData::RedToGreen))
        Legend.SetColorMode(IsQuality ? TLegendData::RedToGreen : TLegendData::Rainbow);
    Legend.SetIsGradient(Is(DisplayManager().PlotType(), TPlotTrait::HasGradientLegend));
}

void TVisualizationBase::FitCameraToScene()
{
    TBox Box = SceneBox();
    if (Box.IsEmpty())
        Box.ExpandToContain(PlotData().Origin());
    // The view transform is undefined for a single point.
    const double ModelSize = DataModel().Mesh.Bounds().Diagonal();
    // Negated so that a NaN diagonal is caught too. In a model of size 100, a box with a diagonal
    // up to 0.00002 grows by 2 on every side. A model without size gets 1 instead.
    if (!(Box.Diagonal() > 2e-7 * ModelSize)) {
        const double Room = ModelSize > 0 ? ModelSize / 50 : 1;
        Box = {Box.Min - TSvkPoint{Room, Room, Room}, Box.Max + TSvkPoint{Room, Room, Room}};
    }
    PlotWorld().SetBoundingBox(Box);
    PlotWorld().SetMeshDiag(ModelSize);
}

// ---- Results ----

TContourTypeArray TVisualizationBase::WantedQuantities() const
{
    return PlotQuantities(DataModel(), DisplayManager().DisplayType(), DisplayManager().Parameter);
}

void TVisualizationBase::PrepareResultData()
{
    // The project reports a failure to the user; the values then read as NaN.
    std::ignore = FWantedResults.Set(WantedQuantities());
}

// Loads the wanted results before it makes the context. If FindRange gives nothing, the former
// limits stay and OnMinMaxCalculated is not fired.
void TVisualizationBase::CalcMinMax()
{
    PrepareResultData();
    const TPlotContext Context = this->Context();
    TDisplayManager& Display = DisplayManager();
    Display.ScaleFactors().SetUnitFactor(Display.GetScaleGroup(), Context.DisplayedQuantity().UnitFactor());
    if (std::optional<TDisplayedRange> Range = FindRange(Context)) {
        Range->RoundOff = RoundOffOf(Context, *Range);
        Display.SetMinMaxValues(*Range);
        OnMinMaxCalculated.Notify();
    }
}

// CollectValues does not load anything itself, so the results are prepared first. RebuildModel may
// call it directly because CalcMinMax has already done so.
std::vector<double> TVisualizationBase::GetValues()
{
    PrepareResultData();
    return CollectValues(Context());
}

std::vector<double> TVisualizationBase::CollectValues(const TPlotContext& Context) const
{
    return CollectSoilValues(Context);
}

// Call this before asking for values at a picked node or stress point: GetHitDataContourTypeValues
// tests the soil element and structure that are filled in here.
void TVisualizationBase::ProcessHitData(THitData& HitData) const
{
    CompleteModelHit(Context(), HitData);
}

TSvkPoint TVisualizationBase::CoordAtHit(const THitData& HitData, bool IsUpdatedMesh) const
{
    return CoordAtModelHit(Context(), HitData, IsUpdatedMesh);
}

double TVisualizationBase::GetHitDataContourTypeValues(TContourType Quantity, const THitData& HitData) const
{
    // Tells a quantity that has no number at this place from one that can be read. Points of
    // structures then go their own way, as SoilValueAtHit has no value for them.
    if (!HasNumberAt(DataModel(), {Quantity, DisplayManager().Parameter}, HitData.SoilElem,
                     HitData.Structure))
        return NAN;
    return HitData.StructureStressPoint ? ValueAtStructureStressPoint(Context(), Quantity, HitData)
                                        : ValueAtHit(Quantity, HitData);
}

double TVisualizationBase::ValueAtHit(TContourType Quantity, const THitData& HitData) const
{
    return SoilValueAtHit(Context(), Quantity, HitData);
}

// TPlotContext::IsStructureVisible asks this too, so drawers and selections agree on what is
// visible.
bool TVisualizationBase::IsStructureVisible(const TStructure& Structure) const
{
    return VisibilityManager().Visibilities.GetState(Structure);
}

// ---- Selected and highlighted items ----

void TVisualizationBase::DrawSelections(const TPlotContext& Context)
{
    // Selected soil sides are passed over here, whereas DrawHighlights hands every item on.
    for (const T3DElemSide& Item : Context.SelectionManager.Elements())
        if (!Item.IsSoilSide())
            DrawSelectedElement(Context, Item, layerSelection, Context.Color(clSelectedObjects));
    DrawSelectedNodes(Context);
    DrawSelectedStressPoints(Context);
}

void TVisualizationBase::DrawHighlights(const TPlotContext& Context)
{
    for (const T3DElemSide& Item : Context.SelectionManager.HighLightElements()) {
        DrawHighlightedPoint(Context, Item);
        DrawSelectedElement(Context, Item, layerInteraction, Context.Color(clHighLight));
    }
}

// Serves selections and highlights, which differ in layer and colour. An item that is not found in
// the loaded model, or whose structure is hidden, draws nothing.
void TVisualizationBase::DrawSelectedElement(const TPlotContext& Context, const T3DElemSide& Item,
                                             TPlotRecLayer Layer, TColor Color)
{
    if (Item.IsSoilSide()) {
        if (const TSoilElem Element = Context.Mesh.Element(Context.Mesh.FindElement(Item.Elem)))
            DrawSelectedSoilElement(Context, Element, Layer, Color);
    } else if (Item.Side == esHeatpipe) {
        // The elements of a heat pipe share their number, so one item stands for all of them.
        for (const TStructure& Element : Context.VisibleStructures(fsHeatpipe))
            if (Element.ID == Item.ElemNo)
                DrawSelectedStructure(Context, Element, Layer, Color);
    } else if (const TStructure* Structure = StructureOf(Context.DataModel, Item);
               Structure && IsStructureVisible(*Structure)) {
        DrawSelectedStructure(Context, *Structure, Layer, Color);
    }
}

void TVisualizationBase::DrawSelectedNodes(const TPlotContext& Context)
{
    for (const TSelectedNode& Node : SelectedNodes(Context))
        DrawSelectedNode(Context, Node, layerSelection, Context.Color(clSelectedObjects));
}

// Whatever is not an area type is drawn as a line. Visibility is not tested here;
// DrawSelectedElement has done that.
void TVisualizationBase::DrawSelectedStructure(const TPlotContext& Context, const TStructure& Structure,
                                               TPlotRecLayer Layer, TColor Color)
{
    if (IsAreaStructureType(Structure.StructureType()))
        DrawSelectedAreaStructure(Context, Structure, Layer, Color);
    else
        DrawSelectedLineStructure(Context, Structure, Layer, Color);
}
