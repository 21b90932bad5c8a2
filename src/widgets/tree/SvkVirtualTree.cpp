/*
 * Adds to QTreeView columns that stay in place, one in-place editor at a time, keyboard movement
 * between cells and a text dump. Fixed columns are painted a second time over the scrolled row,
 * under a second header laid over the real one, so painting, hit testing, scrolling to a cell and
 * placing the editor must agree on horizontalOffset() and CoveredWidth(). FActiveEditLink and
 * FEditedCell hold the running edit. Whatever leaves the edited cell goes through EndEditNode,
 * which may refuse, or CancelEditNode, which may not.
 */
#include "widgets/tree/SvkVirtualTree.h"

#include "core/text/FormatText.h"
#include "widgets/tree/EditLink.h"

#include <QHeaderView>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>

namespace {
// Puts a node before its children, which gives the order of a fully expanded tree. It asks the
// model and not the view, so what is hidden or collapsed makes no difference.
void AppendNodes(const QAbstractItemModel& Model, const QModelIndex& Parent, QModelIndexList& Nodes)
{
    for (int Row = 0; Row < Model.rowCount(Parent); ++Row) {
        const QModelIndex Node = Model.index(Row, 0, Parent);
        Nodes << Node;
        AppendNodes(Model, Node, Nodes);
    }
}
} // namespace

// Counts the steps up to the invalid root index: 0 for the root itself, 1 + 0 = 1 for a top-level
// node, 2 for its child.
int TSvkVirtualTreeRenderer_Virtual::GetNodeLevel(const QModelIndex& Node)
{
    return Node.isValid() ? 1 + GetNodeLevel(Node.parent()) : 0;
}

TSvkVirtualTree::TSvkVirtualTree(QWidget* Parent) : QTreeView(Parent)
{
    // By default a double click or the edit key would open a delegate's editor beside the edit
    // link.
    setEditTriggers(NoEditTriggers);
    // drawRow and ToString use FRenderer unchecked, so there must be one from the start.
    SetRenderer(std::make_unique<TSvkVirtualTreeRenderer_Virtual>());
}

TSvkVirtualTree::~TSvkVirtualTree()
{
    // Deleted here while the tree's members still exist; as a mere child it would go only in the
    // base destructor. The pointer is cleared first, so calls that come back during the deletion
    // find no active link.
    delete std::exchange(FActiveEditLink, nullptr);
}

void TSvkVirtualTree::SetRenderer(std::unique_ptr<TSvkVirtualTreeRenderer_Virtual> Value)
{
    Q_ASSERT(Value);
    // The view does not own its delegate. The new one is installed before the assignment below
    // destroys the old one, so the view is not left with a dangling pointer.
    setItemDelegate(Value.get());
    FRenderer = std::move(Value);
}

// --- Fixed columns

void TSvkVirtualTree::SetFixedColumnCount(int Count)
{
    Q_ASSERT(indentation() == 0);
    FFixedColumnCount = Count;
    // scrollTo sets the scroll bar to pixel positions, which needs a bar that counts pixels and
    // not columns.
    setHorizontalScrollMode(ScrollPerPixel);
    if (!FFixedHeader) {
        FFixedHeader = new QHeaderView(Qt::Horizontal, this);
        FFixedHeader->setDefaultAlignment(header()->defaultAlignment());
        FFixedHeader->setSectionResizeMode(QHeaderView::Fixed);
        // With the usual minimum, a very narrow column would be wider here than in the real
        // header.
        FFixedHeader->setMinimumSectionSize(0);
    }
    PlaceFixedHeader();
    viewport()->update();
}

int TSvkVirtualTree::FixedColumnsWidth() const
{
    // With fixed columns of 150 pixels, a viewport of 250 still keeps them fixed (150 + 100 <=
    // 250); at 249 the result is 0.
    constexpr int MinScrollingWidth = 100;
    int Width = 0;
    for (int Column = 0; Column < FFixedColumnCount; ++Column)
        Width += columnWidth(Column);
    return Width + MinScrollingWidth <= viewport()->width() ? Width : 0;
}

// At offset 0 the fixed columns lie in their natural places, so nothing has to be painted over or
// shifted.
int TSvkVirtualTree::CoveredWidth() const
{
    return horizontalOffset() > 0 ? FixedColumnsWidth() : 0;
}

