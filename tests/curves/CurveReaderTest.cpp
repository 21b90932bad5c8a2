/*
 * Compares curves, which are read from the step files point by point, with what a fully loaded
 * project shows in its tables, and with closed formulas where the samples have them. The central
 * check reads many curves first, then moves the project through the same steps and compares number
 * by number. Other tests change the files of a private copy by damaging, locking, removing or
 * recalculating steps, and expect gaps and reports instead of old or mixed values. The last group
 * evaluates single points on small hand-made meshes, where averages can be worked out on paper.
 * NaN stands for "no value" throughout, so comparisons must allow for it.
 */
#include "curves/CurveReader.h"

#include "core/program/Toggles.h"
#include "core/tasks/Tasks.h"
#include "curves/CurveQuantities.h"
#include "curves/CurveVariables.h"
#include "curves/PointValue.h"
#include "entities/selection/SelectionManager.h"
#include "materials/MaterialClient.h"
#include "model/MaterialLookup.h"
#include "platform/FileLock.h"
#include "results/SkippedResults.h"
#include "samples/OlderProjects.h"
#include "storage/blocks/BinaryFile.h"
#include "support/KeptFileTime.h"
#include "support/KernelAtWork.h"
#include "tests/support/OpenedSample.h"

#include <QFile>
#include <QScopeGuard>

#include <gmock/gmock.h>

#include <set>

namespace {

// Fills in the Y source and leaves X at its default; the tests then compare Y step by step.
TCurve OverStep(const TNodeStressPoint& Point, TContourType Quantity, TResultParameter Parameter = {},
                bool IsSmoothed = true)
{
    return {.Y = TCurveSource::Of(Point.ToCurvePoint(), Quantity, Parameter, IsSmoothed)};
}

// A node and a stress point of every cluster and of every kind of structure; also the last, created node.
std::vector<TNodeStressPoint> PointsOf(const TDataModel& Model)
{
    const TMesh& Mesh = Model.Mesh;
    std::vector<TNodeStressPoint> Points;
    for (int Cluster = 0; Cluster < std::ssize(Model.Clusters); ++Cluster)
        if (const auto Elements = Mesh.ElementsOfCluster(Cluster); !Elements.empty()) {
            // Takes the middle element of the cluster. The remainder varies which of its corners
            // is used, the highest node number reaches nodes that were created last, and the final
            // index is the last stress point of the element: with 3 points per element, element 4
            // owns 12 to 14, and (4 + 1) * 3 - 1 = 14.
            const int Element = Elements[Elements.size() / 2];
            Points.emplace_back(Mesh.Node(Mesh.ElementNodes(Element)[Cluster % 3]));
            Points.emplace_back(Mesh.Node(std::ranges::max(Mesh.AllElementNodes(Element))));
            Points.emplace_back(Mesh.StressPoint((Element + 1) * Mesh.ElementType().NrStressPoints - 1));
        }
    const TStructureTypeSet InTables{fsWell, fsDrain, fsSurfaceDrain}; // whose menu selects them
    // Goes through the enumeration by number, so a new type of structure is included as soon as it
    // is in one of the two sets.
    for (auto Type = fsNone; Type < StructureTypeCount; Type = TStructureType(Type + 1))
        if (const auto Items = Model.Structures.Items(Type);
            !Items.empty() && (CurvePointStructureTypes | InTables).Has(Type)) {
            const TStructure& Structure = Items[Items.size() / 2];
            // The first node and the last of all its nodes, which may lie beyond the regular ones.
            for (const int Local : {0, Structure.TotalNodeCount() - 1})
                Points.emplace_back(Mesh.Node(Structure.Nodes[Local]), Structure);
            // Index 1 exists only if there are at least two stress points.
            if (Structure.NrStressPoints() > 1)
                Points.emplace_back(TStructureStressPoint(Mesh, Model.Structures, Structure, 1));
        }
    return Points;
}

// The number in the table of the loaded step, which has all its results.
double TableValue(const TProjectManager& Project, const TCurveSource& Source)
{
    // The step must be loaded and the quantity prepared by the caller. The value is NaN wherever
    // the table would have no row or no finite number, so a curve can be compared with it
    // directly.
    const TDataModel& Model = Project.DataModel();
    auto Entity = FindEntity(Model, Source.Point);
    if (!Entity || !Project.ResultData().IsContourTypePresent(Source.Quantity()))
        return NAN;
    const bool IsSoilNode = Entity->Kind == nspNode;
    // A node known just by its number gets a soil element, the first active one that contains it.
    // If there is none, Element stays negative and only a structure can still give the node a row.
    for (int Element = 0; IsSoilNode && Entity->Element < 0 && Element < Model.Mesh.ElementCount();
         ++Element) {
        const auto Nodes = Model.Mesh.AllElementNodes(Element);
        if (const auto Found = std::ranges::find(Nodes, Entity->Local);
            Found != Nodes.end() && Model.Mesh.IsActive(Element))
            Entity = TResultEntity::SoilNode(Element, int(Found - Nodes.begin()));
    }
    // Three cases decide on a row. A node outside active soil needs an enabled structure that uses
    // it; soil needs an active element whose result is not hidden; a structure must itself be
    // enabled.
    bool HasRow = false;
    if (Entity->Element < 0)
        Model.Structures.ForEach([&](const TStructure& Structure) {
            HasRow |= CurvePointStructureTypes.Has(Structure.StructureType()) && Structure.Enabled &&
                      Structure.UseNode(Entity->Local, true);
        });
    else if (IsSoilNode || Entity->Kind == nspStressPoint)
        HasRow = Model.Mesh.IsActive(Entity->Element) &&
                 !DoSkipResultDisplay(Model, {Source.Quantity(), Source.Parameter},
                                      Model.ClusterOf(Model.Mesh.Element(Entity->Element)));
    else
        HasRow = Model.Structures.Find(Entity->Element)->Enabled;
    const TResultQuery Query(
        Project.ResultData(), Source.Quantity(),
        {.IsSmoothed = Source.IsSmoothed, .Parameter = Source.Parameter, .NoStateParameterResult = NAN});
    const double Value = HasRow ? Query.Value(*Entity) : NAN;
    // Infinity becomes NaN as well, so there is one way to say that a value is missing.
    return std::isfinite(Value) ? Value : NAN;
}

// A sample in a folder of its own, whose files a test may change.
struct TOwnSample
{
    explicit TOwnSample(TSampleOptions Options)
        : Project(WriteSampleProject(Folder.path(), Options), catCalculationResults)
    {
        EXPECT_TRUE(Project.InitializeProject(TSampleModel(Options.Kind).LastStep()));
    }
    // Searches upwards from the middle of the mesh and has no upper limit, so the sample must have
    // an active element in its second half.
    TNode SoilNode() const
    {
        const TMesh& Mesh = Project.DataModel().Mesh;
        int Element = Mesh.ElementCount() / 2;
        while (!Mesh.IsActive(Element))
            ++Element;
        return Mesh.Node(Mesh.ElementNodes(Element)[0]);
    }

