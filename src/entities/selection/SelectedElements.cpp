// TSelectionManager: selected and highlighted elements.
#include "entities/selection/SelectionManager.h"

#include <unordered_set>

namespace {

std::uint64_t KeyOf(TElementType Kind, int ElemNo)
{
    return std::uint64_t(Kind) << 32 | std::uint32_t(ElemNo);
}

TModelComponentSet KindsLike(TElementType Kind)
{
    return AnchorKinds.Has(Kind) ? AnchorKinds : TModelComponentSet{Kind};
}

} // namespace

// --- Lookup

const T3DElemSide* TSelectionManager::GetElement(TElementType Kind, int ElemNo) const
{
    const auto Found = FElementPositions.find(KeyOf(Kind, ElemNo));
    return Found == FElementPositions.end() ? nullptr : &FElements[Found->second];
}

const T3DElemSide* TSelectionManager::GetElementWithIndex(int Index) const
{
    return Index >= 0 && Index < ElementCount() ? &FElements[Index] : nullptr;
}

bool TSelectionManager::IsSelectedElementsType(TElementType Kind) const
{
    return FElementKinds.Intersects(KindsLike(Kind));
}

TModelComponentSet TSelectionManager::GetSelectedElementTypes() const
{
    return FElements.empty() ? TModelComponentSet() : FElementKinds | KindsLike(FElements.front().Side);
}

// --- Single elements

bool TSelectionManager::Fits(TElementType Kind) const
{
    return FElementSelectionMode == esMultiTypeSelection || FElements.empty() || IsSelectedElementsType(Kind);
}

bool TSelectionManager::AddElementInternal(const T3DElemSide& Element)
{
    if (Element.IsNone() || !Fits(Element.Side) ||
        !FElementPositions.try_emplace(KeyOf(Element.Side, Element.ElemNo), ElementCount()).second)
        return false;
    FElements.push_back(Element);
    FElementKinds.Include(Element.Side);
    return true;
}

bool TSelectionManager::RemoveElementsIf(const std::function<bool(const T3DElemSide&)>& IsUnwanted)
{
    if (std::erase_if(FElements, IsUnwanted) == 0)
        return false;
    FElementPositions.clear();
    FElementKinds = {};
    for (int Position = 0; const T3DElemSide& Element : FElements) {
        FElementPositions.emplace(KeyOf(Element.Side, Element.ElemNo), Position++);
        FElementKinds.Include(Element.Side);
    }
    return true;
}

bool TSelectionManager::AddElement(const T3DElemSide& Element)
{
    return NotifyIf(AddElementInternal(Element));
}

bool TSelectionManager::AddElements(std::span<const T3DElemSide> Elements)
{
    bool Added = false;
    for (const T3DElemSide& Element : Elements)
        if (const TStructure* Structure = StructureOf(FDataModel, Element);
            Structure && !IsElementSelected(Element) && Fits(Element.Side))
            Added |= AddStructures(StructuresOfGroup(Structure->CurvedGroup));
    return NotifyIf(Added);
}

bool TSelectionManager::RemoveElement(TElementType Kind, int ElemNo)
{
    return NotifyIf(RemoveElementsIf(
        [&](const T3DElemSide& Element) { return Element.Side == Kind && Element.ElemNo == ElemNo; }));
}

bool TSelectionManager::RemoveElements(std::span<const T3DElemSide> Elements)
{
    std::unordered_set<std::uint64_t> Keys;
    for (const T3DElemSide& Element : Elements)
        if (const T3DElemSide* Selected = GetElement(Element.Side, Element.ElemNo);
            Selected && Selected->IsIdenticalTo(Element))
            Keys.insert(KeyOf(Element.Side, Element.ElemNo));
    return NotifyIf(RemoveElementsIf(
        [&](const T3DElemSide& Element) { return Keys.contains(KeyOf(Element.Side, Element.ElemNo)); }));
}

