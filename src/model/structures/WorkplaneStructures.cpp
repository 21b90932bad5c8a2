/*
 * Records which kinds of structure have nodes on each work plane and which planes each structure
 * touches. The constructor passes every structure that counts to AssignStr, plane by plane, and
 * the queries then just read the two tables. Nothing updates them later.
 */
#include "model/structures/WorkplaneStructures.h"

#include "model/DataModel.h"

#include <cmath>

namespace {
using enum TWorkplaneFlag;
// Kinds not listed here, such as fsFloor, set no flag but still get their planes. HasInterfacesW
// is missing because it depends on other nodes, see AssignStr.
constexpr std::pair<TStructureType, TWorkplaneFlag> FlagOfType[] = {
    {fsBeam, HasBeams},
    {fsWall, HasWalls},
    {fsPlate, HasPlates},
    {fsInterface, HasInterfacesS},
    {fsNodeToNodeAnchor, HasNodeToNodeAnchors},
    {fsAnchorGroutBody, HasAnchorGroutBodies},
    {fsHeatpipe, HasHeatpipes},
    {fsEmbeddedPile, HasEmbeddedPiles},
    {fsVolumePile, HasVolumePiles}};
} // namespace

bool IsOnBottom(const TDataModel& Model, int Workplane)
{
    const TWorkplanes& Planes = Model.Workplanes;
    return Planes.Count() >= 2 && IsValidIndex(Workplane, Planes.Count()) &&
           std::abs(Planes.Level(Workplane) - Model.Mesh.Bounds().Min.Y) < TWorkplanes::Tolerance;
}

TWorkplaneStructures::TWorkplaneStructures(const TDataModel& Model)
    : FFlags(Model.Workplanes.Count()), FPlanes(Model.Structures.IDCount())
{
    // A mesh belongs to no phase: all its structures count.
    const bool IsMesh = Model.CallType == catGeneratedMesh || Model.CallType == catMeshPointSelection;
    // The planes must run upwards in index, because AssignStr keeps the first hit as A and the
    // latest as B.
    Model.Structures.ForEach([&](const TStructure& Structure) {
        if (IsMesh || Structure.Enabled)
            for (int Workplane = 0; Workplane < Model.Workplanes.Count(); ++Workplane)
                AssignStr(Model, Workplane, Structure);
    });
}

void TWorkplaneStructures::AssignStr(const TDataModel& Model, int Workplane, const TStructure& Structure)
{
    // A node number outside the mesh counts as not on the plane.
    const auto IsOnPlane = [&](int Node) {
        return IsValidIndex(Node, Model.Mesh.Coords().size()) &&
               std::abs(Model.Mesh.Coords()[Node].Y - Model.Workplanes.Level(Workplane)) <
                   TWorkplanes::Tolerance;
    };
    // A beam from plane 1 to plane 3 gets A = 1 and B = 3. A plate lying in plane 2 gets 2 for
    // both, as its second node already fills B.
    TPlanes& Planes = FPlanes[Structure.GlobalID];
    for (int Local = 0; Local < Structure.NodeCount; ++Local) {
        // Nodes of the wall side set this flag but never change A or B.
        if (Structure.StructureType() == fsInterface && IsOnPlane(Structure.NodesW[Local]))
            FFlags[Workplane].Include(HasInterfacesW);
        if (!IsOnPlane(Structure.Nodes[Local]))
            continue;
        (Planes.A < 0 ? Planes.A : Planes.B) = Workplane;
        for (const auto& [Type, Flag] : FlagOfType)
            if (Type == Structure.StructureType())
                FFlags[Workplane].Include(Flag);
    }
}

int TWorkplaneStructures::WorkplaneA(const TStructure& Structure) const
{
    return FPlanes.at(Structure.GlobalID).A;
}

int TWorkplaneStructures::WorkplaneB(const TStructure& Structure) const
{
    return FPlanes.at(Structure.GlobalID).B;
}
