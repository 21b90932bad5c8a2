/*
 * Drives the table grid, its search and filter dialogs and the tree views as a user would, with
 * synthetic mouse, key, wheel and menu events, and then checks selection, row order, clipboard,
 * pixels and written files. Fixture tests start with Show, which fills the grid's own table
 * manager from sample rows, three for an element, and waits until the window is active. Grid rows
 * count the header as row 0, while RowsOf and SetRowVisible use data rows from 0, so grid row 4 is
 * data row 3 in an unsorted, unfiltered table. A modal dialog blocks the call that opens it, so
 * its answer must be arranged beforehand, through WithDialog, TModalUser or a timer.
 */
#include "widgets/grid/TableGrid.h"
#include "printing/PdfPrintJob.h"
#include "support/ModalUser.h"
#include "support/PdfText.h"
#include "support/SampleTables.h"
#include "support/SampleTrees.h"
#include "tablekit/paint/TableGraphics.h"
#include "widgets/SvkLabel.h"
#include "widgets/grid/FilterForm.h"
#include "widgets/grid/GridProgress.h"
#include "widgets/grid/TableSearchForm.h"
#include "widgets/print/PrintCopyDialog.h"
#include "widgets/print/Printing.h"
#include "widgets/tree/InfoTree.h"
#include "widgets/tree/TreeDataForm.h"

#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QListWidget>
#include <QMenu>
#include <QMessageBox>
#include <QProgressDialog>
#include <QPushButton>
#include <QScrollBar>
#include <QTabWidget>
#include <QTemporaryDir>
#include <QTest>

#include <gmock/gmock.h>

// GoogleTest finds this overload through the namespace of its argument, so it must stay outside
// the unnamed namespace. Failed comparisons of selections then show columns and rows instead of
// raw bytes.
void PrintTo(const TGridRect& Rect, std::ostream* Stream)
{
    *Stream << "columns " << Rect.Left << "-" << Rect.Right << ", rows " << Rect.Top << "-" << Rect.Bottom;
}

namespace {

using testing::ElementsAre;
using enum TSampleNodeTable::TListColumn;

// Runs Open, and Use on the first modal window that it shows, which is then closed.
void WithDialog(const std::function<void()>& Open, const std::function<void(QWidget&)>& Use)
{
    QTimer Timer;
    // Open blocks inside the dialog's own event loop, which still serves timers. With an interval
    // of 0 the check runs on each pass of that loop until a modal window exists.
    QObject::connect(&Timer, &QTimer::timeout, [&] {
        // Use may destroy the dialog, for instance together with the grid that owns it, so the
        // pointer must become null by itself before the check that follows.
        if (const QPointer<QWidget> Dialog = QApplication::activeModalWidget()) {
            // Stopping before Use keeps this handler from running again when Use handles events
            // itself. It also records that a dialog was seen.
            Timer.stop();
            Use(*Dialog);
            if (Dialog && Dialog->isVisible())
                Dialog->close();
        }
    });
    Timer.start(0);
    Open();
    // The timer is stopped only by a dialog, so one that is still active means Open returned
    // without showing any.
    EXPECT_FALSE(Timer.isActive()) << "no dialog opened";
}

void Press(QWidget& Dialog, const char* Button)
{
    QTest::mouseClick(Dialog.findChild<QPushButton*>(Button), Qt::LeftButton);
}

// Selects the old text first, so the typed characters replace it rather than being added to it.
void Type(QWidget& Parent, const char* Edit, const char* Text)
{
    Parent.findChild<QLineEdit*>(Edit)->selectAll();
    QTest::keyClicks(Parent.findChild<QLineEdit*>(Edit), Text);
}

// A lookup that starts at the shown page cannot find a child of the same name on another tab.
QWidget& Page(QWidget& Dialog)
{
    return *Dialog.findChild<QTabWidget*>()->currentWidget();
}

class TableGrid : public testing::Test
{
protected:
    // Shows 3 * Elements data rows, so Show(20) gives grid rows 1 to 60, with column 7 as the last
    // one. A test may call it again to swap the table under the same grid.
    void Show(int Elements)
    {
        // The old columns go before the assignment below destroys the rows they were filled from.
        Table.Reset();
        Rows = std::make_unique<TSampleNodeTable>(Elements, 3);
        Rows->Fill(Table, 2);
        Grid.Initialize(true);
        Grid.resize(900, 400);
        Grid.show();
        Grid.activateWindow();
        // A failed ASSERT leaves only this function, not the test that called it. Key events and
        // focus need the active window.
        ASSERT_TRUE(QTest::qWaitForWindowActive(&Grid));
        QApplication::processEvents();
    }
    // The delay is static and so shared by all tests; one that sets it to 0 must not affect those
    // that run after it.
    void TearDown() override { TGridProgress::DelayMilliseconds = 500; }

