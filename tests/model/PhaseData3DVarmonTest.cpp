/*
 * Checks how a thermal phase is cut into time intervals and how its conditions are reset and
 * compared. EnergyPhase builds a phase with an energy profile over time, GetTimeSteps turns it
 * into intervals, and the tests compare their starts, lengths and values. The last test gives a
 * phase other levels and looks at what becomes of its profile.
 */
#include "model/phases/PhaseData3DVarmon.h"

#include <gtest/gtest.h>

#include <limits>

namespace {
TPhaseData3DVarmon EnergyPhase(double Duration, double TimeStep, const TDataTable& Profile)
{
    TPhaseData3DVarmon Phase;
    Phase.TempBC.Duration = Duration;
    Phase.TempBC.Sys.BCType = sbEnergy;
    Phase.TempBC.Sys.Energy.TimeStep = TimeStep;
    Phase.TempBC.Sys.Energy.TimeProfile = Profile;
    return Phase;
}
constexpr double Infinity = std::numeric_limits<double>::infinity();
} // namespace

TEST(ThermalPhase, IsCutWhereAConditionChanges)
{
    // An update comes at 0 and at each multiple of TimeStep, while a change in the profile cuts
    // without one. With a step of 60, the rows at 0, 20, 40 and 120 give the starts 0, 40 and 60:
    // 20 repeats the value 1, and 120 lies beyond the duration of 100.
    const struct
    {
        double TimeStep;
        TDataTable Profile;
        const char* Intervals; // start:energy, with "u" for an update
    } Cases[] = {
        {0, {}, "0:0u"},
        {30, {{0, 5}}, "0:5u 30:5u 60:5u 90:5u"},
        {60, {{0, 1}, {20, 1}, {40, 2}, {120, 3}}, "0:1u 40:2 60:2u"},
        {0, {{0, 1}, {50, 2}, {50.1, 3}}, "0:1u 50:3"},   // the later time goes, its value stays
        {0, {{0, 1}, {20, 2}, {20.1, 3}}, "0:1u 20.1:3"}, // merged into the shorter neighbour
    };
    for (const auto& Case : Cases) {
        QStringList Texts;
        for (const TPhaseTimeData& Interval : EnergyPhase(100, Case.TimeStep, Case.Profile).GetTimeSteps())
            Texts += QString("%1:%2%3")
                         .arg(Interval.Start)
                         .arg(Interval.Energy)
                         .arg(Interval.UpdateTIn ? "u" : "");
        EXPECT_EQ(Texts.join(' ').toStdString(), Case.Intervals);
    }

    // The row at 10 in RefTin makes no cut, and TempRef is the 4 beside it; only the air
    // temperature changes, at 25.
    TPhaseData3DVarmon Phase;
    Phase.TempBC.Duration = 100;
    Phase.TempBC.Sys.RefTin = {true, 4, {{10, 1}}};
    Phase.TempBC.Env = {ebTopAndBottom, {}, {ttAir, false, 0, 0, {{0, 7}, {25, 8}}}};
    const TPhaseTimeDataArray Intervals = Phase.GetTimeSteps();
    ASSERT_EQ(Intervals.size(), 2u);
    EXPECT_EQ(std::tuple(Intervals[1].Start, Intervals[1].TempTop, Intervals[1].TempRef),
              std::tuple(25., 8., 4.));
}

TEST(ThermalPhase, IntervalsFillThePhaseWhateverTheTimeStep)
{
    // No interval may be shorter than 0.4. Time steps below that, and the rows at 0.1 and 99.99
    // close to the ends, have to give way without leaving a gap.
    for (const double TimeStep : {5e-324, 1e-9, 0.13, 0.4, 33.3, 99.9, Infinity}) {
        const TPhaseData3DVarmon Phase =
            EnergyPhase(100, TimeStep, {{0, 1}, {0.1, 2}, {99.99, 3}, {-Infinity, 4}});
        double End = 0;
        for (const TPhaseTimeData& Interval : Phase.GetTimeSteps()) {
            EXPECT_NEAR(Interval.Start, End, 1e-9) << TimeStep;
            EXPECT_GE(Interval.Duration, 0.4 * 0.9999999) << TimeStep;
            End += Interval.Duration;
        }
        EXPECT_NEAR(End, 100, 1e-9) << TimeStep;
    }
    EXPECT_TRUE(EnergyPhase(Infinity, 1, {}).GetTimeSteps().empty());
}

TEST(ThermalPhase, AProfileForOtherLevelsIsResetAndMakesAnotherPhase)
{
    TPhaseData3DVarmon Before;
    Before.TempBC.Env.VerticalProfile = {{0, 10}, {-50, 12}};
    TPhaseData3DVarmon Phase = Before;
    // Levels 0 and -50 are those of the profile, so it stays; for -40 it is replaced by zeros.
    Phase.ResetConditions(0, -50);
    EXPECT_TRUE(Phase.IsIdenticalTo(Before));
    Phase.ResetConditions(0, -40);
    EXPECT_EQ(Phase.TempBC.Env.VerticalProfile, (TDataTable{{0, 0}, {-40, 0}}));
    EXPECT_FALSE(Phase.IsIdenticalTo(Before));
    EXPECT_FALSE(Phase.IsIdenticalTo(TPhaseData()));
}
