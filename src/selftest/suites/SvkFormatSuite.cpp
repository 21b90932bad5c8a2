/*
 * Compares FormatSignificant with a table of values, digit counts and expected texts. The single
 * test first puts expected and actual texts side by side on the clipboard, then checks the rows in
 * order.
 */
#include "core/text/FormatText.h"
#include "core/text/LocalNumber.h"
#include "core/text/SignificantDigits.h"
#include "selftest/suites/Suites.h"
#include "widgets/Clipboard.h"

#include <limits>

namespace {

constexpr double NaN = std::numeric_limits<double>::quiet_NaN();
constexpr double Infinity = std::numeric_limits<double>::infinity();

// The exponents in the table are multiples of three: 95 is "0.1E3" with one digit, "95" with two
// and "95.0" with three. Rounding may add a digit, as where 0.095 with one digit becomes "0.1".
struct TRow
{
    double Value;
    int Digits;
    const char* Text;

    // The table is written with points; the separator is put in when the row is compared, so the
    // table needs no variant per locale.
    QString Expected() const { return WithDecimalSeparator(Text); }
    QString Actual() const { return FormatSignificant(Digits, Value); }
};

// clang-format off
constexpr TRow Rows[] = {
    {1, 1, "1"}, {1, 2, "1.0"}, {1, 3, "1.00"}, {1, 4, "1.000"},
    {0.9500000001, 1, "1"}, {0.95, 2, "0.95"}, {0.95, 3, "0.950"}, {0.95, 4, "0.9500"},
    {0.095, 1, "0.1"}, {0.095, 2, "0.095"}, {0.095, 3, "0.0950"}, {0.095, 4, "0.09500"},
    {0.0095000001, 1, "0.01"}, {0.0095, 2, "9.5E-3"}, {0.0095, 3, "9.50E-3"}, {0.0095, 4, "9.500E-3"},
    {0.0009500001, 1, "1E-3"}, {0.00095, 2, "0.95E-3"}, {0.00095, 3, "0.950E-3"}, {0.00095, 4, "0.9500E-3"},
    {0.000095, 1, "0.1E-3"}, {0.000095, 2, "0.095E-3"}, {0.000095, 3, "0.0950E-3"}, {0.000095, 4, "0.09500E-3"},
    {0.0000095, 1, "0.01E-3"}, {0.0000095, 2, "9.5E-6"}, {0.0000095, 3, "9.50E-6"}, {0.0000095, 4, "9.500E-6"},
    {9.5, 1, "0.01E3"}, {9.5, 2, "9.5"}, {9.5, 3, "9.50"}, {9.5, 4, "9.500"},
    {95, 1, "0.1E3"}, {95, 2, "95"}, {95, 3, "95.0"}, {95, 4, "95.00"},
    {950, 1, "1E3"}, {950, 2, "0.95E3"}, {950, 3, "950"}, {950, 4, "950.0"},
    {9500, 1, "0.01E6"}, {9500, 2, "9.5E3"}, {9500, 3, "9.50E3"}, {9500, 4, "9500"},
    {9500000, 1, "0.01E9"}, {9500000, 2, "9.5E6"}, {9500000, 3, "9.50E6"}, {9500000, 4, "9.500E6"},
    {0.0009, 1, "0.9E-3"}, {0.0009, 2, "0.90E-3"}, {95000, 5, "95000"}, {95000000, 5, "95.000E6"},
    {950000, 6, "950000"}, {NaN, 2, "N/A"}, {-Infinity, 2, "-INF"}, {Infinity, 2, "INF"},
    {0, 1, "0"}, {0, 2, "0.0"}, {0, 3, "0.00"}, {0, 4, "0.000"},
    {0.5, 2, "0.50"}, {1e-19, 2, "0.10E-18"}, {1e-29, 2, "0.010E-27"}, {1e-39, 2, "1.0E-39"},
};
// clang-format on

void TestSvkFormat()
{
    // The checks end at the first difference; the clipboard gets all rows, for a spreadsheet.
    QString Comparison;
    for (const TRow& Row : Rows)
        Comparison += Row.Expected() + '\t' + Row.Actual() + "\r\n";
    // Must precede the checks, since a failing one throws and leaves the function. It replaces
    // what the clipboard held, also when the test passes.
    PutOnClipboard(Comparison);

    // The message is built for each row, even for those that match. It names value and digits,
    // because the texts alone don't identify the row.
    for (const TRow& Row : Rows)
        CheckEquals(
            Row.Expected(), Row.Actual(),
            FormatText(u"Value %f, NrDigit = %d, Result := %s", Row.Value, Row.Digits, Row.Expected()));
}

} // namespace

TTestSuite SvkFormatSuite()
{
    // All rows form one test, so the first wrong row hides later ones from the result.
    return {"TTestSvkFormat", {{"TestSvkFormat", TestSvkFormat}}};
}
