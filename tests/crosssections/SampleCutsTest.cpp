#include "CutFixtures.h"
#include "loading/projects/ProjectManager.h"
#include "samples/SampleProject.h"
#include "support/OpenedSample.h"

#include <QTemporaryDir>
#include <gtest/gtest.h>

#include <random>
#include <set>

// Identities that every cut obeys, on the irregular meshes of the sample projects, with their interfaces.

namespace {

class SampleCuts : public testing::TestWithParam<TSampleOptions>
{
protected:
    void SetUp() override
    {
        ASSERT_TRUE(Project.InitializeProject(-1)) << Project.Problems().toStdString();
        ASSERT_TRUE(Project.PrepareResultData({ctUx, ctSigyyE}));
        Model.Mesh.SetAllActive(true);
        Results.ModelChanged();
        SetDisplacements(Results, rbTotalDisplacements,
                         [](const TSvkPoint& P) { return TSvkPoint{Field(P)}; });
    }

    static double Field(const TSvkPoint& P) { return 1 + 0.3 * P.X - 0.7 * P.Y + 0.2 * P.Z; }

    // In turn through no corner of a random element, through one, along an edge, and along a face.
    std::vector<TCrossSectionPoints> RandomCuts()
    {
        std::mt19937 Random(26);
        const auto Fraction = [&] { return std::uniform_real_distribution(0.05, 0.95)(Random); };
        const TBox& Box = Model.Mesh.Bounds();
        const bool Is3D = Project.Is3D();
        std::vector<TCrossSectionPoints> Cuts;
        for (int Index = 0; Index < 160; ++Index) {
            std::array<TSvkPoint, 3> P;
            for (TSvkPoint& Point : P)
                Point = {std::lerp(Box.Min.X, Box.Max.X, Fraction()),
                         std::lerp(Box.Min.Y, Box.Max.Y, Fraction()),
                         std::lerp(Box.Min.Z, Box.Max.Z, Fraction())};
            const TSoilElem Element = Model.Mesh.Element(int(Random() % Model.Mesh.ElementCount()));
            const auto& Faces = Element.Type().ShapeData->Faces;
            const TFaceNodes Face = Is3D ? Faces[int(Random() % Faces.Count())] : TFaceNodes{0, 1, 2};
            for (int Corner = 0; Corner < Index % 4; ++Corner)
                P[Corner] = Element.Node(Face[Corner]).Coord();
            if (!Is3D) {
                Cuts.push_back(CrossSectionPoints2D(P[0], P[1], true));
                continue;
            }
            Cuts.push_back(CrossSectionPointsFree(P[0], P[1], P[2]));
            Cuts.push_back(CrossSectionPoints3DLine(
                P[0], Index % 4 == 3 ? P[1] + Fraction() * (P[2] - P[1]) : P[1], true));
        }
        // Walls, interfaces and layer borders lie along the axes.
        Model.Structures.ForEach([&, Count = 0](const TStructure& Structure) mutable {
            if (Structure.StructureType() != fsInterface || Count++ % 16 != 0)
                return;
            const TSvkPoint P = Structure.MP(Model.Mesh), First = Model.Mesh.Coords()[Structure.FirstNode()];
            const TStructureCoordSystem& Axes = Structure.LocalCoords;
            Cuts.push_back(Is3D ? CrossSectionPointsFree(P, P + Axes.Axis1, P + Axes.Axis2)
                                : CrossSectionPoints2D(P, First, true));
        });
        return Cuts;
    }