    // Project writes its files into Folder, and Reader works on Project, so they are declared in
    // this order. On destruction the reader and the project go first and the folder with the files
    // last.
    QTemporaryDir Folder;
    TProjectManager Project;
    TCurveReader Reader{Project};
};

// The first line has the form "rchar: 12345", and mid(7) skips the seven characters before the
// number. It counts what read calls return, also when that comes from the cache of the system, so
// a second run gives similar numbers. The result is -1 where there is no such file.
qint64 BytesRead()
{
    QFile File("/proc/self/io");
    return File.open(QIODevice::ReadOnly) ? File.readLine().mid(7).trimmed().toLongLong() : -1;
}

class TEverySample : public testing::TestWithParam<TSampleKindInfo>
{
};

// Leaves the project in the last step that was read, which a caller may rely on.
void ExpectEveryQuantityAsInTheTables(TProjectManager& Project)
{
    const TDataModel& Model = Project.DataModel();
    const int OpenStep = Project.Step();
    const std::vector<TNodeStressPoint> Points = PointsOf(Model);

    // Quantities that need other groups get a pass of their own: none may rely on what another has read.
    std::vector<std::pair<TResultGroupSet, std::vector<TCurve>>> Passes;
    // The second state parameter rather than the first, so that a reader which ignores the
    // parameter does not agree by chance.
    const TResultParameter Second = Model.StateParameters.At(1);
    for (int Number = 0; Number < ContourTypeCount; ++Number)
        for (const TNodeStressPoint& Point : Points) {
            const auto Quantity = TContourType(Number);
            // A user formula needs a definition in the project first; it has a test of its own at
            // the end.
            if (!IsCurveQuantity(Quantity, Point.NSPType()) || Quantity == ctCalcParameter)
                continue;
            const TResultGroupSet Groups = ResultGroupsOf(Model, Quantity, {});
            auto Pass =
                std::ranges::find_if(Passes, [&](const auto& Other) { return Other.first == Groups; });
            // The vector may move its contents when it grows, so the iterator returned by insert
            // replaces the old one.
            if (Pass == Passes.end())
                Pass = Passes.insert(Pass, {Groups, {}});
            Pass->second.push_back(OverStep(Point, Quantity, Second));
            // The source may insist on smoothing even when asked not to. The second curve would
            // then equal the first, and it is left out.
            if (const TCurve Rough = OverStep(Point, Quantity, Second, false); !Rough.Y.IsSmoothed)
                Pass->second.push_back(Rough);
        }
    TCurveReader Reader(Project);
    std::vector<TCurveValues> Values;
    for (const auto& [Groups, Curves] : Passes) {
        Values.push_back(Reader.Read(Curves));
        ASSERT_EQ(Values.back().Outcome.Message().toStdString(), "");
    }
    // The reader visits the step files by itself and must not move the project that the user has
    // open.
    EXPECT_EQ(Project.Step(), OpenStep);

    // Counts values that are neither missing nor zero, as evidence that something real was
    // compared.
    int Numbers = 0, Failures = 0;
    for (std::size_t Index = 0; Index < Values[0].Steps.size(); ++Index) {
        ASSERT_EQ(Project.SetStep(Values[0].Steps[Index]), ceNone);
        // One quantity per pass is enough, since its curves were put together because they need
        // the same groups.
        for (const auto& [Groups, Curves] : Passes)
            ASSERT_TRUE(Project.PrepareResultData({Curves[0].Y.Quantity()}));
        for (std::size_t Pass = 0; Pass < Passes.size(); ++Pass)
            for (std::size_t Curve = 0; Curve < Passes[Pass].second.size(); ++Curve) {
                const TCurveSource& Source = Passes[Pass].second[Curve].Y;
                const double Expected = TableValue(Project, Source);
                // The reader returns storage units and the table shows presentation units, hence
                // the conversion before comparing.
                const double Read = ConversionOf(Model, Source)(Values[Pass].Curves[Curve].Y[Index]);
                Numbers += !std::isnan(Read) && Read != 0;
                // Equality is exact on purpose: both ways should do the same arithmetic. Two
                // missing values count as equal, which needs its own condition because NaN differs
                // from itself.
                if (Read == Expected || (std::isnan(Read) && std::isnan(Expected)))
                    continue;
                ADD_FAILURE() << qPrintable(NameOf(Model, Source)) << " in step " << Project.Step() << ": "
                              << Read << ", but the table has " << Expected;
                // Gives up at the tenth difference; one mistake in a group could otherwise fill
                // the log with thousands of lines.
                ASSERT_LT(++Failures, 10);
            }
    }
    // Fails if nearly everything was missing or zero on both sides. Flow projects have fewer
    // quantities, so less is asked of them.
    EXPECT_GT(Numbers, Model.GenInfo.IsSorvflow ? 100 : 1000);
}

} // namespace

