#include "SampleCopy.h"
#include "loading/projects/ProjectManager.h"
#include "model/mesh/SoilElem.h"
#include "results/ResultQuery.h"
#include "samples/ClosedForm.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <random>

// End to end: what views show of a project against the formulas that its files were written from.

namespace {

using TPoint = const TSvkPoint&;

const TSampleSoil& SoilAt(const TClosedForm& F, TPoint P)
{
    return F.Model().SoilAt(F.Model().Local(P).Y);
}
double Pressure(const TClosedForm& F, TPoint P)
{
    return std::min(0., F.SteadyPorePressureWithSuction(P)) + F.ExcessPorePressure(P);
}
double ActivePressure(const TClosedForm& F, TPoint P)
{
    return F.EffectiveSaturation(P) * Pressure(F, P);
}
double ShearStrength(const TClosedForm& F, TPoint P)
{
    const TStressRec S = F.EffectiveStress(P);
    const double Phi = SoilAt(F, P).Phi * std::numbers::pi / 180;
    return std::max(0.,
                    SoilAt(F, P).Cohesion * std::cos(Phi) - (S.Sigma1() + S.Sigma3()) / 2 * std::sin(Phi));
}

// One of every family, each along another axis.
const struct
{
    TContourType Quantity;
    double (*Exact)(const TClosedForm& F, TPoint P);
    bool IsFromNodes = false; // exact at nodes, else at stress points
} Rows[] = {
    {ctUx, [](const TClosedForm& F, TPoint P) { return F.TotalDisplacement(P).X; }, true},
    {ctUtot, [](const TClosedForm& F, TPoint P) { return F.TotalDisplacement(P).GetLength(); }, true},
    {ctdUy, [](const TClosedForm& F, TPoint P) { return F.IncrementalDisplacement(P).Y; }, true},
    {ctPUx, [](const TClosedForm& F, TPoint P) { return F.PhaseDisplacement(P).X; }, true},
    {ctPUy, [](const TClosedForm& F, TPoint P) { return F.PhaseDisplacement(P).Y; }, true},
    {ctPUz, [](const TClosedForm& F, TPoint P) { return F.PhaseDisplacement(P).Z; }, true},
    {ctEpsyy, [](const TClosedForm& F, TPoint P) { return F.TotalStrain(P).Eyy; }},
    {ctGamxy, [](const TClosedForm& F, TPoint P) { return F.TotalStrain(P).Gxy; }},
    {ctGamyz, [](const TClosedForm& F, TPoint P) { return F.TotalStrain(P).Gyz; }},
    {ctdEpsxx, [](const TClosedForm& F, TPoint P) { return F.IncrementalStrain(P).Exx; }},
    {ctPEps1, [](const TClosedForm& F, TPoint P) { return F.PhaseStrain(P).Eps1(); }},
    {ctSigxxE, [](const TClosedForm& F, TPoint P) { return F.EffectiveStress(P).Sxx; }},
    {ctSigzzE, [](const TClosedForm& F, TPoint P) { return F.EffectiveStress(P).Szz; }},
    {ctSigzx, [](const TClosedForm& F, TPoint P) { return F.EffectiveStress(P).Szx; }},
    {ctSigyyT,
     [](const TClosedForm& F, TPoint P) { return F.EffectiveStress(P).Syy + ActivePressure(F, P); }},
    {ctSigmaEffective3, [](const TClosedForm& F, TPoint P) { return F.EffectiveStress(P).Sigma3(); }},
    {ctSigmaTotal1,
     [](const TClosedForm& F, TPoint P) { return F.EffectiveStress(P).Sigma1() + ActivePressure(F, P); }},
    {ctTotalShearStrength, ShearStrength},
    {ctPExcess, [](const TClosedForm& F, TPoint P) { return F.ExcessPorePressure(P); }},
    {ctPWater, Pressure},
    {ctPActive, ActivePressure},
    {ctGWHead, [](const TClosedForm& F, TPoint P) { return F.Model().Local(P).Y - Pressure(F, P) / 10; }},
    {ctEffSaturation, [](const TClosedForm& F, TPoint P) { return 100 * F.EffectiveSaturation(P); }},
    {ctQx, [](const TClosedForm& F, TPoint P) { return F.GroundwaterFlow(P).X; }},
    {ctE, [](const TClosedForm& F, TPoint P) { return SoilAt(F, P).YoungsModulus; }},
};

std::vector<TContourType> AllQuantities()
{
    std::vector<TContourType> Result;
    for (const auto& Row : Rows)
        Result.push_back(Row.Quantity);
    return Result;
}

} // namespace

