#pragma once

#include "model/mesh/SoilElem.h"
#include "model/structures/StructureStressPoint.h"
#include "render/scene/PickedItem.h"
#include "storage/quantities/ContourTypes.h"

class TDataModel;
struct TPlotContext;

// A point of the model under the mouse. It refers to the loaded step.
//
//   THitData Hit(Model, Picked.ElemSide, *Picked.WorldPoint);
//   Builder.ProcessHitData(Hit);
//   const double Value = Builder.GetHitDataContourTypeValues(ctUy, Hit);
struct THitData
{
    THitData() = default;
    // Looks the picked item up; one that does not exist stays unset.
    THitData(const TDataModel& Model, const T3DElemSide& Item, const TSvkPoint& Location);

    TElementType ComponentType = esNone; // esNode, esStressPoint, a soil side or a kind of structure
    TSoilElem SoilElem;
    const TStructure* Structure = nullptr;
    TNode Node;
    TStressPoint StressPoint;
    TStructureStressPoint StructureStressPoint;
    TSvkPoint Location; // in the scene
    TSvkPoint Normal;
    TLocalPos Local; // of Location in the element

    bool IsSoilSide() const { return T3DElemSide{.Side = ComponentType}.IsSoilSide(); }
};

// Finds the soil element of a picked node or stress point, and the local coordinates on a picked soil side.
void CompleteSoilHit(const TPlotContext& Context, THitData& Hit);
// Smoothed, in display units; NaN unless the hit is a node, a soil stress point or a soil side.
double SoilValueAtHit(const TPlotContext& Context, TContourType Quantity, const THitData& Hit);
