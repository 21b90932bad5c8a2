/*
 * Draws surface structures as triangles, contour lines, outlines and displaced copies. The
 * constructor collects the visible areas once, and each drawing method then walks that list,
 * asking the TStructurePlot for positions and values. Shaded faces and plain faces exclude each
 * other: DrawShadedFaces fills a record that the caller supplies, while DrawAreas adds plain faces
 * only if IsShaded is false, and then the lines, texts and extras of the plot type. Faces are
 * split by whether they show on both sides, because that is a property of a whole record.
 */
#include "builders/structures/StructureAreas.h"

#include "catalogue/PlotTypeFacts.h"
#include "entities/selection/PickedItems.h"

namespace {

// Lines lie in front of faces; a displaced structure lies behind the structure where they coincide.
constexpr int FaceDepth = 2, DisplacedDepth = 3;

// A larger value puts the triangles farther back, so lines without an offset stay visible on the
// faces they border.
void PutAtDepth(TPlotRecTris& Tris, int Depth)
{
    Tris.UsePolygonOffset = true;
    Tris.PolygonOffsetValue = Depth;
}

// In the order that makes the side towards Axis3 the front. An interface has its soil there.
std::array<int, 3> FrontCorners(const TStructure& Structure, const TStructurePositions& At,
                                const TFaceNodes& Face)
{
    // Swapping the last two corners reverses the winding and with it the front: 4, 7, 9 becomes 4,
    // 9, 7. A normal exactly perpendicular to Axis3 keeps the given order.
    const TSvkPoint Normal = TSvkPoint::TriNormal(At[Face[0]], At[Face[1]], At[Face[2]]);
    if (TSvkPoint::InProd(Normal, Structure.LocalCoords.Axis3) < 0)
        return {Face[0], Face[2], Face[1]};
    return {Face[0], Face[1], Face[2]};
}

// At must be indexed by local node number, as the corner numbers in Faces are.
void AddFaces(TPlotRecTris& Tris, const TStructure& Structure, const TStructurePositions& At, TColor Color)
{
    const T3DElemSide Item = CreateDummyStructuralElementSide(Structure);
    for (const TFaceNodes& Face : Structure.ShapeData()->Faces) {
        const auto [A, B, C] = FrontCorners(Structure, At, Face);
        Tris.AddTri(At[A], At[B], At[C], Color, Item);
    }
}

} // namespace

// Keeps pointers into the model and references to the plot and its context, so all of these must
// outlive the drawer. A later change of visibility does not reach FAreas.
TStructureAreaDrawer::TStructureAreaDrawer(const TStructurePlot& Plot) : FPlot(Plot), FContext(Plot.Context)
{
    for (const TStructure& Structure : Plot.VisibleStructures())
        if (Plot.IsArea(Structure))
            FAreas.push_back(&Structure);
}

// Of two interfaces back to back, each is seen from its own soil only.
bool TStructureAreaDrawer::IsTwoSided(const TStructure& Structure) const
{
    const TDataModel& Model = FContext.DataModel;
    // Only the second linked interface matters. Without one, or with it hidden, nothing is drawn
    // back to back and the face may show from behind as well.
    const TStructure* Second =
        Model.Structures.Find(Model.SoilStructureLink.GetStructureLinkedInterfaces(Structure.GlobalID)[1]);
    return !Second || !FContext.IsStructureVisible(*Second);
}

TStructureAreaDrawer::TAreas TStructureAreaDrawer::WithSides(bool TwoSided) const
{
    TAreas Areas;
    std::ranges::copy_if(FAreas, std::back_inserter(Areas),
                         [&](const TStructure* Structure) { return IsTwoSided(*Structure) == TwoSided; });
    return Areas;
}

// ---- Contours ----

bool TStructureAreaDrawer::IsShaded() const
{
    const TPlotType PlotType = FContext.DisplayManager.PlotType();
    // The legend is asked about a different range for ptShadings than for the other shading types,
    // so the argument has to follow the plot type.
    return Is(PlotType, TPlotTrait::ShadesStructures) &&
           FContext.Legend.HasValidRange(PlotType == ptShadings);
}

TContourSurface TStructureAreaDrawer::ContourSurface(const TAreas& Areas) const
{
    // Materials belong to the main thread.
    std::vector<TColor> Colors;
    // One colour per area in the same order, since Triangles looks both up with the same Index.
    for (const TStructure* Structure : Areas)
        Colors.push_back(GetColorOutsideLegend(FContext, *Structure));

    // Colors is copied into the function but Areas is only referenced, so the vector passed in
    // must live as long as the surface is used. A temporary would dangle. The range is half open:
    // First 0 and End 3 handle areas 0, 1 and 2.
    const auto Triangles = [this, &Areas, Colors](int First, int End, const TContourSurface::TAdd& Add) {
        for (int Index = First; Index < End; ++Index) {
            const TStructure& Structure = *Areas[Index];
            const TStructurePositions At = FPlot.Positions(Structure);
            std::array<TDataPoint, TStructure::MaxNodes> Points;
            for (int Local = 0; Local < At.Count(); ++Local)
                Points[Local] = {At[Local], FPlot.Value(Structure, Local)};
            for (const TFaceNodes& Face : Structure.ShapeData()->Faces) {
                const auto [A, B, C] = FrontCorners(Structure, At, Face);
                Add({{Points[A], Points[B], Points[C]},
                     Colors[Index],
                     CreateDummyStructuralElementSide(Structure)});
            }
        }
    };
    return {int(Areas.size()), Triangles};
}

