/*
 * Keeps views, curve points, charts, labels and hidden states of structures in sample projects,
 * and checks that they still belong to the same structures later. A sample is written to a folder,
 * a project manager loads one of its steps, things are added to its lists, and PrepareClosing
 * comes before the project is given up. A second project manager on the same file then reads them
 * back, often after the sample was written anew with a structure less or more, or in a step that
 * lacks the structure. Where the calculation differs, structures are recognised by the place of
 * their middle and not by their IDs.
 */
#include "core/text/FormatText.h"
#include "curves/CurveQuantities.h"
#include "curves/CurveReader.h"
#include "curves/CurvesManager.h"
#include "curves/GraphList.h"
#include "curves/PointValue.h"
#include "documents/VisualizationDataModel.h"
#include "documents/animation/Animation.h"
#include "documents/structures/VisualizationDataStructures.h"
#include "entities/selection/SelectionManager.h"
#include "project/UserFiles.h"
#include "project/views/StoredViewList.h"
#include "report/ReportBuilderBuilder.h"
#include "report/ReportRun.h"
#include "samples/SampleModel.h"
#include "support/ProjectFolder.h"
#include "support/ResultTables.h"
#include "tables/results/TableDataStructures.h"
#include "visualization/annotations/PlotAnnotations.h"

#include <QDir>

#include <gmock/gmock.h>

#include <set>

// What the user keeps shows the same thing for ever: after other things of its kind have come and gone, and
// in phases that have others. When the thing itself has gone, it shows none.

