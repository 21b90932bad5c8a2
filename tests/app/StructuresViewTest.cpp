/*
 * Drives the structure windows through the main window: a test selects structures in a plot, opens
 * their view with a key, click, menu or command, and then checks what the newly active view
 * displays. The helpers look up the active view anew at each call, so they follow whichever window
 * was opened or closed last. Views stack up: a model view opens a structure view, which opens a
 * table or a cut, and these are closed in reverse order to get back to the view below. Tests that
 * click on mesh coordinates begin with ShowUndeformed, because a deformed drawing would shift the
 * targets.
 */
#include "StructureFixture.h"
#include "charts/documents/ChartDocument.h"
#include "core/program/Toggles.h"
#include "project/views/StoredViewList.h"
#include "samples/OlderProjects.h"
#include "tables/cuts/TableDataCSStructures.h"
#include "tools/selection/SelectStructureForm.h"
#include "views/structures/FormVisualizationCSStructures.h"
#include "windows/ViewFactory.h"
#include "windows/storedviews/ViewStorer.h"

#include <QListWidget>
#include <QScopeGuard>

// The windows of structures, opened from a model view as the user does it.

namespace {

// The casting helpers give null when the active view is of another kind, so asserting on them both
// checks that the right window opened and guards the dereference that follows.
class StructuresView : public TStructureFixture
{
protected:
    // Also used while a cut of structures is active, as in the chart test in 3D, so a result here
    // does not rule out a cut. OnCut makes the narrower check.
    TFrmVisualizationStructures* Structures() const
    {
        return dynamic_cast<TFrmVisualizationStructures*>(Form.ActiveView());
    }
    TFormVisualizationCSStructures* OnCut() const
    {
        return dynamic_cast<TFormVisualizationCSStructures*>(Form.ActiveView());
    }
    // Selects in the project's selection rather than by clicks, so zoom and visibility play no
    // part. What Return opens depends on the type: node-to-node anchors get a table straight away,
    // plates get a plot. Callers therefore check the kind of view themselves.
    void ShowAll(TElementType Kind) const
    {
        Selection().SelectStructuralElementAll({Kind});
        Press(Qt::Key_Return);
    }
    // Closes whatever is active, so a test that has opened a table on top of a plot needs one call
    // for each.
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
    // A menu and a plain item are judged differently. A menu object can exist while it is hidden,
    // so its action must be visible; for a plain item it is enough that an action exists. Both
    // must also be switched on in the menus of the active plot.
    bool IsOffered(TViewMenuItem Item) const
    {
        TViewMenus& Menus = View().ViewMenus();
        return Menus.IsOn(Item) &&
               (RowOf(Item).Is(TViewMenuRow::IsMenu) ? Menus.Menu(Item).menuAction()->isVisible()
                                                     : Menus.Action(Item) != nullptr);
    }
};

// The same wall is opened in five ways. Each way must leave the selection empty, or the next one
// would start with structures already selected and prove nothing about itself.
TEST_F(StructuresView, EveryWayInShowsTheSelectionAndEmptiesIt)
{
    ShowUndeformed(skFooting);
    const TStructure& Wall = Near(fsPlate2D, {24, -6, 0});
    const std::function<void()> Ways[] = {[&] { DoubleClick(On(Wall)); },
                                          [&] {
                                              Run("tool-select-structures-2d");
                                              Click(On(Wall));
                                              Press(Qt::Key_Enter);
                                          },
                                          [&] {
                                              // The popup is asked for in the corner of the plot,
                                              // so what it opens comes from the selection made by
                                              // the click and not from the point under the mouse.
                                              Click(On(Wall));
                                              PopupItem({2, 2}, "mnuStructures")->trigger();
                                          },
                                          [&] {
                                              Click(On(Wall));
                                              QString Result;
                                              Form.HandleCommand("ACTIVEPROJECT.ADDSTRUCTURESVIEW", Result);
                                          },
                                          [&] {
                                              Run("tool-structure-rectangle");
                                              // The answer to the chooser has to be arranged
                                              // before the drag, because the dialog appears during
                                              // the drag and holds it up until somebody responds.
                                              // The drag itself spans a box of 50 by 10 pixels
                                              // around the middle of the wall.
                                              User.ExpectAndClick<TSelectStructureForm>(
                                                  "View"); // plates precede interfaces
                                              Drag(On(Wall) + QPoint(25, 5), On(Wall) - QPoint(25, 5));
                                          }};
    for (const auto& Way : Ways) {
        // The pointer difference is the index of the way, 0 for the double click up to 4 for the
        // rectangle, so a failure tells which one broke.
        SCOPED_TRACE(&Way - Ways);
        Way();
        Settle();
        ASSERT_TRUE(Structures());
        EXPECT_EQ(Structures()->ShownStructures().Indices,
                  Model().Structures.Groups[Wall.CurvedGroup].Structures);
        // ShowUndeformed chose this quantity in the model view, and the new view has to take it
        // over.
        EXPECT_EQ(Display().Quantity(), ctUy) << "as in the model view";
        EXPECT_EQ(Selection().ElementCount(), 0);
        EXPECT_FALSE(View().ViewMenus().IsOn(mnuStructures));
        CloseView();
    }

    // A connectivity plot in the model view is not carried over when there are results: the
    // structure view falls back to total displacements.
    View().Commands().HandleReportInformationClicked(ReportCatalogue()[riConnectivityPlot], {});
    ShowAll(esPlate);
    EXPECT_EQ(Display().DisplayType().ID, riTotalDisplacements);

    // By now the active view is the structure view itself, so this choice belongs to it and has to
    // survive being stored and opened again.
    View().Commands().HandleReportInformationClicked(ReportCatalogue()[riConnectivityPlot], {});
    const TStoredView Stored(View().Document(), "mesh", false);
    ASSERT_TRUE(Form.ViewFactory().AddFromStoredView(View().ProjectManager(), Stored));
    EXPECT_EQ(Display().DisplayType().ID, riConnectivityPlot) << "The user has chosen it here.";
}

// For each element type the offered menus are compared with what suits that type. Then the first
// and last result entries are triggered, and each must lead to a table of that type alone.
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
            // Kept as a reference because the tables opened below become the active view, while
            // the menus of this plot are still needed.
            TFrmVisualization& Window = View();
            EXPECT_EQ(IsOffered(mnuStructureForces), Kind != esInterface);
            EXPECT_EQ(IsOffered(mnuInterfaceStresses), Kind == esInterface);
            EXPECT_FALSE(IsOffered(mnuStresses));
            // Relies on the order of the element types: in 3D, those before esEmbeddedPile count
            // as areas, except beams. So a plate in 3D gives true, a beam or an embedded pile
            // false, and in 2D every type gives false. A type inserted before esEmbeddedPile would
            // change this expectation.
            const bool IsArea = Model().GenInfo.Is3D && Kind != esBeam && Kind < esEmbeddedPile;
            EXPECT_EQ(IsOffered(mnuDisplayElementContours), IsArea);
            EXPECT_EQ(IsOffered(mnuCrossSection), IsArea);
            // The legend is compared for line-like types only; for areas the condition holds
            // without looking at it.
            EXPECT_TRUE(IsArea || IsOffered(mnuLegend) == Display().CanDisplayLegend());

