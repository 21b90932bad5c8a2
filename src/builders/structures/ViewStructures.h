#pragma once

#include "model/structures/StructureList.h"
#include "project/views/StructureIndexList.h"

#include <ranges>

// The structure elements that a structures view shows in every step that has them. The document owns it; its
// builder reads it.
class TViewStructures
{
public:
    // The kinds that the view was opened for.
    TModelComponentSet StructureTypes;

    // An id that is listed twice counts once.
    void Choose(const TChosenStructures& Chosen);
    const TChosenStructures& Chosen() const { return FChosen; }

    bool Has(int ID) const { return ID >= 0 && ID < std::ssize(FIsMember) && FIsMember[ID]; }

    // In the order of the list, without those that the model lacks.
    auto In(const TStructureList& All) const
    {
        return FChosen.IDs | std::views::filter([&All](int ID) { return All.Find(ID) != nullptr; }) |
               std::views::transform([&All](int ID) -> const TStructure& { return *All.Find(ID); });
    }
    auto EnabledIn(const TStructureList& All) const
    {
        return In(All) | std::views::filter([](const TStructure& Structure) { return Structure.Enabled; });
    }
    // Null for an empty view.
    const TStructure* First(const TStructureList& All) const;

private:
    TChosenStructures FChosen;
    std::vector<bool> FIsMember; // by id
};
