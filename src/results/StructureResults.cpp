/*
 * Answers what value a quantity has at one node or stress point of a structure, or for the
 * structure as a whole. A scalar query goes through OwnScalar, which tries the table of force
 * rules first and then leaves the rest to the node, element or plasticity branch; OwnVector does
 * the same work for vectors. Movements are passed on to a soil result point for the same node,
 * while smoothed forces and connectivity displacements come from the cached TStructureFields.
 * NoValue and NoVector say that a quantity has no meaning at the place, which is kept apart from a
 * true 0.
 */
#include "results/StructureResults.h"

#include "model/MaterialLookup.h"
#include "model/structures/LocalAxes.h"
#include "results/ResultData.h"
#include "results/ResultQuery.h"
#include "results/SoilResultPoint.h"
#include "results/StructureFields.h"
#include "storage/quantities/QuantityFacts.h"

#include <numbers>

// Where a force has no meaning.
enum TForceCondition : std::uint8_t {
    fcNone,
    fcNotAnchor,    // anchors have nothing but their normal force
    fcNotWaterLoad, // whose pore pressure is the load itself
    // Read at nodes only: a stress point answers NoValue, even if its records should hold the
    // field.
    fcNotStressPoint
};

namespace {

// Which force field holds a quantity.
struct TForceRule
{
    // Left at ctUndefined, it marks a slot of RuleOfQuantity that has no rule.
    TContourType Quantity = ctUndefined;
    TForceField Field = ffN;
    TForceCondition Condition = fcNone;
    // Applied after reading. NoValue is a NaN, so it survives the multiplication.
    double Factor = 1;
};
constexpr double ToPercent = 100;
constexpr double Degrees = 180 / std::numbers::pi;

// Several quantities may read one field under different conditions, as ctLinearStructureN and
// ct2DAnchorForce both do with ffN. The numbering of line quantities and fields does not run
// parallel: M2 is read from ffM33 and M3 from ffM22, Q12 from ffQz and Q13 from ffQy.
constexpr TForceRule ForceRules[] = {
    {ctUrel1, ffRelDeformationN, fcNotStressPoint},
    {ctUrel2, ffRelDeformationS, fcNotStressPoint},
    {ctUrel3, ffRelDeformationT, fcNotStressPoint},
    {ctLinearStructureN, ffN},
    {ctLinearStructureQ12, ffQz, fcNotAnchor},
    {ctLinearStructureQ13, ffQy, fcNotAnchor},
    {ctLinearStructureM2, ffM33, fcNotAnchor},
    {ctLinearStructureM3, ffM22, fcNotAnchor},
    {ctLinearStructureT1, ffTractionN, fcNotAnchor},
    {ctLinearStructureT2, ffTractionS, fcNotAnchor},
    {ctLinearStructureT3, ffTractionT, fcNotAnchor},
    {ctPlaneStructureN11, ffN11},
    {ctPlaneStructureN22, ffN22},
    {ctPlaneStructureQ12, ffQ12},
    {ctPlaneStructureQ23, ffQ23},
    {ctPlaneStructureQ13, ffQ13},
    {ctPlaneStructureM11, ffM11},
    {ctPlaneStructureM22, ffM22},
    {ctPlaneStructureM12, ffM12},
    {ct2DNx, ffN11, fcNotStressPoint},
    {ct2DNz, ffN22, fcNotStressPoint},
    {ct2DQ, ffQ12, fcNotStressPoint},
    {ct2DM, ffM11, fcNotStressPoint},
    {ct2DNx_EnvelopeMin, ffN11_EMin, fcNotStressPoint},
    {ct2DNx_EnvelopeMax, ffN11_EMax, fcNotStressPoint},
    {ct2DNz_EnvelopeMin, ffN22_EMin, fcNotStressPoint},
    {ct2DNz_EnvelopeMax, ffN22_EMax, fcNotStressPoint},
    {ct2DQ_EnvelopeMin, ffQ12_EMin, fcNotStressPoint},
    {ct2DQ_EnvelopeMax, ffQ12_EMax, fcNotStressPoint},
    {ct2DM_EnvelopeMin, ffM11_EMin, fcNotStressPoint},
    {ct2DM_EnvelopeMax, ffM11_EMax, fcNotStressPoint},
    {ct2DAnchorForce, ffN, fcNotStressPoint},
    {ct2DAnchorForceMin, ffN_EMin, fcNotStressPoint},
    {ct2DAnchorForceMax, ffN_EMax, fcNotStressPoint},
    {ct3DAnchorForce, ffN, fcNotStressPoint},
    {ctInterfaceEffectiveNormalStress, ffTrn},
    {ctInterfaceShearStress, ffTrs},
    {ctInterfaceShearStressZ, ffTrsz},
    {ctPExcess, ffPExcess, fcNotWaterLoad},
    {ctPSteadyWithSuction, ffPSteadyWithSuction, fcNotWaterLoad},
    {ctSoilTemperatures, ffTemperature, fcNotStressPoint},
    {ctEffSaturation, ffEffSat, fcNotWaterLoad, ToPercent},
    {ctPlateRot2D, ffRotX, fcNotStressPoint, Degrees},
    {ctIncPlateRot2D, ffdRotX, fcNotStressPoint, Degrees},
    {ctPlateRotX, ffRotX, fcNotStressPoint, Degrees},
    {ctPlateRotY, ffRotY, fcNotStressPoint, Degrees},
    {ctPlateRotZ, ffRotZ, fcNotStressPoint, Degrees},
    {ctIncPlateRotX, ffdRotX, fcNotStressPoint, Degrees},
    {ctIncPlateRotY, ffdRotY, fcNotStressPoint, Degrees},
    {ctIncPlateRotZ, ffdRotZ, fcNotStressPoint, Degrees},
    {ctTMax, ffTMax, fcNotStressPoint},
};

// The list is spread at compile time over an array with a slot per quantity, so that a lookup
// needs no search. The order of the list does not matter as long as a quantity is listed once; of
// two rules for the same one, the later would win.
constexpr auto RuleOfQuantity = [] {
    std::array<TForceRule, ContourTypeCount> Table;
    for (const TForceRule& Rule : ForceRules)
        Table[Rule.Quantity] = Rule;
    return Table;
}();

// A node by itself, with its place and movements.
TSoilResultPoint NodeOf(const TResultData& Results, int Node)
{
    static constexpr TQueryOptions Options{.IsSmoothed = false}; // without an element
    return TSoilResultPoint(Results, TResultEntity::Node(Node), Options);
}

// A volume pile has nodes of its own. The kernel writes their displacements, but neither velocities nor
// extremes.
bool LacksMovement(const TStructure& Structure, TContourType Quantity)
{
    // Relies on the order of TContourType: soil node quantities from ctVx onwards count as
    // lacking, while those before it are still read from the node.
    return Structure.StructureType() == fsVolumePile && IsSoilNodeContourType(Quantity) && Quantity >= ctVx;
}

// What interfaces move apart is the difference between the displacements of both sides.
constexpr TContourType DisplacementOf(TContourType Relative)
{
    return Relative == ctIRelUtot    ? ctUtot
           : Relative == ctIReldUtot ? ctdUtot
           : Relative == ctIRelPUtot ? ctPUtot
                                     : ctNone;
}

} // namespace