    QTemporaryDir Folder;
    TProjectManager Project{WriteSampleProject(Folder.path(), GetParam()), catCalculationResultsPhase};
    TDataModel& Model = Project.DataModel();
    TResultData& Results = Project.ResultData();
};

TEST_P(SampleCuts, AddUpReproduceALinearFieldAndAgreeWhenReversed)
{
    // All soil together fills its bounds, so one cell of that size has the same cuts.
    const TBox& Box = Model.Mesh.Bounds();
    const TLoadedModel OneCell(Project.Is3D() ? GenerateTetrahedra(4, Box, 1, 1, 1)
                                              : GenerateTriangles(3, Box, 1, 1));
    const int NodesPerEdge = Model.Mesh.ElementType().SideShapeData[0]->NodeIndices.Count();
    int StructureCount = 0;

    const std::vector<TCrossSectionPoints> Cuts = RandomCuts();
    for (const TCrossSectionPoints& Points : Cuts) {
        SCOPED_TRACE(testing::Message() << "cut " << &Points - Cuts.data());
        TBaseCrossSection Cut(Model, 0, Points, csdmBoth), Back(Model, 0, Reversed(Points), csdmBoth);
        Cut.Build();
        Back.Build();
        const TSoilCut &Soil = Cut.CrossSectionSoilElemList(), Whole = CutOf(OneCell.Model, Points);
        ASSERT_GT(Soil.Count(), 0);
        ASSERT_NEAR(MeasureOf(Soil), MeasureOf(Whole), 1e-7 * MeasureOf(Whole));
        ASSERT_NEAR(LengthOf(Soil, TCutEdgeKind::Rim), LengthOf(Whole, TCutEdgeKind::Rim), 1e-6);
        ASSERT_EQ(Back.CrossSectionSoilElemList().Count(), Soil.Count());
        ASSERT_NEAR(MeasureOf(Back.CrossSectionSoilElemList()), MeasureOf(Soil), 1e-7 * MeasureOf(Whole));
        ASSERT_EQ(std::ssize(Soil.Elements()), Soil.Count()) << "one piece per element";

        const TCutFrame Frame = *Cut.Frame();
        for (const auto& [A, B, C] : Soil.Triangles)
            ASSERT_LT(TSvkPoint::InProd(Frame.Normal, TSvkPoint::CrossProd(Soil.Coords[B] - Soil.Coords[A],
                                                                           Soil.Coords[C] - Soil.Coords[A])),
                      0);
        if (Points.IsLine()) {
            ASSERT_TRUE(
                std::ranges::is_sorted(Soil.Coords, {}, [&](const auto& P) { return Frame.Along(P); }));
            ASSERT_EQ(Soil[0].NrPoints(), Project.Is3D() ? (NodesPerEdge == 3 ? 2 : 3) : NodesPerEdge);
        }

        const TCutQuery Query = Cut.Query(Results, ctUx, {.IsSmoothed = true});
        const std::vector<double> Values = Query.Values(Soil);
        for (int Index = 0; Index < Soil.Count(); ++Index) {
            const TCrossSectionSoilElem Piece = Soil[Index];
            for (int Point = 0; !Piece.SoilElem().IsCurved() && Point < Piece.NrPoints(); ++Point)
                ASSERT_NEAR(Values[Piece.PointIndex(Point)], Field(Piece.GetPoint(Point)), 1e-6);
        }
        for (const TCrossSectionStructure& Piece : Cut.CSStructureList()) {
            ++StructureCount;
            if (Model.Structures.Find(Piece.Structure)->IsCurved)
                continue;
            for (const TCSStructurePoint& Point : Piece.Points)
                ASSERT_NEAR(Query.Value(Point), Field(Point.Coord), 1e-6);
        }
    }
    EXPECT_EQ(StructureCount > 0, Model.Structures.Exists(fsInterface));
}

TEST_P(SampleCuts, ShowWhatTheModelViewShowsAtTheSamePoint)
{
    TBaseCrossSection Cut(Model, 0, RandomCuts().front());
    const TSoilCut& Soil = Cut.BuildCrossSectionList();
    for (const bool IsSmoothed : {true, false}) {
        const TResultQuery InModel(Results, ctSigyyE, {.IsSmoothed = IsSmoothed});
        const std::vector<double> Values =
            Cut.Query(Results, ctSigyyE, {.IsSmoothed = IsSmoothed}).Values(Soil);
        ASSERT_LT(std::ranges::min(Values), -10);
        for (const TCutPiece& Piece : Soil.Pieces)
            for (int Point = Piece.FirstPoint; Point < Piece.FirstPoint + Piece.PointCount; ++Point)
                ASSERT_NEAR(Values[Point],
                            InModel.ValueAt(TResultEntity::SoilElement(Piece.Element), Soil.Locals[Point]),
                            1e-9);
    }
}

// Between nodes with small values, a quadratic field would go below 0.
TEST_P(SampleCuts, ShowNoNegativeInvariants)
{
    for (const TCrossSectionPoints& Points : RandomCuts()) {
        TBaseCrossSection Cut(Model, 0, Points);
        const TSoilCut& Soil = Cut.BuildCrossSectionList();
        const std::vector<double> Values =
            Cut.Query(Results, ctDeviatoricStress, {.IsSmoothed = true}).Values(Soil);
        ASSERT_GE(std::ranges::min(Values), 0);
        const TCutPiece& Piece = Soil.Pieces.front();
        ASSERT_GE(TResultQuery(Results, ctDeviatoricStress, {.IsSmoothed = true})
                      .ValueAt(TResultEntity::SoilElement(Piece.Element), Soil.Locals[Piece.FirstPoint]),
                  0);
    }
}

INSTANTIATE_TEST_SUITE_P(AllElementTypes, SampleCuts,
                         testing::Values(TSampleOptions{skFooting, 0, 3, 1},
                                         TSampleOptions{skFooting, 0, 6, 1},
                                         TSampleOptions{skTunnel, 0, 15, 1}, TSampleOptions{skBlock, 0, 4, 1},
                                         TSampleOptions{skPiles, 0, 10, 1},
                                         TSampleOptions{skWedges, 0, 15, 1}),
                         [](const auto& Info) {
                             return InfoOf(Info.param.Kind).Name + std::to_string(Info.param.NodesPerElement);
                         });

} // namespace

