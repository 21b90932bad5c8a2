#pragma once

#include "tablekit/tree/TreeNodeInfo.h"
#include "widgets/tree/SvkVirtualTree.h"

// Shows an information tree, fully expanded: sections as bold green bands, markup as markup, comments
// wrapped.
class TInfoTree : public TSvkVirtualTree
{
    Q_OBJECT
public:
    explicit TInfoTree(QWidget* Parent = nullptr);
    ~TInfoTree() override;

    // Null empties the tree.
    void SetRoot(std::unique_ptr<TRootTreeNodeInfo> Root);
    const TRootTreeNodeInfo* Root() const { return FRoot.get(); }

protected:
    // All of the tree.
    QSize viewportSizeHint() const override;
    void resizeEvent(QResizeEvent* Event) override;
    void drawRow(QPainter* Painter, const QStyleOptionViewItem& Option,
                 const QModelIndex& Index) const override;

private:
    // For a tree of this width.
    std::vector<int> ColumnWidths(int Width) const;
    void ResizeColumns();

    std::unique_ptr<TRootTreeNodeInfo> FRoot;
    std::unique_ptr<QAbstractItemModel> FModel;
};
