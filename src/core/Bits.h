/*
 * Packs a set of enumerators into one 64-bit mask, bit n for ordinal n, which can be built at
 * compile time and converts to a TEnumSet.
 */
#pragma once

#include "core/EnumSet.h"

#include <cstdint>
#include <initializer_list>

// A constexpr set of enumerators below 64, for tables of facts: {a, b}, Set + c, Set - d.
template <typename E> struct TBits
{
    std::uint64_t Bits = 0;

    constexpr TBits() = default;
    // The ordinal must be 0 to 63, as a wider shift is undefined. Ordinal 3 gives Bits = 8.
    constexpr TBits(E Item) : Bits(std::uint64_t(1) << int(Item)) {}
    constexpr TBits(std::initializer_list<E> Items)
    {
        for (E Item : Items)
            Bits |= TBits(Item).Bits;
    }
    friend constexpr TBits operator+(TBits A, TBits B)
    {
        A.Bits |= B.Bits;
        return A;
    }
    friend constexpr TBits operator-(TBits A, TBits B)
    {
        A.Bits &= ~B.Bits;
        return A;
    }
    constexpr bool Has(E Item) const { return int(Item) < 64 && (Bits >> int(Item) & 1); }

    template <std::size_t N> operator TEnumSet<E, N>() const
    {
        static_assert(N <= 64);
        TEnumSet<E, N> Result;
        // Members with an ordinal of N or more are dropped.
        for (std::size_t Index = 0; Index < N; ++Index)
            if (Has(E(Index)))
                Result.Include(E(Index));
        return Result;
    }
};
