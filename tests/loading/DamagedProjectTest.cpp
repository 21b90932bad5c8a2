/*
 * Damages copies of sample projects and checks what the project manager refuses, what it still
 * shows and which text it gives. Most tests change or cut a file of a TSampleCopy, open the
 * project or ask it for another step, and compare its problems, its step and its results. Damage
 * to the mesh or the general files prevents opening, a damaged step leaves the former one in
 * place, and damaged structures or results are lost by themselves. Where values are compared, the
 * sound ones are read before the file is changed.
 */
#include "SampleCopy.h"
#include "loading/projects/ProjectManager.h"
#include "loading/projects/WantedResults.h"
#include "platform/HeldFiles.h"
#include "results/ResultQuery.h"

#include <QDir>
#include <QFile>

#include <gmock/gmock.h>

#include <cmath>
#include <deque>
#include <functional>

// Projects whose files can't be trusted: each is refused with a text that names the file and what is wrong in
// it, and whatever was on display stays.

namespace {

// One row of a table below: the damage to do to one file of a sample, and the text expected for
// it. The output operator makes a failing test show the name of the row instead of its bytes.
struct TDamage
{
    const char* Name;
    TSampleKind Kind;
    const char* Extension; // of the damaged file
    std::function<void(TBinaryFile&)> Damage;
    const char* Problem;
    friend std::ostream& operator<<(std::ostream& Out, const TDamage& Damage) { return Out << Damage.Name; }
};

// Takes a double for all kinds of blocks and converts it to the value type of the block at hand,
// found from its GetValue. The block must exist in the sample, since Find gives null for a missing
// one.
template <typename TBlock> auto Set(const char* Name, qint64 Pos, double Value)
{
    return [=](TBinaryFile& File) {
        File.Find<TBlock>(Name)->SetValue(Pos, decltype(File.Find<TBlock>(Name)->GetValue(0))(Value));
    };
}
// Takes off the last value only, so the block is still found and just its size betrays the damage.
// It must not be empty.
template <typename TBlock> auto Shorten(const char* Name)
{
    return [=](TBinaryFile& File) {
        auto* Block = File.Find<TBlock>(Name);
        Block->Delete(Block->Count() - 1);
    };
}
auto Remove(const char* Name, TBlockType Type)
{
    return [=](TBinaryFile& File) { File.Delete(Name, Type); };
}

// Each test has a fixture of its own, because a table is run through every TEST_P of its fixture;
// with a shared one, rows for the mesh would also go through the tests for steps.
class DamagedMesh : public testing::TestWithParam<TDamage>
{
};
class DamagedStructures : public testing::TestWithParam<TDamage>
{
};
class DamagedStep : public testing::TestWithParam<TDamage>
{
};

// The largest 32-bit integer: a size computed from it in int would overflow, so such a count must
// be refused before it is multiplied or used to reserve memory.
constexpr double Huge = 2147483647;

// Problems show paths with the separators of the platform, so the expected name is converted
// before it is compared.
auto Names(const QString& FileName)
{
    return testing::HasSubstr(QDir::toNativeSeparators(FileName).toStdString());
}

} // namespace

// The text must name both the block and the full path of the damaged file, as a project consists
// of many files. Where two blocks are missing, both are expected, so the check may not stop at the
// first.
TEST_P(DamagedMesh, IsRefusedByName)
{
    const TSampleCopy Sample(GetParam().Kind);
    Sample.Change(GetParam().Extension, GetParam().Damage);
    TProjectManager Project(Sample.File, catCalculationResults);
    EXPECT_FALSE(Project.InitializeProject(1));
    EXPECT_THAT(Project.Problems().toStdString(), testing::HasSubstr(GetParam().Problem));
    EXPECT_THAT(Project.Problems().toStdString(), Names(Sample.DataFile(GetParam().Extension)));
}

