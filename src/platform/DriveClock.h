#pragma once

#include <QDateTime>

#include <optional>

// The time by the clock of the folder's drive, which gives its files their times: that of a server may be
// minutes off. Asks with an empty file, which is removed at once. Nothing when none can be created.
std::optional<QDateTime> TimeOnDrive(const QString& Folder);

// When a file was written or came to its place, by the clock of its drive, also if it has kept an older time.
QDateTime TimeOfChange(const QString& FileName);
