#include "project/PackedProject.h"

#include "core/text/TextCodecs.h"
#include "core/text/Translate.h"
#include "platform/Deletion.h"
#include "platform/HeldFiles.h"
#include "platform/ProjectFs.h"
#include "platform/RenameTogether.h"
#include "platform/SaveFile.h"
#include "storage/project/FileParts.h"
#include "storage/project/ProjectDir.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QRegularExpression>
#include <QStorageInfo>
#include <QStringDecoder>

#include <archive.h>
#include <archive_entry.h>

#include <optional>

namespace {

constexpr qint64 ChunkSize = 1 << 20;

struct TEntry
{
    QString Path; // relative, with "/"; empty for the target folder itself
    bool IsFolder;
    qint64 Size;
    QDateTime Modified;
};

// Reads a zip file entry by entry, and refuses every entry that is unsafe to extract.
class TZipReader
{
public:
    explicit TZipReader(const QString& FileName) : FFile(FileName)
    {
        if (!OpenToRead(FFile))
            throw EPackedProject(FFile.errorString());
        FIsOfConsole = IsOfConsole(FFile);
        archive_read_support_format_zip_seekable(FArchive.get());
        if (archive_read_open_fd(FArchive.get(), FFile.handle(), ChunkSize) != ARCHIVE_OK)
            ThrowArchiveError();
    }

    std::optional<TEntry> Next()
    {
        archive_entry* Entry = nullptr;
        const int Status = archive_read_next_header(FArchive.get(), &Entry);
        if (Status == ARCHIVE_EOF)
            return {};
        if (Status < ARCHIVE_WARN || !archive_entry_pathname(Entry))
            ThrowArchiveError();

        const QString Name = DecodeName(archive_entry_pathname(Entry));
        QStringList Names = Name.split('/', Qt::SkipEmptyParts);
        Names.removeAll(".");
        const bool HasDrive = Name.mid(1, 2) == ":/";
        if (Name.startsWith('/') || HasDrive || Names.contains(".."))
            throw EPackedProject(TranslateFormat("The entry %s lies outside the project's folder.", Name));
        const auto Type = archive_entry_filetype(Entry);
        if ((Type != AE_IFREG && Type != AE_IFDIR) || archive_entry_hardlink(Entry))
            throw EPackedProject(TranslateFormat("The entry %s is a link or a device.", Name));
        return TEntry{Names.join('/'), Type == AE_IFDIR || Name.endsWith('/'), archive_entry_size(Entry),
                      QDateTime::fromSecsSinceEpoch(archive_entry_mtime(Entry))};
    }

