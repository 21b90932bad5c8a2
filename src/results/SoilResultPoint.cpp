/*
 * Reads the stored values at one place in the soil. OwnScalar finds the buffer of a quantity in
 * SoilRules. Buffers with values per mesh node are then read by NodeValue, those with values per
 * element by Read and ReadField, which extrapolate to nodes, average around them and remove
 * rounding errors. Quantities without a rule come from state parameters, plastic codes or the
 * element itself. OwnVector makes the same split for the buffers of VectorBufferOf, while
 * StressError and MeanAround create further points at the stress points around a node.
 */
#include "results/SoilResultPoint.h"

#include "core/ValidIndex.h"
#include "core/math/FieldSize.h"
#include "core/math/Tolerances.h"
#include "model/mesh/SoilElem.h"
#include "results/NodeSmoothing.h"
#include "results/StructureResults.h"
#include "storage/quantities/PlasticPoints.h"

#include <algorithm>
#include <cmath>
#include <optional>

// Values of all elements, each element's in a row: at its stress points or at its nodes.
struct TSoilResultPoint::TField
{
    // Read has added FirstValue to this already, so steps of ValuesPerPoint lead to the same
    // component of the next points.
    const double* Values; // the first that is asked for
    std::size_t ValuesPerPoint;
    bool IsAtElementNodes = false;
};

namespace {

using TField = TSoilResultPoint::TField;

// --- Which buffer holds a quantity

enum TCondition : std::uint8_t { cnNone, cnWet, cnASS };

// OwnScalar uses Component where it goes through NodeValue, and Factor and Condition where it goes
// through Read.
struct TBufferRule
{
    // ctUndefined marks a place in SoilRules without a rule.
    TContourType Quantity = ctUndefined;
    TResultBuffer Buffer = rbStress;
    TCondition Condition = cnNone;
    double Factor = 1;
    int Component = 0;
};
constexpr double Percent = 100;

constexpr TBufferRule BufferRules[] = {
    {ctPExcess, rbPExcess, cnWet},
    {ctPExcessMin, rbPExcessTotalMin, cnWet},
    {ctPExcessMax, rbPExcessTotalMax, cnWet},
    {ctPExcessPhaseMin, rbPExcessPhaseMin, cnWet},
    {ctPExcessPhaseMax, rbPExcessPhaseMax, cnWet},
    {ctPSteadyWithSuction, rbPSteadyWithSuction, cnWet},
    {ctPActivePhase, rbPActivePhase, cnWet},
    {ctSoilTemperatures, rbHeatFlowTemperature},
    {ctSaturation, rbFlowSaturation, cnNone, Percent},
    {ctEffSaturation, rbFlowEffSaturation, cnNone, Percent},
    {ctRelPermability, rbFlowRelPermability},
    {ctIsotropicPreconsolidationStress, rbIsotropicPreconsolidationStress},
    {ctE, rbStateE},
    {ctEur, rbStateE},
    {ctC, rbStateC},
    {ctHardParam, rbStateHardeningParam},
    {ctASSGammaP, rbStateGamma_P, cnASS},
    {ctASSRKappa, rbStateR_Kappa, cnASS},
};

// Seven quantities in a row: minima of X, Y, Z, maxima of X, Y, Z and of the length.
constexpr std::pair<TContourType, TResultBuffer> ExtremeRules[] = {
    {ctUxMin, rbDisplacementTotalExtremes}, {ctVxMin, rbVelocityTotalExtremes},
    {ctAxMin, rbAccelerationTotalExtremes}, {ctPUxMin, rbDisplacementPhaseExtremes},
    {ctPVxMin, rbVelocityPhaseExtremes},    {ctPAxMin, rbAccelerationPhaseExtremes},
};

// Indexed by quantity, so that OwnScalar finds a rule without a search. Places that neither list
// fills keep ctUndefined.
constexpr auto SoilRules = [] {
    std::array<TBufferRule, ContourTypeCount> Table;
    for (const TBufferRule& Rule : BufferRules)
        Table[Rule.Quantity] = Rule;
    for (const auto& [First, Buffer] : ExtremeRules)
        for (int Component = 0; Component < 7; ++Component) {
            // Rests on the order of the enumeration: ctUxMin + 3 gets component 3, the maximum of
            // X, and ctUxMin + 6 gets component 6, the maximum of the length.
            const auto Quantity = TContourType(First + Component);
            Table[Quantity] = {Quantity, Buffer, cnNone, 1, Component};
        }
    return Table;
}();

// The files have the extremes of lengths without their minima, which begin at 0.
bool IsMinimumOfLength(TContourType Quantity)
{
    return (Quantity >= ctUtotMin && Quantity <= ctAtotMin) ||
           (Quantity >= ctPUtotMin && Quantity <= ctPAtotMin);
}

} // namespace

