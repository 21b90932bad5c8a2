/*
 * Draws the model tree as a scrolled list and handles its mouse, keys, search and check boxes.
 * FRows maps row numbers to paths, and FSelected holds the selected path, empty for none. The
 * vertical scroll bar counts rows, the horizontal one pixels. After a change of rows, RowsChanged
 * must run before something is selected, because Select scrolls within the range it sets. While
 * the project loads or the tree is out of date, IsReady is false and nothing is drawn or hit.
 */
#include "views/explorer/ModelExplorer.h"

#include "core/program/ScopedTimer.h"
#include "entities/states/VisibilityManager.h"
#include "entities/tree/EntityModel.h"
#include "materials/Material.h"
#include "project/OutputProjectManager.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QScrollBar>
#include <QStyleOption>
#include <QToolTip>

namespace {

constexpr int BranchWidth = 14; // also the indentation per level

QRect Centered(const QRect& Cell, int Size)
{
    return QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, {Size, Size}, Cell);
}

QStyle::State CheckState(TTriState State)
{
    return State == sTrue ? QStyle::State_On : State == sMixed ? QStyle::State_NoChange : QStyle::State_Off;
}

} // namespace

TModelExplorer::TModelExplorer(TVisibilityManager& VisibilityManager, TOutputProjectManager& ProjectManager)
    : FVisibilityManager(VisibilityManager), FProjectManager(ProjectManager)
{
    setFocusPolicy(Qt::StrongFocus);
    horizontalScrollBar()->setSingleStep(BranchWidth);
    InitializeTree(ProjectManager.Model().EntityRegistry());
    FStateChanged = VisibilityManager.OnStateChanged.AddHandler([this] { viewport()->update(); });
    FModelChanged = ProjectManager.Model().OnModelChanged.AddHandler(
        [this](TEntityModel& Model) { InitializeTree(Model.EntityRegistry()); });
    // What was painted meanwhile is blank.
    FLoadingEnded = ProjectManager.OnLoadingEnded.AddHandler([this] { viewport()->update(); });
}

// The constructor sets the registry, so it is read here without a null check. Code that reads
// entities asks this first, directly or through RowAt and SelectedEntity.
bool TModelExplorer::IsReady() const
{
    return !FProjectManager.IsLoading() && FRows.Registry()->IsCurrent();
}

// Paths are positions in the old tree, so the selection is dropped, while FRows carries the
// expanded groups over. The signal comes last, when rows and scroll bars fit the new tree.
void TModelExplorer::InitializeTree(std::shared_ptr<const TEntityRegistry> Registry)
{
    const TScopedTimer Timer("TModelExplorer.InitializeTree");
    FRows.SetRegistry(std::move(Registry));
    FSelected.clear();
    RowsChanged();
    Q_EMIT TreeRebuilt();
}

// The content width is not measured here; the next paint does it from the rows in view.
void TModelExplorer::RowsChanged()
{
    FIsWidthOutdated = true;
    UpdateScrollBars();
    viewport()->update();
}

void TModelExplorer::UpdateScrollBars()
{
    verticalScrollBar()->setPageStep(PageRows());
    // The last value puts the last row at the bottom: 100 rows with 20 to a page give 0 to 80.
    verticalScrollBar()->setRange(0, std::max(0, FRows.Count() - PageRows()));
    horizontalScrollBar()->setPageStep(viewport()->width());
    horizontalScrollBar()->setRange(0, std::max(0, FContentWidth - viewport()->width()));
}

// ---- Filter and selection ----

void TModelExplorer::SetFilter(const QString& Text)
{
    if (!IsReady())
        return;
    FRows.SetFilter(Text);
    // With nothing selected, the search below starts at the first match. Without a match, or with
    // an empty text, the first row is taken, if there is one.
    FSelected.clear();
    RowsChanged();
    horizontalScrollBar()->setValue(0);
    if (MatchCount() > 0)
        IncrementSearch(false);
    else
        SelectRow(0);
}

std::int64_t TModelExplorer::MatchCount() const
{
    return FRows.Filter() ? FRows.Filter()->MatchCount() : 0;
}

void TModelExplorer::IncrementSearch(bool Upward)
{
    if (MatchCount() == 0 || !IsReady())
        return;
    if (const auto Match = FRows.Filter()->FindMatch(FSelected, Upward)) {
        // The match may lie in a collapsed group; its ancestors must be open and the scroll range
        // renewed before Select can find and reach its row.
        FRows.ExpandAncestors(*Match);
        RowsChanged();
        Select(*Match);
        ShowSelectedText();
    } else {
        QApplication::beep();
    }
}

