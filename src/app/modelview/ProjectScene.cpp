/*
 * Turns the loaded step into triangles and lines for the renderer. Soil comes first: the visible
 * element sides are collected in parallel, one part for each range of elements, and then joined in
 * the scene. Structures follow, as faces where their shape has them and otherwise as a thick line.
 * Each piece carries a record of its element, by which picking can tell what lies under the mouse.
 */
#include "app/modelview/ProjectScene.h"

#include "core/tasks/Tasks.h"
#include "model/DataModel.h"
#include "model/mesh/SoilElem.h"

namespace {

constexpr TColor MeshLineColor = 0x505050;
constexpr int MaxMeshFaces = 15000;      // of more, one would see nothing but lines
constexpr double StructureLineWidth = 3; // pixels

// Structure types that are drawn, with the index of their colour. A type that isn't listed here
// does not appear in the scene.
constexpr struct
{
    TStructureType Type;
    TColorIndex Color;
} DrawnStructures[] = {
    {fsPlate, clPlate},
    {fsPlate2D, cl2DPlate},
    {fsFloor, clFloor},
    {fsWall, clWall},
    {fsBeam, clBeam},
    {fsGeoGrid, clGeoGrid},
    {fsGeoGrid2D, clGeoGrid},
    {fsNodeToNodeAnchor, clNodeToNodeAnchor},
    {fsAnchorGroutBody, clAnchorGroutBody},
    {fsEmbeddedPile, clEmbeddedPile},
    {fsEmbeddedPileRow, clEmbeddedPileRow},
};

// Sides that can be seen: all of a flat mesh, in space those that no other active soil covers.
template <typename F> void ForEachVisibleSide(const TMesh& Mesh, const TLoopRange& Elements, F Visit)
{
    const TElementTraits& Type = Mesh.ElementType();
    for (int Index = int(Elements.First); Index < Elements.End; ++Index) {
        if (!Mesh.IsActive(Index))
            continue;
        const TSoilElem Element(Mesh, Index);
        if (!Type.Is3D()) {
            // A flat element is a single face itself, so it is visited once and needs no look at
            // its neighbours.
            Visit(Element, esSoil_Triangle_2D, *Type.ShapeData);
            continue;
        }
        for (int Side = Type.FirstSide; Side < Type.FirstSide + Type.SideCount; ++Side) {
            const TSoilElem Other = Element.AdjacentElement(Side);
            // A side at the edge of the mesh or next to an inactive element is visible. Between
            // two active elements both sides are dropped, since neither can be seen. A side
            // without shape data is skipped as well.
            const TShapeData* Shape = Other && Other.IsActive() ? nullptr : Element.SideShapeData(Side);
            if (Shape)
                Visit(Element, TElementType(Side), *Shape);
        }
    }
}

// The share of one range of elements. Just one task writes to it, so it needs no lock.
struct TSurface
{
    TPlotRecTris Faces;
    TPlotRecLinePieces Lines; // none when there are too many faces
};

void AddSides(const TDataModel& Model, const TLoopRange& Elements, std::span<const TColor> ClusterColors,
              TSurface& Surface)
{
    ForEachVisibleSide(
        Model.Mesh, Elements, [&](const TSoilElem& Element, TElementType Side, const TShapeData& Shape) {
            const int Cluster = Element.ClusterIndex();
            // Elem is the element's number, which counts from 1; TProjectWindow::HintAt subtracts
            // 1 to find the element again.
            const T3DElemSide Item{.Side = Side,
                                   .IsWedge = Element.Type().Family == efWedge,
                                   .Elem = Element.Number(),
                                   .ElemNo = Element.Number(),
                                   .MatNo = Model.Clusters[Cluster].SoilMatNo(),
                                   .ClusterID = Model.Clusters[Cluster].ID,
                                   .ClusterNo = Cluster};
            const auto Corner = [&](int Index) { return Element.Node(Shape.NodeIndices[Index]).Coord(); };
            // Only corner nodes are used, so curved sides are drawn flat. A side in space with 8
            // nodes has 4 corners, one with 6 nodes has 3, and a flat element is always taken as a
            // triangle.
            const int Corners = Element.Type().Is3D() && Shape.NodeIndices.Count() >= 8 ? 4 : 3;
            // A fan around corner 0: four corners give the triangles 0-1-2 and 0-2-3, three
            // corners give only 0-1-2.
            for (int Index = 2; Index < Corners; ++Index)
                Surface.Faces.AddTri(Corner(0), Corner(Index - 1), Corner(Index), ClusterColors[Cluster],
                                     Item);
            // A part that alone exceeds the limit stops collecting lines, because the total then
            // exceeds it too and AddSoil drops them all.
            if (Surface.Faces.Count() <= MaxMeshFaces)
                for (int Index = 0; Index < Corners; ++Index)
                    Surface.Lines.AddLine(Corner(Index), Corner((Index + 1) % Corners), MeshLineColor);
        });
}

void AddSoil(const TDataModel& Model, TPlotData& Scene)
{
    const bool IsFlat = !Model.Mesh.ElementType().Is3D();
    TPlotRecTris& Faces = Scene.AddPlotRecTris(layerMain, false, IsFlat, IsFlat);
    Faces.Normal = {0, 0, -1}; // of a flat mesh
    std::vector<TColor> ClusterColors;
    for (const TCluster& Cluster : Model.Clusters)
        ClusterColors.push_back(ToTColor(Cluster.SoilMatColor()));

    // Every processor makes a part of the surface.
    const auto Ranges = SplitLoop(Model.Mesh.ElementCount(), LogicalProcessorCount(), 10000);
    // Each part starts as a copy of the still empty Faces and so shares its settings, including
    // the normal set above.
    std::vector<TSurface> Parts(Ranges.size(), {Faces, TPlotRecLinePieces(Scene.Origin())});
    // Parts are indexed by range, not by thread, so the joined order does not depend on which task
    // finishes first.
    ParallelFor(std::int64_t(Ranges.size()), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Index = First; Index < End; ++Index)
            AddSides(Model, Ranges[Index], ClusterColors, Parts[Index]);
    });

    int Count = 0;
    for (const TSurface& Part : Parts)
        Count += Part.Faces.Count();
    Faces.Reserve(Count);
    // The exchange leaves an empty record behind, so each part is released as soon as it has been
    // appended instead of all of them at the end.
    for (TSurface& Part : Parts)
        Faces.Append(std::exchange(Part.Faces, TPlotRecTris()));
    // The limit is for the whole model: two parts of 8000 faces each have collected lines, but
    // their 16000 faces together get none. Exactly 15000 still do.
    if (Count > MaxMeshFaces)
        return;
    TPlotRecLinePieces& Lines = Scene.AddPlotRecLinePieces(layerGeo);
    for (const TSurface& Part : Parts)
        Lines.Append(Part.Lines);
}

