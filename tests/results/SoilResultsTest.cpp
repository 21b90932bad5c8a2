/*
 * Checks the numbers that result queries give for soil. A test builds a small mesh, writes simple
 * fields into the raw result buffers and compares queried values with results worked out by hand,
 * at nodes, stress points and elements, smoothed or not. Data runs from a buffer through the
 * optional smoothing and the unit conversion to TResultQuery, or to TSmoothedField for whole
 * fields. Model and results live in one fixture object, so a test that alters materials or active
 * elements after a query calls ModelChanged before it asks again. The last tests cover how groups
 * of results are unloaded and reset.
 */
#include "results/DistPoint.h"
#include "results/FailedQuery.h"
#include "results/NodeSmoothing.h"
#include "results/SmoothedField.h"
#include "support/LoadedModel.h"
#include "support/SampleMeshes.h"

#include <gmock/gmock.h>

#include <cmath>
#include <numeric>

namespace {

// All groups are loaded. Clusters beyond the last material consist of it, too.
struct TSoilResults : TLoadedModel
{
    // Caps the material number of each cluster, so with MaterialCount 2 a cluster with number 3
    // gets material 2.
    explicit TSoilResults(TMesh Mesh, int MaterialCount = 1) : TLoadedModel(std::move(Mesh), catCurveResults)
    {
        for (TCluster& Cluster : Model.Clusters)
            Cluster.SetSoilMatNo(std::min(Cluster.SoilMatNo(), MaterialCount));
        // Has to follow the loop, as the numbers it resolves have just changed.
        Model.ResolveMaterials();
    }

    // Fills a buffer that holds three values per node, in node order: node 4 owns the values 12 to
    // 14. VectorAt gets the position of the node. The copy reads three doubles from &V.X on, so X,
    // Y and Z must lie next to each other in TSvkPoint.
    template <typename F> void SetNodeVectors(TResultBuffer Buffer, F VectorAt)
    {
        const auto Values = Results.Edit(Buffer);
        for (int Node = 0; Node < Model.Mesh.NodeCount(); ++Node) {
            const TSvkPoint V = VectorAt(Model.Mesh.Coords()[Node]);
            std::copy_n(&V.X, 3, Values.begin() + 3 * Node);
        }
    }
    // Fills a buffer that holds its values per stress point. The buffer decides how many there
    // are: with six per point, point 2 owns the values 12 to 17. ValueAt gets the position and the
    // index within the point, and must accept every index below that stride.
    template <typename F> void SetStressPoints(TResultBuffer Buffer, F ValueAt)
    {
        const auto Values = Results.Edit(Buffer);
        const int Stride = Results.ValuesPerEntity(Buffer);
        for (int Point = 0; Point < Model.Mesh.StressPointCount(); ++Point)
            for (int Index = 0; Index < Stride; ++Index)
                Values[Point * Stride + Index] = ValueAt(Model.Mesh.StressPoint(Point).Coord(), Index);
    }
    double Value(TContourType Quantity, const TResultEntity& Entity,
                 const TQueryOptions& Options = {.IsSmoothed = true}) const
    {
        return TResultQuery(Results, Quantity, Options).Value(Entity);
    }
};

// Every node and stress point of every element.
std::vector<TResultEntity> AllEntities(const TMesh& Mesh)
{
    std::vector<TResultEntity> Result;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element) {
        // Runs over all local nodes, including the created ones beyond NrNodes. A negative entry
        // means that the element has no node at that place, so it is left out.
        for (int Local = 0; Local < Mesh.ElementType().TotalNrNodes; ++Local)
            if (Mesh.AllElementNodes(Element)[Local] >= 0)
                Result.push_back(TResultEntity::SoilNode(Element, Local));
        for (int Local = 0; Local < Mesh.ElementType().NrStressPoints; ++Local)
            Result.push_back(TResultEntity::SoilStressPoint(Element, Local));
    }
    return Result;
}

// Works for nodes and stress points only: any other kind would be looked up as a stress point.
TSvkPoint PositionOf(const TMesh& Mesh, const TResultEntity& Entity)
{
    const TSoilElem Element(Mesh, Entity.Element);
    return Entity.Kind == nspNode ? Element.Node(Entity.Local).Coord()
                                  : Element.StressPoint(Entity.Local).Coord();
}

constexpr double NaN = std::numeric_limits<double>::quiet_NaN();
constexpr TQueryOptions Unsmoothed{.IsSmoothed = false};

} // namespace

TEST(SoilResults, LinearDisplacementsGiveConstantStrains)
{
    for (TTestMesh& Sample : MakeSampleMeshes()) {
        SCOPED_TRACE(Sample.Name);
        // Read here because the mesh is moved out of the sample on the next line.
        const bool Is3D = Sample.Mesh.ElementType().Is3D();
        TSoilResults Loaded(std::move(Sample.Mesh));
        const auto Displacement = [&](const TSvkPoint& P) {
            // The strains are the slopes of this field. Gamma xy is du/dy + dv/dx = 2e-3 + 0,
            // gamma yz is 3e-3 from v alone and gamma zx is 4e-3 from w alone. The normal strains
            // 1e-3 and -1e-3 cancel, so the volume stays the same. In 2D nothing varies with z and
            // w is 0, which leaves only the first shear.
            return TSvkPoint{1e-3 * P.X + 2e-3 * P.Y, -1e-3 * P.Y + 3e-3 * P.Z, Is3D ? 4e-3 * P.X : 0};
        };
        Loaded.SetNodeVectors(rbTotalDisplacements, Displacement);
        // A very small pure shear: gamma xy is 1e-8, and its principal strains are plus and minus
        // half of it. The largest, 5e-9, must not be mistaken for round-off and set to zero.
        Loaded.SetNodeVectors(rbPhaseDisplacements, [](const TSvkPoint& P) {
            return TSvkPoint{0, 1e-8 * P.X, 0};
        });

        const std::pair<TContourType, double> Expected[] = {{ctEpsxx, 1e-3},
                                                            {ctEpsyy, -1e-3},
                                                            {ctEpszz, 0},
                                                            {ctGamxy, 2e-3},
                                                            {ctGamyz, Is3D ? 3e-3 : 0},
                                                            {ctGamzx, Is3D ? 4e-3 : 0},
                                                            {ctTotalVolumetricStrain, 0},
                                                            {ctPGamxy, 1e-8},
                                                            {ctPEps3, 5e-9},
                                                            {ctPEpsxx, 0}};
        const auto Entities = AllEntities(Loaded.Model.Mesh);
        std::vector<double> Values(Entities.size());
        for (const bool IsSmoothed : {true, false})
            for (const auto& [Quantity, Strain] : Expected) {
                // Asks for all entities in one call. Values must be as long as Entities, since
                // each result goes to the place of its entity.
                TResultQuery(Loaded.Results, Quantity, {.IsSmoothed = IsSmoothed}).Values(Entities, Values);
                for (const double Value : Values)
                    ASSERT_NEAR(Value, Strain, 1e-12) << IdentifierOf(Quantity).toStdString();
            }

        // Displacements themselves are linear, too, up to the created middle nodes.
        for (const TResultEntity& Entity : Entities)
            ASSERT_NEAR(Loaded.Value(ctUx, Entity), Displacement(PositionOf(Loaded.Model.Mesh, Entity)).X,
                        1e-12);
        const TResultQuery Ux(Loaded.Results, ctUx, {.IsSmoothed = true});
        // The point is given in local coordinates of element 1. PositionAt maps the same
        // coordinates to a position, where the linear field is known exactly.
        ASSERT_NEAR(Ux.ValueAt(TResultEntity::SoilElement(1), {0.2, 0.3, 0.1}),
                    Displacement(TSoilElem(Loaded.Model.Mesh, 1).PositionAt({0.2, 0.3, 0.1})).X, 1e-12);
        // An element index of -1 gives exactly 1e-100 here and not NaN, so callers can't find this
        // case with isnan.
        EXPECT_EQ(Ux.ValueAt(TResultEntity::SoilElement(-1), {}), 1e-100);
    }
}

