#include "project/views/VisualizationDataManager.h"

#include "core/text/Translate.h"

#include <algorithm>
#include <map>

namespace {

struct TKindFacts
{
    TViewKind Kind;
    const char* Caption;
    TViewIcon Icon3D, Icon2D = Icon3D;
};

constexpr TKindFacts KindFacts[] = {
    {TViewKind::Model, "Model view", TViewIcon::Model3D, TViewIcon::Model2D},
    {TViewKind::Structures, "Structure view", TViewIcon::Structures3D, TViewIcon::Structures2D},
    {TViewKind::Workplane, "Work plane view", TViewIcon::Workplane},
    {TViewKind::Forces, "Forces view", TViewIcon::Forces},
    {TViewKind::ModelTable, "Model table", TViewIcon::Table},
    {TViewKind::StructuresTable, "Structure table", TViewIcon::Table},
    {TViewKind::CrossSection, "Cross section view", TViewIcon::CrossSection3D, TViewIcon::CrossSection2D},
    {TViewKind::CrossSectionTable, "Cross section table", TViewIcon::Table},
    {TViewKind::CSStructures, "Structure cross section view", TViewIcon::Structures2D},
    {TViewKind::CSStructuresTable, "Structure cross section table", TViewIcon::Table},
    {TViewKind::SoilStructureForces, "Structural forces in volumes view", TViewIcon::SoilStructureForces},
    {TViewKind::SoilStructureForcesTable, "Structural forces in volumes table", TViewIcon::Table},
    {TViewKind::CSCurves, "Cross section curves", TViewIcon::Table},
    {TViewKind::StructureCurves, "Structure curves", TViewIcon::Table},
    {TViewKind::StructureCSCurves, "Structure cross section curves", TViewIcon::Table},
};

TKindFacts FactsOf(TViewKind Kind)
{
    const auto* Found = std::ranges::find(KindFacts, Kind, &TKindFacts::Kind);
    return Found == std::end(KindFacts) ? TKindFacts{Kind, "Unknown", TViewIcon::Model3D} : *Found;
}

std::map<TViewKind, TVisualizationDataBaseClass>& Classes()
{
    static std::map<TViewKind, TVisualizationDataBaseClass> Registered;
    return Registered;
}

} // namespace

void TVisualizationDataManager::Register(TViewKind Identifier, const TVisualizationDataBaseClass& Class)
{
    Q_ASSERT(int(Identifier) > 0);
    Classes().emplace(Identifier, Class);
}

const TVisualizationDataBaseClass*
TVisualizationDataManager::GetVisualizationDataBaseClass(TViewKind Identifier)
{
    const auto Found = Classes().find(Identifier);
    return Found == Classes().end() ? nullptr : &Found->second;
}

TViewKind TVisualizationDataManager::GetIdentifier(const TVisualizationDataBase& Document)
{
    for (const auto& [Kind, Class] : Classes())
        if (*Class.Type == typeid(Document))
            return Kind;
    return TViewKind::None;
}

QString TVisualizationDataManager::GetDescription(TViewKind Identifier)
{
    return TranslateText(FactsOf(Identifier).Caption);
}

TViewIcon TVisualizationDataManager::GetIconID(TViewKind Identifier, bool Is3D)
{
    return Is3D ? FactsOf(Identifier).Icon3D : FactsOf(Identifier).Icon2D;
}
