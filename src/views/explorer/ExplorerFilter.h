#pragma once

#include "entities/tree/EntityRegistry.h"

#include <optional>

// A place in the entity tree: the position of a child of the root, then that of its child, and so on. An
// entity with several parents has several places. Paths compare in tree order.
using TEntityPath = std::vector<int>;

// Ascending positions among the children of a group: 0 .. Leading - 1, then Others.
struct TChildPositions
{
    int Leading = 0;
    std::vector<int> Others{};

    int Count() const { return Leading + int(Others.size()); }
    int operator[](int Index) const { return Index < Leading ? Index : Others[Index - Leading]; }
    // The number of positions below Position.
    int Rank(int Position) const;
};

// The entities whose description contains a text, case-insensitively. It builds no text for the millions of
// elements, nodes and stress points, whose descriptions differ only in their number.
class TExplorerFilter
{
public:
    // Text is not empty.
    TExplorerFilter(const TEntityRegistry& Registry, const QString& Text);

    // An entity counts once per place.
    std::int64_t MatchCount() const { return Of(FRoot).Below; }
    bool GroupMatches(const TEntity& Group) const { return Of(Group).Matches; }
    // The children that match or have a match below them.
    const TChildPositions& Hits(const TEntity& Group) const { return Of(Group).Hits; }
    // The nearest match after or before From in tree order; for an empty From the first or last of all.
    std::optional<TEntityPath> FindMatch(const TEntityPath& From, bool Upward) const;

private:
    struct TGroup
    {
        bool Matches = false;
        std::int64_t Below = 0; // matches at any depth
        TChildPositions Hits;
    };
    const TGroup& Of(const TEntity& Group) const { return FGroups[Group.Index()]; }
    bool Search(const TEntity& Group, std::span<const int> From, bool Upward, TEntityPath& Found) const;

    TEntity FRoot;
    std::vector<TGroup> FGroups;
};
