/*
 * Opens sample projects through the program's own loaders and compares what they deliver with the
 * drawn model and its closed form. The EverySample tests run for each entry of SampleKinds, while
 * the tests after them look at what is special to single kinds. TOpenedSample joins both sides:
 * Drawn and Exact give the expected state, and Items, Value, SoilValues and Model give the loaded
 * one. ShowPhase changes the loaded state, so the tests fetch items, values and the closed form
 * after it. Drawn and loaded structures are mostly matched by type and ChainNo.
 */
#include "support/OpenedSample.h"

#include "model/mesh/SoilElem.h"
#include "samples/mesh/Triangulation.h"

#include <gmock/gmock.h>

#include <numbers>

// The samples and the loaders were written apart from each other. What comes out of the loaders must be what
// was drawn, and obey the laws of mechanics.

namespace {
// The fixture holds nothing, so each test opens its own sample and changes of phase in one cannot
// reach another.
class EverySample : public testing::TestWithParam<TSampleKindInfo>
{
};

// Ties the quantities that can be plotted for a set of structure types to the members of
// TSampleForces they must equal. A type may stand in several rows, and then all of them apply:
// fsPlate has its membrane forces in one and its shear forces and moments in another.
struct TForceRow
{
    TStructureTypeSet Types;
    std::vector<std::pair<TContourType, double TSampleForces::*>> Forces;
};
using F = TSampleForces;
// A new type with forces needs a row here, since the phase test compares only what the rows name.
// Moments pair with shear across the indices: M3 goes with Q12, and M2 with Q13.
const TForceRow ForceRows[] = {
    {{fsPlate2D, fsEmbeddedPileRow}, {{ct2DNx, &F::N}, {ct2DQ, &F::Q}, {ct2DM, &F::M}}},
    {{fsEmbeddedPileRow}, {{ct2DNz, &F::N2}, {ctTMax, &F::MaxSkin}}},
    {{fsGeoGrid2D}, {{ct2DNx, &F::N}, {ct2DNz, &F::N2}}},
    {{fsNodeToNodeAnchor, fsFixedAnchor}, {{ct2DAnchorForce, &F::N}}},
    {{fsPointSupport}, {{ctSpringForce, &F::N}}},
    {{fsPlate, fsWall, fsGeoGrid},
     {{ctPlaneStructureN11, &F::N}, {ctPlaneStructureN22, &F::N2}, {ctPlaneStructureQ12, &F::Shear}}},
    {{fsPlate, fsWall},
     {{ctPlaneStructureQ13, &F::Q},
      {ctPlaneStructureQ23, &F::Q2},
      {ctPlaneStructureM11, &F::M},
      {ctPlaneStructureM22, &F::M2},
      {ctPlaneStructureM12, &F::Twist}}},
    {{fsBeam, fsEmbeddedPile, fsVolumePile},
     {{ctLinearStructureN, &F::N},
      {ctLinearStructureQ12, &F::Q},
      {ctLinearStructureM3, &F::M},
      {ctLinearStructureQ13, &F::Q2},
      {ctLinearStructureM2, &F::M2}}}};
} // namespace

TEST_P(EverySample, OpensForEveryPurpose)
{
    for (const TCallType CallType :
         {catGeneratedMesh, catMeshPointSelection, catWaterPreview, catPreview, catCurveResults}) {
        // A new project for each purpose, so that nothing stays loaded from the one before.
        TProjectManager Project(SampleFile(GetParam().Kind), CallType);
        EXPECT_TRUE(Project.InitializeProject(1)) << int(CallType);
        EXPECT_EQ(Project.Problems(), "") << int(CallType);
    }
}

