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

// How results and views find a material set and what they need to know of it. Materials are numbered from 1
// within their class; a missing material answers null, 0, false or an empty text.

// The number that a value of a kernel file names: it is negative for what doesn't exist in the step.
inline int MaterialNumberOf(int Value)
{
    return std::abs(std::max(Value, -std::numeric_limits<int>::max()));
}
TMatSoil* GetSoilMaterial(const TSvkMaterialList& List, int Number);
int GetSoilMaterialCount(const TSvkMaterialList& List);
// Of the class that belongs to the kind of structure.
TSvkMaterial* GetStructureMaterialByNumber(const TSvkMaterialList& List, TStructureType StructureType,
                                           int Number);
int GetStructureMaterialCount(const TSvkMaterialList& List, TStructureType StructureType);

// Fails with "Unknown Material Type" for a number that no soil model has.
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

// 1e100 when nothing but pores is left, and without material.
double GetMaterialInitialVoidRatio(const TSvkMaterial* Material);

// User-defined soil models.
QString GetUDSMModelName(const TSvkMaterial* Material);
QString GetUDSMModelDescription(const TSvkMaterial* Material); // library and model
// Index from 0; empty for a state variable that the model hasn't got.
struct TUDSMStateVariable
{
    QString Name;
    QString Units;
};
TUDSMStateVariable GetUDSMStateVariable(const TSvkMaterial* Material, int Index);

// Gives all structure materials the display colour of their class. ColorOf: the colour with a number of the
// table of display colours.
void SetDefaultStructureMaterialColors(TSvkMaterialList& List,
                                       const std::function<QColor(int Index)>& ColorOf);
