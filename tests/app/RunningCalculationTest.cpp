/*
 * Tests how the main window follows a calculation that is still running. SetUp moves the step
 * files of a sample out of its data folder, and each call of Calculate brings the next one back
 * and logs it, so a test decides when a step appears. The tests then act through menu commands,
 * dialogs and requests from the input program, and many end with ExpectResultsOf, which compares
 * what the open project reads with the closed-form solution. The last ones delete the project's
 * folder while it is open to see what is kept, asked and cleaned up.
 */
#include "MainWindowFixture.h"
#include "app/opening/FileRequester.h"
#include "charts/ChartWindow.h"
#include "curves/CurvesManager.h"
#include "curves/GraphList.h"
#include "documents/animation/Animation.h"
#include "loading/projects/KernelLogFile.h"
#include "report/ReportRun.h"
#include "results/ResultQuery.h"
#include "samples/ClosedForm.h"
#include "storage/blocks/BinaryFile.h"
#include "storage/project/IOCommunicationData.h"
#include "support/AviFile.h"
#include "views/window/FrmVisualization.h"
#include "widgets/chart/SorvikChart.h"

#include <QComboBox>
#include <QDirIterator>
#include <QFileDialog>
#include <QLineEdit>

// Plays the kernel: the steps of a sample appear one by one while their project is open.
class RunningCalculation : public TMainWindowFixture
{
protected:
    // Ends with step 1 calculated and the project open on it. The step files are parked under bare
    // numbers, so Footing.002 becomes 2, and Calculate fetches them from there, which is why the
    // loop has to come first.
    void SetUp() override
    {
        for (int Step = 1; Step <= Drawn.LastStep(); ++Step)
            ASSERT_TRUE(QFile::rename(StepFile(Step), Folder(QString::number(Step))));
        TBinaryFile Control;
        Control.SetIntValue("GENERAL", 0, 1); // the phase
        Control.SaveAsBinary(Data + "/Footing.001.CXX");
        Calculate();
        Opened = Form.Opener().LoadProject({File, -1, catPreviewIntermediateResults});
        ASSERT_TRUE(Opened);
    }
    QString StepFile(int Step) const { return Data + QString::asprintf("/Footing.%03d", Step); }
    void Calculate()
    {
        // The log tells how far the calculation is: with 2 steps logged, file 3 comes back and
        // AddStep gets 2. The file must be in place before its entry, because a logged step counts
        // as finished. The rename fails once the sample has no parked step left.
        TKernelLogFile Log(Data + "/Footing.LOG");
        const int Done = Log.GetStepsCount();
        ASSERT_TRUE(QFile::rename(Folder(QString::number(Done + 1)), StepFile(Done + 1)));
        ASSERT_TRUE(Log.AddStep(Done, 1, false));
    }
    // Looks at one value only, the smoothed Y displacement at the first node of element 0, which
    // is enough to tell the steps apart. ASSERT_TRUE leaves just this helper, so the calling test
    // goes on after it.
    void ExpectResultsOf(int Step) const
    {
        TProjectManager& Project = Opened->Manager;
        EXPECT_EQ(Project.Step(), Step);
        ASSERT_TRUE(Project.PrepareResultData({ctUy}));
        const TMesh& Mesh = Project.DataModel().Mesh;
        std::vector<double> Values(Mesh.ElementType().NrNodes);
        TResultQuery(Project.ResultData(), ctUy, {.IsSmoothed = true}).ElementValues(nspNode, 0, Values);
        const TSvkPoint Node = Mesh.Coords()[Mesh.ElementNodes(0)[0]];
        EXPECT_NEAR(Values[0], TClosedForm(Drawn, Step).TotalDisplacement(Node).Y, 1e-12) << Step;
    }
    QComboBox& Steps() const { return *Form.findChild<QComboBox*>("cbSteps"); }

    const TSampleModel Drawn{skFooting};
    const QString File = Write(skFooting, "run"), Data = Folder("run/Footing.Q2DXDAT");
    // Closing or loading projects can leave this pointing to one that is gone, so a test that does
    // so fetches it anew or stops using it.
    TOpenProject* Opened = nullptr;
};

