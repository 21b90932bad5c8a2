/*
 * Clears the heat-pipe data of a step and sums up the energy gained by the heat pipes that are
 * enabled.
 */
#include "model/structures/HeatpipeData.h"

#include "core/math/Tolerances.h"
#include "model/structures/StructureList.h"

void TVarmonData::ResetHeatpipeData()
{
    HPTemp.clear();
    HPEnergy.clear();
    HPStepConfiguration.clear();
    StepDuration = HeatFlowTopType = 0;
    HeatFlowIsSteadyState = HeatFlowReadBCENVERR = HeatFlowReadBCSYREFR = false;
    // Without these two marks IsVarmon is false until both blocks are found again. The marks of
    // the other two blocks stay.
    FoundBlocks.Exclude(vmbHTTEMPNR).Exclude(vmbBCENTABR);
}

bool TVarmonData::ActiveHeatpipesExist(const TStructureList& Structures)
{
    return std::ranges::any_of(Structures.Items(fsHeatpipe), &TStructure::Enabled);
}

TEnergyGain TVarmonData::GetEnergyGainInformation(const TStructureList& Structures) const
{
    const auto WithoutRoundOff = [](double Value) { return std::abs(Value) < RoundOff ? 0 : Value; };
    constexpr double JoulePerKWh = 3.6e6;

    THeatpipeEnergy Sum;
    for (const TStructure& Element : Structures.Items(fsHeatpipe)) {
        // The element that a heat pipe starts with stands for all of it.
        const int Heatpipe = Element.ChainNo - 1;
        // Chain 3 has its energy at index 2. Chain number 0 would give -1, and the array may be
        // shorter than the list of chains, so both ends are checked.
        if (!Element.Enabled || Element.FirstNode() != Element.FirstChainNode || Heatpipe < 0 ||
            Heatpipe >= std::ssize(HPEnergy))
            continue;
        Sum.Step += HPEnergy[Heatpipe].Step;
        Sum.Phase += HPEnergy[Heatpipe].Phase;
    }
    TEnergyGain Result;
    Result.EnergyGainStep = WithoutRoundOff(Sum.Step) / JoulePerKWh;
    Result.EnergyGainPhase = WithoutRoundOff(Sum.Phase) / JoulePerKWh;
    // 7.2e6 J are 2 kWh, which over half an hour make 4 kW. With a duration of 0 the energy is
    // passed on undivided.
    Result.PowerGainStep =
        WithoutRoundOff(StepDuration != 0 ? Result.EnergyGainStep / StepDuration : Result.EnergyGainStep);
    return Result;
}
