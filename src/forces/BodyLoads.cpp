/*
 * Collects the point loads, distributed loads, anchor forces, supports and reactions at the nodes
 * of a body, for display and partly for the totals. Each node is first placed outside, inside or
 * on the boundary. Forces at inside nodes that pass through AddForce enter the totals; on the
 * boundary they are only listed, as the integrated stresses contain them already. The centroid and
 * Forces.Sides must therefore be final before this stage.
 */
#include "forces/BodyParts.h"
#include "model/mesh/SoilElem.h"
#include "results/SoilResultPoint.h"

// The loads, anchors and reactions at the nodes of a body.

namespace {

enum class TPlace : std::uint8_t { Outside, Inside, Boundary };

// Nodes start as Outside, the first enumerator. Boundary is written last and overrides Inside.
// Since Sides also holds structures and loads within the body, their nodes count as Boundary too:
// the jump of the stresses there holds the force.
std::vector<TPlace> PlacesOfNodes(const TBody& Body, std::span<const TBodySide> Sides)
{
    const TMesh& Mesh = Body.Mesh;
    std::vector<TPlace> Places(Mesh.NodeCount());
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        if (Body.HasElement[Element])
            for (const int Node : Mesh.ElementNodes(Element))
                Places[Node] = TPlace::Inside;
    for (const TBodySide& Side : Sides)
        for (const int Local : Mesh.Element(Side.Side.Element).SideShapeData(Side.Side.Side)->NodeIndices)
            Places[Mesh.ElementNodes(Side.Side.Element)[Local]] = TPlace::Boundary;
    return Places;
}

// What the step has applied of a load that doesn't vibrate. Without that record, the load times the
// multiplier of its system.
TSvkPoint StaticLoad(const TDataModel& Model, const TStructure& Load, int Local)
{
    const TStructureForces& Forces = Model.Structures.Kind(Load.StructureType()).Forces;
    if (Forces.Has(ffAppliedLoad))
        return Forces.GetVector(Load.FirstForces + Local, ffAppliedLoad);
    const TLoadType System = Load.Get<TLoadFacts>().LoadType;
    // Where there are no load systems the multiplier is 1. Otherwise system A takes SMLoadA, so
    // that a load of 10 with a multiplier of 0.5 gives 5, and any other system except none takes
    // SMLoadB.
    const bool HasSystems = !Model.GenInfo.Is3D && Model.GenInfo.ProjectType != ptSorvik2DX;
    const double Multiplier = !HasSystems || System == LoadTypeNone ? 1
                              : System == LoadTypeA                 ? Model.CalcInfo.SMLoadA
                                                                    : Model.CalcInfo.SMLoadB;
    return Multiplier * Forces.GetVector(Load.FirstForces + Local, ffExternalForce);
}

TSvkPoint AppliedLoad(const TDataModel& Model, const TStructure& Load, int Local)
{
    const TStructureForces& Forces = Model.Structures.Kind(Load.StructureType()).Forces;
    return StaticLoad(Model, Load, Local) + Forces.GetVector(Load.FirstForces + Local, ffDynamicLoad);
}

class TAppliedForces
{
public:
    TAppliedForces(const TBody& Body, TBodyForces& Forces)
        : FBody(Body), FModel(Body.Model), FForces(Forces), FPlaces(PlacesOfNodes(Body, Forces.Sides))
    {
    }

    void AddLoads()
    {
        for (const TStructure& Load : Active(fsPointLoad))
            AddForce(TForceKind::Load, Load.FirstNode(), AppliedLoad(FModel, Load, 0));
        // These are stresses rather than forces, so they are only shown, marked as such, and never
        // added to a total.
        for (const TStructure& Load : Active(FModel.GenInfo.Is3D ? fsDistLoad : fsLineLoad))
            for (int Local = 0; Local < Load.NodeCount; ++Local)
                if (FPlaces[Load.Nodes[Local]] == TPlace::Boundary)
                    Show({TForceKind::Load, FBody.Coords[Load.Nodes[Local]], AppliedLoad(FModel, Load, Local),
                          true});
        if (!FModel.GenInfo.Is3D)
            return;
        // Each node of a 3D line load gets an equal share of its element.
        for (const TStructure& Load : Active(fsLineLoad)) {
            // The length is the straight distance between the end nodes. With 3 nodes on a length
            // of 6, each node shows 2 times its load.
            const double Length =
                TSvkPoint::Distance(FBody.Coords[Load.FirstNode()], FBody.Coords[Load.LastNode()]);
            for (int Local = 0; Local < Load.NodeCount; ++Local)
                if (FPlaces[Load.Nodes[Local]] == TPlace::Boundary)
                    Show({TForceKind::Load, FBody.Coords[Load.Nodes[Local]],
                          Length / Load.NodeCount * AppliedLoad(FModel, Load, Local)});
        }
    }

