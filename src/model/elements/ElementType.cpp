#include "model/elements/ElementType.h"

#include "core/text/Translate.h"
#include "model/mesh/Mesh.h"

namespace {
constexpr std::int8_t No = TElementTraits::NoNode;

// The table of the six element types.
constexpr TElementTraits AllTraits[] = {
    {.SoilElemType = set3DTetra10Nodes,
     .Family = efTetrahedron,
     .NrNodes = 10,
     .TotalNrNodes = 10,
     .NrStressPoints = 4,
     .NrSides = 4,
     .FirstSide = 9,
     .SideCount = 4,
     .LinkNodeCount = 3,
     .ShapeData = &ShapeDataTetra,
     .ShapeFunctions = &ShapeFunctionsTetra10,
     .SideShapeData = {&ShapeData2DDeformed6NodesSides[0], &ShapeData2DDeformed6NodesSides[1],
                       &ShapeData2DDeformed6NodesSides[2], &ShapeData2DDeformed6NodesSides[3]},
     .LinkNodes = {{{4, 5, 6, No}, {7, 8, 4, No}, {8, 9, 5, No}, {9, 7, 6, No}}}},
    {.SoilElemType = set3DPrism15Nodes,
     .Family = efWedge,
     .NrNodes = 15,
     .TotalNrNodes = 18,
     .NrStressPoints = 6,
     .NrSides = 5,
     .FirstSide = 4,
     .SideCount = 5,
     .LinkNodeCount = 4,
     .ShapeData = &ShapeDataPrism,
     .ShapeFunctions = &ShapeFunctionsPrism15,
     .SideShapeData = {&ShapeDataPrismSides[0], &ShapeDataPrismSides[1], &ShapeDataPrismSides[2],
                       &ShapeDataPrismSides[3], &ShapeDataPrismSides[4]},
     .LinkNodes = {{{6, 7, 8, No}, {14, 13, 12, No}, {11, 14, 9, 8}, {9, 12, 10, 6}, {10, 13, 11, 7}}}},
    {.SoilElemType = set3DTetra4Nodes,
     .Family = efTetrahedron,
     .NrNodes = 4,
     .TotalNrNodes = 4,
     .NrStressPoints = 1,
     .NrSides = 4,
     .FirstSide = 9,
     .SideCount = 4,
     .LinkNodeCount = 3,
     .ShapeData = &ShapeDataTetra,
     .ShapeFunctions = &ShapeFunctionsTetra4,
     .SideShapeData = {&ShapeData2DDeformed3NodesSides[0], &ShapeData2DDeformed3NodesSides[1],
                       &ShapeData2DDeformed3NodesSides[2], &ShapeData2DDeformed3NodesSides[3]},
     .LinkNodes = {{{0, 1, 2, No}, {0, 3, 1, No}, {1, 3, 2, No}, {2, 3, 0, No}}}},
    {.SoilElemType = set2DTriangle3Nodes,
     .Family = efTriangle,
     .NrNodes = 3,
     .TotalNrNodes = 3,
     .NrStressPoints = 1,
     .NrSides = 1,
     .FirstSide = 9,
     .SideCount = 3,
     .LinkNodeCount = 2,
     .ShapeData = &ShapeData2DDeformed3Nodes,
     .ShapeFunctions = &ShapeFunctionsTri3,
     .SideShapeData = {&ShapeData1D3NSides[0], &ShapeData1D3NSides[1], &ShapeData1D3NSides[2]},
     .LinkNodes = {{{0, 1, No, No}, {1, 2, No, No}, {2, 0, No, No}}}},
    {.SoilElemType = set2DTriangle6Nodes,
     .Family = efTriangle,
     .NrNodes = 6,
     .TotalNrNodes = 6,
     .NrStressPoints = 3,
     .NrSides = 1,
     .FirstSide = 9,
     .SideCount = 3,
     .LinkNodeCount = 1,
     .ShapeData = &ShapeData2DDeformed6Nodes,
     .ShapeFunctions = &ShapeFunctionsTri6,
     .SideShapeData = {&ShapeData2D6NSides[0], &ShapeData2D6NSides[1], &ShapeData2D6NSides[2]},
     .LinkNodes = {{{3, No, No, No}, {4, No, No, No}, {5, No, No, No}}}},
    {.SoilElemType = set2DTriangle15Nodes,
     .Family = efTriangle,
     .NrNodes = 15,
     .TotalNrNodes = 15,
     .NrStressPoints = 12,
     .NrSides = 1,
     .FirstSide = 9,
     .SideCount = 3,
     .LinkNodeCount = 1,
     .ShapeData = &ShapeData2DDeformed15Nodes,
     .ShapeFunctions = &ShapeFunctionsTri15,
     .SideShapeData = {&ShapeData2D15NSides[0], &ShapeData2D15NSides[1], &ShapeData2D15NSides[2]},
     .LinkNodes = {{{3, No, No, No}, {4, No, No, No}, {5, No, No, No}}}},
};
} // namespace

const TElementTraits& TElementTraits::Find(int NodesPerElement, bool Is3D)
{
    for (const TElementTraits& Traits : AllTraits)
        if (Traits.NrNodes == NodesPerElement && (NodesPerElement != 15 || Traits.Is3D() == Is3D))
            return Traits;
    throw EMesh(TranslateText("ElType Not set"));
}
