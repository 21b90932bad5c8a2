/*
 * Turns the shown soil elements into scene records: fills, shadings, mesh lines, labels, contour
 * lines and marks. The fills and mesh lines go through FillFromElements, which spreads the
 * elements over parallel parts, while TElementPositions gives the drawn place of an element's
 * nodes. Fill and shading divide the soil between them: once a shading has valid values, the fill
 * takes just the elements that the shading skips. SoilDetails2D decides how often the faces are in
 * the scene, so fill and shading both have to be drawn for the details it returns.
 */
#include "builders/model2d/Soil2D.h"

#include "builders/contours/ContourSurface.h"
#include "builders/drawers/CoarseFaces.h"
#include "builders/drawers/Outlines.h"
#include "builders/drawers/ScanLines.h"
#include "builders/model2d/Points2D.h"
#include "builders/stages/Blocks.h"
#include "catalogue/PlotTypeFacts.h"
#include "core/math/Math3D.h"
#include "entities/selection/PickedItems.h"

#include <algorithm>

namespace {

constexpr TSvkPoint FaceNormal{0, 0, -1};
// The first three local nodes of an element are its corners. A triangle has as many sides as
// corners, so loops over sides use this count too.
constexpr int CornerCount = 3;

// Where the nodes of an element are drawn, by local index.
class TElementPositions
{
public:
    // The positions are worked out once per element, because the faces of an element share nodes
    // and would otherwise ask for the same position several times.
    TElementPositions(const TPlotContext& Context, int Element)
    {
        std::ranges::transform(Context.Mesh.ElementNodes(Element), FPositions.begin(),
                               [&](int Node) { return NodePosition2D(Context, Node); });
    }
    const TSvkPoint& operator[](int Local) const { return FPositions[Local]; }

private:
    // The size is fixed by TShapeArray and not by the element type, so no memory is allocated per
    // element. Entries beyond the element's own node count belong to no node and must not be read.
    std::array<TSvkPoint, std::tuple_size_v<TShapeArray>> FPositions;
};

const TShapeData& ShapeOf(const TPlotContext& Context)
{
    return *Context.Mesh.ElementType().ShapeData;
}

// Fills, labels and the quality circle carry this reference, which ties what is drawn to its soil
// element.
T3DElemSide PickReference(const TPlotContext& Context, int Element)
{
    return CreateDummySoilSide(Context.DataModel, Context.Mesh.Element(Element), esSoil_Tr_Front);
}

// Calls Draw(Part, Element) in parallel for the shown elements, and joins the parts into Set.
template <typename TSet, typename F> void FillFromElements(const TPlotContext& Context, TSet& Set, F Draw)
{
    // Each call gets a half-open range of elements and a Part of its own. Draw may run on several
    // threads at once, so it should write to that Part only and just read what it captures.
    FillSet(Set, Context.Mesh.ElementCount(), [&](TSet& Part, int First, int End) {
        for (int Element = First; Element < End; ++Element)
            if (Context.IsElementShown(Element))
                Draw(Part, Element);
    });
}

// A plot type that shades in 3D only does not count here, so in 2D its soil gets a plain material
// fill at most.
bool IsShadingPlot(TPlotType PlotType)
{
    return Is(PlotType, TPlotTrait::ShadesSoil) && !Is(PlotType, TPlotTrait::Only3D);
}

// The elements in which the displayed quantity applies, with its values at their nodes.
TContourSurface ContourSurface(const TPlotContext& Context, TSurfaceDetail Detail = TSurfaceDetail::Single)
{
    const auto Faces = TrianglesOf(ShapeOf(Context), Detail);
    // Coarse faces refer to the corners only, so the values at the other nodes need not be read.
    const int NodeCount = Detail == TSurfaceDetail::Coarse ? CornerCount : Context.Mesh.ElementType().NrNodes;
    const TSmoothedField& Field = Context.Values.NodeField();
    // The surface receives this callback, which refers to Context, so Context has to live for as
    // long as the surface uses it. The faces are captured by copy.
    const auto Triangles = [&Context, &Field, Faces, NodeCount](int First, int End,
                                                                const TContourSurface::TAdd& Add) {
        TShapeArray Values;
        for (int Element = First; Element < End; ++Element) {
            // An element that is skipped here is left to DrawSoilFill2D, which gives it the colour
            // of its material.
            if (!Context.IsElementShown(Element) || Context.IsElementSkipped(Element))
                continue;
            const TElementPositions At(Context, Element);
            for (int Local = 0; Local < NodeCount; ++Local)
                Values[Local] = Field.At(Element, Local);
            // Colour and item hold for the whole element, so they are set once and only the
            // corners change from face to face.
            TContourFace Triangle{{}, Context.MaterialColor(Element), PickReference(Context, Element)};
            for (const TFaceNodes& Face : Faces) {
                // Position and value are looked up with the same local node. Different indices
                // would shift the contours against the mesh.
                for (int Corner = 0; Corner < CornerCount; ++Corner)
                    Triangle.Corners[Corner] = {At[Face[Corner]], Values[Face[Corner]]};
                Add(Triangle);
            }
        }
    };
    // Faces.Count() is the number of triangles that an element adds if it is not left out above.
    return {Context.Mesh.ElementCount(), Triangles, Faces.Count()};
}

// ColorOf(Element) returns nullopt for an element that is not filled.
template <typename F> void DrawFill(const TPlotContext& Context, F ColorOf)
{
    // A large mesh gets two records with the same colours, because ColorOf depends on the element
    // and not on the detail. ColorOf is therefore called once per detail for each shown element.
    for (const TSurfaceDetail Detail : SoilDetails2D(Context)) {
        TPlotRecTris& Fill = Context.PlotData.AddPlotRecTris(
            layerSurface, Context.DisplayManager.SoilTransparent(), true, true);
        Fill.Normal = FaceNormal;
        Fill.Detail = Detail;
        const auto Faces = TrianglesOf(ShapeOf(Context), Detail);
        FillFromElements(Context, Fill, [&](TPlotRecTris& Part, int Element) {
            const std::optional<TColor> Color = ColorOf(Element);
            if (!Color)
                return;
            // Positions and item are worked out after the colour test, so that an element without
            // a fill costs little.
            const TElementPositions At(Context, Element);
            const T3DElemSide Item = PickReference(Context, Element);
            for (const TFaceNodes& Face : Faces)
                Part.AddTri(At[Face[0]], At[Face[1]], At[Face[2]], *Color, Item);
        });
    }
}

void DrawValueFill(const TPlotContext& Context)
{
    // There is an entry for every element of the mesh, hidden ones included, so that the element
    // index can be used directly. The parallel fill below only reads them.
    std::vector<double> Values(Context.Mesh.ElementCount());
    Context.DisplayedQuantity().ElementValues(nspSoilElement, 0, Values);
    DrawFill(Context, [&](int Element) -> std::optional<TColor> {
        // A value outside the legend leaves a hole in the fill, unless the materials are shown as
        // well.
        if (!Context.Legend.InRange(Values[Element]) && !Context.Shows(gfMaterials))
            return {};
        return Context.Legend.GetValueColor(Values[Element], Context.MaterialColor(Element));
    });
}

void DrawInsideFaceLines(const TPlotContext& Context)
{
    const TShapeData& Shape = ShapeOf(Context);
    TPlotRecLinePieces& All = Context.PlotData.AddPlotRecLinePieces(layerSurface);
    FillFromElements(Context, All, [&](TPlotRecLinePieces& Lines, int Element) {
        const TElementPositions At(Context, Element);
        const TColor Color = Darkened(Context.MaterialColor(Element));
        // InsideFaces holds indices into Faces, not nodes. The three sides of such a face are
        // drawn as a closed loop: for corner 2 the next one is (2 + 1) % 3 = 0.
        for (const int Inside : Shape.InsideFaces) {
            const TFaceNodes& Face = Shape.Faces[Inside];
            for (int Corner = 0; Corner < CornerCount; ++Corner)
                Lines.AddLine(At[Face[Corner]], At[Face[(Corner + 1) % CornerCount]], Color);
        }
    });
    // This works on the joined record, so it comes after the parts of all elements are in it.
    All.FadeWhereDense();
}

// Whether an earlier element draws this side, which has the local node Inner. The neighbour across a short
// interface may share its corners only.
bool IsSideDrawnBefore(const TPlotContext& Context, int Element, int Side, int Inner)
{
    const TMesh& Mesh = Context.Mesh;
    // The mesh numbers the sides of an element from FirstSide on, whereas Side counts from 0. A
    // negative result means that there is no neighbour.
    const int Neighbour = Mesh.AdjacentElement(Element, Mesh.ElementType().FirstSide + Side);
    // Of two shown neighbours the one with the lower index draws the side: between elements 4 and
    // 9 that is 4. If 4 is hidden, 9 has to draw it, or the line would be missing. If the
    // neighbour lacks the node Inner, the two sides are different lines and both are drawn.
    return Neighbour >= 0 && Neighbour < Element && Context.IsElementShown(Neighbour) &&
           std::ranges::count(Mesh.ElementNodes(Neighbour), Mesh.ElementNodes(Element)[Inner]) > 0;
}

// The contour of a triangle runs along its sides in their order. A straight side is one line, because a
// software renderer spends more on lines than on faces.
void DrawOutlines(const TPlotContext& Context)
{
    const auto& Contour = ShapeOf(Context).OutsideContour;
    // With 12 contour nodes a side has 4 pieces, and the sides start at 0, 4 and 8. The last one
    // ends at index 12, which Local wraps to 0, the first corner.
    const int PerSide = Contour.Count() / CornerCount;
    const TColor Color = Context.Color(clSoilContour);
    const auto Local = [&](int Index) { return Contour[Index % Contour.Count()]; };
    const auto DrawSide = [&](TPlotRecLinePieces& Lines, const TElementPositions& At, int First) {
        const int Last = First + PerSide;
        bool IsOnePiece = true;
        // The test uses the drawn positions, so a side that is straight in the mesh may be bent by
        // the deformation. A side of one piece skips the loop and counts as straight.
        for (int Index = First + 1; IsOnePiece && Index < Last; ++Index)
            IsOnePiece = IsStraight(At[Local(Index - 1)], At[Local(Index)], At[Local(Index + 1)]);
        // With 4 pieces per side, a straight side takes one step of 4 and a bent one four steps of
        // 1.
        const int Step = IsOnePiece ? PerSide : 1;
        // Every piece carries the corner-to-corner length of its whole side instead of its own
        // length, so the pieces of a bent side are not rated as short lines.
        const double Length = TSvkPoint::Distance(At[Local(First)], At[Local(Last)]);
        for (int Index = First; Index < Last; Index += Step)
            Lines.AddLine(At[Local(Index)], At[Local(Index + Step)], Color, Length);
    };
    TPlotRecLinePieces& All = Context.PlotData.AddPlotRecLinePieces(layerSurface);
    FillFromElements(Context, All, [&](TPlotRecLinePieces& Lines, int Element) {
        const TElementPositions At(Context, Element);
        for (int Side = 0; Side < CornerCount; ++Side)
            if (!IsSideDrawnBefore(Context, Element, Side, Local(Side * PerSide + 1)))
                DrawSide(Lines, At, Side * PerSide);
    });
    All.FadeWhereDense();
}

// These come from the mesh coordinates and not from the drawn positions, so the choice of the
// labelled element does not change with the deformation.
std::array<TSvkPoint, CornerCount> UndeformedCorners(const TMesh& Mesh, int Element)
{
    const std::span<const std::int32_t> Nodes = Mesh.ElementNodes(Element);
    return {Mesh.Coords()[Nodes[0]], Mesh.Coords()[Nodes[1]], Mesh.Coords()[Nodes[2]]};
}

// The shown element of a cluster with the most room for a text; -1 if there is none.
int RoomiestElement(const TPlotContext& Context, int Cluster)
{
    int Best = -1;
    // Starting below zero lets a shown element with a radius of 0 still win over having none. Of
    // equal radii the first one stays.
    double BestRadius = -1;
    for (const int Element : Context.Mesh.ElementsOfCluster(Cluster)) {
        if (!Context.IsElementShown(Element))
            continue;
        const auto [A, B, C] = UndeformedCorners(Context.Mesh, Element);
        if (const double Radius = TMath3D::InnerRadius(A, B, C); Radius > BestRadius) {
            Best = Element;
            BestRadius = Radius;
        }
    }
    return Best;
}

} // namespace

