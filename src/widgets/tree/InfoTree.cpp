/*
 * Shows a tree of information nodes with coloured sections, texts that the nodes draw themselves
 * and comments that wrap. SetRoot takes over the nodes and puts a read-only model on them, whose
 * indexes point straight to the nodes. Column widths follow from the texts and the viewport, and
 * row heights follow from the width of column 1, so a resize recalculates both. The model refers
 * to the nodes without owning them, which fixes the order in which both are replaced.
 */
#include "widgets/tree/InfoTree.h"

#include "core/text/MarkupText.h"

#include <QHeaderView>
#include <QPainter>
#include <QScrollBar>

#include <numeric>

namespace {

constexpr int Indent = 21, StripWidth = 24, TextMargin = 4;
// Lower limit for wrapping while column 1 is narrow or has no proper width yet.
constexpr int LeastCommentWidth = 100;

// Index must be valid: the root has no index, and an invalid one carries a null pointer.
const TTreeNodeInfo& NodeOf(const QModelIndex& Index)
{
    return *static_cast<const TTreeNodeInfo*>(Index.constInternalPointer());
}

bool IsSection(const QModelIndex& Index)
{
    return NodeOf(Index).Level() == 1;
}

QColor SectionColor(const QPalette& Palette)
{
    // Lightness runs from 0 to 255. A dark base gets the dark green, so the palette's text colour
    // stays readable on it.
    return Palette.color(QPalette::Base).lightness() < 128 ? QColor(38, 84, 52) : QColor(187, 249, 199);
}

// Nodes must neither move nor be deleted while a view uses this model, because the indexes hold
// their addresses.
class TInfoTreeModel : public QAbstractItemModel
{
public:
    // The widths computed here are dropped; their number gives the number of columns.
    explicit TInfoTreeModel(const TRootTreeNodeInfo& Root)
        : FRoot(Root), FColumns(int(Root.ResizeColums(0, 1).size()))
    {
    }

    int columnCount(const QModelIndex&) const override { return FColumns; }
    int rowCount(const QModelIndex& Parent) const override
    {
        // By Qt's convention for trees, column 0 alone has children. An invalid Parent has column
        // -1 and yields the children of the root.
        return Parent.column() > 0 ? 0 : Node(Parent).ChildCount();
    }
    QModelIndex index(int Row, int Column, const QModelIndex& Parent) const override
    {
        return hasIndex(Row, Column, Parent) ? createIndex(Row, Column, &Node(Parent).GetChild(Row))
                                             : QModelIndex();
    }
    QModelIndex parent(const QModelIndex& Child) const override
    {
        const TTreeNodeInfo* Parent = Node(Child).Parent();
        // A node directly below the root gets an invalid parent index, which is how Qt marks the
        // top level.
        return Parent && Parent->Parent() ? createIndex(Parent->Parent()->IndexOfChild(*Parent), 0, Parent)
                                          : QModelIndex();
    }
    QVariant data(const QModelIndex& Cell, int Role) const override
    {
        if (Role != Qt::DisplayRole)
            return {};
        // A node may have fewer strings than there are columns; value then gives an empty text.
        const QString Text = Node(Cell).Strings().value(Cell.column());
        return Node(Cell).GetTextType(Cell.column()) == ttSorvik ? MarkupToPlainText(Text) : Text;
    }

private:
    const TTreeNodeInfo& Node(const QModelIndex& Index) const
    {
        return Index.isValid() ? NodeOf(Index) : FRoot;
    }

    const TTreeNodeInfo& FRoot;
    const int FColumns;
};

class TInfoTreeRenderer : public TSvkVirtualTreeRenderer_Virtual
{
public:
    explicit TInfoTreeRenderer(const QTreeView& Tree) : FTree(Tree) {}

    QSize sizeHint(const QStyleOptionViewItem& Option, const QModelIndex& Cell) const override
    {
        const int Standard = MarkupTextSize("W^W#_g#", Option.font).height() + 3;
        // Must match the width that paint leaves for the text. It is at least 100 - 8 = 92.
        const int Width = std::max(FTree.columnWidth(1), LeastCommentWidth) - 2 * TextMargin;
        const double Own = NodeOf(Cell).UserHeight(Option.font, FTree.viewport(), Width);
        // A height of 30.2 is rounded up to 31 and becomes 39 with both margins. Without a height
        // of its own, the row gets the standard one. The width is 0 because ResizeColumns sets the
        // columns.
        return {0, std::max(Standard, Own > 0 ? int(std::ceil(Own)) + 2 * TextMargin : 0)};
    }

