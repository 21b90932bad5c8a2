#include "tablekit/TableLayout.h"

TTableLayout::TTableLayout(const TTableManager& Table)
    : FOrder(Table.ColumnMap()), FFilters(Table.AppliedFilters)
{
    for (const auto& Column : Table.ColumnList()) {
        const TColumnFormatter& Formatter = Column->ColumnFormatter;
        FColumns.push_back({Column->Header, Column->DataUnit, Formatter.Justify, Formatter.DoubleFormat,
                            Formatter.DoubleDigits, Formatter.ChosenDoubleExpFactor()});
    }
    for (const auto& [Column, Ascending] : Table.ColumnSortRecList) {
        const auto Found = std::ranges::find(Table.ColumnList(), Column, &std::unique_ptr<TColumn>::get);
        FSortKeys.push_back({int(Found - Table.ColumnList().begin()), Ascending});
    }
}

void TTableLayout::ApplyFiltersTo(TTableManager& Table) const
{
    if (FFilters.empty())
        return;
    std::vector<std::unique_ptr<TColumnFilter>> Filters;
    for (const TColumnFilterChoice& Choice : FFilters)
        for (int SameHeader = 0; const auto& Column : Table.ColumnList())
            if (Column->Header == Choice.Header && SameHeader++ == Choice.SameHeaderBefore) {
                if (auto Filter = MakeColumnFilter(*Column)) { // texts have none, whatever a file says
                    Filter->Choose(Choice);
                    Filters.push_back(std::move(Filter));
                }
                break;
            }
    // Other results of the same rows: those that the filters chose stay.
    const bool KeepsRows = Filters.size() < FFilters.size() && Table.RowCount() < Table.AllRowCount();
    if (!KeepsRows) {
        Table.ShowAllRows();
        for (const auto& Filter : Filters)
            Table.ApplyColumnFilter(*Filter);
    }
    Table.AppliedFilters = FFilters; // also those that wait for their column
}

void TTableLayout::ApplyTo(TTableManager& Table) const
{
    ApplyFiltersTo(Table);
    const TColumnList& Columns = Table.ColumnList();
    const auto HasHeader = [](const auto& Column, const TChoice& Choice) {
        return Column->Header == Choice.Header;
    };
    if (!std::ranges::equal(Columns, FColumns, HasHeader))
        return;
    for (std::size_t Index = 0; Index < FColumns.size(); ++Index) {
        TColumnFormatter& Formatter = Columns[Index]->ColumnFormatter;
        Formatter.Justify = FColumns[Index].Justify;
        Formatter.DoubleFormat = FColumns[Index].Format;
        Formatter.DoubleDigits = FColumns[Index].Digits;
        if (const std::optional<int> Factor = FColumns[Index].ExpFactor;
            Factor && Columns[Index]->DataUnit == FColumns[Index].Unit)
            Formatter.ChooseDoubleExpFactor(*Factor);
    }
    for (int Place = 0; Place < std::ssize(FOrder); ++Place)
        if (const int Present = Table.GridColumnOf(Columns[FOrder[Place]].get()); Present != Place)
            Table.MoveColumn(Present, Place);
    Table.ColumnSortRecList.clear();
    for (const auto& [Column, Ascending] : FSortKeys)
        Table.ColumnSortRecList.push_back({Columns[Column].get(), Ascending});
}
