/*
 * Prints a table page by page. PrintTable scales the column widths to the paper, asks RowsPerPage
 * for the page length and lets PrintPage draw each page with a painter of its own. The page setup
 * runs once to measure, again after a turn to landscape, and once more for each page.
 */
#include "tablekit/paint/TablePrinter.h"

#include "tablekit/paint/TablePainter.h"

namespace {

// Sizes in device pixels.
struct TPageLayout
{
    std::vector<double> Edges; // of the grid columns, from 0
    double HeaderHeight = 0, RowHeight = 0;
    TTableLook Look;
};

void PrintPage(const TTableManager& Table, QPainter& Canvas, const QRect& Content, const TPageLayout& Layout,
               int FirstGridRow, int RowCount)
{
    TTablePainter Painter(Table, Layout.Look, FirstGridRow, RowCount);
    const double Left = Content.x() + (Content.width() - Layout.Edges.back()) / 2;
    const auto Between = [&](std::size_t FirstCol, std::size_t EndCol, double Top, double Bottom) {
        // The corners of a QRect are inclusive, hence the - 1: edges at 10.4 and 20.6 give pixels
        // 10 to 20, and the next column starts at 21, without gap or overlap.
        return QRect(QPoint(qRound(Left + Layout.Edges[FirstCol]), qRound(Top)),
                     QPoint(qRound(Left + Layout.Edges[EndCol]) - 1, qRound(Bottom) - 1));
    };
    double Y = Content.y();
    for (int Line = 0; Line <= RowCount; ++Line) {
        const double Top = std::exchange(Y, Y + (Line == 0 ? Layout.HeaderHeight : Layout.RowHeight));
        for (int Col = 0; Col < Table.ColumnCount(); ++Col)
            Painter.DrawTableCell(Canvas, Col, Line == 0 ? 0 : FirstGridRow + Line - 1,
                                  Between(Col, Col + 1, Top, Y));
    }
    // The painter adds the bottom edge only at the last row of the table, so this frame closes the
    // pages that end earlier.
    TTableGraphics(Canvas, Between(0, Table.ColumnCount(), Content.y(), Y), Layout.Look,
                   {{}, {}, {}, jfCenter, {cbsFull, cbsFull, cbsFull, cbsFull}})
        .FillRect();
}

} // namespace

int RowsPerPage(const TTableManager& Table, int Room)
{
    const TColumn* First = Table.GetMappedColumn(0);
    const TRowMap& Rows = Table.RowMap();
    int Group = 1;
    // Counts the leading rows that are equal in the first column. With 8 of them and Room 50, a
    // page gets 48 rows; if they outnumber Room, the page is simply filled.
    while (First && Group <= Room && Group < Rows.Count() && First->Compare(Rows[Group], Rows[0]) == 0)
        ++Group;
    return Group <= Room ? Room / Group * Group : std::max(Room, 1);
}

void PrintTable(const TTableManager& Table, TPrintJob& Job, const TPrinterPageSetupProcedure& PageSetup,
                const TTablePrintOptions& Options)
{
    std::vector<double> Edges{0};
    for (int Col = 0; Col < Table.ColumnCount(); ++Col)
        Edges.push_back(Edges.back() + Table.GetMappedColumn(Col)->Width);
    const double Width = Edges.back();
    if (Width == 0)
        return;

    // The widths are screen pixels: at a ScreenResolution of 192, a width of 200 counts as 100 at
    // 96 dpi.
    const double MaxScale = Job.TableScale() * 96 / Options.ScreenResolution;
    QRect Content = PageSetup(Job);
    if (Content.width() / Width < MaxScale && Job.Orientation() != QPageLayout::Landscape &&
        Options.AskLandscape && Options.AskLandscape()) {
        Job.SetOrientation(QPageLayout::Landscape);
        Content = PageSetup(Job);
    }
    const double Scale = std::min(Content.width() / Width, MaxScale);
    for (double& Edge : Edges)
        Edge *= Scale;
    const TPageLayout Layout{std::move(Edges),
                             2 * Options.RowHeight * Scale,
                             Options.RowHeight * Scale,
                             {.Font = Options.Font,
                              .FontSizeMultiplication = Scale / MaxScale,
                              .IsPrinter = true,
                              .Pixel = std::max(1, qRound(Scale / 2))}};

    const int Rows = Table.RowMap().Count();
    const int PerPage = RowsPerPage(Table, int((Content.height() - Layout.HeaderHeight) / Layout.RowHeight));
    // This comes before Begin, so an exception from it leaves no document begun. 100 rows at 48 a
    // page count as 3 pages.
    if (Options.OnCounted)
        Options.OnCounted(std::max(1, (Rows + PerPage - 1) / PerPage));
    Job.Begin();
    // The first pass runs even without rows, so an empty table still prints its header.
    for (int Done = 0; Done == 0 || Done < Rows; Done += PerPage) {
        if (Done > 0 && Options.Progress)
            Options.Progress(double(Done) / Rows);
        if (Done > 0)
            Job.NewPage();
        PrintPage(Table, *Job.Painter(), PageSetup(Job), Layout, Done + 1, std::min(PerPage, Rows - Done));
    }
    Job.End();
}