std::vector<TSurfaceDetail> SoilDetails2D(const TPlotContext& Context)
{
    // Up to here even a software renderer follows the mouse.
    constexpr std::int64_t MaxQuickTriangles = 200'000;
    const int PerElement = ShapeOf(Context).Faces.Count();
    // The product is taken in 64 bits, so that a huge mesh cannot overflow it. With 16 faces per
    // element, 12,500 elements give exactly 200,000 and stay single, and one element more adds the
    // coarse version. An element of one face has nothing coarser to offer.
    if (PerElement > 1 && std::int64_t(PerElement) * Context.Mesh.ElementCount() > MaxQuickTriangles)
        return {TSurfaceDetail::Fine, TSurfaceDetail::Coarse};
    return {TSurfaceDetail::Single};
}

void DrawSoilFill2D(const TPlotContext& Context)
{
    const TPlotType PlotType = Context.DisplayManager.PlotType();
    // The branches exclude each other and the first match wins. A ptSoilFill plot without a valid
    // range falls through to the later ones.
    if (PlotType == ptSoilFill && Context.Legend.HasValidRange(false))
        DrawValueFill(Context);
    else if (ShowsShading2D(Context))
        DrawFill(Context, [&](int Element) {
            // ContourSurface leaves out exactly these elements, so no element gets both a fill and
            // a shading.
            return Context.IsElementSkipped(Element) ? std::optional(Context.MaterialColor(Element))
                                                     : std::nullopt;
        });
    else if (IsShadingPlot(PlotType) || Context.Shows(gfMaterials))
        DrawFill(Context, [&](int Element) { return Context.MaterialColor(Element); });
}

