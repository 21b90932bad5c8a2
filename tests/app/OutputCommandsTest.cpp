#include "MainWindowFixture.h"
#include "catalogue/ReportCatalogue.h"
#include "support/AviFile.h"
#include "support/HasMatch.h"
#include "support/PdfText.h"
#include "views/animation/AnimationNotification.h"
#include "views/animation/AnimationSettingsDialog.h"
#include "views/window/FrmVisualization.h"
#include "widgets/ValueEdit.h"
#include "widgets/print/PrintCopyDialog.h"
#include "widgets/print/Printing.h"
#include "windows/steps/SelectSteps.h"

#include <QCheckBox>
#include <QClipboard>
#include <QFileDialog>
#include <QLineEdit>

// Animations, printing all windows, and the Help menu.

using testing::AllOf;
using testing::HasSubstr;

namespace {

class OutputCommands : public TMainWindowFixture
{
protected:
    // Fills in the settings for a small video, and accepts them.
    void ExpectSettings(const std::function<void(TFrmAnimationSettings&)>& Change = {})
    {
        User.Expect<TFrmAnimationSettings>([=, this](TFrmAnimationSettings& Dialog) {
            Dialog.findChild<TSvkValueEdit*>("edWidth")->SetValue(200);
            Dialog.findChild<QLineEdit*>("edFilename")->setText(Folder("new/video"));
            if (Change)
                Change(Dialog);
            Dialog.accept();
        });
    }
    void ExpectRecording()
    {
        User.Expect<TFrmAnimationNotification>([](QDialog&) {});
    }
    int RecordedFrames()
    {
        EXPECT_THAT(User.TakeMessages(), HasSubstr("finished and saved as \n" + AsShown(Video)));
        return int(TAviFile(Video).Frames.size());
    }