TEST(SampleResults, AreTheClosedForms)
{
    for (const TSampleKind Kind : {skFooting, skSlope, skBlock, skWedges}) {
        const TSampleCopy Sample(Kind);
        const TSampleModel Drawn(Kind);
        const int Step = Drawn.Phases[5].LastStep - 1; // amid the loading of the footing
        TProjectManager Project(Sample.File, catCalculationResults);
        ASSERT_TRUE(Project.InitializeProject(Step)) << Project.Problems().toStdString();
        ASSERT_TRUE(Project.PrepareResultData(AllQuantities())) << Project.Problems().toStdString();
        const TClosedForm Exact(Drawn, Step);
        const TMesh& Mesh = Project.DataModel().Mesh;

        std::vector<TResultEntity> Nodes, Points;
        std::vector<TSvkPoint> NodePlaces, PointPlaces;
        for (int Element = 0; Element < Mesh.ElementCount(); ++Element) {
            const TSoilElem Soil(Mesh, Element);
            for (int Local = 0; Soil.IsActive() && Local < Mesh.ElementType().TotalNrNodes; ++Local) {
                // A little inside: the soil is another across the border of a cluster.
                Nodes.push_back(TResultEntity::SoilNode(Element, Local));
                const TSvkPoint P = Soil.Node(Local).Coord();
                NodePlaces.push_back(P + 1e-6 * (Soil.CenterPoint() - P));
            }
            for (int Local = 0; Soil.IsActive() && Local < Mesh.ElementType().NrStressPoints; ++Local) {
                Points.push_back(TResultEntity::SoilStressPoint(Element, Local));
                PointPlaces.push_back(Soil.StressPoint(Local).Coord());
            }
        }

        // The mean and the largest error, in parts of the largest value.
        const auto ErrorsOf = [&](const auto& Row, const std::vector<TResultEntity>& Entities,
                                  const std::vector<TSvkPoint>& Places, bool IsSmoothed) {
            std::vector<double> Values(Entities.size());
            TResultQuery(Project.ResultData(), Row.Quantity, {.IsSmoothed = IsSmoothed})
                .Values(Entities, Values);
            double Size = 1e-12, Sum = 0, Largest = 0;
            for (std::size_t Index = 0; Index < Values.size(); ++Index) {
                const double Expected = Row.Exact(Exact, Places[Index]);
                const double Error = std::abs(Values[Index] - Expected);
                Size = std::max(Size, std::abs(Expected));
                Sum += Error;
                Largest = Error <= Largest ? Largest : Error; // no value is an error
            }
            return std::pair(Sum / Values.size() / Size, Largest / Size);
        };
        for (const auto& Row : Rows) {
            SCOPED_TRACE(testing::Message() << Kind << ' ' << IdentifierOf(Row.Quantity).toStdString());
            const bool IsStrain = IsStrainContourType(Row.Quantity);
            if (!Row.IsFromNodes) {
                EXPECT_LT(ErrorsOf(Row, Points, PointPlaces, true).second, IsStrain ? 0.3 : 1e-9);
            }
            for (const bool IsSmoothed : {true, false}) {
                const auto [Mean, Largest] = ErrorsOf(Row, Nodes, NodePlaces, IsSmoothed);
                EXPECT_LT(Mean, Row.IsFromNodes ? 5e-4 : 0.04);
                EXPECT_LT(Largest, Row.IsFromNodes ? 0.03 : 1.1);
            }
        }
    }
}

