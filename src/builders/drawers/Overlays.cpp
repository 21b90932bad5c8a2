/*
 * Adds to the scene what surrounds the soil and structures: axes, cluster borders, frames, the box
 * around the model, open cross sections and the water level. Apart from the water level,
 * everything is added to the plot data directly during the call. The sets for the water level are
 * also created during the call, but a task fills them once the level has been found. That task
 * first collects the triangle centers of the drawn surfaces and then leaves out the parts of the
 * level that coincide with them.
 */
#include "builders/drawers/Overlays.h"

#include "builders/HitData.h"
#include "builders/drawers/Outlines.h"
#include "builders/drawers/Structures.h"
#include "builders/drawers/WorkplaneFilter.h"
#include "core/text/Translate.h"
#include "crosssections/CrossSection.h"
#include "model/mesh/PointHash.h"
#include "project/OpenCuts.h"

namespace {

constexpr double BorderWidth = 1.25;

void Draw2DAxes(const TPlotContext& Context)
{
    const double Length = 0.1 * Context.MeshDiagonal();
    // Half an arrow below and to the left of the model: with a mesh diagonal of 100 the arrows are
    // 10 long and start 5 outside the bounds in X and Y.
    const TSvkPoint Origin = Context.Mesh.Bounds().Min - TSvkPoint{Length / 2, Length / 2, 0};
    const auto DrawAxis = [&](const TSvkPoint& Direction, TColorIndex Color, const QString& Name) {
        Context.PlotData.AddArrow(Origin, Origin + Length * Direction, layerGeo,
                                  {.Color = Context.Color(Color), .Width = 2});
        // The name stands a fifth of the length beyond the tip, clear of the arrow head.
        Context.PlotData.AddText(Origin + 1.2 * Length * Direction, Name, layerGeo,
                                 {.Color = Context.Color(clPenColor),
                                  .Background = Context.Color(clContourAxisBg),
                                  .IsTransparent = true,
                                  .Font = {.Bold = true}});
    };
    DrawAxis(TSvkPoint::UnitX(), clAxes1, TranslateText("X"));
    DrawAxis(TSvkPoint::UnitY(), clAxes2, TranslateText("Y"));
}

// Finds the triangles of a water level that run along a drawn surface. Both consist of the small triangles
// between the nodes of an element's side, so their centers coincide.
class TSurfacesAtLevel
{
public:
    // All centers of the surfaces must be in FCenters before FCount is taken, because HasTriangle
    // tells them from later ones by that count alone.
    TSurfacesAtLevel(const TPlotContext& Context, const TTriangulatedSurface& Level,
                     std::span<const TSoilElemSide> SoilFaces)
        : FCenters(SamePlaceIn(Context.Mesh.Bounds()))
    {
        FExtent.ExpandToContain(Level.Points);
        // A level can be flat, and its box then has no height. The margin of a millionth of the
        // model's diagonal keeps centers that are off by rounding from falling outside.
        const TSvkPoint Margin = 1e-6 * Context.Mesh.Bounds().Diagonal() * TSvkPoint{1, 1, 1};
        FExtent = {FExtent.Min - Margin, FExtent.Max + Margin};
        const auto Coords = Context.Mesh.UpdatedCoords();
        const auto Add = [&](const TShapeData& Shape, std::span<const std::int32_t> Nodes) {
            // A negative index stands for a node that the element doesn't have. Small triangles
            // that need such a node are passed over, as there are no coordinates to read for it.
            for (const TFaceNodes& Face : Shape.Faces)
                if (std::ranges::all_of(Face, [&](int Local) { return Nodes[Local] >= 0; }))
                    AddTriangle({Coords[Nodes[Face[0]]], Coords[Nodes[Face[1]]], Coords[Nodes[Face[2]]]});
        };
        for (const TSoilElemSide& Face : SoilFaces)
            Add(*Context.Mesh.Element(Face.Element).SideShapeData(Face.Side),
                Context.Mesh.AllElementNodes(Face.Element));
        // A hidden structure is not drawn and so must not take its part of the level away.
        Context.DataModel.Structures.ForEach([&](const TStructure& Structure) {
            if (IsAreaStructureType(Structure.StructureType()) && Context.IsStructureVisible(Structure))
                Add(*Structure.ShapeData(), Structure.Nodes);
        });
        FCount = int(FCenters.Points().size());
    }
    bool HasTriangle(const std::array<TSvkPoint, 3>& Corners)
    {
        // The lookup also adds a center it doesn't know, behind those of the surfaces. With 500
        // surface centers, an index of 499 is a match, while 500 or more belongs to the level
        // itself and is no match, even when the same center is asked for again.
        return FCenters.FindOrAdd(CenterOf(Corners)) < FCount;
    }

private:
    static TSvkPoint CenterOf(const std::array<TSvkPoint, 3>& Corners)
    {
        return 1.0 / 3 * (Corners[0] + Corners[1] + Corners[2]);
    }
    void AddTriangle(const std::array<TSvkPoint, 3>& Corners)
    {
        if (const TSvkPoint Center = CenterOf(Corners); FExtent.Contains(Center))
            FCenters.FindOrAdd(Center);
    }