    // The next bytes of the current entry; empty at its end. Valid until the next call.
    QByteArrayView Read()
    {
        const la_ssize_t Size = archive_read_data(FArchive.get(), FBuffer.data(), FBuffer.size());
        if (Size < 0)
            ThrowArchiveError();
        return {FBuffer.constData(), Size};
    }

private:
    // Whether the last entry of the directory, which is at the end, says that it was packed on DOS. The file
    // manager of Windows says so.
    static bool IsOfConsole(QFile& File)
    {
        constexpr qint64 LongestEnd = 1 << 19; // with an entry and a comment
        constexpr int PlaceOfSystem = 5;
        File.seek(std::max<qint64>(0, File.size() - LongestEnd));
        const QByteArray Rest = File.readAll();
        File.seek(0);
        const qsizetype Entry = Rest.lastIndexOf("PK\1\2");
        return Entry >= 0 && Entry + PlaceOfSystem < Rest.size() && Rest[Entry + PlaceOfSystem] == 0;
    }
    // Older packers write the code page, and some write backslashes. Where the name comes from a computer
    // with another code page, a backslash may also be the second half of a character. It must not end a
    // folder then.
    QString DecodeName(QByteArrayView Bytes) const
    {
        static const QRegularExpression HalfCharacter("(?<=[^\\x00-\\x7F])\\\\");
        QStringDecoder Decode(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
        QString Name = Decode(Bytes);
        if (Decode.hasError())
            Name = (FIsOfConsole ? DecodeConsoleCodePage(Bytes) : DecodeCodePage(Bytes))
                       .replace(HalfCharacter, "_");
        return Name.replace('\\', '/');
    }
    [[noreturn]] void ThrowArchiveError() const
    {
        throw EPackedProject(QString::fromLocal8Bit(archive_error_string(FArchive.get())));
    }

    QFile FFile; // opened by Qt, because libarchive knows only the names of the user's locale
    bool FIsOfConsole = false;
    std::unique_ptr<archive, int (*)(archive*)> FArchive{archive_read_new(), archive_read_free};
    QByteArray FBuffer{ChunkSize, Qt::Uninitialized};
};

[[noreturn]] void ThrowNotWritten(const QString& Name, const QString& Reason = {})
{
    throw EPackedProject((TranslateFormat("Could not write %s", Name) + '\n' + Reason).trimmed());
}

[[noreturn]] void ThrowTooLarge()
{
    throw EPackedProject(TranslateText("The packed project is too large."));
}

bool IsProjectFile(const TFileParts& Name)
{
    return !Name.Stem.isEmpty() && !Name.Stem.startsWith('.') &&
           TProjectDir::DetermineProjectTypeFromFileExtension(Name.Extension) != ptUndefined;
}

// The project files among the names, and what has their name with another extension.
QStringList NamesOfProjects(const QSet<QString>& Names)
{
    QSet<QString> Stems;
    for (const QString& Name : Names)
        if (const TFileParts Parts(Name); IsProjectFile(Parts))
            Stems += Parts.Stem.toCaseFolded();
    QStringList Result;
    for (const QString& Name : Names)
        if (const TFileParts Parts(Name); !Parts.Extension.isEmpty() && !TPackedProject::IsPacked(Name) &&
                                          Stems.contains(Parts.Stem.toCaseFolded()))
            Result += Name;
    Result.sort();
    return Result;
}

// Some disks keep only every second second.
bool IsSameTime(const QDateTime& A, const QDateTime& B)
{
    constexpr qint64 Precision = 2000; // ms
    return std::abs(A.msecsTo(B)) < Precision;
}

} // namespace

bool TPackedProject::IsPacked(const QString& FileName)
{
    return std::ranges::any_of(std::array{ptSorvik2DVanilla, ptSorvik3DKanvo}, [&](TProjectType Kind) {
        return FileName.endsWith(InfoOf(Kind).PackedExtension, Qt::CaseInsensitive);
    });
}

TPackedProject::TPackedProject(const QString& FileName, const TUnpackLimits& Limits)
    : FFileName(ProjectFs::Target(FileName)), FFolder(TFileParts(FFileName).Folder)
{
    TZipReader Reader(FFileName);
    std::map<QString, QSet<QString>> Names; // by the folder that they lie in: the top, or one below it
    while (const auto Entry = Reader.Next()) {
        if (++FEntryCount > Limits.MaxEntries || Entry->Size < 0 || Entry->Size > Limits.MaxBytes - FBytes)
            ThrowTooLarge();
        FBytes += Entry->Size;
        const QStringList Path = Entry->Path.split('/');
        Names[{}] += Path[0];
        if (Path.size() > 1 && TProjectDir::DetermineProjectTypeFromDirectory(Path[0]) == ptUndefined)
            Names[Path[0] + '/'] += Path[1];
    }
    std::erase_if(Names, [](const auto& Folder) { return NamesOfProjects(Folder.second).isEmpty(); });
    if (Names.size() == 1 || Names.contains({})) {
        FAround = Names.begin()->first;
        FTopNames = NamesOfProjects(Names.begin()->second);
    }
    if (FTopNames.isEmpty())
        throw EPackedProject(TranslateText("Unable to find project."));
}

void TPackedProject::UnpackInto(const QString& Folder)
{
    FFolder = Folder.endsWith('/') ? Folder : Folder + '/';
}

QString TPackedProject::TargetOf(const QString& Path) const
{
    const QString Target = Path.startsWith(FAround) ? Path.mid(FAround.size()) : QString();
    return std::ranges::binary_search(FTopNames, Target.section('/', 0, 0)) ? Target : QString();
}

bool TPackedProject::IsUnpacked() const
{
    TZipReader Reader(FFileName);
    while (const auto Entry = Reader.Next())
        if (const QString Target = TargetOf(Entry->Path);
            !Target.isEmpty() && !Entry->IsFolder && !TProjectDir::IsOfTheUser(Target))
            if (const QFileInfo File(ProjectFs::Find(FFolder + Target));
                !File.isFile() || File.size() != Entry->Size ||
                !IsSameTime(File.lastModified(), Entry->Modified))
                return false;
    return true;
}

QStringList TPackedProject::Conflicts() const
{
    QStringList Existing;
    for (const QString& Name : FTopNames)
        Existing += ProjectFs::Find(FFolder + Name);
    Existing.removeAll({});
    Existing.removeDuplicates();
    return Existing;
}

QString TPackedProject::ProjectFileName() const
{
    const QString Stem = TFileParts(FFileName).Stem;
    QString Project;
    for (const QString& Name : FTopNames) {
        const TFileParts Parts(Name);
        if (IsProjectFile(Parts) && (Project.isEmpty() || SameName(Parts.Stem, Stem)))
            Project = Name;
    }
    return FFolder + Project;
}

bool TPackedProject::Unpack(const TLoadProgress& Progress) const
{
    // A drive without a size does not know its free space either.
    if (const QStorageInfo Disk(FFolder); Disk.bytesTotal() > 0 && FBytes > Disk.bytesAvailable())
        throw EPackedProject(TranslateText("There is not enough free space on the disk."));
    // On the same disk, so that its contents can be moved by renaming.
    const QString Stem = FFolder + ".unpacking-";
    TTemporaryFolder::DeleteLeftovers(Stem);
    const TTemporaryFolder Extracted(Stem);
    if (!Extracted.IsValid())
        ThrowNotWritten(FFolder, Extracted.ErrorString());
    const QString New = Extracted.OpenPath() + "/new";
    if (!ExtractTo(New, TPart::All, Progress))
        return false;
    if (!FlushDrive(New))
        ThrowNotWritten(FFolder, qt_error_string());
    return MoveIntoPlace(New, Progress);
}

QString TPackedProject::UnpackLists(const TTemporaryFolder& Folder) const
{
    if (!Folder.IsValid())
        ThrowNotWritten(Folder.Path(), Folder.ErrorString());
    std::ignore = ExtractTo(Folder.Path(), TPart::Lists, {});
    return Folder.Path() + '/' + QFileInfo(ProjectFileName()).fileName();
}

bool TPackedProject::ExtractTo(const QString& Folder, TPart Part, const TLoadProgress& Progress) const
{
    // The lists are read before the user has agreed to anything.
    constexpr qint64 MaxBytesOfLists = 1 << 30;
    const qint64 MaxBytes = Part == TPart::Lists ? std::min(FBytes, MaxBytesOfLists) : FBytes;
    const QDir Root(Folder);
    const QString Activity = TranslateText("Unpacking the project");
    TZipReader Reader(FFileName);
    qint64 Written = 0;
    int Count = 0;
    while (const auto Entry = Reader.Next()) {
        if (++Count > FEntryCount)
            ThrowTooLarge();
        const QString Target = TargetOf(Entry->Path);
        if (Target.isEmpty() ||
            (Part == TPart::Lists && !TProjectDir::IsOfTheUser(Target) && !IsProjectFile(TFileParts(Target))))
            continue;
        // Built by hand: QDir takes a name that starts with ":" for an absolute one.
        QFile File(Folder + '/' + Target);
        if (!Root.mkpath(Entry->IsFolder ? File.fileName() : QFileInfo(File).path()))
            ThrowNotWritten(Entry->Path);
        if (Entry->IsFolder)
            continue;
        if (!File.open(QIODevice::WriteOnly | QIODevice::NewOnly | QIODevice::Unbuffered))
            ThrowNotWritten(Entry->Path, File.errorString());
        for (QByteArrayView Bytes = Reader.Read(); !Bytes.isEmpty(); Bytes = Reader.Read()) {
            Written += Bytes.size();
            if (Written > MaxBytes) // or the table of contents lied
                ThrowTooLarge();
            if (!WriteAll(File, Bytes))
                ThrowNotWritten(Entry->Path, File.errorString());
            if (Progress && !Progress(double(Written) / double(MaxBytes), Activity))
                return false;
        }
        if (!HasTaken(File))
            ThrowNotWritten(Entry->Path, File.errorString());
        File.setFileTime(Entry->Modified, QFileDevice::FileModificationTime);
    }
    return true;
}

// A data folder is replaced as a whole: steps of an earlier calculation must not mix with the new ones.
bool TPackedProject::MoveIntoPlace(const QString& Extracted, const TLoadProgress& Progress) const
{
    TTemporaryFolder Replaced(FFolder + ".replaced-");
    if (!Replaced.IsValid())
        ThrowNotWritten(FFolder, Replaced.ErrorString());
    const QString Checked = Extracted + ".checked";
    std::vector<TRename> Moves;
    for (const QString& Existing : Conflicts())
        Moves.emplace_back(Existing, Replaced.OpenPath() + '/' + QFileInfo(Existing).fileName());
    for (const QString& Name : FTopNames)
        Moves.emplace_back(Checked + '/' + Name, FFolder + Name);

    constexpr std::chrono::milliseconds LongestScan = std::chrono::minutes(1);
    const QDeadlineTimer End(LongestScan);
    const QString InUse = TranslateText("It is in use by another program.");
    bool IsInUse = false, IsCancelled = false;
    const auto KeepWaiting = [&] {
        IsInUse = true;
        const double Waited = 1 - double(End.remainingTime()) / double(LongestScan.count());
        IsCancelled = IsCancelled ||
                      (Progress && !Progress(Waited, TranslateText("Unpacking the project") + '\n' + InUse));
        return !IsCancelled && !End.hasExpired();
    };
    // The former project stays in its place until a virus scanner lets go of the new one.
    auto Failed = RenameTogether(std::array{TRename(Extracted, Checked)}, KeepWaiting);
    if (!Failed)
        Failed = RenameTogether(Moves, KeepWaiting);
    if (!Failed)
        return true;
    if (!Failed->NotUndone.empty())
        Replaced.Keep(); // it holds the only copy of the user's project
    else if (IsCancelled)
        return false;
    const QString& Name = Failed->Rename.first;
    ThrowNotWritten(Name == Extracted ? FFolder : FFolder + QFileInfo(Name).fileName(),
                    Replaced.IsKept() ? TranslateFormat("The former files are in %s.", Replaced.Path())
                    : IsInUse         ? InUse
                                      : QString());
}