TEST_P(EverySample, NumbersItsStructuresWithoutGaps)
{
    TOpenedSample Sample(GetParam().Kind);
    for (const TSamplePhase& Phase : Sample.Drawn.Phases) {
        SCOPED_TRACE(Phase.Name);
        Sample.ShowPhase(Sample.Drawn.NumberOf(Phase));
        std::vector<int> Numbers;
        Sample.Model().Structures.ForEach([&](const TStructure& Structure) {
            Numbers.push_back(Sample.Model().NumberOf(Structure));
            // NumberOf and FindStructure must undo each other, down to the same object. A failed
            // ASSERT leaves only this lambda, so the remaining structures are still visited.
            ASSERT_EQ(Sample.Model().FindStructure(Numbers.back()), &Structure);
        });
        std::ranges::sort(Numbers);
        // Sorted numbers must read 0, 1, 2 and so on. A duplicate as in 0, 1, 1 fails at the
        // third, and a gap as in 0, 2 at the second.
        for (int Expected = 0; const int Number : Numbers)
            ASSERT_EQ(Number, Expected++);
    }
}

TEST_P(EverySample, StructuresCarryTheirClosedFormsInEveryPhase)
{
    TOpenedSample Sample(GetParam().Kind);
    for (const TSamplePhase& Phase : Sample.Drawn.Phases) {
        SCOPED_TRACE(Phase.Name);
        Sample.ShowPhase(Sample.Drawn.NumberOf(Phase));
        ASSERT_EQ(Sample.Project.Problems(), "");
        // Taken anew in each phase, after ShowPhase, so that it belongs to the phase now loaded.
        const TClosedForm Exact = Sample.Exact();
        for (const TDrawnStructure& Drawn : Sample.Drawn.Structures) {
            SCOPED_TRACE(Drawn.Name);
            const bool IsThere = Phase.Parts.Has(Drawn.Part);
            const auto Items = Sample.Items(Drawn.Type);
            if (!Drawn.Forces) {
                // Loads, wells and drains are on exactly in their phases.
                const auto IsOn = [&](const TStructure& Item) { return Item.Enabled; };
                const auto IsDrawnOn = [&](const TDrawnStructure& Other) {
                    return Other.Type == Drawn.Type && Phase.Parts.Has(Other.Part);
                };
                // This is compared per type and not per item: if one of two drawn loads of a type
                // is on, both sides are true.
                EXPECT_EQ(std::ranges::any_of(Items, IsOn),
                          std::ranges::any_of(Sample.Drawn.Structures, IsDrawnOn));
                continue;
            }
            // Counts the matches, as a structure that no item belongs to would otherwise pass
            // without a single comparison.
            int Count = 0;
            for (const TStructure& Item : Items) {
                // Volume piles are numbered anew in each phase.
                const bool IsOfThis = Drawn.Type == fsVolumePile
                                          ? std::abs(Sample.Coord(Item, 0).X - Drawn.From.X) < 1e-6
                                          : Sample.Drawn.FindStructure(Drawn.Type, Item.ChainNo) == &Drawn;
                if (!IsOfThis)
                    continue;
                ++Count;
                ASSERT_EQ(Item.Enabled, IsThere);
                ASSERT_TRUE(Sample.Model().GetStructureMaterial(Item));
                // Items that are switched off are compared too, so both sides must give numbers
                // for them; a NaN on either side fails.
                for (const auto& [Types, Forces] : ForceRows)
                    for (int Local = 0; Types.Has(Drawn.Type) && Local < Item.NodeCount; ++Local)
                        for (const auto& [Quantity, Member] : Forces)
                            ASSERT_NEAR(Sample.Value(Quantity, Item, Local),
                                        Exact.Forces(Drawn, Sample.Coord(Item, Local)).*Member, 1e-6)
                                << IdentifierOf(Quantity).toStdString();
            }
            // Other structures must have items even in phases where they are off. Only a volume
            // pile may be missing while its part is not there.
            EXPECT_TRUE(Count > 0 || (Drawn.Type == fsVolumePile && !IsThere));
        }
        for (const TStructure& Interface : Sample.Items(fsInterface)) {
            // The first soil link of an interface must hold an element index, which is never
            // negative.
            ASSERT_GE(Sample.Model().SoilStructureLink.GetLinkedSoil(Interface.GlobalID)[0].Element, 0);
            for (int Local = 0; Local < Interface.NodeCount; ++Local) {
                const TClosedForm::TTraction Traction = Exact.WallTraction(Sample.Coord(Interface, Local));
                ASSERT_NEAR(Sample.Value(ctInterfaceEffectiveNormalStress, Interface, Local), Traction.Normal,
                            1e-6);
                ASSERT_NEAR(Sample.Value(ctInterfaceShearStress, Interface, Local), Traction.Up, 1e-6);
            }
        }
    }
}

