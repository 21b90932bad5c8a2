#pragma once

#include "model/structures/Structure.h"

#include <span>

// The place of a drawn structure or soil element that is nearest to a picked point. A pick lies beside the
// structure: on a pipe's skin, on a diagram, or off a face by the rounding of floats.
struct TNearestPlace
{
    TLocalPos Local;
    double Distance = INFINITY;
    TSvkPoint Position{};

    // On a structure whose nodes are drawn at these positions, with faces or as a line.
    static TNearestPlace On(const TStructure& Structure, std::span<const TSvkPoint> At, bool HasFaces,
                            const TSvkPoint& Picked);
    // On triangles between points that have these local coordinates and are drawn at these positions.
    static TNearestPlace OnFaces(std::span<const TFaceNodes> Faces, std::span<const TLocalPos> Locations,
                                 std::span<const TSvkPoint> At, const TSvkPoint& Picked);

    // Offers a point, or the segment between two.
    void Try(const TSvkPoint& Picked, const TSvkPoint& At, const TLocalPos& LocalAt);
    void Try(const TSvkPoint& Picked, const TSvkPoint& A, const TLocalPos& LocalA, const TSvkPoint& B,
             const TLocalPos& LocalB);
};
