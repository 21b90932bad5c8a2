#include "loading/projects/ExplorerNames.h"

#include "core/program/ScopedTimer.h"
#include "core/tasks/Tasks.h"
#include "core/text/TextCodecs.h"
#include "core/text/Translate.h"
#include "model/DataModel.h"
#include "model/phases/PhaseData.h"
#include "platform/HeldFiles.h"
#include "platform/OnlineFiles.h"
#include "platform/ProjectFs.h"
#include "storage/project/ExplorerFile.h"
#include "storage/project/ProjectDir.h"

#include <QFile>

namespace {

// Those that an explorer file may name, and that are the same in all phases.
bool HasAllNames(const TDataModel& Model)
{
    for (int Cluster = 0; Cluster < std::ssize(Model.Clusters); ++Cluster)
        if (!Model.Names.contains({fsSoil, Cluster}))
            return false;
    bool HasAll = true;
    (KindsInExplorer(Model.GenInfo.Is3D) - StructuresOfSteps).ForEach([&](TStructureType Kind) {
        for (const TStructure& Structure : Model.Structures.Items(Kind))
            HasAll = HasAll && Model.Names.contains({Kind, Structure.ChainNo});
    });
    return HasAll;
}

} // namespace

void ReadExplorerNames(const TProjectDir& ProjectDir, const TPhaseDataList& Phases, TDataModel& Model,
                       TLoadSteps& Steps)
{
    const TScopedTimer Timer("ReadExplorerNames");
    const auto Read = [&](const QString& FileName) {
        const TCodePageInUse CodePage(ProjectDir.CodePage());
        QFile File(FileName);
        return !FileName.isEmpty() && OpenToRead(File)
                   ? NamesInExplorerFile(File.readAll(), Model.GenInfo.Is3D)
                   : TThingNames();
    };
    QSet<QString> Used;
    const auto Add = [&](const TThingNames& Names) {
        for (const auto& [Thing, Name] : Names) {
            const auto [Kind, Number] = Thing;
            // A phase that was changed since may call another thing so.
            if (!StructuresOfSteps.Has(Kind) && !Used.contains(Name) &&
                Model.Names.try_emplace({Kind, Kind == fsSoil ? Number - 1 : Number}, Name).second)
                Used.insert(Name);
        }
    };
    Model.Names.clear();
    const auto FileOf = [&](int Phase) { return ProjectFs::Find(ProjectDir.EXX(Phase)); };
    Add(Read(FileOf(Model.LoadedStep.Phase))); // usually, it names everything
    if (HasAllNames(Model))
        return;
    QStringList Others;
    {
        const ProjectFs::TOneLook Look(ProjectDir.OperationMode() != omSyncToTemp);
        for (int Index = 0; Index < Phases.Count(); ++Index)
            if (const QString Name = FileOf(Phases[Index].Parameters.ID);
                !Name.isEmpty() && PlaceOf(Name) != TFilePlace::Online)
                Others += Name;
    }
    Steps.Begin(TranslateText("Preparing the model"), 1);
    Steps.Fetch(Others);
    std::vector<TThingNames> OfOthers(Others.size());
    ParallelFor(Others.size(), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Index = First; Index < End; ++Index)
            OfOthers[Index] = Read(Others[Index]);
    });
    std::ranges::for_each(OfOthers, Add);
}