    // The centre of a cell in viewport coordinates, which is why the mouse helpers send their
    // events to the viewport and not to the grid.
    QPoint At(int Col, int Row) const { return Grid.CellRect({Col, Row}).center(); }
    QPoint Arrow(int Col) const
    {
        return TTableGraphics::GetSortArrowRect(Grid.CellRect({Col, 0}), 1).center();
    }
    void Click(QPoint Point, Qt::KeyboardModifiers Keys = {})
    {
        QTest::mouseClick(Grid.viewport(), Qt::LeftButton, Keys, Point);
    }
    void Drag(QPoint From, QPoint To)
    {
        QTest::mousePress(Grid.viewport(), Qt::LeftButton, {}, From);
        QTest::mouseMove(Grid.viewport(), To);
        QTest::mouseRelease(Grid.viewport(), Qt::LeftButton, {}, To);
    }
    void Key(Qt::Key Code, Qt::KeyboardModifiers Keys = {}) { QTest::keyClick(&Grid, Code, Keys); }
    // Positive notches turn the wheel towards the user, that is, down the table, for which Qt uses
    // negative angles: one notch is -120.
    void Wheel(int Notches)
    {
        QWheelEvent Event({}, {}, {}, {0, -120 * Notches}, {}, {}, Qt::NoScrollPhase, false);
        QApplication::sendEvent(Grid.viewport(), &Event);
    }
    // Returns null if the grid opens no menu. The menu must open without an event loop of its own,
    // or sendEvent would not return while it is still shown.
    QWidget* OpenPopup(int Col, int Row)
    {
        QContextMenuEvent Event(QContextMenuEvent::Mouse, At(Col, Row), Grid.mapToGlobal(At(Col, Row)));
        QApplication::sendEvent(Grid.viewport(), &Event);
        return QApplication::activePopupWidget();
    }
    // Chooses an item of a cell's popup menu; false if the menu has none of that name.
    bool Choose(int Col, int Row, const char* Name)
    {
        QWidget* Menu = OpenPopup(Col, Row);
        // A guarded pointer, since the item may be deleted with its menu. If that happens on
        // closing, nothing is triggered and the result is false, as for a missing item.
        const QPointer Item = Menu->findChild<QAction*>(Name);
        Menu->close();
        // The menu must survive the events that a long command handles.
        QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        if (Item)
            Item->trigger();
        // Delivers what the command has posted to the grid, so that the caller checks the finished
        // state.
        QApplication::sendPostedEvents(&Grid);
        return Item;
    }
    // Scans the picture of the header cell with a single index: in a picture 50 pixels wide, pixel
    // 120 is x 20, y 2. The limits on red and green let slightly blended edge pixels count as
    // well.
    bool HasRed(int Col)
    {
        const QImage Header = Grid.viewport()->grab(Grid.CellRect({Col, 0})).toImage();
        for (int Pixel = 0; Pixel < Header.width() * Header.height(); ++Pixel)
            if (const QColor Color = Header.pixelColor(Pixel % Header.width(), Pixel / Header.width());
                Color.red() > 230 && Color.green() < 40)
                return true;
        return false;
    }
    TColumn& Column(int Index) { return *Table.ColumnList()[Index]; }

