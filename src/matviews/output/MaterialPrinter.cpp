/*
 * Draws material sets onto the pages of a print job, from top to bottom. FOffsetY is the current
 * height on the page: the drawing methods move it down, StartPage resets it, and Fits and AtTop
 * judge page breaks by it. Print divides the columns into ranges that fit the page width, prints
 * the whole table once per range, and then adds the notice and the x-y lists. Rows are laid out
 * before they are drawn, because their height decides about page breaks. FJob and FContent must be
 * set before anything is measured.
 */
#include "matviews/output/MaterialPrinter.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "core/text/WrapText.h"
#include "matviews/UserLibraryNotices.h"
#include "matviews/definitions/TreeController.h"
#include "matviews/xylist/XYListModel.h"
#include "widgets/chart/ChartPainter.h"

#include <numeric>

namespace {
// In design pixels.
constexpr int RowSize = 22, CellMargin = 5, XYColumnWidth = 75, ChartSize = 300, MaxCommentWidth = 200;

int TotalWidth(const TActualColumsArray& Columns)
{
    return std::accumulate(Columns.begin(), Columns.end(), 0,
                           [](int Sum, const TActualColumn& Column) { return Sum + Column.Width; });
}

// Measuring and drawing both ask here, so a text is drawn in the mode in which it was measured.
TMarkupMode ModeOf(const TActualColumn& Column)
{
    return Column.ConvertText ? mmMarkup : mmPlain;
}
} // namespace

void TMaterialPrinter::Print(TPrintJob& Job, const TPrinterPageSetupProcedure& PageSetup)
{
    if (FMaterials.empty())
        return;
    // Must be set before StartPage, since Font, Scale and Canvas all go through the job.
    FJob = &Job;
    FPrinterPageSetupProcedure = PageSetup;
    Job.Printing() ? Job.NewPage() : Job.Begin();
    StartPage();
    const std::vector<TRows> Groups = PrintableGroups(TXYLists::LeftOut); // they follow the table
    for (TActualColumsArray& Range : DetermineColumnRanges()) {
        // Each range starts on a page of its own; the first one uses the page that was just
        // started.
        if (!AtTop())
            NewPage();
        FColumns = std::move(Range);
        PrintTable(Groups);
    }
    // Uses the left edge and width that the last table left behind.
    PrintNotice(MissingLibraryNotice(FMaterials));
    PrintXYLists();
}

QFont TMaterialPrinter::Font(bool Bold) const
{
    QFont Result("Arial", 10, Bold ? QFont::Bold : QFont::Normal);
    Result.setStyleHint(QFont::SansSerif);
    // Bound to the print device, so that the point size is converted with that device's resolution
    // and measured widths match the drawn ones.
    return {Result, &FJob->Device()};
}

void TMaterialPrinter::StartPage()
{
    // The page setup procedure returns the area left for the content; without one the whole page
    // is used.
    FContent = FPrinterPageSetupProcedure ? FPrinterPageSetupProcedure(*FJob) : FJob->PageRect();
    FOffsetY = FContent.top();
    // Texts outside the table rows are drawn with this font and pen without setting them again.
    Canvas().setFont(Font(false));
    Canvas().setPen(QPen(Qt::black, Scale(0.5)));
}

void TMaterialPrinter::NewPage()
{
    FJob->NewPage();
    StartPage();
}

// --- Columns

int TMaterialPrinter::MeasureColumn(const TActualColumn& Column) const
{
    // All texts are measured in bold, the font of group rows, although other rows are drawn in the
    // regular font.
    const QFont Bold = Font(true);
    int Width = 0;
    // A std::function, because the lambda calls itself for nested groups.
    const std::function<void(const TTreeDefinitionGroup&)> Measure = [&](const TTreeDefinitionGroup& Group) {
        for (const auto& Item : Group.Items()) {
            const TTreeNodeViewer Cell = Viewer(*Item, Column);
            const int Needed =
                qCeil(TMarkupLayout(Cell.GetText(Column.ColumnType), Bold, ModeOf(Column), &FJob->Device())
                          .Width());
            // A long comment wraps, instead of pushing the other sets off the page.
            Width = std::max(
                Width, Cell.Is(TPropertyKind::LargeText) ? std::min(Needed, Scale(MaxCommentWidth)) : Needed);
            if (Item->AsGroup())
                Measure(*Item->AsGroup());
        }
    };
    // A column that belongs to no set is measured with the tree of the first set.
    for (const auto* Controller : TMaterialTreeControllers::GetAssociatedObjectListFor(
             *(Column.Material ? Column.Material : FMaterials.front())))
        Measure(Controller->TreeDefinition());
    // LayOutRow wraps at the width less two margins, so two more remain as slack. At scale 1 the
    // column gets 20 pixels more than its text.
    Width += 4 * Scale(CellMargin);
    // A maximum of 0 means no limit.
    return Column.MaxWidth > 0 ? std::min(Width, Scale(Column.MaxWidth)) : Width;
}

