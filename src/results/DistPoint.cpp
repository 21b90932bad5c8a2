#include "results/DistPoint.h"

#include "results/ResultQuery.h"

TDistPoint FillDistPoint(const TResultData& Results, TNSPType PointType, int PointNr)
{
    const TMesh& Mesh = Results.Model().Mesh;
    TDistPoint Result{PointType, PointNr, {}, {}};
    if (PointType == nspStressPoint) {
        const TStressPoint Point = Mesh.StressPoint(Mesh.FindStressPoint(PointNr));
        if (Point && Mesh.IsActive(Point.ElementIndex()))
            Result.Position = Result.PosDeformed = Point.Coord();
    } else if (const TNode Node = Mesh.Node(Mesh.FindNode(PointNr))) {
        Result.Position = Result.PosDeformed = Node.Coord();
        const TSvkPoint Displacement =
            TResultQuery(Results, ctUtot, {.IsSmoothed = false, .InStorageUnits = true})
                .Vector(TResultEntity::Node(Node.Index()));
        if (Displacement.IsFinite())
            Result.PosDeformed += Displacement;
    }
    return Result;
}
