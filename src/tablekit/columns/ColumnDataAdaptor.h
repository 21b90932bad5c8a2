#pragma once

#include <QString>

#include <cmath>
#include <functional>
#include <optional>
#include <span>

// Fills Values with the numbers of the data rows from FirstRow on. It is called from several threads at once,
// for one row or a few thousand. NaN or infinity means "no value".
using TCellSource = std::function<void(int FirstRow, std::span<double> Values)>;

// The source for a function of one row: PerRow([&](int Row) { return Nodes[Row].X; })
template <typename TFunction> TCellSource PerRow(TFunction ValueOf)
{
    return [ValueOf = std::move(ValueOf)](int Row, std::span<double> Values) {
        for (double& Value : Values)
            Value = double(ValueOf(Row++));
    };
}

// Cells without a finite value are smaller than all others, and equal to each other.
inline int CompareValues(double A, double B)
{
    const bool HasA = std::isfinite(A), HasB = std::isfinite(B);
    return HasA && HasB ? (A > B) - (A < B) : int(HasA) - int(HasB);
}

// One cell as it is drawn or written. A group is a run of visible rows that belong together, such as the
// nodes of one element.
struct TTableCell
{
    int Row = 0; // the data row
    double Value = 0;
    int LocalRowIndex = 0; // within its group
    int LocalRows = 1;
};

enum class TCellKind : std::uint8_t {
    Double,  // has a number format and a power-of-ten factor
    Integer, // written as a whole number
    Text     // sorted by its text
};

// Where a column's cells come from. Every function must be thread-safe. Start from one of the three kinds
// below.
struct TColumnDataAdaptor
{
    using TTextSource = std::function<std::optional<QString>(const TTableCell&)>;

    TCellKind Kind = TCellKind::Double;
    // What is filtered and searched for, and by default also shown, sorted and grouped.
    TCellSource Values{};
    // Plain text in place of the number; a cell for which it returns nothing shows its number.
    TTextSource Text{};
    // Optional: what is sorted, when that is not the value or the text.
    TCellSource SortKeys{};
    // Optional: neighbouring rows with the same number here are one group. Without it, rows that compare
    // equal are, and Text is not told a cell's place in its group.
    TCellSource Groups{};
    // Optional: returns a source with the numbers of Values that is expensive to create and cheap to read. It
    // lives for one pass over many rows, such as a sort or an export. For a smoothed result:
    //
    //   Adaptor.BulkValues = [=, this] {
    //       const auto Field = std::make_shared<TSmoothedField>(*FResults, Quantity, Options);
    //       return ByRow([=, this](const TElementColumnData& Row) { return Field->At(...); });
    //   };
    std::function<TCellSource()> BulkValues{};
};

struct TColumnDataAdaptorDouble : TColumnDataAdaptor
{
    explicit TColumnDataAdaptorDouble(TCellSource Values, TTextSource Text = {})
        : TColumnDataAdaptor{TCellKind::Double, std::move(Values), std::move(Text)}
    {
    }
};

struct TColumnDataAdaptorInteger : TColumnDataAdaptor
{
    explicit TColumnDataAdaptorInteger(TCellSource Values, TTextSource Text = {})
        : TColumnDataAdaptor{TCellKind::Integer, std::move(Values), std::move(Text)}
    {
    }
};

// Texts are compared code unit by code unit, with a to z as upper case. Values may hold a code for each text,
// for an enumeration filter.
struct TColumnDataAdaptorString : TColumnDataAdaptor
{
    explicit TColumnDataAdaptorString(TTextSource Text, TCellSource Values = PerRow([](int) { return 0; }))
        : TColumnDataAdaptor{TCellKind::Text, std::move(Values), std::move(Text)}
    {
    }
};
