#pragma once

#include "core/math/Box.h"
#include "crosssections/CrossSectionPoints.h"

#include <limits>
#include <optional>
#include <vector>

class TDataModel;

// Where one plane or line lies: its axes and its ends. All cutting works on frames; the layers of a cut are
// shifted copies of one frame.
struct TCutFrame
{
    TCrossSectionType Type = cstNone;
    TSvkPoint Origin{};
    // Unit vectors. Tangent runs from the first point to the second (along X for a horizontal cut) and is
    // perpendicular to Normal. Up is the project's vertical axis.
    TSvkPoint Tangent{}, Normal{}, Up{};
    // The ends along Tangent, measured from Origin. Only lines and vertical cuts can be finite.
    double Start = -std::numeric_limits<double>::infinity();
    double End = std::numeric_limits<double>::infinity();
    // Points closer than this coincide: 1e-9 of the mesh's diagonal.
    double Tolerance = 0;

    // Returns nothing if the points define no cut in this model: they coincide, lie in a line or are not
    // finite, or the type belongs to the other dimension.
    static std::optional<TCutFrame> Of(const TCrossSectionPoints& Points, const TDataModel& Model);

    bool IsLine() const { return Type == cst2D || Type == cst3DLine; }
    // The third axis; Up for a vertical cut.
    TSvkPoint Binormal() const { return TSvkPoint::CrossProd(Tangent, Normal); }
    // The offset along the normal.
    double Gamma() const { return TSvkPoint::InProd(Normal, Origin); }

    // Positive in front of the cut, where the normal points; negative behind it.
    double DistanceTo(const TSvkPoint& P) const { return TSvkPoint::InProd(Normal, P - Origin); }
    // The distance from the first point along Tangent.
    double Along(const TSvkPoint& P) const { return TSvkPoint::InProd(Tangent, P - Origin); }
    TSvkPoint PointAt(double Along) const { return Origin + Along * Tangent; }
    bool IsBetweenEnds(const TSvkPoint& P) const
    {
        const double Position = Along(P);
        return Position >= Start - Tolerance && Position <= End + Tolerance;
    }

    // Where the soil lies that a cut along the sides of elements shows: below a level cut, else behind it.
    TSvkPoint SideToShow() const;

    TCutFrame Shifted(double Distance) const
    {
        TCutFrame Result = *this;
        Result.Origin += Distance * Normal;
        return Result;
    }

    // The two ends of a line, or four corners of a plane: 0 and 1 at the start, 2 and 3 at the end. Where the
    // cut has no ends of its own, it spans the box, and none is far outside.
    std::vector<TSvkPoint> Outline(const TBox& Box) const;
};
