/*
 * Feeds triangles to the joiner and checks the outlines that come out, by their corners where
 * these are fixed and by their area otherwise. Joining and the removal of points on straight lines
 * are separate steps, the second of which is called after the last polygon is added.
 */
#include "exporters/model/PolygonJoiner.h"

#include <gmock/gmock.h>

#include <random>

using namespace testing;

namespace {

using TPolygon = std::vector<TSvkPoint>;

double PolygonArea(const TPolygon& Polygon)
{
    double Result = 0;
    for (std::size_t Index = 0; Index < Polygon.size(); ++Index)
        Result += TSvkPoint::CrossProd(Polygon[Index], Polygon[(Index + 1) % Polygon.size()]).Z / 2;
    return std::abs(Result);
}

TEST(PolygonJoiner, JoinsAlongAnEdgeInEitherDirectionAndDropsWhatCollapses)
{
    // The shared edge runs from (1, 0) to (1, 1). The third variant misses its lower end by 9e-6
    // and must still join.
    for (const TPolygon& Second : {TPolygon{{1, 0}, {2, 0}, {1, 1}}, TPolygon{{2, 0}, {1, 0}, {1, 1}},
                                   TPolygon{{1, 9e-6}, {2, 0}, {1, 1}}}) {
        TPolygonJoiner Joiner;
        Joiner.AddPolygon(TPolygon{{0, 0}, {1, 0}, {1, 1}});
        Joiner.AddPolygon(Second);
        Joiner.AddPolygon(TPolygon{{5, 0.000496}, {6, 0}, {5, 0.000504}}); // across the border of a cell
        EXPECT_THAT(Joiner.Polygons(), ElementsAre(SizeIs(4)));
        // Before this call (1, 0) is still a corner, although it lies on the line from (0, 0) to
        // (2, 0).
        Joiner.FixAllStraightLines();
        EXPECT_THAT(Joiner.Polygons(),
                    ElementsAre(UnorderedElementsAre(TSvkPoint{0, 0}, TSvkPoint{2, 0}, TSvkPoint{1, 1})));
    }
}

TEST(PolygonJoiner, CleanupRemovesSpikesWhereverThePolygonStarts)
{
    TJoinPoly Spiked{0, 1, 1, 7, 8, 7, 1, 2};
    for (std::size_t Start = 0; Start < Spiked.size(); ++Start) {
        // Each round moves the start by one, so the spike also gets to lie across the end of the
        // list. Removing 8 leaves 7 twice, removing 7 leaves 1 repeated, and 0, 1, 2 remain.
        std::ranges::rotate(Spiked, Spiked.begin() + 1);
        TJoinPoly Poly = Spiked;
        Poly.Cleanup();
        EXPECT_THAT(Poly, UnorderedElementsAre(0, 1, 2)) << "start " << Start;
    }
}

TEST(PolygonJoiner, TrianglesInAnyOrderBecomeOneOutline)
{
    // The fixed seed makes a failure repeatable, while each call to Join still continues with a
    // new order.
    std::mt19937 Random(1);
    const auto Join = [&](int Cells, int Hole) {
        std::vector<TPolygon> Triangles;
        for (double X = 0; X < Cells; ++X)
            for (double Y = 0; Y < Cells; ++Y)
                if (X != Hole || Y != Hole)
                    Triangles.insert(Triangles.end(), {{{X, Y}, {X + 1, Y}, {X + 1, Y + 1}},
                                                       {{X, Y}, {X, Y + 1}, {X + 1, Y + 1}}});
        std::ranges::shuffle(Triangles, Random);
        TPolygonJoiner Joiner;
        for (const TPolygon& Triangle : Triangles)
            Joiner.AddPolygon(Triangle);
        Joiner.FixAllStraightLines();
        return Joiner.Polygons();
    };
    for (int Round = 0; Round < 50; ++Round) {
        EXPECT_THAT(Join(7, -1), ElementsAre(AllOf(SizeIs(4), ResultOf(PolygonArea, DoubleEq(49)))));
        // The outline around the hole is still one polygon, with area 9 - 1 = 8. A hole of -1
        // matches no cell.
        EXPECT_THAT(Join(3, 1), ElementsAre(ResultOf(PolygonArea, DoubleEq(8))));
    }
}

} // namespace
