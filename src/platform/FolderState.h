#pragma once

#include <QString>

#include <chrono>
#include <cstddef>
#include <optional>

// What ProjectFs.cpp asks the system about a folder.

// How its path is spelled on the disk.
QString SpellingOfFolder(const QString& Folder);
// The name of a file in it that was given by its short one, such as "OLDWED~1.QK3": older programs know only
// that. Windows has both. Empty if there is none.
QString LongNameOf(const QString& FileName);

// How it notices that files have come or gone:
// When that happened last. Nullopt if there is no folder of this name.
std::optional<std::chrono::microseconds> TimeOfFolder(const QString& Folder);
// How much older than that time its names may be: Windows remembers those of a share. Nullopt if the drive
// does not keep the time, but the one of the folder's creation.
std::optional<std::chrono::seconds> DelayOfNames(const QString& Folder);
// A hash of all names in it, which takes a tenth of the time of a listing.
std::size_t HashOfNames(const QString& Folder);
