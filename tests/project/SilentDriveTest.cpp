/*
 * Lets a drive fall silent while a project is open, and checks that the main thread does not wait
 * for it and that no work is lost. Setting Silent makes questions about matching paths count as
 * stops or wait, and Silence and EndSilence return once IsDriveResponding has noticed the change.
 * In between, calls are refused or go elsewhere; afterwards the same calls have to work again.
 */
#include "SilentDrive.h"

#include "curves/CurveReader.h"
#include "curves/CurvesManager.h"
#include "curves/GraphList.h"
#include "entities/selection/SelectionManager.h"
#include "platform/DriveCheck.h"
#include "platform/ProjectFs.h"
#include "project/OutputProjectManager.h"
#include "project/UserFiles.h"
#include "samples/SampleProject.h"
#include "support/FileTimes.h"
#include "support/ProjectFolder.h"
#include "visualization/annotations/PlotAnnotations.h"

#include <gmock/gmock.h>

#include <QDir>
#include <QFileInfo>
#include <QTest>

namespace {

class SilentDrive : public testing::Test
{
protected:
    // Also frees a thread that still waits for an answer when a test ends early.
    ~SilentDrive() override { Silent = nullptr; }

    // Part is a literal, because the question may outlive the test.
    void Silence(const char* Part)
    {
        Silent = Part;
        // The drive check notices the silence with a delay, hence the waiting. Part + 1 skips the
        // leading slash, as Folder takes a relative path: "/drive" asks about Folder("drive").
        EXPECT_TRUE(QTest::qWaitFor([&] { return !IsDriveResponding(Folder(Part + 1)); }));
    }
    void EndSilence()
    {
        // The exchange returns the former part, so the wait asks about the same folder that was
        // silenced.
        const char* Part = Silent.exchange(nullptr);
        EXPECT_TRUE(QTest::qWaitFor([&] { return IsDriveResponding(Folder(Part + 1)); }));
    }
    // What long work with many folders leads to.
    void ForgetListings() const
    {
        for (int Number = 0; Number < 300; ++Number) {
            Folder.Write(QString("other%1/file").arg(Number));
            std::ignore = ProjectFs::FileNames(Folder(QString("other%1").arg(Number)));
        }
    }
    // Counts through a second manager, and so what is on the disk, not what the tested project has
    // in memory. -1 means that the project could not be opened, as opposed to one without labels.
    int LabelsInFile() const
    {
        TOutputProjectManager Saved(File, catCalculationResultsPhase);
        return Saved.InitializeProject(-1) ? Saved.GlobalPlotAnnotations().Count() : -1;
    }

    // The order matters: File is written into Folder, and Dir is derived from File.
    const TProjectFolder Folder;
    const QString File = WriteSampleProject(Folder("drive"));
    const TProjectDir Dir{File};
};

} // namespace

TEST_F(SilentDrive, LeadsToNoListBesideTheOneThatTheProjectHas)
{
    // The project already has a list under this name. While its folder is silent, a label must
    // still go there and not start a second .ANT file beside it.
    const QString List = QFileInfo(Dir.ANT()).path() + "/data.ANT";
    Folder.Write(QDir(Folder("")).relativeFilePath(List), "<PlotAnnotations/>");
    TOutputProjectManager Project(File, catCalculationResultsPhase);
    ASSERT_TRUE(Project.InitializeProject(-1));
    ForgetListings();

    Silence("/drive/Footing.Q2DXDAT/");
    Project.GlobalPlotAnnotations().Add(std::make_unique<TLabelAnnotation>());
    EXPECT_TRUE(Project.UserFiles().SaveAll());
    EndSilence();
    EXPECT_EQ(LabelsInFile(), 1);
    EXPECT_EQ(QDir(QFileInfo(List).path()).entryList({"*.ANT"}), QStringList("data.ANT"));
}

