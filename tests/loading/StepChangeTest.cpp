/*
 * Checks that an open project which moves to another step or phase ends up with the same model as
 * a project opened there directly. The parameterised tests list the steps of a sample, turn them
 * into a route and compare model dumps along it. Changes to the sample's files come before the
 * project is initialised, so that both sides read the same blocks. The last two tests compare no
 * dumps but follow single values through a series of steps: prescribed displacements and maximum
 * loads.
 */
#include "ModelDump.h"
#include "SampleCopy.h"
#include "loading/projects/ProjectManager.h"
#include "support/OpenedSample.h"

#include <gmock/gmock.h>

#include <set>

// A step is the same however it was reached: nothing of the step before it survives.

namespace {

// Goes through steps, or phases of a preview, and compares each with the same one freshly opened.
void ExpectAsIfOpened(const TSampleCopy& Sample, TCallType CallType, const std::vector<int>& Route)
{
    // Dumps of freshly opened steps by number, so that a step visited often is opened afresh once.
    // The first can come from Project itself, which has no step before it yet.
    std::map<int, TModelDump> Opened;
    TProjectManager Project(Sample.File, CallType);
    ASSERT_TRUE(Project.InitializeProject(Route.front())) << Project.Problems().toStdString();
    Opened[Route.front()] = DumpModel(Project);
    for (std::size_t Index = 1; Index < Route.size(); ++Index) {
        const int Next = Route[Index];
        SCOPED_TRACE(testing::Message() << "from " << Route[Index - 1] << " to " << Next);
        if (!Opened.contains(Next)) {
            TProjectManager Fresh(Sample.File, CallType);
            ASSERT_TRUE(Fresh.InitializeProject(Next)) << Fresh.Problems().toStdString();
            Opened[Next] = DumpModel(Fresh);
        }
        // The numbers of the route are phases for a preview and steps otherwise. A fatal failure
        // leaves this function but not its caller, so a test must not build on the route after the
        // call.
        ASSERT_EQ(CallType == catPreview ? Project.SetPhase(Next) : Project.SetStep(Next), ceNone)
            << Project.Problems().toStdString();
        EXPECT_THAT(Differences(DumpModel(Project), Opened[Next]), testing::IsEmpty());
    }
}

std::vector<int> ThereAndBack(std::vector<int> Route)
{
    // Starts one before the last, so that the turning point is not visited twice in a row: 1 2 3
    // becomes 1 2 3 2 1. The route must not be empty, and Back is a separate vector because insert
    // may not be given a range of the vector it changes.
    const std::vector<int> Back(Route.rbegin() + 1, Route.rend());
    Route.insert(Route.end(), Back.begin(), Back.end());
    return Route;
}

void RemoveOptionalBlocks(TBinaryFile& File)
{
    static const QStringList Required{"LXXFILE", "MULTIPN", "SMATSET", "ELEMSWT", "SOILSET",
                                      "INTFSET", "PLASGPS", "FSSOILS", "NFORCES", "TRALOAD"};
    // Runs backwards, since a deletion moves the later blocks down one place and a forward loop
    // would skip some. With no blocks the index starts at -1 and nothing happens.
    for (qint64 Block = File.Count() - 1; Block >= 0; --Block)
        if (!Required.contains(File.Get(Block).Name()))
            File.Delete(Block);
}

class StepChange : public testing::TestWithParam<TSampleKindInfo>
{
protected:
    TSampleCopy Sample{GetParam().Kind};
    std::vector<int> Steps;
    // A later step of a phase overwrites the one before, which leaves the last one listed. The map
    // is ordered, so its first entry is the phase with the lowest number.
    std::map<int, int> LastStepOfPhase;

    void SetUp() override
    {
        TProjectManager Project(Sample.File, catCalculationResults);
        ASSERT_TRUE(Project.ReadProjectFile());
        for (const TStep& Step : Project.ExistingSteps()) {
            Steps.push_back(Step.Step);
            LastStepOfPhase[Step.Phase] = Step.Step;
        }
        // ThereAndBack and the use of the map's first entry need at least one step; a fatal
        // failure here keeps the test body from running.
        ASSERT_FALSE(Steps.empty());
    }
};

} // namespace

TEST_P(StepChange, GivesWhatOpeningTheStepGives)
{
    ExpectAsIfOpened(Sample, catCalculationResults, ThereAndBack(Steps));
}

TEST_P(StepChange, GivesWhatOpeningThePreviewGives)
{
    std::vector<int> Phases;
    for (const auto& [Phase, Step] : LastStepOfPhase)
        Phases.push_back(Phase);
    ExpectAsIfOpened(Sample, catPreview, ThereAndBack(Phases));
}

// The samples write nearly every block in every step, which would hide what survives. So the first phase
// loses all that it can do without, and is visited after each of the others.
TEST_P(StepChange, KeepsNothingForAStepThatLacksABlock)
{
    const auto [BarePhase, BareStep] = *LastStepOfPhase.begin();
    Sample.Change(TPhaseDataList::DetermineExtensionFromStepNumber(BareStep), RemoveOptionalBlocks);
    for (const char* Letter : {"L", "W"})
        if (const QString Extension = QString::asprintf(".%s%02d", Letter, BarePhase);
            QFile::exists(Sample.DataFile(Extension)))
            Sample.Change(Extension, RemoveOptionalBlocks);
    std::vector<int> Route{BareStep};
    // With last steps 4, 7 and 9 the route is 4 7 4 9 4, so each return to 4 comes straight from
    // another phase.
    for (const auto& [Phase, Step] : LastStepOfPhase)
        if (Phase != BarePhase)
            Route.insert(Route.end(), {Step, BareStep});
    ExpectAsIfOpened(Sample, catCalculationResults, Route);
}