TEST_P(EverySample, RealisedExcessPressureIsTheLargestThatPlotsShow)
{
    TOpenedSample Sample(GetParam().Kind);
    for (const TSamplePhase& Phase : Sample.Drawn.Phases) {
        Sample.ShowPhase(Sample.Drawn.NumberOf(Phase));
        const auto Excess = Sample.SoilValues(ctPExcess, nspStressPoint);
        const TMesh& Mesh = Sample.Model().Mesh;
        // Signs are dropped, so values of -30 and 20 give 30. Inactive elements and points without
        // a value do not count, and if nothing counts, PPMax must be zero too.
        double Largest = 0;
        for (int Point = 0; Point < Mesh.StressPointCount(); ++Point)
            if (Mesh.Element(Mesh.StressPoint(Point).ElementIndex()).IsActive() && !std::isnan(Excess[Point]))
                Largest = std::max(Largest, std::abs(Excess[Point]));
        EXPECT_NEAR(Sample.Model().CalcInfo.PPMax, Largest, 1e-6) << Phase.Name;
    }
}

// Over an element the moment grows by the integral of the shear, and the axial force by that of the skin
// friction.
TEST_P(EverySample, LinesAreInEquilibriumAndWithinTheirEnvelopes)
{
    const TOpenedSample Sample(GetParam().Kind);
    // Compares, element by element, the slope of one quantity between the end nodes with the mean
    // of the quantity that should be its derivative. A kind without items of the type passes, as
    // both figures stay zero.
    const auto ExpectDerivative = [&](TStructureType Type, TContourType Of, TContourType Derivative) {
        double Largest = 0, Worst = 0;
        for (const TStructure& Item : Sample.Items(Type)) {
            const int Last = Item.NodeCount - 1;
            const auto At = [&](int Local) { return Sample.Value(Derivative, Item, Local); };
            // Summed from node to node, so that a curved element is measured along its nodes and
            // not straight across.
            double Length = 0;
            for (int Local = 0; Local < Last; ++Local)
                Length += TSvkPoint::Distance(Sample.Coord(Item, Local), Sample.Coord(Item, Local + 1));
            // Simpson's rule, exact up to cubic curves, which relies on a node in the middle.
            // Values of 1, 2 and 5 give (1 + 8 + 5) / 6 = 2.33.
            const double Mean = (At(0) + 4 * At(Last / 2) + At(Last)) / 6;
            Largest = std::max(Largest, std::abs(Mean));
            Worst = std::max(
                Worst, std::abs((Sample.Value(Of, Item, Last) - Sample.Value(Of, Item, 0)) / Length - Mean));
        }
        // The tolerance is relative to the largest mean of all items. Measured against its own
        // mean, an element where the shear passes through zero would fail on a tiny difference.
        EXPECT_LE(Worst, 0.03 * Largest) << CaptionOf(Type).toStdString();
    };
    if (!Sample.Drawn.IsAxisymmetric()) // a round slab also has a hoop moment
        ExpectDerivative(fsPlate2D, ct2DM, ct2DQ);
    ExpectDerivative(fsEmbeddedPileRow, ct2DM, ct2DQ);
    // The skin friction has the same quantity for both sorts of pile, but the axial force has not.
    ExpectDerivative(fsEmbeddedPileRow, ct2DNx, ctLinearStructureT1);
    ExpectDerivative(fsEmbeddedPile, ctLinearStructureN, ctLinearStructureT1);
    for (const TStructureType Type : {fsBeam, fsEmbeddedPile, fsVolumePile}) {
        ExpectDerivative(Type, ctLinearStructureM3, ctLinearStructureQ12);
        ExpectDerivative(Type, ctLinearStructureM2, ctLinearStructureQ13);
    }

    // One node of each item is looked at. Only the first row names std::array, and the others take
    // their type from it.
    for (const TStructureType Type : {fsPlate2D, fsGeoGrid2D, fsEmbeddedPileRow})
        for (const TStructure& Item : Sample.Items(Type))
            for (const auto& [Min, Now, Max] : {std::array{ct2DNx_EnvelopeMin, ct2DNx, ct2DNx_EnvelopeMax},
                                                {ct2DNz_EnvelopeMin, ct2DNz, ct2DNz_EnvelopeMax},
                                                {ct2DQ_EnvelopeMin, ct2DQ, ct2DQ_EnvelopeMax},
                                                {ct2DM_EnvelopeMin, ct2DM, ct2DM_EnvelopeMax}}) {
                if (std::isnan(Sample.Value(Now, Item, 1)))
                    continue; // only some have hoop forces, shear and moments
                ASSERT_LE(Sample.Value(Min, Item, 1), Sample.Value(Now, Item, 1));
                ASSERT_GE(Sample.Value(Max, Item, 1), Sample.Value(Now, Item, 1));
            }
    for (const TStructure& Anchor : Sample.Items(fsNodeToNodeAnchor))
        EXPECT_GT(Sample.Value(ct2DAnchorForce, Anchor, 0), 100);
    // Where the last node of an element has no foot force the value is NaN and the element is
    // passed over. Elsewhere the foot must carry just what axial force is left at the end of the
    // pile.
    for (const TStructureType Type : {fsEmbeddedPile, fsEmbeddedPileRow})
        for (const TStructure& Pile : Sample.Items(Type))
            if (const int Last = Pile.NodeCount - 1;
                !std::isnan(Sample.Value(ctStructureFootForces, Pile, Last))) {
                EXPECT_NEAR(Sample.Value(ctStructureFootForces, Pile, Last),
                            Sample.Value(Type == fsEmbeddedPile ? ctLinearStructureN : ct2DNx, Pile, Last),
                            1e-9);
            }
}

