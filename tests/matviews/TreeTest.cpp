/*
 * Drives the property tree and its cell editors with real mouse and key events, and checks the
 * material sets behind them. A tree test adds sets first and then calls Show(), which builds the
 * view over those sets and returns one page. Later changes to a set must reach the open tree by
 * themselves. The remaining tests use the colour parser, the property editors and the point list
 * model directly, without a view.
 */
#include "Sets.h"
#include "core/objects/ObservableObject.h"
#include "core/properties/IntrinsicPropertyAccess.h"
#include "core/properties/ObjectProperty.h"
#include "core/properties/ScalarProperties.h"
#include "matviews/editors/ComboEditors.h"
#include "matviews/editors/PropertyEditors.h"
#include "matviews/tree/MaterialView.h"
#include "matviews/xylist/XYListModel.h"
#include "widgets/tree/EditLink.h"

#include <QComboBox>
#include <QLineEdit>
#include <QScrollBar>
#include <QTest>

namespace {
class PropertyTree : public TSetsTest
{
protected:
    // Replaces an earlier view, so a page returned before is gone. Sets and units must be ready,
    // as they are handed over here.
    TMaterialTree& Show(int Page, bool ReadOnly = true)
    {
        View =
            TStandardMaterialViewCreators::CreateMaterialView(All(), {.Units = Units, .ReadOnly = ReadOnly});
        // A fixed size, because tests depend on what is in sight, on scrolling and on single
        // pixels.
        View->resize(900, 1100);
        View->show();
        View->activateWindow();
        // Keys go to the focus widget of the application, which exists only once the window is
        // active.
        EXPECT_TRUE(QTest::qWaitForWindowActive(View.get()));
        View->setCurrentIndex(Page);
        return View->Page(Page);
    }

    static void Click(TMaterialTree& Tree, const QModelIndex& Cell)
    {
        // visualRect() and the click both use viewport coordinates. The cell must be in sight, or
        // the click lands elsewhere.
        QTest::mouseClick(Tree.viewport(), Qt::LeftButton, {}, Tree.visualRect(Cell).center());
    }
    static void Press(Qt::Key Key, Qt::KeyboardModifiers Modifiers = {})
    {
        // Asks for the focus at each key: with an editor open the key goes to the editor,
        // otherwise to the tree.
        QTest::keyClick(QApplication::focusWidget(), Key, Modifiers);
    }
    static void Type(const QString& Text) { QTest::keyClicks(QApplication::focusWidget(), Text); }

    // A member of the derived class is destroyed before those of its base, so the view goes before
    // the list it shows.
    std::unique_ptr<TMaterialView> View;
};

// A small object with one integer and one reference, so that the editors can be tested apart from
// materials.
class TEditorSample : public TSvkObservableObject
{
    SVK_CLASS(TEditorSample, TSvkObservableObject)

protected:
    void CreateIntrinsicPropertyDeclarations(TSvkIntrinsicPropertyDeclarationList& List) const override
    {
        TSvkObservableObject::CreateIntrinsicPropertyDeclarations(List);
        List.Add<TIPInteger>("Count");
        List.Add<TIPSvkObject>("Link", {}, {}, &StaticClass());
    }
};
} // namespace

TEST_F(PropertyTree, CaptionsAndUnitsStayInSightWhileTheSetsScroll)
{
    for (int Number = 1; Number <= 9; ++Number)
        AddSoil("Soil " + QString::number(Number));
    TMaterialTree& Tree = Show(1);
    // Columns 0 and 1 hold the caption and the unit; the sets start at column 2.
    const int Fixed = Tree.columnWidth(0) + Tree.columnWidth(1);
    const auto Captions = [&] { return Tree.grab({0, 0, Fixed, Tree.viewport()->height()}).toImage(); };
    const QImage Unscrolled = Captions();
    // Eight steps lead from the first of the nine sets to the last.
    for (int Step = 0; Step < 8; ++Step)
        Press(Qt::Key_Right);
    // Makes sure that the tree has scrolled by more than the fixed width. Otherwise the equal
    // pictures would prove nothing.
    ASSERT_GT(Tree.horizontalScrollBar()->value(), Fixed);
    EXPECT_TRUE(Captions() == Unscrolled);

    const QModelIndex Last = Tree.currentIndex();
    // Five pixels inside the fixed columns, on the row of the current cell, where a scrolled set
    // lies underneath.
    QTest::mouseClick(Tree.viewport(), Qt::LeftButton, {}, {Fixed - 5, Tree.visualRect(Last).center().y()});
    EXPECT_EQ(Tree.currentIndex(), Last) << "a covered cell took the click";
    for (int Step = 0; Step < 8; ++Step) {
        Press(Qt::Key_Left);
        // On the way back each cell must be scrolled clear of the fixed columns, not merely into
        // the viewport.
        EXPECT_GE(Tree.visualRect(Tree.currentIndex()).left(), Fixed);
    }
}

