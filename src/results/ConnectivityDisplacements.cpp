/*
 * Works out, per node, the direction in which the two sides of an interface or connection are
 * drawn apart. The constructor sums the contributions of the structures into sparse maps: first
 * the normals of the interfaces, then the rims, which look for nodes that the normals left at zero
 * and so must come second. In 3D the connections fill a map of their own. The sums become unit
 * vectors at the end, and in 2D the other nodes of the soil elements are then interpolated between
 * the corners.
 */
#include "results/ConnectivityDisplacements.h"

#include "model/DataModel.h"
#include "model/structures/LocalAxes.h"

namespace {

// Interfaces whose two sides are apart push the soil away along their normal.
void AddNormals(const TDataModel& Model, TNodeVectors& Vectors)
{
    // Contributions add up: where two interfaces with normals (1, 0) and (0, 1) meet, the sum (1,
    // 1) becomes about (0.71, 0.71) once the constructor normalizes it.
    for (const TStructure& Interface : Model.Structures.Items(fsInterface)) {
        for (int Local = 0; Local < Interface.TotalNodeCount(); ++Local) {
            const int Node = Interface.Nodes[Local];
            // A node that is its own partner has nothing to be drawn apart from. It gets no entry
            // here, which is how AddRims recognizes it.
            if (Node == Interface.NodeW(Local))
                continue;
            Vectors[Node] += Model.GenInfo.Is3D ? Interface.LocalCoords.Axis3
                                                : -LocalAxesAtNode(Interface, Model.Mesh, Local).Axis2;
        }
    }
}

// At the rim of an interface both sides share their nodes: there the soil goes outwards.
void AddRims(const TDataModel& Model, TNodeVectors& Vectors)
{
    const auto Coords = Model.Mesh.Coords();
    // Noted for all interfaces before the first rim is added. If the loop below looked at Vectors
    // itself, the edges handled first would hide the rim from the later ones.
    std::unordered_map<int, bool> HasNone;
    for (const TStructure& Interface : Model.Structures.Items(fsInterface))
        for (const std::uint8_t Face : Interface.ShapeData()->InsideFaces)
            for (const std::uint8_t Local : Interface.ShapeData()->Faces[Face])
                HasNone[Interface.Nodes[Local]] =
                    VectorAt(Vectors, Interface.Nodes[Local]).GetSquaredLength() == 0;

    for (const TStructure& Interface : Model.Structures.Items(fsInterface)) {
        const auto& Contour = Interface.ShapeData()->OutsideContour;
        const TSvkPoint Middle = Interface.MP(Model.Mesh);
        for (int Edge = 0; Edge < Contour.Count(); ++Edge) {
            // The contour is closed: with 8 nodes, edge 7 runs from node 7 back to node 0.
            const int P = Interface.Nodes[Contour[Edge]],
                      Q = Interface.Nodes[Contour[(Edge + 1) % Contour.Count()]];
            const auto IsRim = [&](int Node) {
                const auto Found = HasNone.find(Node);
                return Found != HasNone.end() && Found->second;
            };
            // One rim node is enough. The other end then gets the outward part too, on top of the
            // normal it may already have.
            if (!IsRim(P) && !IsRim(Q))
                continue;
            // Perpendicular to both the edge and the normal. Its length grows with that of the
            // edge, so long edges weigh more in the sum at a corner.
            TSvkPoint Outwards = TSvkPoint::UitProd(Coords[P] - Coords[Q], Interface.LocalCoords.Axis3);
            // The sign of the product depends on the direction of the contour, so the middle of
            // the interface decides which way is out.
            if (TSvkPoint::InProd(Outwards, Middle - Coords[P]) > 0)
                Outwards = -Outwards;
            Vectors[P] += Outwards;
            Vectors[Q] += Outwards;
        }
    }
}

void AddConnections(const TDataModel& Model, TNodeVectors& Vectors)
{
    const auto Coords = Model.Mesh.Coords();
    for (const TStructure& Connection : Model.Structures.Items(fsHingePoint)) {
        const auto* Facts = std::get_if<TConnectionFacts>(&Connection.Facts);
        const TStructure* Leading =
            Facts ? Model.Structures.Find(Facts->NodePairs[0].LeadingStructure) : nullptr;
        // Without connection facts or an existing leading structure there is no direction to take.
        if (!Leading)
            continue;
        TSvkPoint Direction = Leading->LocalCoords.Axis1;
        if (Connection.Class == scPlatePlateConnection) {
            const TSvkPoint& First = Coords[Facts->NodePairs[0].LeadingNode];
            const TSvkPoint Edge = Coords[Facts->NodePairs[1].LeadingNode] - First;
            // Into the leading plate.
            TSvkPoint Centre;
            // The plain mean of the nodes, used only to tell on which side of the edge the plate
            // lies.
            for (int Local = 0; Local < Leading->NodeCount; ++Local)
                Centre += 1. / Leading->NodeCount * Coords[Leading->Nodes[Local]];
            Direction = TSvkPoint::UitProd(Edge, Leading->LocalCoords.Axis3);
            const double Side = TSvkPoint::InProd(Direction, Centre - First);
            // If the centre lies exactly on the line of the edge, neither side can be chosen: the
            // factor 0 makes the connection add nothing.
            Direction *= Side > 0 ? 1 : Side < 0 ? -1 : 0;
        }
        for (const TConnectionNodePair& Pair : Facts->NodePairs)
            Vectors[Pair.LeadingNode] += Direction;
    }
}

// Soil elements in a 2D model follow their corners.
void InterpolateFromCorners(const TMesh& Mesh, TNodeVectors& Vectors)
{
    if (Vectors.empty() || Mesh.ElementType().NrNodes == 3)
        return;
    // The corners are read from this copy, so nothing written in the loop is read back.
    const TNodeVectors Known = Vectors;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element) {
        const auto Nodes = Mesh.ElementNodes(Element);
        std::array<TSvkPoint, 3> Corners;
        bool IsTouched = false;
        for (int Corner = 0; Corner < 3; ++Corner)
            if (const auto Found = Known.find(Nodes[Corner]); Found != Known.end()) {
                // A corner without a vector stays at zero, so the displacement fades out across
                // the element.
                Corners[Corner] = Found->second;
                IsTouched = true;
            }
        if (!IsTouched)
            continue;
        const auto& Locations = Mesh.ElementType().ShapeData->Locations;
        for (std::size_t Local = 3; Local < Nodes.size(); ++Local) {
            const TLocalPos& At = Locations[int(Local)];
            // Replaces what the node had before. At Xi = 0.5, Eta = 0 it gets half of corner 0 and
            // half of corner 1: with (0, 1) and (0, 0) that is (0, 0.5).
            Vectors[Nodes[Local]] =
                (1 - At.Xi - At.Eta) * Corners[0] + At.Xi * Corners[1] + At.Eta * Corners[2];
        }
    }
}

} // namespace

TConnectivityDisplacements::TConnectivityDisplacements(const TDataModel& Model)
{
    AddNormals(Model, Soil);
    AddRims(Model, Soil);
    if (Model.GenInfo.Is3D)
        AddConnections(Model, Structure);
    // Has to follow all additions and precede the interpolation, whose results are meant to be
    // shorter than 1 where the vectors fade out.
    for (TNodeVectors* Vectors : {&Soil, &Structure})
        for (auto& [Node, Vector] : *Vectors)
            Vector.Normalize();
    if (!Model.GenInfo.Is3D)
        InterpolateFromCorners(Model.Mesh, Soil);
}