TEST_F(RunningCalculation, NewStepsCanBeShownAsTheyAreLogged)
{
    ExpectResultsOf(1);
    Run("mnuNextStep");
    ExpectResultsOf(1);

    Calculate();
    Run("mnuNextStep");
    ExpectResultsOf(2);

    // The kernel is still writing step 4: it is not in the log.
    Calculate();
    Folder.Write("run/Footing.Q2DXDAT/Footing.004", "half");
    // Once opened, the list must hold steps 1 to 3, while step 2, at index 1, stays the current
    // one.
    Steps().showPopup();
    Steps().hidePopup();
    EXPECT_EQ(Steps().count(), 3);
    EXPECT_EQ(Steps().currentIndex(), 1);
    Run("mnuNextStep");
    Run("mnuNextStep");
    ExpectResultsOf(3);
    Run("mnuPreviousStep");
    ExpectResultsOf(2);
}

TEST_F(RunningCalculation, AChartGetsTheNewSteps)
{
    TOutputProjectManager& Project = Opened->Manager;
    Project.CurvesManager().CreateChartFromDisplaytype(Project.DataModel().Mesh.Node(0), ctUy);
    const auto& Chart = dynamic_cast<TChartWindow&>(*Form.ActiveView()).ChartWidget();
    EXPECT_EQ(Chart.Chart().Series.at(0).Points.size(), 1);
    Calculate();
    Run("mnuNextStep");
    EXPECT_EQ(Chart.Chart().Series.at(0).Points.size(), 2);
}

TEST_F(RunningCalculation, APhaseThatIsStartedAgainIsAnotherCalculation)
{
    Calculate();
    Run("mnuNextStep");
    EXPECT_EQ(Opened->Manager.State(), TProjectState::Same);
    Folder.Write("run/Footing.Q2DXDAT/Footing.LOG", ""); // the kernel is writing it
    EXPECT_EQ(Opened->Manager.State(), TProjectState::Same);
    Opened->Manager.ReloadPhaseData();
    EXPECT_EQ(Opened->Manager.ExistingSteps().size(), 2);
    TKernelLogFile Log(Data + "/Footing.LOG");
    // The log now has an entry again, but only one where two steps were known, and that must count
    // as a change, unlike the empty log above.
    ASSERT_TRUE(Log.RemoveAllSteps());
    ASSERT_TRUE(Log.AddStep(0, 1, false));
    EXPECT_EQ(Opened->Manager.State(), TProjectState::Modified);
}

TEST_F(RunningCalculation, BeforeItsFirstStepThereIsOneMessage)
{
    Form.CloseAllProjects();
    ASSERT_TRUE(TKernelLogFile(Data + "/Footing.LOG").RemoveAllSteps());
    TIOCommunicationData Request;
    Request.CallType = 13;
    Request.ProjectName = File;
    Form.InputProgram().OnInputProgramRequest(Request);
    EXPECT_EQ(User.TakeMessages(),
              "Preview intermediate results: The calculation has not finished its first step yet.");
}

TEST_F(RunningCalculation, EachLookShowsItsLatestStepInTheSamePlace)
{
    TIOCommunicationData Request;
    Request.CallType = 13;
    Request.ProjectName = File;
    // SetUp left one step, so the passes add step 2 and step 3. Opened is fetched again each time
    // because the request may have put another project object in the old one's place.
    for (const int Step : {2, 3}) {
        Calculate();
        Form.InputProgram().OnInputProgramRequest(Request);
        ASSERT_EQ(Form.Projects().Count(), 1) << User.TakeMessages();
        Opened = Form.Projects().Last();
        EXPECT_EQ(Opened->Views.Count(), 1);
        ExpectResultsOf(Step);
    }
}

TEST_F(RunningCalculation, IsNotCalledGoneWhenTheUserCancels)
{
    Form.CloseAllProjects();
    TIOCommunicationData Request;
    Request.CallType = 13;
    Request.ProjectName = File;
    const TCanceller Canceller;
    Form.InputProgram().OnInputProgramRequest(Request);
    EXPECT_TRUE(Form.Projects().IsEmpty());
    EXPECT_EQ(User.TakeMessages(), "");
}

TEST_F(RunningCalculation, AReportIsNotDisturbedByNewSteps)
{
    Calculate();
    Run("mnuNextStep");
    TRootReportBuilderNode Root;
    TReportResultData Report;
    Report.Steps = {1};
    // Step 3 arrives after the report was set up for step 1 and while step 2 is shown; neither may
    // move on to it.
    Calculate();
    EXPECT_TRUE(WriteReport(Opened->Manager, Root, Report, rtExport));
    EXPECT_EQ(Report.Problems.join('|'), "");
    ExpectResultsOf(2);
}

