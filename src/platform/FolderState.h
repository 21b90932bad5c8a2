#pragma once

#include <QString>

#include <chrono>
#include <cstddef>
#include <optional>

// How ProjectFs.cpp notices that files have come to a folder or gone.

// When that happened last. Nullopt if there is no folder of this name.
std::optional<std::chrono::nanoseconds> TimeOfFolder(const QString& Folder);
// Whether the drive keeps that time; else it is the one of the folder's creation.
bool HasTimeOfChanges(const QString& Folder);
// A hash of all names in it, which takes a tenth of the time of a listing.
std::size_t HashOfNames(const QString& Folder);
