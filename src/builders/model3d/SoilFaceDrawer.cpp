#include "builders/model3d/SoilFaceDrawer.h"

#include "builders/stages/Blocks.h"
#include "entities/selection/PickedItems.h"

#include <unordered_set>

namespace {

constexpr double ShrinkFactor = 0.5;

// The nodes of a face, and the created middle node of a quadrilateral.
TShortList<std::uint8_t, 15> PointsOf(const TShapeData& Shape)
{
    TShortList<std::uint8_t, 15> Points = Shape.NodeIndices;
    if (Points.Count() == 8)
        Points.Add(Shape.Faces[Shape.InsideFaces[0]][1]);
    return Points;
}

// The outline lists corner, middle, corner, middle ...; the faces of 4-node tetrahedra have no middles.
int NodesPerEdge(const TShapeData& Shape)
{
    return Shape.OutsideContour.Count() == 3 ? 1 : 2;
}

int OutlineNode(const TShapeData& Shape, int Position)
{
    return Shape.OutsideContour[Position % Shape.OutsideContour.Count()];
}

// No screen shows the bend of such an edge, so one line does for both halves.
bool IsStraight(const TSvkPoint& Start, const TSvkPoint& Middle, const TSvkPoint& End)
{
    constexpr double Tolerance = 1e-5;
    return (Middle - TSvkPoint::Average(Start, End)).GetSquaredLength() <=
           Tolerance * Tolerance * (End - Start).GetSquaredLength();
}

} // namespace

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
    TSvkPoint Centroid;
    if (FOptions.IsShrunk)
        for (int Node : Mesh.ElementNodes(Face.Element))
            Centroid += (1.0 / Mesh.ElementType().NrNodes) * Position(Node);

    TPlacedFace Placed{Mesh.Element(Face.Element).SideShapeData(Face.Side), {}};
    Q_ASSERT(Placed.Shape);
    const auto Nodes = Mesh.AllElementNodes(Face.Element);
    for (int Local : PointsOf(*Placed.Shape)) {
        const TSvkPoint P = Position(Nodes[Local]);
        Placed.At[Local] = FOptions.IsShrunk ? Centroid + ShrinkFactor * (P - Centroid) : P;
    }
    return Placed;
}

T3DElemSide TSoilFaceDrawer::ItemOf(const TSoilElemSide& Face) const
{
    return CreateDummySoilSide(FContext.DataModel, FContext.Mesh.Element(Face.Element),
                               FOptions.PicksElements ? esSoil_Tr_Front : TElementType(Face.Side));
}

void TSoilFaceDrawer::DrawFaces(bool Transparent,
                                const std::function<std::optional<TColor>(int Element)>& ColorOf) const
{
    TPlotRecTris& Tris = FContext.PlotData.AddPlotRecTris(layerSurface, Transparent);
    FillSet(Tris, int(FFaces.size()), [&](TPlotRecTris& Part, int First, int End) {
        for (const TSoilElemSide& Face : FFaces.subspan(First, End - First)) {
            const std::optional<TColor> Color = ColorOf(Face.Element);
            if (!Color)
                continue;
            const auto [Shape, At] = Place(Face);
            const T3DElemSide Item = ItemOf(Face);
            for (const TFaceNodes& Corners : Shape->Faces)
                Part.AddTri(At[Corners[0]], At[Corners[1]], At[Corners[2]], *Color, Item);
        }
    });
}

void TSoilFaceDrawer::DrawMaterialFaces(bool Transparent) const
{
    DrawFaces(Transparent, [this](int Element) { return FContext.MaterialColor(Element); });
}

TContourSurface TSoilFaceDrawer::ContourSurface() const
{
    const auto Triangles = [this, &Field = FContext.Values.NodeField()](int First, int End,
                                                                        const TContourSurface::TAdd& Add) {
        for (const TSoilElemSide& Face : FFaces.subspan(First, End - First)) {
            if (FContext.IsElementSkipped(Face.Element))
                continue;
            const auto [Shape, At] = Place(Face);
            std::array<double, std::tuple_size_v<decltype(TPlacedFace::At)>> Values;
            for (int Local : PointsOf(*Shape))
                Values[Local] = Field.At(Face.Element, Local);
            TContourFace Triangle{{}, FContext.MaterialColor(Face.Element), ItemOf(Face)};
            for (const TFaceNodes& Corners : Shape->Faces) {
                for (int Corner = 0; Corner < 3; ++Corner)
                    Triangle.Corners[Corner] = {At[Corners[Corner]], Values[Corners[Corner]]};
                Add(Triangle);
            }
        }
    };
    return {int(FFaces.size()), Triangles};
}