TEST(SoilResults, AxisymmetricModelsHaveAHoopStrain)
{
    TSoilResults Loaded(MakeSampleMeshes()[4].Mesh);
    Loaded.Model.GenInfo.AnalysisType = atAxisymmetric;
    // The hoop strain is the radial displacement divided by the radius: 0.01 * x / x = 0.01. It
    // therefore equals the radial strain at each position, which the loop below expects at nodes
    // and stress points alike.
    Loaded.SetNodeVectors(rbTotalDisplacements, [](const TSvkPoint& P) {
        return TSvkPoint{0.01 * P.X, 0, 0};
    });
    for (const TResultEntity& Entity : AllEntities(Loaded.Model.Mesh)) {
        EXPECT_NEAR(Loaded.Value(ctEpsxx, Entity), 0.01, 1e-12);
        EXPECT_NEAR(Loaded.Value(ctEpszz, Entity), 0.01, 1e-12);
    }
}

// Extrapolation and smoothing must not change what is linear.
TEST(SoilResults, LinearStressesReachTheNodesUnchanged)
{
    for (TTestMesh& Sample : MakeSampleMeshes()) {
        if (Sample.Mesh.ElementType().NrStressPoints == 1)
            continue; // one value per element can't be linear
        SCOPED_TRACE(Sample.Name);
        // The weights of the largest triangle are only nearly linear.
        const double Tolerance = Sample.Mesh.ElementType().SoilElemType == set2DTriangle15Nodes ? 0.1 : 1e-9;
        TSoilResults Loaded(std::move(Sample.Mesh));
        // Linear in the position, with another offset for each component. At (1, 2) component 1,
        // which is yy, gives -200 - 10 + 40 = -170, and component 5, which is zx, gives -600 - 10
        // + 40 = -570. Mixing up two components would thus be off by at least 100.
        const auto Stress = [](const TSvkPoint& P, int Index) {
            return -100 * (Index + 1) - 10 * P.X + 20 * P.Y;
        };
        Loaded.SetStressPoints(rbStress, Stress);
        for (const bool IsSmoothed : {true, false})
            for (const TResultEntity& Entity : AllEntities(Loaded.Model.Mesh)) {
                const TSvkPoint P = PositionOf(Loaded.Model.Mesh, Entity);
                ASSERT_NEAR(Loaded.Value(ctSigyyE, Entity, {.IsSmoothed = IsSmoothed}), Stress(P, 1),
                            Tolerance);
                ASSERT_NEAR(Loaded.Value(ctSigzx, Entity, {.IsSmoothed = IsSmoothed}), Stress(P, 5),
                            Tolerance);
            }
    }
}

// Two triangles of area 1 and 1/2, whose values 1 and 3 meet on the shared edge.
TEST(SoilResults, SmoothingWeighsSmallElementsMoreAndKeepsSoilsApart)
{
    const auto MakeMesh = [](int ClusterOfSecond) {
        TMesh Mesh;
        Mesh.SetElementType(3, false);
        Mesh.SetNodes({{0, 0, 0}, {1, 0, 0}, {0, 2, 0}, {1, 1, 0}});
        // Node numbers are passed here counted from 1, whereas the indices that ElementNodes
        // returns count from 0. The second triangle has the corners (1, 0), (1, 1) and (0, 2); its
        // first node is the second node of the first triangle. The last argument gives the cluster
        // of each element.
        Mesh.SetElements(std::vector<std::int32_t>{1, 2, 3, 2, 4, 3}, {0, ClusterOfSecond});
        Mesh.Finish();
        return Mesh;
    };
    const auto Fill = [](TSoilResults& Loaded) {
        // One value per element is enough, as a triangle with three nodes has a single stress
        // point.
        const auto Values = Loaded.Results.Edit(rbStateE);
        Values[0] = 1;
        Values[1] = 3;
    };
    const auto First = TResultEntity::SoilNode(0, 1), Second = TResultEntity::SoilNode(1, 0); // the same node

    TSoilResults OneSoil(MakeMesh(0));
    Fill(OneSoil);
    const double W1 = 1 / OneSoil.Model.Mesh.Det(0), W2 = 1 / OneSoil.Model.Mesh.Det(1);
    ASSERT_NE(W1, W2);
    // Weights are the inverse of the determinant. The second triangle has half the area of the
    // first and so twice its weight, which gives (1 + 2 * 3) / 3 = 7 / 3 and not the plain mean of
    // 2.
    EXPECT_NEAR(OneSoil.Value(ctE, First), (W1 + 3 * W2) / (W1 + W2), 1e-12);
    // Exactly equal, since both elements must return the one value that belongs to the shared
    // node.
    EXPECT_EQ(OneSoil.Value(ctE, First), OneSoil.Value(ctE, Second));
    EXPECT_EQ(OneSoil.Value(ctE, Second, Unsmoothed), 3);
    // The second element is gone in the next step; what is left keeps its own value, and so does the other.
    OneSoil.Model.Mesh.SetActive(1, false);
    // The shared node has been queried before, so the results must learn of the change. Otherwise
    // the mean that includes the second element could still be returned.
    OneSoil.Results.ModelChanged();
    EXPECT_EQ(OneSoil.Value(ctE, First), 1);
    EXPECT_EQ(OneSoil.Value(ctE, TResultEntity::SoilNode(1, 1)), 3);

    // Now the triangles lie in clusters with different materials. Nothing is averaged across that
    // border, so each side keeps its own value at the same node.
    TSoilResults TwoSoils(MakeMesh(1), 2);
    Fill(TwoSoils);
    EXPECT_EQ(TwoSoils.Value(ctE, First), 1);
    EXPECT_EQ(TwoSoils.Value(ctE, Second), 3);
    // The four nodes need six entries, because the two on the shared edge are held once for each
    // soil.
    EXPECT_EQ(TwoSoils.Results.NodeSmoothing().EntryCount(), 6);
}

