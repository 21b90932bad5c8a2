#pragma once

#include <QString>

#include <chrono>
#include <cstddef>
#include <optional>

// What ProjectFs.cpp asks the system about a folder.

// How its path is spelled on the disk.
QString SpellingOfFolder(const QString& Folder);

// How it notices that files have come or gone:
// When that happened last. Nullopt if there is no folder of this name.
std::optional<std::chrono::nanoseconds> TimeOfFolder(const QString& Folder);
// Whether the drive keeps that time; else it is the one of the folder's creation.
bool HasTimeOfChanges(const QString& Folder);
// A hash of all names in it, which takes a tenth of the time of a listing.
std::size_t HashOfNames(const QString& Folder);