TEST_F(PropertyTree, PassingThroughAnEditorDoesNotRoundTheValue)
{
    auto& Anchor = Add<TMatAnchor3D>("Strut");
    // More digits than a cell shows. If leaving the editor stored a rounded 1235 kN, the value
    // would become 1235000 N.
    Anchor.SetValue(ppEA, 1234567.891);
    TMaterialTree& Tree = Show(0, false);
    Click(Tree, Tree.GetNode(ppEA).siblingAtColumn(2));
    ASSERT_TRUE(Tree.ActiveEditLink());
    Press(Qt::Key_Up);
    EXPECT_EQ(Anchor.Value(ppEA), 1234567.891);
}

TEST_F(PropertyTree, ShowsARowWhileAnyOfItsSetsPublishesIt)
{
    Add<TMatAnchor3D>("One");
    Add<TMatAnchor3D>("Two");
    auto& Third = Add<TMatAnchor3D>("Three");
    TMaterialTree& Tree = Show(0);
    const QString Dump = Tree.ToString();
    EXPECT_TRUE(Dump.startsWith("HEADER:Heigth=") && Dump.contains("ColumnCount=6\r\n"));
    // Columns count from 0 and the first set has number 2, so the second and third have 3 and 4.
    EXPECT_TRUE(Dump.contains("COLUMN:Number=3;Text=\"Two\"\r\nCOLUMN:Number=4;Text=\"Three\"\r\n"));
    EXPECT_FALSE(View->NextVisible());

    // The row exists in the model while hidden, so its index can be taken now and used again after
    // the change.
    const QModelIndex Strength = Tree.GetNode(ppMaxTens);
    EXPECT_TRUE(Tree.isRowHidden(Strength.row(), Strength.parent()));
    // One elastoplastic anchor out of three is enough to bring the row back.
    Third.SetValue(ppElasticity, esElastoPlastic);
    EXPECT_FALSE(Tree.isRowHidden(Strength.row(), Strength.parent()));
}

TEST_F(PropertyTree, HidesEmptyGroupsAndFollowsTheSoilModel)
{
    TMatSoil& Rock = AddSoil("Rock", smvJointedRock);
    TMaterialTree& Tree = Show(1);
    // The indexer 2 picks the second of the cohesions with the same parameter type. The group
    // around it must be hidden too, since an empty heading would remain.
    const QModelIndex SecondPlane = Tree.GetNode(ppCRef, 2).parent();
    EXPECT_TRUE(Tree.isRowHidden(SecondPlane.row(), SecondPlane.parent()));
    Rock.SetSoilModel(smvHardeningSoil);
    EXPECT_TRUE(Tree.GetNode(ppE50Ref).isValid());

    // Page 1 is in front, so a change on page 0 is marked with an asterisk on its tab until that
    // page is visited.
    Rock.SetValue(ppGammaSat, 20e3);
    EXPECT_EQ(View->tabText(0), "General *");
    View->Previous();
    EXPECT_EQ(View->tabText(0), "General");
}

