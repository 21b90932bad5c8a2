/*
 * Turns keys, mouse drags and wheel turns into moves of the current cell, changes of the
 * selection, column changes and commands. A key is looked up first among the actions in
 * FKeyCommands and then in KeyTarget; the shortcut override and keyPressEvent ask both in the same
 * way. A mouse press chooses a TDrag mode, mouse moves act on it through DragTo, and the release
 * clears it before finishing the action. FCurrent is the end of the selection that moves, FAnchor
 * the one that stays. Row 0 is the header, so data rows run from 1 to LastRow().
 */
#include "widgets/grid/TableGrid.h"

#include "tablekit/paint/TableGraphics.h"

#include <QAction>
#include <QApplication>
#include <QMainWindow>
#include <QMouseEvent>
#include <QScrollBar>

namespace {

constexpr int SizingReach = 3; // pixels either side of a header's edge
// Pixels added on each side of the sort arrow, which makes it easier to hit.
constexpr int ArrowReach = 2;
constexpr int LeastColumnWidth = 12; // 0 would hide the column
// Qt counts wheel angles in eighths of a degree, and a usual notch is 15 degrees: 15 * 8 = 120.
constexpr int WheelNotch = 120;

} // namespace

// --- Keys

void TTableGrid::AddKeyCommands()
{
    // The action is also kept in FKeyCommands, because KeyCommand finds it there by its shortcut.
    const auto Add = [this](const char* Name, const QKeySequence& Key, std::function<void()> Run) {
        FKeyCommands.push_back(FCommands.Add({.Name = Name, .Shortcuts = {Key}, .Run = std::move(Run)}));
    };
    // Column may be null, as when no default search column is set; the key then does nothing.
    const auto SearchIn = [this](TColumn* Column) {
        if (Column)
            ShowSearchDialog(*Column, Col());
    };
    const auto GoTo = [this](bool Maximum) {
        if (const TColumn* Column = ColumnAt(Col()))
            GoToExtreme(*Column, Col(), Maximum);
    };
    Add("keySelectAll", Qt::CTRL | Qt::Key_A, [this] { SelectAll(); });
    Add("keyCopy", Qt::CTRL | Qt::Key_C, [this] { CopyToClipboard(true); });
    Add("keyFind", Qt::CTRL | Qt::Key_F, [=, this] { SearchIn(ColumnAt(Col())); });
    Add("keyFindDefault", Qt::CTRL | Qt::Key_G, [=, this] { SearchIn(FTable->DefaultSearchColumn); });
    Add("keyFindNext", Qt::Key_F3, [this] { FindNext(); });
    Add("keyMaximum", Qt::CTRL | Qt::Key_M, [=] { GoTo(true); });
    Add("keyMinimum", Qt::CTRL | Qt::Key_N, [=] { GoTo(false); });
    // Not with Alt: Linux switches consoles on Ctrl+Alt+F11.
    Add("keyDump", Qt::CTRL | Qt::SHIFT | Qt::Key_F11, [this] { DumpTable(); });
}

// Compares the whole combination, so Ctrl+Shift+F does not count as Ctrl+F. Returns null while the
// grid is not ready.
QAction* TTableGrid::KeyCommand(const QKeyEvent& Event) const
{
    // The desktop has further keys for copying, such as Ctrl+Insert.
    const QKeySequence Key(Event.matches(QKeySequence::Copy) ? Qt::CTRL | Qt::Key_C : Event.keyCombination());
    const auto Found = std::ranges::find(FKeyCommands, Key, &QAction::shortcut);
    return IsReady() && Found != FKeyCommands.end() ? *Found : nullptr;
}