namespace {

using TPlaces = std::set<std::string>;

// The text has three decimals, so that places from two calculations compare equal despite
// rounding: 1.23441 and 1.23442 both give 1.234.
std::string PlaceOf(const TDataModel& Model, const TStructure& Structure)
{
    const TSvkPoint Middle = Structure.MP(Model.Mesh);
    return FormatText(u"%.3f %.3f %.3f", Middle.X, Middle.Y, Middle.Z).toStdString();
}

// Each ID has to be in the loaded step, as the result of Find is used unchecked. Being a set, the
// result depends neither on the order of the IDs nor on their number at one place.
TPlaces PlacesOf(const TDataModel& Model, std::span<const int> IDs)
{
    TPlaces Places;
    for (const int ID : IDs)
        Places.insert(PlaceOf(Model, *Model.Structures.Find(ID)));
    return Places;
}

// The IDs come in the order of the model's list, so the first one belongs to the first element of
// the chain. Empty if there is no such chain.
std::vector<int> IDsOfChain(const TDataModel& Model, TStructureType Type, int ChainNo)
{
    std::vector<int> IDs;
    for (const TStructure& Structure : Model.Structures.Items(Type))
        if (Structure.ChainNo == ChainNo)
            IDs.push_back(Structure.GlobalID);
    return IDs;
}

// Goes through the structures of the loaded step only. One that is hidden but absent from this
// step is not listed, which is why the tests can expect an empty list then.
std::vector<int> HiddenIDs(TVisualizationData& Document, TStructureType Type)
{
    std::vector<int> IDs;
    for (const TStructure& Structure : Document.DataModel().Structures.Items(Type))
        if (!Document.VisibilityManager().Visibilities.GetState(Structure))
            IDs.push_back(Structure.GlobalID);
    return IDs;
}

// The first two structures of a kind; the second one is what the user keeps.
struct TPair
{
    const char* Name;
    TSampleKind Kind;
    TStructureType Type;
    // Runs before Remove, which needs both structures to count them.
    void (*Draw)(TSampleModel& Model);
};

// Both go to the front of the list, before other plates of the sample. So Remove finds the left
// slab with index 0 and the right one with index 1.
void DrawSlabs(TSampleModel& Model)
{
    const double Left = Model.FootingX()[0], Right = Model.FootingX()[1];
    const auto Slab = [](const char* Name, double From, double To) {
        return TDrawnStructure{
            .Type = fsPlate2D, .Name = Name, .Part = spWall, .From = {From, 0, 0}, .To = {To, 0, 0}};
    };
    Model.Structures.insert(Model.Structures.begin(),
                            {Slab("Left slab", 0, Left), Slab("Right slab", Right, Model.WallX(0))});
}

// Piles need no drawing, as their sample already has two.
const TPair Pairs[] = {{"plates", skFooting, fsPlate2D, DrawSlabs},
                       {"piles", skPiles, fsEmbeddedPile, [](TSampleModel&) {}}};

// Index counts from 0. A plate becomes a geogrid, so that the mesh stays as it is; without a pile it is
// another one.
void Remove(TSampleModel& Model, TStructureType Type, int Index)
{
    // Index goes down only at structures of the right type, since && skips the rest for others.
    // With Index 1 the first match compares 1 with 0 and leaves 0, and the second match is found.
    const auto Found = std::ranges::find_if(Model.Structures, [&](const TDrawnStructure& Structure) {
        return Structure.Type == Type && Index-- == 0;
    });
    // A failed ASSERT leaves only this function; the edit that called it goes on.
    ASSERT_NE(Found, Model.Structures.end());
    if (Type == fsPlate2D)
        Found->Type = fsGeoGrid2D;
    else
        Model.Structures.erase(Found);
}

// The order is Write, Keep, and Write again with a structure removed. Write sets File and
// LastStep, which Keep needs; Keep sets the expected places, rows and corner, with which the test
// compares the later sessions.
class KeptThings : public testing::TestWithParam<TPair>
{
protected:
    // Keep stores one view of each of these kinds, and Reopen makes them again.
    static void SetUpTestSuite()
    {
        const auto Register = [](TViewKind Kind, const TVisualizationDataBaseClass& Class) {
            TVisualizationDataManager::Register(Kind, Class);
        };
        Register(TViewKind::Model, TVisualizationDataBaseClass::Of<TVisualizationDataModel>());
        Register(TViewKind::Structures, TVisualizationDataBaseClass::Of<TVisualizationDataStructures>());
        Register(TViewKind::StructuresTable, TVisualizationDataBaseClass::Of<TTableDataStructures>());
    }
    // Removed: of the two structures; -1 for none. The kernel needs more steps each time.
    void Write(int Removed)
    {
        // Both structures are drawn first, then one is removed. The edit also sets LastStep, so
        // its value holds for the last sample written.
        File = WriteSampleProject(Folder(""), {.Kind = GetParam().Kind, .Edit = [&](TSampleModel& Model) {
                                                   GetParam().Draw(Model);
                                                   if (Removed >= 0)
                                                       Remove(Model, GetParam().Type, Removed);
                                                   // Adds 1 step at the first call, 2 at the second and
                                                   // 3 at the third, so the step numbers differ between
                                                   // calculations. The steps are numbered after that
                                                   // and before LastStep is read.
                                                   Model.Phases[1].StepCount += ++Calculations;
                                                   Model.NumberSteps();
                                                   LastStep = Model.LastStep();
                                               }});
    }
    // Returns the fingerprint of the mesh.
    QString Keep()
    {
        const TStructureType Type = GetParam().Type;
        TOutputProjectManager Project(File, catCalculationResults);
        EXPECT_TRUE(Project.InitializeProject(LastStep)) << Project.Problems().toStdString();
        const TDataModel& Model = Project.DataModel();
        // Chain 2 is the second structure, the one with index 1 in Remove.
        const std::vector<int> IDs = IDsOfChain(Model, Type, 2);
        // With an empty list at() throws, where [] would read past the end.
        const TStructure& First = *Model.Structures.Find(IDs.at(0));
        Kept = PlacesOf(Model, IDs);
        FirstOfKept = PlaceOf(Model, First);

        TVisualizationDataModel Plot(Project, nullptr, &CatalogueEntry(riTotalDisplacements));
        Plot.Initialize();
        // The plot hides the kept structure, while the view and the table below show nothing but
        // it. So both a state and a selection have to survive.
        for (const int ID : IDs)
            Plot.VisibilityManager().Visibilities.SetState(TEntityKind::Structure, ID, false);
        TVisualizationDataStructures View(Project, nullptr, {First.ElementType()}, IDs);
        View.Initialize();
        TTableDataStructures Table(Project, IDs, {First.ElementType()}, CatalogueEntry(riDeformedMesh));
        Table.Initialize();
        KeptRows = Table.TableManager().RowCount();
        // The qualified name is needed: inside this unnamed namespace its own PlaceOf hides the
        // global one, which takes a table.
        KeptCorner = ::PlaceOf(Table, 0);
        // The order gives the indices for Reopen: 0 is the plot, 1 the view and 2 the table.
        for (const TVisualizationDataBase* Document :
             std::initializer_list<const TVisualizationDataBase*>{&Plot, &View, &Table})
            Project.StoredViewList().Add({*Document, "Kept", false});

        // The curve and the label both use the first node of the first element, so FirstOfKept is
        // the place to expect for either.
        const TNode Node = Model.Mesh.Node(First.Nodes[0]);
        TGraph Graph;
        Graph.Curves.push_back({.Y = TCurveSource::Of(TNodeStressPoint(Node, First).ToCurvePoint(), ctUy)});
        Project.CurvesManager().PrepareGraphs().Save(Graph);
        auto Label = std::make_unique<TLabelAnnotation>();
        Label->CaptionType = ctResultValue;
        Label->Position = TNodeAnnotationPoint{Node.Number()};
        // Ties the label to the structure as well as to the node. The test looks the structure up
        // by this ID later.
        Label->ContextType = ctStructuralElement;
        Label->ContextID = First.GlobalID;
        Project.GlobalPlotAnnotations().Add(std::move(Label));
        // Comes after everything has been added, as the next session has to find all of it.
        EXPECT_TRUE(Project.UserFiles().PrepareClosing());
        return Project.Places().Mesh();
    }
    // Casting a reference throws std::bad_cast if the stored view has another class, so a caller
    // never gets a null pointer.
    template <typename TDocument> std::unique_ptr<TDocument> Reopen(TOutputProjectManager& Project, int Index)
    {
        auto Document = Project.StoredViewList().GetStoredViews(Index).CreateDocument(Project);
        Document->Initialize();
        return std::unique_ptr<TDocument>(&dynamic_cast<TDocument&>(*Document.release()));
    }