// The columns of each page.
std::vector<TActualColumsArray> TMaterialPrinter::DetermineColumnRanges() const
{
    TActualColumsArray Fixed;
    std::vector<TActualColumsArray> Ranges;
    for (TActualColumn& Column : FColumnsDefinition.DetermineActualColumns(FMaterials)) {
        // Fixed columns are repeated only if they come before the first other column; later ones
        // are placed like any set.
        const bool IsRepeated = Column.Fixed && Ranges.empty();
        const int Room = FContent.width() - TotalWidth(Fixed);
        // A repeated column gets at most half of the remaining width, so that room is left for a
        // set. On a page 1000 wide the first takes at most 500 and the second at most 250.
        Column.Width = std::min(MeasureColumn(Column), IsRepeated ? Room / 2 : Room);
        // A new range starts as a copy of the fixed columns. With a page of 1000, fixed columns of
        // 200 and sets of 300 each, two sets make 800; the third would make 1100 and opens the
        // next range.
        if (!IsRepeated && (Ranges.empty() || TotalWidth(Ranges.back()) + Column.Width > FContent.width()))
            Ranges.push_back(Fixed);
        (IsRepeated ? Fixed : Ranges.back()).push_back(Column);
    }
    return Ranges;
}

// --- Rows

TMaterialPrinter::TRow TMaterialPrinter::LayOutRow(const TTreeDefinitionNode& Node) const
{
    // A row counts at least one line, so that empty cells still have a height.
    TRow Row{&Node, {}, 1};
    for (const TActualColumn& Column : FColumns) {
        const QString Text = Viewer(Node, Column).GetText(Column.ColumnType);
        // Markup stays on one line; only plain text is wrapped.
        Row.Cells.push_back(
            Column.ConvertText
                ? QStringList(Text)
                : WrapText(Text, Font(false), Column.Width - 2 * Scale(CellMargin), &FJob->Device()));
        Row.LineCount = std::max(Row.LineCount, int(Row.Cells.back().size()));
    }
    return Row;
}

int TMaterialPrinter::RowHeight(int LineCount) const
{
    // The first line takes a full row, each further one only the font's height. With a row of 22
    // and a font height of 16, three lines need 22 + 2 * 16 = 54.
    return Scale(RowSize) + (LineCount - 1) * QFontMetrics(Font(false), &FJob->Device()).height();
}

void TMaterialPrinter::PrintTable(const std::vector<TRows>& Groups)
{
    FTotalGridWidth = TotalWidth(FColumns);
    FOffsetX = FContent.left() + (FContent.width() - FTotalGridWidth) / 2;
    for (const TRows& Group : Groups) {
        std::vector<TRow> Rows;
        int Height = 0;
        for (const TTreeDefinitionNode* Node : Group)
            Height += RowHeight(Rows.emplace_back(LayOutRow(*Node)).LineCount);
        // A group that does not fit moves to the next page as a whole. One that is taller than a
        // page is broken between its rows by PrintRow.
        if (!Fits(Height) && !AtTop())
            ContinueTableOnNewPage();
        for (const TRow& Row : Rows)
            PrintRow(Row);
    }
    DrawGridLine();
}

// Every further page starts with the names of the sets.
void TMaterialPrinter::ContinueTableOnNewPage()
{
    // Keeps long names from filling the page; lines beyond the tenth are not repeated.
    constexpr int MaxNameLines = 10;
    // Closes the table on the old page, so it must come before NewPage resets FOffsetY.
    DrawGridLine();
    NewPage();
    const TRow Names = LayOutRow(FIDTreeDefinitionIdentification);
    DrawRow(Names, 0, std::min(Names.LineCount, MaxNameLines));
}