// The empty first argument leaves out the prefix of the suite. The printed form of each
// TSampleKindInfo becomes part of the test name, so it must be unique and consist of letters,
// digits and underscores.
INSTANTIATE_TEST_SUITE_P(, EverySample, testing::ValuesIn(SampleKinds), testing::PrintToStringParamName());

TEST(SimplerElements, MakeProjectsThatOpen)
{
    for (const auto& [Kind, NodesPerElement] :
         {std::pair{skTank, 3}, {skTunnel, 3}, {skTunnel, 6}, {skDewatering, 15}, {skPiles, 4}}) {
        // Declared before the project, so that it is destroyed after it and the folder lasts as
        // long as the project is open.
        const QTemporaryDir Folder;
        TProjectManager Project(
            WriteSampleProject(
                Folder.path(),
                {.Kind = Kind, .NodeCount = 3000, .NodesPerElement = NodesPerElement, .StepCount = 1}),
            catCalculationResultsPhase);
        EXPECT_TRUE(Project.InitializeProject(-1)) << InfoOf(Kind).Name;
        EXPECT_EQ(Project.Problems(), "") << InfoOf(Kind).Name;
    }
}

TEST(TunnelSample, HasAnArchedRoofOnStraightLegsAndASimplySupportedDeck)
{
    TOpenedSample Sample(skTunnel);
    double Length = 0;
    for (const TStructure& Plate : Sample.Items(fsPlate2D))
        if (Plate.ChainNo == 1) {
            Length += Plate.AreaLength;
            // The middle node decides, because an end node at -8 belongs to both the roof and a
            // leg.
            const bool IsInRoof = Sample.Coord(Plate, Plate.NodeCount / 2).Y > -8;
            EXPECT_EQ(Plate.IsCurved, IsInRoof);
            ASSERT_EQ(Plate.LocalCoords.IsCircle, IsInRoof);
            if (IsInRoof) {
                EXPECT_LT(TSvkPoint::Distance(Plate.LocalCoords.Location, {24, -8, 0}), 1e-6);
            }
            EXPECT_EQ(Plate.Get<TTunnelFacts>().RealizedContraction, 0.4);
        } else
            for (int Local = 0; Local < Plate.NodeCount; ++Local) {
                const double X = Sample.Coord(Plate, Local).X - 21;
                // A span of 6 m from X = 21 under 10 kN/m: the moment is zero at both ends and -5
                // x 3 x 3 = -45 in the middle. The shear below is its derivative, from -30 to 30.
                EXPECT_NEAR(Sample.Value(ct2DM, Plate, Local), -5 * X * (6 - X), 1e-9);
                EXPECT_NEAR(Sample.Value(ct2DQ, Plate, Local), 10 * X - 30, 1e-9);
            }
    // Two legs with 6 m together and half a circle of radius 3 m make about 15.42 m.
    EXPECT_NEAR(Length, 6 + 3 * std::numbers::pi, 0.02);

    // The hinges are read by position, so their order counts. The first is at the crown, 3 m above
    // the centre of the arch, and the third at its right end, 3 m beside the centre.
    const auto Hinges = Sample.Items(fsHingePoint);
    ASSERT_EQ(Hinges.size(), 3u);
    EXPECT_EQ(Sample.Coord(Hinges[0], 0), (TSvkPoint{24, -5, 0}));
    ASSERT_EQ(Hinges[0].Get<THingeFacts>().RotationSprings.size(), 1u);
    EXPECT_NEAR(Hinges[0].Get<THingeFacts>().RotationSprings[0].BendingMoment, -45, 1e-9);
    EXPECT_EQ(Sample.Coord(Hinges[2], 0), (TSvkPoint{27, -8, 0}));

    ASSERT_EQ(Sample.Model().StateParameters.Descriptions.size(), 2u);
    EXPECT_EQ(Sample.Model().StateParameters.Descriptions[0].Name, "[Compacting sand] Void ratio");

    // The earthquake's prescribed displacements are the same after many changes of step.
    const std::size_t Count = Sample.Items(fsPrediscDispl).size();
    // Eleven steps in a row, ending at the last. If a step added its displacements without
    // removing those of the step before, the count would grow.
    for (int Step = Sample.Drawn.LastStep() - 10; Step <= Sample.Drawn.LastStep(); ++Step)
        ASSERT_EQ(Sample.Project.SetStep(Step), ceNone) << Sample.Project.Problems().toStdString();
    EXPECT_EQ(Sample.Items(fsPrediscDispl).size(), Count);
    EXPECT_FALSE(Sample.Model().BoundaryConditions.ViscousNodes.empty());
}

