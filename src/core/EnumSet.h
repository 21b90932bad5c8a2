/*
 * Keeps a set of enumerators as a std::bitset with one bit per ordinal. Include and Exclude change
 * the set in place and return it for chaining, while the operators leave their operands alone and
 * return a new set.
 */
#pragma once

#include <bitset>
#include <cstddef>
#include <initializer_list>

// A set of enumerators with value semantics. E must have the ordinals 0 .. N - 1.
template <typename E, std::size_t N> class TEnumSet
{
public:
    TEnumSet() = default;
    TEnumSet(std::initializer_list<E> Items)
    {
        for (E Item : Items)
            Include(Item);
    }

    // Returns false for an ordinal outside the enumeration.
    bool Has(E Item) const
    {
        // A negative ordinal becomes a huge index here, so the one comparison with N rejects it
        // too.
        const auto Index = static_cast<std::size_t>(Item);
        return Index < N && FBits[Index];
    }
    TEnumSet& Include(E Item)
    {
        // Unlike Has, this throws std::out_of_range for an ordinal of N or more, as does reset in
        // Exclude.
        FBits.set(static_cast<std::size_t>(Item));
        return *this;
    }
    TEnumSet& Exclude(E Item)
    {
        FBits.reset(static_cast<std::size_t>(Item));
        return *this;
    }

    bool IsEmpty() const { return FBits.none(); }
    std::size_t Count() const { return FBits.count(); }
    bool Intersects(const TEnumSet& Other) const { return (FBits & Other.FBits).any(); }
    // True if no member is left after removing those of Other, so an empty set is a subset of any
    // set.
    bool IsSubsetOf(const TEnumSet& Other) const { return (FBits & ~Other.FBits).none(); }

    // Calls Visit(E) for every member in the order of the enumeration.
    template <typename F> void ForEach(F Visit) const
    {
        for (std::size_t Index = 0; Index < N; ++Index)
            if (FBits[Index])
                Visit(static_cast<E>(Index));
    }

    friend TEnumSet operator|(TEnumSet A, const TEnumSet& B)
    {
        A.FBits |= B.FBits;
        return A;
    }
    friend TEnumSet operator&(TEnumSet A, const TEnumSet& B)
    {
        A.FBits &= B.FBits;
        return A;
    }
    friend TEnumSet operator-(TEnumSet A, const TEnumSet& B)
    {
        // {a, b} - {b, c} gives {a}; members found only in B have no effect.
        A.FBits &= ~B.FBits;
        return A;
    }
    friend bool operator==(const TEnumSet& A, const TEnumSet& B) { return A.FBits == B.FBits; }

private:
    std::bitset<N> FBits;
};
