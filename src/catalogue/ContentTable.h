#pragma once

#include "catalogue/ReportInformation.h"
#include "core/Bits.h"

#include <initializer_list>
#include <optional>
#include <span>

// The notation of the catalogue table: a tree of categories, each with the sets that most of its entries
// share, and entries that state only how they differ.
namespace Content {

// What an entry changes in a set of its category.
template <typename E> struct TChange
{
    TBits<E> Removed, Added;
    bool Replaces = false;

    constexpr TBits<E> operator()(TBits<E> Common) const
    {
        return Replaces ? Added : Common - Removed + Added;
    }
};
template <typename E> constexpr TChange<E> With(TBits<E> Items)
{
    return {{}, Items, false};
}
template <typename E> constexpr TChange<E> Without(TBits<E> Items)
{
    return {Items, {}, false};
}
template <typename E> constexpr TChange<E> Only(TBits<E> Items)
{
    return {{}, Items, true};
}
template <typename E, typename... T> constexpr TChange<E> With(E First, T... Items)
{
    return With(TBits<E>{First, Items...});
}
template <typename E, typename... T> constexpr TChange<E> Without(E First, T... Items)
{
    return Without(TBits<E>{First, Items...});
}
template <typename E, typename... T> constexpr TChange<E> Only(E First, T... Items)
{
    return Only(TBits<E>{First, Items...});
}

// Empties a set. An entry without projects is in no menu and is opened by other means.
constexpr struct
{
    template <typename E> constexpr operator TChange<E>() const { return Only(TBits<E>()); }
} None;

// What the entries of a category share.
struct TCommon
{
    TBits<TProjectType> Projects;
    TBits<TCallType> Calls;
    TBits<TStructureType> Structures;
    TBits<TNSPType> NSPTypes;
    TBits<TSoilModelType> SoilModels;
    TBits<TCrossSectionType> CrossSections;
    TBits<TTestableCalculationType> Calculations;
};

struct TDetails
{
    TChange<TProjectType> Projects{};
    TChange<TCallType> Calls{};
    TChange<TStructureType> Structures{};
    TChange<TNSPType> NSPTypes{};
    TChange<TSoilModelType> SoilModels{};
    TChange<TCrossSectionType> CrossSections{};
    TChange<TTestableCalculationType> Calculations{};
    TNSPType At = nspNode; // the default entity
    bool Vector = false;
    bool Axisymmetric = false;
    bool AnyStep = false; // independent of the step
    const char* Shortcut = "";
    std::initializer_list<TGeometryFlag> Shows{};
    TBits<TViewFlag> Hides{};
    std::initializer_list<TGeometryFlag> ReadOnly{};
    int Alternative = 0; // the ID of another entry
};

struct TEntry
{
    int ID;
    TOutputType OutputType;
    int SortOrder;
    TScaleGroup ScaleGroup;
    const char* MenuText;
    const char* Description;
    std::initializer_list<TContourType> Quantities{};
    TDetails Details{};
};

enum TKind { Menu, Submenu, Group }; // in the menu bar, a submenu, or inline in its parent's menu

struct TCategory
{
    int Level;
    int SortOrder;
    TKind Kind;
    const char* MenuText;
    const char* Description;
    TCommon Common{};
    std::initializer_list<TEntry> Entries{};
};

// Every category follows its parent. The entries of a category come after those of its subcategories in the
// order of the catalogue, which decides which of several entries a lookup finds.
extern const std::span<const TCategory> Categories;

} // namespace Content