void TStructureAreaDrawer::DrawShadedFaces(TPlotRecContourTris& Shading) const
{
    PutAtDepth(Shading, FaceDepth);
    // A record takes one kind of face only, so showing all areas needs a call with a two-sided
    // record and one with a one-sided record.
    const TAreas Areas = WithSides(Shading.IsTwoSided);
    DrawShading(FContext, ContourSurface(Areas), Shading);
}

// ---- Plot types ----

void TStructureAreaDrawer::DrawAreas(TPlotRecScanline* ScanLine) const
{
    if (FAreas.empty())
        return;
    const TPlotType PlotType = FContext.DisplayManager.PlotType();
    const bool HasContourLines = FContext.DisplayManager.CanDisplayScanline();
    const bool WantsShading = Is(PlotType, TPlotTrait::ShadesStructures);
    // A shading without a valid legend range falls back to plain faces here, so the structures do
    // not vanish. For displaced planes the faces move to a layer above, while the displaced copies
    // stay in layerStructures.
    if (!IsShaded() && (FContext.Shows(gfMaterials) || HasContourLines || WantsShading))
        DrawFaces(PlotType == ptDeformationsPlane ? layerAboveStructures : layerStructures);
    // Mesh lines depend on what the plot type wants, not on IsShaded, so a shading that fell back
    // to plain faces has none either.
    DrawLinesAndTexts(!WantsShading);

    using enum TContourLineKind;
    // At most one of these branches runs. ScanLine is used by the first only, and contour lines
    // take all areas together, as sidedness means nothing for a line.
    if (HasContourLines && FContext.Legend.HasValidRange(false))
        DrawContourLines(FContext, ContourSurface(FAreas), PlotType == ptContourLines ? Plain : Colored,
                         ScanLine);
    else if (PlotType == ptGradientWithLines && IsShaded())
        DrawContourLines(FContext, ContourSurface(FAreas), IsoValue);
    else if (PlotType == ptDeformationsPlane)
        DrawDisplacedAreas();
    else if (PlotType == ptDistributionPlane)
        DrawDistributionPlanes();
}

void TStructureAreaDrawer::DrawFaces(TPlotRecLayer Layer) const
{
    // Makes both records even if one of them stays empty.
    for (const bool TwoSided : {true, false}) {
        TPlotRecTris& Tris = FContext.PlotData.AddPlotRecTris(Layer, false, TwoSided);
        PutAtDepth(Tris, FaceDepth);
        for (const TStructure* Structure : WithSides(TwoSided))
            AddFaces(Tris, *Structure, FPlot.Positions(*Structure), GetStructureColor(FContext, *Structure));
    }
}

void TStructureAreaDrawer::DrawLinesAndTexts(bool WithMeshLines) const
{
    TAreaStructureDrawer Drawer(FContext, fsNone);
    const TColor Outline =
        FContext.Color(FContext.DisplayManager.IsDeformedMesh() ? clDeformationsContour : clStructureContour);
    for (const TStructure* Structure : FAreas) {
        const TStructurePositions At = FPlot.Positions(*Structure);
        if (WithMeshLines)
            Drawer.DrawStructureMeshLines(*Structure, At, GetStructureColor(FContext, *Structure));
        Drawer.DrawStructureOutline(*Structure, At, Outline);
        Drawer.DrawStructureMaterialText(*Structure, At);
    }
}

void TStructureAreaDrawer::DrawDisplacedAreas() const
{
    // One two-sided record serves all areas here, with no split by WithSides.
    TPlotRecTris& Tris = FContext.PlotData.AddPlotRecTris(layerStructures, false, true);
    PutAtDepth(Tris, DisplacedDepth);
    TAreaStructureDrawer Drawer(FContext, fsNone);
    for (const TStructure* Structure : FAreas) {
        const TStructurePositions At = FPlot.VectorPositions(*Structure);
        const TColor Color = GetStructurePaleColor(FContext, *Structure);
        AddFaces(Tris, *Structure, At, Color);
        Drawer.DrawStructureMeshLines(*Structure, At, Color);
        Drawer.DrawStructureOutline(*Structure, At, FContext.Color(clDeformationsContour));
        Drawer.DrawStructureMaterialText(*Structure, At);
    }
}

void TStructureAreaDrawer::DrawDistributionPlanes() const
{
    TOutlineDrawer Edges(FContext.PlotData.AddPlotRecLinePieces(layerStructures));
    const TColor Color = FContext.Color(clDeformationsContour);
    for (const TStructure* Structure : FAreas) {
        const TStructurePositions At = FPlot.ValuePositions(*Structure);
        // Corner 2 wraps round to corner 0 to close the triangle. An edge needs two finite ends,
        // so one corner without a value removes two of the three edges and leaves the third.
        for (const TFaceNodes& Face : Structure->ShapeData()->Faces)
            for (int Corner = 0; Corner < 3; ++Corner)
                if (const TSvkPoint& From = At[Face[Corner]], &To = At[Face[(Corner + 1) % 3]];
                    From.IsFinite() && To.IsFinite())
                    Edges.DrawEdge(From, To, Color);
    }
}
