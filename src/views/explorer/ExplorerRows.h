#pragma once

#include "views/explorer/ExplorerFilter.h"

#include <memory>
#include <set>

// The rows that the model explorer shows: the entity tree below its root, as far as it is expanded and passes
// the filter. Rows are computed from their number; a group of millions of leaves costs as much as one row.
class TExplorerRows
{
public:
    // Groups with the same descriptions stay expanded, and the filter stays.
    void SetRegistry(std::shared_ptr<const TEntityRegistry> Registry);
    const TEntityRegistry* Registry() const { return FRegistry.get(); }

    // Keeps the matches, their ancestors and everything below them. An empty text keeps all.
    void SetFilter(const QString& Text);
    // Null for an empty text.
    const TExplorerFilter* Filter() const { return FFilter ? &*FFilter : nullptr; }

    int Count() const { return FCount; }
    TEntityPath PathOf(int Row) const;
    // -1 if the place is collapsed or filtered out.
    int RowOf(const TEntityPath& Path) const;
    // The root for an empty path.
    TEntity EntityAt(std::span<const int> Path) const;

    bool IsExpanded(const TEntityPath& Path) const { return FExpanded.contains(Path); }
    void SetExpanded(const TEntityPath& Path, bool Expanded);
    void ExpandAncestors(const TEntityPath& Path);

private:
    // Consecutive rows with the same parent.
    struct TRun
    {
        int FirstRow;
        TEntityPath Parent;
        const TChildPositions* Shown; // null: all children
        int First, Count;             // indices in Shown

        int Position(int Offset) const { return Shown ? (*Shown)[First + Offset] : First + Offset; }
    };

    void Rebuild();
    void AddRuns(const TEntity& Group, TEntityPath& Path, bool ShowsAll);
    std::optional<TEntityPath> SamePlaceIn(const TEntityRegistry& Other, const TEntityPath& Path) const;

    std::shared_ptr<const TEntityRegistry> FRegistry;
    QString FFilterText;
    std::optional<TExplorerFilter> FFilter;
    std::set<TEntityPath> FExpanded;
    std::vector<TRun> FRuns;
    int FCount = 0;
};
