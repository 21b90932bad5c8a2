/*
 * Turns a mouse pixel into the item under it, the material there and up to three world points, and
 * later into hit data for reading results. At collects the records around the pixel once, picks
 * the item from them and then looks for material, first on the item and then below it. Hit works
 * from the stored records and the document's present data model, so it can be called after the
 * step has changed. The pixel sizes used for the search come from the conversions at the end.
 */
#include "tools/PickedPlace.h"

#include "core/math/Poly.h"
#include "documents/VisualizationData.h"

namespace {

// A 2D view takes the point straight from the pixel. In 3D the line of sight is cut with the plane
// through three points, and the result is empty if there is no ray or no intersection.
std::optional<TSvkPoint> PointBesideModel(const TVisualizationData& Document, const QPoint& Pixel,
                                          TPickedPlace::TPlane Plane)
{
    const TRenderer& Renderer = Document.Renderer();
    if (!Document.PlotWorld().Is3D())
        return Renderer.ClientToWorldNoHit(Pixel.x(), Pixel.y());
    const auto [P1, P2, P3] = Plane == TPickedPlace::GroundPlane ? Document.Visualization().GroundPlane()
                                                                 : Document.PlotData().HitPlane;
    const auto Ray = Renderer.PickRay(Pixel.x(), Pixel.y());
    return Ray ? TPoly{P1, P2, P3}.IntersectPoint(Ray->Start, Ray->Direction) : std::nullopt;
}

} // namespace

TPickedPlace TPickedPlace::At(const TVisualizationData& Document, const QPoint& Pixel, TPlane Plane)
{
    TPickedPlace Place;
    // Items is a reference to Place.Nearby, so the searches below read the same list that the
    // caller receives. It covers the wider Reach; Find narrows it to PickRadius.
    const std::vector<TPickedPlotRec>& Items = Place.Nearby = Document.Renderer().PlotRecsAt(
        Pixel.x(), Pixel.y(), TScreenSize::InPixels(Document, TScreenSize::Reach),
        TOpenGLRenderer::TPickScope::Model);
    const int Radius = TScreenSize::InPixels(Document, TScreenSize::PickRadius);
    const auto Find = [&](const auto& Accepts) {
        const auto Found = std::ranges::find_if(Items, [&](const TPickedPlotRec& Item) {
            return Item.Distance <= Radius && Item.WorldPoint && Accepts(Item.ElemSide);
        });
        return Found == Items.end() ? std::nullopt : std::optional(*Found);
    };

    if (!Document.PlotWorld().Is3D())
        Place.Item = Find([](const T3DElemSide& Side) { return !Side.IsSoilSide(); });
    if (!Place.Item)
        Place.Item = Find([](const T3DElemSide&) { return true; });
    Place.Drawn = Place.Item ? Place.Item->WorldPoint : PointBesideModel(Document, Pixel, Plane);
    // The drawing plane is Z = 0, whatever depth the picked record had.
    if (Place.Drawn && !Document.PlotWorld().Is3D())
        Place.Drawn->Z = 0;
    Place.Undeformed = Place.Updated = Place.Drawn;

    // Changes the place only if the candidate proves to be on material. After a refusal,
    // Undeformed and Updated still equal Drawn and the next candidate can be tried.
    const auto Take = [&](const TPickedPlotRec& Candidate) {
        const TVisualizationBase& Builder = Document.Visualization();
        THitData Hit(Document.DataModel(), Candidate.ElemSide, Candidate.WorldPoint.value_or(TSvkPoint()));
        // The builder would also look for the element of a node, which takes long in a large model.
        if (Hit.SoilElem || Hit.Structure)
            Builder.ProcessHitData(Hit);
        if (!Hit.IsOnMaterial())
            return false;
        Place.Material = Candidate;
        Place.Undeformed = Builder.CoordAtHit(Hit, false);
        Place.Updated = Builder.CoordAtHit(Hit, true);
        return true;
    };
    if (!Place.Item || Take(*Place.Item))
        return Place;
    // Each record is copied because its own world point is replaced by the drawn one: the material
    // below is read where the user sees the mouse.
    for (TPickedPlotRec Below : Items) {
        Below.WorldPoint = Place.Drawn;
        if ((Below.ElemSide.IsSoilSide() || Below.ElemSide.IsStructure()) && Take(Below))
            break;
    }
    return Place;
}

THitData TPickedPlace::Hit(const TVisualizationData& Document) const
{
    // These two are symbols without results along them.
    if (!Material || Material->ElemSide.Side == esPointSupport ||
        Material->ElemSide.Side == esFixedNodeAnchor)
        return {};
    const TDataModel& Model = Document.DataModel();
    THitData Result(Model, Material->ElemSide, Material->WorldPoint.value_or(TSvkPoint()));
    // Beside a node, the mouse is on one of its elements.
    for (const TPickedPlotRec& Item : Result.Node ? std::span(Nearby) : std::span<const TPickedPlotRec>()) {
        const THitData Beside(Model, Item.ElemSide, {});
        if (!Result.SoilElem && Beside.SoilElem && Beside.SoilElem.LocalIndexOf(Result.Node) >= 0)
            Result.SoilElem = Beside.SoilElem;
        if (!Result.Structure && Beside.Structure && Beside.Structure->UseNode(Result.Node.Index(), true))
            Result.Structure = Beside.Structure;
    }
    if (Result.IsOnMaterial())
        Document.Visualization().ProcessHitData(Result);
    return Result.IsOnMaterial() ? Result : THitData();
}

// ---- Sizes on the screen ----

int TScreenSize::InPixels(const TVisualizationData& Document, double Size)
{
    // Rounds to whole device pixels: with a pixel ratio of 1.5, a Reach of 4 becomes 6 and a
    // PickRadius of 1 becomes 2.
    return int(std::lround(Size * Document.Renderer().PixelRatio()));
}

bool TScreenSize::IsClick(const TVisualizationData& Document, const QPoint& From, const QPoint& To)
{
    return (To - From).manhattanLength() <= InPixels(Document, ClickTolerance);
}
