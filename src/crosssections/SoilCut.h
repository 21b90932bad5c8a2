#pragma once

#include "crosssections/geometry/CutFrame.h"
#include "model/mesh/SoilElem.h"

#include <array>
#include <span>
#include <vector>

class TCrossSectionSoilElem;
class TDataModel;

// What a cut has of one soil element: a polygon of a plane (several if it is curved), or a piece of a line.
//
// A polygon's points run around it (corner, middle, corner, ...), so that TSvkPoint::TriNormal of its
// triangles is the cut's normal; with more than three corners a center point follows. The points of a line's
// piece are evenly spaced, as many as an element's edge has nodes.
struct TCutPiece
{
    int Element = -1;
    int FirstPoint = 0;
    int FirstTriangle = 0;
    std::uint8_t Layer = 0;
    std::uint8_t CornerCount = 0; // 2 for a line
    std::uint8_t PointCount = 0;
    std::uint8_t TriangleCount = 0;
    bool IsClipped = false; // an end of the plane lies inside the element
};

enum class TCutEdgeKind : std::uint8_t { Inner, ClusterBorder, Rim };

// A straight side of a polygon. One that two polygons share is listed once.
struct TCutEdge
{
    std::array<int, 3> Points{}; // start, middle and end, of Piece
    int Piece = -1;
    int OtherPiece = -1; // -1 on the rim
    TCutEdgeKind Kind = TCutEdgeKind::Rim;
};

// What a cut has in common with the soil, as flat arrays. Pieces share no points, so that a value can jump
// between elements; an array of values (TCutQuery) runs parallel to Coords.
struct TSoilCut
{
    const TMesh* Mesh = nullptr;
    // Layer after layer; in a plane by element, on a line from its first point to its second.
    std::vector<TCutPiece> Pieces;
    std::vector<TSvkPoint> Coords;
    std::vector<TLocalPos> Locals; // of every point, in the element of its piece
    // Of a cut along a wall or between two materials, the direction of the soil that it shows; zero where the
    // side makes no difference.
    TSvkPoint ShownSide{};
    // Planes only.
    std::vector<std::array<int, 3>> Triangles;
    std::vector<TCutEdge> Edges;

    int Count() const { return int(Pieces.size()); }
    TCrossSectionSoilElem operator[](int Piece) const;
    // The cut elements in the order of the pieces, each once.
    std::vector<int> Elements() const;
};

// One piece of a TSoilCut, as a value that is free to copy.
class TCrossSectionSoilElem
{
public:
    TCrossSectionSoilElem(const TSoilCut& Cut, int Index) : FCut(&Cut), FPiece(Cut.Pieces[Index]) {}

    TSoilElem SoilElem() const { return FCut->Mesh->Element(FPiece.Element); }

    int NrPoints() const { return FPiece.PointCount; }
    // Without the center point, which tables leave out.
    int NrVisiblePoints() const { return FPiece.PointCount - (FPiece.CornerCount > 3); }
    // The position of a point in the cut's arrays, and in arrays of values.
    int PointIndex(int Point) const
    {
        Q_ASSERT(Point >= 0 && Point < NrPoints());
        return FPiece.FirstPoint + Point;
    }
    const TSvkPoint& GetPoint(int Point) const { return FCut->Coords[PointIndex(Point)]; }

    int NrCornerPoints() const { return FPiece.CornerCount; }
    const TSvkPoint& GetCornerPoint(int Corner) const
    {
        return GetPoint(Corner * (FPiece.CornerCount == 2 ? NrPoints() - 1 : 2));
    }

    int NrSubTriangles() const { return FPiece.TriangleCount; }
    const TSvkPoint& GetSubTrianglePoint(int Triangle, int Corner) const
    {
        Q_ASSERT(Triangle >= 0 && Triangle < NrSubTriangles());
        return FCut->Coords[FCut->Triangles[FPiece.FirstTriangle + Triangle][Corner]];
    }

private:
    const TSoilCut* FCut;
    TCutPiece FPiece;
};

inline TCrossSectionSoilElem TSoilCut::operator[](int Piece) const
{
    Q_ASSERT(Piece >= 0 && Piece < Count());
    return {*this, Piece};
}

// Which soil a cut shows that runs along sides of elements.
struct TSideRule
{
    // From end to end only the soil on one side: that of TCutFrame::SideToShow, unless there is none at all.
    // Otherwise the soil on the other side fills the gaps, as where a model has an inner corner.
    bool IsOneSided = false;
    // Per cluster, equal where results are continuous. The rule is one-sided where different ones meet. May
    // be empty.
    std::vector<int> Soils{};
};

// Cuts the active soil, where it is in the loaded step, with every layer; one-sided along plates, geogrids
// and interfaces, whether they are there in this step or not, so that all steps show the same side.
//
// Touching is not cutting. Finite lines and planes end exactly at their points. Elements without volume are
// skipped.
TSoilCut CutSoil(const TDataModel& Model, std::span<const TCutFrame> Layers);

// For many short cuts in one place, or cuts through the visible soil only: search once, drop what is
// unwanted, and cut the rest.
//
// The active elements that may come within Reach of the cut, in ascending order. One pass over the mesh.
std::vector<int> FindElementsNearCut(const TMesh& Mesh, const TCutFrame& Frame, double Reach = 0);
// Cuts these elements as if there were no others.
TSoilCut CutSoilElements(const TMesh& Mesh, const TCutFrame& Frame, std::span<const int> Elements,
                         const TSideRule& Rule = {});
