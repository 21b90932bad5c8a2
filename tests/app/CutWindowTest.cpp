/*
 * Cuts sample models through the program's main window and compares what the cut reports, draws
 * and names with the coordinates that were sent. A test shows a sample, calls AddCut with a
 * command text and works on the window in front through View(), Cut() and Control(). Those helpers
 * look the window up anew at each call, so a test that still needs an earlier window or cut keeps
 * a reference before it opens the next. Several tests go on to a table, structure or curve window
 * opened from the cut and check that it took over the same points, layers or visibility.
 */
#include "PlotWindowFixture.h"
#include "charts/documents/VisualizationDataCSCurves.h"
#include "documents/cuts/CutOfDocument.h"
#include "project/OpenCuts.h"
#include "samples/SampleModel.h"
#include "tables/cuts/TableDataCSStructures.h"
#include "tables/cuts/TableDataCrossSection.h"
#include "tools/cuts/CutDialogs.h"
#include "views/cuts/FrmVisualizationCrossSection.h"
#include "widgets/ValueEdit.h"
#include "widgets/print/PrintCopyDialog.h"
#include "windows/ViewArea.h"
#include "windows/steps/SelectSteps.h"
#include "windows/storedviews/ViewStorer.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QSlider>

#include <set>

namespace {

class CutWindow : public TPlotWindowFixture
{
protected:
    // Quotes the points because they contain blanks and must arrive as one argument. The returned
    // text is empty when the cut opens, as the first test asserts.
    QString AddCut(const QString& Points)
    {
        QString Result;
        Form.HandleCommand("ACTIVEPROJECT.ADDCROSSSECTIONVIEW \"" + Points + '"', Result);
        Settle();
        return Result;
    }
    // The cast to a reference throws when another kind of window is in front, for example after
    // mnuTable.
    TBaseCrossSection& Cut() const { return dynamic_cast<TFrmVisualizationCrossSection&>(View()).Cut(); }
    // Asks Form.ActiveView() rather than View(), so a test can also change the phase while a table
    // is in front.
    TOutputProjectManager& Project() const { return Form.ActiveView()->ProjectManager(); }
    // The control must exist in the active window, so the options panel has to be chosen first.
    template <typename T> T& Control(const char* Name) const { return *View().findChild<T*>(Name); }
    // Takes the view as a parameter because the model view is usually in the background here. It
    // draws first, so that the records are those of the cut's present place.
    static const auto& CutsShownIn(TFrmVisualization& View)
    {
        View.DrawPlot();
        return View.Document().PlotData().Layer(layerCrossSection).Records<TPlotRecCrossSec>();
    }
};

TEST_F(CutWindow, TheModelViewShowsACutWhereverItMovesUntilItCloses)
{
    Show(skBlock);
    TFrmVisualization& Model = View();
    ASSERT_EQ(AddCut("cstHorizontal -10"), "");
    EXPECT_EQ(Display().DisplayType().ID, riTotalDisplacements);
    EXPECT_TRUE(View().windowTitle().contains("A-A*"));
    const double Diagonal = Project().DataModel().Mesh.Bounds().Diagonal();

    // Tracks the expected height, with D for the mesh diagonal: two steps up of 0.01 D and two
    // down lead back to -10, then the step with Shift adds a tenth of that, 0.001 D. The last key
    // has no Ctrl and must leave the cut where it is.
    double Height = -10;
    for (const auto& [Key, Modifiers, Fraction] :
         {std::tuple<Qt::Key, Qt::KeyboardModifiers, double>(Qt::Key_Equal, Qt::ControlModifier, 0.01),
          {Qt::Key_Plus, Qt::ControlModifier | Qt::KeypadModifier, 0.01},
          {Qt::Key_Minus, Qt::ControlModifier, -0.01},
          {Qt::Key_BracketLeft, Qt::ControlModifier, -0.01},
          {Qt::Key_BraceRight, Qt::ControlModifier | Qt::ShiftModifier, 0.001},
          {Qt::Key_BracketRight, {}, 0}}) {
        Press(Key, Modifiers);
        Height += Fraction * Diagonal;
        EXPECT_NEAR(Cut().GetCSPoints().P1.Z, Height, 1e-9) << Key;
        // Stops the test here if there is no record, since the next line reads the first one.
        ASSERT_EQ(CutsShownIn(Model).size(), 1u);
        EXPECT_NEAR(CutsShownIn(Model)[0].Poly[0].Z, Height, 1e-9);
    }
    View().close();
    Settle();
    EXPECT_TRUE(CutsShownIn(Model).empty());
}

TEST_F(CutWindow, ADetailKeepsItsPlaceInTheWindowWhileTheCutMoves)
{
    Show(skBlock);
    // Each detail lies on its cut: Z = -10 on the horizontal one, X = 40 on the vertical one. It
    // therefore travels with the plane by the same shift.
    for (const auto& [Points, Detail] : {std::pair("cstHorizontal -10", TSvkPoint{10, 5, -10}),
                                         {"cstVertical 40 0 0 40 24 0", {40, 5, -15}}}) {
        AddCut(Points);
        TPlotWorld& Camera = View().Document().PlotWorld();
        // Turned, zoomed and panned, so that a move that reset any of these would displace the
        // detail.
        Camera.SetViewPoint(0.5, -0.5);
        Camera.Zoom(3);
        Camera.Pan(0.2, 0.1);
        View().DrawPlot();
        const TSvkPoint Start = Cut().GetCSPoints().P1;
        const QPoint Place = PositionOf(Detail);
        // Both moves are compared with the same starting place, so deviations cannot add up
        // unnoticed. The minimum shift rules out a cut that never moved, for which the places
        // would agree trivially. PositionOf gives whole pixels, hence the tolerance of one.
        const auto ExpectSamePlace = [&] {
            const TSvkPoint Shift = Cut().GetCSPoints().P1 - Start;
            EXPECT_GT(Shift.GetLength(), 0.5);
            EXPECT_LE((PositionOf(Detail + Shift) - Place).manhattanLength(), 1) << Points;
        };
        Choose(mnuMoveCrossSectionUp);
        ExpectSamePlace();
        Choose(mnuCrossSectionOptions);
        Control<QSlider>("tbLocation").setValue(10);
        Settle();
        ExpectSamePlace();
    }
}

TEST_F(CutWindow, SlopingSectionsAndLayersStayInTheirWindow)
{
    Show(skBlock);
    // Tries the cut near both ends of its range and looks for the first point of every piece in
    // the plot. An ASSERT in a lambda leaves only the lambda, so callers wrap it in
    // ASSERT_NO_FATAL_FAILURE to stop the test too.
    const auto ExpectInWindow = [&] {
        for (const int Location : {5, 95}) {
            Control<QSlider>("tbLocation").setValue(Location);
            Settle();
            const TSoilCut& Soil = Cut().BuildCrossSectionList();
            for (int Piece = 0; Piece < Soil.Count(); ++Piece)
                ASSERT_TRUE(Plot().rect().contains(PositionOf(Soil[Piece].GetPoint(0)))) << Location;
        }
    };
    AddCut("cstFree 0 0 0 48 0 -18 0 24 0");
    Choose(mnuCrossSectionOptions);
    for (const TContourType Quantity :
         {ctUtot, ctPlasticPointHistoryMohrCoulomb}) { // with and without the model's contour
        Send("SWITCHRESULTTYPE " + IdentifierOf(Quantity));
        ASSERT_NO_FATAL_FAILURE(ExpectInWindow());
    }
    AddCut("cstVertical 40 0 0 40 24 0");
    Choose(mnuCrossSectionOptions);
    Control<QCheckBox>("cbMultiple").click(); // one layer at first
    View().Document().PlotWorld().SetViewPoint(0.5, -0.3);
    ASSERT_NO_FATAL_FAILURE(ExpectInWindow());
}

TEST_F(CutWindow, WholeStructuresAreShownAtOneScaleInAllPhases)
{
    Show(skBlock);
    AddCut("cstVertical 40 0 0 40 24 0");
    Choose(mnuShowWholeStructures);
    // Measured while the structures are there. The phase without them must keep the same box, or
    // the scale would jump between phases.
    const double Size = View().Document().PlotWorld().BoundingBox().Diagonal();
    ASSERT_EQ(Project().SetPhase(0), ceNone); // without structures
    Settle();
    EXPECT_NEAR(View().Document().PlotWorld().BoundingBox().Diagonal(), Size, 1e-9);
}

TEST_F(CutWindow, PlotsEveryResultOfItsMenus)
{
    Show(skBlock);
    AddCut("cstHorizontal -10");
    QList<QAction*> Results;
    for (const TViewMenuItem Menu : {mnuDeformations, mnuStresses})
        CollectResults(View().ViewMenus().Menu(Menu), Results);
    // Holds the catalogue entry that the menus report through Chosen, for comparison with what the
    // plot shows after each trigger.
    const TReportInformation* Entry = nullptr;
    QObject::connect(&View().ViewMenus().ResultMenus(), &TResultMenus::Chosen,
                     [&](const TReportInformation& Chosen, TResultParameter) { Entry = &Chosen; });
    EXPECT_GT(Results.size(), 20);
    for (QAction* Action : Results) {
        Action->trigger();
        EXPECT_EQ(Display().DisplayType().ID, Entry->ID) << Action->text().toStdString();
    }
}

TEST_F(CutWindow, PaperAndStoredViewsNameACutOnce)
{
    Show(skBlock);
    for (const auto& [Cut, Subject] :
         {std::pair("cstVertical 0 11 0 48 11 0", "Cross section A-A*, (0 / 11) - (48 / 11) m"),
          {"cstHorizontal -2.5", "Cross section B-B*, Z = -2.5 m"}}) {
        AddCut(Cut);
        EXPECT_EQ(View().PrintOptions().Subject, Subject);
    }
    // The handler must be registered before the command that opens the dialog.
    User.Expect<TPrintCopyDialog>([&](TPrintCopyDialog& Dialog) {
        EXPECT_THAT(Dialog.ProjectDescription().toStdString(),
                    testing::StartsWith("Safety, Cross section B-B*, Z = -2.5 m, Footing"));
        Dialog.reject();
    });
    Run("mnuCopyToClipboard");
    User.Expect<TSaveViewDialog>([](TSaveViewDialog& Dialog) {
        EXPECT_EQ(Dialog.Description().count("B-B*"), 1) << Dialog.Description().toStdString();
        EXPECT_EQ(Dialog.Description().count("Z = -2.5 m"), 1) << Dialog.Description().toStdString();
        Dialog.reject();
    });
    View().SaveView(false);
}

TEST_F(CutWindow, MenuAndToolBarFaceTheCutAgain)
{
    Show(skBlock);
    // An oblique line, so the direction that faces the cut is not along an axis and a reset to a
    // standard view would be noticed.
    AddCut("cstVertical 4 2 0 44 20 0");
    auto& Camera = dynamic_cast<TPlotWorldGimbleLock&>(View().Document().PlotWorld());
    const auto Direction = [&] { return (Camera.CamPosition() - Camera.LookAtPoint()).Normalized(); };
    const TSvkPoint Start = Direction();
    for (QAction* Reset :
         {View().ViewMenus().Action(mnuResetView), View().findChild<QAction*>("reset-view")}) {
        // Turns away before each reset; otherwise the second one would pass without doing
        // anything.
        Camera.SetViewPoint(1, -1);
        Reset->trigger();
        EXPECT_LT(TSvkPoint::Distance(Direction(), Start), 1e-9);
    }
}

TEST_F(CutWindow, ACutNeitherOpensNorMovesOutsideTheSoil)
{
    Show(skFooting);
    AddCut("cst2D 60 0 0 60 -20 0");
    EXPECT_THAT(User.TakeMessages(),
                testing::HasSubstr("Cross section does not intersect any soil elements."));
    // A refused cut uses up no number.
    EXPECT_EQ(Project().OpenCuts().PeekCrossSectionNumber(), 0);

    // Only 0.2 from the edge: a step down would leave the soil, so the cut must stay exactly where
    // it is, whereas a step up has room.
    AddCut("cst2D 0.2 0 0 0.2 -20 0");
    Choose(mnuMoveCrossSectionDown);
    EXPECT_EQ(Cut().GetCSPoints().P1.X, 0.2);
    Choose(mnuCrossSectionPoints);
    Choose(mnuMoveCrossSectionUp);
    EXPECT_GT(Cut().GetCSPoints().P1.X, 0.6);
    // The points panel was opened before the move and has to follow it. Point(1) is the second
    // point, counted from 0.
    EXPECT_NEAR(View().findChild<TFrmCrossSectionPoints*>()->Point(1).X, Cut().GetCSPoints().P2.X, 1e-3);
    EXPECT_FALSE(View().ViewMenus().Action(mnuCrossSectionHeight));

    // The second point was entered with Y = -20 m, which the open panel must now show as -20000
    // mm.
    Project().DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
    Project().DisplayUnitsChanged();
    EXPECT_NEAR(View().findChild<TFrmCrossSectionPoints*>()->findChild<TSvkValueEdit*>("sePoint2Y")->Value(),
                -20000, 1e-6);
}

TEST_F(CutWindow, ThePanelPlacesAndRepeatsTheCut)
{
    Show(skBlock);
    AddCut("cstHorizontal -15");
    Choose(mnuCrossSectionOptions);
    auto& Location = Control<QSlider>("tbLocation");
    auto &Slices = Control<TSvkValueEdit>("pveSlices"), &Distance = Control<TSvkValueEdit>("pveDistance");
    // The slider gives the place in percent of the soil. The values fit a block of 48 x 24 x 20: Z
    // = -15 is 5 / 20 = 25 %. A step up is 1 % of the diagonal of 57.3, so Z becomes -14.43, which
    // is 27.9 % and shown as 28.
    EXPECT_EQ(Location.value(), 25);
    Choose(mnuMoveCrossSectionUp);
    EXPECT_EQ(Location.value(), 28);
    Location.setValue(100);
    EXPECT_NEAR(Cut().GetCSPoints().P1.Z, 0, 1e-9);
    EXPECT_TRUE(View().CanShowForm());

    Control<QCheckBox>("cbMultiple").click();
    // Slices and distance determine each other over the depth of 20 below the cut: 5 slices are 4
    // apart, and a distance of 2 gives 10 slices. A distance of 0.1 would need 200 slices, but 20
    // is the most, so it becomes 1. A distance of 0 ends at the same limit.
    for (const auto& [Edit, Text, Count, Step] : {std::tuple(&Slices, "5", 5, 4.0),
                                                  {&Distance, "2", 10, 2},
                                                  {&Distance, "0.1", 20, 1},
                                                  {&Slices, "2", 2, 10},
                                                  {&Distance, "0", 20, 1}}) {
        Edit->selectAll();
        QTest::keyClicks(Edit, Text);
        QTest::keyClick(Edit, Qt::Key_Return);
        EXPECT_EQ(Slices.Value(), Count) << Text;
        EXPECT_NEAR(Distance.Value(), Step, 1e-9) << Text;
        // Both outer faces count, so 5 slices have 6 layers.
        EXPECT_EQ(std::ssize(Cut().Layers()), Count + 1) << Text;
    }
}

TEST_F(CutWindow, AStoredCutReopensWithAFreeLetterAndTheSamePicture)
{
    for (const auto& [Kind, Points] :
         {std::pair(skFooting, "cst2D 0 -6 0 48 -9 0"), {skBlock, "cstVertical 0 11 0 48 13 0"}}) {
        Show(Kind);
        AddCut(Points);
        // Layers, place, quantity and plot type are all changed, so that equal pictures show that
        // the stored view carries them.
        Cut().SetMultiLayer(true);
        Cut().SetLayerDistance(7);
        Choose(mnuMoveCrossSectionUp);
        Send("SWITCHRESULTTYPE " + IdentifierOf(ctEffNormalStress));
        Send(Kind == skBlock ? "SWITCHPLOTTYPE ptContourLines" : "SWITCHPLOTTYPE ptDistributionOpen");
        const QImage Picture = CutWindow::Picture(View());
        // Must be taken before the window closes, because it is made from the window's document.
        const TStoredView Stored(View().Document(), "cut", false);
        View().close();
        Settle();

        ASSERT_TRUE(Form.ViewFactory().AddFromStoredView(Project(), Stored));
        EXPECT_EQ(CutWindow::Picture(View()), Picture) << Kind;
        // The first copy took the letter A, which was free after the close, so a second one beside
        // it gets B.
        ASSERT_TRUE(Form.ViewFactory().AddFromStoredView(Project(), Stored));
        EXPECT_EQ(Cut().ID(), "B");
        Form.CloseAllProjects();
    }
}

TEST_F(CutWindow, StaysOpenThroughAStepInWhichItsSoilIsGoneAndOpensItsTable)
{
    Show(skBlock);
    // Read before SetPhase changes the current step.
    const int Last = Project().Step();
    ASSERT_EQ(Project().SetPhase(1), ceNone);
    AddCut("cst3DLine 46 11 -1 46 11 -3");
    TFrmVisualization& Window = View();
    ASSERT_EQ(Project().SetStep(Last), ceNone);
    Settle();
    EXPECT_EQ(Window.Document().DetermineTitleText()[1], "No results");
    ASSERT_EQ(Project().SetPhase(1), ceNone);
    Settle();

    const TCrossSectionPoints Points = Cut().GetCSPoints();
    Choose(mnuTable);
    const auto& Table = dynamic_cast<TTableDataCrossSection&>(*Form.ActiveView()->VisualizationData());
    EXPECT_EQ(Table.CrossSectionData().GetCSPoints(), Points);
    EXPECT_GT(Table.TableManager().RowCount(), 0);
    EXPECT_TRUE(Table.Smoothed()) << "as the plot";
}

TEST_F(CutWindow, ItsTableListsTheLayersAndTheSoilThatItShowsInEveryPhase)
{
    Show(skBlock);
    AddCut("cstVertical 0 11 0 48 11 0");
    // Kept as a reference, because Cut() would throw once the table is in front.
    TBaseCrossSection& Shown = Cut();
    Shown.SetMultiLayer(true);
    Shown.SetLayerDistance(6);
    const TMesh& Mesh = Project().DataModel().Mesh;
    View().Document().VisibilityManager().Visibilities.SetStates(
        TLeafRange::Of(TEntityKind::SoilElem, Mesh.ElementsOfCluster(scClayBelow)), false);
    Choose(mnuTable);
    const auto& Table = dynamic_cast<TTableDataCrossSection&>(*Form.ActiveView()->VisualizationData());
    for (const int Phase : {4, 0}) { // the excavated soil is back in the initial phase
        ASSERT_EQ(Project().SetPhase(Phase), ceNone);
        Settle();
        // Counts the expected rows from the cut itself: the visible points of each piece outside
        // the cluster hidden above. The table must have taken over that choice from the plot.
        int Rows = 0;
        const TSoilCut& All = Shown.BuildCrossSectionList();
        for (int Piece = 0; Piece < All.Count(); ++Piece)
            if (Mesh.ClusterOf(All.Pieces[Piece].Element) != scClayBelow)
                Rows += All[Piece].NrVisiblePoints();
        EXPECT_EQ(Table.TableManager().RowCount(), Rows) << Phase;
        // Layers count from 0, so 3 is the last of four.
        EXPECT_EQ(All.Pieces.back().Layer, 3);
    }
}

TEST_F(CutWindow, NoTableKeepsTheLetterOfACutThatHasMoved)
{
    Show(skBlock);
    AddCut("cstHorizontal -10");
    TFrmVisualization& Plot = View();
    Choose(mnuTable);
    TFrmMDIViewBase& Table = *Form.ActiveView();
    const auto& Document = dynamic_cast<TTableDataCrossSection&>(*Table.VisualizationData());
    EXPECT_THAT(Table.windowTitle().toStdString(), testing::HasSubstr("cross section A-A*"));
    // The plot moves away with its letter A. The table stays at the old place, which is now a
    // different cut, and must be renamed to B.
    Form.ViewArea().ActivateView(Plot);
    Choose(mnuMoveCrossSectionUp);
    Settle();
    EXPECT_THAT(Plot.windowTitle().toStdString(), testing::HasSubstr("cross section A-A*"));
    EXPECT_THAT(Table.windowTitle().toStdString(), testing::HasSubstr("cross section B-B*"));
    Form.ViewArea().ActivateView(Table);
    Settle();
    EXPECT_THAT(Document.TableManager().Caption.toStdString(), testing::HasSubstr("cross section B-B*"));
}

TEST_F(CutWindow, ADoubleClickOnACutWallOpensItsViewAndTableOnTheSameCut)
{
    Show(skBlock);
    AddCut("cstVertical 0 11 0 48 11 0");
    Choose(mnuShowWholeStructures);
    Choose(mnuShowStructureonCrossSection);
    // Showing only the structures on the cut switches off the whole ones chosen before.
    EXPECT_FALSE(Shows(gfWholeStructuresInCrossSection));
    // The point lies on the cut plane Y = 11, at the X that the wall has at this depth.
    DoubleClick(PositionOf({TSampleModel(skBlock).WallX(-10), 11, -10}));
    ASSERT_EQ(TVisualizationDataManager::GetIdentifier(View().Document()), TViewKind::CSStructures);

    Choose(mnuTable);
    const auto& Table = dynamic_cast<TTableDataCSStructures&>(*Form.ActiveView()->VisualizationData());
    EXPECT_EQ(Table.CrossSectionData().GetCSPoints().P2, TSvkPoint(48, 11, 0));
    EXPECT_GT(Table.TableManager().RowCount(), 0);
}

TEST_F(CutWindow, AllItsSectionsAreNamedMarkedAndOpenedWithTheWallsInThem)
{
    Show(skBlock);
    TFrmVisualization& Model = View();
    AddCut("cstVertical 0 11 0 48 11 0");
    Choose(mnuShowStructureonCrossSection);
    Choose(mnuCrossSectionOptions);
    Control<QCheckBox>("cbMultiple").click();
    Control<TSvkValueEdit>("pveDistance").SetValue(6);
    Settle();
    EXPECT_EQ(CutsShownIn(Model).size(), 4u);
    // The document title, the window title and the print subject must all name the set of
    // sections.
    const auto Named = testing::HasSubstr("4 sections 6 m apart");
    const auto ExpectNamed = [&] {
        EXPECT_THAT(View().Document().DetermineTitleText()[0].toStdString(), Named);
        EXPECT_THAT(View().windowTitle().toStdString(), Named);
        EXPECT_THAT(View().PrintOptions().Subject.toStdString(), Named);
    };
    ExpectNamed();

    DoubleClick(PositionOf({TSampleModel(skBlock).WallX(-10), 11, -10}));
    ASSERT_EQ(TVisualizationDataManager::GetIdentifier(View().Document()), TViewKind::CSStructures);
    ExpectNamed();
    EXPECT_EQ(CutOf(&View().Document())->CSStructureList().back().Layer, 3);

    Choose(mnuTable);
    EXPECT_THAT(Form.ActiveView()->windowTitle().toStdString(), Named);
    EXPECT_EQ(dynamic_cast<TTableDataCSStructures&>(*Form.ActiveView()->VisualizationData())
                  .CrossSectionData()
                  .CSStructureList()
                  .back()
                  .Layer,
              3);
}

TEST_F(CutWindow, EnterOpensTheWholeWallThatIsSelectedOnACut)
{
    Show(skBlock);
    AddCut("cstVertical 0 11 0 48 11 0");
    ASSERT_TRUE(Project().SelectionManager().SelectStructuralElementAll({esPlate}));
    QTest::keyClick(View().findChild<QLineEdit*>("edtFilter"), Qt::Key_Return); // only filters
    EXPECT_EQ(TVisualizationDataManager::GetIdentifier(View().Document()), TViewKind::CrossSection);
    // In the plot, unlike in the filter field, Return opens the structure view, and of the whole
    // wall rather than its line on the cut.
    Press(Qt::Key_Return);
    EXPECT_EQ(TVisualizationDataManager::GetIdentifier(View().Document()), TViewKind::Structures);
}

TEST_F(CutWindow, ALineOpensItsCurves)
{
    Show(skFooting);
    AddCut("cst2D 0 -6 0 48 -9 0");
    Cut().SetMultiLayer(true);
    Cut().SetLayerDistance(7);
    const std::size_t Sections = Cut().Layers().size();
    // With a single section the product below could not show that all layers get curves.
    EXPECT_GT(Sections, 1u);
    User.Expect<TFormSelectSteps>([](TFormSelectSteps& Dialog) { Dialog.accept(); });
    Choose(mnuCSCurve);
    const auto& Curves = dynamic_cast<TVisualizationDataCSCurves&>(*Form.ActiveView()->VisualizationData());
    // A set counts equal titles once, so the number is reached only if sections and steps can be
    // told apart: 3 sections and 4 steps need 12 titles.
    const auto TitlesOf = [](const TChartDocument& Document) {
        std::set<QString> Titles;
        for (const TChartData::TSeries& Series : Document.ChartData().Series)
            Titles.insert(Series.Title);
        return Titles;
    };
    EXPECT_EQ(TitlesOf(Curves).size(), Sections * Project().ExistingSteps().size());
    const auto Stored = Curves.Clone(Project());
    Stored->Initialize();
    EXPECT_EQ(TitlesOf(dynamic_cast<TChartDocument&>(*Stored)), TitlesOf(Curves));
}

TEST_F(CutWindow, CutsAMeshOrAPreviewWithoutResults)
{
    const QString File = Write(skBlock, "block");
    for (const TCallType CallType : {catGeneratedMesh, catPreview}) {
        ASSERT_TRUE(Form.Opener().LoadProject({File, 1, CallType}));
        AddCut("cstHorizontal -10");
        EXPECT_GT(Cut().CrossSectionSoilElemList().Count(), 0);
        EXPECT_FALSE(View().ViewMenus().IsOn(mnuDeformations));
        Choose(mnuTable);
        const auto& Table = dynamic_cast<TTableDataCrossSection&>(*Form.ActiveView()->VisualizationData());
        EXPECT_GT(Table.TableManager().RowCount(), 0);
        // The same file is opened again in the next round, with the other call type.
        Form.CloseAllProjects();
    }
}

} // namespace
