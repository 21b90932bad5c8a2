#pragma once

#include "model/DataModel.h"
#include "render/scene/PickedItem.h"

// Converts between objects of the data model and the references that scenes and selections hold.

// Elem is the structure's GlobalID. The kind is esNone for loads, which cannot be picked.
T3DElemSide CreateDummyStructuralElementSide(const TStructure& Structure);
T3DElemSide CreateDummySoilSide(const TDataModel& Model, const TSoilElem& Element, TElementType Side);

// Null for other kinds of items, and when the element no longer exists in the loaded step.
const TStructure* StructureOf(const TDataModel& Model, const T3DElemSide& Item);
