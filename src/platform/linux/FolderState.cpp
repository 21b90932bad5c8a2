/*
 * Tells when a folder changed and sums up the names in it, so that two states can be compared. The
 * other functions have fixed answers here.
 */
#include "platform/FolderState.h"

#include <QFile>

#include <string_view>

#include <dirent.h>
#include <sys/stat.h>

// There is none of another spelling.
QString SpellingOfFolder(const QString& Folder)
{
    return Folder;
}

QString LongNameOf(const QString&)
{
    return {};
}

std::optional<std::chrono::microseconds> TimeOfFolder(const QString& Folder)
{
    struct stat Info = {};
    if (stat(QFile::encodeName(Folder).constData(), &Info) != 0 || !S_ISDIR(Info.st_mode))
        return {};
    // Nanoseconds are cut to whole microseconds: 1999 become 1.
    return std::chrono::seconds(Info.st_mtim.tv_sec) + std::chrono::microseconds(Info.st_mtim.tv_nsec / 1000);
}

std::optional<std::chrono::seconds> DelayOfNames(const QString&)
{
    return std::chrono::seconds::zero();
}

std::size_t HashOfNames(const QString& Folder)
{
    // A sum does not depend on the order in which readdir gives the names, and may wrap around. A
    // folder that cannot be opened gives 0.
    std::size_t Sum = 0;
    if (DIR* Handle = opendir(QFile::encodeName(Folder).constData())) {
        while (const dirent* Entry = readdir(Handle))
            Sum += std::hash<std::string_view>()(Entry->d_name);
        closedir(Handle);
    }
    return Sum;
}
