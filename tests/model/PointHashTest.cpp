#include "model/mesh/PointHash.h"

#include <gtest/gtest.h>

TEST(PointHash, TheSamePlaceIsTheSamePoint)
{
    TSvkPointHash Hash;
    // 0.0003 is the border of a cell of the hash; the points on both of its sides are one.
    const TSvkPoint Place{0.0003, 0, -1000};
    const int Index = Hash.FindOrAdd(Place);
    for (const double Offset : {-0.9e-10, 0.9e-10, -0.})
        EXPECT_EQ(Hash.FindOrAdd(Place + TSvkPoint{Offset, Offset, -Offset}), Index);
    EXPECT_NE(Hash.FindOrAdd(Place + TSvkPoint{0, 3e-10, 0}), Index);
    EXPECT_EQ(Hash.Points().size(), 2u);
}