    // Every Write goes to this one folder, so a new calculation meets what Keep stored there.
    const TProjectFolder Folder;
    QString File;
    int LastStep = 0, Calculations = 0;
    TPlaces Kept;
    std::string FirstOfKept;
    int KeptRows = 0;
    TSvkPoint KeptCorner;
};

} // namespace

TEST_P(KeptThings, ShowTheSameStructureOrNone)
{
    const TStructureType Type = GetParam().Type;
    Write(-1);
    const QString Mesh = Keep();
    // The first pass removes index 0 and leaves the kept structure, the second removes index 1,
    // the kept one itself. Each pass writes a whole sample, so what the first pass removed is
    // there again in the second.
    for (const bool IsThere : {true, false}) {
        SCOPED_TRACE(IsThere ? "the other one has gone" : "it has gone itself");
        Write(IsThere ? 0 : 1);
        TOutputProjectManager Project(File, catCalculationResults);
        ASSERT_TRUE(Project.InitializeProject(LastStep)) << Project.Problems().toStdString();
        Project.LoadStoredViews();
        const TDataModel& Model = Project.DataModel();
        // The two parameters cover both cases: a plate that became a geogrid leaves the mesh as it
        // was, while a pile less makes another mesh.
        ASSERT_EQ(Project.Places().Mesh() == Mesh, Type == fsPlate2D);
        const TPlaces Expected = IsThere ? Kept : TPlaces();
        // The views stay in the list even if their structure has gone; they only have nothing of
        // it to show.
        ASSERT_EQ(Project.StoredViewList().Count(), 3);

        const auto Plot = Reopen<TVisualizationDataModel>(Project, 0);
        // Empty if the structure has gone: the plot must not hide another one in its stead.
        EXPECT_EQ(PlacesOf(Model, HiddenIDs(*Plot, Type)), Expected);
        const auto View = Reopen<TVisualizationDataStructures>(Project, 1);
        EXPECT_EQ(PlacesOf(Model, View->StructureIndices()), Expected);
        const auto Table = Reopen<TTableDataStructures>(Project, 2);
        EXPECT_EQ(Table->TableManager().RowCount(), IsThere ? KeptRows : 0);
        if (IsThere) {
            EXPECT_EQ(::PlaceOf(*Table, 0), KeptCorner);
        }

        const TGraphList& Charts = Project.CurvesManager().PrepareGraphs();
        ASSERT_EQ(Charts.Count(), 1);
        // The curve's point is looked up in the new model, and no entity is found if its structure
        // has gone. The chart itself stays and is then listed as incomplete.
        const auto Entity = FindEntity(Model, Charts.GetGraph(0).Curves[0].Y.Point);
        ASSERT_EQ(bool(Entity), IsThere);
        EXPECT_EQ(Charts.Incomplete().size(), IsThere ? 0 : 1);
        if (Entity) {
            EXPECT_EQ(PlaceOf(Model, *Model.Structures.Find(Entity->Element)), FirstOfKept);
        }
        const TPlotAnnotationList& Labels = Project.GlobalPlotAnnotations();
        // Unlike the chart, a label disappears from the list together with its structure.
        ASSERT_EQ(Labels.Count(), IsThere ? 1 : 0);
        if (IsThere) {
            const auto& Label = dynamic_cast<const TLabelAnnotation&>(Labels[0]);
            const TStructure* Labelled = Model.Structures.Find(Label.ContextID);
            ASSERT_TRUE(Labelled);
            EXPECT_EQ(PlaceOf(Model, *Labelled), FirstOfKept);
            // The node to which the label points has to be one of the labelled structure's own;
            // the index would be negative otherwise.
            EXPECT_GE(Labelled->LocalNodeIndex(AnchorNodeIndex(Label.Position, Model.Mesh)), 0);
        }

        TReportResultData Report;
        ASSERT_TRUE(QDir().mkpath(Folder("report")));
        Report.SetWorkingDirectory(Folder("report"));
        const auto Root = TReportBuilderBuilder::Build(Project);
        // Takes all three stored views into the report.
        for (const auto& Child : Root->SavedViewsRoot->Children())
            Child->UseInReport = true;
        Report.Steps = {LastStep};
        ASSERT_TRUE(WriteReport(Project, *Root, Report, rtExport));
        // Each view makes a chapter. Without the structure, two of the three become problems and
        // one chapter is left.
        EXPECT_EQ(Report.Chapters().size(), IsThere ? 3u : 1u);
        EXPECT_EQ(Report.Problems.filter("no longer has").size(), IsThere ? 0 : 2)
            << Report.Problems.join('|').toStdString();
    }
}

// The names become part of the test names, so they have to differ and to consist of letters,
// digits and underscores.
INSTANTIATE_TEST_SUITE_P(All, KeptThings, testing::ValuesIn(Pairs),
                         [](const auto& Info) { return std::string(Info.param.Name); });

