/*
 * Checks the tables and functions of the element types against mathematical identities instead of
 * stored numbers. Shape functions are tested first in local coordinates, then their derivatives,
 * the extrapolation from stress points to nodes and the derivatives in real coordinates. The last
 * tests compare the node lists of sides, faces and contours with the geometry of sample meshes.
 * The loops run over several types, so a new type is covered once it is in AllTypes and the sample
 * meshes.
 */
#include "support/SampleMeshes.h"

#include <gtest/gtest.h>

#include <numeric>

namespace {
// Find returns references to lasting objects, so their addresses can be kept. Its arguments are
// the number of nodes and whether the element is 3D.
const TElementTraits* AllTypes[] = {&TElementTraits::Find(10, true), &TElementTraits::Find(4, true),
                                    &TElementTraits::Find(15, true), &TElementTraits::Find(3, false),
                                    &TElementTraits::Find(6, false), &TElementTraits::Find(15, false)};

const TLocalPos SomePositions[] = {{0.1, 0.2, 0.3}, {0.5, 0.25, -0.5}, {0.7, 0.1, 0.05}};

double Sum(const TShapeArray& Values)
{
    return std::accumulate(Values.begin(), Values.end(), 0.);
}
} // namespace

TEST(ElementType, IsFoundByNodesAndDimension)
{
    // Two types have 15 nodes, so the number alone is not enough to choose one.
    EXPECT_EQ(TElementTraits::Find(15, true).SoilElemType, set3DPrism15Nodes);
    EXPECT_EQ(TElementTraits::Find(15, false).SoilElemType, set2DTriangle15Nodes);
    try {
        TElementTraits::Find(8, true);
        // Reached only if Find did not throw.
        FAIL();
    } catch (const EMesh& Error) {
        EXPECT_EQ(Error.Message(), "ElType Not set");
    }
}

TEST(ElementType, ShapeFunctionsAreAPartitionOfOneAndBelongToTheirNode)
{
    for (const TElementTraits* Type : AllTypes) {
        SCOPED_TRACE(Type->SoilElemType);
        const TSvkShapeFunctions& Functions = *Type->ShapeFunctions;
        for (const TLocalPos& P : SomePositions) {
            // A sum of 1 means that a constant field is interpolated exactly. It follows that the
            // derivatives add up to 0 along each axis.
            EXPECT_NEAR(Sum(Functions.ShapeValues(P)), 1, 1e-12);
            for (int Axis = 0; Axis < 3; ++Axis) {
                double Total = 0;
                for (const TGradient& Gradient : Functions.ShapeDerivatives(P))
                    Total += Gradient[Axis];
                EXPECT_NEAR(Total, 0, 1e-12);
            }
        }
        for (int Node = 0; Node < Type->NrNodes; ++Node) {
            const TShapeArray Values = Functions.ShapeValues(Type->ShapeData->Locations[Node]);
            // Runs over the whole array and not just the nodes of the type: entries past NrNodes
            // must be 0, since Sum and the other loops here include them.
            for (int Other = 0; Other < 15; ++Other)
                EXPECT_NEAR(Values[Other], Other == Node ? 1 : 0, 1e-12) << Node << " " << Other;
        }
    }
}

TEST(ElementType, DerivativesAreTheSlopesOfTheValues)
{
    // The central difference has an error of about the square of the step, 1e-12, plus rounding of
    // about 1e-16 / 1e-6 = 1e-10. Both are well below the tolerance of 1e-7, while a much smaller
    // step would let the rounding grow.
    constexpr double Step = 1e-6;
    for (const TElementTraits* Type : AllTypes)
        for (const TLocalPos& P : SomePositions) {
            const auto Values = [&](const TLocalPos& Offset) {
                return Type->ShapeFunctions->ShapeValues(P + Offset);
            };
            const TShapeDerivativeArray Derivatives = Type->ShapeFunctions->ShapeDerivatives(P);
            const TLocalPos Steps[3] = {{Step, 0, 0}, {0, Step, 0}, {0, 0, Step}};
            for (int Axis = 0; Axis < 3; ++Axis)
                for (int Node = 0; Node < 15; ++Node)
                    EXPECT_NEAR(Derivatives[Node][Axis],
                                (Values(Steps[Axis])[Node] - Values(-1 * Steps[Axis])[Node]) / (2 * Step),
                                1e-7);
        }
}

