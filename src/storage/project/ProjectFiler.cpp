#include "storage/project/ProjectFiler.h"

#include "core/text/Translate.h"
#include "platform/Deletion.h"
#include "platform/DriveCheck.h"
#include "platform/DriveClock.h"
#include "platform/ExclusiveFile.h"
#include "platform/FileLock.h"
#include "platform/HeldFiles.h"
#include "platform/ProjectFs.h"
#include "platform/RuntimeFolder.h"
#include "platform/SaveFile.h"
#include "platform/ShownPath.h"
#include "storage/project/FileParts.h"
#include "storage/project/ProjectDir.h"

#include <QDir>
#include <QFile>

#include <algorithm>

namespace {
constexpr std::chrono::seconds PatienceForNote(5); // while the input program has it
constexpr int EndOfSaving = 60; // s, between the last file of a project and the reference file

// The extension, or nothing when Name has another.
QString Without(const QString& Name, const QString& Extension)
{
    return !Extension.isEmpty() && Name.endsWith(Extension, Qt::CaseInsensitive)
               ? Name.chopped(Extension.size())
               : QString();
}

// Locks and unfinished files of the lists that others are saving just now.
bool IsOfProgramAtWork(const QString& Name)
{
    constexpr int LengthOfRandomName = 6; // which QSaveFile appends
    const qsizetype End = Name.lastIndexOf('.');
    return TProjectDir::IsOfTheUser(Name.left(End)) &&
           (Name.endsWith(".lock") || Name.size() - End - 1 == LengthOfRandomName);
}

// Collects what went wrong with files. The first failure ends the work unless errors are ignored.
struct TFileErrors
{
    QStringList& FileNames;
    bool IgnoreErrors;
    bool GoesOn = true;

    void Note(const QString& FileName, bool IsDone)
    {
        if (!IsDone)
            FileNames += FileName;
        GoesOn = GoesOn && (IsDone || IgnoreErrors);
    }
};
} // namespace

TProjectFiler::TProjectFiler(const QString& Project, TProjectType ProjectType, TProjectMode ProjectMode)
{
    const TFileParts Given(ProjectFs::Target(Project));
    FNames = {.ProjectType = ProjectType,
              .FolderExtension =
                  ProjectType == ptUndefined ? "" : InfoOf(ProjectType).FolderExtension[ProjectMode],
              .ProjectExtension = Given.Extension,
              .GivenStem = Given.Stem};

    // Working copies lie in the folder for temporary files. Elsewhere, or beside the project file, the note
    // is a leftover and may name another project. Where others can write, it may be theirs. Only those of one
    // kind look like a project, with a project file beside them.
    const QString Enclosing = Without(Given.Folder.chopped(1), FNames.FolderExtension);
    const bool LooksLikeProject =
        ProjectType == ptSorvik3DKanvo && SameName(Given.Stem, InfoOf(ProjectType).Placeholder);
    const QString Beside = Given.Folder + Given.Stem + FNames.FolderExtension + '/';
    const QString Copy = LooksLikeProject && ProjectFs::Exists(Beside) ? Beside : Given.Folder;
    const QString Note = ProjectFs::Find(Copy + TReferenceFile::Name);
    const bool IsLeftover =
        !LooksLikeProject && !Enclosing.isEmpty() && ProjectFs::Exists(Enclosing + Given.Extension);
    if (!Note.isEmpty() && ProjectType != ptUndefined && LiesIn(Copy, TemporaryFolder()) &&
        IsOwnFolder(Copy) && !IsLeftover)
        Use(Copy, TReferenceFile::Read(Note, PatienceForNote).value_or(QByteArray()));
    else
        UseHome(BaseOf(Project));
}

// The project file lies beside its data folder or in it.
QString TProjectFiler::BaseOf(const QString& Project) const
{
    const TFileParts Parts(ProjectFs::Target(Project));
    const QString Enclosing = Without(Parts.Folder.chopped(1), FNames.FolderExtension);
    return Enclosing.isEmpty() ? Parts.Folder + Parts.Stem : Enclosing;
}

void TProjectFiler::Use(const QString& TempDir, const QByteArray& Note) const
{
    FPlaces = std::make_shared<const TProjectPlaces>(FNames, TempDir, TReferenceFile::Parse(Note));
    FNote = Note;
    FNoteTime = QDateTime::currentDateTimeUtc();
    FindMesh();
}

void TProjectFiler::FindMesh() const
{
    if (!IsDriveResponding(FPlaces->ProjectFolder()))
        return;
    FMeshTime = QDateTime::currentDateTimeUtc();
    if (const QFileInfo Mesh(FPlaces->FileRead(MeshExtension())); Mesh.isFile())
        FMeshSizes.insert(Mesh.size());
}

