#pragma once

#include "materials/MaterialPropertyAccess.h"
#include "matviews/xylist/XYListFactory.h"
#include "widgets/chart/Chart.h"

#include <QAbstractTableModel>

// The points of an x-y list in display units, one row each. Every change goes to the property at once.
class TXYListModel : public QAbstractTableModel
{
public:
    TXYListModel(TSvkMaterial& Material, const QString& PropertyName, const TUnitConverter& Units,
                 bool ReadOnly, QObject* Parent = nullptr);

    const TMatTable& Points() const { return FPoints; }
    bool IsEditable() const { return !FReadOnly && FProperty.Exists() && !FProperty.ReadOnly(); }
    // Reads the property again, in the current units.
    void Reload();

    // Continues the last segment; the first two points are (0, 0).
    void AddPoint();
    // Inserts the midpoint between the point before Row (or the origin) and that of Row, unless their x
    // agree.
    void InsertPoint(int Row);
    // A curve keeps at least two points.
    bool CanDelete() const { return IsEditable() && rowCount() > 2; }
    void DeletePoint(int Row);

    int rowCount(const QModelIndex& Parent = {}) const override
    {
        return Parent.isValid() ? 0 : FPoints.RowCount();
    }
    int columnCount(const QModelIndex& Parent = {}) const override { return Parent.isValid() ? 0 : 2; }
    Qt::ItemFlags flags(const QModelIndex& Cell) const override;
    QVariant data(const QModelIndex& Cell, int Role) const override;
    bool setData(const QModelIndex& Cell, const QVariant& Value, int Role = Qt::EditRole) override;
    // A column's header is two lines of markup: the quantity and its unit.
    QVariant headerData(int Section, Qt::Orientation Orientation, int Role) const override;

private:
    QPointF Point(int Row) const { return {FPoints.Cell(Row, 0), FPoints.Cell(Row, 1)}; }
    void Insert(int Row, QPointF Value);

    TMaterialPropertyAccess FProperty;
    const TMPXYListFactory& FFactory;
    const TUnitConverter& FUnits;
    bool FReadOnly;
    TMatTable FPoints;
};

// The points as one line with circles, without a legend.
TChart XYListChart(const TMatTable& Points);
