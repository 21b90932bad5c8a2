#pragma once

#include <cstdint>
#include <vector>

enum TPrimitive : std::uint8_t { prTriangles, prLines };

// A shape of size 1 around the origin that is drawn at many places.
struct TUnitShape
{
    TPrimitive Primitive = prTriangles;
    std::vector<float> Vectors; // x, y, z per corner
    std::vector<float> Normals; // the same; empty for lines
    std::vector<std::uint32_t> Indices;
};

// Shapes are made once per precision and live as long as the program. Precision is the number of sides with
// which round things are drawn, 4 and up.

// A sphere of radius 1/2.
const TUnitShape& UnitSphere(int Precision);
// A line from the centre to (0, 0, 1).
const TUnitShape& UnitSegment(int Precision);
