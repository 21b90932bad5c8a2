/*
 * Hands out ids from one counter under a lock, so that an id is never given twice. Elements of the
 * mesh are known by kind and position, those of the steps by kind, number and rounded middle.
 */
#include "model/structures/StructureIDs.h"

#include <cmath>

int TStructureIDs::IDOf(TStructureType Type, int Position)
{
    const std::lock_guard Guard(FLock);
    std::vector<int>& IDs = FOfMesh[Type];
    // Positions skipped so far get their ids too: position 2 of a new kind, with FCount at 10,
    // takes 10 to 12 and returns 12.
    while (Position >= std::ssize(IDs))
        IDs.push_back(FCount++);
    return IDs[Position];
}

int TStructureIDs::IDOf(const TStructurePlace& Place)
{
    // Far coarser than rounding errors, also 500 km from the origin, and finer than any element.
    constexpr double Grid = 1e-6;
    const auto Rounded = [](double Coordinate) { return std::int64_t(std::llround(Coordinate / Grid)); };
    const TSvkPoint& At = Place.Middle;
    const std::lock_guard Guard(FLock);
    const auto [Found, IsNew] =
        FOfSteps.try_emplace({Place.Type, Place.Number, Rounded(At.X), Rounded(At.Y), Rounded(At.Z)}, FCount);
    if (IsNew)
        FPlaces.emplace(FCount++, Place);
    return Found->second;
}

std::optional<TStructurePlace> TStructureIDs::PlaceOf(int ID) const
{
    const std::lock_guard Guard(FLock);
    const auto Found = FPlaces.find(ID);
    return Found == FPlaces.end() ? std::nullopt : std::optional(Found->second);
}
