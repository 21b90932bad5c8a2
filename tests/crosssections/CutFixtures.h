#pragma once

#include "crosssections/CrossSection.h"
#include "support/LoadedModel.h"

#include <numeric>

// The cube from 0 to 4, in unit cells of six tetrahedra.
inline TMesh Cube(const TGeneratedMeshOptions& Options = {})
{
    return GenerateTetrahedra(10, TBox{{0, 0, 0}, {4, 4, 4}}, 4, 4, 4, Options);
}

// Each element is a cluster of its own.
inline TMesh MeshOf(int NodesPerElement, bool Is3D, std::vector<TSvkPoint> Nodes,
                    const std::vector<std::int32_t>& Numbers)
{
    TMesh Mesh;
    Mesh.SetElementType(NodesPerElement, Is3D);
    Mesh.SetNodes(std::move(Nodes));
    std::vector<std::int32_t> Clusters(Numbers.size() / NodesPerElement);
    std::iota(Clusters.begin(), Clusters.end(), 0);
    Mesh.SetElements(Numbers, Clusters);
    Mesh.Finish();
    return Mesh;
}

// The plane at X, with Y up; its normal points to -X.
inline TCrossSectionPoints PlaneAtX(double X)
{
    return CrossSectionPointsVertical({X, 0, 1}, {X, 0, 0}, true, true);
}

inline TCrossSectionPoints Reversed(TCrossSectionPoints Points)
{
    std::swap(Points.P1, Points.P2);
    return Points;
}

inline TSoilCut CutOf(const TDataModel& Model, const TCrossSectionPoints& Points)
{
    return TBaseCrossSection(Model, 0, Points).BuildCrossSectionList();
}

// Its nodes must be nodes of the mesh: the corners and the middles between them.
inline void AddStructure(TDataModel& Model, TStructureClass Class, const std::vector<TSvkPoint>& Corners)
{
    TStructure Structure(Class, 1, int(Corners.size() > 2 ? 2 * Corners.size() : 3));
    const auto Coords = Model.Mesh.Coords();
    for (int Local = 0; Local < Structure.NodeCount; ++Local) {
        const TSvkPoint P = TSvkPoint::Average(Corners[Local / 2], Corners[(Local + 1) / 2 % Corners.size()]);
        Structure.Nodes[Local] = int(std::ranges::find(Coords, P) - Coords.begin());
    }
    Structure.InitializeGeometry(Model.Mesh);
    Model.Structures.Add(std::move(Structure), Model.Mesh);
}

// The area of a plane's triangles, or the length of a line's pieces.
inline double MeasureOf(const TSoilCut& Cut)
{
    double Sum = 0;
    for (const auto& [A, B, C] : Cut.Triangles)
        Sum += TSvkPoint::TriArea(Cut.Coords[A], Cut.Coords[B], Cut.Coords[C]);
    for (int Piece = 0; Cut.Triangles.empty() && Piece < Cut.Count(); ++Piece)
        Sum += TSvkPoint::Distance(Cut[Piece].GetCornerPoint(0), Cut[Piece].GetCornerPoint(1));
    return Sum;
}

inline double LengthOf(const TSoilCut& Cut, TCutEdgeKind Kind)
{
    double Sum = 0;
    for (const TCutEdge& Edge : Cut.Edges)
        if (Edge.Kind == Kind)
            Sum += TSvkPoint::Distance(Cut.Coords[Edge.Points[0]], Cut.Coords[Edge.Points[2]]);
    return Sum;
}

template <typename F> void SetDisplacements(TResultData& Results, TResultBuffer Buffer, F DisplacementAt)
{
    auto Value = Results.Edit(Buffer).begin();
    for (const TSvkPoint& Node : Results.Model().Mesh.Coords())
        for (const TSvkPoint U = DisplacementAt(Node); const double Component : {U.X, U.Y, U.Z})
            *Value++ = Component;
}