bool IsStructureForce(TContourType Quantity)
{
    // Interface values count as forces even if they have no rule in the table.
    return RuleOfQuantity[Quantity].Quantity != ctUndefined ||
           FactsOf(Quantity).DrawnAs == TDrawnAs::InterfaceValue;
}

bool LacksQuality(const TStructure& Structure, TContourType Quantity)
{
    const TShapeData* Shape = Structure.ShapeData();
    switch (Quantity) {
    case ctArea:
    case ctLength:
        // Having faces decides between the two. A plate with faces asked for its length gives true
        // != false, so it lacks it; a line asked for its length gives false != false, so it has
        // it. An element without shape data is treated as a line.
        return (Shape && Shape->Faces.Count() > 0) != (Quantity == ctArea);
    case ctQualityLength:
    case ctQualityAngle:
    case ctQualityQ:
        // Six nodes are taken as the mark of a triangle.
        return !Shape || Shape->NodeIndices.Count() != 6;
    default:
        return false;
    }
}

TStructureResultPoint::TStructureResultPoint(const TResultData& Results, const TResultEntity& Entity,
                                             bool IsSmoothed)
    : TResultPoint(Results.Model().GenInfo, Results.Model().CalcInfo), FResults(Results), FEntity(Entity),
      FIsSmoothed(IsSmoothed), FStructure(Results.Model().Structures.Find(Entity.Element))
{
    // A place that the structure hasn't got has no results either.
    const int Count = !FStructure                              ? 0
                      : Entity.Kind == nspStructureNode        ? FStructure->TotalNodeCount()
                      : Entity.Kind == nspStructureStressPoint ? FStructure->NrStressPoints()
                                                               : 1;
    // Clearing the pointer lets the other methods test FStructure alone and then use Local as an
    // index unchecked. With 6 nodes, Local may be 0 to 5; the element as a whole is a single
    // place, so just 0 passes. An unknown element has a count of 0 and fails for whatever Local.
    if (Entity.Local < 0 || Entity.Local >= Count)
        FStructure = nullptr;
}

