/*
 * Keeps the links between sides of soil elements and structures in two maps: FSides gives the
 * structures in the slots of a side, FStructures the type of a structure and up to two soil sides.
 * AddLink writes to both. TSoilSideLinker finds the links by comparing nodes; LinkStructures
 * relies on the interfaces and their soil being known by then, as it takes the soil of a structure
 * behind an interface from that interface.
 */
#include "model/structures/SoilStructureLink.h"

#include "core/ValidIndex.h"

#include <algorithm>

const TSoilStructureLink::TSlots& TSoilStructureLink::SlotsOf(const TSoilElemSide& Side) const
{
    // Static because a reference to it is returned.
    static constexpr TSlots Empty{-1, -1, -1, -1};
    const auto Found = FSides.find(KeyOf(Side));
    return Found == FSides.end() ? Empty : Found->second;
}

TStructureType TSoilStructureLink::TypeOf(int Structure) const
{
    const auto Found = FStructures.find(Structure);
    return Found == FStructures.end() ? fsNone : Found->second.Type;
}

int TSoilStructureLink::GetLinkedStructure(const TSoilElemSide& Side, int Slot) const
{
    Q_ASSERT(IsValidIndex(Slot, WaterLoadSlot + 1));
    return SlotsOf(Side)[Slot];
}

int TSoilStructureLink::GetLinkedInterface(const TSoilElemSide& Side) const
{
    const TSlots& Slots = SlotsOf(Side);
    // An interface is also linked to the soil behind it. Its own soil was linked first and is
    // entry 0, so this test passes over an interface that belongs to the opposite side. Starting
    // below WaterLoadSlot leaves out water loads.
    for (int Slot = WaterLoadSlot - 1; Slot >= 0; --Slot)
        if (IsInterface(Slots[Slot]) && GetLinkedSoil(Slots[Slot])[0].Element == Side.Element)
            return Slots[Slot];
    return -1;
}

int TSoilStructureLink::GetLinkedNonInterface(const TSoilElemSide& Side) const
{
    const TSlots& Slots = SlotsOf(Side);
    for (int Slot = WaterLoadSlot - 1; Slot >= 0; --Slot)
        if (Slots[Slot] >= 0 && !IsInterface(Slots[Slot]))
            return Slots[Slot];
    return -1;
}

std::array<TSoilElemSide, 2> TSoilStructureLink::GetLinkedSoil(int Structure) const
{
    const auto Found = FStructures.find(Structure);
    return Found == FStructures.end() ? std::array<TSoilElemSide, 2>() : Found->second.Soil;
}

std::optional<TSoilElemSide> TSoilStructureLink::GetSoilOtherSide(const TSoilElemSide& Side) const
{
    // The structure linked first to this side leads across. If it has soil on one side only, the
    // result holds an unset side, not nullopt.
    const int Structure = GetLinkedStructure(Side, 0);
    if (Structure < 0)
        return std::nullopt;
    const auto Soil = GetLinkedSoil(Structure);
    if (Soil[0].Element == Side.Element)
        return Soil[1];
    if (Soil[1].Element == Side.Element)
        return Soil[0];
    return std::nullopt;
}

std::array<int, 2> TSoilStructureLink::GetStructureLinkedInterfaces(int Structure) const
{
    std::array<int, 2> Result{-1, -1};
    int Count = 0;
    for (const TSoilElemSide& Side : GetLinkedSoil(Structure))
        if (Side)
            for (const int Other : SlotsOf(Side))
                if (Count < 2 && IsInterface(Other) && Other != Result[0]) // one may lie between both soils
                    Result[Count++] = Other;
    return Result;
}

void TSoilStructureLink::AddLink(const TSoilElemSide& Side, const TStructureSide& Structure)
{
    TSlots& Slots = FSides.try_emplace(KeyOf(Side), TSlots{-1, -1, -1, -1}).first->second;
    const bool IsWaterLoad = Structure.Type == fsWDistLoad;
    // Slots fill in the order of linking. For interfaces 7 and 9 back to back on plate 4, the side
    // of 7 ends up with 7, 9, 4 and that of 9 with 9, 7, 4.
    const int Slot = IsWaterLoad ? WaterLoadSlot : Slots[0] < 0 ? 0 : Slots[1] < 0 ? 1 : 2;
    Slots[Slot] = Structure.Structure;

    TStructureLinks& Links = FStructures[Structure.Structure];
    Links.Type = Structure.Type;
    // The first side linked stays entry 0, on which GetLinkedInterface depends; a later one goes
    // to entry 1.
    Links.Soil[Links.Soil[0] ? 1 : 0] = Side;
}

void TSoilStructureLink::RemoveWaterLoads()
{
    // Both maps have to be cleared, or a side would still name a load whose type and soil are
    // gone.
    for (auto& [Side, Slots] : FSides)
        Slots[WaterLoadSlot] = -1;
    std::erase_if(FStructures, [](const auto& Item) { return Item.second.Type == fsWDistLoad; });
}

void TSoilSideLinker::RememberInterfaces(std::span<const TStructureSide> Interfaces)
{
    // Here the last of several interfaces on one wall is kept, whereas LinkInterfaces keeps the
    // first.
    for (const TStructureSide& Interface : Interfaces)
        FInterfacesByWall.insert_or_assign(Interface.WallNodes, Interface);
}

void TSoilSideLinker::LinkInterfaces(std::span<const TStructureSide> Interfaces)
{
    for (const TStructureSide& Interface : Interfaces) {
        const auto Own = FSides.Find(Interface.SoilNodes);
        if (Own.empty())
            continue;
        // Its own soil must come before the soil behind, since the order decides which is entry 0.
        FLink.AddLink(Own.front(), Interface);
        // Such an interface is not entered by wall, so it can't be taken for the partner of
        // another.
        if (Interface.WallNodes.HighestNode() < 0)
            continue;

        // Two interfaces back to back, on both faces of a plate: each is linked to the other's soil too.
        const auto [Partner, IsFirst] = FInterfacesByWall.try_emplace(Interface.WallNodes, Interface);
        // The partner came earlier in the map and has its own soil as entry 0. Now each of the two
        // gets the other's soil as entry 1.
        if (!IsFirst) {
            FLink.AddLink(FLink.GetLinkedSoil(Partner->second.Structure)[0], Interface);
            FLink.AddLink(Own.front(), Partner->second);
        } else if (const auto Behind = FSides.Find(Interface.WallNodes); !Behind.empty()) {
            // With no partner so far, soil that has the wall nodes itself lies directly behind the
            // interface.
            FLink.AddLink(Behind.front(), Interface);
        }
    }
}

void TSoilSideLinker::LinkStructures(std::span<const TStructureSide> Structures)
{
    for (const TStructureSide& Structure : Structures) {
        std::array<TSoilElemSide, 2> Soil;
        if (const auto Interface = FInterfacesByWall.find(Structure.SoilNodes);
            Interface != FInterfacesByWall.end()) {
            // A structure behind an interface shares nodes with its wall, not with the soil in
            // front, so it takes over both soil sides of the interface.
            Soil = FLink.GetLinkedSoil(Interface->second.Structure);
        } else if (const auto Sides = FSides.Find(Structure.SoilNodes); !Sides.empty()) {
            Soil[0] = Sides[0];
            if (Sides.size() == 2)
                Soil[1] = Sides[1];
        }
        // An unset side is skipped, so a structure at the edge of the mesh gets one link, and one
        // without soil none.
        for (const TSoilElemSide& Side : Soil)
            if (Side)
                FLink.AddLink(Side, Structure);
    }
}
