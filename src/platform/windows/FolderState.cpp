/*
 * Asks the file system about folders and the names in them: how a path is really spelled, which
 * long name belongs to a short one, when a folder changed, and a hash of its names. The functions
 * are independent and share no state. If a lookup finds nothing, the result is empty, the hash 0,
 * or the part of the path stays as given.
 */
#include "platform/FolderState.h"

#include "platform/windows/SystemFile.h"

#include <QStringList>

#include <cwchar>
#include <string_view>

// A part that was given by its short name, such as "PROJEC~1", stays: the kernel locks files by the same
// path.
QString SpellingOfFolder(const QString& Folder)
{
    QStringList Parts = Folder.split('/');
    // Part 0 is the drive, or empty before a leading slash. Each search uses the parts already
    // corrected: for "C:/PROJECTS/dam" it asks for "C:/PROJECTS", then for "C:/Projects/dam".
    for (qsizetype Index = 1; Index < Parts.size(); ++Index) {
        WIN32_FIND_DATAW Entry = {};
        const HANDLE Search =
            Parts[Index].isEmpty()
                ? INVALID_HANDLE_VALUE
                : FindFirstFileW(SystemName(Parts.first(Index + 1).join('/')).c_str(), &Entry);
        if (Search == INVALID_HANDLE_VALUE)
            continue; // the name of a server, or a folder that this user may only pass through
        if (const QString Name = QString::fromWCharArray(Entry.cFileName);
            Name.compare(Parts[Index], Qt::CaseInsensitive) == 0)
            Parts[Index] = Name;
        FindClose(Search);
    }
    return Parts.join('/');
}

QString LongNameOf(const QString& FileName)
{
    WIN32_FIND_DATAW Entry = {};
    const HANDLE Search = FindFirstFileW(SystemName(FileName).c_str(), &Entry);
    if (Search == INVALID_HANDLE_VALUE)
        return {};
    FindClose(Search);
    const QString Short = QString::fromWCharArray(Entry.cAlternateFileName);
    // The slash makes the whole last part count. "C:/Data/PROJEC~1" gives "Project files", without
    // the folder; a name that is already long gives an empty text.
    return FileName.endsWith('/' + Short, Qt::CaseInsensitive) ? QString::fromWCharArray(Entry.cFileName)
                                                               : QString();
}

std::optional<std::chrono::microseconds> TimeOfFolder(const QString& Folder)
{
    WIN32_FILE_ATTRIBUTE_DATA Info = {};
    if (!GetFileAttributesExW(SystemName(Folder).c_str(), GetFileExInfoStandard, &Info) ||
        !(Info.dwFileAttributes & FILE_ATTRIBUTE_DIRECTORY))
        return {};
    // A link has its own.
    if (Info.dwFileAttributes & FILE_ATTRIBUTE_REPARSE_POINT)
        GetFileTime(TSystemFile::FollowingLinks(Folder).Handle(), nullptr, nullptr, &Info.ftLastWriteTime);
    const qint64 Time =
        qint64(Info.ftLastWriteTime.dwHighDateTime) << 32 | Info.ftLastWriteTime.dwLowDateTime;
    // The system counts in steps of 100 ns: 12345678 of them become 1234567 microseconds.
    return std::chrono::microseconds(Time / 10); // since 1601
}

std::optional<std::chrono::seconds> DelayOfNames(const QString& Folder)
{
    const TSystemFile Open = TSystemFile::FollowingLinks(Folder);
    wchar_t FileSystem[MAX_PATH + 1] = {};
    // "FAT" is also found in "FAT32" and "exFAT".
    if (!GetVolumeInformationByHandleW(Open.Handle(), nullptr, 0, nullptr, nullptr, nullptr, FileSystem,
                                       MAX_PATH + 1) ||
        std::wcsstr(FileSystem, L"FAT"))
        return {};
    return std::chrono::seconds(IsOnServer(Folder) ? 10 : 0);
}

std::size_t HashOfNames(const QString& Folder)
{
    // A sum doesn't depend on the order in which the names arrive, and overflow merely wraps. Only
    // names count, not sizes or times. std::hash promises equal values only within one run of the
    // program, so the sum isn't fit for storing.
    std::size_t Sum = 0;
    WIN32_FIND_DATAW Entry = {};
    const HANDLE Search = FindFirstFileExW((SystemName(Folder) + L"\\*").c_str(), FindExInfoBasic, &Entry,
                                           FindExSearchNameMatch, nullptr, FIND_FIRST_EX_LARGE_FETCH);
    if (Search == INVALID_HANDLE_VALUE)
        return Sum;
    do
        Sum += std::hash<std::wstring_view>()(Entry.cFileName);
    while (FindNextFileW(Search, &Entry));
    FindClose(Search);
    return Sum;
}
