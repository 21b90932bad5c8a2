/*
 * Checks the values that a cut shows: interpolated displacements, and stresses and strains
 * projected on its plane or line. The fixture writes simple fields into the results of a small
 * mesh, and a section made for the wanted points reads them back. The fields are mostly constant
 * or linear, so the expected numbers follow from a short calculation. The results have to hear of
 * changes to the clusters through ModelChanged before they are read again.
 */
#include "CutFixtures.h"

#include <gtest/gtest.h>

namespace {

struct TLoadedResults : TLoadedModel
{
    explicit TLoadedResults(TMesh Mesh) : TLoadedModel(std::move(Mesh))
    {
        Results.SetLoadedResultGroups(AllResultGroups());
    }

    // One stress per cluster.
    void SetStresses(const std::vector<TStressRec>& Stresses)
    {
        const auto Values = Results.Edit(rbStress);
        for (int Point = 0; Point < Model.Mesh.StressPointCount(); ++Point) {
            // The list is indexed by cluster, so it needs an entry for each cluster of the mesh.
            // Six numbers per stress point follow in the order xx, yy, zz, xy, yz, zx.
            const TStressRec& S =
                Stresses[Model.Mesh.ClusterOf(Model.Mesh.StressPoint(Point).ElementIndex())];
            std::ranges::copy(std::array{S.Sxx, S.Syy, S.Szz, S.Sxy, S.Syz, S.Szx},
                              Values.begin() + 6 * Point);
        }
    }
    void SetWater(double Pressure)
    {
        Model.CalcInfo.SMWeight = 1;
        SetPorePressure([&](const TSvkPoint&, int) { return Pressure; });
    }
    // Phase and incremental displacements are 2 and 3 times the total ones.
    template <typename F> void SetAllDisplacements(F U)
    {
        // Times is set once when each function is made, so the three buffers get the factors 1, 2
        // and 3. A quantity that reads the wrong buffer is off by a whole factor and cannot pass
        // unnoticed.
        double Factor = 0;
        for (const auto Buffer : {rbTotalDisplacements, rbPhaseDisplacements, rbIncrementalDisplacements})
            SetDisplacements(Results, Buffer,
                             [&U, Times = ++Factor](const TSvkPoint& P) { return Times * U(P); });
    }

    std::vector<double> Values(const TCrossSectionPoints& Points, TContourType Quantity,
                               const TQueryOptions& Options = {.IsSmoothed = true})
    {
        // Each call makes a new section, so nothing kept from an earlier cut can hide a change in
        // the model or the results.
        return TBaseCrossSection(Model, 0, Points)
            .CalculateValuesForCrossSectionSoilElemList(
                Results, {.Scalars = {Quantity, ctNone, ctNone}, .Options = Options})
            .Scalars[0];
    }
    void ExpectEverywhere(const TCrossSectionPoints& Points,
                          std::initializer_list<std::pair<TContourType, double>> Rows)
    {
        for (const auto& [Quantity, Expected] : Rows) {
            const std::vector<double> All = Values(Points, Quantity);
            // An empty list would pass the loop unchecked. The tolerance below is relative, so an
            // expected value of 0 would have to be met exactly.
            ASSERT_FALSE(All.empty());
            for (const double Value : All)
                ASSERT_NEAR(Value, Expected, 1e-9 * std::abs(Expected)) << "quantity " << Quantity;
        }
    }
};

TMesh Rectangle(const TGeneratedMeshOptions& Options = {})
{
    return GenerateTriangles(6, {{0, 0, 0}, {4, 4, 0}}, 2, 2, Options);
}

TEST(CutValues, FollowTheShapeFunctions)
{
    // The other six nodes are the middles of the edges, in the order the shape data lists them.
    // The edges stay straight, and the quadratic field below is reproduced without error.
    std::vector<TSvkPoint> Nodes = {{1, 1, 1}, {2, 1, 6}, {5, -1, 3}, {3, 5, 4}};
    for (const auto [From, To] : ShapeDataTetra.Edges)
        Nodes.push_back(TSvkPoint::Average(Nodes[From], Nodes[To]));
    TLoadedResults Loaded(MeshOf(10, true, Nodes, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10}));
    Loaded.SetAllDisplacements([](const TSvkPoint& P) { return TSvkPoint{P.X * P.Y + P.Z * P.Z, 7, P.X}; });

