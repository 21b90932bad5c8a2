/*
 * Compares forces on a block of soil, and section forces along a centre line, with values worked
 * out by hand. TSoil wraps a generated mesh whose stresses, pore pressures and weights are set as
 * simple functions of position, so the exact integrals are known. Tests fill in the results first
 * and then call ComputeBodyForces or ComputeSectionForces, which read them at that moment. The
 * last tests follow centre lines through choosing a radius, storing as XML and loading into a
 * changed model. Compression is negative throughout.
 */
#include "core/text/Xml.h"
#include "forces/BodyForces.h"
#include "forces/SectionForces.h"
#include "model/ModelPlaces.h"
#include "samples/OlderProjects.h"
#include "support/LoadedModel.h"
#include "support/OpenedSample.h"
#include "support/SampleMeshes.h"

#include <gmock/gmock.h>

namespace {

using enum TForceKind;

struct TSoil : TLoadedModel
{
    explicit TSoil(TMesh Mesh) : TLoadedModel(std::move(Mesh))
    {
        // The results are written by the tests and not read from a file, so the groups have to be
        // declared as loaded.
        Results.SetLoadedResultGroups(AllResultGroups());
    }

    void SetStresses(const std::function<TStressRec(const TSvkPoint&)>& StressAt)
    {
        const auto Values = Results.Edit(rbStress);
        for (int Point = 0; Point < Model.Mesh.StressPointCount(); ++Point) {
            const TStressRec S = StressAt(Model.Mesh.StressPoint(Point).Coord());
            // The results keep six numbers per stress point, in this order.
            std::ranges::copy(std::array{S.Sxx, S.Syy, S.Szz, S.Sxy, S.Syz, S.Szx},
                              Values.begin() + 6 * Point);
        }
    }
    void SetWeights(double Unsaturated, double Saturated)
    {
        for (TMatSoil* Material : MaterialsOfType<TMatSoil>(*Model.Materials)) {
            Material->SetValueInLoadCaseFromSaved(ppGammaUnsat, Unsaturated, Model.GenInfo.StorageUnits);
            Material->SetValueInLoadCaseFromSaved(ppGammaSat, Saturated, Model.GenInfo.StorageUnits);
        }
    }
    // Ground at 0, water at -1, K0 = 0.5.
    void SetGravityStresses()
    {
        SetWeights(17, 20);
        SetPorePressure([](const TSvkPoint& P, int) { return 10 * std::min(0., P.Y + 1); });
        SetStresses([](const TSvkPoint& P) {
            // Effective stress grows by 17 per metre above the water and by 20 - 10 = 10 below it.
            // At y = -2 it is -17 - 10 = -27, with a pore pressure of -10.
            const double Vertical = P.Y > -1 ? 17 * P.Y : -17 + 10 * (P.Y + 1);
            return TStressRec{Vertical / 2, Vertical, Vertical / 2};
        });
    }