// clang-format off
INSTANTIATE_TEST_SUITE_P(, DamagedMesh, testing::Values(
    TDamage{"nodes per element that no element has", skFooting, ".INP", Set<TIntegerBlock>("GENERAL", 0, 10), "Wrong size of INP.GENERALI"},
    TDamage{"stress points of another element", skFooting, ".INP", Set<TIntegerBlock>("GENERAL", 3, 3), "Wrong size of INP.GENERALI"},
    TDamage{"absurd node count", skFooting, ".INP", Set<TIntegerBlock>("COUNTER", 1, -5), "Wrong size of INP.COUNTERI"},
    TDamage{"two blocks missing", skFooting, ".INP", [](TBinaryFile& File) { File.Delete("COUNTER", btInteger); File.Delete("GENERAL", btDouble); },
            "Unable to find INP.COUNTERI\r\nUnable to find INP.GENERALR"},
    TDamage{"cluster with more elements than the mesh", skFooting, ".MSH", Set<TIntegerBlock>("CLUSTER", 1, Huge), "Wrong size of MSH.CLUSTERI"},
    TDamage{"negative cluster outline", skFooting, ".MSH", Set<TIntegerBlock>("CLUSTER", 0, -7), "Wrong size of MSH.CLUSTERI"},
    TDamage{"cluster outline beyond the block", skFooting, ".MSH", Shorten<TIntegerBlock>("CLUSTER"), "Read past end of MSH.CLUSTERI"},
    TDamage{"node that doesn't exist", skFooting, ".MSH", Set<TIntegerBlock>("SOILELM", 5, 999999), "MSH.SOILELMI: Soil element 1 refers to node 999999"},
    TDamage{"stress points of another mesh", skFooting, ".MSH", Shorten<TDoubleBlock>("GPOINTS"), "Wrong size of MSH.GPOINTSR"},
    TDamage{"loads beyond the block", skFooting, ".MSH", Set<TIntegerBlock>("NFORCES", 0, Huge), "Wrong size of MSH.NFORCESI"},
    TDamage{"node without position", skFooting, ".MSH", Set<TDoubleBlock>("NODECOO", 3, std::nan("")), "MSH.NODECOOR: The coordinates of node 2 make no sense"},
    TDamage{"no nodes per element", skWedges, ".ZIN", Set<TIntegerBlock>("GENERAL", 0, 0), "Wrong size of ZIN.GENERALI"},
    TDamage{"element without cluster", skWedges, ".ZMS", Set<TIntegerBlock>("ELCLUST", 2, 0), "No cluster found for soil element 2"},
    TDamage{"connectivity of another mesh", skWedges, ".ZMS", Shorten<TIntegerBlock>("SOILELM"), "Wrong size of soil element connectivity block(ZMS)"},
    TDamage{"anchor of a class that doesn't exist", skFooting, ".MAT", Set<TByteBlock>("ANCHTYP", 0, 7), "Unexpected Anchor type ID: 7"},
    TDamage{"no coordinates", skBlock, ".ZMS", Remove("NODECOO", btDouble), "Unable to find ZMS.NODECOOR"}));
// clang-format on

TEST_P(DamagedStructures, LeaveTheRestOnDisplay)
{
    const TSampleCopy Sample(GetParam().Kind);
    Sample.Change(GetParam().Extension, GetParam().Damage);
    TProjectManager Project(Sample.File, catCalculationResults);
    // Opening succeeds in spite of the loss. The text is compared as a whole, which shows that no
    // other type of structure was lost and nothing else was reported.
    EXPECT_TRUE(Project.InitializeProject(1));
    EXPECT_EQ(Project.Problems().toStdString(),
              std::string("Unable to load all structures of type ") + GetParam().Problem + ".");
}

// clang-format off
INSTANTIATE_TEST_SUITE_P(, DamagedStructures, testing::Values(
    TDamage{"strut at a node that doesn't exist", skFooting, ".MSH", Set<TIntegerBlock>("FIXANCH", 0, 999999), "Fixed-end anchor"},
    TDamage{"node beside the wall that doesn't exist", skFooting, ".MSH", Set<TIntegerBlock>("INTFACE", 0, 999999), "Interface"},
    TDamage{"interface that isn't all there", skBlock, ".ZMS", Shorten<TIntegerBlock>("FSINTFA"), "Interface"},
    TDamage{"anchor with one end", skBlock, ".ZMS", [](TBinaryFile& File) { File.Find<TIntegerBlock>("NODANCH")->Add(1); }, "Node-to-node anchor"}));
// clang-format on

