/*
 * Runs the explorer's filter, check boxes, menu and scrolling on sample projects, mostly by
 * sending key and mouse events to real widgets and reading back the selection, the visibility
 * states and the picture on the screen. TExplored opens a project at its last step and ties the
 * visibility states to the project's model; the tests build their views on that pair. The filter
 * is held against a plain recursive walk over the entity tree. The other tests depend on layout,
 * so they show the window before they click or look.
 */
#include "views/explorer/ModelExplorer.h"
#include "entities/tree/EntityModel.h"

#include "entities/states/VisibilityManager.h"
#include "project/OutputProjectManager.h"
#include "support/OpenedSample.h"
#include "views/explorer/PartialGeometryDialog.h"

#include <QApplication>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QScreen>
#include <QScrollBar>
#include <QSignalSpy>
#include <QTest>

namespace {

// States gets a pointer to the model inside Project. Project is therefore declared first, so that
// it is built before States and destroyed after it.
struct TExplored
{
    explicit TExplored(TSampleKind Kind) : Project(SampleFile(Kind), catCalculationResults)
    {
        // The ASSERT macros of GoogleTest cannot be used in a constructor. A project that does not
        // open throws its own list of problems, before a view can be built on it.
        if (!Project.InitializeProject(TSampleModel(Kind).LastStep()))
            throw std::runtime_error(Project.Problems().toStdString());
        States.Initialize(&Project.Model());
    }
    TOutputProjectManager Project;
    TVisibilityManager States;
};

// The filter done the slow way. Returns whether anything below Parent is shown.
bool Walk(const TEntity& Parent, TEntityPath Path, const QString& Text, bool IsBelowMatch,
          std::vector<TEntityPath>& Matches, std::set<TEntityPath>& Shown)
{
    bool IsAnyShown = false;
    // Path is taken by value, so every level works on its own copy, and its last number is the
    // position among the children. The first child of the root's second child has the path {1, 0}.
    Path.push_back(0);
    for (const TEntity& Child : Parent.Children()) {
        const bool IsMatch = Child.Description().toLower().contains(Text.toLower());
        // A match is noted before the walk goes below it, so Matches lists parents ahead of their
        // children, in the order of the rows.
        if (IsMatch)
            Matches.push_back(Path);
        // The call of Walk must come first in this condition. Behind a true IsMatch it would be
        // skipped, and the matches further down would be missing. A child is shown for one of
        // three reasons: something below it is shown, it matches, or it lies below a match.
        if (Walk(Child, Path, Text, IsBelowMatch || IsMatch, Matches, Shown) || IsMatch || IsBelowMatch) {
            Shown.insert(Path);
            IsAnyShown = true;
        }
        ++Path.back();
    }
    return IsAnyShown;
}

} // namespace

// The texts mix digits inside longer numbers, a leading blank, capitals and parts of words. The
// last one has twenty digits, more than a 64-bit integer can hold, so a filter that reads numbers
// has to cope with that too.
TEST(ExplorerRows, FilterAndSearchAgreeWithReadingEveryDescription)
{
    for (const TSampleKind Kind : {skTunnel, skPiles}) {
        TExplored Sample(Kind);
        for (const char* Text : {"1", "0", "07", "100", " 12", "NODE 1", "node 0", "t 2", "point", "clu",
                                 "plate", "zz", "1 2", "99999999999999999999"}) {
            SCOPED_TRACE(Text);
            std::vector<TEntityPath> Matches;
            std::set<TEntityPath> Shown;
            Walk(Sample.Project.Model().Root(), {}, Text, false, Matches, Shown);

            TExplorerRows Rows;
            Rows.SetRegistry(Sample.Project.Model().EntityRegistry());
            Rows.SetFilter(Text);
            EXPECT_EQ(Rows.Filter()->MatchCount(), std::ssize(Matches));
            for (const bool Upward : {false, true}) {
                std::vector<TEntityPath> Found;
                // Each match found is where the next search starts, until FindMatch returns
                // nothing. The empty path has to stand for the place before the first row when
                // going down and behind the last row when going up.
                for (TEntityPath At; const auto Next = Rows.Filter()->FindMatch(At, Upward);)
                    Found.push_back(At = *Next);
                if (Upward)
                    std::ranges::reverse(Found);
                EXPECT_TRUE(Found == Matches);
            }
            int Row = 0;
            // Parents come before their children in Shown, so a row has been expanded by the time
            // its children are looked up. Expanding {0} puts its children in front of {1}, and the
            // running number takes that into account.
            for (const TEntityPath& Path : Shown) {
                ASSERT_EQ(Rows.RowOf(Path), Row++);
                if (!Rows.EntityAt(Path).IsLeaf())
                    Rows.SetExpanded(Path, true);
            }
            // A larger count would mean that the filter lets through rows the walk did not find.
            EXPECT_EQ(Rows.Count(), Row);
        }
    }
}

