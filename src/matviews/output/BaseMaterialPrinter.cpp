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

void TBaseMaterialPrinter::AppendPrintable(const TTreeDefinitionNode& Node, TRows& Rows) const
{
    const TTreeDefinitionGroup* Group = Node.AsGroup();
    if ((Group && Group->IsHeader) || Viewer(Node, {}).Is(TPropertyKind::XYList) ||
        !HasPublishedProperty(Node, FMaterials))
        return;
    Rows.push_back(&Node);
    if (Group)
        for (const auto& Item : Group->Items())
            AppendPrintable(*Item, Rows);
}

std::vector<TBaseMaterialPrinter::TRows> TBaseMaterialPrinter::PrintableGroups() const
{
    std::vector<TRows> Groups;
    if (!FMaterials.empty())
        for (const auto* Controller :
             TMaterialTreeControllers::GetAssociatedObjectListFor(*FMaterials.front()))
            for (const auto& Item : Controller->TreeDefinition().Items())
                AppendPrintable(*Item, Groups.emplace_back());
    std::erase_if(Groups, [](const TRows& Rows) { return Rows.empty(); });
    return Groups;
}