            QList<QAction*> Results;
            CollectResults(
                Window.ViewMenus().Menu(Kind == esInterface ? mnuInterfaceStresses : mnuStructureForces),
                Results);
            // With fewer than two entries the first and the last would be the same action, and the
            // loop below would test one result twice.
            ASSERT_GE(Results.size(), 2);
            const TReportInformation* Entry = nullptr;
            // A connection to a lambda without a context object is called directly, so Entry is
            // already set when trigger returns.
            QObject::connect(&Window.ViewMenus().ResultMenus(), &TResultMenus::Chosen,
                             [&](const TReportInformation& Chosen, TResultParameter) { Entry = &Chosen; });
            for (QAction* Action : {Results.front(), Results.back()}) {
                Action->trigger();
                SCOPED_TRACE(Entry->ID);
                // An image entry changes the plot in place and needs the table command afterwards.
                // Other entries open their table at once, so after this block a table is in front
                // in both cases.
                if (Entry->OutputType == otImage) {
                    ASSERT_EQ(Display().DisplayType().ID, Entry->ID);
                    Window.ViewMenus().Trigger(mnuTable);
                }
                ASSERT_TRUE(Table());
                EXPECT_EQ(Table()->StructureTypes(), TModelComponentSet{Kind});
                EXPECT_EQ(Table()->Smoothed(), Window.Document().DisplayManager().SmoothMode);
                // Closes the table, not Window, which is used again on the next line and in the
                // next pass.
                Form.ActiveProject()->Views.Close(Form.ActiveView());
                // Switched between the two passes, so that a table with a fixed smoothing would
                // differ from its plot in one of them.
                Window.ViewMenus().Trigger(mnuUseResultSmoothing);
            }
            CloseView();
        }
        Form.CloseAllProjects();
    }
}