// Other programs count elements through all kinds, so its number changes.
TEST(KeptLabels, ShowTheResultOfTheirPointLoadWithoutTheAnchorToo)
{
    const TProjectFolder Folder;
    int LastStep = 0;
    // Writes the sample anew before it opens it. The point load is added in both cases, so the two
    // projects differ only in the anchor.
    const auto Open = [&](bool HasAnchor) {
        const QString File =
            WriteSampleProject(Folder(""), {.Kind = skFooting, .Edit = [&](TSampleModel& Model) {
                                                const TSvkPoint At{Model.FootingX()[0], 0, 0};
                                                Model.Structures.push_back({.Type = fsPointLoad,
                                                                            .Name = "Column",
                                                                            .Part = spFooting,
                                                                            .From = At,
                                                                            .To = At,
                                                                            .Vector = {0, -10, 0}});
                                                if (!HasAnchor)
                                                    Remove(Model, fsNodeToNodeAnchor, 0);
                                                // Set while the sample is written, before
                                                // InitializeProject needs it below.
                                                LastStep = Model.LastStep();
                                            }});
        auto Project = std::make_unique<TOutputProjectManager>(File, catCalculationResults);
        EXPECT_TRUE(Project->InitializeProject(LastStep)) << Project->Problems().toStdString();
        return Project;
    };
    auto Project = Open(true);
    const QString Mesh = Project->Places().Mesh();
    // A function and not a reference, because Project is replaced further down: each call reads
    // the load from the project that is open then.
    const auto TheLoad = [&]() -> const TStructure& {
        return Project->DataModel().Structures.Items(fsPointLoad)[0];
    };
    const int Number = Project->DataModel().NumberOf(TheLoad());
    auto Label = std::make_unique<TLabelAnnotation>();
    Label->Position = TNodeAnnotationPoint{TheLoad().FirstNode() + 1};
    Label->ContextType = ctStructuralElement;
    Label->ContextID = TheLoad().GlobalID;
    Project->GlobalPlotAnnotations().Add(std::move(Label));
    ASSERT_TRUE(Project->UserFiles().PrepareClosing());

    // Open writes and loads the new sample while the first project still exists; that one is
    // destroyed only by the assignment. What it keeps must therefore be stored before this line.
    Project = Open(false);
    ASSERT_EQ(Project->Places().Mesh(), Mesh);
    // Shows that the test has a case to check: on the same mesh, the load has really got a lower
    // number since the anchor went.
    ASSERT_LT(Project->DataModel().NumberOf(TheLoad()), Number);
    ASSERT_EQ(Project->GlobalPlotAnnotations().Count(), 1);
    // The label has to follow the load to the ID that it has now, whatever became of its number.
    EXPECT_EQ(dynamic_cast<TLabelAnnotation&>(Project->GlobalPlotAnnotations()[0]).ContextID,
              TheLoad().GlobalID);
}

// --- The kernel lists only the piers that a step has. That of the load test is the first one then.

class KeptPiers : public testing::Test
{
protected:
    // The sample is already on disk here, as the initializers of the members run before this body.
    KeptPiers()
    {
        TVisualizationDataManager::Register(TViewKind::Model,
                                            TVisualizationDataBaseClass::Of<TVisualizationDataModel>());
        TVisualizationDataManager::Register(TViewKind::Structures,
                                            TVisualizationDataBaseClass::Of<TVisualizationDataStructures>());
    }
    // Stored views are loaded only after a step has been, and the project belongs to the caller.
    std::unique_ptr<TOutputProjectManager> Open(int Step) const
    {
        auto Project = std::make_unique<TOutputProjectManager>(File, catCalculationResults);
        EXPECT_TRUE(Project->InitializeProject(Step)) << Project->Problems().toStdString();
        Project->LoadStoredViews();
        return Project;
    }
    // Its elements in the loaded step. All of a pier have the same X and Z.
    static std::vector<int> IDsOf(const TDataModel& Model, const TDrawnStructure& Pier)
    {
        std::vector<int> IDs;
        // X alone tells the piers apart here. The list is empty in a step without the pier;
        // callers that take its back() have to be in a step that has it.
        for (const TStructure& Element : Model.Structures.Items(fsVolumePile))
            if (std::abs(Element.MP(Model.Mesh).X - Pier.From.X) < 1e-6)
                IDs.push_back(Element.GlobalID);
        return IDs;
    }

    // The order of these members matters: File needs Folder, while Piers and the steps are read
    // from Drawn. Piers points into Drawn, which therefore stays constant.
    const TProjectFolder Folder;
    const QString File = WriteSampleProject(Folder(""), {.Kind = skPiles});
    const TSampleModel Drawn{skPiles};
    const std::array<const TDrawnStructure*, 2> Piers{Drawn.FindStructure("Pier"),
                                                      Drawn.FindStructure("Test pier")};
    const int WithNone = Drawn.Phases[1].LastStep, WithOne = Drawn.Phases[2].LastStep,
              WithBoth = Drawn.Phases[3].LastStep, Last = Drawn.LastStep();
};

