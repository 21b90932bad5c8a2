#pragma once

#include "storage/quantities/SharedEnums.h"

#include <array>
#include <compare>
#include <optional>

class TDataModel;
struct TStructure;

// Identifies a structure element across steps, where its id doesn't: StructuresOfSteps get new ones in each.
// It can be sorted, unlike a TStructureIdentity, and tells the two sides of a wall apart.
struct TStructureKey
{
    TStructureType Type = fsNone;
    std::array<int, 4> Numbers{};

    // The chains that a connection joins.
    static TStructureKey OfConnection(const TStructure& Leading, const TStructure& Slave);

    friend auto operator<=>(const TStructureKey&, const TStructureKey&) = default;
};

// Empty for an element that is identified by its id: other kinds, 2D hinges, water loads that touch no soil.
std::optional<TStructureKey> KeyOfStructure(const TDataModel& Model, const TStructure& Structure);
