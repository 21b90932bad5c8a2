/*
 * Turns the expanded and filtered tree into numbered rows by storing runs of siblings instead of
 * single rows. A change of registry, filter or expansion ends in Rebuild, which walks the open
 * groups through AddRuns; PathOf and RowOf then work by binary search. Runs point into the hits of
 * FFilter, so a replaced filter must be followed by Rebuild before a row is looked up.
 */
#include "views/explorer/ExplorerRows.h"

#include <algorithm>

void TExplorerRows::SetRegistry(std::shared_ptr<const TEntityRegistry> Registry)
{
    // Places are translated before FRegistry is replaced, since SamePlaceIn reads the old tree
    // through it.
    std::set<TEntityPath> Expanded;
    for (const TEntityPath& Path : FExpanded)
        if (const auto Place = SamePlaceIn(*Registry, Path))
            Expanded.insert(*Place);
    FExpanded = std::move(Expanded);
    FRegistry = std::move(Registry);
    SetFilter(FFilterText);
}

// Reads groups only: the leaves of the former tree refer to a step that is gone.
std::optional<TEntityPath> TExplorerRows::SamePlaceIn(const TEntityRegistry& Other,
                                                      const TEntityPath& Path) const
{
    TEntityPath Place;
    TEntity Old = FRegistry->Root(), New = Other.Root();
    for (const int Position : Path) {
        Old = Old.Child(Position);
        const TEntityCollection& Group = Other.Groups()[New.Index()];
        const auto Found = std::ranges::find_if(Group.Children, [&](const TEntity& Child) {
            return !Child.IsLeaf() && Child.Description() == Old.Description();
        });
        if (Found == Group.Children.end())
            return {};
        // Positions count the leaves first, so a group that was at 101 behind 100 leaves is found
        // at 121 behind 120.
        Place.push_back(Group.Leaves.Count + int(Found - Group.Children.begin()));
        New = *Found;
    }
    return Place;
}

void TExplorerRows::SetFilter(const QString& Text)
{
    FFilterText = Text;
    FFilter.reset();
    if (FRegistry && !Text.isEmpty())
        FFilter.emplace(*FRegistry, Text);
    Rebuild();
}

void TExplorerRows::SetExpanded(const TEntityPath& Path, bool Expanded)
{
    // Expanded places below Path stay in the set and are open again when Path is.
    if (!Expanded)
        FExpanded.erase(Path);
    else if (!EntityAt(Path).IsLeaf())
        FExpanded.insert(Path);
    Rebuild();
}

void TExplorerRows::ExpandAncestors(const TEntityPath& Path)
{
    for (std::size_t Length = 1; Length < Path.size(); ++Length)
        FExpanded.emplace(Path.begin(), Path.begin() + Length);
    Rebuild();
}

void TExplorerRows::Rebuild()
{
    FRuns.clear();
    FCount = 0;
    TEntityPath Path;
    if (FRegistry)
        AddRuns(FRegistry->Root(), Path, !FFilter);
}

// Appends the rows below Group, depth first. With five children of which the third is open and has
// three, the runs cover rows 0-2, 3-5 and 6-7.
void TExplorerRows::AddRuns(const TEntity& Group, TEntityPath& Path, bool ShowsAll)
{
    const TChildPositions* Shown = ShowsAll ? nullptr : &FFilter->Hits(Group);
    const int Count = Shown ? Shown->Count() : Group.ChildCount();
    int First = 0;
    const auto EndRunAt = [&](int End) {
        if (End > First)
            FRuns.push_back({FCount, Path, Shown, First, End - First});
        FCount += End - std::exchange(First, End);
    };
    const int LeafCount = FRegistry->Groups()[Group.Index()].Leaves.Count;
    // Leaves cannot be open, so the loop starts behind them and spends no time on them.
    for (int Index = Shown ? Shown->Rank(LeafCount) : LeafCount; Index < Count; ++Index) {
        const int Position = Shown ? (*Shown)[Index] : Index;
        Path.push_back(Position);
        const bool IsOpen = IsExpanded(Path);
        // EndRunAt copies Path as the parent of the run, so it must name Group again by then.
        Path.pop_back();
        if (!IsOpen)
            continue;
        EndRunAt(Index + 1);
        const TEntity Child = Group.Child(Position);
        Path.push_back(Position);
        AddRuns(Child, Path, ShowsAll || FFilter->GroupMatches(Child));
        Path.pop_back();
    }
    EndRunAt(Count);
}

TEntityPath TExplorerRows::PathOf(int Row) const
{
    Q_ASSERT(Row >= 0 && Row < FCount);
    const TRun& Run = *std::prev(std::ranges::upper_bound(FRuns, Row, {}, &TRun::FirstRow));
    TEntityPath Path = Run.Parent;
    Path.push_back(Run.Position(Row - Run.FirstRow));
    return Path;
}

int TExplorerRows::RowOf(const TEntityPath& Path) const
{
    // Row order is the order of paths, a parent before its children, so the rows can be bisected.
    const auto Rows = std::views::iota(0, FCount);
    const auto Found = std::ranges::partition_point(Rows, [&](int Row) { return PathOf(Row) < Path; });
    return Found != Rows.end() && PathOf(*Found) == Path ? *Found : -1;
}

TEntity TExplorerRows::EntityAt(std::span<const int> Path) const
{
    TEntity Entity = FRegistry->Root();
    for (const int Position : Path)
        Entity = Entity.Child(Position);
    return Entity;
}
