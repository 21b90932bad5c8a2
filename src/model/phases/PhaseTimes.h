#pragma once

#include <functional>
#include <map>
#include <optional>
#include <span>
#include <vector>

class TPhaseData;
class TPhaseDataList;
class TProjectDir;
struct TCalcInfo;
struct TGenInfo;

// When the steps of a project ended, in seconds since their phase began: days of consolidation as well as
// those of an earthquake. It reads as few step files as it can, and each once, because there may be hundreds
// of them. Main thread only.
class TPhaseTimes
{
public:
    // The notes of a step; nullopt if its file can't be read, or not at once.
    using TReadNotes = std::function<std::optional<TCalcInfo>(int Step)>;
    // Files and Info, which has the unit of time, must outlive it.
    TPhaseTimes(const TProjectDir& Files, const TGenInfo& Info, TReadNotes ReadNotes);

    // Spares reading them.
    void Know(int Step, const TCalcInfo& Notes);
    // 0 in a phase that takes no time; NaN if unknown.
    double EndOf(const TPhaseDataList& Phases, const TPhaseData& Phase, int Step);
    // The step that ended nearest to that time, or -1 if the phase was over by then; nullopt if it takes no
    // time, or if that is unknown. Guess is looked at first.
    std::optional<int> Nearest(const TPhaseDataList& Phases, const TPhaseData& Phase, double Time, int Guess);

private:
    struct TSpan
    {
        double Begin, End;
    };
    TSpan SpanOf(int Step);
    std::span<const int> StepsOf(const TPhaseData& Phase);

    const TProjectDir& FFiles;
    const TGenInfo& FInfo;
    const TReadNotes FReadNotes;
    std::optional<std::vector<int>> FSteps; // that have a file
    std::map<int, TSpan> FSpans;            // by step
};
