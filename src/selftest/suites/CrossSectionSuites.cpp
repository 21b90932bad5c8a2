/*
 * Builds small tetrahedral meshes, sends lines and planes through them, and compares the number
 * and shape of the resulting pieces with values worked out by hand from the geometry. Block
 * generates regular meshes and TCrossSectionCase turns a list of tetrahedra into a model; the
 * cases derive from it and differ in mesh and checks. OnNewModel wraps each test method so that it
 * constructs its own case, and the suite functions at the end list these wrappers by name.
 */
#include "crosssections/CrossSection.h"
#include "model/mesh/PointHash.h"
#include "selftest/suites/Suites.h"

#include <algorithm>

// Counts and coordinates of cuts through ten-node tetrahedra, on models that are built in memory.

namespace {

// The tolerance is needed because expected corners are given as fractions such as 11/9, which
// doubles only approximate.
void CheckPoint(const TSvkPoint& Expected, const TSvkPoint& Actual)
{
    Check(TSvkPoint::Distance(Expected, Actual) < 1e-5,
          QString("Point, expected: <%1> but was: <%2>").arg(Expected.AsString(), Actual.AsString()));
}

using TTetrahedron = std::array<TSvkPoint, 4>;

// Six tetrahedra around the diagonal of every cell.
std::vector<TTetrahedron> Block(const TSvkPoint& Min, const TSvkPoint& Cell, int Nx, int Ny, int Nz)
{
    const TSvkPoint Steps[] = {{Cell.X, 0, 0}, {0, Cell.Y, 0}, {0, 0, Cell.Z}};
    std::vector<TTetrahedron> Result;
    for (int Index = 0; Index < Nx * Ny * Nz; ++Index) {
        // Splits the index into cell coordinates, x running fastest. With Nx = Ny = 4, index 27
        // gives x = 27 % 4 = 3, y = 6 % 4 = 2 and z = 6 / 4 = 1.
        const TSvkPoint P =
            Min + Index % Nx * Steps[0] + Index / Nx % Ny * Steps[1] + Index / Nx / Ny * Steps[2];
        // Must start sorted, as next_permutation reports found = false only after the last order;
        // that gives all six. Each order is a path along the cell's edges from P to the opposite
        // corner: 0, 1, 2 steps along x, then y, then z. Cells split alike have matching diagonals
        // on their common faces, so neighbouring elements fit together.
        std::array Axes{0, 1, 2};
        do
            Result.push_back({P, P + Steps[Axes[0]], P + Steps[Axes[0]] + Steps[Axes[1]], P + Cell});
        while (std::ranges::next_permutation(Axes).found);
    }
    return Result;
}

struct TCrossSectionCase
{
    // Gives each element ten numbers: its four corners, then the midpoints of its edges in the
    // order of ShapeDataTetra.Edges. Elements are connected only by sharing numbers, so corners
    // and midpoints both go through the same hash.
    explicit TCrossSectionCase(const std::vector<TTetrahedron>& Elements)
    {
        TSvkPointHash Nodes;
        std::vector<std::int32_t> Numbers;
        for (const TTetrahedron& Corners : Elements) {
            for (const TSvkPoint& Corner : Corners)
                Numbers.push_back(Nodes.FindOrAdd(Corner) + 1);
            for (const auto [From, To] : ShapeDataTetra.Edges)
                Numbers.push_back(Nodes.FindOrAdd(TSvkPoint::Average(Corners[From], Corners[To])) + 1);
        }
        Model.GenInfo.Is3D = true;
        Model.Clusters.resize(1);
        Model.Mesh.SetElementType(10, true);
        // Taken only now, when the loop above has added all points.
        Model.Mesh.SetNodes(Nodes.TakePoints());
        Model.Mesh.SetElements(Numbers, std::vector<std::int32_t>(Elements.size(), 0));
        Model.Mesh.Finish();
    }

    void CheckLine(const TSvkPoint& From, const TSvkPoint& To, int Expected, const QString& Message)
    {
        TCrossSectionLine Line(Model, false, {}, {}, 0);
        Line.SetStartPoint(From);
        Line.SetEndPoint(To);
        CheckEquals(Expected, Line.BuildCrossSectionList().Count(), Message);
    }

    // A line and the number of elements it should be cut into.
    struct TLine
    {
        TSvkPoint From, To;
        int Expected;
    };
    // Each line and its reverse, with numbered messages.
    void CheckLines(const QString& Name, std::initializer_list<TLine> Lines)
    {
        // Line k gets the numbers 2k - 1 and, reversed, 2k. A failure with number 4 is thus the
        // second line, run backwards.
        int Number = 0;
        const auto NextMessage = [&] { return QString("%1 nr CS Elements %2").arg(Name).arg(++Number); };
        for (const TLine& Line : Lines) {
            CheckLine(Line.From, Line.To, Line.Expected, NextMessage());
            CheckLine(Line.To, Line.From, Line.Expected, NextMessage());
        }
    }

