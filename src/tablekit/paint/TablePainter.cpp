/*
 * Paints and measures a run of table rows together with the header. DrawTableCell sends grid row 0
 * to DrawHeader and takes other rows from CellsOf, which fetches cells column by column and keeps
 * them in FColumns for later calls. Borders are merged from what the column asks for, what its
 * left neighbour passes on and the outer edge of the table. MaxTextWidth reads the same cells
 * through CellText, so it measures the texts that are drawn.
 */
#include "tablekit/paint/TablePainter.h"

#include "core/text/FormatText.h"
#include "core/text/MarkupText.h"

#include <QFontMetricsF>

QString HeaderUnitText(const TColumn& Column)
{
    const QString Unit = Column.DataUnit.trimmed();
    const int Factor = Column.ColumnFormatter.DoubleExpFactor();
    if (!Column.HasDoubles() || (Column.DataUnit.isEmpty() && Factor == 0))
        return Unit.isEmpty() ? QString() : Column.DataUnit;
    if (Factor == 0)
        return FormatText(u"[%s]", Unit);
    // The unit "-" is dropped beside a power of ten: factor 3 gives "[10^3#]", whereas factor 0
    // gives "[-]".
    return Unit.isEmpty() || Unit == "-" ? FormatText(u"[10^%d#]", Factor)
                                         : FormatText(u"[10^%d# %s]", Factor, Unit);
}

// The run is clamped to the visible rows, and FRowCount relies on FFirstRow being set before it.
// With 10 visible rows, FirstGridRow 9 and RowCount 5 give FFirstRow 8 and FRowCount 2.
TTablePainter::TTablePainter(const TTableManager& Table, TTableLook Look, int FirstGridRow, int RowCount)
    : FTable(Table), FLook(std::move(Look)), FFont(FLook.ScaledFont(TColumnFormatter::FontSize)),
      FHeaderFont(FLook.ScaledFont(TColumnFormatter::HeaderFontSize)),
      FFirstRow(std::clamp(FirstGridRow - 1, 0, Table.RowMap().Count())),
      FRowCount(std::clamp(RowCount, 0, Table.RowMap().Count() - FFirstRow))
{
    for (int Col = 0; Col < Table.ColumnCount(); ++Col) {
        // A column of width 0 is hidden, so the outer border goes to the nearest shown column
        // instead.
        if (Table.GetMappedColumn(Col)->Width == 0)
            continue;
        FLastShown = Col;
        if (FFirstShown < 0)
            FFirstShown = Col;
    }
}

// A line that a column draws above or below a row runs on through all columns to its right.
const std::vector<TTablePainter::TPaintedCell>& TTablePainter::CellsOf(int Col)
{
    // Columns are fetched from the left without gaps, hidden ones too, because each needs the
    // borders of the one before it and the index in FColumns must stay the grid column.
    while (std::ssize(FColumns) <= Col) {
        const TColumn& Column = *FTable.GetMappedColumn(int(FColumns.size()));
        std::optional<int> GroupsFrom;
        if (Column.ColumnFormatter.DrawsGroups() || Column.ColumnDataAdaptor.Groups)
            GroupsFrom = FLook.IsPrinter ? FFirstRow : 0;
        std::vector<TPaintedCell> Cells;
        for (const TTableCell& Cell : Column.GetCells(FTable.RowMap(), FFirstRow, FRowCount, GroupsFrom)) {
            // Cells.size() is the index of the cell being made, so this is the same row one column
            // to the left. The columns must therefore return equally many cells.
            const TCellBorders Left =
                FColumns.empty() ? TCellBorders{} : FColumns.back()[Cells.size()].Borders;
            Cells.push_back({Cell, MaxCellBorders(Column.ColumnFormatter.CellBorders(Cell),
                                                  {cbsNone, cbsNone, Left[cbTop], Left[cbBottom]})});
        }
        FColumns.push_back(std::move(Cells));
    }
    // A call for a further column may grow FColumns and move its elements, so the reference must
    // not be kept across such a call.
    return FColumns[Col];
}

QString TTablePainter::CellText(int Col, const TTableCell& Cell) const
{
    return FTable.GetMappedColumn(Col)->GetAsString(Cell).simplified();
}

