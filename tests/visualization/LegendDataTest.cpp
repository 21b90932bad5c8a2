/*
 * Checks how a legend turns the range of displayed values into intervals, finds the color of a
 * value, and returns from its XML. A range is either automatic, rounded outwards from the values,
 * or manual, typed by the user and kept until the user ends it; two helpers build one of each.
 * Colors are asked for with a fallback that reveals values the legend does not cover. The default
 * number of intervals comes from the user settings, which one helper changes for a limited scope.
 */
#include "visualization/settings/LegendData.h"

#include "XmlRoundTrip.h"
#include "platform/SettingsStore.h"

#include <gtest/gtest.h>

#include <random>

namespace {

// GetValueColor returns the color passed to it when it finds none. -1 lies outside 0 to 0xFFFFFF,
// so it cannot be mistaken for a color of a ramp.
constexpr TColor NoColor = -1;
constexpr double NaN = std::numeric_limits<double>::quiet_NaN();

// A bound that is given fixes that end of an automatic range; an empty one leaves the end to the
// values.
TLegendQuantity Quantity(const TUnitConversion& Unit, std::optional<double> LowerBound = {},
                         std::optional<double> UpperBound = {})
{
    TLegendQuantity Result;
    Result.Unit = Unit;
    Result.LowerBound = LowerBound;
    Result.UpperBound = UpperBound;
    return Result;
}

TLegendData Automatic(double Min, double Max, std::optional<double> FixedMin = {},
                      std::optional<double> FixedMax = {})
{
    TLegendData Legend;
    Legend.SetQuantity(Quantity({}, FixedMin, FixedMax));
    Legend.SetDisplayedRange(Min, Max);
    return Legend;
}

TLegendData Manual(double Min, double Max, int Count)
{
    TLegendData Legend;
    Legend.SetManual(Min, Max, Count);
    Legend.SetDisplayedRange(Min, Max);
    return Legend;
}

// Sets the user's default number of intervals while it lives.
struct TDefaultIntervals
{
    explicit TDefaultIntervals(int Count)
    {
        TSettingsStore::User().WriteInteger(Group, "LegendInterval", Count);
    }
    ~TDefaultIntervals() { TSettingsStore::User().DeleteValue(Group, "LegendInterval"); }
    // Members are initialized before the constructor body runs, so the constructor can already use
    // it.
    const QString Group = "\\Software\\Sorvik\\Output\\ViewSettings\\";
};

TEST(LegendData, AutomaticRangesAreRoundedOutwards)
{
    // An end on a multiple of the step gets one more interval, so 0 to 1 becomes -0.1 to 1.1 in 12
    // steps of 0.1, while an end between multiples goes to the next one: -3.7 to -4. Fixed ends
    // stay where they are.
    const struct
    {
        double DataMin, DataMax;
        std::optional<double> FixedMin, FixedMax;
        double Min, Max;
        int Count;
    } Cases[] = {{0, 1, {}, {}, -0.1, 1.1, 12},       {0, 1, 0, {}, 0, 1.1, 11},
                 {-3.7, 12.2, {}, {}, -4, 13, 17},    {-250, -17, {}, {}, -260, 0, 13},
                 {100, 101, {}, {}, 99.9, 101.1, 12}, {5, 5, {}, {}, 4, 6, 20},
                 {-10, 35, -90, 90, -90, 90, 18},     {-47, -3, {}, 0, -47.5, 0, 19}};
    for (const auto& Case : Cases) {
        SCOPED_TRACE(testing::Message() << Case.DataMin << " .. " << Case.DataMax);
        const TLegendData Legend = Automatic(Case.DataMin, Case.DataMax, Case.FixedMin, Case.FixedMax);
        EXPECT_NEAR(Legend.MinValue(), Case.Min, 1e-9);
        EXPECT_NEAR(Legend.MaxValue(), Case.Max, 1e-9);
        EXPECT_EQ(Legend.NumberIntervals(), Case.Count);
        EXPECT_EQ(std::ssize(Legend.ContourIntervalArray()), Case.Count);
    }
}

TEST(LegendData, EveryDisplayedValueGetsAColorWhateverTheRangeAndDefaultCount)
{
    std::mt19937 Random(1);
    // The fixed seed repeats the same trials in each run. Offset and span get separate decades, so
    // a span may even be too small to change the offset, and Max then equals Min.
    std::uniform_real_distribution<double> Unit(-1, 1), Decade(-9, 12);
    for (const int DefaultCount : {5, 15, 20, 255}) {
        const TDefaultIntervals Setting(DefaultCount);
        for (int Trial = 0; Trial < 3000; ++Trial) {
            // A third of the trials imitate magnitudes, which cannot be negative and have their
            // lower end fixed at 0.
            const bool IsMagnitude = Trial % 3 == 0;
            const double Offset = Unit(Random) * std::pow(10, Decade(Random));
            const double Min = IsMagnitude ? std::abs(Offset) : Offset;
            const double Max = Min + std::abs(Unit(Random)) * std::pow(10, Decade(Random));
            const TLegendData Legend = Automatic(Min, Max, IsMagnitude ? std::optional(0.0) : std::nullopt);
            for (const double Value : {Min, (Min + Max) / 2, Max})
                ASSERT_NE(Legend.GetValueColor(Value, NoColor), NoColor)
                    << Min << " .. " << Max << " in " << DefaultCount;
            ASSERT_LE(Legend.NumberIntervals(), TLegendData::MaxNumberIntervals);
        }
    }
}

TEST(LegendData, AnUnusableDefaultCountGivesTwenty)
{
    // 4 and 256 lie just beyond 5 and 255, the extreme counts of the test above.
    for (const int Stored : {-3, 4, 256, 65535}) {
        const TDefaultIntervals Setting(Stored);
        EXPECT_EQ(TLegendData().DefaultNumberIntervals(), 20) << Stored;
    }
}

TEST(LegendData, WithoutValuesThereIsNoRangeAndNoColor)
{
    for (const TLegendData& Legend : {TLegendData(), Automatic(1e100, -1e100), Automatic(2, 1),
                                      Automatic(NaN, NaN), Automatic(0, INFINITY)}) {
        EXPECT_FALSE(Legend.HasValidRange(true));
        EXPECT_EQ(Legend.GetValueColor(0, NoColor), NoColor);
    }
    // The legend is valid here; it is the value itself that has no place in it.
    EXPECT_EQ(Automatic(0, 1).GetValueColor(NaN, NoColor), NoColor);
}

TEST(LegendData, AConstantFieldHasOneColorDespiteRoundingErrorsInAnyUnit)
{
    for (const double Value : {5e-12, -4e-3, 5.0, 7e9})
        for (const bool IsTyped : {false, true}) {
            TLegendData Legend;
            const double Error = 1e-10 * std::abs(Value), Size = std::abs(Value);
            Legend.SetDisplayedRange(Value - Error, Value + Error);
            if (IsTyped)
                Legend.SetManual(Value - 3 * Size, Value + 3 * Size, 6);
            SCOPED_TRACE(Value);
            EXPECT_TRUE(Legend.HasSingleValue());
            EXPECT_FALSE(Legend.HasValidRange(false));
            EXPECT_NE(Legend.GetValueColor(Value, NoColor), NoColor);
            EXPECT_EQ(Legend.GetValueColor(Value - Error, NoColor),
                      Legend.GetValueColor(Value + Error, NoColor));
            EXPECT_NE(Legend.GetValueColor(Value - (IsTyped ? 1.1 : 0.1) * Size, NoColor),
                      Legend.GetValueColor(Value, NoColor));
        }
    TLegendData Zero; // but for the rounding errors of a calculation with larger numbers
    // Around zero an error cannot be judged relative to the value, so the third argument gives the
    // size below which differences are noise.
    Zero.SetDisplayedRange(-3e-13, 2e-13, 1e-12);
    EXPECT_TRUE(Zero.HasSingleValue());
    EXPECT_EQ(Zero.GetValueColor(-3e-13, NoColor), Zero.GetValueColor(2e-13, NoColor));
}

TEST(LegendData, GroundAtARoundTemperatureHasOneColorDespiteErrorsOfInterpolation)
{
    // One range ends and the other begins near 10 degrees. Errors of 0.0008 on either side of 10
    // must not split the color, yet 9.9 and 10.1 have to differ.
    const std::pair<double, double> Ranges[] = {{-8.02, 10.0008}, {9.9992, 28.02}}; // in winter and summer
    TLegendQuantity Temperature;
    Temperature.IsTemperature = true;
    for (const auto& [Min, Max] : Ranges) {
        TLegendData Legend;
        Legend.SetQuantity(Temperature);
        Legend.SetDisplayedRange(Min, Max);
        EXPECT_EQ(Legend.GetValueColor(9.9992, NoColor), Legend.GetValueColor(10.0008, NoColor)) << Min;
        EXPECT_NE(Legend.GetValueColor(9.9, NoColor), Legend.GetValueColor(10.1, NoColor)) << Min;
    }
}

TEST(LegendData, SmallValuesGetAsManyIntervalsAsLargeOnes)
{
    const int Count = Automatic(-3.7, 12.2).NumberIntervals();
    for (const double Unit : {1e-12, 1e-6, 1e9}) {
        const TLegendData Legend = Automatic(-3.7 * Unit, 12.2 * Unit);
        EXPECT_TRUE(Legend.HasValidRange(false));
        EXPECT_EQ(Legend.NumberIntervals(), Count) << Unit;
        EXPECT_NEAR(Legend.MaxValue() / Unit, 13, 1e-9);
    }
}

TEST(LegendData, WhatTheUserTypedIsTheSameInOtherUnits)
{
    const TLegendQuantity Metres, Millimetres = Quantity({1000});
    TLegendQuantity Fahrenheit = Quantity({1.8, 32});
    Fahrenheit.ProjectUnit = {20};
    TLegendData Legend;
    Legend.SetQuantity(Metres);
    Legend.SetDisplayedRange(-0.2, 0.01);
    Legend.SetManual(-0.1, 0.25, 7);
    Legend.SetIsoValue(-0.05);
    // Keeps the legend in metres, so the colors after the change to millimetres can be compared
    // value by value.
    const TLegendData Before = Legend;
    Legend.SetQuantity(Millimetres);
    Legend.SetDisplayedRange(-200, 10);
    EXPECT_EQ(std::tuple(Legend.MinValue(), Legend.MaxValue(), Legend.IsoValue()),
              std::tuple(-100.0, 250.0, -50.0));
    // -0.19 lies below the typed minimum, so both legends have to give no color for it.
    for (const double Value : {-0.19, -0.1, -0.04, 0.01, 0.24})
        EXPECT_EQ(Legend.GetValueColor(1000 * Value, NoColor), Before.GetValueColor(Value, NoColor));

    // A stored one returns in the units of the view that reads it, but older files and other programs name no
    // unit.
    for (const bool HasUnit : {true, false}) {
        TLegendData Loaded;
        Loaded.SetQuantity(Fahrenheit);
        QByteArray Xml = SavedXml(Legend);
        // Renaming the unit makes the reader miss it, as in a file that names none.
        if (!HasUnit)
            Xml.replace("Unit", "Former");
        Loaded.LoadFromXML(TXmlNode::Parse(Xml));
        EXPECT_FALSE(Loaded.AutoScale());
        // The file holds 250 millimetres. With its unit that is 0.25 metres, or 32.45 here;
        // without one it counts in the project unit, 250 / 20 = 12.5, which gives 54.5.
        EXPECT_NEAR(Loaded.MaxValue(), (HasUnit ? 0.25 : 0.05 * 250) * 1.8 + 32, 1e-9);
        EXPECT_NEAR(Loaded.IsoValue(), (HasUnit ? -0.05 : 0.05 * -50) * 1.8 + 32, 1e-9);
    }
}

TEST(LegendData, TheColorsFollowFromTheRangeWhateverWasShownBefore)
{
    const std::pair<double, double> Ranges[] = {{0, 0}, {-0.04, 0.01}, {-0.01, 0.03}, {-0.1, 0.1}, {-3, -2}};
    for (const double Unit : {1.0, 1000.0}) {
        TLegendData Legend;
        for (const auto& [Min, Max] : Ranges) {
            Legend.SetDisplayedRange(Unit * Min, Unit * Max);
            const TLegendData Fresh = Automatic(Unit * Min, Unit * Max);
            EXPECT_EQ(Legend.ContourIntervalArray(), Fresh.ContourIntervalArray()) << Min;
            // The direction follows the end with the larger magnitude: -0.04 to 0.01 points down.
            // Equal magnitudes, as in -0.1 to 0.1, count as up.
            EXPECT_EQ(Legend.Up(), std::abs(Min) <= std::abs(Max)) << Unit * Min;
            TLegendData Stored;
            Stored.LoadFromXML(TXmlNode::Parse(SavedXml(Legend)));
            // The stored legend may have pointed down, but the new range is positive, so the
            // direction must not stick from the file.
            Stored.SetDisplayedRange(Unit * 0.01, Unit * 0.03);
            EXPECT_TRUE(Stored.Up());
        }
        // Who compares phases types a range.
        Legend.SetManual(-5 * Unit, Unit, 6);
        // The values shown are positive, yet the typed range of -5 to 1 decides.
        Legend.SetDisplayedRange(0, Unit);
        EXPECT_FALSE(Legend.Up());
    }
}

TEST(LegendData, TheLargestMagnitudeIsRedAndASharedBoundBelongsToTheUpperInterval)
{
    // The lowest byte of a TColor is red, so 0x0000FF is red and 0xFF0000 blue.
    constexpr TColor Red = 0x0000FF, Blue = 0xFF0000;
    const TLegendData Positive = Manual(0, 3, 3), Negative = Manual(-3, 0, 3);
    EXPECT_EQ(Positive.GetValueColor(0, NoColor), Blue);
    // A value on a bound takes the interval above it, so 1 has the color of index 1. The maximum
    // has none above and stays in the last, while 3.001 lies outside.
    EXPECT_EQ(Positive.GetValueColor(1, NoColor), Positive.MakeLegendColor(1, NoColor));
    EXPECT_EQ(Positive.GetValueColor(2, NoColor), Red);
    EXPECT_EQ(Positive.GetValueColor(3, NoColor), Red);
    EXPECT_EQ(Positive.GetValueColor(3.001, NoColor), NoColor);
    EXPECT_EQ(Negative.GetValueColor(-3, NoColor), Red);
    EXPECT_EQ(Negative.GetValueColor(0, NoColor), Blue);
}

TEST(LegendData, ColorModesHaveTheirRamps)
{
    // The second of five intervals, and the only one.
    const struct
    {
        int Mode;
        // The second of five is a quarter of the way along the ramp: in mode 2 red falls to 255 *
        // 3/4, about 191, and green rises to 64. A single interval has no way to divide, so its
        // color is stated separately.
        QColor Second, Single;
    } Cases[] = {{0, {11, 191, 255}, {0, 255, 0}},
                 {1, {94, 94, 94}, {40, 40, 40}},
                 {2, {191, 64, 0}, {255, 0, 0}},
                 {3, {168, 88, 11}, {0, 0, 0}},
                 {4, {4, 133, 185}, {0, 0, 0}}};
    for (const auto& Case : Cases) {
        TLegendData Legend = Manual(0, 5, 5);
        Legend.SetColorMode(Case.Mode);
        EXPECT_EQ(Legend.GetValueColor(1.5, NoColor), ToTColor(Case.Second)) << Case.Mode;
        Legend.SetManual(0, 5, 1);
        EXPECT_EQ(Legend.GetValueColor(1.5, NoColor), ToTColor(Case.Single)) << Case.Mode;
    }
}

TEST(LegendData, ZebraAndLogarithmicSpacing)
{
    TLegendData Legend = Manual(0, 4, 2);
    Legend.SetZebra(true);
    // The intervals are 0 to 2 and 2 to 4; zebra keeps the second and leaves out the first.
    EXPECT_TRUE(Legend.InRange(2.9));
    EXPECT_FALSE(Legend.InRange(1.1));

    Legend.SetZebra(false);
    Legend.SetDisplayedRange(0, 99);
    Legend.SetLogarithmic(true);
    // Counted from 1 to 100 instead of 0 to 99, the logarithmic middle is 10, so the bound lies 9
    // above the minimum. The inverse mirrors this: 99 - 9 = 90.
    EXPECT_NEAR(Legend.ContourIntervalArray()[1].Low, 9, 1e-9);
    Legend.SetInverseLog(true);
    EXPECT_NEAR(Legend.ContourIntervalArray()[1].Low, 90, 1e-9);
    // Positions stay linear even with logarithmic intervals, so the middle is half of 99.
    EXPECT_DOUBLE_EQ(Legend.GetPostionValue(0.5), 49.5);
}

TEST(LegendData, UnitExponents)
{
    // The powers go in steps of three, so 2e-5 is shown as 20 times 10^-6. The change to 3 comes
    // just before 10000, and 1e-31 is too small to get a power.
    for (const auto& [Max, Exponent] : {std::pair{9976.0, 0}, {9977, 3}, {0.5, -3}, {1e-31, 0}, {2e-5, -6}})
        EXPECT_EQ(Manual(0, Max, 10).GetUnitExponent(), Exponent) << Max;
}

TEST(LegendData, OnlyTheUserEndsAManualRange)
{
    TLegendData Legend = Manual(-5, 9, 7);
    Legend.SetDisplayedRange(-1, 1);
    Legend.SetIsGradient(true);
    // A gradient uses 255 intervals for the time being; the typed 7 has to come back when it ends.
    EXPECT_EQ(Legend.NumberIntervals(), 255);
    // A moment without values, with the minimum above the maximum, must not end the manual range
    // either.
    Legend.SetDisplayedRange(1, -1);
    Legend.SetDisplayedRange(-1, 20);
    Legend.SetIsGradient(false);
    EXPECT_EQ(std::tuple(Legend.MinValue(), Legend.MaxValue(), Legend.NumberIntervals()),
              std::tuple(-5.0, 9.0, 7));
    Legend.SetAutomatic();
    EXPECT_GE(Legend.MaxValue(), 20);
}

TEST(LegendData, AStoredGradientBecomesTwentyContourLinesUnlessAnotherNumberWasTyped)
{
    // 255 is the gradient's own number and tells nothing about what the user typed, so 20 lines
    // take its place. A 7 can only have been typed and stays.
    for (const auto& [Stored, Lines] : {std::pair{"255", 20}, {"7", 7}}) {
        TLegendData Legend;
        Legend.LoadFromXML(
            ViewXml(QByteArray("<LegendData><AutoScale>False</AutoScale><Max>9</Max><Min>-5</Min>"
                               "<NumberIntervals>") +
                    Stored + "</NumberIntervals><Gradient>True</Gradient></LegendData>"));
        EXPECT_EQ(Legend.NumberIntervals(), 255);
        Legend.SetIsGradient(false);
        EXPECT_EQ(Legend.NumberIntervals(), Lines);
    }
}

TEST(LegendData, TheIsoValueIsStoredForAllAndFollowsTheQuantityUntilTheUserChoosesOne)
{
    TLegendQuantity Quality = Quantity({}), Other = Quality;
    Quality.IsoValue = 0.1;
    TLegendData Legend;
    Legend.SetQuantity(Quality);
    for (const double Chosen : {0.1, 0.3}) {
        if (Chosen != 0.1)
            Legend.SetIsoValue(Chosen);
        const TXmlNode Xml = TXmlNode::Parse(SavedXml(Legend));
        // With NaN as the fallback, which equals nothing, a missing element makes this fail.
        EXPECT_EQ(Xml.Number(u"IsoValue", NaN), Chosen);
        TLegendData Loaded;
        Loaded.SetQuantity(Quality);
        Loaded.LoadFromXML(Xml);
        EXPECT_EQ(Loaded.IsoValue(), Chosen);
        Loaded.SetQuantity(Other);
        // 0.1 came from the quantity and gives way to the next quantity, which has none, even
        // though it was read from a file. The 0.3 was chosen and stays.
        EXPECT_EQ(Loaded.IsoValue(), Chosen == 0.1 ? 0 : Chosen);
    }
}

TEST(LegendData, DamagedXmlStillGivesAUsableLegend)
{
    TLegendData Legend;
    // The minimum exceeds the maximum and the count is absurd, so the legend has to scale itself
    // like an automatic one. Color mode, logarithmic scale and iso value end up at 0, 2 and 0.
    Legend.LoadFromXML(ViewXml("<legenddata><AutoScale>False</AutoScale><Max>1</Max><Min>7</Min>"
                               "<NumberIntervals>2000000000</NumberIntervals><ColorMode>5</ColorMode>"
                               "<LogScale>0</LogScale><IsoValue>nan</IsoValue></legenddata>"));
    Legend.SetDisplayedRange(0, 10);
    EXPECT_EQ(Legend.NumberIntervals(), Automatic(0, 10).NumberIntervals());
    EXPECT_EQ(Legend.ColorMode(), 0);
    EXPECT_EQ(Legend.LogScale(), 2);
    EXPECT_EQ(Legend.IsoValue(), 0);
    EXPECT_GE(Legend.MaxValue(), 10);
}

} // namespace
