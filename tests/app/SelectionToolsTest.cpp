/*
 * Drives the selection and visibility tools with simulated clicks and drags on sample models, then
 * the dialogs that a selected structure or a menu entry opens. A test shows a sample, runs a tool,
 * turns model points into screen positions and compares the selection or the visible elements with
 * what the mesh and structure groups predict. Dialogs are modal, so their handlers are registered
 * with User before the action that opens them. Visibility and selection carry over from one click
 * to the next, which some tests rely on and others undo between cases. The hinge sketch is also
 * tested alone, without a window.
 */
#include "StructureFixture.h"
#include "documents/VisualizationDataModel.h"
#include "samples/SampleModel.h"
#include "tools/selection/SelectStructureForm.h"
#include "views/structures/HingeSketch.h"
#include "views/structures/InformationDialogs.h"
#include "widgets/ValueEdit.h"

#include <QListWidget>

// The tools that select and hide, and the dialogs that a selected structure leads to.

namespace {

constexpr Qt::KeyboardModifiers Plain{}, Ctrl = Qt::ControlModifier, Shift = Qt::ShiftModifier,
                                         Alt = Qt::AltModifier;
constexpr const char *SelectTool2D = "tool-select-structures-2d", *SelectTool3D = "tool-select-structures-3d",
                     *VisibilityTool = "tool-visibility", *SoilRectangle = "tool-soil-rectangle",
                     *StructureRectangle = "tool-structure-rectangle";

class SelectionTools : public TStructureFixture
{
protected:
    // The cast is to a reference, so it throws if the current view shows another kind of document.
    TVisualizationDataModel& Document() const
    {
        return dynamic_cast<TVisualizationDataModel&>(View().Document());
    }
    // The tests search this list with binary_search and compare it by position, so it has to be in
    // ascending order.
    std::vector<int> VisibleSoil() const { return Document().GetVisibleSoilElements(false); }
    bool IsVisible(const TStructure& Structure) const
    {
        return Document().VisibilityManager().Visibilities.GetState(Structure);
    }
    void SetUnit(TUnit Quantity, const char* Name) const
    {
        View().ProjectManager().DataModel().GenInfo.PresentationUnits.SetProjectUnit(Quantity, Name);
    }
};

TEST_F(SelectionTools, AClickSelectsWhatItsKeysSay)
{
    ShowUndeformed(skTunnel);
    const TSampleModel Sample(skTunnel);
    const TStructure& Lining = Near(fsPlate2D, Sample.TunnelCenter - TSvkPoint{0, Sample.TunnelRadius, 0});
    const TStructure& Deck = Near(fsPlate2D, Sample.TunnelCenter);
    const int Ring = SizeOfGroup(Lining.CurvedGroup), Small = SizeOfGroup(Lining.SmallGroup);
    // The rows build on each other and cannot be reordered. With the whole ring selected, Ctrl
    // takes out one plate and then puts it back; all three keys take out the small group, and
    // Shift completes the ring again. Alt then switches the large group, first off, leaving 0, and
    // then on. Ctrl with Shift ends with every 2D plate selected.
    const struct
    {
        const TStructure& Target;
        Qt::KeyboardModifiers Keys;
        int Selected;
    } Clicks[] = {{Deck, Plain, SizeOfGroup(Deck.CurvedGroup)},
                  {Lining, Plain, Ring},
                  {Lining, Ctrl, Ring - 1},
                  {Lining, Ctrl, Ring},
                  {Lining, Ctrl | Shift | Alt, Ring - Small},
                  {Lining, Shift, Ring},
                  {Lining, Alt, 0},
                  {Lining, Alt, SizeOfGroup(Lining.LargeGroup)},
                  {Deck, Ctrl | Shift, Model().Structures.Count(fsPlate2D)}};
    Run(SelectTool2D);
    for (const auto& Case : Clicks) {
        Click(On(Case.Target), Case.Keys);
        EXPECT_EQ(Selection().ElementCount(), Case.Selected) << "click " << &Case - Clicks;
    }

    // A drag moves the camera only if it starts beside the structures.
    const QPoint Before = On(Lining);
    Drag(Before, Before + QPoint(30, 0));
    EXPECT_EQ(On(Lining), Before);
    Drag({5, 5}, {35, 5});
    EXPECT_NEAR(On(Lining).x(), Before.x() + 30, 1);
    // The last click had selected all the plates, so this count shows that the drag begun on the
    // lining selected its ring as a plain click does, and that the drag beside it left the
    // selection alone.
    EXPECT_EQ(Selection().ElementCount(), Ring);
}

TEST_F(SelectionTools, AClickAFewPixelsBesideAStructureMeansIt)
{
    ShowUndeformed(skFooting);
    Run(SelectTool2D);
    const TStructure& Footing = Near(fsPlate2D, {14, 0, 0});
    for (const auto& [Away, Selected] : {std::pair{4, SizeOfGroup(Footing.CurvedGroup)}, {20, 0}}) {
        // Without this the second case could still count what the first one selected.
        Selection().RemoveAllElements();
        Click(On(Footing) + QPoint(0, Away));
        EXPECT_EQ(Selection().ElementCount(), Selected) << Away;
    }
}

TEST_F(SelectionTools, AClickWithKeysHidesSoilAndStructures)
{
    ShowUndeformed(skFooting);
    Run(VisibilityTool);
    const TMesh& Mesh = Model().Mesh;
    const QPoint InSand = PositionOf({30.3, -17.4, 0});
    const QPoint Pixel = Plot().ToPixel(InSand);
    // Asks the renderer what it drew at this pixel, because that is what a click there hits. The
    // record holds an element number, which FindElement turns into the mesh's index; at(0) throws
    // if nothing was drawn there.
    const int Element =
        Mesh.FindElement(Document().Renderer().PlotRecsAt(Pixel.x(), Pixel.y()).at(0).ElemSide.ElemNo);
    const std::size_t All = VisibleSoil().size(),
                      Sand = Mesh.ElementsOfCluster(Mesh.ClusterOf(Element)).size();
    // A plain click hides nothing, Ctrl the clicked element and Shift its whole cluster. If 500
    // elements were visible and the cluster had 120, the clicks would leave 500, 499 and 380.
    for (const auto& [Keys, Hidden] : {std::pair{Plain, std::size_t(0)}, {Ctrl, 1}, {Shift, Sand}}) {
        Click(InSand, Keys);
        EXPECT_EQ(VisibleSoil().size(), All - Hidden);
        EXPECT_EQ(std::ranges::binary_search(VisibleSoil(), Element), Hidden == 0);
        // Brings all the soil back, so that each case starts from the same state, and lets the
        // plot catch up before the next click.
        Document().CompleteSoilSelection(true);
        Settle();
    }

    const TStructure &Upper = Near(fsPlate2D, {24, -2, 0}), &Lower = Near(fsPlate2D, {24, -10, 0});
    // For structures Alt alone does nothing, Ctrl hides the one that was clicked and Shift its
    // whole curved group.
    Click(On(Upper), Alt);
    EXPECT_TRUE(IsVisible(Upper));
    Click(On(Upper), Ctrl);
    EXPECT_TRUE(!IsVisible(Upper) && IsVisible(Lower));
    Click(On(Lower), Shift);
    for (const int ID : Model().Structures.Groups[Lower.CurvedGroup].Structures)
        EXPECT_FALSE(IsVisible(*Model().Structures.Find(ID)));
}

TEST_F(SelectionTools, AltKeepsAnElementsNeighboursAndCtrlAltBringsOneBack)
{
    ShowUndeformed(skBlock);
    Run(VisibilityTool);
    const std::vector<int> All = VisibleSoil();
    const QPoint OnFront = PositionOf({8.4, 0, -7.6});
    Click(OnFront, Ctrl);
    ASSERT_EQ(VisibleSoil().size(), All.size() - 1);
    // Finds the hidden element as the first place where the two lists differ: for 0 1 2 3 against
    // 0 1 3 that is 2. If the last element was hidden, the shorter list ends first and in1 still
    // points to it.
    const int Element = *std::ranges::mismatch(All, VisibleSoil()).in1;
    Click(OnFront, Ctrl | Alt); // on the side that the hidden element covered
    EXPECT_EQ(VisibleSoil(), All);

    const TMesh& Mesh = Model().Mesh;
    Click(OnFront, Alt);
    const std::vector<int> Left = VisibleSoil();
    // Within the clicked element's cluster only the element itself and those that share a side
    // with it may remain. Other clusters must stay as they were.
    for (const int Other : All)
        ASSERT_EQ(std::ranges::binary_search(Left, Other),
                  Other == Element || Mesh.SideTowards(Element, Other) ||
                      Mesh.ClusterOf(Other) != Mesh.ClusterOf(Element));
}

// The tool works with planes in the model; this checks it against the nodes' places on the screen.
TEST_F(SelectionTools, TheSoilRectangleHidesByDirectionAndCtrl)
{
    for (const TSampleKind Kind : {skFooting, skBlock}) {
        ShowUndeformed(Kind);
        Run(SoilRectangle);
        const std::vector<int> All = VisibleSoil();
        const QRect Rect(Plot().rect().center() - QPoint(130, 40), QSize(190, 110));
        // Counts the nodes of an element that lie in the rectangle after it has grown by Margin
        // pixels on each side; a negative margin shrinks it.
        const auto NodesIn = [&](int Element, int Margin) {
            return std::ranges::count_if(Model().Mesh.ElementNodes(Element), [&](int Node) {
                return (Rect + QMargins(Margin, Margin, Margin, Margin))
                    .contains(PositionOf(Model().Mesh.Coords()[Node]));
            });
        };

        Drag(Rect.topRight(), Rect.bottomRight() - QPoint(1, 0), Ctrl);
        EXPECT_EQ(VisibleSoil(), All) << "One pixel is no rectangle.";
        for (const bool IsLeftwards : {false, true})
            for (const Qt::KeyboardModifiers Keys : {Plain, Ctrl}) {
                SCOPED_TRACE(testing::Message() << int(Kind) << ' ' << IsLeftwards << ' ' << int(Keys));
                IsLeftwards ? Drag(Rect.topRight(), Rect.bottomLeft(), Keys)
                            : Drag(Rect.bottomLeft(), Rect.topRight(), Keys);
                const std::vector<int> Left = VisibleSoil();
                EXPECT_TRUE(!Left.empty() && Left.size() < All.size());
                // A leftwards drag takes an element as soon as one node is inside, a rightwards
                // drag only if all its nodes are.
                const int Needed = IsLeftwards ? 1 : int(Model().Mesh.ElementNodes(0).size());
                // Elements for which two pixels more or less would change the answer are skipped,
                // because rounding to pixels could decide them either way.
                for (const int Element : All)
                    if (const bool IsTaken = NodesIn(Element, -2) >= Needed;
                        IsTaken == (NodesIn(Element, 2) >= Needed)) {
                        // A plain drag hides what it takes and Ctrl hides the rest. So a taken
                        // element is visible only with Ctrl, and one that is not taken only
                        // without it.
                        ASSERT_EQ(std::ranges::binary_search(Left, Element), IsTaken == (Keys == Ctrl));
                    }
                Document().CompleteSoilSelection(true);
                Settle();
            }
    }
}

TEST_F(SelectionTools, TheStructureRectangleTakesWhatItCrossesOnlyFromTheRight)
{
    ShowUndeformed(skFooting);
    const TStructure& Anchor = Model().Structures.Items(fsNodeToNodeAnchor).front();
    const QPoint Half(6, 6); // holds none of its nodes
    Run(StructureRectangle);
    // This drag goes to the right, which takes only what lies wholly inside, so a crossing anchor
    // is not selected. The same square drawn to the left, at the end, selects it.
    Drag(On(Anchor) - Half, On(Anchor) + Half);
    EXPECT_EQ(Selection().ElementCount(), 0);
    EXPECT_TRUE(View().ToolActions().front()->isChecked()) << "It acts once.";

    Run(StructureRectangle);
    Drag(On(Anchor) + QPoint(30, 0) + Half, On(Anchor) + QPoint(30, 0) - Half);
    EXPECT_EQ(Selection().ElementCount(), 0) << "The anchor crosses the planes, but beside the rectangle.";
    Run(StructureRectangle);
    Drag(On(Anchor) + Half, On(Anchor) - Half);
    EXPECT_TRUE(Selection().IsElementSelected(esNodeToNodeAnchor, Anchor.ID));
}

TEST_F(SelectionTools, TheStructureRectangleAsksForTheTypeUnlessSomethingIsSelected)
{
    ShowUndeformed(skBlock);
    const auto DragOverAll = [this] {
        Run(StructureRectangle);
        Drag({1, 1}, Plot().rect().bottomRight() - QPoint(1, 1));
    };
    User.ExpectAndClick<TSelectStructureForm>("Cancel");
    DragOverAll();
    EXPECT_EQ(Selection().ElementCount(), 0);

    User.Expect<TSelectStructureForm>([](TSelectStructureForm& Chooser) {
        auto& List = *Chooser.findChild<QListWidget*>("lbStructures");
        List.setCurrentItem(List.findItems(CaptionOf(fsInterface), Qt::MatchExactly).value(0));
        TModalUser::Click(Chooser, "Select");
    });
    DragOverAll();
    EXPECT_EQ(Selection().GetSelectedElementTypes(), TModelComponentSet{esInterface});
    EXPECT_EQ(Selection().ElementCount(), Model().Structures.Count(fsInterface));

    // The interfaces have to go first, since the type of what is selected decides what the
    // rectangle takes. With one plate selected, no dialog is prepared and only plates may be
    // added.
    Selection().RemoveAllElements();
    Selection().AddElement(CreateDummyStructuralElementSide(Model().Structures.Items(fsPlate).back()));
    DragOverAll();
    EXPECT_GT(Selection().ElementCount(), 1);
    EXPECT_EQ(Selection().GetSelectedElementTypes(), TModelComponentSet{esPlate});
}

// ---- Dialogs ----

TEST_F(SelectionTools, ADoubleClickOnAHingeShowsItsSpringInDisplayUnits)
{
    ShowUndeformed(skTunnel);
    const TSampleModel Sample(skTunnel);
    const TStructure& Crown = Near(fsHingePoint, Sample.TunnelCenter + TSvkPoint{0, Sample.TunnelRadius, 0});
    SetUnit(unForce, "MN");
    User.Expect<TPlateHingeDlg>([&](TPlateHingeDlg& Dialog) {
        const auto Edit = [&](const char* Name) { return Dialog.findChild<TSvkValueEdit*>(Name); };
        auto& Sketch = *Dialog.findChild<THingeSketch*>();
        EXPECT_TRUE(Dialog.windowTitle().endsWith(QString("[Node %1]").arg(Crown.FirstNode() + 1)));
        EXPECT_EQ(Sketch.Symbols().size(), 3u);
        EXPECT_EQ(Edit("edStiffness")->text(), "N/A");
        // The second click hits nothing and must leave the values of the chosen spring in place.
        for (const QPoint& Position : {QPoint(130, 130), QPoint(5, 5)}) { // the spring, then empty paper
            QTest::mouseClick(&Sketch, Qt::LeftButton, {}, Position);
            EXPECT_EQ(Edit("edStiffness")->text().toDouble(), 40);
            EXPECT_EQ(Edit("edMinMoment")->text().toDouble(), -0.12);
        }
        // The stored moment is divided by 1000 because the display now uses MN instead of kN.
        // Value is compared here rather than the text, which may be rounded.
        EXPECT_DOUBLE_EQ(Edit("edBendingMoment")->Value(),
                         Crown.Get<THingeFacts>().RotationSprings.at(0).BendingMoment / 1000);
        EXPECT_EQ(Dialog.findChild<QLabel*>("edStiffnessUnit")->text(), "MNm/rad/m");
        TModalUser::Click(Dialog, "Close");
    });
    DoubleClick(On(Crown) + QPoint(0, 7)); // inside its circle, clear of the plate
}

TEST(HingeSketch, PutsASpringBetweenEachPairOfNeighbouringPlates)
{
    TDataModel Model;
    for (const TSvkPoint& Point : {TSvkPoint{}, {-1, 0, 0}, {2, 0, 0}, {0, -3, 0}})
        Model.Mesh.AddNode(Point);
    TStructure Hinge(scHingePoint);
    Hinge.Nodes[0] = 0;
    THingeFacts& Facts = Hinge.Facts.emplace<THingeFacts>();
    // The spring names plates 2 and 1 before either has been added, so it can show as existing
    // only from the third pass on.
    Facts.RotationSprings = {{.Plate1 = 2, .Plate2 = 1}};
    // Degrees, clockwise; "p" is a plate, "S" a spring that exists.
    for (const char* Expected : {"", "p180 s360 ", "p0 p180 S270 ", "p0 s45 p90 s135 p180 S270 "}) {
        // Each pass checks the sketch and then adds a plate towards node 1, 2 or 3, for the next
        // pass to see. A single plate at 180 gets its spring halfway round, at 180 + 360 / 2 =
        // 360. Plates at 0 and 180 share one spring, at 270. The third plate, at 90, splits the
        // upper gap of angles into 45 and 135 and leaves the existing spring at 270.
        const THingeSketch Sketch(Model, Hinge);
        QString Found;
        for (const THingeSpring& Symbol : Sketch.Symbols())
            Found += QString(Symbol.IsPlate  ? "p%1 "
                             : Symbol.Filled ? "S%1 "
                                             : "s%1 ")
                         .arg(qRadiansToDegrees(Symbol.Angle));
        EXPECT_EQ(Found.toStdString(), Expected);
        const int Next = int(Facts.Plates.size()) + 1;
        Facts.Plates.push_back({Next, Next});
    }
}

TEST_F(SelectionTools, EnterOnTheArrowOfAFixedEndAnchorShowsItsForce)
{
    ShowUndeformed(skBlock);
    Run(SelectTool3D);
    // Hides everything, then shows one anchor, so that nothing else can cover its arrow or be hit
    // instead.
    Document().VisibilityManager().Visibilities.SetRootState(false);
    const TStructure& Strut = Model().Structures.Items(fsPointSupport)[1];
    Document().VisibilityManager().Visibilities.SetState(Strut, true);
    Settle();
    const TSvkPoint
        Foot = Model().Mesh.Coords()[Strut.FirstNode()],
        Force = Model().Structures.Kind(fsPointSupport).Forces.GetVector(Strut.FirstForces, ffExternalForce);
    // Goes from the anchor's node along its force by 3% of the model's diagonal, to hit the arrow
    // and not the node.
    const QPoint Arrow = PositionOf(Foot + 0.03 * Model().Mesh.Bounds().Diagonal() * Force.Normalized());
    Hover(Arrow);
    EXPECT_THAT(Status("lblItem").toStdString(), testing::StartsWith("Fixed-end anchor "));
    Click(Arrow);
    ASSERT_EQ(Selection().ElementCount(), 1);
    SetUnit(unForce, "N");
    User.Expect<TFrmSpringForceInformationDialog>([&](TFrmSpringForceInformationDialog& Dialog) {
        const double Force = Dialog.findChild<TSvkValueEdit*>("edSpringForce")->Value();
        // A zero force would pass the next comparison whatever the unit; otherwise that one proves
        // the factor 1000 from kN to N.
        EXPECT_NE(Force, 0);
        EXPECT_DOUBLE_EQ(Force, 1000 * Strut.Get<TPointSupportFacts>().PSForce);
        TModalUser::Click(Dialog, "Close");
    });
    Press(Qt::Key_Return);
}

TEST_F(SelectionTools, TheEnergyGainIsOfferedForHeatPipes)
{
    Show(skBlock);
    EXPECT_FALSE(View().ViewMenus().IsOn(mnuEnergyGain));
    Show(skHeatPipes);
    const TEnergyGain Gain = Model().VarmonData.GetEnergyGainInformation(Model().Structures);
    User.Expect<TFrmEnergyGainInformationDialog>([&](TFrmEnergyGainInformationDialog& Dialog) {
        // Each label holds a number and a unit with a space between them. The number is rounded
        // for display, so it is compared by ratio, within 0.5%, which needs gains other than zero.
        for (const auto& [Name, Value, Unit] : {std::tuple{"lblEnergyStep", Gain.EnergyGainStep, "kWh"},
                                                {"lblEnergyPhase", Gain.EnergyGainPhase, "kWh"},
                                                {"lblPowerStep", Gain.PowerGainStep, "kW"}}) {
            const QStringList Words = Dialog.findChild<QLabel*>(Name)->text().split(' ');
            EXPECT_NEAR(Words.value(0).toDouble() / Value, 1, 0.005) << Name;
            EXPECT_EQ(Words.value(1), Unit);
        }
        TModalUser::Click(Dialog, "Close");
    });
    Choose(mnuEnergyGain);
}

} // namespace