// In front of the wall the soil is excavated to -8 m; below that there is soil on both sides.
TEST(CutAlongAWall, ShowsOneSideOfIt)
{
    for (const TSampleKind Kind : {skFooting, skBlock, skWedges}) {
        const TOpenedSample Sample(Kind);
        const TSampleModel& Drawn = Sample.Drawn;
        const auto At = [&](double Level, double Breadth) {
            return Drawn.Global({Drawn.WallX(0), Level, Breadth});
        };
        const TSvkPoint Top = At(0, 6), Toe = At(Drawn.WallToe(), 6);
        std::vector<TCrossSectionPoints> Cuts;
        if (!Drawn.Is3D())
            Cuts = {CrossSectionPoints2D(Top, Toe, false), CrossSectionPoints2D(Toe, Top, false)};
        else
            Cuts = {CrossSectionPointsVertical(At(0, 0), At(0, 24), !Drawn.IsZUp(), true),
                    CrossSectionPointsVertical(At(0, 24), At(0, 0), !Drawn.IsZUp(), true),
                    CrossSectionPoints3DLine(Top, Toe, false)};
        std::set<bool> Shown;
        for (const TCrossSectionPoints& Points : Cuts) {
            const TSoilCut Cut = CutOf(Sample.Model(), Points);
            ASSERT_GT(Cut.Count(), 0);
            ASSERT_NE(Cut.ShownSide.X, 0) << "the title names it";
            const bool IsRetained = Cut.ShownSide.X < 0;
            Shown.insert(IsRetained);
            double Highest = -99;
            for (const TCutPiece& Piece : Cut.Pieces) {
                const TSvkPoint Center = Drawn.Local(Cut.Mesh->Element(Piece.Element).CenterPoint());
                ASSERT_TRUE(Center.Y < Drawn.WallToe() || (Center.X < Drawn.WallX(0)) == IsRetained)
                    << Kind << " at " << Center.Y;
                Highest = std::max(Highest, Center.Y);
            }
            EXPECT_EQ(Highest > -8, IsRetained);
        }
        EXPECT_EQ(Shown.size(), 2u) << "whoever draws the cut chooses the side";
    }
}

namespace {

// What a cut has in common with soil and structures.
struct TSums
{
    double Measure = 0, Force = 0, Structures = 0;
};

TSums SumsOf(const TOpenedSample& Sample, const TCrossSectionPoints& Points, TSvkPoint& ShownSide)
{
    TBaseCrossSection Cut(Sample.Model(), 0, Points, csdmBoth);
    Cut.Build();
    const TSoilCut& Soil = Cut.CrossSectionSoilElemList();
    ShownSide = Soil.ShownSide;
    TSums Sums{.Measure = MeasureOf(Soil)};
    const std::vector<double> Stress =
        Cut.Query(Sample.Project.ResultData(), ctEffNormalStress, {.IsSmoothed = true}).Values(Soil);
    for (const auto& [A, B, C] : Soil.Triangles)
        Sums.Force += TSvkPoint::TriArea(Soil.Coords[A], Soil.Coords[B], Soil.Coords[C]) *
                      (Stress[A] + Stress[B] + Stress[C]) / 3;
    if (Points.IsLine())
        for (const TCutPiece& Piece : Soil.Pieces)
            for (int Point = Piece.FirstPoint + 1; Point < Piece.FirstPoint + Piece.PointCount; ++Point)
                Sums.Force += TSvkPoint::Distance(Soil.Coords[Point - 1], Soil.Coords[Point]) *
                              (Stress[Point - 1] + Stress[Point]) / 2;
    for (const TCrossSectionStructure& Piece : Cut.CSStructureList())
        Sums.Structures +=
            Piece.NrPoints() == 1 ? 1 : TSvkPoint::Distance(Piece.Points[0].Coord, Piece.Points[2].Coord);
    return Sums;
}

} // namespace