void TProjectFiler::UseHome(const QString& Base) const
{
    FPlaces = std::make_shared<const TProjectPlaces>(FNames, QString(), TReferenceFile{.ProjectBase = Base});
}

TProjectFiler::TPlaces TProjectFiler::Places() const
{
    const std::scoped_lock Guard(FGuard);
    if (FPlaces->HasTempDir() && !FHasLeftCopy)
        Follow(TReferenceFile::Read(ReferenceFileName(), {}));
    return FPlaces;
}

void TProjectFiler::Follow(const std::optional<QByteArray>& Note) const
{
    if (Note == FNote) {
        FNoteTime = QDateTime::currentDateTimeUtc();
        // The windows ask every second, and the mesh may lie on a slow server.
        if (!FMeshTime.isValid() || FMeshTime.secsTo(FNoteTime) >= EndOfSaving / 2)
            FindMesh();
    } else if (!Note) {
        if (ProjectFs::FileNames(FPlaces->TempDir()).isEmpty())
            LeaveCopy();
    } else if (const QString Base = TReferenceFile::Parse(*Note).ProjectBase;
               !Base.isEmpty() || Note->contains('*')) { // else it is being written
        const bool IsFirst = FNote.isEmpty();            // nobody could read it until now
        const TOrigin Origin =
            IsFirst || SameName(Base, FPlaces->Reference().ProjectBase) ? TOrigin::Copy : OriginOf(Base);
        if (Origin == TOrigin::Copy)
            Use(FPlaces->TempDir(), *Note);
        else if (Origin == TOrigin::Other)
            LeaveCopy();
    }
}

// The input program has saved its project under another name, or has opened another one in the same folder.
// Only what it has saved was written since the reference file named this one. The project may be on a server,
// whose clock is not ours, and the project file may have been written long before the last results.
TProjectFiler::TOrigin TProjectFiler::OriginOf(const QString& Base) const
{
    if (Base.isEmpty())
        return TOrigin::Other;
    const TProjectPlaces Home(FNames, QString(), {.ProjectBase = Base});
    const QString File = Home.FileRead(FNames.ProjectExtension);
    if (File.isEmpty())
        return TOrigin::NotThereYet;
    const QString Place = TFileParts(File).Folder;
    if (!IsDriveResponding(Place))
        return TOrigin::NotThereYet;
    const auto Now = TimeOnDrive(Place);
    if (!Now) // the drive is full, or the input program cannot have written there, either
        return CanWriteIn(Place) ? TOrigin::NotThereYet : TOrigin::Other;
    const qint64 Age = FNoteTime.secsTo(QDateTime::currentDateTimeUtc()) + EndOfSaving;
    const auto IsNew = [Since = Now->addSecs(-Age)](const QString& Name) {
        return TimeOfChange(Name) >= Since;
    };
    const QString Folder = Home.ProjectDirectory();
    // A client that synchronises folders may have brought another project just now. The mesh of this one is
    // known, or was made since.
    const QFileInfo Mesh(Home.FileRead(MeshExtension()));
    if (!FMeshSizes.isEmpty() && Mesh.exists() && !FMeshSizes.contains(Mesh.size()) &&
        Mesh.lastModified() < FMeshTime.addSecs(-EndOfSaving))
        return TOrigin::Other;
    const bool IsSaved =
        IsNew(File) || std::ranges::any_of(ProjectFs::FileNames(Folder), [&](const QString& Name) {
            return !TProjectDir::IsOfTheUser(Name) && !IsOfProgramAtWork(Name) && IsNew(Folder + Name);
        });
    return IsSaved ? TOrigin::Copy : TOrigin::Other;
}

// From now on it is the project as it was saved, whatever the folder holds later. One that never was has
// gone.
void TProjectFiler::LeaveCopy() const
{
    FHasLeftCopy = true;
    const QString Base = FPlaces->Reference().ProjectBase;
    if (Base.isEmpty())
        Use(FPlaces->TempDir() + "closed/", {});
    else
        UseHome(Base);
}

QString TProjectFiler::MeshExtension() const
{
    return InfoOf(FNames.ProjectType).Is2D ? ".MSH" : ".ZMS";
}

QString TProjectFiler::GetFileRead(const QString& Extension) const
{
    return Places()->FileRead(Extension);
}

QStringList TProjectFiler::GetExtensionsRead() const
{
    return Places()->ExtensionsRead();
}

QString TProjectFiler::GetFileWrite(const QString& Extension) const
{
    return Places()->FileWrite(Extension);
}

