/*
 * Tests how a project manager stores the user's views, annotations and curve points, how it
 * changes steps, and how cuts get their numbers. Many tests change something through one manager,
 * save it or let it go, and open another on the same files to see what arrived. Hashes of the
 * folder show whether anything was written. Problems reported through the fixture are often taken
 * out with std::exchange, so that a later check sees just the new ones. The tests of cuts need no
 * project.
 */
#include "OutputProjectFixture.h"

#include "core/text/Letters.h"
#include "core/text/TextCodecs.h"
#include "curves/GraphList.h"
#include "entities/selection/SelectionManager.h"
#include "loading/projects/WantedResults.h"
#include "printing/PrintContext.h"
#include "project/OpenCuts.h"
#include "storage/blocks/BinaryFile.h"
#include "support/KeptFileTime.h"
#include "support/KernelAtWork.h"
#include "support/KilledPrograms.h"
#include "support/PlacedSample.h"

#include <QDir>
#include <QScopeGuard>
#include <QTest>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

// With the default ID the view is listed after opening. The test with a newer program's files
// passes 99, which is kept in the file but not listed.
QByteArray StoredViewXml(const QByteArray& Note, int ID = 1)
{
    return "<StoredView Step='3' Phase='1'><Description>" + Note + "</Description><VisualizationData ID='" +
           QByteArray::number(ID) + "'><Note>" + Note + "</Note></VisualizationData></StoredView>";
}

// --- The user's files

TEST_F(OutputProject, KeepsTheUsersWorkUntilItIsOpenedAgain)
{
    auto Project = Open(catCalculationResults, 4);
    const int Phase = Project->Phase();
    // The name has characters that XML must escape and is used twice, so equal names must not be
    // merged into one.
    Work(*Project, "<Dam> & \"weir\"", 5);
    Work(*Project, "<Dam> & \"weir\"", 6);
    // Added with true, unlike the views of Work(), and not among the two expected after opening
    // again.
    Project->StoredViewList().Add({TNoteDocument(*Project), "* for the report", true});
    // Nothing calls SaveAll() here, so letting go of the manager must be enough to store the work.
    Project.reset();

    Project = Open();
    EXPECT_THAT(Descriptions(*Project), ElementsAre("<Dam> & \"weir\"", "<Dam> & \"weir\""));
    const TStoredView& View = Project->StoredViewList().GetStoredViews(1);
    EXPECT_EQ(View.StepPhaseDescription(Project->PhaseList()), QString("Step 4 (phase %1)").arg(Phase));
    EXPECT_EQ(View.TypeDescription(), "Model view");
    EXPECT_EQ(View.CreateDocument(*Project)->GetDescription(), "<Dam> & \"weir\"");
    EXPECT_EQ(Project->GlobalPlotAnnotations().Count(), 2);
    EXPECT_TRUE(Project->CurvesManager().NodeStressPointList().IsKnown(Project->DataModel().Mesh.Node(6)));
    EXPECT_THAT(Problems, IsEmpty());
}

TEST_F(OutputProject, SavesEveryChangeAtOnceInCaseTheProgramIsKilled)
{
    const auto Project = Open();
    Work(*Project, "first", 5);
    TGraph Graph;
    Project->CurvesManager().PrepareGraphs().Save(Graph);
    // Opens the files with a fresh manager again and again until the counts fit or the time is up.
    // Project stays open meanwhile, so its destructor cannot be what saved them. The comma makes
    // LoadStoredViews() a part of the condition.
    const auto HasSaved = [&](int Views, int Charts) {
        return QTest::qWaitFor([&] {
            TOutputProjectManager Other(File, catCalculationResultsPhase);
            return Other.InitializeProject(-1) && (Other.LoadStoredViews(), true) &&
                   Other.StoredViewList().Count() == Views &&
                   Other.GlobalPlotAnnotations().Count() == Views &&
                   Other.CurvesManager().NodeStressPointList().Count() == Views &&
                   Other.CurvesManager().PrepareGraphs().Count() == Charts;
        });
    };
    EXPECT_TRUE(HasSaved(1, 1));
    Work(*Project, "second", 6);
    // Two views but no chart are expected next, so a deletion has to reach the disk as well as an
    // addition.
    Project->CurvesManager().PrepareGraphs().Delete(0);
    EXPECT_TRUE(HasSaved(2, 0));
    EXPECT_THAT(Problems, IsEmpty());
}