void TSelectionManager::RemoveAllElements()
{
    RemoveElementsIf([](const T3DElemSide&) { return true; });
    OnSelectionChanged.Notify();
}

void TSelectionManager::Clear()
{
    FNodes.clear();
    FStressPoints.clear();
    RemoveAllElements();
}

// --- Sets of structures, as lists of GlobalIDs

bool TSelectionManager::AddStructures(std::span<const int> Structures)
{
    bool Added = false;
    for (const int GlobalID : Structures)
        if (const TStructure* Structure = FDataModel.Structures.Find(GlobalID))
            Added |= AddElementInternal(CreateDummyStructuralElementSide(*Structure));
    return Added;
}

bool TSelectionManager::RemoveStructures(std::span<const int> Structures)
{
    std::unordered_set<std::uint64_t> Keys;
    for (const int GlobalID : Structures)
        if (const TStructure* Structure = FDataModel.Structures.Find(GlobalID))
            Keys.insert(KeyOf(Structure->ElementType(), Structure->ID));
    return RemoveElementsIf(
        [&](const T3DElemSide& Element) { return Keys.contains(KeyOf(Element.Side, Element.ElemNo)); });
}

std::span<const int> TSelectionManager::StructuresOfGroup(int Group) const
{
    const std::vector<TStructureGroup>& Groups = FDataModel.Structures.Groups;
    return Group >= 0 && Group < std::ssize(Groups) ? Groups[Group].Structures : std::span<const int>();
}

std::vector<int> TSelectionManager::StructuresOfKinds(const TModelComponentSet& Kinds) const
{
    std::vector<int> Result;
    FDataModel.Structures.ForEach([&](const TStructure& Structure) {
        if (Kinds.Has(Structure.ElementType()))
            Result.push_back(Structure.GlobalID);
    });
    return Result;
}

std::vector<int> TSelectionManager::StructuresWith(TElementType Kind, int TStructure::*Field, int Value) const
{
    if (!FElements.empty() && !GetSelectedElementTypes().Has(Kind))
        return {};
    std::vector<int> Result = StructuresOfKinds(KindsLike(Kind));
    std::erase_if(Result,
                  [&](int GlobalID) { return FDataModel.Structures.Find(GlobalID)->*Field != Value; });
    return Result;
}

bool TSelectionManager::SelectStructuralElementGroup(int Group, bool Deselect)
{
    const std::span<const int> Structures = StructuresOfGroup(Group);
    return NotifyIf(Deselect ? RemoveStructures(Structures) : AddStructures(Structures));
}

bool TSelectionManager::SelectStructuralElementAll(const TModelComponentSet& Kinds)
{
    RemoveAllElements();
    return NotifyIf(AddStructures(StructuresOfKinds(Kinds)));
}

bool TSelectionManager::SelectStructuralElementAll()
{
    return NotifyIf(AddStructures(StructuresOfKinds(GetSelectedElementTypes())));
}

bool TSelectionManager::SelectStructuralElementChain(TElementType Kind, int ChainNo)
{
    return NotifyIf(AddStructures(StructuresWith(Kind, &TStructure::ChainNo, ChainNo)));
}

bool TSelectionManager::SelectStructuralElementGroup(TElementType Kind, int GroupId)
{
    return NotifyIf(GroupId >= 1 && AddStructures(StructuresWith(Kind, &TStructure::GroupId, GroupId)));
}

bool TSelectionManager::RemoveStructuralElementChain(TElementType Kind, int ChainNo)
{
    return NotifyIf(RemoveStructures(StructuresWith(Kind, &TStructure::ChainNo, ChainNo)));
}

bool TSelectionManager::RemoveStructuralElementGroup(TElementType Kind, int GroupId)
{
    return NotifyIf(GroupId >= 1 && RemoveStructures(StructuresWith(Kind, &TStructure::GroupId, GroupId)));
}

// --- Highlight

void TSelectionManager::HighLightAddElement(const T3DElemSide& Element)
{
    FHighLightElements.push_back(Element);
    OnHighLightChanged.Notify();
}
