#pragma once

#include "materials/MaterialList.h"
#include "samples/SampleModel.h"

// The material sets of a sample project. Soils stand in the order of TSampleModel::Soils; of the others the
// numbers within their class are:
inline constexpr int WallMaterial = 1, FootingMaterial = 2; // plates
inline constexpr int GroutMaterial = 1;                     // geogrids
inline constexpr int AnchorMaterial = 1, StrutMaterial = 2; // anchors; in 3D struts are springs
inline constexpr int SpringMaterial = 1;
inline constexpr int WalerMaterial = 1; // beams
// What the sets allow, which the closed forms rely on.
inline constexpr double PileSkinAtHead = 20, PileSkinAtFoot = 120; // kN/m
inline constexpr double SmallStrainStiffness = 3;                  // G0 over G
inline constexpr double ThresholdStrain = 2e-4;                    // at which 70 % of G0 are left

void FillMaterials(const TSampleModel& Model, TSvkMaterialList& Materials);
