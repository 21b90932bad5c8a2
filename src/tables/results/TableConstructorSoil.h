#pragma once

#include "tables/results/SoilRows.h"
#include "tables/results/TableConstructorReport.h"

// Results at the nodes or stress points of soil elements, or per element. Where a quantity does not apply to
// a cluster, its cells have no value.
class TTableConstructorReportSoilElement : public TTableConstructorReport
{
public:
    // Kind is nspNode, nspStressPoint or nspSoilElement. Elements are indices.
    TTableConstructorReportSoilElement(const TResultData& Results, TOptions Options, TNSPType Kind,
                                       std::vector<int> Elements);

    std::optional<TNodeStressPoint> CurvePointOf(int Row) const override;

private:
    void CreateRows() override;
    void CreateColumns() override;
    TColumnDataAdaptor ValueAdaptor(const TResultColumn& Column) const override;

    const TNSPType FKind;
    std::vector<int> FSoilElements; // until the rows take them
    std::optional<TElementColumnDataSoilElement> FRows;
};
