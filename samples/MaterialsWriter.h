#pragma once

#include "materials/MaterialList.h"

class TBinaryFile;

// Adds the material sets to a data file as the calculation kernel stores them, in kN, m and day. 3D plates
// make it a 3D project, which has no 2D plates.
void WriteMaterials(const TSvkMaterialList& Materials, TBinaryFile& File);
