#pragma once

#include <QPointer>
#include <QStyledItemDelegate>
#include <QTreeView>

#include <functional>
#include <memory>

class TIPVirtualTreeViewEditLink;

// Draws the cells of a TSvkVirtualTree and supplies their texts. The base draws like any item view.
class TSvkVirtualTreeRenderer_Virtual : public QStyledItemDelegate
{
public:
    virtual QString GetText(const QModelIndex& Cell) const { return Cell.data().toString(); }
    // 1 for a top-level node.
    static int GetNodeLevel(const QModelIndex& Node);
};

// The program's tree control: a QTreeView with a renderer, in-place editing of properties, keyboard
// navigation from cell to cell, and a text dump.
class TSvkVirtualTree : public QTreeView
{
    Q_OBJECT
public:
    explicit TSvkVirtualTree(QWidget* Parent = nullptr);
    ~TSvkVirtualTree() override;

    TSvkVirtualTreeRenderer_Virtual& Renderer() const { return *FRenderer; }
    void SetRenderer(std::unique_ptr<TSvkVirtualTreeRenderer_Virtual> Value);

    // The first Count columns stay in sight while the others scroll sideways beneath them. The renderer
    // draws them alone, so the tree must have no indentation of its own.
    void SetFixedColumnCount(int Count);
    // 0 in a tree so narrow that the fixed columns would cover the others; all columns scroll then.
    int FixedColumnsWidth() const;

    // --- Editing. Qt's own editors are not used, because they cannot refuse to close.
    // Ends the current edit and starts one in Cell. False if either is refused.
    bool EditNode(const QModelIndex& Cell);
    // Stores the editor's value. False if the editor stays open because its text is invalid.
    bool EndEditNode();
    void CancelEditNode();
    // Null while no cell is edited.
    TIPVirtualTreeViewEditLink* ActiveEditLink() const { return FActiveEditLink; }

    // --- Navigation among the cells that CanFocusCell accepts
    virtual bool CanFocusCell(const QModelIndex&) const { return false; }
    // Down the column, then on to the next one. After the last cell the focus leaves the tree.
    void KeyPress_FocusNextNodeVertical(bool Down);
    // Along the row and through its siblings, wrapping around. Starts editing the cell that it finds.
    void KeyPress_FocusNextNodeHorizontal(bool Right);
    // An arrow key that the edit link passes on.
    void EditorKeyPressed(int Key);

    // The header and every node's cell texts, one per line.
    QString ToString() const;
    // All nodes in tree order, hidden and collapsed ones included.
    QModelIndexList Nodes() const;

    void reset() override;
    QModelIndex indexAt(const QPoint& Point) const override;
    void scrollTo(const QModelIndex& Cell, ScrollHint Hint = EnsureVisible) override;

protected:
    using TCellFilter = std::function<bool(const QModelIndex&)>;

    // Returns the link that edits Cell, or null if it cannot be edited.
    virtual std::unique_ptr<TIPVirtualTreeViewEditLink> PrepareCellEdit(const QModelIndex& Cell);
    virtual void TabToNeighbourControl(bool Down);
    // The first accepted cell from Start on (inclusive) in its column, among the visible rows.
    QModelIndex FindCellInColumn(QModelIndex Start, bool Down, const TCellFilter& Accept) const;
    // The first (Down) or last visible row.
    QModelIndex OuterNode(bool Down) const;

    void currentChanged(const QModelIndex& Current, const QModelIndex& Previous) override;
    void drawRow(QPainter* Painter, const QStyleOptionViewItem& Option,
                 const QModelIndex& Node) const override;
    void mousePressEvent(QMouseEvent* Event) override;
    void updateEditorGeometries() override;
    void updateGeometries() override;
    void scrollContentsBy(int DeltaX, int DeltaY) override;

private:
    void ReleaseEditLinkLater();
    void PlaceEditor();
    void PlaceFixedHeader();
    // The width at the left of the viewport in which the fixed columns cover scrolled ones.
    int CoveredWidth() const;

    std::unique_ptr<TSvkVirtualTreeRenderer_Virtual> FRenderer;
    TIPVirtualTreeViewEditLink* FActiveEditLink = nullptr; // a child of the tree
    QPersistentModelIndex FEditedCell;
    int FFixedColumnCount = 0;
    QHeaderView* FFixedHeader = nullptr; // covers the header's left end while it is scrolled
};
