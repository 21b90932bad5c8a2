#pragma once

#include <QString>

// A number to so many significant digits in engineering notation: 123.5, 12.35E3, 5.000E-3. Not a number is
// "N/A". With the user's decimal separator.
QString FormatSignificant(int Precision, double Value);
// The same with a separator of choice, such as "." for texts that programs read.
QString FormatSignificantWith(int Precision, const QString& DecimalSeparator, double Value);

// A short form for the labels of charts: 12.5, 1.2e5, 1.2e-4. Sizes from Lower to below Upper are written
// without an exponent, with at most Decimals decimals; others with Precision significant digits.
QString FormatNumberFixedOrExponent(int Precision, int Decimals, double Value, double Lower, double Upper);

// Value > 0 rounded to so many significant digits, halves away from zero.
double RoundToSignificant(int Precision, double Value);
// The exponent of Value > 0, cut to a multiple of 3 towards zero.
int EngineeringExponent(double Value);
