#include "platform/RenameTogether.h"

#include <QDir>

#include <algorithm>
#include <ranges>

std::optional<TFailedRename> RenameTogether(std::span<const TRename> Renames)
{
    const auto Failed = std::ranges::find_if_not(
        Renames, [](const TRename& Rename) { return QDir().rename(Rename.first, Rename.second); });
    if (Failed == Renames.end())
        return {};
    TFailedRename Result{*Failed, {}};
    for (const TRename& Done : std::ranges::subrange(Renames.begin(), Failed) | std::views::reverse)
        if (!QDir().rename(Done.second, Done.first))
            Result.NotUndone.push_back(Done);
    return Result;
}
