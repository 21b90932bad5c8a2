/*
 * Checks that a mesh read ahead of time gives the same model as a normal opening and is handed
 * over only while it still fits the files. A TMeshAhead is started for a project file, and the
 * static MoveTo, called without that object, moves its result into a model. The tests therefore
 * depend on how long the object lives and on what was taken before.
 */
#include "loading/mesh/MeshAhead.h"

#include "ModelDump.h"
#include "SampleCopy.h"
#include "loading/LoadProgress.h"
#include "loading/projects/ProjectManager.h"
#include "model/DataModel.h"

#include <gtest/gtest.h>

#include <chrono>
#include <optional>
#include <thread>

namespace {

// Asking uses the result up: on success it moves into a local model that is dropped on return.
bool IsTaken(const QString& File)
{
    TDataModel Model;
    TLoadSteps Steps;
    return TMeshAhead::MoveTo(Model, TProjectDir(File), Steps);
}

TEST(TMeshAhead, GivesTheSameModel)
{
    for (const TSampleKind Kind : {skPiles, skHeatPipes}) {
        const TSampleCopy Sample(Kind);
        QStringList Fingerprints;
        const auto Open = [&] {
            TProjectManager Project(Sample.File, catCalculationResultsPhase);
            EXPECT_TRUE(Project.InitializeProject(-1));
            TModelDump Dump = DumpModel(Project);
            const TGenInfo& Info = Project.DataModel().GenInfo;
            Dump["counts"] = {double(Info.NrNodes), double(Info.NrSoilElements), Info.SmallestElem};
            Fingerprints += Project.Places().Mesh();
            return Dump;
        };
        // Has to run before Ahead exists, so that the expected model comes from a normal opening.
        const TModelDump Expected = Open();
        const TMeshAhead Ahead(Sample.File, 0);
        EXPECT_EQ(Differences(Open(), Expected), std::vector<std::string>()) << Kind;
        EXPECT_EQ(Fingerprints[1], Fingerprints[0]) << Kind;
        EXPECT_FALSE(IsTaken(Sample.File)) << "opening the project left it";
    }
}

TEST(TMeshAhead, IsOnlyForTheFilesThatWereRead)
{
    const TSampleCopy Sample(skPiles), Other(skHeatPipes);
    {
        const TMeshAhead Ahead(Sample.File, 0);
        // Asked first, because a request for another project must leave the result for its own.
        EXPECT_FALSE(IsTaken(Other.File));
        EXPECT_TRUE(IsTaken(Sample.File));
    }
    EXPECT_FALSE(IsTaken(Sample.File)) << "after its lifetime";
    for (const char* Extension : {".ZMS", ".ZIN"}) {
        const TMeshAhead Ahead(Sample.File, 0);
        QFile File(Sample.DataFile(Extension));
        ASSERT_TRUE(File.open(QIODevice::Append));
        File.write("more"); // such as the input program's new mesh
        // Closing writes the added bytes to disk, so the file differs from what was read before
        // the question is put.
        File.close();
        EXPECT_FALSE(IsTaken(Sample.File)) << Extension;
    }
    QFile Mesh(Sample.DataFile(".ZMS"));
    // Cut before the reading starts, so here the content is at fault and not a later change.
    ASSERT_TRUE(Mesh.resize(Mesh.size() / 2));
    const TMeshAhead Ahead(Sample.File, 0);
    EXPECT_FALSE(IsTaken(Sample.File)) << "damaged";
}

// The user cancels, or closes the program, at any moment.
TEST(TMeshAhead, CanBeStoppedWhileItReads)
{
    using namespace std::chrono_literals;
    const TSampleCopy Sample(skPiles);
    for (int Attempt = 0; Attempt < 20; ++Attempt) {
        // The optional lets reset() end the reading at a chosen moment.
        std::optional<TMeshAhead> Ahead(std::in_place, Sample.File, 0);
        // Waits 0 to 19 ms, so that the stop falls at different points of the reading.
        std::this_thread::sleep_for(Attempt * 1ms);
        if (Attempt % 2 == 0) {
            int Calls = 0;
            TProjectManager Project(Sample.File, catCalculationResultsPhase);
            // The callback agrees to the first Attempt / 4 calls and then cancels: attempt 0 stops
            // at the first call, attempt 18 at the fifth.
            EXPECT_FALSE(Project.InitializeProject(
                -1, [&](double, const QString&) { return ++Calls <= Attempt / 4; }));
            // Cancelling is no problem to report.
            EXPECT_EQ(Project.Problems(), QString());
        }
        Ahead.reset();
        EXPECT_FALSE(IsTaken(Sample.File));
        // A stopped reading must not spoil the next normal opening.
        TProjectManager Project(Sample.File, catCalculationResultsPhase);
        EXPECT_TRUE(Project.InitializeProject(-1)) << Project.Problems().toStdString();
    }
}

} // namespace