QString TProjectFiler::GetFileModify(const QString& Extension) const
{
    const QString Source = GetFileRead(Extension);
    const QString Target = GetFileWrite(Extension);
    if (Source.isEmpty() || Source == Target)
        return Target;
    if (!CopyFileTo(Source, Target, true) ||
        !QFile::setPermissions(Target, QFile::permissions(Target) | QFile::WriteOwner))
        throw EProjectDir(QString("Could not get write access for \"%1\"!").arg(ShownPath(Target)));
    return Target;
}

QStringList TProjectFiler::GetFilesReadEndingWithExtension(const QString& Extension) const
{
    QStringList Files;
    const auto Add = [&](const QString& Folder, const QStringList& Names) {
        for (const QString& Name : Names)
            if (Name.endsWith(Extension, Qt::CaseInsensitive))
                Files += ProjectFs::Find(Folder + Name);
    };
    const TPlaces Now = Places();
    Add(Now->WorkDir(), FilesOf(*Now, Now->WorkDir()));
    Add(Now->ProjectDirectory(), UnchangedFiles(*Now));
    return Files;
}

struct TProjectFiler::TLock
{
    std::unique_ptr<TGlobalMultiReadExclusiveWriteLock> Project;
    std::unique_ptr<TExclusiveFile> Note; // of a working copy
};

std::unique_ptr<TProjectFiler::TLock> TProjectFiler::LockCopy() const
{
    const TPlaces Now = Places();
    auto Lock = std::make_unique<TLock>();
    if (!Now->HasTempDir()) {
        Lock->Project = MakeFileLock(Now->ProjectDirectory());
        return Lock->Project->AcquireWrite() ? std::move(Lock) : nullptr;
    }
    Lock->Note = std::make_unique<TExclusiveFile>(Now->TempDir() + TReferenceFile::Name);
    if (!Lock->Note->IsLocked())
        return nullptr;
    const std::scoped_lock Guard(FGuard);
    const auto Note = Lock->Note->Read();
    if (!FHasLeftCopy)
        Follow(Note);
    // The folder may have become the copy of another project while this waited.
    return Note == FNote ? std::move(Lock) : nullptr;
}

void TProjectFiler::Store(const std::unique_ptr<TLock>& Lock, const TReferenceFile& Reference)
{
    const std::scoped_lock Guard(FGuard);
    if (!FPlaces->HasTempDir())
        return UseHome(Reference.ProjectBase);
    if (const QString Problem = Lock->Note->Write(Reference.Text()); !Problem.isEmpty())
        throw EProjectDir(QString("%1: %2").arg(ShownPath(ReferenceFileName()), Problem));
    Use(FPlaces->TempDir(), Reference.Text());
}

void TProjectFiler::DeleteFile(const QString& FileName)
{
    const QString Found = ProjectFs::Find(FileName);
    if (Found.isEmpty())
        return;
    const auto Lock = LockCopy();
    const TPlaces Now = Places();
    const bool IsBehindCopy = Now->HasTempDir() && !SameName(TFileParts(Found).Folder, Now->TempDir());
    // A name from before the copy was left is that of another project's file.
    if (!Lock || !Now->Holds(Found) || (!IsBehindCopy && !SafeDeleteFile(Found)))
        throw EProjectDir(TranslateFormat("The file %s could not be deleted.", Found));
    if (Now->HasTempDir()) {
        TReferenceFile Reference = Now->Reference();
        Reference.Deleted += Now->ToDataFileName(QFileInfo(Found).fileName());
        Store(Lock, Reference);
    }
}

bool TProjectFiler::IsDeletedInCopy(const QString& Extension) const
{
    const TPlaces Now = Places();
    return Now->HasTempDir() && Now->IsDeleted(DataStem + Extension);
}

void TProjectFiler::UnlistDeletedFiles()
{
    if (const auto Lock = LockCopy()) {
        TReferenceFile Reference = Places()->Reference();
        Reference.Deleted.clear();
        Store(Lock, Reference);
    }
}

void TProjectFiler::OpenProject(const QString& Project, const QString& TempDir)
{
    if (!ProjectFs::FileNames(TempDir).isEmpty() || !QDir().mkpath(TempDir))
        throw EProjectDir(QString("%1: no empty folder").arg(ShownPath(TempDir)));
    const TFileParts Parts(ProjectFs::Target(Project));
    TReferenceFile Note;
    Note.ProjectBase = Parts.Folder + Parts.Stem;
    Note.Save(QDir(TempDir).filePath(TReferenceFile::Name));
}

