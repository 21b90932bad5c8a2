#pragma once

#include "core/MulticastEvent.h"
#include "core/objects/ObservableObject.h"
#include "materials/Material.h"

// The material sets of a project in the order of their file, with one choice of display units for all.
class TSvkMaterialList : public TSvkObservableObjectList
{
    SVK_CLASS(TSvkMaterialList, TSvkObservableObjectList)

public:
    // The initial display units are kN, m and day.
    explicit TSvkMaterialList(TSvkObjectManager* Manager = nullptr);
    ~TSvkMaterialList() override;

    TSvkMaterial* GetMaterial(int Index) const { return static_cast<TSvkMaterial*>(Item(Index)); }
    // A new set at the end of the list, in the first colour that is free.
    template <typename T> T& CreateMaterial() { return static_cast<T&>(CreateMaterial(T::StaticClass())); }
    TSvkMaterial& CreateMaterial(const TClassInfo& MaterialClass);

    // Null if there is no such set.
    TSvkMaterial* GetMaterialByMatIndex(int MatIndex) const;
    TSvkMaterial* GetMaterialByUniqueID(const TUniqueID& ID) const;
    // The index among the sets of the same class, subclasses included; -1 for a set of another list.
    int IndexOfTypedMaterial(const TSvkMaterial& Material) const;

    // Added sets get the next number as their MatIndex.
    int MaxMatIndex() const { return FMaxMatIndex; }
    void MarkMatIndexAsUsed(int MatIndex) { FMaxMatIndex = std::max(FMaxMatIndex, MatIndex); }
    void Clear() override;

    const TUnitConverter& PresentationUnitConverter() const { return FPresentationUnitConverter; }
    void CopyPresentationUnitsFrom(const TUnitConverter& Units);

    // Asks whoever shows the sets in groups to drop the empty ones.
    TMulticastEvent<TSvkMaterialList&> OnNotifyRemoveEmptyGroups;
    void NotifyRemoveEmptyGroups() { OnNotifyRemoveEmptyGroups.Notify(*this); }

protected:
    void ItemAdded(TSvkObject& Item) override;
    void ItemRemoved(TSvkObject& Item) override;

private:
    TUnitConverter FPresentationUnitConverter;
    int FMaxMatIndex = -1;
};

// How the soil sets are grouped in the material windows.
enum TGroupingOrder : std::uint8_t { goModelType, goMaterialType, goMaterialName, goNone };
inline constexpr const char* GroupingOrderTexts[] = {"Model type", "Material type", "Material name", "None"};

// A selection of a list's sets, in its own order. It is invalidated when the list changes.
using TSvkMaterialListFilter = std::vector<TSvkMaterial*>;

// The sets of the given classes in list order: FilterMaterials(List, {&TMatSoil::StaticClass()}).
TSvkMaterialListFilter FilterMaterials(const TSvkMaterialList& List,
                                       std::initializer_list<const TClassInfo*> Classes,
                                       bool AllowSubclasses = false);
// The soils of one model (TSoilModelValue).
TSvkMaterialListFilter SoilsOfModel(const TSvkMaterialList& List, int SoilModel);
template <typename T> std::vector<T*> MaterialsOfType(const TSvkMaterialList& List)
{
    std::vector<T*> Result;
    for (int Index = 0; Index < List.Count(); ++Index)
        if (T* Material = dynamic_cast<T*>(List.Item(Index)))
            Result.push_back(Material);
    return Result;
}
// Class by class in the fixed order of the materials file and of the material windows. Sets of other classes
// are left out.
TSvkMaterialListFilter SortedMaterials(const TSvkMaterialList& List);

// Call at start-up: registers the classes, so that stored sets and material cases can be restored by type
// name.
void RegisterMaterialClasses();
