#include "ModelDump.h"
#include "loading/projects/ProjectManager.h"
#include "samples/SampleModel.h"

#include <gmock/gmock.h>

#include <QTemporaryDir>

#include <set>

// The same project, written in the blocks of newer and of older kernels.

namespace {

struct TBothKernels
{
    explicit TBothKernels(TSampleKind Kind)
        : LastStep(TSampleModel(Kind).LastStep()),
          Newer(WriteSampleProject(Folder.filePath("newer"), {.Kind = Kind})),
          Older(WriteSampleProject(Folder.filePath("older"), {.Kind = Kind, .HasOlderBlocks = true}))
    {
    }
    std::unique_ptr<TProjectManager> Open(const QString& File, TCallType CallType) const
    {
        auto Project = std::make_unique<TProjectManager>(File, CallType);
        EXPECT_TRUE(Project->InitializeProject(CallType == catPreview ? 1 : LastStep))
            << Project->Problems().toStdString();
        return Project;
    }

    const QTemporaryDir Folder;
    const int LastStep;
    const QString Newer, Older;
};

} // namespace

TEST(OlderBlocks, SayTheSameAsNewerOnes)
{
    // What only older or only newer ones tell.
    const std::set<std::string> Expected{"boundary forces", "calculation", "cut-offs", "flow sides",
                                         "loaded step"};
    for (const TSampleKind Kind : {skFooting, skTank, skTunnel, skSoftGround, skPiles}) {
        const TBothKernels Project(Kind);
        for (const TCallType CallType : {catCalculationResults, catPreview, catGeneratedMesh}) {
            std::vector<std::string> Differing =
                Differences(DumpModel(*Project.Open(Project.Newer, CallType)),
                            DumpModel(*Project.Open(Project.Older, CallType)));
            std::erase_if(Differing, [&](const std::string& Name) {
                // Their previews count excavated clusters as soil.
                return Expected.contains(Name) || (CallType == catPreview && Name == "cluster soil");
            });
            EXPECT_THAT(Differing, testing::IsEmpty())
                << InfoOf(Kind).Keyword << ", call type " << int(CallType);
        }
    }
}

TEST(OlderBlocks, HaveTheStressesOfWedgesAtNodes)
{
    const TBothKernels Project(skHeatPipes);
    const auto Newer = Project.Open(Project.Newer, catCalculationResults),
               Older = Project.Open(Project.Older, catCalculationResults);
    for (const auto& Each : {Newer.get(), Older.get()})
        ASSERT_TRUE(Each->PrepareResultData({ctSigxxE}));
    const auto Expected = Newer->ResultData().Values(rbStress), Values = Older->ResultData().Values(rbStress);
    ASSERT_EQ(Values.size(), Expected.size());
    for (std::size_t Index = 0; Index < Values.size(); ++Index)
        ASSERT_NEAR(Values[Index], Expected[Index], 1e-3) << Index;
}

TEST(OlderBlocks, DescribeTheWellsAndDrainsOfThePhase)
{
    const TBothKernels Project(skDewatering);
    const auto FlowLines = [&](const QString& File) {
        const auto Opened = Project.Open(File, catCalculationResults);
        const TDataModel& Model = Opened->DataModel();
        // Each line's head and discharges, and all its nodes.
        std::map<std::array<double, 3>, std::set<int>> Lines;
        for (const TStructureType Type : {fsWell, fsDrain})
            for (const TStructure& Item : Model.Structures.Items(Type))
                if (const TFlowFacts& Flow = Item.Get<TFlowFacts>(); Item.Enabled)
                    Lines[{Flow.Head, Flow.QWell, Flow.TotalDischarge}].insert(
                        Item.Nodes.begin(), Item.Nodes.begin() + Item.NodeCount);
        return Lines;
    };
    const auto Expected = FlowLines(Project.Newer);
    EXPECT_EQ(Expected.size(), 2u);
    EXPECT_EQ(FlowLines(Project.Older), Expected);
}