std::optional<QString> TProjectFiler::FindRestorableProject(const QString& TempDir,
                                                            const QString& FolderExtension)
{
    const QString Note = ProjectFs::Find(QDir(TempDir).filePath(TReferenceFile::Name));
    if (Note.isEmpty())
        return {};
    const auto Text = TReferenceFile::Read(Note, PatienceForNote);
    if (!Text)
        return {};
    const auto Reference = TReferenceFile::Parse(*Text);
    const bool HasProject =
        Reference.ProjectBase.isEmpty() || ProjectFs::Exists(Reference.ProjectBase + FolderExtension);
    const bool IsChanged = ProjectFs::FileNames(TempDir).size() > 1 || Reference.Deleted.size() > 1;
    return HasProject && IsChanged ? std::optional(Reference.ProjectBase) : std::nullopt;
}

QStringList TProjectFiler::FilesOf(const TProjectPlaces& Now, const QString& Folder) const
{
    QStringList Names = ProjectFs::FileNames(Folder);
    Names.removeIf([&](const QString& Name) {
        return Name == TReferenceFile::Name || IsOfProgramAtWork(Name) ||
               (OnIsRelevantFile && !OnIsRelevantFile(Name));
    });
    // Of a file with both names the one called "data" counts: it comes last and replaces the other.
    std::ranges::stable_partition(Names,
                                  [&](const QString& Name) { return Now.ToDataFileName(Name) != Name; });
    return Names;
}

QStringList TProjectFiler::UnchangedFiles(const TProjectPlaces& Now) const
{
    if (!Now.HasTempDir())
        return {};
    QStringList Changed;
    for (const QString& Name : FilesOf(Now, Now.TempDir()))
        Changed += Now.ToDataFileName(Name);
    QStringList Names = FilesOf(Now, Now.ProjectDirectory());
    Names.removeIf([&](const QString& Name) {
        return Now.IsDeleted(Name) || Changed.contains(Now.ToDataFileName(Name), Qt::CaseInsensitive);
    });
    return Names;
}

// The project file beside the data folder is a copy of the one in it.
bool TProjectFiler::CopyProjectFileUp() const
{
    const TPlaces Now = Places();
    const QString& Name = Now->ProjectName();
    QString Source = ProjectFs::Find(Now->ProjectDirectory() + DataStem + FNames.ProjectExtension);
    if (Source.isEmpty())
        Source = ProjectFs::Find(Now->ProjectDirectory() + Name + FNames.ProjectExtension);
    return Source.isEmpty() ||
           CopyFileTo(Source, ProjectFs::Target(Now->ProjectFolder() + Name + FNames.ProjectExtension),
                      false);
}

bool TProjectFiler::SaveProject(QStringList& ErrorFiles, bool IgnoreErrors)
{
    const auto Lock = FNames.ProjectType == ptSorvik3DKanvo ? nullptr : LockCopy();
    const TPlaces Now = Places();
    const QString Target = Now->ProjectDirectory();
    if (!Lock || Target.isEmpty())
        return false;
    TFileErrors Errors{ErrorFiles, IgnoreErrors};
    if (!ProjectFs::Exists(Target)) { // the project has moved
        Errors.Note(Target, false);
        return false;
    }

    // What was deleted goes under both of its names.
    QStringList Remaining;
    for (const QString& Name : ProjectFs::FileNames(Target))
        if (Now->IsDeleted(Name)) {
            const bool IsDone = Errors.GoesOn && RemoveFile(Target + Name);
            Errors.Note(Target + Name, IsDone);
            if (!IsDone)
                Remaining += Name;
        }

    // Inside the project a file of the older name never replaces the one that is read in its place.
    const auto MoveAll = [&](const QString& Folder) {
        for (const QString& Name : FilesOf(*Now, Folder))
            if (const QString File = ProjectFs::Target(Target + Now->ToDataFileName(Name));
                Errors.GoesOn && (Folder != Target || !ProjectFs::Exists(File)))
                Errors.Note(Folder + Name, MoveFileTo(Folder + Name, File));
    };
    MoveAll(Target);
    if (Now->HasTempDir())
        MoveAll(Now->TempDir());
    if (Errors.GoesOn)
        Errors.Note(Now->ProjectFolder() + Now->ProjectName() + FNames.ProjectExtension, CopyProjectFileUp());
    TReferenceFile Reference = Now->Reference();
    Reference.Deleted = Remaining;
    Store(Lock, Reference);
    return Errors.GoesOn;
}