TEST(SoilResults, DryClustersHaveNoWater)
{
    TSoilResults Loaded(
        MakeSampleMeshes(1, {.Cluster = [](int I, int, int) { return I > 0; }, .Displace = {}})[3].Mesh);
    Loaded.Model.Clusters[1].IsDry = true;
    // Far above the pressures used here, so that the cut-off of suction leaves them alone.
    Loaded.Model.CalcInfo.TensionCutoffValue = 1000;
    Loaded.SetStressPoints(rbPExcess, [](const TSvkPoint&, int) { return -10; });
    Loaded.SetStressPoints(rbPSteadyWithSuction, [](const TSvkPoint&, int) { return -30; });
    Loaded.SetStressPoints(rbFlowEffSaturation, [](const TSvkPoint&, int) { return 0.5; });
    Loaded.SetStressPoints(rbStress, [](const TSvkPoint&, int) { return -100; });
    // Dry elements carry values that must not spread.
    Loaded.SetStressPoints(rbFlowVector, [](const TSvkPoint& P, int) { return P.X < 4. / 3 ? 2 : 50; });

    for (const TResultEntity& Entity : AllEntities(Loaded.Model.Mesh)) {
        const bool IsNode = Entity.Kind == nspNode;
        if (Loaded.Model.Mesh.ClusterOf(Entity.Element) == 0) {
            // Water pressure is the sum of excess and steady pressure, -10 - 30 = -40. Half
            // saturation makes -20 of it active, and the total stress is -100 - 20 = -120. The
            // flow stays 2 also at the border nodes, where an average with the dry side would lift
            // it towards 50.
            EXPECT_DOUBLE_EQ(Loaded.Value(ctPWater, Entity), -40);
            EXPECT_DOUBLE_EQ(Loaded.Value(ctPActive, Entity), -20);
            EXPECT_DOUBLE_EQ(Loaded.Value(ctSigxxT, Entity), -120);
            EXPECT_DOUBLE_EQ(Loaded.Value(ctQx, Entity), 2);
        } else if (IsNode) {
            // At nodes of dry clusters the pressures are NaN, but the total stress is still
            // defined: it equals the effective stress, as no water adds to it. Stress points
            // differ and give an excess pressure of 0.
            EXPECT_TRUE(std::isnan(Loaded.Value(ctPExcess, Entity)));
            EXPECT_TRUE(std::isnan(Loaded.Value(ctPActive, Entity)));
            EXPECT_DOUBLE_EQ(Loaded.Value(ctSigxxT, Entity), -100);
        } else {
            EXPECT_EQ(Loaded.Value(ctPExcess, Entity), 0);
        }
    }
}

TEST(SoilResults, PressuresMayStandAtElementNodes)
{
    for (TTestMesh& Sample : MakeSampleMeshes()) {
        SCOPED_TRACE(Sample.Name);
        TSoilResults Loaded(std::move(Sample.Mesh));
        const TMesh& Mesh = Loaded.Model.Mesh;
        // This buffer can also be filled at stress points, as other tests do. Here it holds
        // NrNodes values for each element, one element after the other, so a node shared by
        // several elements occurs several times.
        const auto Values = Loaded.Results.EditAtElementNodes(rbPSteadyWithSuction);
        const int PerElement = Mesh.ElementType().NrNodes;
        ASSERT_EQ(std::ssize(Values), Mesh.ElementCount() * PerElement);
        const auto Pressure = [](const TSvkPoint& P) { return -50 + 7 * P.X - 10 * P.Y + P.Z; };
        // Splits the running index into element and local node. With six nodes per element, index
        // 14 is local node 2 of element 2.
        for (int Index = 0; Index < std::ssize(Values); ++Index)
            Values[Index] =
                Pressure(Mesh.Coords()[Mesh.ElementNodes(Index / PerElement)[Index % PerElement]]);
        for (const bool IsSmoothed : {true, false})
            for (const TResultEntity& Entity : AllEntities(Mesh))
                ASSERT_NEAR(Loaded.Value(ctPSteadyWithSuction, Entity, {.IsSmoothed = IsSmoothed}),
                            Pressure(PositionOf(Mesh, Entity)), 1e-9);
    }
}

TEST(SoilResults, ValuesAreConvertedOnceForDisplay)
{
    TSoilResults Loaded(MakeSampleMeshes()[0].Mesh);
    Loaded.SetNodeVectors(rbTotalDisplacements, [](const TSvkPoint&) { return TSvkPoint{0.5, 0, 0}; });
    Loaded.SetStressPoints(rbStress, [](const TSvkPoint&, int Index) { return Index < 3 ? -100 : 0; });
    Loaded.SetStressPoints(rbActualPermability, [](const TSvkPoint&, int) { return 2; });
    TUnitConverter& Shown = Loaded.Model.GenInfo.PresentationUnits;
    // Only the units for display change; the buffers keep kN and m. A length of 0.5 m becomes 500
    // mm. A stress of -100 kN/m2 is -100 * 1000 N on 1e6 mm2, hence -0.1 N/mm2. Strains have no
    // unit and stay as they are.
    Shown.SetProjectUnit(unLength, "mm");
    Shown.SetProjectUnit(unForce, "N");
    const auto Node = TResultEntity::SoilNode(2, 1);
    const TSvkPoint Position = PositionOf(Loaded.Model.Mesh, Node);
    const struct
    {
        TContourType Quantity;
        double Shown, Stored;
    } Cases[] = {{ctUx, 500, 0.5},
                 {ctUtot, 500, 0.5},
                 {ctSigxxE, -0.1, -100},
                 {ctMeanEffStress, -0.1, -100},
                 {ctActualPermabilityY, 2000, 2},
                 {ctX, 1000 * Position.X, Position.X},
                 {ctEpsxx, 0, 0}};
    for (const auto& Case : Cases) {
        EXPECT_NEAR(Loaded.Value(Case.Quantity, Node), Case.Shown, 1e-9) << Case.Quantity;
        // The same query with InStorageUnits skips the conversion, so it must return what was
        // written into the buffer.
        EXPECT_NEAR(Loaded.Value(Case.Quantity, Node, {.IsSmoothed = true, .InStorageUnits = true}),
                    Case.Stored, 1e-9)
            << Case.Quantity;
    }
    // Vectors take another path than single values. The comparison is exact, so a position
    // converted twice or not at all fails.
    EXPECT_EQ(TResultQuery(Loaded.Results, ctXYZ, {.IsSmoothed = true}).Vector(Node), 1000 * Position);
    EXPECT_EQ(TResultQuery(Loaded.Results, ctXYZ, {.IsSmoothed = true, .InStorageUnits = true}).Vector(Node),
              Position);
    // Materials have units of their own; here kN, m and day.
    static_cast<TMatSoil*>(Loaded.Model.Materials->GetMaterial(0))->SetParameterValue(ppCRef, 10);
    // Without friction the strength is the cohesion alone: 10 kN/m2, shown as 0.01 N/mm2.
    static_cast<TMatSoil*>(Loaded.Model.Materials->GetMaterial(0))->SetParameterValue(ppPhi, 0);
    // A query has already run with the old parameters, so the changed material has to be
    // announced.
    Loaded.Results.ModelChanged();
    EXPECT_NEAR(Loaded.Value(ctTotalShearStrength, Node), 0.01, 1e-9);
}

