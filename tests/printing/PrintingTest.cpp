/*
 * Prints tables and plots to PDF files and reads them back as text, and draws plot frames on
 * images to measure them. A job collects documents, each opened by Begin, and only Finish puts the
 * file in its place. TPrintContext supplies what the frames show, and its page setup is called
 * once to measure and again for each page. Long names, descriptions and logos are tried at the
 * sizes where they hardly fit.
 */
#include "printing/Logos.h"
#include "printing/PdfPrintJob.h"
#include "printing/PrintContext.h"

#include "support/FullDisk.h"
#include "support/PdfText.h"
#include "support/ProjectFolder.h"

#include <QFile>
#include <QFontDatabase>
#include <QLocale>

#include <gmock/gmock.h>

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

namespace {

// The tests look for these values in the printed text, such as 37 for the step.
const TPlotFrameData Dam{.UserName = "A. Engineer",
                         .ProjectFileName = "Dam",
                         .ProjectDirectory = "/projects/north",
                         .ProductName = "Output",
                         .Version = {1, 2, 3, 4},
                         .Step = 37};

void PrintTable(TPrintJob& Job, const TPrinterPageSetupProcedure& Setup, int Pages)
{
    // Called before Begin, this only measures: it must not count as a page, or the first table
    // page would be number 2.
    const QRect Measured = Setup(Job);
    Job.Begin();
    for (int Page = 0; Page < Pages; ++Page) {
        // Begin has opened the first page already.
        if (Page > 0)
            Job.NewPage();
        // Content is laid out with the measured area, so each page must offer the same one.
        EXPECT_EQ(Setup(Job), Measured);
    }
    Job.End();
}

QByteArray Contents(const QString& FileName)
{
    QFile File(FileName);
    // A file that can't be opened gives the same as an empty one.
    return File.open(QFile::ReadOnly) ? File.readAll() : QByteArray();
}

// The pixels of one colour in a plot frame of 254 dpi, which has 100 pixels per centimetre.
QRect AreaOf(QColor Color, TSvkPlotFrame& Frame)
{
    QImage Page(2000, 600, QImage::Format_RGB32);
    Page.fill(Qt::white);
    QPainter Canvas(&Page);
    Frame.SetPlotFrameParameters({.PrinterResolution = 254, .PageSize = Page.size(), .Canvas = &Canvas});
    Frame.DrawFrame(ftPlotFrame);
    // Grows to the smallest rectangle around all matching pixels and stays empty if there are
    // none.
    QRect Area;
    for (int Y = 0; Y < Page.height(); ++Y)
        for (int X = 0; X < Page.width(); ++X)
            if (Page.pixel(X, Y) == Color.rgb())
                Area |= QRect(X, Y, 1, 1);
    return Area;
}

QImage Filled(QSize Size, QColor Color)
{
    QImage Image(Size, QImage::Format_RGB32);
    Image.fill(Color);
    return Image;
}

} // namespace

TEST(PrintJob, DocumentsShareOneFileAndKeepTheirOwnPagesAndFrames)
{
    const TProjectFolder Folder;
    const TPrintContext Context(Dam, "Rapid drawdown");
    TPdfPrintJob Job(Folder("out.pdf"));
    PrintTable(Job, Context.TablePageSetup({.Output = "Nodes"}), 2);
    // Another setup starts its own page numbers, so this page is number 1 again.
    PrintTable(Job, Context.TablePageSetup({.Output = "Materials", .ShowStep = false}), 1);
    Job.SetOrientation(QPageLayout::Landscape);
    // A4 on its side is 297 mm wide, and 277 mm remain between margins of 10 mm: about 3272 dots
    // at 300 per inch. The tolerance is for rounding.
    EXPECT_NEAR(Job.PageRect().width(), 277 / 25.4 * 300, 3);
    Job.Begin();
    // 600 letters are too many for the cell, which therefore shows a shortened text with " ... ".
    Context.DrawPlotPage(
        Job.Painter(), Job.PageRect().size(), Job.Resolution(),
        {.PrintProjectDirectory = true, .ProjectDescription = QString("Long text ").repeated(60)});
    // Also completes the last document, which has had no End.
    Job.Finish();

    const QStringList Pages = PdfPages(Folder("out.pdf"));
    // Two pages of nodes, one of materials and one plot.
    ASSERT_EQ(Pages.size(), 4);
    EXPECT_THAT(Pages[1].toStdString(), AllOf(HasSubstr("Project description : Rapid drawdown"),
                                              HasSubstr("Output : Nodes Page : 2"), HasSubstr("Step : 37")));
    EXPECT_THAT(Pages[2].toStdString(),
                AllOf(HasSubstr("Output : Materials Page : 1"), Not(HasSubstr("Step"))));
    EXPECT_THAT(Pages[3].toStdString(), AllOf(HasSubstr("Output Version 1.2.3.4"), HasSubstr(" ... "),
                                              HasSubstr("Dam 37 A. Engineer"), HasSubstr("north")));
}

