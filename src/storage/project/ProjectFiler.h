#pragma once

#include "storage/project/ProjectPlaces.h"

#include <QDateTime>
#include <QSet>

#include <functional>
#include <memory>
#include <mutex>
#include <optional>

// Locates the files of a project. A project is a project file (Dam.Q2D) and a folder beside it (Dam.Q2DAT)
// with the kernel's files, named after the project or "data".
//
// A program that edits a project uses a working copy: a temporary folder with the files changed since the
// last save, and a reference file that names the project. The copy's files take precedence over the
// project's, and saving moves them there. Nothing is written or deleted unless requested.
//
// Each call follows what that program does meanwhile: it saves the project, also under another name, deletes
// files, or ends. When it has ended or has opened another project in that folder, this is the project as it
// was saved. Lookups are thread-safe.
class TProjectFiler
{
public:
    // The base name of the files inside the data folder.
    static constexpr auto DataStem = "data";

    // Project is a project file of that kind: beside its data folder, in it, or in a working copy.
    TProjectFiler(const QString& Project, TProjectType ProjectType, TProjectMode ProjectMode);

    // The project as the user knows it, also when a working copy is open: "Dam", and the folder of Dam.Q2D.
    // Empty for a project that was never saved.
    QString GetProjectName() const { return Places()->ProjectName(); }
    QString GetProjectFolder() const { return Places()->ProjectFolder(); }
    // The folder with the kernel's files; empty if the project has none.
    QString GetProjectDirectory() const { return Places()->ProjectDirectory(); }
    bool HasTempDir() const { return Places()->HasTempDir(); }
    // Whether it was opened from a working copy that is not its own any more.
    bool HasLeftCopy() const { return Places(), FHasLeftCopy; }

    // --- Files by extension, such as ".L03"
    // The existing file, or an empty string.
    QString GetFileRead(const QString& Extension) const;
    // The extensions of all files that GetFileRead finds, from one listing per folder. May hold duplicates.
    QStringList GetExtensionsRead() const;
    // The path to write to; in a working copy never the project's own file.
    QString GetFileWrite(const QString& Extension) const;
    // The same for a file that is modified in place: the project's file is first copied into the working
    // copy.
    QString GetFileModify(const QString& Extension) const;
    // All files with this ending: ".CXX" also matches data.014.CXX.
    QStringList GetFilesReadEndingWithExtension(const QString& Extension) const;
    // In a working copy the file is only marked as deleted until the project is saved.
    void DeleteFile(const QString& FileName);
    // Whether the file with this extension has such a mark.
    bool IsDeletedInCopy(const QString& Extension) const;
    // Removes all those marks.
    void UnlistDeletedFiles();

    // --- Working copies. These return false if another program has locked the copy.
    // Makes an empty folder a working copy of Project. Throws EProjectDir if it contains files.
    static void OpenProject(const QString& Project, const QString& TempDir);
    // The project whose unsaved work a folder holds: its full path without extension, or an empty string if
    // it was never saved. Returns nullopt if the folder is no working copy, is unchanged, or its project
    // cannot be found; the folder may then still hold the only copy of the user's work.
    static std::optional<QString> FindRestorableProject(const QString& TempDir,
                                                        const QString& FolderExtension);

    // Continues with another project, to which a working copy then belongs. No file is moved. An empty name
    // or one inside the working copy changes nothing.
    [[nodiscard]] bool SetProject(const QString& Project);
    // Copies the working copy's file with this extension into the folder above it, replacing what is there.
    // Returns false if there is no such file or it could not be copied.
    [[nodiscard]] bool CopyTempProjectFileUp(const QString& Extension) const;

    // Moves the files of the working copy to their project. A file that cannot be moved, copied or deleted
    // stays where it is and is added to ErrorFiles; saving stops there unless IgnoreErrors is set.
    bool SaveProject(QStringList& ErrorFiles, bool IgnoreErrors = false);
    // Saves under another name and continues with that project. With FirstEmptyTargetDir an existing project
    // is replaced, and removed only once the new one is complete.
    bool SaveProject(const QString& Project, QStringList& ErrorFiles, bool IgnoreErrors = false,
                     bool FirstEmptyTargetDir = false);
    // Selects the files to save; all if it is not set.
    std::function<bool(const QString& FileName)> OnIsRelevantFile;

    // EmptyTempDir deletes all files of the working copy but its reference file, RemoveTreeTempDir the whole
    // folder.
    bool EmptyTempDir();
    bool RemoveTreeTempDir();

private:
    using TPlaces = std::shared_ptr<const TProjectPlaces>;
    enum class TOrigin { Copy, Other, NotThereYet };
    struct TLock;

    // As the reference file says now.
    TPlaces Places() const;
    // Note: what it says, if it can be read.
    void Follow(const std::optional<QByteArray>& Note) const;
    void Use(const QString& TempDir, const QByteArray& Note) const;
    // While the reference file names this project.
    void FindMesh() const;
    void UseHome(const QString& Base) const;
    // Whether the project that the reference file names by now was saved from this working copy.
    TOrigin OriginOf(const QString& Base) const;
    void LeaveCopy() const;
    QString MeshExtension() const;
    QString ReferenceFileName() const { return FPlaces->TempDir() + TReferenceFile::Name; }
    // The project's full name without extension.
    QString BaseOf(const QString& Project) const;
    // Null if another program keeps it, or has opened another project in its folder.
    std::unique_ptr<TLock> LockCopy() const;
    void Store(const std::unique_ptr<TLock>& Lock, const TReferenceFile& Reference);

    // The names of the folder's files that OnIsRelevantFile selects.
    QStringList FilesOf(const TProjectPlaces& Now, const QString& Folder) const;
    // The same of the project behind a working copy, without those that the copy replaces or deletes.
    QStringList UnchangedFiles(const TProjectPlaces& Now) const;
    bool CopyProjectFileUp() const;

    TProjectFileNames FNames;
    mutable std::mutex FGuard; // of what follows
    mutable TPlaces FPlaces;
    mutable QByteArray FNote;        // the reference file
    mutable QDateTime FNoteTime;     // when it still named this project, by our clock
    mutable QSet<qint64> FMeshSizes; // of all meshes that were found
    mutable QDateTime FMeshTime;     // when the last one was, by our clock
    mutable bool FHasLeftCopy = false;
};
