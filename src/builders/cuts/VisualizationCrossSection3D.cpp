/*
 * Draws a plane or a line through a 3D model. For a plane, DrawSurface adds shading or material
 * faces and the edges, and DoDrawPlot adds contour lines, the phreatic trace and the structures; a
 * line gets its diagram and the cluster borders instead. Two geometry flags decide whether
 * structures appear cut, whole or not at all, and visibility, drawing and selection all have to
 * follow the same choice. The contour lines use the extreme positions that FindRange stored, so
 * the range must be found before drawing.
 */
#include "builders/cuts/CutGlyphs.h"
#include "builders/cuts/CutSoil.h"
#include "builders/cuts/CutStructures.h"
#include "builders/cuts/VisualizationCrossSection.h"
#include "builders/drawers/Overlays.h"
#include "builders/drawers/ScanLines.h"
#include "builders/drawers/Structures.h"
#include "builders/model3d/SoilFaceDrawer.h"
#include "catalogue/PlotTypeFacts.h"
#include "entities/selection/PickedItems.h"

namespace {

constexpr double PhreaticTraceWidth = 2;

TTriangulatedSurface SurfaceOf(const TBox& Box)
{
    TTriangulatedSurface Surface;
    // X varies fastest, so a corner's index is 1 for the far X, plus 2 for the far Y, plus 4 for
    // the far Z: corner 5 has the largest X and Z and the smallest Y.
    for (const double Z : {Box.Min.Z, Box.Max.Z})
        for (const double Y : {Box.Min.Y, Box.Max.Y})
            for (const double X : {Box.Min.X, Box.Max.X})
                Surface.Points.push_back({X, Y, Z});
    // The steps between corners along two axes, and across to the opposite face.
    for (const auto& [A, B, Across] : {std::array{1, 2, 4}, {2, 4, 1}, {4, 1, 2}})
        for (const int First : {0, Across}) {
            // For the steps 1, 2 and 4 with First = 4 the triangles are 4, 5, 6 and 5, 6, 7, the
            // face at the largest Z. The two are wound in opposite senses, so this surface suits
            // cutting and not shading.
            Surface.Triangles.push_back({First, First + A, First + B});
            Surface.Triangles.push_back({First + A, First + B, First + A + B});
        }
    return Surface;
}

} // namespace

bool TVisualizationCrossSection3D::SurfaceFollowsLegend() const
{
    // Filter shading is added to the base class's cases, so that a change of the legend reaches
    // the surface in that plot too.
    return DisplayManager().PlotType() == ptFilterShading || TVisualizationBase::SurfaceFollowsLegend();
}

void TVisualizationCrossSection3D::DrawSurface(const TPlotContext& Context)
{
    if (!IsPlane())
        return;
    const TDisplayManager& Display = Context.DisplayManager;
    const TPlotType PlotType = Display.PlotType();
    // Without a valid range a shaded plot falls through to the material faces, if those are shown.
    // The edges below are drawn in either case.
    if (Is(PlotType, TPlotTrait::ShadesCuts) && Context.Legend.HasValidRange(true)) {
        TPlotRecContourTris& Shading = AddShading(true, true);
        Shading.Normal = FShownCut.Frame().Normal;
        PutBehindStructures(Shading);
        DrawShading(Context, CutContourSurface(Context, FShownCut), Shading);
    } else if (Context.Shows(gfMaterials)) {
        DrawCutFaces(Context, FShownCut,
                     Display.SoilTransparent() || !Is(PlotType, TPlotTrait::IsFlatOnCuts));
    }
    DrawCutEdges(Context, FShownCut);
}

void TVisualizationCrossSection3D::DoDrawPlot(const TPlotContext& Context)
{
    const TCutFrame Frame = FShownCut.Frame();
    // Three points span the plane: the origin, a step along the tangent, and a step along the
    // binormal for a plane or the normal for a line. If the frame has no type, the hit plane is
    // left alone.
    if (Frame.Type != cstNone) // the plane of a line is that of its diagram
        Context.PlotData.HitPlane = {Frame.Origin, Frame.Origin + Frame.Tangent,
                                     Frame.Origin + (IsPlane() ? Frame.Binormal() : Frame.Normal)};
    Context.PlotData.AddStressPointCollection(layerGeo);
    Context.PlotData.AddNodeCollection(layerGeo);

    if (IsPlane()) {
        DrawPlaneContourLines(Context);
        DrawPhreaticTrace(Context);
    } else {
        DrawLine(Context);
        DrawClusterBorders3D(Context);
    }
    DrawCutGlyphs(Context, FShownCut);
    DrawCutElementPoints(Context, FShownCut, layerGeo);
    // Cut structures take precedence if both flags are set. For a line this is false, so it can
    // show only whole structures.
    if (ShowsCutStructures()) {
        // Where two meet in the cut, a hidden one must not stand for both.
        const auto IsVisible = [&](const TStructure& Structure) {
            return Context.IsStructureVisible(Structure);
        };
        for (const TCrossSectionStructure& Piece :
             FCrossSectionData.BuildStructureList(Context.DataModel.Structures, IsVisible))
            DrawCutStructure(Context, Piece, Frame.Normal);
    } else if (Context.Shows(gfWholeStructuresInCrossSection)) {
        DrawStructures(Context);
    }
    DrawLetters(Context);
}

