#pragma once

#include "crosssections/geometry/CutFrame.h"
#include "model/elements/ShapeData.h"

#include <functional>
#include <span>
#include <vector>

class TDataModel;
class TMesh;
class TStructureList;
struct TStructure;
struct TTriangulatedSurface;

// A point where a cut meets a structure. TCutQuery returns any quantity there.
struct TCSStructurePoint
{
    TSvkPoint Coord{};
    int Structure = -1; // its id in the TStructureList
    TLocalPos Local{};
};

// The part of a cut on one structure element: three points where a plane cuts an area or contains a line, at
// the ends and half way, else one. A curved element may be cut twice.
struct TCrossSectionStructure
{
    int Structure = -1; // its id in the TStructureList
    int Layer = 0;
    TShortList<TCSStructurePoint, 3> Points{};

    int NrPoints() const { return Points.Count(); }
    const TCSStructurePoint& GetPoint(int Index) const
    {
        Q_ASSERT(Index >= 0 && Index < NrPoints());
        return Points[Index];
    }
};

using TCrossSectionStructureList = std::vector<TCrossSectionStructure>;
using TIsStructureWanted = std::function<bool(const TStructure&)>;

// Cuts the enabled line and area structures, layer after layer and in the order of their ids. Loads are not
// cut, and neither is an area that lies in the cut; an anchor in a plane belongs to it. A side or end at
// which elements of one kind meet counts once, for the one on the side that a cut shows; interfaces meet only
// where they share nodes. Those that are not wanted count as not there.
TCrossSectionStructureList CutStructures(const TStructureList& Structures, const TMesh& Mesh,
                                         std::span<const TCutFrame> Layers,
                                         const TIsStructureWanted& IsWanted = {});

// Whether a plate, a geogrid or an interface lies in the cut, between its ends. Results may jump there.
bool RunsAlongWall(const TCutFrame& Frame, const TStructureList& Structures, const TMesh& Mesh);

// A place that was read and typed is rounded, so a cut along a slanting wall would cross it at a tiny angle
// and change from the soil on one side to that on the other. Where rounding to the decimals in which places
// are shown explains why the points lie beside a wall, these are those on the wall; otherwise Points.
TCrossSectionPoints MovedOntoWall(const TCrossSectionPoints& Points, const TDataModel& Model);

// The trace of a surface, such as the phreatic one, on a plane: ends of unconnected segments, two by two.
// Empty for a line.
std::vector<TSvkPoint> CutSurface(const TTriangulatedSurface& Surface, std::span<const TCutFrame> Layers);
