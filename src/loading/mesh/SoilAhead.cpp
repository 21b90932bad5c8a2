/*
 * Starts a thread that reads the input file and the soil of a 3D project into a model of its own,
 * and later hands the result to the model that is being opened. The constructor notes the file
 * versions before the thread starts, and MoveTo compares them twice: before it waits and after the
 * reading. MoveTo finds the reader through Current, which is cleared when the soil is taken over
 * or the reader is destroyed.
 */
#include "loading/mesh/SoilAhead.h"

#include "loading/LoadProgress.h"
#include "loading/projects/ProjectFiles.h"
#include "model/DataModel.h"
#include "platform/Memory.h"

#include <system_error>
#include <utility>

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
    try {
        FIsRead = std::async(std::launch::async, [this] { return Read(); });
        Current = this;
    } catch (const std::system_error&) {
        FModel.reset(); // without a thread, opening the project reads it
    }
}

TSoilAhead::~TSoilAhead()
{
    if (Current == this)
        Current = nullptr;
    // The thread uses the fields of this object, so they must outlive it. From here on the
    // progress callback returns false, and the wait lasts until Read has returned.
    FIsStopped = true;
    if (FIsRead.valid())
        FIsRead.wait();
}

bool TSoilAhead::Read()
{
    try {
        TLoadSteps Steps([this](double, const QString&) { return !FIsStopped; });
        ReadInputFile3D(FProjectDir.ZIN(), *FModel);
        ReadSoil3D(FProjectDir, *FModel, Steps);
        return true;
    } catch (...) {
        return false;
    }
}

bool TSoilAhead::MoveTo(TDataModel& Model, const TProjectDir& ProjectDir, TLoadSteps& Steps)
{
    if (!Current || !Current->FIsRead.valid() || Current->FFiles != TFiles(ProjectDir))
        return false;
    TSoilAhead& Reader = *std::exchange(Current, nullptr); // only once, also if the user cancels
    while (Reader.FIsRead.wait_for(std::chrono::milliseconds(50)) != std::future_status::ready)
        Steps.Next(0);
    const std::unique_ptr<TDataModel> Ahead = std::move(Reader.FModel);
    // Compared again, because the files may have been rewritten while the thread read them. Up to
    // here Model is unchanged, so the caller can still read it in the ordinary way.
    if (!Reader.FIsRead.get() || Reader.FFiles != TFiles(ProjectDir))
        return false;
    Model.Clusters = std::move(Ahead->Clusters);
    Model.Mesh = std::move(Ahead->Mesh);
    Model.GenInfo.NrNodes = Ahead->GenInfo.NrNodes;
    Model.GenInfo.NrSoilElements = Ahead->GenInfo.NrSoilElements;
    Model.GenInfo.SmallestElem = Ahead->GenInfo.SmallestElem;
    return true;
}
