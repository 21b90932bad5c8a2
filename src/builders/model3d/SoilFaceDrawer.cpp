/*
 * Turns a list of soil element faces into filled triangles, lines, texts or a source of triangles
 * with values. The drawing methods take their geometry from Place, so that fills, outlines and
 * texts of a face coincide, whether the soil is deformed, offset or shrunk. Fills and inner edges
 * are made in blocks of faces, while outlines and texts are added face by face. ContourSurface
 * draws nothing itself but returns a function that places the faces when it is run.
 */
#include "builders/model3d/SoilFaceDrawer.h"

#include "builders/drawers/CoarseFaces.h"
#include "builders/drawers/Outlines.h"
#include "builders/drawers/WorkplaneFilter.h"
#include "builders/stages/Blocks.h"
#include "entities/selection/PickedItems.h"

namespace {

// Applies to lengths; the volume of a shrunk element is an eighth.
constexpr double ShrinkFactor = 0.5;

// The nodes of a face, and the created middle node of a quadrilateral.
TShortList<std::uint8_t, 15> PointsOf(const TShapeData& Shape)
{
    TShortList<std::uint8_t, 15> Points = Shape.NodeIndices;
    // The triangles of an eight-node face also use a ninth point in its middle, which NodeIndices
    // lacks. It is read from the second corner of the first inside triangle, so the shape tables
    // must keep it there.
    if (Points.Count() == 8)
        Points.Add(Shape.Faces[Shape.InsideFaces[0]][1]);
    return Points;
}

} // namespace

// The connectivity offset is decided once, here; a drawer made before the plot type changes keeps
// the old choice.
TSoilFaceDrawer::TSoilFaceDrawer(const TPlotContext& Context, std::span<const TSoilElemSide> Faces,
                                 const TOptions& Options)
    : FContext(Context), FFaces(Faces), FOptions(Options),
      FUsesConnectivityOffset(Context.DisplayManager.IsConnectivityPlot())
{
}

TSoilFaceDrawer::TPlacedFace TSoilFaceDrawer::Place(const TSoilElemSide& Face) const
{
    const TMesh& Mesh = FContext.Mesh;
    const auto Position = [&](int Node) {
        return FContext.Deformation.GetSoilNodePosition(Face.Element, Node, FUsesConnectivityOffset);
    };
    // The centroid is the mean of the nodes of the whole element, not of the face. All faces of an
    // element therefore shrink towards the same point and still meet at their edges.
    TSvkPoint Centroid;
    if (FOptions.IsShrunk)
        for (int Node : Mesh.ElementNodes(Face.Element))
            Centroid += (1.0 / Mesh.ElementType().NrNodes) * Position(Node);

    // At is indexed by the local number in the element, not by the place within the face. Entries
    // of nodes outside the face keep their default and must not be used.
    TPlacedFace Placed{Mesh.Element(Face.Element).SideShapeData(Face.Side), {}};
    // The face must have a shape, as those from FindFaces do. A release build does not check this.
    Q_ASSERT(Placed.Shape);
    const auto Nodes = Mesh.AllElementNodes(Face.Element);
    for (int Local : PointsOf(*Placed.Shape)) {
        const TSvkPoint P = Position(Nodes[Local]);
        // With the centroid at 10 and a node at 14, the node is drawn at 10 + 0.5 * 4 = 12.
        Placed.At[Local] = FOptions.IsShrunk ? Centroid + ShrinkFactor * (P - Centroid) : P;
    }
    return Placed;
}

T3DElemSide TSoilFaceDrawer::ItemOf(const TSoilElemSide& Face) const
{
    // The side number doubles as the value of TElementType that the item needs, hence the plain
    // cast.
    return CreateDummySoilSide(FContext.DataModel, FContext.Mesh.Element(Face.Element),
                               TElementType(Face.Side));
}

bool TSoilFaceDrawer::IsTwoSided() const
{
    return bool(TWorkplaneFilter(FContext));
}

std::vector<TSurfaceDetail> TSoilFaceDrawer::Details() const
{
    // The first face stands for all of them, together with their number. The test for an empty
    // list must come first, as front() of an empty span is undefined.
    if (!FFaces.empty() && NeedsCoarseFaces(*Place(FFaces.front()).Shape, FFaces.size()))
        return {TSurfaceDetail::Fine, TSurfaceDetail::Coarse};
    return {TSurfaceDetail::Single};
}

void TSoilFaceDrawer::DrawFaces(bool Transparent,
                                const std::function<std::optional<TColor>(int Element)>& ColorOf) const
{
    // With two details the faces are gone through twice, once for each set, and ColorOf is called
    // again for each face.
    for (const TSurfaceDetail Detail : Details()) {
        TPlotRecTris& Tris = FContext.PlotData.AddPlotRecTris(layerSurface, Transparent, IsTwoSided());
        Tris.Detail = Detail;
        PutBehindStructures(Tris);
        FillSet(Tris, int(FFaces.size()), [&](TPlotRecTris& Part, int First, int End) {
            // A block covers the faces from First up to but not including End: 200 and 300 give
            // the 100 faces from 200 to 299.
            for (const TSoilElemSide& Face : FFaces.subspan(First, End - First)) {
                // The colour is asked for first, so that a face that is left out need not be
                // placed.
                const std::optional<TColor> Color = ColorOf(Face.Element);
                if (!Color)
                    continue;
                const auto [Shape, At] = Place(Face);
                const T3DElemSide Item = ItemOf(Face);
                for (const TFaceNodes& Corners : TrianglesOf(*Shape, Detail))
                    Part.AddTri(At[Corners[0]], At[Corners[1]], At[Corners[2]], *Color, Item);
            }
        });
    }
}