// Without calculation results, plots must fall back to connectivity and tables to node
// coordinates. Both are checked for the model view, for structures and, in 3D, for a cut.
TEST_F(StructuresView, WithoutResultsNoPlotOrTableClaimsDisplacementsOrForces)
{
    // Expects a table in front, with the three coordinates as its only contour types. Closing it
    // makes the plot below active again, which the callers count on for their next step.
    const auto ExpectLocationsAndClose = [this] {
        const auto* Listed = dynamic_cast<TTableDataBase*>(Form.ActiveView()->VisualizationData());
        ASSERT_TRUE(Listed);
        EXPECT_EQ(Listed->TableType().ContourTypes, (TContourTypeArray{ctX, ctY, ctZ}));
        CloseView();
    };
    // Opens the table from the plot and leaves the closing to ExpectLocationsAndClose, so the plot
    // is active both before and after the call.
    const auto ExpectConnectivity = [&, this] {
        EXPECT_EQ(Display().DisplayType().ID, riConnectivityPlot);
        Choose(mnuTable);
        ExpectLocationsAndClose();
    };
    for (const TSampleKind Kind : {skFooting, skBlock}) {
        const QString File = Write(Kind, QString::number(Kind));
        for (const TCallType CallType : {catGeneratedMesh, catPreview}) {
            SCOPED_TRACE(testing::Message() << int(Kind) << ' ' << int(CallType));
            ASSERT_TRUE(Form.Opener().LoadProject({File, CallType == catGeneratedMesh ? 0 : 4, CallType}));
            Settle();
            // In a preview the model view may start with another picture, such as pore pressures
            // or a deformed mesh, so its connectivity is checked for a generated mesh only. The
            // structure views below must show connectivity in both cases.
            if (CallType == catGeneratedMesh)
                ExpectConnectivity();
            // Anchors open as a table without a plot, hence no check on Structures here.
            ShowAll(esNodeToNodeAnchor);
            ExpectLocationsAndClose();

            ShowAll(esPlate);
            ASSERT_TRUE(Structures());
            ExpectConnectivity();
            if (Kind == skBlock) {
                View().HandleCreateCrossSection(
                    CrossSectionPointsVertical({0, 11, 0}, {48, 11, 0}, false, true));
                ASSERT_TRUE(OnCut());
                ExpectConnectivity();
            }
            // Closes the structure view and the cut that are still open, so that the next call
            // type starts with a freshly loaded project.
            Form.CloseAllProjects();
        }
    }
}

TEST_F(StructuresView, AGroundwaterFlowProjectHasNoResultsInStructures)
{
    const char* Toggle = "OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_PASS";
    OverrideToggle(Toggle, true);
    // A toggle outlives the test, so the guard takes the override away even when a failed
    // assertion leaves the function early.
    const auto ResetToggle = qScopeGuard([&] { OverrideToggle(Toggle, {}); });
    // Searches by the project type member alone and takes the first match; the list has to contain
    // one, since the result is dereferenced.
    const auto Flow = std::ranges::find(OlderSamples, ptSorvik2DFlow, &TOlderSampleInfo::ProjectType);
    ASSERT_TRUE(Open(WriteOlderSampleProject(Folder("flow"), *Flow)));
    Settle();
    ShowAll(esInterface);
    ASSERT_TRUE(Structures());
    EXPECT_EQ(Display().DisplayType().ID, riConnectivityPlot);
    Choose(mnuTable);
    EXPECT_TRUE(Form.ActiveView()->windowTitle().endsWith("Table of node locations"))
        << Form.ActiveView()->windowTitle().toStdString();
}