// Like a text field, the grid takes its own keys before the menus of its window, which may offer the same
// ones.
bool TTableGrid::event(QEvent* Event)
{
    // Once the override is accepted, Qt delivers the key as an ordinary key press to keyPressEvent
    // instead of triggering a shortcut of the window.
    if (Event->type() == QEvent::ShortcutOverride) {
        const auto& Key = *static_cast<QKeyEvent*>(Event);
        if (KeyCommand(Key) || KeyTarget(Key)) {
            Event->accept();
            return true;
        }
    }
    if (Event->type() == QEvent::FocusIn || Event->type() == QEvent::FocusOut)
        viewport()->update();
    return QAbstractScrollArea::event(Event);
}

// Works out where a navigation key leads without moving anything, so event can ask it too. Shift
// is not looked at here; keyPressEvent uses it to extend. The result is not limited to the grid:
// Left from column 0 gives -1, and Down from the last row gives LastRow() + 1.
std::optional<TGridCoord> TTableGrid::KeyTarget(const QKeyEvent& Event) const
{
    const bool Far = Event.modifiers() & Qt::ControlModifier;
    if (Event.modifiers() & (Qt::AltModifier | Qt::MetaModifier))
        return {};
    // The main window changes the step with these; an information window has no use for them.
    const bool IsUpOrDown = Event.key() == Qt::Key_Up || Event.key() == Qt::Key_Down;
    // Only Ctrl alone is left to the main window. Ctrl+Shift+Down still extends the selection to
    // the last row.
    if (IsUpOrDown && Event.modifiers() == Qt::ControlModifier && qobject_cast<QMainWindow*>(window()))
        return {};
    switch (Event.key()) {
    case Qt::Key_Left:
        return TGridCoord{Far ? 0 : Col() - 1, Row()};
    case Qt::Key_Right:
        return TGridCoord{Far ? ColCount() : Col() + 1, Row()};
    case Qt::Key_Up:
        return TGridCoord{Col(), Far ? 1 : Row() - 1};
    case Qt::Key_Down:
        return TGridCoord{Col(), Far ? LastRow() : Row() + 1};
    case Qt::Key_Home:
        return TGridCoord{0, Far ? 1 : Row()};
    case Qt::Key_End:
        return TGridCoord{ColCount(), Far ? LastRow() : Row()};
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
        if (Far) // switches tabs
            return {};
        // With 20 visible rows, PageUp in row 50 leads to row 30 and PageDown to row 70.
        return TGridCoord{Col(), Row() + (Event.key() == Qt::Key_PageUp ? -1 : 1) * VisibleRowCount()};
    default:
        return {};
    }
}

void TTableGrid::keyPressEvent(QKeyEvent* Event)
{
    if (QAction* Command = KeyCommand(*Event))
        return Command->trigger();
    const std::optional<TGridCoord> Target = KeyTarget(*Event);
    if (!Target)
        return Event->ignore();
    // A single cell is the start of any extension that follows, so the anchor is brought to it
    // before FocusCell moves on.
    if (FSelection.IsSingleCell())
        FAnchor = FCurrent;
    // Scrolls by as many rows as the cell will move. This has to come before FocusCell, while
    // Row() is still the old row; afterwards the difference would be lost.
    if (Event->key() == Qt::Key_PageUp || Event->key() == Qt::Key_PageDown)
        verticalScrollBar()->setValue(verticalScrollBar()->value() + Target->Row - Row());
    const bool Extend = Event->modifiers() & Qt::ShiftModifier;
    // Both are copies, since FocusCell changes the originals and the edges below are restored from
    // them.
    const TGridRect Before = FSelection;
    const TGridCoord From = FCurrent;
    FocusCell(*Target, Extend);
    // Whole rows stay whole when they are extended up or down, and whole columns sideways.
    if (Extend && !Before.IsSingleCell() && Col() == From.Col)
        std::tie(FSelection.Left, FSelection.Right) = std::tie(Before.Left, Before.Right);
    // Shift+Down changes the row only, so the left and right edges are put back above and the new
    // top and bottom stay. If the cell could not move at all, all four edges return to what they
    // were.
    if (Extend && !Before.IsSingleCell() && Row() == From.Row)
        std::tie(FSelection.Top, FSelection.Bottom) = std::tie(Before.Top, Before.Bottom);
}

