#pragma once

#include "model/phases/PhaseData.h"

// The thermal boundary conditions of a phase. Values are in the project's units, times in DurationUnit.

struct TDataRow
{
    double Col1 = 0; // time or vertical coordinate
    double Col2 = 0; // the value there
    bool operator==(const TDataRow&) const = default;
};
using TDataTable = std::vector<TDataRow>;

enum TEnvBCType : std::uint8_t { ebVerticalProfile, ebTopAndBottom };
enum TTopType : std::uint8_t { ttAir, ttSoilSurface };
enum TSysBCType : std::uint8_t { sbRefTin, sbEnergy };

struct TEnvPhaseBCTopAndBottom
{
    TTopType TopType = ttAir;
    bool Constant = false; // TempTop applies, not the profile
    double TempTop = 0, TempBottom = 0;
    TDataTable TimeProfile;
    bool operator==(const TEnvPhaseBCTopAndBottom&) const = default;
};

// The temperatures around the model.
struct TEnvPhaseBC
{
    TEnvBCType BCType = ebVerticalProfile;
    TDataTable VerticalProfile;
    TEnvPhaseBCTopAndBottom TopAndBottom;
    bool operator==(const TEnvPhaseBC&) const = default;
};

struct TSysPhaseBCRefTin
{
    bool Constant = false; // TIn applies, not the profile
    double TIn = 0;
    TDataTable TimeProfile;
    bool operator==(const TSysPhaseBCRefTin&) const = default;
};

struct TSysPhaseBCEnergy
{
    double InitialTin = 0, TMin = 0, TMax = 0; // inlet temperatures
    double TimeStep = 0;                       // between updates of the inlet temperature
    TDataTable TimeProfile;
    bool operator==(const TSysPhaseBCEnergy&) const = default;
};

// What drives the heat exchanger: its inlet temperature, or the energy that is demanded of it.
struct TSysPhaseBC
{
    TSysBCType BCType = sbRefTin;
    TSysPhaseBCRefTin RefTin;
    TSysPhaseBCEnergy Energy;
    bool operator==(const TSysPhaseBC&) const = default;
};

struct TPhaseBC
{
    double Duration = 0;
    QString DurationUnit;
    bool FlowActive = false; // groundwater flow takes part
    TEnvPhaseBC Env;
    TSysPhaseBC Sys;
    bool operator==(const TPhaseBC&) const = default;
};

// An interval in which every condition has one value; 0 for those that don't apply.
struct TPhaseTimeData
{
    double Start = 0, Duration = 0;
    double TempTop = 0, TempRef = 0, Energy = 0;
    bool UpdateTIn = false; // the inlet temperature is updated at its start
};
using TPhaseTimeDataArray = std::vector<TPhaseTimeData>;

// A phase of a heat-flow project.
class TPhaseData3DVarmon : public TPhaseData
{
public:
    TPhaseBC TempBC;

    // Cuts the phase where a condition changes. An interval shorter than GetMinTimeStep is merged into its
    // shorter neighbour. Empty if the duration is negative or not finite.
    TPhaseTimeDataArray GetTimeSteps() const;
    double GetMinTimeStep() const { return TempBC.Duration / 250; }
    // Replaces a vertical profile that doesn't run between these levels by one of zeros that does.
    void ResetConditions(double SpecifiedZMax, double SpecifiedZMin);

    bool IsIdenticalTo(const TPhaseData& Other) const override;
};