// A linear field, such as hydrostatic pressure, has to survive the way from the stress points to the nodes.
TEST(ElementType, ExtrapolationKeepsALinearField)
{
    const auto Field = [](const TLocalPos& P) { return 5 + 2 * P.Xi - 3 * P.Eta + 4 * P.Zeta; };
    for (const TElementTraits* Type : AllTypes) {
        SCOPED_TRACE(Type->SoilElemType);
        // The extrapolation has a row for each of TotalNrNodes, so the loop goes that far and not
        // to NrNodes.
        for (int Node = 0; Node < Type->TotalNrNodes; ++Node) {
            double Constant = 0, Linear = 0;
            for (int Point = 0; Point < Type->NrStressPoints; ++Point) {
                const double Weight = Type->ShapeFunctions->Extrapolation[Node][Point];
                Constant += Weight;
                Linear += Weight * Field(Type->ShapeFunctions->StressPointPositions[Point]);
            }
            // Weights that add up to 1 keep a constant stress unchanged at the nodes.
            EXPECT_NEAR(Constant, 1, 1e-12);
            // A single stress point knows one value and can't carry a slope, so there the constant
            // is all that can be asked.
            if (Type->NrStressPoints > 1) {
                EXPECT_NEAR(Linear, Field(Type->ShapeData->Locations[Node]), 1e-9);
            }
        }
    }
}

TEST(ElementType, CartesianDerivativesGiveTheSlopeOfALinearField)
{
    const TSvkPoint Slope{2, -3, 4};
    // Makes the elements irregular, so that the Jacobian matters. The slope still comes out
    // exactly, because the coordinates are interpolated with the same shape functions as the
    // field.
    const auto Bend = [](const TSvkPoint& P) { return P + TSvkPoint{0.03 * P.Y * P.Y, 0.02 * P.X * P.Z, 0}; };
    for (const TTestMesh& Sample : MakeSampleMeshes(1, {.Cluster = {}, .Displace = Bend})) {
        SCOPED_TRACE(Sample.Name);
        const TElementTraits& Type = Sample.Mesh.ElementType();
        std::vector<TSvkPoint> Coords;
        for (const int Node : Sample.Mesh.ElementNodes(1))
            Coords.push_back(Sample.Mesh.Coords()[Node]);
        for (int Point = 0; Point < Type.NrStressPoints; ++Point) {
            const auto& Values = Type.ShapeFunctions->StressPointValues[Point];
            const auto& Local = Type.ShapeFunctions->StressPointDerivatives[Point];
            const auto Cartesian = Type.Is3D() ? CalcCartesianDerivatives3D(Local, Coords)
                                               : CalcCartesianDerivatives2D(true, Values, Local, Coords);
            TSvkPoint Result;
            // Adds up the value at each node times the gradient of its shape function. The third
            // entry is left out in 2D, where it is not a slope along Z.
            for (std::size_t Node = 0; Node < Coords.size(); ++Node)
                Result +=
                    TSvkPoint::InProd(Slope, Coords[Node]) *
                    TSvkPoint{Cartesian[Node][0], Cartesian[Node][1], Type.Is3D() ? Cartesian[Node][2] : 0};
            EXPECT_NEAR(Result.X, Slope.X, 1e-9);
            EXPECT_NEAR(Result.Y, Slope.Y, 1e-9);
            // In 2D the third entry is the shape value divided by the radius. Multiplied by the X
            // of the nodes and added up, that gives r / r = 1.
            if (Type.Is3D())
                EXPECT_NEAR(Result.Z, Slope.Z, 1e-9);
            else // the hoop terms of a radial displacement u = r add up to 1
                EXPECT_NEAR(
                    std::inner_product(Coords.begin(), Coords.end(), Cartesian.begin(), 0., std::plus<>(),
                                       [](const TSvkPoint& P, const TGradient& G) { return P.X * G[2]; }),
                    1, 1e-9);
        }
    }
}