// In a table without visible rows the header carries both the top and the bottom edge, as grid row
// 0 is then also the last.
TCellBorders TTablePainter::EdgeBorders(int Col, int GridRow) const
{
    const auto Edge = [](bool IsEdge) { return IsEdge ? cbsFull : cbsNone; };
    return {Edge(Col == FFirstShown), Edge(Col == FLastShown), Edge(GridRow == 0),
            Edge(GridRow == FTable.RowMap().Count())};
}

void TTablePainter::DrawTableCell(QPainter& Canvas, int Col, int GridRow, const QRect& Rect, TCellState State)
{
    const TColumn* Column = FTable.GetMappedColumn(Col);
    if (!Column || GridRow > FTable.RowMap().Count() || Rect.isEmpty())
        return;
    if (GridRow == 0)
        return DrawHeader(Canvas, Col, Rect);

    // Apart from the header, only rows of the run can be drawn: with FFirstRow 20, grid row 21 has
    // index 0.
    Q_ASSERT(GridRow > FFirstRow && GridRow <= FFirstRow + FRowCount);
    const auto& [Cell, Borders] = CellsOf(Col)[GridRow - 1 - FFirstRow];
    const TColumnFormatter& Formatter = Column->ColumnFormatter;
    const TTableColors& Colors = FLook.Colors;
    TTableGraphics::TStyle Style{Formatter.HasHeaderColor ? Colors.Header : Colors.Cell,
                                 Formatter.HasHeaderColor ? Colors.HeaderText : Colors.Text, FFont,
                                 Formatter.Justify, MaxCellBorders(Borders, EdgeBorders(Col, GridRow))};
    if (State.Selected) {
        Style.Background = Colors.Highlight;
        Style.Foreground = Colors.HighlightText;
    } else if (Formatter.Color && Cell.Row < Column->Count()) {
        if (const QColor Own = Formatter.Color(Cell.Row); Own.isValid()) {
            Style.Background = Own;
            Style.Foreground = Qt::black; // as on a light desktop: the background is the same there
        }
    }
    const TTableGraphics Graphics(Canvas, Rect, FLook, std::move(Style));
    Graphics.FillRect();
    if (State.Focused)
        Graphics.FrameRect();
    Graphics.TextRect(CellText(Col, Cell));
}

void TTablePainter::DrawHeader(QPainter& Canvas, int Col, const QRect& Rect) const
{
    const TColumn& Column = *FTable.GetMappedColumn(Col);
    const TTableGraphics Graphics(Canvas, Rect, FLook,
                                  {FLook.Colors.Header, FLook.Colors.HeaderText, FHeaderFont,
                                   Column.ColumnFormatter.HeaderJustify,
                                   MaxCellBorders(TColumnFormatter::HeaderCellBorders, EdgeBorders(Col, 0))});
    Graphics.FillRect();
    if (!Column.ColumnUserInterface.IsAlwaysSorted) {
        const TColumnSortRecList& Keys = FTable.ColumnSortRecList;
        const auto Key = std::ranges::find(Keys, &Column, &TColumnSortRec::Column);
        // With three sort keys the first passes 2 and the last 0; a column that is no key passes
        // -1 and counts as ascending.
        Graphics.DrawSortArrow(Key == Keys.end() || Key->Ascending, int(Keys.end() - Key) - 1);
    }
    const QString Unit = HeaderUnitText(Column);
    if (Unit.isEmpty())
        return Graphics.MarkupRect(Column.Header, Rect);
    // The subscripts of the caption and the exponent of the unit reach into the gap between the lines.
    const int Half = Rect.height() / 2, Gap = Half / 6;
    // In a header 48 high, Half is 24 and Gap 4: caption and unit get 20 each, with 8 between
    // them.
    Graphics.MarkupRect(Column.Header, Rect.adjusted(0, 0, 0, -Half - Gap));
    Graphics.MarkupRect(Unit, Rect.adjusted(0, Half + Gap, 0, 0));
}

double TTablePainter::MaxTextWidth(int Col)
{
    const TColumn& Column = *FTable.GetMappedColumn(Col);
    double Width = std::max(TMarkupLayout(Column.Header, FHeaderFont).Width(),
                            TMarkupLayout(HeaderUnitText(Column), FHeaderFont).Width());
    const QFontMetricsF Metrics(FFont);
    for (const TPaintedCell& Painted : CellsOf(Col))
        Width = std::max(Width, Metrics.horizontalAdvance(CellText(Col, Painted.Cell)));
    return Width;
}
