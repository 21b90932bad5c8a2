/*
 * Checks the conversion of values between units, the texts of compound units and the table of
 * units that users can extend in a file. A converter is given its base units, such as force and
 * length, and derives factors and texts of compound quantities like pressure from them. Each test
 * runs in a fixture that removes the units file before and after, so a converter meets the
 * built-in table unless the test has written another one.
 */
#include "storage/quantities/UnitConverter.h"
#include "storage/quantities/UnitsTable.h"
#include "support/ProjectFolder.h"

#include <QFile>
#include <QStandardPaths>

#include <gtest/gtest.h>

#include <cmath>

namespace {
class TUnitsTest : public testing::Test
{
protected:
    TUnitsTest()
    {
        // Has to come before the file name is asked for, so that the file removed is the one for
        // tests and not the user's own table. The destructor keeps the reverse order for the same
        // reason.
        QStandardPaths::setTestModeEnabled(true);
        QFile::remove(UnitsFileName());
    }
    ~TUnitsTest() override
    {
        QFile::remove(UnitsFileName());
        QStandardPaths::setTestModeEnabled(false);
    }

    // Lets the program create the file first and then replaces its text. The file is closed when
    // this returns, so the contents are on disk before a converter looks for them. A failed ASSERT
    // leaves only this method; the test itself goes on.
    void WriteUserTable(const QByteArray& Contents)
    {
        CreateUnitsFile();
        QFile File(UnitsFileName());
        ASSERT_TRUE(File.open(QIODevice::WriteOnly | QIODevice::Truncate));
        File.write(Contents);
    }
};
} // namespace

TEST_F(TUnitsTest, ValuesGoFromOneChoiceOfUnitsToAnother)
{
    TUnitConverter Imperial, Metric;
    Imperial.SetProjectUnit(unForce, "lbf");
    Imperial.SetProjectUnit(unLength, "ft");
    Metric.SetProjectUnit(unForce, "kN");

    // 4.448221615 / 0.09290304 / 1000 is about 0.04788, so 10 lbf/ft² are about 0.4788 kN/m².
    constexpr double Psf = 4.448221615 / (0.3048 * 0.3048) / 1000; // one lbf/ft² in kN/m²
    EXPECT_NEAR(Imperial.ProjectToTarget(unPressure, 10, Metric), 10 * Psf, 1e-15);
    // The same factor from the powers of the base units: force once, and length to the power of -2
    // for "per area".
    EXPECT_NEAR(Imperial.FactorTo(Metric, {.Force = 1, .Length = -2}), Psf, 1e-16);
    EXPECT_NEAR(Metric.ProjectToTarget(unPressure, 10 * Psf, Imperial), 10, 1e-13);
    EXPECT_DOUBLE_EQ(Imperial.Factor(unGravity), 0.3048);
    EXPECT_DOUBLE_EQ(Imperial.Factor(unTimeAlwaysSecond), 1);
}

TEST_F(TUnitsTest, TemperaturesHaveAnOffsetButNotInCompoundUnits)
{
    TUnitConverter Units;
    Units.SetProjectUnit(unTemperature, "°F");
    // The offset is applied before the factor: (212 - 32) · 5/9 = 100.
    EXPECT_NEAR(Units.ToDefault(unTemperature, 212), 100, 1e-9);
    EXPECT_NEAR(Units.ToProject(unTemperature, 0), 32, 1e-9);
    // Per degree only the size of a degree matters, not where the scale begins. So the factor 1 /
    // 0.5556 = 1.8 is used alone and the offset of 32 stays out.
    EXPECT_NEAR(Units.ToDefault(unThermalConductivity, 1), 1 / 0.555555555556, 1e-12);
    Units.SetProjectUnit(unTemperature, "K");
    EXPECT_EQ(Units.ToDefault(unTemperature, 273.15), 0);
}

TEST_F(TUnitsTest, TextsFollowTheMembers)
{
    TUnitConverter Units;
    Units.SetProjectUnit(unForce, "KN"); // the table says kN; the text stays as it was given
    // Symbolic encloses an exponent between ^ and #, while Text has it as a plain or raised digit.
    // Some quantities keep their own form, such as "m4" beside "m²", so each text is written out.
    const struct
    {
        TUnit Quantity;
        const char *Text, *Symbolic;
    } Cases[] = {
        {unPressure, "KN/m²", "KN/m^2#"},
        {unDynamicViscosity, "KN·s/m²", "KN s/m^2#"},
        {unFlowratePerLength, "m³/s·m", "m^3#/s m"},
        {unBendingStiffnessPerLength, "KN·m²/m", "KN m^2#/m"},
        {unPressurePerLength, "KN/m²/m", "KN/m^2#/m"},
        {unThermalConductivity, "W/m·°C", "W/m °C"},
        {unPerLength, "1 / m", "1 / m"},
        {unLength4, "m4", "m^4#"},
        {unGravity, "m/s2", "m/s^2#"},
        {unSpeedAlwaysPerSecond, "m/s", "m/s"},
        {unTimeAlwaysSecond, "s", "s"},
        {unDummy, "", ""},
    };
    for (const auto& Case : Cases) {
        EXPECT_EQ(Units.ProjectUnit(Case.Quantity), Case.Text);
        EXPECT_EQ(Units.SymbolicProjectUnit(Case.Quantity), Case.Symbolic);
    }
    // Needs no converter and knows nothing of the KN chosen above.
    EXPECT_EQ(TUnitConverter::DefaultUnit(unPressure), "N/m²");
    EXPECT_THROW(Units.ProjectUnit(TUnit(42)), EUnitConverter);
}