// The scale by which stresses count as small: the weight of water times the diagonal of the mesh.
// With 10 kN/m3 and a diagonal of 50 m it is 500 kN/m2.
double UsualPressure(const TDataModel& Model)
{
    constexpr double WaterWeight = 1e4; // N/m3, for projects without water
    const TGenInfo& Info = Model.GenInfo;
    // The constant is converted because WWater is in storage units; both branches must give the
    // same unit.
    const double Weight =
        Info.WWater > 0 ? Info.WWater : Info.StorageUnits.ToProject(unVolumetricWeight, WaterWeight);
    return Weight * Model.Mesh.Bounds().Diagonal();
}

double NegligibleStress(const TDataModel& Model)
{
    // A usual pressure of 500 kN/m2 makes this 5e-8 kN/m2.
    return 1e-10 * UsualPressure(Model);
}

double NegligibleForce(const TDataModel& Model)
{
    // A fixed force, which unlike NegligibleStress does not grow with the mesh.
    constexpr double Newtons = 1e-7;
    return Model.GenInfo.StorageUnits.ToProject(unForce, Newtons);
}

// Has whole vectors only; a single component yields nullopt. TSoilResultPoint::Strain uses the
// result for ctUtot, ctdUtot and ctPUtot without a test, so these three must keep their buffers.
std::optional<TResultBuffer> VectorBufferOf(TContourType Quantity)
{
    switch (Quantity) {
    case ctUtot:
        return rbTotalDisplacements;
    case ctdUtot:
        return rbIncrementalDisplacements;
    case ctPUtot:
        return rbPhaseDisplacements;
    case ctSPUtot:
        return rbSumPhaseDisplacements;
    case ctVtot:
        return rbVelocities;
    case ctAtot:
        return rbAccelerations;
    case ctFlowField:
        return rbFlowVector;
    case ctQtTot:
        return rbHeatFlowVector;
    case ctQEPP:
        return rbFlowEPPVector;
    case ctVapourFluxTot:
        return rbVapourFlux;
    case ctActualPermability:
        return rbActualPermability;
    default:
        return std::nullopt;
    }
}

