/*
 * Averages structure forces where elements of one group meet at a node, so that a field has one
 * value there instead of one per element. Each force record is first mapped to a meeting, a number
 * shared by the records to be averaged; the means then follow from weights per structure. Meetings
 * and smoothed fields are worked out on first request and kept, and a change of the forces drops
 * only the smoothed fields. Displacements for connectivity and the greatest line length are kept
 * in the same way.
 */
#include "results/StructureFields.h"

#include "core/math/FieldSize.h"
#include "model/MaterialLookup.h"
#include "results/Attachments.h"
#include "results/SoilResultPoint.h"

namespace {

const TStructureTypeSet SmoothedTypes{fsPlate,     fsFloor, fsGeoGrid,     fsWall,
                                      fsInterface, fsBeam,  fsEmbeddedPile};

// What rounding errors leave of a 0. Curves read only some structures and have to show the same, so the field
// can't tell.
double NegligibleOf(TForceField Field, const TDataModel& Model)
{
    // These are range tests on the enumeration, so a field inserted within a range also takes its
    // threshold.
    if (Field >= ffTrn && Field <= ffPSteadyWithSuction)
        return NegligibleStress(Model);
    const bool IsForce = Field <= ffM12 || (Field >= ffTractionN && Field <= ffTMax) ||
                         (Field >= ffN11_EMin && Field <= ffN_EMax);
    return IsForce ? NegligibleForce(Model) : RelativeFieldRoundOff;
}

} // namespace

bool HasSmoothedForces(const TGenInfo& Info, const TStructureTypeSet& Types)
{
    return Info.Is3D && SmoothedTypes.Intersects(Types);
}

// Small elements count more. With sizes 1 and 3 and values 10 and 20 the mean is (10 + 20/3) / (1
// + 1/3) = 12.5. If the largest size is 10, sizes up to 1e-8 get no weight, and a size of 0 is
// never divided by.
double TStructureFields::TMeetings::WeightOf(const TStructure& Structure) const
{
    constexpr double Smallest = 1e-9; // still smaller elements would drown all others
    return Structure.AreaLength > Smallest * LargestSize ? 1 / Structure.AreaLength : 0;
}

// The order of the steps matters: the largest size must be known before any weight is taken, and
// the meetings must be final before the weights are summed.
TStructureFields::TMeetings TStructureFields::FindMeetings(TStructureType Type) const
{
    TMeetings Result;
    for (const TStructure& Structure : FModel.Structures.Items(Type))
        Result.LargestSize = std::max(Result.LargestSize, Structure.AreaLength);
    // There is one entry per force record. Those left at -1, of disabled structures or ones
    // without a group, take no part and keep their own values.
    Result.Meeting.assign(FModel.Structures.Kind(Type).Forces.RecordCount(), -1);
    std::unordered_map<std::uint64_t, int> MeetingOfNode; // by group and node
    for (const TStructure& Structure : FModel.Structures.Items(Type)) {
        if (!Structure.Enabled || Structure.SmallGroup < 0)
            continue;
        for (int Local = 0; Local < Structure.TotalNodeCount(); ++Local) {
            // The group fills the upper 32 bits and the node the lower ones, so structures of
            // different groups at one node aren't averaged. Group 2 with node 5 gives 2 * 2^32 +
            // 5.
            const std::uint64_t Key =
                std::uint64_t(Structure.SmallGroup) << 32 | std::uint32_t(Structure.Nodes[Local]);
            // The map's size is read before the insertion, so a new key gets the next number and a
            // known key keeps its own: keys A, B, A give 0, 1, 0.
            Result.Meeting[Structure.FirstForces + Local] =
                MeetingOfNode.try_emplace(Key, int(MeetingOfNode.size())).first->second;
        }
    }
    // The number of meetings returned here, not the size of the map, sets the length of the arrays
    // per meeting.
    Result.SumOfWeights.resize(
        PartAtAttachments(FModel.Structures, Type, Result.Meeting, int(MeetingOfNode.size())));
    for (const TStructure& Structure : FModel.Structures.Items(Type))
        for (int Local = 0; Local < Structure.TotalNodeCount(); ++Local)
            if (const int Meeting = Result.Meeting[Structure.FirstForces + Local]; Meeting >= 0)
                Result.SumOfWeights[Meeting] += Result.WeightOf(Structure);
    Result.KeepsTractions.assign(Result.SumOfWeights.size(), 0);
    if (Type == fsEmbeddedPile)
        FindEndsOfElasticSoil(Result);
    return Result;
}