TEST_F(RunningCalculation, AnAnimationIsNotDisturbedByNewSteps)
{
    Calculate();
    Run("mnuNextStep");
    const TAnimationJob Job{.AnimationFilename = Folder("run.avi"),
                            .Format = TAviFormat{200, 150},
                            .StepList = Opened->Manager.ExistingSteps()};
    // The list was fixed at steps 1 and 2 before recording. What the callback adds meanwhile must
    // not lengthen the video, and afterwards the project must be at step 2 again.
    RecordAnimation(dynamic_cast<TFrmVisualization&>(*Form.ActiveView()).Document(), Job,
                    {.OnFrame = [this](const QImage&) { Calculate(); }});
    const TAviFile Video(Job.AnimationFilename);
    ASSERT_EQ(Video.Frames.size(), 2);
    EXPECT_TRUE(Video.Frames[0] != Video.Frames[1]);
    ExpectResultsOf(2);
}

TEST_F(RunningCalculation, TheNextProjectIsSoughtBesideItNotInItsDataFolder)
{
    ASSERT_TRUE(QFile::copy(File, Data + "/Footing.Q2DX")); // as many projects have it
    Form.CloseAllProjects();
    ASSERT_TRUE(Form.Opener().LoadProject({File, -1, catPreviewIntermediateResults}));
    // Prepared before the click, because the dialog is modal and the handler must be waiting when
    // it opens.
    User.Expect<TProjectFileDialog>([this](TProjectFileDialog& Dialog) {
        EXPECT_EQ(Dialog.directory().path().toStdString(), Folder("run").toStdString());
        Dialog.reject();
    });
    Form.Opener().OnOpenProjectClick();
}

TEST_F(RunningCalculation, WhenItsFolderGoesTheUserIsAskedOnceAndKeepsTheStep)
{
    Calculate();
    Run("mnuNextStep");
    ASSERT_TRUE(QDir(Folder("run")).removeRecursively());
    // Only one answer is prepared. The wait lets the program notice the loss and ask by itself;
    // the explicit check after it must then not ask again.
    User.ExpectAndClick("No");
    ASSERT_TRUE(QTest::qWaitFor([&] { return Opened->IgnoreMissingIntermediateResults; }));
    Form.InputProgram().CheckIntermediateResults();
    Run("mnuNextStep");
    ExpectResultsOf(2);
    EXPECT_TRUE(Opened->Manager.PrepareResultData({ctSigxxE})) << "The private copy of the step is not used.";
    EXPECT_THAT(Opened->Manager.GetPhaseStepDescription().toStdString(), testing::EndsWith("(1/2)"));
}

TEST_F(RunningCalculation, WhatWasSavedInItsFolderCanBeSavedElsewhere)
{
    TGraph Graph;
    Graph.Settings.ChartTitle = "Settlement";
    Opened->Manager.CurvesManager().PrepareGraphs().Save(Graph);
    // The file may appear only after Save has returned, so the folder must not be deleted before
    // this holds.
    const auto IsSaved = [&] {
        return QFile::exists(Opened->Manager.ProjectDir().Charts(TProjectDir::fuWrite));
    };
    ASSERT_TRUE(QTest::qWaitFor(IsSaved));
    QTest::qWait(10); // until the program knows

    ASSERT_TRUE(QDir(Folder("run")).removeRecursively());
    ASSERT_TRUE(QDir().mkpath(Folder("other")));
    User.ExpectAndClick("Yes");
    User.ExpectAndClick("Save elsewhere...");
    User.Expect<QFileDialog>([this](QDialog& Dialog) {
        Dialog.findChild<QLineEdit*>("fileNameEdit")->setText(Folder("other"));
        Dialog.accept();
    });
    EXPECT_TRUE(WaitForProjects(0));
    EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("The files were saved in"));
    QDirIterator Copies(Folder("other"), {"*.GXL.*xml"}, QDir::Files, QDirIterator::Subdirectories);
    ASSERT_TRUE(Copies.hasNext());
    QFile Charts(Copies.next());
    EXPECT_TRUE(Charts.open(QIODevice::ReadOnly) && Charts.readAll().contains("Settlement"));
}

TEST_F(RunningCalculation, ClosingItAfterItsFolderHasGoneLeavesNoCopies)
{
    // Read now, since Opened cannot be used after closing. In the condition below the comparison
    // comes first, so the folder is deleted only if the project works on copies outside its data
    // folder.
    const QString Copies = QFileInfo(Opened->Manager.ProjectDir().MSH()).path();
    ASSERT_TRUE(Copies != Data && QDir(Folder("run")).removeRecursively());
    User.ExpectAndClick("Yes");
    EXPECT_TRUE(WaitForProjects(0));
    EXPECT_TRUE(QTest::qWaitFor([&] { return !QDir(Copies).exists(); }));
    EXPECT_FALSE(QDir(Folder("run")).exists());
}
