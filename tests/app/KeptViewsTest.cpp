#include "PlotWindowFixture.h"
#include "catalogue/ReportCatalogue.h"
#include "charts/FrmChart.h"
#include "charts/documents/VisualizationDataCSCurves.h"
#include "curves/CurvesManager.h"
#include "documents/forces/VisualizationDataSoilStructureForces.h"
#include "documents/structures/VisualizationDataStructures.h"
#include "project/views/StoredViewList.h"
#include "samples/SampleModel.h"
#include "tables/results/TableDataBase.h"
#include "widgets/chart/SorvikChart.h"
#include "windows/ViewArea.h"

#include <map>

// What the user has typed, drawn or chosen in a window comes back with the variant of the model that has it,
// and does not go with the window without a question.

using testing::HasSubstr;

namespace {

class KeptViews : public TPlotWindowFixture
{
protected:
    // With or without a slab beside the footing.
    void Calculate(bool HasSlab, const char* Name = "Approach slab", double Start = 2)
    {
        File = WriteSampleProject(Folder("Project"),
                                  {.Kind = skFooting, .Edit = [=](TSampleModel& Model) {
                                       TDrawnStructure Slab = *Model.FindStructure("Footing");
                                       Slab.Name = Name;
                                       Slab.From = {Start, 0, 0};
                                       Slab.To = {Start + 4, 0, 0};
                                       Slab.Forces = [](const auto&, const TSvkPoint& P) {
                                           return TSampleForces{.M = P.X};
                                       };
                                       if (HasSlab)
                                           Model.Structures.insert(Model.Structures.begin(), Slab);
                                   }});
    }
    void OpenProject()
    {
        constexpr int ShownPhase = 4;
        ASSERT_TRUE(Form.Opener().LoadProject({File, ShownPhase, catCalculationResultsPhase}));
        Settle();
    }
    const TDataModel& Model() { return Manager().DataModel(); }
    std::vector<int> ElementsOfSlab()
    {
        std::vector<int> IDs;
        for (const TStructure& Element : Model().Structures.Items(fsPlate2D))
            if (Element.MP(Model().Mesh).X < 6)
                IDs.push_back(Element.GlobalID);
        return IDs;
    }
    // The label belongs to the window alone.
    static void AddOwnLabel(TVisualizationData& Plot, const TAnnotationPoint& Position)
    {
        auto Label = std::make_unique<TLabelAnnotation>();
        Label->Caption = "Settles";
        Label->Position = Position;
        Label->ViewSpecific = true;
        Plot.LocalPlotAnnotations().Add(std::move(Label));
    }
    template <typename T> T& Document(int View)
    {
        return dynamic_cast<T&>(*Form.ActiveProject()->Views.GetVisualisationData(View));
    }