// Of each pier: a view that hides it, one that shows it alone, a curve point, a chart and a label.
TEST_F(KeptPiers, HaveTheirViewsPointsAndLabelsInEveryPhaseAndSession)
{
    // Both piers have to be there, since the views, points and labels are made from their
    // elements.
    auto Project = Open(WithBoth);
    // Two for each pier: index 2 * n hides pier n and 2 * n + 1 shows it alone. Check relies on
    // this order, also after the views have been opened again.
    std::vector<std::unique_ptr<TVisualizationData>> Views;
    TNodeStressPointList& Points = Project->CurvesManager().NodeStressPointList();
    for (const TDrawnStructure* Pier : Piers) {
        const TDataModel& Model = Project->DataModel();
        const std::vector<int> IDs = IDsOf(Model, *Pier);
        ASSERT_EQ(IDs.size(), 8u);
        Views.push_back(std::make_unique<TVisualizationDataModel>(*Project, nullptr,
                                                                  &CatalogueEntry(riTotalDisplacements)));
        Views.back()->Initialize();
        Views.back()->VisibilityManager().Visibilities.SetStates(TLeafRange::Of(TEntityKind::Structure, IDs),
                                                                 false);
        Views.push_back(std::make_unique<TVisualizationDataStructures>(
            *Project, nullptr, TModelComponentSet{esVolumePile}, IDs));
        Views.back()->Initialize();
        // The last element of the pier stands for its foot, and its second node is the one marked.
        const TStructure& Foot = *Model.Structures.Find(IDs.back());
        Points.Add({Model.Mesh.Node(Foot.Nodes[1]), Foot});
        TGraph Graph;
        // The point was added just now, so it is the last in the list. Point, chart and label thus
        // all have the index of their pier.
        Graph.Curves.push_back(
            {.Y = TCurveSource::Of(Points.GetNodeStresspoint(Points.Count() - 1).ToCurvePoint(), ctUz)});
        Project->CurvesManager().PrepareGraphs().Save(Graph);
        auto Label = std::make_unique<TLabelAnnotation>();
        Label->ContextType = ctStructuralElement;
        Label->ContextID = IDs.back();
        Project->GlobalPlotAnnotations().Add(std::move(Label));
    }
    ASSERT_EQ(Points.Count(), 2);

    // Project and Views are captured by reference, so the same check serves each session. It
    // expects the views to have been built for the loaded step.
    const auto Check = [&](int Step) {
        SCOPED_TRACE("step " + std::to_string(Step));
        const TDataModel& Model = Project->DataModel();
        TSelectionManager& Selection = Project->SelectionManager();
        Selection.SetNodeSelectionMode(nsmPostCalcStructures);
        const TNodeStressPointList& Kept = Project->CurvesManager().NodeStressPointList();
        const TGraphList& Charts = Project->CurvesManager().PrepareGraphs();
        for (int Index = 0; Index < 2; ++Index) {
            SCOPED_TRACE(Piers[Index]->Name);
            const std::vector<int> IDs = IDsOf(Model, *Piers[Index]);
            // The first pier is expected in every step but WithNone, the second in WithBoth alone.
            const bool IsThere = Index == 0 ? Step != WithNone : Step == WithBoth;
            ASSERT_EQ(IDs.empty(), !IsThere);
            // Both lists are empty in a step without the pier. Otherwise the IDs have to be those
            // of this step, with no other pier among them.
            EXPECT_EQ(HiddenIDs(*Views[2 * Index], fsVolumePile), IDs);
            EXPECT_EQ(dynamic_cast<TVisualizationDataStructures&>(*Views[2 * Index + 1]).StructureIndices(),
                      IDs);
            const TNode Marked = Kept.GetNodeStresspoint(Index).Node();
            const auto Entity = FindEntity(Model, Charts.GetGraph(Index).Curves[0].Y.Point);
            const auto& Label = dynamic_cast<TLabelAnnotation&>(Project->GlobalPlotAnnotations()[Index]);
            // Here the label itself remains in the list without its pier, and only the lookup of
            // its structure fails. The pier may come back in another step.
            EXPECT_EQ(Model.Structures.Find(Label.ContextID) != nullptr, IsThere);
            // Fatal, because Entity is dereferenced below.
            ASSERT_TRUE(bool(Marked) == IsThere && bool(Entity) == IsThere);
            if (!IsThere)
                continue;
            const TStructure& Foot = *Model.Structures.Find(IDs.back());
            EXPECT_EQ(Marked.Index(), Foot.Nodes[1]);
            EXPECT_TRUE(Selection.IsNodeSelected(Marked));
            // The other node of the same element must not be marked, which shows that the
            // selection is of one node and not of the whole element.
            EXPECT_FALSE(Selection.IsNodeSelected(Model.Mesh.Node(Foot.Nodes[0])));
            EXPECT_EQ(std::pair(Entity->Element, Entity->Local), std::pair(Foot.GlobalID, 1));
            EXPECT_EQ(Label.ContextID, Foot.GlobalID);
        }
    };
    // Stored and opened again where there are two, one or none.
    for (const int StoredIn : {WithBoth, WithNone, WithOne}) {
        SCOPED_TRACE("stored in step " + std::to_string(StoredIn));
        // Piers vanish one by one and come back. The last step is StoredIn, so that the views are
        // stored in that state.
        for (const int Step : {WithBoth, WithOne, WithNone, WithBoth, Last, StoredIn}) {
            // After a change of step each view has to be built again before Check reads it.
            ASSERT_EQ(Project->SetStep(Step), ceNone);
            for (const auto& View : Views)
                View->ReInitialize();
            Check(Step);
        }
        for (const auto& View : Views)
            Project->StoredViewList().Add({*View, "Kept", false});
        ASSERT_TRUE(Project->UserFiles().PrepareClosing());
        // The views refer to the project, so they go before it is replaced.
        Views.clear();
        // Opens in a step with other piers than the one stored in: after WithNone in WithBoth,
        // after the others in WithNone.
        Project = Open(StoredIn == WithNone ? WithBoth : WithNone);
        // Each round adds four views to the list, so only the last four belong to it. With 8
        // stored, Index 4 to 1 gives 4, 5, 6 and 7, the order in which they were added.
        for (int Index = 4; Index > 0; --Index) {
            const TStoredViewList& Stored = Project->StoredViewList();
            auto Document = Stored.GetStoredViews(Stored.Count() - Index).CreateDocument(*Project);
            Document->Initialize();
            Views.emplace_back(dynamic_cast<TVisualizationData*>(Document.release()));
        }
        // Checks the opened step before any change of step could correct the views.
        Check(Project->Step());
    }
}

