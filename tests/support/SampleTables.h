/*
 * Makes tables for tests of the table kit. AddNumbers stores given values in a column, while
 * TSampleNodeTable works out its cells from the row, so that a test can foretell them without
 * stored data. Fill adds the columns in a fixed order and has the table prepare its map and
 * factors at the end, when the columns are there. RowsOf then shows which data row stands at each
 * position.
 */
#pragma once

#include "core/text/FormatText.h"
#include "tablekit/TableManager.h"
#include "tablekit/columns/ElementColumnData.h"
#include "tablekit/filters/ColumnFilters.h"

#include <atomic>

// Adds a column of stored numbers.
inline TDoubleContainerColumn& AddNumbers(TTableManager& Table, const QString& Header,
                                          const std::vector<double>& Values, const QString& Unit = {})
{
    auto& Column = Table.AddColumn<TDoubleContainerColumn>(Header);
    Column.DataUnit = Unit;
    for (const double Value : Values)
        Column.Add(Value);
    return Column;
}

inline std::vector<int> RowsOf(const TTableManager& Table)
{
    std::vector<int> Rows;
    for (int Position = 0; Position < Table.RowCount(); ++Position)
        Rows.push_back(Table.GetMappedRowIndex(Position));
    return Rows;
}

// A computed table in the shape of the soil-node tables. Element e is of material 1 + e % 2; in data row r,
// u_x is 0.001 * (r % 7), the stress -2500 * (r % 11) and further columns are noise.
class TSampleNodeTable : public TElementColumnDataList
{
public:
    // Follows the order in which Fill adds its columns. In a table that was empty before, the
    // noise column of Seed 1 has index 6, which is FirstNoise.
    enum TListColumn { Element, Material, Node, Local, Ux, Stress, FirstNoise };

    using TElementColumnDataList::TElementColumnDataList;
    // Mutable because Fill is const and its lambda counts here; atomic so that no count is lost
    // when cells are read in several threads.
    mutable std::atomic<std::int64_t> CellsRead = 0; // of u_x

    QString AsWideString(const TElementColumnData& Row) const override
    {
        if (Row.LocalRowIndex == 0)
            return FormatText(u"El. %d", ElementID(Row));
        // The second row of an element names its material and later rows stay blank. The names
        // must match those that Fill gives to the filter.
        return Row.LocalRowIndex > 1 ? "" : MatNumber(Row) == 1 ? "Soft_clay" : "Sand";
    }
    int ElementID(const TElementColumnData& Row) const override { return Row.Element + 1; }
    int Number(const TElementColumnData& Row) const override
    {
        // Numbers repeat between elements, as shared nodes do: element 0 with LocalEnumeration 3
        // and element 1 with 1 both give 3.
        return 2 * Row.Element + Row.LocalEnumeration;
    }
    int MatNumber(const TElementColumnData& Row) const override { return 1 + Row.Element % 2; }
    QColor Color(const TElementColumnData& Row) const override
    {
        return MatNumber(Row) == 1 ? QColor(161, 226, 232) : QColor(140, 100, 60);
    }

    void Fill(TTableManager& Table, int NoiseColumns = 0) const
    {
        Table.DefaultSearchColumn = &Table.AddColumn(MakeDescriptionColumn("Soil element"));
        Table.DefaultSearchColumn->SearchData.Caption = "Find soil element";
        TColumn& Materials =
            Table.AddColumn(MakeDescriptionColumn("Material", &TElementColumnDataList::MatNumber, 1));
        auto Filter = std::make_unique<TEnumColumnFilter>(Materials);
        Filter->AddValue(1, "Soft_clay");
        Filter->AddValue(2, "Sand");
        Materials.Filter = std::move(Filter);
        Materials.Width = 0;
        Table.AddColumn(MakeNumberColumn("Node", &TElementColumnDataList::Number));
        Table.AddColumn(MakeLocalNumberColumn("Local number"));

        // It captures this, so the sample must live as long as the table reads the column. A call
        // counts its whole span, whether or not the caller uses each value.
        const auto Displacements = [this](int First, std::span<double> Values) {
            CellsRead += std::ssize(Values);
            PerRow([](int Row) { return 0.001 * (Row % 7); })(First, Values);
        };
        // PerRow makes a filler of spans from a function of one row. Data row 8 gives 0.001 * (8 %
        // 7) = 0.001.
        Table.AddColumn(MakeValueColumn("u_x#", "m", TColumnDataAdaptorDouble(Displacements)));
        Table.AddColumn(MakeValueColumn("@s#'_yy#", "kN/m^2#", TColumnDataAdaptorDouble(PerRow([](int Row) {
                                            return -2500.0 * (Row % 11);
                                        }))));
        for (std::uint64_t Seed = 1; Seed <= std::uint64_t(NoiseColumns); ++Seed) {
            const auto Noise = [Seed](int Row) {
                // The value depends on row and seed alone, so reading a cell again gives the same
                // number. The shifted seed keeps the columns apart, and the unsigned products may
                // wrap.
                std::uint64_t Bits = (std::uint64_t(Row) + (Seed << 32)) * 0x9E3779B97F4A7C15;
                Bits = (Bits ^ Bits >> 31) * 0xBF58476D1CE4E5B9;
                // The upper 53 bits, which a double holds exactly, become a share from 0 to below
                // 1 and then a value from -100 to below 100. A share of 0.5 gives 0.
                return double(Bits >> 11) * 0x1p-53 * 200 - 100;
            };
            Table.AddColumn(
                MakeValueColumn(FormatText(u"p_%d#", Seed), "-", TColumnDataAdaptorDouble(PerRow(Noise))));
        }
        Table.CreateColumnMap();
        Table.CalculateExpFactors();
    }
};