TEST_F(OutputProject, StaysOpenWhenTheUsersWorkCannotBeSavedUnlessHeSaysOtherwise)
{
    const auto Project = Open();
    // A folder with something in it now has the name of the annotations file, so the file cannot
    // be written there.
    QDir().mkpath(Dir.ANT() + "/in the way");
    Work(*Project, "new", 5);
    // The wait runs the event loop, in which the project tries to save on its own.
    EXPECT_TRUE(QTest::qWaitFor([&] { return !Problems.empty(); }));
    EXPECT_THAT(std::exchange(Problems, {}), ElementsAre(HasSubstr(".ANT could not be saved")));

    TUserFiles& Files = Project->UserFiles();
    // The answer decides: false keeps the project open, true lets it close although the file is
    // still unsaved.
    Files.AskUser = [] { return false; };
    EXPECT_FALSE(Files.PrepareClosing());
    Files.AskUser = [&] {
        EXPECT_EQ(Files.Problems().size(), 1);
        const QString Copies = Files.WriteCopies(Folder(""), "rescued");
        EXPECT_EQ(QDir(Copies).entryList({"*.ANT"}).size(), 1);
        // A second set of copies under the same name gets a folder of its own instead of replacing
        // the first.
        EXPECT_TRUE(Files.WriteCopies(Folder(""), "rescued").endsWith("rescued (2)"));
        return true;
    };
    EXPECT_TRUE(Files.PrepareClosing());

    // Another project may stay open, and so this one, too.
    ASSERT_TRUE(QDir(Dir.ANT()).removeRecursively());
    // With the obstacle gone, closing has to succeed by saving once more, without a question. Had
    // the copies made above counted as saving, the label would be missing from the project's own
    // file afterwards.
    Files.AskUser = {};
    EXPECT_TRUE(Files.PrepareClosing());
    EXPECT_EQ(Open()->GlobalPlotAnnotations().Count(), 1) << "a copy elsewhere was taken for the file";
    EXPECT_THAT(Problems, IsEmpty());
}

TEST_F(OutputProject, StaysOpenWhenItsFolderHasGoneWithTheUsersWork)
{
    const auto Project = Open();
    TUserFiles& Files = Project->UserFiles();
    Work(*Project, "precious", 5);
    ASSERT_TRUE(Files.SaveAll());
    // The folder's name contains %1, which QString::arg() would replace if the path were used as a
    // pattern.
    const QString Data = QFileInfo(Dir.SVS()).path(), Away = Folder("away 100%1");
    ASSERT_TRUE(QDir().rename(Data, Away));
    ASSERT_TRUE(QFile::rename(File, File + ".away"));
    int Questions = 0;
    QString Copies;
    Files.AskUser = [&] {
        ++Questions;
        // One problem for each file that Work() changed: views, annotations and curve points.
        EXPECT_EQ(Files.Problems().size(), 3);
        Copies = Files.WriteCopies(Folder(""), "away 100%1");
        // The plain name is taken by the folder just moved away, hence the (2).
        EXPECT_EQ(Copies, Away + " (2)");
        return false;
    };
    EXPECT_FALSE(Files.PrepareClosing());
    EXPECT_EQ(Questions, 1);
    ASSERT_TRUE(QDir().rename(Away, Data) && QFile::rename(File + ".away", File));
    // AskUser would still answer false, so closing succeeds here because there is nothing left to
    // ask about.
    EXPECT_TRUE(Files.PrepareClosing());
    const QStringList Copied = QDir(Copies).entryList(QDir::Files);
    EXPECT_EQ(Copied.size(), 3);
    // QFile::copy() does not replace a file, so the copies need names that are still free beside
    // the originals. The same label then lies there in two files and must be counted once.
    for (const QString& Name : Copied)
        EXPECT_TRUE(QFile::copy(Copies + '/' + Name, Data + '/' + Name));
    EXPECT_EQ(Open()->GlobalPlotAnnotations().Count(), 1) << "one label is there twice";
    EXPECT_THAT(Problems, IsEmpty());
}

TEST_F(OutputProject, WritesNothingUnlessItOpenedAndTheUserChangedSomething)
{
    // The manager is a temporary: it is destroyed at the end of this statement, which stores the
    // work.
    Work(*Open(), "first", 5);
    {
        const auto Selecting = Open(catMeshPointSelection, 0);
        ASSERT_TRUE(Selecting->SelectionManager().AddNode(Selecting->DataModel().Mesh.Node(7)));
    }
    // In a layout of their own, so that rewriting them would show.
    for (const QString& Name : {Dir.SVS(), Dir.ANT(), Dir.NSL(), Dir.HIS()}) {
        ASSERT_TRUE(QFile::exists(Name)) << Name.toStdString();
        // simplified() turns line ends and runs of spaces into single spaces, so writing the same
        // content again would change the hash. The HIS file is left alone because its lines carry
        // meaning.
        if (Name != Dir.HIS())
            WriteBytes(Name, BytesOfFile(Name).simplified());
    }
    auto Before = Hashes();

    EXPECT_EQ(Open()->SetStep(2), ceNone);
    EXPECT_EQ(Open(catMeshPointSelection, 0)->SelectionManager().NodeCount(), 1);
    EXPECT_EQ(Hashes(), Before) << "after only looking";

    // A progress function that returns false cancels the load.
    EXPECT_FALSE(
        Create(catMeshPointSelection)->InitializeProject(0, [](double, const QString&) { return false; }));
    EXPECT_EQ(Hashes(), Before) << "after a cancelled load";
    {
        // Even real changes to a work copy must not reach the user's files.
        const auto Copy = Open()->GetWorkProject();
        ASSERT_TRUE(Copy->InitializeProject(2));
        Work(*Copy, "animation", 8);
    }
    EXPECT_EQ(Hashes(), Before) << "after a work copy";
    EXPECT_THAT(Problems, IsEmpty());

    QFile::remove(Dir.MSH());
    // Taken anew, since removing the mesh file has itself changed the folder.
    Before = Hashes();
    for (const TCallType CallType : {catCalculationResultsPhase, catMeshPointSelection}) {
        const auto Failed = Create(CallType);
        EXPECT_FALSE(Failed->InitializeProject(0));
        // After a failed opening the problem is fetched from the manager; the handler of the
        // fixture hears nothing, as the last check shows.
        EXPECT_EQ(Failed->ProblemToShow().Caption, "Data model status");
        EXPECT_FALSE(Failed->ProblemToShow().Text.isEmpty());
    }
    EXPECT_EQ(Hashes(), Before) << "after a failed open";
    EXPECT_THAT(Problems, IsEmpty()) << "The caller would show them twice.";
}

