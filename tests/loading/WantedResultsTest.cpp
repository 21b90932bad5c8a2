#include "loading/projects/WantedResults.h"

#include "loading/projects/ProjectManager.h"
#include "samples/SampleProject.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

// Only meshes of more than 20000 elements free results.
TEST(WantedResults, OfAllConsumersStayLoadedAcrossRequestsAndSteps)
{
    const QTemporaryDir Folder;
    auto Project = std::make_unique<TProjectManager>(
        WriteSampleProject(Folder.path(),
                           {.Kind = skBlock, .NodeCount = 8000, .NodesPerElement = 4, .StepCount = 2}),
        catCalculationResultsPhase);
    ASSERT_TRUE(Project->InitializeProject(-1)) << Project->Problems().toStdString();
    ASSERT_GT(Project->DataModel().Mesh.ElementCount(), 20000);
    Project->SetSpareResultsBudget(0);
    const TResultData& Results = Project->ResultData();
    const auto HasBoth = [&] {
        return !Results.Values(rbPhaseDisplacements).empty() && !Results.Values(rbStress).empty();
    };

    TWantedResults Plot(*Project), Table(*Project);
    ASSERT_TRUE(Plot.Set({ctPUtot}));
    ASSERT_TRUE(Table.Set({ctSigxxE}));
    ASSERT_TRUE(Project->PrepareResultData({ctdUtot}));
    EXPECT_TRUE(HasBoth()) << "after another request";

    ASSERT_TRUE(Plot.Set({ctPUtot}));
    const std::uint64_t Revision = Results.Revision();
    ASSERT_TRUE(Table.Set({ctSigyyE}));
    EXPECT_EQ(Results.Revision(), Revision) << "nothing was loaded or freed";

    bool WereLoaded = false;
    const TEventLink Link = Project->OnStepChanged.AddHandler([&](int, int) { WereLoaded = HasBoth(); });
    ASSERT_EQ(Project->SetStep(Project->Step() - 1), ceNone);
    EXPECT_TRUE(WereLoaded) << "when the step change was announced";
    EXPECT_NE(Results.Revision(), Revision);

    Table.Clear();
    ASSERT_EQ(Project->SetStep(Project->Step() + 1), ceNone);
    EXPECT_TRUE(Results.Values(rbStress).empty()) << "no longer wanted";
    Project.reset(); // the consumers outlive it
}
