/*
 * Turns a view's set of structures into plot records by pairing FStructures with a plot context
 * and handing the pair to drawers for faces, lines, points and overlays. FindRange leaves its
 * result in FExtremes, which DrawResults reads for the minimum and maximum indicators, so the
 * range has to be found before the plot is drawn. Hit queries use the builder's current context
 * with the same set. The first structure of the set decides for the whole view on the scan plane
 * and the kind of indicator.
 */
#include "builders/structures/VisualizationStructures.h"

#include "builders/drawers/Overlays.h"
#include "builders/drawers/ScanLines.h"
#include "builders/structures/StructureAreas.h"
#include "builders/structures/StructureHits.h"
#include "builders/structures/StructureLines.h"
#include "builders/structures/StructurePoints.h"

// ---- Queries ----

bool TVisualizationStructures::CanDisplayScanline() const
{
    const TStructureList& All = DataModel().Structures;
    const TStructure* First = FStructures.First(All);
    // First is null when no structure is found, and the order of the tests keeps it from being
    // dereferenced then. The last test compares SmallGroup with that of the first structure: 4, 4,
    // 4 passes, 4, 4, 7 does not.
    return First && IsAreaStructureType(First->StructureType()) && DisplayManager().CanDisplayScanline() &&
           DisplayManager().LegendData().HasValidRange(false) &&
           std::ranges::all_of(FStructures.In(All), [First](const TStructure& Structure) {
               return Structure.SmallGroup == First->SmallGroup;
           });
}

bool TVisualizationStructures::IsStructureVisible(const TStructure& Structure) const
{
    return FStructures.Has(Structure.GlobalID) && TVisualizationBase::IsStructureVisible(Structure);
}

void TVisualizationStructures::ProcessHitData(THitData& HitData) const
{
    CompleteStructureHit({Context(), FStructures}, HitData);
}

double TVisualizationStructures::ValueAtHit(TContourType Quantity, const THitData& HitData) const
{
    return StructureValueAtHit(Context(), Quantity, HitData);
}

std::vector<double> TVisualizationStructures::CollectValues(const TPlotContext& Context) const
{
    // The parameter hides the member function Context() here, so the values come from the caller's
    // context.
    return CollectStructureValues({Context, FStructures});
}

// ---- The scene ----

std::optional<TDisplayedRange> TVisualizationStructures::FindRange(const TPlotContext& Context)
{
    FExtremes = FindStructureRange({Context, FStructures});
    return FExtremes.Range;
}

void TVisualizationStructures::DrawSurface(const TPlotContext& Context)
{
    const TStructurePlot Plot(Context, FStructures);
    const TStructureAreaDrawer Areas(Plot);
    if (Areas.IsShaded())
        for (const bool TwoSided : {true, false})
            Areas.DrawShadedFaces(AddShading(TwoSided));
}

void TVisualizationStructures::DoDrawPlot(const TPlotContext& Context)
{
    const TStructurePlot Plot(Context, FStructures);
    Context.PlotData.AddStressPointCollection(layerGeo);
    Context.PlotData.AddNodeCollection(layerGeo);

    DrawResults(Plot);
    DrawViewNodes(Plot);
    DrawViewFixities(Plot);
    DrawFootForces(Plot);
    DrawViewStressPoints(Plot);
    DrawClusterBorders3D(Context);
    DrawFrames(Context);
    DrawViewLocalAxes(Plot);
}

void TVisualizationStructures::DrawResults(const TStructurePlot& Plot) const
{
    const TDisplayManager& Display = DisplayManager();
    const TPlotType PlotType = Display.PlotType();
    // AddScanLine must run even where it returns null, because it also sets the hit plane of the
    // plot.
    TStructureAreaDrawer(Plot).DrawAreas(AddScanLine(Plot.Context));
    DrawLineStructures(Plot);
    if (PlotType == ptNodeLabels || Display.IsConnectivityPlot())
        return;
    if (IsDeformationPlot(PlotType))
        DrawLineDeformations(Plot);
    else
        DrawLineDiagrams(Plot);

    const TStructure* First = FStructures.First(DataModel().Structures);
    // The condition groups as (First && IsArea) ? ... : ..., so an empty view takes the branch for
    // line structures. With ptShadings neither branch draws indicators.
    if (First && Plot.IsArea(*First) ? PlotType == ptDeformationsPlane || PlotType == ptDistributionPlane
                                     : !IsEnvelopePlot(PlotType) && PlotType != ptShadings)
        DrawMinMaxIndicators(Plot, FExtremes);
}

TPlotRecScanline* TVisualizationStructures::AddScanLine(const TPlotContext& Context) const
{
    const TDisplayManager& Display = DisplayManager();
    const TStructure* First = FStructures.First(DataModel().Structures);
    if (!First || !Display.CanDisplayScanline())
        return nullptr;
    // The tool that draws a scan line picks in this plane, also beside the structure.
    const TStructureCoordSystem& Axes = First->LocalCoords;
    // Three points span the plane. With Location (2, 0, 5) and axes (1, 0, 0) and (0, 1, 0) they
    // are (2, 0, 5), (3, 0, 5) and (2, 1, 5).
    Context.PlotData.HitPlane = {Axes.Location, Axes.Location + Axes.Axis1, Axes.Location + Axes.Axis2};
    // Only sltUser has to pass the stricter CanDisplayScanline of this class; for sltOFF and
    // sltPosition the display manager's test above is enough.
    const bool IsWanted = Display.ScanLineType == sltOFF || Display.ScanLineType == sltPosition ||
                          (Display.ScanLineType == sltUser && CanDisplayScanline());
    TPlotRecScanline* ScanLine = IsWanted ? FillMinMaxScanLine(Context, Axes.Axis3) : nullptr;
    if (ScanLine)
        ScanLine->IsTwoSided = true;
    return ScanLine;
}

void TVisualizationStructures::DrawSelectedStructure(const TPlotContext& Context, const TStructure& Structure,
                                                     TPlotRecLayer Layer, TColor Color)
{
    const TStructurePlot Plot(Context, FStructures);
    const TStructurePositions At = Plot.Positions(Structure);
    if (!Plot.IsArea(Structure)) {
        // Each pipe joins two neighbouring positions, so five positions give four pipes, and fewer
        // than two give none.
        for (int End = 1; End < At.Count(); ++End)
            Context.PlotData.AddSelectedPipe(At[End - 1], At[End], StructurePipeWidth, Layer, Color);
        return;
    }
    const auto MarkFaces = [&](const TStructurePositions& Corners, bool Transparent) {
        for (const TFaceNodes& Face : Structure.ShapeData()->Faces)
            Context.PlotData.AddSelectedTriangle(Corners[Face[0]], Corners[Face[1]], Corners[Face[2]],
                                                 Transparent, true, Layer, Color);
    };
    // In this plot type the structure is marked twice: transparent at its plotted position and
    // solid at the displaced one. Other types get the solid marking alone.
    const bool IsDisplaced = DisplayManager().PlotType() == ptDeformationsPlane;
    MarkFaces(At, IsDisplaced);
    if (IsDisplaced)
        MarkFaces(Plot.VectorPositions(Structure), false);
}