// Qt calls it portrait when Ledger lies on its side.
TEST(PrintJob, PaperOfAnyShapeCanBeTurnedAndTurnedBack)
{
    for (const QPageSize::PageSizeId Paper : {QPageSize::A4, QPageSize::Ledger}) {
        TPdfPrintJob Job("unused.pdf", {QPageSize(Paper), QPageLayout::Portrait, {}});
        // Landscape is asked for twice because a repeated wish must not turn the paper back.
        for (const QPageLayout::Orientation Wanted :
             {QPageLayout::Landscape, QPageLayout::Landscape, QPageLayout::Portrait}) {
            Job.SetOrientation(Wanted);
            EXPECT_EQ(Job.Orientation(), Wanted);
            // Checks the real shape as well, since the name of the orientation alone could be
            // right on paper that lies wrongly.
            EXPECT_EQ(Job.PageRect().width() > Job.PageRect().height(), Wanted == QPageLayout::Landscape);
        }
    }
}

TEST(PrintJob, AnUnfinishedEmptyOrFailedJobLeavesTheOldFile)
{
    // The old file contains "x", which is compared at the end.
    const TProjectFolder Folder({"out.pdf"});
    const TPrintContext Context(Dam);
    const auto Setup = Context.TablePageSetup({});
    {
        // Destroyed without Finish, so its page must be dropped.
        TPdfPrintJob Unfinished(Folder("out.pdf"));
        PrintTable(Unfinished, Setup, 1);
    }
    // Without Begin there is no page, and an empty job must not replace the file.
    TPdfPrintJob(Folder("out.pdf")).Finish();
    EXPECT_THROW(TPdfPrintJob(Folder("missing/out.pdf")).Begin(), EPrintJob);
    const auto Print = [&](const char* FileName) {
        TPdfPrintJob Job(Folder(FileName));
        PrintTable(Job, Setup, 1);
        Job.Finish();
    };
    // Succeeds once to learn the size of a complete file, from which the sizes of the full disks
    // follow.
    Print("whole.pdf");
    const qint64 Size = QFileInfo(Folder("whole.pdf")).size();
    // The disk fills up at different moments, from the first 1000 bytes to the last 100, so that
    // failures while drawing and while finishing are both met.
    for (const qint64 Room : {qint64(1000), Size / 4, Size / 2, 3 * Size / 4, Size - 100}) {
        const TFullDisk Full(Room);
        EXPECT_THROW(Print("out.pdf"), EPrintJob) << Room << " of " << Size;
    }
    EXPECT_EQ(Contents(Folder("out.pdf")), "x");
    // No half-written file may stay beside the two.
    EXPECT_EQ(Folder.Contents(), (QStringList{"out.pdf", "whole.pdf"}));
}

TEST(PrintJob, AReaderFindsTheWordsOfAPdfFile)
{
    const TProjectFolder Folder;
    // Some of these characters, such as 用, have twins among the radicals of Unicode that a font
    // may draw with the same glyph. The file must lead back to the ordinary character.
    const QString Words = "最大値 用力 长度 页 母 井戸";
    TPdfPrintJob Job(Folder("out.pdf"));
    Job.Begin();
    Job.Painter()->drawText(100, 100, "to me");
    Job.Painter()->drawText(100, 300, Words);
    // Another font, so that more than one map has to be right.
    QFont Bold;
    Bold.setBold(true);
    Job.Painter()->setFont(Bold);
    Job.Painter()->drawText(100, 500, "日"); // has a map of its own
    Job.Finish();
    // These are the codes of "t", "o", blank, "m" and "e". The blank has to be 0020, where a tab
    // would be 0009.
    EXPECT_THAT(Contents(Folder("out.pdf")).toStdString(), HasSubstr("[<0074> <006f> <0020> <006d> <0065> ]"))
        << "pdftotext shows tabs as blanks";
    // Without a font for Chinese there are no glyphs to read back.
    if (!QFontDatabase::families(QFontDatabase::SimplifiedChinese).isEmpty()) {
        EXPECT_EQ(PdfPages(Folder("out.pdf")).value(0).toStdString(), "to me " + Words.toStdString() + " 日");
    }
}

