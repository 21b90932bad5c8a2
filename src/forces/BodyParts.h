#pragma once

#include "forces/BodyForces.h"

// The stages of ComputeBodyForces, in their order.

struct TBody
{
    const TResultData& Results;
    const TDataModel& Model;
    const TMesh& Mesh;
    std::span<const TSvkPoint> Coords; // the updated ones in an updated-mesh step
    std::vector<std::uint8_t> HasElement;

    // The factor of integrals at a point: its radius in axisymmetry.
    double Thickness(const TSvkPoint& Position) const
    {
        return Model.GenInfo.IsAxisymmetric() ? Position.X : 1;
    }
};

// Centroid, weight and hoop stress.
void IntegrateVolume(const TBody& Body, TBodyForces& Forces);
// Fills Sides, without their tractions.
void FindBoundary(const TBody& Body, TBodyForces& Forces);
// Tractions, their totals, and the stretches.
void IntegrateBoundary(const TBody& Body, bool IsSmoothed, TBodyForces& Forces);
void AddAppliedForces(const TBody& Body, TBodyForces& Forces);