// Without the strut the prestress of the anchors would go to the wrong ones.
TEST(LostStructures, AreNamedWhenTheStepDoesNotFit)
{
    const TSampleCopy Sample(skFooting);
    // One value too many in the block makes the fixed-end anchors unreadable. That alone would
    // only be a notice, but the step file still has prestress for them. The lost type is named
    // behind the error, as it explains the wrong size.
    Sample.Change(".MSH",
                  [](TBinaryFile& File) { File.Find<TIntegerBlock>("FIXANCH")->Add(1); }); // no length
    TProjectManager Project(Sample.File, catCalculationResults);
    EXPECT_FALSE(Project.InitializeProject(1));
    EXPECT_THAT(Project.Problems().toStdString(),
                testing::EndsWith("Wrong size of LXX.PRESTRE_(I/R)\r\n"
                                  "Unable to load all structures of type Fixed-end anchor."));
}

// The project is open at step 2 with results loaded when the file of step 5 gets damaged. A
// failing SetStep must then bring back everything of step 2, not just its number.
TEST_P(DamagedStep, LeavesTheFormerStepOnDisplay)
{
    const TSampleCopy Sample(GetParam().Kind);
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(2)) << Project.Problems().toStdString();
    ASSERT_TRUE(Project.PrepareResultData({ctUtot, ctSigxxE, ctPExcess}));
    // Copies the values: a mere view of the project's results would be compared with itself
    // afterwards and prove nothing.
    const auto Values = [&](TResultBuffer Buffer) {
        const auto Values = Project.ResultData().Values(Buffer);
        return std::vector<double>(Values.begin(), Values.end());
    };
    const auto Displacements = Values(rbTotalDisplacements), Stresses = Values(rbStress);
    // Which elements are active also depends on the step, so it has to come back together with the
    // results.
    const bool WasActive = Project.DataModel().Mesh.IsActive(0);

    Sample.Change(GetParam().Extension, GetParam().Damage);
    // The file was changed while the project was open, hence the reload before the step is asked
    // for.
    Project.ReloadPhaseData();
    EXPECT_EQ(Project.SetStep(5), ceDataModelError);
    EXPECT_THAT(Project.Problems().toStdString(), testing::HasSubstr(GetParam().Problem));
    EXPECT_THAT(Project.Problems().toStdString(), Names(Sample.DataFile(GetParam().Extension)));
    EXPECT_EQ(Project.Step(), 2);
    EXPECT_EQ(Values(rbTotalDisplacements), Displacements);
    EXPECT_EQ(Values(rbStress), Stresses);
    EXPECT_EQ(Project.DataModel().Mesh.IsActive(0), WasActive);

    // Asked again, it fails again; other steps still open.
    EXPECT_EQ(Project.SetStep(5), ceDataModelError);
    // All rows damage the file of step 5 only, so step 4 must open, also right after two failures.
    EXPECT_EQ(Project.SetStep(4), ceNone) << Project.Problems().toStdString();
}

// clang-format off
INSTANTIATE_TEST_SUITE_P(, DamagedStep, testing::Values(
    TDamage{"no material sets", skFooting, ".005", Remove("SMATSET", btInteger), "Unable to find XXX.ELEMSWTI"},
    TDamage{"no phase file named", skFooting, ".005", Remove("LXXFILE", btInteger), "Unable to find XXX.LXXFILEI"},
    TDamage{"absurd number of state parameters", skFooting, ".005", [](TBinaryFile& File) {
                auto& Block = File.GetOrCreateDataBlock<TIntegerBlock>("CLUSINF", true);
                Block.Append(std::vector(3 * SampleClusterCount, int(Huge)));
            }, "Wrong size of XXX.CLUSINF"},
    TDamage{"too old", skFooting, ".005", [](TBinaryFile& File) { File.SetHeader("SORVIK 7.9 PLAS"); }, "Unable to load projects older than version 8"},
    TDamage{"switches of another mesh", skBlock, ".005", Shorten<TIntegerBlock>("FSSOILS"), "Wrong size of XXX.FSSOILSI"}));
// clang-format on

