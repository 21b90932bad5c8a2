/*
 * Checks the texts made from numbers and the numbers read from texts. Engineering notation gets
 * its decimal separator as an argument, whereas chart labels and typed numbers follow the user's
 * locale, which a TUserLocale sets for the tests.
 */
#include "core/text/SignificantDigits.h"

#include "core/text/LocalNumber.h"
#include "support/UserLocale.h"

#include <gtest/gtest.h>

namespace {

struct TRow
{
    double Value;
    int Digits;
    const char* Text;
};

// Besides those of the built-in TTestSvkFormat.
// clang-format off
constexpr TRow Rows[] = {
    {123.456, 4, "123.5"}, {12345, 4, "12.35E3"}, {1234567, 4, "1.235E6"}, {0.0005, 4, "0.5000E-3"},
    {-2.5, 4, "-2.500"}, {-0.0, 2, "0.0"}, {999.96, 4, "1000"}, {1e15, 4, "1.000E15"},
};
// clang-format on

} // namespace

TEST(SignificantDigits, ShowsEngineeringNotation)
{
    // Exponents are multiples of three: 12345 with four digits becomes 12.35E3. 999.96 is rounded
    // up to 1000 and still gets no exponent.
    for (const TRow& Row : Rows)
        EXPECT_EQ(FormatSignificantWith(Row.Digits, ".", Row.Value), Row.Text)
            << Row.Value << " with " << Row.Digits << " digits";
    EXPECT_EQ(FormatSignificantWith(3, ",", -1234.5), "-1,23E3");
}

TEST(SignificantDigits, ShortensChartLabels)
{
    const struct
    {
        double Value;
        const char* Text;
    } Labels[] = {{12.5, "12.5"},      {0, "0"},        {1000, "1e3"},  {120000, "1.2e5"}, {100, "100"},
                  {0.00012, "1.2e-4"}, {-2.0004, "-2"}, {3e12, "3e+12"}};
    for (const auto Language : {QLocale::C, QLocale::German}) {
        const TUserLocale Locale(Language);
        // The limit 1000 itself already takes the exponent form, while 100 stays plain. So does 0,
        // although it is below 0.01.
        for (const auto& [Value, Text] : Labels)
            EXPECT_EQ(FormatNumberFixedOrExponent(4, 3, Value, 0.01, 1000), WithDecimalSeparator(Text));
    }
}

TEST(LocalNumber, IsWrittenAndReadInTheUsersNotationOnly)
{
    const TUserLocale Locale;
    EXPECT_EQ(FormatFixed(-1234.5, 2), "-1234,50");
    // A value rounded to zero loses its minus sign.
    EXPECT_EQ(FormatFixed(-0.001, 2), "0,00");
    EXPECT_EQ(FormatGeneral(0.1234567, 3), "0,123");
    EXPECT_EQ(ParseTypedNumber(" -2,5e3 "), -2500);
    // Group separators are refused and not skipped: "1.500" could mean 1500 or 1.5, and a wrong
    // guess would change the value unnoticed.
    for (const char* Text : {"1.500", "1.234,5", "1,2,3", "", "inf", "1E", "12 345"})
        EXPECT_EQ(ParseTypedNumber(Text), std::nullopt) << Text;

    // With a locale that has digits of its own, numbers are written and read with ASCII digits and
    // a point.
    const TUserLocale OtherDigits(QLocale::Persian);
    EXPECT_EQ(FormatFixed(-1234.5, 2), "-1234.50");
    EXPECT_EQ(ParseTypedNumber("1.5"), 1.5);
    EXPECT_EQ(ParseTypedNumber("－１２．５"), -12.5);            // from a Japanese or Chinese input method
    EXPECT_EQ(ParseTypedNumber("\u221212.5e\u22123"), -12.5e-3); // copied from a page
}