// Elastic soil holds a pile without limit: its tractions mean nothing for the soil beyond.
void TStructureFields::FindEndsOfElasticSoil(TMeetings& Meetings) const
{
    constexpr std::int8_t Unknown = -1;
    std::vector<std::int8_t> IsElastic(Meetings.SumOfWeights.size(), Unknown);
    for (const TStructure& Pile : FModel.Structures.Items(fsEmbeddedPile)) {
        const TSoilElem Soil =
            FModel.Mesh.Element(FModel.Mesh.FindElement(Pile.Get<TPileFacts>().SoilElement));
        // A pile without a soil element counts as not elastic.
        const bool IsInElastic = Soil && MaterialIsElastic(FModel.MaterialOf(Soil));
        for (int Local = 0; Local < Pile.NodeCount; ++Local) {
            const int Meeting = Meetings.Meeting[Pile.FirstForces + Local];
            if (Meeting < 0)
                continue;
            if (IsElastic[Meeting] == Unknown)
                IsElastic[Meeting] = IsInElastic;
            else if (IsElastic[Meeting] != IsInElastic)
                Meetings.KeepsTractions[Meeting] = true;
        }
    }
}

const TStructureFields::TMeetings& TStructureFields::MeetingsOf(TStructureType Type)
{
    return FMeetings[Type].Get([&] { return FindMeetings(Type); });
}

// Works in two passes over the records, since a mean is known only once all its contributions are
// summed. The weights must be the same as those in SumOfWeights, or the result is no mean.
std::vector<double> TStructureFields::Smooth(TStructureType Type, TForceField Field)
{
    const TMeetings& Meetings = MeetingsOf(Type);
    const std::span<const double> Own = FModel.Structures.Kind(Type).Forces.Field(Field);
    const bool IsTraction = Field >= ffTractionN && Field <= ffTractionT;

    std::vector<double> Sums(Meetings.SumOfWeights.size());
    const auto ForEachRecord = [&](auto Visit) {
        for (const TStructure& Structure : FModel.Structures.Items(Type))
            for (int Record = Structure.FirstForces;
                 Record < Structure.FirstForces + Structure.TotalNodeCount(); ++Record)
                if (const int Meeting = Meetings.Meeting[Record]; Meeting >= 0)
                    Visit(Record, Meeting, Meetings.WeightOf(Structure));
    };
    ForEachRecord([&](int Record, int Meeting, double Weight) { Sums[Meeting] += Weight * Own[Record]; });

    const double Negligible = NegligibleOf(Field, FModel);
    // Starting from a copy lets records without a meeting, and tractions that are kept, pass
    // through unchanged, without the cut-off for negligible values.
    std::vector<double> Result(Own.begin(), Own.end());
    ForEachRecord([&](int Record, int Meeting, double) {
        if (IsTraction && Meetings.KeepsTractions[Meeting])
            return;
        const double SumOfWeights = Meetings.SumOfWeights[Meeting];
        const double Mean = SumOfWeights > 0 ? Sums[Meeting] / SumOfWeights : Sums[Meeting];
        Result[Record] = std::abs(Mean) <= Negligible ? 0 : Mean;
    });
    return Result;
}

// The span points either at the model's own forces or at the kept smoothed field. One of the
// latter kind mustn't be used after ForcesChanged.
std::span<const double> TStructureFields::SmoothedForces(TStructureType Type, TForceField Field)
{
    const TStructureForces& Forces = FModel.Structures.Kind(Type).Forces;
    if (!Forces.Has(Field) || !HasSmoothedForces(FModel.GenInfo, {Type}))
        return Forces.Field(Field);
    return FSmoothed[Type][Field].Get([&] { return Smooth(Type, Field); });
}

// The meetings can stay, because they follow from nodes, groups, sizes and materials and not from
// force values.
void TStructureFields::ForcesChanged()
{
    for (auto& Fields : FSmoothed)
        for (auto& Field : Fields)
            Field.Reset();
}

const TConnectivityDisplacements& TStructureFields::ConnectivityDisplacements()
{
    return *FConnectivity.Get([&] { return std::make_unique<const TConnectivityDisplacements>(FModel); });
}

double TStructureFields::MaxLineLength()
{
    return FMaxLineLength.Get([&] {
        double Result = 0;
        for (const TStructureType Type : {fsBeam, fsPlate2D, fsWell, fsDrain, fsEmbeddedPile, fsGeoGrid2D,
                                          fsEmbeddedPileRow, fsInterface})
            if (Type != fsInterface || !FModel.GenInfo.Is3D)
                for (const TStructure& Structure : FModel.Structures.Items(Type))
                    Result = std::max(Result, Structure.AreaLength);
        return Result;
    });
}
