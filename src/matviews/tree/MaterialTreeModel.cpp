#include "matviews/tree/MaterialTreeModel.h"

TMaterialTreeModel::TMaterialTreeModel(const TMaterialColumnsDefinition& ColumnsDefinition,
                                       const TUnitConverter& Units, QObject* Parent)
    : QAbstractItemModel(Parent), FColumnsDefinition(ColumnsDefinition), FUnits(Units)
{
}

void TMaterialTreeModel::SetMaterials(const TSvkMaterialListFilter& Value)
{
    beginResetModel();
    FMaterials = Value;
    FActualColumns = FColumnsDefinition.DetermineActualColumns(Value);
    endResetModel();
}

void TMaterialTreeModel::SetRoot(const TTreeDefinitionGroup* Value)
{
    beginResetModel();
    FRoot = Value;
    endResetModel();
}

const TActualColumn* TMaterialTreeModel::ActualColumn(int Column) const
{
    return Column >= 0 && Column < std::ssize(FActualColumns) ? &FActualColumns[std::size_t(Column)]
                                                              : nullptr;
}

const TTreeDefinitionNode& TMaterialTreeModel::Definition(const QModelIndex& Cell)
{
    Q_ASSERT(Cell.isValid());
    return *static_cast<const TTreeDefinitionNode*>(Cell.constInternalPointer());
}

TTreeNodeViewer TMaterialTreeModel::Viewer(const QModelIndex& Cell) const
{
    if (const TActualColumn* Column = ActualColumn(Cell.column()))
        return {Definition(Cell), *Column, FMaterials, FUnits};
    return {Definition(Cell), nullptr, FUnits};
}

const TTreeDefinitionGroup* TMaterialTreeModel::GroupAt(const QModelIndex& Node) const
{
    return !Node.isValid() ? FRoot : Node.column() == 0 ? Definition(Node).AsGroup() : nullptr;
}

QModelIndex TMaterialTreeModel::index(int Row, int Column, const QModelIndex& Parent) const
{
    return hasIndex(Row, Column, Parent) ? createIndex(Row, Column, &GroupAt(Parent)->GetItem(Row))
                                         : QModelIndex();
}

QModelIndex TMaterialTreeModel::parent(const QModelIndex& Cell) const
{
    const TTreeDefinitionNode* Parent = Cell.isValid() ? Definition(Cell).Parent() : nullptr;
    return Parent && Parent != FRoot ? createIndex(Parent->Index(), 0, Parent) : QModelIndex();
}

int TMaterialTreeModel::rowCount(const QModelIndex& Parent) const
{
    const TTreeDefinitionGroup* Group = GroupAt(Parent);
    return Group ? Group->ItemCount() : 0;
}

QVariant TMaterialTreeModel::data(const QModelIndex& Cell, int Role) const
{
    const TActualColumn* Column = ActualColumn(Cell.column());
    if (!Column || (Role != Qt::DisplayRole && Role != Qt::ToolTipRole))
        return {};
    const TTreeNodeViewer Shown = Viewer(Cell);
    if (Role == Qt::DisplayRole)
        return Shown.GetText(Column->ColumnType);
    // The tool tip shows what a cell may have no room for.
    const QString Text = Shown.Is(TPropertyKind::Text) || Shown.Is(TPropertyKind::LargeText)
                             ? Shown.GetText(mcValue)
                             : Shown.GetMultiLineText().remove(u'\r');
    return Column->ColumnType == mcValue && !Text.isEmpty()
               ? "<p>" + Text.toHtmlEscaped().replace(u'\n', "<br>") + "</p>"
               : QVariant();
}

QVariant TMaterialTreeModel::headerData(int Column, Qt::Orientation, int Role) const
{
    const TActualColumn* Actual = ActualColumn(Column);
    return Role == Qt::DisplayRole && Actual ? Actual->Caption : QVariant();
}