TEST_F(PropertyTree, BandsFollowLevelAndParityAndOnlyAdvancedGroupsCollapse)
{
    AddSoil("Sand");
    TMaterialTree& Tree = Show(0);
    const QModelIndex VoidRatio = Tree.GetNode(ppEinit).parent(), Advanced = VoidRatio.parent();
    const QModelIndex Weights = Tree.GetNode(ppGammaSat).parent();
    const QImage Picture = Tree.viewport()->grab().toImage();
    const auto ColorAt = [&](const QModelIndex& Node, int X) {
        // One pixel below the top edge of the row, to meet the background and not the caption.
        return Picture.pixelColor(X, Tree.visualRect(Node).top() + 1).name();
    };
    EXPECT_EQ(ColorAt(Weights, Picture.width() - 2), "#d1e6ff");
    // The same row has two colours: near the left edge the indent still shows a different band
    // from the one at the right edge.
    EXPECT_EQ(ColorAt(VoidRatio, 5), "#b7d8ff");
    EXPECT_EQ(ColorAt(VoidRatio, Picture.width() - 2), "#daffbb");
    EXPECT_EQ(ColorAt(Tree.GetNode(ppRayleighBeta), 20), "#e6ffd1");

    // Both groups get the same click, but only the advanced one may close.
    Click(Tree, Weights);
    Click(Tree, Advanced);
    EXPECT_TRUE(Tree.isExpanded(Weights));
    EXPECT_FALSE(Tree.isExpanded(Advanced));
}

TEST_F(PropertyTree, ReadOnlyTreeChangesNothingAndArrowsSkipGroups)
{
    auto& Grid = Add<TMatGeoGrid>("Grid");
    TMaterialTree& Tree = Show(0);
    const bool Isotropic = Grid.IsOn(ppIsIsotropic);
    Click(Tree, Tree.GetNode(ppIsIsotropic).siblingAtColumn(2));
    EXPECT_EQ(Grid.IsOn(ppIsIsotropic), Isotropic);
    EXPECT_FALSE(Tree.ActiveEditLink());
    // Up has to pass over group rows to the next row with a value. Left finds no set before column
    // 2 and stays there.
    Press(Qt::Key_Up);
    Press(Qt::Key_Left);
    EXPECT_EQ(Tree.currentIndex(), Tree.GetNode(ppElasticity).siblingAtColumn(2));
}

TEST_F(PropertyTree, EditorsStoreOnEnterAndMoveFromCellToCell)
{
    TMatSoil &Sand = AddSoil("Sand"), &Clay = AddSoil("Clay");
    Clay.SetValue(ppGammaUnsat, 17123.456);
    TMaterialTree& Tree = Show(0, false);
    // Leaves the cell of the first set ready for typing, so the keys below need no click.
    View->SetActiveParameter(ppGammaUnsat);
    Type("18.5");
    Press(Qt::Key_Return);
    // 18.5 kN/m^3 is stored as 18500 N/m^3, and Return goes on to the row below.
    EXPECT_EQ(Sand.Value(ppGammaUnsat), 18500);
    EXPECT_EQ(Tree.currentIndex(), Tree.GetNode(ppGammaSat).siblingAtColumn(2));

    // An exponent without digits is not a number, so Tab may neither store it nor leave the cell.
    Type("1e");
    Press(Qt::Key_Tab);
    EXPECT_EQ(Tree.currentIndex(), Tree.GetNode(ppGammaSat).siblingAtColumn(2)) << "an invalid text stays";
    Type("99");
    // Escape drops the typed 99 and closes the editor, so the weight is still 0.
    Press(Qt::Key_Escape);
    EXPECT_EQ(Sand.Value(ppGammaSat), 0);
    EXPECT_FALSE(Tree.ActiveEditLink());

    View->SetActiveParameter(ppGammaUnsat);
    Press(Qt::Key_Right);
    EXPECT_EQ(Tree.currentIndex(), Tree.GetNode(ppGammaUnsat).siblingAtColumn(3));
    // Shift with Return goes up. The editor of Clay was opened but not changed, so 17123.456 must
    // not be replaced by its rounded text.
    Press(Qt::Key_Return, Qt::ShiftModifier);
    EXPECT_EQ(Clay.Value(ppGammaUnsat), 17123.456) << "a value that is only looked at keeps its digits";
    EXPECT_EQ(Tree.currentIndex().siblingAtColumn(0).data(), "Comments");
}