// Things of both piers are stored, then the sample is written with another mesh. The first session
// after that opens a step without piers and closes again; the second has to find everything in a
// step that has them.
TEST_F(KeptPiers, AreNotCalledGoneWhenAnotherMeshIsOpenedBeforeTheyAreBuilt)
{
    {
        // The project lives only in this block, so that it has gone before the sample is written
        // anew.
        const auto Project = Open(WithBoth);
        const TDataModel& Model = Project->DataModel();
        const TStructure& Foot = *Model.Structures.Find(IDsOf(Model, *Piers[0]).back());
        const TNode Node = Model.Mesh.Node(Foot.Nodes[1]);
        Project->CurvesManager().NodeStressPointList().Add({Node, Foot});
        auto Label = std::make_unique<TLabelAnnotation>();
        Label->Position = TNodeAnnotationPoint{Node.Number()};
        Label->ContextType = ctStructuralElement;
        Label->ContextID = Foot.GlobalID;
        Project->GlobalPlotAnnotations().Add(std::move(Label));
        const TVisualizationDataStructures View(*Project, nullptr, TModelComponentSet{esVolumePile},
                                                IDsOf(Model, *Piers[1]));
        Project->StoredViewList().Add({View, "Kept", false});
        ASSERT_TRUE(Project->UserFiles().PrepareClosing());
    }
    // The result is not needed, as the sample goes to the same folder and File holds its path.
    WriteSampleProject(Folder(""), {.Kind = skPiles, .NodeCount = 8000});
    // The order matters: the session without piers comes first and must not lose what the next one
    // expects.
    for (const int Step : {WithNone, WithBoth}) {
        SCOPED_TRACE(Step);
        TOutputProjectManager Project(File, catCalculationResults);
        // Added before InitializeProject, so that a problem reported while loading also fails the
        // test.
        const TEventLink Link = Project.OnProblem.AddHandler(
            [](const TProjectProblem& Problem) { ADD_FAILURE() << qPrintable(Problem.Text); });
        ASSERT_TRUE(Project.InitializeProject(Step));
        // The bool counts as 1 or 0: one point where there are both piers, none where there are
        // none.
        EXPECT_EQ(Project.CurvesManager().NodeStressPointList().Count(), Step == WithBoth);
        EXPECT_EQ(Project.GlobalPlotAnnotations().Count(), Step == WithBoth);
        Project.LoadStoredViews();
        // No place counts as lost even in the step without piers, as the pier is only absent
        // there.
        EXPECT_EQ(Project.StoredViewList().GetStoredViews(0).CreateDocument(Project)->LostPlaces(), 0);
        // Reports both lists as changed before closing, though in the first pass they are empty.
        // The second pass still expects one point and one label.
        Project.GlobalPlotAnnotations().OnChanged.Notify();
        Project.CurvesManager().NodeStressPointList().OnChanged.Notify();
        EXPECT_TRUE(Project.UserFiles().PrepareClosing());
    }
    // Nor in a report about phases before and after.
    const auto Project = Open(WithBoth);
    const auto Root = TReportBuilderBuilder::Build(*Project);
    Root->SavedViewsRoot->GetChild(0).UseInReport = true;
    TReportResultData Report;
    Report.SetWorkingDirectory(Folder(""));
    // The view shows the second pier, which the first of these steps lacks. That alone must not be
    // reported as a problem.
    Report.Steps = {WithOne, WithBoth};
    ASSERT_TRUE(WriteReport(*Project, *Root, Report, rtExport));
    EXPECT_EQ(Report.Problems, QStringList());
}

