#pragma once

#include "materials/MaterialList.h"
#include "widgets/tree/SvkVirtualTree.h"

class QStandardItemModel;

// Lets a window decide which sets may be dragged out of its TMaterialsTree.
class TMaterialsTreeDragStrategy
{
public:
    virtual ~TMaterialsTreeDragStrategy() = default;
    virtual bool IsDragAllowed(const TSvkMaterial& Material) const = 0;
    virtual void StartDrag() = 0;
    virtual void EndDrag() = 0;
};

// The sets of one class, sorted by name and each with a swatch of its color; flat, or grouped on one level.
// The owner calls Clear or SetViewCriteria when the list has changed.
class TMaterialsTree : public TSvkVirtualTree
{
    Q_OBJECT
public:
    explicit TMaterialsTree(const TSvkMaterialList& Materials, QWidget* Parent = nullptr);

    // A null class changes nothing.
    void SetViewCriteria(const TClassInfo* MaterialClass, TGroupingOrder GroupingOrder);
    void Clear();
    TGroupingOrder GroupingOrder() const { return FGroupingOrder; }
    // In list order.
    const TSvkMaterialListFilter& MaterialsFilter() const { return FMaterialsFilter; }

    // False, with nothing selected, if the set is not listed.
    bool SelectMaterial(const TUniqueID& UniqueID);
    // The focused set; null for a group.
    TSvkMaterial* SelectedMaterial() const { return MaterialAt(currentIndex()); }
    TSvkMaterialListFilter SelectedMaterials() const;
    // The last unselected node before the focused one, else the first after it; null if that is a group.
    TSvkMaterial* GetUnselectedMaterialNearFocusedNode() const;

    TMaterialsTreeDragStrategy* DragStrategy = nullptr;
    // Called when sets of another tree are dropped here.
    std::function<void(TMaterialsTree& Source)> OnDragDrop;

protected:
    void startDrag(Qt::DropActions Actions) override;
    void dragEnterEvent(QDragEnterEvent* Event) override;
    void dragMoveEvent(QDragMoveEvent* Event) override;
    void dropEvent(QDropEvent* Event) override;

private:
    TSvkMaterial* MaterialAt(const QModelIndex& Node) const;
    TMaterialsTree* OtherTree(const QDropEvent& Event) const;

    const TSvkMaterialList& FMaterials;
    TSvkMaterialListFilter FMaterialsFilter;
    TGroupingOrder FGroupingOrder = goNone;
    QStandardItemModel* FModel;
};
