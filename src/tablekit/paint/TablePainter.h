#pragma once

#include "tablekit/TableManager.h"
#include "tablekit/paint/TableGraphics.h"

// The lower line of a header, as markup: "[10^-3# m]". Empty when the caption has the cell to itself.
QString HeaderUnitText(const TColumn& Column);

struct TCellState
{
    bool Selected = false, Focused = false;
};

// Paints and measures the header and a run of rows: one screen or one page. Grid row 0 is the header, grid
// row r shows visible row r - 1. Each column's cells are fetched once, when they are first needed.
class TTablePainter
{
public:
    // The run may reach beyond the table.
    TTablePainter(const TTableManager& Table, TTableLook Look, int FirstGridRow, int RowCount);

    void DrawTableCell(QPainter& Canvas, int Col, int GridRow, const QRect& Rect, TCellState State = {});
    // Of the header and the run of rows, on screen.
    double MaxTextWidth(int Col);

private:
    struct TPaintedCell
    {
        TTableCell Cell;
        TCellBorders Borders;
    };

    const std::vector<TPaintedCell>& CellsOf(int Col);
    QString CellText(int Col, const TTableCell& Cell) const;
    TCellBorders EdgeBorders(int Col, int GridRow) const;
    void DrawHeader(QPainter& Canvas, int Col, const QRect& Rect) const;

    const TTableManager& FTable;
    const TTableLook FLook;
    const QFont FFont, FHeaderFont;
    const int FFirstRow, FRowCount;        // visible rows
    int FFirstShown = -1, FLastShown = -1; // grid columns
    std::vector<std::vector<TPaintedCell>> FColumns;
};
