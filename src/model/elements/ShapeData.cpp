/*
 * Builds the constant node, edge and face tables that elements and their sides refer to. A few
 * base shapes are written out once in local numbering: triangles, a quadrilateral, lines, a
 * tetrahedron and a wedge. OnNodes renumbers a base shape to the nodes of one side of an element,
 * and AroundContour does so for elements that number their nodes along the outline. The constinit
 * objects at the end hold the results. As the compiler evaluates them, other static initialisers
 * can use them, and a list too long for its TShortList stops the build.
 */
#include "model/elements/ShapeData.h"

namespace {
using TNodeTable = std::initializer_list<std::uint8_t>;

constexpr TShortList<std::uint8_t, 15> Identity(int Count)
{
    TShortList<std::uint8_t, 15> Result;
    for (int Index = 0; Index < Count; ++Index)
        Result.Add(static_cast<std::uint8_t>(Index));
    return Result;
}

// The same shape on other nodes of the element: Table holds the element's node for every node of the shape.
constexpr TShapeData OnNodes(const TShapeData& Shape, TNodeTable Table)
{
    // Indexed by the shape's node, so the table also needs an entry for the highest index in
    // Faces: nine for Quad8, with its centre. Triangle6 with {0, 1, 2, 4, 5, 6} turns edge {0, 3}
    // into {0, 4}. Locations stay in the shape's order, and InsideFaces is left alone because it
    // holds face indices, not nodes.
    const std::uint8_t* Nodes = Table.begin();
    TShapeData Result = Shape;
    for (auto& Node : Result.NodeIndices)
        Node = Nodes[Node];
    for (TEdge& Edge : Result.Edges)
        Edge = {Nodes[Edge.NodeIndex1], Nodes[Edge.NodeIndex2]};
    for (TFaceNodes& Face : Result.Faces)
        for (auto& Node : Face)
            Node = Nodes[Node];
    for (auto& Node : Result.OutsideContour)
        Node = Nodes[Node];
    return Result;
}

// A triangle or quadrilateral whose element stores corner, middle, corner, middle ... around the contour:
// there the locations are asked for by the element's own node indices, so they move too.
constexpr TShapeData AroundContour(const TShapeData& Shape, TNodeTable Table)
{
    TShapeData Result = OnNodes(Shape, Table);
    // Read from Shape, not from Result, where earlier steps have already overwritten positions.
    // The table must be a permutation of the location indices. With six nodes, (1, 0, 0) moves
    // from index 1 to 2 and the middle (0.5, 0, 0) from 3 to 1.
    for (int Index = 0; Index < Shape.Locations.Count(); ++Index)
        Result.Locations[Table.begin()[Index]] = Shape.Locations[Index];
    return Result;
}

constexpr TShapeData Triangle3{
    .NodeIndices = Identity(3),
    .Locations = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}},
    .Edges = {{0, 1}, {1, 2}, {2, 0}},
    .Faces = {{0, 1, 2}},
    .OutsideContour = {0, 1, 2},
    .InsideFaces = {},
};

// The sides of the three corner triangles already include those of the middle one, face 3, so
// Edges has nine lines and none twice.
constexpr TShapeData Triangle6{
    .NodeIndices = Identity(6),
    .Locations = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0.5, 0, 0}, {0.5, 0.5, 0}, {0, 0.5, 0}},
    .Edges = {{0, 3}, {3, 5}, {5, 0}, {3, 1}, {1, 4}, {4, 3}, {5, 4}, {4, 2}, {2, 5}},
    .Faces = {{0, 3, 5}, {3, 1, 4}, {5, 4, 2}, {5, 3, 4}},
    .OutsideContour = {0, 3, 1, 4, 2, 5},
    .InsideFaces = {3},
};

// Edges (10 x 3 = 30), Faces (16) and OutsideContour (12) fill their lists in TShapeData to
// capacity; a further entry needs a larger one.
constexpr TShapeData MakeTriangle15()
{
    TShapeData Result{
        .NodeIndices = Identity(15),
        .Locations = {{0, 0, 0},
                      {1, 0, 0},
                      {0, 1, 0},
                      {0.5, 0, 0},
                      {0.5, 0.5, 0},
                      {0, 0.5, 0},
                      {0.25, 0, 0},
                      {0.75, 0, 0},
                      {0.75, 0.25, 0},
                      {0.25, 0.75, 0},
                      {0, 0.75, 0},
                      {0, 0.25, 0},
                      {0.25, 0.25, 0},
                      {0.5, 0.25, 0},
                      {0.25, 0.5, 0}},
        .Edges = {},
        // Ten upright triangles, then six inverted ones between them.
        .Faces = {{0, 6, 11},
                  {6, 3, 12},
                  {3, 7, 13},
                  {7, 1, 8},
                  {11, 12, 5},
                  {12, 13, 14},
                  {13, 8, 4},
                  {5, 14, 10},
                  {14, 4, 9},
                  {10, 9, 2},
                  {6, 12, 11},
                  {3, 13, 12},
                  {7, 8, 13},
                  {12, 14, 5},
                  {13, 4, 14},
                  {14, 9, 10}},
        .OutsideContour = {0, 6, 3, 7, 1, 8, 4, 9, 2, 10, 5, 11},
        .InsideFaces = {10, 11, 12, 13, 14, 15},
    };
    // Every line inside belongs to just one upright triangle.
    for (int Face = 0; Face < 10; ++Face)
        for (int Corner = 0; Corner < 3; ++Corner)
            Result.Edges.Add({Result.Faces[Face][Corner], Result.Faces[Face][(Corner + 1) % 3]});
    return Result;
}
constexpr TShapeData Triangle15 = MakeTriangle15();