bool ShowsShading2D(const TPlotContext& Context)
{
    return IsShadingPlot(Context.DisplayManager.PlotType()) && Context.Legend.HasValidRange(true);
}

// Detail applies to the whole record, so the caller has to pass a separate Shading for each
// detail.
void DrawShading2D(const TPlotContext& Context, TPlotRecContourTris& Shading, TSurfaceDetail Detail)
{
    Shading.Detail = Detail;
    Shading.Normal = FaceNormal;
    DrawShading(Context, ContourSurface(Context, Detail), Shading);
}

void DrawMeshLines2D(const TPlotContext& Context)
{
    // The inside lines go first, so that the outlines end up on top of them.
    if (Context.Shows(gfElementDeformationContours))
        DrawInsideFaceLines(Context);
    if (Context.Shows(gfElementContours))
        DrawOutlines(Context);
}

void DrawMaterialLabels2D(const TPlotContext& Context)
{
    const TMaterialInfoText Text = Context.DisplayManager.GetMaterialInfoText();
    if (Text == mitNone)
        return;
    const auto Label = [&](int Element) {
        // RoomiestElement gives -1 for a cluster without a shown element.
        if (Element < 0 || !Context.IsElementShown(Element))
            return;
        const TElementPositions At(Context, Element);
        Context.PlotData.AddTriAreaText(At[0], At[1], At[2], layerSurface, PickReference(Context, Element),
                                        Text);
    };
    // Grouping works only together with one of these three numbers. Otherwise every shown element
    // gets its own text, even if grouping is on.
    if (Context.Shows(gfGroupClusters) &&
        (Context.Shows(gfMaterialNumbers) || Context.Shows(gfClusterNumbers) ||
         Context.Shows(gfClusterSubClusterNumbers))) {
        for (int Cluster = 0; Cluster < std::ssize(Context.DataModel.Clusters); ++Cluster)
            Label(RoomiestElement(Context, Cluster));
    } else {
        for (int Element = 0; Element < Context.Mesh.ElementCount(); ++Element)
            Label(Element);
    }
}

