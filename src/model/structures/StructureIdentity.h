#pragma once

#include "core/math/SvkPoint.h"
#include "storage/quantities/SharedEnums.h"

#include <optional>

class TDataModel;
struct TStructure;

// The kinds that each step brings along, so that their elements have other numbers, positions and ids in
// another phase.
inline const TStructureTypeSet StructuresOfSteps{fsVolumePile, fsWell,         fsDrain,
                                                 fsPointLoad,  fsLineLoad,     fsDistLoad,
                                                 fsWDistLoad,  fsPrediscDispl, fsHingePoint};

// What identifies a structure element in every step, and in every model of a project: its position within its
// kind, or where it lies.
struct TStructureIdentity
{
    TStructureType Type = fsNone;
    int Position = 0;
    std::optional<TSvkPoint> Middle{}; // undeformed, in storage units; only of StructuresOfSteps

    TStructureIdentity() = default;
    TStructureIdentity(const TDataModel& Model, const TStructure& Structure);
    TStructureIdentity(TStructureType Type, int Position, std::optional<TSvkPoint> Middle = {})
        : Type(Type), Position(Position), Middle(Middle)
    {
    }
    // Null if the loaded step has no such element.
    const TStructure* FindIn(const TDataModel& Model) const;
};
