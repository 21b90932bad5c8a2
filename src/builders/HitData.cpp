#include "builders/HitData.h"

#include "builders/PlotContext.h"
#include "entities/selection/PickedItems.h"

THitData::THitData(const TDataModel& Model, const T3DElemSide& Item, const TSvkPoint& ALocation)
    : ComponentType(Item.Side), Location(ALocation)
{
    const TMesh& Mesh = Model.Mesh;
    if (Item.Side == esNode)
        Node = Mesh.Node(Mesh.FindNode(Item.Elem));
    else if (Item.Side == esStressPoint) {
        StressPoint = Mesh.StressPoint(Mesh.FindStressPoint(Item.Elem));
        StructureStressPoint = TStructureStressPoint::Find(Mesh, Model.Structures, Item.Elem);
    } else if (Item.IsSoilSide())
        SoilElem = Mesh.Element(Mesh.FindElement(Item.Elem));
    else if (Item.IsStructure())
        Structure = StructureOf(Model, Item);
}

namespace {

using TElementPoints = TShortList<TSvkPoint, 19>;

TSvkPoint MeanOf(const TElementPoints& Points)
{
    TSvkPoint Sum;
    for (const TSvkPoint& Point : Points)
        Sum += Point;
    return (1.0 / Points.Count()) * Sum;
}

// The element as it is drawn. A wedge also has the middles of its side faces and its centre.
TElementPoints DrawnShape(const TPlotContext& Context, const TSoilElem& Element)
{
    constexpr int MiddleToBottomEdge = 15 - 6; // a collapsed side face has no middle node
    TElementPoints Points;
    for (int Local = 0; Local < Element.TotalNrNodes(); ++Local) {
        const TNode Node =
            Element.Node(Local) ? Element.Node(Local) : Element.Node(Local - MiddleToBottomEdge);
        Points.Add(Context.Deformation.GetSoilNodePosition(Element.Index(), Node.Index(),
                                                           Context.DisplayManager.IsConnectivityPlot()));
    }
    if (Element.Type().Family == efWedge)
        Points.Add(MeanOf(Points));
    return Points;
}

// A location beside the element is moved onto its boundary.
std::optional<TLocalPos> LocalPosition(const TPlotContext& Context, const TSoilElem& Element,
                                       TSvkPoint& Location)
{
    const TDisplayManager& Display = Context.DisplayManager;
    const bool IsMoved = Display.IsDeformedMesh() || Display.DeformedResultView || Display.DoExplode() ||
                         Display.IsConnectivityPlot();
    if (!IsMoved && !Element.IsCurved())
        if (const std::optional<TLocalPos> Local = Element.PointFactors(Location))
            return Local;

    const TElementPoints Shape = DrawnShape(Context, Element);
    const TSvkPoint Inwards = MeanOf(Shape) - Location;
    const auto LocalAt = [&](double Share) {
        return Element.DeformedPointFactors({Shape.begin(), Shape.end()}, Location + Share * Inwards);
    };
    // The scene holds floats, so a point picked on a face may lie just outside the element.
    for (const double Share : {0.0, 1e-5, 1e-3})
        if (const std::optional<TLocalPos> Local = LocalAt(Share))
            return Local;

    // A pick is only good to a pixel, which is much of an element in a fine mesh.
    double Outside = 0, Inside = 1;
    for (int Halving = 0; Halving < 16; ++Halving) {
        const double Middle = (Outside + Inside) / 2;
        (LocalAt(Middle) ? Inside : Outside) = Middle;
    }
    const std::optional<TLocalPos> Local = LocalAt(Inside);
    Location += Inside * Inwards;
    return Local;
}

} // namespace

void CompleteSoilHit(const TPlotContext& Context, THitData& Hit)
{
    if (Hit.ComponentType == esNode && Hit.Node) {
        // Results may differ across the node: prefer an element that the user sees.
        const auto Rank = [&](const TSoilElem& Element) {
            return !Element || Element.LocalIndexOf(Hit.Node) < 0 ? 0
                   : Context.IsElementShown(Element.Index())      ? 2
                                                                  : 1;
        };
        const TSoilElem Best = Context.DataModel.FindSoilElementAt(
            Hit.Node.Coord(),
            [&](const TSoilElem& A, const TSoilElem& B) { return Rank(B) > Rank(A) ? B : A; });
        Hit.SoilElem = Rank(Best) > 0 ? Best : TSoilElem();
    } else if (Hit.ComponentType == esStressPoint && Hit.StressPoint)
        Hit.SoilElem = Context.Mesh.Element(Hit.StressPoint.ElementIndex());
    else if (Hit.IsSoilSide() && Hit.SoilElem) {
        if (const std::optional<TLocalPos> Local = LocalPosition(Context, Hit.SoilElem, Hit.Location))
            Hit.Local = *Local;
        else
            Hit.SoilElem = {};
    }
    Hit.Normal = TSvkPoint::UnitZ();
}

double SoilValueAtHit(const TPlotContext& Context, TContourType Quantity, const THitData& Hit)
{
    const TResultQuery Query(Context.ResultData, Quantity, Context.DisplayManager.QueryOptions());
    if (Hit.ComponentType == esNode && Hit.Node)
        return Query.Value(
            Hit.SoilElem ? TResultEntity::SoilNode(Hit.SoilElem.Index(), Hit.SoilElem.LocalIndexOf(Hit.Node))
                         : TResultEntity::Node(Hit.Node.Index()));
    if (Hit.ComponentType == esStressPoint && Hit.StressPoint)
        return Query.Value(
            TResultEntity::SoilStressPoint(Hit.StressPoint.ElementIndex(), Hit.StressPoint.LocalIndex()));
    if (Hit.IsSoilSide() && Hit.SoilElem)
        return Query.ValueAt(TResultEntity::SoilElement(Hit.SoilElem.Index()), Hit.Local);
    return std::numeric_limits<double>::quiet_NaN();
}
