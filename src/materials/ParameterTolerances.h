#pragma once

// A parameter that must be positive (a stiffness, a weight, a spacing) counts as zero below this.
inline constexpr double MinPositiveParameter = 1e-10;

// Allowance for round-off when a parameter is compared with another one or with a bound.
inline constexpr double ParameterTolerance = 1e-10;
