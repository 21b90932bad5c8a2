#pragma once

#include "core/math/SvkPoint.h"

class QString;

// The local axes of a structure, in which it reports its forces.
struct TStructureCoordSystem
{
    TSvkPoint Location;
    TSvkPoint Axis1 = TSvkPoint::UnitX();
    TSvkPoint Axis2 = TSvkPoint::UnitY();
    TSvkPoint Axis3 = TSvkPoint::UnitZ();
    bool IsCircle = false; // the axes vary along the structure; only its location identifies it

    // Whether two structures share their axes, within 0.01, or circles their location, within 0.001.
    bool IsEqual(const TStructureCoordSystem& Other) const;
    void Normalize();
    // Returns false, and resets all three to the coordinate axes, if an axis is unusable.
    bool TestValid();
    QString ToString() const;
};