// A state with the same results everywhere, whose principal axes are (1, 2, 2), (2, 1, -2) and (2, -2, 1):
// every number follows by hand, and no two are alike.
class UniformState : public testing::Test
{
protected:
    // Factor: the unit of the expected values.
    void Expect(std::initializer_list<std::pair<int, double>> Rows, double Factor = 1)
    {
        // The quantity is an int so that callers can add an index to an enumerator and reach its
        // neighbours. Each row is checked at a node and at a stress point, because the two are
        // read in different ways. The value is divided by Factor first, which makes the tolerance
        // relative to that unit.
        for (const auto& [Quantity, Expected] : Rows)
            for (const TResultEntity& Entity : {Node, Point})
                EXPECT_NEAR(Loaded.Value(TContourType(Quantity), Entity) / Factor, Expected, 1e-5)
                    << IdentifierOf(TContourType(Quantity)).toStdString()
                    << (Entity == Node ? " at a node" : " at a stress point");
    }
    // Gives every component at every stress point the same value. It is no use for buffers that
    // hold node values.
    void Fill(TResultBuffer Buffer, double Value)
    {
        Loaded.SetStressPoints(Buffer, [&](const TSvkPoint&, int) { return Value; });
    }

    // In the order xx, yy, zz, xy, yz, zx. Each entry sums the principal values times the products
    // of their axes, whose length is 3: xx = (-90 * 1 - 45 * 4 - 18 * 4) / 9 = -38 and xy = (-90 *
    // 2 - 45 * 2 + 18 * 4) / 9 = -22.
    static constexpr double Tensor[] = {-38, -53, -62, -22, -26, -4}; // principal values: -90, -45 and -18
    TSoilResults Loaded{MakeSampleMeshes()[0].Mesh};
    // The state is uniform, so any node and any point would do. Both are taken from element 5.
    const TResultEntity Node = TResultEntity::SoilNode(5, 3), Point = TResultEntity::SoilStressPoint(5, 3);
};

TEST_F(UniformState, StressesAndPorePressuresFollowFromTheTensor)
{
    Loaded.Model.GenInfo.HasEffectiveSaturation = true;
    Loaded.SetStressPoints(rbStress, [&](const TSvkPoint&, int Index) { return Tensor[Index]; });
    Fill(rbPExcess, -10);
    Fill(rbPSteadyWithSuction, -20);
    Fill(rbFlowEffSaturation, 0.5);
    // The mean is -153 / 3 = -51. The principal values differ by 45, 27 and 72, so the deviatoric
    // stress is sqrt((2025 + 729 + 5184) / 2) = 63, and half of the largest difference is 36.
    // Water adds 0.5 * (-10 - 20) = -15 to each normal stress and leaves shears and differences
    // alone. The angle of 48.19 degrees is the arc cosine of 2/3, a direction cosine of the
    // principal axes.
    Expect({{ctSigxxE, -38},          {ctSigyyE, -53},          {ctSigzzE, -62},
            {ctSigxy, -22},           {ctSigyz, -26},           {ctSigzx, -4},
            {ctSigmaEffective1, -90}, {ctSigmaEffective2, -45}, {ctSigmaEffective3, -18},
            {ctMeanEffStress, -51},   {ctDeviatoricStress, 63}, {ctMobilizedShearStrength, 36},
            {ctSigmaESum2, -54},      {ctSigmaTMin2, -36},      {ctSigmaTAngle, 48.189685},
            {ctSigmaTRotation, 45},   {ctPWater, -30},          {ctPSteady, -20},
            {ctPActive, -15},         {ctSigxxT, -53},          {ctSigyyT, -68},
            {ctSigzzT, -77},          {ctSigmaTotal1, -105},    {ctSigmaTotal2, -60},
            {ctSigmaTotal3, -33},     {ctMeanTotStress, -66},   {ctSigmaTSum2, -69}});
}

TEST_F(UniformState, SuctionIsCutOff)
{
    Loaded.Model.GenInfo.HasEffectiveSaturation = true;
    Fill(rbPExcess, -10);
    Fill(rbFlowEffSaturation, 0.5);
    Fill(rbPSteadyWithSuction, 25);
    Loaded.Model.CalcInfo.TensionCutoffValue = 18;
    // The steady pressure of 25 is limited to 18, while the quantity with suction still shows 25.
    // The suction follows from the limited value, 18 - 10 = 8, and half saturation leaves 4.
    // Without the limit these would be 15 and 7.5.
    Expect({{ctPSteadyWithSuction, 25}, {ctPSteady, 18}, {ctSuction, 8}, {ctEffSuction, 4}});
}

TEST_F(UniformState, EachScalarIsReadFromItsOwnBuffer)
{
    constexpr std::pair<TResultBuffer, TContourType> Scalars[] = {
        {rbPExcessTotalMin, ctPExcessMin},
        {rbPExcessTotalMax, ctPExcessMax},
        {rbPExcessPhaseMin, ctPExcessPhaseMin},
        {rbPExcessPhaseMax, ctPExcessPhaseMax},
        {rbPActivePhase, ctPActivePhase},
        {rbHeatFlowTemperature, ctSoilTemperatures},
        {rbIsotropicPreconsolidationStress, ctIsotropicPreconsolidationStress},
        {rbStateE, ctE},
        {rbStateE, ctEur},
        {rbStateC, ctC},
        {rbStateHardeningParam, ctHardParam}};
    // Each buffer is filled with its own number in the enumeration. All are filled before the
    // first check, so a quantity that reads the wrong buffer shows the number of that buffer. ctE
    // and ctEur share one buffer on purpose.
    for (const auto& [Buffer, Quantity] : Scalars)
        Fill(Buffer, Buffer);
    for (const auto& [Buffer, Quantity] : Scalars)
        Expect({{Quantity, Buffer}});
}

TEST_F(UniformState, TemperaturesAreShownInTheUnitOfTheProject)
{
    // Must come before the buffer is filled, since it checks a step that has no temperatures at
    // all.
    EXPECT_TRUE(std::isnan(Loaded.Value(ctSoilTemperatures, Node))) << "a step without heat flow";
    Fill(rbHeatFlowTemperature, 283.15);
    for (const auto& [Unit, Value] : {std::pair{"K", 283.15}, {"°C", 10.0}, {"°F", 50.0}, {"", 283.15}}) {
        // The unit is changed between queries without ModelChanged, and the next query has to
        // follow it. The stored value stays in kelvin: 283.15 K is 10 °C, and 10 * 1.8 + 32 = 50
        // °F.
        Loaded.Model.GenInfo.UnitTemp = Unit;
        EXPECT_NEAR(Loaded.Value(ctSoilTemperatures, Node), Value, 1e-6) << Unit;
        EXPECT_NEAR(Loaded.Value(ctSoilTemperatures, Point), Value, 1e-6) << Unit;
        EXPECT_NEAR(TSmoothedField(Loaded.Results, ctSoilTemperatures, {.IsSmoothed = true}).At(5, 3), Value,
                    1e-6)
            << Unit;
    }
}

TEST_F(UniformState, APrincipalValueThatIsOnlyRoundOffIsZero)
{
    // Uniaxial, along a direction that is none of the axes.
    const std::array Direction{0.48, 0.6, 0.64};
    // Row and column of each stored component. Component 4 is yz, so it becomes -100 * 0.6 * 0.64
    // = -38.4. The direction has length 1, as 0.2304 + 0.36 + 0.4096 = 1, and the only principal
    // value that isn't zero is therefore -100.
    constexpr std::array<std::array<int, 2>, 6> Entries{{{0, 0}, {1, 1}, {2, 2}, {0, 1}, {1, 2}, {2, 0}}};
    Loaded.SetStressPoints(rbStress, [&](const TSvkPoint&, int Index) {
        return -100 * Direction[Entries[Index][0]] * Direction[Entries[Index][1]];
    });
    EXPECT_NEAR(Loaded.Value(ctSigmaEffective1, Point), -100, 1e-9);
    // Compared exactly: an eigenvalue of some 1e-14 would pass as nearly zero, but it must come
    // out as 0.
    EXPECT_EQ(Loaded.Value(ctSigmaEffective2, Point), 0);
    EXPECT_EQ(Loaded.Value(ctSigmaEffective3, Point), 0);
}