void TVisualizationCrossSection3D::DrawModelContour(const TPlotContext& Context)
{
    // A line has no outline on the box, so it gets the contour of the base class.
    if (!IsPlane())
        return TVisualizationCrossSection::DrawModelContour(Context);
    if (!Context.Shows(vfModelContour))
        return;
    const std::vector<TSvkPoint> Ends =
        CutSurface(SurfaceOf(Context.Mesh.Bounds()), FCrossSectionData.Layers());
    // The ends come in pairs, so 8 of them give End = 1, 3, 5, 7 and four lines. Starting at 1
    // also covers an empty list.
    for (std::size_t End = 1; End < Ends.size(); End += 2)
        Context.PlotData.AddLine(Ends[End - 1], Ends[End], layerGeo,
                                 {.Color = Context.Color(clContourAxis), .Width = 1, .Pen = Qt::DotLine});
}

TBox TVisualizationCrossSection3D::SceneBox() const
{
    // The box is only ever enlarged, and the two extreme corners of the mesh are enough to take in
    // all of it.
    TBox Box = TVisualizationCrossSection::SceneBox();
    // The middle of a sloping section wanders as the cut moves, and whole structures differ between phases.
    if (FCrossSectionData.CrossSectionType() == cstFree || FCrossSectionData.MultiLayer() ||
        DisplayManager().FlagManager().IsGeometryFlagSet(gfWholeStructuresInCrossSection))
        Box.ExpandToContain(std::array{DataModel().Mesh.Bounds().Min, DataModel().Mesh.Bounds().Max});
    return Box;
}

void TVisualizationCrossSection3D::DrawPlaneContourLines(const TPlotContext& Context)
{
    // Not const, unlike the manager in the context, because the type of scan line may be changed
    // below.
    TDisplayManager& Display = DisplayManager();
    if (!Display.CanDisplayScanline() || !Context.Legend.HasValidRange(true))
        return;
    TPlotRecScanline* ScanLine = nullptr;
    if (NeedsScanLine(Context)) {
        // This changes the setting of the view itself, so it remains after the drawing.
        if (Display.ScanLineType == sltOFF) // the legend refers to its letters
            Display.ScanLineType = sltMinMax;
        ScanLine = &FillScanline(Context, FMinPosition, FMaxPosition, FShownCut.Frame().Normal);
    }
    DrawContourLines(
        Context, CutContourSurface(Context, FShownCut),
        Display.PlotType() == ptContourLines ? TContourLineKind::Plain : TContourLineKind::Colored, ScanLine);
}

void TVisualizationCrossSection3D::DrawPhreaticTrace(const TPlotContext& Context) const
{
    if (!Context.Shows(gfPhreaticSurface))
        return;
    // The result has two ends per line again, as in DrawModelContour.
    const std::vector<TSvkPoint> Ends = CutSurface(Context.PhreaticSurface(), FCrossSectionData.Layers());
    // Pipes, because the level often coincides with a cluster border, whose line would hide a line.
    for (std::size_t End = 1; End < Ends.size(); End += 2)
        Context.PlotData.AddPipe(Ends[End - 1], Ends[End], layerAboveStructures,
                                 {.Color = Context.Color(clPhreaticLevelContour),
                                  .Width = PhreaticTraceWidth,
                                  .Item = T3DElemSide::PhreaticSide()});
}

// ---- Structures ----

bool TVisualizationCrossSection3D::ShowsCutStructures() const
{
    return IsPlane() && DisplayManager().FlagManager().IsGeometryFlagSet(gfStructuresInCrossSection);
}

bool TVisualizationCrossSection3D::IsStructureVisible(const TStructure& Structure) const
{
    // A load is recognized by having no side of a structural element.
    const bool IsLoad = CreateDummyStructuralElementSide(Structure).Side == esNone;
    return (ShowsCutStructures() ||
            DisplayManager().FlagManager().IsGeometryFlagSet(gfWholeStructuresInCrossSection)) &&
           !IsLoad && TVisualizationBase::IsStructureVisible(Structure);
}

void TVisualizationCrossSection3D::DrawSelectedStructure(const TPlotContext& Context,
                                                         const TStructure& Structure, TPlotRecLayer Layer,
                                                         TColor Color)
{
    // If structures aren't shown cut, the whole one is marked, as in the model views.
    if (!ShowsCutStructures())
        return TVisualizationBase::DrawSelectedStructure(Context, Structure, Layer, Color);
    // One structure may meet the cut in several pieces, so the loop goes on after a match.
    for (const TCrossSectionStructure& Piece : FCrossSectionData.CSStructureList())
        if (Piece.Structure == Structure.GlobalID)
            DrawSelectedCutStructure(Context, Piece, FCrossSectionData.Normal(), Layer, Color);
}
