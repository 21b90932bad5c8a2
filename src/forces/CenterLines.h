#pragma once

#include "core/objects/UniqueID.h"
#include "crosssections/geometry/CutFrame.h"
#include "forces/ElementStresses.h"

class TModelPlaces;

// A straight piece of the centre line of a wall or slab that is made of soil elements. Its section reaches as
// far as the radius to either side; the radius is linear between the two ends.
class TCenterLineSegment
{
public:
    TCenterLineSegment(const TSvkPoint& Start, const TSvkPoint& End) : FPoints{Start, End} {}

    // Index: 0 for the start, 1 for the end.
    const TSvkPoint& GetPoint(int Index) const { return FPoints.at(Index); }
    const TSvkPoint& GetSegmentStartPoint() const { return FPoints[0]; }
    const TSvkPoint& GetSegmentEndPoint() const { return FPoints[1]; }
    double GetRadius(int Index) const { return FRadii.at(Index); }
    // As the user wants it. A negative value becomes 0.
    void SetRadius(int Index, double Value);
    // Both radii, as far as this material reaches.
    void SetFoundRadius(double Value, const TUniqueID& Material);
    // Nullopt if the user has changed the radii.
    const std::optional<TUniqueID>& Material() const { return FMaterial; }

    // How far the foot of a point lies from the start (0) towards the end (1).
    double ShareAt(const TSvkPoint& Point) const;
    double RadiusAt(const TSvkPoint& Point) const { return std::lerp(FRadii[0], FRadii[1], ShareAt(Point)); }
    // Its direction, turned left.
    TSvkPoint Normal() const { return (FPoints[1] - FPoints[0]).Normalized().Perp2D(); }
    // Its line cut; nullopt in a 3D model.
    std::optional<TCutFrame> GetCrossSection(const TDataModel& Model) const;

    bool operator==(const TCenterLineSegment&) const = default;

private:
    std::array<TSvkPoint, 2> FPoints;
    std::array<double, 2> FRadii{};
    std::optional<TUniqueID> FMaterial;
};

// The centre lines of a view. Segments are numbered through, line after line.
class TCenterLines
{
public:
    // Repeated points count once; with fewer than two it adds nothing and returns false. Each segment's radii
    // reach from its middle to the farther end of the chosen soil of the material there. If there is none,
    // the nearest on the segment counts.
    bool AddLine(const TDataModel& Model, const TElementChoice& IsChosen, std::span<const TSvkPoint> Points);
    // Finds those radii again that the user has not changed, if they are of another mesh: the wall may be
    // thicker now.
    void FollowMesh(const TDataModel& Model, const TElementChoice& IsChosen);

    std::span<const TCenterLineSegment> Segments() const { return FSegments; }
    std::span<TCenterLineSegment> Segments() { return FSegments; }

    // The element "CenterLines". A line with a missing or malformed number is dropped, and so is one whose
    // soil is gone or in doubt. It moves with its soil.
    void SaveToXML(QXmlStreamWriter& Writer, const TModelPlaces& Places) const;
    void LoadFromXML(const TXmlNode& Root, const TModelPlaces& Places);

    bool operator==(const TCenterLines&) const = default;

private:
    std::vector<TCenterLineSegment> FSegments;
    std::vector<int> FLineEnds; // behind the last segment of each line
    QString FMesh;              // its fingerprint; empty in older files
};