// --- Mouse

int TTableGrid::SizedColumnAt(const QPoint& Point) const
{
    // Looking 3 pixels to the left finds the column whose edge was just passed. With a right edge
    // at 100, x = 103 looks at 100 and still belongs to that column, x = 97 does too, and x = 96
    // is 4 pixels away and gives -1.
    const TGridCoord Cell = MouseCoord(Point - QPoint(SizingReach, 0));
    return Cell.Row == 0 && std::abs(CellRect(Cell).right() - Point.x()) <= SizingReach ? Cell.Col : -1;
}

// Only the header row counts; the rectangle computed for a cell in another row is ignored.
bool TTableGrid::IsOnSortArrow(const QPoint& Point) const
{
    const TGridCoord Cell = MouseCoord(Point);
    const QRect Arrow = TTableGraphics::GetSortArrowRect(CellRect(Cell), FViewFactor);
    return Cell.Row == 0 &&
           (Arrow + QMargins(ArrowReach, ArrowReach, ArrowReach, ArrowReach)).contains(Point);
}

void TTableGrid::mousePressEvent(QMouseEvent* Event)
{
    if (Event->button() != Qt::LeftButton || !IsReady())
        return;
    FMouseDownPoint = FMousePoint = Event->pos();
    const TGridCoord Cell = MouseCoord(FMouseDownPoint);
    const bool Extend = Event->modifiers() & Qt::ShiftModifier;
    // The arrow goes before the edge where their areas overlap. mouseMoveEvent chooses the cursor
    // in the same order, so the two must stay alike.
    FDraggedCol = IsOnSortArrow(FMouseDownPoint) ? -1 : SizedColumnAt(FMouseDownPoint);
    if (FDraggedCol >= 0) {
        FDrag = TDrag::Sizing;
        // The width at the press, in screen pixels. DragTo adds the whole distance from the press
        // to it, so rounding does not build up from one move to the next.
        FDraggedWidth = ColWidth(FDraggedCol);
    } else if (!Cell.IsValid()) {
        FDrag = TDrag::None;
    } else if (Cell.Row == 0) {
        FDrag = TDrag::Click;
        FDraggedCol = Cell.Col;
    } else if (Cell.Col < FirstCol()) {
        FDrag = TDrag::SelectingRows;
        SelectRows(Cell.Row, Extend);
    } else {
        FDrag = TDrag::Selecting;
        FocusCell(Cell, Extend);
    }
}

void TTableGrid::mouseMoveEvent(QMouseEvent* Event)
{
    const QPoint Point = Event->pos();
    // A drag whose button is no longer held has missed its release, so it ends here without moving
    // or sorting a column.
    if (FDrag == TDrag::None || !(Event->buttons() & Qt::LeftButton)) {
        FDrag = TDrag::None;
        FAutoScroll.stop();
        viewport()->setCursor(IsOnSortArrow(Point)        ? Qt::PointingHandCursor
                              : SizedColumnAt(Point) >= 0 ? Qt::SplitHCursor
                                                          : Qt::ArrowCursor);
        return;
    }
    // A hand that trembles during a click drags nothing.
    const bool HasLeft = FAutoScroll.isActive() ||
                         (Point - FMouseDownPoint).manhattanLength() >= QApplication::startDragDistance();
    // Sizing follows the mouse from the first pixel. For the other modes a running timer counts as
    // having left, so returning to the starting point does not halt the drag.
    if (!HasLeft && FDrag != TDrag::Sizing)
        return;
    // Fixed columns cannot be moved. Their drag stays a Click, for which DragTo does nothing.
    if (FDrag == TDrag::Click && FDraggedCol >= FixedCols())
        FDrag = TDrag::Moving;
    // Kept so that the drag can be repeated with the last position while the mouse rests.
    FMousePoint = Point;
    DragTo(Point);
    if (!FAutoScroll.isActive())
        FAutoScroll.start();
}