// The input program has made a new mesh while points are being chosen.
TEST_F(OutputProject, GivesTheKernelTheNumbersOfThePresentMesh)
{
    // This manager keeps the mesh it was opened with while the files below are replaced, so its
    // node numbers no longer fit those on disk.
    const auto Selecting = Open(catMeshPointSelection, 0);
    const auto Choose = [&](int Node) {
        ASSERT_TRUE(Selecting->SelectionManager().AddNode(Selecting->DataModel().Mesh.Node(Node)));
    };
    Choose(7);
    ASSERT_TRUE(Selecting->UserFiles().SaveAll());
    WriteSampleProject(Folder(""), {.NodeCount = 5000, .NodesPerElement = 15});
    // Opened after the new mesh was written, to look up where a written number lies now.
    const auto Present = Open();
    // The first round converts the point saved before the change, the second also one that is
    // chosen on the old mesh afterwards.
    for (const int Count : {1, 2}) {
        if (Count == 2)
            Choose(70);
        EXPECT_TRUE(Selecting->UserFiles().PrepareClosing());
        const QList<QByteArray> Lines = BytesOfFile(Dir.HIS()).split('\n');
        for (int Line = 0; Line < Count; ++Line) {
            const QList<QByteArray> Fields = Lines.at(Line).simplified().split(' ');
            ASSERT_EQ(Fields.size(), 5) << Lines.at(Line).data();
            // The first field is a node number counted from 1, so 8 means index 7 of Coords(). The
            // next two fields must be the coordinates of that very node.
            const TSvkPoint Node = Present->DataModel().Mesh.Coords()[Fields[0].toInt() - 1];
            EXPECT_NEAR(Node.X, Fields[1].toDouble(), 1e-5);
            EXPECT_NEAR(Node.Y, Fields[2].toDouble(), 1e-5);
        }
    }
    EXPECT_THAT(Problems, IsEmpty());

    // In a coarser one, points fall together, which the user reads once.
    const auto Fine = Open(catMeshPointSelection, 0);
    const TMesh& Mesh = Fine->DataModel().Mesh;
    // Nodes 7 to 14 of one element lie close together, so in the coarser mesh several of the eight
    // end up at the same node.
    for (int Index = 7; Index < 15; ++Index)
        Fine->SelectionManager().AddNode(Mesh.Node(Mesh.ElementNodes(0)[Index]));
    WriteSampleProject(Folder(""));
    // Closing converts the points. ElementsAre with a single matcher demands one report, however
    // many points were left out.
    Fine->Close();
    EXPECT_THAT(Problems, ElementsAre(HasSubstr("is left out (")));
}

// The kernel's files have coordinates without their unit.
TEST_F(OutputProject, GivesTheKernelTheChosenPointsInAnotherUnitOfLengthToo)
{
    // In the first round the open manager converts its points when closing; in the second it is
    // gone by then, and the next opening must do it from the file.
    for (const bool IsOpen : {true, false}) {
        WriteSampleProject(Folder(""));
        auto Selecting = Open(catMeshPointSelection, 0);
        Selecting->SelectionManager().Clear();
        for (const int Number : {8, 71})
            ASSERT_TRUE(Selecting->SelectionManager().AddNode(Number));
        ASSERT_TRUE(Selecting->SelectionManager().AddStressPoint(50));
        ASSERT_TRUE(Selecting->UserFiles().SaveAll());
        if (!IsOpen)
            Selecting.reset();
        // A length of 1 m is written as 1000 mm: the points keep their places although the
        // coordinates are a thousand times larger.
        WritePlacedSample(Folder(""), skFooting, {.Size = 1000, .Unit = "mm"});
        // Selecting is null in the second round, where there is nothing to close.
        EXPECT_TRUE(!Selecting || Selecting->UserFiles().PrepareClosing());
        const auto Again = Open(catMeshPointSelection, 0);
        const auto Nodes = Again->SelectionManager().Nodes();
        ASSERT_EQ(Nodes.size(), 2u) << IsOpen;
        // The mesh has the same nodes as before, so a point compared without regard to the unit
        // would show up here as another number or be missing.
        EXPECT_EQ(std::pair(Nodes[0].Number(), Nodes[1].Number()), std::pair(8, 71)) << IsOpen;
        ASSERT_EQ(Again->SelectionManager().StressPointCount(), 1) << IsOpen;
        EXPECT_EQ(Again->SelectionManager().StressPoints()[0].Number(), 50) << IsOpen;
        EXPECT_THAT(std::exchange(Problems, {}), IsEmpty()) << IsOpen;
    }
}