void AddStructure(const TStructure& Structure, const TMesh& Mesh, TColor Color, TPlotRecTris& Faces,
                  TPlotData& Scene)
{
    const T3DElemSide Item{.Side = Structure.ElementType(),
                           .Elem = Structure.GlobalID,
                           .ElemNo = Structure.ID,
                           .MatNo = Structure.MaterialID,
                           .ChainNo = Structure.ChainNo};
    const auto Place = [&](int Local) { return Mesh.Coords()[Structure.Nodes[Local]]; };
    const TShapeData* Shape = Structure.ShapeData();
    // Shapes with faces are drawn as triangles. Others become one straight line from the first
    // node to the last, provided that both exist; a negative node index means there is nothing to
    // draw.
    if (Shape && Shape->Faces.Count() > 0)
        for (const TFaceNodes& Face : Shape->Faces)
            Faces.AddTri(Place(Face[0]), Place(Face[1]), Place(Face[2]), Color, Item);
    else if (Structure.FirstNode() >= 0 && Structure.LastNode() >= 0)
        Scene.AddLine(Place(0), Place(Structure.NodeCount - 1), Color, Qt::SolidLine, StructureLineWidth,
                      layerStructures, Item);
}

} // namespace

void BuildProjectScene(const TDataModel& Model, const TColorManager& Colors, TPlotData& Scene)
{
    Scene.Clear();
    // Set before anything is added, because the line pieces of the soil are created with this
    // origin.
    Scene.SetOrigin(Model.Mesh.Bounds().CenterPoint());
    AddSoil(Model, Scene);
    // One record collects the faces of all structure types; each triangle brings its own colour.
    TPlotRecTris& Faces = Scene.AddPlotRecTris(layerStructures, false, true);
    Faces.UsePolygonOffset = true; // before the soil that they lie on, behind the lines
    Faces.PolygonOffsetValue = 1;
    for (const auto& [Type, Color] : DrawnStructures)
        for (const TStructure& Structure : Model.Structures.Items(Type))
            if (Structure.Enabled)
                AddStructure(Structure, Model.Mesh, ToTColor(Colors.Color(Color)), Faces, Scene);
    Scene.SetChanged(true);
}