bool IsContourLinePlot2D(TPlotType PlotType)
{
    return Is(PlotType, TPlotTrait::HasLinesIn2D);
}

void DrawContourLines2D(const TPlotContext& Context)
{
    const TPlotType PlotType = Context.DisplayManager.PlotType();
    // Contour lines use the default detail Single, so they are built once even if the faces of the
    // mesh are in the scene twice.
    if (PlotType == ptGradientWithLines && ShowsShading2D(Context))
        DrawContourLines(Context, ContourSurface(Context), TContourLineKind::IsoValue);
    else if (IsContourLinePlot2D(PlotType) && Context.Legend.HasValidRange(false))
        DrawContourLines(Context, ContourSurface(Context),
                         PlotType == ptContourLines ? TContourLineKind::Plain : TContourLineKind::Colored,
                         FillMinMaxScanLine(Context));
}

void DrawMeshQualityCircle(const TPlotContext& Context)
{
    constexpr double PoorQuality = 0.2;
    constexpr TColor Red = 0x0000FF;
    const int Element = Context.Mesh.FindElement(Context.DisplayManager.DisplayedRange().MinElement);
    // The index is tested before the value is asked for. The negated comparison also leaves out a
    // quality that is not a number, for which a plain >= would be false.
    if (Context.DisplayManager.Quantity() != ctQualityMesh || Element < 0 ||
        !(Context.DisplayedQuantity().Value(TResultEntity::SoilElement(Element)) < PoorQuality))
        return;
    const auto [A, B, C] = UndeformedCorners(Context.Mesh, Element);
    // The circle is centred on the centroid and reaches the farthest corner, so it encloses the
    // undeformed triangle. Corners (0, 0), (3, 0) and (0, 3) give the centre (1, 1) and a radius
    // of about 2.24.
    const TSvkPoint Center = (1.0 / 3) * (A + B + C);
    const double Radius = std::max(
        {TSvkPoint::Distance(Center, A), TSvkPoint::Distance(Center, B), TSvkPoint::Distance(Center, C)});
    Context.PlotData.AddCircle(Center, Radius, layerMain,
                               {.Color = Red, .IsFilled = true, .Item = PickReference(Context, Element)});
}

void DrawSelectedSoilElement2D(const TPlotContext& Context, int Element, TPlotRecLayer Layer, TColor Color)
{
    if (!Context.IsElementShown(Element))
        return;
    const TElementPositions At(Context, Element);
    // Marking all faces, instead of one triangle through the corners, lets the mark follow the
    // bent sides of a deformed element.
    for (const TFaceNodes& Face : ShapeOf(Context).Faces)
        Context.PlotData.AddSelectedTriangle(At[Face[0]], At[Face[1]], At[Face[2]], false, true, Layer,
                                             Color);
}