TEST_F(StructuresView, ATableListsNothingThatIsHidden)
{
    ShowUndeformed(skFooting);
    ShowAll(esPlate);
    // A copy, so that hiding structures in the loop cannot change the list being walked.
    const std::vector<int> Plates = *Structures()->ShownStructures().Indices;
    for (const int ID : Plates)
        View().Document().VisibilityManager().Visibilities.SetState(*Model().Structures.Find(ID), false);
    // Opened after the hiding, since the table has to reflect the visibility of the view it comes
    // from. It still opens, but without rows.
    Choose(mnuTable);
    ASSERT_TRUE(Table());
    EXPECT_EQ(Table()->TableManager().RowCount(), 0);
}

TEST_F(StructuresView, TabsAndProposedNamesTellStructuresApart)
{
    ShowUndeformed(skFooting);
    DoubleClick(On(Near(fsPlate2D, {24, -6, 0})));
    // An empty name would reduce the prefixes below to bare punctuation, so this is settled first.
    const QString Name = View().Document().SubjectName();
    ASSERT_FALSE(Name.isEmpty());
    // The handler is registered before SaveView, which brings up the dialog. Rejecting it means
    // nothing is stored, so the same check can be repeated for the table.
    const auto ExpectProposal = [&] {
        User.Expect<TSaveViewDialog>([Name](TSaveViewDialog& Dialog) {
            EXPECT_TRUE(Dialog.Description().startsWith(Name + ", ")) << Dialog.Description().toStdString();
            Dialog.reject();
        });
        Form.ActiveView()->SaveView(false);
    };
    ExpectProposal();
    Choose(mnuTable);
    ASSERT_TRUE(Table());
    EXPECT_TRUE(Form.ActiveView()->windowTitle().startsWith("Footing - " + Name + ", "))
        << Form.ActiveView()->windowTitle().toStdString();
    ExpectProposal();
}

TEST_F(StructuresView, ThePopupOffersTheNodeOfTheShownKindOnlyAndItsChart)
{
    ShowUndeformed(skFooting);
    ShowAll(esPlate);
    Send("SWITCHRESULTTYPE " + IdentifierOf(ct2DM));
    // In a structure view this command picks nodes of structures after the calculation, which is
    // what the popup and the chart below depend on.
    Choose(mnuSelectPointsForCurves);
    EXPECT_EQ(Selection().NodeSelectionMode(), nsmPostCalcStructures);

    // The soil and the interfaces meet the wall at its toe.
    const TStructure& Toe = Near(fsPlate2D, {24, -13, 0});
    // Of the two end nodes the one with the smaller Y is the toe. With ends at Y = -12 and -13,
    // for instance, the projection picks the second.
    const int Node = std::ranges::min({Toe.FirstNode(), Toe.LastNode()}, {},
                                      [this](int Each) { return Model().Mesh.Coords()[Each].Y; });
    // Enlarging and moving the node to a fixed pixel sets it apart from its neighbours on the
    // screen. The positions below are worked out afterwards, as those from before the zoom would
    // point elsewhere.
    View().Document().PlotWorld().Zoom(4);
    View().Document().PlotWorld().PanPointTo(Model().Mesh.Coords()[Node], 100, 100);
    Settle();
    const QAction* Chart = PopupItem(PositionOf(Model().Mesh.Coords()[Node]), "mnuCreateChart");
    ASSERT_TRUE(Chart && Chart->menu());
    const QAction* Select = PopupItem(PositionOf(Model().Mesh.Coords()[Node]), "mnuUseinCurves");
    // One entry only: the soil and interface nodes at the same place must not be offered in a view
    // of plates.
    ASSERT_EQ(Select->menu()->actions().size(), 1);
    // Nodes are numbered from zero internally and from one on the screen, so index 41 reads "Node
    // 42". The plate keeps its ID unchanged.
    EXPECT_EQ(Select->menu()->actions()[0]->text(), QString("Node %1 of Plate %2").arg(Node + 1).arg(Toe.ID));
    Chart->menu()->actions().front()->trigger();
    EXPECT_FALSE(Form.ActiveView()->IsPlot());
    // The picked node is listed together with the plate it was picked on, not as a bare mesh node.
    EXPECT_EQ(Selection().NodeStressPointList()->GetNodeStresspoint(0),
              TNodeStressPoint(Model().Mesh.Node(Node), Toe));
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
    // Proves that the step really changed the picture; otherwise the equality after stepping back
    // would hold even if the keys did nothing.
    EXPECT_NE(Picture(View()), Shown);
    Press(Qt::Key_PageDown, Qt::ControlModifier);
    EXPECT_EQ(Picture(View()), Shown);
    View().ProjectManager().StoredViewList().Add(TStoredView(View().Document(), "wall", false));
    Form.CloseAllProjects();

    // The project was closed, so this is a new manager. The view found in its list must have been
    // kept with the project, not in memory.
    TOutputProjectManager& Project = Open(File)->Manager;
    Form.ViewFactory().AddFromStoredView(Project, Project.StoredViewList().GetStoredViews(0));
    ASSERT_TRUE(Structures());
    EXPECT_EQ(Picture(View()), Shown);
}