// Four corner triangles come first, then four around point 8. That point is in Locations and Faces
// but not in NodeIndices, so code that goes through Faces needs a value for a ninth point.
constexpr TShapeData Quad8{
    .NodeIndices = Identity(8),
    .Locations = {{0, 0, 0},
                  {1, 0, 0},
                  {1, 1, 0},
                  {0, 1, 0},
                  {0.5, 0, 0},
                  {1, 0.5, 0},
                  {0.5, 1, 0},
                  {0, 0.5, 0},
                  {0.5, 0.5, 0}},
    .Edges = {{0, 4}, {4, 1}, {1, 5}, {5, 2}, {2, 6}, {6, 3}, {3, 7}, {7, 0}},
    .Faces = {{0, 4, 7}, {4, 1, 5}, {5, 2, 6}, {6, 3, 7}, {4, 8, 7}, {5, 8, 4}, {6, 8, 5}, {7, 8, 6}},
    .OutsideContour = {0, 4, 1, 5, 2, 6, 3, 7},
    .InsideFaces = {4, 5, 6, 7},
};

// Nodes run from one end to the other: Line(5) has its ends at nodes 0 and 4 and its points at 0,
// 0.25, 0.5, 0.75 and 1.
constexpr TShapeData Line(int Count)
{
    TShapeData Result{.NodeIndices = Identity(Count),
                      .Locations = {},
                      .Edges = {},
                      .Faces = {},
                      .OutsideContour = {},
                      .InsideFaces = {}};
    // A single point takes the 0, since 0 / 0 is no constant expression. It gets no edge below
    // either.
    for (int Node = 0; Node < Count; ++Node)
        Result.Locations.Add({Count > 1 ? double(Node) / (Count - 1) : 0, 0, 0});
    for (std::uint8_t Node = 0; Node + 1 < Count; ++Node)
        Result.Edges.Add({Node, static_cast<std::uint8_t>(Node + 1)});
    return Result;
}

// After the corners, Locations has the edge middles in the order of Edges: the middle of edge i is
// location 4 + i, so edge 3, {0, 3}, has location 7. The faces turn so that their right-hand
// normal points into the volume.
constexpr TShapeData Tetra{
    .NodeIndices = Identity(4),
    .Locations = {{0, 0, 0},
                  {0, 0, 1},
                  {1, 0, 0},
                  {0, 1, 0},
                  {0, 0, 0.5},
                  {0.5, 0, 0.5},
                  {0.5, 0, 0},
                  {0, 0.5, 0},
                  {0, 0.5, 0.5},
                  {0.5, 0.5, 0}},
    .Edges = {{0, 1}, {1, 2}, {0, 2}, {0, 3}, {1, 3}, {2, 3}},
    .Faces = {{0, 1, 2}, {1, 0, 3}, {0, 2, 3}, {2, 1, 3}},
    .OutsideContour = {},
    .InsideFaces = {},
};

// The middle of edge i is location 6 + i. Faces has the top last, whereas ShapeDataPrismSides has
// it second, so an index into one does not fit the other.
constexpr TShapeData Prism{
    .NodeIndices = Identity(6),
    // The 15 nodes, the centres of the side faces and the centre of the wedge.
    .Locations = {{0, 0, -1},
                  {1, 0, -1},
                  {0, 1, -1},
                  {0, 0, 1},
                  {1, 0, 1},
                  {0, 1, 1},
                  {0.5, 0, -1},
                  {0.5, 0.5, -1},
                  {0, 0.5, -1},
                  {0, 0, 0},
                  {1, 0, 0},
                  {0, 1, 0},
                  {0.5, 0, 1},
                  {0.5, 0.5, 1},
                  {0, 0.5, 1},
                  {0, 0.5, 0},
                  {0.5, 0, 0},
                  {0.5, 0.5, 0},
                  {1. / 3, 1. / 3, 0}},
    .Edges = {{0, 1}, {1, 2}, {0, 2}, {0, 3}, {1, 4}, {2, 5}, {3, 4}, {4, 5}, {3, 5}},
    .Faces = {{2, 0, 1}, {2, 5, 3, 0}, {1, 0, 3, 4}, {2, 1, 4, 5}, {5, 4, 3}},
    .OutsideContour = {},
    .InsideFaces = {},
};
} // namespace