TEST(ModelExplorer, ShowsItsRowsAgainAfterItWasPaintedWhileResultsWereRead)
{
    TExplored Sample(skFooting);
    TModelExplorer Explorer(Sample.States, Sample.Project);
    Explorer.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&Explorer));
    // Reads the pixels on the screen. QWidget::grab would paint the widget anew and so hide what
    // was left standing there.
    const auto Seen = [&] { return Explorer.screen()->grabWindow(Explorer.winId()).toImage(); };
    QImage Rows, Blank;
    // Stores the new picture and compares it with the one before, so the wait ends when two in a
    // row are equal. The first round compares with a null image.
    ASSERT_TRUE(QTest::qWaitFor([&] { return std::exchange(Rows, Seen()) == Rows; }));
    // repaint draws at once, without the event loop, and so falls in the middle of reading the
    // results.
    ASSERT_TRUE(Sample.Project.PrepareResultData(std::array{ctSigxxE}, [&](double, const QString&) {
        Explorer.viewport()->repaint();
        Blank = Seen();
        return true;
    }));
    // A null image would mean that the callback was not reached.
    EXPECT_FALSE(Blank.isNull() || Blank == Rows);
    EXPECT_TRUE(QTest::qWaitFor([&] { return Seen() == Rows; }));
}

TEST(ModelExplorer, CheckBoxAndMenuSetVisibilityAndTheTreeFollowsThePhase)
{
    TExplored Sample(skFooting);
    TFrmPartialGeometryDialog Panel(nullptr, Sample.States, Sample.Project);
    Panel.resize(250, 600);
    Panel.show();
    TModelExplorer& Tree = Panel.ModelExplorer();
    auto* Filter = Panel.findChild<QLineEdit*>("edtFilter");
    QTest::keyClicks(Filter, "soil element 1");
    QTest::keyClick(Filter, Qt::Key_Return);
    const TEntity First = Tree.SelectedEntity();
    // F3 goes on to the next match, so the selection has to leave the one that Return found.
    QTest::keyClick(Filter, Qt::Key_F3);
    const TEntity Element = Tree.SelectedEntity();
    ASSERT_NE(Element, First);
    EXPECT_TRUE(Element.Description().startsWith("Soil element 1"));
    EXPECT_TRUE(Panel.findChild<QLabel*>("lblMatchCount")->isVisible());
    QTest::keyClick(Filter, Qt::Key_Down);
    EXPECT_EQ(Panel.focusWidget(), &Tree);

    // sendEvent returns after the handler has run, so the menu can be looked up right away. It is
    // closed again to let the next request start afresh.
    const auto OfferedAt = [&](const QPoint& Point) {
        QContextMenuEvent Request(QContextMenuEvent::Mouse, Point, Tree.viewport()->mapToGlobal(Point));
        QApplication::sendEvent(Tree.viewport(), &Request);
        auto* Menu = Panel.findChild<QMenu*>("ppmModelExplorer");
        QStringList Texts;
        for (const QAction* Item : Menu->actions())
            if (Item->isVisible() && !Item->isSeparator())
                Texts << Item->text();
        Menu->close();
        return Texts.join(',').toStdString();
    };
    const QPoint Box = Tree.SelectedCheckBox().center();
    EXPECT_EQ(OfferedAt(Box), "Show,Hide,Show all,Hide all");
    // The click hides the element by hand, after which the menu offers Automatic in place of Hide.
    // The space bar then switches the same element on again.
    QTest::mouseClick(Tree.viewport(), Qt::LeftButton, {}, Box);
    EXPECT_FALSE(Sample.States.Visibilities.GetState(Element));
    EXPECT_EQ(OfferedAt(Box), "Show,Automatic,Show all,Hide all");
    QTest::keyClick(&Tree, Qt::Key_Space);
    EXPECT_TRUE(Sample.States.Visibilities.GetState(Element));
    EXPECT_TRUE(Sample.States.AutomaticStates.GetState(Element));
    // The panel was sized to a height of 600, so 5000 lies far below the rows and the entries for
    // a single entity drop out.
    EXPECT_EQ(OfferedAt({20, 5000}), "Show all,Hide all");

    const int RowCount = Tree.Rows().Count();
    ASSERT_EQ(Sample.Project.SetPhase(0), ceNone);
    Tree.grab(); // the old tree must not be read
    Sample.States.OnStepChanged();
    EXPECT_TRUE(Tree.IsReady());
    EXPECT_EQ(Tree.Rows().Count(), RowCount) << "filter and expansion stay";
}

