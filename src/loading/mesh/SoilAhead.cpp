#include "loading/mesh/SoilAhead.h"

#include "loading/LoadProgress.h"
#include "loading/projects/ProjectFiles.h"
#include "model/DataModel.h"
#include "platform/Memory.h"

#include <exception>

TSoilAhead::TFiles::TFiles(const TProjectDir& ProjectDir)
    : Name(ProjectDir.ZMS()), Mesh(Name), Input(ProjectDir.ZIN())
{
}

TSoilAhead::TSoilAhead(const QString& ProjectFileName, qint64 SmallestFile)
    : FProjectDir(ProjectFileName), FFiles(FProjectDir)
{
    // Opening the project asks whether there is memory for it: what this takes must not change the answer.
    if (FProjectDir.Is2D() || FFiles.Input.Size < 0 || FFiles.Mesh.Size < SmallestFile ||
        8 * FFiles.Mesh.Size > AvailableMemory())
        return;
    FModel = std::make_unique<TDataModel>();
    FModel->GenInfo.ProjectType = FProjectDir.ProjectType();
    FModel->GenInfo.Is3D = true;
    FIsRead = std::async(std::launch::async, [this] { return Read(); });
    Current = this;
}

TSoilAhead::~TSoilAhead()
{
    if (Current == this)
        Current = nullptr;
    if (FIsRead.valid())
        FIsRead.wait();
}

bool TSoilAhead::Read()
{
    try {
        ReadInputFile3D(FProjectDir.ZIN(), *FModel);
        ReadSoil3D(FProjectDir, *FModel);
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

bool TSoilAhead::MoveTo(TDataModel& Model, const TProjectDir& ProjectDir, TLoadSteps& Steps)
{
    if (!Current || !Current->FIsRead.valid() || Current->FFiles != TFiles(ProjectDir))
        return false;
    while (Current->FIsRead.wait_for(std::chrono::milliseconds(50)) != std::future_status::ready)
        Steps.Next(0); // the user may cancel
    const std::unique_ptr<TDataModel> Ahead = std::move(Current->FModel);
    if (!Current->FIsRead.get())
        return false;
    Model.Clusters = std::move(Ahead->Clusters);
    Model.Mesh = std::move(Ahead->Mesh);
    Model.GenInfo.NrNodes = Ahead->GenInfo.NrNodes;
    Model.GenInfo.NrSoilElements = Ahead->GenInfo.NrSoilElements;
    Model.GenInfo.SmallestElem = Ahead->GenInfo.SmallestElem;
    return true;
}
