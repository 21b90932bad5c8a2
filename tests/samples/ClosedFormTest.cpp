/*
 * Checks the closed-form solutions for consistency with themselves and with elementary mechanics,
 * without a mesh or a loaded project. A TSampleModel describes the drawing of one kind, and a
 * TClosedForm made from it gives the exact fields of one step. The tests then compare fields that
 * depend on each other: strains with slopes of displacement, shear with slopes of moments, totals
 * with increments, rates with changes in time, and stresses with the weight above. Points from
 * Places go through Model.Global first, because the axes differ between kinds.
 */
#include "samples/ClosedForm.h"

#include <gtest/gtest.h>

namespace {
// X, V, B: in the sand, near the slip circle, under the footing, in the clay.
constexpr TSvkPoint Places[] = {{10, -15, 3}, {31, -13.5, 11}, {13, -2, 14}, {25, -7, 12}};
} // namespace

TEST(ClosedForm, StrainsAreTheDerivativesOfDisplacements)
{
    for (const TSampleKindInfo& Info : SampleKinds) {
        const TSampleModel Model(Info.Kind);
        const TClosedForm Exact(Model, Model.LastStep());
        for (const TSvkPoint& Local : Places) {
            SCOPED_TRACE(testing::Message() << Info.Name << " at " << Local.X << ", " << Local.Y);
            TSvkPoint P = Model.Global(Local);
            // The Z of the table only serves the 3D kinds. A plane model is evaluated at Z = 0.
            if (!Model.Is3D())
                P.Z = 0;
            // A central difference of all three displacement components along one axis. Its error
            // shrinks with the square of H, to the order of 1e-8 times the third derivative, which
            // suits the tolerances below.
            const auto Derivative = [&](const TSvkPoint& Axis) {
                constexpr double H = 1e-4;
                return 1 / (2 * H) *
                       (Exact.TotalDisplacement(P + H * Axis) - Exact.TotalDisplacement(P - H * Axis));
            };
            // In X.Y the first letter is the direction of the step and the second the displacement
            // component, so it is the change of the Y displacement along X.
            const TSvkPoint X = Derivative(TSvkPoint::UnitX()), Y = Derivative(TSvkPoint::UnitY()),
                            Z = Derivative(TSvkPoint::UnitZ());
            const TStrainRec E = Exact.TotalStrain(P);
            EXPECT_NEAR(E.Exx, X.X, 1e-8);
            EXPECT_NEAR(E.Eyy, Y.Y, 1e-8);
            // Around the axis of symmetry nothing varies along Z, and the hoop strain is the
            // radial displacement over the radius. The point must not lie on the axis; the Places
            // have a local X of 10 or more.
            EXPECT_NEAR(E.Ezz, Model.IsAxisymmetric() ? Exact.TotalDisplacement(P).X / P.X : Z.Z, 1e-8);
            // The G components are engineering shear strains, the full sum of the two slopes and
            // not half of it.
            EXPECT_NEAR(E.Gxy, X.Y + Y.X, 1e-8);
            EXPECT_NEAR(E.Gyz, Y.Z + Z.Y, 1e-8);
            EXPECT_NEAR(E.Gzx, Z.X + X.Z, 1e-8);
            const TSvkPoint Rotation = Exact.TotalRotation(P);
            // Half the curl of the displacements. A small turn w about Z gives X.Y = w and Y.X =
            // -w, hence a rotation of w and no Gxy.
            EXPECT_NEAR(Rotation.X, (Y.Z - Z.Y) / 2, 1e-8);
            EXPECT_NEAR(Rotation.Y, (Z.X - X.Z) / 2, 1e-8);
            EXPECT_NEAR(Rotation.Z, (X.Y - Y.X) / 2, 1e-8);
        }
    }
}