// In projects without water, too, and in any units.
TEST_F(UniformState, AStressIsNothingOnlyWhereItIsARoundingError)
{
    // Storage units keep the conversion for display out of the comparison, as the force unit of
    // the project itself changes below.
    const TQueryOptions AsStored{.IsSmoothed = true, .InStorageUnits = true},
        NotSmoothed{.IsSmoothed = false, .InStorageUnits = true};
    // kN is the size of one kilonewton in the unit at hand, such as 1e-3 in MN. Stresses and the
    // weight of water are scaled by it, so each round describes the same physical state. A weight
    // of 0 stands for projects without water, where no limit can be derived from it.
    for (const auto& [Unit, kN] : {std::pair{"kN", 1.}, {"MN", 1e-3}, {"N", 1e3}})
        for (const double WaterWeight : {10 * kN, 0.}) {
            Loaded.Model.GenInfo.SetUnitF(Unit);
            Loaded.Model.GenInfo.WWater = WaterWeight;
            // kN/m2: vertical, and the others
            for (const auto& [Vertical, Across, IsNothing] : {std::tuple{-1e-11, 1e-11, true},
                                                              {-1e5, 1e-8, true},
                                                              {-1e-5, 1e-6, false},
                                                              {-1e5, 1e-5, false}}) {
                Loaded.SetStressPoints(rbStress, [&, V = Vertical, A = Across](const TSvkPoint&, int Index) {
                    return kN * (Index == 1 ? V : A);
                });
                for (const TResultEntity& Entity : {Node, Point})
                    for (const TQueryOptions& Options : {AsStored, NotSmoothed}) {
                        const double Value = Loaded.Value(ctSigxy, Entity, Options);
                        // Beside 1e5 a shear of 1e-8 is a ratio of 1e-13 and counts as nothing,
                        // while 1e-5 is a ratio of 1e-10 and stays. A shear of 1e-6 beside 1e-5
                        // stays, too, although it is small. Where all components are only 1e-11
                        // they vanish despite their equal size, so the ratio alone does not
                        // decide. Values that stay must be nearly exact.
                        EXPECT_NEAR(Value, IsNothing ? 0 : kN * Across, 1e-9 * kN * Across)
                            << Unit << ' ' << WaterWeight << ' ' << Vertical;
                    }
            }
        }
}

TEST_F(UniformState, TotalIncrementalAndPhaseStrainsFollowFromTheirDisplacements)
{
    const std::pair<TResultBuffer, double> Displacements[] = {
        {rbTotalDisplacements, 1e-4}, {rbIncrementalDisplacements, 1e-5}, {rbPhaseDisplacements, -1e-5}};
    for (const auto& [Buffer, Size] : Displacements)
        Loaded.SetNodeVectors(Buffer, [&](const TSvkPoint& P) {
            const auto [XX, YY, ZZ, XY, YZ, ZX] = Tensor;
            // The matrix of slopes is the tensor times Size. It is symmetric, so there is no
            // rotation and the strain tensor is this matrix itself.
            return Size * TSvkPoint{XX * P.X + XY * P.Y + ZX * P.Z, XY * P.X + YY * P.Y + YZ * P.Z,
                                    ZX * P.X + YZ * P.Y + ZZ * P.Z};
        });
    // Each array holds the first quantity of a run for total, incremental and phase strains, in
    // the order of Displacements. Adding an index relies on the enumerators of xx, yy, zz, xy, yz
    // and zx following each other.
    constexpr int Entries[] = {ctEpsxx, ctdEpsxx, ctPEpsxx}, Principal[] = {ctEps1, ctdEps1, ctPEps1},
                  Circles[] = {ctEpsSum2, ctdEpsSum2, ctPEpsSum2},
                  Volumes[] = {ctTotalVolumetricStrain, ctIncrementalVolumetricStrain,
                               ctPhaseVolumetricStrain},
                  Deviators[] = {ctTotalDeviatoricStrain, ctIncrementalDeviatoricStrain,
                                 ctPhaseDeviatoricStrain};
    for (int Kind = 0; Kind < 3; ++Kind) {
        const double Size = Displacements[Kind].second;
        // Shear strains are the full change of angle, twice the tensor entry: xy is 2 * -22 = -44
        // in units of Size.
        for (int Index = 0; Index < 6; ++Index)
            Expect({{Entries[Kind] + Index, (Index < 3 ? 1 : 2) * Tensor[Index]}}, Size);
        Expect({{Volumes[Kind], -153}}, Size);
        // These two do not change when all strains change sign, hence the absolute size. The
        // deviatoric strain is two thirds of the 63 found for stresses, 42, and the other value is
        // half the difference of the outer principal strains, (-90 + 18) / 2 = -36.
        Expect({{Deviators[Kind], 42}, {Circles[Kind] + 1, -36}}, std::abs(Size));
        // Principal strains are ordered from smallest to largest. The negative Size of the phase
        // turns -90, -45 and -18 into 90, 45 and 18, so the order reverses and the smallest is 18.
        Expect({{Principal[Kind], Size > 0 ? -90 : 18}, {Principal[Kind] + 2, Size > 0 ? -18 : 90}},
               std::abs(Size));
    }
}

TEST_F(UniformState, EachVectorGivesItsComponentsAndLength)
{
    // (2, -3, 6) times another factor in each buffer.
    const struct
    {
        TResultBuffer Buffer;
        std::array<TContourType, 4> Quantities;
    } Vectors[] = {{rbVelocities, {ctVx, ctVy, ctVz, ctVtot}},
                   {rbAccelerations, {ctAx, ctAy, ctAz, ctAtot}},
                   {rbPhaseDisplacements, {ctPUx, ctPUy, ctPUz, ctPUtot}},
                   {rbIncrementalDisplacements, {ctdUx, ctdUy, ctdUz, ctdUtot}},
                   {rbSumPhaseDisplacements, {ctSPUx, ctSPUy, ctSPUz, ctSPUtot}},
                   {rbFlowVector, {ctQx, ctQy, ctQz, ctFlowField}},
                   {rbFlowEPPVector, {ctQEPPx, ctQEPPy, ctQEPPz, ctQEPP}},
                   {rbHeatFlowVector, {ctQtx, ctQty, ctQtz, ctQtTot}},
                   {rbVapourFlux, {ctVapourFluxX, ctVapourFluxY, ctVapourFluxZ, ctVapourFluxTot}},
                   {rbActualPermability,
                    {ctActualPermabilityX, ctActualPermabilityY, ctActualPermabilityZ, ctActualPermability}}};
    // The fourth value is the length, sqrt(4 + 9 + 36) = 7.
    constexpr double Components[] = {2, -3, 6, 7};
    double Size = 0;
    for (const auto& [Buffer, Quantities] : Vectors) {
        // Buffers get the factors 1, 2, 3 and so on. The third holds (6, -9, 18) with length 21,
        // so a component from another buffer can't pass.
        ++Size;
        // Node buffers take three components, and the length has to be computed from them. Buffers
        // at stress points are filled up to their stride, which must not exceed the four entries
        // of Components.
        if (TResultData::IsNodeBuffer(Buffer))
            Loaded.SetNodeVectors(Buffer, [&](const TSvkPoint&) { return Size * TSvkPoint{2, -3, 6}; });
        else
            Loaded.SetStressPoints(Buffer,
                                   [&](const TSvkPoint&, int Index) { return Size * Components[Index]; });
        for (int Index = 0; Index < 4; ++Index) {
            // Some quantities can't fall below a bound, and a negative component is then expected
            // at that bound. A bound of 0 would turn -30 into 0.
            const double Least = GetContourTypeLowerBound(Quantities[Index]).value_or(-INFINITY);
            EXPECT_NEAR(Loaded.Value(Quantities[Index], Node), std::max(Size * Components[Index], Least),
                        1e-9)
                << IdentifierOf(Quantities[Index]).toStdString();
        }
    }
}

