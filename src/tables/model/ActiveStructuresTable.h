#pragma once

#include "storage/quantities/SharedEnums.h"
#include "tables/model/TabelDataModel.h"

// Which structure elements are active in which phase: a table per kind of structure, a column per phase.
class TTableDataActiveStructures : public TTabelDataModel
{
public:
    using TTabelDataModel::TTabelDataModel;
    bool ShowsAllPhases() const override { return true; }

    TStructureType TableType(int Index) const { return FTables.at(Index).Type; }

private:
    struct TActiveStructuresData
    {
        TStructureType Type;
        std::vector<int> IDs{};
        std::vector<std::vector<bool>> ActivePhase{}; // per phase, per element
    };

    void CreateTables() override;
    void FillRows() override;
    void CreateColumns() override;

    std::vector<TActiveStructuresData> FTables;
};
