/*
 * Reads a large 3D mesh into a private model on a second thread and later moves the result into
 * the model of the project being opened. The constructor starts the thread and registers the
 * object in Current, where MoveTo finds it. The file versions are compared before and after the
 * wait, so a mesh that changed meanwhile is not used. Whenever this path gives up, MoveTo returns
 * false and the caller has to read the files itself.
 */
#include "loading/mesh/MeshAhead.h"

#include "loading/LoadProgress.h"
#include "loading/mesh/MeshStructures.h"
#include "loading/projects/ProjectFiles.h"
#include "model/DataModel.h"
#include "platform/Heap.h"
#include "platform/Memory.h"

#include <system_error>
#include <utility>

void PrepareHeapForMesh(qint64 FileSize)
{
    constexpr qint64 LargeMesh = 8 << 20; // about 150,000 nodes
    constexpr qint64 FirstPicture = 48 << 20;
    // A file of 10 MiB asks for 5 * 10 + 48 = 98 MiB.
    if (FileSize >= LargeMesh)
        PrepareHeap(5 * FileSize + FirstPicture);
}

TMeshAhead::TFiles::TFiles(const TProjectDir& ProjectDir)
    : Name(ProjectDir.ZMS()), Mesh(Name), Input(ProjectDir.ZIN())
{
}

TMeshAhead::TMeshAhead(const QString& ProjectFileName, qint64 SmallestFile)
    : FProjectDir(ProjectFileName), FFiles(FProjectDir)
{
    // Opening the project asks whether there is memory for it: what this takes must not change the answer.
    if (FProjectDir.Is2D() || FFiles.Input.Size < 0 || FFiles.Mesh.Size < SmallestFile ||
        8 * FFiles.Mesh.Size > AvailableMemory())
        return;
    PrepareHeapForMesh(FFiles.Mesh.Size);
    FModel = std::make_unique<TDataModel>();
    // Set before the thread starts, because from then on the thread works on FModel.
    FModel->GenInfo.ProjectType = FProjectDir.ProjectType();
    FModel->GenInfo.Is3D = true;
    try {
        FIsRead = std::async(std::launch::async, [this] { return Read(); });
        Current = this;
    } catch (const std::system_error&) {
        FModel.reset(); // without a thread, opening the project reads it
    }
}

// The thread uses the members through this, so they must outlive it.
TMeshAhead::~TMeshAhead()
{
    if (!Stop())
        FIsRead.wait();
}

bool TMeshAhead::Stop()
{
    if (Current == this)
        Current = nullptr;
    // The thread sees this at its next progress call, where TLoadSteps throws and Read returns
    // false.
    FIsStopped = true;
    return !FIsRead.valid() || FIsRead.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

bool TMeshAhead::Read()
{
    try {
        TLoadSteps Steps([this](double, const QString&) { return !FIsStopped; });
        ReadInputFile3D(FProjectDir.ZIN(), *FModel);
        ReadMeshFile3D(FProjectDir, *FModel, Steps);
        ConnectMesh(*FModel);
        // Any problem rejects the whole result, so that the regular reading meets it again and can
        // report it.
        return FModel->StructureBuilder.TakeProblems().isEmpty();
    } catch (...) {
        return false;
    }
}

bool TMeshAhead::MoveTo(TDataModel& Model, const TProjectDir& ProjectDir, TLoadSteps& Steps)
{
    if (!Current || !Current->FIsRead.valid() || Current->FFiles != TFiles(ProjectDir))
        return false;
    TMeshAhead& Reader = *std::exchange(Current, nullptr); // only once, also if the user cancels
    // Next(0) reports without advancing and throws if the user cancels; the destructor then still
    // waits for the thread.
    while (Reader.FIsRead.wait_for(std::chrono::milliseconds(50)) != std::future_status::ready)
        Steps.Next(0);
    const std::unique_ptr<TDataModel> Ahead = std::move(Reader.FModel);
    // get() also makes the future invalid, so a later Stop returns true at once.
    if (!Reader.FIsRead.get() || Reader.FFiles != TFiles(ProjectDir))
        return false;
    Model.Clusters = std::move(Ahead->Clusters);
    Model.Mesh = std::move(Ahead->Mesh);
    Model.Structures = std::move(Ahead->Structures);
    Model.StructureBuilder.Arrays = std::move(Ahead->StructureBuilder.Arrays);
    Model.SoilStructureLink = std::move(Ahead->SoilStructureLink);
    Model.VarmonData = std::move(Ahead->VarmonData);
    Model.Frames = std::move(Ahead->Frames);
    Model.GenInfo.NrNodes = Ahead->GenInfo.NrNodes;
    Model.GenInfo.NrSoilElements = Ahead->GenInfo.NrSoilElements;
    Model.GenInfo.SmallestElem = Ahead->GenInfo.SmallestElem;
    return true;
}
