/*
 * Maps each kind of x-y list to its two column headers and puts the project's unit symbols in
 * brackets. The table is also the test of whether a property is an x-y list at all.
 */
#include "matviews/xylist/XYListFactory.h"

#include <algorithm>

namespace {
// clang-format off
constexpr TMPXYListFactory Factories[] = {
    {ppXYListNu,           "u",       "F"},
    {ppXYListNEpsilon,     "@e#",     "N"},
    {ppXYListMYYKappa,     "@k#_2#",  "M_2#"},
    {ppXYListMZZKappa,     "@k#_3#",  "M_3#"},
    {ppXYListNXXEpsilonXX, "@e#_1#",  "N_1#"},
    {ppXYListNYYEpsilonYY, "@e#_2#",  "N_2#"},
    {ppXYListQXYGammaXX,   "@g#_12#", "Q_12#"},
    {ppXYListQXZPsiXX,     "@g#_13#", "Q_13#"},
    {ppXYListQYZPsiYX,     "@g#_23#", "Q_23#"},
    {ppXYListMXXKappaXX,   "@k#_11#", "M_11#"},
    {ppXYListMYYKappaYY,   "@k#_22#", "M_22#"},
    {ppXYListMXYKappaXY,   "@k#_12#", "M_12#"},
    {ppXYListMultiLinear,  "L",       "T"},
};
// clang-format on
} // namespace

QString TMPXYListFactory::UnitText(int Column, const TUnitConverter& Units) const
{
    // A quantity without a unit symbol gives "[-]", one in metres "[m]".
    const QString Symbol = Units.SymbolicProjectUnit(Column == 0 ? XUnitType() : YUnitType());
    return u'[' + (Symbol.isEmpty() ? "-" : Symbol) + u']';
}

const TMPXYListFactory* GetFactoryFor(const TMatProperty& Property)
{
    const auto* Found = std::ranges::find(Factories, Property.ParameterType(), &TMPXYListFactory::Kind);
    // The result points into the constant table, so callers may keep it and must not delete it.
    return Found == std::end(Factories) ? nullptr : Found;
}
