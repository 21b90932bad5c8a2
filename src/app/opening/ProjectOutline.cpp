#include "app/opening/ProjectOutline.h"

#include "app/opening/FileReaders.h"
#include "core/text/Translate.h"
#include "loading/projects/ProjectLoader.h"
#include "loading/steps/StepFiles.h"
#include "platform/ProjectFs.h"

#include <ranges>

std::unique_ptr<TProjectOutline> TProjectOutline::Load(const QString& ProjectFile)
{
    try {
        std::unique_ptr<TProjectOutline> Outline(new TProjectOutline(ProjectFile));
        RecognizeFlowProject(Outline->FProjectDir);
        const TProjectLoader* Loader = TFileReader::GetProjectLoader(Outline->FProjectDir);
        if (Loader && Loader->LoadPhases(Outline->FProjectDir, Outline->FPhaseList, true))
            return Outline;
    } catch (const ESvkException&) {
        // Opening the project reports it.
    }
    return nullptr;
}

std::optional<TStepChoice> TProjectOutline::GetLastStepPhase() const
{
    if (const int Phase = FPhaseList.GetLastPhaseIDWithResults(); Phase >= 0)
        return TStepChoice{catCalculationResults, FPhaseList.DetermineLastStepOfPhase(Phase)};
    if (const int Phase = FPhaseList.GetLastPhaseIDForPreview(); Phase >= 0)
        return TStepChoice{catPreview, Phase};
    return {};
}

std::optional<TStepChoice> TProjectOutline::StepOfPhase(int PhaseID) const
{
    const std::vector<TStep> Steps = FPhaseList.GetExistingStepsList(FProjectDir);
    for (const TStep& Step : Steps | std::views::reverse)
        if (Step.Phase == PhaseID)
            return TStepChoice{catCalculationResults, Step.Step};
    if (ProjectFs::Exists(FProjectDir.PhaseFile(PhaseID)))
        return TStepChoice{catPreview, PhaseID};
    return {};
}

void TProjectOutline::ReadTimes()
{
    TProjectData Data;
    QString Problem;
    try {
        if (!TFileReader::GetProjectLoader(FProjectDir)->Load(FProjectDir, Data, Problem))
            return;
        FInfo.SetUnitT(Data.UnitT);
    } catch (const ESvkException&) { // opening the project reports it
        return;
    }
    FInfo.Is3D = !FProjectDir.Is2D();
    FPhaseList.Times = TimesOfSteps(FProjectDir, FInfo);
}

int TProjectOutline::StepAt(const TPlaceOfStep& Place)
{
    ReadTimes();
    const int Step = Place.Find(FPhaseList);
    return Step < 0 ? FPhaseList.DetermineLastStepOfPhase(Place.Phase) : Step;
}

TProjectOutline::TPreview TProjectOutline::PreviewOf(int PhaseID) const
{
    const TPhaseData* Phase = FPhaseList.GetPhase(PhaseID);
    // Counted, because the phases of a damaged file may start from each other.
    for (int Count = 0; Phase && Count < FPhaseList.Count(); ++Count) {
        if (const QImage Picture = Phase->PreviewGraphic(); !Picture.isNull())
            return {Picture, Phase->Description() + ':'};
        Phase = Phase->ID() == 0 ? nullptr : FPhaseList.GetPhase(Phase->Parameters.StartPhase);
    }
    return {LoadProjectPreview(FProjectDir), TranslateText("Project preview")};
}