TEST_P(TEverySample, EveryQuantityEqualsTheResultTableInEveryStep)
{
    TOpenedSample Sample(GetParam().Kind);
    ExpectEveryQuantityAsInTheTables(Sample.Project);
}

// Changes each step file so that the mesh moves with its displacements, and presents lengths in mm
// and time in hours. A conversion that is left out or done twice then shows as a factor of 1000 or
// 24.
TEST(CurveReader, EveryQuantityOfAnUpdatedMeshInOtherUnitsEqualsTheResultTable)
{
    for (const TSampleKind Kind : {skSlope, skWedges}) {
        const TOwnSample Sample({.Kind = Kind, .StepCount = 4});
        for (const TStep& Step : Sample.Project.ExistingSteps()) {
            TBinaryFile File(Sample.Project.ProjectDir().StepFile(Step.Step));
            File.SetHeader("SORVIK 9.10 UPDA");
            File.Add<TDoubleBlock>("PPTCOPC").Append(std::array{double(Step.Step)}); // limits the suction
            File.Save();
        }
        // The files are opened again by a second project, because the one in Sample was
        // initialized before they were changed.
        TProjectManager Project(Sample.Project.FileName(), catCalculationResults);
        ASSERT_TRUE(Project.InitializeProject(TSampleModel(Kind).LastStep()));
        TUnitConverter& Units = Project.DataModel().GenInfo.PresentationUnits;
        Units.SetProjectUnit(unLength, "mm");
        Units.SetProjectUnit(unTime, "h");
        ExpectEveryQuantityAsInTheTables(Project);
        // Without moved coordinates the comparison would pass but prove nothing about them.
        EXPECT_TRUE(Project.DataModel().Mesh.HasUpdatedCoords());
    }
}

TEST(CurveReader, EveryQuantityOfFlowAndLayeredProjectsEqualsTheResultTable)
{
    OverrideToggle("OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_PASS", true);
    // Restores the toggle however the test ends, also when an ASSERT returns early; later tests in
    // the same process would otherwise run with it.
    const auto Restore =
        qScopeGuard([] { OverrideToggle("OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_PASS", {}); });
    for (const TOlderSampleInfo& Sample : OlderSamples) {
        if (Sample.ProjectType != ptSorvik2DFlow && Sample.ProjectType != ptSorvik3DKanvo)
            continue;
        SCOPED_TRACE(Sample.Keyword);
        const QTemporaryDir Folder;
        TProjectManager Project(WriteOlderSampleProject(Folder.path(), Sample), catCalculationResultsPhase);
        ASSERT_TRUE(Project.InitializeProject(-1));
        ExpectEveryQuantityAsInTheTables(Project);

        // The comparison above leaves the project in the last step, so the final point of the time
        // curve and the closed formula refer to the same one.
        const TCurve Curve{.Y = TCurveSource::Of(*FindCurveVariable("Time"))};
        EXPECT_NEAR(TCurveReader(Project).Read({&Curve, 1}).Curves[0].Y.back(),
                    TClosedForm(TSampleModel(Sample.Drawing), Project.Step()).TotalDays(), 1e-9);
    }
}

// The reference comes from a formula and not from another reader, so an error shared by the curves
// and the tables would show up here.
TEST_P(TEverySample, DisplacementsAndTimeEqualTheClosedForm)
{
    TOpenedSample Sample(GetParam().Kind);
    const TMesh& Mesh = Sample.Model().Mesh;
    const TNode Node = Mesh.Node(Mesh.ElementNodes(Mesh.ElementCount() / 2)[1]);
    // Displacement goes to X and time to Y, which also covers a curve whose X is a quantity at a
    // point.
    const TCurve Curve{OverStep(Node, ctUy).Y, TCurveSource::Of(*FindCurveVariable("Time"))};
    const TCurveValues Values = TCurveReader(Sample.Project).Read({&Curve, 1});
    ASSERT_EQ(Values.Steps.size(), Sample.Project.ExistingSteps().size());
    for (std::size_t Index = 0; Index < Values.Steps.size(); ++Index) {
        const TClosedForm Exact(Sample.Drawn, Values.Steps[Index]);
        EXPECT_NEAR(Values.Curves[0].Y[Index], Exact.TotalDays(), 1e-9);
        // The node may be outside active soil in some steps and then has no displacement, while
        // the time exists in each.
        if (!std::isnan(Values.Curves[0].X[Index])) {
            EXPECT_NEAR(Values.Curves[0].X[Index], Exact.TotalDisplacement(Node.Coord()).Y, 1e-12);
        }
    }
}

