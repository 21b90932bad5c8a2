/*
 * Links a pick in the drawn scene to the model and back. The constructor of THitData looks up what
 * was picked; CompleteModelHit then adds the element or structure and the local position in it,
 * which the functions for values and coordinates rely on. The local position is found in the shape
 * as drawn, with its offset, deformation and explosion, and then applied to the shape in the mesh,
 * and that is how a click on a deformed plot yields a model coordinate. ShownPointAt goes the
 * other way, from an undeformed point to its drawn place.
 */
#include "builders/HitData.h"

#include "builders/NearestPlace.h"
#include "builders/PlotContext.h"
#include "builders/drawers/Structures.h"
#include "core/math/Math3D.h"
#include "core/math/Poly.h"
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
    // Points must not be empty, since the sum is divided by their count.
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
        // If local node 15 is missing, node 6 takes its place, so that later nodes keep their
        // position in the list. Faces and shape functions refer to the points by that position.
        const TNode Node =
            Element.Node(Local) ? Element.Node(Local) : Element.Node(Local - MiddleToBottomEdge);
        Points.Add(Context.Deformation.GetSoilNodePosition(Element.Index(), Node.Index(),
                                                           Context.DisplayManager.IsConnectivityPlot()));
    }
    if (Element.Type().Family == efWedge)
        Points.Add(MeanOf(Points));
    return Points;
}

// On one side of an element in 3D, or in a triangle.
TNearestPlace NearestPlaceOn(const TShapeData& Shape, const TElementPoints& At, const TSvkPoint& Picked)
{
    const std::array<TLocalPos, 19> AnyLocations{}; // only position and distance count
    return TNearestPlace::OnFaces({Shape.Faces.begin(), Shape.Faces.end()}, AnyLocations,
                                  {At.begin(), At.end()}, Picked);
}

TSvkPoint MovedOntoElement(const TSoilElem& Element, const TElementPoints& At, const TSvkPoint& Picked)
{
    if (!Element.Type().Is3D())
        return NearestPlaceOn(*Element.Type().ShapeData, At, Picked).Position;
    TNearestPlace Nearest;
    for (int Side = Element.Type().FirstSide; Element.Type().SupportsSideType(Side); ++Side)
        if (const TShapeData* Shape = Element.SideShapeData(Side))
            if (const TNearestPlace Place = NearestPlaceOn(*Shape, At, Picked);
                Place.Distance < Nearest.Distance)
                Nearest = Place;
    return Nearest.Position;
}

// A location beside the element is moved onto its boundary.
std::optional<TLocalPos> LocalPosition(const TPlotContext& Context, const TSoilElem& Element,
                                       TSvkPoint& Location)
{
    const TDisplayManager& Display = Context.DisplayManager;
    const bool IsMoved = Display.IsDeformedMesh() || Context.Mesh.HasUpdatedCoords() || Display.DoExplode() ||
                         Display.IsConnectivityPlot();
    // PointFactors is given no drawn positions, so this short cut holds only while the drawing
    // matches the mesh and the sides are straight. Without a result the search goes on with the
    // drawn shape.
    if (!IsMoved && !Element.IsCurved())
        if (const std::optional<TLocalPos> Local = Element.PointFactors(Location))
            return Local;

    const TElementPoints Shape = DrawnShape(Context, Element);
    const TSvkPoint Center = MeanOf(Shape);
    // Moves towards the centre in growing steps, so that a point shifts no more than it must: with
    // the centre 2 away, by 0, 0.00002 and 0.002.
    const auto LocalNear = [&](const TSvkPoint& Point) -> std::optional<TLocalPos> {
        // The scene holds floats, so a point picked on a face may lie just outside the element.
        for (const double Share : {0.0, 1e-5, 1e-3})
            if (const std::optional<TLocalPos> Local = Element.DeformedPointFactors(
                    {Shape.begin(), Shape.end()}, TMath3D::Interpolate(Point, Center, Share)))
                return Local;
        return {};
    };
    // On success the location stays as picked. Only the step below changes it, and as a reference
    // it changes the caller's hit too.
    if (const std::optional<TLocalPos> Local = LocalNear(Location))
        return Local;
    // A pick is only good to a pixel, which is much of an element in a fine mesh.
    Location = MovedOntoElement(Element, Shape, Location);
    return LocalNear(Location);
}

} // namespace