// Only a row that is taller than a page is split.
void TMaterialPrinter::PrintRow(const TRow& Row)
{
    for (int Line = 0; Line < Row.LineCount;) {
        int Count = Row.LineCount - Line;
        if (!Fits(RowHeight(Count)) && !AtTop())
            ContinueTableOnNewPage();
        // Takes as many lines as fit, but at least one, so that the loop ends even on a very low
        // page. If 60 lines remain and 40 fit, 40 are drawn here and 20 after the next page break.
        while (Count > 1 && !Fits(RowHeight(Count)))
            --Count;
        DrawRow(Row, Line, Count);
        Line += Count;
    }
}

void TMaterialPrinter::DrawRow(const TRow& Row, int FirstLine, int LineCount)
{
    const int Height = RowHeight(LineCount);
    // Lines separate only the rows of the upper levels; deeper rows follow each other without one.
    if (Row.Node->Level() <= 1)
        DrawGridLine();
    for (const int X : {FOffsetX, FOffsetX + FTotalGridWidth})
        Canvas().drawLine(X, FOffsetY, X, FOffsetY + Height);

    // Confines the bold font and the gray pen to this row.
    Canvas().save();
    Canvas().setFont(Font(Row.Node->AsGroup() != nullptr));
    int X = FOffsetX;
    for (std::size_t Index = 0; Index < FColumns.size(); ++Index) {
        const TActualColumn& Column = FColumns[Index];
        const TTreeNodeViewer Cell = Viewer(*Row.Node, Column);
        const bool Gray = Cell.IntrinsicProperty() && Cell.IntrinsicProperty()->ReadOnly();
        // Right alignment gives way to left in cells that cannot take it; other alignments are
        // kept.
        const bool Right = Column.Alignment == Qt::AlignRight;
        Canvas().setPen(Gray ? Qt::darkGray : Qt::black);
        // Reaches above the row: that lifts the text, so that the descenders of subscripts fit.
        const QRect Place(X, FOffsetY - Scale(2), Column.Width, RowHeight(1) + Scale(2));
        // The shift is the line number times the font's height. Cells with fewer lines than the
        // row yield an empty text for the rest.
        for (int Line = 0; Line < LineCount; ++Line)
            DrawMarkupTextInRect(Canvas(), Place.translated(0, RowHeight(Line + 1) - RowHeight(1)),
                                 Row.Cells[Index].value(FirstLine + Line),
                                 Right && !Cell.CanRightAlign() ? Qt::AlignLeft : Column.Alignment,
                                 Scale(CellMargin), ModeOf(Column));
        X += Column.Width;
    }
    Canvas().restore();
    FOffsetY += Height;
}

// Draws at the current height, so it closes the row above or opens the one below.
void TMaterialPrinter::DrawGridLine()
{
    Canvas().drawLine(FOffsetX, FOffsetY, FOffsetX + FTotalGridWidth, FOffsetY);
}

void TMaterialPrinter::PrintNotice(const QString& Text)
{
    if (Text.isEmpty())
        return;
    // Breaks pages line by line, without repeating the names of the sets.
    for (const QString& Line : WrapText(Text, Font(false), FTotalGridWidth, &FJob->Device())) {
        if (!Fits(RowHeight(1)))
            NewPage();
        DrawMarkupTextInRect(Canvas(), QRect(FOffsetX, FOffsetY, FTotalGridWidth, RowHeight(1)), Line,
                             Qt::AlignLeft, 0, mmPlain);
        FOffsetY += RowHeight(1);
    }
}

// --- X-y lists

void TMaterialPrinter::PrintXYLists()
{
    // Goes set by set, so the lists of one set follow each other.
    for (const TSvkMaterial* Material : FMaterials)
        for (const TMatProperty& Property : Material->Properties())
            if (Property.Type() == mptXYList) {
                if (!AtTop())
                    FOffsetY += Scale(RowSize);
                if (Property.Editable())
                    PrintXYList(*Material, Property);
            }
}