void TSvkVirtualTree::PlaceFixedHeader()
{
    if (!FFixedHeader)
        return;
    // The sections come from the model, so it must be set before they are resized.
    FFixedHeader->setModel(model());
    for (int Column = 0; Column < FFixedColumnCount; ++Column)
        FFixedHeader->resizeSection(Column, columnWidth(Column));
    // A covered width of 0 leaves this header no area, which is how it disappears when the tree is
    // scrolled back.
    FFixedHeader->setGeometry({header()->pos(), QSize(CoveredWidth(), header()->height())});
}

void TSvkVirtualTree::drawRow(QPainter* Painter, const QStyleOptionViewItem& Option,
                              const QModelIndex& Node) const
{
    // The base draws the whole row scrolled; the fixed cells are then painted over it.
    QTreeView::drawRow(Painter, Option, Node);
    if (CoveredWidth() == 0)
        return;
    const bool Spans = isFirstColumnSpanned(Node.row(), Node.parent());
    QStyleOptionViewItem Cell = Option;
    Cell.state.setFlag(QStyle::State_Open, isExpanded(Node));
    // Otherwise a focus flag in the row's option would reach all the fixed cells.
    Cell.state.setFlag(QStyle::State_HasFocus, false);
    for (int Column = 0; Column < (Spans ? 1 : FFixedColumnCount); ++Column) {
        // The section's position without the scroll offset, which is what keeps the column in
        // place. A spanned row is a single cell, drawn once across the viewport.
        Cell.rect.setLeft(header()->sectionPosition(Column));
        Cell.rect.setWidth(Spans ? viewport()->width() : columnWidth(Column));
        Painter->fillRect(Cell.rect, palette().base());
        FRenderer->paint(Painter, Cell, Node.siblingAtColumn(Column));
    }
}

QModelIndex TSvkVirtualTree::indexAt(const QPoint& Point) const
{
    // The base adds the scroll offset to the point. Taking it off first finds the column by its
    // fixed place: at offset 80, x = 30 becomes -50 and is looked up at 30.
    return QTreeView::indexAt(Point - QPoint(Point.x() < CoveredWidth() ? horizontalOffset() : 0, 0));
}

void TSvkVirtualTree::scrollTo(const QModelIndex& Cell, ScrollHint Hint)
{
    QScrollBar& Bar = *horizontalScrollBar();
    const int Before = Bar.value();
    QTreeView::scrollTo(Cell, Hint);
    if (!Cell.isValid() || FixedColumnsWidth() == 0)
        return;
    // A fixed cell is in sight anyway, so the sideways position is restored. Another cell may have
    // ended up beneath the fixed columns: if they take 150 and the cell starts at 400, the bar may
    // stand at 250 at most, which puts the cell's left edge at 150.
    Bar.setValue(Cell.column() < FFixedColumnCount
                     ? Before
                     : std::min(Bar.value(), header()->sectionPosition(Cell.column()) - FixedColumnsWidth()));
}

// --- Editing

std::unique_ptr<TIPVirtualTreeViewEditLink> TSvkVirtualTree::PrepareCellEdit(const QModelIndex&)
{
    return nullptr;
}

bool TSvkVirtualTree::EditNode(const QModelIndex& Cell)
{
    if (FActiveEditLink && FEditedCell == Cell)
        return true;
    // Storing the previous value may rebuild the model.
    const QPersistentModelIndex Target = Cell;
    if (!EndEditNode() || !Target.isValid())
        return false;
    std::unique_ptr<TIPVirtualTreeViewEditLink> Link = PrepareCellEdit(Target);
    if (!Link || !Link->PrepareEdit(*this))
        return false;
    // Ownership passes from the unique_ptr to the tree as QObject parent.
    Link->setParent(this);
    FActiveEditLink = Link.release();
    FEditedCell = Target;
    PlaceEditor();
    FActiveEditLink->BeginEdit();
    return true;
}

bool TSvkVirtualTree::EndEditNode()
{
    // Without an edit this succeeds, so callers need not check first.
    if (FActiveEditLink && !FActiveEditLink->EndEdit())
        return false;
    ReleaseEditLinkLater();
    return true;
}

