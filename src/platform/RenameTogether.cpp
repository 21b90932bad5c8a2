#include "platform/RenameTogether.h"

#include "platform/HeldFiles.h"

#include <algorithm>
#include <ranges>

std::optional<TFailedRename> RenameTogether(std::span<const TRename> Renames)
{
    const auto Failed = std::ranges::find_if_not(Renames, [](const TRename& Rename) {
        return RenameFile(Rename.first, Rename.second, TExisting::Stays);
    });
    if (Failed == Renames.end())
        return {};
    TFailedRename Result{*Failed, {}};
    for (const TRename& Done : std::ranges::subrange(Renames.begin(), Failed) | std::views::reverse)
        if (!RenameFile(Done.second, Done.first, TExisting::Stays))
            Result.NotUndone.push_back(Done);
    return Result;
}
