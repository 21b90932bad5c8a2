#include "app/ProjectScene.h"

#include "model/DataModel.h"
#include "model/SoilElem.h"

namespace {

constexpr TColor MeshLineColor = 0x505050;
constexpr int MostMeshFaces = 15000;     // of more, one would see nothing but lines
constexpr double StructureLineWidth = 3; // pixels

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
template <typename F> void ForEachVisibleSide(const TMesh& Mesh, F Visit)
{
    const TElementTraits& Type = Mesh.ElementType();
    for (int Index = 0; Index < Mesh.ElementCount(); ++Index) {
        if (!Mesh.IsActive(Index))
            continue;
        const TSoilElem Element(Mesh, Index);
        if (!Type.Is3D()) {
            Visit(Element, esSoil_Triangle_2D, *Type.ShapeData);
            continue;
        }
        for (int Side = Type.FirstSide; Side < Type.FirstSide + Type.SideCount; ++Side) {
            const TSoilElem Other = Element.AdjacentElement(Side);
            const TShapeData* Shape = Other && Other.IsActive() ? nullptr : Element.SideShapeData(Side);
            if (Shape)
                Visit(Element, TElementType(Side), *Shape);
        }
    }
}

void AddSoil(const TDataModel& Model, TPlotData& Scene)
{
    TPlotRecTris& Faces = Scene.AddPlotRecTris(layerMain, false, !Model.Mesh.ElementType().Is3D());
    TPlotRecLinePieces& Lines = Scene.AddPlotRecLinePieces(layerGeo);

    std::vector<TColor> Colors;
    for (const TCluster& Cluster : Model.Clusters)
        Colors.push_back(ToTColor(Cluster.SoilMatColor()));

    ForEachVisibleSide(Model.Mesh, [&](const TSoilElem& Element, TElementType Side, const TShapeData& Shape) {
        const int Cluster = Element.ClusterIndex();
        const T3DElemSide Item{.Side = Side,
                               .Elem = Element.Number(),
                               .ElemNo = Element.Number(),
                               .MatNo = Model.Clusters[Cluster].SoilMatNo(),
                               .ClusterID = Cluster + 1};
        const auto Corner = [&](int Index) { return Element.Node(Shape.NodeIndices[Index]).Coord(); };
        const int Corners = Element.Type().Is3D() && Shape.NodeIndices.Count() >= 8 ? 4 : 3;
        for (int Index = 2; Index < Corners; ++Index)
            Faces.AddTri(Corner(0), Corner(Index - 1), Corner(Index), Colors[Cluster], Item);
        for (int Index = 0; Index < Corners; ++Index)
            Lines.AddLine(Corner(Index), Corner((Index + 1) % Corners), MeshLineColor);
    });
    if (Faces.Count() > MostMeshFaces)
        Scene.Clear(layerGeo);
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
    if (Shape && Shape->Faces.Count() > 0)
        for (const TFaceNodes& Face : Shape->Faces)
            Faces.AddTri(Place(Face[0]), Place(Face[1]), Place(Face[2]), Color, Item);
    else if (Structure.FirstNode() >= 0 && Structure.LastNode() >= 0)
        Scene.AddLine(Place(0), Place(Structure.NodeCount - 1), Color, Qt::SolidLine, StructureLineWidth,
                      layerStructures, Item);
}

} // namespace

TColor ToTColor(const QColor& Color)
{
    return Color.red() | Color.green() << 8 | Color.blue() << 16;
}

void BuildProjectScene(const TDataModel& Model, const TColorManager& Colors, TPlotData& Scene)
{
    Scene.Clear();
    Scene.SetOrigin(Model.Mesh.Bounds().CenterPoint());
    AddSoil(Model, Scene);
    TPlotRecTris& Faces = Scene.AddPlotRecTris(layerStructures, false, true);
    Faces.UsePolygonOffset = true; // before the soil that they lie on, behind the lines
    Faces.PolygonOffsetValue = 1;
    for (const auto& [Type, Color] : DrawnStructures)
        for (const TStructure& Structure : Model.Structures.Items(Type))
            if (Structure.Enabled)
                AddStructure(Structure, Model.Mesh, ToTColor(Colors.Color(Color)), Faces, Scene);
    Scene.SetChanged(true);
}