double TStructureResultPoint::OwnScalar(TContourType Quantity, TResultParameter Parameter) const
{
    if (!FStructure)
        return NoValue;
    // Holds for each kind of place, so it comes before the branches; ElementScalar does not know
    // it.
    if (Quantity == ctMaterialID)
        return MaterialNumberOf(FStructure->MaterialID);
    // Must come before the forces: with Local at 0, ForceScalar would take the element for its
    // first node and return that node's force.
    if (FEntity.Kind == nspStructureElement)
        return ElementScalar(Quantity);
    // A magnitude, as in the soil, whatever sign the files give it.
    if (Quantity == ctQtTot)
        return std::abs(ForceScalar(ffTemperatureFlow, fcNotStressPoint));
    // A rule settles the quantity for good: if it yields NoValue, neither the node nor the element
    // is asked.
    if (const TForceRule& Rule = RuleOfQuantity[Quantity]; Rule.Quantity != ctUndefined)
        return ForceScalar(Rule.Field, Rule.Condition) * Rule.Factor;
    // Three-dimensional models have no envelopes of these.
    if (Quantity >= ctLinearStructureN_EnvelopeMin && Quantity <= ctPlaneStructureM12_EnvelopeMax)
        return 0;
    if (FEntity.Kind == nspStructureNode) {
        // What holds for the whole element is shown at its nodes, too.
        const double Value = NodeScalar(Quantity, Parameter);
        // NaN means that the node does not have the quantity, so the element is asked, as for its
        // area. A 0 is a value and stops here.
        return std::isnan(Value) ? ElementScalar(Quantity) : Value;
    }
    const TStructureKind& Kind = FResults.Model().Structures.Kind(FStructure->StructureType());
    const std::size_t Point = FStructure->FirstStressPoint + FEntity.Local;
    // A kind may have fewer codes than stress points, or none. A point beyond the end gets code 0
    // instead of a read outside the array. With a first stress point of 12 and Local 2, the code
    // is number 14 of the kind.
    const auto Of = [Point](const auto& Codes) { return Point < Codes.size() ? Codes[Point] : 0; };
    return PlasticState(Quantity, Of(Kind.StressPointPlasticity), Of(Kind.StressPointPlasticHistory));
}

