#pragma once

#include "model/phases/CalcInfo.h"
#include "model/phases/PhaseData.h"
#include "storage/quantities/ContourTypes.h"

#include <deque>

struct TPhaseResult;

// A step that has a result file, and what the kernel recorded about it.
struct TStepResult
{
    int StepNr = 0;
    const TPhaseResult* PhaseResult = nullptr;
    TCalcInfo CalcInfo;
    bool HasCalcInfo = true; // false if its file is not read, or cannot be
    TContourTypeSet Absent;  // quantities that its file lacks

    int PhaseNr() const;
    // Whether this is the last step of its phase.
    bool IsPhaseStep() const;
};

struct TPhaseResult
{
    const TPhaseData* PhaseData = nullptr;
    std::vector<TStepResult*> Steps; // in ascending order
    // The structures that exist in the phase: their positions from 1, per kind. Loaders fill them.
    std::array<std::vector<int>, StructureTypeCount> EnabledStructures;
    // The kinds of which the phase says that. Of others, an empty list means nothing.
    TStructureTypeSet KnownStructures;

    QString Description() const { return PhaseData->Description(); }
    const TStepResult* LastStep() const { return Steps.empty() ? nullptr : Steps.back(); }
    int StepNr() const { return Steps.empty() ? -1 : Steps.back()->StepNr; }
};

// The steps whose files are read: each may have to come from a server first. The last ones tell what all
// steps of their phases have in common.
enum class TStepNotes { LastOfPhases, All };

// All phases of a project and all steps with a result file, for lists and for curves over the steps. The
// phase list must outlive it.
class TPhaseResults
{
public:
    TPhaseResults(const TPhaseDataList& PhaseList, const TProjectDir& ProjectDir, TStepNotes Notes);
    TPhaseResults(const TPhaseResults&) = delete;
    TPhaseResults& operator=(const TPhaseResults&) = delete;

    const TStepNotes Notes;
    // In the order of the phase list. Their addresses are stable.
    std::deque<TPhaseResult> Phases;
    std::deque<TStepResult> Steps;

    // Null when there is none.
    TPhaseResult* GetPhaseResult(int Phase);
    TStepResult* GetStepResults(int Step);
    const TStepResult* LastStep() const { return Steps.empty() ? nullptr : &Steps.back(); }

    // Copies each phase's calculation type to its steps. Call it after the steps' CalcInfo was read.
    void FixCalcInfo();
};