void TSvkVirtualTree::CancelEditNode()
{
    if (FActiveEditLink)
        FActiveEditLink->CancelEdit();
    ReleaseEditLinkLater();
}

// The call may come from the link's own event handler.
void TSvkVirtualTree::ReleaseEditLinkLater()
{
    if (FActiveEditLink)
        FActiveEditLink->deleteLater();
    // Cleared at once, although the object lives until the event loop deletes it. FEditedCell
    // keeps its old value, so only this pointer tells whether an edit is running.
    FActiveEditLink = nullptr;
}

void TSvkVirtualTree::PlaceEditor()
{
    if (!FActiveEditLink)
        return;
    QRect Bounds = visualRect(FEditedCell);
    // visualRect gives the scrolled place, but a fixed cell is painted further right: at offset
    // 80, one reported at -50 is seen at 30.
    if (FEditedCell.column() < FFixedColumnCount)
        Bounds.translate(CoveredWidth() > 0 ? horizontalOffset() : 0, 0);
    else if (Bounds.left() < CoveredWidth())
        Bounds.moveRight(-1); // out of sight; hiding it would take the focus and end the edit
    FActiveEditLink->SetBounds(Bounds);
}

void TSvkVirtualTree::reset()
{
    // The edit is dropped and not stored, because a model reset invalidates the index of the
    // edited cell.
    CancelEditNode();
    QTreeView::reset();
}

void TSvkVirtualTree::currentChanged(const QModelIndex& Current, const QModelIndex& Previous)
{
    QTreeView::currentChanged(Current, Previous);
    // The current cell has already moved and can't be held back, so a value that is refused here
    // is discarded.
    if (FEditedCell != Current && !EndEditNode())
        CancelEditNode();
}

void TSvkVirtualTree::mousePressEvent(QMouseEvent* Event)
{
    // If the editor refuses to close, the press is swallowed. Passed on, it could move the current
    // cell, and currentChanged would then cancel the edit.
    if (EndEditNode())
        QTreeView::mousePressEvent(Event);
}

void TSvkVirtualTree::updateEditorGeometries()
{
    QTreeView::updateEditorGeometries();
    PlaceEditor();
}

void TSvkVirtualTree::updateGeometries()
{
    // The base comes first, because it lays out the header whose place and height the fixed header
    // copies.
    QTreeView::updateGeometries();
    PlaceFixedHeader();
    PlaceEditor();
}

void TSvkVirtualTree::scrollContentsBy(int DeltaX, int DeltaY)
{
    QTreeView::scrollContentsBy(DeltaX, DeltaY);
    if (DeltaX != 0 && FFixedHeader) {
        PlaceFixedHeader();
        viewport()->update(); // Qt has shifted the pixels of the fixed columns too
    }
    PlaceEditor();
}

// --- Navigation

QModelIndex TSvkVirtualTree::OuterNode(bool Down) const
{
    QModelIndex Node = model()->index(0, 0);
    while (Node.isValid() && isRowHidden(Node.row(), {}))
        Node = Node.siblingAtRow(Node.row() + 1);
    // The last visible row is reached by walking down from the first one. In an empty model Node
    // is invalid and both loops end at once.
    while (!Down && indexBelow(Node).isValid())
        Node = indexBelow(Node);
    return Node;
}

QModelIndex TSvkVirtualTree::FindCellInColumn(QModelIndex Start, bool Down, const TCellFilter& Accept) const
{
    // Walks along column 0 but tests the cell in Start's column. An invalid Start, as beyond the
    // last row, finds nothing.
    for (QModelIndex Node = Start.siblingAtColumn(0); Node.isValid();
         Node = Down ? indexBelow(Node) : indexAbove(Node))
        if (const QModelIndex Cell = Node.siblingAtColumn(Start.column()); Accept(Cell))
            return Cell;
    return {};
}

