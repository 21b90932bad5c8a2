/*
 * Renames the pairs in order up to the first failure, then takes back those done before it.
 */
#include "platform/RenameTogether.h"

#include <algorithm>
#include <iterator>

std::optional<TFailedRename> RenameTogether(std::span<const TRename> Renames, const TKeepWaiting& KeepWaiting)
{
    const auto Failed = std::ranges::find_if_not(Renames, [&](const TRename& Rename) {
        return RenameFile(Rename.first, Rename.second, TExisting::Stays, KeepWaiting);
    });
    if (Failed == Renames.end())
        return {};
    TFailedRename Result{*Failed, {}};
    // Last one first: after B to C and A to B, C can't become B again until B is A.
    for (auto Done = std::make_reverse_iterator(Failed); Done != Renames.rend(); ++Done)
        if (!RenameFile(Done->second, Done->first, TExisting::Stays, KeepWaiting))
            Result.NotUndone.push_back(*Done);
    return Result;
}