// Along the first axis Q is the derivative of M, and in a surface that of the twist across it adds to it.
TEST(ClosedForm, ShearForcesAreTheDerivativesOfMoments)
{
    for (const TSampleKindInfo& Info : SampleKinds) {
        const TSampleModel Model(Info.Kind);
        const TClosedForm Exact(Model, Model.LastStep());
        // Items without forces are passed over, and so are those whose ends coincide, as they give
        // no direction to differentiate along.
        for (const TDrawnStructure& Drawn : Model.Structures) {
            // The shear force of a round slab also balances its hoop moment.
            if (!Drawn.Forces || Drawn.From == Drawn.To || Drawn.Name == std::string("Base slab"))
                continue;
            // The shares keep away from both ends, so that a step to either side of the point
            // stays on the structure.
            for (const double Share : {0.2, 0.45, 0.7}) {
                const TSvkPoint Local = Drawn.From + Share * (Drawn.To - Drawn.From);
                TSvkPoint P = Model.Global(Local),
                          First = (Model.Global(Drawn.To) - Model.Global(Drawn.From));
                // Stays at its default for lines, which the Twist term below takes as having no
                // second axis.
                TSvkPoint Second;
                if (Drawn.IsRing) { // on its straight leg
                    // The straight line between the ends does not follow a ring, so the point is
                    // set above To: a share of 0.2 puts it a fifth of the tunnel radius higher.
                    // The first axis then runs down the leg.
                    P = Drawn.To + TSvkPoint{0, Share * Model.TunnelRadius, 0};
                    First = {0, -1, 0};
                } else if (Drawn.IsSurface()) {
                    // For a wall M is differentiated along global Y, for other surfaces along the
                    // first of their own axes.
                    First = Drawn.Type == fsWall ? TSvkPoint::UnitY() : Model.AxesOf(Drawn)[0];
                    Second = Model.AxesOf(Drawn)[1];
                }
                const auto Derivative = [&](double TSampleForces::*Force, const TSvkPoint& Axis) {
                    constexpr double H = 1e-4;
                    // First may be as long as the whole structure. Without normalising, a slope of
                    // 3 along a 10 m beam would come out as 30.
                    const TSvkPoint Step = H * Axis.Normalized();
                    return (Exact.Forces(Drawn, P + Step).*Force - Exact.Forces(Drawn, P - Step).*Force) /
                           (2 * H);
                };
                const double Twist = Second == TSvkPoint() ? 0 : Derivative(&TSampleForces::Twist, Second);
                EXPECT_NEAR(Exact.Forces(Drawn, P).Q, Derivative(&TSampleForces::M, First) + Twist, 1e-4)
                    << Info.Name << ", " << Drawn.Name << " at " << Share;
            }
        }
    }
}

TEST(ClosedForm, DisplacementsAddUpFromStepToStep)
{
    const TSampleModel Model(skBlock);
    const TSvkPoint P = Model.Global(Places[2]);
    for (int Step = 1; Step <= Model.LastStep(); ++Step) {
        const TClosedForm Exact(Model, Step);
        const TSamplePhase& Phase = Exact.Phase();
        // Phase displacements count from the last step of the parent phase, which is not always
        // the phase just before in the list.
        const TSvkPoint Start = TClosedForm(Model, Model.Phases[Phase.Parent].LastStep).TotalDisplacement(P);
        // The first step of a phase follows the parent's last step. Step - 1 could belong to
        // another branch of phases there.
        const TSvkPoint Before =
            Step == Phase.FirstStep ? Start : TClosedForm(Model, Step - 1).TotalDisplacement(P);
        EXPECT_EQ(Exact.TotalDisplacement(P), Start + Exact.PhaseDisplacement(P)) << Step;
        EXPECT_EQ(Exact.TotalDisplacement(P), Before + Exact.IncrementalDisplacement(P)) << Step;
    }
}