double TStructureResultPoint::ForceScalar(TForceField Field, TForceCondition Condition) const
{
    const TStructureType Type = FStructure->StructureType();
    const bool IsStressPoint = FEntity.Kind == nspStructureStressPoint;
    // Tested before the arrays are looked at, so an excluded place has no value even where a
    // number is stored for it.
    if ((Condition == fcNotAnchor && Type == fsNodeToNodeAnchor) ||
        (Condition == fcNotWaterLoad && Type == fsWDistLoad) ||
        (Condition == fcNotStressPoint && IsStressPoint))
        return NoValue;
    const TStructureKind& Kind = FResults.Model().Structures.Kind(Type);
    // Stress points keep their own values whether or not smoothing is asked for. Smoothed forces
    // have one value per force record, just like the raw ones, so the same index serves both
    // below.
    const auto Values = IsStressPoint ? Kind.StressPointForces.Field(Field)
                        : FIsSmoothed ? FResults.StructureFields().SmoothedForces(Type, Field)
                                      : Kind.Forces.Field(Field);
    if (Values.empty()) {
        // What the files don't have is unknown. Without water there are no pressures, and most files write
        // them for nodes only.
        const bool IsPressure = Field == ffPExcess || Field == ffPSteadyWithSuction;
        return IsPressure && !IsStressPoint ? 0 : NoValue;
    }
    // The arrays hold the whole kind, one element after another. With FirstForces at 30, local
    // node 2 reads record 32. Stress points are counted from a start of their own.
    return Values[(IsStressPoint ? FStructure->FirstStressPoint : FStructure->FirstForces) + FEntity.Local];
}

bool TStructureResultPoint::HasEffectiveSaturation() const
{
    if (!FStructure)
        return false;
    const TStructureKind& Kind = FResults.Model().Structures.Kind(FStructure->StructureType());
    // Asks whether the kind has the field at all, not whether this element's value is meaningful.
    return (FEntity.Kind == nspStructureStressPoint ? Kind.StressPointForces : Kind.Forces).Has(ffEffSat);
}

double TStructureResultPoint::NodeScalar(TContourType Quantity, TResultParameter Parameter) const
{
    const TDataModel& Model = FResults.Model();
    const int Node = FStructure->Nodes[FEntity.Local];
    switch (Quantity) {
    case ctPWater:
        return FStructure->StructureType() == fsWDistLoad
                   ? Model.Structures.WaterPressure(*FStructure, FEntity.Local)
                   : NoValue;
    case ctSpringForce:
        // Facts holds the data of one sort of structure at a time; get_if gives null for another
        // sort, which then has no value.
        if (const auto* Support = std::get_if<TPointSupportFacts>(&FStructure->Facts))
            return Support->PSForce;
        return NoValue;
    case ctAnchorLength:
        return FStructure->StructureType() == fsPointSupport ? FStructure->AnchorLength : NoValue;
    case ct2DFixedAnchorAngle:
        if (const auto* Anchor = std::get_if<TFixedAnchorFacts>(&FStructure->Facts))
            return Anchor->Angle * Degrees;
        return NoValue;
    case ct2DFixedAnchorLength:
        if (const auto* Anchor = std::get_if<TFixedAnchorFacts>(&FStructure->Facts))
            return Anchor->Length;
        return NoValue;
    case ctStructureFootForces: {
        const auto* Foot = TEmbeddedPileFeet::Find(Model.EmbeddedPileFeet.Forces, FStructure->ChainNo);
        // The foot is found by its chain, but its force is shown at the foot's own node and
        // nowhere else along the pile. NodeNo counts from 1 and Node from 0, so node index 41
        // matches NodeNo 42.
        return Foot && Foot->NodeNo == Node + 1 ? Foot->FNValue : NoValue;
    }
    default: // extremes of the node's movements
        return LacksMovement(*FStructure, Quantity) ? NoValue
                                                    : NodeOf(FResults, Node).OwnScalar(Quantity, Parameter);
    }
}