// Called again by a timer, so that the grid scrolls on while the mouse rests outside it.
void TTableGrid::DragTo(const QPoint& Point)
{
    const TGridCoord Cell = NearestCell(Point);
    switch (FDrag) {
    case TDrag::Selecting:
        return FocusCell(Cell, true);
    // The anchor row is saved and written back, so the row that stays is the same for the whole
    // drag, whatever SetSelection leaves in it.
    case TDrag::SelectingRows: {
        const int Anchor = FAnchor.Row;
        SetSelection({0, Anchor, ColCount(), Cell.Row});
        FAnchor.Row = Anchor;
        FCurrent.Row = Cell.Row;
        return ScrollTo({-1, Cell.Row});
    }
    case TDrag::Sizing:
        // Converts screen pixels to the unscaled width: 100 pixels at the press, 30 to the right
        // and a view factor of 2 give (100 + 30) / 2 = 65.
        ColumnAt(FDraggedCol)->Width = std::max(
            LeastColumnWidth, qRound((FDraggedWidth + Point.x() - FMouseDownPoint.x()) / FViewFactor));
        return ApplyColumnSizes();
    // Only the view follows the mouse; the column itself moves in mouseReleaseEvent.
    case TDrag::Moving:
        return ScrollTo({Cell.Col, TopRow()});
    case TDrag::None:
    case TDrag::Click:
        return;
    }
}

void TTableGrid::mouseReleaseEvent(QMouseEvent* Event)
{
    if (Event->button() != Qt::LeftButton)
        return;
    FAutoScroll.stop();
    // FDrag is reset before the column is moved, sorted or selected, so code called from there
    // already finds no drag in progress.
    const TDrag Drag = std::exchange(FDrag, TDrag::None);
    const int Target = NearestCell(Event->pos()).Col;
    viewport()->update();
    // A column brought back to its own place falls through to the next test and counts as a click,
    // provided the mouse is released on its header.
    if (Drag == TDrag::Moving && Target != FDraggedCol) {
        FTable->MoveColumn(FDraggedCol, Target);
    } else if ((Drag == TDrag::Click || Drag == TDrag::Moving) &&
               MouseCoord(Event->pos()) == TGridCoord{FDraggedCol, 0}) {
        // The point of the press decides between sorting and selecting, not that of the release.
        if (IsOnSortArrow(FMouseDownPoint))
            Sort(*ColumnAt(FDraggedCol));
        else
            ClickHeader(FDraggedCol, Event->modifiers() & Qt::ShiftModifier);
    }
}

// Qt sends this in place of the second press, so whatever does not fit a column width is handed on
// to mousePressEvent.
void TTableGrid::mouseDoubleClickEvent(QMouseEvent* Event)
{
    const QPoint Point = Event->pos();
    const int Sized = SizedColumnAt(Point);
    // Two quick clicks on an arrow sort twice.
    if (Event->button() != Qt::LeftButton || IsOnSortArrow(Point) ||
        (Sized < 0 && MouseCoord(Point).Row != 0))
        return mousePressEvent(Event);
    // Just right of an edge the mouse is already over the next column, but the edge belongs to the
    // one before it, so Sized goes first.
    FitColumnWidth(Sized >= 0 ? Sized : MouseCoord(Point).Col);
}

// Selects whole columns. With columns 3 to 5 selected, Shift and a click on 2 keep 5 and give 2 to
// 5, and a click on 7 keeps 3 and gives 3 to 7.
void TTableGrid::ClickHeader(int Col, bool Extend)
{
    if (Col < FirstCol())
        return;
    // Other is the edge that stays. Keys go on from the clicked one.
    const int Other = !Extend ? Col : Col <= FSelection.Left ? FSelection.Right : FSelection.Left;
    SetSelection({Col, 1, Other, LastRow()});
    FCurrent.Col = Col;
    FAnchor.Col = Other;
}