TEST(ClosedForm, StressesCarryTheWeightOfTheGround)
{
    for (const TSampleKind Kind : {skFooting, skSlope, skBlock, skWedges}) {
        const TSampleModel Model(Kind);
        // 4 m at 17, 8 m at 17 and 4 m at 20.5 kN/m3 above, and 12 m of water.
        const TClosedForm Start(Model, 0);
        const TSvkPoint P = Model.Global({10, -16, Kind == skBlock || Kind == skWedges ? 5. : 0});
        const TStressRec S = Start.EffectiveStress(P);
        // 4 x 17 + 8 x 17 + 4 x 20.5 = 286 in total, less 12 x 10 = 120 of water, leaves 166 kN/m2
        // on the grains. Compression is negative.
        EXPECT_NEAR(Model.IsZUp() ? S.Szz : S.Syy, -(286 - 120), 1e-9);
        EXPECT_NEAR(Start.SteadyPorePressureWithSuction(P), -120, 1e-9);
        // The footing presses with its load, which the water under it takes in part until it has drained.
        const int Loaded = Model.Phases[5].LastStep, Drained = Model.Phases[6].LastStep;
        const double Middle = (Model.FootingX()[0] + Model.FootingX()[1]) / 2;
        const auto Vertical = [&](int Step, double V) {
            const TSvkPoint Q = Model.Global({Middle, V, Model.Is3D() ? 12. : 0});
            const TStressRec T = TClosedForm(Model, Step).EffectiveStress(Q);
            return Model.IsZUp() ? T.Szz : T.Syy;
        };
        EXPECT_NEAR(Vertical(Loaded, 0), -TSampleModel::FootingLoad, 5);
        // Less means more compression here: if the loaded value is -100, the drained one must be
        // below -105, as excess water pressure has passed to the grains.
        EXPECT_LT(Vertical(Drained, -6), Vertical(Loaded, -6) - 5);
    }
}

TEST(ClosedForm, VelocitiesAndAccelerationsAreRatesInTime)
{
    for (const TSampleKind Kind : {skTunnel, skPiles}) {
        // A copy that may be changed: its last phase is cut into 10000 steps, so that a difference
        // over one step comes close to a derivative. No later phase has step numbers that could
        // clash.
        TSampleModel Model(Kind);
        TSamplePhase& Phase = Model.Phases.back();
        Phase.StepCount = 10000;
        // LastStep has to follow StepCount: a first step of 20 gives 10019. The closed forms are
        // made after this change.
        Phase.LastStep = Phase.FirstStep + Phase.StepCount - 1;
        const double Interval = Phase.Seconds / Phase.StepCount;
        const TSvkPoint P = Model.Global(Places[2]);
        const TClosedForm Now(Model, Phase.FirstStep + 3000), Next(Model, Phase.FirstStep + 3001);
        const auto ExpectRate = [&](const TSvkPoint& Change, const TSvkPoint& Rate) {
            // The error is measured against the size of the rate, at 1 percent. The comparison is
            // strict, so a rate of zero would fail.
            EXPECT_LT(TSvkPoint::Distance(1 / Interval * Change, Rate), 0.01 * Rate.GetLength()) << Kind;
        };
        // The increment of the next step is the movement from Now to Next, so over the interval it
        // approaches the velocity at Now.
        ExpectRate(Next.IncrementalDisplacement(P), Now.Velocity(P));
        ExpectRate(Next.Velocity(P) - Now.Velocity(P), Now.Acceleration(P));
    }
}

TEST(ClosedForm, ClayConsolidatesEverMoreSlowlyAndDrainsToItsBorders)
{
    const TSampleModel Model(skTank);
    const TSamplePhase& Phase = Model.Phases.back();
    const TSvkPoint Middle{2, -8, 0};
    const double Start = TClosedForm(Model, Phase.FirstStep - 1).ExcessPorePressure(Middle);
    // Pressure is negative. With a start near zero the decay below would hold trivially.
    ASSERT_LT(Start, -15);
    for (int Step = Phase.FirstStep; Step <= Phase.LastStep; ++Step) {
        const TClosedForm Exact(Model, Step);
        // A tenth is left after 400 days and about 0.32 after 200, so a start of -20 becomes -2
        // and -6.3.
        EXPECT_NEAR(Exact.ExcessPorePressure(Middle), Start * std::pow(0.1, Exact.TotalDays() / 400), 1e-9);
        // The two points lie 3.5 m above and below the middle, and water leaves upwards at the one
        // and downwards at the other.
        EXPECT_GT(Exact.GroundwaterFlow({2, -4.5, 0}).Y, 0);
        EXPECT_LT(Exact.GroundwaterFlow({2, -11.5, 0}).Y, 0);
    }
}
