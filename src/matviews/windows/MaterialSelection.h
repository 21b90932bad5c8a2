#pragma once

#include "matviews/windows/MaterialsTree.h"

class QComboBox;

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
    struct TSetIdentity
    {
        TUniqueID ID;
        QString Name;
    };
    std::vector<TSetIdentity> FShown;   // those of the tree, in its order
    std::vector<TSetIdentity> FSets;    // those that it had when the wanted one was last selected
    std::optional<std::size_t> FWanted; // among FSets
};