void CompleteModelHit(const TPlotContext& Context, THitData& Hit)
{
    if (Hit.ComponentType == esNode && Hit.Node) {
        // Results may differ across the node: prefer the element under the mouse, or else, as the node's
        // label does, the first that shows one.
        const auto Rank = [&](const TSoilElem& Element) {
            // The kinds are 0 for no element or one without this node, 1 for hidden, 2 for shown
            // but skipped and 3 for shown and not skipped. The null test comes first, so the calls
            // after it get a real element.
            const int Kind = !Element || Element.LocalIndexOf(Hit.Node) < 0 ? 0
                             : !Context.IsElementShown(Element.Index())     ? 1
                             : Context.IsElementSkipped(Element.Index())    ? 2
                                                                            : 3;
            // Tuples compare from left to right, so the kind outweighs the element under the
            // mouse, and that outweighs the index. Of elements 7 and 12 of the same kind, neither
            // under the mouse, 7 wins, as -7 is greater than -12.
            return std::tuple(Kind, Element == Hit.SoilElem, Element ? -Element.Index() : 0);
        };
        const TSoilElem Best = Context.DataModel.FindSoilElementAt(
            Hit.Node.Coord(),
            [&](const TSoilElem& A, const TSoilElem& B) { return Rank(B) > Rank(A) ? B : A; });
        // The search may end with an element that lacks the node. Without an element,
        // SoilValueAtHit takes the value of the node itself.
        Hit.SoilElem = std::get<0>(Rank(Best)) > 0 ? Best : TSoilElem();
        // A node counts as part of the soil here, and the branch for structures below must not
        // run.
        Hit.Structure = nullptr;
    } else if (Hit.StressPoint)
        Hit.SoilElem = Context.Mesh.Element(Hit.StressPoint.ElementIndex());
    else if (Hit.StructureStressPoint)
        Hit.Structure = &Hit.StructureStressPoint.Structure();

    // If no local position is found, the element is dropped too, so SoilValueAtHit gives NaN
    // instead of a value for some other place.
    if (Hit.IsSoilSide() && Hit.SoilElem) {
        if (const std::optional<TLocalPos> Local = LocalPosition(Context, Hit.SoilElem, Hit.Location))
            Hit.Local = *Local;
        else
            Hit.SoilElem = {};
    } else if (Hit.Structure) {
        // In a 2D mesh no structure has faces to search, whatever its type.
        const bool HasFaces =
            Context.Mesh.ElementType().Is3D() && IsAreaStructureType(Hit.Structure->StructureType());
        const TStructurePositions At =
            StructurePositions(Context, *Hit.Structure, HasConnectivityOffset(*Hit.Structure));
        Hit.Local = TNearestPlace::On(*Hit.Structure, {At.begin(), At.end()}, HasFaces, Hit.Location).Local;
    }
    Hit.Normal = TSvkPoint::UnitZ();
}

