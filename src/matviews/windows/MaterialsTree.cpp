/*
 * Shows the sets of one class as a tree, flat or under group nodes, and lets the user drag them to
 * another such tree. SetViewCriteria filters the list into FMaterialsFilter and builds the nodes;
 * a set's node stores its index in that filter, and MaterialAt turns it back into the set for the
 * selection methods. A drag carries no data of its own: the target finds the source tree through
 * the event and passes it to OnDragDrop.
 */
#include "matviews/windows/MaterialsTree.h"

#include "core/text/Translate.h"

#include <QDrag>
#include <QDropEvent>
#include <QMimeData>
#include <QStandardItemModel>

namespace {
// Group nodes have no FilterIndexRole, which is how MaterialAt tells them from sets.
constexpr int FilterIndexRole = Qt::UserRole, SortRole = Qt::UserRole + 1;

// Changes only a to z, so "é" stays as it is and forms a group apart from "É".
QString AsciiUpperCase(QString Text)
{
    for (QChar& Character : Text)
        if (Character.unicode() < 128)
            Character = Character.toUpper();
    return Text;
}

QString GetGroupKey(const TSvkMaterial& Material, TGroupingOrder GroupingOrder)
{
    if (GroupingOrder == goMaterialName) {
        const QString Name = Material.Identification();
        // A character outside the basic plane takes two QChars, and half of it would be
        // unreadable. So "clay" gives "C", and a set without a name goes under "#".
        return Name.isEmpty() ? "#" : AsciiUpperCase(Name.left(Name[0].isHighSurrogate() ? 2 : 1));
    }
    const TMatProperty* Key = Material.GetParameter(GroupingOrder == goModelType ? ppSoilModel : ppDrainage);
    return Key ? TranslateText(Key->ChoiceText()) : QString();
}

QIcon Swatch(const QColor& Color, const QWidget& Tree)
{
    constexpr int Size = 14;
    // Made in device pixels but painted in logical ones: at a ratio of 2 the pixmap is 28 pixels
    // wide, and the fill of 12 leaves a frame of 1 in the text colour.
    QPixmap Pixmap(QSize(Size, Size) * Tree.devicePixelRatioF());
    Pixmap.setDevicePixelRatio(Tree.devicePixelRatioF());
    Pixmap.fill(Tree.palette().color(QPalette::Text));
    QPainter(&Pixmap).fillRect(1, 1, Size - 2, Size - 2, Color);
    QIcon Icon(Pixmap);
    Icon.addPixmap(Pixmap, QIcon::Selected); // or the style would tint it
    return Icon;
}

QStandardItem* AddNode(QStandardItem& Parent, const QIcon& Icon, const QString& Caption)
{
    auto* Node = new QStandardItem(Icon, Caption);
    // Sorting by this key ignores the case of ASCII letters, while the caption keeps it.
    Node->setData(AsciiUpperCase(Caption), SortRole);
    Parent.appendRow(Node);
    return Node;
}

class TMaterialsTreeRenderer : public TSvkVirtualTreeRenderer_Virtual
{
    QSize sizeHint(const QStyleOptionViewItem& Option, const QModelIndex& Node) const override
    {
        return {QStyledItemDelegate::sizeHint(Option, Node).width(),
                qRound(Option.fontMetrics.height() * 1.8)};
    }
};
} // namespace

TMaterialsTree::TMaterialsTree(const TSvkMaterialList& Materials, QWidget* Parent)
    : TSvkVirtualTree(Parent), FMaterials(Materials), FModel(new QStandardItemModel(0, 1, this))
{
    FModel->setSortRole(SortRole);
    setModel(FModel);
    SetRenderer(std::make_unique<TMaterialsTreeRenderer>());
    setHeaderHidden(true);
    setUniformRowHeights(true);
    setDragDropMode(DragDrop);
}

void TMaterialsTree::Clear()
{
    // The filter goes first: clearing the selection sends signals, and a handler that asks for a
    // set then gets null instead of one that may be destroyed.
    FMaterialsFilter.clear();
    selectionModel()->clear();
    FModel->setRowCount(0);
}

