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
#include "storage/project/FileParts.h"
#include "storage/project/ProjectDir.h"

#include <QFile>

#include <set>

namespace {

// If a file lists others of a kind than the mesh has, the user has edited these since. Then a number may
// stand for something else there.
TStructureTypeSet EditedKinds(const TThingNames& Listed, const TDataModel& Model)
{
    std::set<std::pair<TStructureType, int>> Present;
    for (int Cluster = 0; Cluster < std::ssize(Model.Clusters); ++Cluster)
        Present.emplace(fsSoil, Cluster);
    Model.Structures.ForEach(
        [&](const TStructure& Structure) { Present.emplace(Structure.StructureType(), Structure.ChainNo); });
    TStructureTypeSet Edited;
    for (const auto& Thing : Present)
        if (!Listed.contains(Thing))
            Edited.Include(Thing.first);
    for (const auto& [Thing, Name] : Listed)
        if (!Present.contains(Thing))
            Edited.Include(Thing.first);
    return Edited;
}

} // namespace

void ReadExplorerNames(const TProjectDir& ProjectDir, const TPhaseDataList& Phases, TDataModel& Model,
                       TLoadSteps& Steps)
{
    const TScopedTimer Timer("ReadExplorerNames");
    const TCodePageInUse CodePage(ProjectDir.CodePage());
    Steps.Begin(TranslateText("Preparing the model"), 1);
    const auto FileOf = [&](int Phase) { return ProjectFs::Find(ProjectDir.EXX(Phase)); };
    // Returns false if the file lists nothing, as if it is missing or damaged.
    const auto Read = [&](const QString& FileName, bool IsOfCalculation) {
        if (FileName.isEmpty() || PlaceOf(FileName) == TFilePlace::Online)
            return false;
        Steps.Fetch({FileName});
        QFile File(FileName);
        if (!OpenToRead(File))
            return false;
        const TThingNames Listed = NamesInExplorerFile(File.readAll(), Model.GenInfo.Is3D);
        TStructureTypeSet Nameless = StructuresOfSteps;
        if (!IsOfCalculation)
            Nameless = Nameless | EditedKinds(Listed, Model);
        for (const auto& [Thing, Name] : Listed)
            if (!Nameless.Has(Thing.first) && !Name.isEmpty())
                Model.Names.emplace(Thing, Name);
        return !Listed.empty();
    };
    Model.Names.clear();
    // The copy that the calculation kept is not edited. It also lists what got no elements.
    const QString OfPhase = FileOf(Model.LoadedStep.Phase);
    if (Read(OfPhase, TFileParts(OfPhase).Stem.endsWith(".CALC", Qt::CaseInsensitive)))
        return;
    QStringList Others;
    {
        const ProjectFs::TOneLook Look(ProjectDir.OperationMode() != omSyncToTemp);
        for (int Index = 0; Index < Phases.Count(); ++Index)
            Others += FileOf(Phases[Index].Parameters.ID);
    }
    for (const QString& FileName : Others)
        if (Read(FileName, false))
            return;
}
