#pragma once

#include "storage/project/ProjectTypes.h"
#include "storage/project/ReferenceFile.h"

#include <vector>

// How the files of a project are named.
struct TProjectFileNames
{
    TProjectType ProjectType;
    QString FolderExtension;  // of the data folder
    QString ProjectExtension; // of the project file
    QString GivenStem;        // of the project file that was given
};

// Where the files of a project lie: in its data folder and beside it, and first of all in the working copy,
// if there is one. It holds for one state of the reference file and never changes; the files are looked up.
class TProjectPlaces
{
public:
    // TempDir is the folder of the working copy, empty without one. Without a reference file, Reference names
    // only the project.
    TProjectPlaces(TProjectFileNames Names, const QString& TempDir, TReferenceFile Reference);

    const TReferenceFile& Reference() const { return FReference; }
    const QString& TempDir() const { return FTempDir; }
    bool HasTempDir() const { return !FTempDir.isEmpty(); }
    // "Dam", and the folder of Dam.Q2D. Empty for a project that was never saved.
    const QString& ProjectName() const { return FProjectName; }
    const QString& ProjectFolder() const { return FProjectFolder; }
    // The data folder; empty if the project has none.
    QString ProjectDirectory() const;
    // The folder whose files may change.
    QString WorkDir() const { return HasTempDir() ? FTempDir : ProjectDirectory(); }

    // For these functions see TProjectFiler.
    QString FileRead(const QString& Extension) const;
    QStringList ExtensionsRead() const;
    QString FileWrite(const QString& Extension) const;

    // Whether that existing file, as ProjectFs::Find spells it, lies where this project's files do.
    bool Holds(const QString& File) const;
    // "Dam.L03" is "data.L03" in the data folder.
    QString ToDataFileName(const QString& FileName) const;
    // Whether the working copy counts that file of its project as deleted.
    bool IsDeleted(const QString& FileName) const;

private:
    // One location to search: Folder + Stem + extension.
    struct TPlace
    {
        QString Folder;
        QString Stem;
        bool IsBehindCopy; // in the project behind a working copy: read-only
    };

    TProjectFileNames FNames;
    QString FProjectName;
    QString FProjectFolder;
    QString FTempDir;
    TReferenceFile FReference;   // deleted files by their names in the data folder
    std::vector<TPlace> FPlaces; // in the order in which they are searched
    TPlace FOwnPlace;            // of files that don't exist yet
};
