/*
 * Adds the structures of a model view to Context.PlotData, in layerStructures. DrawStructures goes
 * through line, point and area types in turn and ends with the loads where ShowsLoads allows them.
 * Line and area types take their node positions from StructurePositions, point types read one node
 * directly, and GetStructureColor supplies the colour for these. Area types go through one
 * TAreaStructureDrawer per type, which collects faces and lines in shared records and must
 * therefore live until the last structure of its type is added.
 */
#include "builders/drawers/Structures.h"

#include "builders/drawers/CoarseFaces.h"
#include "builders/drawers/Loads.h"
#include "entities/selection/PickedItems.h"
#include "materials/Material.h"

// Searches a table, so a type without a row gets clPlotBackground and no error. Types may share a
// colour, as fsFixedAnchor does with fsNodeToNodeAnchor.
TColorIndex ColorOfType(TStructureType Type)
{
    constexpr std::pair<TStructureType, TColorIndex> Colors[] = {
        {fsBeam, clBeam},
        {fsPlate, clPlate},
        {fsPlate2D, cl2DPlate},
        {fsWall, clWall},
        {fsInterface, clInterface},
        {fsGeoGrid, clGeoGrid},
        {fsGeoGrid2D, clGeoGrid},
        {fsDistLoad, clAreaLoad},
        {fsLineLoad, clLineLoad},
        {fsPointLoad, clPointLoad},
        {fsPointSupport, clPointSupport},
        {fsWDistLoad, clWaterLoad},
        {fsPrediscDispl, clPrescribedDisplacements},
        {fsWell, clWell},
        {fsDrain, clDrain},
        {fsSurfaceDrain, clDrain},
        {fsHeatpipe, clHeatpipe},
        {fsEmbeddedPile, clEmbeddedPile},
        {fsVolumePile, clVolumePile},
        {fsFixedAnchor, clNodeToNodeAnchor},
        {fsNodeToNodeAnchor, clNodeToNodeAnchor},
        {fsAnchorGroutBody, clAnchorGroutBody},
        {fsFloor, clFloor},
        {fsHingePoint, clHingePoint},
        {fsEmbeddedPileRow, clEmbeddedPileRow},
    };
    for (const auto& [Kind, Color] : Colors)
        if (Kind == Type)
            return Color;
    return clPlotBackground;
}

namespace {

void DrawPointStructure(const TPlotContext& Context, const TStructure& Structure)
{
    const TSvkPoint Position = Context.Deformation.GetStructureNodePosition(Structure, Structure.FirstNode());
    const TColor Color = GetStructureColor(Context, Structure);
    const auto Item = CreateDummyStructuralElementSide(Structure);
    Context.PlotData.AddSymbol(Position, symPointSupport, layerStructures, {.Color = Color, .Item = Item});

    const TStructureForces& Forces = Context.DataModel.Structures.Kind(Structure.StructureType()).Forces;
    const TSvkPoint Force = Forces.GetVector(Structure.FirstForces, ffExternalForce);
    // Normalized needs a finite vector with a length, so without one just the symbol is drawn. The
    // arrow shows direction, not size: with a mesh diagonal of 40 it is 2 long, whether the force
    // is 1 or 1000.
    if (Force.IsFinite() && Force.GetLength() > 0)
        Context.PlotData.AddArrow(Position, Position + 0.05 * Context.MeshDiagonal() * Force.Normalized(),
                                  layerStructures, {.Color = Color, .Width = 2, .Item = Item});
}

} // namespace

bool IsAreaStructureType(TStructureType Type)
{
    return TStructureTypeSet{fsPlate, fsWall, fsInterface, fsGeoGrid, fsFloor, fsSurfaceDrain}.Has(Type);
}

bool HasConnectivityOffset(const TStructure& Structure)
{
    return TStructureTypeSet{fsBeam, fsPlate, fsInterface}.Has(Structure.StructureType());
}

TStructurePositions StructurePositions(const TPlotContext& Context, const TStructure& Structure,
                                       bool UseConnectivityOffset)
{
    TStructurePositions Positions;
    // The order matters: faces and pipes look positions up by local node index.
    for (int Local = 0; Local < Structure.TotalNodeCount(); ++Local)
        Positions.Add(Context.Deformation.GetStructureNodePosition(Structure, Structure.Nodes[Local],
                                                                   UseConnectivityOffset));
    return Positions;
}

TColor GetStructureColor(const TPlotContext& Context, const TStructure& Structure)
{
    // Tested before the material, so that an inactive structure looks inactive whatever it is made
    // of.
    if (!Context.DataModel.Structures.IsEnabled(Structure))
        return Context.Color(clInactiveStructure);
    // The material of an interface is a soil's.
    const TStructureType Type = Structure.StructureType();
    const TSvkMaterial* Material =
        Type == fsInterface ? nullptr : Context.DataModel.GetStructureMaterial(Structure);
    return Material ? ToTColor(Material->Color()) : Context.Color(ColorOfType(Type));
}