// Other programs know elements only by their numbers.
TEST_F(KeptPiers, HaveTheSameNumbersWhateverStepWasOpenedFirst)
{
    // Equal lists fall together in a set, so one entry at the end means that all three sessions
    // gave the same numbers.
    std::set<std::vector<int>> Numbers;
    for (const int First : {WithNone, WithOne, WithBoth}) {
        const auto Project = Open(First);
        // The sessions differ only in the step opened first; the numbers are compared in the same
        // one.
        ASSERT_EQ(Project->SetStep(Last), ceNone);
        const TDataModel& Model = Project->DataModel();
        std::vector<int> OfAll;
        // Going through the types in a fixed order makes the lists comparable position by
        // position.
        for (int Type = 0; Type < StructureTypeCount; ++Type)
            for (const TStructure& Structure : Model.Structures.Items(TStructureType(Type)))
                OfAll.push_back(Model.NumberOf(Structure));
        Numbers.insert(OfAll);
    }
    EXPECT_EQ(Numbers.size(), 1u);
}

// Opens a step that has only the first pier. The curve is read over steps with and without it,
// then animations are compared by their last frames.
TEST_F(KeptPiers, StayHiddenInAnAnimationAndHaveTheirOwnCurve)
{
    const auto Project = Open(WithOne);
    const TDataModel& Model = Project->DataModel();
    const std::vector<int> IDs = IDsOf(Model, *Piers[0]);
    const TStructure& Foot = *Model.Structures.Find(IDs.back());
    const TCurve Curve{
        .Y = TCurveSource::Of(TNodeStressPoint(Model.Mesh.Node(Foot.Nodes[1]), Foot).ToCurvePoint(), ctUz)};
    TCurveReader Reader(*Project);
    const TCurveValues Values = Reader.Read({&Curve, 1});
    const TSvkPoint Point{Curve.Y.Point.X, Curve.Y.Point.Y, Curve.Y.Point.Z};
    EXPECT_TRUE(NameOf(Model, Curve).endsWith("(18.00 / 12.00 / -11.25)")) // other piers get its numbers
        << NameOf(Model, Curve).toStdString();
    for (const int Step : {WithNone, WithOne, WithBoth, Last}) {
        // Steps and Y run in parallel, so the position of a step in one gives its value in the
        // other.
        const auto Index = std::ranges::find(Values.Steps, Step) - Values.Steps.begin();
        const double Settlement = Values.Curves[0].Y[Index];
        if (Step == WithNone) {
            // A step without the pier has no value at all; zero would look like a pier that did
            // not settle.
            EXPECT_TRUE(std::isnan(Settlement));
        } else {
            // The expected value is computed at the curve's own point, so the result of another
            // pier would show.
            EXPECT_NEAR(Settlement, TClosedForm(Drawn, Step).TotalDisplacement(Point).Z, 1e-9) << Step;
        }
    }

    // Also one that begins before there is a pier.
    TVisualizationDataModel Plot(*Project, nullptr, &CatalogueEntry(riTotalDisplacements));
    Plot.Initialize();
    // Records the given steps and collects the frames in memory. The last frame belongs to the
    // last step, which is what the comparisons below use.
    const auto FramesOf = [&](std::initializer_list<int> Steps) {
        TAnimationJob Job{.AnimationFilename = Folder("a.avi"),
                          .Format = TAviFormat{200, 150},
                          .UseCurrent = true,
                          .Elements = {}};
        for (const int Step : Steps)
            Job.StepList.push_back({Step, Project->PhaseList().DeterminePhaseIDOfStep(Step)});
        std::vector<QImage> Frames;
        RecordAnimation(Plot, Job, {.OnFrame = [&](const QImage& Frame) { Frames.push_back(Frame); }});
        return Frames;
    };
    // With the soil hidden, a pier can make a difference in the picture.
    Plot.VisibilityManager().Visibilities.SetStates(
        {.Kind = TEntityKind::SoilElem, .Count = Model.Mesh.ElementCount()}, false);
    Plot.VisibilityManager().Visibilities.SetStates(TLeafRange::Of(TEntityKind::Structure, IDs), false);
    const QImage Without = FramesOf({Last}).back();
    // The first step has no pier to hide, yet the pier must still be hidden when it appears in the
    // last one.
    EXPECT_EQ(FramesOf({WithNone, Last}).back(), Without);
    Plot.VisibilityManager().Visibilities.SetStates(TLeafRange::Of(TEntityKind::Structure, IDs), true);
    // Without this, the equality above would prove nothing: the pier has to change the picture
    // when it is shown.
    EXPECT_NE(FramesOf({Last}).back(), Without) << "too small to be seen";
}