    TDataModel Model;
};

// --- A cube of 4 x 4 x 4 unit cells. A line enters another element wherever a coordinate, or the difference
// of two, passes a whole number.

struct TTestCreateEmbeddedPiles : TCrossSectionCase
{
    TTestCreateEmbeddedPiles() : TCrossSectionCase(Block({}, {1, 1, 1}, 4, 4, 4)) {}

    // The fixed coordinates 1.3 and 2.6 keep the line off all nodes, edges and shared faces. It
    // changes element where the running coordinate has the fraction 0, .3 or .6, so it meets three
    // elements per cell.
    void CheckAlongAxes(const QString& Name, double From, double To, int Expected)
    {
        CheckLines(Name, {{{From, 1.3, 2.6}, {To, 1.3, 2.6}, Expected},
                          {{2.6, From, 1.3}, {2.6, To, 1.3}, Expected},
                          {{1.3, 2.6, From}, {1.3, 2.6, To}, Expected}});
    }
    // A line with P in its middle.
    static TLine Around(const TSvkPoint& P, const TSvkPoint& Reach, int Expected)
    {
        return {P + Reach, P - Reach, Expected};
    }
    // Extends A-B by its own length at both ends: (1, 1, 2) and (2, 2, 2) give a line from (0, 0,
    // 2) to (3, 3, 2).
    static TLine Through(const TSvkPoint& A, const TSvkPoint& B, int Expected)
    {
        return {2 * A - B, 2 * B - A, Expected};
    }

    // 4 x 4 x 4 cells of six tetrahedra are 384.
    void TestCreateModel() { CheckEquals(384, Model.Mesh.ElementCount(), "Element expected"); }

    // Four cells of three elements make 12; the parts outside the cube add nothing.
    void CSOutModel() { CheckAlongAxes("CSOutModel", -1, 5, 12); }

    // Between 0.4 and 3.5 lie nine crossings: 1, 2, 3, then 1.3, 2.3, 3.3, then 0.6, 1.6, 2.6.
    // That makes ten elements.
    void CSInModel() { CheckAlongAxes("CSInModel", 0.4, 3.5, 10); }

    void CSOnModel() { CheckAlongAxes("CSOnModel", 0, 4, 12); }

    void CSOutSideModel() { CheckLine({-1, 5, 2}, {5, 5, 2}, 0, "CSOutSideModel nr CS Elements"); }

    // A line without length yields nothing, whether it lies outside, inside an element or on a
    // node.
    void CSStartIsEnd()
    {
        CheckLine({-1, 2, 2}, {-1, 2, 2}, 0, "CSStarisEnd nr CS Elements 1");
        CheckLine({2.1, 2.2, 2.3}, {2.1, 2.2, 2.3}, 0, "CSStarisEnd nr CS Elements 2");
        CheckLine({2, 2, 2}, {2, 2, 2}, 0, "CSStarisEnd nr CS Elements 3");
    }

    // The diagonal of a cell is an edge of all six of its elements, but is expected once per cell,
    // hence 4.
    void CSStartThroughNode()
    {
        CheckLines("CSStartThroughNode", {{{-1, -1, -1}, {5, 5, 5}, 4}, {{0, 0, 0}, {4, 4, 4}, 4}});
    }

    // The first line follows cell edges, one piece per cell. The second passes (2 + 3t, 2 + 4t, 2
    // + 5t) and is inside for t from -0.4 to 0.4. It crosses at t = 0, ±1/5, ±1/4 and ±1/3, seven
    // places, so it has eight pieces.
    void CSThroughNode()
    {
        CheckLines("CSStartThroughNode2",
                   {Around({2, 2, 2}, {10, 0, 0}, 4), Around({2, 2, 2}, {3, 4, 5}, 8)});
    }

    // The second line crosses a cell edge at its midpoint. Inside the cube it changes element at t
    // = 0, ±1/6 and ±1/4, which makes six pieces.
    void CSThroughLine()
    {
        CheckLines("CSThroughLine", {Around({2.5, 2, 2}, {10, 0, 0}, 4), Around({2.5, 2, 2}, {3, 4, 2}, 6)});
    }

    // These lines lie in faces that two elements share, and each piece must count once. The first
    // follows the diagonals of three cell faces; the others cross one diagonal in each of three
    // cells, so they give two pieces per cell.
    void CSThroughFace()
    {
        CheckLines("CSThroughFace", {Through({1, 1, 2}, {2, 2, 2}, 3), Through({1, 1.3, 2}, {2, 1.3, 2}, 6),
                                     Through({0.5, 0.5, 1}, {0.5, 0.5, 2}, 6)});
    }
};

// --- Plumb lines: along shared edges, and in shared faces of a slender column

struct TTestLineCSCase1 : TCrossSectionCase
{
    TTestLineCSCase1() : TCrossSectionCase(Block({0, 0, -1}, {0.25, 0.25, 0.2}, 2, 2, 5)) {}

