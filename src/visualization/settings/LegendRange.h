#pragma once

#include <optional>

// A range of values cut into Count intervals of equal Width.
struct TLegendRange
{
    double Min = 0;
    double Max = 0;
    double Width = 0;
    int Count = 0;
};

// Rounds the width up to 1, 2, 2.5, 4, 5 or 10 times a power of ten and moves the ends to multiples of it, so
// that the result covers Min .. Max with about Count intervals. A fixed end stays where it is. Requires a
// finite Min < Max.
TLegendRange RoundRange(double Min, double Max, int Count, std::optional<double> FixedMin = {},
                        std::optional<double> FixedMax = {});

// The exponent of the power of ten that RoundRange multiplies its steps by, for a Width > 0.
int DecimalExponent(double Width);