    QString File;
};

// --- Variants of the model

TEST_F(KeptViews, WhatAVariantLacksIsBackWithTheOneThatHasIt)
{
    Calculate(true);
    OpenProject();
    const std::vector<int> Slab = ElementsOfSlab();
    ASSERT_FALSE(Slab.empty());
    const TStructure& Element = *Model().Structures.Find(Slab[0]);
    const TNode End = Model().Mesh.Node(Element.Nodes[0]);
    // By the user, whatever the step has.
    const auto IsHidden = [&](int ID) {
        const TVisibilityManager& Shown = Document<TVisualizationData>(0).VisibilityManager();
        return !Shown.Visibilities.GetState(TEntityKind::Structure, ID) &&
               !Shown.AutomaticStates.GetState(TEntityKind::Structure, ID);
    };
    ASSERT_TRUE(std::ranges::none_of(Slab, IsHidden));
    const auto Hide = [&](const std::vector<int>& IDs) {
        Document<TVisualizationData>(0).VisibilityManager().Visibilities.SetStates(
            TLeafRange::Of(TEntityKind::Structure, IDs), false);
    };
    Hide(Slab);
    AddOwnLabel(View().Document(), TNodeAnnotationPoint{End.Number()});
    const TStructureChoice Choice{{fsPlate2D}, Slab};
    ASSERT_TRUE(Form.ViewFactory().AddView(
        Manager(), {.Kind = TViewKind::Structures,
                    .DisplayType = ReportCatalogue().FindInformationOfContourType(otImage, ct2DM),
                    .Structures = Choice}));
    ASSERT_TRUE(Form.ViewFactory().AddStructuresTableView(
        Manager(), CatalogueEntry(riTableOfTotalDisplacements), Choice));
    Manager().CurvesManager().CreateChartFromDisplaytype({End, Element}, ctUy);
    Settle();

    using TFacts = std::map<std::string, std::size_t>;
    const auto Facts = [&] {
        const std::vector<int> Present = ElementsOfSlab();
        std::size_t PointCount = 0;
        for (const TChartSeries& Series :
             dynamic_cast<TFrmChart&>(*Form.ActiveProject()->Views.GetViews(3)).ChartWidget().Chart().Series)
            PointCount += std::ranges::count_if(Series.Points, IsPlottable);
        return TFacts{
            {"hidden elements of the slab", std::ranges::count_if(Present, IsHidden)},
            {"labels of this view", Document<TVisualizationData>(0).LocalPlotAnnotations().Count()},
            {"elements in their plot", Document<TVisualizationDataStructures>(1).StructureIndices().size()},
            {"rows of their table", Document<TTableDataBase>(2).TableManager().AllRowCount()},
            {"points of the curve", PointCount}};
    };
    const TFacts Before = Facts();
    for (const auto& [Fact, Count] : Before)
        ASSERT_GT(Count, 0u) << Fact;

    const auto Reload = [&](bool HasSlab) {
        Calculate(HasSlab);
        ReloadModified();
        ASSERT_EQ(Form.ActiveProject()->Views.Count(), 4);
    };
    Reload(false);
    EXPECT_THAT(User.TakeMessages(), HasSubstr("left out"));
    for (const auto& [Fact, Count] : Facts())
        EXPECT_EQ(Count, 0u) << Fact;
    // He works with it, and calculates it once more.
    std::vector<int> Wall;
    for (const TStructure& Each : Model().Structures.Items(fsPlate2D))
        if (Each.ChainNo == 1)
            Wall.push_back(Each.GlobalID);
    Hide(Wall);
    AddOwnLabel(Document<TVisualizationData>(0), TStaticAnnotationPoint{{20, -10, 0}});
    Reload(false);
    EXPECT_EQ(User.TakeMessages(), "") << "He knows.";
    Reload(true);
    TFacts Expected = Before;
    ++Expected["labels of this view"];
    EXPECT_EQ(Facts(), Expected);
    EXPECT_EQ(User.TakeMessages(), "");
}

TEST_F(KeptViews, ReloadNamesWhatWasNotMissingBefore)
{
    constexpr int Shortened = 5;
    const auto Calculate = [&](const std::vector<double>& Slabs) {
        File = WriteSampleProject(Folder("Project"),
                                  {.Kind = skFooting, .Edit = [&](TSampleModel& Model) {
                                       for (const double Start : Slabs) {
                                           TDrawnStructure Slab = *Model.FindStructure("Footing");
                                           Slab.Name = Start < 4 ? "Left slab" : "Right slab";
                                           Slab.From = {Start, 0, 0};
                                           Slab.To = {Start + 2, 0, 0};
                                           Model.Structures.push_back(Slab);
                                       }
                                       if (Slabs.size() == 1)
                                           Model.Phases[Shortened].StepCount = 1;
                                   }});
    };
    Calculate({2, 6});
    OpenProject();
    std::vector<int> Slabs, Others;
    for (const TStructure& Element : Model().Structures.Items(fsPlate2D))
        (Element.MP(Model().Mesh).X < 8 ? Slabs : Others).push_back(Element.GlobalID);
    const TDisplayManager& Plot = Display();
    ASSERT_TRUE(Form.ViewFactory().AddView(
        Manager(), {.Kind = TViewKind::Structures,
                    .DisplayType = ReportCatalogue().FindInformationOfContourType(otImage, ct2DM),
                    .Structures = {{fsPlate2D}, Slabs}}));
    ASSERT_TRUE(Form.ViewFactory().AddStructureCurvesView(
        Manager(), Plot, {.Indices = Others},
        {Manager().Step(), Manager().PhaseList().GetPhase(Shortened)->LastStep - 1}));
    TGraph Graph;
    for (const int ID : {Slabs.front(), Slabs.back()}) {
        const TStructure& Slab = *Model().Structures.Find(ID);
        const TNodeStressPoint Point(Model().Mesh.Node(Slab.Nodes[0]), Slab);
        Graph.Curves.push_back({.Y = TCurveSource::Of(Point.ToCurvePoint(), ctUy)});
    }
    ASSERT_TRUE(Form.ViewFactory().AddView(Manager(), {.Kind = TViewKind::Chart, .Graph = &Graph}));
    for (const auto& [Present, Lost] : {std::pair(6, "(3)"), {6, ""}, {2, "(2)"}}) {
        Calculate({double(Present)});
        ReloadModified();
        const std::string Message = User.TakeMessages();
        EXPECT_THAT(Message, HasSubstr(Lost));
        EXPECT_EQ(Message.empty(), !*Lost);
    }
}

TEST_F(KeptViews, AStructureStaysInItsWindowsWhenItIsRenamedAndThenMoved)
{
    Calculate(true);
    OpenProject();
    const TStructureChoice Choice{{fsPlate2D}, ElementsOfSlab()};
    ASSERT_TRUE(Form.ViewFactory().AddStructuresTableView(
        Manager(), CatalogueEntry(riTableOfTotalDisplacements), Choice));
    for (const double Start : {2., 18.}) {
        Calculate(true, "Ramp", Start);
        ReloadModified();
        EXPECT_GT(Document<TTableDataBase>(1).TableManager().AllRowCount(), 0);
        EXPECT_EQ(User.TakeMessages(), "");
    }
}

// While the kernel is at work, or in a variant without them.
TEST_F(KeptViews, CurvesOfStructuresWaitForTheirResults)
{
    Calculate(true);
    OpenProject();
    ASSERT_TRUE(Form.ViewFactory().AddStructureCurvesView(Manager(), Display(), {.Indices = ElementsOfSlab()},
                                                          {Manager().Step()}));
    for (const bool HasSlab : {false, true}) {
        Calculate(HasSlab);
        ReloadModified();
        ASSERT_EQ(Form.ActiveProject()->Views.Count(), 2);
        EXPECT_EQ(Document<TVisualizationDataCSCurves>(1).Refusal().isEmpty(), HasSlab);
        EXPECT_EQ(User.TakeMessages().empty(), HasSlab);
    }
}

TEST_F(KeptViews, ATableOfSomeSoilListsNoOtherThatComesOrReturns)
{
    const auto Listed = [&] {
        return Model().Mesh.ElementsOfCluster(Model().FindSoilElementAt({2, -10, 0}).ClusterIndex());
    };
    for (int Time = 0; Time < 4; ++Time) {
        File = WriteSampleProject(Folder("Project"),
                                  {.Kind = skFooting, .Edit = [=](TSampleModel& Model) {
                                       TDrawnCluster Dump = Model.Clusters.front();
                                       Dump.Name = "Old dump";
                                       Dump.Outline = {{2, -8, 0}, {6, -8, 0}, {6, -4, 0}, {2, -4, 0}};
                                       if (Time % 2 > 0)
                                           Model.Clusters.push_back(Dump);
                                   }});
        if (Time > 0) {
            ReloadModified();
        } else {
            OpenProject();
            ASSERT_TRUE(Form.ViewFactory().AddModelTableView(Manager(),
                                                             CatalogueEntry(riTableOfTotalDisplacements),
                                                             std::vector(Listed().begin(), Listed().end())));
        }
        EXPECT_EQ(Document<TTableDataBase>(1).TableManager().AllRowCount(),
                  std::ssize(Listed()) * Model().Mesh.ElementType().NrNodes);
    }
    EXPECT_EQ(User.TakeMessages(), "");
}

// --- Closing

TEST_F(KeptViews, ClosingAsksAboutLabelsThatGoWithTheWindow)
{
    const std::pair<const char*, std::function<void()>> Ways[] = {
        {"the window", [&] { Form.ActiveView()->parentWidget()->close(); }},
        {"all windows", [&] { Form.ActiveProject()->Views.CloseAllViews(); }},
        {"its project", [&] { Form.Projects().Close(*Form.ActiveProject()); }},
        {"the program", [&] { Form.close(); }}};
    Calculate(false);
    for (const auto& [What, Close] : Ways) {
        SCOPED_TRACE(What);
        OpenProject();
        AddOwnLabel(View().Document(), TStaticAnnotationPoint{{20, -10, 0}});
        const QPointer<TFrmMDIViewBase> Labelled = Form.ActiveView();
        for (const char* Answer : {"Cancel", "Close"}) {
            EXPECT_TRUE(Labelled && !Labelled->IsClosed());
            User.ExpectAndClick(Answer);
            Close();
            Settle();
        }
        EXPECT_TRUE(!Labelled || Labelled->IsClosed());
        EXPECT_TRUE(WaitForProjects(0));
        Form.show();
    }
}

TEST_F(KeptViews, ClosingAsksAboutLabelsInAPreview)
{
    Calculate(false);
    ASSERT_TRUE(Form.Opener().LoadProject({File, 1, catPreview}));
    AddOwnLabel(View().Document(), TStaticAnnotationPoint{{20, -10, 0}});
    for (const char* Answer : {"Save view", "Close"}) // it has no stored views
        User.Expect<QMessageBox>([Answer](QMessageBox& Question) {
            TModalUser::Click(Question, Answer);
            if (Question.isVisible())
                Question.reject();
        });
    Form.CloseAllProjects();
    EXPECT_EQ(Form.Projects().Count(), 1);
    Form.CloseAllProjects();
    EXPECT_TRUE(Form.Projects().IsEmpty());
}

TEST_F(KeptViews, WhatIsInAStoredViewClosesWithoutAQuestion)
{
    Calculate(true);
    OpenProject();
    AddOwnLabel(View().Document(), TStaticAnnotationPoint{{20, -10, 0}});
    ASSERT_TRUE(Form.ViewFactory().AddSoilStructureForcesView(Manager(), View().Document()));
    Document<TVisualizationDataSoilStructureForces>(1).AddCenterLine(
        std::array{TSvkPoint{4, -6, 0}, TSvkPoint{16, -6, 0}});
    User.ExpectAndClick("Save view"); // once for both
    Form.CloseAllProjects();
    ASSERT_TRUE(Form.Projects().IsEmpty());

    Calculate(false); // has another mesh
    OpenProject();
    ASSERT_EQ(Manager().StoredViewList().Count(), 2);
    for (const TStoredView& Stored : Manager().StoredViewList())
        ASSERT_TRUE(Form.ViewFactory().AddFromStoredView(Manager(), Stored));
    Settle();
    EXPECT_EQ(Document<TVisualizationData>(1).LocalPlotAnnotations().Count(), 1);
    auto& Lines = Document<TVisualizationDataSoilStructureForces>(2).Builder().FCenterLines;
    ASSERT_EQ(Lines.Segments().size(), 1u);
    Form.CloseAllProjects();
    EXPECT_TRUE(Form.Projects().IsEmpty());
    EXPECT_EQ(User.TakeMessages(), "");
}

} // namespace