// Faces, edges and contours name nodes of the element; a wrong index shows as a piece that lies elsewhere.
TEST(ElementType, SidesAndFacesLieWhereTheirNodesAre)
{
    for (const TTestMesh& Sample : MakeSampleMeshes()) {
        SCOPED_TRACE(Sample.Name);
        const TElementTraits& Type = Sample.Mesh.ElementType();
        const TSoilElem Element = Sample.Mesh.Element(5);
        // Sides are numbered from FirstSide, which need not be 0.
        for (int Side = Type.FirstSide; Side < Type.FirstSide + Type.SideCount; ++Side) {
            const TShapeData& Shape = *Element.SideShapeData(Side);
            const auto At = [&](int Node) { return Element.Node(Node).Coord(); };
            if (!Type.Is3D()) {
                // The nodes of a 2D side lie on the line from its first to its last node, at the
                // fraction Xi. With Xi = 0.5 a node has to be halfway.
                for (int Node = 0; Node < Shape.NodeIndices.Count(); ++Node)
                    EXPECT_EQ(At(Shape.NodeIndices[Node]),
                              At(Shape.NodeIndices[0]) +
                                  Shape.Locations[Node].Xi *
                                      (At(Shape.NodeIndices[Shape.NodeIndices.Count() - 1]) -
                                       At(Shape.NodeIndices[0])));
                continue;
            }
            // The small triangles fill the face, all turned the same way: their normal points out of the
            // element.
            const TSvkPoint Outward = At(Shape.NodeIndices[0]) - Element.CenterPoint();
            double Area = 0;
            for (const TFaceNodes& Face : Shape.Faces) {
                const TSvkPoint A = At(Face[0]), B = At(Face[1]), C = At(Face[2]);
                EXPECT_GT(TSvkPoint::InProd(TSvkPoint::TriNormal(A, B, C), Outward), 0) << Side;
                Area += TSvkPoint::TriArea(A, B, C);
            }
            const auto Corner = [&](int Index) { return At(Shape.NodeIndices[Index]); };
            const bool IsQuad = Shape.NodeIndices.Count() == 8;
            // The first three nodes are corners. They span the whole of a triangular face but half
            // of a quadrilateral one, hence the factor 2. A gap or an overlap among the small
            // triangles would change the sum.
            EXPECT_NEAR(Area, TSvkPoint::TriArea(Corner(0), Corner(1), Corner(2)) * (IsQuad ? 2 : 1), 1e-12);
        }
    }
}

TEST(ElementType, NodesAroundTheContour)
{
    std::vector<int> Nodes(ShapeData2DDeformed6NodesClockWise.NodeIndices.begin(),
                           ShapeData2DDeformed6NodesClockWise.NodeIndices.end());
    EXPECT_EQ(Nodes, (std::vector{0, 2, 4, 1, 3, 5}));
    // The locations run around the contour, so the second one is in the middle of a side and not
    // at the next corner. That is why OutsideContour simply counts 0, 1, 2 and so on.
    EXPECT_EQ(ShapeData2DDeformed6NodesClockWise.Locations[1], (TLocalPos{0.5, 0, 0}));
    for (const TShapeData* Shape : {&ShapeData2DDeformed6NodesClockWise, &ShapeData2DDeformed8NodesClockWise})
        for (int Index = 0; Index < Shape->OutsideContour.Count(); ++Index)
            EXPECT_EQ(Shape->OutsideContour[Index], Index);
}
