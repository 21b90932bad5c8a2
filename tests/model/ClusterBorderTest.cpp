/*
 * Checks the outline that BuildClusterBorder3D draws around soils, on a box of 4 by 3 by 2. Sharp
 * edges come back as hard lines and gentler bends as soft lines, both as pieces between two nodes.
 * The tests compare summed lengths, which do not depend on how the mesh splits an edge, and vary
 * the soils, the active elements and the shape of the box.
 */
#include "support/SampleMeshes.h"

#include "model/mesh/ClusterBorder.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>

namespace {
double TotalLength(const TMesh& Mesh, const std::vector<TClusterLinePiece>& Lines)
{
    double Result = 0;
    for (const TClusterLinePiece& Piece : Lines)
        Result += TSvkPoint::Distance(Mesh.Coords()[Piece.P1], Mesh.Coords()[Piece.P2]);
    return Result;
}

// Two soils beside each other, parted at X = 4/3.
const TGeneratedMeshOptions TwoSoils{.Cluster = [](int I, int, int) { return I == 0 ? 0 : 1; },
                                     .Displace = {}};
} // namespace

TEST(ClusterBorder, ABoxShowsItsTwelveEdges)
{
    // Four edges in each direction make 36, and the outline of the 3 by 2 plane between the soils
    // adds 10.
    const double BoxEdges = 4 * (4 + 3 + 2), Between = 2 * (3 + 2);
    for (const TTestMesh& Sample : MakeSampleMeshes(1, TwoSoils)) {
        SCOPED_TRACE(Sample.Name);
        const TElementTraits& Type = Sample.Mesh.ElementType();
        // 2D models and tetrahedra without middle nodes have no outline.
        const bool HasOutline = Type.Is3D() && Type.NrNodes > 4;
        // The array gives a number for each cluster. Equal numbers make one body, so the plane
        // between them draws nothing.
        const auto OneSoil = BuildClusterBorder3D(Sample.Mesh, std::array{7, 7});
        EXPECT_NEAR(TotalLength(Sample.Mesh, OneSoil.HardLines), HasOutline ? BoxEdges : 0, 1e-9);
        EXPECT_TRUE(OneSoil.SoftLines.empty());
        // Different numbers make the plane a border. Its outline counts once and not once for each
        // soil: 36 + 10 = 46.
        const auto Both = BuildClusterBorder3D(Sample.Mesh, std::array{7, 8});
        EXPECT_NEAR(TotalLength(Sample.Mesh, Both.HardLines), HasOutline ? BoxEdges + Between : 0, 1e-9);
    }
}

TEST(ClusterBorder, FollowsWhatWasDugAway)
{
    TMesh Mesh = MakeSampleMeshes(1, TwoSoils)[0].Mesh;
    // Inactive elements count as absent. What remains is 4 - 4/3 = 8/3 long, and the cut gets hard
    // edges although both clusters have the same number.
    for (const int Element : Mesh.ElementsOfCluster(0))
        Mesh.SetActive(Element, false);
    const auto Border = BuildClusterBorder3D(Mesh, std::array{7, 7});
    EXPECT_NEAR(TotalLength(Mesh, Border.HardLines), 4 * (8. / 3 + 3 + 2), 1e-9);
}

TEST(ClusterBorder, ABendOf60DegreesIsSoftOverItsWholeLength)
{
    // The top and the bottom are folded at X = 2, with the rounding errors of an input program.
    const auto Fold = [](const TSvkPoint& P) {
        // Varies along Z, so that the angle falls just below 60 degrees at some element edges and
        // just above it at others. A bare comparison would break the line into soft and hard
        // parts.
        const double Error = 1e-6 * std::sin(50 * P.Z);
        return P + TSvkPoint{0, P.X > 2 ? std::sqrt(3) * (P.X - 2) + Error : 0, 0};
    };
    // Two cells along X put nodes at exactly X = 2, and Fold leaves X alone, which allows the
    // exact comparison below.
    const TMesh Mesh = GenerateTetrahedra(10, MakeSampleMeshes()[0].Mesh.Bounds(), 2, 1, 6,
                                          {.Cluster = {}, .Displace = Fold});
    const auto Border = BuildClusterBorder3D(Mesh, std::array{1});
    double SoftLength = 0;
    for (const TClusterLinePiece& Piece : Border.SoftLines)
        if (Mesh.Coords()[Piece.P1].X == 2 && Mesh.Coords()[Piece.P2].X == 2)
            SoftLength += TSvkPoint::Distance(Mesh.Coords()[Piece.P1], Mesh.Coords()[Piece.P2]);
    // The box is 2 deep, and the fold shows once at the top and once at the bottom.
    EXPECT_NEAR(SoftLength, 2 + 2, 1e-9);
}

TEST(ClusterBorder, GentleBendsAreSoftAndCurvedEdgesFollowTheirMiddle)
{
    // The top and bottom of the box roll around Z, so that their element edges bend by some degrees.
    const auto Roll = [](const TSvkPoint& P) { return P + TSvkPoint{0, 0.05 * P.X * P.X, 0}; };
    const TMesh Mesh = GenerateTetrahedra(10, MakeSampleMeshes()[0].Mesh.Bounds(), 3, 2, 2,
                                          {.Cluster = {}, .Displace = Roll});
    const auto Border = BuildClusterBorder3D(Mesh, std::array{1});
    ASSERT_FALSE(Border.SoftLines.empty());
    for (const TClusterLinePiece& Piece : Border.SoftLines) {
        EXPECT_LT(Piece.P1, Piece.P2);
        EXPECT_NEAR(Piece.Normal1.GetLength(), 1, 1e-12);
        // The cosine of 60 degrees is 0.5, so soft lines bend by less than that.
        EXPECT_GT(TSvkPoint::InProd(Piece.Normal1, Piece.Normal2), 0.5);
    }
    // Along the four rolled edges, one piece per half element edge.
    std::map<int, int> EndsOfPieces;
    for (const TClusterLinePiece& Piece : Border.HardLines)
        ++EndsOfPieces[Piece.P1], ++EndsOfPieces[Piece.P2];
    int RolledEnds = 0;
    for (const auto& [Node, Count] : EndsOfPieces) {
        const TSvkPoint& P = Mesh.Coords()[Node];
        if (P.Z == 0 && std::abs(P.Y - 0.05 * P.X * P.X) < 1e-9)
            ++RolledEnds;
    }
    // Three cells along X have 4 corner nodes and 3 middle nodes on this edge. Pieces drawn
    // straight from corner to corner would give 4.
    EXPECT_EQ(RolledEnds, 7);
}
