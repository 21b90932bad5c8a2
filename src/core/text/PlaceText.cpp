/*
 * Chooses digits by comparing a coordinate's magnitude with the model's, so that places far from
 * the origin remain distinct.
 */
#include "core/text/PlaceText.h"

#include "core/text/MarkupText.h"

#include <algorithm>
#include <cmath>

namespace {
int DigitsBeforePoint(double Size)
{
    return int(std::floor(std::log10(Size))) + 1;
}
} // namespace

int PlaceDigits(double Value, double ModelSize, int Usual)
{
    constexpr int ForModel = 4; // these tell places apart in a model at the origin
    // Zero, infinity and NaN have no usable logarithm.
    if (!std::isnormal(Value) || !std::isnormal(ModelSize))
        return Usual;
    // 155021.3 in a model of 50 needs 6 - 2 + 4 = 8 digits: "155021.30".
    const int Whole = DigitsBeforePoint(std::abs(Value)),
              Needed = Whole - DigitsBeforePoint(std::abs(ModelSize)) + ForModel;
    return Needed > Usual ? std::max(Needed, Whole) : Usual;
}

QString PlaceToMarkupText(double Value, double ModelSize)
{
    return FloatToMarkupText(PlaceDigits(Value, ModelSize), Value);
}

int PlaceDecimals(double ModelSize)
{
    constexpr int Usual = 3;
    // A size of 0.05 counts as -1 digits, which adds two decimals.
    return std::isnormal(ModelSize) ? Usual + std::max(0, 1 - DigitsBeforePoint(ModelSize)) : Usual;
}