TEST(PrintJob, PagesBeginOnThePaperOfTheRegion)
{
    // Holds the current default, which applies to the whole program and must be restored for the
    // other tests.
    const QLocale Before;
    // Spanish occurs with both papers: the country decides and not the language.
    for (const auto& [Locale, Paper] : {std::pair("en_US", QPageSize::Letter),
                                        {"es_MX", QPageSize::Letter},
                                        {"es_AR", QPageSize::A4},
                                        {"ja_JP", QPageSize::A4}}) {
        QLocale::setDefault(QLocale(Locale));
        EXPECT_EQ(DefaultPageLayout().pageSize().id(), Paper) << Locale;
    }
    QLocale::setDefault(Before);
}

TEST(PlotFrame, LeavesTheContentItsArea)
{
    TSvkPlotFrame Frame(Dam);
    Frame.SetPlotFrameParameters({.PrinterResolution = 300, .PageSize = {3000, 2000}});
    // A margin of 83 on each side, hence 166 less in both directions.
    EXPECT_EQ(Frame.DrawFrame(ftDefaultPlotFrame), QRect(83, 83, 3000 - 166, 2000 - 166));
    // The frame takes 59 more inside the margin, and 319 at the bottom instead of 59. The height
    // is 2000 - 166 - 59 - 319 = 1456, so the content ends at 142 + 1456 = 1598.
    EXPECT_EQ(Frame.DrawFrame(ftPlotFrame), QRect(83 + 59, 83 + 59, 3000 - 284, 2000 - 166 - 59 - 319));
    // A table has its header on top: 260 of the 1500 are gone, and the full width remains.
    Frame.SetTableFrameParameters({.MultiplierY = 2, .PageSize = {1000, 1500}});
    EXPECT_EQ(Frame.DrawFrame(ftTableFrame), QRect(0, 260, 1000, 1240));

    for (const TFrameType Type : {ftDefaultPlotFrame, ftPlotFrame, ftTableFrame}) {
        // The other way round: the area for the content is given, and the frame has to adapt to it
        // exactly.
        Frame.SetTargetPlotSize(1000, 700, Type);
        EXPECT_EQ(Frame.GetPlotRect(Type).size(), QSize(1000, 700));
    }
    EXPECT_THROW(Frame.SetTargetPlotSize(0, 700, ftPlotFrame), EPlotFrameDimensions);
}

TEST(PlotFrame, DateAndStepAreWholeOnAPortraitPage)
{
    const TProjectFolder Folder;
    TPdfPrintJob Job(Folder("out.pdf"));
    Job.Begin();
    TSvkPlotFrame Frame(Dam);
    // Day and month both have two digits, which makes the short date as long as it gets.
    const QDate Date(2024, 12, 28);
    // Replaces the step 37 of the shared data with a wider number.
    Frame.SetStep(1234);
    Frame.SetPlotFrameParameters({.Date = Date,
                                  .PrinterResolution = Job.Resolution(),
                                  .PageSize = Job.PageRect().size(),
                                  .Canvas = Job.Painter()});
    Frame.DrawFrame(ftPlotFrame);
    Job.Finish();
    EXPECT_THAT(
        PdfPages(Folder("out.pdf")).value(0).toStdString(),
        AllOf(HasSubstr("1234"), HasSubstr(QLocale().toString(Date, QLocale::ShortFormat).toStdString())));
}

TEST(PlotFrame, NameOfATableIsWholeOnAPortraitPage)
{
    // Taken by value because the comparison below removes the blanks from it. The third name has a
    // long part without blanks, so breaking lines only at blanks isn't enough.
    for (QString Name :
         {"Calculation results, Consolidation, 200 days (6/19), Table of principal total stresses",
          "11 of 12 rows, Node-to-node anchor 2-1 (Lower row of anchors), Calculation results, Excavation to "
          "-8 m below the sheet pile wall [Phase_4] (4/137), Table of node-to-node anchors, envelope of N",
          "Plate 1-1, Calculation results, Excavation_to_8_m_below_the_sheet_pile_wall_with_a_lower_row_of_"
          "anchors_and_struts_(4/137), Table of bending moments"}) {
        const TProjectFolder Folder;
        TPdfPrintJob Job(Folder("out.pdf"));
        Job.Begin();
        // The job has begun, so this call draws the header onto the page.
        TPrintContext(Dam).TablePageSetup({.Output = Name})(Job);
        Job.Finish();
        // The label stands between two lines.
        const QString Page = PdfPages(Folder("out.pdf")).value(0).remove("Output ").remove(' ');
        // Blanks are ignored on both sides because a line break may stand in place of one or
        // inside a long word.
        EXPECT_THAT(Page.toStdString(), HasSubstr(Name.remove(' ').toStdString()));
    }
}