    TBox FExtent; // most of the model lies above or below
    TSvkPointHash FCenters;
    int FCount = 0;
};

} // namespace

void DrawClusterBorders3D(const TPlotContext& Context)
{
    if (!Context.Shows(gfClusterContours))
        return;
    const auto Coords = Context.Mesh.Coords(!Context.DisplayManager.IsDeformedMesh());
    const auto At = [&](int Node) { return Context.Deformation.Exploded(Coords[Node]); };
    const TColor Color = Context.Color(clClusterContour);
    const TWorkplaneFilter Plane(Context);
    // A piece needs both ends accepted by the filter; one that only touches the plane with one end
    // is left out whole. The lambda refers to Plane, so the view can't be used beyond this
    // function.
    const auto IsShown = std::views::filter(
        [&](const TClusterLinePiece& Line) { return Plane.HasNode(Line.P1) && Plane.HasNode(Line.P2); });
    for (const TClusterLinePiece& Line : Context.DataModel.ClusterBorder.SoftLines | IsShown)
        Context.PlotData.AddSoftClusterPipe(At(Line.P1), At(Line.P2), Line.Normal1, Line.Normal2, layerGeo,
                                            {.Color = Color, .Width = BorderWidth});
    for (const TClusterLinePiece& Line : Context.DataModel.ClusterBorder.HardLines | IsShown)
        Context.PlotData.AddPipe(At(Line.P1), At(Line.P2), layerGeo, {.Color = Color, .Width = BorderWidth});
}

bool ShowsPhreaticLevel(const TPlotContext& Context)
{
    return Context.Shows(gfPhreaticSurface) && !TWorkplaneFilter(Context); // it would cover the plane
}

static void FillPhreaticLevel(const TPlotContext& Context, std::span<const TSoilElemSide> SoilFaces,
                              TPlotRecTris& Faces, TPlotRecLinePieces& Edges)
{
    const TTriangulatedSurface& Surface = Context.PhreaticSurface();
    TOutlineDrawer Outlines(Edges);
    const TColor FaceColor = Context.ApplyColorScheme(Context.ColorManager.Color(clPhreaticLevelSurface));
    const TColor EdgeColor = Context.Color(clPhreaticLevelContour);
    const bool HasEdges = Context.Shows(gfElementContours);
    TSurfacesAtLevel Surfaces(Context, Surface, SoilFaces);
    Faces.Reserve(int(Surface.Triangles.size()));
    // Neighbouring triangles share their edges, which are added once, so a connected level has
    // roughly three edges for two triangles: about 1500 for 1000 triangles, for which 2000 places
    // are reserved.
    Outlines.Reserve(HasEdges ? 2 * int(Surface.Triangles.size()) : 0);
    for (const TMshTriangleConnectivity& Triangle : Surface.Triangles) {
        std::array<TSvkPoint, 3> At{Surface.Points[Triangle[0]], Surface.Points[Triangle[1]],
                                    Surface.Points[Triangle[2]]};
        // Must be asked before the corners are exploded below, because the centers of the surfaces
        // were collected without that shift and would no longer match.
        if (Surfaces.HasTriangle(At))
            continue;
        for (TSvkPoint& Corner : At)
            Corner = Context.Deformation.Exploded(Corner);
        Faces.AddTri(At[0], At[1], At[2], FaceColor, T3DElemSide::PhreaticSide());
        for (int Corner = 0; HasEdges && Corner < 3; ++Corner)
            Outlines.DrawEdge(At[Corner], At[(Corner + 1) % 3], EdgeColor);
    }
    // Only after the loop, when the set is complete.
    Edges.FadeWhereDense();
}

// Doesn't test the flag itself; ShowsPhreaticLevel answers that. The task refers to Context and to
// the array behind SoilFaces, so the caller must keep both alive until the returned future is
// done.
std::future<void> DrawPhreaticLevel(const TPlotContext& Context, std::span<const TSoilElemSide> SoilFaces,
                                    std::future<void> IsFound)
{
    // Both sets are added before the task starts, so the task only fills sets that exist and
    // doesn't add any to the scene itself.
    TPlotRecTris& Faces = Context.PlotData.AddPlotRecTris(layerAboveStructures, true, true);
    Faces.IsDepthLeading = false;
    Faces.UsePolygonOffset = true; // behind every surface that lies as good as at the same level
    Faces.PolygonOffsetValue = 4;
    TPlotRecLinePieces& Edges = Context.PlotData.AddPlotRecLinePieces(layerAboveStructures);
    Edges.ElemSide = T3DElemSide::PhreaticSide();
    // The lambda is mutable because get() changes the future that was moved into it.
    return std::async([=, &Context, &Faces, &Edges, IsFound = std::move(IsFound)]() mutable {
        // A future without a task behind it is not valid, which means there is nothing to wait
        // for. Using get() instead of wait() also hands an exception from the search on to whoever
        // gets the result of this task.
        if (IsFound.valid())
            IsFound.get();
        FillPhreaticLevel(Context, SoilFaces, Faces, Edges);
    });
}

