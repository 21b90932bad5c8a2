#pragma once

#include "matviews/windows/MaterialsTree.h"

class QComboBox;

// What the user chose in a list of material sets. It outlives the sets.
struct TMaterialChoice
{
    struct TSet
    {
        TUniqueID ID;
        QString Name;
    };
    QString SetType{}; // as shown
    TGroupingOrder GroupingOrder = goModelType;
    std::vector<TSet> Sets{};            // those that were listed
    std::optional<std::size_t> Wanted{}; // among Sets
};

// Picks material sets: a set type, for soils a grouping, and the list of that type's sets.
class TfrmMaterialSelection : public QWidget
{
    Q_OBJECT
public:
    explicit TfrmMaterialSelection(const TSvkMaterialList& Materials, QWidget* Parent = nullptr);

    // Clear lets go of all sets; Refill reads the list again and selects the same set. Without it, nothing is
    // selected until the list has it again or the user picks another one.
    void Clear();
    void Refill();
    TMaterialChoice Choice() const;
    // For another list, such as that of the same project when it was opened again.
    void Choose(const TMaterialChoice& Choice);

    TMaterialsTree& Tree() const { return *FMaterialsTree; }
    TSvkMaterial* SelectedMaterial() const { return FMaterialsTree->SelectedMaterial(); }
    bool SelectMaterial(const TSvkMaterial* Material);
    // Null without a choice.
    const TClassInfo* SelectedMaterialClass() const;
    void SetSelectedMaterialClass(const TClassInfo* Value);
    TGroupingOrder SelectedGroupingOrder() const;

Q_SIGNALS:
    // Also fires when the selected set stays the same.
    void MaterialSelectionUpdate();
    void SetTypeChange();

private:
    void FillSetTypes();
    const TSvkMaterial* FindWanted() const;
    void ApplySetType();
    void ApplyGroupOrder();

    const TSvkMaterialList& FMaterials;
    QComboBox *FSetType, *FGroupOrder;
    TMaterialsTree* FMaterialsTree;
    std::vector<const TClassInfo*> FClasses;     // of the set types
    TGroupingOrder FGroupingOrder = goModelType; // remembered for soils

    // The sets may be destroyed before Clear.
    std::vector<TMaterialChoice::TSet> FShown; // those of the tree, in its order
    TMaterialChoice FChoice;                   // when a set was last selected
};