TEST_F(OutputProject, BeginsItsCurvePointsWithThoseOfBeforeTheCalculation)
{
    // Adds to the points chosen earlier, which the opened selection already contains, and stores
    // them when Selecting goes.
    const auto Choose = [this](int Node) {
        const auto Selecting = Open(catMeshPointSelection, 0);
        ASSERT_TRUE(Selecting->SelectionManager().AddNode(Selecting->DataModel().Mesh.Node(Node)));
    };
    const auto Count = [this] { return Open()->CurvesManager().NodeStressPointList().Count(); };
    const auto Delete = [](TOutputProjectManager& Project) {
        Project.CurvesManager().NodeStressPointList().Delete(0);
        EXPECT_TRUE(Project.UserFiles().SaveAll());
    };
    Choose(3);
    Choose(7);
    {
        // Two points are offered to both managers. One is deleted in First and one added in
        // Second, so 2 - 1 + 1 = 2 must remain, whichever of them writes last.
        const auto First = Open(), Second = Open();
        Delete(*First);
        Work(*Second, "of a colleague", 11);
    }
    EXPECT_EQ(Count(), 2) << "A deleted point has returned.";
    Delete(*Open());
    Delete(*Open());
    EXPECT_EQ(Count(), 0);

    // Without this file the list begins again with the two chosen points.
    ASSERT_TRUE(QFile::remove(Dir.NSL()));
    {
        const auto Project = Open();
        // Index 1 goes first, so that index 0 is still valid for Delete(). The empty list has to
        // be stored as such, or the chosen points would be offered again.
        Project->CurvesManager().NodeStressPointList().Delete(1);
        Delete(*Project);
    }
    EXPECT_EQ(Count(), 0) << "Both were deleted at once.";

    // A later choice is offered, too, as a whole.
    Choose(9);
    // The choice is now 3, 7 and 9. The first two were deleted before but come back with the new
    // one.
    EXPECT_EQ(Count(), 3);
    // Stores the three offered points together with the added one, hence 4.
    Work(*Open(), "new", 11);
    EXPECT_EQ(Count(), 4) << "They were not saved with the new one.";
    Choose(10);
    // Point 10 makes five and the deletion leaves four.
    Delete(*Open());
    Choose(12);
    // The whole choice of 3, 7, 9, 10 and 12 is offered again; together with the added point 11
    // that makes six.
    ASSERT_EQ(Count(), 6);
    {
        const auto Project = Open();
        // Index 5 is the last of the six. Nothing else changes in this manager, so the deletion
        // alone must be enough to be stored.
        Project->CurvesManager().NodeStressPointList().Delete(5);
    }
    EXPECT_EQ(Count(), 5) << "The only new one was deleted at once.";
}

TEST_F(OutputProject, KeepsWhatANewerProgramStored)
{
    // Two ways of not being readable: the first is of an unknown kind and is not listed, the
    // second is listed, but no document can be made from it.
    const QByteArray Unknown = StoredViewXml("newer", 99), Unloadable = StoredViewXml("bad");
    const QByteArray Cloud = "<Cloud><Annotation/></Cloud>";
    // The sample mesh has no node with this number.
    const QByteArray LostPoint =
        "<NodeStressPointNode><NSPType>0</NSPType><NodeID>99999999</NodeID></NodeStressPointNode>";
    // The last view has neither step, phase nor description. It is listed with an empty name and
    // step 0 of phase 0.
    WriteBytes(Dir.SVS(), "<StoredViews>" + Unknown + StoredViewXml("old") + Unloadable +
                              "<StoredView><VisualizationData ID='1'/></StoredView></StoredViews>");
    WriteBytes(Dir.ANT(), "<PlotAnnotations>" + Cloud + "</PlotAnnotations>");
    WriteBytes(Dir.NSL(), "<NodeStressPointList>" + LostPoint + "</NodeStressPointList>");

    auto Project = Open();
    TStoredViewList& Views = Project->StoredViewList();
    ASSERT_THAT(Descriptions(*Project), ElementsAre("old", "bad", ""));
    EXPECT_FALSE(Views.GetStoredViews(1).CreateDocument(*Project));
    EXPECT_EQ(Views.GetStoredViews(2).StepPhaseDescription(Project->PhaseList()), "Step 0 (phase 0)");
    // One deletion and one addition make the project write its files again, which is when unknown
    // content could be lost.
    Views.Delete(0);
    Work(*Project, "new", 5);
    Project.reset();

    // Compared byte for byte, so even the layout of what was not understood must stay.
    EXPECT_TRUE(BytesOfFile(Dir.SVS()).contains(Unknown) && BytesOfFile(Dir.SVS()).contains(Unloadable));
    EXPECT_TRUE(BytesOfFile(Dir.ANT()).contains(Cloud));
    EXPECT_TRUE(BytesOfFile(Dir.NSL()).contains(LostPoint));
    EXPECT_THAT(Descriptions(*Open()), ElementsAre("bad", "", "new"));
    EXPECT_THAT(Problems, IsEmpty());
}