INSTANTIATE_TEST_SUITE_P(CurveReader, TEverySample, testing::ValuesIn(SampleKinds),
                         [](const auto& Info) { return std::string(Info.param.Name); });

TEST(CurveQuantities, AreOfferedWhereSomePhaseCalculatesThem)
{
    // The bool serves as the expected count: ctVx must be offered once if the project has dynamics
    // and not at all otherwise.
    for (const auto& [Kind, HasDynamics] : {std::pair{skFooting, false}, {skTunnel, true}}) {
        TOpenedSample Sample(Kind);
        Sample.ShowPhase(1); // before the earthquake
        const TCurvePoint Node = TNodeStressPoint(Sample.Model().Mesh.Node(0)).ToCurvePoint();
        const auto Offered = OfferedQuantities(Sample.Project, Node);
        EXPECT_EQ(std::ranges::count(Offered, ctVx, &TOfferedQuantity::Quantity), HasDynamics) << Kind;
        EXPECT_EQ(std::ranges::count(Offered, ctUx, &TOfferedQuantity::Quantity), 1) << Kind;

        // Starts with everything that is offered and strikes out what each step contains.
        // Something left at the end would be an offer without a single value in the project.
        std::set<TContourType> Missing;
        for (const TOfferedQuantity& Offer : Offered)
            Missing.insert(Offer.Quantity);
        for (const TStep& Step : Sample.Project.ExistingSteps()) {
            ASSERT_EQ(Sample.Project.SetStep(Step.Step), ceNone);
            std::erase_if(Missing, [&](TContourType Quantity) {
                return Sample.Project.ResultData().IsContourTypePresent(Quantity);
            });
        }
        // The message is evaluated only on failure, and then the set has a first element to name.
        EXPECT_TRUE(Missing.empty()) << Kind << " has no " << *Missing.begin();
    }
}

TEST(CurveQuantities, OfWellsAndDrainsAreTheColumnsOfTheirTables)
{
    TOpenedSample Sample(skDewatering);
    // Discharge and head must be among the offers, and the total keeps quantities of ordinary
    // nodes from being added.
    for (const auto& [Type, Count] : {std::pair{fsWell, 5}, {fsDrain, 4}}) {
        const TStructure& Element = Sample.Items(Type)[0];
        const TNodeStressPoint Node(Sample.Model().Mesh.Node(Element.Nodes[0]), Element);
        const auto Offered = OfferedQuantities(Sample.Project, Node.ToCurvePoint());
        EXPECT_EQ(std::ranges::count(Offered, ctTotalDischarge, &TOfferedQuantity::Quantity), 1);
        EXPECT_EQ(std::ranges::count(Offered, ctWellDrainHead, &TOfferedQuantity::Quantity), 1);
        EXPECT_EQ(std::ssize(Offered), Count);
    }
}

TEST(CurveReader, AMissingStepHasNoPointAndADamagedOneIsAGapThatIsReported)
{
    TOwnSample Sample({.Kind = skFooting});
    const TCurve Curve = OverStep(Sample.SoilNode(), ctUy);
    // Read before any file is touched and with a separate reader, so that Sample.Reader meets the
    // damaged files without knowing them from before.
    const TCurveValues Intact = TCurveReader(Sample.Project).Read({&Curve, 1});
    ASSERT_GE(Intact.Steps.size(), 5u);

    const auto FileOf = [&](int Index) { return Sample.Project.ProjectDir().StepFile(Intact.Steps[Index]); };
    // The files are cut short but stay in place, so their steps are still listed; the step whose
    // file is removed below disappears from the list.
    for (const int Damaged : {0, 3}) {
        const TKeptFileTime Kept(FileOf(Damaged));
        ASSERT_TRUE(QFile::resize(FileOf(Damaged), 1000));
    }
    ASSERT_TRUE(QFile::remove(FileOf(2)));
    const TCurveValues Values = Sample.Reader.Read({&Curve, 1});

    // Without step 2 the indices behind it move up by one. The damaged step 3 is now at index 2,
    // and index 3 must have the value that was at 4.
    ASSERT_EQ(Values.Steps.size(), Intact.Steps.size() - 1);
    EXPECT_TRUE(std::isnan(Values.Curves[0].Y[0]));
    EXPECT_EQ(Values.Curves[0].Y[1], Intact.Curves[0].Y[1]);
    EXPECT_TRUE(std::isnan(Values.Curves[0].Y[2]));
    EXPECT_EQ(Values.Curves[0].Y[3], Intact.Curves[0].Y[4]);
    EXPECT_EQ(Values.Outcome.UnreadableFiles, QStringList({FileOf(0), FileOf(3)}));
}

