/*
 * Narrows the 3D model view to one horizontal work plane by replacing its outer faces with the
 * faces that lie on that plane. Shading, contour lines and surface nodes in the base class then
 * work on these faces through the virtual OuterFaces. FindRange still returns the range of the
 * base class and stores the range on the plane in the display manager beside it. Stress points are
 * taken from both sides of the plane and coloured by side.
 */
#include "builders/model3d/VisualizationWorkplane.h"

#include "builders/drawers/Points.h"
#include "builders/drawers/ScanLines.h"
#include "builders/glyphs/ShownNodes.h"
#include "builders/model3d/NodeResults.h"
#include "model/structures/ElementBehind.h"

namespace {

// Returns the first side whose nodes all lie on the plane, or an empty face if the element merely
// touches or crosses it. A side without shape data is skipped.
TSoilElemSide FaceOnPlane(const TPlotContext& Context, const TWorkplaneFilter& Plane,
                          const TSoilElem& Element)
{
    const TElementTraits& Type = Element.Type();
    const auto IsOnPlane = [&](int Local) {
        return Plane.HasNode(Context.Mesh.ElementNodes(Element.Index())[Local]);
    };
    for (int Side = Type.FirstSide; Side < Type.FirstSide + Type.SideCount; ++Side)
        if (const TShapeData* Shape = Element.SideShapeData(Side);
            Shape && std::ranges::all_of(Shape->NodeIndices, IsOnPlane))
            return {Element.Index(), Side};
    return {};
}

bool HasShownElementBehind(const TPlotContext& Context, const TSoilElemSide& Face)
{
    // A negative index means that there is no element on the other side.
    const int Other = ElementBehind(Context.DataModel, Face);
    return Other >= 0 && Context.IsElementShown(Other);
}

TSoilFaces FindFacesOnPlane(const TPlotContext& Context)
{
    const TWorkplaneFilter Plane(Context);
    TSoilFaces Faces;
    if (!Plane)
        return Faces;
    for (const int Index : SoilElementsOfWorkplane(Context.Mesh, Plane.Level(), false)) {
        const TSoilElem Element = Context.Mesh.Element(Index);
        const TSoilElemSide Face = FaceOnPlane(Context, Plane, Element);
        // A face between two elements must appear once, or it would be drawn double. The element
        // under the plane supplies it, and the one above only steps in when nothing shown lies
        // behind. With element 4 below and 9 above, 4 gives the face; if 4 is hidden, 9 does.
        if (Face && Context.IsElementShown(Index) &&
            (Element.TestOnWorkplane(Plane.Level()) == wppUnderWorkplane ||
             !HasShownElementBehind(Context, Face)))
            Faces.push_back(Face);
    }
    // DrawSelectedSoilElement looks up faces with a binary search and needs this order.
    std::ranges::sort(Faces, {}, &TSoilElemSide::Element);
    return Faces;
}

} // namespace

bool TVisualizationWorkplane::IsStructureVisible(const TStructure& Structure) const
{
    return TVisualizationModel3D::IsStructureVisible(Structure) &&
           TWorkplaneFilter(DataModel(), DisplayManager()).HasStructure(Structure);
}

const TSoilFaces& TVisualizationWorkplane::OuterFaces(const TPlotContext& Context)
{
    // The current work plane is part of the key, so a switch to another plane finds new faces.
    // Showing or hiding structures does not, as they play no part in the search.
    return FFaces.Get({Context.ResultData.Revision(),
                       Context.VisibilityManager.Leaves(TEntityKind::SoilElem).Revision(),
                       Context.DisplayManager.CurrentWorkplane()},
                      [&] { return FindFacesOnPlane(Context); });
}

std::optional<TDisplayedRange> TVisualizationWorkplane::FindRange(const TPlotContext& Context)
{
    const std::optional<TDisplayedRange> Range = TVisualizationModel3D::FindRange(Context);
    // Without a range, as for plastic points, the values stored for the plane stay untouched.
    if (Range)
        DisplayManager().SetMinMaxValuesWorkplane(RangeOnPlane(Context));
    return Range;
}

TDisplayedRange TVisualizationWorkplane::RangeOnPlane(const TPlotContext& Context)
{
    TDisplayedRange Range;
    if (ShowsStressPointValues(Context.DisplayManager.PlotType())) {
        const TResultQuery Quantity = Context.DisplayedQuantity();
        ForEachShownStressPoint(Context, [&](const TStressPoint& Point) {
            // Elements in which the quantity does not apply must not widen the range. The element
            // is passed on counted from one, so index 0 becomes 1.
            if (const int Element = Point.ElementIndex(); !Context.IsElementSkipped(Element))
                Widen(Range, Quantity.Value(TResultEntity::SoilStressPoint(Element, Point.LocalIndex())),
                      Point.Number(), Element + 1);
        });
        return Range;
    }
    // A node shared by several faces is read once from each of their elements, as the call takes
    // the element along with the local node.
    for (const auto& [Element, Side] : OuterFaces(Context))
        if (!Context.IsElementSkipped(Element))
            for (const int Local : Context.Mesh.Element(Element).SideShapeData(Side)->NodeIndices)
                UpdateNodeMinMax(Context, Element, Local, Range);
    return Range;
}

void TVisualizationWorkplane::DrawResults(const TPlotContext& Context)
{
    TDisplayManager& Display = DisplayManager();
    // This changes the display setting itself, and must happen before the base class draws the
    // lines and fills the scan line.
    if (Display.CanDisplayScanline() && NeedsScanLine(Context) && Display.ScanLineType == sltOFF)
        Display.ScanLineType = sltMinMax; // the legend refers to its letters
    // The user's ends were picked, and may lie beside the plane or on a structure above it.
    if (const TWorkplaneFilter Plane(Context); Plane && !Context.Mesh.HasUpdatedCoords())
        for (TSvkPoint& End : Display.UserScanline)
            End.Y = Plane.Level();
    TVisualizationModel3D::DrawResults(Context);
}

void TVisualizationWorkplane::DrawEdgeStressPoints(const TPlotContext& Context, const TSurfaceNodes& Nodes)
{
    const TWorkplaneFilter Plane(Context);
    // Plastic points are drawn as in the full model, before the plane is even considered.
    if (Context.DisplayManager.DisplayType().HasPlasticPoints())
        return TVisualizationModel3D::DrawEdgeStressPoints(Context, Nodes);
    if (!Plane || !IsAnyVisible(Context, TEntityKind::StressPoint))
        return;
    const TStressPointDrawer Above(Context, Context.Color(clStressPointAbove)),
        Below(Context, Context.Color(clStressPointBelow));
    // A point exactly at the level of the plane counts as below.
    ForEachShownStressPoint(Context, [&](const TStressPoint& Point) {
        (Point.Coord().Y > Plane.Level() ? Above : Below).DrawStressPoint(Point);
    });
}

void TVisualizationWorkplane::DrawSelectedSoilElement(const TPlotContext& Context, const TSoilElem& Element,
                                                      TPlotRecLayer Layer, TColor Color)
{
    // Relies on the faces being sorted by element. An element without a face on the plane gives an
    // empty range, so nothing is marked.
    for (const TSoilElemSide& Face :
         std::ranges::equal_range(OuterFaces(Context), Element.Index(), {}, &TSoilElemSide::Element))
        DrawSelectedSoilElementSide(Context, Face, Layer, Color);
}