TEST(DamagedProject, RefusesAStepThatIsStillBeingWritten)
{
    const TSampleCopy Sample(skFooting);
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(2));
    QFile Step(Sample.DataFile(".005"));
    // Half a file has a sound beginning, so the damage shows only where the data ends.
    ASSERT_TRUE(Step.resize(Step.size() / 2));
    Project.ReloadPhaseData();
    EXPECT_EQ(Project.SetStep(5), ceDataModelError);
    EXPECT_THAT(Project.Problems().toStdString(), Names(Step.fileName()));
    EXPECT_EQ(Project.Step(), 2);

    // A file that is gone gives another answer than one that can't be read: ceStepNotFound instead
    // of ceDataModelError. Step 2 stays in both cases.
    ASSERT_TRUE(Step.remove());
    EXPECT_EQ(Project.SetStep(5), ceStepNotFound);
    EXPECT_EQ(Project.Step(), 2);
}

// A skipped line would give each soil the values of the next.
TEST(DamagedProject, RefusesATextFileWithABadLine)
{
    for (const char* Extension : {".MAT", ".MSH"}) {
        SCOPED_TRACE(Extension);
        const TSampleCopy Sample(skFooting);
        const QString FileName = Sample.DataFile(Extension);
        TBinaryFile(FileName).SaveAsText(FileName);
        // Shows that the text form opens as long as it is whole, so the refusal below can only be
        // due to the x.
        ASSERT_TRUE(TProjectManager(Sample.File, catCalculationResults).InitializeProject(1));

        QFile File(FileName);
        ASSERT_TRUE(File.open(QIODevice::ReadWrite));
        QByteArray Text = File.readAll();
        // Read from the inside: the first line that begins with R, the word "values" behind it,
        // and then the start of the next line. An x put there turns a value such as 1.5 into x1.5.
        const qsizetype FirstValue = Text.indexOf('\n', Text.indexOf("values", Text.indexOf("\nR"))) + 1;
        // The text has grown by one byte, so writing it from the start covers all of the old
        // contents and no remainder is left.
        File.seek(0);
        File.write(Text.insert(FirstValue, 'x'));
        File.close();
        TProjectManager Project(Sample.File, catCalculationResults);
        EXPECT_FALSE(Project.InitializeProject(1));
        EXPECT_THAT(Project.Problems().toStdString(), testing::HasSubstr("Found invalid value \"x"));
        EXPECT_THAT(Project.Problems().toStdString(), Names(FileName));
    }
}

TEST(StepHeader, MayHaveAThreePartVersionAndAKeywordOnItsSecondLine)
{
    const TSampleCopy Sample(skFooting);
    // The version ends at the space, and the keyword behind the line break sets UpdatedMesh. Three
    // parts must neither be refused nor make the project count as an old one.
    Sample.Change(".002", [](TBinaryFile& File) { File.SetHeader("SORVIK 9.10.1 \r\nUPDA"); });
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(2)) << Project.Problems().toStdString();
    EXPECT_FALSE(Project.DataModel().GenInfo.IsOld2D);
    EXPECT_TRUE(Project.DataModel().CalcInfo.UpdatedMesh);
}

TEST(DamagedProject, NamesTheFileThatIsEmpty)
{
    // Opening step 3 needs each of these files, those of its phase, .L02 and .W02, included.
    for (const char* Extension : {".OPI", ".SF4", ".MAT", ".INP", ".MSH", ".003", ".L02", ".W02"}) {
        const TSampleCopy Sample(skFooting);
        const QString FileName = Sample.DataFile(Extension);
        ASSERT_TRUE(QFile::resize(FileName, 0));
        TProjectManager Project(Sample.File, catCalculationResults);
        EXPECT_FALSE(Project.InitializeProject(3));
        EXPECT_THAT(Project.Problems().toStdString(), Names(FileName));
        // The file of step 5 is sound in every round, yet no step may be found: a project that
        // failed to open must not know part of its steps.
        EXPECT_EQ(Project.SetStep(5), ceStepNotFound); // nothing is half open
    }
}