TEST_F(TUnitsTest, AnUnknownUnitChangesNothing)
{
    TUnitConverter Units;
    // Blanks and dots in the name are skipped, so this finds kN.
    Units.SetProjectUnit(unForce, " k.N ");
    for (const char* Name : {"furlong", ";", "K_OFFSET"})
        EXPECT_THROW(Units.SetProjectUnit(unForce, Name), EUnitConverter);
    // A compound unit cannot be chosen; it follows from force and length. After these refusals the
    // text and the factor must still belong to kN, or values and their labels would no longer
    // match.
    EXPECT_THROW(Units.SetProjectUnit(unPressure, "kPa"), EUnitConverter);
    EXPECT_EQ(Units.ProjectUnit(unForce), "kN");
    EXPECT_EQ(Units.Factor(unPressure), 1000);
    Units.SetProjectUnit(unForce, "n");
    EXPECT_EQ(Units.ProjectUnit(unForce), "N");
    EXPECT_EQ(Units.Factor(unPressure), 1);
}

TEST_F(TUnitsTest, TheUsersTableAddsToTheBuiltInOne)
{
    // The table holds a new unit, a number with a decimal comma, which is not read as a number,
    // and a factor of zero, by which no value could be divided on the way back.
    WriteUserTable("[Force]\r\ntf=9806.65\r\nkN=4,448\r\nbad=0\r\n");
    TUnitConverter Units;
    Units.SetProjectUnit(unForce, "tf");
    EXPECT_EQ(Units.Factor(unForce), 9806.65);
    Units.SetProjectUnit(unForce, "kN"); // no number: the built-in factor counts
    EXPECT_EQ(Units.Factor(unForce), 1000);
    EXPECT_THROW(Units.SetProjectUnit(unForce, "bad"), EUnitConverter);
}

TEST_F(TUnitsTest, TheFirstStartWritesTheTable)
{
    CreateUnitsFile();
    QFile File(UnitsFileName());
    ASSERT_TRUE(File.open(QIODevice::ReadOnly));
    const QByteArray Written = File.readAll();
    EXPECT_TRUE(Written.startsWith("[Force]\r\nlb=4.448221615\r\n"));
    // The degree sign is the single byte B0 here, not the two bytes of UTF-8. The literal is split
    // because F is a hexadecimal digit and would otherwise become part of the escape.
    EXPECT_TRUE(Written.contains("\xB0"
                                 "F_OFFSET=-32\r\n"));
    EXPECT_TRUE(Written.endsWith("[Percentage]\r\n%=1\r\n =0.01"));
}

TEST_F(TUnitsTest, CopiesAllButPercentageAndFrequency)
{
    TUnitConverter Source, Target;
    Source.SetProjectUnit(unLength, "mm");
    Source.SetProjectUnit(unTemperature, "K");
    Target.CopyUnitsFrom(Source);
    EXPECT_EQ(Target.ProjectUnit(unArea), "mm²");
    // The offset has to be copied with the factor. A kelvin is as large as a degree Celsius, so
    // with the factor alone the result would be 273.15.
    EXPECT_EQ(Target.ToDefault(unTemperature, 273.15), 0);
}

TEST_F(TUnitsTest, TinyPressuresAreNone)
{
    TUnitConverter Units;
    Units.SetProjectUnit(unForce, "kN");
    EXPECT_EQ(Units.Round_InvariantUnit(unPressure, 0.0004), 0);
    // A value that is not a number counts as no pressure, too. Forces of the same size are left as
    // they are.
    EXPECT_EQ(Units.Round_InvariantUnit(unPressure, std::nan("")), 0);
    EXPECT_EQ(Units.Round_InvariantUnit(unPressure, -0.002), -0.002);
    EXPECT_EQ(Units.Round_InvariantUnit(unForce, 0.0004), 0.0004);
}

TEST_F(TUnitsTest, AConverterMayHaveATableOfItsOwn)
{
    const TProjectFolder Folder;
    Folder.Write("own.ini", "[Length]\nrod=5.0292\n");
    TUnitConverter Own, Usual;
    Own.SetStorageFileName(Folder("own.ini"));
    // A file that doesn't exist leaves the table in use as it was, so the rod is still known
    // below.
    Own.SetStorageFileName(Folder("missing.ini"));
    Own.SetProjectUnit(unLength, "rod");
    EXPECT_EQ(Own.ToDefault(unLength, 1), 5.0292);
    EXPECT_THROW(Usual.SetProjectUnit(unLength, "rod"), EUnitConverter);
}
