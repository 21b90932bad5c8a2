/*
 * Checks that soil read ahead by TSoilAhead reaches a project's model through MoveTo without
 * changing it, and that MoveTo refuses it where it no longer fits. IsTaken asks with an empty
 * model, so true means that the data fitted that file.
 */
#include "loading/mesh/SoilAhead.h"

#include "ModelDump.h"
#include "SampleCopy.h"
#include "loading/LoadProgress.h"
#include "loading/projects/ProjectManager.h"
#include "model/DataModel.h"

#include <gtest/gtest.h>

namespace {

bool IsTaken(const QString& File)
{
    TDataModel Model;
    TLoadSteps Steps;
    return TSoilAhead::MoveTo(Model, TProjectDir(File), Steps);
}

TEST(TSoilAhead, GivesTheSameModel)
{
    for (const TSampleKind Kind : {skPiles, skHeatPipes}) {
        const TSampleCopy Sample(Kind);
        const auto Open = [&] {
            TProjectManager Project(Sample.File, catCalculationResultsPhase);
            EXPECT_TRUE(Project.InitializeProject(-1));
            TModelDump Dump = DumpModel(Project);
            const TGenInfo& Info = Project.DataModel().GenInfo;
            Dump["counts"] = {double(Info.NrNodes), double(Info.NrSoilElements), Info.SmallestElem};
            return Dump;
        };
        const TModelDump Expected = Open();
        // The first Open ran before this object existed and gives the reference; the second runs
        // within its lifetime.
        const TSoilAhead Ahead(Sample.File, 0);
        EXPECT_EQ(Differences(Open(), Expected), std::vector<std::string>()) << Kind;
        // Equal models alone would prove little, since a project that ignored the data would give
        // them too.
        EXPECT_FALSE(IsTaken(Sample.File)) << "opening the project left it";
    }
}

TEST(TSoilAhead, IsOnlyForTheFilesThatWereRead)
{
    const TSampleCopy Sample(skPiles), Other(skHeatPipes);
    {
        const TSoilAhead Ahead(Sample.File, 0);
        EXPECT_FALSE(IsTaken(Other.File));
        EXPECT_TRUE(IsTaken(Sample.File));
    }
    EXPECT_FALSE(IsTaken(Sample.File)) << "after its lifetime";
    for (const char* Extension : {".ZMS", ".ZIN"}) {
        // Made anew on each pass, so in the second the longer .ZMS is already known and the
        // refusal must come from .ZIN.
        const TSoilAhead Ahead(Sample.File, 0);
        QFile File(Sample.DataFile(Extension));
        ASSERT_TRUE(File.open(QIODevice::Append));
        File.write("more"); // such as the input program's new mesh
        File.close();
        EXPECT_FALSE(IsTaken(Sample.File)) << Extension;
    }
    QFile Mesh(Sample.DataFile(".ZMS"));
    // Halved before reading, so no later change of the file can explain the refusal.
    ASSERT_TRUE(Mesh.resize(Mesh.size() / 2));
    const TSoilAhead Ahead(Sample.File, 0);
    EXPECT_FALSE(IsTaken(Sample.File)) << "damaged";
}

} // namespace