// A group that can't be read doesn't count as loaded, and the next one loads.
TEST(DamagedProject, ReportsWhichResultsCantBeRead)
{
    const TSampleCopy Sample(skFooting);
    Sample.Change(".002", Shorten<TDoubleBlock>("SOILSTP"));
    TProjectManager Project(Sample.File, catCalculationResults);
    // Opening doesn't notice the short block, since stresses are only read when a result asks for
    // them.
    ASSERT_TRUE(Project.InitializeProject(2)) << Project.Problems().toStdString();
    EXPECT_FALSE(Project.PrepareResultData({ctSigxxE}));
    EXPECT_THAT(Project.Problems().toStdString(), testing::HasSubstr("Wrong size of XXX.SOILSTPR"));
    EXPECT_FALSE(Project.ResultData().LoadedResultGroups().Has(rgStresses));
    // Displacements don't need the damaged block, and this request also clears the text of the
    // former one.
    EXPECT_TRUE(Project.PrepareResultData({ctPUtot}));
    EXPECT_EQ(Project.Problems(), "");
}

// The flow may come in a file of its own, which another program can still be copying.
TEST(DamagedProject, ReadsResultsThatWereCompletedWhileItRead)
{
    const TSampleCopy Sample(skDewatering);
    std::vector<double> Flow;
    // Moves the flow out of the step file. NXXFILE then refers to number 8, whose file .N08 is
    // written below.
    Sample.Change(".008", [&](TBinaryFile& Step) {
        const auto Values = Step.Find<TDoubleBlock>("DARCYFL")->Values();
        Flow.assign(Values.begin(), Values.end());
        Step.Delete("DARCYFL", btDouble);
        Step.GetOrCreateDataBlock<TIntegerBlock>("NXXFILE", true).Append(std::vector{8});
    });
    const QString Part = Sample.DataFile(".N08"), Whole = Sample.DataFile(".whole");
    // The order matters: the whole file is written first, then one value is taken off, and the
    // second file, which the step refers to, comes out one value short.
    for (const QString& Name : {Whole, Part}) {
        TBinaryFile File;
        File.GetOrCreateDataBlock<TDoubleBlock>("DARCYFL", true).Append(Flow);
        File.SaveAsBinary(Name);
        Flow.pop_back();
    }
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(8)) << Project.Problems().toStdString();
    // Once half of the work is done, the whole file takes the place of the short one. The function
    // returns true before, during and after the exchange, so reading goes on; only a failed
    // exchange would cancel it.
    const auto Complete = [&](double Done, const QString&) {
        return Done < 0.5 || !QFile::exists(Whole) || (RemoveFile(Part) && QFile::rename(Whole, Part));
    };
    constexpr std::array Quantities{ctFlowField, ctRelPermability, ctVapourFluxTot};
    // The request that met the short file fails, although the file is whole by the time it ends.
    // The next one must read it anew and succeed, so nothing of the short block may be kept.
    EXPECT_FALSE(Project.PrepareResultData(Quantities, Complete));
    EXPECT_THAT(Project.Problems().toStdString(), testing::HasSubstr("XXX.DARCYFL"));
    EXPECT_TRUE(Project.PrepareResultData({ctFlowField})) << Project.Problems().toStdString();
}

TEST(DamagedProject, LosesOnlyTheResultsOfItsDamagedBlocks)
{
    const std::vector All{ctUtot, ctPUtot, ctSigxxE, ctPExcess};
    const struct
    {
        const char* Block;
        std::vector<TContourType> Lost;
    } Rows[] = {{"UTOT___", {ctUtot}}, {"SOILSTP", {ctSigxxE, ctPExcess}}};
    for (const TSampleKind Kind : {skFooting, skBlock})
        for (const auto& Row : Rows) {
            const TSampleCopy Sample(Kind);
            // Not every sample has both blocks in its step file; a row without its block has
            // nothing to damage.
            if (!TBinaryFile(Sample.DataFile(".005")).Find<TDoubleBlock>(Row.Block))
                continue;
            SCOPED_TRACE(Row.Block);
            // Reads the sound results of step 5 before the damage, to compare the surviving
            // quantities with.
            TProjectManager Sound(Sample.File, catCalculationResults);
            ASSERT_TRUE(Sound.InitializeProject(5) && Sound.PrepareResultData(All));

            Sample.Change(".005", Shorten<TDoubleBlock>(Row.Block));
            TProjectManager Project(Sample.File, catCalculationResults);
            ASSERT_TRUE(Project.InitializeProject(2)) << Project.Problems().toStdString();
            // A deque doesn't move its elements as it grows, so each object stays where it was
            // constructed.
            std::deque<TWantedResults> Windows; // each with a quantity of its own
            for (const TContourType Quantity : All)
                EXPECT_TRUE(Windows.emplace_back(Project).Set({Quantity}));
            // The step itself is accepted, and the text names the block. Results that other
            // windows want must not keep the user from the step.
            EXPECT_EQ(Project.SetStep(5), ceNone);
            EXPECT_THAT(Project.Problems().toStdString(), testing::HasSubstr(Row.Block));
            for (const TContourType Quantity : All) {
                const bool IsLost = std::ranges::count(Row.Lost, Quantity) > 0;
                EXPECT_EQ(Project.PrepareResultData({Quantity}), !IsLost) << Quantity;
                // A lost quantity must give no number at all. The values of step 2 would look
                // plausible, but they belong to another step.
                const double Value = TResultQuery(Project.ResultData(), Quantity, {.IsSmoothed = true})
                                         .Value(TResultEntity::SoilNode(0, 0));
                if (IsLost)
                    EXPECT_TRUE(std::isnan(Value));
                else
                    EXPECT_EQ(Value, TResultQuery(Sound.ResultData(), Quantity, {.IsSmoothed = true})
                                         .Value(TResultEntity::SoilNode(0, 0)));
            }
        }
}

