/*
 * Rounds numbers to significant digits and writes them plainly or with an exponent. The
 * significant form rounds the size first and picks the notation afterwards, so that a carry is
 * counted: 9.996 to three digits is "10.0". Sign and separator come last. The other form takes the
 * limits for its exponent from the caller and drops trailing zeros.
 */
#include "core/text/SignificantDigits.h"

#include "core/math/Tolerances.h"
#include "core/text/LocalNumber.h"

#include <algorithm>
#include <cmath>

namespace {

// The power of ten of Value, not one too low where the logarithm's rounding falls short.
int DecimalExponent(double Value)
{
    return int(std::floor(std::log10(Value) + RoundOff));
}

QString Fixed(double Value, int Decimals)
{
    return QString::number(Value, 'f', std::max(0, Decimals));
}

QString FormatPositive(int Precision, double Value)
{
    const double Limit = std::pow(10, Precision); // the first number with more digits before the point
    int Exponent = 0;
    // With Precision 4, 12350 reaches the limit of 10000 and becomes 12.35E3.
    if (Value < 1 || Value >= Limit) {
        Exponent = EngineeringExponent(Value);
        // With Precision 1, 20 has the exponent 0 but too many digits, so it becomes 0.02E3.
        if (Value >= 1 && Value / std::pow(10, Exponent) >= Limit)
            Exponent += 3;
    }
    const double Mantissa = Value / std::pow(10, Exponent);
    const QString Text = Fixed(Mantissa, Precision - 1 - DecimalExponent(Mantissa));
    return Exponent == 0 ? Text : Text + u'E' + QString::number(Exponent);
}

} // namespace

int EngineeringExponent(double Value)
{
    // Division truncates towards zero: 0.05 has the power -2 and gets exponent 0, 0.0005 has -4
    // and gets -3.
    return DecimalExponent(Value) / 3 * 3;
}

double RoundToSignificant(int Precision, double Value)
{
    // Value must be positive for the logarithm. 155021 to four digits gives exponent 2, so it is
    // rounded in hundreds to 155000.
    const int Exponent = int(std::floor(std::log10(Value))) + 1 - Precision;
    if (std::abs(Exponent) > 37)
        return Value;
    // Powers of ten are exact only with positive exponents.
    const double Unit = std::pow(10, std::abs(Exponent));
    return Exponent < 0 ? std::round(Value * Unit) / Unit : std::round(Value / Unit) * Unit;
}

QString FormatSignificantWith(int Precision, const QString& DecimalSeparator, double Value)
{
    if (std::isnan(Value))
        return QStringLiteral("N/A");
    if (std::isinf(Value))
        return Value > 0 ? QStringLiteral("INF") : QStringLiteral("-INF");

    Precision = std::max(1, Precision);
    const double Size = std::abs(Value);
    // Sizes below 1e-200 count as zero, which keeps zero from the logarithm and from a minus sign.
    QString Text = Size < 1e-200 ? Fixed(0, Precision - 1)
                                 : FormatPositive(Precision, RoundToSignificant(Precision, Size));
    if (Size >= 1e-200 && Value < 0)
        Text.prepend(u'-');
    return Text.replace(u'.', DecimalSeparator);
}

QString FormatSignificant(int Precision, double Value)
{
    return FormatSignificantWith(Precision, DecimalSeparator(), Value);
}

QString FormatNumberFixedOrExponent(int Precision, int Decimals, double Value, double Lower, double Upper)
{
    const double Size = std::abs(Value);
    // The bound of 1e-20 keeps zero and near-zero values out of the exponent form.
    const bool HasExponent = (Size < std::abs(Lower) && Size > 1e-20) || Size >= Upper;
    QString Mantissa, Exponent;
    if (HasExponent) {
        const QString Text = QString::number(Value, 'e', std::max(0, Precision - 1));
        Mantissa = Text.section(u'e', 0, 0);
        // Qt writes at least two exponent digits: "e+06" becomes "e6" and "e-06" becomes "e-6",
        // while "e+12" stays.
        Exponent = u'e' + Text.section(u'e', 1).replace("+0", "").replace("-0", "-");
    } else
        Mantissa = Fixed(Size > 0 ? std::copysign(RoundToSignificant(5, Size), Value) : 0, Decimals);
    // Only zeros after a point may go; 100 keeps its own.
    if (Mantissa.contains(u'.')) {
        while (Mantissa.endsWith(u'0'))
            Mantissa.chop(1);
        if (Mantissa.endsWith(u'.'))
            Mantissa.chop(1);
    }
    // Left of a small negative value, such as -0.001 with two decimals.
    if (Mantissa == "-0")
        Mantissa = "0";
    return WithDecimalSeparator(Mantissa) + Exponent;
}
