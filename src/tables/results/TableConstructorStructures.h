#pragma once

#include "tables/results/StructureRows.h"
#include "tables/results/TableConstructorReport.h"

// Results at the nodes or stress points of structure elements, or per element. The nodes of a disabled
// structure have no values. Tables of displacements list both sides of an interface.
class TTableConstructorReportStructure : public TTableConstructorReport
{
public:
    // Kind is nspStructureNode, nspStructureStressPoint or nspStructureElement. The model must have the
    // structures (ids).
    TTableConstructorReportStructure(const TResultData& Results, TOptions Options, TNSPType Kind,
                                     std::vector<int> Structures);

    std::optional<TNodeStressPoint> CurvePointOf(int Row) const override;

private:
    void CreateRows() override;
    void CreateColumns() override;
    TColumnDataAdaptor ValueAdaptor(const TResultColumn& Column) const override;
    bool IsInterface(int Structure) const;

    const TNSPType FKind;
    const std::vector<int> FStructuralElements;
    std::optional<TElementColumnDataStructureElement> FRows;
};