namespace {

// Where the model with small-strain stiffness keeps these among its state parameters.
constexpr std::array<std::array<int, 2>, 8> HSSmallParameters{{
    {2, 0}, // ctStrainHistory_xx: in 2D, in 3D
    {3, 1},
    {4, 2},
    {5, 3},
    {7, 5}, // zx
    {6, 4}, // yz
    {8, 6},
    {9, 7},
}};

// Results of water take no part in dry clusters.
bool IsWater(TResultBuffer Buffer)
{
    // Read uses this to keep dry elements out of the average at a node, where they would pull the
    // value of the wet ones.
    return Buffer == rbFlowVector || Buffer == rbFlowEPPVector || Buffer == rbActualPermability ||
           Buffer == rbVapourFlux || Buffer == rbFlowSaturation || Buffer == rbFlowEffSaturation ||
           Buffer == rbFlowRelPermability;
}

// Pressures, water and state parameters may be very small beside others.
bool HasRoundOff(TResultBuffer Buffer)
{
    // Rests on the pore pressure buffers being in a row in TResultBuffer, from
    // rbPSteadyWithSuction to rbPExcessPhaseMax.
    return !IsWater(Buffer) && Buffer != rbStateParameters &&
           !(Buffer >= rbPSteadyWithSuction && Buffer <= rbPExcessPhaseMax);
}

// A step without displacements, stresses or pore pressures has none yet. What it did not calculate at all is
// unknown, as in projects of the groundwater-flow program, and so is what its files lack.
double MissingValue(const TResultData& Results, TResultBuffer Buffer)
{
    const auto ZeroIfPresent = [&](TContourType Quantity) {
        return Results.IsContourTypePresent(Quantity) ? 0 : TResultPoint::NoValue;
    };
    // Goes before the cases below, so that stresses and pore pressures are unknown here rather
    // than 0.
    if (Results.Model().GenInfo.IsSorvflow)
        return TResultPoint::NoValue;
    switch (Buffer) {
    case rbTotalDisplacements:
        return ZeroIfPresent(ctUtot);
    case rbPhaseDisplacements:
        return ZeroIfPresent(ctPUtot);
    case rbIncrementalDisplacements:
        return ZeroIfPresent(ctdUtot);
    case rbStress:
    case rbPSteadyWithSuction:
    case rbPExcess:
        return 0;
    default:
        return TResultPoint::NoValue;
    }
}

// Extrapolation to nodes adds errors of its own: the stress points of wedges have rounded positions.
double StressRoundOff(const TDataModel& Model, bool IsNode)
{
    return IsNode ? NegligibleStress(Model) : RelativeFieldRoundOff * UsualPressure(Model);
}

// --- Values within one element

// Adds Factor times the weighted sum of an element's points.
void AddWeighted(const TField& Field, int Element, std::span<const double> Weights, double Factor,
                 std::span<double> Sum)
{
    // The number of weights also sets the distance between elements, so it must equal the number
    // of points stored per element. With 4 weights and 6 values per point, element 2 begins at 2 *
    // 4 * 6 = 48.
    const double* Value = Field.Values + std::size_t(Element) * Weights.size() * Field.ValuesPerPoint;
    for (const double Weight : Weights) {
        // A weight near 0 must skip the point and not just multiply it, as 0 times NaN is NaN and
        // would spoil the whole sum.
        if (std::abs(Weight) >= NegligibleWeight) // points without weight may have no value
            for (std::size_t Index = 0; Index < Sum.size(); ++Index)
                Sum[Index] += Factor * Weight * Value[Index];
        // Steps on for a skipped point too, which keeps weights and points together.
        Value += Field.ValuesPerPoint;
    }
}

// Adds an element's share at one of its nodes, in one of three ways. Values at stress points are
// extrapolated. Values at nodes are taken directly, or, for a Local from NrNodes on, interpolated
// to the middle of a side: with 10 nodes, Local 12 uses SideMiddleValues[2]. Sum is added to, so
// ReadField can call this for one element after another.
void AddAtNode(const TField& Field, const TElementTraits& Type, int Element, int Local, double Factor,
               std::span<double> Sum)
{
    if (!Field.IsAtElementNodes) {
        // The weights are cut to the element's stress points because AddWeighted takes their
        // number for the points per element.
        const auto& Weights = Type.ShapeFunctions->Extrapolation[Local];
        AddWeighted(Field, Element, std::span(Weights).first(Type.NrStressPoints), Factor, Sum);
    } else if (Local >= Type.NrNodes) {
        AddWeighted(Field, Element, Type.ShapeFunctions->SideMiddleValues[Local - Type.NrNodes], Factor, Sum);
    } else {
        const std::size_t Node = std::size_t(Element) * Type.NrNodes + Local;
        for (std::size_t Index = 0; Index < Sum.size(); ++Index)
            Sum[Index] += Factor * Field.Values[Node * Field.ValuesPerPoint + Index];
    }
}

// Adds to Sum where the values are interpolated from nodes, but overwrites it where they are
// stored at stress points. Both give the same kind of result only because ReadField fills Sum with
// 0 first.
void AddAtStressPoint(const TField& Field, const TElementTraits& Type, int Element, int Local,
                      std::span<double> Sum)
{
    if (Field.IsAtElementNodes) {
        const auto& Weights = Type.ShapeFunctions->StressPointValues[Local];
        AddWeighted(Field, Element, std::span(Weights).first(Type.NrNodes), 1, Sum);
        return;
    }
    const std::size_t Point = std::size_t(Element) * Type.NrStressPoints + Local;
    for (std::size_t Index = 0; Index < Sum.size(); ++Index)
        Sum[Index] = Field.Values[Point * Field.ValuesPerPoint + Index];
}

} // namespace