double TStructureResultPoint::ElementScalar(TContourType Quantity) const
{
    const TMesh& Mesh = FResults.Model().Mesh;
    const bool IsUpdatedMesh = CalcInfo().UpdatedMesh;
    const auto* Interface = std::get_if<TInterfaceFacts>(&FStructure->Facts);
    const auto* Flow = std::get_if<TFlowFacts>(&FStructure->Facts);
    if (LacksQuality(*FStructure, Quantity)) // a 0 would say that the element is degenerate
        return NoValue;
    switch (Quantity) {
    case ctQualityLength:
        return FStructure->LengthQuality(Mesh, IsUpdatedMesh);
    case ctQualityAngle:
        return FStructure->AngleQuality(Mesh, IsUpdatedMesh);
    case ctQualityQ:
        return FStructure->QQuality(Mesh, IsUpdatedMesh);
    case ctVirtualInterfaceThickness:
        return Interface ? Interface->VirtualThickness : NoValue;
    case ctArea:
    case ctLength:
        // One member holds either the area or the length. LacksQuality has already turned away the
        // one that does not fit the element.
        return FStructure->AreaLength;
    case ctIsCurved:
        return FStructure->IsCurved;
    case ctTotalDischarge:
        return Flow ? Flow->TotalDischarge : NoValue;
    case ctWellDischarge:
        return FStructure->StructureType() == fsWell ? Flow->QWell : NoValue;
    case ctWellDrainHead:
        return Flow ? Flow->Head : NoValue;
    case ctQualityLinLength: {
        const double Longest = FResults.StructureFields().MaxLineLength();
        // A line of 2 beside a longest one of 8 gives 0.25, and the longest itself gives 1. The
        // test avoids a division by 0 where no line has a length.
        return Longest > 0 ? FStructure->AreaLength / Longest : 0;
    }
    default:
        return NoValue;
    }
}

TSvkPoint TStructureResultPoint::OwnVector(TContourType Quantity) const
{
    if (!FStructure)
        return NoVector;
    const TDataModel& Model = FResults.Model();
    // Away from the nodes, a place is the only vector there is.
    if (FEntity.Kind == nspStructureStressPoint)
        return Quantity == ctXYZ
                   ? FStructure->StressPointCoord(Model.Mesh, FEntity.Local, CalcInfo().UpdatedMesh)
                   : NoVector;
    if (FEntity.Kind != nspStructureNode)
        return Quantity == ctXYZ ? FStructure->MP(Model.Mesh) : NoVector;

    const int Node = FStructure->Nodes[FEntity.Local];
    const TStructureForces& Forces = Model.Structures.Kind(FStructure->StructureType()).Forces;
    switch (Quantity) {
    case ctIRelUtot:
    case ctIReldUtot:
    case ctIRelPUtot:
        // This side minus the other side, so the sign depends on which side the node is on. If
        // this node moved by 5 and its partner by 2 in the same direction, the result is 3.
        return NodeOf(FResults, Node).OwnVector(DisplacementOf(Quantity)) -
               NodeOf(FResults, FStructure->NodeOtherSide(Model.Mesh, Node))
                   .OwnVector(DisplacementOf(Quantity));
    case ctCUtot:
        return VectorAt(FResults.StructureFields().ConnectivityDisplacements().Structure, Node);
    case ctPrescribedDisplacement:
        return Model.Structures.PrescribedDisplacement(*FStructure, FEntity.Local);
    case ctPointLoad:
    case ctLineLoad:
    case ctAreaLoad:
    case ctWaterLoad:
        // The static loads share one field of the structure's own force records.
        return Forces.GetVector(FStructure->FirstForces + FEntity.Local, ffExternalForce);
    case ctPointLoadDynamic:
    case ctLineLoadDynamic:
    case ctAreaLoadDynamic:
    case ctPrescribedDisplacementDynamic:
        // Dynamic prescribed displacements are kept in the same field as the dynamic loads,
        // whereas the static ones above have a lookup of their own.
        return Forces.GetVector(FStructure->FirstForces + FEntity.Local, ffDynamicLoad);
    default:
        return LacksMovement(*FStructure, Quantity) ? NoVector : NodeOf(FResults, Node).OwnVector(Quantity);
    }
}