    // Takes an element if its centre lies inside the box and ignores Z. The chosen elements fill
    // the box exactly only if its sides run along element sides.
    TElementChoice Within(const TBox& Box) const
    {
        return [this, Box](int Element) {
            const TSvkPoint P = Model.Mesh.Element(Element).CenterPoint();
            return P.X > Box.Min.X && P.X < Box.Max.X && P.Y > Box.Min.Y && P.Y < Box.Max.Y;
        };
    }
    TBodyForces Body(const TBox& Box, bool IsSmoothed = false) const
    {
        return ComputeBodyForces(Results, Within(Box), IsSmoothed);
    }
};

const TBox Block{{2, -5, 0}, {6, -2, 0}}, Everything{{-1e9, -99, 0}, {1e9, 99, 0}};

// The normal is compared exactly. A missing side throws, so that it cannot pass for a side without
// force. The result refers into Forces, which has to stay alive.
const TBodyStretch& StretchFacing(const TBodyForces& Forces, const TSvkPoint& Normal)
{
    const auto Found = std::ranges::find(Forces.Stretches, Normal, &TBodyStretch::Normal);
    if (Found == Forces.Stretches.end())
        throw std::runtime_error("no stretch faces " + Normal.AsString().toStdString());
    return *Found;
}

void ExpectNear(const TSvkPoint& Actual, const TSvkPoint& Expected, double Tolerance = 1e-8)
{
    EXPECT_LE(TSvkPoint::Distance(Actual, Expected), Tolerance)
        << Actual.AsString().toStdString() << " instead of " << Expected.AsString().toStdString();
}

TEST(BodyForces, ABlockUnderWaterBalances)
{
    const TBox Ground{{0, -6, 0}, {8, 0, 0}}, Slice{{0, -6, 0}, {8, 0, 2}};
    const struct
    {
        TTestMesh Sample;
        double Thickness;
    } Cases[] = {{{"triangles", GenerateTriangles(6, Ground, 8, 6)}, 1},
                 {{"tetrahedra", GenerateTetrahedra(10, Slice, 8, 6, 2)}, 2},
                 {{"wedges", GenerateWedges(Slice, 8, 6, 2)}, 2}};
    for (const auto& [Sample, Thickness] : Cases)
        for (const bool IsSmoothed : {false, true}) {
            SCOPED_TRACE(Sample.Name);
            TSoil Soil(Sample.Mesh);
            Soil.SetGravityStresses();
            const TBodyForces Forces = Soil.Body(Block, IsSmoothed);
            EXPECT_EQ(Forces.Stretches.size(), Thickness == 1 ? 4u : 6u);
            // The block is 4 wide and 3 high. Effective: the top has 27 * 4 = 108, the bottom 57 *
            // 4 = 228, and a side (13.5 + 28.5) / 2 * 3 = 63. Water: 10 * 4 = 40, 40 * 4 = 160 and
            // (10 + 40) / 2 * 3 = 75. The difference of 388 - 148 = 240 between bottom and top is
            // the weight, 12 * 20.
            for (const auto& [Normal, Effective, Pore] : {std::tuple{TSvkPoint{0, 1, 0}, 108., 40.},
                                                          {{0, -1, 0}, 228., 160.},
                                                          {{-1, 0, 0}, 63., 75.},
                                                          {{1, 0, 0}, 63., 75.}}) {
                ExpectNear(StretchFacing(Forces, Normal).Effective.Force, -Thickness * Effective * Normal);
                ExpectNear(StretchFacing(Forces, Normal).Water.Force, -Thickness * Pore * Normal);
            }
            ExpectNear(Forces[Weight].Force, {0, -240 * Thickness, 0});
            EXPECT_EQ(Forces.OutOfBalance().Force, TSvkPoint()) << "no round-off errors either";
            EXPECT_EQ(Forces.OutOfBalance().Moment, TSvkPoint());

            // A trapezium of 10 to 40 over a height of 3.
            const TBodyStretch& Left = StretchFacing(Forces, {-1, 0, 0});
            // The resultant lies 3 * (40 + 2 * 10) / (3 * (10 + 40)) = 1.2 above the bottom at -5,
            // hence -3.8. In Z it is in the middle of the slice, or at 0 for a plane mesh.
            ExpectNear(Left.PointOfAction(Left.Water, Forces.Centroid), {2, -3.8, Thickness - 1});

            // The stresses stay as they were, so one more unit of weight on an area of 12 has
            // nothing to carry it.
            Soil.SetWeights(17, 21);
            ExpectNear(Soil.Body(Block).OutOfBalance().Force, {0, -12 * Thickness, 0});
        }
}

TEST(BodyForces, EveryElementTypeHasItsVolumeAndAClosedBoundary)
{
    // Moves the top sideways but keeps areas, volumes and the length of the top, so the same sums
    // hold for slanted sides.
    const auto Shear = [](const TSvkPoint& P) { return TSvkPoint{P.X + P.Y / 2, P.Y, P.Z}; };
    for (const TTestMesh& Sample : MakeSampleMeshes(1, {{}, Shear})) {
        SCOPED_TRACE(Sample.Name);
        TSoil Soil(Sample.Mesh);
        const bool Is3D = Soil.Model.GenInfo.Is3D;
        Soil.SetWeights(10, 10);
        // Halves the weight of 10 to 5, which gives 12 * 5 = 60 on the plane meshes and 24 * 5 =
        // 120 in 3D.
        Soil.Model.CalcInfo.SMWeight = 0.5;
        Soil.SetStresses([](const TSvkPoint&) { return TStressRec{-100, -40, -30, 20}; });
        const TBodyForces Forces = Soil.Body(Everything);
        ExpectNear(Forces[Weight].Force, {0, Is3D ? -120. : -60., 0});
        // The unsheared centre is at x = 2, and the shear moves it by 1.5 / 2 = 0.75.
        ExpectNear(Forces.Centroid, {2.75, 1.5, Is3D ? 1. : 0.});
        // A uniform stress adds up to nothing over a closed boundary. A missing or doubled side,
        // or one whose normal points inwards, would leave a remainder.
        ExpectNear(Forces[SoilNormal].Force + Forces[SoilShear].Force, {});
        ExpectNear(Forces[SoilNormal].Moment + Forces[SoilShear].Moment, {});
        // On a side that faces up, the stress acts as Sxy = 20 and Syy = -40, over a length of 4
        // or an area of 8.
        ExpectNear(StretchFacing(Forces, {0, 1, 0}).Effective.Force, (Is3D ? 8 : 4) * TSvkPoint{20, -40, 0});
    }
}

TEST(BodyForces, TheHoopStressBalancesARing)
{
    TSoil Soil(GenerateTriangles(6, {{0, -6, 0}, {8, 0, 0}}, 8, 6));
    Soil.Model.GenInfo.AnalysisType = atAxisymmetric;
    Soil.SetGravityStresses();
    const TBodyForces Forces = Soil.Body(Block);
    ExpectNear(Forces[Weight].Force, {0, -240 * 4, 0});
    // Forces are per radian here. The outer side pushes inwards with 138 * 6 = 828 and the inner
    // side outwards with 138 * 2 = 276. The difference of 552 = 138 * 4 is what the hoop stress
    // has to supply.
    ExpectNear(Forces[Hoop].Force, {(63 + 75) * 4, 0, 0});
    ExpectNear(Forces.OutOfBalance().Force, {});
}

TEST(BodyForces, TheSaturationOfTheStepAndTheUpdatedMeshSetTheWeight)
{
    TSoil Soil(GenerateTriangles(15, {{0, -6, 0}, {8, 0, 0}}, 8, 6));
    Soil.SetGravityStresses();
    Soil.Model.GenInfo.HasEffectiveSaturation = true;
    std::ranges::fill(Soil.Results.Edit(rbFlowEffSaturation), 0.5);
    // Half saturated gives 17 + 0.5 * (20 - 17) = 18.5, also below the water level.
    ExpectNear(Soil.Body(Block)[Weight].Force, {0, -12 * 18.5, 0});

    Soil.Model.CalcInfo.UpdatedMesh = true;
    for (TSvkPoint& Node : Soil.Model.Mesh.EditUpdatedCoords())
        Node.X *= 2;
    // The area doubles to 24 because the same elements are chosen as before: Within goes by the
    // original coordinates, and only the weight is computed from the updated ones.
    ExpectNear(Soil.Body(Block)[Weight].Force, {0, -24 * 18.5, 0});
}

TEST(BodyForces, ExcessPressureAddsNoWeight)
{
    TSoil Soil(GenerateTriangles(6, {{0, -6, 0}, {8, 0, 0}}, 8, 6));
    Soil.SetGravityStresses();
    // An excess of -30 would put the dry top metre under pressure, and 60 would take the pressure
    // away from the wet ground. Neither may change which soil counts as saturated, so the weight
    // stays 8 * 117.
    for (const double Excess : {0., -30., 60.}) {
        std::ranges::fill(Soil.Results.Edit(rbPExcess), Excess);
        ExpectNear(Soil.Body(Everything)[Weight].Force, {0, -8 * (1 * 17 + 5 * 20), 0});
    }
}

TEST(BodyForces, LoadsAndFixitiesClaimTheirSides)
{
    TSoil Soil(GenerateTriangles(6, {{0, 0, 0}, {2, 2, 0}}, 2, 2));
    TDataModel& Model = Soil.Model;
    // The place must be that of a node. The index counts from 0, so the fixities below add 1.
    const auto NodeAt = [&](double X, double Y) {
        return int(std::ranges::find(Model.Mesh.Coords(), TSvkPoint{X, Y, 0}) - Model.Mesh.Coords().begin());
    };
    const auto AddLoad = [&](TStructureClass Class, std::vector<int> Nodes, const TSvkPoint& Force) {
        TStructure Load(Class, 1, int(Nodes.size()));
        std::ranges::copy(Nodes, Load.Nodes.begin());
        // The copy that Add returns knows where its forces begin; the local Load does not.
        const TStructure& Added = Model.Structures.Add(Load, Model.Mesh);
        for (int Local = 0; Local < Added.NodeCount; ++Local)
            Model.Structures.Kind(Added.StructureType())
                .Forces.SetVector(Added.FirstForces + Local, ffAppliedLoad, Force);
    };
    // A buried line load of 30 over the left half of y = 1, a point load inside and one on the surface.
    AddLoad(scLineLoad, {NodeAt(0, 1), NodeAt(0.5, 1), NodeAt(1, 1)}, {0, -30, 0});
    AddLoad(scPointLoad, {NodeAt(1.5, 1.5)}, {5, 0, 0});
    // On the boundary of the body and large, so that it would show at once if it were added to the
    // loads inside.
    AddLoad(scPointLoad, {NodeAt(2, 2)}, {700, 0, 0});
    for (const double X : {0., 0.5, 1., 1.5, 2.})
        Model.Fixities.Y.push_back(NodeAt(X, 0) + 1);
    // The stress jumps from -30 to 0 across the line load and so carries it down to the left half
    // of the fixed bottom, which pushes back with 30.
    Soil.SetStresses([](const TSvkPoint& P) { return TStressRec{0, P.X < 1 && P.Y < 1 ? -30. : 0.}; });

    const TBodyForces Forces = Soil.Body(Everything);
    ExpectNear(Forces[Load].Force, {5, -30, 0});
    ExpectNear(Forces[Fixity].Force, {0, 30, 0});
    // Only the force of 5 has no counterpart. It acts 0.5 above the centroid at (1, 1), which
    // gives a moment of -0.5 * 5 = -2.5.
    ExpectNear(Forces.OutOfBalance().Moment, {0, 0, -2.5});
    ExpectNear(Soil.Body(Everything, true)[Load].Force, {5, -30, 0}); // the jump is never smoothed
    EXPECT_EQ(Forces.Applied.size(), 5u);
    EXPECT_EQ(std::ranges::count_if(Forces.Applied, &TAppliedForce::IsAdded), 1);

    // During a vibration.
    Model.Structures.Kind(fsPointLoad).Forces.SetVector(0, ffDynamicLoad, {-2, 1, 0});
    // The dynamic part is added to the applied load of the first point load: 5 - 2 = 3 and -30 + 1
    // = -29.
    ExpectNear(Soil.Body(Everything)[Load].Force, {3, -29, 0});
}

TEST(BodyForces, ALightLoadOnAWideModelIsALoad)
{
    TSoil Soil(GenerateTetrahedra(10, {{0, -50, 0}, {10000, 0, 10000}}, 2, 2, 2));
    TStructure Load(scPointLoad, 1, 1);
    Load.Nodes[0] = int(std::ranges::find(Soil.Model.Mesh.Coords(), TSvkPoint{5000, 0, 5000}) -
                        Soil.Model.Mesh.Coords().begin());
    const TStructure& Added = Soil.Model.Structures.Add(Load, Soil.Model.Mesh);
    Soil.Model.Structures.Kind(fsPointLoad).Forces.SetVector(Added.FirstForces, ffAppliedLoad, {0, -20, 0});
    // The load of 20 is tiny beside a model with a volume of 5e9, so a threshold that grew with
    // the model would lose it.
    EXPECT_EQ(Soil.Body(Everything).Applied.size(), 1u);
}

TEST(BodyForces, WithoutSoilOrStressesAllIsZero)
{
    TSoil Soil(GenerateTriangles(6, {{0, -6, 0}, {8, 0, 0}}, 8, 6));
    Soil.SetGravityStresses();
    // No element has its centre in this box, so nothing is chosen. The second case has soil but a
    // calculation of flow only, and still has to give forces that can be asked for their balance.
    EXPECT_TRUE(Soil.Body({{50, 50, 0}, {60, 60, 0}}).IsEmpty);
    Soil.Model.CalcInfo.SetCalcMode2D(cmFlow);
    EXPECT_TRUE(Soil.Body(Block).IsEmpty);
    ExpectNear(Soil.Body(Block).OutOfBalance().Force, {});
}

TEST(BodyForces, FlowHeatAndPreviewsHaveNoStresses)
{
    TOpenedSample Dewatering(skDewatering);
    for (const int Phase : {0, 2, 3}) {
        Dewatering.ShowPhase(Phase);
        EXPECT_EQ(HasStresses(Dewatering.Project.ResultData()), Phase != 2) << Phase; // steady flow
    }

    const QTemporaryDir Folder;
    const auto Older = [&](TProjectType Type) {
        return WriteOlderSampleProject(
            Folder.path(), *std::ranges::find(OlderSamples, Type, &TOlderSampleInfo::ProjectType));
    };
    // The first two open a project without its results, the third an older type of project with
    // them.
    for (const auto& [File, CallType] : {std::pair{SampleFile(skFooting), catGeneratedMesh},
                                         {SampleFile(skFooting), catPreview},
                                         {Older(ptSorvik3DVarmon), catCalculationResults}}) {
        TProjectManager Project(File, CallType);
        ASSERT_TRUE(Project.InitializeProject(0)) << Project.Problems().toStdString();
        EXPECT_FALSE(HasStresses(Project.ResultData())) << int(CallType);
    }
}

// The initial stresses of the samples are in equilibrium with the weight of their soil and water.
TEST(BodyForces, TheInitialPhaseOfTheSamplesBalances)
{
    for (const TSampleKind Kind : {skFooting, skTank, skBlock}) {
        SCOPED_TRACE(int(Kind));
        TOpenedSample Sample(Kind);
        Sample.ShowPhase(0);
        // The quantities must be loaded before the forces are computed.
        ASSERT_TRUE(Sample.Project.PrepareResultData(ForceQuantities()));
        // Their stresses ignore the moisture above the water level.
        Sample.Project.DataModel().GenInfo.HasEffectiveSaturation = false;
        const TBodyForces Forces = ComputeBodyForces(
            Sample.Project.ResultData(), [&](int Element) { return Sample.Model().Mesh.IsActive(Element); },
            false);
        const double Size = Forces[Weight].Force.GetLength();
        // Makes sure that the balance below is a real one, with the fixities carrying a good part
        // of the weight, and not a sum of zeros.
        EXPECT_GT(Forces[Fixity].Force.GetLength(), 0.3 * Size);
        ExpectNear(Forces.OutOfBalance().Force, {}, 0.001 * Size);
    }
}

// ---- Centre lines ----

TSectionForces Section(const TSoil& Soil, const TSvkPoint& Start, const TSvkPoint& End, double Radius)
{
    // The radius is how far the section reaches to either side of the line; here it is the same at
    // both ends.
    TCenterLineSegment Segment(Start, End);
    Segment.SetRadius(0, Radius);
    Segment.SetRadius(1, Radius);
    return ComputeSectionForces(Soil.Results, Soil.Within(Everything), Segment, true);
}

void ExpectEverywhere(const TSectionForces& Forces, const std::array<double, 3>& Expected,
                      double Tolerance = 1e-8)
{
    // Without stations the loops below would check nothing and pass.
    ASSERT_GT(Forces.Stations.Count(), 0);
    for (const TSectionForce Force : SectionForces)
        for (const double Value : Forces[Force])
            ASSERT_NEAR(Value, Expected[int(Force)], Tolerance) << "NQM"[int(Force)];
}

TEST(SectionForces, OfAStripInBending)
{
    TSoil Soil(GenerateTriangles(6, {{0, -0.5, 0}, {4, 0.5, 0}}, 8, 4));
    Soil.SetPorePressure([](const TSvkPoint&, int) { return -50; });
    // The total normal stress at mid-height is -150 - 50 = -200. It changes by 7200 per metre of
    // depth, which gives a moment of 7200 / 12 = 600 over a depth of 1.
    Soil.SetStresses([](const TSvkPoint& P) { return TStressRec{-150 + 7200 * P.Y, 0, 0, -100}; });
    const struct
    {
        double From, To, Y, Radius;
        std::array<double, 3> Expected;
    } Cases[] = {{0, 4, 0, 0.5, {-200, 100, -600}},
                 {-3, 9, 0, 2, {-200, 100, -600}},
                 {0, 4, 0, 0.25, {-100, 50, -75}},
                 {0.3, 3.1, 0.1, 0.6, {-200, 100, -620}},
                 {4, 0, 0, 0.5, {-200, 100, 600}}};
    for (const auto& [From, To, Y, Radius, Expected] : Cases) {
        SCOPED_TRACE(testing::Message() << From << " to " << To << " at " << Y << ", radius " << Radius);
        ExpectEverywhere(Section(Soil, {From, Y, 0}, {To, Y, 0}, Radius), Expected);
    }
    // The radius would reach the strip, but the line itself does not pass through soil, so there
    // are no stations.
    EXPECT_EQ(Section(Soil, {0, 3, 0}, {4, 3, 0}, 9).Stations.Count(), 0);
    EXPECT_EQ(Section(Soil, {0, 0, 0}, {4, 0, 0}, -1).Stations.Count(), 0) << "without any soil";
}

TEST(SectionForces, OfAPieceAreThoseOfItsOwnSoilAtBothEnds)
{
    for (const bool IsUpright : {false, true}) {
        // The first four of the eight cells along the line are one soil, so the soil and the
        // stress both change at a distance of 2.
        const auto Soils = [&](int I, int J, int) { return (IsUpright ? J : I) < 4 ? 0 : 1; };
        TSoil Soil(IsUpright ? GenerateTriangles(6, {{-0.5, 0, 0}, {0.5, 4, 0}}, 4, 8, {Soils, {}})
                             : GenerateTriangles(6, {{0, -0.5, 0}, {4, 0.5, 0}}, 8, 4, {Soils, {}}));
        const auto StressAt = [&](const TSvkPoint& P) { return (IsUpright ? P.Y : P.X) < 2 ? -100 : -300; };
        Soil.SetStresses([&](const TSvkPoint& P) {
            return TStressRec{double(StressAt(P)), double(StressAt(P))};
        });
        const TSectionForces Forces =
            Section(Soil, {}, IsUpright ? TSvkPoint{0, 4, 0} : TSvkPoint{4, 0, 0}, 0.5);
        ASSERT_GE(Forces.Stations.Count(), 8);
        // The pieces on both sides of the change each have a station at that place. The middle of
        // a piece tells which soil it belongs to, and its end station must not take the stress of
        // the neighbour. The strip is 1 thick, so N equals the stress.
        for (const TCutPiece& Piece : Forces.Stations.Pieces) {
            const auto Points = std::span(Forces.Stations.Coords).subspan(Piece.FirstPoint, Piece.PointCount);
            const double Expected = StressAt(TSvkPoint::Average(Points.front(), Points.back()));
            for (int Point = 0; Point < Piece.PointCount; ++Point)
                EXPECT_NEAR(Forces[TSectionForce::N][Piece.FirstPoint + Point], Expected, 1e-6) << IsUpright;
        }
    }
}

// In the coordinates of a national grid, distances have rounding errors of their own.
TEST(SectionForces, RoundingErrorsAreNoMoment)
{
    // At this size neighbouring doubles are about 1e-9 apart, so distances to the line are
    // slightly off.
    const double East = 4'512'345.6;
    TSoil Soil(GenerateTriangles(6, {{East, -0.5, 0}, {East + 4, 0.5, 0}}, 8, 4));
    Soil.SetStresses([](const TSvkPoint&) { return TStressRec{-150, 0, 0, 0}; });
    const TSectionForces Forces = Section(Soil, {East, 0, 0}, {East + 4, 0, 0}, 0.5);
    ASSERT_GT(Forces.Stations.Count(), 0);
    EXPECT_NEAR(Forces[TSectionForce::N].at(0), -150, 1e-5);
    // Exactly zero is asked for: a remainder of rounding would otherwise be drawn as if it were a
    // real diagram.
    for (const TSectionForce Force : {TSectionForce::Q, TSectionForce::M})
        EXPECT_THAT(Forces[Force], testing::Each(0));
}

TEST(SectionForces, OfAnAxisymmetricWall)
{
    TSoil Soil(GenerateTriangles(6, {{4, 0, 0}, {5, 3, 0}}, 3, 3));
    Soil.Model.GenInfo.AnalysisType = atAxisymmetric;
    // N is per radian, so the stress is multiplied by the distance to the axis: -100 * 4.5 + 240 /
    // 12 = -430.
    Soil.SetStresses([](const TSvkPoint& P) { return TStressRec{0, -100 + 240 * (P.X - 4.5)}; });
    ExpectEverywhere(Section(Soil, {4.5, 0, 0}, {4.5, 3, 0}, 0.5), {-430, 0, 18.148}, 1e-3);
}

TEST(CenterLines, StartWithTheRadiusOfTheirMaterialAndSurviveStoring)
{
    // The layers reach from 0 to 2, 2 to 5 and 5 to 8.
    const auto Layer = [](int, int J, int) { return J < 2 ? 0 : J < 5 ? 1 : 2; };
    const TSoil Soil(GenerateTriangles(6, {{0, 0, 0}, {4, 8, 0}}, 4, 8, {Layer, {}}));
    TCenterLines Lines;
    const auto Add = [&](std::vector<TSvkPoint> Points, const TBox& Shown = Everything) {
        return Lines.AddLine(Soil.Model, Soil.Within(Shown), Points);
    };
    EXPECT_FALSE(Add({{1, 1, 0}, {1, 1, 0}}));
    // The repeated point adds no segment, so this line has two.
    EXPECT_TRUE(Add({{0, 2.5, 0}, {3, 2.5, 0}, {3, 2.5, 0}, {3, 7, 0}}));
    EXPECT_TRUE(Add({{0, 2.5, 0}, {3, 2.5, 0}}, {{0, 0, 0}, {4, 4, 0}}));
    EXPECT_TRUE(Add({{3, 6.5, 0}, {3, 12, 0}})) << "its middle is in the air";
    EXPECT_TRUE(Add({{9, 1, 0}, {9, 3, 0}}));
    std::vector<double> Radii;
    for (const TCenterLineSegment& Segment : Lines.Segments())
        Radii.push_back(std::round(1e6 * Segment.GetRadius(1)) / 1e6);
    // A radius reaches to the farther edge of the material around the middle of the segment. At y
    // = 2.5 that is 5 - 2.5 = 2.5, or 4 - 2.5 = 1.5 when only soil below 4 is shown. Upright at x
    // = 3 it is 3, to the left edge. The last line is outside the soil and gets 0.
    EXPECT_EQ(Radii, (std::vector{2.5, 3., 1.5, 3., 0.}));

    QByteArray Xml;
    QXmlStreamWriter Writer(&Xml);
    Writer.writeStartElement("View");
    Lines.SaveToXML(Writer, TModelPlaces(Soil.Model));
    Writer.writeEndElement();
    TCenterLines Loaded;
    Loaded.LoadFromXML(TXmlNode::Parse(Xml), TModelPlaces(Soil.Model));
    EXPECT_TRUE(std::ranges::equal(Loaded.Segments(), Lines.Segments()));
    // Only the first line has a point at y = 7. One unreadable coordinate drops that whole line,
    // both segments, and the three segments of the other lines still load.
    Loaded.LoadFromXML(TXmlNode::Parse(Xml.replace("<Y>7<", "<Y>NaN<")), TModelPlaces(Soil.Model));
    EXPECT_TRUE(std::ranges::equal(Loaded.Segments(), Lines.Segments().last(3)));
}

TEST(CenterLines, FollowTheThicknessOfTheWallUnlessTheUserHasChosenAnother)
{
    // The wall lies between Left and Right, and may be drawn in two parts.
    const auto Model = [](int Left, int Middle, int Right) {
        auto Soil = std::make_unique<TSoil>(GenerateTriangles(
            6, {{0, 0, 0}, {8, 4, 0}}, 8, 4,
            {[=](int I, int, int) { return I < Left || I >= Right ? 0
                                           : I < Middle           ? 1
                                                                  : 2; }, {}}));
        std::vector<TCluster>& Clusters = Soil->Model.Clusters;
        MaterialsOfType<TMatSoil>(*Soil->Model.Materials)[1]->SetUniqueID(
            TUniqueID::FromText("F81D4FAE-7DEC-11D0-A765-00A0C91E6BF6"));
        // Gives both parts of the wall the same material, so that they count as one wall.
        Clusters.back().Material = Clusters[1].Material;
        Soil->Model.Names[{fsSoil, 1}] = "Wall";
        return Soil;
    };
    const auto Thin = Model(3, 4, 4);
    TCenterLines Lines;
    for (const double Bottom : {0, 1})
        Lines.AddLine(Thin->Model, Thin->Within(Everything),
                      std::array{TSvkPoint{3.5, Bottom, 0}, TSvkPoint{3.5, 4, 0}});
    // Changing one end counts as a choice for the segment: the checks below want both of its ends
    // to stay, not only this one.
    Lines.Segments()[1].SetRadius(0, 0.4);
    QByteArray Xml;
    QXmlStreamWriter Writer(&Xml);
    Writer.writeStartElement("View");
    Lines.SaveToXML(Writer, TModelPlaces(Thin->Model));
    Writer.writeEndElement();

    const auto Expect = [&](const char* Name, TSoil& Soil, double Radius) {
        TCenterLines Loaded;
        Loaded.LoadFromXML(TXmlNode::Parse(Xml), TModelPlaces(Soil.Model));
        // With no soil shown there is no wall to measure. The radius must survive this and still
        // follow the wall in the next call.
        Loaded.FollowMesh(Soil.Model, [](int) { return false; }); // in a phase without the wall
        Loaded.FollowMesh(Soil.Model, Soil.Within(Everything));
        EXPECT_NEAR(Loaded.Segments()[0].GetRadius(0), Radius, 1e-6) << Name;
        EXPECT_NEAR(Loaded.Segments()[0].GetRadius(1), Radius, 1e-6) << Name;
        EXPECT_EQ(Loaded.Segments()[1].GetRadius(0), 0.4) << Name;
        EXPECT_EQ(Loaded.Segments()[1].GetRadius(1), Lines.Segments()[1].GetRadius(1)) << Name;
    };
    Expect("the same", *Thin, 0.5);
    // The line stays at x = 3.5 while the right side of the wall moves from 4 to 5, so the radius
    // grows from 0.5 to 1.5.
    Expect("thicker", *Model(3, 5, 5), 1.5);
    Expect("in two parts", *Model(3, 4, 5), 1.5);
    const auto Earlier = Model(3, 5, 5);
    // The wall now has the material of the soil around it. Measured by that material the radius
    // would be 8 - 3.5 = 4.5, so the wall has to be recognised in another way.
    Earlier->Model.Clusters[1].Material = Earlier->Model.Clusters[0].Material;
    Expect("not built yet", *Earlier, 1.5);
}

} // namespace
