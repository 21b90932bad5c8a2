/*
 * Divides a thermal phase into intervals and gives each its boundary values. GetTimeSteps first
 * collects the times at which a condition in use changes, then has CleanTimes sort and merge them,
 * and lastly looks up the values per interval. Merging may shift a change by a little, so the
 * lookups allow for a distance of the shortest interval; both stages must therefore use the same
 * GetMinTimeStep.
 */
#include "model/phases/PhaseData3DVarmon.h"

#include <algorithm>
#include <cmath>

namespace {

// A row that repeats the value before it makes no cut: rows (0, 5), (10, 5) and (20, 8) give the
// times 0 and 20.
void AddChangeTimes(const TDataTable& Table, std::vector<double>& Times)
{
    for (std::size_t Row = 0; Row < Table.size(); ++Row)
        if (Row == 0 || Table[Row].Col2 != Table[Row - 1].Col2)
            Times.push_back(Table[Row].Col1);
}

void AddUpdateTimes(double TimeStep, double Duration, std::vector<double>& Times)
{
    // Written this way round to reject NaN as well.
    if (!(TimeStep > 0))
        return;
    // Times that are much closer than the shortest interval are merged anyway.
    constexpr int MaxCount = 10000;
    const double Step = std::max(TimeStep, Duration / MaxCount);
    for (int Multiple = 1; Multiple <= MaxCount && Multiple * Step < Duration; ++Multiple)
        Times.push_back(Multiple * Step);
}

// Sorts the times, and drops those behind the duration and those that end too short an interval.
std::vector<double> CleanTimes(std::vector<double> Times, double Duration, double MinTimeStep)
{
    // The caller supplies 0 and a finite duration, so something is left and front() below is
    // valid.
    std::erase_if(Times, [&](double Time) { return !std::isfinite(Time) || Time > Duration; });
    std::ranges::sort(Times);

    // The tolerance keeps an interval that falls short of the minimum only by rounding.
    constexpr double Rounding = 0.9999999, NoNeighbour = 1e50;
    std::vector<double> Kept{Times.front()};
    for (std::size_t Next = 1; Next < Times.size(); ++Next) {
        if (Times[Next] - Kept.back() >= Rounding * MinTimeStep) {
            Kept.push_back(Times[Next]);
            continue;
        }
        // The short interval joins its shorter neighbour. With a minimum of 1 and times 0, 100,
        // 100.5 and 250, the gaps are 100 and 149.5, so 100.5 replaces 100. A missing neighbour
        // counts as huge, which protects the first time and the duration.
        const double GapBefore = Kept.size() > 1 ? Kept.back() - Kept[Kept.size() - 2] : NoNeighbour;
        const double GapAfter = Next + 1 < Times.size() ? Times[Next + 1] - Times[Next] : NoNeighbour;
        if (GapBefore < GapAfter)
            Kept.back() = Times[Next];
    }
    return Kept;
}

double LookupProfileValue(const TDataTable& Table, const TPhaseTimeData& Interval, double MinTimeStep)
{
    for (std::size_t Row = 0; Row + 1 < Table.size(); ++Row) {
        const TDataRow &This = Table[Row], &Next = Table[Row + 1];
        // The time of the next row may have been merged into the start of the interval.
        if (Interval.Start == This.Col1 || Interval.Start < Next.Col1)
            return Interval.Start + MinTimeStep > Next.Col1 && Interval.Duration > MinTimeStep ? Next.Col2
                                                                                               : This.Col2;
    }
    return Table.empty() ? 0 : Table.back().Col2;
}

// Whether one of 0, TimeStep, 2 TimeStep ... below the duration lies strictly between From and To.
bool HasUpdateBetween(double From, double To, double TimeStep, double Duration)
{
    // Time 0 is an update even without a time step.
    if (From < 0 || !(TimeStep > 0))
        return From < 0 && To > 0;
    // Computes the first multiple after From: for 9 to 11 and a time step of 5, that is 9 - 4 + 5
    // = 10, which lies between.
    return From - std::fmod(From, TimeStep) + TimeStep < std::min(To, Duration);
}

void FillTimeData(const TPhaseBC& Conditions, double MinTimeStep, TPhaseTimeData& Interval)
{
    const auto Lookup = [&](const TDataTable& Table) {
        return LookupProfileValue(Table, Interval, MinTimeStep);
    };
    const TEnvPhaseBCTopAndBottom& Top = Conditions.Env.TopAndBottom;
    const TSysPhaseBC& Sys = Conditions.Sys;
    if (Conditions.Env.BCType == ebTopAndBottom)
        Interval.TempTop = Top.Constant ? Top.TempTop : Lookup(Top.TimeProfile);
    if (Sys.BCType == sbRefTin)
        Interval.TempRef = Sys.RefTin.Constant ? Sys.RefTin.TIn : Lookup(Sys.RefTin.TimeProfile);
    if (Sys.BCType == sbEnergy) {
        Interval.Energy = Lookup(Sys.Energy.TimeProfile);
        // Looks to both sides of the start, because merging may have moved the update there. The
        // first interval always gets one.
        Interval.UpdateTIn = HasUpdateBetween(Interval.Start - MinTimeStep, Interval.Start + MinTimeStep,
                                              Sys.Energy.TimeStep, Conditions.Duration);
    }
}

} // namespace

