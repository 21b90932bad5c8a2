/*
 * Prints sample tables and information trees to a temporary PDF and reads the text of the pages
 * back, to check where pages break and what a page repeats. Printed runs the job and returns one
 * string per page. Numbered and OneTo then reduce "nothing lost, doubled or out of order" to a
 * comparison of two lists of numbers. SetWidths scales the columns until a table fills or exceeds
 * the page. The tree tests also check the text that a tree gives as a string and as a report file.
 */
#include "core/text/CellText.h"
#include "printing/PdfPrintJob.h"
#include "printing/ReportResultData.h"
#include "support/PdfText.h"
#include "support/SampleTables.h"
#include "support/SampleTrees.h"
#include "tablekit/paint/TablePrinter.h"

#include <QRegularExpression>
#include <QTemporaryDir>

#include <gmock/gmock.h>

namespace {

QStringList Printed(const std::function<void(TPrintJob&)>& Print)
{
    // Job is declared after Folder and so destroyed before it, and the pages are read before the
    // folder is removed on return.
    const QTemporaryDir Folder;
    TPdfPrintJob Job(Folder.filePath("out.pdf"));
    Print(Job);
    Job.Finish();
    // A job without pages gives an empty list and the file is not read, which the check of a table
    // without columns relies on.
    return Job.PageCount() > 0 ? PdfPages(Folder.filePath("out.pdf")) : QStringList();
}

// The numbers that follow Prefix.
std::vector<int> Numbered(const QString& Text, const QString& Prefix)
{
    std::vector<int> Numbers;
    // Prefix becomes part of the pattern as it stands, so callers escape its dots and may use
    // optional spaces.
    for (const auto& Match : QRegularExpression("\\b" + Prefix + "(\\d+)").globalMatch(Text))
        Numbers.push_back(Match.captured(1).toInt());
    return Numbers;
}

std::vector<int> OneTo(int Last)
{
    std::vector<int> Numbers;
    while (std::ssize(Numbers) < Last)
        Numbers.push_back(int(Numbers.size()) + 1);
    return Numbers;
}

void SetWidths(TTableManager& Table, int Width)
{
    // Widths are multiplied, so the columns keep their proportions and a column of width 0 stays
    // at 0.
    for (const auto& Column : Table.ColumnList())
        Column->Width *= Width;
}

TEST(TablePrint, PagesHoldWholeGroupsIfOneFits)
{
    // Groups of 3 in a room of 10 give 9 rows. A group of 15 does not fit, so the page is filled
    // to 10. Of 6 rows with 4 hidden a group of 2 is left, which gives 4 in a room of 5. With all
    // rows hidden the room itself is returned, and a room of 0 still gives 1.
    const struct
    {
        int Elements, RowsPerElement, Hidden, Room, PerPage;
    } Cases[] = {{9, 1, 0, 4, 4}, {5, 3, 0, 10, 9}, {2, 15, 0, 10, 10},
                 {1, 6, 4, 5, 4}, {1, 3, 3, 5, 5},  {2, 3, 0, 0, 1}};
    for (const auto& Case : Cases) {
        const TSampleNodeTable Rows(Case.Elements, Case.RowsPerElement);
        TTableManager Table;
        Rows.Fill(Table);
        for (int Row = 0; Row < Case.Hidden; ++Row)
            Table.SetRowVisible(Row, false);
        Table.CreateRowMap();
        EXPECT_EQ(RowsPerPage(Table, Case.Room), Case.PerPage) << "case " << &Case - Cases;
    }
}

TEST(TablePrint, NoElementIsSplitOrLostAndEveryPageHasTheHeader)
{
    const TSampleNodeTable Rows(40, 3);
    TTableManager Table;
    Rows.Fill(Table);
    SetWidths(Table, 110);
    const TPrintContext Context;
    const QStringList Pages =
        Printed([&](TPrintJob& Job) { PrintTable(Table, Job, Context.TablePageSetup({})); });
    // At 9 elements of 3 rows a page, the 120 rows take four full pages and a fifth with 12.
    ASSERT_EQ(Pages.size(), 5); // an A4 page has room for 28 rows, and gets 27
    EXPECT_EQ(Numbered(Pages.join(' '), "El\\. "), OneTo(40));
    for (const QString& Page : Pages) {
        EXPECT_TRUE(Page.contains("Soil element") && Page.contains("Local number")) << qPrintable(Page);
        // The last line is an element's third.
        EXPECT_TRUE(Page.contains(QRegularExpression(" 3 \\d\\.000 -?\\d+\\.\\d00$"))) << qPrintable(Page);
    }
}

TEST(TablePrint, APageThatBeginsWithinAnElementNamesIt)
{
    const TSampleNodeTable Rows(40, 3);
    TTableManager Table;
    Rows.Fill(Table);
    SetWidths(Table, 110);
    Table.SetRowVisible(0, false); // the first group, of two rows, sets how many a page gets
    Table.CreateRowMap();
    const TPrintContext Context;
    const QStringList Pages =
        Printed([&](TPrintJob& Job) { PrintTable(Table, Job, Context.TablePageSetup({})); });
    // With row 0 hidden the first page holds rows 1 to 28. The second begins at row 29, the third
    // row of element 10 (29 / 3 = 9, counted from 0), so the name found there must have been
    // repeated for the page.
    std::vector<int> First;
    for (const QString& Page : Pages)
        First.push_back(Numbered(Page, "El\\. ").front());
    EXPECT_THAT(First, testing::ElementsAre(1, 10, 20, 29, 38)); // 28 rows each
}

TEST(TablePrint, AWideTableAsksOnceForLandscapeAndEmptyOnesDoNotFail)
{
    const TPrinterPageSetupProcedure WholePage = &TPrintJob::PageRect;
    for (const auto& [Width, Answer, Questions] :
         {std::tuple{100, true, 0}, {2000, true, 1}, {2000, false, 1}}) {
        // No elements, but there are columns: the header alone still makes one page.
        const TSampleNodeTable Rows(0, 3);
        TTableManager Table;
        Rows.Fill(Table);
        SetWidths(Table, Width);
        int Asked = 0;
        const QStringList Pages = Printed([&](TPrintJob& Job) {
            // The count is above 0 once incremented, so the callback records the question and
            // returns Answer.
            PrintTable(Table, Job, WholePage, {.AskLandscape = [&] { return ++Asked && Answer; }});
            EXPECT_EQ(Job.Orientation() == QPageLayout::Landscape, Answer && Questions > 0);
        });
        EXPECT_EQ(Pages.size(), 1);
        EXPECT_EQ(Asked, Questions);
    }
    EXPECT_TRUE(Printed([&](TPrintJob& Job) { PrintTable(TTableManager(), Job, WholePage); }).isEmpty());
}

TEST(InfoTree, TextHasALinePerNodeAndConvertsOnlyMarkup)
{
    const TPrintContext Context;
    const auto Root = MakeSampleTree(Context, 2);
    EXPECT_EQ(Root->NrRows(), 3);
    Root->DeleteChild(Root->GetChild(1));
    // The converter answers "?" to whatever it gets, which reveals the fields that pass through
    // it. The underscore of "Top_layer" does not count as markup.
    EXPECT_EQ(Root->ToString([](const QString&) { return "?"; }),
              "Dam information\r\nTotal area\r\nTop_layer\t?\t?\r\n?\t1.000\r\n");
    EXPECT_TRUE(Root->ToString(MarkupToCellText).contains("\t25.00E3\tm^2\r\n"))
        << "a number for spreadsheets";

    const QTemporaryDir Folder;
    TReportResultData Report;
    Report.SetWorkingDirectory(Folder.path());
    Root->AddToReportElement(Report, "1.2", true);
    QFile File(Folder.filePath("1.2 Dam information.TXT"));
    ASSERT_TRUE(File.open(QIODevice::ReadOnly));
    const QByteArray Text = File.readAll();
    // The literal is split after the signature because "D" and "a" are hexadecimal digits and
    // would otherwise be read as part of the last escape.
    EXPECT_TRUE(Text.startsWith("\xEF\xBB\xBF"
                                "Dam information\r\n") &&
                Text.contains("ΣM"))
        << Text.data();
}

TEST(InfoTree, NestedRowsAndLongCommentsContinueOnTheNextPage)
{
    const TPrintContext Context({}, "The project");
    const auto Root = MakeSampleTree(Context, 1500);
    TTreeNodeInfo& Group = Root->AddChild({"Soil"}).AddChild({"Parameters"});
    for (const int Row : OneTo(100))
        Group.AddChild({"row" + QString::number(Row)});

    const QStringList Pages =
        Printed([&](TPrintJob& Job) { Root->OutputToPrinter(Job, {.Description = "Chosen"}); });
    // The word boundary in Numbered keeps the two counts apart: "w" does not match inside "row1".
    EXPECT_EQ(Numbered(Pages.join(' '), "w"), OneTo(1500));
    EXPECT_EQ(Numbered(Pages.join(' '), "row"), OneTo(100));
    EXPECT_EQ(Numbered(Pages.join(' '), "Page ?: ?"), OneTo(int(Pages.size())));
    EXPECT_EQ(Pages.back().count("Dam information"), 2) << "in the frame and as the first row";
    EXPECT_TRUE(Pages.front().contains("Chosen"));
}

} // namespace