std::vector<std::uint8_t> TSoilFaceDrawer::NewEdges() const
{
    const TMesh& Mesh = FContext.Mesh;
    std::vector<std::uint8_t> Result(FFaces.size(), 0xFF);
    if (FContext.DisplayManager.DoExplode() || FOptions.IsShrunk) // an edge may be in several places
        return Result;
    std::vector<bool> SeenMiddles(Mesh.NodeCount());
    std::unordered_set<std::uint64_t> SeenEnds;
    for (std::size_t Index = 0; Index < FFaces.size(); ++Index) {
        const TSoilElemSide& Face = FFaces[Index];
        const TShapeData& Shape = *Mesh.Element(Face.Element).SideShapeData(Face.Side);
        const auto Nodes = Mesh.ElementNodes(Face.Element);
        const int Step = NodesPerEdge(Shape);
        for (int Edge = 0; Edge * Step < Shape.OutsideContour.Count(); ++Edge) {
            const int Next = Nodes[OutlineNode(Shape, Edge * Step + 1)];
            bool IsSeen;
            if (Step == 2) {
                IsSeen = SeenMiddles[Next];
                SeenMiddles[Next] = true;
            } else {
                const auto [Low, High] = std::minmax(Nodes[OutlineNode(Shape, Edge)], Next);
                IsSeen = !SeenEnds.insert(std::uint64_t(High) << 32 | std::uint32_t(Low)).second;
            }
            if (IsSeen)
                Result[Index] &= ~(1 << Edge);
        }
    }
    return Result;
}

// Lines cost a software renderer more than the faces do, so each edge is drawn once and in one piece.
void TSoilFaceDrawer::DrawOutlines() const
{
    if (!FContext.Shows(gfElementContours))
        return;
    const TColor Color = FContext.Color(clSoilContour);
    const std::vector<std::uint8_t> IsNew = NewEdges();
    TPlotRecLinePieces& Lines = FContext.PlotData.AddPlotRecLinePieces(layerSurface);
    FillSet(Lines, int(FFaces.size()), [&](TPlotRecLinePieces& Part, int First, int End) {
        for (int Index = First; Index < End; ++Index) {
            const auto [Shape, At] = Place(FFaces[Index]);
            const int Step = NodesPerEdge(*Shape);
            for (int Edge = 0; Edge * Step < Shape->OutsideContour.Count(); ++Edge) {
                if (!(IsNew[Index] >> Edge & 1))
                    continue;
                const TSvkPoint &Start = At[OutlineNode(*Shape, Edge * Step)],
                                &Middle = At[OutlineNode(*Shape, Edge * Step + 1)],
                                &Finish = At[OutlineNode(*Shape, (Edge + 1) * Step)];
                if (Step == 1 || IsStraight(Start, Middle, Finish)) {
                    Part.AddLine(Start, Finish, Color);
                } else {
                    Part.AddLine(Start, Middle, Color);
                    Part.AddLine(Middle, Finish, Color);
                }
            }
        }
    });
}

void TSoilFaceDrawer::DrawInnerEdges() const
{
    if (!FContext.Shows(gfMaterials) || !FContext.Shows(gfElementDeformationContours))
        return;
    TPlotRecLinePieces& Lines = FContext.PlotData.AddPlotRecLinePieces(layerSurface);
    FillSet(Lines, int(FFaces.size()), [&](TPlotRecLinePieces& Part, int First, int End) {
        for (const TSoilElemSide& Face : FFaces.subspan(First, End - First)) {
            const auto [Shape, At] = Place(Face);
            const TColor Color = Darkened(FContext.MaterialColor(Face.Element));
            for (int Inside : Shape->InsideFaces) {
                const TFaceNodes& Corners = Shape->Faces[Inside];
                for (int Corner = 0; Corner < 3; ++Corner)
                    Part.AddLine(At[Corners[Corner]], At[Corners[(Corner + 1) % 3]], Color);
            }
        }
    });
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
        const auto& Nodes = Shape->NodeIndices;
        if (MayBeBent || FContext.Mesh.IsCurved(Face.Element)) {
            const TFaceNodes& Last = Shape->Faces[Shape->Faces.Count() - 1];
            FContext.PlotData.AddTriAreaText(At[Last[0]], At[Last[1]], At[Last[2]], layerSurface,
                                             ItemOf(Face), Text);
        } else if (Nodes.Count() == 8) {
            FContext.PlotData.AddQuadAreaText(At[Nodes[0]], At[Nodes[1]], At[Nodes[2]], At[Nodes[3]],
                                              layerSurface, ItemOf(Face), Text);
        } else {
            FContext.PlotData.AddTriAreaText(At[Nodes[0]], At[Nodes[1]], At[Nodes[2]], layerSurface,
                                             ItemOf(Face), Text);
        }
    }
}
