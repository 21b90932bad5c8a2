#pragma once

#include "forces/ElementStresses.h"

// What acts on a body of soil elements, and whether that balances. Everything is in storage units: per unit
// of thickness in plane strain, per radian in axisymmetry.

enum class TForceKind : std::uint8_t {
    Weight,
    Water,
    // The effective traction on a side counts as the first of these that applies.
    Structure, // also anchors
    Load,
    Fixity, // also prescribed displacements
    SoilNormal,
    SoilShear,
    Hoop // the radial share of the hoop stress
};
inline constexpr int ForceKindCount = int(TForceKind::Hoop) + 1;

// A force, and its moment about the body's centroid.
struct TResultant
{
    TSvkPoint Force, Moment;

    void Add(const TSvkPoint& Arm, const TSvkPoint& AForce)
    {
        Force += AForce;
        Moment += TSvkPoint::CrossProd(Arm, AForce);
    }
    TResultant& operator+=(const TResultant& Other)
    {
        return *this = {Force + Other.Force, Moment + Other.Moment};
    }
};

// The stresses on the boundary at one point.
struct TTraction
{
    TSvkPoint Position;
    TSvkPoint Normal; // outward
    TSvkPoint Effective;
    double PActive = 0;
};

// An element side on the boundary of the body.
struct TBodySide
{
    TSoilElemSide Side;
    TForceKind Kind = TForceKind::SoilNormal; // Structure, Load or Fixity; SoilNormal for all plain soil
    // For drawing: at the nodes of a 2D side, in order; in the middle of a face.
    TShortList<TTraction, 5> Tractions{};
};

// Connected sides of one kind in one line or plane.
struct TBodyStretch
{
    TForceKind Kind = TForceKind::SoilNormal;
    TSvkPoint Center, Normal;
    double Radius = 0; // how far it reaches from Center
    TResultant Effective, Water;

    // Where the line of action of a resultant meets the stretch; Center if it misses it.
    TSvkPoint PointOfAction(const TResultant& Resultant, const TSvkPoint& Centroid) const;
};

// A load, an anchor force or a reaction of the kernel at one point of the body.
struct TAppliedForce
{
    TForceKind Kind;
    TSvkPoint Position, Force;
    bool IsStress = false; // a distributed load at one of its nodes
    bool IsAdded = false;  // it acts inside the body; on the boundary the stresses hold it already
};

struct TBodyForces
{
    bool IsEmpty = true;
    TSvkPoint Centroid, CenterOfGravity;
    std::array<TResultant, ForceKindCount> Totals;
    double Extent = 0; // of the mesh: the longest arm of a force

    std::vector<TBodySide> Sides;
    std::vector<TBodyStretch> Stretches;
    std::vector<TAppliedForce> Applied;

    TResultant& operator[](TForceKind Kind) { return Totals[int(Kind)]; }
    const TResultant& operator[](TForceKind Kind) const { return Totals[int(Kind)]; }
    // Holds what is not accounted for: inertia, embedded piles, beams and line loads inside a 3D body, and
    // the error of the stresses.
    TResultant OutOfBalance() const;
};

// "M about (24.000 / -8.500) m": names the moment in the plane with its point, in display units.
QString CaptionOfMoment(const TDataModel& Model, const TSvkPoint& Centroid);

// ForceQuantities must be loaded. A step without stresses gives an empty body.
TBodyForces ComputeBodyForces(const TResultData& Results, const TElementChoice& IsInBody, bool IsSmoothed);
