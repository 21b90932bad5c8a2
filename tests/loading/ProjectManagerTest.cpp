#include "loading/projects/ProjectManager.h"

#include "SampleCopy.h"
#include "core/text/TextCodecs.h"
#include "samples/SampleProject.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

TEST(ProjectManager, FreesTheLeastRecentlyUsedResultsBeyondItsBudget)
{
    const QTemporaryDir Folder;
    TProjectManager Project(
        WriteSampleProject(Folder.path(),
                           {.Kind = skBlock, .NodeCount = 8000, .NodesPerElement = 4, .StepCount = 1}),
        catCalculationResultsPhase);
    ASSERT_TRUE(Project.InitializeProject(-1)) << Project.Problems().toStdString();
    ASSERT_GT(Project.DataModel().Mesh.ElementCount(), 20000);
    const TResultData& Results = Project.ResultData();
    int Reads = 0;
    const TEventLink Link = Project.OnPrepareLoading.AddHandler([&] { ++Reads; });

    for (const TContourType Quantity : {ctPUtot, ctdUtot, ctUtot, ctdUtot, ctPUtot})
        ASSERT_TRUE(Project.PrepareResultData({Quantity}));
    EXPECT_EQ(Reads, 2) << "alternating quantities were read again";

    Project.SetSpareResultsBudget(Results.BytesOfGroup(rgPhaseDisplacements) +
                                  Results.BytesOfGroup(rgIncrementalDisplacements));
    ASSERT_TRUE(Project.PrepareResultData({ctSigxxE}));
    EXPECT_TRUE(Results.IsLoaded(rbStress));
    EXPECT_TRUE(Results.IsLoaded(rbPhaseDisplacements));
    EXPECT_TRUE(Results.IsLoaded(rbIncrementalDisplacements));
    EXPECT_FALSE(Results.IsLoaded(rbTotalDisplacements)) << "it was used longest ago";
}

TEST(ProjectManager, RefusesQuantitiesWithoutResults)
{
    EXPECT_EQ(ResultGroupsOfContourTypes(std::array{ctEpsxx, ctX, ctUy}),
              (TResultGroupSet{rgTotalDisplacements, rgTotalStrains}));
    for (const TContourType Quantity : {ctXYZ, TContourType(175), TContourType(ContourTypeCount)})
        EXPECT_THROW(ResultGroupsOfContourTypes(std::array{Quantity}), EDataLoader) << Quantity;
}

// The user opens another project, whose texts are Japanese.
TEST(ProjectManager, KeepsTheCodePageThatItWasOpenedWith)
{
    const TSampleCopy Sample(skTunnel);
    QFile Names(Sample.DataFile(".udsmoutput"));
    ASSERT_TRUE(Names.open(QIODevice::WriteOnly) && Names.write("L\xF6sung\t-\r\nDruck\t-\r\n") > 0);
    Names.close();
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(2)) << Project.Problems().toStdString();
    const auto Restore = qScopeGuard([] { StoreCodePage({}); });
    StoreCodePage("932");
    ASSERT_EQ(Project.SetStep(3), ceNone);
    EXPECT_EQ(Project.DataModel().StateParameters.Descriptions[0].Name,
              QString::fromUtf8("[Compacting sand] Lösung"));
}

TEST(ProjectManager, ShowsNoResultsUntilALostStepIsReadAgain)
{
    const TSampleCopy Sample(skFooting);
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(2)) << Project.Problems().toStdString();
    const int Phase = Project.Phase();

    // The new step is cancelled half way, and by then the former one has gone.
    const QString Former = Sample.DataFile(".002");
    ASSERT_TRUE(QFile::rename(Former, Former + ".away"));
    ASSERT_EQ(Project.SetStep(5, [&](double, const QString&) { return Project.Phase() >= 0; }),
              ceDataModelError);
    EXPECT_FALSE(Project.HasStep());
    EXPECT_FALSE(Project.PrepareResultData({ctUtot}));
    EXPECT_TRUE(Project.ResultData().LoadedResultGroups().IsEmpty());
    EXPECT_EQ(Project.ReturnToLastStep(), ceDataModelError);

    ASSERT_TRUE(QFile::rename(Former + ".away", Former));
    ASSERT_EQ(Project.ReturnToLastStep(), ceNone) << Project.Problems().toStdString();
    EXPECT_EQ(Project.Step(), 2);
    EXPECT_EQ(Project.Phase(), Phase);
    EXPECT_FALSE(Project.ResultData().Values(rbTotalDisplacements).empty());
}

TEST(ProjectManager, FallsBackToPreviewAndMeshOnlyWhenNothingIsCalculated)
{
    const TSampleCopy Sample(skFooting);
    const QDir Data = QFileInfo(Sample.DataFile(".OPI")).dir();
    const auto Remove = [&](const QString& Pattern) {
        for (const QFileInfo& File : Data.entryInfoList({Pattern}))
            QFile::remove(File.filePath());
    };
    const auto OpenedAs = [&] {
        TProjectManager Project(Sample.File, catCalculationResultsPhase);
        EXPECT_TRUE(Project.InitializeProject(-1)) << Project.Problems().toStdString();
        return Project.CallType();
    };

    Remove('*' +
           TPhaseDataList::DetermineExtensionFromStepNumber(TSampleModel(skFooting).Phases[2].LastStep));
    TProjectManager Project(Sample.File, catCalculationResultsPhase);
    EXPECT_FALSE(Project.InitializeProject(2));
    EXPECT_THAT(Project.Problems().toStdString(), HasSubstr("could not be found, please recalculate."));
    EXPECT_TRUE(Project.IsProjectFileRead());

    Remove("*.0??");
    EXPECT_EQ(OpenedAs(), catPreview);
    Remove("*.L??");
    EXPECT_EQ(OpenedAs(), catGeneratedMesh);
}

TEST(ProjectManager, TakesTheKindFromTheDataFolder)
{
    const TSampleCopy Sample(skBlock);
    TProjectManager Inside(Sample.DataFile(".OPI"), catCalculationResultsPhase);
    EXPECT_EQ(Inside.ProjectType(), ptSorvik3DComplete);
    EXPECT_TRUE(Inside.InitializeProject(-1)) << Inside.Problems().toStdString();

    TProjectManager Outside(Sample.Folder.filePath("notes.txt"), catCalculationResultsPhase);
    EXPECT_FALSE(Outside.InitializeProject(-1));
    EXPECT_EQ(Outside.Problems(), "Unable to load this project");
    EXPECT_FALSE(Outside.IsProjectFileRead());
}

} // namespace