    TVerticalCrossSection Cut(Loaded.Model, false, true, {1, 0, 2}, {5, 0, 4}, 0);
    const TCutValues Values = Cut.CalculateValuesForCrossSectionSoilElemList(
        Loaded.Results, {.Scalars = {ctUx, ctNone, ctPUx},
                         .VectorComponents = {ctUx, ctNone, ctUz},
                         .Options = {.IsSmoothed = true}});
    const TSoilCut& Soil = Cut.CrossSectionSoilElemList();
    EXPECT_NEAR(MeasureOf(Soil), 6.825528, 1e-6);
    // The first point lies on the edge between the first two nodes, at (11/9, 1, 19/9). There x *
    // y + z * z = 99/81 + 361/81 = 460/81, and the phase displacement is twice that.
    EXPECT_NEAR(Values.Scalars[0].at(0), 460. / 81, 1e-12);
    EXPECT_TRUE(Values.Scalars[1].empty());
    EXPECT_NEAR(Values.Scalars[2].at(0), 920. / 81, 1e-12);
    // The component given as ctNone becomes 0 here, although the displacement in Y is 7. The query
    // for ctUtot below does show the 7.
    EXPECT_EQ(Values.Vectors.at(0), (TSvkPoint{460. / 81, 0, 11. / 9}));
    EXPECT_EQ(Cut.Query(Loaded.Results, ctUtot, {.IsSmoothed = true}).Vectors(Soil).at(0),
              (TSvkPoint{460. / 81, 7, 11. / 9}));
    EXPECT_NEAR(Cut.Query(Loaded.Results, ctUx, {.IsSmoothed = true}).Value(0, Soil.Locals[0]), 460. / 81,
                1e-12);
    // An element number of -1 stands for no element and must give NaN, not a number that looks
    // real.
    EXPECT_TRUE(std::isnan(Cut.Query(Loaded.Results, ctUx, {.IsSmoothed = true}).Value(-1, {})));
}

TEST(CutValues, ProjectStressesAndStrainsOnALine)
{
    TLoadedResults Loaded(Rectangle());
    Loaded.SetStresses({{.Sxx = -100, .Syy = -40, .Szz = -55, .Sxy = 20}});
    Loaded.SetWater(-30);
    Loaded.SetAllDisplacements([](const TSvkPoint& P) {
        return TSvkPoint{0.001 * P.X + 0.004 * P.Y, -0.002 * P.Y, 0};
    });
    // The direction is (0.8, 0.6) and the normal (-0.6, 0.8). The normal stress is 0.36 * -100 +
    // 0.64 * -40 - 0.96 * 20 = -80.8, and the water adds -30. Reversing the line turns both
    // vectors, so their products, and with them the signs, stay the same.
    const TCrossSectionPoints Line = CrossSectionPoints2D({0, 0, 0}, {4, 3, 0}, false);
    for (const TCrossSectionPoints& Points : {Line, Reversed(Line)})
        Loaded.ExpectEverywhere(Points, {{ctEffNormalStress, -80.8},
                                         {ctTotNormalStress, -110.8},
                                         {ctTotShearStress, 34.4},
                                         {ctTotalNormalStrain, -0.00284},
                                         {ctTotalShearStrain, -0.00176},
                                         {ctPhaseNormalStrain, 2 * -0.00284},
                                         {ctPhaseShearStrain, 2 * -0.00176},
                                         {ctIncrementalNormalStrain, 3 * -0.00284},
                                         {ctIncrementalShearStrain, 3 * -0.00176}});

    // In a dry cluster the water no longer counts, so the total stress falls back to the effective
    // -80.8.
    Loaded.Model.Clusters[0].IsDry = true;
    Loaded.Results.ModelChanged();
    Loaded.ExpectEverywhere(Line, {{ctTotNormalStress, -80.8}});
    Loaded.Model.GenInfo.SetUnitF("kN");
    Loaded.Model.GenInfo.SetUnitL("m");
    // Values are shown in the units of presentation, where 1 kN is 1000 N. The option
    // InStorageUnits skips that step and gives -80.8 again.
    Loaded.Model.GenInfo.PresentationUnits.SetProjectUnit(unForce, "N");
    Loaded.ExpectEverywhere(Line, {{ctEffNormalStress, -80800}, {ctSigxxE, -100000}});
    EXPECT_NEAR(Loaded.Values(Line, ctEffNormalStress, {.IsSmoothed = true, .InStorageUnits = true}).at(0),
                -80.8, 1e-9);
}

TEST(CutValues, PassFromOneDirectionToTheNextOnTheShorterWay)
{
    // The sign exchanges the larger and smaller principal strain, so both the upright and the
    // level direction are followed through the mesh.
    for (const double Sign : {1, -1}) { // of the two principal directions one is upright, the other level
        TLoadedResults Loaded(Rectangle());
        Loaded.SetAllDisplacements([Sign](const TSvkPoint& P) {
            return Sign * TSvkPoint{0.05 * (P.X - 1) * P.Y, -P.Y, 0}; // leaning left, then right of X = 1
        });
        // An angle of 88 and one of -88 are almost the same direction, but their plain average is
        // 0, at right angles to both. The true directions lean at most about 4 degrees, so 8
        // leaves room for interpolation and still catches such a jump.
        for (const double Angle :
             Loaded.Values(CrossSectionPoints2D({0.1, 0.3, 0}, {3.9, 3.7, 0}, false), ctEpsAngle))
            EXPECT_LT(std::min(std::abs(Angle), 90 - std::abs(Angle)), 8) << Angle;
    }
}