// Calculations without unsaturated soil write no saturations. Their total stresses are those of soil and
// water all the same.
TEST(SampleResults, TotalStressesNeedNoSaturation)
{
    const TSampleCopy Sample(skFooting);
    Sample.Change(".003", [](TBinaryFile& File) { File.Delete("SATEFFE", btDouble); });
    TProjectManager Project(Sample.File, catCalculationResults);
    const TSampleModel Drawn(skFooting);
    for (const int Step : {3, 4}) {
        ASSERT_TRUE(Step == 3 ? Project.InitializeProject(Step) : Project.SetStep(Step) == ceNone);
        ASSERT_TRUE(Project.PrepareResultData({ctSigyyT, ctEffSaturation}));
        const TClosedForm Exact(Drawn, Step);
        const TMesh& Mesh = Project.DataModel().Mesh;
        const int Element = Mesh.ElementsOfCluster(scSand)[0]; // deep below the water level
        const auto Point = TResultEntity::SoilStressPoint(Element, 0);
        const TSvkPoint P = TSoilElem(Mesh, Element).StressPoint(0).Coord();
        ASSERT_LT(Pressure(Exact, P), -10);
        EXPECT_NEAR(TResultQuery(Project.ResultData(), ctSigyyT, {.IsSmoothed = true}).Value(Point),
                    Exact.EffectiveStress(P).Syy + Pressure(Exact, P), 1e-6);
        EXPECT_EQ(std::isnan(
                      TResultQuery(Project.ResultData(), ctEffSaturation, {.IsSmoothed = true}).Value(Point)),
                  Step == 3);
    }
}

// Wedges get nodes in the middle of their side faces, which no file speaks of.
TEST(SampleResults, CreatedNodesMoveWithTheOthers)
{
    const TSampleCopy Sample(skWedges);
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(8));
    const TSampleModel Drawn(skWedges);
    const TClosedForm Exact(Drawn, 8);
    const TMesh& Mesh = Project.DataModel().Mesh;
    const TResultQuery Displacement(Project.ResultData(), ctUtot, {.IsSmoothed = true});
    int Count = 0;
    for (int Node = Mesh.FileNodeCount(); Mesh.IsSoilMiddleNode(Node); ++Node, ++Count)
        ASSERT_LT(TSvkPoint::Distance(Displacement.Vector(TResultEntity::Node(Node)),
                                      Exact.TotalDisplacement(Mesh.Coords()[Node])),
                  1e-4);
    EXPECT_GT(Count, 0);

    // Walls have centres of their own, which the deformed mesh takes along.
    Sample.Change(".011", [](TBinaryFile& File) { File.SetHeader("SORVIK 9.10 UPDA"); });
    Project.ReloadPhaseData();
    ASSERT_EQ(Project.SetStep(11), ceNone);
    const TClosedForm Later(Drawn, 11);
    const TResultQuery Position(Project.ResultData(), ctXYZ, {.IsSmoothed = true});
    const auto Walls = Project.DataModel().Structures.Items(fsWall);
    ASSERT_FALSE(Walls.empty());
    for (const TStructure& Wall : Walls) {
        const TSvkPoint Coord = Mesh.Coords()[Wall.Nodes[8]];
        ASSERT_LT(TSvkPoint::Distance(Position.Vector(TResultEntity::StructureNode(Wall.GlobalID, 8)),
                                      Coord + Later.TotalDisplacement(Coord)),
                  1e-4);
    }
}

