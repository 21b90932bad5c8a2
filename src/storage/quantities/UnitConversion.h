#pragma once

// From one unit to another: Factor * Value + Offset. Only temperatures have an offset.
struct TUnitConversion
{
    double Factor = 1;
    double Offset = 0;

    double operator()(double Value) const { return Factor * Value + Offset; }
    double Inverse(double Value) const { return (Value - Offset) / Factor; }
    bool operator==(const TUnitConversion&) const = default;
};