TEST(DynamicSamples, MoveWithinTheirExtremes)
{
    // Each row has a lower bound, the current value and an upper bound. The totals are lengths
    // without a minimum of their own, so the current value fills that place and its check always
    // holds.
    constexpr std::array<TContourType, 3> Rows[] = {
        {ctUxMin, ctUx, ctUxMax},       {ctUyMin, ctUy, ctUyMax},    {ctUzMin, ctUz, ctUzMax},
        {ctUtot, ctUtot, ctUtotMax},    {ctPUxMin, ctPUx, ctPUxMax}, {ctPUyMin, ctPUy, ctPUyMax},
        {ctPUtot, ctPUtot, ctPUtotMax}, {ctVxMin, ctVx, ctVxMax},    {ctVzMin, ctVz, ctVzMax},
        {ctPVyMin, ctVy, ctPVyMax},     {ctVtot, ctVtot, ctVtotMax}, {ctAyMin, ctAy, ctAyMax},
        {ctPAxMin, ctAx, ctPAxMax},     {ctAtot, ctAtot, ctPAtotMax}};
    for (const TSampleKind Kind : {skTunnel, skPiles}) {
        TOpenedSample Sample(Kind);
        for (const auto& [Min, Now, Max] : Rows) {
            SCOPED_TRACE(testing::Message() << InfoOf(Kind).Name << ' ' << IdentifierOf(Max).toStdString());
            const auto Values = Sample.SoilValues(Now, nspNode);
            // Pointwise also demands equal sizes, and it compares node by node, with the bound on
            // the left of the sign.
            EXPECT_THAT(Sample.SoilValues(Min, nspNode), testing::Pointwise(testing::Le(), Values));
            EXPECT_THAT(Sample.SoilValues(Max, nspNode), testing::Pointwise(testing::Ge(), Values));
        }
        // Mesh.Coords() and TResultEntity::Node count alike here, both from zero, so index 500 is
        // the same node in each.
        const TSvkPoint P = Sample.Model().Mesh.Coords()[500];
        EXPECT_EQ(TResultQuery(Sample.Project.ResultData(), ctVtot, {.IsSmoothed = true})
                      .Vector(TResultEntity::Node(500)),
                  Sample.Exact().Velocity(P));
        EXPECT_EQ(TResultQuery(Sample.Project.ResultData(), ctAtot, {.IsSmoothed = true})
                      .Vector(TResultEntity::Node(500)),
                  Sample.Exact().Acceleration(P));
    }
}

