#pragma once

#include "loading/projects/ProjectVersion.h"
#include "storage/project/ProjectDir.h"

#include <atomic>
#include <future>
#include <memory>

class TDataModel;
class TLoadSteps;

// What a project with such a mesh file needs of the heap, up to its first picture, is filled in the
// background.
void PrepareHeapForMesh(qint64 FileSize);

// Reads the mesh of a large 3D project in the background, while the windows that will show it are created.
// TDataLoader takes it over if the project is opened during the lifetime of this object.
class TMeshAhead
{
public:
    // Smaller meshes are read in no time. Problems are left to the opening of the project, which reports
    // them.
    explicit TMeshAhead(const QString& ProjectFileName, qint64 SmallestFile = 8 << 20);
    ~TMeshAhead();
    TMeshAhead(const TMeshAhead&) = delete;
    TMeshAhead& operator=(const TMeshAhead&) = delete;

    // Ends the reading as soon as it can. Returns whether it has ended, so that the destructor needs no wait.
    bool Stop();

    // Fills the model as ReadMeshFile3D and ConnectMesh do. Returns false if that has not been done ahead, or
    // if the files have changed since.
    [[nodiscard]] static bool MoveTo(TDataModel& Model, const TProjectDir& ProjectDir, TLoadSteps& Steps);

private:
    struct TFiles
    {
        explicit TFiles(const TProjectDir& ProjectDir);
        bool operator==(const TFiles&) const = default;

        QString Name;
        TFileVersion Mesh, Input;
    };
    bool Read();

    static inline TMeshAhead* Current = nullptr;

    const TProjectDir FProjectDir;
    const TFiles FFiles; // as of before they are read
    std::unique_ptr<TDataModel> FModel;
    std::atomic<bool> FIsStopped = false;
    std::future<bool> FIsRead;
};
