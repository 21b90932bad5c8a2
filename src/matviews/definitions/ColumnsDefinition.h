#pragma once

#include "materials/MaterialList.h"

#include <variant>

enum TMaterialColumnType : std::uint8_t {
    mcCaption,
    mcUnit,
    mcValue,
    mcLoadCaseFactor,
    mcLoadCaseValue,
    mcMinValue,
    mcMaxValue,
    mcPageBreak
};

// How often the columns of a group appear: once, once per shown set, or not at all.
enum TMaterialColumnsType : std::uint8_t { mcGeneral, mcMaterials, mcLoadCases };

// One column of a property table. Widths are in device-independent pixels; a limit of 0 is no limit.
struct TMaterialColumnDefinition
{
    TMaterialColumnType ColumnType = mcValue;
    QString Caption{};  // untranslated
    bool Fixed = false; // repeated on every printed page
    int Width = 0;
    int MinWidth = 0;
    int MaxWidth = 0;
    Qt::Alignment Alignment = Qt::AlignLeft;
    bool ConvertText = true; // the cells hold markup
    bool CanHaveFocus = true;
    int LoadCaseIndex = -1;

    bool MinMaxWidthSet() const { return MinWidth != 0 || MaxWidth != 0; }
};

// A column resolved for the shown sets: its caption is translated and its width within the limits.
struct TActualColumn : TMaterialColumnDefinition
{
    TSvkMaterial* Material = nullptr; // null for a column that belongs to no particular set
};
using TActualColumsArray = std::vector<TActualColumn>;

// The columns of a property tree, a printout or a copied text.
struct TMaterialColumnsDefinition
{
    TMaterialColumnsType ColumnsType = mcGeneral;
    std::vector<std::variant<TMaterialColumnDefinition, TMaterialColumnsDefinition>> Items{};

    TActualColumsArray DetermineActualColumns(const TSvkMaterialListFilter& Materials) const;
};

// Property, Unit and one Value column per set.
const TMaterialColumnsDefinition& MultiSetColumns();
// Property, Unit and Value, with limited widths.
const TMaterialColumnsDefinition& SingleSetColumns();
