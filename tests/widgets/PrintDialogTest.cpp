/*
 * Operates the print and file dialogs by the names of their buttons, while timers answer the modal
 * windows that block the test. What a user chooses goes into stored defaults, the logo file or the
 * project's settings, and a dialog opened afterwards shows what was kept. Print jobs are run as
 * far as the written PDF file. Logo, defaults and current printer outlive a dialog, so the fixture
 * removes the files, and tests that set a printer name clear it again.
 */
#include "printing/Logos.h"
#include "storage/settings/Settings.h"
#include "support/ModalUser.h"
#include "support/PdfText.h"
#include "support/ProjectFolder.h"
#include "widgets/print/LogoBox.h"
#include "widgets/print/OutputFileDialog.h"
#include "widgets/print/PrintCopyDialog.h"
#include "widgets/print/Printing.h"

#include <gmock/gmock.h>

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QTest>
#include <QTimer>

namespace {

class PrintDialog : public testing::Test
{
protected:
    // Removing a file that isn't there just returns false, so tests needn't have written all of
    // them.
    void TearDown() override
    {
        QFile::remove(GetCompanyBitmapFileName());
        for (const char* Mode : {"Print", "Copy", "Export"})
            QFile::remove(TSvkSettingsWithDefault::MakeDefaultSettingsFileName("Output", Mode, true));
    }
};

// The name must exist, since findChild returns null otherwise. Clicking a check box toggles it, so
// the outcome depends on the state in which the dialog opened.
void Click(QWidget& Dialog, const char* Name)
{
    Dialog.findChild<QAbstractButton*>(Name)->click();
}

// Answers the file dialog with FileName, or cancels it without one, and collects the messages that follow.
struct TUser
{
    explicit TUser(const QString& FileName)
    {
        // The dialog of the platform has no Qt widgets that could be found and filled in.
        QApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
        // The timer keeps looking, because it isn't known when the next window opens. It also runs
        // in the event loops of modal windows, and it holds this object's address, so the object
        // must stay where it is.
        QObject::connect(&Timer, &QTimer::timeout, [this, FileName] {
            if (auto* Box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget())) {
                // Texts are joined without a separator; comparing with one message also proves
                // that there was no second.
                Messages += Box->text();
                Box->accept();
            } else if (auto* Files = qobject_cast<QFileDialog*>(QApplication::activeModalWidget())) {
                Files->setOption(QFileDialog::DontConfirmOverwrite);
                Files->findChild<QLineEdit*>("fileNameEdit")->setText(FileName);
                // accept() is protected in QFileDialog but public in QDialog, hence the cast.
                FileName.isEmpty() ? Files->reject() : static_cast<QDialog*>(Files)->accept();
            }
        });
        Timer.start(5);
    }
    QTimer Timer;
    QString Messages;
};

TEST_F(PrintDialog, OpeningItNeverReplacesTheUsersLogo)
{
    TPrintCopyDialog First(nullptr);
    EXPECT_TRUE(First.PrintCompanyLogo());
    // Opening the dialog without a logo file creates one with the program's logo.
    EXPECT_EQ(ReadLogo(GetCompanyBitmapFileName()), SvkLogo());
    Click(First, "chkSetAsDefault"); // stores the program's logo for this mode
    Click(First, "btnPrint");

    QImage Own(30, 20, QImage::Format_RGB32);
    Own.fill(Qt::blue);
    TPrintCopyDialog(nullptr, {.Mode = pcExport}).SetCompanyLogo(Own);
    // Printing has a stored default by now and copying has none; in both cases the user's logo
    // must be shown and its file left alone.
    for (const TPrintCopyMode Mode : {pcPrint, pcCopy}) {
        const TPrintCopyDialog Dialog(nullptr, {.Mode = Mode});
        EXPECT_EQ(Dialog.findChild<QLabel*>("lbLogoSize")->text(), "30 x 20 pixels");
        EXPECT_EQ(ReadLogo(GetCompanyBitmapFileName()), Own);
    }

    TPrintCopyDialog Cancelled(nullptr);
    // A logo chosen in the dialog reaches the file only if the dialog isn't cancelled.
    Cancelled.findChild<TLogoBox*>()->ChooseLogo(SvkLogo());
    Click(Cancelled, "btnCancel");
    EXPECT_EQ(ReadLogo(GetCompanyBitmapFileName()), Own);

    // Ten bytes are no readable picture. The dialog then switches the logo off, and keeps the
    // damaged file instead of replacing it.
    QFile::resize(GetCompanyBitmapFileName(), 10);
    EXPECT_FALSE(TPrintCopyDialog(nullptr).PrintCompanyLogo());
    EXPECT_EQ(QFileInfo(GetCompanyBitmapFileName()).size(), 10);
}