INSTANTIATE_TEST_SUITE_P(AllSamples, StepChange, testing::ValuesIn(SampleKinds),
                         [](const auto& Info) { return std::string(Info.param.Name); });

// Lines of the mesh and single nodes of the phase are one kind, but only the lines count for their block.
TEST(PrescribedDisplacements, SurviveTenStepChanges)
{
    const TSampleCopy Sample(skFooting);
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.ReadProjectFile());
    const TStep First = Project.ExistingSteps().front(), Last = Project.ExistingSteps().back();
    // The element type picks the block type, so one name can serve for a block of integers and one
    // of reals.
    const auto Write = []<typename T>(TBinaryFile& File, const char* Name, const std::vector<T>& Values) {
        using TBlock = std::conditional_t<std::is_same_v<T, double>, TDoubleBlock, TIntegerBlock>;
        File.GetOrCreateDataBlock<TBlock>(Name, true).Append(Values);
    };
    Sample.Change(".MSH", [&](TBinaryFile& File) {
        Write(File, "PRESDIS", std::vector{1, 1, 2, 3, 4, 5}); // a chain, and five nodes
        Write(File, "PRESDIS", std::vector(10, 1.));
    });
    // The line stays at zero in the first phase and gets -0.1 for its ten values in the last. The
    // 1e20 beside the 0.01 must not count as a displacement, or it would be the maximum.
    for (const auto& [Phase, Value] : {std::pair(First.Phase, 0.), std::pair(Last.Phase, -0.1)})
        Sample.Change(QString::asprintf(".L%02d", Phase), [&, Value = Value](TBinaryFile& File) {
            Write(File, "PRESDIS", std::vector(10, Value));
            Write(File, "DISPLA2", std::vector{7., 0.01, 1e20});
        });
    ASSERT_TRUE(Project.InitializeProject(First.Step)) << Project.Problems().toStdString();
    for (int Change = 0; Change < 10; ++Change) {
        // The project starts in the first phase and even changes go to the last, so each SetStep
        // really changes the step.
        const bool IsLast = Change % 2 == 0;
        ASSERT_EQ(Project.SetStep(IsLast ? Last.Step : First.Step), ceNone)
            << Project.Problems().toStdString();
        const auto Elements = Project.DataModel().Structures.Items(fsPrediscDispl);
        // Items left behind by a step would make this count grow during the ten changes.
        ASSERT_EQ(Elements.size(), 2u);
        EXPECT_EQ(Elements[0].Enabled, IsLast);
        // In the last phase a node moves by -0.1 twice, a length of sqrt(0.01 + 0.01); in the
        // first only the 0.01 is left.
        EXPECT_NEAR(Project.DataModel().MaximumLoads.PrescribedDisplacement, IsLast ? std::sqrt(0.02) : 0.01,
                    1e-12);
    }
}

// Load arrows are scaled by these, so that they show how an earthquake changes a load, with or without a
// static part.
TEST(MaximumLoads, StayThroughADynamicPhase)
{
    for (const bool HasStaticPart : {true, false}) {
        // A copy for each round, as the second one overwrites load blocks with zeros.
        const TSampleCopy Sample(skPiles);
        TProjectManager Project(Sample.File, catCalculationResults);
        ASSERT_TRUE(Project.ReadProjectFile());
        std::vector<TStep> Steps = Project.ExistingSteps();
        std::erase_if(Steps, [&](const TStep& Step) { return Step.Phase != Steps.back().Phase; });
        // With a static part the list is empty and the files stay as they are.
        for (const TStep& Step : HasStaticPart ? std::vector<TStep>() : Steps)
            Sample.Change(TPhaseDataList::DetermineExtensionFromStepNumber(Step.Step), [](TBinaryFile& File) {
                for (const char* Name : {"FSLOAD1", "FSLOAD3", "FSDLOAD"}) {
                    auto& Block = *File.Find<TDoubleBlock>(Name);
                    Block.Assign(TRawVector<double>(Block.Count(), 0.));
                }
            });

        ASSERT_TRUE(Project.InitializeProject(Steps[0].Step)) << Project.Problems().toStdString();
        for (const auto& [Type, Maximum] : {std::pair(fsPointLoad, &TMaximumLoads::Point),
                                            {fsLineLoad, &TMaximumLoads::Line},
                                            {fsDistLoad, &TMaximumLoads::Area}}) {
            // Sets drop equal values: one maximum over the whole phase leaves one entry, while a
            // load that varies leaves several.
            std::set<double> Maxima, Loads;
            for (const TStep& Step : Steps) {
                ASSERT_EQ(Project.SetStep(Step.Step), ceNone);
                const TStructureKind& Kind = Project.DataModel().Structures.Kind(Type);
                Maxima.insert(Project.DataModel().MaximumLoads.*Maximum);
                Loads.insert(
                    Kind.Forces.GetVector(Kind.Items.front().FirstForces, ffDynamicLoad).GetLength());
            }
            EXPECT_EQ(Maxima.size(), 1u);
            EXPECT_GT(Loads.size(), 1u);
            // Without a static part, the maximum must be the largest dynamic load met in the
            // phase, which is the last entry of the ordered set.
            EXPECT_TRUE(HasStaticPart || *Maxima.begin() == *Loads.rbegin());
        }
    }
}