TEST(CutValues, ProjectStressesAndStrainsOnAVerticalPlane)
{
    TLoadedResults Loaded(Cube());
    Loaded.SetStresses({{-100, -40, -70, 20, 5, 10}});
    Loaded.SetAllDisplacements([](const TSvkPoint& P) {
        return 0.001 * TSvkPoint{P.X + 4 * P.Y, -2 * P.Y + 3 * P.Z, 5 * P.X + 7 * P.Z};
    });
    // Z up: t = (0.8, 0.6, 0), n = (-0.6, 0.8, 0).
    Loaded.ExpectEverywhere(CrossSectionPointsVertical({0, 0, 0}, {4, 3, 9}, false, true),
                            {{ctEffNormalStress, -80.8},
                             {ctHorizontalShearStress, 34.4},
                             {ctVerticalShearStress, -2},
                             {ctTotalHorizontalShearStrain, -0.00176},
                             {ctTotalVerticalShearStrain, -0.0006},
                             {ctPhaseHorizontalShearStrain, 2 * -0.00176},
                             {ctPhaseVerticalShearStrain, 2 * -0.0006},
                             {ctIncrementalHorizontalShearStrain, 3 * -0.00176},
                             {ctIncrementalVerticalShearStrain, 3 * -0.0006}});
    // Y up: t = (0.8, 0, 0.6), n = (0.6, 0, -0.8).
    Loaded.ExpectEverywhere(
        CrossSectionPointsVertical({0, 0, 0}, {4, 9, 3}, true, true),
        {{ctEffNormalStress, -90.4}, {ctHorizontalShearStress, -17.2}, {ctVerticalShearStress, 8}});
}

TEST(CutValues, JumpBetweenMaterialsAndAreSmoothedWithinOne)
{
    TLoadedResults Loaded(Rectangle({.Cluster = [](int, int J, int) { return J; }, .Displace = {}}));
    Loaded.SetStresses({{.Syy = -10}, {.Syy = -30}});
    const auto ExpectAtBorder = [&](bool IsSmoothed, double Below, double Above) {
        const auto Values = Loaded.Values(CrossSectionPoints2D({0, 0, 0}, {0, 4, 0}, false), ctSigyyE,
                                          {.IsSmoothed = IsSmoothed});
        // The line crosses two elements with three values each. Entries 2 and 3 are the same place
        // y = 2, seen from below and from above.
        ASSERT_EQ(Values.size(), 6u);
        EXPECT_NEAR(Values[2], Below, 1e-9);
        EXPECT_NEAR(Values[3], Above, 1e-9);
    };
    ExpectAtBorder(true, -10, -30);
    // Giving both clusters the same material takes three steps: set the number, resolve the
    // materials, tell the results. After that the node at the border averages (-10 - 30 - 30) / 3,
    // while without smoothing the jump stays.
    Loaded.Model.Clusters[1].SetSoilMatNo(1);
    Loaded.Model.ResolveMaterials();
    Loaded.Results.ModelChanged();
    ExpectAtBorder(true, -70. / 3, -70. / 3); // one element below the node, two above
    ExpectAtBorder(false, -10, -30);
}

TEST(CutValues, StayWithinTheirBoundsAndMissingOnesStayNaN)
{
    TLoadedResults Loaded(Rectangle());
    // Quadratic interpolation of 0, 0, 1 dips below zero.
    SetDisplacements(Loaded.Results, rbTotalDisplacements,
                     [](const TSvkPoint& P) { return TSvkPoint{P.X == 2 ? 1. : 0.}; });
    const TCrossSectionPoints Line = CrossSectionPoints2D({0, 0, 0}, {1, 0, 0}, false);
    // The second point is x = 0.5, a quarter along an edge with values 0, 0 and 1. There the shape
    // function gives 0.25 * (2 * 0.25 - 1) = -0.125. A component may be negative, but the total is
    // a length and is held at 0.
    EXPECT_EQ(Loaded.Values(Line, ctUx).at(1), -0.125);
    EXPECT_EQ(Loaded.Values(Line, ctUtot).at(1), 0);
    // This test stores no saturation, and that must remain visible as NaN instead of being brought
    // within bounds as a number.
    EXPECT_TRUE(std::isnan(Loaded.Values(Line, ctSaturation).at(1)));
}

} // namespace