TEST_F(PrintDialog, RemembersDefaultsPerModeAndOnlyWhenAsked)
{
    const TPrintCopyOptions Copy{.Mode = pcCopy, .Offered = {true, true, true}, .ShowTextScale = true};
    // The pass without storing has to come first: it shows that the second one starts from the
    // program's values.
    for (const bool SetAsDefault : {false, true}) {
        TPrintCopyDialog Dialog(nullptr, Copy);
        Click(Dialog, "chkPrintRulers");
        auto* Scale = Dialog.findChild<QLineEdit*>("edtTextScaling");
        Scale->selectAll();
        // 999 is above the limit and becomes 300.
        QTest::keyClicks(Scale, "999");
        if (SetAsDefault)
            Click(Dialog, "chkSetAsDefault");
        Click(Dialog, "btnPrint");
        EXPECT_EQ(Dialog.PrintRecord().FontScaling, 300);

        // After the first pass rulers are off and the scale is 150 again, after the second they
        // are on and 300.
        const TPrintRecord Next = TPrintCopyDialog(nullptr, Copy).PrintRecord();
        EXPECT_EQ(Next.PrintRulers, SetAsDefault);
        EXPECT_EQ(Next.FontScaling, SetAsDefault ? 300 : 150);
    }
    // The default stored for copying doesn't apply to exporting.
    EXPECT_FALSE(TPrintCopyDialog(nullptr, {.Mode = pcExport}).PrintRulers());
}

TEST_F(PrintDialog, TheUsersDefaultComesBeforeTheViewAndTheViewBeforeTheProgram)
{
    // Opens a dialog, touches nothing, and returns frame, title, legend and rulers in this order.
    const auto Choices = [](const TPlotElements& Offered, const TPlotElements& Shown) {
        const TPrintCopyDialog Dialog(nullptr, {.Offered = Offered, .Shown = Shown});
        return std::tuple(Dialog.PrintFrame(), Dialog.PrintTitle(), Dialog.PrintLegend(),
                          Dialog.PrintRulers());
    };
    // The values stand for title, legend and rulers. The frame isn't among the elements that a
    // plot offers.
    constexpr TPlotElements All{true, true, true}, NoLegend{true, false, true};
    // Nothing is stored yet, so the view decides about title, legend and rulers, while the frame
    // is on.
    EXPECT_EQ(Choices(All, {.Title = true, .Legend = true}), std::tuple(true, true, true, false));
    EXPECT_EQ(Choices(All, {.Rulers = true}), std::tuple(true, false, false, true));

    const auto SetAsDefault = [](const TPlotElements& Offered, std::initializer_list<const char*> Clicked) {
        TPrintCopyDialog Dialog(nullptr,
                                {.Offered = Offered, .Shown = {.Title = true, .Legend = Offered.Legend}});
        for (const char* Box : Clicked)
            Click(Dialog, Box);
        Click(Dialog, "chkSetAsDefault");
        Click(Dialog, "btnPrint");
    };
    // The clicks turn the frame off and the rulers on; the title was on and is stored so.
    SetAsDefault(NoLegend, {"chkPrintFrame", "chkPrintRulers"});
    // The title is on by the user's default though this view shows none. The legend wasn't offered
    // when the default was stored, so here the view decides.
    EXPECT_EQ(Choices(All, {.Legend = true}), std::tuple(false, true, true, true))
        << "A plot without a legend decided about the legends of others.";
    EXPECT_EQ(Choices(NoLegend, {}), std::tuple(false, true, false, true));
    // This dialog offers no elements, so storing its default must leave the earlier choices for
    // title and rulers as they were.
    SetAsDefault({}, {}); // a table
    EXPECT_EQ(Choices(All, {.Legend = true}), std::tuple(false, true, true, true));
}

