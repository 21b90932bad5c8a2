#pragma once

#include "model/phases/PhaseData.h"

// The settings of a groundwater-flow calculation.
struct TGWFParams
{
    double TimeInterval = 0;
    double InitStepSize = 0;
    double MinStepSize = 0;
    double MaxStepSize = 0;
    int MaxIter = 0;
    double TolError = 0;
    bool SteadyStateCalc = false;
};

// A phase of a groundwater-flow project (ptSorvik2DFlow).
class TPhaseDataSorvFlow : public TPhaseData
{
public:
    TGWFParams GWFParameters;
};
