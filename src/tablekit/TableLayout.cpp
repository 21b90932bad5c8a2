#include "tablekit/TableLayout.h"

TTableLayout::TTableLayout(const TTableManager& Table) : FFilters(Table.AppliedFilters)
{
    for (int Place = 0; Place < Table.ColumnCount(); ++Place) {
        const TColumn& Column = *Table.GetMappedColumn(Place);
        const TColumnFormatter& Formatter = Column.ColumnFormatter;
        FColumns.push_back({Column.Header, Table.SameHeaderBefore(Column), Column.DataUnit, Formatter.Justify,
                            Formatter.DoubleFormat, Formatter.DoubleDigits,
                            Formatter.ChosenDoubleExpFactor()});
    }
    for (const auto& [Column, Ascending] : Table.ColumnSortRecList)
        FSortKeys.push_back({Table.GridColumnOf(Column), Ascending});
}

void TTableLayout::ApplyFiltersTo(TTableManager& Table) const
{
    if (FFilters.empty())
        return;
    std::vector<std::unique_ptr<TColumnFilter>> Filters;
    for (const TColumnFilterChoice& Choice : FFilters)
        if (const TColumn* Column = Table.FindColumn(Choice))
            if (auto Filter = MakeColumnFilter(*Column)) { // texts have none, whatever a file says
                Filter->Choose(Choice);
                Filters.push_back(std::move(Filter));
            }
    // Other results of the same rows: those that the filters chose stay.
    const bool KeepsRows = Filters.size() < FFilters.size() && Table.RowCount() < Table.AllRowCount();
    if (!KeepsRows) {
        Table.ShowAllRows();
        for (const auto& Filter : Filters)
            Table.ApplyColumnFilter(*Filter);
    }
    Table.AppliedFilters = FFilters; // also those that wait for their column
    for (TColumnFilterChoice& Choice : Table.AppliedFilters)
        if (const TColumn* Column = Table.FindColumn(Choice)) {
            Choice.Header = Column->Header;
            Choice.OtherHeaders.clear();
        }
}

void TTableLayout::ApplyTo(TTableManager& Table) const
{
    ApplyFiltersTo(Table);
    ApplyColumnsTo(Table);
}

void TTableLayout::ApplyColumnsTo(TTableManager& Table) const
{
    std::vector<TColumn*> Found, Shown;
    for (const TChoice& Choice : FColumns)
        Found.push_back(Table.FindColumn(Choice.Header, Choice.SameHeaderBefore));
    for (int Place = 0; Place < Table.ColumnCount(); ++Place)
        Shown.push_back(Table.GetMappedColumn(Place));

    for (std::size_t Index = 0; Index < FColumns.size(); ++Index) {
        if (!Found[Index])
            continue;
        const TChoice& Choice = FColumns[Index];
        TColumnFormatter& Formatter = Found[Index]->ColumnFormatter;
        Formatter.Justify = Choice.Justify;
        Formatter.DoubleFormat = Choice.Format;
        Formatter.DoubleDigits = Choice.Digits;
        if (Choice.ExpFactor && Found[Index]->DataUnit == Choice.Unit)
            Formatter.ChooseDoubleExpFactor(*Choice.ExpFactor);
    }

    Table.ColumnSortRecList.clear();
    for (const auto& [Place, Ascending] : FSortKeys)
        if (Found[Place])
            Table.ColumnSortRecList.push_back({Found[Place], Ascending});

    // The known columns change places among themselves; new ones stay where they are.
    std::erase(Found, nullptr);
    auto Next = Found.begin();
    for (TColumn*& Column : Shown)
        if (std::ranges::find(Found, Column) != Found.end())
            Column = *Next++;
    for (int Place = 0; Place < std::ssize(Shown); ++Place)
        if (const int Present = Table.GridColumnOf(Shown[Place]); Present != Place)
            Table.MoveColumn(Present, Place);
}