void TModelExplorer::Select(const TEntityPath& Path)
{
    FSelected = Path;
    const int Row = FRows.RowOf(Path);
    // Scrolls as little as needed: with 20 rows to a page, row 50 moves a view at 0 to 31 and one
    // at 60 to 50, while one at 40 stays. PageRows is at least 1, which keeps the bounds in order.
    verticalScrollBar()->setValue(std::clamp(verticalScrollBar()->value(), Row - PageRows() + 1, Row));
    viewport()->update();
}

// What tells matches apart, such as the element number, stands at the end of the text. The check box stays in
// view, though.
void TModelExplorer::ShowSelectedText()
{
    QScrollBar* Bar = horizontalScrollBar();
    const int Left = SelectedCheckBox().left() + Bar->value();
    const int Right =
        DescriptionRect(FRows.RowOf(FSelected), int(FSelected.size()), SelectedEntity()).right() +
        Bar->value();
    // The range must grow first, or setValue would be cut off at the old end.
    FContentWidth = std::max(FContentWidth, Right);
    UpdateScrollBars();
    // In a view 300 wide, a text ending at 320 scrolls to 20; one ending at 500 would need 200,
    // but a check box at 28 limits it to 28.
    Bar->setValue(std::min(Left, std::max(Bar->value(), Right - viewport()->width())));
}

void TModelExplorer::SelectRow(int Row)
{
    // Clamping lets callers pass a row beyond either end: Up on the first row stays there, and End
    // passes the row count to get the last one.
    if (FRows.Count() > 0)
        Select(FRows.PathOf(std::clamp(Row, 0, FRows.Count() - 1)));
}

bool TModelExplorer::SelectAt(const QPoint& Point)
{
    const int Row = RowAt(Point);
    if (Row < 0)
        return false;
    FSelected = FRows.PathOf(Row); // without scrolling, so that the next click there means the same row
    viewport()->update();
    return true;
}

TEntity TModelExplorer::SelectedEntity() const
{
    return FSelected.empty() || !IsReady() ? TEntity() : FRows.EntityAt(FSelected);
}

void TModelExplorer::SetSelectedExpanded(bool Expanded)
{
    FRows.SetExpanded(FSelected, Expanded);
    RowsChanged();
}

void TModelExplorer::ToggleSelected()
{
    if (const TEntity Entity = SelectedEntity())
        FVisibilityManager.Visibilities.ToggleState(Entity);
}

// ---- Input ----

void TModelExplorer::mousePressEvent(QMouseEvent* Event)
{
    if (Event->button() != Qt::LeftButton || !SelectAt(Event->pos()))
        return;
    // SelectAt has settled the row, so comparing x is enough. The cells depend on the row's depth
    // and are therefore measured after the selection.
    const auto IsOn = [&, X = Event->pos().x()](TCell Cell) {
        const QRect Rect = SelectedCell(Cell);
        return X >= Rect.left() && X <= Rect.right();
    };
    if (IsOn(TCell::Branch))
        SetSelectedExpanded(!FRows.IsExpanded(FSelected));
    else if (IsOn(TCell::Visibility))
        ToggleSelected();
}

void TModelExplorer::mouseDoubleClickEvent(QMouseEvent* Event)
{
    // The second click of a pair arrives here instead of as a press, so it is passed on and quick
    // clicks on a box or branch mark count one by one. Right of the visibility box a press just
    // selects, so the expansion is not toggled twice.
    mousePressEvent(Event);
    if (Event->button() == Qt::LeftButton && RowAt(Event->pos()) >= 0 &&
        Event->pos().x() > SelectedCell(TCell::Visibility).right())
        SetSelectedExpanded(!FRows.IsExpanded(FSelected));
}

void TModelExplorer::keyPressEvent(QKeyEvent* Event)
{
    if (Event->key() == Qt::Key_F3)
        IncrementSearch(Event->modifiers().testFlag(Qt::ShiftModifier));
    else if (Event->key() == Qt::Key_Space)
        ToggleSelected();
    else if (!IsReady() || !Navigate(Event->key()))
        Event->ignore();
}

// The selected row shows where the keys go.
void TModelExplorer::focusInEvent(QFocusEvent* Event)
{
    // A mouse click selects its own row next; taking row 0 here would scroll to the top and put
    // another row under the pointer.
    if (FSelected.empty() && Event->reason() != Qt::MouseFocusReason && IsReady())
        SelectRow(0);
    viewport()->update();
}

void TModelExplorer::focusOutEvent(QFocusEvent*)
{
    viewport()->update();
}