TEST(PlotFrame, ADescriptionEndsWithItsPhaseOnALandscapePage)
{
    const TProjectFolder Folder;
    TPdfPrintJob Job(Folder("out.pdf"));
    Job.SetOrientation(QPageLayout::Landscape);
    Job.Begin();
    const QString Text = "Cross section A-A*, Z = -2.5 m, Footing beside an anchored excavation, 3D, Safety";
    TPrintContext(Dam).DrawPlotPage(Job.Painter(), Job.PageRect().size(), Job.Resolution(),
                                    {.ProjectDescription = Text});
    Job.Finish();
    // Found as one piece, so the text is neither shortened nor broken into lines.
    EXPECT_THAT(PdfPages(Folder("out.pdf"))[0].toStdString(), HasSubstr(Text.toStdString()));
}

TEST(PlotFrame, TheThreePointsOfACutFitOnAPortraitPage)
{
    const TProjectFolder Folder;
    TPdfPrintJob Job(Folder("out.pdf"));
    Job.Begin();
    const QString Text = "Excavation to -8 m, Cross section A-A*, (12.125 / 10.375 / -13.625) - (40.125 / "
                         "10.875 / -13.625) - (12.375 / 24.125 / -2.875) m";
    TPrintContext(Dam).DrawPlotPage(Job.Painter(), Job.PageRect().size(), Job.Resolution(),
                                    {.ProjectDescription = Text});
    Job.Finish();
    // Line breaks count as blanks here. Only the end of the last point is looked for, since that
    // is what a lack of room would cut off.
    EXPECT_THAT(PdfPages(Folder("out.pdf"))[0].simplified().toStdString(), HasSubstr("-2.875) m"));
}

TEST(PlotFrame, FitsTheCompanyLogoIntoItsCell)
{
    TSvkPlotFrame Frame(Dam);
    // The cell is 650 by 200 at (80, 320), and logos keep their proportions at its left edge. 10 x
    // 10 grows 20 times until the height is used up. 130 x 10 grows 5 times to the full width and
    // is centred: 320 + (200 - 50) / 2 = 395. 1 x 100 would be only 2 wide at double size but gets
    // 25.
    const std::pair<QSize, QRect> Cases[] = {
        {{10, 10}, {80, 320, 200, 200}}, {{130, 10}, {80, 395, 650, 50}}, {{1, 100}, {80, 320, 25, 200}}};
    for (const auto& [Size, Area] : Cases) {
        // Nothing else in the frame has this colour, so the area found is the logo's.
        ASSERT_TRUE(WriteCompanyLogo(Filled(Size, Qt::magenta)));
        Frame.DoDrawCompanyLogo = true;
        EXPECT_EQ(AreaOf(Qt::magenta, Frame), Area);
    }

    // Ten bytes are too few for an image, but the file still exists.
    QFile::resize(GetCompanyBitmapFileName(), 10);
    EXPECT_FALSE(AreaOf(QColor("#c9a66b"), Frame).isEmpty()) << "a damaged file gives the program's logo";
    // The logo is stored outside the test, and later frames would show it.
    QFile::remove(GetCompanyBitmapFileName());
}

TEST(ProjectPrintSettings, GroupsShareOnlyDescriptionLogoAndRange)
{
    TPrintContext Context(Dam, "First");
    TPrintSettings& Table = Context.PrintSettings.Items(psgTable);
    TPrintSettings& Plot = Context.PrintSettings.Items(psgPlot);
    Table.SetPrintAllWindows(true);
    Table.SetDrawCompanyLogo(true);
    // Belongs to the table alone, so the plot must keep its frame.
    Table.SetDrawFrame(false);
    Table.SetDescription("Ignored");
    // Set after the table's own text and must win over it for the groups.
    Context.Description = "Second";

    EXPECT_TRUE(Plot.PrintAllWindows() && Plot.DrawCompanyLogo() && !Plot.DrawFrame());
    EXPECT_EQ(Table.Description(), "Second");
    // Shared values don't count here: the plot has a changed range and logo and still passes as
    // default, while the table has lost its frame.
    EXPECT_TRUE(Plot.IsDefault());
    EXPECT_FALSE(Table.IsDefault());
}
