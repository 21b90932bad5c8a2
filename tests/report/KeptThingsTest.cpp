#include "core/text/FormatText.h"
#include "curves/CurveReader.h"
#include "curves/CurvesManager.h"
#include "curves/GraphList.h"
#include "curves/PointValue.h"
#include "documents/VisualizationDataModel.h"
#include "documents/animation/Animation.h"
#include "documents/structures/VisualizationDataStructures.h"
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

std::string PlaceOf(const TDataModel& Model, const TStructure& Structure)
{
    const TSvkPoint Middle = Structure.MP(Model.Mesh);
    return FormatText(u"%.3f %.3f %.3f", Middle.X, Middle.Y, Middle.Z).toStdString();
}

TPlaces PlacesOf(const TDataModel& Model, std::span<const int> IDs)
{
    TPlaces Places;
    for (const int ID : IDs)
        Places.insert(PlaceOf(Model, *Model.Structures.Find(ID)));
    return Places;
}

std::vector<int> IDsOfChain(const TDataModel& Model, TStructureType Type, int ChainNo)
{
    std::vector<int> IDs;
    for (const TStructure& Structure : Model.Structures.Items(Type))
        if (Structure.ChainNo == ChainNo)
            IDs.push_back(Structure.GlobalID);
    return IDs;
}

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
    void (*Draw)(TSampleModel& Model);
};

void DrawSlabs(TSampleModel& Model)
{
    const double Left = Model.FootingX()[0], Right = Model.FootingX()[1];
    const auto Slab = [](double From, double To) {
        return TDrawnStructure{
            .Type = fsPlate2D, .Name = "Slab", .Part = spWall, .From = {From, 0, 0}, .To = {To, 0, 0}};
    };
    Model.Structures.insert(Model.Structures.begin(), {Slab(0, Left), Slab(Right, Model.WallX(0))});
}

const TPair Pairs[] = {{"plates", skFooting, fsPlate2D, DrawSlabs},
                       {"piles", skPiles, fsEmbeddedPile, [](TSampleModel&) {}}};

// Index counts from 0. A plate becomes a geogrid, so that the mesh stays as it is; without a pile it is
// another one.
void Remove(TSampleModel& Model, TStructureType Type, int Index)
{
    const auto Found = std::ranges::find_if(Model.Structures, [&](const TDrawnStructure& Structure) {
        return Structure.Type == Type && Index-- == 0;
    });
    ASSERT_NE(Found, Model.Structures.end());
    if (Type == fsPlate2D)
        Found->Type = fsGeoGrid2D;
    else
        Model.Structures.erase(Found);
}

