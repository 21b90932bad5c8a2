/*
 * Presents a property's points as a table of two columns and writes each edit back. FPoints is a
 * working copy: an edit changes it, tells the views and then stores the whole table through
 * FProperty.
 */
#include "matviews/xylist/XYListModel.h"

// The property must be an x-y list, as the result of GetFactoryFor is dereferenced. FProperty is
// declared before FFactory and FPoints because both are initialized from it.
TXYListModel::TXYListModel(TSvkMaterial& Material, const QString& PropertyName, const TUnitConverter& Units,
                           bool ReadOnly, QObject* Parent)
    : QAbstractTableModel(Parent), FProperty(Material, PropertyName, Units),
      FFactory(*GetFactoryFor(FProperty.Property())), FUnits(Units), FReadOnly(ReadOnly),
      FPoints(FProperty.Points())
{
}

void TXYListModel::Reload()
{
    beginResetModel();
    // A property that has ceased to exist leaves an empty, uneditable table.
    FPoints = FProperty.Exists() ? FProperty.Points() : TMatTable();
    endResetModel();
}

void TXYListModel::Insert(int Row, QPointF Value)
{
    if (!IsEditable())
        return;
    beginInsertRows({}, Row, Row);
    // The cells lie row by row, two to a point, so row 2 starts at cell 4.
    FPoints.Cells.insert(FPoints.Cells.begin() + 2 * Row, {Value.x(), Value.y()});
    endInsertRows();
    FProperty.SetPoints(FPoints);
}

void TXYListModel::AddPoint()
{
    const int Count = rowCount();
    // After (1, 10) and (3, 20) comes (5, 30).
    Insert(Count, Count < 2 ? QPointF() : 2 * Point(Count - 1) - Point(Count - 2));
}

void TXYListModel::InsertPoint(int Row)
{
    constexpr double SmallestGap = 1e-10;
    if (Row < 0 || Row >= rowCount())
        return;
    const QPointF Before = Row > 0 ? Point(Row - 1) : QPointF();
    const double Gap = Point(Row).x() - Before.x();
    // Before the first point the gap is signed: (4, 8) gives (2, 4), but a first x of zero or less
    // gives nothing. Between points the size alone counts, so falling x values work too.
    if ((Row > 0 ? std::abs(Gap) : Gap) > SmallestGap)
        Insert(Row, (Before + Point(Row)) / 2);
}

void TXYListModel::DeletePoint(int Row)
{
    if (!CanDelete() || Row < 0 || Row >= rowCount())
        return;
    beginRemoveRows({}, Row, Row);
    FPoints.Cells.erase(FPoints.Cells.begin() + 2 * Row, FPoints.Cells.begin() + 2 * Row + 2);
    endRemoveRows();
    FProperty.SetPoints(FPoints);
}

Qt::ItemFlags TXYListModel::flags(const QModelIndex&) const
{
    return IsEditable() ? Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsEditable : Qt::ItemIsEnabled;
}

QVariant TXYListModel::data(const QModelIndex& Cell, int Role) const
{
    if (Role != Qt::DisplayRole && Role != Qt::EditRole)
        return {};
    const double Value = FPoints.Cell(Cell.row(), Cell.column());
    return Role == Qt::EditRole ? QVariant(Value) : FormatMaterialValue(Value);
}

bool TXYListModel::setData(const QModelIndex& Cell, const QVariant& Value, int)
{
    if (!IsEditable())
        return false;
    // Column 0 is x and column 1 is y, so the y of row 2 is cell 5.
    FPoints.Cells.at(std::size_t(2 * Cell.row() + Cell.column())) = Value.toDouble();
    Q_EMIT dataChanged(Cell, Cell);
    FProperty.SetPoints(FPoints);
    return true;
}

QVariant TXYListModel::headerData(int Section, Qt::Orientation Orientation, int Role) const
{
    if (Orientation == Qt::Horizontal && Role == Qt::DisplayRole)
        return FFactory.Header(Section) + u'\n' + FFactory.UnitText(Section, FUnits);
    return QAbstractTableModel::headerData(Section, Orientation, Role);
}

TChart XYListChart(const TMatTable& Points)
{
    TChart Chart{.LegendVisible = false};
    TChartSeries& Series = Chart.AddLineSeries();
    Series.Marker = TChartMarker::Circle;
    for (int Row = 0; Row < Points.RowCount(); ++Row)
        Series.AddXY(Points.Cell(Row, 0), Points.Cell(Row, 1));
    return Chart;
}
