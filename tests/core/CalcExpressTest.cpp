#include "core/math/CalcExpress.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(CalcExpress, EvaluatesWithItsOwnPrecedence)
{
    constexpr double A = 3, B = 2, C = 3, D = 0.5;
    const struct
    {
        const char* Formula;
        double Value;
    } Cases[] = {
        {"2*A^2", 18},
        {"-A*B", -6},
        {"-A^2", -9}, // the sign of a variable comes last ...
        {"-2^2", 4},  // ... that of a number belongs to it
        {"(A>C)+(A=C)", 1},
        {"A>B+C", 4}, // (A>B)+C
        {"A-B-C", -2},
        {"A/B/C", 0.5},
        {"2^3^2", 64},
        {"A^(-2)", 1. / 9},
        {"2*(-A)", -6},
        {" 1.5e2 + 1.5E-1 ", 150.15},
        {"（Ａ\u2212B）＊４", 4}, // from a Japanese or Chinese input method
        {"SIN(d)^2+cos(D)^2", 1},
        {"arcctg(0)*2/arccos(-1)", 1},
        {"h(A-B)+heaviside(B-A)+sgn(B-A)", 0},
        {"sqrt(A*A+(B+2)^2)", 5},
        {"tg(D)*ctg(D)+tanh(D)*coth(D)+ln(exp(D))", 2.5},
    };
    for (const auto& Case : Cases) {
        const auto Program = TCalcExpress::Compile(QString::fromUtf8(Case.Formula), 4);
        ASSERT_TRUE(Program) << Case.Formula;
        EXPECT_NEAR(Program->Evaluate(std::array{A, B, C, D}), Case.Value, 1e-12) << Case.Formula;
    }
    for (const char* Unknown : {"Z", "A+nothing", "B*D2"})
        EXPECT_TRUE(std::isnan(
            TCalcExpress::Compile(QString::fromLatin1(Unknown), 4)->Evaluate(std::array{A, B, C, D})))
            << Unknown;
}

TEST(CalcExpress, RefusesWhatMakesNoSense)
{
    for (const char* Formula : {"", "2*-A", "A^(A+1)", "A^-2", "(A", "A)", "A B", "2*", "*2", "sin A", "H",
                                "A*E", "2e", "A,B", "A$", "sin()", "--A"})
        EXPECT_FALSE(TCalcExpress::Compile(QString::fromLatin1(Formula), 5)) << Formula;
    EXPECT_FALSE(TCalcExpress::Compile("A", 27));
    // Brackets without end are refused, not followed.
    EXPECT_FALSE(TCalcExpress::Compile(QString(100000, u'(') + 'A' + QString(100000, u')'), 1));
    // The deepest that is allowed has room for its values.
    QString Deep = "A";
    for (int Level = 1; Level < 30; ++Level)
        Deep = "A+A*(" + Deep + ")";
    EXPECT_DOUBLE_EQ(TCalcExpress::Compile(Deep, 1)->Evaluate(std::array{1.}), 30);
}