TEST_F(OutputProject, NamesOnceWhatTheModelHasNoPlaceForAndDeletesItIfTheUserWants)
{
    // The place belongs to another mesh and lies at X = 900, where the model has nothing.
    const QByteArray Place = "mesh='old' at='900 0 0' middle='901 0 0'";
    WriteBytes(Dir.ANT(), "<PlotAnnotations><Annotation type='label'><Caption>Crest</Caption>"
                          "<Position type='node'><nodeid " +
                              Place +
                              ">7</nodeid></Position></Annotation><Annotation type='label'>"
                              "<Scope>1</Scope><ScopeId>99</ScopeId><Caption>Deleted phase</Caption>"
                              "</Annotation></PlotAnnotations>");
    WriteBytes(Dir.NSL(), "<NodeStressPointList><NodeStressPointNode " + Place +
                              "><NSPType>2</NSPType><NodeID>57</NodeID><StructureType>" +
                              QByteArray::number(fsPlate2D) +
                              "</StructureType><StructureNr>4</StructureNr></NodeStressPointNode>"
                              "</NodeStressPointList>");
    const auto Before = Hashes();
    // Does not keep the action alive. Locking it further down gives null if the project has let go
    // of it by then.
    std::weak_ptr<const std::function<void()>> Delete;
    // Create() instead of Open(), so that the second handler is linked before the load reports
    // anything.
    const auto Project = Create();
    const TEventLink Link =
        Project->OnProblem.AddHandler([&](const TProjectProblem& Problem) { Delete = Problem.Delete; });
    ASSERT_TRUE(Project->InitializeProject(-1));
    // The point from one file and both annotations from the other are named in a single report.
    EXPECT_THAT(std::exchange(Problems, {}),
                ElementsAre(testing::EndsWith("\n\nNode 57 [Plate 4] (900.00 / 0.00) [m]\nAnnotation: Crest\n"
                                              "Annotation: Deleted phase")));
    // A second opening stays silent although the folder is unchanged, so the project's files are
    // not where it is noted that the user was told.
    Open();
    EXPECT_THAT(Problems, IsEmpty()) << "The user knows it.";
    EXPECT_EQ(Hashes(), Before);

    // Saving other work must keep the entries without a place; they go when the action of the
    // report is called.
    Work(*Project, "new", 5);
    ASSERT_TRUE(Project->UserFiles().SaveAll());
    EXPECT_TRUE(BytesOfFile(Dir.ANT()).contains("Crest") && BytesOfFile(Dir.NSL()).contains("57"));
    (*Delete.lock())();
    ASSERT_TRUE(Project->UserFiles().SaveAll());
    EXPECT_FALSE(BytesOfFile(Dir.ANT()).contains("Crest") || BytesOfFile(Dir.NSL()).contains("57"));
    // The point of Work() is left, the one at Plate 4 is gone.
    EXPECT_EQ(Open()->CurvesManager().NodeStressPointList().Count(), 1);
}

TEST_F(OutputProject, ReportsDamagedFilesAndKeepsACopyOfThem)
{
    // The second view lacks its last 30 characters and the list its end tag, so reading can get no
    // further than the first view.
    const QByteArray Damaged = "<StoredViews>" + StoredViewXml("whole") + StoredViewXml("cut").chopped(30);
    WriteBytes(Dir.SVS(), Damaged);
    WriteBytes(Dir.ANT(), "no XML");
    const auto Before = Hashes();
    EXPECT_THAT(Descriptions(*Open()), ElementsAre("whole"));
    // Annotations come first because they are read with the project, the views by
    // LoadStoredViews() after it.
    EXPECT_THAT(Problems, ElementsAre("Plot-annotations: Unable to load the global plot-annotations.",
                                      "View settings: Unable to load the view setting"));
    EXPECT_EQ(Hashes(), Before);

    // The first change replaces the damaged files, so their old bytes must be in the .bak files by
    // then.
    Work(*Open(), "new", 5);
    EXPECT_EQ(BytesOfFile(Dir.SVS() + ".bak"), Damaged);
    EXPECT_EQ(BytesOfFile(Dir.ANT() + ".bak"), "no XML");
    EXPECT_THAT(Descriptions(*Open()), ElementsAre("whole", "new"));
}

TEST_F(OutputProject, OpenTwiceKeepsTheWorkOfBoth)
{
    Work(*Open(), "old", 5);
    auto First = Open(), Second = Open();
    Work(*First, "first", 6);
    // Second still has this view in its list and is closed last. It must not write it back.
    First->StoredViewList().Delete(0);
    Work(*Second, "second", 7);
    First.reset();
    Second.reset();

    const auto Project = Open();
    EXPECT_THAT(Descriptions(*Project), ElementsAre("first", "second"));
    // Just the view of "old" was deleted. Its label and its curve point remain, so there are three
    // of these but two views.
    EXPECT_EQ(Project->GlobalPlotAnnotations().Count(), 3);
    EXPECT_EQ(Project->CurvesManager().NodeStressPointList().Count(), 3);
}

