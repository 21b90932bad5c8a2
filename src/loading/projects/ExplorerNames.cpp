#include "loading/projects/ExplorerNames.h"

#include "core/program/ScopedTimer.h"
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

#include <set>

namespace {

// If a file lists others of a kind than the mesh has, the user has edited these since. Then a number may
// stand for something else there.
TThingNames NamesThatFit(const TThingNames& Listed, const TDataModel& Model)
{
    std::set<std::pair<TStructureType, int>> Present;
    for (int Cluster = 0; Cluster < std::ssize(Model.Clusters); ++Cluster)
        Present.emplace(fsSoil, Cluster);
    Model.Structures.ForEach(
        [&](const TStructure& Structure) { Present.emplace(Structure.StructureType(), Structure.ChainNo); });
    TStructureTypeSet Edited = StructuresOfSteps;
    for (const auto& Thing : Present)
        if (!Listed.contains(Thing))
            Edited.Include(Thing.first);
    for (const auto& [Thing, Name] : Listed)
        if (!Present.contains(Thing))
            Edited.Include(Thing.first);
    TThingNames Names = Listed;
    std::erase_if(Names,
                  [&](const auto& Item) { return Edited.Has(Item.first.first) || Item.second.isEmpty(); });
    return Names;
}

} // namespace

void ReadExplorerNames(const TProjectDir& ProjectDir, const TPhaseDataList& Phases, TDataModel& Model,
                       TLoadSteps& Steps)
{
    const TScopedTimer Timer("ReadExplorerNames");
    const TCodePageInUse CodePage(ProjectDir.CodePage());
    Steps.Begin(TranslateText("Preparing the model"), 1);
    const auto FileOf = [&](int Phase) { return ProjectFs::Find(ProjectDir.EXX(Phase)); };
    const auto Read = [&](const QString& FileName) {
        if (FileName.isEmpty() || PlaceOf(FileName) == TFilePlace::Online)
            return;
        Steps.Fetch({FileName});
        if (QFile File(FileName); OpenToRead(File))
            Model.Names = NamesThatFit(NamesInExplorerFile(File.readAll(), Model.GenInfo.Is3D), Model);
    };
    Model.Names.clear();
    Read(FileOf(Model.LoadedStep.Phase));
    if (!Model.Names.empty())
        return;
    QStringList Others;
    {
        const ProjectFs::TOneLook Look(ProjectDir.OperationMode() != omSyncToTemp);
        for (int Index = 0; Index < Phases.Count(); ++Index)
            Others += FileOf(Phases[Index].Parameters.ID);
    }
    for (const QString& FileName : Others)
        if (Model.Names.empty())
            Read(FileName);
}