TEST(DamagedProject, KeepsTheNotesOfTheStepsThatCanBeRead)
{
    const TSampleCopy Sample(skFooting);
    TProjectManager Sound(Sample.File, catCalculationResults);
    ASSERT_TRUE(Sound.InitializeProject(5));
    // Read while all files are whole, as the notes to compare with.
    const auto& SoundSteps = Sound.PhaseResults().Steps;
    for (const char* Extension : {".002", ".003"})
        QFile(Sample.DataFile(Extension)).resize(100);
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(5));
    const auto& Steps = Project.PhaseResults().Steps;
    ASSERT_EQ(Steps.size(), SoundSteps.size());
    for (std::size_t Index = 0; Index < Steps.size(); ++Index) {
        // Only the two cut steps lose their notes; they stay in the list, so the number of steps
        // is the same.
        const bool IsBad = Steps[Index].StepNr == 2 || Steps[Index].StepNr == 3;
        EXPECT_EQ(Steps[Index].HasCalcInfo, !IsBad) << Steps[Index].StepNr;
        if (!IsBad) {
            EXPECT_EQ(Steps[Index].CalcInfo.SMTime, SoundSteps[Index].CalcInfo.SMTime);
        }
    }
    EXPECT_THAT(Project.Problems().toStdString(), testing::HasSubstr(".002"));
    // The text names the first bad file and counts the rest: of two files, .002 is named and 1
    // more remains.
    EXPECT_THAT(Project.Problems().toStdString(), testing::EndsWith("and 1 more"));
}

TEST(DamagedProject, AsksTheOtherStepsOfAPhaseWhoseLastOneIsDamaged)
{
    const TSampleCopy Sample(skFooting);
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(5));
    const TPhaseResult& Phase = Project.PhaseResults(TStepNotes::LastOfPhases).Phases.back();
    // With a single step the first and the last would be the same, and the test would say nothing.
    ASSERT_GE(Phase.Steps.size(), 2u);
    const int Last = Phase.StepNr(), Other = Phase.Steps.front()->StepNr;
    // Opens the project anew each time, so that no notes from a former call are remembered. The
    // step must be in the list, since the result of the search is used without a check.
    const auto IsKnown = [&](int Step) {
        TProjectManager Opened(Sample.File, catCalculationResults);
        EXPECT_TRUE(Opened.InitializeProject(1));
        const auto& Steps = Opened.PhaseResults(TStepNotes::LastOfPhases).Steps;
        return std::ranges::find(Steps, Step, &TStepResult::StepNr)->HasCalcInfo;
    };
    EXPECT_FALSE(IsKnown(Other)) << "Its file need not come from a server.";
    // Cut to 100 bytes, the last step can no longer speak for its phase, so the notes must come
    // from the others, even though that opens more files.
    ASSERT_TRUE(QFile(Project.ProjectDir().StepFile(Last)).resize(100));
    EXPECT_TRUE(IsKnown(Other));
}

