/*
 * Drives a real plot window through menus, tools, mouse and typed commands, and checks the
 * free-body force view, the plot of section forces along centre lines, their tables and the
 * horizontal work planes. The helpers work on whichever view is active, so the order in which
 * windows are opened and activated decides what a later call sees. Expected values come from hand
 * calculation on the sample model, from a direct query of the results, or from comparing one view
 * with another. Several tests also save a view and open it again, and expect the same picture,
 * table or link to its plot.
 */
#include "views/forces/ForceViews.h"
#include "PlotWindowFixture.h"
#include "forces/BodyForces.h"
#include "project/views/StoredViewList.h"
#include "samples/OlderProjects.h"
#include "support/ResultTables.h"
#include "tableviews/ModelTableWindow.h"
#include "tools/centerlines/CenterLineDialogs.h"
#include "tools/centerlines/CenterLineTools.h"
#include "views/forces/ForcesDialog.h"
#include "views/workplane/FrmVisualizationWorkplane.h"
#include "widgets/ValueEdit.h"
#include "widgets/grid/TableGrid.h"
#include "windows/ViewArea.h"

#include <QGroupBox>

namespace {

class ForceViews : public TPlotWindowFixture
{
protected:
    TOutputProjectManager& Project() const { return Form.ActiveView()->ProjectManager(); }
    // Casting to a reference makes a wrong active view throw std::bad_cast, so a test cannot go on
    // with a document of another type.
    template <typename T> T& DocumentAs() const
    {
        return dynamic_cast<T&>(*Form.ActiveView()->VisualizationData());
    }
    auto& Lines() const { return DocumentAs<TVisualizationDataSoilStructureForces>().Builder().FCenterLines; }
    // The assertion returns from this helper only: on failure the settling is skipped and the test
    // itself continues.
    void ShowPhase(int Phase) const
    {
        ASSERT_EQ(Project().SetPhase(Phase), ceNone);
        Settle();
    }
    TStoredView Store() const { return {*Form.ActiveView()->VisualizationData(), "stored", false}; }
    // The picture is taken before the stored copy is added, because afterwards View() means the
    // active view again, which is then the reopened one.
    void ExpectSamePictureWhenStored()
    {
        const QImage Before = Picture(View());
        ASSERT_TRUE(Form.ViewFactory().AddFromStoredView(Project(), Store()));
        EXPECT_EQ(Picture(View()), Before);
    }
    // Takes the first view in the project whose data is a T, active or not. At least one must be
    // open, since the search result is dereferenced directly.
    template <typename T> TFrmMDIViewBase* WindowOf()
    {
        return *std::ranges::find_if(Form.ActiveProject()->Views.Views(), [](const TFrmMDIViewBase* View) {
            return dynamic_cast<T*>(View->VisualizationData());
        });
    }
    // Leaves the found window active, so later calls to View(), Store() or Choose() act on it. The
    // returned reference lives only as long as that window's document.
    template <typename T> T& Activate()
    {
        Form.ViewArea().ActivateView(*WindowOf<T>());
        Settle();
        return DocumentAs<T>();
    }
    // In the table of section forces.
    double LargestN()
    {
        // Activating the table is a side effect callers have to reckon with: afterwards the table,
        // not the plot, is the active view.
        const TTableManager& Table = Activate<TTableDataBase>().TableManager();
        // The headers end in X, Y, N, Q, M, so the third column from the end is N however many
        // columns precede it.
        const TColumn& N = *Table.ColumnList()[Table.ColumnList().size() - 3];
        // Starting from 0 means a table without rows gives 0, as does one in which every force is
        // zero.
        double Largest = 0;
        for (int Row = 0; Row < Table.AllRowCount(); ++Row)
            Largest = std::max(Largest, std::abs(N.GetAsDouble(Row)));
        return Largest;
    }
    // The plot is activated first because the redraw goes to the active view. It stays active
    // afterwards, and the table is read only when a caller activates it.
    void Change(const std::function<void(TVisualizationDataSoilStructureForces&)>& Edit)
    {
        auto& Plot = Activate<TVisualizationDataSoilStructureForces>();
        Edit(Plot);
        Plot.Visualization().Invalidate();
        View().Redraw();
        Settle();
    }
    // Scales both ends of the first segment by the same factor; further segments keep their radii.
    void ChangeRadii(double Factor)
    {
        Change([Factor](auto& Plot) {
            TCenterLineSegment& Line = Plot.Builder().FCenterLines.Segments()[0];
            for (const int End : {0, 1})
                Line.SetRadius(End, Factor * Line.GetRadius(End));
        });
    }
    template <typename TTool> void Use() const
    {
        View().Tools().List().ActivateManipulatorType<TTool>();
        Settle();
    }
};

TEST_F(ForceViews, TheFreeBodyFollowsVisibilityStepFlagsAndUnits)
{
    Show(skFooting);
    Choose(mnuForcesView);
    auto& Document = DocumentAs<TVisualizationDataForces>();
    EXPECT_FALSE(View().ViewMenus().IsOn(mnuStresses));
    // Reads the forces anew at each call, so the same lambda serves before and after a change of
    // phase or visibility.
    const auto Weight = [&] { return Document.Forces()[TForceKind::Weight].Force.Y; };
    const double Excavated = Weight();
    EXPECT_GT(Document.Forces()[TForceKind::Structure].Force.GetLength(), 0);
    ShowPhase(0);
    const double Whole = Weight();
    // Y points up and weight acts down, so more soil means a smaller, more negative value. Hiding
    // soil below moves the value back towards zero.
    EXPECT_LT(Whole, Excavated);
    Document.DeleteSoilElementCluster(1);
    Settle();
    EXPECT_GT(Weight(), Whole);

    const QImage AsLoads = Picture(View());
    EXPECT_FALSE(Send("SWITCHRESULTTYPE " + IdentifierOf(ctUy)).isEmpty());
    // Cancel has to come first: its picture must equal the one taken at the start, whereas OK
    // changes the picture for good. As that first picture precedes the command above, the Cancel
    // round also shows that the command left the plot as it was.
    for (const char* Button : {"Cancel", "OK"}) {
        // The reaction to the dialog is registered before the menu item that opens it is chosen.
        User.Expect<TFrmForcesDialog>([&](TFrmForcesDialog& Dialog) {
            Dialog.findChild<QGroupBox*>(IdentifierOf(gfForcesAsEquivalentForces))->setChecked(true);
            TModalUser::Click(Dialog, Button);
        });
        Choose(mnuForces);
        EXPECT_EQ(Picture(View()) == AsLoads, Button[0] == 'C') << Button;
    }

    Project().DataModel().GenInfo.PresentationUnits.SetProjectUnit(unForce, "N");
    // Setting the unit only changes the project data; this call passes the change on to what is
    // displayed.
    Project().DisplayUnitsChanged();
    Choose(mnuTable);
    auto* Window = View().findChild<TFrmModelTable*>();
    const TTableManager& Table = Window->CurrentGrid()->TableManager();
    EXPECT_EQ(HeadersOf(Table), "Force|F_x|F_y|M about (25.321 / -11.057) m");
    // Column 2 is F_y, counting from the force name at 0. The first row holds the weight and the
    // last the out-of-balance force.
    const TColumn& Vertical = *Table.ColumnList()[2];
    // The document keeps its forces in the unit used before while the table converts to N, hence
    // the factor 1000.
    EXPECT_NEAR(Vertical.GetAsDouble(0), 1000 * Weight(), 1e-3);
    EXPECT_NEAR(Vertical.GetAsDouble(Table.AllRowCount() - 1),
                1000 * Document.Forces().OutOfBalance().Force.Y, 1e-3);
    Window->close();
    ExpectSamePictureWhenStored();
}

TEST_F(ForceViews, ACenterLineIsDrawnResizedTabulatedAndStored)
{
    Show(skFooting);
    ShowPhase(0);
    Choose(mnuSoilStructureForces);
    Use<TManipulatorCenterLine>();
    // This reference is used again after Cancel and a second activation of the tool, so the dialog
    // object has to survive being closed.
    auto& Dialog = *View().findChild<TFrmCrossSectionPoint*>();
    Click(PositionOf({3, -6, 0}));
    TModalUser::Click(Dialog, "Cancel");
    EXPECT_TRUE(Lines().Segments().empty());

    Use<TManipulatorCenterLine>();
    for (const char* X : {"4", "16"}) {
        Dialog.findChild<TSvkValueEdit*>("sePointX")->SetUninterpretedText(X);
        Dialog.findChild<TSvkValueEdit*>("sePointY")->SetUninterpretedText("-2");
        TModalUser::Click(Dialog, "Add");
    }
    TModalUser::Click(Dialog, "OK");
    // Two points give one segment. Had the point clicked before Cancel been kept, there would be
    // three points and two segments.
    ASSERT_EQ(Lines().Segments().size(), 1u);
    EXPECT_FALSE(Dialog.isVisible());
    const TCenterLineSegment& Segment = Lines().Segments()[0];
    // The line lies at y = -2 in a layer from 0 to -4, so the distance to either layer boundary is
    // 2.
    EXPECT_NEAR(Segment.GetRadius(0), 2, 1e-6); // the top layer is 4 thick

    // The horizontal stress grows linearly from 0 at the surface.
    Choose(mnuSectionNormalForce);
    const TSampleModel Sample(skFooting);
    // Horizontal stress gained per unit of depth: the vertical gain, which is the unit weight,
    // times K0.
    const double Gradient = Sample.Layers()[0].K0() * Sample.Layers()[0].GammaUnsat;
    // Over the full height of 4 the stress sums to Gradient * 4 * 4 / 2 = 8 * Gradient, with
    // compression negative.
    EXPECT_NEAR(Display().DisplayedRange().MinValue, -8 * Gradient, 0.08 * Gradient);
    Choose(mnuSectionBendingMoment);
    // A linear stress over height h gives a moment of Gradient * h^3 / 12 about mid-height. With h
    // = 4 that is 64 / 12 = 16 / 3.
    EXPECT_NEAR(Display().DisplayedRange().MaxValue, -16 * Gradient / 3, 0.08 * Gradient);

    Use<TManipulatorEditRadii>();
    // The upper outline lies at y = 0, 2 above the line. Dropping it at -1 leaves a distance of 1,
    // and since x = 5 is close to the start at x = 4, only radius 0 may change.
    Drag(PositionOf({5, 0, 0}), PositionOf({5, -1, 0}));
    EXPECT_NEAR(Segment.GetRadius(0), 1, 0.2);
    EXPECT_NEAR(Segment.GetRadius(1), 2, 1e-6);
    // Remembers where a model point is on screen, to show that the drag does not rescale or shift
    // the view.
    const auto Handle = PositionOf({15, -2, 0});
    Drag(PositionOf({15, 0, 0}),
         PositionOf({15, 7, 0})); // the outline leaves the model, which must stay under the mouse
    EXPECT_EQ(PositionOf({15, -2, 0}), Handle);
    // From the line at y = -2 up to the release point at y = 7 is a distance of 9.
    EXPECT_NEAR(Segment.GetRadius(1), 9, 0.3);
    User.Expect<TFrmEditRadii>([](TFrmEditRadii& Radii) {
        for (TSvkValueEdit* Edit : Radii.findChildren<TSvkValueEdit*>())
            Edit->SetUninterpretedText("0.5");
        Radii.accept();
    });
    DoubleClick(PositionOf({10, -2, 0}));
    // The bending moment is still the displayed result. Radii of 0.5 give a height of 1, so the
    // same formula yields Gradient / 12.
    EXPECT_NEAR(Display().DisplayedRange().MaxValue, -Gradient / 12, 0.01 * Gradient);
    Press(Qt::Key_Escape);
    Choose(mnuSectionNormalForce);
    ExpectSamePictureWhenStored();

    Choose(mnuTable);
    // The active view is the table by now, so it is the table that is stored and opened again, and
    // the checks below read the copy.
    ASSERT_TRUE(Form.ViewFactory().AddFromStoredView(Project(), Store()));
    const TTableManager& Table = DocumentAs<TTableDataBase>().TableManager();
    EXPECT_THAT(HeadersOf(Table).toStdString(), testing::EndsWith("X|Y|N|Q|M"));
    const auto FirstN = [&] { return Table.ColumnList()[Table.ColumnList().size() - 3]->GetAsDouble(0); };
    const double Initial = FirstN();
    // The mean stress at depth 2 is 2 * Gradient, and it acts over a height of 1.
    EXPECT_NEAR(Initial, -2 * Gradient, 0.02 * Gradient);
    ShowPhase(6);
    EXPECT_NE(FirstN(), Initial);
}

TEST_F(ForceViews, OpenTablesShowWhatTheirPlotShows)
{
    Show(skFooting);
    ShowPhase(0);
    Choose(mnuForcesView);
    auto& Body = DocumentAs<TVisualizationDataForces>();
    Choose(mnuTable);
    const auto WeightInTable = [&] {
        // The force table is a child of the force view, so this works only while that view is
        // active.
        const TTableManager& Table = View().findChild<TFrmModelTable*>()->CurrentGrid()->TableManager();
        return Table.ColumnList()[2]->GetAsDouble(0);
    };
    const double Whole = WeightInTable();
    Body.DeleteSoilElementCluster(1);
    Settle();
    EXPECT_GT(WeightInTable(), Whole);
    EXPECT_NEAR(WeightInTable(), Body.Forces()[TForceKind::Weight].Force.Y, 1e-6);
    Choose(mnuTable);
    // Choosing the menu item again must not add a second table window.
    EXPECT_EQ(View().findChildren<TFrmModelTable*>().size(), 1);

    Choose(mnuSoilStructureForces);
    const auto AddLineAt = [](double Y) {
        return [Y](auto& Plot) { Plot.AddCenterLine(std::array{TSvkPoint{4, Y, 0}, TSvkPoint{16, Y, 0}}); };
    };
    Change(AddLineAt(-6));
    Choose(mnuTable);
    // The reference is kept over all the edits below, so the table manager has to stay the same
    // object while its contents change.
    const TTableManager& Table = DocumentAs<TTableDataBase>().TableManager();
    const double Before = LargestN();
    EXPECT_GT(Before, 0);
    ChangeRadii(0.25);
    const double Thin = LargestN();
    // For a stress that varies linearly across the section, N is the stress at the line times the
    // height, so a quarter of the radii gives a quarter of N.
    EXPECT_NEAR(Thin, Before / 4, 0.05 * Before);
    const int Rows = Table.AllRowCount();
    Change(AddLineAt(-7));
    // Called for its effect, not its result: it activates the table and lets it settle before the
    // rows are counted.
    LargestN();
    EXPECT_GT(Table.AllRowCount(), Rows);
    Change([](auto& Plot) {
        // The cluster is named by an element number counted from 1, hence the + 1 on the index.
        // Both lines must lose their forces with it.
        Plot.DeleteSoilElementCluster(Plot.DataModel().FindSoilElementAt({10, -6, 0}).Index() + 1);
    });
    EXPECT_EQ(LargestN(), 0);
}

TEST_F(ForceViews, TablesFollowTheirPlotsAlsoOnceBothAreOpenedAgain)
{
    using TPlot = TVisualizationDataSoilStructureForces;
    Show(skFooting);
    ShowPhase(0);
    Choose(mnuForcesView);
    Choose(mnuTable);
    Choose(mnuSoilStructureForces);
    Change([](TPlot& Plot) { Plot.AddCenterLine(std::array{TSvkPoint{4, -6, 0}, TSvkPoint{16, -6, 0}}); });
    Choose(mnuTable);
    const auto ExpectThatTheTableFollows = [&] {
        // Measured anew at each call, because earlier calls have already shrunk the radii.
        const double Before = LargestN();
        EXPECT_GT(Before, 0);
        ChangeRadii(0.7);
        EXPECT_NEAR(LargestN(), 0.7 * Before, 0.1 * Before);
    };
    Recalculate();
    ReloadModified();
    ExpectThatTheTableFollows();
    // The active view is now the section force table, so the free-body window is looked up by its
    // type.
    EXPECT_TRUE(WindowOf<TVisualizationDataForces>()->findChild<TFrmModelTable*>());

    // Both views are stored while their windows exist, since the loop below removes them before
    // each reopening.
    const TStoredView Plot(Activate<TPlot>(), "Plot", false);
    const TStoredView Table(Activate<TTableDataBase>(), "Table", false);
    // Tries both orders: a table opened before its plot must link up with it just as one opened
    // after it.
    for (const auto& Order : {std::array{&Plot, &Table}, {&Table, &Plot}}) {
        Form.ActiveProject()->Views.RemoveView(WindowOf<TPlot>());
        Form.ActiveProject()->Views.RemoveView(WindowOf<TTableDataBase>());
        for (const TStoredView* Stored : Order)
            ASSERT_TRUE(Form.ViewFactory().AddFromStoredView(Project(), *Stored));
        ExpectThatTheTableFollows();
    }
}

TEST_F(ForceViews, ADoubleClickOnALegOpensItsOwnRadii)
{
    Show(skFooting);
    ShowPhase(0);
    Choose(mnuSoilStructureForces);
    Use<TManipulatorCenterLine>();
    auto& Dialog = *View().findChild<TFrmCrossSectionPoint*>();
    // Three points make two legs, a horizontal and a vertical one, that meet at (16, -2).
    for (const auto& [X, Y] : {std::pair("4", "-2"), {"16", "-2"}, {"16", "-12"}}) {
        Dialog.findChild<TSvkValueEdit*>("sePointX")->SetUninterpretedText(X);
        Dialog.findChild<TSvkValueEdit*>("sePointY")->SetUninterpretedText(Y);
        TModalUser::Click(Dialog, "Add");
    }
    TModalUser::Click(Dialog, "OK");
    const std::span<const TCenterLineSegment> Legs = Lines().Segments();
    ASSERT_EQ(Legs.size(), 2u);
    Use<TManipulatorEditRadii>();
    // Each point lies on one leg, 1 away from the corner: (16, -3) on the second leg, (15, -2) on
    // the first.
    for (const auto& [Point, Radius] : {std::pair(TSvkPoint{16, -3, 0}, 0.5), {{15, -2, 0}, 0.7}}) {
        User.Expect<TFrmEditRadii>([Radius = Radius](TFrmEditRadii& Radii) {
            for (TSvkValueEdit* Edit : Radii.findChildren<TSvkValueEdit*>())
                Edit->SetValue(Radius);
            Radii.accept();
        });
        DoubleClick(PositionOf(Point));
    }
    // These two ends meet at the corner, yet keep different radii: editing one leg must not touch
    // the other.
    EXPECT_EQ(Legs[0].GetRadius(1), 0.7);
    EXPECT_EQ(Legs[1].GetRadius(0), 0.5);
}

TEST_F(ForceViews, AWorkPlaneShowsItsOwnExtremesWithinTheLegendOfTheModel)
{
    ASSERT_TRUE(Open(WriteOlderSampleProject(Folder("layered"), OlderSamples[1])));
    Settle();
    Send("SWITCHRESULTTYPE " + IdentifierOf(ctUy));
    // Kept as a copy, because Display() refers to the work plane once that view is open.
    const TDisplayedRange OfModel = Display().DisplayedRange();
    Press(Qt::Key_Comma, Qt::ControlModifier);
    auto& Document = DocumentAs<TVisualizationDataWorkplane>();
    const TDataModel& Model = Document.DataModel();
    const int Top = Model.Workplanes.Count() - 1;
    EXPECT_TRUE(Display().IsDeformedMesh());
    // Ctrl+Period goes up a plane and Ctrl+Comma down, so two steps down from the top plane end at
    // Top - 2.
    Press(Qt::Key_Period, Qt::ControlModifier);
    EXPECT_EQ(Document.Workplane(), Top);
    Press(Qt::Key_Comma, Qt::ControlModifier);
    Press(Qt::Key_Comma, Qt::ControlModifier);
    const int Bottom = Top - 2; // of the excavation
    ASSERT_EQ(Document.Workplane(), Bottom);

    const double FromAbove = Document.PlotWorld().Alpha_2();
    Document.PlotWorld().SetViewPoint(1, -1);
    Choose(mnuResetView);
    EXPECT_EQ(Document.PlotWorld().Alpha_2(), FromAbove);

    Send("SWITCHRESULTTYPE " + IdentifierOf(ctUy));
    EXPECT_FALSE(Display().PlotTypeSet().Has(ptIsoAreas));
    // The legend keeps the range of the whole model, while the plane's own extremes are held apart
    // in WorkplaneRange().
    EXPECT_EQ(Display().DisplayedRange(), OfModel);
    const double Level = Model.Workplanes.Level(Bottom);
    double Lowest = 1;
    // Finds the plane's lowest value independently of the plot, from the soil nodes within 1e-6 of
    // its level. The comparison below is exact, so the query has to smooth the results as the plot
    // does.
    for (int Node = 0; Node < Model.Mesh.FileNodeCount(); ++Node)
        if (Model.Mesh.IsSoilNode(Node) && std::abs(Model.Mesh.Coords()[Node].Y - Level) < 1e-6)
            Lowest = std::min(Lowest, TResultQuery(Project().ResultData(), ctUy, {.IsSmoothed = true})
                                          .Value(TResultEntity::Node(Node)));
    EXPECT_EQ(Display().WorkplaneRange().MinValue, Lowest);
    EXPECT_GT(Lowest, OfModel.MinValue);

    // The faces cover the plan once, also where the soil above is excavated.
    double Area = 0;
    // Y is the height, so the plan measures X by Z. Faces drawn twice would make the sum too
    // large, and gaps would make it too small.
    for (const TPlotRecContourTris& Tris :
         Document.PlotData().Layer(layerSurface).Records<TPlotRecContourTris>())
        for (int Tri = 0; Tri < Tris.Count(); ++Tri)
            Area += TSvkPoint::TriArea(Tris.Corner(Tri, 0), Tris.Corner(Tri, 1), Tris.Corner(Tri, 2));
    const TSvkPoint Size = Model.Mesh.Bounds().Max - Model.Mesh.Bounds().Min;
    EXPECT_NEAR(Area, Size.X * Size.Z, 1e-2);

    // The letters of the legend label the contour lines, along a line between the plane's extremes.
    View().Commands().UpdatePlotType(ptContourLines);
    Settle();
    const auto& ScanLines = Document.PlotData().Layer(layerScanLine).Records<TPlotRecScanline>();
    ASSERT_EQ(ScanLines.size(), 1u);
    EXPECT_GT(ScanLines[0].Crossings().size(), 5u);

    ExpectSamePictureWhenStored();
    // Planes that were added or removed below it have changed its number.
    const QByteArray Plane = "<CurrentWorkplane>" + QByteArray::number(Bottom), Height = "<WorkplaneY>";
    // Only the number is changed, to one that does not fit, so the plane has to be found by its
    // stored height.
    const QByteArray Renumbered = QByteArray(Store().Xml()).replace(Plane, "<CurrentWorkplane>99");
    // Makes sure the height is in the text; otherwise the replacement further down would change
    // nothing.
    ASSERT_TRUE(Renumbered.contains(Height));
    const auto Found = TStoredView::LoadFromXML(Renumbered).CreateDocument(Project());
    ASSERT_TRUE(Found);
    EXPECT_EQ(dynamic_cast<const TVisualizationDataWorkplane&>(*Found).Workplane(), Bottom);
    // With the height altered as well, neither entry leads to a plane and no document may be
    // created.
    EXPECT_FALSE(TStoredView::LoadFromXML(QByteArray(Renumbered).replace(Height, Height + "99"))
                     .CreateDocument(Project()));

    // The table lists what the plot shows.
    auto& Opened = DocumentAs<TVisualizationDataWorkplane>();
    Opened.DeleteSoilElementCluster(Opened.SoilElements().front() + 1);
    const std::vector<int> Shown = Opened.ShownSoilElements();
    EXPECT_LT(Shown.size(), Opened.SoilElements().size());
    Choose(mnuTable);
    // The active view is now the table, whose stored form has one such entry for each soil element
    // shown.
    EXPECT_EQ(Store().Xml().count("<SoilId>"), Shown.size());
    // Closes the table so that the command below reaches a plot again.
    Form.ActiveView()->close();
    Settle();

    // At the bottom of the model, nothing moves.
    Send("SWITCHRESULTTYPE " + IdentifierOf(ctUtot));
    for (int Plane = Top; Plane >= 0; --Plane) {
        Opened.DisplayManager().SetCurrentWorkplane(Plane);
        Opened.ReInitialize();
        Opened.UpdateScene();
        // The text also matches exponents such as 10^-12, so mere rounding noise on a plane that
        // does not move would be caught in the title.
        EXPECT_THAT(Opened.DetermineTitleText()[2].toStdString(), testing::Not(testing::HasSubstr("10^-1")));
    }

    // The menu names the levels as the title does, in the display unit.
    Project().DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
    Project().DisplayUnitsChanged();
    QMenu& Menu = View().ViewMenus().Menu(mnuWorkplanes);
    // Emitted by hand so that the menu prepares its entries as it would on opening, without being
    // shown.
    Q_EMIT Menu.aboutToShow();
    std::vector<QString> Levels;
    for (const QAction* Action : Menu.actions())
        Levels.push_back("y = " + Action->text() + " mm");
    const TTitleTextArray Title = Document.DetermineTitleText();
    const QString Titles =
        QStringList(Title.begin(), Title.end()).join('|') + Document.DescriptionWithSubject();
    // Exactly one level may match. A title in another unit or number format than the menu would
    // give none.
    EXPECT_EQ(std::ranges::count_if(Levels, [&](const QString& Level) { return Titles.contains(Level); }), 1)
        << Titles.toStdString() << Levels[0].toStdString();
}

} // namespace
