#include "forces/BodyForces.h"

#include "core/tasks/Tasks.h"
#include "forces/BodyParts.h"

TSvkPoint TBodyStretch::PointOfAction(const TResultant& Resultant, const TSvkPoint& Centroid) const
{
    const TSvkPoint Moment = Resultant.Moment - TSvkPoint::CrossProd(Center - Centroid, Resultant.Force);
    const TSvkPoint Offset =
        (1 / TSvkPoint::InProd(Resultant.Force, Normal)) * TSvkPoint::CrossProd(Normal, Moment);
    return Offset.GetLength() <= Radius ? Center + Offset : Center; // also for NaN
}

TResultant TBodyForces::OutOfBalance() const
{
    TResultant Sum;
    for (const TResultant& Total : Totals)
        Sum += Total;
    return Sum;
}

TBodyForces ComputeBodyForces(const TResultData& Results, const TElementChoice& IsInBody, bool IsSmoothed)
{
    const TDataModel& Model = Results.Model();
    TBody Body{Results, Model, Model.Mesh, Model.Mesh.Coords(Model.CalcInfo.UpdatedMesh),
               std::vector<std::uint8_t>(Model.Mesh.ElementCount())};
    ParallelFor(Model.Mesh.ElementCount(), [&](std::int64_t First, std::int64_t End) {
        for (int Element = int(First); Element < End; ++Element)
            Body.HasElement[Element] = IsInBody(Element);
    });

    TBodyForces Forces;
    Forces.IsEmpty = !HasStresses(Results) || std::ranges::count(Body.HasElement, 1) == 0;
    if (Forces.IsEmpty)
        return Forces;
    IntegrateVolume(Body, Forces);
    FindBoundary(Body, Forces);
    IntegrateBoundary(Body, IsSmoothed, Forces);
    AddAppliedForces(Body, Forces);
    return Forces;
}
