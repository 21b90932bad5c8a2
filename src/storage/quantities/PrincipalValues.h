#pragma once

#include "storage/quantities/ContourTypes.h"

#include <array>
#include <span>

// The quantities that show a whole tensor. They have three values at a point; the scalar of such a quantity
// is its length, which is good for scales and nothing to show.
struct TPrincipalValues
{
    TContourType All;
    std::array<TContourType, 3> Single;
};
inline constexpr TPrincipalValues PrincipalValues[] = {
    {ctTotPrincipalStrain, {ctEps1, ctEps2, ctEps3}},
    {ctIncPrincipalStrain, {ctdEps1, ctdEps2, ctdEps3}},
    {ctPhasePrincipalStrain, {ctPEps1, ctPEps2, ctPEps3}},
    {ctPrincipalTotalStress, {ctSigmaTotal1, ctSigmaTotal2, ctSigmaTotal3}},
    {ctPrincipalEffectiveStress, {ctSigmaEffective1, ctSigmaEffective2, ctSigmaEffective3}},
};
// Empty for a quantity that is a single number.
constexpr std::span<const TContourType> PrincipalValuesOf(TContourType Quantity)
{
    for (const TPrincipalValues& Values : PrincipalValues)
        if (Values.All == Quantity)
            return Values.Single;
    return {};
}
// What to show as numbers: the principal values of a tensor, else the quantity itself.
inline TContourTypeArray NumbersOf(TContourType Quantity)
{
    const std::span Single = PrincipalValuesOf(Quantity);
    return Single.empty() ? TContourTypeArray{Quantity} : TContourTypeArray(Single.begin(), Single.end());
}
