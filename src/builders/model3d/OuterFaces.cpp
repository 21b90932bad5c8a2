/*
 * Finds the faces of shown soil elements that are to be drawn. FindFaces goes through the sides of
 * the shown elements in blocks and keeps those that a predicate wants; IsOpen is the predicate for
 * outer faces and asks whether a neighbour or a visible structure closes the face. The three
 * searches differ in which elements count as shown and in the predicate. An element and its
 * neighbour must be judged by the same test, or the faces between shown and hidden soil would be
 * wrong.
 */
#include "builders/model3d/OuterFaces.h"

#include "builders/stages/Blocks.h"
#include "catalogue/PlotTypeFacts.h"

namespace {

template <typename TIsShown>
bool IsOpen(const TPlotContext& Context, const TSoilElemSide& Face, const TOuterFaceRules& Rules,
            const TIsShown& IsShown)
{
    const TMesh& Mesh = Context.Mesh;
    // A negative neighbour means the edge of the mesh, where the face is open. Between shown
    // elements of clusters 1 and 2 the face is closed, but with SplitsClusters it is open for both
    // elements, and each reports its own side.
    const int Other = Mesh.AdjacentElement(Face.Element, Face.Side);
    if (Other >= 0 && IsShown(Other) &&
        (!Rules.SplitsClusters || Mesh.ClusterOf(Other) == Mesh.ClusterOf(Face.Element)))
        return false;
    return !(Rules.YieldsToStructures && IsLinkedStructureVisible(Context, Face));
}

template <typename TIsShown, typename TIsWanted>
TSoilFaces FindFaces(const TMesh& Mesh, const TIsShown& IsShown, const TIsWanted& IsWanted)
{
    const TElementTraits& Type = Mesh.ElementType();
    if (!Type.Is3D())
        return {};
    const auto Fill = [&](TSoilFaces& Part, int First, int End) {
        for (int Element = First; Element < End; ++Element) {
            if (!IsShown(Element))
                continue;
            // Sides are numbered from FirstSide: with a FirstSide of 4 and 5 sides they run from 4
            // to 8. A collapsed side has no shape data and is dropped here, so that Place can rely
            // on a shape.
            for (int Side = Type.FirstSide; Side < Type.FirstSide + Type.SideCount; ++Side)
                if (IsWanted(TSoilElemSide{Element, Side}) && Mesh.Element(Element).SideShapeData(Side))
                    Part.push_back({Element, Side});
        }
    };
    TSoilFaces Faces;
    // Joining the parts block by block keeps the order by element and side.
    for (const TSoilFaces& Part : FillBlocks(Mesh.ElementCount(), TSoilFaces(), Fill))
        Faces.insert(Faces.end(), Part.begin(), Part.end());
    return Faces;
}

template <typename TIsShown>
TSoilFaces FindOpenFaces(const TPlotContext& Context, const TOuterFaceRules& Rules, const TIsShown& IsShown)
{
    return FindFaces(Context.Mesh, IsShown,
                     [&](const TSoilElemSide& Face) { return IsOpen(Context, Face, Rules, IsShown); });
}

auto ShownElements(const TPlotContext& Context)
{
    return [&Context](int Element) { return Context.IsElementShown(Element); };
}

} // namespace

bool IsLinkedStructureVisible(const TPlotContext& Context, const TSoilElemSide& Face)
{
    const TSoilStructureLink& Link = Context.DataModel.SoilStructureLink;
    // Outside a connectivity plot, or without a linked interface, this is negative and the other
    // linked structure is looked up instead.
    const int Interface = Context.DisplayManager.IsConnectivityPlot() ? Link.GetLinkedInterface(Face) : -1;
    const TStructure* Structure =
        Context.DataModel.Structures.Find(Interface >= 0 ? Interface : Link.GetLinkedNonInterface(Face));
    return Structure && Context.IsStructureVisible(*Structure);
}

TOuterFaceRules OuterFaceRulesOf(const TDisplayManager& DisplayManager)
{
    const bool Explodes = DisplayManager.DoExplode();
    const bool IsGradient = Is(DisplayManager.PlotType(), TPlotTrait::IsGradient);
    // Not exploded gives false and true, exploded gives true and false, and an exploded gradient
    // plot gives true for both.
    return {.SplitsClusters = Explodes, .YieldsToStructures = !Explodes || IsGradient};
}

bool IsOuterFace(const TPlotContext& Context, const TSoilElemSide& Face, const TOuterFaceRules& Rules)
{
    // IsOpen does not look at the shape, so a collapsed side has to be excluded here, as FindFaces
    // does.
    return Context.Mesh.Element(Face.Element).SideShapeData(Face.Side) &&
           IsOpen(Context, Face, Rules, ShownElements(Context));
}

TSoilFaces FindOuterFaces(const TPlotContext& Context, const TOuterFaceRules& Rules)
{
    return FindOpenFaces(Context, Rules, ShownElements(Context));
}

TSoilFaces FindOuterFacesBelowCutoff(const TPlotContext& Context, const TOuterFaceRules& Rules)
{
    const TResultQuery Quantity = Context.DisplayedQuantity();
    const auto IsCutOff = [&](int Element) {
        if (!Context.PassesFilter(Context.Mesh.Element(Element)))
            return false;
        const double Value = Quantity.Value(TResultEntity::SoilElement(Element));
        // With an iso value of 10, an element at 10 stays and one at 10.1 goes. An element without
        // a finite value stays.
        return std::isfinite(Value) && Value > Context.Legend.IsoValue();
    };
    // The test is done once per element, because IsOpen asks again for each neighbour. Bytes are
    // used since the elements of a std::vector<bool> share storage and could not be written in
    // parallel.
    std::vector<std::uint8_t> IsShown(Context.Mesh.ElementCount());
    ParallelFor(Context.Mesh.ElementCount(), [&](std::int64_t First, std::int64_t End) {
        for (int Element = int(First); Element < End; ++Element)
            IsShown[Element] = Context.IsElementShown(Element) && !IsCutOff(Element);
    });
    // A cut-off element no longer counts as a neighbour, so the faces behind it open and close the
    // gap in the surface.
    return FindOpenFaces(Context, Rules, [&](int Element) { return IsShown[Element] != 0; });
}

TSoilFaces FindAllFaces(const TPlotContext& Context)
{
    // No neighbour is asked, so a face between two shown elements is found twice, once from each
    // side.
    return FindFaces(Context.Mesh, ShownElements(Context), [](const TSoilElemSide&) { return true; });
}
