#pragma once

#include "matviews/definitions/NodeViewer.h"

// What the printer and the text writer share: they walk the same definitions as the screen does.
class TBaseMaterialPrinter
{
public:
    // The sets, the definition and the units must outlive this object.
    TBaseMaterialPrinter(TSvkMaterialListFilter Materials,
                         const TMaterialColumnsDefinition& ColumnsDefinition, const TUnitConverter& Units);

protected:
    using TRows = std::vector<const TTreeDefinitionNode*>;

    enum class TXYLists { LeftOut, InRows };

    // The printable rows of all pages of the first set: one list per top-level group, which comes first in
    // it. Header groups and whatever no set publishes are left out, as are x-y lists without points.
    std::vector<TRows> PrintableGroups(TXYLists Lists) const;
    TTreeNodeViewer Viewer(const TTreeDefinitionNode& Node, const TActualColumn& Column) const
    {
        return {Node, Column, FMaterials, FUnits};
    }

    const TSvkMaterialListFilter FMaterials;
    const TMaterialColumnsDefinition& FColumnsDefinition;
    const TUnitConverter& FUnits;
    const TTreeDefinitionIntrinsicProperty FIDTreeDefinitionIdentification, FIDTreeDefinitionSoilModel;

private:
    bool HasPoints(const TTreeDefinitionNode& XYList) const;
    void AppendPrintable(const TTreeDefinitionNode& Node, TXYLists Lists, TRows& Rows) const;
};