constinit const TShapeData ShapeData2DDeformed3Nodes = Triangle3;
constinit const TShapeData ShapeData2DDeformed6Nodes = Triangle6;
// The outline becomes 0, 1, 2, 3, 4, 5, while NodeIndices becomes 0, 2, 4, 1, 3, 5 and so still
// starts with the corners.
constinit const TShapeData ShapeData2DDeformed6NodesClockWise = AroundContour(Triangle6, {0, 2, 4, 1, 3, 5});
constinit const TShapeData ShapeData2DDeformed15Nodes = Triangle15;

constinit const TShapeData ShapeData2DDeformed8Nodes = Quad8;
constinit const TShapeData ShapeData2DDeformed8NodesClockWise =
    AroundContour(Quad8, {0, 2, 4, 6, 1, 3, 5, 7, 8});

constinit const TShapeData ShapeData1D2Nodes = Line(2);
constinit const TShapeData ShapeData1D3Nodes = Line(3);
constinit const TShapeData ShapeData1D5Nodes = Line(5);
constinit const TShapeData ShapeDataPoint = Line(1);

constinit const std::array<TShapeData, 3> ShapeData1D3NSides{
    OnNodes(Line(2), {0, 1}), OnNodes(Line(2), {1, 2}), OnNodes(Line(2), {2, 0})};
constinit const std::array<TShapeData, 3> ShapeData2D6NSides{
    OnNodes(Line(3), {0, 3, 1}), OnNodes(Line(3), {1, 4, 2}), OnNodes(Line(3), {2, 5, 0})};
constinit const std::array<TShapeData, 3> ShapeData2D15NSides{OnNodes(Line(5), {0, 6, 3, 7, 1}),
                                                              OnNodes(Line(5), {1, 8, 4, 9, 2}),
                                                              OnNodes(Line(5), {2, 10, 5, 11, 0})};

constinit const TShapeData ShapeDataTetra = Tetra;
// The last two faces stand in the opposite order to Tetra.Faces. Lookups here go by side code, so
// the positions must not be swapped.
constinit const std::array<TShapeData, 4> ShapeData2DDeformed3NodesSides{
    OnNodes(Triangle3, {0, 1, 2}), OnNodes(Triangle3, {0, 3, 1}), OnNodes(Triangle3, {1, 3, 2}),
    OnNodes(Triangle3, {2, 3, 0})};
// The last three entries of a table are the middles between its corners, taken in turn: in {0, 3,
// 1, 7, 8, 4}, node 7 lies on 0-3, 8 on 3-1 and 4 on 1-0.
constinit const std::array<TShapeData, 4> ShapeData2DDeformed6NodesSides{
    OnNodes(Triangle6, {0, 1, 2, 4, 5, 6}), OnNodes(Triangle6, {0, 3, 1, 7, 8, 4}),
    OnNodes(Triangle6, {1, 3, 2, 8, 9, 5}), OnNodes(Triangle6, {2, 3, 0, 9, 7, 6})};

constinit const TShapeData ShapeDataPrism = Prism;
// The top starts 3, 5, 4, against the turning of the bottom, so that the right-hand normals of all
// five sides point into the wedge. Entries 15 to 17 are the face centres in Prism.Locations.
constinit const std::array<TShapeData, 5> ShapeDataPrismSides{
    OnNodes(Triangle6, {0, 1, 2, 6, 7, 8}), OnNodes(Triangle6, {3, 5, 4, 14, 13, 12}),
    OnNodes(Quad8, {2, 5, 3, 0, 11, 14, 9, 8, 15}), OnNodes(Quad8, {0, 3, 4, 1, 9, 12, 10, 6, 16}),
    OnNodes(Quad8, {1, 4, 5, 2, 10, 13, 11, 7, 17})};
// A triangle leaves out the upper node of the collapsed edge. For [0] that edge is 0-3 on sides 6
// and 7 and 1-4 on side 8; for [1] it is 2-5, 1-4 and 2-5. The middle of the top edge then serves
// as the middle of the sloping side, such as 14 between 5 and 0.
constinit const std::array<std::array<TShapeData, 2>, 3> ShapeDataPrismCollapsedSides{
    std::array{OnNodes(Triangle6, {2, 5, 0, 11, 14, 8}), OnNodes(Triangle6, {2, 3, 0, 14, 9, 8})},
    std::array{OnNodes(Triangle6, {0, 4, 1, 12, 10, 6}), OnNodes(Triangle6, {0, 3, 1, 9, 12, 6})},
    std::array{OnNodes(Triangle6, {1, 5, 2, 13, 11, 7}), OnNodes(Triangle6, {1, 4, 2, 10, 13, 7})}};
