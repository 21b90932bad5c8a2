#pragma once

#include "core/EnumSet.h"
#include "storage/blocks/KernelRecords.h"

class TStructureList;

// The blocks of result files that only projects with heat pipes have.
enum TVarmonBlock : std::uint8_t { vmbHPNODESI, vmbHTTEMPNR, vmbBCENTABR, vmbHEATPIPR };

// Energy that the heat pumps gained: kWh in the step and in the phase so far, and kW in the step.
struct TEnergyGain
{
    double EnergyGainStep = 0;
    double EnergyGainPhase = 0;
    double PowerGainStep = 0;
};

// Heat-pipe data of the result files, other than nodal results. Heat pipe k is structure chain k + 1.
struct TVarmonData
{
    TEnumSet<TVarmonBlock, 4> FoundBlocks;
    TMshHeatpipeNodesArray MshHeatpipes; // 3 node numbers per element
    TMshHeatpipePropArray MshHPProps;

    // --- Of the loaded step
    THeatpipeTempArray HPTemp;
    THeatpipeEnergyArray HPEnergy;
    THeatpipeStepArray HPStepConfiguration;

    double HeatpumpHeatingPower = 0;
    double HeatpumpCoolingPower = 0;
    double StepDuration = 0; // hours
    bool HeatFlowIsSteadyState = false;
    bool HeatFlowReadBCENVERR = false;
    bool HeatFlowReadBCSYREFR = false;
    double HeatFlowTopType = 0;

    // Whether all four blocks were found.
    bool IsVarmon() const { return FoundBlocks.Count() == 4; }
    bool IsHeatpipeDataAvailable(int Heatpipe) const
    {
        return Heatpipe >= 0 && Heatpipe < int(HPTemp.size()) && !HPTemp[Heatpipe].empty();
    }
    void ResetHeatpipeData();

    static bool ActiveHeatpipesExist(const TStructureList& Structures);
    TEnergyGain GetEnergyGainInformation(const TStructureList& Structures) const;
};
