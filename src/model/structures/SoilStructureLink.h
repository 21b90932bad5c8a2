#pragma once

#include "model/mesh/SoilSides.h"
#include "storage/quantities/SharedEnums.h"

#include <map>
#include <optional>
#include <unordered_map>

// A structure's id and the link nodes that identify the soil sides it lies on.
struct TStructureSide
{
    int Structure = -1; // stable while the project is open
    TStructureType Type = fsNone;
    TLinkKey SoilNodes;
    TLinkKey WallNodes; // interfaces: the other face, towards the plate or the soil behind
};

// Maps soil element sides to the structures on them, and back. Structures are given by id; -1 is none.
class TSoilStructureLink
{
public:
    // Slots 0 to 2 hold structures, slot 3 the water load. A fourth structure replaces the third.
    static constexpr int WaterLoadSlot = 3;
    int GetLinkedStructure(const TSoilElemSide& Side, int Slot) const;
    // The interface on the side that belongs to this element, not to its neighbour.
    int GetLinkedInterface(const TSoilElemSide& Side) const;
    int GetLinkedNonInterface(const TSoilElemSide& Side) const;
    int GetLinkedWaterLoad(const TSoilElemSide& Side) const
    {
        return GetLinkedStructure(Side, WaterLoadSlot);
    }

    // One or two soil sides; an unset one converts to false.
    std::array<TSoilElemSide, 2> GetLinkedSoil(int Structure) const;
    // The soil side across the structure on Side: nullopt without such a structure, an unset side if the
    // structure has soil on one side only.
    std::optional<TSoilElemSide> GetSoilOtherSide(const TSoilElemSide& Side) const;
    // Up to two interfaces that lie on the same soil as the structure.
    std::array<int, 2> GetStructureLinkedInterfaces(int Structure) const;

    void AddLink(const TSoilElemSide& Side, const TStructureSide& Structure);
    void RemoveWaterLoads();
    void Clear() { *this = {}; }

private:
    struct TStructureLinks
    {
        TStructureType Type = fsNone;
        std::array<TSoilElemSide, 2> Soil;
    };
    using TSlots = std::array<int, 4>;
    static std::uint64_t KeyOf(const TSoilElemSide& Side)
    {
        return std::uint64_t(std::uint32_t(Side.Element)) << 8 | std::uint8_t(Side.Side);
    }
    const TSlots& SlotsOf(const TSoilElemSide& Side) const;
    bool IsInterface(int Structure) const { return TypeOf(Structure) == fsInterface; }
    TStructureType TypeOf(int Structure) const;

    std::unordered_map<std::uint64_t, TSlots> FSides;
    std::unordered_map<int, TStructureLinks> FStructures;
};

// Fills a TSoilStructureLink by matching nodes. Link the interfaces first, then the structures between them.
// Meant to be short-lived.
class TSoilSideLinker
{
public:
    TSoilSideLinker(const TMesh& Mesh, TSoilStructureLink& Link, TSoilSideSelection Selection = ssAllSides)
        : FSides(Mesh, Selection), FLink(Link)
    {
    }

    // An interface whose nodes match no soil side gets no link.
    void LinkInterfaces(std::span<const TStructureSide> Interfaces);
    // Plates, walls, loads ... A structure on the wall face of an interface lies on the interface's soil.
    void LinkStructures(std::span<const TStructureSide> Structures);
    // Registers the interfaces without linking them again, for relinking only the water loads.
    void RememberInterfaces(std::span<const TStructureSide> Interfaces);

private:
    TSoilSides FSides;
    TSoilStructureLink& FLink;
    std::map<TLinkKey, TStructureSide> FInterfacesByWall;
};