TColor GetStructurePaleColor(const TPlotContext& Context, const TStructure& Structure)
{
    // This case and the next return fixed colours as they are; the other structures get a paler
    // form of GetStructureColor.
    if (!Context.DataModel.Structures.IsEnabled(Structure))
        return Context.Color(clInactiveStructure);
    if (Structure.StructureType() == fsInterface)
        return Context.Color(clInterfaceDeformed);
    return ToTColor(GetPaleColor(ToQColor(GetStructureColor(Context, Structure))));
}

TColor GetColorOutsideLegend(const TPlotContext& Context, const TStructure& Structure)
{
    constexpr TColor LightGrey = 0xDCDCDC, Wheat = 0x6EC8F0, LightBlue = 0xF0AA6E;
    constexpr int Alike = 64; // of 255: a lit face is darker than its colour
    // In order of preference; the first one that cannot be mistaken for a legend colour wins.
    const std::array Colors{GetStructureColor(Context, Structure), LightGrey, Wheat, LightBlue};
    // A colour is taken if one legend interval lies within 64 of it in all three channels.
    // LightGrey (220, 220, 220) is taken by an interval of (200, 200, 200), where each channel
    // differs by 20, but not by (220, 220, 0), where one differs by 220. With an empty legend the
    // structure's own colour is free at once.
    const auto IsFree = [&](TColor Color) {
        return std::ranges::none_of(Context.Legend.ContourIntervalArray(), [&](const auto& Interval) {
            return std::ranges::all_of(std::array{0, 8, 16}, [&](int Shift) {
                return std::abs((Color >> Shift & 0xFF) - (Interval.Color >> Shift & 0xFF)) < Alike;
            });
        });
    };
    const auto Free = std::ranges::find_if(Colors, IsFree);
    // If the legend takes all four candidates, grey is used although it resembles a legend colour.
    return Free == Colors.end() ? LightGrey : *Free;
}

bool ShowsLoads(TCallType CallType)
{
    return TCallTypeSet{catWaterPreview, catPreview, catCalculationResults, catPreviewIntermediateResults}
        .Has(CallType);
}

void DrawStructures(const TPlotContext& Context)
{
    for (const TStructureType Type :
         {fsBeam, fsHeatpipe, fsEmbeddedPile, fsVolumePile, fsNodeToNodeAnchor, fsAnchorGroutBody})
        DrawLineStructuresOfType(Context, Type);
    DrawPointStructuresOfType(Context, fsPointSupport);
    for (const TStructureType Type : {fsPlate, fsFloor, fsGeoGrid, fsWall, fsInterface})
        DrawAreaStructuresOfType(Context, Type);

    if (ShowsLoads(Context.DataModel.CallType)) {
        DrawPointLoads(Context);
        DrawLineLoads(Context);
        DrawDistributedLoads(Context);
        DrawPrescribedDisplacements(Context);
        DrawWaterLoads(Context);
    }
}

void DrawLineStructuresOfType(const TPlotContext& Context, TStructureType Type)
{
    for (const TStructure& Structure : Context.VisibleStructures(Type)) {
        const TStructurePositions At =
            StructurePositions(Context, Structure, HasConnectivityOffset(Structure));
        const TColor Color = GetStructureColor(Context, Structure);
        // Consecutive local nodes are joined, so three nodes give two pipes and a single node
        // gives none.
        for (int Local = 1; Local < At.Count(); ++Local)
            Context.PlotData.AddPipe(At[Local - 1], At[Local], layerStructures,
                                     {.Color = Color,
                                      .Width = StructurePipeWidth,
                                      .Item = CreateDummyStructuralElementSide(Structure)});
    }
}

void DrawPointStructuresOfType(const TPlotContext& Context, TStructureType Type)
{
    for (const TStructure& Structure : Context.VisibleStructures(Type))
        DrawPointStructure(Context, Structure);
}

void DrawAreaStructuresOfType(const TPlotContext& Context, TStructureType Type)
{
    // Left before the drawer exists, because its constructor adds records to the plot even if no
    // structure follows.
    if (!Context.DataModel.Structures.Exists(Type))
        return;
    // Its destructor fades dense lines, which has to happen after the loop has added the lines of
    // every visible structure.
    TAreaStructureDrawer Drawer(Context, Type);
    for (const TStructure& Structure : Context.VisibleStructures(Type))
        Drawer.DrawAreaStructure(Structure);
}

// ---- Area structures ----