// The program derives the equivalent stress from the material set, the sample its cap from the closed form.
TEST(HardeningSamples, AreNormallyConsolidatedOnTheCapAndNowhereBeyondIt)
{
    for (const TSampleKind Kind : {skTank, skTunnel, skPiles}) {
        TOpenedSample Sample(Kind);
        Sample.ShowPhase(Kind == skTunnel ? 1 : Kind == skTank ? 3 : 4);
        const TMesh& Mesh = Sample.Model().Mesh;
        const auto OCR = Sample.SoilValues(ctIsotropicOCR, nspStressPoint);
        std::map<const char*, double> Least;
        for (int Point = 0; Point < Mesh.StressPointCount(); ++Point) {
            const TSoilElem Element = Mesh.Element(Mesh.StressPoint(Point).ElementIndex());
            // Material numbers start at 1, the list of soils at 0.
            const TSampleSoil& Soil = Sample.Drawn.Soils()[Sample.Model().ClusterOf(Element).SoilMatNo() - 1];
            if (Element.IsActive() && Soil.CapShape > 0) {
                // Only the first point of a soil sets the 1000. Without it the map would start at
                // 0, and no minimum could rise above that.
                Least.try_emplace(Soil.Name, 1000);
                Least[Soil.Name] = std::min(Least[Soil.Name], OCR[Point]);
            }
        }
        // The lower bound says that no point lies beyond the cap, the upper one that at least one
        // lies close to it. A soil with a least ratio of 1.5 fails, and so does one that never got
        // a value and still has 1000.
        for (const auto& [Name, Value] : Least)
            EXPECT_THAT(Value, testing::AllOf(testing::Gt(0.99), testing::Lt(Kind == skTank ? 1.01 : 1.2)))
                << Name;
    }
}

TEST(WaterSamples, PressOnTheSoilWithTheDepthOfTheWater)
{
    for (const auto& [Kind, Phase] : {std::pair{skSlope, 6}, {skPiles, 1}}) {
        TOpenedSample Sample(Kind);
        SCOPED_TRACE(InfoOf(Kind).Name);
        Sample.ShowPhase(Phase);
        // Without any load the loop below would pass with nothing checked.
        ASSERT_FALSE(Sample.Items(fsWDistLoad).empty());
        for (const TStructure& Load : Sample.Items(fsWDistLoad)) {
            const TSvkPoint P = Sample.Coord(Load, 1);
            // Local turns the point back to the axes of the drawing, where Y is up in each kind.
            // With water at 2 and the point at -3 the depth is 5 m and the pressure -50. Above the
            // water it is zero.
            const double Depth = std::max(0., Sample.Exact().WaterLevel(P.X) - Sample.Drawn.Local(P).Y);
            EXPECT_NEAR(Sample.Value(ctPWater, Load, 1), -10 * Depth, 1e-6);
            // Down on the floor, and to the left on the wall.
            const TSvkPoint Force = Sample.Drawn.Local(
                TResultQuery(Sample.Project.ResultData(), ctWaterLoad, {.IsSmoothed = true})
                    .Vector(TResultEntity::StructureNode(Load.GlobalID, 1)));
            EXPECT_LE(Force.X, 1e-9);
            EXPECT_LE(Force.Y, 1e-9);
        }
    }
}

