#pragma once

#include "materials/MaterialList.h"

// How the material windows and the report number and group a project's sets.

// The distinct classes in order of first appearance.
std::vector<const TClassInfo*> MaterialClassesOf(const TSvkMaterialList& List);
// Sets every MaterialNumber: 1, 2, 3 ... among the sets of exactly one class.
void NumberMaterials(TSvkMaterialList& List);

// Sets that have the same rows and can stand side by side.
struct TMaterialsGroup
{
    QString FullyQualifiedName; // translated: "Soil - Mohr-Coulomb", "Plate"
    TSvkMaterialListFilter ModelsList;
};
using TMaterialsGroupList = std::vector<TMaterialsGroup>;

// One group per structural type, soil model and user-defined model, in order of first appearance.
TMaterialsGroupList GroupMaterials(const TSvkMaterialListFilter& Materials);