TAreaStructureDrawer::TAreaStructureDrawer(const TPlotContext& Context, TStructureType Type)
    : FContext(Context), FTris(Context.PlotData.AddPlotRecTris(layerStructures, false, true)),
      FLines(Context.PlotData.AddPlotRecLinePieces(layerStructures))
{
    // Where they coincide, an interface lies on top of a plate.
    FTris.UsePolygonOffset = true;
    FTris.PolygonOffsetValue = Type == fsInterface ? 1 : 2;

    const auto All = Context.DataModel.Structures.Items(Type);
    // The empty test comes first because front() needs an item. The first item's shape and the
    // number of items decide for the whole type.
    if (All.empty() || !NeedsCoarseFaces(*All.front().ShapeData(), All.size()))
        return;
    // The assignment copies the settings of FTris, so it has to follow the polygon offset and
    // precede the split into Coarse and Fine below. FTris is still empty here, so no faces are
    // copied. It is a reference into the plot data and must stay valid when this second record is
    // added.
    FCoarseTris = &(Context.PlotData.AddPlotRecTris(layerStructures) = FTris);
    FCoarseTris->Detail = TSurfaceDetail::Coarse;
    FTris.Detail = TSurfaceDetail::Fine;
}

void TAreaStructureDrawer::DrawAreaStructure(const TStructure& Structure)
{
    // Positions and colour are worked out once and handed to the parts, so that faces, lines and
    // text coincide.
    const TStructurePositions At = StructurePositions(FContext, Structure, HasConnectivityOffset(Structure));
    const TColor Color = GetStructureColor(FContext, Structure);
    DrawFaces(Structure, At, Color);
    DrawStructureMeshLines(Structure, At, Color);
    DrawStructureOutline(Structure, At, FContext.Color(clStructureContour));
    DrawStructureMaterialText(Structure, At);
}

void TAreaStructureDrawer::DrawFaces(const TStructure& Structure, const TStructurePositions& At, TColor Color)
{
    const T3DElemSide Item = CreateDummyStructuralElementSide(Structure);
    // The last two corners are swapped, which reverses the winding: face {0, 1, 2} is added as 0,
    // 2, 1. The coarse faces below need the same swap to face the same way.
    for (const TFaceNodes& Face : Structure.ShapeData()->Faces)
        FTris.AddTri(At[Face[0]], At[Face[2]], At[Face[1]], Color, Item);
    // Coarse faces are added beside the fine ones, not instead of them, and carry no item of the
    // structure.
    if (FCoarseTris)
        for (const TFaceNodes& Face : CoarseFaces(*Structure.ShapeData()))
            FCoarseTris->AddTri(At[Face[0]], At[Face[2]], At[Face[1]], Color);
}

void TAreaStructureDrawer::DrawStructureMeshLines(const TStructure& Structure, const TStructurePositions& At,
                                                  TColor FaceColor)
{
    // Both flags are needed; with either one off, the faces stay without mesh lines.
    if (!FContext.Shows(gfMaterials) || !FContext.Shows(gfElementDeformationContours))
        return;
    const TShapeData& Shape = *Structure.ShapeData();
    for (const int Inside : Shape.InsideFaces) {
        const TFaceNodes& Face = Shape.Faces[Inside];
        // The remainder closes the triangle: corner 2 is joined to corner 0. The darker shade
        // keeps the lines visible on faces of the same colour.
        for (int Corner = 0; Corner < 3; ++Corner)
            FLines.AddLine(At[Face[Corner]], At[Face[(Corner + 1) % 3]], Darkened(FaceColor));
    }
}

void TAreaStructureDrawer::DrawStructureOutline(const TStructure& Structure, const TStructurePositions& At,
                                                TColor Color)
{
    if (FContext.Shows(gfElementContours))
        FOutlines.DrawOutline(*Structure.ShapeData(), {At.begin(), At.end()}, Color);
}

void TAreaStructureDrawer::DrawStructureMaterialText(const TStructure& Structure,
                                                     const TStructurePositions& At)
{
    const TMaterialInfoText Text = FContext.DisplayManager.GetMaterialInfoText();
    const auto& Faces = Structure.ShapeData()->Faces;
    // Without faces there is no triangle to hold the text, and the index Count() - 1 below would
    // be -1. A MaterialID of 0 suppresses only the material text; other kinds of text are still
    // drawn.
    if (Text == mitNone || Faces.Count() == 0 || (Text == mitMaterial && Structure.MaterialID == 0))
        return;
    // One face, the last, carries the text for the whole structure.
    const TFaceNodes& Face = Faces[Faces.Count() - 1];
    FContext.PlotData.AddTriAreaText(At[Face[0]], At[Face[1]], At[Face[2]], layerStructures,
                                     CreateDummyStructuralElementSide(Structure), Text, true);
}
