#include "core/text/SignificantDigits.h"

#include <gtest/gtest.h>

#include <QLocale>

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
    const QLocale Before;
    for (const auto Language : {QLocale::C, QLocale::German}) {
        QLocale::setDefault(Language);
        for (const auto& [Value, Text] : Labels)
            EXPECT_EQ(FormatNumberFixedOrExponent(4, 3, Value, 0.01, 1000),
                      QString(Text).replace('.', QLocale().decimalPoint()));
    }
    QLocale::setDefault(Before);
}