TEST(SoilResults, StateParametersBelongToTheirMaterial)
{
    TSoilResults Loaded(MakeSampleMeshes()[0].Mesh);
    Loaded.Model.StateParameters.CountOfMaterial = {0, 9};
    const auto ParameterOf = [](int Number) { return TResultParameter("[Clay] " + QString::number(Number)); };
    for (int Number = 0; Number < 30; ++Number)
        Loaded.Model.StateParameters.Descriptions.push_back({{}, {}, ParameterOf(Number)});
    TCluster& Soil = Loaded.Model.Clusters[0];
    // The soil owns eight parameters from position 20 of the descriptions on, which are the
    // positions 20 to 27.
    Soil.StateParameterCount = 8;
    Soil.UDSMOffset = 20;
    Loaded.SetStressPoints(rbStateParameters, [](const TSvkPoint&, int Index) { return 10 + Index; });
    for (const auto& Entity : {TResultEntity::SoilNode(3, 2), TResultEntity::SoilStressPoint(3, 2)}) {
        // Position 20 reads the first stored value, 10, and position 27 the last one, 17.
        // Positions 19 and 28 lie just outside the range of this soil, and -1 is not among the
        // descriptions. These three give NoStateParameterResult, set to -1 here because no stored
        // value is negative.
        const std::pair<int, double> Cases[] = {{20, 10}, {27, 17}, {19, -1}, {28, -1}, {-1, -1}};
        for (const auto& [Parameter, Expected] : Cases)
            EXPECT_NEAR(
                Loaded.Value(
                    ctStateParameter, Entity,
                    {.IsSmoothed = true, .Parameter = ParameterOf(Parameter), .NoStateParameterResult = -1}),
                Expected, 1e-9)
                << Parameter;
    }
    // A whole element has no state parameter of its own, so even one that belongs to its soil
    // gives NaN.
    EXPECT_TRUE(std::isnan(Loaded.Value(ctStateParameter, TResultEntity::SoilElement(3),
                                        {.IsSmoothed = true, .Parameter = ParameterOf(20)})));
    const auto Node = TResultEntity::SoilNode(0, 0);
    EXPECT_TRUE(std::isnan(Loaded.Value(ctStrainHistory_zx, Node)));
    // The strain history is read from the state parameters only once the material has this soil
    // model. Components come in the usual order, so zx is index 5 with 10 + 5 = 15 and yz is index
    // 4 with 14.
    static_cast<TMatSoil*>(Loaded.Model.Materials->GetMaterial(0))->SetSoilModel(smvHSSmall);
    Loaded.Results.ModelChanged();
    EXPECT_NEAR(Loaded.Value(ctStrainHistory_zx, Node), 15, 1e-9);
    EXPECT_NEAR(Loaded.Value(ctStrainHistory_yz, Node), 14, 1e-9);
}

TEST(SoilResults, SingleValues)
{
    TSoilResults Loaded(MakeSampleMeshes()[4].Mesh);
    const TMesh& Mesh = Loaded.Model.Mesh;
    const auto Element = TResultEntity::SoilElement(1);
    const auto Point = TResultEntity::SoilStressPoint(1, 2);
    const auto Node = TResultEntity::SoilNode(1, 2);
    // The elements share an area of 4 by 3 equally.
    EXPECT_NEAR(Loaded.Value(ctArea, Element), 4. * 3 / Mesh.ElementCount(), 1e-12);
    EXPECT_EQ(Loaded.Value(ctMaterialID, Element), 1);
    EXPECT_EQ(Loaded.Value(ctQualityMesh, Element), Loaded.Value(ctQualityQ, Element));

    // Extremes and accelerations in g.
    Loaded.Model.GenInfo.Gravity = 10;
    const auto Extremes = Loaded.Results.Edit(rbAccelerationTotalExtremes);
    // Makes each value equal to its own position, so a result tells which place was read. Every
    // node has seven values: node 4 owns 28 to 34, with the smallest x component first and the
    // largest total last.
    std::iota(Extremes.begin(), Extremes.end(), 0.);
    const int Index = Mesh.ElementNodes(1)[2];
    EXPECT_EQ(Loaded.Value(ctAxMin, Node), 7 * Index);
    EXPECT_EQ(Loaded.Value(ctAtotMax, TResultEntity::Node(Index)), 7 * Index + 6);
    // Accelerations in g are divided by Gravity, set to the round number 10 above.
    EXPECT_DOUBLE_EQ(Loaded.Value(ctAgzMax, Node), (7 * Index + 5) / 10.);
    // A vector of a single component keeps it at its own axis and leaves the others 0.
    EXPECT_EQ(TResultQuery(Loaded.Results, ctAyMin, {.IsSmoothed = true}).Vector(Node),
              (TSvkPoint{0, 7. * Index + 1, 0}));
    // The seven values include no smallest total, and the query answers 0 for it.
    EXPECT_EQ(Loaded.Value(ctAtotMin, Node), 0);
    // The node is added after the buffer was sized, so its index lies past the last extremes. The
    // query has to notice this and give NaN.
    const int Created = Loaded.Model.Mesh.AddNode({9, 9, 0});
    EXPECT_TRUE(std::isnan(Loaded.Value(ctAxMin, TResultEntity::Node(Created))));

    // Plasticity is stored by the running number of the stress point, where point 2 of element 1
    // comes after all points of element 0. It is stored as -13 but queried as 13, without the
    // sign.
    Loaded.Model.Mesh.SetPlasticity(Mesh.ElementType().NrStressPoints + 2, -13);
    // The history packs several kinds of plasticity into the bits of one integer, here 8 + 32 =
    // 40. A kind whose bit is not set gives 0.
    Loaded.Model.Mesh.SetPlasticHistory(Mesh.ElementType().NrStressPoints + 2, 1 << 3 | 1 << 5);
    EXPECT_EQ(Loaded.Value(ctPlasticPointTypeText, Point), 13);
    EXPECT_EQ(Loaded.Value(ctPlasticPointHistoryCapHardening, Point), 4);
    EXPECT_EQ(Loaded.Value(ctPlasticPointHistoryMohrCoulomb, Point), 0);

    // Without its block a saturation is unknown. Where the step has it, total stresses wait for it.
    EXPECT_EQ(Loaded.Value(ctPExcess, Node), 0);
    EXPECT_TRUE(std::isnan(Loaded.Value(ctEffSaturation, Node)));
    EXPECT_EQ(Loaded.Value(ctSigxxT, Node), 0);
    // The flag says that the step has an effective saturation, but its buffer is still empty. The
    // share of water in the total stress is then unknown, so the 0 from before must become NaN.
    Loaded.Model.GenInfo.HasEffectiveSaturation = true;
    EXPECT_TRUE(std::isnan(Loaded.Value(ctSigxxT, Node)));
    // The result is clamped to the quantity's bounds.
    Loaded.SetStressPoints(rbFlowSaturation, [](const TSvkPoint& P, int) { return P.X < 2 ? 1.3 : -0.1; });
    for (const TResultEntity& Entity : AllEntities(Mesh)) {
        EXPECT_GE(Loaded.Value(ctSaturation, Entity), 0);
        EXPECT_LE(Loaded.Value(ctSaturation, Entity), 100);
    }
    // At stress points principal strains lie along the axes, and scalars are returned as vectors.
    Loaded.SetNodeVectors(rbTotalDisplacements, [](const TSvkPoint& P) {
        return TSvkPoint{0.01 * P.X, 0, 0};
    });
    // The only strain is 0.01 along x, so the principal strains are 0, 0 and 0.01. The third is
    // the largest, and as a vector it stands in the third component whatever its real direction.
    // The tensor below still has it at XX.
    EXPECT_EQ(TResultQuery(Loaded.Results, ctEps3, {.IsSmoothed = true}).Vector(Point),
              (TSvkPoint{0, 0, 0.01}));
    EXPECT_NEAR(TResultQuery(Loaded.Results, ctEps3, {.IsSmoothed = true}).Tensor(Point).XX, 0.01, 1e-9);
    // A scalar is repeated in all three components.
    EXPECT_EQ(TResultQuery(Loaded.Results, ctMaterialID, {.IsSmoothed = true}).Vector(Point),
              (TSvkPoint{1, 1, 1}));
}

