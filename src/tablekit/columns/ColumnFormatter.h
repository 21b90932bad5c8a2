#pragma once

#include "tablekit/columns/ColumnDataAdaptor.h"
#include "tablekit/columns/NumberWriter.h"

#include <QColor>

#include <array>
#include <optional>

// Value / 3 is the vertical place, value % 3 the horizontal one.
enum TJustify : std::uint8_t {
    jfTopLeft,
    jfTop,
    jfTopRight,
    jfLeft,
    jfCenter,
    jfRight,
    jfBottomLeft,
    jfBottom,
    jfBottomRight
};

enum TCellBorder : std::uint8_t { cbLeft, cbRight, cbTop, cbBottom };
enum TCellBorderStyle : std::uint8_t { cbsNone, cbsLight, cbsFull };
using TCellBorders = std::array<TCellBorderStyle, 4>; // by TCellBorder

// The heavier style on each side.
TCellBorders MaxCellBorders(TCellBorders A, const TCellBorders& B);

// How a column looks. The derived structs only choose values; a column keeps its own copy.
struct TColumnFormatter
{
    static constexpr double FontSize = 9, HeaderFontSize = 10; // points
    static constexpr TCellBorders HeaderCellBorders{cbsNone, cbsFull, cbsNone, cbsFull};

    TJustify Justify = jfCenter, HeaderJustify = jfCenter;
    TDoubleFormat DoubleFormat = dfDecimal;
    int DoubleDigits = 3;
    TCellBorders Borders{cbsNone, cbsLight, cbsNone, cbsLight};
    TCellBorderStyle GroupTop = cbsNone, GroupBottom = cbsNone; // above and below a group of rows
    bool HasHeaderColor = false;
    // Optional: the background of a data row. An invalid colour stands for the column's own.
    std::function<QColor(int Row)> Color{};

    // Numbers are shown divided by this power of ten. It is 0 while the format is scientific.
    int DoubleExpFactor() const { return DoubleFormat == dfDecimal ? FDoubleExpFactor : 0; }
    void SetDoubleExpFactor(int Value) { FDoubleExpFactor = Value; }
    // The user's, which stays when the table is filled again.
    void ChooseDoubleExpFactor(int Value) { FChosenExpFactor = FDoubleExpFactor = Value; }
    std::optional<int> ChosenDoubleExpFactor() const { return FChosenExpFactor; }
    TNumberWriter NumberWriter() const { return {DoubleFormat, DoubleDigits, DoubleExpFactor()}; }
    QString DoubleAsString(double Value) const { return NumberWriter().Text(Value); }

    bool DrawsGroups() const { return GroupTop != cbsNone || GroupBottom != cbsNone; }
    TCellBorders CellBorders(const TTableCell& Cell) const;

private:
    int FDoubleExpFactor = 0;
    std::optional<int> FChosenExpFactor;
};

using TDefaultColumnFormatter = TColumnFormatter;

// For row headers.
struct TFixedColumnFormatter : TColumnFormatter
{
    TFixedColumnFormatter();
};

// For the values of a table of elements: a full line below each group.
struct TGroupedColumnFormatter : TColumnFormatter
{
    TGroupedColumnFormatter() { GroupBottom = cbsFull; }
};

// For the column that names the elements: a coloured box around each group.
struct TElementColumnFormatter : TFixedColumnFormatter
{
    explicit TElementColumnFormatter(std::function<QColor(int Row)> RowColor = {});
};