double SoilValueAtHit(const TPlotContext& Context, TContourType Quantity, const THitData& Hit)
{
    const TResultQuery Query(Context.ResultData, Quantity, Context.DisplayManager.QueryOptions());
    // Neighbouring elements can have different values at a shared node, so the element chosen by
    // CompleteModelHit decides which one is given.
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

double ValueAtStructureStressPoint(const TPlotContext& Context, TContourType Quantity, const THitData& Hit)
{
    const TResultQuery Query(Context.ResultData, Quantity, Context.DisplayManager.QueryOptions());
    const TStructureStressPoint& Point = Hit.StructureStressPoint;
    const int Structure = Point.Structure().GlobalID;
    double Value = Query.Value(TResultEntity::StructureStressPoint(Structure, Point.LocalIndex()));
    // Where the point has no value of its own, the values at the nodes are interpolated: weights
    // of 0.5 on 10 and 20 give 15.
    if (!std::isnan(Value))
        return Value;
    Value = 0;
    const TShapeArray Weights = Point.NodeWeights();
    // Nodes with weight 0 are left out, because 0 times NaN is NaN and one node without a value
    // would spoil the sum.
    for (int Node = 0; Node < Point.Structure().NodeCount; ++Node)
        if (Weights[Node] != 0)
            Value += Weights[Node] * Query.Value(TResultEntity::StructureNode(Structure, Node));
    return Value;
}

// ---- Positions ----

namespace {

std::span<const int> NodesOf(const TStructure& Structure)
{
    // Only the first NodeCount entries belong to the structure. The span refers to its array, so
    // the structure must outlive it.
    return std::span(Structure.Nodes).first(Structure.NodeCount);
}

// The weighted sum of PositionOf(node) over the nodes of a soil element or structure.
template <typename TNodes, typename F>
TSvkPoint Interpolated(const TNodes& Nodes, const TShapeArray& Weights, const F& PositionOf)
{
    TSvkPoint Sum;
    for (std::size_t Local = 0; Local < std::size(Nodes); ++Local)
        if (Weights[Local] != 0)
            Sum += Weights[Local] * PositionOf(Nodes[Local]);
    return Sum;
}

// Both sides of a wall lie in one plane, but a click on an interface means the soil on its own side. The
// offset that draws it beside the wall points there.
TSvkPoint IntoOwnSoil(const TPlotContext& Context, const TStructure& Interface, const TShapeArray& Weights)
{
    constexpr double Share = 0.01; // millimetres, but far more than the tolerance of cuts
    // Both positions contain the same deformation, so their difference is the drawn offset alone;
    // an offset of 0.5 moves the point by 0.005.
    return Share * Interpolated(NodesOf(Interface), Weights, [&](int Node) {
               return Context.Deformation.GetNodePosition(Node, true) -
                      Context.Deformation.GetNodePosition(Node);
           });
}

// The drawn faces are rounded to floats, so a point picked on one may lie outside the soil. This moves it
// into the plane of the face. Picks don't always name the face, and a point inside the element, as on an
// iso-surface, is near none.
TSvkPoint MovedOntoNearFace(const TPlotContext& Context, const THitData& Hit, const TSvkPoint& Point,
                            bool IsUpdatedMesh)
{
    constexpr double Near = 0.05;
    const TSoilElem& Element = Hit.SoilElem;
    // The reach grows with the element: at 2 from its centre, planes within 0.1 count as near. At
    // the centre itself it is 0 and the point stays.
    const double Reach = Near * TSvkPoint::Distance(Element.PositionAt(Hit.Local), Element.CenterPoint());
    const TElementPoints At = DrawnShape(Context, Element);
    double Least = INFINITY;
    TSvkPoint Moved = Point;
    for (int Side = Element.Type().FirstSide; Element.Type().SupportsSideType(Side); ++Side) {
        const TShapeData* Shape = Element.SideShapeData(Side);
        if (!Shape)
            continue;
        const auto Corner = [&](int Index) {
            return Element.Node(Shape->NodeIndices[Index]).Coord(IsUpdatedMesh);
        };
        // Three nodes in one line give no normal. The infinite one makes Height infinite or NaN,
        // and the test below, written with a negation, rejects both.
        const TSvkPoint Normal =
            TPoly{Corner(0), Corner(1), Corner(2)}.GetNormal().value_or(TSvkPoint{INFINITY, 0, 0});
        const double Height = TSvkPoint::InProd(Point - Corner(0), Normal);
        if (!(std::abs(Height) < Reach))
            continue;
        // Near an edge or corner several planes are within reach. The pick decides between them by
        // its distance to each side as drawn, since Hit.Location is a place in the drawing.
        if (const double Away = NearestPlaceOn(*Shape, At, Hit.Location).Distance; Away < Least) {
            Least = Away;
            Moved = Point - Height * Normal;
        }
    }
    return Moved;
}

} // namespace

TSvkPoint CoordAtModelHit(const TPlotContext& Context, const THitData& Hit, bool IsUpdatedMesh)
{
    // Nodes and stress points have coordinates of their own, so their exact place is given and not
    // the picked one.
    if (Hit.Node)
        return Hit.Node.Coord(IsUpdatedMesh);
    if (Hit.StressPoint)
        return Hit.StressPoint.Coord(IsUpdatedMesh);
    if (Hit.StructureStressPoint)
        return Hit.StructureStressPoint.Coord(IsUpdatedMesh);
    if (Hit.SoilElem) {
        const TSvkPoint Point = Hit.SoilElem.PositionAt(Hit.Local, IsUpdatedMesh);
        return Context.Mesh.ElementType().Is3D() ? MovedOntoNearFace(Context, Hit, Point, IsUpdatedMesh)
                                                 : Point;
    }
    if (!Hit.Structure)
        return Hit.Location;
    // The local position came from the drawn structure; its weights on the mesh coordinates remove
    // offset, drawn deformation and explosion.
    const TShapeArray Weights = Hit.Structure->ShapeArray(Hit.Local);
    const TSvkPoint Point = Interpolated(NodesOf(*Hit.Structure), Weights,
                                         [&](int Node) { return Context.Mesh.Coords(IsUpdatedMesh)[Node]; });
    return Hit.Structure->StructureType() == fsInterface
               ? Point + IntoOwnSoil(Context, *Hit.Structure, Weights)
               : Point;
}

TSvkPoint DrawnPosition(const TPlotContext& Context, const TSoilElem& Element, const TLocalPos& Local)
{
    // Uses the same node positions as DrawnShape, so the result lies on the shape in which
    // LocalPosition searches.
    return Interpolated(Context.Mesh.ElementNodes(Element.Index()),
                        Element.Type().ShapeFunctions->ShapeValues(Local), [&](int Node) {
                            return Context.Deformation.GetSoilNodePosition(
                                Element.Index(), Node, Context.DisplayManager.IsConnectivityPlot());
                        });
}

// Struts cross excavated soil, and walls stand above it.
static TShownPoint ShownPointOnLineStructure(const TPlotContext& Context, const TSvkPoint& Undeformed)
{
    const TStructure* Nearest = nullptr;
    TNearestPlace Place;
    // The starting distance is the tolerance: in a mesh with a diagonal of 100 a structure must be
    // within 0.0001 of the point.
    Place.Distance = 1e-6 * Context.Mesh.Bounds().Diagonal();
    Context.DataModel.Structures.ForEach([&](const TStructure& Structure) {
        if (!LineStructureTypes.Has(Structure.StructureType()))
            return;
        TStructurePositions At;
        for (const int Node : NodesOf(Structure))
            At.Add(Context.Mesh.Coords()[Node]);
        const TNearestPlace Here = TNearestPlace::On(Structure, {At.begin(), At.end()}, false, Undeformed);
        if (Here.Distance < Place.Distance) {
            Nearest = &Structure;
            Place = Here;
        }
    });
    // A point in no element and on no line structure is shown where it is.
    if (!Nearest)
        return {Undeformed, Undeformed};
    const TShapeArray Weights = Nearest->ShapeArray(Place.Local);
    const TStructurePositions At = StructurePositions(Context, *Nearest, HasConnectivityOffset(*Nearest));
    // One set of weights gives both places: first as drawn, then with the deformation at its true
    // scale.
    return {Interpolated(std::span(At.begin(), At.end()), Weights, std::identity()),
            Interpolated(NodesOf(*Nearest), Weights,
                         [&](int Node) { return Context.Deformation.GetTrueNodePosition(Node); })};
}

TShownPoint ShownPointAt(const TPlotContext& Context, const TSvkPoint& Undeformed)
{
    const TSoilElem Element = Context.DataModel.FindSoilElementAt(Undeformed);
    const std::optional<TLocalPos> Local = Element ? Element.PointFactors(Undeformed) : std::nullopt;
    // Holds for a null element as well as for a point that has no local position in the element
    // found.
    if (!Local)
        return ShownPointOnLineStructure(Context, Undeformed);
    return {DrawnPosition(Context, Element, *Local),
            Interpolated(Context.Mesh.ElementNodes(Element.Index()),
                         Element.Type().ShapeFunctions->ShapeValues(*Local),
                         [&](int Node) { return Context.Deformation.GetTrueNodePosition(Node); })};
}
