#pragma once

#include "core/RawVector.h"
#include "render/batches/Batch.h"

// Indexed triangles that share the corners with equal position and, in a shading, equal value. A triangle's
// normal and colour are stored at its first corner, the provoking vertex, which is the first of no other
// triangle. That takes about one vertex per triangle instead of three.
struct TSharedCorners
{
    TRawVector<float> Vectors;
    TRawVector<float> Normals; // empty when the batch has one for all
    TRawVector<double> Values; // empty unless the batch is a shading
    TRawVector<std::uint32_t> Indices;

    // The provoking vertex of each triangle.
    TRawVector<std::uint32_t> FirstCorners() const;
};

// True when each triangle of the batch has one normal for its three corners.
bool HasFlatTriangles(const TBatch& Batch);
TSharedCorners ShareCorners(const TBatch& Batch);
