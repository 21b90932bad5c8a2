#pragma once

#include <QChar>

#include <span>
#include <string>

enum TDoubleFormat : std::uint8_t { dfScientific, dfDecimal };

// Writes the numbers of table cells, fast enough for millions of them: 12.346 or 1.235E+004, with the user's
// decimal separator. NaN, infinity and magnitudes above 1e200 are "N/A".
class TNumberWriter
{
public:
    // Digits counts decimals. Values are divided by 10^ExpFactor.
    TNumberWriter(TDoubleFormat Format, int Digits, int ExpFactor = 0);

    QString Text(double Value) const;
    // Appends UTF-8, right-aligned in a field of Width characters.
    void Append(std::string& Line, double Value, int Width) const;
    // The length of the longest text, found without writing them all.
    int MaxLength(std::span<const double> Values) const;

private:
    static constexpr int BufferSize = 64;
    // ASCII with a point. Returns the end.
    char* Write(char* Buffer, double Value) const;
    int Length(double Value) const;

    TDoubleFormat FFormat;
    int FDigits;
    double FFactor;
    std::string FDecimalSeparator;
};