// The work of a program that is to be killed: it adds and deletes in a loop without end and logs
// what a successful save has confirmed. A kill can come between any two steps.
const TOtherProgram KilledUser("killed user", [](const QString& Folder, int Program) {
    TNoteDocument::Register();
    TWorkLog Log(Folder, Program);
    // The program's number is the seed, so the programs choose differently from one another.
    std::mt19937 Random(Program);
    TOutputProjectManager Project(Folder + "/Footing.Q2DX", catCalculationResultsPhase);
    EXPECT_TRUE(Project.InitializeProject(-1));
    Project.LoadStoredViews();
    TStoredViewList& Views = Project.StoredViewList();
    // Views found at the start may belong to the other programs, so deletions keep to those added
    // since. With 10 former views and 4 own ones, the index is 10 to 13.
    const int Former = Views.Count();
    for (int Number = 0;; ++Number) {
        if (const int Own = Views.Count() - Former; Own > 3 && Random() % 2 == 0) {
            const int Index = Former + int(Random() % Own);
            const QByteArray Name = Views.GetStoredViews(Index).Description().toUtf8();
            // Noted before the deletion and confirmed after saving. A kill in between leaves it
            // open whether the view is still there.
            Log.Deleting(Name);
            Views.Delete(Index);
            TPlotAnnotationList& Labels = Project.GlobalPlotAnnotations();
            // The result of find_if is used unchecked: Work() gave the label the same name as the
            // view, and both are deleted together.
            Labels.Extract(
                **std::ranges::find_if(Labels, [&](const auto& Label) { return CaptionOf(*Label) == Name; }));
            if (Project.UserFiles().SaveAll())
                Log.Deleted(Name);
        } else {
            // Program and round make a name such as 2.17, which no other program uses in this run.
            const QString Name = QString("%1.%2").arg(Program).arg(Number);
            // Node indices run from 0 to 8, so many views share nine points at most.
            Work(Project, Name, Number % 9);
            if (Project.UserFiles().SaveAll())
                Log.Stored(Name.toUtf8());
        }
    }
});

TEST_F(OutputProject, KeepsAllThatWasConfirmedToThreeProgramsThatAreKilledAtRandom)
{
    const TConfirmedWork Confirmed = WorkOfKilledPrograms(KilledUser, Folder(""), 20);
    // If nothing had been stored or deleted, the checks below would pass without showing anything.
    EXPECT_FALSE(Confirmed.Stored.empty() || Confirmed.Deleted.empty());
    const auto Project = Open();
    // std::ranges::includes() needs sorted ranges, and a set is sorted.
    std::set<QByteArray> Views, Labels;
    for (const TStoredView& View : Project->StoredViewList())
        Views.insert(View.Description().toUtf8());
    for (const auto& Annotation : Project->GlobalPlotAnnotations())
        Labels.insert(CaptionOf(*Annotation));
    for (const auto* Items : {&Views, &Labels}) {
        EXPECT_TRUE(std::ranges::includes(*Items, Confirmed.Stored));
        for (const QByteArray& Name : Confirmed.Deleted)
            EXPECT_FALSE(Items->contains(Name)) << Name.data();
    }
    // Nodes 0 to 8 are chosen over and over by three programs, yet the file may hold nine of them
    // at most.
    EXPECT_LE(BytesOfFile(Dir.NSL()).count("<NodeID>"), 9) << "A point is stored twice.";
    EXPECT_THAT(Problems, IsEmpty());
}

// --- Steps

TEST_F(OutputProject, LoadsResultsAndClearsTheSelectionBeforeStatesAndViewsFollow)
{
    const auto Project = Open(catCalculationResults, 4);
    TWantedResults Wanted(*Project);
    // Stresses are wanted from here on, so a change of step has to load them as well.
    ASSERT_TRUE(Wanted.Set({ctSigxxE}));
    std::vector<std::string> Events;
    const auto Note = [&](const char* Event) {
        // Takes whatever arguments an event has. Inside each event the new step's stresses must be
        // there already.
        return [&, Event](auto...) {
            Events.push_back(Event + std::to_string(Project->Step()));
            EXPECT_FALSE(Project->ResultData().Values(rbStress).empty()) << Event;
        };
    };
    Links.push_back(Project->OnViewsOutdated.AddHandler(Note("views ")));
    Links.push_back(Project->OnStepChanged.AddHandler(Note("states ")));
    Links.push_back(Project->SelectionManager().OnSelectionChanged.AddHandler(Note("selection ")));

    // Neither the present step nor one that does not exist causes an event, so the three events
    // below come from step 2 alone.
    EXPECT_EQ(Project->SetStep(4), ceNone);
    EXPECT_EQ(Project->SetStep(60000), ceStepNotFound);
    EXPECT_EQ(Project->SetStep(2), ceNone);
    EXPECT_THAT(std::exchange(Events, {}), ElementsAre("selection 2", "states 2", "views 2"));
    EXPECT_EQ(Project->PrintContext().PlotFrame.Data().Step, 2);
    {
        // Holds can be nested. Selection and states follow at each step, but the views are told
        // once, with the last step, when the outer hold ends.
        const auto Hold = Project->HoldViews();
        for (const int Step : {3, 5}) {
            const auto Inner = Project->HoldViews();
            EXPECT_EQ(Project->SetStep(Step), ceNone);
        }
    }
    EXPECT_THAT(Events, ElementsAre("selection 3", "states 3", "selection 5", "states 5", "views 5"));
}