TEST_F(StructuresView, TheScanLineNeedsContourLinesOnOneFlatStructure)
{
    ShowUndeformed(skBlock);
    // The first pass shows the wall by itself, the second adds all other structures. Contour lines
    // are needed in both cases, but only the single flat wall may offer the scan line.
    for (const bool IsWallAlone : {true, false}) {
        Selection().SelectStructuralElementGroup(Near(fsPlate, {28, 12, -6}).SmallGroup, false);
        if (!IsWallAlone)
            Selection().SelectStructuralElementAll();
        Press(Qt::Key_Return);
        Send("SWITCHPLOTTYPE ptShadings");
        EXPECT_FALSE(IsOffered(mnuScanLine));
        Send("SWITCHPLOTTYPE ptContourLines");
        EXPECT_EQ(IsOffered(mnuScanLine), IsWallAlone);
        if (IsWallAlone) {
            // Begun beside the wall, it still lies in the wall's plane.
            const TSvkPoint Above{28, 12, 3};
            Choose(mnuScanLine);
            Hover(PositionOf(Above));
            Drag(PositionOf(Above), PositionOf({28, 12, -10}));
            ASSERT_EQ(Display().UserScanline.size(), 2u);
            // Measures the horizontal distance to the vertical line through x = 28, y = 12. An end
            // at (28.3, 12.3) is 0.42 away and passes; one at (28.4, 12.4) is 0.57 away and fails.
            for (const TSvkPoint& End : Display().UserScanline)
                EXPECT_LT(std::hypot(End.X - 28, End.Y - 12), 0.5);
            // Cuts are drawn on the plan, where that plane is out of reach.
            Choose(mnuCrossSection);
            // At y = 21 the line runs from x = 20 to 36 and so crosses the wall at x = 28.
            Drag(PositionOf({20, 21, 0}), PositionOf({36, 21, 0}));
            ASSERT_TRUE(OnCut());
            CloseView();
        }
        CloseView();
    }
}

// ---- On a cut. The wall of the sample stands at x = 28, from y = 0 to 24. ----

