#pragma once

#include "core/math/SvkPoint.h"
#include "storage/quantities/SharedEnums.h"
#include "tables/model/TabelDataModel.h"

#include <array>
#include <deque>

struct TStructure;

// One node of one load, in storage units. NaN stands for what is not available.
struct TElementColumnDataLoadInfo
{
    int ID = 0; // of the load within its table, from 1
    int NodeNumber = 0;
    int LocalEnumeration = 0; // from 1
    double WorkplaneLevel = 0;
    TSvkPoint NodeCoordinates;
    TSvkPoint Load, AppliedLoad, DynamicLoad; // Load may be a prescribed displacement
    double BendingMoment = 0;
    std::array<bool, 3> Free{}; // directions in which no displacement is prescribed
};

// Tables of the loads that are active in the loaded phase. The rows of one load form a framed group.
class TTableDataLoadInfo : public TTabelDataModel
{
public:
    using TTabelDataModel::TTabelDataModel;

protected:
    using TRow = TElementColumnDataLoadInfo;
    struct TLeadingColumns
    {
        bool LocalNumber = true;
        bool Workplane = true; // if the project has work planes
    };
    using THeaders = std::array<QString, 3>; // X, Y and Z

    void AddLoadTable(const QString& TableCaption);
    void AddRows(int Index, const TStructure& Load);
    // Number, node and position.
    void AddLeadingColumns(int Index, TLeadingColumns Columns);
    void AddVectorColumns(int Index, const THeaders& Headers, TUnitType Unit, TSvkPoint TRow::*Vector);
    TColumn& AddGroupedColumn(int Index, const QString& Header, TUnitType Unit,
                              std::function<double(const TRow&)> Value);

    std::deque<std::vector<TRow>> FRows; // per table
};

// Point, line and distributed loads, in this order.
class TTableDataLoads : public TTableDataLoadInfo
{
public:
    using TTableDataLoadInfo::TTableDataLoadInfo;

private:
    void CreateTables() override;
    void FillRows() override;
    void CreateColumns() override;
};

class TTableDataDisplacements : public TTableDataLoadInfo
{
public:
    using TTableDataLoadInfo::TTableDataLoadInfo;

private:
    void CreateTables() override;
    void FillRows() override;
    void CreateColumns() override;
};

class TTableDataWaterLoads : public TTableDataLoadInfo
{
public:
    using TTableDataLoadInfo::TTableDataLoadInfo;

private:
    void CreateTables() override;
    void FillRows() override;
    void CreateColumns() override;
};
