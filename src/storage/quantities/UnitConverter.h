#pragma once

#include "platform/SvkException.h"

#include <QString>

#include <array>
#include <cstdint>

// The physical quantities that a material parameter or a displayed value can have.
enum TUnit : std::uint8_t {
    unDummy,
    unForce,
    unTime,
    unLength,
    unMass,
    unTemperature,
    unPower,
    unEnergy,
    unAngle,
    unLinload,
    unPressure,
    unSpeed,
    unSpeedAlwaysPerSecond,
    unAcceleration,
    unFlowrate,
    unMassDensity,
    unThermalConductivity,
    unSpecificHeat,
    unHeatInteraction,
    unKinematicViscosity,
    unDynamicViscosity,
    unDynamicViscosity_Mass,
    unBendingStiffnessPerLength,
    unBendingMoment,
    unBendingMomentPerLength,
    unVolumetricWeight,
    unPressurePerLength,
    unSurface,
    unArea,
    unVolume,
    unLength4,
    unPerLength,
    unMomentOfForce,
    unLinloadPerLength,
    unGravity,
    unPercentage,
    unLengthPerLength,
    unPercentagePerLength,
    unPerTime,
    unFrequencyHertz,
    unTimeAlwaysSecond,
    unFlowratePerLength,
};
inline constexpr int UnitCount = unFlowratePerLength + 1;

// A quantity as powers of the base quantities: a pressure is {.Force = 1, .Length = -2}.
struct TUnitExponents
{
    std::int8_t Force = 0, Time = 0, Length = 0, Mass = 0, Temperature = 0, Power = 0, Energy = 0, Angle = 0;
};

class EUnitConverter : public ESvkException
{
    using ESvkException::ESvkException;
};

// One system of units, such as the project's or those for display, and its conversions. Each base quantity
// (force, time, length, mass, temperature, power, energy, angle, percentage, frequency) has a chosen unit;
// all other units are derived. Conversions go through the default units (N, s, m, kg, degrees Celsius, W, J,
// degrees, %, Hz).
//
// It has value semantics: copy it to keep a snapshot.
class TUnitConverter
{
public:
    // All base quantities in their default units.
    TUnitConverter();

    // Chooses the unit of a base quantity by its case-insensitive name in the units table:
    // SetProjectUnit(unForce, "kN"). An unknown unit throws EUnitConverter and changes nothing.
    void SetProjectUnit(TUnit BaseQuantity, const QString& Name);
    // Copies all units except percentage and frequency.
    void CopyUnitsFrom(const TUnitConverter& Source);

    // The units table that SetProjectUnit reads: the user's file, unless another was set.
    QString StorageFileName() const;
    // A name without a folder may also lie beside the program. The name of a missing file is ignored.
    void SetStorageFileName(const QString& FileName);

    // A value in the chosen unit <-> the value in the default unit. Temperatures have an offset.
    double ToProject(TUnit Quantity, double DefaultValue) const
    {
        return DefaultValue / Factor(Quantity) - Offset(Quantity);
    }
    double ToDefault(TUnit Quantity, double ProjectValue) const
    {
        return (Offset(Quantity) + ProjectValue) * Factor(Quantity);
    }
    // Converts a value from this converter's unit to Target's.
    double ProjectToTarget(TUnit Quantity, double ProjectValue, const TUnitConverter& Target) const
    {
        return Target.ToProject(Quantity, ToDefault(Quantity, ProjectValue));
    }

    // The size of the chosen unit in default units.
    double Factor(TUnit Quantity) const { return FFactors.at(Quantity); }
    double Factor(const TUnitExponents& Quantity) const;
    // The factor from this converter's unit to Target's, without an offset.
    double FactorTo(const TUnitConverter& Target, const TUnitExponents& Quantity) const
    {
        return Factor(Quantity) / Target.Factor(Quantity);
    }

    // The unit's text: "kN/m²". Symbolic texts use the caption markup: "kN/m^2#".
    QString ProjectUnit(TUnit Quantity) const { return Text(Quantity, false, false); }
    QString TranslatedProjectUnit(TUnit Quantity) const { return Text(Quantity, false, true); }
    QString SymbolicProjectUnit(TUnit Quantity) const { return Text(Quantity, true, false); }
    QString TranslatedSymbolicProjectUnit(TUnit Quantity) const { return Text(Quantity, true, true); }
    static QString DefaultUnit(TUnit Quantity);
    static QString TranslatedDefaultUnit(TUnit Quantity);

    // Returns 0 for a pressure below 1 N/m², in any unit. Other quantities are returned unchanged.
    double Round_InvariantUnit(TUnit Quantity, double Value) const;

private:
    static constexpr int BaseUnitCount = 10;
    struct TBaseUnit
    {
        QString Name;
        double Factor = 1;
        double Offset = 0;
    };

    double Offset(TUnit Quantity) const
    {
        return Quantity == unTemperature ? FBaseUnits[unTemperature - unForce].Offset : 0;
    }
    QString Text(TUnit Quantity, bool Symbolic, bool Translated) const;
    void Refresh();

    std::array<TBaseUnit, BaseUnitCount> FBaseUnits; // force first, in the order of TUnit
    std::array<double, UnitCount> FFactors;
    QString FStorageFileName;
};