    // Members are destroyed in reverse order, so Rows outlives the grid and the table that was
    // filled from it. Table refers into Grid and has to be declared after it.
    std::unique_ptr<TSampleNodeTable> Rows;
    TTableGrid Grid;
    TTableManager& Table = Grid.TableManager();
};

TEST_F(TableGrid, KeysReachBothEndsOfHundredsOfMillionsOfRows)
{
    Show(100'000'000);
    EXPECT_EQ(Grid.Selection(), (TGridRect{Ux, 1, Ux, 1}));
    // Ux is the first column behind the fixed ones and row 1 the first below the header, so
    // neither key may move the cell.
    Key(Qt::Key_Left);
    Key(Qt::Key_Up);
    // A page is the number of wholly visible rows: from row 1 the top row becomes 1 +
    // VisibleRowCount, and the current cell goes with it.
    Key(Qt::Key_PageDown);
    EXPECT_EQ(Grid.Col(), Ux);
    EXPECT_EQ(Grid.TopRow(), 1 + Grid.VisibleRowCount());
    EXPECT_EQ(Grid.Row(), Grid.TopRow());

    Key(Qt::Key_End, Qt::ControlModifier);
    // Row 300'000'000 is the last, so Down does nothing. The two shifted keys then extend the
    // selection by one row and one column from that corner.
    Key(Qt::Key_Down);
    Key(Qt::Key_Up, Qt::ShiftModifier);
    Key(Qt::Key_Left, Qt::ShiftModifier);
    EXPECT_EQ(Grid.Selection(), (TGridRect{6, 299'999'999, 7, 300'000'000}));
    EXPECT_EQ(Grid.MouseCoord(At(7, 300'000'000)), (TGridCoord{7, 300'000'000}));
    Grid.viewport()->repaint();
    // The bound is tiny beside 300 million rows: showing, paging and painting may read only a
    // small part of the table.
    EXPECT_LT(Rows->CellsRead, 50'000);

    // Everything marked is too much to copy, so the key must end in a message instead of a text of
    // 300 million lines.
    Key(Qt::Key_A, Qt::ControlModifier);
    WithDialog(
        [&] { Key(Qt::Key_C, Qt::ControlModifier); },
        [](QWidget& Box) { EXPECT_TRUE(static_cast<QMessageBox&>(Box).text().contains("clipboard")); });
}

TEST_F(TableGrid, MouseSelectsCellsColumnsAndRows)
{
    Show(20);
    // The drag runs up and to the left, yet the selection comes out ordered, with Left <= Right
    // and Top <= Bottom.
    Drag(At(6, 5), At(Stress, 2));
    EXPECT_EQ(Grid.Selection(), (TGridRect{Stress, 2, 6, 5}));
    // A notch moves the marked block by one row while the view scrolls by the system's number of
    // lines.
    Wheel(1);
    EXPECT_EQ(Grid.Selection(), (TGridRect{Stress, 3, 6, 6}));
    EXPECT_EQ(Grid.TopRow(), 1 + QApplication::wheelScrollLines());
    // Five rows up from row 3 would pass the header, so the block stops at row 1 and keeps its
    // height of four rows.
    Wheel(-5);
    EXPECT_EQ(Grid.Selection(), (TGridRect{Stress, 1, 6, 4}));

    Click(At(Stress, 0));
    Click(At(7, 0), Qt::ShiftModifier);
    EXPECT_EQ(Grid.Selection(), (TGridRect{Stress, 1, 7, 60}));
    // A shift click on a header widens the marked range and does not measure from the first click:
    // Stress to 7 together with Ux gives Ux to 7. The side clicked last then moves with the
    // shifted arrow keys.
    Click(At(Ux, 0), Qt::ShiftModifier);
    EXPECT_EQ(Grid.Selection(), (TGridRect{Ux, 1, 7, 60}));
    Key(Qt::Key_Right, Qt::ShiftModifier);
    EXPECT_EQ(Grid.Selection(), (TGridRect{Stress, 1, 7, 60}));
    // Clicks in the fixed columns mark whole rows, from Ux to the last column, and a shift click
    // widens them in the same way: rows 4 to 7 and then row 2 give 2 to 7.
    Click(At(Node, 4));
    Click(At(Node, 7), Qt::ShiftModifier);
    Click(At(Element, 2), Qt::ShiftModifier);
    EXPECT_EQ(Grid.Selection(), (TGridRect{Ux, 2, 7, 7}));
    Key(Qt::Key_Up, Qt::ShiftModifier);
    EXPECT_EQ(Grid.Selection(), (TGridRect{Ux, 1, 7, 7}));

    Click(At(Ux, 2));
    // Scrolling by 30 makes row 31 the top one and takes the current cell along to keep it in
    // view. The shift click still extends from row 2, where the user clicked.
    Grid.verticalScrollBar()->setValue(30);
    EXPECT_EQ(Grid.Row(), 31);
    Click(At(Ux, 33), Qt::ShiftModifier);
    EXPECT_EQ(Grid.Selection(), (TGridRect{Ux, 2, Ux, 33}));
}

// Another phase has other rows, another quantity other columns, and a filter may hide all for a while.
TEST_F(TableGrid, WhatIsMarkedToTheEndsStaysSoWhenTheTableChanges)
{
    Show(1);
    struct TSize
    {
        int Rows, LastCol;
    };
    // Marked is set on a table of the first size, the other sizes follow in turn, and Expected is
    // what must be marked after the last one.
    const struct
    {
        TGridRect Marked, Expected;
        std::vector<TSize> Sizes;
    } Cases[] = {{{Ux, 1, 7, 60}, {Ux, 1, 7, 99}, {{60, 7}, {99, 7}}}, // all
                 {{Ux, 1, 7, 60}, {Ux, 1, 7, 99}, {{60, 7}, {0, 7}, {1, 7}, {99, 7}}},
                 {{Ux, 1, 7, 60}, {Ux, 1, 9, 12}, {{60, 7}, {12, 9}}},
                 {{Ux, 1, 7, 60}, {Ux, 1, 5, 99}, {{60, 7}, {99, 5}}},
                 {{Ux, 1, 7, 1}, {Ux, 1, 7, 99}, {{1, 7}, {99, 7}}},
                 {{Stress, 1, Stress, 60}, {Stress, 1, Stress, 99}, {{60, 7}, {0, 7}, {99, 9}}}, // a column
                 {{Stress, 1, 6, 59}, {Stress, 1, 6, 59}, {{60, 7}, {99, 9}}},                   // a block
                 {{Stress, 1, 6, 59}, {Stress, 1, Stress, 1}, {{60, 7}, {0, 7}, {99, 7}}},
                 {{Stress, 1, 6, 1}, {Stress, 1, 6, 1}, {{1, 7}, {99, 7}}},
                 {{Stress, 1, Stress, 1}, {Stress, 1, Stress, 1}, {{1, 7}, {0, 7}, {99, 7}}}, // a cell
                 {{Stress, 60, Stress, 60}, {Stress, 1, Stress, 1}, {{60, 7}, {0, 7}, {99, 7}}}};
    for (const auto& Case : Cases) {
        const auto& [Marked, Expected, Sizes] = Case;
        // This table has one row for each element, so Size.Rows is the row count itself. Stress is
        // column 5, so a LastCol of 9 asks for four further columns.
        const auto Fill = [&](TSize Size) {
            Table.Reset();
            Rows = std::make_unique<TSampleNodeTable>(Size.Rows, 1);
            Rows->Fill(Table, Size.LastCol - Stress);
            Grid.Initialize();
        };
        Fill(Sizes.front());
        Grid.SetSelection(Marked);
        // The first size is skipped, since the selection was made on it. Sizes between the first
        // and the last, such as 0 rows, must not make the grid forget that all or a whole column
        // was marked.
        std::for_each(Sizes.begin() + 1, Sizes.end(), Fill);
        EXPECT_EQ(Grid.Selection(), Expected) << "case " << &Case - Cases;
        EXPECT_TRUE(Grid.Selection().Contains({Grid.Col(), Grid.Row()}));
        Key(Qt::Key_C, Qt::ControlModifier);
        // The copy has one header line and one line for each marked row, each with its line end:
        // rows 1 to 99 give 100.
        EXPECT_EQ(QApplication::clipboard()->text().count('\n'), 2 + Expected.Bottom - Expected.Top);
    }
}

TEST_F(TableGrid, TheCellThatIsLeftOfABlockIsInView)
{
    Show(40);
    Grid.SetSelection({Ux, 50, Ux, 110});
    Grid.verticalScrollBar()->setValue(100);
    const auto Hide = [this](int First, int End) {
        for (int Row = First; Row < End; ++Row)
            Table.SetRowVisible(Row, false);
        Grid.Initialize();
    };
    // Data rows 90 to 119 are the end of the 120, so the view must move up. Nothing is left of the
    // part of the block that was in view, and the selection shrinks to one cell in the new top row
    // rather than jumping to row 50.
    Hide(90, 120);
    EXPECT_GT(Grid.TopRow(), 50);
    EXPECT_EQ(Grid.Selection(), (TGridRect{Ux, Grid.TopRow(), Ux, Grid.TopRow()}));
    // No data row is visible any more, so only the header's row 0 is left for the current cell.
    Hide(0, 90);
    EXPECT_EQ(Grid.Row(), 0);
}

TEST_F(TableGrid, ColumnsMoveResizeAndFitButStayBehindTheFixedOnes)
{
    Show(20);
    // Columns 0 to 3 are fixed. A column dropped on one of them lands in the first free place,
    // position 4, and a fixed column cannot be dragged away.
    Drag(At(6, 0), At(Element, 0));
    EXPECT_THAT(Table.ColumnMap(), ElementsAre(0, 1, 2, 3, 6, 4, 5, 7));
    Drag(At(Node, 0), At(7, 0));
    EXPECT_THAT(Table.ColumnMap(), ElementsAre(0, 1, 2, 3, 6, 4, 5, 7));

    const int Fitted = Column(Element).Width;
    // Computed anew at each call, because the edge moves with the width.
    const auto Edge = [&] { return QPoint(Grid.CellRect({Element, 0}).right(), 35); };
    Drag(Edge(), Edge() + QPoint(40, 0));
    EXPECT_EQ(Column(Element).Width, Fitted + 40);
    // Material is a hidden column of width 0, and resizing its neighbours must not bring it into
    // view.
    EXPECT_EQ(Column(Material).Width, 0);
    QTest::mouseDClick(Grid.viewport(), Qt::LeftButton, {}, At(Element, 0));
    EXPECT_EQ(Column(Element).Width, Fitted);
}

TEST_F(TableGrid, ArrowsSortAndTheLastOneClickedIsRed)
{
    Show(3);
    Click(Arrow(Ux));
    Click(Arrow(Ux));
    EXPECT_EQ(RowsOf(Table).front(), 6);
    EXPECT_TRUE(HasRed(Ux));
    Click(Arrow(Local));
    // The rows are grouped by local node, and inside each group they keep the descending order by
    // Ux from before: 6, 3, 0 are the first nodes of their elements, then come the second and the
    // third ones.
    EXPECT_THAT(RowsOf(Table), ElementsAre(6, 3, 0, 4, 1, 7, 5, 2, 8));
    EXPECT_TRUE(HasRed(Local) && !HasRed(Ux));
    // Stress falls by 2500 from row to row here, so descending order is the original order of the
    // nine rows.
    Grid.SortByColumn(Stress, false);
    EXPECT_THAT(RowsOf(Table), ElementsAre(0, 1, 2, 3, 4, 5, 6, 7, 8));
}

TEST_F(TableGrid, GroupLinesRunThroughTheColumnsToTheRight)
{
    Show(3);
    Column(7).ColumnFormatter = TDefaultColumnFormatter();
    Column(Local).ColumnFormatter = TDefaultColumnFormatter(); // its own lines are all full
    const QImage Picture = Grid.viewport()->grab().toImage();
    QString Lines;
    // Samples the bottom pixel line of each row in the last column. With three nodes for an
    // element, each third line must be a black group line.
    for (int Row = 1; Row <= 9; ++Row)
        Lines +=
            Picture.pixelColor(At(7, Row).x(), Grid.CellRect({7, Row}).bottom()) == Qt::black ? '=' : '-';
    EXPECT_EQ(Lines, "--=--=--=");
}

TEST_F(TableGrid, PopupFormatsTheSelectedColumnsAndCopyKeepsAllDigits)
{
    Show(3);
    Drag(At(Ux, 2), At(6, 2));
    // Stress lies inside the marked columns 4 to 6, so all three get the factor, although the menu
    // was opened in another row. Column 7 lies outside them, and its command changes that column
    // alone.
    ASSERT_TRUE(Choose(Stress, 1, "mnuFactor6"));
    ASSERT_TRUE(Choose(7, 0, "mnuAlignRight"));
    for (const int Col : {4, 5, 6, 7}) {
        EXPECT_EQ(Column(Col).ColumnFormatter.DoubleExpFactor(), Col < 7 ? 6 : 0);
        EXPECT_EQ(Column(Col).ColumnFormatter.HeaderJustify, Col < 7 ? jfCenter : jfRight);
    }
    ASSERT_TRUE(Choose(7, 1, "mnuScientific"));
    // The menu offers only what suits the column: no factor once it is scientific, and no decimals
    // for node numbers.
    EXPECT_FALSE(Choose(7, 1, "mnuFactor3"));
    EXPECT_FALSE(Choose(Node, 1, "mnuDecimal"));

    // The window's menu has the same key.
    QAction WindowCopy;
    // Qt asks the focused widget before it runs a shortcut. The grid has to claim the key then, or
    // the window's action would take it and nothing would be copied.
    WindowCopy.setShortcut(QKeySequence::Copy);
    Grid.addAction(&WindowCopy);
    Click(At(Stress, 4));
    Key(Qt::Key_C, Qt::ControlModifier);
    // Everything after the header line. Grid row 4 is data row 3, whose stress is -7500; the
    // factor 6 changes its display but not the copied digits.
    EXPECT_EQ(QApplication::clipboard()->text().section("\r\n", 1),
              "       El. 2\t   3\t           1\t-7.50000000000000E+003\r\n");
}

TEST_F(TableGrid, PopupCopiesTheClickedCellOrTheMarkedBlock)
{
    Show(20);
    // The first row that is no longer wholly visible. Selecting it in the usual way would scroll
    // the table under the open menu.
    const int CutRow = Grid.TopRow() + Grid.VisibleRowCount();
    ASSERT_TRUE(Grid.viewport()->rect().contains(At(Stress, CutRow)));
    const auto CopiedStress = [&](TGridCoord Cell) {
        EXPECT_TRUE(Choose(Cell.Col, Cell.Row, "mnuCopy"));
        // The text ends with a line break, so its last section is empty and the one before it is
        // the last copied row. Its last field is the stress.
        return QApplication::clipboard()->text().section("\r\n", -2, -2).section('\t', -1).toDouble();
    };
    // Node numbers are part of each copy, beside the marked column.
    for (const TGridCoord Cell : {TGridCoord{Stress, 6}, {Stress, CutRow}, {Node, 8}}) {
        // Stress repeats every 11 rows: grid row 8 is data row 7, which gives -17500.
        EXPECT_EQ(CopiedStress(Cell), -2500.0 * ((Cell.Row - 1) % 11)) << "row " << Cell.Row;
        EXPECT_EQ(Grid.TopRow(), 1) << "The menu stands beside another row.";
    }
    Drag(At(Ux, 2), At(Stress, 3));
    // The clicked cell lies outside the block, yet the block is copied and stays marked. Its last
    // row is 3, hence -5000.
    EXPECT_EQ(CopiedStress({6, 5}), -2500.0 * 2);
    EXPECT_EQ(Grid.Selection(), (TGridRect{Ux, 2, Stress, 3}));

    const QPoint Place = Grid.viewport()->mapTo(&Grid, At(Ux, 2));
    // Sent to the window and not to the viewport, so that Qt itself tracks the pressed button and
    // decides which widget gets the release.
    QTest::mousePress(Grid.windowHandle(), Qt::LeftButton, {}, Place);
    EXPECT_FALSE(OpenPopup(Ux, 2)) << "It would take the release, and the drag never end.";
    QDialog Dialog(&Grid); // opened by a key meanwhile, it takes the release
    Dialog.setModal(true);
    Dialog.show();
    QTest::mouseRelease(Grid.windowHandle(), Qt::LeftButton, {}, Place);
    Dialog.close();
    // The grid never saw the release, but it must not believe in a drag for ever: the menu has to
    // open again.
    QWidget* Menu = OpenPopup(Ux, 2);
    ASSERT_TRUE(Menu);
    Menu->close();
}

TEST_F(TableGrid, SearchFindsTheValueAsShownAlsoInTheNextRow)
{
    Show(20);
    Click(At(Stress, 1));
    WithDialog([&] { Key(Qt::Key_F, Qt::ControlModifier); },
               [](QWidget& Dialog) {
                   // The column shows its values in units of 10^3, so -2.5 stands for -2500. That
                   // is in row 2 and, 11 rows later, in row 13, where F3 goes.
                   Type(Dialog, "edtSearch", "-2.5");
                   QTest::keyClick(&Dialog, Qt::Key_Return);
               });
    EXPECT_EQ(Grid.Row(), 2);
    Key(Qt::Key_F3);
    EXPECT_EQ(Grid.Row(), 13);
    // Goes to the smallest value, -25000, first found in data row 10.
    Key(Qt::Key_N, Qt::ControlModifier);
    EXPECT_EQ(Grid.Row(), 11);
    WithDialog([&] { Grid.FindValue(); }, [](QWidget& Dialog) { Press(Dialog, "btnMax"); });
    // The largest value, 0, occurs several times; the first row with it is taken.
    EXPECT_EQ(Grid.Row(), 1);

    WithDialog([&] { Choose(Ux, 1, "mnuFindDefault"); },
               [](QWidget& Dialog) {
                   EXPECT_EQ(Dialog.windowTitle(), "Find soil element");
                   Type(Dialog, "edtSearch", "18");
                   Press(Dialog, "btnSearch");
               });
    // Element 18 starts at grid row 17 * 3 + 1 = 52. The whole row is marked, and it must have
    // been scrolled into view.
    EXPECT_EQ(Grid.Selection(), (TGridRect{Ux, 52, 7, 52}));
    EXPECT_FALSE(Grid.CellRect({Ux, 52}).isEmpty());
    Show(2);
    Key(Qt::Key_F3); // the searched column is gone
    EXPECT_EQ(Grid.Row(), 1);
}

TEST_F(TableGrid, FilterDialogAppliesOnlyItsShownTabAlsoOfAHiddenColumn)
{
    Show(4);
    Rows->CellsRead = 0;
    // Painting would read cells too and spoil the count.
    Grid.setUpdatesEnabled(false);
    WithDialog([&] { Choose(Stress, 1, "mnuFilter"); },
               [&](QWidget& Dialog) {
                   EXPECT_EQ(Page(Dialog).findChild<TSvkLabel*>("lblMinValue")->Caption(),
                             "-25.00*10^3# kN/m^2#");
                   // The tabs stand in the order of the columns, hidden ones included, so a column
                   // number serves as a tab index.
                   Dialog.findChild<QTabWidget*>()->setCurrentIndex(Material);
                   Page(Dialog).findChild<QListWidget*>()->item(0)->setCheckState(Qt::Unchecked);
                   Press(Dialog, "btnApply");
               });
    // Without the first material only the elements 2 and 4 remain. The Stress tab, which was open
    // first, must not have been applied as well.
    EXPECT_THAT(RowsOf(Table), ElementsAre(3, 4, 5, 9, 10, 11));
    EXPECT_EQ(Rows->CellsRead, 0) << "a tab that was never shown needs no extremes";
    Grid.setUpdatesEnabled(true);

    Grid.SelectCell(Ux, 6);
    WithDialog([&] { Grid.Filter(); },
               [](QWidget& Dialog) {
                   Type(Page(Dialog), "edtCompareValue", "1");
                   Press(Dialog, "btnApply");
               });
    // Only the header is left, as the grid counts it as a row. The keys, wheel and clicks below
    // must all cope with a table without visible rows.
    EXPECT_EQ(Grid.RowCount(), 1);
    for (const Qt::Key Code : {Qt::Key_Down, Qt::Key_End, Qt::Key_M, Qt::Key_A, Qt::Key_C})
        Key(Code, Qt::ControlModifier);
    Wheel(1);
    Click(Arrow(Ux));
    Click(At(Ux, 0));
    Grid.viewport()->repaint();
    WithDialog([&] { Grid.Filter(); },
               [](QWidget& Dialog) {
                   EXPECT_TRUE(Page(Dialog).findChild<TSvkLabel*>("lblMinValue")->Caption().startsWith("0 "))
                       << "the value of a hidden row";
                   Press(Dialog, "btnEnableAll");
               });
    EXPECT_EQ(Grid.RowCount(), 13);
    EXPECT_EQ(Grid.Row(), 1);
}

TEST_F(TableGrid, FiltersKeepTheOrderThatTheArrowsShow)
{
    Show(4);
    Click(Arrow(Ux));
    Click(Arrow(Ux));
    // Compares neighbouring rows by their Ux value, in the order in which the table shows them.
    // Filtering and showing all again both rebuild that order, and neither may lose the sorting.
    const auto ExpectDescending = [&](std::size_t Count) {
        const std::vector<int> Rows = RowsOf(Table);
        EXPECT_EQ(Rows.size(), Count);
        EXPECT_TRUE(std::ranges::is_sorted(
            Rows, std::greater(), [&](int Row) { return Table.ColumnList()[Ux]->GetAsDouble(Row); }));
    };
    WithDialog([&] { Grid.Filter(); },
               [](QWidget& Dialog) {
                   Dialog.findChild<QTabWidget*>()->setCurrentIndex(Material);
                   Page(Dialog).findChild<QListWidget*>()->item(0)->setCheckState(Qt::Unchecked);
                   Press(Dialog, "btnApply");
               });
    ExpectDescending(6);
    WithDialog([&] { Grid.Filter(); }, [](QWidget& Dialog) { Press(Dialog, "btnEnableAll"); });
    ExpectDescending(12);
}

TEST_F(TableGrid, NoCellIsReadWhileLoadingAndRunningWorkStops)
{
    Show(50'000);
    // Until loading ends, painting, sorting, searching, copying and Initialize must leave the
    // cells alone, and the column widths must survive.
    Grid.SetLoading(true);
    Rows->CellsRead = 0;
    Grid.viewport()->repaint();
    Click(Arrow(Ux));
    Key(Qt::Key_M, Qt::ControlModifier);
    Key(Qt::Key_C, Qt::ControlModifier);
    const int Width = Column(FirstNoise).Width;
    Grid.Initialize();
    EXPECT_EQ(Rows->CellsRead, 0);
    Grid.SetLoading(false);
    EXPECT_EQ(Column(FirstNoise).Width, Width);

    const QTemporaryDir Folder;
    const QString File = Folder.filePath("t.txt");
    // Without the delay the progress dialog appears even for quick work, so there is one to
    // cancel.
    TGridProgress::DelayMilliseconds = 0;
    const auto Cancel = [](QWidget& Dialog) {
        QTest::mouseClick(Dialog.findChild<QPushButton*>(), Qt::LeftButton);
    };
    WithDialog([&] { EXPECT_FALSE(Grid.ExportToFile(false, File)); }, Cancel);
    WithDialog([&] { Click(Arrow(Ux)); }, Cancel);
    // A cancelled sort must leave no trace in the sort list, or the arrows would show an order
    // that the rows do not have.
    EXPECT_TRUE(Table.ColumnSortRecList.empty());
    TPdfPrintJob Job(Folder.filePath("t.pdf"));
    Job.SetOrientation(QPageLayout::Landscape); // else it asks
    const auto Print = [&] {
        EXPECT_THROW(Grid.OutputToPrinter(Job, &TPrintJob::PageRect), EPrintCancelled);
    };
    WithDialog(Print, [](QWidget& Question) { TModalUser::Click(Question, "Cancel"); }); // over 20 pages
    // With 200 rows left the job is short enough to start without the question, so the window to
    // cancel is the progress dialog.
    for (int Row = 200; Row < Table.AllRowCount(); ++Row)
        Table.SetRowVisible(Row, false);
    // SetRowVisible only marks rows; the map of visible rows has to be rebuilt for that to count.
    Table.CreateRowMap();
    WithDialog(Print, Cancel);
    Table.ShowAllRows();

    TModalUser User;
    // The table is emptied from within the running export, which has to notice this, stop with a
    // message and remove its unfinished file.
    WithDialog([&] { EXPECT_FALSE(Grid.ExportToFile(false, File)); }, [&](QWidget&) { Table.Reset(); });
    EXPECT_FALSE(QFile::exists(File));
    EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("table changed"));
    Grid.viewport()->repaint(); // no columns
    Key(Qt::Key_Down);
    // The folder does not exist, so the file cannot be opened; the message must name it.
    EXPECT_FALSE(Grid.ExportToFile(false, Folder.filePath("no/t.txt")));
    EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("t.txt"));
}

TEST_F(TableGrid, CancelledSearchesAndFiltersChangeNothing)
{
    Show(200'000);
    TGridProgress::DelayMilliseconds = 0;
    QStringList Cancelled;
    QTimer Canceller;
    // Runs on throughout the test, unlike WithDialog, and presses Escape in each progress dialog.
    // The cast leaves the search and filter forms alone.
    Canceller.callOnTimeout([&] {
        if (auto* Dialog = qobject_cast<QProgressDialog*>(QApplication::activeModalWidget())) {
            Cancelled << Dialog->labelText();
            QTest::keyClick(Dialog, Qt::Key_Escape);
        }
    });
    Canceller.start(0);
    TModalUser User;
    Key(Qt::Key_M, Qt::ControlModifier);
    User.Expect<TTableSearchForm>([](QDialog& Dialog) {
        Type(Dialog, "edtSearch", "5.5");
        Press(Dialog, "btnSearch");
    });
    Grid.FindValue();
    // Cancelled while the first page is being filled, so no form opens; it is expected only from
    // the next call on.
    Grid.Filter();
    User.Expect<TFilterForm>([](QDialog& Dialog) {
        Dialog.findChild<QTabWidget*>()->setCurrentIndex(Stress);
        Press(Dialog, "btnApply");
    });
    Column(Ux).GetIndexOfMinimum(Table.RowMap()); // cached: the dialog opens at once
    Grid.Filter();
    // One label for each cancelled step: the key for the maximum, the typed search, the first
    // Filter, the change to the Stress tab, and Apply.
    EXPECT_EQ(Cancelled.join(""), "Searching...Searching...Filling filter...Filling filter...Filtering...");
    EXPECT_EQ(Grid.Row(), 1);
    // Rebuilding the map would uncover any rows that the cancelled filter had left marked as
    // hidden.
    Table.CreateRowMap();
    EXPECT_EQ(Table.RowCount(), 600'000);
}

TEST(TableGridLifetime, AGridMayGoWhileItsDialogIsOpen)
{
    for (const auto Open : {&TTableGrid::Filter, &TTableGrid::FindValue}) {
        auto Grid = std::make_unique<TTableGrid>();
        AddNumbers(Grid->TableManager(), "A", {1, 2});
        Grid->Initialize();
        // The grid is destroyed while its own method is still waiting for the dialog, so that
        // method must not touch the grid after the dialog has returned.
        WithDialog([&] { std::invoke(Open, *Grid); }, [&](QWidget&) { Grid.reset(); });
    }
}

TEST(TableGridLifetime, ATableMayGoBeforeItsGrid)
{
    TTableGrid Grid;
    {
        TTableManager Table;
        // A value that is not a number has to be painted as well; with the header it makes two
        // rows.
        AddNumbers(Table, "A", {std::nan("")});
        Grid.SetTableManager(&Table);
        EXPECT_EQ(Grid.RowCount(), 2);
        Grid.grab();
    }
    QApplication::processEvents();
    // The table is gone here. The grid must have let go of it, and shows itself empty and disabled
    // instead of reading it.
    Grid.grab();
    EXPECT_EQ(Grid.ColCount(), 0);
    EXPECT_FALSE(Grid.isEnabled());
}

TEST(FilterForm, ACoordinatesFilterGetsItsAxisComparisonAndValue)
{
    TBox Bounds;
    Bounds.Min = {0, -20, 0};
    Bounds.Max = {50, 5, 0};
    auto Coordinates = std::make_unique<TCoordinatesFilter>(Bounds, false);
    Coordinates->MinValueText = "m";
    std::optional<TCoordinatesFilter> Applied;
    TFilterList Filters;
    // This filter is first in the list but is not on the shown page, so applying it is a failure.
    Filters.emplace_back(std::make_unique<TValueFilter>(), [](const TValueFilter&) { ADD_FAILURE(); });
    // Copies the filter, since the reference need not outlive the call. Coordinates is null after
    // the move, so its text had to be set before.
    Filters.emplace_back(std::move(Coordinates), [&](const TCoordinatesFilter& Filter) { Applied = Filter; });
    TFilterForm Form(nullptr);
    EXPECT_FALSE(Form.CanShow());
    Form.SetFilters(std::move(Filters));
    Form.show();

    EXPECT_TRUE(Form.findChild<QPushButton*>("btnEnableAll")->isHidden());
    auto& Axis = *Page(Form).findChild<QComboBox*>("cbCoordinates");
    // The last axis offered is Y, whose bounds are -20 to 5.
    QTest::keyClick(&Axis, Qt::Key_End);
    EXPECT_EQ(Page(Form).findChild<TSvkLabel*>("lblMinValue")->Caption(), "-20.00 m");
    Axis.setFocus();
    QTest::keyClick(&Axis, Qt::Key_Tab);
    EXPECT_EQ(Form.focusWidget(), Page(Form).findChild<QComboBox*>("cbCompare"));
    Page(Form).findChild<QComboBox*>("cbCompare")->setCurrentIndex(2);
    Type(Page(Form), "edtCompareValue", "-1.23456");
    Press(Form, "btnApply");
    ASSERT_TRUE(Applied);
    // The label rounds to two digits, but the typed value must arrive with all five.
    EXPECT_EQ(std::tuple(Applied->UsedContourType, Applied->CompareType, Applied->TestValue),
              std::tuple(ctY, fctUnEqual, -1.23456));
}

// The hint box has no page while the mouse is beside the model.
TEST(InfoTree, KeepsNothingOfItsFormerPages)
{
    TInfoTree Tree;
    for (int Move = 0; Move < 3; ++Move)
        Tree.SetRoot(nullptr);
    // Qt creates a selection model each time a view gets a new model and does not delete the
    // former one, so the tree has to do it or they pile up with each page.
    EXPECT_EQ(Tree.findChildren<QItemSelectionModel*>().size(), 1);
}

TEST(TreeDataForm, WrapsCommentsCopiesPrintsAndClosesWithItsProject)
{
    const TPrintContext Context({}, "Sea wall");
    TMulticastEvent<> OnClosing;
    // The form has no parent and no owner here; it deletes itself when its project closes, and the
    // guarded pointer shows when that has happened.
    const QPointer Form = new TTreeDataForm(nullptr, MakeSampleTree(Context, 80), OnClosing);
    Form->show();
    auto& Tree = *Form->findChild<TInfoTree*>();
    // Gives the height of the last node, which has the long comment. The wait lets the tree lay
    // out its rows again after the resize.
    const auto CommentHeight = [&](int Width) {
        Form->resize(Width, 500);
        QTest::qWait(50);
        return Tree.visualRect(Tree.Nodes().back()).height();
    };
    const int Narrow = CommentHeight(600);
    EXPECT_GT(Narrow, 3 * Tree.visualRect(Tree.Nodes().front()).height());
    EXPECT_LT(CommentHeight(1000), Narrow);

    Press(*Form, "btnCopy");
    const QStringList Lines = QApplication::clipboard()->text().split("\r\n", Qt::SkipEmptyParts);
    EXPECT_TRUE(Lines.contains("ΣM_stage\t1.000\t")) << qPrintable(Lines.join('|'));
    // Each line has three fields, so two tabs, even where the comment is empty or wrapped on
    // screen.
    for (const QString& Line : Lines)
        EXPECT_EQ(Line.count('\t'), 2) << "else spreadsheets cut it at other places: " << Line.toStdString();

    const QTemporaryDir Folder;
    // Only Qt's own file dialog has a child named fileNameEdit; a native one could not be filled
    // in from here.
    QApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
    CurrentPrinterSetup().PrinterName.clear();
    TModalUser User;
    // Both answers are set before the button is pressed, because printing blocks in these dialogs,
    // first the one for the copy and then the one for the file.
    User.Expect<TPrintCopyDialog>([](TPrintCopyDialog& Dialog) {
        EXPECT_EQ(Dialog.ProjectDescription(), "Sea wall");
        Dialog.SetProjectDescription("For the client");
        Dialog.accept();
    });
    User.Expect<QFileDialog>([&](QDialog& Dialog) {
        Dialog.findChild<QLineEdit*>("fileNameEdit")->setText(Folder.filePath("tree.pdf"));
        Dialog.accept();
    });
    Press(*Form, "btnPrint");
    const QString Printed = PdfPages(Folder.filePath("tree.pdf")).join(' ');
    // The description must be the one changed in the dialog, and the last word of the comment must
    // not be cut off.
    EXPECT_TRUE(Printed.contains("For the client") && Printed.contains("w80")) << qPrintable(Printed);

    OnClosing.Notify();
    // Deletion may wait for the event loop, so events are handled until the pointer is null.
    EXPECT_TRUE(QTest::qWaitFor([&] { return !Form; }));
}

} // namespace
