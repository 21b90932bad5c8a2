/*
 * Finds the entities whose description contains a text and steps through them in tree order. The
 * constructor visits the groups once and stores for each the positions of children that match or
 * lead to a match, with a count of the matches below. Leaves go through TLeafMatcher, which asks a
 * TNumberedMatcher per kind and builds a description just for indices that one does not cover.
 * FindMatch then walks the stored positions and tests no text.
 */
#include "views/explorer/ExplorerFilter.h"

#include <algorithm>

namespace {

// Decides for the entities whose description is a fixed text followed by their index + 1.
class TNumberedMatcher
{
public:
    TNumberedMatcher(const TEntityRegistry& Registry, TEntityKind Kind, int Count, const QString& Text)
        : FCount(Count)
    {
        if (Count == 0)
            return;
        const QString Prefix = TEntity(Registry, Kind, 0).Description().chopped(1);
        FMatchesAll = Prefix.contains(Text, Qt::CaseInsensitive);
        // Text may span the end of the prefix and the start of the number: "de 12" is split into
        // "de " and "12". With digits alone, Split is 0 and they may stand anywhere in the number.
        qsizetype Split = Text.size();
        while (Split > 0 && Text[Split - 1] >= u'0' && Text[Split - 1] <= u'9')
            --Split;
        const QString Digits = Text.sliced(Split);
        // Numbers go up to FCount + 0, an int, so more than ten digits match none; the limit also
        // keeps the power of ten in MarkNumbers within 64 bits.
        constexpr int MaxDigits = 10;
        if (!FMatchesAll && !Digits.isEmpty() && Digits.size() <= MaxDigits &&
            Prefix.endsWith(Text.first(Split), Qt::CaseInsensitive))
            MarkNumbers(Digits, Split > 0);
    }

    // It decides for the indices below Count.
    int Count() const { return FCount; }
    bool MatchesAll() const { return FMatchesAll; }
    bool MatchesNone() const { return !FMatchesAll && FNumbers.empty(); }
    bool Matches(int Index) const { return FMatchesAll || (!FNumbers.empty() && FNumbers[Index + 1]); }

private:
    // The numbers that have Digits at one decimal place form runs at a fixed distance.
    void MarkNumbers(const QString& Digits, bool OnlyAtStart)
    {
        const std::int64_t End = std::int64_t(FCount) + 1, Value = Digits.toLongLong();
        std::int64_t Modulus = 1;
        for (qsizetype Place = 0; Place < Digits.size(); ++Place)
            Modulus *= 10;
        // For "05" the least number is 105, since 5 is written without the zero.
        const std::int64_t First = Digits[0] == u'0' ? Modulus + Value : Value; // no number starts with 0
        if (OnlyAtStart && First != Value)
            return;
        FNumbers.resize(End);
        // Run is how many numbers share the digits up to the match. For "12" and 2000 entities the
        // marks are 12, 112, 212 and so on, then 120-129 and 1120-1129, then 1200-1299.
        // OnlyAtStart keeps the first run of each length: 12, 120-129, 1200-1299.
        for (std::int64_t Run = 1; First * Run < End; Run *= 10)
            for (std::int64_t Start = First * Run; Start < End; Start += OnlyAtStart ? End : Modulus * Run)
                std::fill_n(FNumbers.begin() + Start, std::min(Run, End - Start), 1);
    }

    int FCount;
    bool FMatchesAll = false;
    std::vector<std::uint8_t> FNumbers; // by number; empty if none can match
};

class TLeafMatcher
{
public:
    TLeafMatcher(const TEntityRegistry& Registry, const QString& Text) : FRegistry(Registry), FText(Text)
    {
        using enum TEntityKind;
        // FNumbered is indexed by int(Kind), so the order of this list must follow the enum. A
        // count of 0 sends a kind to the plain text search.
        for (const TEntityKind Kind : {SoilElem, Node, StressPoint, Structure, Named}) {
            const int Count = Kind == StressPoint  ? int(Registry.DataModel().Mesh.StressPointCount())
                              : Kind < StressPoint ? Registry.Count(Kind)
                                                   : 0;
            FNumbered.emplace_back(Registry, Kind, std::min(Count, Registry.Count(Kind)), Text);
        }
    }