void DrawFrames(const TPlotContext& Context)
{
    if (!Context.Shows(gfFrames))
        return;
    constexpr TColor Green = 0x00FF00;
    // Each frame is an open chain of points, so n points give n - 1 pipes, and a frame with fewer
    // than two gives none.
    for (const std::vector<TSvkPoint>& Frame : Context.DataModel.Frames)
        for (std::size_t Index = 1; Index < Frame.size(); ++Index)
            Context.PlotData.AddPipe(Context.Deformation.Exploded(Frame[Index - 1]),
                                     Context.Deformation.Exploded(Frame[Index]), layerGeo,
                                     {.Color = Green, .Width = BorderWidth});
}

void DrawAxes(const TPlotContext& Context)
{
    if (!Context.Shows(vfAxes))
        return;
    if (Context.DataModel.GenInfo.Is3D)
        Context.PlotData.Add3DModelAxes();
    else
        Draw2DAxes(Context);
}

void DrawModelContour3D(const TPlotContext& Context)
{
    const TSvkPoint Min = Context.Mesh.Bounds().Min, Max = Context.Mesh.Bounds().Max;
    // A model that is flat in one direction has equal bounds there and gets no box. Negating the
    // whole test makes a NaN bound leave here too.
    if (!Context.Shows(vfModelContour) || !(Min.X < Max.X && Min.Y < Max.Y && Min.Z < Max.Z))
        return;
    const auto Rectangle = [&](double Z) {
        return TPoly{{Min.X, Min.Y, Z}, {Min.X, Max.Y, Z}, {Max.X, Max.Y, Z}, {Max.X, Min.Y, Z}};
    };
    const TPoly Bottom = Rectangle(Min.Z), Top = Rectangle(Max.Z);
    const TColor Color = Context.Color(clContourAxis);
    Context.PlotData.AddPolyLine(Bottom, layerGeo, {.Color = Color, .Pen = Qt::DotLine});
    Context.PlotData.AddPolyLine(Top, layerGeo, {.Color = Color, .Pen = Qt::DotLine});
    // Both rectangles list their corners in the same order, so equal indices lie above each other
    // and give the upright edges.
    for (int Corner = 0; Corner < Bottom.Count(); ++Corner)
        Context.PlotData.AddLine(Bottom[Corner], Top[Corner], layerGeo,
                                 {.Color = Color, .Width = 1, .Pen = Qt::DotLine});
}

// An end of a line cut is drawn with the nearest soil that is cut.
static TSvkPoint DrawnEndOfCut(const TPlotContext& Context, const TSoilCut& Soil, const TSvkPoint& End)
{
    const auto Away = [&](int Point) { return TSvkPoint::Distance(Soil.Coords[Point], End); };
    // Remains as it is if the cut has no pieces, so End then isn't shifted.
    TSvkPoint Move;
    double Least = INFINITY;
    // Only the first and last point of each piece are compared: 5 points from 12 on give 12 and
    // 16.
    for (const TCutPiece& Piece : Soil.Pieces)
        for (const int Point : {Piece.FirstPoint, Piece.FirstPoint + Piece.PointCount - 1})
            if (Away(Point) < Least) {
                Least = Away(Point);
                const TSoilElem Element = Context.Mesh.Element(Piece.Element);
                const TLocalPos& Local = Soil.Locals[Point];
                // The shift of the soil is kept rather than its position, because End may lie some
                // way off the nearest soil and should keep that distance.
                Move = DrawnPosition(Context, Element, Local) - Element.PositionAt(Local, true);
            }
    return End + Move;
}

void DrawOpenCuts(const TPlotContext& Context)
{
    for (const TOpenCut& Open : Context.OpenCuts.Cuts()) {
        TBaseCrossSection Cut(Context.DataModel, Open.Number, Open.Points);
        // An outline of two points is a line cut, whose ends follow the drawn soil. A longer one
        // is a plane, drawn where it was defined, and doesn't need the soil to be cut for it.
        for (const std::vector<TSvkPoint>& Outline : Cut.Outlines())
            if (Outline.size() == 2) {
                const TSoilCut& Soil = Cut.BuildCrossSectionList();
                Context.PlotData.AddCrossSectionLine(
                    DrawnEndOfCut(Context, Soil, Outline[0]), DrawnEndOfCut(Context, Soil, Outline[1]),
                    Open.Number, Context.Color(clCrossSection), Qt::SolidLine, layerCrossSection);
            } else {
                Context.PlotData.AddCrossSectionPlane(TPoly(Outline), Open.Number,
                                                      Context.Color(clCrossSectionPlane), Qt::SolidLine,
                                                      layerCrossSection);
            }
    }
}