TEST(CurveReader, ABlockThatOneStepLacksDoesNotKeepTheValueOfTheStepBefore)
{
    TOwnSample Sample({.Kind = skTank});
    const std::vector<TStep> Steps = Sample.Project.ExistingSteps();
    // Looks for two successive steps of one phase, since data may be carried over from step to
    // step within a phase.
    const auto Pair = std::ranges::adjacent_find(Steps, {}, &TStep::Phase);
    ASSERT_NE(Pair, Steps.end());
    {
        // The braces close the file before the curve is read.
        const QString FileName = Sample.Project.ProjectDir().StepFile(Pair[1].Step);
        const TKeptFileTime Kept(FileName);
        TBinaryFile File(FileName);
        // Deleting a block that was not there would leave the test without meaning.
        ASSERT_TRUE(File.Find<TDoubleBlock>("DSATURA"));
        File.Delete("DSATURA", btDouble);
        File.Save();
    }
    const TCurve Curve = OverStep(Sample.Project.DataModel().Mesh.StressPoint(0), ctSaturation);
    const std::vector<double> Values = Sample.Reader.Read({&Curve, 1}).Curves[0].Y;
    EXPECT_FALSE(std::isnan(Values[Pair - Steps.begin()]));
    EXPECT_TRUE(std::isnan(Values[Pair - Steps.begin() + 1]));
}

