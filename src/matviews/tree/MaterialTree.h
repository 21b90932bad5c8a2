#pragma once

#include "matviews/definitions/TreeController.h"
#include "matviews/tree/MaterialTreeModel.h"
#include "widgets/tree/SvkVirtualTree.h"

class TMaterialPropertyControls;

struct TMaterialViewOptions
{
    const TUnitConverter& Units; // must outlive the view
    bool ReadOnly = true;
    TMaterialPropertyControls* PropertyControls = nullptr; // shows the focused x-y list
};

// The properties of one or several material sets side by side, in the groups of one controller family. Rows
// that no set publishes are hidden. The owner replaces or deletes the tree before a shown set is destroyed.
class TMaterialTree : public TSvkVirtualTree
{
    Q_OBJECT
public:
    TMaterialTree(TControllerFamily Family, const TMaterialViewOptions& Options, QWidget* Parent = nullptr);
    ~TMaterialTree() override;

    const TSvkMaterialListFilter& Materials() const { return FModel->Materials(); }
    void SetMaterials(const TSvkMaterialListFilter& Value);
    // The controller that fits the first set; it follows a change of soil model. May be null.
    const TMaterialTreeController* TreeController() const { return FTreeController; }
    const TActualColumsArray& ActualColumns() const { return FModel->ActualColumns(); }

    bool ReadOnly() const { return FReadOnly; }
    void SetReadOnly(bool Value);
    // Call it after the units have changed.
    void RefreshTree();

    // The column's set, or the first set for a column without one; null beyond the actual columns.
    TSvkMaterial* ColumnMaterial(int Column) const;
    // Null for a group and for a set without the property.
    std::unique_ptr<TMaterialPropertyAccess> NodeToIntrinsicProperty(const QModelIndex& Cell) const;
    // The first row of the parameter, or an invalid index.
    QModelIndex GetNode(TMatPropKind Kind, int Indexer = -1) const;
    // Focuses and edits the node in the Index-th column of a type, if there is one.
    void EditNodeColumn(const QModelIndex& Node, TMaterialColumnType ColumnType, int Index);
    // Takes the keyboard focus and focuses the first value that could be changed.
    void FocusFirstValue();

    bool CanFocusCell(const QModelIndex& Cell) const override;
    // Whether the mouse and the arrow keys may focus the cell; this includes read-only values.
    bool IsFocusableCell(const QModelIndex& Cell) const;

Q_SIGNALS:
    void PropertyInTreeChanged();

protected:
    std::unique_ptr<TIPVirtualTreeViewEditLink> PrepareCellEdit(const QModelIndex& Cell) override;
    void TabToNeighbourControl(bool Down) override;
    void currentChanged(const QModelIndex& Current, const QModelIndex& Previous) override;
    QModelIndex moveCursor(CursorAction Action, Qt::KeyboardModifiers Modifiers) override;
    void keyboardSearch(const QString&) override {}
    void mousePressEvent(QMouseEvent* Event) override;
    void mouseDoubleClickEvent(QMouseEvent* Event) override { mousePressEvent(Event); }
    void mouseMoveEvent(QMouseEvent*) override {}
    bool focusNextPrevChild(bool Next) override;
    void paintEvent(QPaintEvent* Event) override;

private:
    void MaterialChanged(int Kind);
    const TMaterialTreeController* FittingController() const;
    void ShowDefinition();
    void SynchronizeGUI();
    void FitColumns();
    void ReleaseFocusedCell();
    bool CanEdit(const QModelIndex& Cell) const;

    TControllerFamily FFamily;
    TMaterialTreeModel* FModel;
    const TMaterialTreeController* FTreeController = nullptr;
    QPointer<TMaterialPropertyControls> FPropertyControls;
    bool FReadOnly;
    TObserver FMaterialsObserver;
};