TEST_F(StructuresView, ACutShowsTheViewsStructuresOrTheSelectedOnesAndNeverLeavesThem)
{
    ShowUndeformed(skBlock);
    ShowAll(esPlate);
    const std::vector<int> Plates = *Structures()->ShownStructures().Indices;
    const auto CutAlong = [this](const TSvkPoint& From, const TSvkPoint& To) {
        Choose(mnuCrossSection);
        Drag(PositionOf(From), PositionOf(To));
    };
    // Runs parallel to the wall at x = 34, six units beside it, so there is nothing to cut and a
    // message takes the place of a view.
    CutAlong({34, 2, 0}, {34, 22, 0});
    EXPECT_EQ(User.TakeMessages(), "Note: Cross section does not intersect any structures");

    CutAlong({20, 21, 0}, {36, 21, 0});
    ASSERT_TRUE(OnCut());
    TBaseCrossSection& Cut = OnCut()->Cut();
    // The first letter, although a cut was tried before: the failed one has not used it up.
    EXPECT_EQ(Cut.ID(), 'A');
    // All plates of the view are passed on, not just those the line meets.
    EXPECT_EQ(OnCut()->ShownStructures().Indices, Plates);
    EXPECT_FALSE(IsOffered(mnuCrossSection) || IsOffered(mnuFilter) || IsOffered(mnuCrossSectionHeight));
    EXPECT_TRUE(IsOffered(mnuCrossSectionPoints));

    const double Start = Cut.Gamma(), Diagonal = Model().Mesh.Bounds().Diagonal();
    Press(Qt::Key_BracketRight);
    Press(Qt::Key_BracketRight, Qt::ControlModifier | Qt::ShiftModifier);
    // The two key presses together move the cut by a thousandth of the model's diagonal, so 0.06
    // for a diagonal of 60.
    EXPECT_NEAR(Cut.Gamma() - Start, 0.001 * Diagonal, 1e-9);
    // From about y = 21 these moves go towards the wall's end at y = 24, where the cut has to
    // stop. With a diagonal of 60 it must end above 23.4 and no further than 24.
    for (int Move = 0; Move < 8; ++Move)
        View().ViewMenus().Trigger(mnuMoveCrossSectionUp);
    EXPECT_LE(Cut.GetCSPoints().P1.Y, 24);
    EXPECT_GT(Cut.GetCSPoints().P1.Y, 24 - 0.01 * Diagonal);

    Choose(mnuTable);
    const auto* Listed = dynamic_cast<TTableDataCSStructures*>(Table());
    ASSERT_TRUE(Listed);
    // The table is opened after the moves, so it must have the moved line and not the one drawn at
    // first.
    EXPECT_EQ(Listed->CrossSectionData().GetCSPoints(), Cut.GetCSPoints());
    // The first call closes the table, the second the cut. The selection below is then made with
    // the structure view active.
    CloseView();
    CloseView();

    const TStructure& Wall = Near(fsPlate, {28, 12, -6});
    Selection().SelectStructuralElementGroup(Wall.SmallGroup, false);
    CutAlong({2, 11, 0}, {36, 11, 0});
    ASSERT_TRUE(OnCut());
    EXPECT_EQ(OnCut()->ShownStructures().Indices, Model().Structures.Groups[Wall.SmallGroup].Structures);
    CloseView();

    for (const int ID : Model().Structures.Groups[Wall.SmallGroup].Structures)
        View().Document().VisibilityManager().Visibilities.SetState(*Model().Structures.Find(ID), false);
    CutAlong({2, 11, 0}, {36, 11, 0});
    ASSERT_TRUE(OnCut());
    // The structures shown and the hidden group must add up to all plates: with 10 plates of which
    // 4 are hidden, the cut may show 6.
    EXPECT_EQ(OnCut()->ShownStructures().Indices->size() + SizeOfGroup(Wall.SmallGroup), Plates.size())
        << "What the view hides is not cut.";
}

