/*
 * Cuts the shown 3D elements into tetrahedra and draws the surfaces on which the smoothed node
 * field takes a value of the legend. Both entry points run DrawSurfaces, which handles the
 * elements in blocks, each with its own points, contour object and triangle set. An element is
 * first tested by its values alone, and its positions are loaded only if a surface can pass
 * through it. Faces that lie in a surface are collected apart and added after all blocks are done,
 * since the two elements that share one may be in different blocks.
 */
#include "builders/model3d/IsoSurfaces.h"

#include "builders/contours/ContourTetra.h"
#include "builders/model3d/SoilFaceDrawer.h"
#include "builders/stages/Blocks.h"
#include "entities/selection/PickedItems.h"
#include "model/elements/SubTetrahedra.h"

#include <set>

namespace {

// A displayed range from -150 to 50 gives a tolerance of 200 * 1e-7 = 2e-5, in the unit of the
// quantity.
constexpr double SnapFraction = 1e-7; // of the displayed range

// The points of one element at a time, by local index. A point that the element lacks has no value.
class TElementPoints
{
public:
    // For each element the order is LoadValues, LoadPositions, Load: the second uses the nodes and
    // values of the first, and the third copies what both have stored.
    TElementPoints(const TPlotContext& Context, const TSmoothedField& Field)
        : FContext(Context), FField(Field), FType(Context.Mesh.ElementType())
    {
    }

    // Returns the smallest and largest value; most elements need no more.
    std::pair<double, double> LoadValues(int Element)
    {
        FNodes = FContext.Mesh.AllElementNodes(Element);
        double Min = std::numeric_limits<double>::infinity(), Max = -Min;
        for (int Local = 0; Local < FType.TotalNrNodes; ++Local) {
            const double Value = FNodes[Local] < 0 ? NAN : FField.At(Element, Local);
            FPoints[Local].Value = Value;
            // Comparisons with NaN are false, so a point without a value changes neither limit. If
            // no point has a value, the result is the empty range from infinity to minus infinity.
            Min = Value < Min ? Value : Min;
            Max = Value > Max ? Value : Max;
        }
        return {Min, Max};
    }

    void LoadPositions()
    {
        // A point that the element lacks keeps the position of an earlier element. This does no
        // harm, because its value is NaN and Load rejects each tetrahedron that uses it.
        for (int Local = 0; Local < FType.TotalNrNodes; ++Local)
            if (FNodes[Local] >= 0)
                FPoints[Local].Position = FContext.Deformation.GetNodePosition(FNodes[Local]);
        // The tetrahedra of a wedge also use a centre point that is no node. Its value is a mean
        // of node values, so it stays within the limits from LoadValues, and a NaN at one of these
        // nodes makes it NaN too.
        if (FType.Family != efWedge)
            return;
        TDataPoint Sum;
        for (const TDataPoint& Point : std::span(FPoints).first(FType.NrNodes)) {
            Sum.Position += Point.Position;
            Sum.Value += Point.Value;
        }
        FPoints[WedgeCenter] = {(1.0 / FType.NrNodes) * Sum.Position, Sum.Value / FType.NrNodes};
    }

