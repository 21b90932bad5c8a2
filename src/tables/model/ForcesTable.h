#pragma once

#include "forces/BodyForces.h"
#include "tables/model/TabelDataModel.h"

// The forces on a body of soil: one row per kind, and what is out of balance.
class TTableDataForces : public TTabelDataModel
{
public:
    TTableDataForces(TOutputProjectManager& ProjectManager, const TBodyForces& Forces);

private:
    struct TRow
    {
        QString Caption;
        TResultant Resultant; // in storage units
    };

    void CreateTables() override;
    void FillRows() override {} // the constructor has
    void CreateColumns() override;

    std::vector<TRow> FRows;
    TSvkPoint FCentroid; // of the moments
};