TEST(DamagedProject, SaysWhatIsMissing)
{
    const auto ProblemsOf = [](const TSampleCopy& Sample, TCallType CallType, int StepOrPhase) {
        TProjectManager Project(Sample.File, CallType);
        EXPECT_FALSE(Project.InitializeProject(StepOrPhase));
        return Project.Problems().toStdString();
    };
    for (const TSampleKind Kind : {skFooting, skBlock}) {
        const TSampleCopy Sample(Kind);
        EXPECT_EQ(ProblemsOf(Sample, catPreview, 99), "The project has no phase 99.");
        EXPECT_EQ(ProblemsOf(Sample, catCalculationResultsPhase, 99), "The project has no phase 99.");
        // Done after the questions about phases, since the copy is no longer whole from here on.
        // Only the folder is compared, because path() leaves out the file name.
        const QString Materials = TProjectDir(Sample.File).MAT(0);
        ASSERT_TRUE(QFile::remove(Materials));
        EXPECT_THAT(ProblemsOf(Sample, catCalculationResults, 2),
                    testing::StartsWith("Unable To find: " + QFileInfo(Materials).path().toStdString()));
    }
}

TEST(DamagedProject, NeedsItsInformationFileAndAKnownVersion)
{
    const TSampleCopy Sample(skBlock);
    const QString Information = Sample.DataFile(".OPI");
    QFile File(Information);
    ASSERT_TRUE(File.open(QIODevice::ReadOnly));
    const QByteArray Contents = File.readAll();
    File.close();
    // Each call starts from the untouched contents, so changes don't add up. Both files get the
    // same text, or the other one could still supply a valid version. If the line weren't found,
    // nothing would change and the project would open, which fails the test.
    const auto ProblemsWith = [&](const char* Line, const char* Instead) {
        for (const QString& Name : {Information, Sample.File}) {
            QFile Changed(Name);
            EXPECT_TRUE(Changed.open(QIODevice::WriteOnly));
            Changed.write(QByteArray(Contents).replace(Line, Instead));
        }
        TProjectManager Project(Sample.File, catCalculationResults);
        EXPECT_FALSE(Project.ReadProjectFile()) << Instead;
        return Project.Problems().toStdString();
    };
    // The sample has version 6, so both neighbours are tried: an older version is refused just
    // like a newer one.
    EXPECT_NE(ProblemsWith("Version=6", "Version=5"), "");
    EXPECT_NE(ProblemsWith("Version=6", "Version=7"), "");
    EXPECT_THAT(ProblemsWith("UnitLength=m", "UnitLength=furlong"), Names(Information));
    // With one file gone and the other empty there is nothing left to read, and the text is a
    // general one.
    QFile::remove(Information);
    QFile(Sample.File).resize(0);
    TProjectManager Project(Sample.File, catCalculationResults);
    EXPECT_FALSE(Project.InitializeProject(1));
    EXPECT_EQ(Project.Problems(), "Unable to load this project");
}

TEST(DamagedProject, StopsBetweenTwoBlocksWhenAsked)
{
    const TSampleCopy Sample(skFooting);
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(2));
    // Below any progress, so the first call passes the comparison.
    double Last = -1;
    int CallsAfterwards = 0; // on the way back to the former step
    EXPECT_EQ(Project.SetStep(5,
                              [&](double Done, const QString&) {
                                  // The first call at 0.5 or more is refused, which cancels the
                                  // step. Later calls come from the return to step 2; they are
                                  // refused too, but that must not stop the return.
                                  if (Last >= 0.5)
                                      return ++CallsAfterwards, false;
                                  EXPECT_GE(Done, Last);
                                  EXPECT_LE(Done, 1);
                                  Last = Done;
                                  return Done < 0.5;
                              }),
              ceDataModelError);
    EXPECT_GE(Last, 0.5);
    // More than five calls show that the return went on in spite of the refusals; step 2 would
    // otherwise be half loaded.
    EXPECT_GT(CallsAfterwards, 5);
    // A cancelled step gives the same ceDataModelError as a damaged one. Only the empty text tells
    // a caller that nothing is wrong with the files.
    EXPECT_EQ(Project.Problems(), "");
    EXPECT_EQ(Project.Step(), 2);
}
