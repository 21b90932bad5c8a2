#pragma once

#include "storage/blocks/KernelRecords.h"
#include "storage/quantities/SharedEnums.h"

#include <QString>

#include <vector>

enum TSolverType : std::uint8_t { stClassic, stPardiso, stIterative };

// What the kernel recorded about one calculation step. The defaults apply until a step is read.
struct TCalcInfo
{
    // --- Multipliers of the step, and their sums up to it (SM...)
    double MDisplX = 0;
    double MDisplY = 0;
    double MLoadA = 0;
    double MLoadB = 0;
    double MTime = 0;
    double MDynTime = 0;
    double MWeight = 0;
    double MAccel = 0;
    double MSf = 0;
    double MStage = 0;
    double MArea = 0;
    double SMDisplX = 0;
    double SMDisplY = 0;
    double SMLoadA = 0;
    double SMLoadB = 0;
    double SMTime = 0;
    double SMDynTime = 0;
    double SMWeight = 1;
    double SMAccel = 0;
    double SMArea = 0;
    double SMSf = 0; // strength reduction
    double SMStage = 0;

    // --- Reached values
    double PPMax = 0;
    double ForceX = 0;
    double ForceY = 0;
    double ForceZ = 0;
    double RelStiff = 0;
    double GlobalError = 0;
    double ReachedAcc = 0;
    double BeginTime = 0;
    double EndTime = 0;
    double TotalWaterTime = 0;

    // --- Iterations
    std::vector<TIterInfo> IterInfo;
    int NrIterations = 0;
    int MaxNIter = -1;
    int ArcLengthControl = -1;
    int MinIter = -1;
    int MaxIter = -1;
    double TolError = -1;
    double RelaxationFactor = -1;
    double FacPre = 0;
    double ExtraPol = 0;

    // --- Kernel
    QString KernelVersion = "Unknown";
    bool Is64Bits = false;
    TSolverType SolverType = stClassic;
    int MaximumCPUs = 0;

    // --- Kind of calculation
    TCalculationType CalculationType = calUndefined;
    int CalculationTypeFromPhase = 0; // CalcType of the step's phase
    bool UpdatedMesh = false;         // results belong to the deformed mesh
    // cmClassic enables both cut-offs, with the value 0 for one that was off.
    void SetCalcMode2D(TCalculationMode Value);
    TCalculationMode CalcMode2D() const { return FCalcMode2D; }
    TTestableCalculationType TestableCalculationType(bool Is3D) const;

    bool HasDesignApproachInfo = false;
    int DesignApproachIndex = 0;
    QString DesignApproachName;

    // --- Bounds that the kernel put on pore pressures
    bool UseTensionCutoff = false;
    double TensionCutoffValue = 0;
    bool UseCavitationCutoff = false;
    double CavitationCutoffValue = 0;

private:
    TCalculationMode FCalcMode2D = cmClassic;
};
