/*
 * Turns doubles into text for table cells. Write puts ASCII with a point into a fixed buffer on
 * its caller's stack, in fixed or scientific notation; Append pads that text and swaps in the
 * user's decimal separator. MaxLength measures through the same Write, so widths and texts agree.
 */
#include "tablekit/columns/NumberWriter.h"

#include "core/text/LocalNumber.h"

#include <charconv>
#include <cmath>

namespace {

constexpr int MaxSignificant = 15;
constexpr double LargestValue = 1e200;

char* WriteScientific(char* Buffer, char* Limit, double Value, int Decimals)
{
    char* End = std::to_chars(Buffer, Limit, Value, std::chars_format::scientific, Decimals).ptr;
    // to_chars gives an exponent at least two digits; a short one gets a 0 in front, so 1.235e+04
    // becomes 1.235e+004 and the e stands five from the end either way.
    if (End[-4] == 'e') { // two exponent digits
        std::copy_backward(End - 2, End, End + 1);
        End[-2] = '0';
        ++End;
    }
    End[-5] = 'E';
    return End;
}

char* WriteFixed(char* Buffer, char* Limit, double Value, int Decimals)
{
    // Rounded to 15 digits, anything above has 16 before the point.
    if (std::abs(Value) >= 999'999'999'999'999.5)
        return WriteScientific(Buffer, Limit, Value, MaxSignificant - 1);
    int WholeDigits = 0;
    for (double Power = 1; Power <= std::abs(Value); Power *= 10)
        ++WholeDigits;
    // Decimals beyond 15 digits in all are written as zeros: 12.5 with 18 decimals gets 13 from
    // to_chars and 5 from fill_n. With precision 0 to_chars omits the point, so it is added by
    // hand.
    const int Significant = std::min(Decimals, MaxSignificant - WholeDigits);
    char* End = std::to_chars(Buffer, Limit, Value, std::chars_format::fixed, Significant).ptr;
    if (Significant == 0 && Decimals > 0)
        *End++ = '.';
    End = std::fill_n(End, Decimals - Significant, '0');
    const bool IsNegativeZero = *Buffer == '-' && std::all_of(Buffer + 1, End, [](char Digit) {
        return Digit == '0' || Digit == '.';
    });
    return IsNegativeZero ? std::copy(Buffer + 1, End, Buffer) : End;
}

} // namespace

TNumberWriter::TNumberWriter(TDoubleFormat Format, int Digits, int ExpFactor)
    : FFormat(Format), FDigits(std::clamp(Digits, 0, 18)), FFactor(std::pow(10.0, ExpFactor)),
      FDecimalSeparator(DecimalSeparator().toStdString())
{
}

char* TNumberWriter::Write(char* Buffer, double Value) const
{
    const double Scaled = Value / FFactor + 0.0; // never -0
    // Negated so that NaN, which fails the comparison, is caught too. The limit is on the unscaled
    // value; the division may still overflow.
    if (!(std::abs(Value) <= LargestValue) || !std::isfinite(Scaled))
        return std::copy_n("N/A", 3, Buffer);
    return (FFormat == dfDecimal ? WriteFixed : WriteScientific)(Buffer, Buffer + BufferSize - 1, Scaled,
                                                                 FDigits);
}

int TNumberWriter::Length(double Value) const
{
    char Buffer[BufferSize];
    return int(Write(Buffer, Value) - Buffer);
}

void TNumberWriter::Append(std::string& Line, double Value, int Width) const
{
    char Buffer[BufferSize];
    char* const End = Write(Buffer, Value);
    // Counted before the separator goes in, since that may take several bytes in UTF-8.
    Line.append(std::max<std::ptrdiff_t>(0, Width - (End - Buffer)), ' ');
    char* const Point = std::find(Buffer, End, '.');
    Line.append(Buffer, Point - Buffer);
    if (Point != End)
        Line.append(FDecimalSeparator).append(Point + 1, End - Point - 1);
}

QString TNumberWriter::Text(double Value) const
{
    std::string Line;
    Append(Line, Value, 0);
    return QString::fromStdString(Line);
}

int TNumberWriter::MaxLength(std::span<const double> Values) const
{
    // Below this magnitude a text only grows with the distance from zero.
    const double Regular = FFormat == dfDecimal ? std::min(1e14 * FFactor, LargestValue) : LargestValue;
    // Starting crossed over, they stay so if no value is regular. For -5, 3 and 1200 with two
    // decimals only -5.00 and 1200.00 are written, and the answer is 7.
    double Min = Regular, Max = -Regular;
    int Longest = 0;
    for (const double Value : Values) {
        if (std::abs(Value) < Regular) {
            Min = std::min(Min, Value);
            Max = std::max(Max, Value);
        } else {
            Longest = std::max(Longest, Length(Value));
        }
    }
    return Min <= Max ? std::max({Longest, Length(Min), Length(Max)}) : Longest;
}