TSoilResultPoint::TSoilResultPoint(const TResultData& Results, const TResultEntity& Entity,
                                   const TQueryOptions& Options)
    : TResultPoint(Results.Model().GenInfo, Results.Model().CalcInfo), FResults(Results), FEntity(Entity),
      FOptions(Options)
{
    Q_ASSERT(Entity.Element < Mesh().ElementCount());
    // Local may run past NrNodes up to TotalNrNodes, which takes in the side middles of AddAtNode.
    // Without an element none of these limits apply, as NodeIndex then takes Local for a node of
    // the mesh.
    Q_ASSERT(!HasElement() || !IsNode() || IsValidIndex(Entity.Local, Mesh().ElementType().TotalNrNodes));
    Q_ASSERT(!HasElement() || !IsStressPoint() ||
             IsValidIndex(Entity.Local, Mesh().ElementType().NrStressPoints));
}

TMaterialProperties TSoilResultPoint::SoilProperties() const
{
    return FResults.SoilProperties(HasElement() ? Cluster().SoilMatNo() : 0);
}

// --- Values of the elements

const TNodeSmoothing* TSoilResultPoint::Smoothing() const
{
    // Null where smoothing is off or the node has no entry; callers then use the element alone.
    const TNodeSmoothing* Found = FOptions.IsSmoothed ? &FResults.NodeSmoothing() : nullptr;
    return Found && Found->EntryOf(FEntity.Element, FEntity.Local) >= 0 ? Found : nullptr;
}

// Fills Values for one point: from its own element at stress points and unsmoothed nodes,
// otherwise as the weighted mean of the elements around the node that TakesPart accepts. Results
// up to Negligible in size become 0. A Negligible of 0 still removes what is nothing beside the
// largest value, whereas nullopt leaves the results as they are.
template <typename TTakesPart>
void TSoilResultPoint::ReadField(const TField& Field, std::span<double> Values, TTakesPart TakesPart,
                                 std::optional<double> Negligible) const
{
    const TElementTraits& Type = Mesh().ElementType();
    // The components are judged together, so that a tiny shear stress can be recognised as
    // rounding beside a large normal stress.
    const auto RemoveRoundOff = [&](double Largest = 0) {
        if (!Negligible)
            return;
        // Largest is the first argument of std::max, so a NaN among the values does not replace
        // it.
        for (const double Value : Values)
            Largest = std::max(Largest, std::abs(Value));
        for (double& Value : Values)
            if (std::abs(Value) <= *Negligible || IsNothingBeside(Largest, Value))
                Value = 0;
    };
    std::ranges::fill(Values, 0);
    // A stress point keeps its own value even if the options ask for smoothing.
    const TNodeSmoothing* Around = IsStressPoint() ? nullptr : Smoothing();
    if (!Around) {
        if (IsStressPoint())
            AddAtStressPoint(Field, Type, FEntity.Element, FEntity.Local, Values);
        else
            AddAtNode(Field, Type, FEntity.Element, FEntity.Local, 1, Values);
        return RemoveRoundOff();
    }

    const std::size_t ValuesPerElement =
        std::size_t(Field.IsAtElementNodes ? Type.NrNodes : Type.NrStressPoints) * Field.ValuesPerPoint;
    double SumOfWeights = 0, Largest = 0;
    Around->ForEach(Around->EntryOf(FEntity.Element, FEntity.Local),
                    [&](int Element, int Local, double Weight) {
                        // An element left out adds no weight either, so the mean is that of the
                        // others: with weights 1, 1 and 2 and values 10, 20 and a third that is
                        // left out, it is 30 / 2 = 15.
                        if (!TakesPart(Element))
                            return;
                        AddAtNode(Field, Type, Element, Local, Weight, Values);
                        SumOfWeights += Weight;
                        // Measures size before averaging, with the first point of each element as
                        // a sample. Where 100 and -100 cancel to 1e-14, the mean alone would not
                        // show that the remainder is rounding.
                        const double* First = Field.Values + Element * ValuesPerElement;
                        for (std::size_t Index = 0; Index < Values.size(); ++Index)
                            Largest = std::max(Largest, std::abs(First[Index]));
                    });
    for (double& Value : Values)
        Value /= SumOfWeights; // NaN if no element takes part
    RemoveRoundOff(Largest);
}