// All stresses are 0 at the ground surface, where quotients would be 0/0. Calculated ones have errors.
class UnloadedSurface : public testing::TestWithParam<double>
{
};
INSTANTIATE_TEST_SUITE_P(, UnloadedSurface, testing::Values(0, 1e-6, 1e-3)); // kPa
TEST_P(UnloadedSurface, HasTheQuotientsOfStressesOfTheSoilBelow)
{
    const double Error = GetParam(), Tolerance = Error > 0 ? 0.02 : 1e-6;
    const TSampleCopy Sample(skTank);
    const TSampleModel Drawn(skTank);
    const auto ValuesAt = [](TProjectManager& Project, TContourType Quantity, TNSPType Kind) {
        EXPECT_TRUE(Project.PrepareResultData({Quantity}));
        const TMesh& Mesh = Project.DataModel().Mesh;
        const int PerElement =
            Kind == nspNode ? Mesh.ElementType().NrNodes : Mesh.ElementType().NrStressPoints;
        std::vector<double> Values(std::size_t(Mesh.ElementCount()) * PerElement);
        TResultQuery(Project.ResultData(), Quantity, {.IsSmoothed = true}).ElementValues(Kind, 0, Values);
        return Values;
    };
    constexpr double OCR = 1.2;
    {
        TProjectManager Project(Sample.File, catCalculationResults);
        ASSERT_TRUE(Project.InitializeProject(0));
        std::vector<double> Cap = ValuesAt(Project, ctEquivalentIsotropicStress, nspStressPoint);
        std::mt19937 Random;
        std::uniform_real_distribution<double> Errors(-Error, Error);
        for (double& Value : Cap)
            Value = OCR * Value + Errors(Random);
        Sample.Change(".000", [&](TBinaryFile& File) {
            File.GetOrCreateDataBlock<TDoubleBlock>("CAMDPMD", true).Append(Cap);
            for (int Pos = 0; Pos < 4 * std::ssize(Cap); ++Pos)
                File.SetDblValue("SOILSTP", Pos, File.GetDblValue("SOILSTP", Pos) + Errors(Random));
        });
    }
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(0));
    const TMesh& Mesh = Project.DataModel().Mesh;
    const int NodeCount = Mesh.ElementType().NrNodes, PointCount = Mesh.ElementType().NrStressPoints;
    int OnSurface = 0;
    for (const TContourType Quantity : {ctIsotropicOCR, ctRelativeShearStress, ctPhi}) {
        const auto AtNodes = ValuesAt(Project, Quantity, nspNode),
                   AtPoints = ValuesAt(Project, Quantity, nspStressPoint);
        for (std::size_t Index = 0; Index < AtNodes.size(); ++Index) {
            const int Element = int(Index) / NodeCount;
            const TSampleSoil& Soil =
                Drawn.Soils()[Project.DataModel().Clusters[Mesh.ClusterOf(Element)].SoilMatNo() - 1];
            const TSvkPoint& P = Mesh.Coords()[Mesh.ElementNodes(Element)[Index % NodeCount]];
            if (P.Y < -1e-9 || (Quantity == ctIsotropicOCR ? Soil.CapShape == 0 : Soil.Cohesion > 0))
                continue;
            ++OnSurface;
            const double Expected = AtPoints[std::size_t(Element) * PointCount];
            ASSERT_NEAR(AtNodes[Index], Expected, Tolerance * std::max(1.0, Expected))
                << IdentifierOf(Quantity).toStdString() << " at " << P.X;
            if (Quantity == ctIsotropicOCR) {
                ASSERT_NEAR(AtNodes[Index], OCR, Tolerance);
            }
        }
    }
    EXPECT_GT(OnSurface, 20);

    const std::vector<double> Directions = ValuesAt(Project, ctSigmaTAngle, nspNode);
    for (std::size_t Index = 0; Index < Directions.size(); ++Index) {
        const TSvkPoint& P = Mesh.Coords()[Mesh.ElementNodes(int(Index) / NodeCount)[Index % NodeCount]];
        ASSERT_EQ(std::isnan(Directions[Index]), P.Y > -1e-9) << "direction at " << P.X << ", " << P.Y;
    }
}

