#pragma once

#include "materials/MaterialList.h"
#include "platform/SvkException.h"
#include "storage/quantities/SharedEnums.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <limits>

class TMatSoil;

class EMaterialLookup : public ESvkException
{
    using ESvkException::ESvkException;
};

// Material lookup and properties for results and views. Materials are numbered from 1 within their class. For
// a missing material these functions return null, 0, false or an empty string.

// The material number in a value of a kernel file, which is negative for an object inactive in the step.
inline int MaterialNumberOf(int Value)
{
    return std::abs(std::max(Value, -std::numeric_limits<int>::max()));
}
TMatSoil* GetSoilMaterial(const TSvkMaterialList& List, int Number);
int GetSoilMaterialCount(const TSvkMaterialList& List);
// Looks in the material class that belongs to the structure type.
TSvkMaterial* GetStructureMaterialByNumber(const TSvkMaterialList& List, TStructureType StructureType,
                                           int Number);
int GetStructureMaterialCount(const TSvkMaterialList& List, TStructureType StructureType);

// Throws "Unknown Material Type" for an unknown soil model number.
TSoilModelType GetMaterialSoilModelType(const TSvkMaterial* Material);

// Families of soil models.
bool MaterialIsElastic(const TSvkMaterial* Material);
bool MaterialIsIsotropic(const TSvkMaterial* Material);
bool MaterialIsSoftening(const TSvkMaterial* Material);
bool MaterialIsCamClay(const TSvkMaterial* Material);
bool MaterialIsModifiedCamClay(const TSvkMaterial* Material);
bool MaterialIsHssmall(const TSvkMaterial* Material);
bool MaterialIsJointedRock(const TSvkMaterial* Material);
bool MaterialIsASS(const TSvkMaterial* Material); // anisotropic shear strength
bool MaterialIsHoekBrown(const TSvkMaterial* Material);
bool MaterialIsSekiguchiOhta(const TSvkMaterial* Material);
bool MaterialIsUserDefined(const TSvkMaterial* Material);
bool MaterialIsNonporous(const TSvkMaterial* Material);
bool MaterialIsUnDrainedC(const TSvkMaterial* Material);
bool IsStructureMaterialElastic(const TSvkMaterial* Material); // true without material

// Returns 1e100 for a porosity of 1, and without a material.
double GetMaterialInitialVoidRatio(const TSvkMaterial* Material);

// User-defined soil models.
QString GetUDSMModelName(const TSvkMaterial* Material);
QString GetUDSMModelDescription(const TSvkMaterial* Material); // library and model
// Name and units of a state variable; Index counts from 0. Empty if the model has no such variable.
struct TUDSMStateVariable
{
    QString Name;
    QString Units;
};
TUDSMStateVariable GetUDSMStateVariable(const TSvkMaterial* Material, int Index);

// Gives every structure material the display colour of its class. ColorOf maps an index of the display colour
// table to its colour.
void SetDefaultStructureMaterialColors(TSvkMaterialList& List,
                                       const std::function<QColor(int Index)>& ColorOf);
