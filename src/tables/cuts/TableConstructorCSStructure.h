#pragma once

#include "crosssections/StructureCut.h"
#include "tables/results/StructureRows.h"
#include "tables/results/TableConstructorReport.h"

// The points where a cut meets structures, piece by piece. Every quantity gets a column; one that the step
// lacks has no values.
class TTableConstructorCSStructure final : public TTableConstructor
{
public:
    TTableConstructorCSStructure(const TResultData& Results, TCrossSectionStructureList Pieces,
                                 TTableConstructorReport::TOptions Options);

private:
    void SetTableCaption() override { TableManager().Caption = FOptions.Caption; }
    void CreateRows() override;
    void CreateColumns() override;
    // One per row.
    std::vector<double> ValuesOf(TContourType Quantity) const;

    const TCrossSectionStructureList FCSStructureList;
    const TTableConstructorReport::TOptions FOptions;
    std::optional<TElementColumnDataStructureElement> FRows;
};
