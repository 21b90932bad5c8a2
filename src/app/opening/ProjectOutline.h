#pragma once

#include "model/phases/GenInfo.h"
#include "model/phases/PhaseData.h"
#include "model/phases/PlaceOfStep.h"
#include "storage/project/ProjectDir.h"

// A step to open, or a phase to preview. It is carried beside the file name, which may contain any character.
struct TStepChoice
{
    TCallType CallType; // catCalculationResults or catPreview
    int Number;
    bool operator==(const TStepChoice&) const = default;
};

// The phases and pictures of a project that is not open, for the open dialog.
class TProjectOutline
{
public:
    // Null for a file that is no project, or of a kind that cannot be read.
    static std::unique_ptr<TProjectOutline> Load(const QString& ProjectFile);

    const TProjectDir& ProjectDir() const { return FProjectDir; }
    const TPhaseDataList& PhaseList() const { return FPhaseList; }

    // The last step of the last phase with results, else the last preview.
    std::optional<TStepChoice> GetLastStepPhase() const;
    // The phase's highest step that has a file, else its preview.
    std::optional<TStepChoice> StepOfPhase(int PhaseID) const;
    // The present number of a step, or of the last one of its phase if that has fewer steps now; -1 if the
    // phase is gone.
    int StepAt(const TPlaceOfStep& Place);

    struct TPreview
    {
        QImage Picture{}; // null when there is none
        QString Caption{};
    };
    // The picture of the phase, else of the nearest phase that it starts from, else of the project.
    TPreview PreviewOf(int PhaseID) const;

private:
    explicit TProjectOutline(const QString& ProjectFile) : FProjectDir(ProjectFile) {}

    void ReadTimes();

    TProjectDir FProjectDir;
    TGenInfo FInfo; // only for the times of the steps
    TPhaseDataList FPhaseList;
};
