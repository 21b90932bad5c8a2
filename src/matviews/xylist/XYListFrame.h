#pragma once

#include "matviews/xylist/XYListModel.h"
#include "widgets/Commands.h"

#include <QWidget>

class QTableView;
class TSorvikChart;

// An x-y list as a chart above a table of its points, with buttons to insert, add and delete points.
class TMaterialPropertyXYList : public QWidget
{
public:
    TMaterialPropertyXYList(TSvkMaterial& Material, const QString& PropertyName, const TUnitConverter& Units,
                            bool ReadOnly, QWidget* Parent = nullptr);

    TXYListModel& Model() const { return *FModel; }
    QSize sizeHint() const override { return {273, 464}; }

private:
    void PointsChanged();

    TXYListModel* FModel;
    TSorvikChart* FChart;
    QTableView* FGrid;
    TCommands FCommands{*this};
};