class KeptThings : public testing::TestWithParam<TPair>
{
protected:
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
        File = WriteSampleProject(Folder(""), {.Kind = GetParam().Kind, .Edit = [&](TSampleModel& Model) {
                                                   GetParam().Draw(Model);
                                                   if (Removed >= 0)
                                                       Remove(Model, GetParam().Type, Removed);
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
        const std::vector<int> IDs = IDsOfChain(Model, Type, 2);
        const TStructure& First = *Model.Structures.Find(IDs.at(0));
        Kept = PlacesOf(Model, IDs);
        FirstOfKept = PlaceOf(Model, First);

        TVisualizationDataModel Plot(Project, nullptr, &CatalogueEntry(riTotalDisplacements));
        Plot.Initialize();
        for (const int ID : IDs)
            Plot.VisibilityManager().Visibilities.SetState(TEntityKind::Structure, ID, false);
        TVisualizationDataStructures View(Project, nullptr, {First.ElementType()}, IDs);
        View.Initialize();
        TTableDataStructures Table(Project, IDs, {First.ElementType()}, CatalogueEntry(riDeformedMesh));
        Table.Initialize();
        KeptRows = Table.TableManager().RowCount();
        KeptCorner = ::PlaceOf(Table, 0);
        for (const TVisualizationDataBase* Document :
             std::initializer_list<const TVisualizationDataBase*>{&Plot, &View, &Table})
            Project.StoredViewList().Add({*Document, "Kept", false});

        const TNode Node = Model.Mesh.Node(First.Nodes[0]);
        TGraph Graph;
        Graph.Curves.push_back({.Y = TCurveSource::Of(TNodeStressPoint(Node, First).ToCurvePoint(), ctUy)});
        Project.CurvesManager().PrepareGraphs().Save(Graph);
        auto Label = std::make_unique<TLabelAnnotation>();
        Label->CaptionType = ctResultValue;
        Label->Position = TNodeAnnotationPoint{Node.Number()};
        Label->ContextType = ctStructuralElement;
        Label->ContextID = First.GlobalID;
        Project.GlobalPlotAnnotations().Add(std::move(Label));
        EXPECT_TRUE(Project.UserFiles().PrepareClosing());
        return Project.Places().Mesh();
    }
    template <typename TDocument> std::unique_ptr<TDocument> Reopen(TOutputProjectManager& Project, int Index)
    {
        auto Document = Project.StoredViewList().GetStoredViews(Index).CreateDocument(Project);
        Document->Initialize();
        return std::unique_ptr<TDocument>(&dynamic_cast<TDocument&>(*Document.release()));
    }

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
    for (const bool IsThere : {true, false}) {
        SCOPED_TRACE(IsThere ? "the other one has gone" : "it has gone itself");
        Write(IsThere ? 0 : 1);
        TOutputProjectManager Project(File, catCalculationResults);
        ASSERT_TRUE(Project.InitializeProject(LastStep)) << Project.Problems().toStdString();
        Project.LoadStoredViews();
        const TDataModel& Model = Project.DataModel();
        ASSERT_EQ(Project.Places().Mesh() == Mesh, Type == fsPlate2D);
        const TPlaces Expected = IsThere ? Kept : TPlaces();
        ASSERT_EQ(Project.StoredViewList().Count(), 3);

        const auto Plot = Reopen<TVisualizationDataModel>(Project, 0);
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
        const auto Entity = FindEntity(Model, Charts.GetGraph(0).Curves[0].Y.Point);
        ASSERT_EQ(bool(Entity), IsThere);
        EXPECT_EQ(Charts.Incomplete().size(), IsThere ? 0 : 1);
        if (Entity) {
            EXPECT_EQ(PlaceOf(Model, *Model.Structures.Find(Entity->Element)), FirstOfKept);
        }
        const TPlotAnnotationList& Labels = Project.GlobalPlotAnnotations();
        ASSERT_EQ(Labels.Count(), IsThere ? 1 : 0);
        if (IsThere) {
            const auto& Label = dynamic_cast<const TLabelAnnotation&>(Labels[0]);
            const TStructure* Labelled = Model.Structures.Find(Label.ContextID);
            ASSERT_TRUE(Labelled);
            EXPECT_EQ(PlaceOf(Model, *Labelled), FirstOfKept);
            EXPECT_GE(Labelled->LocalNodeIndex(AnchorNodeIndex(Label.Position, Model.Mesh)), 0);
        }

        if (!IsThere)
            continue;
        TReportResultData Report;
        ASSERT_TRUE(QDir().mkpath(Folder("report")));
        Report.SetWorkingDirectory(Folder("report"));
        const auto Root = TReportBuilderBuilder::Build(Project);
        for (const auto& Child : Root->SavedViewsRoot->Children())
            Child->UseInReport = true;
        Report.Steps = {LastStep};
        ASSERT_TRUE(WriteReport(Project, *Root, Report, rtExport));
        EXPECT_EQ(Report.Chapters().size(), 3u);
    }
}

INSTANTIATE_TEST_SUITE_P(All, KeptThings, testing::ValuesIn(Pairs),
                         [](const auto& Info) { return std::string(Info.param.Name); });

// The kernel lists only the piers that exist: the pier of the quay is the first one until the crane stands on
// another.
TEST(KeptPiers, AreTheSameInEveryPhase)
{
    TVisualizationDataManager::Register(TViewKind::Model,
                                        TVisualizationDataBaseClass::Of<TVisualizationDataModel>());
    const TProjectFolder Folder;
    int WithTwo = 0, WithOne = 0, WithNone = 0;
    const QString File =
        WriteSampleProject(Folder(""), {.Kind = skPiles, .Edit = [&](TSampleModel& Model) {
                                            const auto Pier = std::ranges::find(
                                                Model.Structures, fsVolumePile, &TDrawnStructure::Type);
                                            TDrawnStructure Other = *Pier;
                                            Other.Part = spLoad;
                                            Other.From.X = Other.To.X = 9;
                                            Model.Structures.insert(Pier, Other);
                                            WithNone = Model.Phases[1].LastStep;
                                            WithOne = Model.Phases[2].LastStep;
                                            WithTwo = Model.Phases[4].LastStep;
                                        }});
    TOutputProjectManager Project(File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(WithTwo)) << Project.Problems().toStdString();
    const TDataModel& Model = Project.DataModel();
    const std::vector<int> IDs = IDsOfChain(Model, fsVolumePile, 2);
    const TPlaces Kept = PlacesOf(Model, IDs);
    TVisualizationDataModel Plot(Project, nullptr, &CatalogueEntry(riTotalDisplacements));
    Plot.Initialize();
    for (const int ID : IDs)
        Plot.VisibilityManager().Visibilities.SetState(TEntityKind::Structure, ID, false);
    TVisualizationDataStructures View(Project, nullptr, {esVolumePile}, IDs);
    View.Initialize();
    const TStructure& Foot = *Model.Structures.Find(IDs.back());
    const TCurve Curve{
        .Y = TCurveSource::Of(TNodeStressPoint(Model.Mesh.Node(Foot.Nodes[1]), Foot).ToCurvePoint(), ctUz)};
    TCurveReader Reader(Project);
    const TCurveValues Values = Reader.Read({&Curve, 1});
    const TSvkPoint Point{Curve.Y.Point.X, Curve.Y.Point.Y, Curve.Y.Point.Z};

    for (const int Step : {WithOne, WithNone, WithTwo, WithOne}) {
        SCOPED_TRACE(Step);
        ASSERT_EQ(Project.SetStep(Step), ceNone);
        Plot.ReInitialize();
        View.ReInitialize();
        const TPlaces Expected = Step == WithNone ? TPlaces() : Kept;
        EXPECT_EQ(PlacesOf(Model, HiddenIDs(Plot, fsVolumePile)), Expected);
        EXPECT_EQ(PlacesOf(Model, View.StructureIndices()), Expected);
        const auto Index = std::ranges::find(Values.Steps, Step) - Values.Steps.begin();
        const double Settlement = Values.Curves[0].Y[Index];
        if (Step == WithNone) {
            EXPECT_TRUE(std::isnan(Settlement));
        } else {
            const TSampleModel Drawn(skPiles);
            EXPECT_NEAR(Settlement, TClosedForm(Drawn, Step).TotalDisplacement(Point).Z, 1e-9);
        }
    }

    // Also in an animation that begins before there is a pier.
    ASSERT_EQ(Project.SetStep(WithTwo), ceNone);
    Plot.ReInitialize();
    const auto FramesOf = [&](std::initializer_list<int> Steps) {
        TAnimationJob Job{
            .AnimationFilename = Folder("a.avi"), .Format = {200, 150}, .UseCurrent = true, .Elements = {}};
        for (const int Step : Steps)
            Job.StepList.push_back({Step, Project.PhaseList().DeterminePhaseIDOfStep(Step)});
        std::vector<QImage> Frames;
        RecordAnimation(Plot, Job, {.OnFrame = [&](const QImage& Frame) { Frames.push_back(Frame); }});
        return Frames;
    };
    Plot.VisibilityManager().Visibilities.SetStates(
        {.Kind = TEntityKind::SoilElem, .Count = Model.Mesh.ElementCount()}, false);
    const QImage Without = FramesOf({WithTwo}).back();
    EXPECT_EQ(FramesOf({WithNone, WithTwo}).back(), Without);
    Plot.VisibilityManager().Visibilities.SetStates(TLeafRange::Of(TEntityKind::Structure, IDs), true);
    EXPECT_NE(FramesOf({WithTwo}).back(), Without) << "too small to be seen";
}
