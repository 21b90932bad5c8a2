#pragma once

#include <array>
#include <string_view>
#include <utility>

// Which numbers are enumerators of E. Code that reads stored ones needs no list of its own, which a new
// enumerator would be missing from.

template <auto Value> constexpr bool IsNamed()
{
    // Compilers write the value as "ptShadings", or as "(TPlotType)22" when it has no name.
    return std::string_view(__PRETTY_FUNCTION__).find("= (") == std::string_view::npos;
}

template <typename E, int Count>
inline constexpr std::array<bool, Count> EnumeratorsBelow = [
]<int... Ordinal>(std::integer_sequence<int, Ordinal...>)
{
    return std::array{IsNamed<static_cast<E>(Ordinal)>()...};
}
(std::make_integer_sequence<int, Count>());