    // Tension pulls a node towards the anchor's other end.
    void AddAnchors()
    {
        // In axisymmetry the radius of the first node scales the force: 100 at radius 5 gives 500.
        // Both ends use this same factor, so that their forces stay equal and opposite.
        const auto Tension = [&](const TStructure& Anchor) {
            return FModel.Structures.Kind(Anchor.StructureType()).Forces.Get(Anchor.FirstForces, ffN) *
                   FBody.Thickness(FBody.Coords[Anchor.FirstNode()]);
        };
        for (const TStructure& Anchor : Active(fsNodeToNodeAnchor)) {
            const TSvkPoint Along = FBody.Coords[Anchor.LastNode()] - FBody.Coords[Anchor.FirstNode()];
            // Each end is placed on its own. If only one lies in the body, its pull remains; if
            // both lie inside, the two forces cancel out in the total.
            AddForce(TForceKind::Structure, Anchor.FirstNode(), Tension(Anchor) * Along.Normalized());
            AddForce(TForceKind::Structure, Anchor.LastNode(), -Tension(Anchor) * Along.Normalized());
        }
        for (const TStructure& Anchor : Active(fsFixedAnchor)) {
            // The angle goes straight into the cosine and sine, so it is in radians, counted from
            // the X axis.
            const double Angle = Anchor.Get<TFixedAnchorFacts>().Angle;
            AddForce(TForceKind::Structure, Anchor.FirstNode(),
                     Tension(Anchor) * TSvkPoint{std::cos(Angle), std::sin(Angle), 0});
        }
        const TStructureForces& Supports = FModel.Structures.Kind(fsPointSupport).Forces;
        for (const TStructure& Support : Active(fsPointSupport))
            AddForce(TForceKind::Structure, Support.FirstNode(),
                     Support.Get<TPointSupportFacts>().PSForce == 0
                         ? TSvkPoint() // the record then holds only the direction
                         : Supports.GetVector(Support.FirstForces, ffExternalForce));
    }

    // Reactions are listed for inside nodes as well, but IsAdded stays false and no total changes.
    void AddReactions()
    {
        for (const auto& [Number, Force] : FModel.BoundaryForces)
            if (const int Node = FBody.Mesh.FindNode(Number); Node >= 0 && FPlaces[Node] != TPlace::Outside)
                Show({TForceKind::Fixity, FBody.Coords[Node], Force});
    }

private:
    // Holds references into the model instead of copies, so the result must not outlive the
    // structures.
    std::vector<std::reference_wrapper<const TStructure>> Active(TStructureType Type) const
    {
        std::vector<std::reference_wrapper<const TStructure>> Result;
        std::ranges::copy_if(FModel.Structures.Items(Type), std::back_inserter(Result), &TStructure::Enabled);
        return Result;
    }

    // Distributed loads are compared with the negligible stress, everything else with the
    // negligible force.
    void Show(const TAppliedForce& Force)
    {
        if (Force.Force.GetLength() > (Force.IsStress ? NegligibleStress(FModel) : NegligibleForce(FModel)))
            FForces.Applied.push_back(Force);
    }

    void AddForce(TForceKind Kind, int Node, const TSvkPoint& Force)
    {
        if (FPlaces[Node] == TPlace::Outside)
            return;
        const bool IsAdded = FPlaces[Node] == TPlace::Inside;
        Show({Kind, FBody.Coords[Node], Force, false, IsAdded});
        // Does not depend on Show: a force too small to be listed still counts in the total. The
        // arm starts at the centroid, as for all other moments.
        if (IsAdded)
            FForces[Kind].Add(FBody.Coords[Node] - FForces.Centroid, Force);
    }

    const TBody& FBody;
    const TDataModel& FModel;
    TBodyForces& FForces;
    // By node index; made once from the sides, so later changes to Forces.Sides would go
    // unnoticed.
    const std::vector<TPlace> FPlaces;
};

} // namespace

void AddAppliedForces(const TBody& Body, TBodyForces& Forces)
{
    TAppliedForces Applied(Body, Forces);
    Applied.AddLoads();
    Applied.AddAnchors();
    Applied.AddReactions();
}