// The user has chosen another one for the next project.
TEST_F(OutputProject, RecordsFilmsInItsOwnCodePage)
{
    const auto Project = Open(catCalculationResultsPhase, 3);
    const auto Restore = qScopeGuard([] { StoreCodePage({}); });
    // Stored after the project was opened, so the work copy has to take the code page from the
    // project and not from the settings.
    StoreCodePage("932");
    EXPECT_EQ(Project->GetWorkProject()->ProjectDir().CodePage(), Project->ProjectDir().CodePage());
}

TEST_F(OutputProject, NamesNewResultsByThePresentTitle)
{
    const auto Project = Open(catCalculationResultsPhase, 3);
    TOutputProjectInformation Information;
    ASSERT_TRUE(Information.Load(Project->ProjectDir().OPI()));
    // Changes the title in the file behind the back of the open project, which learns of it in
    // ReloadPhaseData().
    Information.ProjectInformation.Title = "Variant B";
    Information.Save(Project->ProjectDir().OPI());
    TKernelAtWork(File, 5).Calculate();
    Project->ReloadPhaseData();
    EXPECT_EQ(Project->PrintContext().Description, "Variant B");
}

TEST_F(OutputProject, IsWholeAgainAfterACancelledStepChange)
{
    const auto Project = Open(catCalculationResults, 4);
    const int CalculationType = Project->DataModel().CalcInfo.CalculationTypeFromPhase;
    // With 0 here, a value that was merely cleared by the cancelled change could not be told from
    // a restored one.
    ASSERT_NE(CalculationType, 0);
    TWantedResults Wanted(*Project);
    ASSERT_TRUE(Wanted.Set({ctSigxxE}));
    std::vector<int> Announced;
    Links.push_back(Project->OnStepChanged.AddHandler([&](int Step, int) { Announced.push_back(Step); }));

    // Lets the load go on while the project has a step and cancels as soon as it has none, that is
    // between the old step and the new one.
    const auto CancelHalfway = [&](double, const QString&) { return Project->HasStep(); };
    EXPECT_EQ(Project->SetStep(2, CancelHalfway), ceDataModelError);
    // The project returns to step 4 and announces it, since what was built for that step has to be
    // built again.
    EXPECT_THAT(Announced, ElementsAre(4)) << "the structures were rebuilt";
    EXPECT_EQ(Project->DataModel().CalcInfo.CalculationTypeFromPhase, CalculationType);
    EXPECT_FALSE(Project->ResultData().Values(rbStress).empty());
    EXPECT_THAT(Problems, IsEmpty());
}

TEST_F(OutputProject, ReportsUnreadableResultsOncePerStep)
{
    const auto Project = Open(catCalculationResults, 4);
    const QByteArray Intact = BytesOfFile(Dir.StepFile(4));
    {
        const TKeptFileTime Kept(Dir.StepFile(4));
        // The length stays the same and the first 100 bytes are intact, so the damage shows up
        // when the results are read.
        WriteBytes(Dir.StepFile(4), Intact.first(100) + QByteArray(Intact.size() - 100, 0));
    }
    for (int Redraw = 0; Redraw < 3; ++Redraw) {
        EXPECT_FALSE(Project->PrepareResultData({ctSigxxE}));
        EXPECT_THAT(Project->Problems().toStdString(),
                    HasSubstr(QDir::toNativeSeparators(Dir.StepFile(4)).toStdString()));
        // A successful request for other results in between must not make the failure count as a
        // new one.
        EXPECT_TRUE(Project->PrepareResultData({ctUtot})) << "another window";
    }
    EXPECT_THAT(std::exchange(Problems, {}), ElementsAre(StartsWith("Data model status: ")));
    EXPECT_FALSE(Project->ResultData().IsLoaded(rbStress));

    {
        const TKeptFileTime Kept(Dir.StepFile(4));
        WriteBytes(Dir.StepFile(4), Intact);
    }
    // The failure is not remembered for good: once the file is whole, the next request reads it.
    EXPECT_TRUE(Project->PrepareResultData({ctSigxxE})) << "The file can be read again.";
    EXPECT_THAT(Problems, IsEmpty());
}

// A damaged block costs one attempt, whichever windows ask for its results, and is told by the call that
// finds it.
TEST_F(OutputProject, ReadsDamagedResultsOnce)
{
    for (const int Damaged : {3, 4}) {
        TBinaryFile Step(Dir.StepFile(Damaged));
        auto* Block = Step.Find<TDoubleBlock>("SOILSTP");
        // One value too few makes the block unfit for the model, while the rest of the step file
        // can still be read.
        Block->Delete(Block->Count() - 1);
        Step.Save();
    }
    const auto Project = Open(catCalculationResults, 2);
    // Two sets of wanted results stand for two windows, of which one asks for the damaged block.
    TWantedResults Stresses(*Project), Others(*Project);
    ASSERT_TRUE(Stresses.Set({ctSigxxE}));
    int Readings = 0;
    Links.push_back(Project->OnPrepareLoading.AddHandler([&] { ++Readings; }));
    const auto Redraw = [&] {
        EXPECT_FALSE(Stresses.Set({ctSigxxE}));
        EXPECT_THAT(Project->Problems().toStdString(), HasSubstr("XXX.SOILSTPR"));
        EXPECT_TRUE(Others.Set({ctUtot}));
    };
    // Step 3 comes twice, because after step 4 it has to be read and reported anew. Two redraws
    // follow each change, and still one reading is counted.
    for (const int Step : {3, 4, 3}) {
        // The step itself is changed without an error; the damaged results are told by Problems().
        EXPECT_EQ(Project->SetStep(Step), ceNone);
        EXPECT_THAT(Project->Problems().toStdString(), HasSubstr("XXX.SOILSTPR"));
        Redraw();
        Redraw();
        EXPECT_EQ(std::exchange(Readings, 0), 1) << Step;
    }
    // So little is left of this file that the change of step itself fails.
    QFile::resize(Dir.StepFile(5), 100);
    Project->ReloadPhaseData();
    EXPECT_EQ(Project->SetStep(5), ceDataModelError);
    EXPECT_THAT(Project->Problems().toStdString(),
                HasSubstr(QDir::toNativeSeparators(Dir.StepFile(5)).toStdString()));
    // The project is back at step 3, so its damaged block is named again and the displacements are
    // still available.
    Redraw();
    EXPECT_THAT(Problems, IsEmpty()) << "The callers of SetStep would show them twice.";
}