TPhaseTimeDataArray TPhaseData3DVarmon::GetTimeSteps() const
{
    const double Duration = TempBC.Duration;
    if (!std::isfinite(Duration) || Duration < 0)
        return {};
    const TEnvPhaseBC& Env = TempBC.Env;
    const TSysPhaseBC& Sys = TempBC.Sys;
    // Both ends are needed to enclose the intervals, even if no condition changes.
    std::vector<double> Times{0, Duration};
    if (Env.BCType == ebTopAndBottom && !Env.TopAndBottom.Constant)
        AddChangeTimes(Env.TopAndBottom.TimeProfile, Times);
    if (Sys.BCType == sbRefTin && !Sys.RefTin.Constant)
        AddChangeTimes(Sys.RefTin.TimeProfile, Times);
    if (Sys.BCType == sbEnergy) {
        AddChangeTimes(Sys.Energy.TimeProfile, Times);
        AddUpdateTimes(Sys.Energy.TimeStep, Duration, Times);
    }
    Times = CleanTimes(std::move(Times), Duration, GetMinTimeStep());

    TPhaseTimeDataArray Intervals;
    for (std::size_t End = 1; End < Times.size(); ++End) {
        Intervals.push_back({.Start = Times[End - 1], .Duration = Times[End] - Times[End - 1]});
        // A duration of 0 gives a single interval of no length, whose values stay 0.
        if (Duration > 0)
            FillTimeData(TempBC, GetMinTimeStep(), Intervals.back());
    }
    return Intervals;
}

void TPhaseData3DVarmon::ResetConditions(double SpecifiedZMax, double SpecifiedZMin)
{
    TDataTable& Profile = TempBC.Env.VerticalProfile;
    // The profile must run from top to bottom, and its end levels are compared exactly. One with
    // fewer than two rows is left alone.
    if (Profile.size() >= 2 &&
        (Profile.front().Col1 != SpecifiedZMax || Profile.back().Col1 != SpecifiedZMin))
        Profile = {{SpecifiedZMax, 0}, {SpecifiedZMin, 0}};
}

// The base class must be asked first, since its comparison of types is what makes the cast valid.
bool TPhaseData3DVarmon::IsIdenticalTo(const TPhaseData& Other) const
{
    // Phases of another class are never identical.
    return TPhaseData::IsIdenticalTo(Other) && TempBC == static_cast<const TPhaseData3DVarmon&>(Other).TempBC;
}
