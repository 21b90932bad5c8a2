#pragma once

#include "core/tasks/Lazy.h"
#include "model/DataModel.h"
#include "results/ConnectivityDisplacements.h"

#include <memory>

// Whether elements of any of these kinds share the forces of their common nodes where results are smoothed.
// 2D models never do.
bool HasSmoothedForces(const TGenInfo& Info, const TStructureTypeSet& Types);

// Fields derived from the forces and positions of a step's structures, computed on first use and cached.
class TStructureFields
{
public:
    explicit TStructureFields(const TDataModel& Model) : FModel(Model) {}

    // One value per force record of the kind. Where elements of a small group meet, it is their mean,
    // weighted by inverse size, so never across a kink or another material. 2D models, kinds without
    // smoothing and inactive elements keep their own values.
    std::span<const double> SmoothedForces(TStructureType Type, TForceField Field);
    // The structures have got the forces of another step.
    void ForcesChanged();
    const TConnectivityDisplacements& ConnectivityDisplacements();
    // The length of the longest line element, the reference for their quality.
    double MaxLineLength();

private:
    // Which records share a value.
    struct TMeetings
    {
        std::vector<int> Meeting; // per record, -1: keeps its own value
        std::vector<double> SumOfWeights;
        std::vector<std::uint8_t> KeepsTractions; // piles, where elastic soil ends
        double LargestSize = 0;                   // of an element

        double WeightOf(const TStructure& Structure) const;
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
