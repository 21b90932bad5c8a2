#include "platform/ProjectFs.h"

#include "platform/DriveCheck.h"
#include "platform/FolderState.h"

#include <QCoreApplication>
#include <QDir>
#include <QDirIterator>
#include <QFile>
#include <QFileInfo>
#include <QMultiHash>
#include <QThread>

#include <chrono>
#include <memory>
#include <mutex>
#include <optional>

namespace {
using TClock = std::chrono::steady_clock;

// How a name is compared: without case, and an umlaut is the same letter whether it was written as one or
// two.
QString Folded(const QString& Name)
{
    return Name.normalized(QString::NormalizationForm_C).toCaseFolded();
}

struct TEntries
{
    QMultiHash<QString, QString> ByFoldedName;
    QStringList Files; // sorted once: a calculation may have thousands of steps, which are often asked for
};

struct TListing
{
    QString Folder; // as spelled on the disk; ends with "/"
    TEntries Entries;
    std::size_t Names = 0; // the hash of all names, read before the entries
    std::chrono::microseconds FolderTime;
    TClock::time_point FirstSeen; // with that time
    // Afterwards, the names are compared at every use, although the folder's time is the same.
    TClock::time_point TrustedUntil;

    QString Find(const QString& Name) const
    {
        QString Found;
        const QString Key = Folded(Name);
        const auto& All = Entries.ByFoldedName;
        for (auto Entry = All.find(Key); Entry != All.end() && Entry.key() == Key; ++Entry) {
            if (*Entry == Name)
                return Name;
            if (Found.isEmpty() || *Entry < Found)
                Found = *Entry;
        }
        return Found;
    }
};
using TListingPtr = std::shared_ptr<const TListing>;
using TListings = QHash<QString, TListingPtr>; // null for a folder that is missing

TEntries ReadEntries(const QString& Folder)
{
    TEntries Result;
    QDirIterator Entries(Folder, QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot);
    while (Entries.hasNext()) {
        Entries.next();
        const QString Name = Entries.fileName();
        const QFileInfo Info = Entries.fileInfo();
        // Reading a pipe or a device might never end.
        if (!Info.isFile() && !Info.isDir() && Info.exists())
            continue;
        Result.ByFoldedName.insert(Folded(Name), Name);
        if (!Info.isDir())
            Result.Files += Name;
    }
    Result.Files.sort(Qt::CaseInsensitive);
    return Result;
}

// Network drives and memory sticks count in steps of up to two seconds.
std::chrono::milliseconds TickOf(std::chrono::microseconds Time)
{
    using namespace std::chrono;
    const bool IsCoarse = Time % seconds(1) == microseconds::zero();
    return IsCoarse ? milliseconds(2000) : milliseconds(20);
}

// For names that are read now. A change in the same clock tick leaves the folder's time as it is. The clock
// of a server is not ours: only the time since this folder time was first seen tells whether the tick is
// over.
TClock::time_point EndOfTrust(const TListing& Listing, TClock::time_point Now)
{
    const TClock::time_point EndOfTick = Listing.FirstSeen + TickOf(Listing.FolderTime);
    const auto Delay = Now > EndOfTick ? DelayOfNames(Listing.Folder) : std::nullopt;
    if (!Delay)
        return Now;
    return Now > EndOfTick + *Delay ? TClock::time_point::max() : EndOfTick + *Delay;
}

bool IsMainThread()
{
    const QCoreApplication* Program = QCoreApplication::instance();
    return Program && Program->thread() == QThread::currentThread();
}

TListingPtr PresentListingOf(const QString& Folder)
{
    static std::mutex Lock;
    static TListings Listings;
    constexpr int MaxListings = 256;

    TListingPtr Known;
    bool IsKnown = false;
    {
        const std::scoped_lock Guard(Lock);
        IsKnown = Listings.contains(Folder);
        Known = Listings.value(Folder);
    }
    const auto Keep = [&](const TListingPtr& Listing) {
        const std::scoped_lock Guard(Lock);
        if (Listings.size() >= MaxListings)
            Listings.clear();
        Listings.insert(Folder, Listing);
    };
    // The windows need names all the time, and would stop. Only what is not known yet is waited for: the
    // project's files would seem to be missing, and others be read or written in their place.
    if (IsKnown && IsMainThread() && !IsDriveResponding(Folder))
        return Known;

    const std::optional<std::chrono::microseconds> FolderTime = TimeOfFolder(Folder);
    const QString Spelling = Known ? Known->Folder : QString();
    if (Known && Known->FolderTime != FolderTime)
        Known = nullptr;
    const TClock::time_point Now = TClock::now();
    if (Known && Now < Known->TrustedUntil)
        return Known;
    if (!FolderTime) {
        if (!IsKnown)
            Keep(nullptr);
        return nullptr;
    }

    auto Listing = std::make_shared<TListing>();
    Listing->Folder = Spelling.isEmpty() ? SpellingOfFolder(Folder) : Spelling;
    Listing->FolderTime = *FolderTime;
    Listing->FirstSeen = Known ? Known->FirstSeen : Now;
    Listing->TrustedUntil = EndOfTrust(*Listing, Now);
    Listing->Names = HashOfNames(Folder);
    Listing->Entries = Known && Known->Names == Listing->Names ? Known->Entries : ReadEntries(Folder);
    Keep(Listing);
    return Listing;
}

// What this thread has seen since its TOneLook began, which owns it: on Windows, the objects of a thread are
// destroyed after their memory was freed.
thread_local TListings* Seen = nullptr;

// Null when there is no folder of exactly this name.
TListingPtr ListingOf(const QString& Folder)
{
    if (!Seen)
        return PresentListingOf(Folder);
    const auto Known = Seen->constFind(Folder);
    return Known != Seen->cend() ? *Known : *Seen->insert(Folder, PresentListingOf(Folder));
}

struct TSplitPath
{
    explicit TSplitPath(const QString& Path)
    {
        const QString Clean = QDir::cleanPath(QFileInfo(Path).absoluteFilePath());
        // Around "//server/share" is no folder.
        const bool IsShare = Clean.startsWith("//") && Clean.count('/') <= 3;
        const qsizetype End = Clean.lastIndexOf('/');
        Folder = IsShare ? Clean + '/' : Clean.left(End + 1);
        Name = IsShare ? QString() : Clean.mid(End + 1);
    }
    QString Folder; // ends with "/"
    QString Name;   // empty for a root
};

// Path without "\".
QString FindClean(const QString& Path)
{
    const TSplitPath Split(Path);
    if (Split.Name.isEmpty())
        return QFileInfo(Split.Folder).isDir() ? Split.Folder : QString();

    QString Folder = Split.Folder;
    TListingPtr Listing = ListingOf(Folder);
    if (!Listing) {
        Folder = FindClean(Folder);
        if (Folder.isEmpty())
            return {};
        if (!Folder.endsWith('/'))
            Folder += '/';
        Listing = ListingOf(Folder);
    }
    QString Name = Listing ? Listing->Find(Split.Name) : QString();
    if (Listing && Name.isEmpty() && Split.Name.contains('~'))
        Name = LongNameOf(Listing->Folder + Split.Name);
    return Name.isEmpty() ? QString() : Listing->Folder + Name;
}

// Names from Windows may begin with "\\?\", which it takes away itself.
QString WithSlashes(const QString& Path)
{
    return QDir::fromNativeSeparators(Path).replace('\\', '/');
}
} // namespace

QString ProjectFs::Find(const QString& Path)
{
    if (Path.isEmpty())
        return {};
    const QString Found = FindClean(Path);
    return Found.isEmpty() && Path.contains('\\') ? FindClean(WithSlashes(Path)) : Found;
}

QString ProjectFs::Target(const QString& Path)
{
    const QString Existing = Find(Path);
    if (!Existing.isEmpty() || Path.isEmpty())
        return Existing;
    const TSplitPath Split(WithSlashes(Path));
    const QString Folder = Find(Split.Folder);
    return Folder.isEmpty() ? Split.Folder + Split.Name : QDir(Folder).filePath(Split.Name);
}

QStringList ProjectFs::FileNames(const QString& Folder)
{
    const TListingPtr Listing = ListingOf(Find(Folder));
    return Listing ? Listing->Entries.Files : QStringList();
}

struct ProjectFs::TOneLook::TSeen : TListings
{
};

ProjectFs::TOneLook::TOneLook(bool IsWanted) : FSeen(IsWanted && !Seen ? std::make_unique<TSeen>() : nullptr)
{
    if (FSeen)
        Seen = FSeen.get();
}

ProjectFs::TOneLook::~TOneLook()
{
    if (FSeen)
        Seen = nullptr;
}