// Fills Values with consecutive components from FirstValue on. The order of the tests matters: a
// buffer that is not loaded gives NaN, a loaded but empty one MissingValue, and one whose size
// does not fit the mesh NaN again, all before anything is read from it.
void TSoilResultPoint::Read(TResultBuffer Buffer, std::span<double> Values, int FirstValue) const
{
    const auto Stored = FResults.Values(Buffer);
    // With 6 values per point, a request for 3 from FirstValue 4 on would run into the next point,
    // as 4 + 3 > 6, and gets NaN.
    const std::size_t ValuesPerPoint = FResults.ValuesPerEntity(Buffer);
    const bool IsAtElementNodes = FResults.IsAtElementNodes(Buffer);
    // Counts the nodes of each element separately: a node shared by two elements has a place in
    // both.
    const std::size_t PointCount = IsAtElementNodes
                                       ? std::size_t(Mesh().ElementCount()) * Mesh().ElementType().NrNodes
                                       : std::size_t(Mesh().StressPointCount());
    if (!HasElement() || !FResults.IsLoaded(Buffer) || (!IsNode() && !IsStressPoint()))
        std::ranges::fill(Values, NoValue);
    else if (Stored.empty())
        std::ranges::fill(Values, MissingValue(FResults, Buffer));
    else if (Stored.size() != PointCount * ValuesPerPoint || FirstValue + Values.size() > ValuesPerPoint)
        std::ranges::fill(Values, NoValue);
    else
        ReadField(
            {Stored.data() + FirstValue, ValuesPerPoint, IsAtElementNodes}, Values,
            [&, IsOfWater = IsWater(Buffer)](int Element) { return !IsOfWater || !ClusterOf(Element).IsDry; },
            HasRoundOff(Buffer)
                ? std::optional(Buffer == rbStress ? StressRoundOff(FResults.Model(), IsNode()) : 0)
                : std::nullopt);
}

TStressRec TSoilResultPoint::Stress() const
{
    // Needs no initial values, as each branch of Read fills all six.
    std::array<double, 6> S;
    Read(rbStress, S);
    return {S[0], S[1], S[2], S[3], S[4], S[5]};
}

TStrainRec TSoilResultPoint::Strain(TContourType Kind) const
{
    // A whole element, or an entity without one, gets an empty span and thereby the answer of the
    // base class.
    const auto Strains = HasElement() && (IsNode() || IsStressPoint()) ? FResults.StressPointStrains(Kind)
                                                                       : std::span<const TStrainRec>();
    if (Strains.empty())
        return TResultPoint::Strain(Kind);
    // Soil that moves as a whole has no strains but rounding errors.
    const TContourType Displacement = Kind == ctEps ? ctUtot : Kind == ctdEps ? ctdUtot : ctPUtot;
    // Stays 0 at stress points, where only a comparison with the other components can then remove
    // rounding errors.
    const double Moved = IsNode() ? NodeVector(*VectorBufferOf(Displacement)).GetLength() : 0;
    // Strain is displacement over length, so the error of a displacement is divided by the size of
    // the mesh. If the relative error were 1e-12, a movement of 0.1 m in a mesh of 50 m would make
    // strains up to 2e-15 count as 0.
    const double Length = Mesh().Bounds().Diagonal();
    std::array<double, 6> E;
    // Reads the records as plain rows of doubles, so TStrainRec must consist of six doubles that
    // begin with Exx. Strains are no result of water, so dry elements take part as well.
    ReadField(
        {&Strains.data()->Exx, E.size()}, E, [](int) { return true; },
        Length > 0 && std::isfinite(Moved) ? RelativeFieldRoundOff * Moved / Length : 0);
    return {E[0], E[1], E[2], E[3], E[4], E[5]};
}

// Calls Add for the stress points of the elements around the node, or of its own element where
// there is no smoothing. Each stress point gets the full weight of its element, so a caller that
// wants a mean must divide by the sum of the weights it received.
template <typename TAdd> void TSoilResultPoint::ForEachStressPointAround(TAdd Add) const
{
    const auto AddElement = [&](int Element, int, double Weight) {
        for (int Local = 0; Local < Mesh().ElementType().NrStressPoints; ++Local)
            Add(TSoilResultPoint(FResults, TResultEntity::SoilStressPoint(Element, Local), FOptions), Weight);
    };
    if (const TNodeSmoothing* Around = Smoothing())
        Around->ForEach(Around->EntryOf(FEntity.Element, FEntity.Local), AddElement);
    else
        AddElement(FEntity.Element, FEntity.Local, 1);
}

