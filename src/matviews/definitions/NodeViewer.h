#pragma once

#include "materials/MaterialPropertyAccess.h"
#include "matviews/definitions/ColumnsDefinition.h"
#include "matviews/definitions/TreeDefinition.h"

#include <optional>

// One row of a tree definition for one material set: the texts that the screen, the printer and the
// clipboard all show. A set that lacks the row's property has empty cells.
class TTreeNodeViewer
{
public:
    TTreeNodeViewer(const TTreeDefinitionNode& Node, TSvkMaterial* Material, const TUnitConverter& Units);
    // For a column without a set of its own, the first of Materials that has the property.
    TTreeNodeViewer(const TTreeDefinitionNode& Node, const TActualColumn& Column,
                    const TSvkMaterialListFilter& Materials, const TUnitConverter& Units);

    // Null for a group and for a set without the property.
    const TMaterialPropertyAccess* IntrinsicProperty() const { return FProperty ? &*FProperty : nullptr; }
    bool Is(TPropertyKind Kind) const { return FProperty && FProperty->Kind() == Kind; }

    // Captions and units are markup, values are plain text.
    QString GetText(TMaterialColumnType ColumnType) const;
    // The points of an x-y list, one PointText per line; empty when the list is read-only.
    QString GetMultiLineText() const;
    int CellHeight() const { return Is(TPropertyKind::LargeText) ? 50 : 25; }
    bool CanRightAlign() const { return Is(TPropertyKind::Double); }

private:
    QString ValueText() const;

    const TTreeDefinitionNode& FNode;
    std::optional<TMaterialPropertyAccess> FProperty;
};

// "(x,y)", or "(x;y)" where numbers have a decimal comma.
QString PointText(const QString& X, const QString& Y);

// Whether at least one of the sets publishes the node's property, or for a group any property below it.
bool HasPublishedProperty(const TTreeDefinitionNode& Node, const TSvkMaterialListFilter& Materials);
