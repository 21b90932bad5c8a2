#pragma once

#include "model/mesh/SoilElem.h"
#include "samples/GeneratedMeshes.h"

#include <ostream>
#include <vector>

// A block of 4 x 3 x 2 (a rectangle of 4 x 3 in 2D) in each of the six element types, for tests that must
// hold for all.
struct TTestMesh
{
    const char* Name;
    TMesh Mesh;

    friend std::ostream& operator<<(std::ostream& Out, const TTestMesh& Sample) { return Out << Sample.Name; }
};

inline std::vector<TTestMesh> MakeSampleMeshes(double Scale = 1, const TGeneratedMeshOptions& Options = {})
{
    TBox Box;
    Box.Min = {0, 0, 0};
    Box.Max = {4 * Scale, 3 * Scale, 2 * Scale};
    TBox Rectangle = Box;
    Rectangle.Max.Z = 0;
    std::vector<TTestMesh> Result;
    Result.push_back({"tetrahedra of 10 nodes", GenerateTetrahedra(10, Box, 3, 2, 2, Options)});
    Result.push_back({"tetrahedra of 4 nodes", GenerateTetrahedra(4, Box, 3, 2, 2, Options)});
    Result.push_back({"wedges of 15 nodes", GenerateWedges(Box, 3, 2, 2, Options)});
    Result.push_back({"triangles of 3 nodes", GenerateTriangles(3, Rectangle, 3, 2, Options)});
    Result.push_back({"triangles of 6 nodes", GenerateTriangles(6, Rectangle, 3, 2, Options)});
    Result.push_back({"triangles of 15 nodes", GenerateTriangles(15, Rectangle, 3, 2, Options)});
    return Result;
}
