/*
 * Meshes each kind of sample at three requested sizes and judges the result. One pass over the
 * elements gathers volume, extremes of size, worst quality and leftmost corners, and looks at the
 * sides without a neighbor; the totals are judged after it.
 */
#include "model/mesh/SoilElem.h"
#include "samples/mesh/SoilMesh.h"

#include <gtest/gtest.h>

#include <set>

TEST(SampleMesh, IsSoundGradedAndIrregularInEverySize)
{
    for (const TSampleKindInfo& Info : SampleKinds)
        for (const int NodeCount : {0, 9000, 60000}) {
            SCOPED_TRACE(testing::Message() << Info.Name << ", " << NodeCount << " nodes");
            const TSampleModel Model(Info.Kind);
            const TMesh Mesh = MeshSoil(Model, {.Kind = Info.Kind, .NodeCount = NodeCount});
            const TElementTraits& Type = Mesh.ElementType();
            // Only the request for 60000 nodes is checked, to within 6000.
            if (NodeCount > 10000) {
                EXPECT_NEAR(Mesh.FileNodeCount(), NodeCount, 0.1 * NodeCount);
            }

            double Volume = 0, Smallest = 1e9, Largest = 0, WorstQuality = 1;
            std::set<int> LeftmostCorners;
            for (int Index = 0; Index < Mesh.ElementCount(); ++Index) {
                const TSoilElem Element = Mesh.Element(Index);
                ASSERT_FALSE(Element.IsInsideOut()) << Index;
                // In 2D the determinant is twice the area of the triangle.
                Volume += Element.Det() / (Info.Is3D ? 1 : 2);
                Smallest = std::min(Smallest, Element.Det());
                Largest = std::max(Largest, Element.Det());
                WorstQuality = std::min(WorstQuality, Element.LengthQuality(false));
                // In a regular pattern the same corner could be leftmost in all elements. Here
                // each of the three has to occur somewhere.
                LeftmostCorners.insert(std::ranges::min(
                    {0, 1, 2}, {}, [&](int Corner) { return Element.Node(Corner).Coord().X; }));
                // A side without a neighbor inside the site would be a crack.
                for (int Side = Type.FirstSide; Side < Type.FirstSide + Type.SideCount; ++Side) {
                    if (Element.AdjacentElement(Side))
                        continue;
                    const auto& Corners = Element.SideShapeData(Side)->NodeIndices;
                    const TSvkPoint P =
                        Model.Local(1. / 3 *
                                    (Element.Node(Corners[0]).Coord() + Element.Node(Corners[1]).Coord() +
                                     Element.Node(Corners[2]).Coord()));
                    // The smallest distance from the side's middle to a border of the site: about
                    // 0 on the border, positive inside. In 2D the 1 is too large to let a side
                    // pass.
                    ASSERT_LT(std::min({P.X, Model.Width - P.X, -P.Y, P.Y + Model.Depth,
                                        Info.Is3D ? std::min(P.Z, Model.Breadth - P.Z) : 1}),
                              1e-9);
                }
            }
            EXPECT_NEAR(Volume / (Model.Width * Model.Depth * (Info.Is3D ? Model.Breadth : 1)), 1, 1e-9);
            // The grading: the largest element must have more than eight times the size of the
            // smallest.
            EXPECT_GT(Largest / Smallest, 8);
            EXPECT_GT(WorstQuality, Info.Is3D ? 0.07 : 0.2);
            EXPECT_EQ(LeftmostCorners.size(), 3u);
        }
}
