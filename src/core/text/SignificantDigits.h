#pragma once

#include <QString>

// Formats a number with Precision significant digits in engineering notation and the user's decimal
// separator: 123.5, 12.35E3, 5.000E-3. NaN is "N/A".
QString FormatSignificant(int Precision, double Value);
// The same with a given separator, such as "." for machine-readable text.
QString FormatSignificantWith(int Precision, const QString& DecimalSeparator, double Value);

// A short form for chart labels: 12.5, 1.2e5, 1.2e-4. Magnitudes in [Lower, Upper) are written without an
// exponent, with at most Decimals decimals; others with Precision significant digits.
QString FormatNumberFixedOrExponent(int Precision, int Decimals, double Value, double Lower, double Upper);

// Rounds Value > 0 to Precision significant digits, halves away from zero.
double RoundToSignificant(int Precision, double Value);
// The exponent of Value > 0, cut to a multiple of 3 towards zero.
int EngineeringExponent(double Value);