// Also where all numbers around are that small: the errors of a solver come from the whole mesh.
TEST(SampleResults, AreNothingWhereTheyAreRoundingErrorsOfTheWholeField)
{
    const TSampleCopy Sample(skFooting);
    Sample.Change(".000", [&](TBinaryFile& File) {
        const int Components = 5, Count = int(File.Find<TDoubleBlock>("SOILSTP")->Values().size());
        for (int Pos = 0, Points = Count / Components; Pos < Count; ++Pos)
            File.SetDblValue("SOILSTP", Pos, Pos % Points < Points / 2 ? 1e-11 : 100 + Pos / Points);
    });
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(0));
    ASSERT_TRUE(Project.PrepareResultData({ctSigxxE}));
    for (const bool IsSmoothed : {false, true})
        for (const TContourType Quantity : {ctSigxxE, ctMeanEffStress, ctMobilizedShearStrength}) {
            const TResultQuery Query(Project.ResultData(), Quantity,
                                     {.IsSmoothed = IsSmoothed, .InStorageUnits = true});
            EXPECT_EQ(Query.Value(TResultEntity::SoilNode(0, 0)), 0);
            EXPECT_EQ(Query.Value(TResultEntity::SoilStressPoint(0, 0)), 0);
            const int Last = Project.DataModel().Mesh.ElementCount() - 1;
            EXPECT_GT(Query.Value(TResultEntity::SoilNode(Last, 0)), 0);
        }
}

// The stress points of wedges don't lie exactly where the extrapolation to the nodes has them.
TEST(SampleResults, TheGroundSurfaceHasNoVerticalStress)
{
    const TSampleCopy Sample(skWedges);
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(0));
    ASSERT_TRUE(Project.PrepareResultData({ctSigyyE}));
    const TMesh& Mesh = Project.DataModel().Mesh;
    std::vector<double> Values(std::size_t(Mesh.ElementCount()) * Mesh.ElementType().NrNodes);
    TResultQuery(Project.ResultData(), ctSigyyE, {.IsSmoothed = true}).ElementValues(nspNode, 0, Values);
    EXPECT_EQ(std::ranges::max(Values), 0);
}

// Interfaces remember slip and gaps, two flags per stress point.
TEST(SampleResults, InterfacesRememberTheirPast)
{
    const TSampleCopy Sample(skFooting);
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(2));
    const auto& Interfaces = Project.DataModel().Structures.Kind(fsInterface).Items;
    ASSERT_GT(Interfaces.size(), 1u);
    const int PerInterface = Interfaces[0].NrStressPoints();
    std::vector<std::int32_t> Flags(2 * PerInterface * Interfaces.size());
    Flags[2 * (PerInterface + 1)] = 7; // of the second interface's second point
    Flags[2 * (PerInterface + 2) + 1] = 1;
    Sample.Change(".005", [&](TBinaryFile& File) {
        File.GetOrCreateDataBlock<TIntegerBlock>("IPLIHIS", true).Append(Flags);
    });
    Project.ReloadPhaseData();
    ASSERT_EQ(Project.SetStep(5), ceNone) << Project.Problems().toStdString();
    const auto Value = [&](TContourType Quantity, int Local) {
        return TResultQuery(Project.ResultData(), Quantity, {.IsSmoothed = true})
            .Value(TResultEntity::StructureStressPoint(Interfaces[1].GlobalID, Local));
    };
    EXPECT_EQ(Value(ctPlasticPointHistoryMohrCoulomb, 0), 0);
    EXPECT_EQ(Value(ctPlasticPointHistoryMohrCoulomb, 1), 1);
    EXPECT_EQ(Value(ctPlasticPointHistoryTensionCutOff, 2), 2);
    ASSERT_EQ(Project.SetStep(2), ceNone);
    EXPECT_EQ(Value(ctPlasticPointHistoryMohrCoulomb, 1), 0);
}
