#pragma once

#include "core/math/SvkPoint.h"
#include "storage/quantities/SharedEnums.h"

#include <cstdint>
#include <map>
#include <mutex>
#include <optional>
#include <vector>

// The kinds whose elements come and go with the steps. The mesh fixes those of all others.
inline const TStructureTypeSet StructuresOfSteps{fsVolumePile, fsWell,         fsDrain,
                                                 fsPointLoad,  fsLineLoad,     fsDistLoad,
                                                 fsWDistLoad,  fsPrediscDispl, fsHingePoint};

// What identifies one of StructuresOfSteps in every step.
struct TStructurePlace
{
    TStructureType Type = fsNone;
    TSvkPoint Middle{}; // undeformed, in storage units
    int Number = 0;     // tells apart what lies there, as the water loads on both sides of a wall
};

// Gives each structure element of a project an id for as long as the project is open. All models of the
// project share one of these, also those that other threads read.
class TStructureIDs
{
public:
    // Of the element at that position among those of its kind, which the mesh fixes.
    int IDOf(TStructureType Type, int Position);
    // Of one of StructuresOfSteps, whether or not a step with it was ever read.
    int IDOf(const TStructurePlace& Place);
    // Nothing for the other kinds.
    std::optional<TStructurePlace> PlaceOf(int ID) const;

private:
    mutable std::mutex FLock;
    int FCount = 0;
    std::array<std::vector<int>, StructureTypeCount> FOfMesh; // by position
    std::map<std::array<std::int64_t, 5>, int> FOfSteps;
    std::map<int, TStructurePlace> FPlaces; // by id
};