TEST(DewateringSample, HasItsBoundariesWellsAndFrost)
{
    TOpenedSample Sample(skDewatering);
    const TBoundaryConditions& Loaded = Sample.Model().BoundaryConditions;
    // The position in this list is the number compared with Line.Condition below, so the order
    // must not change.
    const std::vector<int>* Lists[] = {&Loaded.SeepageNodes, &Loaded.ClosedNodes, &Loaded.HeadNodes,
                                       &Loaded.InfiltrationNodes, &Loaded.FluxNodes};
    for (int Condition = 0; Condition < std::ssize(Lists); ++Condition) {
        // The sides, of three nodes each, are as long as the lines that were drawn.
        double Length = 0;
        const auto Coord = [&](std::size_t Index) {
            // The lists hold node numbers that start at 1, while the coordinates start at 0.
            return Sample.Model().Mesh.Coords()[Lists[Condition]->at(Index) - 1];
        };
        // Each side takes three entries: one end, the middle and the other end. If a list were to
        // stop within a side, at() would throw.
        for (std::size_t First = 0; First < Lists[Condition]->size(); First += 3) {
            Length += TSvkPoint::Distance(Coord(First), Coord(First + 2));
            // The middle node is tested, because an end may be shared by two lines and would not
            // tell them apart.
            EXPECT_TRUE(std::ranges::any_of(Sample.Drawn.Boundaries, [&](const TDrawnBoundary& Line) {
                return Line.Condition == Condition &&
                       IsSame(TMeshLine{Line.From, Line.To}.DistanceTo(Coord(First + 1)), 0);
            }));
        }
        // Taking the drawn lengths away must leave nothing: five sides of 2 m cancel a line of 10
        // m. A missing side leaves a negative rest, a doubled one a positive rest.
        for (const TDrawnBoundary& Line : Sample.Drawn.Boundaries)
            Length -= Line.Condition == Condition ? TSvkPoint::Distance(Line.From, Line.To) : 0;
        EXPECT_NEAR(Length, 0, 1e-9) << Condition;
    }

    // In winter only the second well pumps: 5 m/day through 8 m of sand, with a fall of 5 m in 40.
    for (const TStructure& Well : Sample.Items(fsWell)) {
        EXPECT_EQ(Well.Enabled, Well.ChainNo == 2);
        // 5 x 8 x 5 / 40 = 5 m3/day for each metre of width, negative as water is taken out.
        EXPECT_NEAR(Well.Get<TFlowFacts>().QWell, Well.ChainNo == 2 ? -5 : 0, 1e-9);
    }
    ASSERT_FALSE(Sample.Model().FrostLine.empty());
    // 273.15 K is the freezing point of water, and the line may be off by 1 K.
    for (const TSvkPoint& P : Sample.Model().FrostLine)
        EXPECT_NEAR(Sample.Exact().Temperature(P), 273.15, 1);
}