bool TModelExplorer::Navigate(int Key)
{
    const int Row = FRows.RowOf(FSelected);
    const bool IsOpen = FRows.IsExpanded(FSelected);
    switch (Key) {
    case Qt::Key_Up:
    case Qt::Key_Down:
        SelectRow(Row + (Key == Qt::Key_Up ? -1 : 1));
        return true;
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
        SelectRow(Row + (Key == Qt::Key_PageUp ? -PageRows() : PageRows()));
        return true;
    case Qt::Key_Home:
    case Qt::Key_End:
        SelectRow(Key == Qt::Key_Home ? 0 : FRows.Count());
        return true;
    case Qt::Key_Right:
        // Without a selected row, Row is -1 and this takes the first one; from an open group it
        // moves to the row below.
        if (IsOpen || Row < 0)
            SelectRow(Row + 1);
        else
            SetSelectedExpanded(true);
        return true;
    case Qt::Key_Left:
        if (IsOpen)
            SetSelectedExpanded(false);
        else if (FSelected.size() > 1)
            Select({FSelected.begin(), FSelected.end() - 1});
        return true;
    default:
        return false;
    }
}

bool TModelExplorer::viewportEvent(QEvent* Event)
{
    if (Event->type() != QEvent::ToolTip)
        return QAbstractScrollArea::viewportEvent(Event);
    const auto* Help = static_cast<QHelpEvent*>(Event);
    const int Row = RowAt(Help->pos());
    const QString Text = Row < 0 ? QString() : FRows.EntityAt(FRows.PathOf(Row)).Description();
    // An empty text hides a tip that is showing. The tag keeps the description on one line and
    // makes Qt read rich text, hence the escaping.
    QToolTip::showText(Help->globalPos(), Row < 0 ? Text : "<nobr>" + Text.toHtmlEscaped() + "</nobr>", this);
    return true;
}

// ---- Layout and painting ----

QSize TModelExplorer::sizeHint() const
{
    constexpr int MeasuredRows = 30;
    int Width = 0;
    // DescriptionRect is relative to the scrolled view, so the scroll value is added back below.
    for (int Row = 0; IsReady() && Row < std::min(FRows.Count(), MeasuredRows); ++Row) {
        const TEntityPath Path = FRows.PathOf(Row);
        Width = std::max(Width, DescriptionRect(Row, int(Path.size()), FRows.EntityAt(Path)).right() + 1);
    }
    return QSize(Width + horizontalScrollBar()->value() + verticalScrollBar()->sizeHint().width(),
                 MeasuredRows * RowHeight())
        .grownBy({frameWidth(), frameWidth(), frameWidth(), frameWidth()});
}

void TModelExplorer::resizeEvent(QResizeEvent*)
{
    UpdateScrollBars();
}

int TModelExplorer::RowHeight() const
{
    return std::max(fontMetrics().height(), style()->pixelMetric(QStyle::PM_IndicatorHeight)) + 4;
}

int TModelExplorer::PageRows() const
{
    return std::max(1, viewport()->height() / RowHeight());
}

int TModelExplorer::RowAt(const QPoint& Point) const
{
    const int Row = verticalScrollBar()->value() + Point.y() / RowHeight();
    // Division rounds toward zero, so without the test of y a point just above the view would land
    // on the first visible row.
    return IsReady() && Point.y() >= 0 && Row < FRows.Count() ? Row : -1;
}

// Depth is the length of the path, 1 for children of the root. At 14 pixels per level, depth 2
// unscrolled puts the branch mark at 14 and the cell with value 1 at 28; later cells follow at
// steps of BoxWidth.
QRect TModelExplorer::CellRect(int Row, int Depth, TCell Cell) const
{
    const int BoxWidth = style()->pixelMetric(QStyle::PM_IndicatorWidth) + 3;
    const int Left = Depth * BranchWidth - horizontalScrollBar()->value();
    const int Top = (Row - verticalScrollBar()->value()) * RowHeight();
    return Cell == TCell::Branch ? QRect(Left - BranchWidth, Top, BranchWidth, RowHeight())
                                 : QRect(Left + (int(Cell) - 1) * BoxWidth, Top, BoxWidth, RowHeight());
}

QRect TModelExplorer::DescriptionRect(int Row, int Depth, const TEntity& Entity) const
{
    QRect Rect = CellRect(Row, Depth, TCell::Text);
    if (Entity.Material())
        Rect.translate(Rect.width(), 0); // past the swatch
    Rect.setWidth(fontMetrics().horizontalAdvance(Entity.Description()) + 4);
    return Rect;
}

QRect TModelExplorer::SelectedCell(TCell Cell) const
{
    return FSelected.empty() ? QRect() : CellRect(FRows.RowOf(FSelected), int(FSelected.size()), Cell);
}

QRect TModelExplorer::SelectedCheckBox() const
{
    return SelectedCell(TCell::Visibility);
}

