#pragma once

#include "platform/HeldFiles.h"

#include <QString>

#include <optional>
#include <span>
#include <utility>
#include <vector>

// Files or folders that belong together and get other names on the same drive.
using TRename = std::pair<QString, QString>; // from, to
struct TFailedRename
{
    TRename Rename;
    std::vector<TRename> NotUndone; // of those before it
};
// Renames one after the other, and replaces nothing. When one fails, those before it get their names back.
[[nodiscard]] std::optional<TFailedRename> RenameTogether(std::span<const TRename> Renames,
                                                          const TKeepWaiting& KeepWaiting = {});
