/*
 * Finds material sets by number, answers questions about their soil model or drainage, and gives
 * structure sets their default colours. Files refer to a set by its position among the sets of its
 * class, so lookups first filter the list by class and then index the result. The predicates
 * accept null, which lets callers pass the material of a cluster that has none.
 */
#include "model/MaterialLookup.h"

#include "core/math/Tolerances.h"
#include "core/text/Translate.h"
#include "materials/StructureMaterials.h"
#include "materials/soil/SoilMaterial.h"
#include "materials/soil/UserLibraries.h"

#include <algorithm>

namespace {

TSvkMaterialListFilter OfClass(const TSvkMaterialList& List, const TClassInfo* Class)
{
    // Without a class the result is empty, so loads end up with a null material and a count of 0.
    return Class ? FilterMaterials(List, {Class}, true) : TSvkMaterialListFilter();
}

TSvkMaterial* ByNumber(const TSvkMaterialListFilter& Materials, int Number)
{
    // Numbers start at 1: with 3 sets, number 3 is Materials[2], while 0 and 4 give null.
    return Number >= 1 && Number <= std::ssize(Materials) ? Materials[Number - 1] : nullptr;
}

// Structure types with the same class share one numbering: number 2 of a wall and number 2 of a
// floor are the same set. Interfaces and volume piles use soil sets, so their numbers count like
// those of clusters. Types without a case, such as loads, have no class.
const TClassInfo* MaterialClassOf(TStructureType StructureType)
{
    switch (StructureType) {
    case fsBeam:
        return &TMatBeam::StaticClass();
    case fsPlate:
    case fsWall:
    case fsFloor:
        return &TMatPlate3D::StaticClass();
    case fsPlate2D:
        return &TMatPlate2D::StaticClass();
    case fsInterface:
    case fsVolumePile:
        return &TMatSoil::StaticClass();
    case fsGeoGrid:
    case fsGeoGrid2D:
        return &TMatGeoGrid::StaticClass();
    case fsPointSupport:
        return &TMatSpring::StaticClass();
    case fsEmbeddedPile:
        return &TMatEmbeddedPile::StaticClass();
    case fsFixedAnchor:
    case fsNodeToNodeAnchor:
        return &TMatAnchor::StaticClass();
    case fsAnchorGroutBody:
        return &TMatGroundAnchor::StaticClass();
    case fsEmbeddedPileRow:
        return &TMatEmbeddedPile2D::StaticClass();
    default:
        return nullptr;
    }
}

bool IsModel(const TSvkMaterial* Material, std::initializer_list<TSoilModelValue> Models)
{
    // A null material matches no model, so each predicate built on this returns false for it.
    return Material && std::ranges::find(Models, Material->SoilModel()) != Models.end();
}

bool IsDrainage(const TSvkMaterial* Material, TDrainageSetting Drainage)
{
    // The parameter is looked for first, so that Choice is read only from a material that has a
    // drainage setting.
    return Material && Material->GetParameter(ppDrainage) && Material->Choice(ppDrainage) == Drainage;
}

} // namespace

// --- By number

TMatSoil* GetSoilMaterial(const TSvkMaterialList& List, int Number)
{
    return static_cast<TMatSoil*>(ByNumber(OfClass(List, &TMatSoil::StaticClass()), Number));
}

int GetSoilMaterialCount(const TSvkMaterialList& List)
{
    return int(OfClass(List, &TMatSoil::StaticClass()).size());
}

TSvkMaterial* GetStructureMaterialByNumber(const TSvkMaterialList& List, TStructureType StructureType,
                                           int Number)
{
    // Anchors step in only if the list has no spring set at all. With at least one, a number
    // beyond the springs gives null.
    TSvkMaterialListFilter Materials = OfClass(List, MaterialClassOf(StructureType));
    // Older projects describe point supports by anchors.
    if (StructureType == fsPointSupport && Materials.empty())
        Materials = OfClass(List, &TMatAnchor::StaticClass());
    return ByNumber(Materials, Number);
}

int GetStructureMaterialCount(const TSvkMaterialList& List, TStructureType StructureType)
{
    // 2D geogrids share the sets that are counted for fsGeoGrid.
    return StructureType == fsGeoGrid2D ? 0 : int(OfClass(List, MaterialClassOf(StructureType)).size());
}

// --- Soil models

TSoilModelType GetMaterialSoilModelType(const TSvkMaterial* Material)
{
    // There is no default case, so a value without a case leaves the switch and throws. A new soil
    // model needs a case here before clusters can use it, because ResolveMaterials calls this for
    // each of them. A null material is treated as value 0.
    switch (Material ? Material->SoilModel() : 0) {
    case smvNone:
        return smNone;
    case smvLinearElastic:
        return smLinearElastic;
    case smvMohrCoulomb:
        return smMohrCoulomb;
    case smvHardeningSoil:
        return smHardeningSoil;
    case smvHSSmall:
        return smHSSmall;
    case smvSoftSoil:
        return smSoftSoil;
    case smvSoftSoilCreep:
        return smSoftSoilCreep;
    case smvJointedRock:
        return smJointedRock;
    case smvModifiedCamClay:
        return smModifiedCamClay;
    case smvAnisotropicShearStrength:
        return smAnisotropicShearStrength;
    case smvHoekBrown:
        return smHoekBrown;
    case smvSekiguchiOhta:
        return smSekiguchiOhta;
    case smvSekiguchiOhtaEVP:
        return smSekiguchiOhtaEVP;
    case smvUserDefined:
        return smUserDefined;
    }
    throw EMaterialLookup(TranslateText("Unknown Material Type"));
}

