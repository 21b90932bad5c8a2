/*
 * Pixels are translated into model items and points in stages: PickAt finds the drawn item, HitOf
 * resolves it against the loaded model, and UndeformedPointAt uses both to find a position on the
 * undeformed soil. A pick holds no model objects that HitOf relies on, so it can be resolved again
 * later.
 */
#include "tools/measure/ModelPick.h"

#include "core/math/Poly.h"
#include "documents/VisualizationData.h"

std::optional<TPickedPlotRec> PickAt(const TVisualizationData& Document, const QPoint& Pixel)
{
    std::vector<TPickedPlotRec> Items = Document.Renderer().PlotRecsAt(Pixel.x(), Pixel.y(), 1);
    if (Items.empty())
        return {};
    return std::move(Items.front());
}

THitData HitOf(const TVisualizationData& Document, const std::optional<TPickedPlotRec>& Pick)
{
    // These two are symbols without results along them.
    if (!Pick || Pick->ElemSide.Side == esPointSupport || Pick->ElemSide.Side == esFixedNodeAnchor)
        return {};
    // The origin is just a placeholder for a missing world point: nodes and stress points replace
    // it by their own coordinates, and other items without a world point are rejected below.
    THitData Hit(Document.DataModel(), Pick->ElemSide, Pick->WorldPoint.value_or(TSvkPoint()));
    if (Hit.Node)
        Hit.Location = Hit.Node.Coord();
    else if (Hit.StressPoint)
        Hit.Location = Hit.StressPoint.Coord();
    else if (!Pick->WorldPoint || !(Hit.SoilElem || Hit.Structure))
        return {};
    Document.Visualization().ProcessHitData(Hit);
    // Tested again because ProcessHitData works on the hit and can leave it without an item.
    return Hit.Node || Hit.StressPoint || Hit.SoilElem || Hit.Structure ? Hit : THitData();
}

std::optional<TSvkPoint> UndeformedPointAt(const TVisualizationData& Document, const QPoint& Pixel)
{
    const THitData Hit = HitOf(Document, PickAt(Document, Pixel));
    if (!Hit.IsSoilSide())
        return Document.Renderer().ClientToWorld(Pixel.x(), Pixel.y());

    // Picks don't always name the face. A point inside the element, as on an iso-surface, is near none.
    constexpr double Near = 0.05;
    const TSoilElem& Element = Hit.SoilElem;
    const TSvkPoint Undeformed = Element.PositionAt(Hit.Local);
    // The limit is 5% of the distance to the element's centre: a point 2 from the centre must be
    // less than 0.1 from a face. Each closer face lowers the limit, so the nearest one wins.
    double Least = Near * TSvkPoint::Distance(Undeformed, Element.CenterPoint());
    TSvkPoint Result = Hit.Location;
    for (int Side = Element.Type().FirstSide; Element.Type().SupportsSideType(Side); ++Side) {
        const TShapeData* Shape = Element.SideShapeData(Side);
        if (!Shape)
            continue;
        const auto Corner = [&](int Index) { return Element.Node(Shape->NodeIndices[Index]).Coord(); };
        const std::optional<TSvkPoint> Normal = TPoly{Corner(0), Corner(1), Corner(2)}.GetNormal();
        if (!Normal)
            continue;
        const auto HeightOf = [&](const TSvkPoint& P) { return TSvkPoint::InProd(P - Corner(0), *Normal); };
        if (const double Distance = std::abs(HeightOf(Undeformed)); Distance < Least) {
            Least = Distance;
            // Subtracting the height along the normal puts the point into the plane of this face.
            // If no face is near enough, the hit location is returned as it is.
            Result = Hit.Location - HeightOf(Hit.Location) * *Normal;
        }
    }
    return Result;
}