double TSoilResultPoint::StressError(double Largest) const
{
    constexpr double Precision = 0.01; // of calculated stresses, relative to those around
    if (!IsNode() || !HasElement() || FResults.Values(rbStress).empty())
        return -1;
    // With a usual pressure of 500 kN/m2, a node with a stress above 5 kN/m2 ends here.
    if (Largest > Precision * UsualPressure(FResults.Model()))
        return -1; // most nodes need no look around
    // Stays 0 where the points around have no stress or NaN, as NaN fails the comparison below.
    double Around = 0;
    ForEachStressPointAround([&](const TSoilResultPoint& Point, double) {
        if (const double Size = LargestComponent(Point.Stress()); Size > Around)
            Around = Size;
    });
    // A largest stress of 200 kN/m2 around the node allows an error of 2 kN/m2. The minimum keeps
    // the result positive where the surroundings have no stress.
    return std::max(NegligibleStress(FResults.Model()), Precision * Around);
}

// Derives the quantity at each stress point first and averages afterwards. For a quantity that is
// not linear in the stresses, this differs from deriving it from the averaged stresses that Stress
// returns at a smoothed node.
double TSoilResultPoint::MeanAround(TContourType Quantity) const
{
    if (!IsNode() || !HasElement())
        return NoValue;
    double Sum = 0, SumOfWeights = 0;
    ForEachStressPointAround([&](const TSoilResultPoint& Point, double Weight) {
        const double Value = Point.Scalar(Quantity);
        // A point without a value drops out together with its weight instead of making the mean
        // NaN.
        if (std::isnan(Value))
            return;
        Sum += Weight * Value;
        SumOfWeights += Weight;
    });
    return Sum / SumOfWeights; // NaN if there is none
}

// --- Values of the nodes

int TSoilResultPoint::NodeIndex() const
{
    // Stress points and whole elements get -1, which NodeValue turns into NaN and OwnVector into
    // NoVector.
    if (!IsNode())
        return -1;
    // Local is a number within the element if there is one, and a node number of the mesh
    // otherwise.
    return HasElement() ? Mesh().AllElementNodes(FEntity.Element)[FEntity.Local] : FEntity.Local;
}

double TSoilResultPoint::NodeValue(TResultBuffer Buffer, int Node, int Component) const
{
    const auto Stored = FResults.Values(Buffer);
    // For Node -1 this wraps round to a meaningless number, which the test below keeps from being
    // used.
    const std::size_t Position = std::size_t(Node) * FResults.ValuesPerEntity(Buffer) + Component;
    if (Node < 0 || !FResults.IsLoaded(Buffer))
        return NoValue;
    // Nodes that were created after loading have none.
    return Stored.empty()             ? MissingValue(FResults, Buffer)
           : Position < Stored.size() ? Stored[Position]
                                      : NoValue;
}

TSvkPoint TSoilResultPoint::NodeVector(TResultBuffer Buffer) const
{
    const auto OfNode = [&](int Node) {
        return TSvkPoint{NodeValue(Buffer, Node, 0), NodeValue(Buffer, Node, 1), NodeValue(Buffer, Node, 2)};
    };
    const auto Interpolate = [&](std::span<const double> Weights) {
        TSvkPoint Sum;
        const auto Nodes = Mesh().ElementNodes(FEntity.Element);
        // As in AddWeighted, nodes with a negligible weight are skipped so that a NaN there does
        // not spread.
        for (std::size_t Local = 0; Local < Nodes.size(); ++Local)
            if (std::abs(Weights[Local]) >= NegligibleWeight)
                Sum += Weights[Local] * OfNode(Nodes[Local]);
        return Sum;
    };
    TSvkPoint Result =
        IsStressPoint() ? Interpolate(Mesh().ElementType().ShapeFunctions->StressPointValues[FEntity.Local])
                        : OfNode(NodeIndex());
    // Ground that only settles doesn't move sideways.
    const double Length = Result.GetLength();
    // Length was taken before this loop, so the three components are judged by the same measure
    // even after one is set to 0.
    for (double* Component : {&Result.X, &Result.Y, &Result.Z})
        if (IsNothingBeside(Length, *Component))
            *Component = 0;
    return Result;
}

