#pragma once

#include "core/EnumSet.h"

#include <vector>

class TDataModel;
struct TStructure;

enum class TWorkplaneFlag : std::uint8_t {
    HasBeams,
    HasWalls,
    HasPlates,
    HasInterfacesS, // a node on the soil side lies on the plane
    HasNodeToNodeAnchors,
    HasAnchorGroutBodies,
    HasHeatpipes,
    HasEmbeddedPiles,
    HasInterfacesW, // a node on the wall side
    HasVolumePiles
};
using TWorkplaneFlags = TEnumSet<TWorkplaneFlag, int(TWorkplaneFlag::HasVolumePiles) + 1>;

// Whether a work plane, one of several, is the bottom of the model. False for an index out of range.
bool IsOnBottom(const TDataModel& Model, int Workplane);

// Which active structures have nodes on which work planes in the loaded step. Planes are the indices of
// TDataModel::Workplanes. Build another one after a step change.
class TWorkplaneStructures
{
public:
    explicit TWorkplaneStructures(const TDataModel& Model);

    // The kinds of structure that a plane carries.
    TWorkplaneFlags Flags(int Workplane) const { return FFlags.at(Workplane); }
    // The lowest plane with a node of the structure; -1 if there is none.
    int WorkplaneA(const TStructure& Structure) const;
    // The highest such plane; -1 unless at least two nodes lie on planes.
    int WorkplaneB(const TStructure& Structure) const;

private:
    void AssignStr(const TDataModel& Model, int Workplane, const TStructure& Structure);

    struct TPlanes
    {
        int A = -1, B = -1;
    };
    std::vector<TWorkplaneFlags> FFlags;
    std::vector<TPlanes> FPlanes; // by structure id
};