// Whole fields, single values and any number of threads agree to the last bit.
TEST(SoilResults, FieldsHoldTheSameNumbersAsSingleValues)
{
    // Three clusters in diagonal stripes, so elements of different soil meet at many nodes.
    const TGeneratedMeshOptions Options{.Cluster = [](int I, int J, int) { return (I + J) % 3; },
                                        .Displace = {}};
    for (TTestMesh& Sample : MakeSampleMeshes(1, Options)) {
        SCOPED_TRACE(Sample.Name);
        // Two materials for three clusters: the last two share one. The dry cluster set below thus
        // meets a wet one of the same soil, where the material alone can't keep them apart.
        TSoilResults Loaded(std::move(Sample.Mesh), 2);
        Loaded.Model.Clusters[2].IsDry = true;
        Loaded.Model.Mesh.SetActive(3, false);
        Loaded.SetStressPoints(rbStress, [](const TSvkPoint& P, int Index) {
            // Deliberately not linear, so that smoothed and unsmoothed values differ at the nodes.
            return -50 - std::sin(7 * P.X + Index) * P.Y * 9;
        });
        Loaded.SetStressPoints(rbPExcess, [](const TSvkPoint& P, int) { return std::cos(P.X * P.Y); });
        const TMesh& Mesh = Loaded.Model.Mesh;
        for (const TContourType Quantity :
             {ctSigmaEffective1, ctPExcess, ctRelativeShearStress, ctQualityMesh})
            for (const TNSPType Kind : {nspNode, nspStressPoint, nspSoilElement}) {
                // ElementValues writes whole elements in a row, so the size of the field must be a
                // multiple of this count. Nodes are counted without the created ones.
                const int PerElement = Kind == nspNode          ? Mesh.ElementType().NrNodes
                                       : Kind == nspStressPoint ? Mesh.ElementType().NrStressPoints
                                                                : 1;
                std::vector<double> Field(std::size_t(Mesh.ElementCount()) * PerElement);
                const TResultQuery Query(Loaded.Results, Quantity, {.IsSmoothed = true});
                Query.ElementValues(Kind, 0, Field);
                for (int Index = 0; Index < std::ssize(Field); ++Index) {
                    // Recovers the entity from the position in the field: with six nodes per
                    // element, value 14 is local node 2 of element 2.
                    const double Value = Query.Value({Kind, Index / PerElement, Index % PerElement});
                    // NaN is not equal to itself, so two unknown values are compared on their own.
                    // All others must match exactly.
                    ASSERT_TRUE(Field[Index] == Value || (std::isnan(Value) && std::isnan(Field[Index])))
                        << Quantity << ": " << Field[Index] << " and " << Value;
                }
            }
        for (const TContourType Quantity : {ctSigmaEffective1, ctPExcess, ctQualityMesh})
            for (const TQueryOptions& Query :
                 {TQueryOptions{.IsSmoothed = true}, TQueryOptions{.IsSmoothed = false}}) {
                // The field is built once for the mesh and then read by element and local node.
                // The matcher takes two NaNs as equal and allows a difference of four units in the
                // last place.
                const TSmoothedField Field(Loaded.Results, Quantity, Query);
                for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
                    for (int Local = 0; Local < Mesh.ElementType().NrNodes; ++Local)
                        ASSERT_THAT(Field.At(Element, Local),
                                    testing::NanSensitiveDoubleEq(
                                        TResultQuery(Loaded.Results, Quantity, Query)
                                            .Value(TResultEntity::SoilNode(Element, Local))))
                            << "quantity " << Quantity << ", element " << Element << ", smoothed "
                            << Query.IsSmoothed;
            }
    }
}

// Every quantity at every entity, with and without results: a value or NaN, never a crash.
TEST(SoilResults, EveryQuantityCanBeQueriedEverywhere)
{
    for (TTestMesh& Sample : MakeSampleMeshes()) {
        SCOPED_TRACE(Sample.Name);
        TSoilResults Loaded(std::move(Sample.Mesh));
        // ResolveMaterials follows so that the clusters no longer refer to the materials removed
        // here.
        Loaded.Model.Materials->Clear(); // clusters without material
        Loaded.Model.ResolveMaterials();
        for (const bool IsLoaded : {true, false}) {
            if (!IsLoaded)
                Loaded.Model.CallType = catGeneratedMesh;
            // Comes after the change of CallType, because a reset picks the loaded groups by it.
            Loaded.Results.Reset();
            // Goes three past the last quantity, so numbers outside the enumeration are covered.
            // The structure entities below are asked for although the model is made of soil only.
            for (int Quantity = 0; Quantity < ContourTypeCount + 3; ++Quantity)
                for (const TResultEntity& Entity :
                     {TResultEntity::SoilNode(1, 2), TResultEntity::SoilStressPoint(1, 0),
                      TResultEntity::SoilElement(1), TResultEntity::Node(3),
                      TResultEntity::StructureNode(0, 0), TResultEntity::StructureStressPoint(0, 0),
                      TResultEntity::StructureElement(0)}) {
                    const TResultQuery Query(Loaded.Results, TContourType(Quantity), {.IsSmoothed = true});
                    const double Value = Query.Value(Entity);
                    // Vector and Tensor are called only to see that they return; their results are
                    // not compared.
                    Query.Vector(Entity);
                    Query.Tensor(Entity);
                    const bool IsResult = IsStressContourType(TContourType(Quantity)) ||
                                          IsStrainContourType(TContourType(Quantity)) ||
                                          IsDisplacementContourType(TContourType(Quantity));
                    // Without a loaded step each stress, strain or displacement must be unknown.
                    // The two smallest totals are exempt from this check.
                    if (!IsLoaded && IsResult && Quantity != ctUtotMin && Quantity != ctPUtotMin) {
                        ASSERT_TRUE(std::isnan(Value))
                            << Quantity << " of " << int(Entity.Kind) << ": " << Value;
                    }
                }
        }
    }
}

