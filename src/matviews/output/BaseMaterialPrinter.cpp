/*
 * Collects the rows of material sets for output by walking the tree definitions from the top.
 * PrintableGroups opens one list per top-level item and AppendPrintable fills it depth first, each
 * group before its items. The first set alone decides which controllers are walked, while the
 * tests for published properties and for points are given all sets.
 */
#include "matviews/output/BaseMaterialPrinter.h"

#include "matviews/definitions/TreeController.h"

TBaseMaterialPrinter::TBaseMaterialPrinter(TSvkMaterialListFilter Materials,
                                           const TMaterialColumnsDefinition& ColumnsDefinition,
                                           const TUnitConverter& Units)
    : FMaterials(std::move(Materials)), FColumnsDefinition(ColumnsDefinition), FUnits(Units),
      FIDTreeDefinitionIdentification(TMaterialTreeController::ParameterName(ppMaterialName)),
      FIDTreeDefinitionSoilModel(TMaterialTreeController::ParameterName(ppSoilModel))
{
}

bool TBaseMaterialPrinter::HasPoints(const TTreeDefinitionNode& XYList) const
{
    // One set with points is enough to keep the list for all of them.
    return std::ranges::any_of(FMaterials, [&](TSvkMaterial* Set) {
        return !TTreeNodeViewer(XYList, Set, FUnits).GetMultiLineText().isEmpty();
    });
}

void TBaseMaterialPrinter::AppendPrintable(const TTreeDefinitionNode& Node, TXYLists Lists, TRows& Rows) const
{
    const TTreeDefinitionGroup* Group = Node.AsGroup();
    const bool IsLeftOut =
        Viewer(Node, {}).Is(TPropertyKind::XYList) && (Lists == TXYLists::LeftOut || !HasPoints(Node));
    // Returning here also drops everything below the node, because its items are visited only
    // further down.
    if ((Group && Group->IsHeader) || IsLeftOut || !HasPublishedProperty(Node, FMaterials))
        return;
    Rows.push_back(&Node);
    if (Group)
        for (const auto& Item : Group->Items())
            AppendPrintable(*Item, Lists, Rows);
}

std::vector<TBaseMaterialPrinter::TRows> TBaseMaterialPrinter::PrintableGroups(TXYLists Lists) const
{
    std::vector<TRows> Groups;
    // The first set is needed to find the controllers, so without sets the result is empty.
    if (!FMaterials.empty())
        for (const auto* Controller :
             TMaterialTreeControllers::GetAssociatedObjectListFor(*FMaterials.front()))
            for (const auto& Item : Controller->TreeDefinition().Items())
                AppendPrintable(*Item, Lists, Groups.emplace_back());
    // A list is created before its item is tested, so a rejected item leaves an empty one behind.
    std::erase_if(Groups, [](const TRows& Rows) { return Rows.empty(); });
    return Groups;
}
