#pragma once

#include "matviews/definitions/NodeViewer.h"

#include <QAbstractItemModel>

// A tree definition over the actual columns of some sets, followed by one empty column that fills the width.
class TMaterialTreeModel : public QAbstractItemModel
{
public:
    TMaterialTreeModel(const TMaterialColumnsDefinition& ColumnsDefinition, const TUnitConverter& Units,
                       QObject* Parent);

    const TSvkMaterialListFilter& Materials() const { return FMaterials; }
    void SetMaterials(const TSvkMaterialListFilter& Value);
    // Null shows no rows.
    void SetRoot(const TTreeDefinitionGroup* Value);
    const TUnitConverter& Units() const { return FUnits; }

    const TActualColumsArray& ActualColumns() const { return FActualColumns; }
    // Null for the filler column.
    const TActualColumn* ActualColumn(int Column) const;
    static const TTreeDefinitionNode& Definition(const QModelIndex& Cell);
    TTreeNodeViewer Viewer(const QModelIndex& Cell) const;

    QModelIndex index(int Row, int Column, const QModelIndex& Parent = {}) const override;
    QModelIndex parent(const QModelIndex& Cell) const override;
    int rowCount(const QModelIndex& Parent = {}) const override;
    int columnCount(const QModelIndex& = {}) const override { return int(FActualColumns.size()) + 1; }
    QVariant data(const QModelIndex& Cell, int Role) const override;
    QVariant headerData(int Column, Qt::Orientation Orientation, int Role) const override;

private:
    const TTreeDefinitionGroup* GroupAt(const QModelIndex& Node) const;

    const TMaterialColumnsDefinition& FColumnsDefinition;
    const TUnitConverter& FUnits;
    TSvkMaterialListFilter FMaterials;
    TActualColumsArray FActualColumns;
    const TTreeDefinitionGroup* FRoot = nullptr;
};