TEST_F(PrintDialog, TheProjectRemembersWhatTheUserChangedAndNothingElse)
{
    TPrintSettings Settings;
    // Settings carries the choices from one call to the next: they are loaded before the clicks
    // and saved after printing.
    const auto Print = [&](const TPlotElements& Offered, const TPlotElements& Shown,
                           std::initializer_list<const char*> Clicked) {
        TPrintCopyDialog Dialog(nullptr, {.Offered = Offered, .Shown = Shown, .ShowPrintRange = true});
        Dialog.LoadSettings(Settings);
        for (const char* Box : Clicked)
            Click(Dialog, Box);
        Click(Dialog, "btnPrint");
        Dialog.SaveSettings(Settings);
        return std::tuple(Dialog.PrintFrame(), Dialog.PrintTitle(), Dialog.PrintLegend(),
                          Dialog.PrintRulers());
    };
    constexpr TPlotElements All{true, true, true}, NoLegend{.Title = true, .Rulers = true};
    EXPECT_EQ(Print(All, {.Title = true}, {}), std::tuple(true, true, false, false));
    EXPECT_TRUE(Settings.IsDefault()) << "another view has a legend";
    // Changes three things against what the dialog proposes: frame off, rulers on, and all
    // windows.
    Print(All, {.Title = true, .Legend = true}, {"chkPrintFrame", "chkPrintRulers", "rbPrintAllWindows"});
    EXPECT_EQ(Print(All, {.Title = true, .Legend = true}, {}), std::tuple(false, true, true, true));
    EXPECT_TRUE(Settings.PrintAllWindows());
    // The frame opens switched off, as remembered, so the click turns it on. Rulers come from the
    // project though the view shows none; the title was never changed, so it follows the view.
    EXPECT_EQ(Print(NoLegend, {}, {"chkPrintFrame"}), std::tuple(true, false, false, true));
    // The legend was missing from the last plot, which must not count as switching it off.
    EXPECT_EQ(Print(All, {.Legend = true}, {}), std::tuple(true, false, true, true));
}

TEST_F(PrintDialog, AHiddenRangeIsNeverAllWindows)
{
    // ShowPrintRange isn't set, so the user couldn't see that all windows would be printed.
    TPrintCopyDialog Dialog(nullptr, {.Mode = pcCopy});
    Dialog.SetPrintRange(prAllWindows);
    EXPECT_EQ(Dialog.PrintRange(), prActiveWindow);
}

TEST_F(PrintDialog, SetupChoosesThePaperOfPdfFilesWithAndWithoutAPrinter)
{
    const TProjectFolder Folder;
    // Without a printer name the output goes to a PDF file.
    CurrentPrinterSetup().PrinterName.clear();
    for (const auto& [Paper, Height] : {std::pair{"A3", 420}, {"A4", 297}}) {
        {
            // The block ends this user before the next one begins to answer windows.
            TModalUser User;
            User.Expect<QDialog>([Name = Paper](QDialog& Dialog) {
                Dialog.findChild<QComboBox*>("pageSizeCombo")->setCurrentText(Name);
                Dialog.accept();
            });
            TPrintCopyDialog Dialog(nullptr);
            Click(Dialog, "btnSetup");
        }
        const TUser User(Folder("out.pdf"));
        RunPrintJob(nullptr, "Dam", [Length = Height](TPrintJob& Job) {
            // Pixels divided by dots per inch and multiplied by 25.4 give millimetres. A3 is 420
            // high and leaves 400 within its margins, A4 is 297 and leaves 277.
            EXPECT_NEAR(Job.PageRect().height() * 25.4 / Job.Resolution(), Length - 20, 0.5);
        });
    }
}

