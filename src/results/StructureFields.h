#pragma once

#include "core/tasks/Lazy.h"
#include "model/DataModel.h"
#include "results/ConnectivityDisplacements.h"

#include <memory>

// What follows from the forces and places of all structures in a step, made when first asked for.
class TStructureFields
{
public:
    explicit TStructureFields(const TDataModel& Model) : FModel(Model) {}

    // One value per record of the kind's forces. Where elements of a small group meet, their mean, in which
    // small elements count more; it never reaches across a kink or another material. 2D models, kinds that
    // aren't smoothed, and elements that don't exist in the step, keep their own values.
    std::span<const double> SmoothedForces(TStructureType Type, TForceField Field);
    const TConnectivityDisplacements& ConnectivityDisplacements();
    // The largest length of a line element, the measure of their quality.
    double MaxLineLength();

private:
    // Which records share a value.
    struct TMeetings
    {
        std::vector<int> Meeting; // per record, -1: keeps its own value
        std::vector<double> SumOfWeights;
        std::vector<std::uint8_t> KeepsTractions; // piles, where elastic soil ends
    };
    const TMeetings& MeetingsOf(TStructureType Type);
    TMeetings FindMeetings(TStructureType Type) const;
    void FindEndsOfElasticSoil(TMeetings& Meetings) const;
    std::vector<double> Smooth(TStructureType Type, TForceField Field);

    const TDataModel& FModel;
    std::array<TLazy<TMeetings>, StructureTypeCount> FMeetings;
    std::array<std::array<TLazy<std::vector<double>>, ForceFieldCount>, StructureTypeCount> FSmoothed;
    TLazy<std::unique_ptr<const TConnectivityDisplacements>> FConnectivity;
    TLazy<double> FMaxLineLength;
};