TEST(QuaySample, HasConnectionsAndPilesInTheirSoil)
{
    TOpenedSample Sample(skPiles);
    const auto Connections = Sample.Items(fsHingePoint);
    ASSERT_EQ(Connections.size(), 2u);
    EXPECT_EQ(Connections[0].Class, scBeamPlateConnection);
    EXPECT_EQ(Connections[1].Class, scPlatePlateConnection);
    for (const TStructure& Connection : Connections)
        EXPECT_TRUE(Sample.Model().Structures.IsEnabled(Connection));

    const TMesh& Mesh = Sample.Model().Mesh;
    // SoilElement is a number that FindElement turns into an index. The pile's node must lie
    // inside that very element.
    for (const TStructure& Pile : Sample.Items(fsEmbeddedPile))
        EXPECT_TRUE(Mesh.Element(Mesh.FindElement(Pile.Get<TPileFacts>().SoilElement))
                        .ContainsPoint(Sample.Coord(Pile, 1)));
    // A volume pile moves with the soil, so its node must have the displacement of the closed form
    // there.
    for (const TStructure& Pile : Sample.Items(fsVolumePile))
        EXPECT_NEAR(Sample.Value(ctUz, Pile, 2), Sample.Exact().TotalDisplacement(Sample.Coord(Pile, 2)).Z,
                    1e-12);
    // The stress points of plates have their two transverse shear forces in the other order.
    for (const TStructure& Plate : Sample.Items(fsPlate)) {
        const TSampleForces Exact = Sample.Exact().Forces(*Sample.Drawn.FindStructure(fsPlate, Plate.ChainNo),
                                                          Plate.StressPointCoord(Mesh, 0));
        ASSERT_NEAR(TResultQuery(Sample.Project.ResultData(), ctPlaneStructureQ13, {.IsSmoothed = true})
                        .Value(TResultEntity::StructureStressPoint(Plate.GlobalID, 0)),
                    Exact.Q, 1e-6);
    }

    // Other programs number them so.
    constexpr int PlateLoadTest = 3;
    // Changes the loaded phase, so the items below are fetched anew and nothing from before is
    // used again.
    ASSERT_EQ(Sample.Project.SetPhase(PlateLoadTest), ceNone);
    // The structures of the mesh come first and those of the phase continue after them: with 40 in
    // the mesh, numbered 0 to 39, the first hinge gets 40.
    int Last = Sample.Model().MeshStructureCount - 1;
    // The order of these types is part of the numbering, and so is the order of the items within a
    // type.
    for (const TStructureType Type : {fsHingePoint, fsVolumePile, fsWDistLoad, fsPrediscDispl}) {
        ASSERT_FALSE(Sample.Items(Type).empty());
        for (const TStructure& Item : Sample.Items(Type))
            EXPECT_EQ(Sample.Model().NumberOf(Item), ++Last) << Type;
    }
}

TEST(HeatPipesSample, CoolsTheGroundWithThePowerOfItsPipes)
{
    TOpenedSample Sample(skHeatPipes);
    const auto Temperatures = Sample.SoilValues(ctSoilTemperatures, nspStressPoint);
    const TMesh& Mesh = Sample.Model().Mesh;
    for (int Point = 0; Point < Mesh.StressPointCount(); ++Point)
        ASSERT_NEAR(Temperatures[Point], Sample.Exact().Temperature(Mesh.StressPoint(Point).Coord()), 1);
    // Makes sure that there is cooling to compare, as a field that is the same everywhere could
    // pass the loop above.
    EXPECT_LT(std::ranges::min(Temperatures), Sample.Drawn.GroundTemperature - 4);

    const TVarmonData& Pipes = Sample.Model().VarmonData;
    // The product is 0.72 kW. The absolute value leaves open which sign stands for heat taken from
    // the ground.
    EXPECT_NEAR(std::abs(Pipes.GetEnergyGainInformation(Sample.Model().Structures).PowerGainStep), 24 * 0.030,
                0.01); // kW
    ASSERT_EQ(Pipes.HPTemp.size(), 2u);
    for (std::size_t Pipe = 0; Pipe < 2; ++Pipe)
        for (std::size_t Node = 0; Node < Pipes.HPTemp[Pipe].size(); ++Node)
            EXPECT_NEAR(Pipes.HPTemp[Pipe][Node].Grout,
                        Sample.Exact().Temperature(Mesh.Coords()[Pipes.MshHeatpipes[Pipe][Node] - 1]), 1e-9);
}