void TSoilFaceDrawer::DrawMaterialFaces(bool Transparent) const
{
    DrawFaces(Transparent, [this](int Element) { return FContext.MaterialColor(Element); });
}

TContourSurface TSoilFaceDrawer::ContourSurface(TSurfaceDetail Detail) const
{
    // The node field is fetched when this method is called, before a block asks for triangles, and
    // is captured by reference. The function also captures this drawer, which must still exist
    // when it runs.
    const auto Triangles = [this, Detail, &Field = FContext.Values.NodeField()](
                               int First, int End, const TContourSurface::TAdd& Add) {
        for (const TSoilElemSide& Face : FFaces.subspan(First, End - First)) {
            if (FContext.IsElementSkipped(Face.Element))
                continue;
            const auto [Shape, At] = Place(Face);
            // Left uninitialised, and filled only for the points of this face. The triangles may
            // therefore refer to no other local index, which is why PointsOf includes the middle
            // node.
            std::array<double, std::tuple_size_v<decltype(TPlacedFace::At)>> Values;
            for (int Local : PointsOf(*Shape))
                Values[Local] = Field.At(Face.Element, Local);
            // Colour and item hold for the whole face. Only the corners are replaced for each
            // triangle, so Add gets the same object every time and must not keep a reference to
            // it.
            TContourFace Triangle{{}, FContext.MaterialColor(Face.Element), ItemOf(Face)};
            for (const TFaceNodes& Corners : TrianglesOf(*Shape, Detail)) {
                for (int Corner = 0; Corner < 3; ++Corner)
                    Triangle.Corners[Corner] = {At[Corners[Corner]], Values[Corners[Corner]]};
                Add(Triangle);
            }
        }
    };
    return {int(FFaces.size()), Triangles};
}

void TSoilFaceDrawer::DrawOutlines() const
{
    if (!FContext.Shows(gfElementContours))
        return;
    const TColor Color = FContext.Color(clSoilContour);
    TPlotRecLinePieces& Lines = FContext.PlotData.AddPlotRecLinePieces(layerSurface);
    // One outline drawer takes all the faces in turn, so this loop is not split into blocks as the
    // one for the inner edges is.
    TOutlineDrawer Outlines(Lines);
    for (const TSoilElemSide& Face : FFaces) {
        const auto [Shape, At] = Place(Face);
        Outlines.DrawOutline(*Shape, At, Color);
    }
    Lines.FadeWhereDense();
}

void TSoilFaceDrawer::DrawInnerEdges() const
{
    if (!FContext.Shows(gfMaterials) || !FContext.Shows(gfElementDeformationContours))
        return;
    TPlotRecLinePieces& Lines = FContext.PlotData.AddPlotRecLinePieces(layerSurface);
    FillSet(Lines, int(FFaces.size()), [&](TPlotRecLinePieces& Part, int First, int End) {
        for (const TSoilElemSide& Face : FFaces.subspan(First, End - First)) {
            const auto [Shape, At] = Place(Face);
            // On a fill of the same material colour the edges would vanish without a darker shade.
            const TColor Color = Darkened(FContext.MaterialColor(Face.Element));
            // InsideFaces holds indices into Faces, not corners. Each inside triangle is drawn as
            // a closed loop, with the edges 0-1, 1-2 and 2-0.
            for (int Inside : Shape->InsideFaces) {
                const TFaceNodes& Corners = Shape->Faces[Inside];
                for (int Corner = 0; Corner < 3; ++Corner)
                    Part.AddLine(At[Corners[Corner]], At[Corners[(Corner + 1) % 3]], Color);
            }
        }
    });
    Lines.FadeWhereDense();
}

void TSoilFaceDrawer::DrawInfoTexts() const
{
    const TDisplayManager& Display = FContext.DisplayManager;
    const TMaterialInfoText Text = Display.GetMaterialInfoText();
    if (Text == mitNone)
        return;
    // A face that may be bent would cut through a text that spans its corners.
    const bool MayBeBent = FOptions.IsShrunk || Display.IsConnectivityPlot() || Display.IsDeformedMesh();
    for (const TSoilElemSide& Face : FFaces) {
        const auto [Shape, At] = Place(Face);
        // The corners come first in NodeIndices: four for an eight-node face, three for the
        // others. The nodes after them are not needed for a flat face.
        const auto& Nodes = Shape->NodeIndices;
        if (MayBeBent || FContext.Mesh.IsCurved(Face.Element)) {
            // A single sub-triangle is flat even where the face is bent, so the text is confined
            // to the last one.
            const TFaceNodes& Last = Shape->Faces[Shape->Faces.Count() - 1];
            FContext.PlotData.AddTriAreaText(At[Last[0]], At[Last[1]], At[Last[2]], layerSurface,
                                             ItemOf(Face), Text, IsTwoSided());
        } else if (Nodes.Count() == 8) {
            FContext.PlotData.AddQuadAreaText(At[Nodes[0]], At[Nodes[1]], At[Nodes[2]], At[Nodes[3]],
                                              layerSurface, ItemOf(Face), Text, IsTwoSided());
        } else {
            FContext.PlotData.AddTriAreaText(At[Nodes[0]], At[Nodes[1]], At[Nodes[2]], layerSurface,
                                             ItemOf(Face), Text, IsTwoSided());
        }
    }
}
