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
    TSvkPoint Location; // where it is drawn
    TSvkPoint Normal;
    TLocalPos Local; // of Location in the element or structure

    bool IsSoilSide() const { return T3DElemSide{.Side = ComponentType}.IsSoilSide(); }
    // On soil or a structure, or one of their points.
    bool IsOnMaterial() const { return SoilElem || Structure || Node || StressPoint || StructureStressPoint; }
};

// Finds the soil element or structure of a picked node or stress point, and the local coordinates on a picked
// soil side or structure of a model view. A node may come with the element under the mouse, which it keeps if
// that shows a result.
void CompleteModelHit(const TPlotContext& Context, THitData& Hit);
// Smoothed, in display units; NaN unless the hit is a node, a soil stress point or a soil side.
double SoilValueAtHit(const TPlotContext& Context, TContourType Quantity, const THitData& Hit);
// At a stress point of a structure. What these lack, such as displacements, is that of the structure there.
double ValueAtStructureStressPoint(const TPlotContext& Context, TContourType Quantity, const THitData& Hit);
// Where the material of a completed hit is in the loaded step, or in the mesh file. The plot may draw it
// elsewhere.
TSvkPoint CoordAtModelHit(const TPlotContext& Context, const THitData& Hit, bool IsUpdatedMesh);

// ---- Where material is drawn ----

TSvkPoint DrawnPosition(const TPlotContext& Context, const TSoilElem& Element, const TLocalPos& Local);

struct TShownPoint
{
    TSvkPoint Drawn;
    TSvkPoint Deformed; // the same with a deformation at its true size, for lengths
};
// The material at a point of the undeformed 2D model, soil before structures. Beside both it is that point.
TShownPoint ShownPointAt(const TPlotContext& Context, const TSvkPoint& Undeformed);