TEST(ModelExplorer, ASecondClickOnARowThatIsSeenInPartMeansTheSameRow)
{
    TExplored Sample(skFooting);
    TModelExplorer Explorer(Sample.States, Sample.Project);
    Explorer.SetFilter("soil element 1"); // opens its cluster
    const int RowHeight = Explorer.SelectedCheckBox().height();
    // Room for about five and a half rows. At a row height of 20 this is 110 pixels, and the click
    // at 21 / 4 rows lands at 105, in the visible part of the sixth row. If the first click
    // scrolled that row into full view, the second would hit another one.
    Explorer.resize(400, RowHeight * 11 / 2);
    Explorer.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&Explorer));
    const QPoint Box(Explorer.SelectedCheckBox().center().x(), RowHeight * 21 / 4);
    const auto Click = [&] {
        QTest::mouseClick(Explorer.viewport(), Qt::LeftButton, {}, Box);
        return Explorer.SelectedEntity();
    };
    const TEntity Element = Click();
    EXPECT_FALSE(Sample.States.Visibilities.GetState(Element));
    EXPECT_EQ(Click(), Element);
    EXPECT_TRUE(Sample.States.Visibilities.GetState(Element));
    // Moving on with the keyboard, unlike clicking, does scroll.
    QTest::keyClick(&Explorer, Qt::Key_Down);
    EXPECT_GT(Explorer.verticalScrollBar()->value(), 0);
}

TEST(ModelExplorer, ANarrowTreeScrollsToItsMatchAndComesToRest)
{
    TExplored Sample(skFooting);
    TModelExplorer Explorer(Sample.States, Sample.Project);
    Explorer.resize(120, 400);
    Explorer.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&Explorer));
    Explorer.SetFilter("element 12");
    // Gives the event loop sixteen short turns, about 48 ms together, so that layout work put off
    // by one turn can be done in a later one.
    const auto Settle = [] {
        for (int Round = 0; Round < 16; ++Round)
            QTest::qWait(3);
    };
    Settle();
    const QScrollBar* Bar = Explorer.horizontalScrollBar();
    EXPECT_GT(Bar->value(), 0) << "The number of the match is cut off.";
    // Scrolling to the end of the text must not push the check box out at the left.
    EXPECT_GE(Explorer.SelectedCheckBox().left(), 0);

    // The spy starts after the first settling, so the changes made while the filter was applied do
    // not count.
    const QSignalSpy Changes(Bar, &QScrollBar::rangeChanged);
    Settle();
    EXPECT_TRUE(Bar->isVisible());
    EXPECT_EQ(Changes.count(), 0) << "The scroll bar keeps coming and going.";
}