TEST_F(StructuresView, ARectangleOnASoilCutFindsTheCutPiecesAndTheirViewIsStored)
{
    ShowUndeformed(skBlock);
    TOutputProjectManager& Project = View().ProjectManager();
    Form.ViewFactory().AddCrossSectionView(Project, &Display(),
                                           CrossSectionPointsVertical({0, 21, 0}, {48, 21, 0}, false, true));
    // Has to be set before the rectangle is dragged, since this test looks for structures in a cut
    // of the soil.
    Display().FlagManager().AddGeometryFlag(gfStructuresInCrossSection);
    Settle();
    View().findChild<QAction*>("tool-structure-rectangle")->trigger();
    // Prepared before the drag that raises the chooser. If plates were missing from the list,
    // value(0) would give a null item instead of reading past the end.
    User.Expect<TSelectStructureForm>([](TSelectStructureForm& Chooser) {
        auto& List = *Chooser.findChild<QListWidget*>();
        EXPECT_THAT(List.findItems(CaptionOf(fsGeoGrid), Qt::MatchExactly), testing::IsEmpty())
            << "It is not cut.";
        List.setCurrentItem(List.findItems(CaptionOf(fsPlate), Qt::MatchExactly).value(0));
        TModalUser::Click(Chooser, "View");
    });
    // Covers the whole plot except for a margin of one pixel, so the choice is limited by what is
    // cut and not by the rectangle.
    Drag({1, 1}, Plot().rect().bottomRight() - QPoint(1, 1));
    ASSERT_TRUE(OnCut());
    EXPECT_EQ(OnCut()->ShownStructures().Indices,
              Model().Structures.Groups[Near(fsPlate, {28, 12, -6}).CurvedGroup].Structures);

    const auto Drawn = [&] { // without the title, which has the letter of the cut
        Settle();
        return Plot().grab().toImage();
    };
    const QImage Shown = Drawn();
    const auto ExpectLetter = [&](const char* Name) {
        EXPECT_TRUE(Form.ActiveView()->windowTitle().contains(Name))
            << Form.ActiveView()->windowTitle().toStdString();
    };
    // The cut through the soil has the letter A, so the structures found on it get the next one.
    ExpectLetter("B-B*");
    const TStoredView Stored(View().Document(), "wall", false);
    // The stored view comes from B, which is still open, so the new one has to move on to C. Its
    // drawing must nevertheless be the same.
    Form.ViewFactory().AddFromStoredView(Project, Stored);
    ASSERT_TRUE(OnCut());
    ExpectLetter("C-C*");
    EXPECT_EQ(Drawn(), Shown);
    Choose(mnuTable);
    ExpectLetter("C-C*");
}

// The displayed range of the diagram serves as the reference for the chart built from the same
// structures and step, for a 2D and a 3D project.
TEST_F(StructuresView, TheChartOfAViewHasTheExtremesOfItsDiagram)
{
    for (const TSampleKind Kind : {skFooting, skBlock}) {
        ShowUndeformed(Kind);
        TOutputProjectManager& Project = View().ProjectManager();
        TViewFactory& Factory = Form.ViewFactory();
        const TCrossSectionPoints Points = CrossSectionPointsVertical({0, 11, 0}, {48, 11, 0}, false, true);
        ShowAll(esPlate);
        // In 3D the diagram is taken on a cut. The chart below gets the same points, as otherwise
        // the two ranges would belong to different lines.
        if (Project.Is3D())
            View().HandleCreateCrossSection(Points);
        Send("SWITCHRESULTTYPE " + IdentifierOf(Project.Is3D() ? ctPlaneStructureM11 : ct2DM));
        const TDisplayedRange Range = Display().DisplayedRange();
        // A range of a single value would let a constant chart pass.
        ASSERT_LT(Range.MinValue, Range.MaxValue);

        // Taken before the chart opens, because the chart then becomes the active view.
        const TStructureChoice Shown = Structures()->ShownStructures();
        ASSERT_TRUE(
            Project.Is3D()
                ? Factory.AddStructureCSCurvesView(Project, Display(), Shown, Points, {Project.Step()})
                : Factory.AddStructureCurvesView(Project, Display(), Shown, {Project.Step()}));
        // Gathers the values of all series, since the two extremes can lie in different ones.
        std::vector<double> Values;
        for (const auto& Series :
             dynamic_cast<TChartDocument&>(*Form.ActiveView()->VisualizationData()).ChartData().Series)
            for (const TChartData::TPoint& Point : Series.Points)
                Values.push_back(Point.Y);
        EXPECT_NEAR(std::ranges::min(Values), Range.MinValue, 1e-6);
        EXPECT_NEAR(std::ranges::max(Values), Range.MaxValue, 1e-6);
    }
}

} // namespace
