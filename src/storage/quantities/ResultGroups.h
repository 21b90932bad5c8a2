#pragma once

#include "core/EnumSet.h"

#include <cstdint>

// Results are loaded and freed in groups. The numbers are those of the loaders' tables.
enum TResultGroup : std::uint8_t {
    rgTotalDisplacements = 1,
    rgVelocities = 2,
    // Strains are never read: they follow from displacements, whose group must be loaded, too.
    rgTotalStrains = 3,
    rgPhaseStrains = 4,
    rgIncrementalStrains = 5,
    rgStresses = 6,
    rgStateParameters = 8,
    rgPhaseDisplacements = 10,
    rgIncrementalDisplacements = 11,
    rgAccelerations = 12,
    rgHeatFlow = 13,
    rgGroundwaterFlow = 14,
    rgSaturation = 15,
    rgTemperature = 16,
    rgEffectiveSaturation = 17,
    rgRelativePermeability = 18,
    rgPreconsolidationStress = 20,
    rgStateC = 21,
    rgStateE = 22,
    rgHardeningParameter = 23,
    rgGammaP = 24,
    rgRKappa = 25,
    rgActivePorePressure = 26,
    rgSteadyPorePressure = 27,
    rgExcessPorePressure = 28,
    rgExcessPorePressureFlow = 29,
    rgActualPermeability = 30,
    rgVapourFlux = 31,
    rgSumPhaseDisplacements = 32
};
using TResultGroupSet = TEnumSet<TResultGroup, 33>;
