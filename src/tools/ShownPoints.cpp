/*
 * Saves the visibility of each leaf of the given kinds, sets them to 1 and later puts the saved
 * values back. A filled FFormer marks the shown state, so a second Show cannot overwrite what was
 * saved.
 */
#include "tools/ShownPoints.h"

#include "entities/states/VisibilityManager.h"

void TShownPoints::Show(TVisibilityManager& Manager, std::initializer_list<TEntityKind> Kinds)
{
    if (!FFormer.empty() || !Manager.EntityRegistry())
        return;
    const TStateUpdate Update(Manager);
    for (const TEntityKind Kind : Kinds) {
        const TLeafStates& Leaves = Manager.Leaves(Kind);
        std::vector<std::uint8_t>& Former = FFormer[Kind];
        for (int Index = 0; Index < Leaves.Count(); ++Index)
            Former.push_back(Leaves.Get(Index, stVisibility));
        Manager.Visibilities.SetStates(Kind, std::vector<std::uint8_t>(Former.size(), 1));
    }
}

void TShownPoints::Restore(TVisibilityManager& Manager)
{
    if (FFormer.empty())
        return;
    const TStateUpdate Update(Manager);
    // The exchange empties FFormer, which allows the next Show. Leaves beyond the saved count get
    // 0.
    for (auto& [Kind, Former] : std::exchange(FFormer, {})) {
        Former.resize(Manager.Leaves(Kind).Count()); // the mesh may have changed
        Manager.Visibilities.SetStates(Kind, Former);
    }
}