// --- What is written down

double TSoilResultPoint::OwnScalar(TContourType Quantity, TResultParameter Parameter) const
{
    // Where a quantity doesn't apply, nodes have no value and stress points have 0.
    const double NotApplicable = IsStressPoint() ? 0 : NoValue;

    // A quantity with a rule is answered inside this block, also when the answer is NaN; the cases
    // below are for the others.
    if (const TBufferRule& Rule = SoilRules[Quantity]; Rule.Quantity != ctUndefined) {
        // Values per mesh node need no element, so they come before the test for one.
        if (FResults.IsNodeBuffer(Rule.Buffer))
            return NodeValue(Rule.Buffer, NodeIndex(), Rule.Component);
        if (!HasElement())
            return NoValue;
        if ((Rule.Condition == cnWet && Cluster().IsDry) ||
            (Rule.Condition == cnASS && !SoilProperties().IsMaterialASS))
            return NotApplicable;
        // Percentages are stored as fractions: a saturation of 0.85 returns as 100 * 0.85 = 85.
        double Value;
        Read(Rule.Buffer, {&Value, 1});
        return Rule.Factor * Value;
    }
    // Comes before the test for an element, so that a node given without one gets its 0 too.
    if (IsNode() && IsMinimumOfLength(Quantity))
        return 0;
    if (!HasElement())
        return NoValue;
    if (Quantity == ctStateParameter || (Quantity >= ctStrainHistory_xx && Quantity <= ctMinRelStiff))
        return StateParameter(Quantity, Parameter, NotApplicable);
    if (IsStressPoint()) {
        const int Point = FEntity.Element * Mesh().ElementType().NrStressPoints + FEntity.Local;
        // PlasticState returns NaN for a quantity it does not know, which then goes on to
        // ElementScalar.
        if (const double State =
                PlasticState(Quantity, Mesh().Plasticity(Point), Mesh().PlasticHistory(Point));
            !std::isnan(State))
            return State;
    }
    return ElementScalar(Quantity);
}

// Among those of the soil's own model; -1 if it has no such parameter.
static int PositionInSoil(const TStateParameters& Parameters, const TCluster& Soil,
                          TResultParameter Parameter)
{
    // The descriptions of the models share one list, in which those of this soil begin at
    // UDSMOffset. With an offset of 12, a match at position 15 returns 3, the place among the
    // soil's own parameters. The minimum keeps the search within the list.
    const int End = std::min(Soil.UDSMOffset + Soil.StateParameterCount, int(Parameters.Descriptions.size()));
    for (int Position = Soil.UDSMOffset; Position < End; ++Position)
        if (Parameters.Descriptions[Position].Parameter == Parameter)
            return Position - Soil.UDSMOffset;
    return -1;
}

double TSoilResultPoint::StateParameter(TContourType Quantity, TResultParameter Parameter,
                                        double NotApplicable) const
{
    if (!IsNode() && !IsStressPoint())
        return NoValue;
    const TCluster& Soil = Cluster();
    const bool IsOfUser = Quantity == ctStateParameter;
    // The user's parameter is searched for, while the others have fixed places: the quantity picks
    // the row and the dimension the column. For ctStrainHistory_xx + 1 that is place 3 in 2D and 1
    // in 3D.
    const int Index = IsOfUser
                          ? PositionInSoil(FResults.Model().StateParameters, Soil, Parameter)
                          : HSSmallParameters[Quantity - ctStrainHistory_xx][Mesh().ElementType().Is3D()];
    // The fixed places are checked against the soil's number of parameters too. A lacking user
    // parameter gives the result chosen in the options, a lacking small-strain one 0 at stress
    // points and NaN at nodes.
    if (Index < 0 || Index >= Soil.StateParameterCount || (!IsOfUser && !SoilProperties().IsMaterialHssmall))
        return IsOfUser ? FOptions.NoStateParameterResult : NotApplicable;
    double Value;
    Read(rbStateParameters, {&Value, 1}, Index);
    return Value;
}