TEST(SoilResults, DistancesAreMeasuredBetweenMovedPoints)
{
    TSoilResults Loaded(MakeSampleMeshes()[0].Mesh);
    // Units for display must not matter here: the moved positions below differ by -0.5 m, not by
    // -500 mm.
    Loaded.Model.GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
    Loaded.SetNodeVectors(rbTotalDisplacements, [](const TSvkPoint&) { return TSvkPoint{0, -0.5, 0}; });
    const TMesh& Mesh = Loaded.Model.Mesh;
    // Numbers count from 1, as a user sees them, so node 3 has index 2. Stress point 6 has index
    // 5, which with four points per element is point 1 of element 1.
    const TDistPoint Node = FillDistPoint(Loaded.Results, nspNode, 3);
    EXPECT_EQ(Node.Position, Mesh.Coords()[2]);
    EXPECT_EQ(Node.PosDeformed, Mesh.Coords()[2] + (TSvkPoint{0, -0.5, 0}));
    const TDistPoint Point = FillDistPoint(Loaded.Results, nspStressPoint, 6);
    EXPECT_EQ(Point.Position, Mesh.Element(1).StressPoint(1).Coord());
    EXPECT_LT(TSvkPoint::Distance(Point.PosDeformed, Point.Position + TSvkPoint{0, -0.5, 0}), 1e-12);

    // Without displacements the moved position is not finite, so no distance can be mistaken for a
    // real one.
    Loaded.Results.UnloadResultGroups({rgTotalDisplacements});
    for (const TNSPType Kind : {nspNode, nspStressPoint})
        EXPECT_FALSE(FillDistPoint(Loaded.Results, Kind, 3).PosDeformed.IsFinite());
    Loaded.Model.Mesh.SetActive(1, false);
    // A point of an inactive element and a number past the last node both give the origin as
    // position, not NaN.
    EXPECT_EQ(FillDistPoint(Loaded.Results, nspStressPoint, 6).Position, TSvkPoint::Zero());
    // As numbers count from 1, NodeCount itself would still be valid and one more is the first
    // that isn't.
    EXPECT_EQ(FillDistPoint(Loaded.Results, nspNode, Mesh.NodeCount() + 1).Position, TSvkPoint::Zero());
}

TEST(SoilResults, AFailedQueryIsReportedOnce)
{
    RememberFailedQuery(ctSigxxT, TResultEntity::SoilNode(11, 3),
                        {.IsSmoothed = true, .Parameter = TResultParameter("[Clay] e")});
    // The element is reported by its number counted from 1, so 11 becomes 12, while the local node
    // keeps its index 3. Taking the message also clears it, which the second call relies on.
    EXPECT_EQ(TakeFailedQuery(), "Data-query failed for ctSigxxT\n\nData context:\n\tSoilElem [GlobalID=12]\n"
                                 "\tNode [Index=3]\n\nCommon settings:\n\tParameter=[Clay] e\n"
                                 "\tNoStateParameterDefaultResult=0\n\tUseDataSmoothing=1");
    EXPECT_EQ(TakeFailedQuery(), "");
}

// --- Groups

TEST(ResultData, GroupsOfLargeModelsAreFreed)
{
    const auto MakeMesh = [](int Nx, int Ny) {
        TBox Box;
        Box.Min = {0, 0, 0};
        Box.Max = {double(Nx), double(Ny), 0};
        return GenerateTriangles(3, Box, Nx, Ny);
    };
    // Each cell is split into two triangles: 100 * 100 * 2 = 20000 and 100 * 101 * 2 = 20200. The
    // limit for freeing lies between them, and the smaller mesh still keeps its groups.
    for (const int Ny : {100, 101}) { // 20000 and 20200 elements
        TSoilResults Loaded(MakeMesh(100, Ny));
        TResultData& Results = Loaded.Results;
        Results.Edit(rbStateE)[5] = 1;
        // Asks for stresses alone, so the group of rbStateE is no longer wanted. The write before
        // makes sure there is something to free.
        Results.SetLoadedResultGroups({rgStresses});
        const bool IsKept = Ny == 100;
        EXPECT_EQ(Results.IsLoaded(rbStateE), IsKept);
        EXPECT_EQ(Results.Values(rbStateE).empty(), !IsKept);
        // Edit must not bring a freed buffer back: it returns an empty range, and callers have to
        // check for that before they write.
        EXPECT_EQ(Results.Edit(rbStateE).empty(), !IsKept);
        EXPECT_EQ(Results.Edit(rbStress).size(), 6u * Loaded.Model.Mesh.StressPointCount());
    }
}

TEST(ResultData, ResetForgetsTheStep)
{
    TSoilResults Loaded(MakeSampleMeshes()[0].Mesh);
    TResultData& Results = Loaded.Results;
    Results.SetContourTypeNotPresent({ctE, ctC});
    EXPECT_FALSE(Results.IsContourTypePresent(ctC));
    EXPECT_TRUE(Results.IsContourTypePresent(ctEur));
    // Together with the displacements this leaves something of each sort behind: absent
    // quantities, a buffer of extremes and node vectors.
    Results.Edit(rbDisplacementPhaseExtremes)[9] = 4;
    Loaded.SetNodeVectors(rbTotalDisplacements, [](const TSvkPoint& P) { return P; });
    // The displacement equals the position, so each normal strain is 1. Querying it here also
    // means that anything kept from this query would show after the reset.
    EXPECT_NEAR(Loaded.Value(ctEpsxx, TResultEntity::SoilNode(0, 0)), 1, 1e-9);

    // Set before the reset, which chooses the groups for this type of call. The fixture starts
    // with another type that has all groups loaded.
    Loaded.Model.CallType = catCalculationResults;
    Results.Reset();
    EXPECT_TRUE(Results.IsContourTypePresent(ctC));
    EXPECT_EQ(Results.LoadedResultGroups(),
              (TResultGroupSet{rgTotalDisplacements, rgTemperature, rgSteadyPorePressure}));
    EXPECT_TRUE(Results.Values(rbDisplacementPhaseExtremes).empty());
    // Still getting 1 would mean that displacements or strains of the old step had survived.
    EXPECT_TRUE(std::isnan(Loaded.Value(ctEpsxx, TResultEntity::SoilNode(0, 0))));
    EXPECT_EQ(Loaded.Value(ctUx, TResultEntity::SoilNode(0, 0)), 0); // loaded, but the step has none
}