// With rows 4 to 6 selected, extending to 9 keeps 4 and gives 4 to 9, and extending to 2 keeps 6
// and gives 2 to 6. A single cell has no far edge, so the anchor row stands in for both.
void TTableGrid::SelectRows(int Row, bool Extend)
{
    if (!Extend)
        return SetSelection({0, Row, ColCount(), Row});
    const int Top = FSelection.IsSingleCell() ? FAnchor.Row : FSelection.Top;
    const int Bottom = FSelection.IsSingleCell() ? FAnchor.Row : FSelection.Bottom;
    const int Other = Row > Top ? Top : Bottom;
    SetSelection({0, Row, ColCount(), Other});
    FCurrent.Row = Row;
    FAnchor.Row = Other;
}

// A notch moves the selection by one row, and the view by as many as the desktop says.
void TTableGrid::wheelEvent(QWheelEvent* Event)
{
    const QPoint Angle = Event->angleDelta();
    Event->accept();
    if (std::abs(Angle.x()) > std::abs(Angle.y()) || Event->modifiers() & Qt::ShiftModifier) {
        QScrollBar& Bar = *horizontalScrollBar();
        // With Shift, an ordinary wheel still reports its turn in y, which then scrolls sideways.
        const int Turn = std::abs(Angle.x()) > std::abs(Angle.y()) ? Angle.x() : Angle.y();
        return Bar.setValue(Bar.value() -
                            Turn * QApplication::wheelScrollLines() * Bar.singleStep() / WheelNotch);
    }
    if (LastRow() == 0 || ColCount() == 0)
        return;
    // A touchpad sends fractions of a notch.
    const auto TakeRows = [](int& Rest, int Turn) {
        // Turns of 80 and 80 add up to 160: one row up is returned as -1, and 40 stays in Rest.
        // Division and remainder both round toward zero, so turns the other way work alike.
        const int Sum = Rest + Turn;
        Rest = Sum % WheelNotch;
        return -Sum / WheelNotch;
    };
    // A notch never scrolls by more than the visible rows, so none are skipped.
    const int Lines = std::min(QApplication::wheelScrollLines(), VisibleRowCount());
    // The remainder is updated during a drag too, but the selection then stays put. Selection and
    // view need separate remainders: at 3 lines a notch, an angle of 40 scrolls one row while the
    // selection still waits for 80 more.
    if (const int Rows = TakeRows(FWheelAngle, Angle.y()); FDrag == TDrag::None)
        MoveSelection(Rows);
    verticalScrollBar()->setValue(verticalScrollBar()->value() + TakeRows(FWheelScroll, Angle.y() * Lines));
}

// Shifts the selection as a block and keeps its size. The step is cut at the ends: with the top in
// row 2, -3 becomes -1, and with the bottom in row 9 of 10, 3 becomes 1.
void TTableGrid::MoveSelection(int Rows)
{
    const int Step = Rows > 0 ? std::min(Rows, LastRow() - FSelection.Bottom)
                              : std::max(Rows, std::min(0, 1 - FSelection.Top));
    if (Step == 0)
        return;
    FSelection.Top += Step;
    FSelection.Bottom += Step;
    // The current cell goes to the edge that leads and the anchor to the opposite corner, so that
    // a later extension carries on in the direction of the wheel.
    FCurrent = {FSelection.Left, Step > 0 ? FSelection.Bottom : FSelection.Top};
    if (!FSelection.IsSingleCell())
        FAnchor = {FSelection.Right, Step > 0 ? FSelection.Top : FSelection.Bottom};
    viewport()->update();
}

void TTableGrid::contextMenuEvent(QContextMenuEvent* Event)
{
    if (Event->reason() == QContextMenuEvent::Mouse)
        return ShowPopupMenu(MouseCoord(Event->pos()), Event->globalPos());
    // The menu key has no useful mouse position. The current cell is scrolled to first, because
    // its rectangle places the menu.
    ScrollTo(FCurrent);
    ShowPopupMenu(FCurrent, viewport()->mapToGlobal(CellRect(FCurrent).center()));
}
