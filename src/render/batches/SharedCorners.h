#pragma once

#include "render/batches/Batch.h"

// Triangles that share their corners. Normal and colour belong to the triangle: they stand at its first
// corner, which is the first of no other one. That takes about one corner per triangle where separate
// triangles take three.
struct TSharedCorners
{
    std::vector<float> Vectors;
    std::vector<float> Normals; // empty when the batch has one for all
    std::vector<std::uint32_t> Indices;

    // By triangle.
    std::vector<std::uint32_t> FirstCorners() const;
};

// True when each triangle of the batch has one normal for its three corners.
bool HasFlatTriangles(const TBatch& Batch);
TSharedCorners ShareCorners(const TBatch& Batch);
