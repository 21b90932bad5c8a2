#include "loading/projects/ProjectManager.h"

#include "SampleCopy.h"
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

// The program's table is sorted by quantity; this one goes by groups.
TEST(ProjectManager, KnowsTheResultGroupsOfEveryQuantity)
{
    constexpr std::pair<const char*, const char*> GroupsAndQuantities[] = {
        {"", "0-3 88-90 103-173 178-179 191-195 200 215-219 225-226 264-286 297 300-301 304-307 311-315 "
             "334-358 389-397 428-431 437-438"},
        {"1", "4-7 91-94 287-289 359-365"},
        {"11", "8-11 95-98 290-292"},
        {"10", "12-15 99-102 293-295 400-406"},
        {"2", "16-19 366-372 407-413"},
        {"12", "20-23 248-251 373-386 414-427"},
        {"1 3", "24-29 42-44 62-66 85 202 211 227-230"},
        {"5 11", "30-35 45-47 57-61 87 203 231-234"},
        {"4 10", "36-41 48-56 86 235-238"},
        {"6", "67-69 73-76 78-82 201 204-207 214 221-224 303"},
        {"6 17 27 28", "70-72 77 83-84 196-199 220"},
        {"28", "180 387-388 398-399"},
        {"17 27 28", "181-182 439 446"},
        {"27", "183 299"},
        {"16", "184"},
        {"14", "185-188"},
        {"15", "189"},
        {"6 20 21", "190"},
        {"6 21", "208"},
        {"20", "209"},
        {"8", "210 240-247"},
        {"22", "212 302"},
        {"21", "213"},
        {"23", "239"},
        {"18", "252"},
        {"27 28", "262"},
        {"17", "263"},
        {"24", "308"},
        {"25", "309"},
        {"13", "316-319"},
        {"29", "323-326"},
        {"30", "327-329"},
        {"31", "330-333"},
        {"32", "432-435"},
        {"26", "436"},
        {"refused", "174-177 253-261 296 298 310 320-322 440-445"},
    };
    const auto GroupsOf = [](TContourType Quantity) -> QString {
        try {
            QStringList Groups;
            ResultGroupsOfContourTypes({&Quantity, 1}).ForEach([&](int Group) {
                Groups += QString::number(Group);
            });
            return Groups.join(' ');
        } catch (const EDataLoader& Error) {
            EXPECT_EQ(Error.Message(), "CreateContourList: Unsupported Type: " + QString::number(Quantity));
            return "refused";
        }
    };
    std::vector<int> TimesListed(ContourTypeCount);
    for (const auto& [Groups, Quantities] : GroupsAndQuantities)
        for (const QString& Range : QString(Quantities).split(' '))
            for (int Number = Range.section('-', 0, 0).toInt(); Number <= Range.section('-', -1).toInt();
                 ++Number) {
                EXPECT_EQ(GroupsOf(TContourType(Number)), Groups) << "quantity " << Number;
                ++TimesListed.at(Number);
            }
    EXPECT_THAT(TimesListed, testing::Each(1));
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
    EXPECT_EQ(Project.ProblemsCaption(), "Data model status");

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
    EXPECT_EQ(Outside.ProblemsCaption(), "Error");
}

} // namespace