// The chart stands left of the page's middle, the values right of it.
void TMaterialPrinter::PrintXYList(const TSvkMaterial& Material, const TMatProperty& List)
{
    const TMatTable Points = List.PresentationTable(FUnits);
    // Needs the higher of chart and values, with two rows for their headings, plus two rows around
    // the title. At scale 1, 5 points need 300 + 44 = 344 and 20 points need 484 + 44 = 528. At
    // the top of a page printing goes ahead regardless, and PrintXYValues splits the values.
    if (!Fits(Scale(std::max((Points.RowCount() + 2) * RowSize, ChartSize) + 2 * RowSize)) && !AtTop())
        NewPage();
    const int Size = std::min(Scale(ChartSize), FContent.width() / 2);
    // Ends one cell margin left of the middle, where the box of values begins.
    const QRect Square(FContent.center().x() - Size + 1, FOffsetY + Scale(RowSize), Size - Scale(CellMargin),
                       Size);

    const QString Name =
        Canvas().fontMetrics().elidedText(Material.Identification(), Qt::ElideMiddle, FContent.width() / 2);
    // The title is markup, so the name is escaped to keep its characters from being read as such.
    const TMarkupLayout Title(EscapeMarkupText(Name) + ": " + TranslateText(List.Caption()), Font(false),
                              mmMarkup, &FJob->Device());
    // Centered above the chart, but never starting left of the content.
    Title.Draw(Canvas(), {std::max<double>(Square.center().x() - Title.Width() / 2, FContent.left()),
                          double(FOffsetY)});

    const TMPXYListFactory& Factory = *GetFactoryFor(List);
    TChart Chart = XYListChart(Points);
    Chart.BottomAxis.Title = Factory.Header(0) + u' ' + Factory.UnitText(0, FUnits);
    Chart.LeftAxis.Title = Factory.Header(1) + u' ' + Factory.UnitText(1, FUnits);
    PaintChart(Canvas(), Square, Chart, {.Scale = FJob->TableScale()});

    const int Page = FJob->PageNumber();
    // The values start one row below the top of the chart.
    FOffsetY += Scale(2 * RowSize);
    PrintXYValues(List, Points);
    // On the same page the next output must clear the chart as well as the values. After a page
    // break the chart is on an earlier page and only the values count.
    if (FJob->PageNumber() == Page)
        FOffsetY = std::max(FOffsetY, Square.top() + Size);
}

void TMaterialPrinter::PrintXYValues(const TMatProperty& List, const TMatTable& Points)
{
    const TMPXYListFactory& Factory = *GetFactoryFor(List);
    // Rounded once and then multiplied, so that rows and frame stay aligned at every scale.
    const int Left = FContent.center().x(), Width = Scale(XYColumnWidth), Height = Scale(RowSize);
    // Prints rows inside one rectangle.
    const auto PrintBox = [&](int RowCount, const std::function<QString(int Row, int Column)>& Text) {
        // Drawn before the loop, which moves FOffsetY to the bottom of the box.
        Canvas().drawRect(Left, FOffsetY, 2 * Width, RowCount * Height);
        for (int Row = 0; Row < RowCount; ++Row, FOffsetY += Height)
            for (const int Column : {0, 1})
                DrawMarkupTextInRect(Canvas(), QRect(Left + Column * Width, FOffsetY, Width, Height),
                                     Text(Row, Column), Qt::AlignRight, Scale(CellMargin));
    };
    // The page break is the loop's step, so each further page starts with the headers and units
    // again.
    for (int First = 0;; NewPage()) {
        PrintBox(2, [&](int Row, int Column) {
            return Row == 0 ? Factory.Header(Column) : Factory.UnitText(Column, FUnits);
        });
        int Count = Points.RowCount() - First;
        // At least one row is printed per page, which guarantees progress. If 50 points remain and
        // 30 fit, 30 are printed here and 20 on the next page.
        while (Count > 1 && !Fits(Count * Height))
            --Count;
        PrintBox(Count,
                 [&](int Row, int Column) { return FormatMaterialValue(Points.Cell(First + Row, Column)); });
        First += Count;
        // Leaves before the loop's step, so no page is added after the last point. Without points
        // this ends the first pass.
        if (First == Points.RowCount())
            break;
    }
}
