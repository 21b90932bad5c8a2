/*
 * Keeps the material sets of a project as an observable list, hands out their numbers and lends
 * them one shared converter for display units. A set that is added passes through ItemAdded, which
 * numbers it and connects it to that converter; ItemRemoved takes the connection away again. The
 * free functions select sets by class or soil model and leave the list as it is. One private table
 * of classes gives the order of SortedMaterials and is also registered at start-up.
 */
#include "materials/MaterialList.h"

#include "core/objects/ClassRegistry.h"
#include "materials/MaterialCases.h"
#include "materials/MaterialClient.h"
#include "materials/MaterialColors.h"
#include "materials/StructureMaterials.h"
#include "materials/soil/SoilMaterial.h"
#include "storage/settings/Persisters.h"

#include <algorithm>

namespace {
std::vector<const TClassInfo*> ClassesInFileOrder()
{
    return {
        &TMatSoil::StaticClass(),         &TMatPlate2D::StaticClass(),       &TMatGeoGrid::StaticClass(),
        &TMatAnchor2D::StaticClass(),     &TMatAnchor3D::StaticClass(),      &TMatGroundAnchor::StaticClass(),
        &TMatSpring::StaticClass(),       &TMatPlate3D::StaticClass(),       &TMatBeam::StaticClass(),
        &TMatEmbeddedPile::StaticClass(), &TMatEmbeddedPile2D::StaticClass()};
}
} // namespace

TSvkMaterialList::TSvkMaterialList(TSvkObjectManager* Manager)
    : TSvkObservableObjectList(Manager), FPresentationUnitConverter(DefaultMaterialUnits())
{
}

TSvkMaterialList::~TSvkMaterialList()
{
    // Clearing here and not in the base destructor lets the virtual ItemRemoved still resolve to
    // this class, while the converter that the sets point to exists.
    BeginDestruction();
    Clear();
}

TSvkMaterial& TSvkMaterialList::CreateMaterial(const TClassInfo& MaterialClass)
{
    const TUndoSnapshot Snapshot(*this);
    const std::shared_ptr<TSvkObject> Object = MaterialClass.Create(ObjectManager());
    // Throws std::bad_cast for a class that is no material, before the list has changed.
    auto& Material = dynamic_cast<TSvkMaterial&>(*Object);
    // Picked before Add, so that the new set's own colour isn't among those in the list.
    Material.SetColor(NextMaterialColor(MaterialClass, this));
    Add(Object);
    return Material;
}

TSvkMaterial* TSvkMaterialList::GetMaterialByMatIndex(int MatIndex) const
{
    // A MatIndex isn't a position: removing a set leaves a gap in the numbers, so the sets have to
    // be searched.
    for (int Index = 0; Index < Count(); ++Index)
        if (GetMaterial(Index)->MatIndex() == MatIndex)
            return GetMaterial(Index);
    return nullptr;
}

TSvkMaterial* TSvkMaterialList::GetMaterialByUniqueID(const TUniqueID& ID) const
{
    const int Index = IndexOfID(ID);
    return Index < 0 ? nullptr : GetMaterial(Index);
}

int TSvkMaterialList::IndexOfTypedMaterial(const TSvkMaterial& Material) const
{
    const auto Typed = FilterMaterials(*this, {&Material.Class()}, true);
    const auto Found = std::ranges::find(Typed, &Material);
    return Found == Typed.end() ? -1 : int(Found - Typed.begin());
}

void TSvkMaterialList::Clear()
{
    // The next set gets 0 again, since ItemAdded increments before it assigns.
    FMaxMatIndex = -1;
    TSvkObservableObjectList::Clear();
}

void TSvkMaterialList::CopyPresentationUnitsFrom(const TUnitConverter& Units)
{
    // The sets hold a pointer to this very converter, so copying into it changes the units of them
    // all and one notification is enough.
    FPresentationUnitConverter.CopyUnitsFrom(Units);
    NotifyChanged();
}

void TSvkMaterialList::ItemAdded(TSvkObject& Item)
{
    auto& Material = static_cast<TSvkMaterial&>(Item);
    // Numbers only grow until Clear: after MarkMatIndexAsUsed(7) the next set gets 8, and removing
    // that set doesn't free the 8.
    Material.SetMatIndex(++FMaxMatIndex);
    // A set that the list merely refers to keeps the converter it has.
    if (OwnsItem(IndexOf(&Item)))
        Material.SetPresentationUnitConverter(&FPresentationUnitConverter);
    TSvkObservableObjectList::ItemAdded(Item);
}

void TSvkMaterialList::ItemRemoved(TSvkObject& Item)
{
    // The set may live on in other hands, but its list's units don't.
    if (auto* Material = dynamic_cast<TSvkMaterial*>(&Item);
        Material && &Material->PresentationUnitConverter() == &FPresentationUnitConverter)
        Material->SetPresentationUnitConverter(nullptr);
    TSvkObservableObjectList::ItemRemoved(Item);
}

TSvkMaterialListFilter FilterMaterials(const TSvkMaterialList& List,
                                       std::initializer_list<const TClassInfo*> Classes, bool AllowSubclasses)
{
    TSvkMaterialListFilter Result;
    for (int Index = 0; Index < List.Count(); ++Index) {
        const TClassInfo& Class = List.GetMaterial(Index)->Class();
        // Without AllowSubclasses the class infos are compared by address. A set that fits several
        // of the classes still enters once.
        if (std::ranges::any_of(Classes, [&](const TClassInfo* Wanted) {
                return AllowSubclasses ? Class.InheritsFrom(*Wanted) : &Class == Wanted;
            }))
            Result.push_back(List.GetMaterial(Index));
    }
    return Result;
}

TSvkMaterialListFilter SoilsOfModel(const TSvkMaterialList& List, int SoilModel)
{
    TSvkMaterialListFilter Result = FilterMaterials(List, {&TMatSoil::StaticClass()});
    std::erase_if(Result, [=](const TSvkMaterial* Soil) { return Soil->SoilModel() != SoilModel; });
    return Result;
}

TSvkMaterialListFilter SortedMaterials(const TSvkMaterialList& List)
{
    TSvkMaterialListFilter Result;
    // Exact classes only, so no set appears twice. The list beam A, soil B, beam C becomes B, A,
    // C.
    for (const TClassInfo* Class : ClassesInFileOrder())
        std::ranges::copy(FilterMaterials(List, {Class}), std::back_inserter(Result));
    return Result;
}

void RegisterMaterialClasses()
{
    // The inherited layout holds only ID and name, so every parameter would be lost without a word.
    const auto Refuse = [](const TSvkObject& Material, const auto&...) {
        throw EHierarchicStorage(
            FormatText(u"Material set %s can only be stored in a materials file", Material.Name()));
    };
    THierarchicPersisters::RegisterPersister(TSvkMaterial::StaticClass(), {Refuse, Refuse});
    for (const TClassInfo* Class : ClassesInFileOrder())
        TSvkObjectClassRegistry::RegisterClass(*Class);
    for (const TClassInfo* Class : {&TMatWall::StaticClass(), &TMatFloor::StaticClass(),
                                    &TLoadCase::StaticClass(), &TDefaultLoadCases::StaticClass()})
        TSvkObjectClassRegistry::RegisterClass(*Class);
}