bool TProjectFiler::SaveProject(const QString& Project, QStringList& ErrorFiles, bool IgnoreErrors,
                                bool FirstEmptyTargetDir)
{
    const TFileParts Parts(ProjectFs::Target(Project));
    const QString Base = Parts.Folder + Parts.Stem;
    if (SameName(Base, GetProjectFolder() + GetProjectName()))
        return SaveProject(ErrorFiles, IgnoreErrors);
    const auto Lock = FNames.ProjectType == ptSorvik3DKanvo ? nullptr : LockCopy();
    if (!Lock)
        return false;
    const TPlaces Now = Places();

    TFileErrors Errors{ErrorFiles, IgnoreErrors};
    const QString Target = ProjectFs::Target(Base + FNames.FolderExtension);
    // The old project waits here, and goes with this folder.
    std::optional<TTemporaryFolder> Replaced;
    if (FirstEmptyTargetDir && QFileInfo::exists(Target)) {
        Replaced.emplace(Target + ".replaced-");
        Errors.Note(Target, Replaced->IsValid() &&
                                RenameFile(Target, Replaced->OpenPath() + "/old", TExisting::Stays));
    }
    const bool IsNew = !QFileInfo::exists(Target);
    if (Errors.GoesOn)
        Errors.Note(Target, QDir().mkpath(Target));

    QStringList Copied;
    const auto CopyAll = [&](const QString& Folder, const QStringList& Names) {
        for (const QString& Name : Names)
            if (Errors.GoesOn) {
                const QString File = Target + '/' + Now->ToDataFileName(Name);
                const bool IsDone = CopyFileTo(Folder + Name, ProjectFs::Target(File), false);
                Errors.Note(Folder + Name, IsDone);
                if (IsDone)
                    Copied += Folder + Name;
            }
    };
    CopyAll(Now->ProjectDirectory(), UnchangedFiles(*Now));
    CopyAll(Now->WorkDir(), FilesOf(*Now, Now->WorkDir()));
    if (!Errors.GoesOn) {
        if (IsNew)
            DeleteDirectoryTree(Target);
        if (Replaced && IsNew && !RenameFile(Replaced->OpenPath() + "/old", Target, TExisting::Stays))
            Replaced->Keep();
        return false;
    }
    if (Replaced && !ErrorFiles.isEmpty()) // the new one lacks something
        Replaced->Keep();

    if (Now->HasTempDir())
        for (const QString& Name : std::as_const(Copied))
            if (Name.startsWith(Now->TempDir()))
                RemoveFile(Name);
    TReferenceFile Reference = Now->Reference();
    Reference.ProjectBase = Base;
    Reference.Deleted.clear();
    Store(Lock, Reference);
    Errors.Note(Project, CopyProjectFileUp());
    return Errors.GoesOn;
}

bool TProjectFiler::SetProject(const QString& Project)
{
    const auto Lock = HasTempDir() ? LockCopy() : nullptr;
    if (HasTempDir() && !Lock)
        return false;
    const TPlaces Now = Places();
    const QString Name = Project.trimmed();
    if (Name.isEmpty() || SameName(TFileParts(Name).Folder, Now->TempDir()))
        return true;
    // The files of a working copy keep their names; otherwise they are named like the project file.
    if (!Now->HasTempDir()) {
        const TFileParts Given(ProjectFs::Target(Name));
        FNames.ProjectExtension = Given.Extension;
        FNames.GivenStem = Given.Stem;
    }
    TReferenceFile Reference = Now->Reference();
    Reference.ProjectBase = BaseOf(Name);
    Store(Lock, Reference);
    return true;
}

bool TProjectFiler::CopyTempProjectFileUp(const QString& Extension) const
{
    const TPlaces Now = Places();
    if (!Now->HasTempDir())
        return false;
    const QString Name = FNames.GivenStem + (Extension.startsWith('.') ? Extension : '.' + Extension);
    const QString Source = ProjectFs::Find(Now->TempDir() + Name);
    return !Source.isEmpty() &&
           CopyFileTo(Source, ProjectFs::Target(TFileParts(Now->TempDir().chopped(1)).Folder + Name), false);
}

bool TProjectFiler::EmptyTempDir()
{
    const auto Lock = HasTempDir() ? LockCopy() : nullptr;
    if (!Lock)
        return false;
    const QString TempDir = Places()->TempDir();
    bool IsDone = true;
    for (const QString& Name : ProjectFs::FileNames(TempDir))
        if (Name != TReferenceFile::Name)
            IsDone = SafeDeleteFile(TempDir + Name) && IsDone;
    return IsDone;
}

bool TProjectFiler::RemoveTreeTempDir()
{
    const auto Lock = HasTempDir() ? LockCopy() : nullptr;
    return Lock && DeleteDirectoryTree(Places()->TempDir());
}