    const QString Video = Folder("new/video.avi");
};

TEST_F(OutputCommands, AnAnimationHasTheChosenStepsAndCancelKeepsTheFormerOne)
{
    const TOutputProjectManager& Project = Open(skFooting, "2d")->Manager;
    const TPlotWorld& World = dynamic_cast<TFrmVisualization&>(*Form.ActiveView()).Document().PlotWorld();
    ASSERT_TRUE(QTest::qWaitFor([&] { return World.DrawingWidth() > 0; }));
    int Height = 0;
    ExpectSettings([&](TFrmAnimationSettings& Dialog) {
        Height = qRound(200 / World.Aspect());
        EXPECT_FALSE(Dialog.findChild<QCheckBox*>("cbRotateCamera"));
        Dialog.findChild<TSvkValueEdit*>("edSpeed")->SetValue(4);
        Dialog.findChild<TFrameSelectSteps*>()->SelectPhases();
    });
    ExpectRecording();
    Run("mnuCreateAnimation");
    EXPECT_EQ(RecordedFrames(), Project.PhaseList().Count());
    const TAviFile First(Video);
    EXPECT_EQ(First.Number("strh", 5), 250);
    EXPECT_NEAR(First.Number("strf", 2), Height, 2);

    ExpectSettings([&](TFrmAnimationSettings& Dialog) {
        EXPECT_EQ(Dialog.findChild<TSvkValueEdit*>("edSpeed")->Value(), 4);
        EXPECT_EQ(std::ssize(Dialog.Job().StepList), Project.PhaseList().Count());
    });
    User.ExpectAndClick("Yes"); // replace it
    User.ExpectAndClick<TFrmAnimationNotification>("Cancel");
    Run("mnuCreateAnimation");
    EXPECT_THAT(User.TakeMessages(), AllOf(HasSubstr("was cancelled"), HasSubstr("left as it was")));
    EXPECT_TRUE(TAviFile(Video).Bytes == First.Bytes);

    // Another window has another size, which only a typed one replaces.
    const auto KeptWidth = [](int Width, const QSize& Window) {
        TAnimationSettings{.ImageWidth = Width, .ImageHeight = 300}.WriteToRegistry(Window);
        TAnimationSettings Next{.ImageWidth = 1000};
        Next.ReadFromRegistry();
        return Next.ImageWidth;
    };
    EXPECT_EQ(KeptWidth(400, {800, 600}), 400);
    EXPECT_EQ(KeptWidth(400, {400, 300}), 1000);
    EXPECT_EQ(QDir(Folder("new")).entryList(QDir::Files | QDir::Hidden).size(), 1);
}

TEST_F(OutputCommands, AMeshTurnsAndAPreviewRunsThroughItsPhases)
{
    const QString File = Write(skBlock, "3d");
    ASSERT_TRUE(Form.Opener().LoadProject({File, 0, catGeneratedMesh}));
    EXPECT_FALSE(Form.findChild<QAction*>("mnuCreateAnimation")->isVisible());
    ExpectSettings([](QDialog& Dialog) { Dialog.findChild<TSvkValueEdit*>("edRotationSteps")->SetValue(3); });
    ExpectRecording();
    Run("CreateAnimation");
    EXPECT_EQ(RecordedFrames(), 3);
    TAnimationSettings Kept;
    Kept.ReadFromRegistry();
    EXPECT_FALSE(Kept.RotateCamera) << "the user has not chosen that for results";

    Form.CloseAllProjects();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    QFile::remove(Video);
    const TOpenProject* Preview = Form.Opener().LoadProject({Write(skFooting, "2d"), 1, catPreview});
    ASSERT_TRUE(Preview);
    ExpectSettings();
    ExpectRecording();
    Run("CreateAnimation");
    EXPECT_EQ(RecordedFrames(), Preview->Manager.PhaseList().Count());
    const TAviFile Phases(Video);
    EXPECT_TRUE(Phases.Frames.front() != Phases.Frames.back());
}

TEST_F(OutputCommands, AllWindowsPrintIntoOneFileEachWithTheLayoutThatSuitsIt)
{
    Open(skBlock, "3d");
    TOutputProjectManager& Slope = Open(skSlope, "slope")->Manager;
    CurrentPrinterSetup().PrinterName.clear();
    const auto PrintAll = [this](const QString& File, const TPlotElements& Layout) {
        User.Expect<TPrintCopyDialog>([&](TPrintCopyDialog& Dialog) {
            Dialog.SetPrintRange(prAllWindows);
            Dialog.CheckLayoutControls(Layout);
            Dialog.CheckFrameOptionsControls(true, false);
            Dialog.SetProjectDescription(Dialog.ProjectDescription() + ", Rev. B");
            Dialog.accept();
        });
        User.Expect<QFileDialog>([&](QDialog& Dialog) {
            Dialog.findChild<QLineEdit*>()->setText(Folder(File));
            Dialog.accept();
        });
        Run("mnuPrint");
        return PdfPages(Folder(File));
    };
    const QStringList WithRulers = PrintAll("rulers.pdf", {true, true, true});
    ASSERT_EQ(WithRulers.size(), 2);
    EXPECT_TRUE(!WithRulers[0].contains("Canal") && WithRulers[1].contains("Canal")) << "the description";
    EXPECT_EQ(WithRulers.filter("Rev. B").size(), 2);

    // The dialog of a table asks about no layout. Of all tables, only that one is printed.
    Form.ViewFactory().AddModelTableView(Slope, ReportCatalogue()[riTotalDisplacements], {});
    Form.ViewFactory().AddModelTableView(Slope, ReportCatalogue()[riDeformedMesh], std::vector<int>{0});
    ASSERT_FALSE(Form.ActiveView()->IsPlot());
    const QStringList AsShown = PrintAll("shown.pdf", {});
    ASSERT_EQ(AsShown.size(), 3);
    EXPECT_THAT(AsShown[2].toStdString(), AllOf(HasSubstr("Table of"), HasSubstr("canal, Rev. B")));
    EXPECT_THAT(AsShown[0].toStdString(), AllOf(HasSubstr("Footing3D"), HasSubstr("Deformed mesh")));
    EXPECT_THAT(AsShown[1].toStdString(), AllOf(HasSubstr("Deformed mesh"), HasSubstr("[m]")));

    EXPECT_EQ(WithRulers[0].toStdString(), AsShown[0].toStdString()) << "a perspective has no rulers";
    EXPECT_GT(WithRulers[1].size(), AsShown[1].size());
    User.TakeMessages(); // about landscape, unless a former test has agreed to that
}

TEST_F(OutputCommands, TheNextPrintOfTheProjectBeginsWithTheLastChoices)
{
    TOutputProjectManager& Project = Open(skFooting, "2d")->Manager;
    const auto Copy = [this](const std::function<void(TPrintCopyDialog&)>& Do) {
        User.Expect<TPrintCopyDialog>([&](TPrintCopyDialog& Dialog) {
            Do(Dialog);
            Dialog.accept();
        });
        Run("mnuCopyToClipboard");
    };
    bool HasRulers = false;
    Copy([&](TPrintCopyDialog& Dialog) {
        HasRulers = !Dialog.PrintRulers();
        Dialog.findChild<QCheckBox*>("chkPrintRulers")->setChecked(HasRulers);
        Dialog.SetPrintFrame(false);
    });
    const std::pair<const char*, std::function<void()>> Events[] = {
        {"nothing", [] {}},
        {"another phase", [&] { ASSERT_EQ(Project.SetPhase(1), ceNone); }},
        {"another window", [&] { Form.ViewFactory().AddModelView(Project); }}};
    for (const auto& [Name, Happen] : Events) {
        Happen();
        Copy([&](TPrintCopyDialog& Dialog) {
            EXPECT_EQ(std::pair(Dialog.PrintFrame(), Dialog.PrintRulers()), std::pair(false, HasRulers))
                << Name;
        });
    }
    User.TakeMessages(); // "Busy..."
}

TEST_F(OutputCommands, AnExportedImageHasItsSizeAndAFailureIsReported)
{
    Open(skFooting, "2d");
    for (const bool IsWritable : {true, false}) {
        const QString File = Folder(IsWritable ? "plot.PNG" : "gone/plot.PNG");
        ASSERT_TRUE(QDir().mkpath(Folder("gone")));
        User.Expect<TPrintCopyDialog>([](QDialog& Dialog) { Dialog.accept(); });
        User.Expect<QFileDialog>([&](QDialog& Dialog) {
            Dialog.findChild<QLineEdit*>()->setText(File);
            Dialog.accept();
            QDir().rmdir(Folder("gone"));
        });
        Run("mnuExportToFile");
        EXPECT_EQ(QImage(File).size(), IsWritable ? QSize(1800, 1250) : QSize(0, 0));
    }
    EXPECT_THAT(User.TakeMessages(), HasSubstr("Problem exporting image."));
}

TEST_F(OutputCommands, WhatIsNotInstalledGivesAPlainMessage)
{
    Open(skFooting, "2d");
    EXPECT_FALSE(Form.findChild<QAction*>("btnInput")->isVisible());
    TSettingsStore::User().WriteString("Output\\Input program files", ".Q2DX", "no such program");
    Form.ViewFactory().AddModelView(Form.ActiveProject()->Manager);
    for (const auto& [Command, Message] :
         {std::pair{"mnuManuals", AsShown("Manuals/English/Contents.pdf was not found")},
          {"mnuInstructionMovies", "No web address"},
          {"mnuWebSite", "No web address"},
          {"btnInput", "input program is not installed"}}) {
        Run(Command);
        EXPECT_THAT(User.TakeMessages(), HasSubstr(Message));
    }
}

TEST_F(OutputCommands, TheGraphicsCardReportGoesToTheClipboard)
{
    TSettingsStore::User().WriteString("Output\\Addresses", "Support", "help@example.org");
    QTest::keyClick(Form.windowHandle(), Qt::Key_G, Qt::ControlModifier | Qt::AltModifier);
    EXPECT_THAT(User.TakeMessages(),
                HasSubstr("copied to the clipboard.\nPlease send it to help@example.org."));
    EXPECT_THAT(QGuiApplication::clipboard()->text().toStdString(),
                AllOf(HasSubstr("=====\nUsed settings:\nAA mode = "), HasSubstr("Card support:\nSupportVBO"),
                      HasMatch("\nOpenGL: [0-9]")));
}

} // namespace