    void paint(QPainter* Painter, const QStyleOptionViewItem& Option, const QModelIndex& Cell) const override
    {
        QFont Font = Option.font;
        // ColumnWidths measures with the same bold font; if the two differed, section texts could
        // be cut off.
        Font.setBold(IsSection(Cell));
        const QRect Rect = Option.rect.adjusted(TextMargin, 0, -TextMargin, 0);
        Painter->save();
        // Intersecting keeps the clipping that the view has already set.
        Painter->setClipRect(Rect, Qt::IntersectClip);
        Painter->setFont(Font);
        Painter->setPen(Option.palette.color(QPalette::Text));
        NodeOf(Cell).DrawCell(*Painter, Cell.column(), Rect);
        Painter->restore();
    }

private:
    const QTreeView& FTree;
};

} // namespace

TInfoTree::TInfoTree(QWidget* Parent) : TSvkVirtualTree(Parent)
{
    SetRenderer(std::make_unique<TInfoTreeRenderer>(*this));
    setHeaderHidden(true);
    header()->setStretchLastSection(false);
    // The style's larger minimum would otherwise override narrow columns.
    header()->setMinimumSectionSize(1);
    setIndentation(Indent);
    setSelectionMode(NoSelection);
    setVerticalScrollMode(ScrollPerPixel);
}

TInfoTree::~TInfoTree()
{
    // The members are destroyed before the base class, so the view must let go of the model while
    // it still exists.
    setModel(nullptr);
}

void TInfoTree::SetRoot(std::unique_ptr<TRootTreeNodeInfo> Root)
{
    auto Model = Root ? std::make_unique<TInfoTreeModel>(*Root) : nullptr;
    const std::unique_ptr<QItemSelectionModel> FormerSelection(selectionModel()); // Qt would keep it
    setModel(Model.get());
    // The former model refers to the former root, so it has to go first.
    FModel = std::move(Model);
    FRoot = std::move(Root);
    // A caption that is alone in its row may use all of it.
    for (const QModelIndex& Node : Nodes())
        if (NodeOf(Node).Strings().size() == 1)
            setFirstColumnSpanned(Node.row(), Node.parent(), true);
    ResizeColumns();
    expandAll();
}

std::vector<int> TInfoTree::ColumnWidths(int Width) const
{
    if (!FRoot)
        return {};
    // The header is hidden, so the user cannot widen a column: none is narrower than its texts.
    std::vector<int> Needed(FModel->columnCount());
    for (const QModelIndex& Index : Nodes()) {
        const TTreeNodeInfo& Node = NodeOf(Index);
        QFont Font = font();
        Font.setBold(IsSection(Index));
        // Rows with a single string span the columns and do not count, nor do ttUser texts. A text
        // 80 wide in column 0 at level 2 needs 80 + 12 + 42 = 134: two of the three margins are
        // those of paint, and the indentation takes 2 * 21.
        for (int Column = 0; Node.Strings().size() > 1 && Column < std::ssize(Needed); ++Column)
            if (Node.GetTextType(Column) != ttUser)
                Needed[Column] = std::max(Needed[Column], int(Node.TextWidth(Column, Font)) + 3 * TextMargin +
                                                              (Column == 0 ? Node.Level() * Indent : 0));
    }
    // The scale is 1 at 96 dpi and 1.25 at 120 dpi.
    return FRoot->ResizeColums(Width, logicalDpiX() / 96.0, Needed);
}

void TInfoTree::ResizeColumns()
{
    const std::vector<int> Widths = ColumnWidths(viewport()->width());
    for (int Column = 0; Column < std::ssize(Widths); ++Column)
        setColumnWidth(Column, Widths[Column]);
    // The view remembers row heights, which sizeHint derives from the width of column 1.
    scheduleDelayedItemsLayout(); // comments wrap anew
}

QSize TInfoTree::viewportSizeHint() const
{
    const std::vector<int> Widths = ColumnWidths(0);
    // Room for the scroll bar is included even while it is hidden, so its appearance takes nothing
    // from the columns.
    const int Width = std::reduce(Widths.begin(), Widths.end()) + verticalScrollBar()->sizeHint().width();
    return {Width, TSvkVirtualTree::viewportSizeHint().height()};
}

void TInfoTree::resizeEvent(QResizeEvent* Event)
{
    TSvkVirtualTree::resizeEvent(Event);
    // The viewport also changes its size when a scroll bar appears or goes, and the columns then
    // adapt too.
    ResizeColumns();
}

void TInfoTree::drawRow(QPainter* Painter, const QStyleOptionViewItem& Option, const QModelIndex& Index) const
{
    // Sections are coloured across the viewport, other rows just in a strip at the left that
    // scrolls with column 0: scrolled by 10, it ends at -10 + 24 = 14.
    const int Width = IsSection(Index) ? viewport()->width() : columnViewportPosition(0) + StripWidth;
    Painter->fillRect(0, Option.rect.y(), Width, Option.rect.height(), SectionColor(palette()));
    QStyleOptionViewItem Plain = Option;
    // The current row would otherwise get a focus frame, although nothing can be selected here.
    Plain.state &= ~QStyle::State_HasFocus;
    // Comes after the fill, so that the texts lie on top of the colour.
    TSvkVirtualTree::drawRow(Painter, Plain, Index);
}