TEST(OpenCuts, NameOneCutWhileAPlotOrATableShowsIt)
{
    TOpenCuts Cuts;
    const TCrossSectionPoints Here = CrossSectionPoints2D({0, 0, 0}, {1, 0, 0}, false),
                              There = CrossSectionPoints2D({0, 0, 0}, {0, 1, 0}, false);
    // Plot and table show the same place and share number 0.
    auto Plot = Cuts.TakeCrossSectionNumber(0, Here, false),
         Table = Cuts.TakeCrossSectionNumber(0, Here, true);
    EXPECT_EQ(Table->Number(), 0);
    Plot.reset();
    // The table still holds 0, so another place gets 1. That holder is a temporary, and its number
    // is free again after this line.
    EXPECT_EQ(Cuts.TakeCrossSectionNumber(0, There, false)->Number(), 1);
    EXPECT_EQ(Cuts.TakeCrossSectionNumber(0, Here, false)->Number(), 0) << "opened again";
    Table.reset();
    // With the last holder gone, 0 is free for another place.
    EXPECT_EQ(Cuts.TakeCrossSectionNumber(0, There, false)->Number(), 0);
    // Counts like the columns of a spreadsheet. 255 is 9 * 26 + 21: the ninth letter I, then V,
    // which is 21 places after A.
    for (const auto& [Number, Letters] : {std::pair(0, "A"), {25, "Z"}, {26, "AA"}, {52, "BA"}, {255, "IV"}})
        EXPECT_EQ(LettersOf(Number), Letters);
}

TEST(OpenCuts, TheTablesThatAMovedCutLeavesBehindGetAnotherNumber)
{
    TOpenCuts Cuts;
    const auto At = [](double X) { return CrossSectionPoints2D({X, 0, 0}, {X, 1, 0}, false); };
    // The first three share number 0 at one place; the reserved one takes 1.
    auto Plot = Cuts.TakeCrossSectionNumber(0, At(0), false),
         Table = Cuts.TakeCrossSectionNumber(0, At(0), true),
         Second = Cuts.TakeCrossSectionNumber(0, At(0), true), Other = Cuts.ReserveCrossSectionNumber();
    int Told = 0;
    Table->OnRenumbered = [&] { ++Told; };
    // Publishing the same place again is no move, so the tables keep their number.
    Plot->Publish(At(0));
    EXPECT_EQ(Told, 0);
    // On the first move both tables leave 0 to the plot and share 2, the lowest number free beside
    // 1. On the second move no table is at the plot's place, so Told stays at 1.
    for (const double X : {1., 2.}) {
        Plot->Publish(At(X));
        EXPECT_EQ(Told, 1);
        EXPECT_EQ((std::vector{Plot->Number(), Table->Number(), Second->Number(), Other->Number()}),
                  (std::vector{0, 2, 2, 1}));
    }
    EXPECT_EQ(Cuts.TakeCrossSectionNumber(0, At(2), true)->Number(), 0) << "a table of the new place";
}

TEST(OpenCuts, HandsOutTheLowestFreeOf256Numbers)
{
    TOpenCuts Cuts;
    std::vector<std::unique_ptr<TCutNumber>> Numbers;
    // The loop ends with the null pointer that is returned when no number is free.
    while (auto Number = Cuts.ReserveCrossSectionNumber())
        Numbers.push_back(std::move(Number));
    ASSERT_EQ(Numbers.size(), 256u);
    EXPECT_EQ(Cuts.PeekCrossSectionNumber(), -1);

    std::vector<std::size_t> Listed;
    const TEventLink Link = Cuts.OnChanged.AddHandler([&] { Listed.push_back(Cuts.Cuts().size()); });
    Numbers[7]->Publish({});
    // Number 9 was reserved but not published, so its release is no change to the listed cuts.
    // Just publishing and releasing 7 are heard, with 1 and then 0 cuts.
    Numbers[9].reset();
    Numbers[7].reset();
    EXPECT_THAT(Listed, ElementsAre(1, 0));
    // Both 7 and 9 are free by now, and the lower one is given.
    EXPECT_EQ(Cuts.ReserveCrossSectionNumber()->Number(), 7);
}

} // namespace
