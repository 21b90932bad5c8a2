/*
 * Recognises an element again in another step or model. Elements fixed by the mesh are found by
 * position alone; the others must also lie at the same place, and are searched for if the one at
 * the old position does not.
 */
#include "model/structures/StructureIdentity.h"

#include "core/ValidIndex.h"
#include "model/DataModel.h"
#include "model/mesh/PointHash.h"

// Structure must be the element inside the model's own list, not a copy, since its address gives
// the position.
TStructureIdentity::TStructureIdentity(const TDataModel& Model, const TStructure& Structure)
    : Type(Structure.StructureType()), Position(int(&Structure - Model.Structures.Items(Type).data()))
{
    if (StructuresOfSteps.Has(Type))
        Middle = Structure.MP(Model.Mesh);
}

const TStructure* TStructureIdentity::FindIn(const TDataModel& Model) const
{
    const auto Items = Model.Structures.Items(Type);
    const TStructure* AtPosition = IsValidIndex(Position, int(Items.size())) ? &Items[Position] : nullptr;
    if (!Middle)
        return AtPosition;
    const double Tolerance = SamePlaceIn(Model.Mesh.Bounds());
    const auto IsThere = [&](const TStructure& Structure) {
        return TSvkPoint::Distance(Structure.MP(Model.Mesh), *Middle) <= Tolerance;
    };
    // Several may lie at one place, as the water loads on both sides of a wall.
    if (AtPosition && IsThere(*AtPosition))
        return AtPosition;
    const auto Found = std::ranges::find_if(Items, IsThere);
    return Found == Items.end() ? nullptr : &*Found;
}
