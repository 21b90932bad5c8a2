/*
 * Converts between the steps of a phase and the time since that phase began. EndOf and Nearest get
 * the steps from StepsOf and their begin and end from SpanOf, which reads a step's notes on first
 * use and keeps the result. Know fills the same store beforehand.
 */
#include "model/phases/PhaseTimes.h"

#include "model/phases/CalcInfo.h"
#include "model/phases/GenInfo.h"
#include "model/phases/PhaseData.h"
#include "storage/project/ProjectDir.h"

#include <algorithm>
#include <cmath>

TPhaseTimes::TPhaseTimes(const TProjectDir& Files, const TGenInfo& Info, TReadNotes ReadNotes)
    : FFiles(Files), FInfo(Info), FReadNotes(std::move(ReadNotes))
{
}

// During an earthquake the time of the project stands still, so their sum is that of either.
void TPhaseTimes::Know(int Step, const TCalcInfo& Notes)
{
    // Only the project times are in the project's unit. With a factor of 86400, SMTime 10 and
    // MTime 2 give a span from 691200 to 864000.
    const double Unit = FInfo.StorageUnits.Factor(unTime), End = Unit * Notes.SMTime + Notes.SMDynTime;
    FSpans[Step] = {End - Unit * Notes.MTime - Notes.MDynTime, End};
}

TPhaseTimes::TSpan TPhaseTimes::SpanOf(int Step)
{
    if (!FSpans.contains(Step)) {
        // Entered before reading, so that a step whose notes are not available is not read again;
        // it stays unknown until Know replaces the entry.
        FSpans[Step] = {NAN, NAN};
        if (const auto Notes = FReadNotes(Step))
            Know(Step, *Notes);
    }
    return FSpans[Step];
}

std::span<const int> TPhaseTimes::StepsOf(const TPhaseData& Phase)
{
    if (!FSteps)
        FSteps = FFiles.StepsWithFiles();
    if (Phase.NrSteps() == 0)
        return {};
    // Both searches need FSteps in ascending order. The span points into FSteps.
    return {std::ranges::lower_bound(*FSteps, Phase.FirstStep),
            std::ranges::upper_bound(*FSteps, Phase.LastStep)};
}

// The first steps may have no file: then the phase began where the one before it ended. An earthquake may
// have a time of its own, from 0 on.
double TPhaseTimes::EndOf(const TPhaseDataList& Phases, const TPhaseData& Phase, int Step)
{
    const std::span<const int> Steps = StepsOf(Phase);
    if (Steps.empty())
        return NAN;
    // fmin ignores a NaN, so one known time is enough. If the phase before ended at 100 and the
    // first file begins at 130, the phase began at 100; if that file begins at 0, it began at 0.
    double Begin = SpanOf(Steps.front()).Begin;
    if (const TPhaseData* Before = Phase.ID() == 0 ? nullptr : Phases.GetPhase(Phase.Parameters.StartPhase);
        Before && !StepsOf(*Before).empty())
        Begin = std::fmin(Begin, SpanOf(StepsOf(*Before).back()).End);
    return SpanOf(Step).End - Begin;
}

std::optional<int> TPhaseTimes::Nearest(const TPhaseDataList& Phases, const TPhaseData& Phase, double Time,
                                        int Guess)
{
    const std::span<const int> Steps = StepsOf(Phase);
    const auto TimeOf = [&](int Step) { return EndOf(Phases, Phase, Step); };
    if (std::ranges::binary_search(Steps, Guess) && TimeOf(Guess) == Time)
        return Guess;
    // Written as a negation so that NaN ends here too.
    if (Steps.empty() || !(TimeOf(Steps.back()) > 0))
        return {};
    // Bisection by time reads the notes of a few steps instead of all of them.
    const auto After = std::ranges::lower_bound(Steps, Time, {}, TimeOf);
    if (After == Steps.end()) {
        const auto [Begin, End] = SpanOf(Steps.back());
        // A time past the end still means the last step if the excess is no longer than that step:
        // after one from 90 to 100, 108 gives it and 115 gives -1.
        return Time - TimeOf(Steps.back()) <= End - Begin ? Steps.back() : -1;
    }
    const int Before = After == Steps.begin() ? *After : After[-1];
    const double Early = Time - TimeOf(Before), Late = TimeOf(*After) - Time;
    if (std::isnan(Early + Late))
        return {};
    // Between ends at 10 and 20, a time of 14 gives the earlier step, and 15, a tie, the later
    // one.
    return Before != *After && Early < Late ? Before : *After;
}
