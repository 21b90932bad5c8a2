#pragma once

// Absolute tolerances, named by meaning so that one can change without the others.

// Coordinates that differ by less are equal; a shorter vector has no direction.
inline constexpr double PointTolerance = 1e-10;

// A smaller divisor (length, determinant, sum of weights, stress) counts as zero.
inline constexpr double MinDivisor = 1e-10;

// A computed value below this is the round-off error of a zero.
inline constexpr double RoundOff = 1e-10;