    // Returns false if a corner has no finite value.
    bool Load(const TSubTetrahedron& Corners, std::array<TDataPoint, 4>& Points) const
    {
        for (int Corner = 0; Corner < 4; ++Corner)
            Points[Corner] = FPoints[Corners[Corner]];
        // Points has been overwritten even when this is false, so the caller must skip the
        // tetrahedron.
        return std::ranges::all_of(Points,
                                   [](const TDataPoint& Point) { return std::isfinite(Point.Value); });
    }

private:
    const TPlotContext& FContext;
    const TSmoothedField& FField;
    const TElementTraits& FType;
    std::span<const std::int32_t> FNodes;
    std::array<TDataPoint, WedgeCenter + 1> FPoints;
};

// What one block yields: triangles that are ready for the scene, and faces that must first be
// compared with those of the other blocks.
struct TSurfacePart
{
    TPlotRecTris Tris;
    std::vector<TContourTetra::TFace> FacesInSurfaces{};
};

// Two elements that share a face may both have found it, and a transparent one would be seen twice.
void AddOnce(std::span<const TContourTetra::TFace> Faces, TPlotRecTris& Tris)
{
    // Coordinates are compared exactly, so a duplicate is found only if both elements gave
    // identical corners.
    std::set<std::array<std::array<double, 3>, 3>> Added;
    for (const auto& [Corners, Color, Item] : Faces) {
        const auto& [A, B, C] = Corners;
        std::array Key{std::array{A.X, A.Y, A.Z}, std::array{B.X, B.Y, B.Z}, std::array{C.X, C.Y, C.Z}};
        // Two elements may list the corners in a different order; sorted, A B C and C B A give the
        // same key. The triangle itself keeps the order, colour and item of the face that came
        // first.
        std::ranges::sort(Key);
        if (Added.insert(Key).second)
            Tris.AddTri(A, B, C, Color, Item);
    }
}

void DrawSurfaces(const TPlotContext& Context, bool IsSingle)
{
    const TLegendData& Legend = Context.Legend;
    if (!Legend.HasValidRange(false))
        return;
    const TDisplayedRange& Range = Context.DisplayManager.DisplayedRange();
    // An empty range, with its minimum above its maximum, would give a negative tolerance; it
    // becomes 0 instead.
    const double Tolerance = std::max(Range.MaxValue - Range.MinValue, 0.0) * SnapFraction;
    const TSmoothedField& Field = Context.Values.NodeField();
    const auto SubTetrahedra = SubTetrahedraOf(Context.Mesh.ElementType());

    const auto Fill = [&](TSurfacePart& Part, int First, int End) {
        TElementPoints Points(Context, Field);
        TContourTetra Contour(Legend, Tolerance);
        Contour.PlotRecTris = &Part.Tris;
        for (int Element = First; Element < End; ++Element) {
            if (!Context.IsElementShown(Element) || (!IsSingle && Context.IsElementSkipped(Element)))
                continue;
            const auto [Min, Max] = Points.LoadValues(Element);
            if (!(IsSingle ? Contour.HasIsoValueBetween(Min, Max) : Contour.HasBoundBetween(Min, Max)))
                continue;
            Points.LoadPositions();
            // A piece of surface runs through the element and not along one of its sides, so one
            // fixed side serves for all its triangles.
            const T3DElemSide Item =
                CreateDummySoilSide(Context.DataModel, Context.Mesh.Element(Element), esSoil_Tr_Front);
            for (const TSubTetrahedron& Corners : SubTetrahedra) {
                // Only this tetrahedron is left out; the others of the element can still be drawn.
                if (!Points.Load(Corners, Contour.DataPoint))
                    continue;
                if (IsSingle)
                    Contour.GenerateIsoFace(Item, Context.PlotData);
                else
                    Contour.GenerateContourFaces(Item, Context.PlotData);
            }
        }
        Part.FacesInSurfaces = std::move(Contour.FacesInSurfaces);
    };
    // The parts stay sets of their own: joining millions of triangles takes longer than finding them.
    TPlotData& Scene = Context.PlotData;
    const auto AddSet = [&]() -> TPlotRecTris& {
        // The last argument makes the set two-sided, as a surface within the soil can be seen from
        // either side.
        TPlotRecTris& Tris =
            Scene.AddPlotRecTris(layerSurface, Context.DisplayManager.ContourTransparent(), true);
        PutBehindStructures(Tris);
        return Tris;
    };
    std::vector<TContourTetra::TFace> FacesInSurfaces;
    const TSurfacePart Empty{TPlotRecTris(Scene.Origin())};
    for (TSurfacePart& Part : FillBlocks(Context.Mesh.ElementCount(), Empty, Fill)) {
        AddSet().Append(std::move(Part.Tris));
        std::ranges::copy(Part.FacesInSurfaces, std::back_inserter(FacesInSurfaces));
    }
    // Without this test an empty set would be added to the scene.
    if (!FacesInSurfaces.empty())
        AddOnce(FacesInSurfaces, AddSet());
}

} // namespace

void DrawIsoSurfaces(const TPlotContext& Context)
{
    DrawSurfaces(Context, false);
}

void DrawSingleIsoSurface(const TPlotContext& Context)
{
    DrawSurfaces(Context, true);
}
