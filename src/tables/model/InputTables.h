#pragma once

#include "core/math/SvkPoint.h"
#include "tables/model/TabelDataModel.h"

// The nodes at the points that were drawn.
class TTableDataInputNodes : public TTabelDataModel
{
public:
    using TTabelDataModel::TTabelDataModel;

private:
    struct TInputNodes
    {
        int Index; // in the model's list, from 0
        int Number;
        TSvkPoint Coord;
    };

    void CreateTables() override;
    void FillRows() override;
    void CreateColumns() override;

    std::vector<TInputNodes> FRows;
};

// The nodes that are fixed in some direction in the loaded phase.
class TTableDataNodeFixities : public TTabelDataModel
{
public:
    using TTabelDataModel::TTabelDataModel;

private:
    struct TNodeFixData
    {
        int Number;
        bool FixX, FixY, FixZ, FixR;
    };

    void CreateTables() override;
    void FillRows() override;
    void CreateColumns() override;

    std::vector<TNodeFixData> FRows;
};

// The volume of each cluster of a 2D model, and how it has changed.
class TTableDataClusterVolumes : public TTabelDataModel
{
public:
    using TTabelDataModel::TTabelDataModel;

private:
    struct TClusterRow
    {
        int ID;
        double Volume;
        double TotalStrain, PhaseStrain;
    };

    void CreateTables() override;
    void FillRows() override;
    void CreateColumns() override;

    std::vector<TClusterRow> FRows;
};
