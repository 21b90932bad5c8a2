#include "loading/projects/ProjectVersion.h"

#include "model/phases/PhaseData.h"
#include "platform/ProjectFs.h"

#include <QFileInfo>

TFileVersion::TFileVersion(const QString& FileName)
{
    if (const QFileInfo File(ProjectFs::Find(FileName)); File.isFile()) {
        Size = File.size();
        Time = File.lastModified();
    }
}

std::vector<TCalculatedPhase> CalculatedPhasesOf(const TPhaseDataList& Phases)
{
    std::vector<TCalculatedPhase> Result;
    for (int Index = 0; Index < Phases.Count(); ++Index)
        if (const TPhaseData& Phase = Phases[Index]; Phase.NrSteps() > 0)
            Result.push_back({Phase.ID(), Phase.FirstStep, Phase.LastStep, Phase.ResultsTime});
    return Result;
}
