#pragma once

#include "exporters/submesh/BlockRefiner.h"
#include "loading/LoadProgress.h"

#include <optional>
#include <vector>

class TProjectDir;

// Refines the calculation files of a 3D project in place, so that the kernel can calculate a finer model:
// each ten-node tetrahedron becomes 8, each surface element 4 and each line load 2.
//
// Every replaced file is kept as a backup (".zin2", ".zms2", ".bak"). Files that only fit the old mesh
// (results, curve points, charts, annotations, stored views) get the ending ".coarse", so the project opens
// as not calculated. The open project is outdated afterwards and must be closed without saving anything.
class TSubMeshExporter
{
public:
    // Writes nothing. Throws ESubMesh, with the reason, unless the project can be subdivided: see also
    // CheckRefinable. One with backups is refused, because it has been subdivided before.
    TSubMeshExporter(const TProjectDir& ProjectDir, const TDataModel& DataModel);

    // All or nothing: after an exception, and after a cancellation (false), every file is as it was.
    [[nodiscard]] bool Export(const TLoadProgress& Progress = {});

private:
    struct TFile
    {
        QString Name, Backup;
        std::optional<TKernelFileKind> Kind{}; // none: it has no successor
        QString Refined{};                     // the successor, in a temporary folder
    };

    void ListFiles();
    void CheckFiles() const;
    void SwapFiles() const;

    const TProjectDir& FProjectDir;
    const TDataModel& FDataModel;
    std::vector<TFile> FFiles;
};