// Interfaces are made of a part of the soil's strength.
TMaterialProperties TStructureResultPoint::SoilProperties() const
{
    return FResults.SoilProperties(
        FStructure && FStructure->StructureType() == fsInterface ? FStructure->MaterialID : 0);
}

double TStructureResultPoint::StressError(double) const
{
    // The same threshold for the whole model; the largest value that the caller passes plays no
    // part.
    return NegligibleStress(FResults.Model());
}

double TStructureResultPoint::MeanAround(TContourType Quantity) const
{
    if (!FStructure || FEntity.Kind != nspStructureNode)
        return NoValue;
    double Sum = 0;
    const int Count = FStructure->NrStressPoints();
    // Each stress point is asked through a result point of its own, so conditions and factors
    // apply as usual: 10, 20 and 30 give 20. A NaN at one of them makes the mean NaN.
    for (int Local = 0; Local < Count; ++Local)
        Sum += TStructureResultPoint(FResults, TResultEntity::StructureStressPoint(FEntity.Element, Local),
                                     FIsSmoothed)
                   .Scalar(Quantity);
    return Count > 0 ? Sum / Count : NoValue;
}

std::optional<TStructureCoordSystem> TStructureResultPoint::LocalCoords() const
{
    if (!FStructure)
        return std::nullopt;
    const TMesh& Mesh = FResults.Model().Mesh;
    const TStructureCoordSystem& Axes = FStructure->LocalCoords;
    // A straight element has one set of axes for its whole length. On a circle they turn with the
    // position, so they are worked out at the node, the stress point or, for the element as a
    // whole, its middle.
    return !Axes.IsCircle                     ? Axes
           : FEntity.Kind == nspStructureNode ? LocalAxesAtNode(*FStructure, Mesh, FEntity.Local)
           : FEntity.Kind == nspStructureStressPoint
               ? LocalAxesAt(*FStructure, FStructure->StressPointCoord(Mesh, FEntity.Local))
               : LocalAxesAt(*FStructure, FStructure->MP(Mesh));
}

TSvkPoint SoilConnectivityDisplacement(const TResultData& Results, int Node)
{
    // The soil's counterpart of ctCUtot in OwnVector, from the same cached object.
    return VectorAt(Results.StructureFields().ConnectivityDisplacements().Soil, Node);
}

TShapeArray StructureShapeArray(const TDataModel& Model, int Structure, const TLocalPos& Position)
{
    const TStructure* Found = Model.Structures.Find(Structure);
    return Found ? Found->ShapeArray(Position) : TShapeArray();
}

std::vector<int> UnsmoothedStructureNodes(const TDataModel& Model)
{
    std::vector<int> Result;
    for (const TStructureType Type : {fsPlate, fsPlate2D, fsGeoGrid, fsGeoGrid2D})
        for (const TStructure& Structure : Model.Structures.Items(Type)) {
            // An element counts only with active soil of the same material on both sides and no
            // linked interface. A plate at the model's edge, with soil on one side, is skipped,
            // and so is one between two materials. Both links must be tested before their elements
            // are used.
            const auto [First, Second] = Model.SoilStructureLink.GetLinkedSoil(Structure.GlobalID);
            if (!First || !Second || !Model.Mesh.IsActive(First.Element) ||
                !Model.Mesh.IsActive(Second.Element) ||
                Model.Clusters[Model.Mesh.ClusterOf(First.Element)].SoilMatNo() !=
                    Model.Clusters[Model.Mesh.ClusterOf(Second.Element)].SoilMatNo() ||
                Model.SoilStructureLink.GetStructureLinkedInterfaces(Structure.GlobalID)[0] >= 0)
                continue;
            // Neighbouring elements share nodes, so an index may occur more than once in the
            // result.
            Result.insert(Result.end(), Structure.Nodes.begin(),
                          Structure.Nodes.begin() + Structure.NodeCount);
        }
    return Result;
}