void TModelExplorer::paintEvent(QPaintEvent*)
{
    if (!IsReady())
        return;
    QPainter Painter(viewport());
    const int First = verticalScrollBar()->value();
    int Width = 0;
    // PageRows rounds down, so one more row is drawn for the part that shows at the bottom.
    for (int Row = First; Row < std::min(FRows.Count(), First + PageRows() + 1); ++Row)
        Width = std::max(Width, DrawRow(Painter, Row));
    // Only the rows that are seen are ever measured.
    if (std::exchange(FIsWidthOutdated, false) || Width > FContentWidth) {
        // After a change of rows the width may shrink; while scrolling it just grows, as wider
        // rows come into view.
        FContentWidth = Width;
        // A scroll bar that comes or goes resizes the viewport, which must not happen while it is painted.
        QMetaObject::invokeMethod(this, &TModelExplorer::UpdateScrollBars, Qt::QueuedConnection);
    }
}

// Returns the right end of the text in content coordinates, from which paintEvent takes the width.
// The tint goes first, so that marks and text are painted over it.
int TModelExplorer::DrawRow(QPainter& Painter, int Row) const
{
    const TEntityPath Path = FRows.PathOf(Row);
    const TEntity Entity = FRows.EntityAt(Path);
    const int Depth = int(Path.size());
    const QRect Text = DescriptionRect(Row, Depth, Entity);
    const bool IsSelected = Path == FSelected;
    if (IsSelected) {
        QColor Tint = palette().color(QPalette::Highlight);
        const QRect Line(0, Text.top(), viewport()->width(), Text.height());
        if (hasFocus()) {
            Painter.setPen(Tint);
            Painter.setBrush(Qt::NoBrush);
            Painter.drawRect(Line.adjusted(0, 0, -1, -1));
        }
        Tint.setAlpha(hasFocus() ? 110 : 60);
        Painter.fillRect(Line, Tint);
    }
    if (Entity.ChildCount() > 0) {
        QStyleOption Branch;
        Branch.initFrom(this);
        Branch.rect = CellRect(Row, Depth, TCell::Branch);
        Branch.state |= QStyle::State_Children;
        Branch.state.setFlag(QStyle::State_Open, FRows.IsExpanded(Path));
        style()->drawPrimitive(QStyle::PE_IndicatorBranch, &Branch, &Painter, this);
    }
    DrawStates(Painter, Row, Depth, Entity);

    // The pen is set anew because DrawStates may leave the highlight pen behind.
    Painter.setPen(palette().color(QPalette::Text));
    if (const TSvkMaterial* Material = Entity.Material()) {
        const QRect Cell = CellRect(Row, Depth, TCell::Text);
        const QRect Swatch = Centered(Cell, Cell.width() - 6);
        Painter.fillRect(Swatch, Material->Color());
        Painter.setBrush(Qt::NoBrush);
        Painter.drawRect(QRectF(Swatch).adjusted(0.5, 0.5, -0.5, -0.5));
    }
    Painter.drawText(Text, Qt::AlignCenter | Qt::TextSingleLine, Entity.Description());
    return Text.right() + horizontalScrollBar()->value();
}

void TModelExplorer::DrawStates(QPainter& Painter, int Row, int Depth, const TEntity& Entity) const
{
    const auto DrawBox = [&](TCell Cell, TTriState State, bool IsEnabled) {
        QStyleOptionButton Box;
        Box.palette = palette();
        Box.palette.setCurrentColorGroup(QPalette::Active); // a dark theme's disabled marks are too faint
        Box.rect = Centered(CellRect(Row, Depth, Cell), style()->pixelMetric(QStyle::PM_IndicatorWidth));
        Box.state = CheckState(State) | (IsEnabled ? QStyle::State_Enabled : QStyle::State_None);
        Painter.setOpacity(IsEnabled ? 1 : 0.45);
        style()->drawPrimitive(QStyle::PE_IndicatorCheckBox, &Box, &Painter, this);
        Painter.setOpacity(1);
        return Box.rect;
    };
    const QRect Visibility =
        DrawBox(TCell::Visibility, FVisibilityManager.Visibilities.GetTriState(Entity), isEnabled());
    // Drawn as disabled because it just displays a state; mousePressEvent has no action for this
    // box.
    DrawBox(TCell::Activity, FVisibilityManager.ActiveStates.GetTriState(Entity), false);
    // An entity whose automatic state is off gets a highlighted frame around its visibility box.
    if (!FVisibilityManager.AutomaticStates.GetState(Entity)) {
        Painter.setPen(QPen(palette().color(QPalette::Active, QPalette::Highlight), 2));
        Painter.setBrush(Qt::NoBrush);
        Painter.drawRect(Visibility);
    }
}