    bool Matches(TEntityKind Kind, int Index) const
    {
        const TNumberedMatcher& Numbered = FNumbered[int(Kind)];
        return Index < Numbered.Count()
                   ? Numbered.Matches(Index)
                   : TEntity(FRegistry, Kind, Index).Description().contains(FText, Qt::CaseInsensitive);
    }

    TChildPositions Find(const TLeafRange& Leaves) const
    {
        const TNumberedMatcher& Numbered = FNumbered[int(Leaves.Kind)];
        TChildPositions Found;
        int Position = 0;
        if (!Leaves.Indices && (Numbered.MatchesAll() || Numbered.MatchesNone())) {
            // A range without an index list is settled at once as far as the numbering reaches.
            // With 100 numbered entities and 20 leaves from index 90, Position is 10: leaves 0-9
            // match or fail together, 10-19 are tested singly.
            Position = std::clamp(Numbered.Count() - Leaves.First, 0, Leaves.Count);
            Found.Leading = Numbered.MatchesAll() ? Position : 0;
        }
        Found.Others.reserve(Leaves.Count - Position); // untouched pages cost nothing; growing would copy
        for (; Position < Leaves.Count; ++Position)
            if (Matches(Leaves.Kind, Leaves[Position]))
                Found.Others.push_back(Position);
        return Found;
    }

private:
    const TEntityRegistry& FRegistry;
    const QString FText;
    std::vector<TNumberedMatcher> FNumbered; // by kind
};

} // namespace

int TChildPositions::Rank(int Position) const
{
    return std::min(Position, Leading) + int(std::ranges::lower_bound(Others, Position) - Others.begin());
}

TExplorerFilter::TExplorerFilter(const TEntityRegistry& Registry, const QString& Text)
    : FRoot(Registry.Root())
{
    const TLeafMatcher Leaves(Registry, Text);
    for (const TEntityCollection& Collection : Registry.Groups()) { // children come before their parents
        TGroup Group{.Matches = int(FGroups.size()) != FRoot.Index() &&
                                Collection.Description.contains(Text, Qt::CaseInsensitive),
                     .Hits = Leaves.Find(Collection.Leaves)};
        Group.Below = Group.Hits.Count();
        // Child entities take the positions after the leaves, which also keeps Others ascending.
        for (int Position = Collection.Leaves.Count; const TEntity& Child : Collection.Children) {
            const std::int64_t Count = Child.IsLeaf() ? Leaves.Matches(Child.Kind(), Child.Index())
                                                      : Of(Child).Matches + Of(Child).Below;
            if (Count > 0)
                Group.Hits.Others.push_back(Position);
            Group.Below = std::min(Group.Below + Count, INT64_MAX / 4); // nested references multiply
            ++Position;
        }
        FGroups.push_back(std::move(Group));
    }
}

std::optional<TEntityPath> TExplorerFilter::FindMatch(const TEntityPath& From, bool Upward) const
{
    TEntityPath Found;
    return Search(FRoot, From, Upward, Found) ? std::optional(Found) : std::nullopt;
}

// Builds the path in Found step by step and leaves it standing on success. From is the part of the
// start path below Group; once it is used up, or off that path, it is empty and the whole subtree
// is searched. Upward reverses the order: children from last to first, then the group itself.
bool TExplorerFilter::Search(const TEntity& Group, std::span<const int> From, bool Upward,
                             TEntityPath& Found) const
{
    const TChildPositions& Positions = Hits(Group);
    int Index = Upward ? Positions.Count() - 1 : 0;
    // Down starts at the first hit not before From[0], up at the last one not after it, so the
    // start itself need not be a hit.
    if (!From.empty())
        Index = Upward ? Positions.Rank(From[0] + 1) - 1 : Positions.Rank(From[0]);
    for (; Index >= 0 && Index < Positions.Count(); Index += Upward ? -1 : 1) {
        const bool IsOnPath = !From.empty() && Positions[Index] == From[0];
        if (Upward && IsOnPath && From.size() == 1)
            continue; // the start itself; what is below it comes later
        const TEntity Child = Group.Child(Positions[Index]);
        const bool Matches = Child.IsLeaf() || GroupMatches(Child);
        Found.push_back(Positions[Index]);
        // A group comes before its children.
        if (!Upward && Matches && !IsOnPath)
            return true;
        if (!Child.IsLeaf() &&
            Search(Child, IsOnPath ? From.subspan(1) : std::span<const int>(), Upward, Found))
            return true;
        if (Upward && Matches)
            return true;
        Found.pop_back();
    }
    return false;
}
