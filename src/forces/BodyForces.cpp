/*
 * Computes the forces on a body by running the stages in a fixed order, and evaluates the result.
 * The volume comes first, since the moments of later stages need its centroid; the sides must be
 * known before they are integrated and before nodes are placed inside or on the boundary.
 */
#include "forces/BodyForces.h"

#include "core/tasks/Tasks.h"
#include "core/text/LocalNumber.h"
#include "core/text/PlaceText.h"
#include "core/text/Translate.h"
#include "forces/BodyParts.h"

// Moves the moment to Center, then solves Offset x Force = Moment for an offset in the plane. With
// normal (0, 1, 0), force (0, -10, 0) and moment (0, 0, -20) the offset is (2, 0, 0). A force
// along the plane divides by zero, which ends at Center.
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
    // What remains of large forces that cancel out is their round-off error.
    constexpr double Noise = 1e-8;
    double Size = 0;
    for (const TResultant& Total : Totals)
        Size = std::max(Size, Total.Force.GetLength());
    const auto Clean = [](TSvkPoint& Vector, double Smallest) {
        for (double* Value : {&Vector.X, &Vector.Y, &Vector.Z})
            if (std::abs(*Value) < Smallest)
                *Value = 0;
    };
    // If the largest total is 1e6, force components below 0.01 become 0; with an extent of 50,
    // moments below 0.5 do.
    Clean(Sum.Force, Noise * Size);
    Clean(Sum.Moment, Noise * Size * Extent);
    return Sum;
}

QString CaptionOfMoment(const TDataModel& Model, const TSvkPoint& Centroid)
{
    const double Length = Model.GenInfo.GetConversionFactor(utDistance);
    const int Decimals = PlaceDecimals(Length * Model.Mesh.Bounds().Diagonal());
    return TranslateFormat("M about (%s / %s) %s", FormatFixed(Length * Centroid.X, Decimals),
                           FormatFixed(Length * Centroid.Y, Decimals),
                           Model.GenInfo.UnitTypeToString(utDistance));
}

TBodyForces ComputeBodyForces(const TResultData& Results, const TElementChoice& IsInBody, bool IsSmoothed)
{
    const TDataModel& Model = Results.Model();
    TBody Body{Results, Model, Model.Mesh, Model.Mesh.UpdatedCoords(),
               std::vector<std::uint8_t>(Model.Mesh.ElementCount())};
    // IsInBody is called from several threads. Bytes, unlike the packed bits of a vector of bool,
    // can be written side by side.
    ParallelFor(Model.Mesh.ElementCount(), [&](std::int64_t First, std::int64_t End) {
        for (int Element = int(First); Element < End; ++Element)
            Body.HasElement[Element] = IsInBody(Element);
    });

    TBodyForces Forces;
    Forces.IsEmpty = !HasStresses(Results) || std::ranges::count(Body.HasElement, 1) == 0;
    if (Forces.IsEmpty)
        return Forces;
    Forces.Extent = Model.Mesh.Bounds().Diagonal();
    IntegrateVolume(Body, Forces);
    FindBoundary(Body, Forces);
    IntegrateBoundary(Body, IsSmoothed, Forces);
    AddAppliedForces(Body, Forces);
    return Forces;
}
