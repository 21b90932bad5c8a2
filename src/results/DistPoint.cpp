/*
 * Finds one end of a measured distance by its type and number and fills in where it lies before
 * and after deformation. Nodes, stress points of the soil and those of structures each supply a
 * point and its total displacement, and Place turns these into the two positions.
 */
#include "results/DistPoint.h"

#include "model/structures/StructureStressPoint.h"
#include "results/ResultQuery.h"

TDistPoint FillDistPoint(const TResultData& Results, TNSPType PointType, int PointNr)
{
    const TDataModel& Model = Results.Model();
    const TMesh& Mesh = Model.Mesh;
    const TResultQuery Query(Results, ctUtot, {.IsSmoothed = false, .InStorageUnits = true});
    TDistPoint Result{.PointType = PointType, .PointNr = PointNr};
    const auto Place = [&](const auto& Point, const TSvkPoint& Displacement) {
        Result.Position = Point.Coord(false);
        Result.PosDeformed = Result.Position + Displacement;
        // An updated mesh may have moved before displacements were set to zero.
        if (Model.CalcInfo.UpdatedMesh && Displacement.IsFinite()) {
            // Here the deformed position is the known one and the other follows from it: at 10.3
            // with a displacement of 0.2, the start is 10.1, whatever the original mesh says.
            // Without a finite displacement the original position stays.
            Result.PosDeformed = Point.Coord(true);
            Result.Position = Result.PosDeformed - Displacement;
        }
    };

    if (PointType == nspNode) {
        if (const TNode Node = Mesh.Node(Mesh.FindNode(PointNr)))
            Place(Node, Query.Vector(TResultEntity::Node(Node.Index())));
    } else if (const TStressPoint Point = Mesh.StressPoint(Mesh.FindStressPoint(PointNr))) {
        // A point in an inactive element keeps the default position; structures are not searched
        // for it.
        if (Mesh.IsActive(Point.ElementIndex()))
            Place(Point,
                  Query.Vector(TResultEntity::SoilStressPoint(Point.ElementIndex(), Point.LocalIndex())));
    } else if (const auto OfStructure = TStructureStressPoint::Find(Mesh, Model.Structures, PointNr)) {
        const TStructure& Owner = OfStructure.Structure();
        Result.PointNr = OfStructure.ID();
        Result.StructureType = Owner.StructureType();
        Result.StructureNr = Owner.ID;
        const TShapeArray Weights = OfStructure.NodeWeights();
        TSvkPoint Displacement;
        // Nodes without weight are left out, because 0 times NaN would still spoil the sum.
        for (int Local = 0; Local < Owner.NodeCount; ++Local)
            if (Weights[Local] != 0)
                Displacement += Weights[Local] * Query.Vector(TResultEntity::Node(Owner.Nodes[Local]));
        Place(OfStructure, Displacement);
    }
    return Result;
}
