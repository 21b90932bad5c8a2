/*
 * Lists the phases of a project and, for a phase with results, its steps that have a file. The
 * constructor fills both deques and links them both ways: a phase holds pointers to its steps, a
 * step one back to its phase. The lookups search these deques linearly and return pointers into
 * them.
 */
#include "model/phases/PhaseResults.h"

#include "storage/project/ProjectDir.h"

#include <algorithm>

int TStepResult::PhaseNr() const
{
    return PhaseResult ? PhaseResult->PhaseData->ID() : 0;
}

bool TStepResult::IsPhaseStep() const
{
    return PhaseResult && PhaseResult->StepNr() == StepNr;
}

TPhaseResults::TPhaseResults(const TPhaseDataList& PhaseList, const TProjectDir& ProjectDir, TStepNotes Notes)
    : Notes(Notes)
{
    for (int Index = 0; Index < PhaseList.Count(); ++Index) {
        const TPhaseData& Data = PhaseList[Index];
        TPhaseResult& Phase = Phases.emplace_back();
        Phase.PhaseData = &Data;
        // With FirstStep 5 and NrSteps() 3, the files of steps 5, 6 and 7 are looked for.
        for (int Step = Data.FirstStep; Data.HasResults && Step < Data.FirstStep + Data.NrSteps(); ++Step)
            if (ProjectDir.HasStepFile(Step))
                Phase.Steps.push_back(&Steps.emplace_back(TStepResult{Step, &Phase, {}, true, {}}));
    }
    // This waits until the lists are complete: IsPhaseStep compares with the last entry of Steps,
    // and while they grow each step is the last for a moment.
    for (TStepResult& Step : Steps)
        Step.HasCalcInfo = Notes == TStepNotes::All || Step.IsPhaseStep();
}

TPhaseResult* TPhaseResults::GetPhaseResult(int Phase)
{
    const auto Found =
        std::ranges::find(Phases, Phase, [](const TPhaseResult& Result) { return Result.PhaseData->ID(); });
    return Found == Phases.end() ? nullptr : &*Found;
}

TStepResult* TPhaseResults::GetStepResults(int Step)
{
    const auto Found = std::ranges::find(Steps, Step, &TStepResult::StepNr);
    return Found == Steps.end() ? nullptr : &*Found;
}

void TPhaseResults::FixCalcInfo()
{
    for (TStepResult& Step : Steps)
        Step.CalcInfo.CalculationTypeFromPhase = Step.PhaseResult->PhaseData->Parameters.CalcType;
}
