#pragma once

#include "core/text/MarkupText.h"
#include "core/text/SignificantDigits.h"
#include "model/phases/GenInfo.h"

// How the information trees write numbers.

inline constexpr int InfoDigits = 4;

// "25.00E3"
inline QString PlainNumber(double Value)
{
    return FormatSignificant(InfoDigits, Value);
}

// "25.00*10^3#"
inline QString MarkupNumber(double Value)
{
    return FloatToMarkupText(InfoDigits, Value);
}

// A stored value in display units, with its unit: "9.800 m/s^2#".
inline QString MarkupQuantity(const TGenInfo& Info, double Value, TUnitType Unit)
{
    return MarkupNumber(Value * Info.GetConversionFactor(Unit)) + ' ' + Info.UnitTypeToString(Unit);
}