bool MaterialIsElastic(const TSvkMaterial* Material)
{
    return IsModel(Material, {smvLinearElastic});
}
bool MaterialIsIsotropic(const TSvkMaterial* Material)
{
    return IsModel(Material, {smvHardeningSoil, smvHSSmall, smvSoftSoil, smvSoftSoilCreep, smvModifiedCamClay,
                              smvSekiguchiOhta, smvSekiguchiOhtaEVP});
}
bool MaterialIsSoftening(const TSvkMaterial* Material)
{
    // Only the model value is compared, so every user-defined model counts, whatever it computes.
    return IsModel(Material, {smvHardeningSoil, smvHSSmall, smvAnisotropicShearStrength, smvUserDefined});
}
bool MaterialIsCamClay(const TSvkMaterial* Material)
{
    // Wider than MaterialIsModifiedCamClay, as both soft soil models count too.
    return IsModel(Material, {smvSoftSoil, smvSoftSoilCreep, smvModifiedCamClay});
}
bool MaterialIsModifiedCamClay(const TSvkMaterial* Material)
{
    return IsModel(Material, {smvModifiedCamClay});
}
bool MaterialIsHssmall(const TSvkMaterial* Material)
{
    return IsModel(Material, {smvHSSmall});
}
bool MaterialIsJointedRock(const TSvkMaterial* Material)
{
    return IsModel(Material, {smvJointedRock});
}
bool MaterialIsASS(const TSvkMaterial* Material)
{
    return IsModel(Material, {smvAnisotropicShearStrength});
}
bool MaterialIsHoekBrown(const TSvkMaterial* Material)
{
    return IsModel(Material, {smvHoekBrown});
}
bool MaterialIsSekiguchiOhta(const TSvkMaterial* Material)
{
    return IsModel(Material, {smvSekiguchiOhta, smvSekiguchiOhtaEVP});
}
bool MaterialIsUserDefined(const TSvkMaterial* Material)
{
    return IsModel(Material, {smvUserDefined});
}
bool MaterialIsNonporous(const TSvkMaterial* Material)
{
    return IsDrainage(Material, dsNonPorous);
}
bool MaterialIsUnDrainedC(const TSvkMaterial* Material)
{
    return IsDrainage(Material, dsUndrainedC);
}
bool IsStructureMaterialElastic(const TSvkMaterial* Material)
{
    // Unlike in the soil predicates, null gives true here: a structure without material counts as
    // elastic.
    return !Material || Material->Choice(ppElasticity) == 0;
}

double GetMaterialInitialVoidRatio(const TSvkMaterial* Material)
{
    // The void ratio is n / (1 - n), so a porosity of 0.2 gives 0.2 / 0.8 = 0.25. At a porosity of
    // 1 the divisor vanishes and 1e100 stands for infinity; a null material is given that porosity
    // to get the same result.
    const double Porosity = Material ? Material->Value(ppNinit) : 1;
    return std::abs(Porosity - 1) <= MinDivisor ? 1e100 : Porosity / (1 - Porosity);
}

// --- User-defined soil models

QString GetUDSMModelName(const TSvkMaterial* Material)
{
    return MaterialIsUserDefined(Material) ? Material->Text(ppUserModel) : QString();
}

QString GetUDSMModelDescription(const TSvkMaterial* Material)
{
    // The library name comes first, so models of the same name from different libraries can be
    // told apart.
    return MaterialIsUserDefined(Material) ? Material->Text(ppUserDLLName) + Material->Text(ppUserModel)
                                           : QString();
}

TUDSMStateVariable GetUDSMStateVariable(const TSvkMaterial* Material, int Index)
{
    const auto* Soil = dynamic_cast<const TMatSoil*>(Material);
    // The model can be null even for a user-defined material. That case and an index outside 0 to
    // the last state variable both give an empty record, so callers can try indices without
    // knowing the count.
    const TUserModel* Model = Soil && MaterialIsUserDefined(Soil) ? Soil->UserModel() : nullptr;
    if (!Model || Index < 0 || Index >= std::ssize(Model->StateVariables))
        return {};
    return {Model->StateVariables[Index].Name, Model->StateVariables[Index].Units};
}

// --- Colours

void SetDefaultStructureMaterialColors(TSvkMaterialList& List,
                                       const std::function<QColor(int Index)>& ColorOf)
{
    // The numbers are only handed to ColorOf, which decides on the colours. Soil sets are not in
    // the table and keep theirs.
    const std::pair<const TClassInfo*, int> Colors[] = {
        {&TMatBeam::StaticClass(), 25},         {&TMatPlate2D::StaticClass(), 107},
        {&TMatPlate3D::StaticClass(), 24},      {&TMatGeoGrid::StaticClass(), 96},
        {&TMatGroundAnchor::StaticClass(), 27}, {&TMatAnchor::StaticClass(), 26},
        {&TMatEmbeddedPile::StaticClass(), 20}, {&TMatSpring::StaticClass(), 29}};
    for (const auto& [Class, Index] : Colors)
        for (TSvkMaterial* Material : OfClass(List, Class))
            Material->SetColor(ColorOf(Index));
}
