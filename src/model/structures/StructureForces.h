#pragma once

#include "core/ValidIndex.h"
#include "core/math/SvkPoint.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

// The values that a structure has at a node or stress point. A vector is three consecutive fields, named
// after its X field.
enum TForceField : std::uint8_t {
    ffN,
    ffQy,
    ffQz,
    ffN11,
    ffN22,
    ffQ12,
    ffQ13,
    ffQ23,
    ffM11,
    ffM22,
    ffM33,
    ffM12,
    ffTrn,
    ffTrs,
    ffTrsz,
    ffPExcess,
    ffPSteadyWithSuction,
    ffEffSat,
    ffTractionN,
    ffTractionS,
    ffTractionT,
    ffTMax,
    ffRelDeformationN,
    ffRelDeformationS,
    ffRelDeformationT,
    ffN11_EMin, // smallest and largest value of the phases up to the step
    ffN11_EMax,
    ffN22_EMin,
    ffN22_EMax,
    ffQ12_EMin,
    ffQ12_EMax,
    ffQ13_EMin,
    ffQ13_EMax,
    ffQ23_EMin,
    ffQ23_EMax,
    ffM11_EMin,
    ffM11_EMax,
    ffM22_EMin,
    ffM22_EMax,
    ffM33_EMin,
    ffM33_EMax,
    ffN_EMin,
    ffN_EMax,
    ffRotX,
    ffRotY,
    ffRotZ,
    ffdRotX,
    ffdRotY,
    ffdRotZ,
    ffTunnelRadius,
    ffTunnelContraction,
    ffExternalForce, // load, water load, prescribed displacement or spring force, by the kind of structure
    ffExternalForceY,
    ffExternalForceZ,
    ffAppliedLoad,
    ffAppliedLoadY,
    ffAppliedLoadZ,
    ffDynamicLoad,
    ffDynamicLoadY,
    ffDynamicLoadZ,
    ffTemperature,
    ffTemperatureFlow,
    ffWaterPressure // of a water load, as it was loaded; pressure is negative
};
constexpr int ForceFieldCount = ffWaterPressure + 1;

// The forces of all structures of one kind in the current step, one record per element node (or stress
// point). Only fields that a loader has written take memory; the others read as 0.
class TStructureForces
{
public:
    // Clears all values and sets the number of records.
    void Reset(int RecordCount);
    int RecordCount() const { return FRecordCount; }
    // Keeps the values; new records are 0.
    void Resize(int RecordCount);
    // Keeps only these records, in this order.
    void Keep(std::span<const int> Records);

    bool Has(TForceField Field) const { return !FFields[Field].empty(); }
    double Get(int Record, TForceField Field) const
    {
        Q_ASSERT(IsValidIndex(Record, FRecordCount));
        return Has(Field) ? FFields[Field][Record] : 0;
    }
    TSvkPoint GetVector(int Record, TForceField X) const;
    void Set(int Record, TForceField Field, double Value)
    {
        Q_ASSERT(IsValidIndex(Record, FRecordCount));
        Edit(Field)[Record] = Value;
    }
    void SetVector(int Record, TForceField X, const TSvkPoint& Value);

    // A whole field, one value per record: empty when nothing was written.
    std::span<const double> Field(TForceField Field) const { return FFields[Field]; }
    // The same for writing; zeros where nothing was written yet.
    std::span<double> Edit(TForceField Field);

private:
    int FRecordCount = 0;
    std::array<std::vector<double>, ForceFieldCount> FFields;
};