TEST_F(PrintDialog, ACancelledSetupChoosesNoPrinter)
{
    CurrentPrinterSetup().PrinterName = "Unplugged"; // the dialog offers the PDF file in its place
    TModalUser User;
    User.Expect<QDialog>([](QDialog& Setup) { Setup.reject(); });
    TPrintCopyDialog Dialog(nullptr);
    Click(Dialog, "btnSetup");
    Click(Dialog, "btnCancel");
    // What the setup dialog showed instead must not be taken over when it is rejected.
    EXPECT_EQ(CurrentPrinterSetup().PrinterName, "Unplugged");
    CurrentPrinterSetup().PrinterName.clear();
}

TEST(OutputFileDialog, TheNameGetsTheSuffixOfWhatTheFileHolds)
{
    const TProjectFolder Folder({"Wall 2.5 m.pdf"});
    TModalUser User;
    const auto Ask = [&](const QString& Name) {
        User.Expect<QFileDialog>([&](QFileDialog& Dialog) {
            Dialog.findChild<QLineEdit*>("fileNameEdit")->setText(Folder(Name));
            static_cast<QDialog&>(Dialog).accept();
            // A refused name leaves the dialog open, and without this the test would wait in it
            // forever. Ask then returns an empty name.
            if (Dialog.isVisible())
                static_cast<QDialog&>(Dialog).reject();
        });
        // PDF is the one type on offer, and "ai" is a further suffix that is accepted as typed.
        return AskOutputFileName(nullptr, {"Print", {{"PDF files (*.pdf)", "pdf"}}, {"ai"}}, "Dam");
    };
    // Only a known suffix counts, in upper or lower case. The ".2" of "Phase 1.2" and the ".png"
    // are parts of the name and get ".pdf" behind them, while a dot at the end is used for the
    // suffix.
    const std::pair<const char*, const char*> Rows[] = {
        {"Dam", "Dam.pdf"},     {"Dam.", "Dam.pdf"},        {"Phase 1.2", "Phase 1.2.pdf"},
        {"Dam.PDF", "Dam.PDF"}, {"Dam.png", "Dam.png.pdf"}, {"Dam.ai", "Dam.ai"}};
    for (const auto& [Typed, Chosen] : Rows)
        EXPECT_EQ(Ask(Typed), Folder(Chosen));
    // The check for an existing file has to use the completed name, as the typed one doesn't
    // exist.
    EXPECT_EQ(Ask("Wall 2.5 m"), "");
    EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("Wall 2.5 m.pdf already exists"));
}

TEST(OutputFileDialog, TheChosenTypeDecidesAboutTheSuffix)
{
    TOutputFileDialog Dialog(
        nullptr, {"Export", {{"Text (*.TXT)", "TXT"}, {"Tables (*.tsv)", "tsv"}}, {"dat"}}, QDir::tempPath());
    const auto Complete = [&](const QString& Name) { return Dialog.CompleteName(Name).toStdString(); };
    EXPECT_EQ(Complete("Wall"), "Wall.TXT");
    EXPECT_EQ(Complete("Wall.tsv"), "Wall.tsv");
    EXPECT_EQ(Complete("Wall.csv"), "Wall.csv.TXT") << "spreadsheets expect commas there";
    Dialog.selectNameFilter("Tables (*.tsv)");
    EXPECT_EQ(Complete("Wall"), "Wall.tsv");
    // The suffix of the other type is replaced, whereas the unknown ".csv" above was kept as part
    // of the name.
    EXPECT_EQ(Complete("Wall.TXT"), "Wall.tsv") << "the proposed name";
    EXPECT_EQ(Complete("Wall.dat"), "Wall.dat");
}

