#include "matviews/MaterialGroups.h"

#include "core/text/Translate.h"
#include "materials/soil/SoilStrategies.h"

#include <map>

namespace {
QString FullyQualifiedName(const TSvkMaterial& Material)
{
    const QString Type = TranslateText(Material.MaterialTypeName());
    const auto* Soil = dynamic_cast<const TMatSoil*>(&Material);
    if (!Soil)
        return Type;
    const auto* UserDefined = dynamic_cast<const TMatSoilUserDefinedStrategy*>(Soil->Strategy());
    return Type + " - " +
           (UserDefined ? UserDefined->GetFullyQualifiedUserModelName()
                        : TranslateText(GetSoilModelName(Soil->SoilModel())));
}
} // namespace

std::vector<const TClassInfo*> MaterialClassesOf(const TSvkMaterialList& List)
{
    std::vector<const TClassInfo*> Classes;
    for (const TSvkMaterial* Material : MaterialsOfType<TSvkMaterial>(List))
        if (std::ranges::find(Classes, &Material->Class()) == Classes.end())
            Classes.push_back(&Material->Class());
    return Classes;
}

void NumberMaterials(TSvkMaterialList& List)
{
    const TUpdateBlock Block(List);
    std::map<const TClassInfo*, int> Counts;
    for (TSvkMaterial* Material : MaterialsOfType<TSvkMaterial>(List))
        if (const int Number = ++Counts[&Material->Class()]; Number != Material->Number())
            Material->SetNumber(Number);
}

TMaterialsGroupList GroupMaterials(const TSvkMaterialListFilter& Materials)
{
    TMaterialsGroupList Groups;
    for (TSvkMaterial* Material : Materials) {
        const QString Name = FullyQualifiedName(*Material);
        const auto Known = std::ranges::find_if(Groups, [&](const TMaterialsGroup& Group) {
            return Group.FullyQualifiedName.compare(Name, Qt::CaseInsensitive) == 0;
        });
        (Known == Groups.end() ? Groups.emplace_back(TMaterialsGroup{Name, {}}) : *Known)
            .ModelsList.push_back(Material);
    }
    return Groups;
}
