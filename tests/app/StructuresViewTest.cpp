#include "StructureFixture.h"
#include "tables/results/TableDataStructures.h"
#include "tableviews/ResultTableWindow.h"
#include "tools/selection/SelectStructureForm.h"
#include "views/structures/FrmVisualizationStructures.h"
#include "windows/ViewFactory.h"

// The windows of structures, opened from a model view as the user does it.

namespace {

class StructuresView : public TStructureFixture
{
protected:
    TFrmVisualizationStructures* Structures() const
    {
        return dynamic_cast<TFrmVisualizationStructures*>(Form.ActiveView());
    }
    void ShowAll(TElementType Kind) const
    {
        Selection().SelectStructuralElementAll({Kind});
        Press(Qt::Key_Return);
    }
    void CloseView() const
    {
        Form.ActiveProject()->Views.Close(Form.ActiveView());
        Settle();
    }
    // Of the active view.
    TTableDataStructures* Table() const
    {
        return dynamic_cast<TTableDataStructures*>(Form.ActiveView()->VisualizationData());
    }
    bool IsOffered(TViewMenuItem Item) const
    {
        TViewMenus& Menus = View().ViewMenus();
        return Menus.IsOn(Item) &&
               (RowOf(Item).Is(TViewMenuRow::IsMenu) ? Menus.Menu(Item).menuAction()->isVisible()
                                                     : Menus.Action(Item) != nullptr);
    }
};

TEST_F(StructuresView, EveryWayInShowsTheSelectionAndEmptiesIt)
{
    ShowUndeformed(skFooting);
    const TStructure& Wall = Near(fsPlate2D, {24, -6, 0});
    const std::function<void()> Ways[] = {[&] { DoubleClick(On(Wall)); },
                                          [&] {
                                              Run("btnTool17");
                                              Click(On(Wall));
                                              Press(Qt::Key_Enter);
                                          },
                                          [&] {
                                              Click(On(Wall));
                                              PopupItem({2, 2}, "mnuStructures")->trigger();
                                          },
                                          [&] {
                                              Click(On(Wall));
                                              QString Result;
                                              Form.HandleCommand("ACTIVEPROJECT.ADDSTRUCTURESVIEW", Result);
                                          },
                                          [&] {
                                              Run("btnTool20");
                                              User.ExpectAndClick<TSelectStructureForm>(
                                                  "View"); // plates precede interfaces
                                              Drag(On(Wall) + QPoint(25, 5), On(Wall) - QPoint(25, 5));
                                          }};
    for (const auto& Way : Ways) {
        SCOPED_TRACE(&Way - Ways);
        Way();
        Settle();
        ASSERT_TRUE(Structures());
        EXPECT_EQ(Structures()->ShownStructures().Indices,
                  Model().Structures.Groups[Wall.CurvedGroup].Structures);
        EXPECT_EQ(Display().Quantity(), ctUy) << "as in the model view";
        EXPECT_EQ(Selection().ElementCount(), 0);
        EXPECT_FALSE(View().ViewMenus().IsOn(mnuStructures));
        CloseView();
    }

    View().Commands().HandleReportInformationClicked(ReportCatalogue()[riConnectivityPlot], 0);
    ShowAll(esPlate);
    EXPECT_EQ(Display().DisplayType().ID, riTotalDisplacements);
}

TEST_F(StructuresView, EachKindHasItsMenusAndTheyGiveItsPlotsAndTables)
{
    const std::pair<TSampleKind, std::vector<TElementType>> Cases[] = {
        {skFooting, {esPlate, esInterface, esGeoGrid}},
        {skTank, {esEmbeddedPileRow}},
        {skWedges, {esWall, esInterface, esGeoGrid}},
        {skPiles, {esPlate, esBeam, esEmbeddedPile, esVolumePile}}};
    for (const auto& [Sample, Kinds] : Cases) {
        Show(Sample);
        for (const TElementType Kind : Kinds) {
            SCOPED_TRACE(testing::Message() << int(Sample) << ' ' << qPrintable(CaptionOf(Kind)));
            ShowAll(Kind);
            ASSERT_TRUE(Structures());
            TFrmVisualization& Window = View();
            EXPECT_EQ(IsOffered(mnuStructureForces), Kind != esInterface);
            EXPECT_EQ(IsOffered(mnuInterfaceStresses), Kind == esInterface);
            EXPECT_FALSE(IsOffered(mnuStresses));
            const bool IsArea = Model().GenInfo.Is3D && Kind != esBeam && Kind < esEmbeddedPile;
            EXPECT_EQ(IsOffered(mnuDisplayElementContours), IsArea);
            EXPECT_TRUE(IsArea || !IsOffered(mnuLegend));

            QList<QAction*> Results;
            CollectResults(
                Window.ViewMenus().Menu(Kind == esInterface ? mnuInterfaceStresses : mnuStructureForces),
                Results);
            ASSERT_GE(Results.size(), 2);
            const TReportInformation* Entry = nullptr;
            QObject::connect(&Window.ViewMenus().ResultMenus(), &TResultMenus::Chosen,
                             [&](const TReportInformation& Chosen, int) { Entry = &Chosen; });
            for (QAction* Action : {Results.front(), Results.back()}) {
                Action->trigger();
                SCOPED_TRACE(Entry->ID);
                if (Entry->OutputType == otImage) {
                    ASSERT_EQ(Display().DisplayType().ID, Entry->ID);
                    Window.ViewMenus().Trigger(mnuTable);
                }
                ASSERT_TRUE(Table());
                EXPECT_EQ(Table()->StructureTypes(), TModelComponentSet{Kind});
                Form.ActiveProject()->Views.Close(Form.ActiveView());
            }
            CloseView();
        }
        Form.CloseAllProjects();
    }
}

TEST_F(StructuresView, ThePopupOffersTheNodeOfTheShownKindOnlyAndItsChart)
{
    ShowUndeformed(skFooting);
    ShowAll(esPlate);
    Send("SWITCHRESULTTYPE " + IdentifierOf(ct2DM));
    Choose(mnuSelectPointsForCurves);
    EXPECT_EQ(Selection().NodeSelectionMode(), nsmPostCalcStructures);

    // The soil and the interfaces meet the wall at its toe.
    const TStructure& Toe = Near(fsPlate2D, {24, -13, 0});
    const int Node = std::ranges::min({Toe.FirstNode(), Toe.LastNode()}, {},
                                      [this](int Each) { return Model().Mesh.Coords()[Each].Y; });
    View().Document().PlotWorld().Zoom(4);
    View().Document().PlotWorld().PanPointTo(Model().Mesh.Coords()[Node], 100, 100);
    Settle();
    const QAction* Chart = PopupItem(PositionOf(Model().Mesh.Coords()[Node]), "mnuCreateChart");
    ASSERT_TRUE(Chart && Chart->menu());
    const QAction* Select = PopupItem(PositionOf(Model().Mesh.Coords()[Node]), "mnuUseinCurves");
    ASSERT_EQ(Select->menu()->actions().size(), 1);
    EXPECT_EQ(Select->menu()->actions()[0]->text(), QString("Node %1 of Plate %2").arg(Node + 1).arg(Toe.ID));
    Chart->menu()->actions().front()->trigger();
    EXPECT_FALSE(Form.ActiveView()->IsPlot());
    EXPECT_EQ(Selection().NodeStressPointList()->GetNodeStresspoint(0),
              TNodeStressPoint(Model().Mesh.Node(Node), fsPlate2D, Toe.ID));
}

TEST_F(StructuresView, ComesBackFromAStepChangeAndFromAStoredView)
{
    const QString File = Write(skFooting, "stored");
    ASSERT_TRUE(Open(File));
    Settle();
    ShowAll(esPlate);
    Send("SWITCHRESULTTYPE " + IdentifierOf(ct2DM));
    const QImage Shown = Picture(View());
    Press(Qt::Key_PageUp, Qt::ControlModifier);
    EXPECT_NE(Picture(View()), Shown);
    Press(Qt::Key_PageDown, Qt::ControlModifier);
    EXPECT_EQ(Picture(View()), Shown);
    View().ProjectManager().StoredViewList().Add(TStoredView(View().Document(), "wall", false));
    Form.CloseAllProjects();

    TOutputProjectManager& Project = Open(File)->Manager;
    Form.ViewFactory().AddFromStoredView(Project, Project.StoredViewList().GetStoredViews(0));
    ASSERT_TRUE(Structures());
    EXPECT_EQ(Picture(View()), Shown);
}

} // namespace
