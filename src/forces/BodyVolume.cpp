/*
 * Integrates volume, weight and, in axisymmetry, hoop stress over the elements of a body.
 * AddElement adds the stress points of one element to the sums of its run, and IntegrateVolume
 * joins the runs in order. From these follow the centroid, to which the moments of all later
 * stages refer, the center of gravity, and the totals for weight and hoop stress.
 */
#include "core/tasks/Tasks.h"
#include "forces/BodyParts.h"
#include "forces/Quadrature.h"
#include "model/MaterialLookup.h"
#include "results/SoilResultPoint.h"

#include <numbers>

// The stress points are the integration points, as they are in the kernel.

namespace {

// Sums are formed per run of this many elements, so that they do not depend on the number of threads.
constexpr int RunLength = 2048;

struct TUnitWeight
{
    double Unsaturated = 0, Saturated = 0;
};

// One entry per cluster, in the order of the clusters, so that ClusterOf can index it. A cluster
// without material weighs nothing. Dry and nonporous ones get the unsaturated weight twice, which
// spares UnitWeightAt the saturation.
std::vector<TUnitWeight> UnitWeightsOfClusters(const TDataModel& Model)
{
    std::vector<TUnitWeight> Weights;
    for (const TCluster& Cluster : Model.Clusters) {
        const auto Value = [&](auto Parameter) {
            return Cluster.Material ? Cluster.Material->ValueIn(Model.GenInfo.StorageUnits, Parameter) : 0;
        };
        const bool HoldsWater = !Cluster.IsDry && !MaterialIsNonporous(Cluster.Material);
        Weights.push_back({Value(ppGammaUnsat), Value(HoldsWater ? ppGammaSat : ppGammaUnsat)});
    }
    return Weights;
}

double UnitWeightAt(const TBody& Body, const TUnitWeight& Weight, const TResultEntity& StressPoint)
{
    if (Weight.Saturated == Weight.Unsaturated)
        return Weight.Saturated;
    const TSoilResultPoint Point(Body.Results, StressPoint, {.IsSmoothed = false, .InStorageUnits = true});
    // The result is a percentage, or NaN if there is none, which leads to the choice by water
    // level below.
    double Saturation = Point.HasEffectiveSaturation() ? Point.Scalar(ctEffSaturation) / 100 : NAN;
    if (std::isnan(Saturation)) // wet below the water level, whatever the excess pressure
        Saturation = Point.Scalar(ctPSteadyWithSuction) < -NegligibleStress(Body.Model) ? 1 : 0;
    // Weights of 17 and 20 at a saturation of 0.5 give 18.5.
    return std::lerp(Weight.Unsaturated, Weight.Saturated, Saturation);
}

TSvkPoint GravityDirection(const TGenInfo& Info)
{
    // Straight down is handled apart because the cosine of -90 degrees isn't exactly 0 in floating
    // point. In 3D the angle is ignored.
    if (Info.Is3D || Info.GravityAngle == -90)
        return Info.IsYUP || !Info.Is3D ? -TSvkPoint::UnitY() : -TSvkPoint::UnitZ();
    const double Angle = Info.GravityAngle * std::numbers::pi / 180;
    return {std::cos(Angle), std::sin(Angle), 0};
}

// An amount, and its first moment about the center of the mesh.
struct TMass
{
    double Amount = 0;
    TSvkPoint Moment;