TEST_F(SilentDrive, LetsAllWorkBeSavedElsewhere)
{
    const QTemporaryDir Elsewhere;
    const QString Data = QFileInfo(Dir.ANT()).path();
    {
        TOutputProjectManager Project(File, catMeshPointSelection);
        ASSERT_TRUE(Project.InitializeProject(0));
        Silence("/drive");
        ASSERT_TRUE(Project.SelectionManager().AddNode(Project.DataModel().Mesh.Node(7)));
        TGraph Graph;
        Project.CurvesManager().PrepareGraphs().Save(Graph);
        Project.GlobalPlotAnnotations().Add(std::make_unique<TLabelAnnotation>());
        EXPECT_FALSE(Project.UserFiles().SaveAll());
        // SaveAll may have asked the drive. Only the questions of WriteCopies are to be counted.
        Stops.clear();
        Project.UserFiles().WriteCopies(Elsewhere.path(), "Dam");
        EXPECT_THAT(Stops, testing::IsEmpty());
    }
    EndSilence();
    EXPECT_EQ(LabelsInFile(), 0);
    const QDir Copies(Elsewhere.filePath("Dam"));
    // QFile::copy does not overwrite, so success also shows that none of these files existed in
    // the project before.
    for (const QString& Name : Copies.entryList(QDir::Files))
        EXPECT_TRUE(QFile::copy(Copies.filePath(Name), Data + '/' + Name)) << Name.toStdString();
    EXPECT_EQ(LabelsInFile(), 1);
    // One file for the chart and one for the selected node.
    EXPECT_EQ(QDir(Data).entryList({"*.GXL.*xml", "*.HIS"}).size(), 2);
}

TEST(UserFiles, WritesCopiesOfTheOthersWhenOneFails)
{
    const QTemporaryDir Elsewhere;
    TMulticastEvent<> Changed;
    TUserFiles Files;
    // With an empty Folder both throw; with one given, only "first" does. What "second" returns is
    // run later and makes a folder of its name, which shows that it got its turn.
    for (const char* Name : {"first", "second"})
        Files.Add(Name, Changed, [=](const QString& Folder) {
            if (Folder.isEmpty() || *Name == 'f')
                throw ESvkException("full");
            return [=] { QDir(Folder).mkdir(Name); };
        });
    Changed.Notify();
    EXPECT_FALSE(Files.SaveAll());
    EXPECT_THROW(Files.WriteCopies(Elsewhere.path(), "Dam"), ESvkException);
    EXPECT_TRUE(QFile::exists(Elsewhere.filePath("Dam/second")));
}

TEST_F(SilentDrive, IsGivenTimeToWakeWhenAProjectIsOpened)
{
    Silence("/drive");
    // WakeDrive has to keep trying for at least these 300 ms. The jthread joins at the end of the
    // test, so it does not outlive it.
    const std::jthread Disk([] {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        Silent = nullptr;
    });
    EXPECT_TRUE(WakeDrive(Folder("drive")));
}

TEST_F(SilentDrive, StopsNoWindowAndIsAskedAgainWhenItAnswers)
{
    TOutputProjectManager Project(File, catCalculationResultsPhase);
    ASSERT_TRUE(Project.InitializeProject(-1));
    const TNodeStressPoint Node(Project.DataModel().Mesh.Node(0));
    const TCurve Curve{.Y = TCurveSource::Of(Node.ToCurvePoint(), ctUy)};
    // A shift of 0 leaves the file times as they are. The function serves only to hear of each
    // path whose time is asked for.
    const TShiftedFileTimes Looks([](const QString& Path) {
        LookAt(Path.toStdString());
        return 0;
    });
    int Problems = 0, Refreshes = 0;
    const TEventLink Links[] = {Project.OnProblem.AddHandler([&](const TProjectProblem&) { ++Problems; }),
                                Project.OnViewsOutdated.AddHandler([&] { ++Refreshes; })};
    // Each round takes another quantity, because results prepared in the first could be at hand
    // without the drive.
    for (const TContourType Quantity : {ctSigxxE, ctPExcess}) {
        Silence("/drive");
        Stops.clear();
        Problems = 0;
        // The refusal is reported once, and the calls after it must return without a question from
        // the main thread.
        EXPECT_FALSE(Project.PrepareResultData({Quantity}));
        EXPECT_EQ(Problems, 1);
        std::ignore = Project.PhaseResults();
        EXPECT_TRUE(Project.CurvesManager().Reader().Read({&Curve, 1}).Outcome.IsRefused);
        std::ignore = Project.CurvesManager().PrepareGraphs();
        EXPECT_EQ(Project.SetStep(1), ceDataModelError);
        Project.ReloadPhaseData();
        Project.FollowName();
        EXPECT_THAT(Stops, testing::IsEmpty());

        EndSilence();
        Refreshes = 0;
        // The first reload after the silence refreshes the views. The second one below finds
        // nothing new, so the count stays at 1.
        Project.ReloadPhaseData();
        EXPECT_EQ(Refreshes, 1);
        EXPECT_TRUE(Project.PhaseResults().Steps.at(1).HasCalcInfo);
        EXPECT_TRUE(Project.PrepareResultData({Quantity}));
        Project.ReloadPhaseData();
        EXPECT_EQ(Refreshes, 1);
    }
}