// Gives the present plastic code, or for a history quantity the number of the state if the point
// has ever been in it and 0 if not. History has one bit per state, so several may be set. NaN
// means that the quantity is none of these.
double PlasticState(TContourType Quantity, int Plasticity, std::uint16_t History)
{
    using enum TPlasticState;
    const auto HasBeen = [History](TPlasticState State) { return (History & PlasticHistoryBit(State)) != 0; };
    switch (Quantity) {
    case ctPlasticPointTypeText:
        return PlainPlasticCode(Plasticity);
    case ctPlasticPointHistoryMohrCoulomb:
        return HasBeen(Failure) ? int(Failure) : 0;
    case ctPlasticPointHistoryTensionCutOff:
        return HasBeen(TensionCutOff) ? int(TensionCutOff) : 0;
    case ctPlasticPointHistoryCap:
        return HasBeen(Cap) ? int(Cap) : 0;
    case ctPlasticPointHistoryHardening:
        return HasBeen(Hardening) ? int(Hardening) : 0;
    case ctPlasticPointHistoryCapHardening:
        // Asks for both bits, so a point that reached the cap and hardening at different times
        // counts as well.
        return HasBeen(Cap) && HasBeen(Hardening) ? int(CapHardening) : 0;
    default:
        return TResultPoint::NoValue;
    }
}

// Answers from the element as a whole: Local plays no part, so its nodes and stress points get the
// same value.
double TSoilResultPoint::ElementScalar(TContourType Quantity) const
{
    const TSoilElem Element(Mesh(), FEntity.Element);
    const bool IsUpdatedMesh = CalcInfo().UpdatedMesh, Is3D = Element.Type().Is3D();
    switch (Quantity) {
    case ctQualityLength:
        return Element.LengthQuality(IsUpdatedMesh);
    case ctQualityArea:
        return Element.AreaQuality(IsUpdatedMesh);
    case ctQualityAngle:
        return Element.AngleQuality(IsUpdatedMesh);
    case ctQualityQ:
        return Element.QQuality(IsUpdatedMesh);
    case ctQualityVolumeQ:
        return Element.VolumeQQuality(IsUpdatedMesh);
    case ctQualityMesh:
        return Is3D ? Element.VolumeQQuality(IsUpdatedMesh) : Element.QQuality(IsUpdatedMesh);
    case ctVolume:
    case ctArea:
        return Is3D ? Element.Det(IsUpdatedMesh) : Element.Det(IsUpdatedMesh) / 2;
    case ctIsCurved:
        return Element.IsCurved();
    case ctCurvedFac:
        return Element.MaxCurve();
    case ctMaterialID:
        return Cluster().SoilMatNo();
    default:
        return NoValue;
    }
}

TSvkPoint TSoilResultPoint::OwnVector(TContourType Quantity) const
{
    if (Quantity == ctXYZ) {
        const bool IsUpdatedMesh = CalcInfo().UpdatedMesh;
        if (IsStressPoint())
            return TSoilElem(Mesh(), FEntity.Element).StressPoint(FEntity.Local).Coord(IsUpdatedMesh);
        return NodeIndex() < 0 ? NoVector : Mesh().Coords(IsUpdatedMesh)[NodeIndex()];
    }
    // Has no buffer in VectorBufferOf and must be answered before the look-up, which would give
    // NoVector.
    if (Quantity == ctCUtot)
        return NodeIndex() < 0 ? NoVector : SoilConnectivityDisplacement(FResults, NodeIndex());

    const auto Buffer = VectorBufferOf(Quantity);
    if (!Buffer)
        return NoVector;
    // These values belong to elements, so Read extrapolates them to a node and averages them there
    // if smoothing is on. Buffers of mesh nodes need neither.
    if (!FResults.IsNodeBuffer(*Buffer)) {
        std::array<double, 3> Vector;
        Read(*Buffer, Vector);
        return {Vector[0], Vector[1], Vector[2]};
    }
    // Stress points have total displacements only.
    return IsNode() || (IsStressPoint() && Quantity == ctUtot) ? NodeVector(*Buffer) : NoVector;
}
