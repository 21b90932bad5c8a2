#pragma once

#include "storage/project/ProjectTypes.h"
#include "storage/project/ReferenceFile.h"

#include <functional>
#include <optional>
#include <vector>

class TGlobalMultiReadExclusiveWriteLock;

// Where the files of a project lie. A project is a project file (Dam.Q2D) and the folder beside it
// (Dam.Q2DAT) with the files of the kernel, named after the project or "data".
//
// A program that edits a project works on a copy: a folder for temporary files with what changed since the
// project was saved, and a note that names the project. The copy's files come before the project's own, and
// saving moves them there. Nothing is written, emptied or deleted unless it is asked for.
class TProjectFiler
{
public:
    // What the files of a project are called inside its folder.
    static constexpr auto DataStem = "data";

    // Project is a project file of that kind: beside its data folder, in it, or in a working copy.
    TProjectFiler(const QString& Project, TProjectType ProjectType, TProjectMode ProjectMode);

    // The project as the user knows it, also when a working copy is open: "Dam", and the folder of Dam.Q2D.
    // Empty for a project that was never saved.
    const QString& GetProjectName() const { return FProjectName; }
    const QString& GetProjectFolder() const { return FProjectFolder; }
    // With the files of the kernel; empty for a project without one.
    QString GetProjectDirectory() const;
    bool HasTempDir() const { return !FTempDir.isEmpty(); }

    // --- Files by their extension, ".L03"
    // The existing one; empty when there is none.
    QString GetFileRead(const QString& Extension) const;
    // The extensions of all files that GetFileRead finds, from one listing per folder. May hold duplicates.
    QStringList GetExtensionsRead() const;
    // Where it is to be written: in a working copy never the project's own.
    QString GetFileWrite(const QString& Extension) const;
    // The same for a file that is changed in place: a working copy gets the project's first.
    QString GetFileModify(const QString& Extension) const;
    // All that end so, whatever stands before: with ".CXX" also data.014.CXX.
    QStringList GetFilesReadEndingWithExtension(const QString& Extension) const;
    // In a working copy the project's own stays until it is saved, but counts as deleted.
    void DeleteFile(const QString& FileName);
    // Takes that back for all files that were deleted in the working copy.
    void UnlistDeletedFiles();

    // --- Working copies. These answer false when another program keeps the copy busy.
    // Makes an empty folder a working copy of Project. Raises EProjectDir when there are files in it.
    static void OpenProject(const QString& Project, const QString& TempDir);
    // What work a folder holds that can be taken up again: the project it belongs to, full and without
    // extension, or an empty text for one that was never saved. Nothing when the folder is no working copy,
    // is unchanged, or its project can't be found; it may still hold all that there is of the user's work.
    static std::optional<QString> FindRestorableProject(const QString& TempDir,
                                                        const QString& FolderExtension);

    // Moves the files of the working copy to their project. Those that could not be moved, copied or deleted
    // are added to ErrorFiles and stay where they are; the first one ends it unless errors are ignored.
    bool SaveProject(QStringList& ErrorFiles, bool IgnoreErrors = false);
    // Saves under another name, and goes on with that project. With FirstEmptyTargetDir it takes the place of
    // one that is there, which goes when the new one is complete.
    bool SaveProject(const QString& Project, QStringList& ErrorFiles, bool IgnoreErrors = false,
                     bool FirstEmptyTargetDir = false);
    // Which files saving is about; all when not set.
    std::function<bool(const QString& FileName)> OnIsRelevantFile;

    // Deletes all files of the working copy but its note, and the whole folder.
    bool EmptyTempDir();
    bool RemoveTreeTempDir();

private:
    // One name under which a file may lie: Folder + Stem + extension.
    struct TPlace
    {
        QString Folder;
        QString Stem;
        bool IsBehindCopy; // in the project of a working copy: read there, never written
    };

    void ReadReference();
    void SetProject(const QString& Base);
    QString ReferenceFileName() const { return FTempDir + TReferenceFile::Name; }
    // Keeps other programs out of the working copy and reads its note again.
    std::unique_ptr<TGlobalMultiReadExclusiveWriteLock> LockCopy();
    void StoreReference() const;

    // "Dam.L03" is "data.L03" in the data folder.
    QString ToDataFileName(const QString& FileName) const;
    // Whether the working copy counts that file of its project as deleted.
    bool IsDeleted(const QString& FileName) const;
    // The folder whose files may change.
    QString WorkDir() const { return HasTempDir() ? FTempDir : GetProjectDirectory(); }
    // The names of the files there that saving is about.
    QStringList FilesOf(const QString& Folder) const;
    // The same of the project behind a working copy, without those that the copy replaces or deletes.
    QStringList UnchangedFiles() const;
    bool CopyProjectFileUp() const;

    const TProjectType FProjectType;
    const QString FFolderExtension;
    QString FProjectExtension;
    QString FGivenStem;
    QString FProjectName;
    QString FProjectFolder;
    QString FTempDir;            // empty without a working copy
    TReferenceFile FReference;   // deleted files by their names in the data folder
    std::vector<TPlace> FPlaces; // in the order in which they are searched
    TPlace FOwnPlace;            // of files that don't exist yet
};
