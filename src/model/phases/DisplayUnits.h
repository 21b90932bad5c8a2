#pragma once

#include "model/phases/GenInfo.h"
#include "storage/quantities/UnitConversion.h"

// Of water, in kelvin. The kernel writes all temperatures in kelvin, whatever the project's unit is.
inline constexpr double FreezingPoint = 273.15;

// From a stored value to the unit that UnitTypeToString names. For all but temperatures it is
// GetConversionFactor. A temperature unit that the units table does not have is taken for kelvin.
TUnitConversion ConversionOf(const TGenInfo& Info, TUnitType UnitType);
// From the default unit (N, m, s, kg, degrees Celsius) to that unit. It identifies the unit on display in any
// project.
TUnitConversion DisplayUnitOf(const TGenInfo& Info, TUnitType UnitType);
// The same for the project's own unit.
TUnitConversion ProjectUnitOf(const TGenInfo& Info, TUnitType UnitType);
// DisplayUnitOf for the text that UnitTypeToString gives for some type of unit.
TUnitConversion DisplayUnitNamed(const TGenInfo& Info, const QString& Unit);
