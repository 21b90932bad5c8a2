#pragma once

#include "model/phases/PhaseData.h"

// How the groundwater flow of a phase was calculated.
struct TGWFParams
{
    double TimeInterval = 0;
    double InitStepSize = 0, MinStepSize = 0, MaxStepSize = 0;
    bool DefaultTimeStep = false;
    std::int32_t MaxIter = 0;
    double TolError = 0;
    double OverRel = 0;
    bool DefaultIterNumber = false;
    double Precipitation = 0;
    double MaxPressureHead = 0;
    bool SteadyStateCalc = false;
    std::int32_t CalcStatus = 0; // 2: calculated, 3: failed
};

// A phase of a project of the groundwater-flow program.
class TPhaseDataSorvFlow : public TPhaseData
{
public:
    TGWFParams GWFParameters;

    int CalcStatus() const override
    {
        const int Status = GWFParameters.CalcStatus;
        return Status == 2 ? 3 : Status == 3 ? 2 : Status;
    }
};