    void TestCreateModel() { CheckEquals(120, Model.Mesh.ElementCount(), "Element expected"); }

    // Runs down the grid edge in the middle of the column, through five layers.
    void TestVertical() { CheckLine({0.25, 0.25, 0}, {0.25, 0.25, -1}, 5, "TTestLineCSCase1.TestVertical"); }

    void TestVerticalBack()
    {
        CheckLine({0.25, 0.25, -1}, {0.25, 0.25, 0}, 5, "TTestLineCSCase1.TestVerticalBack");
    }
};

struct TTestLineCSCase2 : TCrossSectionCase
{
    TTestLineCSCase2() : TCrossSectionCase(Block({0, 0, -2}, {0.025, 0.025, 2.0 / 60}, 2, 2, 60)) {}

    void TestCreateModel() { CheckEquals(1440, Model.Mesh.ElementCount(), "Element expected"); }

    void TestVertical()
    {
        // With x equal to y the line lies in the diagonal faces of a cell. It leaves one element
        // per layer at 0.8 of the height and another at the layer's end: 2 x 60 = 120. The column
        // ends at -2, so the rest of the line finds nothing.
        CheckLine({0.02, 0.02, 0}, {0.02, 0.02, -100}, 120, "TTestLineCSCase2.TestVertical");
    }

    void TestVerticalBack()
    {
        CheckLine({0.02, 0.02, -100}, {0.02, 0.02, 0}, 120, "TTestLineCSCase2.TestVerticalBack");
    }
};

// --- Planes through one tetrahedron

struct TTestTetraCS : TCrossSectionCase
{
    TTestTetraCS() : TCrossSectionCase({TTetrahedron{{{1, 1, 1}, {2, 1, 6}, {5, -1, 3}, {3, 5, 4}}}}) {}

    // No corners: no element. One in which the cut ends does not count.
    static void CheckCorners(TBaseCrossSection&& Cut, int Corners)
    {
        const TSoilCut& Soil = Cut.BuildCrossSectionList();
        // The bool serves as the expected number, 1 or 0.
        CheckEquals(Corners > 0, std::ranges::count(Soil.Pieces, false, &TCutPiece::IsClipped),
                    "One element expected");
        if (Corners > 0)
            CheckEquals(Corners, Soil[0].NrCornerPoints(), "Nr Nodes");
    }
    // Swapping the points turns the plane's direction round, which must not change the result.
    void CheckVertical(const TSvkPoint& P1, const TSvkPoint& P2, int Corners)
    {
        CheckCorners(TVerticalCrossSection(Model, false, true, P1, P2, 1), Corners);
        CheckCorners(TVerticalCrossSection(Model, false, true, P2, P1, 1), Corners);
    }

    // The plane contains the y direction and the line z = x / 2 + 3.5. Only the corner (2, 1, 6)
    // lies above it, so it cuts three edges.
    void TestCSNormal3Sides() { CheckVertical({1, 0, 4}, {5, 0, 6}, 3); }

    // Here z = x / 2 + 1.5 has two corners on either side, so four edges are cut.
    void TestCSNormal4Sides() { CheckVertical({1, 0, 2}, {5, 0, 4}, 4); }

    void TestCSHorizontal()
    {
        // Heights are y values. At 2 one corner lies above, at -0.5 one below. At 1 the plane
        // holds two corners and cuts the opposite edge, which again makes three.
        for (const double Height : {2.0, -0.5, 1.0})
            CheckCorners(THorizontalMeshCrossSection(Model, true, Height, 1), 3);
    }

    // Both planes touch the element in a single corner, (1, 1, 1) and (2, 1, 6), which is no cut.
    void TestCSPoint()
    {
        CheckVertical({-1, 0, 1}, {5, 0, 1}, 0);
        CheckCorners(TFreeMeshCrossSection(Model, {0, 1, 4}, {2, 1, 6}, {2.5, 2, 6.5}, 1), 0);
    }

    // The plane z = x / 2 + 0.5 contains just the edge from (1, 1, 1) to (5, -1, 3).
    void TestCSLine() { CheckVertical({9, 0, 5}, {-3, 0, -1}, 0); }

    // The full plane would cut edges at x = 2, 3.5 and 3.8, but the section starts at x = 3,
    // inside the element, so its piece is clipped.
    void TestCSPartial() { CheckVertical({3, 0, 3}, {5, 0, 6}, 0); }

