#pragma once

#include <cmath>
#include <span>

// Whether a result is nothing depends on the other results of its field, never on a number of project units:
// 1e-10 is a rounding error in kN/m2, and a load in MN/mm2.

// The size of a field: its largest finite value, without its sign.
double FieldSize(std::span<const double> Field);

// A smaller part of the field is the rounding error of a zero.
inline constexpr double RelativeFieldRoundOff = 1e-12;

// NaN is not nothing, and beside an infinite value all others are what they are.
inline bool IsNothingBeside(double FieldSize, double Value)
{
    return std::abs(Value) <= RelativeFieldRoundOff * FieldSize && FieldSize < HUGE_VAL;
}

// Makes zeros of what is nothing beside the field.
void RemoveRoundOff(std::span<double> Field);
