#include "curves/CurvesManager.h"
#include "entities/selection/SelectionManager.h"
#include "platform/DriveCheck.h"
#include "platform/ProjectFs.h"
#include "project/OutputProjectManager.h"
#include "project/UserFiles.h"
#include "samples/SampleProject.h"
#include "support/ProjectFolder.h"
#include "visualization/annotations/PlotAnnotations.h"

#include <gmock/gmock.h>

#include <QDir>
#include <QFileInfo>
#include <QTest>

#include <atomic>
#include <cerrno>
#include <thread>

#include <sys/statvfs.h>

namespace {

// Plays a drive that does not answer about folders with this in their path, for as long as it is set.
std::atomic<const char*> Silent = nullptr;

} // namespace

extern "C" int statvfs(const char* Path, struct statvfs*) noexcept
{
    for (const char* Part = Silent; Part && std::strstr(Path, Part); Part = Silent)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    errno = EIO;
    return -1;
}

namespace {

class SilentDrive : public testing::Test
{
protected:
    ~SilentDrive() override { Silent = nullptr; }

    // Part is a literal, because the question may outlive the test.
    void Silence(const char* Part)
    {
        Silent = Part;
        EXPECT_TRUE(QTest::qWaitFor([&] { return !IsDriveResponding(Folder(Part + 1)); }));
    }
    void EndSilence()
    {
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
    int LabelsInFile() const
    {
        TOutputProjectManager Saved(File, catCalculationResultsPhase);
        return Saved.InitializeProject(-1) ? Saved.GlobalPlotAnnotations().Count() : -1;
    }

    const TProjectFolder Folder;
    const QString File = WriteSampleProject(Folder("drive"));
    const TProjectDir Dir{File};
};

} // namespace

TEST_F(SilentDrive, LeadsToNoListBesideTheOneThatTheProjectHas)
{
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
    TOutputProjectManager Project(File, catMeshPointSelection);
    ASSERT_TRUE(Project.InitializeProject(0));
    Silence("/drive");
    ASSERT_TRUE(Project.SelectionManager().AddNode(Project.DataModel().Mesh.Node(7)));
    Project.GlobalPlotAnnotations().Add(std::make_unique<TLabelAnnotation>());
    EXPECT_FALSE(Project.UserFiles().SaveAll());
    const QTemporaryDir Elsewhere;
    const QString Copies = Project.UserFiles().WriteCopies(Elsewhere.path(), "Dam");
    EXPECT_THAT(QDir(Copies).entryList({"*.HIS", "*.ANT"}), testing::SizeIs(2));
}

TEST_F(SilentDrive, IsGivenTimeToWakeWhenAProjectIsOpened)
{
    Silence("/drive");
    const std::jthread Disk([] {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        Silent = nullptr;
    });
    EXPECT_TRUE(WakeDrive(Folder("drive")));
}