    void TestCSMiss()
    {
        CheckVertical({200, 0, 100}, {100, 0, 200}, 0);
        // Extended, this plane would cut the element; the section itself starts far beyond it.
        CheckVertical({100, 0, 100}, {200, 0, 201}, 0);
    }

    void TestCSSoilElem()
    {
        const struct
        {
            TSvkPoint P1, P2;
            int SubTriangles, VisiblePoints;
            std::vector<TSvkPoint> Corners;
        } Rows[] = {{{1, 0, 2},
                     {5, 0, 4},
                     8,
                     8,
                     {{11. / 9, 1, 19. / 9}, {13. / 3, -5. / 9, 11. / 3}, {4, 2, 3.5}, {2, 3, 2.5}}},
                    {{1, 0, 4}, {5, 0, 6}, 4, 6, {{5. / 3, 1, 13. / 3}, {3, 1. / 3, 5}, {2.6, 3.4, 4.8}}}};
        for (const auto& Row : Rows) {
            TVerticalCrossSection Cut(Model, false, true, Row.P1, Row.P2, 1);
            const TSoilCut& Soil = Cut.BuildCrossSectionList();
            CheckEquals(1, Soil.Count(), "One element expected");
            CheckEquals(Row.SubTriangles, Soil[0].NrSubTriangles(), "Nr Nodes");
            CheckEquals(Row.VisiblePoints, Soil[0].NrVisiblePoints(), "Nr Nodes");
            CheckEquals(std::ssize(Row.Corners), Soil[0].NrCornerPoints(), "Nr Nodes");
            // The first subtriangle must start at the first corner. The order of the corners is
            // checked too, not just their positions.
            CheckPoint(Row.Corners[0], Soil[0].GetSubTrianglePoint(0, 0));
            for (int Corner = 0; Corner < std::ssize(Row.Corners); ++Corner)
                CheckPoint(Row.Corners[Corner], Soil[0].GetCornerPoint(Corner));
        }
    }
};

// The case is constructed when the test runs, not when the suite is listed, so tests share no
// model and an exception from building one belongs to its test.
template <typename TCase> std::function<void()> OnNewModel(void (TCase::*Test)())
{
    return [Test] { (TCase().*Test)(); };
}

} // namespace

TTestSuite CreateEmbeddedPilesSuite()
{
    using T = TTestCreateEmbeddedPiles;
    return {"TTestCreateEmbeddedPiles",
            {{"TestCreateModel", OnNewModel(&T::TestCreateModel)},
             {"CSOutModel", OnNewModel(&T::CSOutModel)},
             {"CSInModel", OnNewModel(&T::CSInModel)},
             {"CSOnModel", OnNewModel(&T::CSOnModel)},
             {"CSOutSideModel", OnNewModel(&T::CSOutSideModel)},
             {"CSStartIsEnd", OnNewModel(&T::CSStartIsEnd)},
             {"CSStartThroughNode", OnNewModel(&T::CSStartThroughNode)},
             {"CSThroughNode", OnNewModel(&T::CSThroughNode)},
             {"CSThroughLine", OnNewModel(&T::CSThroughLine)},
             {"CSThroughFace", OnNewModel(&T::CSThroughFace)}}};
}

TTestSuite LineCSCase1Suite()
{
    using T = TTestLineCSCase1;
    return {"TTestLineCSCase1",
            {{"TestCreateModel", OnNewModel(&T::TestCreateModel)},
             {"TestVertical", OnNewModel(&T::TestVertical)},
             {"TestVerticalBack", OnNewModel(&T::TestVerticalBack)}}};
}

TTestSuite LineCSCase2Suite()
{
    using T = TTestLineCSCase2;
    return {"TTestLineCSCase2",
            {{"TestCreateModel", OnNewModel(&T::TestCreateModel)},
             {"TestVertical", OnNewModel(&T::TestVertical)},
             {"TestVerticalBack", OnNewModel(&T::TestVerticalBack)}}};
}

TTestSuite TetraCSSuite()
{
    using T = TTestTetraCS;
    return {"TTestTetraCS",
            {{"TestCSNormal3Sides", OnNewModel(&T::TestCSNormal3Sides)},
             {"TestCSNormal4Sides", OnNewModel(&T::TestCSNormal4Sides)},
             {"TestCSHorizontal", OnNewModel(&T::TestCSHorizontal)},
             {"TestCSPoint", OnNewModel(&T::TestCSPoint)},
             {"TestCSLine", OnNewModel(&T::TestCSLine)},
             {"TestCSPartial", OnNewModel(&T::TestCSPartial)},
             {"TestCSMiss", OnNewModel(&T::TestCSMiss)},
             {"TestCSSoilElem", OnNewModel(&T::TestCSSoilElem)}}};
}