// Of every kind of structure: those that the user hides stay hidden, and no others, whatever phases come
// between, and after a load was added.
TEST(KeptStates, AreThoseOfTheSameStructuresInEveryPhaseAndSession)
{
    TVisualizationDataManager::Register(TViewKind::Model,
                                        TVisualizationDataBaseClass::Of<TVisualizationDataModel>());
    for (const TSampleKindInfo& Kind : SampleKinds) {
        SCOPED_TRACE(Kind.Name);
        const TProjectFolder Folder;
        std::vector<int> Steps;
        QString File;
        // Stays fsNone until a load is added, so the first round of checks leaves out no type.
        TStructureType AddedType = fsNone;
        const auto Write = [&](bool HasNewLoad) {
            const auto Edit = [&](TSampleModel& Model) {
                const auto Load = std::ranges::find_if(Model.Structures, [](const TDrawnStructure& Drawn) {
                    return Drawn.Type == fsPointLoad || Drawn.Type == fsDistLoad;
                });
                if (HasNewLoad && Load != Model.Structures.end()) {
                    // Read before the insertion, which can make the iterator invalid.
                    AddedType = Load->Type;
                    Model.Structures.insert(Load, TDrawnStructure(*Load));
                }
                // The edit runs at each Write, so the steps of the sample before have to go.
                // Phases that end in steps 5, 9 and 14 give 14, 9, 5 and then LastStep.
                Steps.clear();
                for (const auto& Phase : Model.Phases | std::views::reverse)
                    Steps.push_back(Phase.LastStep);
                Steps.push_back(Model.LastStep());
            };
            File = WriteSampleProject(Folder(""), {.Kind = Kind.Kind, .Edit = Edit});
        };
        Write(false);
        std::unique_ptr<TOutputProjectManager> Project;
        const auto Open = [&](int Step) {
            Project = std::make_unique<TOutputProjectManager>(File, catCalculationResults);
            EXPECT_TRUE(Project->InitializeProject(Step)) << Project->Problems().toStdString();
            Project->LoadStoredViews();
        };
        // Elements of one kind can lie at the same place. The nodes of volume piles have other numbers in
        // each phase.
        const auto KeyOf = [&](const TStructure& Structure) {
            // For volume piles the list of nodes is left empty, so only type and place count. For
            // others the nodes tell apart elements that share a middle.
            const bool HasNodes = Structure.StructureType() != fsVolumePile;
            const auto Nodes = std::span(Structure.Nodes).first(HasNodes ? Structure.NodeCount : 0);
            return std::tuple(Structure.StructureType(), PlaceOf(Project->DataModel(), Structure),
                              std::vector(Nodes.begin(), Nodes.end()));
        };

        Open(Steps.front());
        std::unique_ptr<TVisualizationDataBase> Plot = std::make_unique<TVisualizationDataModel>(
            *Project, nullptr, &CatalogueEntry(riTotalDisplacements));
        Plot->Initialize();
        // Plot is replaced after the second Write, so its manager is fetched anew at each call.
        const auto States = [&]() -> TVisibilityManager& {
            return dynamic_cast<TVisualizationData&>(*Plot).VisibilityManager();
        };
        // Only the type of the key is taken here; decltype does not run KeyOf or create the
        // structure.
        std::set<decltype(KeyOf(TStructure(scBeam, 1)))> Hidden;
        Project->DataModel().Structures.ForEach([&](const TStructure& Structure) {
            // Takes a third of the IDs across all types, so that hidden and visible structures are
            // mixed.
            if (Structure.GlobalID % 3 == 0) {
                States().Visibilities.SetState(Structure, false);
                Hidden.insert(KeyOf(Structure));
            }
        });
        const auto CheckAllSteps = [&] {
            for (const int Step : Steps) {
                ASSERT_EQ(Project->SetStep(Step), ceNone);
                Plot->ReInitialize();
                int Wrong = 0;
                Project->DataModel().Structures.ForEach([&](const TStructure& Structure) {
                    // A structure that is off counts as hidden by the user only if it has no
                    // automatic state.
                    const bool IsHidden = !States().Visibilities.GetState(Structure) &&
                                          !States().AutomaticStates.GetState(Structure);
                    // Counts both errors, a structure that came back and one that was hidden in
                    // its stead. Types with an added load are left out, since the copy lies at the
                    // same place as the load it was made from and has the same key.
                    Wrong += IsHidden != Hidden.contains(KeyOf(Structure)) &&
                             Structure.StructureType() != AddedType;
                });
                EXPECT_EQ(Wrong, 0) << "in step " << Step;
            }
        };
        CheckAllSteps();
        Project->StoredViewList().Add({*Plot, "Kept", false});
        ASSERT_TRUE(Project->UserFiles().PrepareClosing());
        // The plot goes before its project, and both before the sample is written anew.
        Plot.reset();
        Project.reset();
        Write(true);
        // Opens in step 0, so the stored plot is made in another step than the one in which it was
        // kept.
        Open(0);
        Plot = Project->StoredViewList().GetStoredViews(0).CreateDocument(*Project);
        Plot->Initialize();
        CheckAllSteps();
        Plot.reset();
    }
}