// Only the parts that a value needs may be read from a step, or a curve over thousands of steps
// would take far too long.
TEST(CurveReader, AnotherStepOfAPhaseCostsUnderTenKilobytes)
{
    if (BytesRead() < 0)
        GTEST_SKIP() << "The system does not count the bytes that a process reads.";
    TOwnSample Sample({.Kind = skBlock, .NodeCount = 20000});
    const TDataModel& Model = Sample.Project.DataModel();
    const TStep Last = Sample.Project.ExistingSteps().back();
    // The limit of 10 kB says something only if the whole file is much larger.
    ASSERT_GT(QFile(Sample.Project.ProjectDir().StepFile(Last.Step)).size(), 5'000'000);
    const TStructure& Plate = Model.Structures.Items(fsPlate)[0];
    // A displacement, a pore pressure, a strain and a force in a plate, so that different blocks
    // of the file are involved.
    const TCurve Curves[] = {OverStep(Sample.SoilNode(), ctUz), OverStep(Sample.SoilNode(), ctPActive),
                             OverStep(Model.Mesh.StressPoint(7), ctEpszz),
                             OverStep({Model.Mesh.Node(Plate.Nodes[0]), Plate}, ctPlaneStructureM11)};
    for (const TCurve& Curve : Curves) {
        TStepPart Part;
        TPointValue(Model, Curve.Y.Point, Curve.Y.Quantity(), {}).AddNeeds(Part);
        std::vector<qint64> Bytes;
        // The same step is visited twice. The count at the first visit includes what is read once
        // per phase, so the difference between the two is the cost of one more step.
        Sample.Reader.ForEachStep(std::vector(2, Last), Part,
                                  [&](auto, const auto&) { Bytes.push_back(BytesRead()); });
        EXPECT_LT(Bytes.at(1) - Bytes.at(0), 10'000) << qPrintable(Curve.Y.Identifier);
    }
}

TEST(CurveReader, AStepThatAnotherProgramIsWritingIsAGapThatIsReported)
{
    TOwnSample Sample({.Kind = skSlope, .StepCount = 2});
    const QString File = Sample.Project.ProjectDir().StepFile(Sample.Project.ExistingSteps()[0].Step);
    // The lock is held until the end of the test, so the reader finds the file present but not
    // readable. The step after it must be unaffected.
    const auto Lock = MakeFileLock(File);
    ASSERT_TRUE(Lock->AcquireWrite());
    const TCurve Curve = OverStep(Sample.SoilNode(), ctUy);
    const TCurveValues Values = Sample.Reader.Read({&Curve, 1});
    EXPECT_TRUE(std::isnan(Values.Curves[0].Y[0]));
    EXPECT_FALSE(std::isnan(Values.Curves[0].Y[1]));
    EXPECT_EQ(Values.Outcome.UnreadableFiles, QStringList(File));
}

// A phase may be recalculated while its curve is shown, and its file list then mixes old and new
// steps. Each case does such a change before or during reading, and the curve may have gaps but no
// mixture.
TEST(CurveReader, NeverJoinsStepsOfTwoCalculations)
{
    constexpr int Phase = 4;
    // Former has to come first: the empty braces in the table of cases set all four entries to
    // zero, which is Former.
    enum TShown { Former, Gap, New };
    const struct
    {
        const char* Name;
        // A member function of TKernelAtWork fits as well, because the object is then the
        // argument.
        std::function<void(const TKernelAtWork&)> Work;
        std::array<TShown, 4> Expected;   // of the steps of the phase
        std::array<TShown, 4> Afterwards; // when the project has looked at its phases again
    } Cases[] = {
        {"its input is written", &TKernelAtWork::WriteInput, {Gap, Gap, Gap, Gap}, {Gap, Gap, Gap, Gap}},
        {"half of its steps are new",
         [](const TKernelAtWork& Kernel) { Kernel.Replace(0, 2); },
         {Gap, Gap, Former, Former},
         {Gap, Gap, Former, Former}},
        {"its input was edited", &TKernelAtWork::EditInput, {}, {}},
        {"its ends are new",
         [](const TKernelAtWork& Kernel) {
             // The upper bound is excluded, as the expected gaps show: these two calls replace the
             // first and the last of the four steps.
             Kernel.Replace(0, 1);
             Kernel.Replace(3, 4);
         },
         {Gap, Former, Former, Gap},
         {Gap, Former, Former, Gap}},
        {"all of its steps are new", &TKernelAtWork::Calculate, {Gap, Gap, Gap, Gap}, {New, New, New, New}},
    };
    for (const TSampleKind Kind : {skFooting, skBlock})
        for (const auto& Case : Cases)
            for (const bool IsDuringReading : {false, true}) {
                SCOPED_TRACE(testing::Message() << Case.Name << ", kind " << Kind << ", " << IsDuringReading);
                TOwnSample Sample({.Kind = Kind});
                const TKernelAtWork Kernel(Sample.Project.FileName(), Phase);
                ASSERT_EQ(Kernel.Steps.size(), 4u);
                const TCurve Curve = OverStep(Sample.SoilNode(), Kind == skBlock ? ctUz : ctUy);
                const TCurveValues Before = Sample.Reader.Read({&Curve, 1});
                // Position of the first step of the phase in the whole curve. The four steps from
                // here on follow the table, and the others must keep their values in every case.
                const std::size_t First = std::ranges::find(Before.Phases, Phase) - Before.Phases.begin();
                const auto Expect = [&](const TCurveValues& Values, const std::array<TShown, 4>& Expected) {
                    for (std::size_t Index = 0; Index < Before.Steps.size(); ++Index) {
                        const TShown Shown =
                            Index < First || Index >= First + 4 ? Former : Expected[Index - First];
                        const double Value = Values.Curves[0].Y.at(Index);
                        // A new step is recognized by its value: the recalculated steps are
                        // expected to show that of the last step of the project, which tells them
                        // from the former ones.
                        if (Shown == Gap)
                            EXPECT_TRUE(std::isnan(Value)) << Index;
                        else
                            EXPECT_EQ(Value,
                                      Before.Curves[0].Y[Shown == New ? Before.Steps.size() - 1 : Index])
                                << Index;
                    }
                    EXPECT_EQ(std::ssize(Values.Outcome.UnreadableFiles), std::ranges::count(Expected, Gap));
                };

                // Changes the files while the fourth step of the phase is being visited, when
                // three have already been passed on. The outcome must still list those among them
                // that are outdated, so that a caller can withdraw their values.
                if (IsDuringReading) {
                    TStepPart Part;
                    const TReadOutcome Outcome = Sample.Reader.ForEachStep(
                        Sample.Project.ExistingSteps(), Part, [&](std::size_t Index, const TResultData&) {
                            if (Index == First + 3)
                                Case.Work(Kernel);
                        });
                    EXPECT_EQ(std::ssize(Outcome.Outdated), std::ranges::count(Case.Expected, Gap));
                } else {
                    Case.Work(Kernel);
                }
                Expect(Sample.Reader.Read({&Curve, 1}), Case.Expected);
                // Two ways of looking at the phases again: a second project that takes over the
                // watch of the first, and a reload within the first. Both must accept a complete
                // new calculation and still refuse a mixed one.
                TProjectManager Reopened(Sample.Project.FileName(), catCalculationResults);
                ASSERT_TRUE(Reopened.InitializeProject(Sample.Project.Step()));
                Reopened.ContinueWatch(Sample.Project.Watch());
                Expect(TCurveReader(Reopened).Read({&Curve, 1}), Case.Afterwards);
                Sample.Project.ReloadPhaseData();
                Expect(Sample.Reader.Read({&Curve, 1}), Case.Afterwards);
            }
}

// The user has typed another one in the input program since, and saved it.
TEST(CurveReader, DerivesHeadsWithTheWeightOfWaterOfTheCalculation)
{
    TOwnSample Sample({.Kind = skDewatering});
    const TCurve Curve = OverStep(Sample.SoilNode(), ctGWHead);
    const std::vector<double> Before = Sample.Reader.Read({&Curve, 1}).Curves[0].Y;
    // Two curves made of nothing but NaN would be equal too.
    ASSERT_TRUE(std::ranges::any_of(Before, [](double Head) { return std::isfinite(Head); }));
    {
        // The scope ends the access to the input file before the new reader starts.
        TBinaryFile Input(Sample.Project.ProjectDir().INP());
        Input.SetDblValue("GENERAL", 1, 12.5);
        Input.Save();
    }
    TCurveReader Reader(Sample.Project);
    // Dry or missing points are NaN in both curves, which an ordinary comparison of doubles would
    // count as different.
    EXPECT_THAT(Reader.Read({&Curve, 1}).Curves[0].Y,
                testing::Pointwise(testing::NanSensitiveDoubleEq(), Before));
}

// Each question about it looks at all files, and a phase may have thousands of steps.
TEST(CurveReader, AsksOnceAboutAModifiedPhase)
{
    TOwnSample Sample({.Kind = skFooting});
    int Questions = 0;
    // The handler is called when the project reports a modification, so the counter shows how
    // often the question came up.
    const auto Link = Sample.Project.OnModified.AddHandler([&] { ++Questions; });
    const TCurve Curve = OverStep(Sample.SoilNode(), ctUy);
    const TKernelAtWork Kernel(Sample.Project.FileName(), Sample.Project.Phase());
    // With a single step, asking once per step and once per phase would look the same.
    ASSERT_GT(Kernel.Steps.size(), 1u);
    Kernel.Calculate();
    const TReadOutcome Outcome = Sample.Reader.Read({&Curve, 1}).Outcome;
    EXPECT_EQ(Outcome.Outdated.size(), Kernel.Steps.size());
    EXPECT_EQ(Questions, 1);
}

// Material windows of any project read it on the main thread while the task runs.
TEST(CurveReader, LeavesTheSharedMaterialClientAlone)
{
    TOpenedSample Sample(skSlope);
    // Puts the shared client into a known state, and the reading must leave it so. A curve without
    // sources is enough, as the steps are visited anyway.
    InitOutputMaterialClient(false, true);
    const TCurve Curve;
    TCurveReader(Sample.Project).Read({&Curve, 1});
    EXPECT_TRUE(GetMaterialClient().Is3D());
}

// The stop is requested from within the second visit. That visit still finishes, and no third one
// may follow.
TEST(CurveReader, StoppingLeavesTheLaterStepsUnread)
{
    TOwnSample Sample({.Kind = skFooting});
    int Visits = 0;
    const TReadOutcome Outcome =
        Sample.Reader.ForEachStep(Sample.Project.ExistingSteps(), {}, [&](auto, const auto&) {
            if (++Visits == 2)
                TSvkTaskController::RunningTasks().at(0)->Stop();
        });
    EXPECT_TRUE(Outcome.IsStopped);
    EXPECT_EQ(Visits, 2);
}

// A curve without values must not look as if there were no stress.
TEST(CurveReader, NamesNonporousMaterialThatTheUserHides)
{
    TOpenedSample Sample(skPiles);
    TDataModel& Model = Sample.Project.DataModel();
    // First stress point of the first active element with the wanted kind of material. The search
    // has no end of its own, so the sample must contain both kinds.
    const auto PointIn = [&](bool IsNonporous) {
        int Element = 0;
        while (!Model.Mesh.IsActive(Element) ||
               MaterialIsNonporous(Model.Clusters[Model.Mesh.ClusterOf(Element)].Material) != IsNonporous)
            ++Element;
        return Model.Mesh.Element(Element).StressPoint(0);
    };
    for (const bool IsConcrete : {false, true})
        for (const bool IsShown : {false, true}) {
            // The setting is changed in the model between readings, and a new reader is made for
            // each combination so that it applies.
            Model.ShowStressForNonPorous = IsShown;
            const TCurve Curve = OverStep(PointIn(IsConcrete), ctSigyyE);
            const TCurveValues Values = TCurveReader(Sample.Project).Read({&Curve, 1});
            // Of the four combinations, hidden concrete alone has no stress, and it alone may
            // produce the note.
            const bool IsMissing = IsConcrete && !IsShown;
            EXPECT_EQ(std::isnan(Values.Curves[0].Y.back()), IsMissing);
            EXPECT_EQ(Values.Outcome.Notes(),
                      IsMissing ? QStringList("Hidden: nonporous material") : QStringList());
        }
}

TEST(CurveReader, PhasesThatStartFromTheSameOneAreBranches)
{
    TOpenedSample Sample(skFooting); // its last two phases have the same parent
    // Without any curve the steps, phases and branches are still returned.
    const TCurveValues Values = TCurveReader(Sample.Project).Read({});
    const TPhaseDataList& Phases = Sample.Project.PhaseList();
    const int Last = Phases[Phases.Count() - 1].ID();
    // The main line and the first of the two sister phases have branch 0; the last phase starts a
    // branch named by its own number, so that no line is drawn from its sister to it.
    for (std::size_t Index = 0; Index < Values.Steps.size(); ++Index)
        EXPECT_EQ(Values.Branches[Index], Values.Phases[Index] == Last ? Last : 0) << Values.Steps[Index];
}

// Two triangles share the edge between nodes 1 and 2, and the pressure at node 1 is followed while
// first one and then the other becomes inactive.
TEST(PointValue, APorePressureAtANodeIsSmoothedOverTheActiveElements)
{
    const TOpenedSample Sample(skFooting);
    TDataModel Model;
    Model.Mesh.SetElementType(3, false);
    Model.Mesh.SetNodes({{0, 0, 0}, {0, 2, 0}, {-1, 0, 0}, {3, 0, 0}}); // areas 1 and 3
    Model.Mesh.SetElements(std::array{1, 2, 3, 1, 4, 2}, {0, 0});
    Model.Mesh.Finish();
    Model.Clusters.resize(1);
    Model.Clusters[0].SetSoilMatNo(1);
    Model.Clusters[0].Material = Sample.Model().Clusters[scSand].Material;
    // Both refer to the same node, but the second is tied to the first element; element numbers
    // count from 1 here and from 0 in SetActive. They are created once and must follow later
    // changes of the model.
    const TPointValue Pressure(Model, {.ID = 1}, ctPActive, {});
    const TPointValue InFirst(Model, {.ID = 1, .SoilElement = 1}, ctPActive, {});
    TResultData Results(Model);
    Results.SetLoadedResultGroups(AllResultGroups());
    const std::span<double> Steady = Results.Edit(rbPSteadyWithSuction);
    std::ranges::fill(Steady, -20);
    // The first half of the stress points belongs to the first triangle, with area 1. Smoothing
    // weighs an element by the inverse of its area, so the weights are 1 and 1/3, and (-10 - 20 /
    // 3) / (4 / 3) = -12.5. Weights by area would give -17.5.
    std::ranges::fill(Steady.first(Steady.size() / 2), -10);

    EXPECT_NEAR(Pressure.Of(Results), -12.5, 1e-12);
    Model.Mesh.SetActive(0, false);
    // Activity is changed in the mesh, and the results have to be told before they are evaluated
    // again.
    Results.ModelChanged();
    EXPECT_NEAR(Pressure.Of(Results), -20, 1e-12);
    EXPECT_TRUE(std::isnan(InFirst.Of(Results))) << "the other soil may lie behind a lining";
    Model.Mesh.SetActive(1, false);
    Results.ModelChanged();
    EXPECT_TRUE(std::isnan(Pressure.Of(Results)));
}

// Each triangle has its own cluster here, so that one of them can be dry.
TEST(PointValue, BesideDrySoilANodeHasThePorePressureOfTheWetOne)
{
    const TOpenedSample Sample(skFooting);
    TDataModel Model;
    Model.Mesh.SetElementType(3, false);
    Model.Mesh.SetNodes({{0, 0, 0}, {0, 2, 0}, {-1, 0, 0}, {3, 0, 0}});
    Model.Mesh.SetElements(std::array{1, 2, 3, 1, 4, 2}, {0, 1});
    Model.Mesh.Finish();
    Model.Clusters.resize(2);
    for (TCluster& Cluster : Model.Clusters) {
        Cluster.SetSoilMatNo(1);
        Cluster.Material = Sample.Model().Clusters[scSand].Material;
    }
    Model.Clusters[0].IsDry = true;
    TResultData Results(Model);
    Results.SetLoadedResultGroups(AllResultGroups());
    // The dry triangle has stored pressures too, but must not take part. Counted as zero, it would
    // turn the result into (0 - 20 / 3) / (4 / 3) = -5.
    std::ranges::fill(Results.Edit(rbPSteadyWithSuction), -20);
    EXPECT_NEAR(TPointValue(Model, {.ID = 1}, ctPActive, {}).Of(Results), -20, 1e-12);
}

TEST(PointValue, BothSidesOfAnInterfaceHaveItsStressesAndTheirOwnMovement)
{
    TOpenedSample Sample(skDewatering);
    ASSERT_TRUE(Sample.Project.PrepareResultData({ctUtot, ctInterfaceShearStress}));
    const TDataModel& Model = Sample.Model();
    for (const TStructure& Interface : Sample.Items(fsInterface)) {
        if (!Interface.Enabled)
            continue;
        // The structure is given along with the node, so that a quantity of the interface can be
        // evaluated at a node which soil or a wall uses as well.
        const auto ValueAt = [&](int Node, TContourType Quantity) {
            const TCurvePoint Point = TNodeStressPoint(Model.Mesh.Node(Node), Interface).ToCurvePoint();
            return TPointValue(Model, Point, Quantity, {}).Of(Sample.Project.ResultData());
        };
        for (int Local = 0; Local < Interface.NodeCount; ++Local) {
            // Each local number stands for a pair of nodes, one on either side. Stresses belong to
            // the pair and must be equal, while each node keeps its own displacement.
            const int Soil = Interface.Nodes[Local], Wall = Interface.NodeW(Local);
            EXPECT_EQ(ValueAt(Wall, ctInterfaceShearStress), ValueAt(Soil, ctInterfaceShearStress));
            for (const int Node : {Soil, Wall})
                EXPECT_EQ(ValueAt(Node, ctUy), TResultQuery(Sample.Project.ResultData(), ctUy,
                                                            {.IsSmoothed = false, .InStorageUnits = true})
                                                   .Value(TResultEntity::Node(Node)));
        }
    }
}

TEST(CurveReader, AUserFormulaReadsTheGroupsOfItsVariables)
{
    TOpenedSample Sample(skSlope);
    TDataModel& Model = Sample.Project.DataModel();
    // The formula under test stands second, so it has to be found by its name. Its variables A and
    // B come from different quantities, stress and strain.
    Model.CalculatedResults =
        TCalculatedResults({{{}, "Unused", "", "1"}, {{{ctSigyyE}, {ctEpsyy}}, "Sum", "", "A + 1000 * B"}});
    const TStressPoint Point =
        Model.FindSoilElementAt(Model.Mesh.Bounds().Min + TSvkPoint{1, 1, 0}).StressPoint(0);
    TCurveReader Reader(Sample.Project);
    const auto Last = [&](const TCurve& Curve) { return Reader.Read({&Curve, 1}).Curves[0].Y.back(); };
    // The formula is read first and by itself, so the groups for stress and strain have to be
    // derived from its variables.
    const double Sum = Last(OverStep(Point, ctCalcParameter, TResultParameter("Sum")));
    EXPECT_DOUBLE_EQ(Sum, Last(OverStep(Point, ctSigyyE)) + 1000 * Last(OverStep(Point, ctEpsyy)));
    // Zeros for the sum and for both variables would satisfy the equation above; a compressive
    // stress shows that values were read.
    EXPECT_LT(Sum, 0);
}
