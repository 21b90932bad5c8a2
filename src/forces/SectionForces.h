#pragma once

#include "crosssections/SoilCut.h"
#include "forces/CenterLines.h"

// With t along a centre line, n turned left from it, e the distance along n and S the total stress:
//
//   N = the integral of t.S.t         tension is positive
//   Q = minus that of t.S.n
//   M = minus that of (t.S.t) e       tension on the right is positive, and dM/ds = Q
//
// In axisymmetry the integrands are weighted with x. N and Q are then per radian; M is divided by the x of
// its station, and is NaN on the axis.
enum class TSectionForce : std::uint8_t { N, Q, M };
inline constexpr std::array SectionForces{TSectionForce::N, TSectionForce::Q, TSectionForce::M};

constexpr TUnitType UnitTypeOf(TSectionForce Force)
{
    return Force == TSectionForce::M ? utPlaneMoment : utPointForce;
}

// The forces along one segment, in storage units.
struct TSectionForces
{
    TSoilCut Stations;                         // the segment's line cut
    std::array<std::vector<double>, 3> Values; // per point of the cut

    const std::vector<double>& operator[](TSectionForce Force) const { return Values[int(Force)]; }
    // Adds the stations of another segment.
    void Append(const TSectionForces& Other);
};

// Only the chosen soil has stations and stresses. ForceQuantities must be loaded; a step without stresses has
// no stations, nor has a segment without a radius.
TSectionForces ComputeSectionForces(const TResultData& Results, const TElementChoice& IsChosen,
                                    const TCenterLineSegment& Segment, bool IsSmoothed);