TEST_F(PropertyTree, ChoosingASoilModelRebuildsThePageUnderItsEditor)
{
    TMatSoil& Soil = AddSoil("Soil");
    TMaterialTree& Tree = Show(1, false);
    Click(Tree, Tree.GetNode(ppSoilModel).siblingAtColumn(2));
    auto& Models = dynamic_cast<QComboBox&>(Tree.ActiveEditLink()->Editor().Control());
    EXPECT_EQ(Models.count(), 13);
    Models.setCurrentText("Soft soil");
    // Return stores the model while its editor is still open, and the page that holds this editor
    // gets other rows. New rows must be looked up again afterwards.
    Press(Qt::Key_Return);
    EXPECT_EQ(Soil.SoilModel(), smvSoftSoil);
    EXPECT_TRUE(Tree.GetNode(ppLambdaModified).isValid());
}

TEST(PropertyEditors, ParseColors)
{
    // Colours are 0xBBGGRR. Parts above 255 are cut off: 300,1,2 gives 0x0201FF. A missing part
    // repeats the last one: 10, 20 gives 0x14140A. A single number is the colour itself, as 65280
    // is 0x00FF00. Negative parts, unknown words and an empty text give no colour.
    const std::pair<const char*, std::optional<TColor>> Cases[] = {
        {"255, 0, 0", 0x0000FF}, {"300,1,2", 0x0201FF}, {"10, 20", 0x14140A}, {" 65280 ", 0x00FF00},
        {"NAVY", 0x800000},      {"x, 1, 2", {}},       {"1, -2, 3", {}},     {"", {}}};
    for (const auto& [Text, Color] : Cases)
        EXPECT_EQ(ParseColorText(Text), Color) << Text;
}

TEST(PropertyEditors, ServeIntrinsicPropertiesAndSurviveTheirOwner)
{
    RegisterIPEditors();
    auto Sample = MakeObject<TEditorSample>();
    TIntrinsicPropertyAccess Count(*Sample->GetIntrinsicPropertyByName("Count"));
    TIntrinsicPropertyAccess Link(*Sample->GetIntrinsicPropertyByName("Link"));

    const auto Number = TIPEditorCreators::GetIPEditor(Count, nullptr);
    // Below the range of an int: the value is limited to -2147483647 instead of wrapping around.
    dynamic_cast<QLineEdit&>(Number->Control()).setText("-3e9");
    EXPECT_TRUE(Number->SaveToIP());
    EXPECT_EQ(Count.Value(), TVarRec(-2147483647));

    TIPObservableReferenceEditor Reference(Link, nullptr);
    int Runs = 0;
    Reference.SetPossibleObservables({Sample.get()});
    Reference.SetAdditionalActions({{[&](TPropertyAccess&) { ++Runs; }, "New"}});
    // Stores each item in turn. Only one of them may run the action, and the link must hold Sample
    // in the end.
    for (const int Item : {0, 1, 2}) {
        dynamic_cast<QComboBox&>(Reference.Control()).setCurrentIndex(Item);
        Reference.SaveToIP();
    }
    EXPECT_EQ(Link.Value(), TVarRec(static_cast<TSvkObject*>(Sample.get())));
    EXPECT_EQ(Runs, 1);

    // Destroys the owner of both properties while the editors still exist. From then on they must
    // refuse to write.
    Sample.reset();
    EXPECT_TRUE(Number->ReadOnly());
    EXPECT_FALSE(Number->SaveToIP());
}

TEST_F(PropertyTree, ListButtonsContinueAndHalveSegments)
{
    TMatSpring& Spring = AddSpring("Tie");
    // The points are (2, 4e3) and (3, 5e3). Two is the least a curve needs, so neither can be
    // deleted.
    Spring.SetTable(ppXYListNu, {2, {2, 4e3, 3, 5e3}});
    TXYListModel Points(Spring, "XYListNu", Units, false);
    EXPECT_FALSE(Points.CanDelete());
    // Continues the last segment by its own step, which gives (4, 6e3).
    Points.AddPoint();
    // Before the first point the segment from the origin is halved, which gives (1, 2e3).
    Points.InsertPoint(0);
    // Moves (3, 5e3) to x = 2, right above (2, 4e3).
    Points.setData(Points.index(2, 0), 2.0);
    // There is no room between equal x, so this adds nothing. Deleting point 1 then removes (2,
    // 4e3) and leaves three points.
    Points.InsertPoint(2); // between equal x
    Points.DeletePoint(1);
    EXPECT_EQ(Spring.GetParameter(ppXYListNu)->Table().Cells, std::vector<double>({1, 2e3, 2, 5e3, 4, 6e3}));
}
