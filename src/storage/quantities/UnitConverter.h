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

// One choice of units, such as the project's or those picked for display, and what it makes of a value. The
// base quantities (force, time, length, mass, temperature, power, energy, angle, percentage, frequency) each
// have a chosen unit; everything else follows from them. Values go from one choice to another through the
// default units (N, s, m, kg, degrees Celsius, W, J, degrees, %, Hz).
//
// A value like any other: copy it to keep the units of a moment.
class TUnitConverter
{
public:
    // All base quantities in their default units.
    TUnitConverter();

    // Chooses the unit of a base quantity by its name in the units table, in any case:
    // SetProjectUnit(unForce, "kN"). An unknown unit raises EUnitConverter and changes nothing.
    void SetProjectUnit(TUnit BaseQuantity, const QString& Name);
    // Takes over all choices but those of percentage and frequency.
    void CopyUnitsFrom(const TUnitConverter& Source);

    // A value in the chosen unit <-> the value in the default unit. Temperatures have an offset.
    double ToProject(TUnit Quantity, double DefaultValue) const
    {
        return DefaultValue / Factor(Quantity) - Offset(Quantity);
    }
    double ToDefault(TUnit Quantity, double ProjectValue) const
    {
        return (Offset(Quantity) + ProjectValue) * Factor(Quantity);
    }
    // A value in the unit chosen here as a value in the unit chosen there.
    double ProjectToTarget(TUnit Quantity, double ProjectValue, const TUnitConverter& Target) const
    {
        return Target.ToProject(Quantity, ToDefault(Quantity, ProjectValue));
    }

    // What one chosen unit is in default units.
    double Factor(TUnit Quantity) const { return FFactors.at(Quantity); }
    double Factor(const TUnitExponents& Quantity) const;
    // What a whole field is multiplied by to go from the units chosen here to those chosen there; no offset.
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

    // Pressures below 1 N/m² count as none, whatever the unit; other quantities are answered as they are.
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
};