void TMaterialsTree::SetViewCriteria(const TClassInfo* MaterialClass, TGroupingOrder GroupingOrder)
{
    if (!MaterialClass)
        return;
    Clear();
    FGroupingOrder = GroupingOrder;
    FMaterialsFilter = FilterMaterials(FMaterials, {MaterialClass});
    const bool IsMultiLevel = GroupingOrder != goNone;
    setRootIsDecorated(IsMultiLevel);
    setIndentation(IsMultiLevel ? 18 : 0);

    QIcon Folder = style()->standardIcon(QStyle::SP_DirClosedIcon);
    // An expanded node is painted with the icon's On state, so it shows the open folder.
    Folder.addPixmap(style()->standardIcon(QStyle::SP_DirOpenIcon).pixmap(16), QIcon::Normal, QIcon::On);
    QHash<QString, QStandardItem*> Groups;
    // Index is the place in the filter and not in the tree, so it stays right when the nodes are
    // sorted afterwards.
    for (std::size_t Index = 0; Index < FMaterialsFilter.size(); ++Index) {
        const TSvkMaterial& Material = *FMaterialsFilter[Index];
        QStandardItem* Parent = FModel->invisibleRootItem();
        if (IsMultiLevel) {
            const QString Key = GetGroupKey(Material, GroupingOrder);
            if (!Groups.contains(Key))
                Groups[Key] = AddNode(*Parent, Folder, Key);
            Parent = Groups[Key];
        }
        AddNode(*Parent, Swatch(Material.Color(), *this), Material.Identification())
            ->setData(int(Index), FilterIndexRole);
    }
    FModel->sort(0);
    expandAll();
}

TSvkMaterial* TMaterialsTree::MaterialAt(const QModelIndex& Node) const
{
    const QVariant Index = Node.data(FilterIndexRole);
    return Index.isValid() && Index.toUInt() < FMaterialsFilter.size() ? FMaterialsFilter[Index.toUInt()]
                                                                       : nullptr;
}

// The search goes by ID, so it also works after the nodes were rebuilt. If it fails, nothing is
// selected.
bool TMaterialsTree::SelectMaterial(const TUniqueID& UniqueID)
{
    clearSelection();
    for (const QModelIndex& Node : Nodes())
        if (const TSvkMaterial* Material = MaterialAt(Node); Material && Material->UniqueID() == UniqueID) {
            selectionModel()->setCurrentIndex(Node, QItemSelectionModel::ClearAndSelect);
            return true;
        }
    return false;
}

TSvkMaterialListFilter TMaterialsTree::SelectedMaterials() const
{
    TSvkMaterialListFilter Result;
    for (const QModelIndex& Node : Nodes())
        if (MaterialAt(Node) && selectionModel()->isSelected(Node))
            Result.push_back(MaterialAt(Node));
    return Result;
}

// Prefers the last unselected node before the focused one, and otherwise takes the first after it.
// With A, B, C, D and only C selected and focused this gives B; if A and B are selected too, it
// gives D.
TSvkMaterial* TMaterialsTree::GetUnselectedMaterialNearFocusedNode() const
{
    QModelIndex Found;
    bool PastFocus = false;
    for (const QModelIndex& Node : Nodes())
        if (Node == currentIndex())
            PastFocus = true;
        else if (!selectionModel()->isSelected(Node) && !(PastFocus && Found.isValid()))
            Found = Node;
    return MaterialAt(Found);
}

// --- Dragging sets to another tree

void TMaterialsTree::startDrag(Qt::DropActions)
{
    const TSvkMaterial* Material = SelectedMaterial();
    if (!Material || (DragStrategy && !DragStrategy->IsDragAllowed(*Material)))
        return;
    // exec runs its own event loop, in which this tree may be deleted. EndDrag follows after a
    // cancelled drag as well.
    const QPointer Self = this;
    if (DragStrategy)
        DragStrategy->StartDrag();
    auto* Drag = new QDrag(this);
    Drag->setMimeData(new QMimeData); // the target asks the source tree for its selection
    Drag->exec(Qt::CopyAction);
    if (Self && DragStrategy)
        DragStrategy->EndDrag();
}

TMaterialsTree* TMaterialsTree::OtherTree(const QDropEvent& Event) const
{
    // The source is null for a drag from another application, and the cast gives null for other
    // widgets, so both are refused.
    return OnDragDrop && Event.source() != this ? qobject_cast<TMaterialsTree*>(Event.source()) : nullptr;
}

void TMaterialsTree::dragEnterEvent(QDragEnterEvent* Event)
{
    // Qt sends no move events to a widget that did not accept the enter event, so both use the
    // same test.
    dragMoveEvent(Event);
}

void TMaterialsTree::dragMoveEvent(QDragMoveEvent* Event)
{
    Event->setAccepted(OtherTree(*Event) != nullptr);
}

void TMaterialsTree::dropEvent(QDropEvent* Event)
{
    // The base class is not called, because the mime data is empty; any change to the sets is left
    // to OnDragDrop.
    if (TMaterialsTree* Source = OtherTree(*Event)) {
        Event->acceptProposedAction();
        OnDragDrop(*Source);
    }
}