void TSvkVirtualTree::KeyPress_FocusNextNodeVertical(bool Down)
{
    if (!EndEditNode())
        return;
    const TCellFilter Accept = [this](const QModelIndex& Cell) { return CanFocusCell(Cell); };
    // Read only after EndEditNode, since storing a value may rebuild the model.
    const QModelIndex Current = currentIndex().siblingAtColumn(0);
    int Column = std::max(currentIndex().column(), 0);
    const QModelIndex Start = !Current.isValid() ? OuterNode(Down)
                              : Down             ? indexBelow(Current)
                                                 : indexAbove(Current);
    QModelIndex Found = FindCellInColumn(Start.siblingAtColumn(Column), Down, Accept);
    // Each further column is searched from its outer row. In a tree of three columns, Down from
    // the last accepted cell of column 1 tries column 2 from the top; if that has none, the focus
    // leaves the tree.
    while (!Found.isValid() && (Down ? ++Column < model()->columnCount() : --Column >= 0))
        Found = FindCellInColumn(OuterNode(Down).siblingAtColumn(Column), Down, Accept);
    if (Found.isValid())
        setCurrentIndex(Found);
    else
        TabToNeighbourControl(Down);
}

void TSvkVirtualTree::KeyPress_FocusNextNodeHorizontal(bool Right)
{
    const QModelIndex Current = currentIndex(), Parent = Current.parent();
    if (!Current.isValid())
        return;
    const int Columns = model()->columnCount(Parent), Cells = Columns * model()->rowCount(Parent);
    const int Start = Current.row() * Columns + Current.column();
    for (int Step = 1; Step < Cells; ++Step) {
        // Numbers the siblings' cells row by row. With 3 columns and 2 rows, Right from cell 5
        // gives (5 + 1) % 6 = 0, and Left from cell 0 gives (0 + 5) % 6 = 5. Adding Cells - Step
        // avoids a negative remainder.
        const int Place = (Start + (Right ? Step : Cells - Step)) % Cells;
        const QPersistentModelIndex Cell = model()->index(Place / Columns, Place % Columns, Parent);
        if (isRowHidden(Cell.row(), Parent) || !CanFocusCell(Cell))
            continue;
        // If the old edit won't close, the search stops here and the focus stays. Closing it may
        // also have removed the target, hence the persistent index.
        if (EndEditNode() && Cell.isValid()) {
            setCurrentIndex(Cell);
            EditNode(Cell);
        }
        return;
    }
}

void TSvkVirtualTree::EditorKeyPressed(int Key)
{
    if (Key == Qt::Key_Up || Key == Qt::Key_Down) {
        KeyPress_FocusNextNodeVertical(Key == Qt::Key_Down);
        return;
    }
    // Any key but Up, Down and Right counts as Left, so callers must pass arrow keys only.
    const bool Right = Key == Qt::Key_Right;
    if (!FActiveEditLink || FActiveEditLink->CanLeaveEditor(Right))
        KeyPress_FocusNextNodeHorizontal(Right);
}

void TSvkVirtualTree::TabToNeighbourControl(bool Down)
{
    setFocus();
    // Named explicitly to bypass the item view's override, which may turn this into a Tab key for
    // moving between cells.
    QWidget::focusNextPrevChild(Down);
}

// --- Text dump

QModelIndexList TSvkVirtualTree::Nodes() const
{
    QModelIndexList Result;
    if (model())
        AppendNodes(*model(), {}, Result);
    return Result;
}

QString TSvkVirtualTree::ToString() const
{
    // Maps printed numbers to model columns: if column 1 of 3 is hidden, columns 0 and 2 are
    // printed as 0 and 1.
    QList<int> Columns;
    for (int Column = 0; Column < header()->count(); ++Column)
        if (!isColumnHidden(Column))
            Columns << Column;
    QString Result = FormatText(u"HEADER:Heigth=%d;ColumnCount=%d\r\n", header()->height(), Columns.size());
    for (qsizetype Number = 0; Number < Columns.size(); ++Number)
        Result +=
            FormatText(u"COLUMN:Number=%d;Width=%d;Text=\"%s\"\r\n", Number, columnWidth(Columns[Number]),
                       model()->headerData(Columns[Number], Qt::Horizontal).toString());
    for (const QModelIndex& Node : Nodes()) {
        // The number is the row within its parent, so it starts again from 0 under each node.
        Result += FormatText(u"ROW:Number=%d;Height=%d\r\n", Node.row(), indexRowSizeHint(Node));
        for (qsizetype Number = 0; Number < Columns.size(); ++Number)
            Result += FormatText(u"COLUMN:Number=%d;Text=\"%s\"\r\n", Number,
                                 FRenderer->GetText(Node.siblingAtColumn(Columns[Number])));
    }
    return Result;
}
