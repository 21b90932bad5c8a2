#pragma once

#include "model/elements/ElementType.h"

#include <span>

// The straight tetrahedra that fill a volume element, by the local indices of their corners.
using TSubTetrahedron = std::array<std::uint8_t, 4>;

// The local index of the centre of a wedge, which is no node.
inline constexpr int WedgeCenter = 18;

// At the corners, then the octahedron between them.
inline constexpr TSubTetrahedron SubTetrahedra10[] = {{0, 4, 6, 7}, {1, 5, 4, 8}, {2, 6, 5, 9}, {3, 7, 8, 9},
                                                      {5, 7, 4, 8}, {5, 7, 6, 9}, {5, 7, 8, 9}, {5, 7, 4, 6}};
inline constexpr TSubTetrahedron SubTetrahedra4[] = {{0, 1, 2, 3}};
// A wedge's surface triangles, each joined to the centre.
inline constexpr TSubTetrahedron SubTetrahedra15[] = {
    {0, 6, 8, 18},   {1, 7, 6, 18},    {2, 8, 7, 18},  {6, 7, 8, 18},   {0, 9, 6, 18},   {16, 9, 6, 18},
    {1, 6, 10, 18},  {16, 6, 10, 18},  {3, 9, 12, 18}, {16, 9, 12, 18}, {4, 10, 12, 18}, {16, 10, 12, 18},
    {1, 7, 10, 18},  {17, 7, 10, 18},  {2, 7, 11, 18}, {17, 7, 11, 18}, {5, 11, 13, 18}, {17, 11, 13, 18},
    {4, 10, 13, 18}, {17, 10, 13, 18}, {0, 9, 8, 18},  {15, 9, 8, 18},  {3, 9, 14, 18},  {15, 9, 14, 18},
    {5, 11, 14, 18}, {15, 11, 14, 18}, {2, 8, 11, 18}, {15, 8, 11, 18}, {4, 12, 13, 18}, {3, 14, 12, 18},
    {5, 13, 14, 18}, {12, 13, 14, 18}};

// Empty for triangles.
constexpr std::span<const TSubTetrahedron> SubTetrahedraOf(const TElementTraits& Type)
{
    switch (Type.SoilElemType) {
    case set3DTetra4Nodes:
        return SubTetrahedra4;
    case set3DTetra10Nodes:
        return SubTetrahedra10;
    case set3DPrism15Nodes:
        return SubTetrahedra15;
    default:
        return {};
    }
}