// Qt selects each folder of a path while it is typed.
TEST(OutputFileDialog, SavesInAFolderWhosePathIsTyped)
{
    // The file is there so that the folder "a" exists.
    const TProjectFolder Folder({"a/Dam.txt"});
    TOutputFileDialog Dialog(nullptr, {"Export", {{"Text (*.txt)", "txt"}}}, Folder("a"));
    Dialog.show();
    auto* Name = Dialog.findChild<QLineEdit*>("fileNameEdit");
    Name->clear();
    // Single key strokes make the dialog react to each part of the path, which setText would do
    // just once.
    QTest::keyClicks(Name, Folder("a/Wall"));
    static_cast<QDialog&>(Dialog).accept();
    EXPECT_FALSE(Dialog.isVisible());
    // The folder "a" must not have been taken as the selection in place of the file.
    EXPECT_EQ(Dialog.selectedFiles(), QStringList(Folder("a/Wall.txt")));
}

TEST(RunPrintJob, WritesThePdfOrLeavesTheOldFileAndSaysSo)
{
    CurrentPrinterSetup().PrinterName.clear();
    const TProjectFolder Folder({"out.pdf"});
    const auto PrintPage = [](TPrintJob& Job) {
        // 297 mm less 20 mm for the margins.
        EXPECT_NEAR(Job.PageRect().height() * 25.4 / Job.Resolution(), 277, 0.5) << "A4 with its margins";
        Job.Begin();
        Job.Painter()->drawText(100, 100, "Settlements");
        Job.End();
    };
    const auto ThenThrow = [&](auto Error) {
        // Copies are captured because the returned function is called after Error has gone. It
        // draws a page before it throws, so the failure comes when output has already been made.
        return [=](TPrintJob& Job) {
            PrintPage(Job);
            throw Error;
        };
    };
    const std::pair<std::function<void(TPrintJob&)>, const char*> Failures[] = {
        {ThenThrow(ESvkException("Step 3 is damaged.")), "Step 3 is damaged."},
        {[](TPrintJob&) {}, "There is nothing to print."}};
    for (const auto& [Print, Message] : Failures) {
        const TUser User(Folder("out.pdf"));
        EXPECT_FALSE(RunPrintJob(nullptr, "Dam", Print));
        EXPECT_EQ(User.Messages, Message + QString("\n\nThe existing file was left as it was."));
        // The old file is one byte long, so its size shows whether it was touched.
        EXPECT_EQ(QFileInfo(Folder("out.pdf")).size(), 1);
    }
    {
        // An empty name makes TUser cancel the file dialog, and the job must then not even be
        // called.
        const TUser Cancels({});
        EXPECT_FALSE(RunPrintJob(nullptr, "Dam", [](TPrintJob&) { FAIL(); }));
    }
    {
        const TUser CancelsLater(Folder("out.pdf"));
        EXPECT_FALSE(RunPrintJob(nullptr, "Dam", ThenThrow(EPrintCancelled())));
        // Cancelling is the user's own wish and needs no message, unlike the failures above.
        EXPECT_EQ(CancelsLater.Messages, "");
        EXPECT_EQ(QFileInfo(Folder("out.pdf")).size(), 1);
    }
    const TUser User(Folder("out"));
    EXPECT_TRUE(RunPrintJob(nullptr, "Dam", PrintPage));
    EXPECT_EQ(PdfPages(Folder("out.pdf")), QStringList{"Settlements"});
    // Nothing else, such as a temporary file, stays in the folder.
    EXPECT_EQ(Folder.Contents(), QStringList{"out.pdf"});

    CurrentPrinterSetup().PrinterName = "Unplugged";
    EXPECT_FALSE(RunPrintJob(nullptr, "Dam", PrintPage));
    // User is still answering windows. The exact text also shows that the successful job before
    // gave no message.
    EXPECT_EQ(User.Messages, "The printer \"Unplugged\" is not available.");
    CurrentPrinterSetup().PrinterName.clear();
}

} // namespace
