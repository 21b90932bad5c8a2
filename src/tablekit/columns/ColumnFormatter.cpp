#include "tablekit/columns/ColumnFormatter.h"

TCellBorders MaxCellBorders(TCellBorders A, const TCellBorders& B)
{
    for (std::size_t Side = 0; Side < A.size(); ++Side)
        A[Side] = std::max(A[Side], B[Side]);
    return A;
}

TCellBorders TColumnFormatter::CellBorders(const TTableCell& Cell) const
{
    return MaxCellBorders(Borders, {cbsNone, cbsNone, Cell.LocalRowIndex == 0 ? GroupTop : cbsNone,
                                    Cell.LocalRowIndex == Cell.LocalRows - 1 ? GroupBottom : cbsNone});
}

TFixedColumnFormatter::TFixedColumnFormatter()
{
    Borders = {cbsNone, cbsFull, cbsNone, cbsFull};
    HasHeaderColor = true;
}

TElementColumnFormatter::TElementColumnFormatter(std::function<QColor(int Row)> RowColor)
{
    Borders = {cbsFull, cbsFull, cbsNone, cbsNone};
    GroupTop = GroupBottom = cbsFull;
    Color = std::move(RowColor);
}