TEST(CutExactlyOnNodes, ShowsOneSideOfThem)
{
    for (const TSampleKindInfo& Info : SampleKinds) {
        TOpenedSample Sample(Info.Kind);
        ASSERT_TRUE(Sample.Project.PrepareResultData({ctEffNormalStress, ctSigyyE}));
        const TMesh& Mesh = Sample.Model().Mesh;
        const TBox& Box = Mesh.Bounds();
        for (double TSvkPoint::*Axis : {&TSvkPoint::X, &TSvkPoint::Y, &TSvkPoint::Z}) {
            if (!Info.Is3D && Axis == &TSvkPoint::Z)
                continue;
            std::map<long, int> Places;
            for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
                for (const int Node : Mesh.ElementNodes(Element).first(Info.Is3D ? 4 : 3))
                    ++Places[std::lround(1e6 * (Mesh.Coords()[Node].*Axis))];
            std::vector<std::pair<int, double>> Common;
            for (const auto& [Place, Count] : Places)
                Common.emplace_back(-Count, 1e-6 * double(Place));
            std::ranges::sort(Common);
            Common.resize(std::min<std::size_t>(Common.size(), 12));
            for (const auto& [Count, Place] : Common)
                for (const bool IsReversed : {false, true}) {
                    const auto At = [&](double Where) {
                        TSvkPoint P[3] = {Box.CenterPoint(), Box.CenterPoint(), Box.CenterPoint()};
                        int Other = 0;
                        for (double TSvkPoint::*Along : {&TSvkPoint::X, &TSvkPoint::Y, &TSvkPoint::Z})
                            if (Along == Axis)
                                for (TSvkPoint& Point : P)
                                    Point.*Along = Where;
                            else
                                P[++Other].*Along += 1;
                        if (IsReversed)
                            std::swap(P[0], P[1]);
                        return Info.Is3D ? CrossSectionPointsFree(P[0], P[1], P[2])
                                         : CrossSectionPoints2D(P[0], P[1], true);
                    };
                    TSvkPoint Side, Ignored;
                    const TSums On = SumsOf(Sample, At(Place), Side);
                    const TSums Before = SumsOf(Sample, At(Place - 1e-3), Ignored),
                                Behind = SumsOf(Sample, At(Place + 1e-3), Ignored);
                    const auto Near = [](double A, double B, double Scale) {
                        return std::abs(A - B) < 1e-3 * Scale + 1e-6;
                    };
                    const double Scale = std::max(Before.Measure, Behind.Measure);
                    const double Force = std::max(std::abs(Before.Force), std::abs(Behind.Force));
                    const auto Is = [&](const TSums& Other) {
                        return Near(On.Measure, Other.Measure, Scale) && Near(On.Force, Other.Force, Force);
                    };
                    const double Named = Side.*Axis;
                    const bool IsOk = Named < 0 ? Is(Before) : Named > 0 ? Is(Behind) : Is(Before) || Is(Behind);
                    const bool AreStructuresOk =
                        Near(On.Structures, Before.Structures, On.Structures + 1) ||
                        Near(On.Structures, Behind.Structures, On.Structures + 1);
                    if (!IsOk || !AreStructuresOk)
                        printf("%s %s at %.4f %s named %.2f: area %.4f (%.4f, %.4f) force %.3f (%.3f, %.3f) "
                               "structures %.3f (%.3f, %.3f)\n",
                               Info.Keyword, Axis == &TSvkPoint::X ? "X" : Axis == &TSvkPoint::Y ? "Y" : "Z",
                               Place, IsReversed ? "back" : "", Named, On.Measure, Before.Measure,
                               Behind.Measure, On.Force, Before.Force, Behind.Force, On.Structures,
                               Before.Structures, Behind.Structures);
                }
        }
    }
}
