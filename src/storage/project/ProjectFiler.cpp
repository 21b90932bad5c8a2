#include "storage/project/ProjectFiler.h"

#include "core/program/FileTools.h"
#include "core/text/Translate.h"
#include "platform/FileLock.h"
#include "platform/ProjectFs.h"
#include "platform/RuntimeFolder.h"
#include "storage/project/FileParts.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <algorithm>

namespace {
bool IsTemporary(const QString& Folder)
{
    const QString Temporary = QDir::tempPath(); // without links; empty when it isn't there
    return !Temporary.isEmpty() && (QDir(Folder).canonicalPath() + '/').startsWith(Temporary + '/');
}

// The extension, or nothing when Name has another.
QString Without(const QString& Name, const QString& Extension)
{
    return !Extension.isEmpty() && Name.endsWith(Extension, Qt::CaseInsensitive)
               ? Name.chopped(Extension.size())
               : QString();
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
    : FProjectType(ProjectType),
      FFolderExtension(ProjectType == ptUndefined ? "" : InfoOf(ProjectType).FolderExtension[ProjectMode])
{
    const TFileParts Given(ProjectFs::Target(Project));
    FProjectExtension = Given.Extension;
    FGivenStem = Given.Stem;

    // Working copies lie in the folder for temporary files. Elsewhere, or beside the project file, the note
    // is a leftover and may name another project. Where others can write, it may be theirs.
    const QString Note = ProjectFs::Find(Given.Folder + TReferenceFile::Name);
    const QString Enclosing = Without(Given.Folder.chopped(1), FFolderExtension);
    const bool IsLeftover = !Enclosing.isEmpty() && ProjectFs::Exists(Enclosing + Given.Extension);
    if (!Note.isEmpty() && FProjectType != ptUndefined && IsTemporary(Given.Folder) &&
        IsOwnFolder(Given.Folder) && !IsLeftover) {
        FTempDir = Given.Folder;
        ReadReference();
    } else
        UseProject(BaseOf(Project));
}

// The project file lies beside its data folder or in it.
QString TProjectFiler::BaseOf(const QString& Project) const
{
    const TFileParts Parts(ProjectFs::Target(Project));
    const QString Enclosing = Without(Parts.Folder.chopped(1), FFolderExtension);
    return Enclosing.isEmpty() ? Parts.Folder + Parts.Stem : Enclosing;
}

void TProjectFiler::ReadReference()
{
    FReference = TReferenceFile::Load(ReferenceFileName());
    UseProject(FReference.ProjectBase);
    for (QString& Name : FReference.Deleted)
        Name = ToDataFileName(Name);
}

void TProjectFiler::UseProject(const QString& Base)
{
    const qsizetype NameStart = Base.lastIndexOf('/') + 1;
    FProjectName = Base.mid(NameStart);
    FProjectFolder = Base.left(NameStart);

    FPlaces.clear();
    if (HasTempDir())
        for (const QString& Stem : {QString(DataStem), FGivenStem})
            FPlaces.push_back({FTempDir, Stem, false});
    if (!GetProjectDirectory().isEmpty()) {
        QStringList Stems = {DataStem, FProjectName, FGivenStem};
        if (FProjectType == ptSorvik3DKanvo)
            Stems += FProjectName + '.';
        Stems.removeDuplicates();
        for (const QString& Stem : std::as_const(Stems))
            FPlaces.push_back({GetProjectDirectory(), Stem, HasTempDir()});
    }
    if (!Base.isEmpty())
        FPlaces.push_back({FProjectFolder, FProjectName, HasTempDir()});

    // New files are named as the project file is, where that lies; beside it only without a data folder.
    const auto HoldsProject = [&](const TPlace& Place) {
        return ProjectFs::Exists(Place.Folder + Place.Stem + FProjectExtension);
    };
    const auto IsFolder = [](const TPlace& Place) { return ProjectFs::Exists(Place.Folder); };
    auto Own = std::ranges::find_if(FPlaces, HoldsProject);
    if (Own == FPlaces.end() || Own->Folder == FProjectFolder)
        Own = std::ranges::find_if(FPlaces, IsFolder);
    FOwnPlace = Own == FPlaces.end() ? FPlaces.back() : *Own;
    // A new file needs the folder as it is named on the disk.
    if (const QString Folder = ProjectFs::Find(FOwnPlace.Folder); !Folder.isEmpty())
        FOwnPlace.Folder = Folder.endsWith('/') ? Folder : Folder + '/';
}

QString TProjectFiler::GetProjectDirectory() const
{
    const bool HasFolder = !FProjectName.isEmpty() && !FFolderExtension.isEmpty();
    return HasFolder ? FProjectFolder + FProjectName + FFolderExtension + '/' : QString();
}

QString TProjectFiler::GetFileRead(const QString& Extension) const
{
    for (const TPlace& Place : FPlaces) {
        const QString Name = Place.Stem + Extension;
        if (Place.IsBehindCopy && IsDeleted(Name))
            continue;
        if (const QString Found = ProjectFs::Find(Place.Folder + Name); !Found.isEmpty())
            return Found;
    }
    return {};
}

QStringList TProjectFiler::GetExtensionsRead() const
{
    QStringList Extensions;
    for (const TPlace& Place : FPlaces) {
        const QString Stem = Place.Stem.normalized(QString::NormalizationForm_C);
        for (const QString& FileName : ProjectFs::FileNames(Place.Folder)) {
            const QString Name = FileName.normalized(QString::NormalizationForm_C);
            if (Name.startsWith(Stem + '.', Qt::CaseInsensitive) && !(Place.IsBehindCopy && IsDeleted(Name)))
                Extensions += Name.mid(Stem.size());
        }
    }
    return Extensions;
}

QString TProjectFiler::GetFileWrite(const QString& Extension) const
{
    for (const TPlace& Place : FPlaces)
        if (!Place.IsBehindCopy)
            if (const QString Found = ProjectFs::Find(Place.Folder + Place.Stem + Extension);
                !Found.isEmpty())
                return Found;
    return FOwnPlace.Folder + FOwnPlace.Stem + Extension;
}

QString TProjectFiler::GetFileModify(const QString& Extension) const
{
    const QString Source = GetFileRead(Extension);
    const QString Target = GetFileWrite(Extension);
    if (Source.isEmpty() || Source == Target)
        return Target;
    if (!CopyFileTo(Source, Target, true) ||
        !QFile::setPermissions(Target, QFile::permissions(Target) | QFile::WriteOwner))
        throw EProjectDir(QString("Could not get write access for \"%1\"!").arg(Target));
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
    Add(WorkDir(), FilesOf(WorkDir()));
    Add(GetProjectDirectory(), UnchangedFiles());
    return Files;
}

std::unique_ptr<TGlobalMultiReadExclusiveWriteLock> TProjectFiler::LockCopy()
{
    auto Lock = MakeFileLock(HasTempDir() ? ReferenceFileName() : GetProjectDirectory());
    if (!Lock->AcquireWrite())
        return nullptr;
    if (HasTempDir())
        ReadReference();
    return Lock;
}

void TProjectFiler::StoreReference() const
{
    if (HasTempDir())
        FReference.Save(ReferenceFileName());
}

void TProjectFiler::DeleteFile(const QString& FileName)
{
    const QString Found = ProjectFs::Find(FileName);
    if (Found.isEmpty())
        return;
    const auto Lock = LockCopy();
    const bool IsBehindCopy = HasTempDir() && !SameName(TFileParts(Found).Folder, FTempDir);
    if (!Lock || (!IsBehindCopy && !SafeDeleteFile(Found)))
        throw EProjectDir(TranslateFormat("The file %s could not be deleted.", Found));
    if (HasTempDir()) {
        FReference.Deleted += ToDataFileName(QFileInfo(Found).fileName());
        StoreReference();
    }
}

void TProjectFiler::UnlistDeletedFiles()
{
    if (const auto Lock = LockCopy()) {
        FReference.Deleted.clear();
        StoreReference();
    }
}

void TProjectFiler::OpenProject(const QString& Project, const QString& TempDir)
{
    if (!ProjectFs::FileNames(TempDir).isEmpty() || !QDir().mkpath(TempDir))
        throw EProjectDir(QString("%1: no empty folder").arg(TempDir));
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
    const TReferenceFile Reference = TReferenceFile::Load(Note);
    const bool HasProject =
        Reference.ProjectBase.isEmpty() || ProjectFs::Exists(Reference.ProjectBase + FolderExtension);
    const bool IsChanged = ProjectFs::FileNames(TempDir).size() > 1 || Reference.Deleted.size() > 1;
    return HasProject && IsChanged ? std::optional(Reference.ProjectBase) : std::nullopt;
}

QString TProjectFiler::ToDataFileName(const QString& FileName) const
{
    for (const QString& Stem : {FProjectName, FGivenStem})
        if (FileName.startsWith(Stem + '.', Qt::CaseInsensitive))
            return DataStem + FileName.mid(Stem.size());
    return FileName;
}

bool TProjectFiler::IsDeleted(const QString& FileName) const
{
    return FReference.Deleted.contains(ToDataFileName(FileName), Qt::CaseInsensitive);
}

QStringList TProjectFiler::FilesOf(const QString& Folder) const
{
    QStringList Names = ProjectFs::FileNames(Folder);
    Names.removeIf([&](const QString& Name) {
        return Name == TReferenceFile::Name || (OnIsRelevantFile && !OnIsRelevantFile(Name));
    });
    // Of a file with both names the one called "data" counts: it comes last and replaces the other.
    std::ranges::stable_partition(Names, [&](const QString& Name) { return ToDataFileName(Name) != Name; });
    return Names;
}

QStringList TProjectFiler::UnchangedFiles() const
{
    if (!HasTempDir())
        return {};
    QStringList Changed;
    for (const QString& Name : FilesOf(FTempDir))
        Changed += ToDataFileName(Name);
    QStringList Names = FilesOf(GetProjectDirectory());
    Names.removeIf([&](const QString& Name) {
        return IsDeleted(Name) || Changed.contains(ToDataFileName(Name), Qt::CaseInsensitive);
    });
    return Names;
}

// The project file beside the data folder is a copy of the one in it.
bool TProjectFiler::CopyProjectFileUp() const
{
    QString Source = ProjectFs::Find(GetProjectDirectory() + DataStem + FProjectExtension);
    if (Source.isEmpty())
        Source = ProjectFs::Find(GetProjectDirectory() + FProjectName + FProjectExtension);
    return Source.isEmpty() ||
           CopyFileTo(Source, ProjectFs::Target(FProjectFolder + FProjectName + FProjectExtension), false);
}

bool TProjectFiler::SaveProject(QStringList& ErrorFiles, bool IgnoreErrors)
{
    const auto Lock = FProjectType == ptSorvik3DKanvo ? nullptr : LockCopy();
    const QString Target = GetProjectDirectory();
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
        if (IsDeleted(Name)) {
            const bool IsDone = Errors.GoesOn && QFile::remove(Target + Name);
            Errors.Note(Target + Name, IsDone);
            if (!IsDone)
                Remaining += Name;
        }
    FReference.Deleted = Remaining;

    // Inside the project a file of the older name never replaces the one that is read in its place.
    const auto MoveAll = [&](const QString& Folder) {
        for (const QString& Name : FilesOf(Folder))
            if (const QString File = ProjectFs::Target(Target + ToDataFileName(Name));
                Errors.GoesOn && (Folder != Target || !ProjectFs::Exists(File)))
                Errors.Note(Folder + Name, MoveFileTo(Folder + Name, File));
    };
    MoveAll(Target);
    if (HasTempDir())
        MoveAll(FTempDir);
    if (Errors.GoesOn)
        Errors.Note(FProjectFolder + FProjectName + FProjectExtension, CopyProjectFileUp());
    StoreReference();
    return Errors.GoesOn;
}

bool TProjectFiler::SaveProject(const QString& Project, QStringList& ErrorFiles, bool IgnoreErrors,
                                bool FirstEmptyTargetDir)
{
    const TFileParts Parts(ProjectFs::Target(Project));
    const QString Base = Parts.Folder + Parts.Stem;
    if (SameName(Base, FProjectFolder + FProjectName))
        return SaveProject(ErrorFiles, IgnoreErrors);
    const auto Lock = FProjectType == ptSorvik3DKanvo ? nullptr : LockCopy();
    if (!Lock)
        return false;

    TFileErrors Errors{ErrorFiles, IgnoreErrors};
    const QString Target = ProjectFs::Target(Base + FFolderExtension);
    // The old project waits here, and goes with this folder.
    std::optional<QTemporaryDir> Replaced;
    if (FirstEmptyTargetDir && QFileInfo::exists(Target)) {
        Replaced.emplace(Target + ".replaced-XXXXXX");
        Errors.Note(Target, QDir().rename(Target, Replaced->filePath("old")));
    }
    const bool IsNew = !QFileInfo::exists(Target);
    if (Errors.GoesOn)
        Errors.Note(Target, QDir().mkpath(Target));

    QStringList Copied;
    const auto CopyAll = [&](const QString& Folder, const QStringList& Names) {
        for (const QString& Name : Names)
            if (Errors.GoesOn) {
                const QString File = Target + '/' + ToDataFileName(Name);
                const bool IsDone = CopyFileTo(Folder + Name, ProjectFs::Target(File), false);
                Errors.Note(Folder + Name, IsDone);
                if (IsDone)
                    Copied += Folder + Name;
            }
    };
    CopyAll(GetProjectDirectory(), UnchangedFiles());
    CopyAll(WorkDir(), FilesOf(WorkDir()));
    if (!Errors.GoesOn) {
        if (IsNew)
            DeleteDirectoryTree(Target);
        if (Replaced && IsNew && !QDir().rename(Replaced->filePath("old"), Target))
            Replaced->setAutoRemove(false);
        return false;
    }

    if (HasTempDir())
        for (const QString& Name : std::as_const(Copied))
            if (Name.startsWith(FTempDir))
                QFile::remove(Name);
    UseProject(Base);
    FReference.ProjectBase = Base;
    FReference.Deleted.clear();
    StoreReference();
    Errors.Note(Project, CopyProjectFileUp());
    return Errors.GoesOn;
}

bool TProjectFiler::SetProject(const QString& Project)
{
    const auto Lock = HasTempDir() ? LockCopy() : nullptr;
    if (HasTempDir() && !Lock)
        return false;
    const QString Name = Project.trimmed();
    if (Name.isEmpty() || SameName(TFileParts(Name).Folder, FTempDir))
        return true;
    // The files of a working copy keep their names; otherwise they are named like the project file.
    if (!HasTempDir()) {
        const TFileParts Given(ProjectFs::Target(Name));
        FProjectExtension = Given.Extension;
        FGivenStem = Given.Stem;
    }
    FReference.ProjectBase = BaseOf(Name);
    StoreReference();
    UseProject(FReference.ProjectBase);
    return true;
}

bool TProjectFiler::CopyTempProjectFileUp(const QString& Extension) const
{
    if (!HasTempDir())
        return false;
    const QString Name = FGivenStem + (Extension.startsWith('.') ? Extension : '.' + Extension);
    const QString Source = ProjectFs::Find(FTempDir + Name);
    return !Source.isEmpty() &&
           CopyFileTo(Source, ProjectFs::Target(TFileParts(FTempDir.chopped(1)).Folder + Name), false);
}

bool TProjectFiler::EmptyTempDir()
{
    const auto Lock = HasTempDir() ? LockCopy() : nullptr;
    if (!Lock)
        return false;
    bool IsDone = true;
    for (const QString& Name : ProjectFs::FileNames(FTempDir))
        if (Name != TReferenceFile::Name)
            IsDone = SafeDeleteFile(FTempDir + Name) && IsDone;
    return IsDone;
}

bool TProjectFiler::RemoveTreeTempDir()
{
    const auto Lock = HasTempDir() ? LockCopy() : nullptr;
    return Lock && DeleteDirectoryTree(FTempDir);
}
