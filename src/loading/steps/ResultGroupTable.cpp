/*
 * Turns a list of quantity numbers into one set of the result groups they need. A constant table,
 * sorted by first number, is searched for each quantity, and the groups of the row found are added
 * to the set. A row without groups is valid and adds nothing, whereas a number outside the rows
 * ends the call with an exception.
 */
#include "loading/projects/ProjectManager.h"

#include <algorithm>
#include <iterator>

// Which result groups a quantity is made of, by its number.

namespace {

// Covers the numbers First to Last, both included. Rows must not overlap, since the search looks
// at a single row, the one with the greatest First not above the number. Numbers between two rows,
// such as 174 to 177, are unsupported.
struct TQuantityRange
{
    std::uint16_t First;
    std::uint16_t Last;
    // Unused places hold the zero value: {67, 69, {rgStresses}} has one group and three fillers. A
    // group whose own value is 0 could not be listed, because it would be skipped as a filler.
    std::array<TResultGroup, 4> Groups{}; // those that aren't 0
};

// clang-format off
constexpr TQuantityRange QuantityRanges[] = {
    {0, 3}, {4, 7, {rgTotalDisplacements}}, {8, 11, {rgIncrementalDisplacements}}, {12, 15, {rgPhaseDisplacements}},
    {16, 19, {rgVelocities}}, {20, 23, {rgAccelerations}}, {24, 29, {rgTotalDisplacements, rgTotalStrains}},
    {30, 35, {rgIncrementalDisplacements, rgIncrementalStrains}}, {36, 41, {rgPhaseDisplacements, rgPhaseStrains}},
    {42, 44, {rgTotalDisplacements, rgTotalStrains}}, {45, 47, {rgIncrementalDisplacements, rgIncrementalStrains}},
    {48, 56, {rgPhaseDisplacements, rgPhaseStrains}}, {57, 61, {rgIncrementalDisplacements, rgIncrementalStrains}},
    {62, 66, {rgTotalDisplacements, rgTotalStrains}}, {67, 69, {rgStresses}},
    {70, 72, {rgStresses, rgEffectiveSaturation, rgSteadyPorePressure, rgExcessPorePressure}}, {73, 76, {rgStresses}},
    {77, 77, {rgStresses, rgEffectiveSaturation, rgSteadyPorePressure, rgExcessPorePressure}}, {78, 82, {rgStresses}},
    {83, 84, {rgStresses, rgEffectiveSaturation, rgSteadyPorePressure, rgExcessPorePressure}},
    {85, 85, {rgTotalDisplacements, rgTotalStrains}}, {86, 86, {rgPhaseDisplacements, rgPhaseStrains}},
    {87, 87, {rgIncrementalDisplacements, rgIncrementalStrains}}, {88, 90}, {91, 94, {rgTotalDisplacements}},
    {95, 98, {rgIncrementalDisplacements}}, {99, 102, {rgPhaseDisplacements}}, {103, 173}, {178, 179},
    {180, 180, {rgExcessPorePressure}}, {181, 182, {rgEffectiveSaturation, rgSteadyPorePressure, rgExcessPorePressure}},
    {183, 183, {rgSteadyPorePressure}}, {184, 184, {rgTemperature}}, {185, 188, {rgGroundwaterFlow}},
    {189, 189, {rgSaturation}}, {190, 190, {rgStresses, rgPreconsolidationStress, rgStateC}}, {191, 195},
    {196, 199, {rgStresses, rgEffectiveSaturation, rgSteadyPorePressure, rgExcessPorePressure}}, {200, 200},
    {201, 201, {rgStresses}}, {202, 202, {rgTotalDisplacements, rgTotalStrains}},
    {203, 203, {rgIncrementalDisplacements, rgIncrementalStrains}}, {204, 207, {rgStresses}},
    {208, 208, {rgStresses, rgStateC}}, {209, 209, {rgPreconsolidationStress}}, {210, 210, {rgStateParameters}},
    {211, 211, {rgTotalDisplacements, rgTotalStrains}}, {212, 212, {rgStateE}}, {213, 213, {rgStateC}},
    {214, 214, {rgStresses}}, {215, 219},
    {220, 220, {rgStresses, rgEffectiveSaturation, rgSteadyPorePressure, rgExcessPorePressure}}, {221, 224, {rgStresses}},
    {225, 226}, {227, 230, {rgTotalDisplacements, rgTotalStrains}}, {231, 234, {rgIncrementalDisplacements, rgIncrementalStrains}},
    {235, 238, {rgPhaseDisplacements, rgPhaseStrains}}, {239, 239, {rgHardeningParameter}}, {240, 247, {rgStateParameters}},
    {248, 251, {rgAccelerations}}, {252, 252, {rgRelativePermeability}}, {262, 262, {rgSteadyPorePressure, rgExcessPorePressure}},
    {263, 263, {rgEffectiveSaturation}}, {264, 286}, {287, 289, {rgTotalDisplacements}}, {290, 292, {rgIncrementalDisplacements}},
    {293, 295, {rgPhaseDisplacements}}, {297, 297}, {299, 299, {rgSteadyPorePressure}}, {300, 301}, {302, 302, {rgStateE}},
    {303, 303, {rgStresses}}, {304, 307}, {308, 308, {rgGammaP}}, {309, 309, {rgRKappa}}, {311, 315}, {316, 319, {rgHeatFlow}},
    {323, 326, {rgExcessPorePressureFlow}}, {327, 329, {rgActualPermeability}}, {330, 333, {rgVapourFlux}}, {334, 358},
    {359, 365, {rgTotalDisplacements}}, {366, 372, {rgVelocities}}, {373, 386, {rgAccelerations}},
    {387, 388, {rgExcessPorePressure}}, {389, 397}, {398, 399, {rgExcessPorePressure}}, {400, 406, {rgPhaseDisplacements}},
    {407, 413, {rgVelocities}}, {414, 427, {rgAccelerations}}, {428, 431}, {432, 435, {rgSumPhaseDisplacements}},
    {436, 436, {rgActivePorePressure}}, {437, 438}, {439, 439, {rgEffectiveSaturation, rgSteadyPorePressure, rgExcessPorePressure}},
    {446, 446, {rgEffectiveSaturation, rgSteadyPorePressure, rgExcessPorePressure}},
};
// clang-format on
static_assert(std::ranges::is_sorted(QuantityRanges, {}, &TQuantityRange::First));

} // namespace

// Quantities may share groups: 4 and 24 together give rgTotalDisplacements and rgTotalStrains.
TResultGroupSet ResultGroupsOfContourTypes(std::span<const TContourType> Quantities)
{
    TResultGroupSet Result;
    for (const TContourType Quantity : Quantities) {
        // Finds the first row that starts after the number, so the row before it is the candidate.
        // For 71 this is {73, 76}, and the candidate is {70, 72}; for 446 it is the end of the
        // table, and the candidate is the last row.
        const auto Next = std::ranges::upper_bound(QuantityRanges, Quantity, {}, &TQuantityRange::First);
        const auto Range = std::prev(Next); // the first one starts at 0
        // The search compares starts only, so the end is checked here: 175 lands on {103, 173} and
        // is refused. One such number gives up the whole list, including the groups already
        // gathered.
        if (Quantity > Range->Last)
            throw EDataLoader("CreateContourList: Unsupported Type: " + QString::number(Quantity));
        for (const TResultGroup Group : Range->Groups)
            if (Group != TResultGroup())
                Result.Include(Group);
    }
    return Result;
}
