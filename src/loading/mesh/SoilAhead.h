#pragma once

#include "loading/projects/ProjectVersion.h"
#include "storage/project/ProjectDir.h"

#include <atomic>
#include <future>
#include <memory>

class TDataModel;
class TLoadSteps;

// Reads the soil of a large 3D project in the background, while the windows that will show it are created.
// ReadMeshFile3D takes it over if the project is opened during the lifetime of this object.
class TSoilAhead
{
public:
    // Smaller meshes are read in no time. Problems are left to the opening of the project, which reports
    // them.
    explicit TSoilAhead(const QString& ProjectFileName, qint64 SmallestFile = 8 << 20);
    ~TSoilAhead();
    TSoilAhead(const TSoilAhead&) = delete;
    TSoilAhead& operator=(const TSoilAhead&) = delete;

    // Fills clusters, nodes and elements. Returns false if that has not been read ahead, or if the files have
    // changed since.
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

    static inline TSoilAhead* Current = nullptr;

    const TProjectDir FProjectDir;
    const TFiles FFiles; // as of before they are read
    std::unique_ptr<TDataModel> FModel;
    std::atomic<bool> FIsStopped = false;
    std::future<bool> FIsRead;
};