    void Add(double Part, const TSvkPoint& Arm) { *this += {Part, Part * Arm}; }
    void operator+=(const TMass& Other) { *this = {Amount + Other.Amount, Moment + Other.Moment}; }
    // Without any amount this is the zero vector, so the center of the mesh.
    TSvkPoint Center() const { return Amount != 0 ? (1 / Amount) * Moment : TSvkPoint(); }
};

struct TSums
{
    TMass Volume, Weight;
    double Hoop = 0;
};

double JacobianDeterminant(const TShapeDerivativeArray& Derivatives, std::span<const TSvkPoint> Nodes,
                           bool Is3D)
{
    if (Is3D)
        return CalcJacobianDeterminant3D(Derivatives, Nodes);
    TSvkPoint AlongXi, AlongEta;
    for (std::size_t Node = 0; Node < Nodes.size(); ++Node) {
        AlongXi += Derivatives[Node][0] * Nodes[Node];
        AlongEta += Derivatives[Node][1] * Nodes[Node];
    }
    return TSvkPoint::CrossProd(AlongXi, AlongEta).Z;
}

// Works with coordinates relative to the center of the mesh, which keeps round-off small in the
// moments.
void AddElement(const TBody& Body, int Element, const TUnitWeight& Weight, TSums& Sums)
{
    const TElementTraits& Type = Body.Mesh.ElementType();
    const TSvkPoint Origin = Body.Mesh.Bounds().CenterPoint();
    TShortList<TSvkPoint, std::tuple_size_v<TShapeArray>> Nodes;
    for (const int Node : Body.Mesh.ElementNodes(Element))
        Nodes.Add(Body.Coords[Node] - Origin);

    for (int Local = 0; Local < Type.NrStressPoints; ++Local) {
        TSvkPoint Arm;
        for (int Node = 0; Node < Nodes.Count(); ++Node)
            Arm += Type.ShapeFunctions->StressPointValues[Local][Node] * Nodes[Node];
        // The absolute value makes the result independent of the direction in which the nodes are
        // numbered.
        const double Measure = StressPointShare(Type, Local) * LocalVolume(Type) *
                               std::abs(JacobianDeterminant(
                                   Type.ShapeFunctions->StressPointDerivatives[Local], Nodes, Type.Is3D()));
        const double Volume = Measure * Body.Thickness(Origin + Arm);
        const TResultEntity Point = TResultEntity::SoilStressPoint(Element, Local);
        Sums.Volume.Add(Volume, Arm);
        Sums.Weight.Add(Volume * UnitWeightAt(Body, Weight, Point), Arm);
        if (Body.Model.GenInfo.IsAxisymmetric()) {
            const TSoilStress Stress = TSoilStress::At(Body.Results, Point, false);
            // The radius is left out: the hoop stress acts on the cross-section, and its radial
            // share per radian is stress times area. A compression of -50 on an area of 2 pushes
            // outward with 100.
            Sums.Hoop -= Measure * (Stress.Effective.ZZ + Stress.PActive);
        }
    }
}

} // namespace

void IntegrateVolume(const TBody& Body, TBodyForces& Forces)
{
    const std::vector<TUnitWeight> Weights = UnitWeightsOfClusters(Body.Model);
    const int Count = Body.Mesh.ElementCount();
    // 5000 elements give 3 runs, the last from 4096 to 4999. An exact multiple of the run length
    // leaves the last run empty, which adds nothing.
    std::vector<TSums> Runs(Count / RunLength + 1);
    ParallelFor(std::ssize(Runs), [&](std::int64_t First, std::int64_t End) {
        for (int Run = int(First); Run < End; ++Run) {
            TSums Sums;
            for (int Element = Run * RunLength; Element < std::min((Run + 1) * RunLength, Count); ++Element)
                if (Body.HasElement[Element])
                    AddElement(Body, Element, Weights[Body.Mesh.ClusterOf(Element)], Sums);
            Runs[Run] = Sums;
        }
    });

    // Adding in the order of the runs keeps the rounding the same each time.
    TSums All;
    for (const TSums& Run : Runs) {
        All.Volume += Run.Volume;
        All.Weight += Run.Weight;
        All.Hoop += Run.Hoop;
    }
    const TSvkPoint Origin = Body.Mesh.Bounds().CenterPoint();
    Forces.Centroid = Origin + All.Volume.Center();
    Forces.CenterOfGravity = All.Weight.Amount != 0 ? Origin + All.Weight.Center() : Forces.Centroid;
    // The whole weight acts as one force at the center of gravity, scaled by the multiplier of the
    // step.
    Forces[TForceKind::Weight].Add(Forces.CenterOfGravity - Forces.Centroid,
                                   Body.Model.CalcInfo.SMWeight * All.Weight.Amount *
                                       GravityDirection(Body.Model.GenInfo));
    Forces[TForceKind::Hoop].Force.X = All.Hoop;
}
