/*
 * Works out where nodes and stress points are drawn, in steps that each apply only if the plot
 * needs them: the mesh coordinate, taken back by the displacement if the mesh was updated, then
 * the connectivity offset, the scaled deformation and last the explosion. The constructor fixes
 * the flags and the views of the result arrays, while the scale and the explosion factor are asked
 * from the display manager on each call.
 */
#include "builders/DeformationHelper.h"

#include "results/StructureFields.h"
#include "storage/quantities/QuantityFacts.h"
#include "visualization/settings/DisplayManager.h"

namespace {

// A point without a valid displacement stays in place, so that the mesh around it gets no hole.
TSvkPoint FiniteOrZero(const TSvkPoint& Displacement)
{
    return Displacement.IsFinite() ? Displacement : TSvkPoint();
}

bool IsDisplacementOfMesh(TContourType Quantity)
{
    const TQuantityFacts& Facts = FactsOf(Quantity);
    return Facts.UnitType == utDeformation &&
           (IsMotion(Facts.DrawnAs) || Facts.DrawnAs == TDrawnAs::LocalMotion);
}

} // namespace

// FMovementPerShown turns a displayed vector back into mesh units: if the unit factor is 1000, a
// shown 5 becomes a movement of 0.005. It uses FIsUpdatedMesh and FIsDeformed, so those must stay
// declared before it.
TDeformationHelper::TDeformationHelper(const TResultData& Results, const TDisplayManager& DisplayManager)
    : FResults(Results), FDisplayManager(DisplayManager), FIsDeformed(DisplayManager.IsDeformedMesh()),
      FIsUpdatedMesh(Results.Model().Mesh.HasUpdatedCoords()),
      FExplodes(DisplayManager.DoExplode() && Results.Model().Mesh.ElementType().Is3D()),
      FMovementPerShown(FIsUpdatedMesh && !FIsDeformed && IsDisplacementOfMesh(DisplayManager.Quantity())
                            ? 1 / DisplayManager.Query(Results).UnitFactor()
                            : 0),
      FCoords(Results.Model().Mesh.UpdatedCoords()), FDisplacements(Results.Values(rbTotalDisplacements))
{
}

// Zero unless the deformed mesh is shown.
TSvkPoint TDeformationHelper::ShownDisplacement(int Node) const
{
    // Three values per node: node 4 begins at 12. A node beyond the end of the results does not
    // move.
    const std::size_t X = 3 * std::size_t(Node);
    return FIsDeformed && X < FDisplacements.size()
               ? FiniteOrZero({FDisplacements[X], FDisplacements[X + 1], FDisplacements[X + 2]})
               : TSvkPoint();
}

// An updated mesh may have moved before displacements were set to zero.
TSvkPoint TDeformationHelper::BeforeDisplacement(const TSvkPoint& Position,
                                                 const TSvkPoint& Displacement) const
{
    return FIsUpdatedMesh ? Position - Displacement : Position;
}

TSvkPoint TDeformationHelper::GetTrueNodePosition(int Node) const
{
    return FIsUpdatedMesh ? FCoords[Node] : FCoords[Node] + ShownDisplacement(Node);
}

TSvkPoint TDeformationHelper::MovedNode(int Node, bool UseConnectivityOffset,
                                        const TStructure* Structure) const
{
    const TSvkPoint Displacement = ShownDisplacement(Node);
    // On an updated mesh the coordinate already contains the displacement, which would otherwise
    // count twice. With 10.2 moved by 0.2 and drawn 50 times enlarged, the node goes back to 10
    // and then to 20.
    TSvkPoint Position = BeforeDisplacement(FCoords[Node], Displacement);
    if (UseConnectivityOffset) {
        const TConnectivityDisplacements& Offsets = FResults.StructureFields().ConnectivityDisplacements();
        const bool HasOwn = Structure && (Structure->Class == scPlate || Structure->Class == scBeam);
        Position +=
            FDisplayManager.ScaleInterfaceVector(VectorAt(HasOwn ? Offsets.Structure : Offsets.Soil, Node));
    }
    if (FIsDeformed)
        Position += FDisplayManager.ScaleDeformation(Displacement);
    return Position;
}

TSvkPoint TDeformationHelper::GetStressPointPosition(const TStressPoint& StressPoint) const
{
    const TSvkPoint Position = StressPoint.Coord(true);
    if (!FIsDeformed)
        return Position;
    // Storage units match the coordinates that the vector is added to.
    const TResultQuery Displacement(FResults, ctUtot, {.IsSmoothed = false, .InStorageUnits = true});
    const auto Point = TResultEntity::SoilStressPoint(StressPoint.ElementIndex(), StressPoint.LocalIndex());
    const TSvkPoint Move = FiniteOrZero(Displacement.Vector(Point));
    return BeforeDisplacement(Position, Move) + FDisplayManager.ScaleDeformation(Move);
}

TSvkPoint TDeformationHelper::ExplosionOffset(const TSvkPoint& Center) const
{
    // At a factor of 1.5 a centre 10 from the middle of the mesh moves 5 outwards. Factors up to 1
    // give no offset, so a structure is not shrunk.
    const double Factor = FDisplayManager.ExplodeFactor;
    return FExplodes && Factor > 1 ? (Factor - 1) * (Center - FResults.Model().Mesh.Bounds().CenterPoint())
                                   : TSvkPoint();
}

TSvkPoint TDeformationHelper::MovedWithCluster(int Element, const TSvkPoint& Position) const
{
    const TDataModel& Model = FResults.Model();
    const TSvkPoint& Center = Model.Clusters[Model.Mesh.ClusterOf(Element)].CenterPoint;
    const double Factor = FDisplayManager.ExplodeFactor;
    // A factor of 0.8 draws a point 10 from the centre of its cluster at 8; above 1 the whole
    // cluster moves as one, without growing.
    return Factor > 1 ? Position + ExplosionOffset(Center) : Center + Factor * (Position - Center);
}

TSvkPoint TDeformationHelper::GetStructureNodePosition(const TStructure& Structure, int Node,
                                                       bool UseConnectivityOffset) const
{
    // One offset serves all nodes of the structure, so it keeps its shape.
    return GetNodePosition(Node, UseConnectivityOffset, &Structure) +
           ExplosionOffset(Structure.LocalCoords.Location);
}

TSvkPoint TDeformationHelper::GetDeformedPlateNodeNormal(const TStructure& Plate, int Node) const
{
    const int Count = Plate.NodeCount, Local = Plate.LocalNodeIndex(Node);
    if (Local < 0)
        return Plate.LocalCoords.Axis3;
    // In a plate of 6 nodes, corner 0 uses nodes 5 and 1, and mid-side node 1 uses nodes 3 and 2.
    // Both pairs are crossed in the same sense round the plate, so the normals point to the same
    // side.
    const auto Towards = [&](int Step) {
        return GetStructureNodePosition(Plate, Plate.Nodes[(Local + Step) % Count]) -
               GetStructureNodePosition(Plate, Node);
    };
    // The nodes go round the plate. The neighbours of a mid-side node are in line with it.
    return TSvkPoint::UitProd(Towards(Local % 2 == 1 ? 2 : Count - 1), Towards(1));
}
