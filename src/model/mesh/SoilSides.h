#pragma once

#include "model/mesh/Mesh.h"

#include <array>

// Identifies an element side by its link nodes: indices in descending order, padded with -1. The two elements
// that share a side, and a structure on it, have the same key.
class TLinkKey
{
public:
    TLinkKey() = default;
    explicit TLinkKey(std::span<const std::int32_t> Nodes);
    static TLinkKey OfSide(const TMesh& Mesh, int Element, int Side);

    int HighestNode() const { return FNodes[0]; }
    friend auto operator<=>(const TLinkKey&, const TLinkKey&) = default;

private:
    std::array<std::int32_t, 4> FNodes{-1, -1, -1, -1};
};

struct TSoilElemSide
{
    int Element = -1;
    int Side = 0; // side code
    explicit operator bool() const { return Element >= 0; }
    friend bool operator==(const TSoilElemSide&, const TSoilElemSide&) = default;
};

enum TSoilSideSelection { ssAllSides, ssOuterSidesOfActiveSoil };

// An index of element sides by their nodes. It takes 4 bytes per side and per node, so build it for a series
// of lookups and then drop it.
class TSoilSides
{
public:
    explicit TSoilSides(const TMesh& Mesh, TSoilSideSelection Selection = ssAllSides);

    // Sides with that key, ordered by element: two inside the mesh, one at its border, none elsewhere.
    std::vector<TSoilElemSide> Find(const TLinkKey& Key) const;

    // The neighbour across every side, SideCount per element; -1 unless exactly one other element shares the
    // side.
    std::vector<std::int32_t> MatchNeighbours() const;

private:
    TSoilElemSide SideAt(std::uint32_t Position) const;

    const TMesh& FMesh;
    std::vector<std::uint32_t> FStarts; // per node: first of the sides whose highest link node it is
    std::vector<std::uint32_t> FSides;  // element * SideCount + (side code - FirstSide)
};
