/*
 * Builds the quay project: soil, the pier, the structures with formulas for their forces, and five
 * phases after the initial one. The helpers at the top return structures that carry a function,
 * called later with a TClosedForm and a point, which gives the forces there. These functions all
 * scale with LoadFactor, so slabs, beams, piles and mattress grow and shake together. DrawQuay
 * lets DrawWallAndCuts fill the model first and then appends to the same lists. The parts named in
 * a phase tie it to the structures that bear the same part.
 */
#include "samples/kinds/Kinds.h"

#include "samples/SampleMaterials.h"

#include <numbers>

// A quay wall in a dredged harbour. Behind it a crane stands on a platform, which rests on four embedded
// piles and a round concrete pier (a volume pile); an approach slab and a tie beam are hinged to the
// platform.

namespace {
// The static loads grow with their phase; the crane then shakes them by a fifth.
double LoadFactor(const TClosedForm& Exact)
{
    // The weights of the two shares add up to 1, so the loads passed to Slab, Beam and Pile are
    // the full static ones. With the footing at 1 and no load yet the factor is 0.3: the
    // platform's 60 counts as 18. The oscillation comes on top and can take the factor above 1.
    return 0.3 * Exact.Share(spFooting) + 0.7 * Exact.Share(spLoad) + 0.2 * Exact.Oscillation();
}

// A rectangle on supports along its edges under a sine-shaped load.
TDrawnStructure Slab(const char* Name, const TSvkPoint& From, const TSvkPoint& To, double Load)
{
    // Captured by copy, since the function is kept in the structure and runs long after From and
    // To, which are references here, have gone.
    const auto Forces = [=](const TClosedForm& Exact, const TSvkPoint& Global) -> TSampleForces {
        constexpr double Nu = 0.2;
        // From and To are local points but the place comes in global coordinates. It must be
        // converted before the corner is taken off, or the sine waves would not vanish at the
        // edges.
        const TSvkPoint P = Exact.Model().Local(Global) - From;
        // One half wave per side. To must lie beyond From in both X and Z: a side of zero length
        // would divide by zero.
        const double A = std::numbers::pi / (To.X - From.X), B = std::numbers::pi / (To.Z - From.Z);
        // The series solution for a plate, cut to its first term. Shear and moments come from the
        // same deflection, so the slopes of Q and Q2 add up to the load. For the platform, 12 by
        // 12, A and B are 0.262 and Waves is 0.137; under the full 60 Size is about 3190 and M in
        // the middle about -263.
        const double Waves = A * A + B * B, Size = Load * LoadFactor(Exact) / (Waves * Waves);
        const double SinX = std::sin(A * P.X), CosX = std::cos(A * P.X), SinB = std::sin(B * P.Z),
                     CosB = std::cos(B * P.Z);
        // N, N2 and Shear derive from one stress function and so balance in the plane without any
        // load there. Changing one of them alone would break that. In the middle of the platform B
        // * B is half of Waves, so N is 60 / 5 / 2 = 6.
        const double Membrane = Load * LoadFactor(Exact) / (5 * Waves);
        return {.N = Membrane * B * B * SinX * SinB,
                .Q = -Size * A * Waves * CosX * SinB,
                .M = -Size * (A * A + Nu * B * B) * SinX * SinB,
                .N2 = Membrane * A * A * SinX * SinB,
                .Q2 = -Size * B * Waves * SinX * CosB,
                .M2 = -Size * (Nu * A * A + B * B) * SinX * SinB,
                .Shear = Membrane * A * B * CosX * CosB,
                .Twist = Size * (1 - Nu) * A * B * CosX * CosB};
    };
    return {.Type = fsPlate,
            .Name = Name,
            .Part = spFooting,
            .From = From,
            .To = To,
            .Material = FootingMaterial,
            .Forces = Forces};
}

// The bending follows from the distance to From, so the direction of the beam doesn't matter. N is
// constant along it and scales with the same factor: the tie beam's 180 is 54 while the factor is
// 0.3. Bending about the second axis is simply a quarter of that about the first.
TDrawnStructure Beam(const char* Name, TSamplePart Part, const TSvkPoint& From, const TSvkPoint& To,
                     double Load, double N)
{
    const auto Forces = [=](const TClosedForm& Exact, const TSvkPoint& P) -> TSampleForces {
        const TSampleForces Span = SimpleSpanForces(TSvkPoint::Distance(From, To), Load * LoadFactor(Exact),
                                                    TSvkPoint::Distance(From, Exact.Model().Local(P)));
        return {
            .N = N * LoadFactor(Exact), .Q = Span.Q, .M = Span.M, .Q2 = 0.25 * Span.Q, .M2 = 0.25 * Span.M};
    };
    return {.Type = fsBeam, .Name = Name, .Part = Part, .From = From, .To = To, .Forces = Forces};
}

// Serves volume piles and embedded piles alike. The head moments are fractions of the axial load,
// so they grow with it. The second one depends on the row: a head at Z = 8 gets -0.01 of the load
// and one at Z = 16 gets 0.03, which for pile 1 with 700 is -7 and for pile 2 with 750 is 22.5.
TDrawnStructure Pile(TStructureType Type, const char* Name, const TSvkPoint& Head, const TSvkPoint& Foot,
                     double Load)
{
    const auto Forces = [=](const TClosedForm& Exact, const TSvkPoint& P) {
        const double Now = Load * LoadFactor(Exact);
        return PileForces(Head, Foot, Exact.Model().Local(P), Now, 0.08 * Now, 0.005 * (Head.Z - 10) * Now);
    };
    return {.Type = Type, .Name = Name, .Part = spPiles, .From = Head, .To = Foot, .Forces = Forces};
}

// Linear, so that the values at three stress points define it everywhere.
TSampleForces MattressForces(const TClosedForm& Exact, const TSvkPoint& Global)
{
    // Between the mattress's edges at X = 6 and X = 12, N runs from 5 to 8 and N2 from 4.2 to 5.4
    // at a factor of 1. Shear changes sign at Z = 12, the middle, and reaches 0.6 at the edges.
    const TSvkPoint P = Exact.Model().Local(Global);
    const double Factor = LoadFactor(Exact);
    return {
        .N = Factor * (2 + 0.5 * P.X), .N2 = Factor * (3 + 0.2 * P.X), .Shear = Factor * 0.1 * (P.Z - 12)};
}
} // namespace

void DrawQuay(TSampleModel& Model)
{
    Model.Title = "Crane platform on a quay";
    Model.RecordsHistory = true;
    Model.Slip = 0.03;
    Model.SoilSets[2].Model = smvHSSmall;
    Model.SoilSets[2].CapShape = 1.5629;
    // Comes after the three sets of the site and so has index 3, which the pier's cluster uses as
    // its soil. A set inserted before it would shift that index.
    Model.SoilSets.push_back({"Concrete", "#B4B4B4", 0, 24, 24, 3e7, 0.2, 0, 0, 0, smvLinearElastic});
    DrawWallAndCuts(Model);
    // The outline is 3 wide in X and FromB to ToB is 3 as well, both centred on X = 18 and Z = 12.
    // That is the axis of the volume pile "Pier" below; the two have to move together, as do their
    // lower ends at -12.
    Model.Clusters.push_back({.Name = "Pier",
                              .Soil = 3,
                              .Outline = {{16.5, -12, 0}, {19.5, -12, 0}, {19.5, 0, 0}, {16.5, 0, 0}},
                              .PouredBy = spPiles,
                              .FromB = 10.5,
                              .ToB = 13.5,
                              .IsRound = true});

    // Shared so that things stay aligned: the cargo covers just the platform, and the crane stands
    // in its middle, (12 + 24) / 2 = 18 and (6 + 18) / 2 = 12, right above the pier.
    const TSvkPoint PlatformFrom{12, 0, 6}, PlatformTo{24, 0, 18}, Crane{18, 0, 12}, TestPlate{3, 0, 12};
    // The approach slab ends at X = 12 and the tie beam starts at X = 24, the two edges of the
    // platform, so the hinges have a common line or point to sit on.
    TDrawnStructure Platform = Slab("Platform", PlatformFrom, PlatformTo, 60),
                    Approach = Slab("Approach slab", {6, 0, 6}, {12, 0, 18}, 20),
                    Tie = Beam("Tie beam", spFooting, {24, 0, 12}, {28, 0, 12}, 8, 180),
                    Pier = Pile(fsVolumePile, "Pier", {18, 0, 12}, {18, -12, 12}, 2400),
                    TestPier = Pile(fsVolumePile, "Test pier", {9, 0, 12}, {9, -12, 12}, 600);
    Platform.RefinesMesh = true;
    // The hinge refers to the platform by its name. This and the changes around it must come
    // before the insertion below, which copies the structures.
    Approach.HingedTo = Tie.HingedTo = Platform.Name;
    Pier.Material = TestPier.Material = 4;
    TestPier.Part = spPrescribedDisplacement; // only while the plate is tested
    // Used twice, as the displacement prescribed at the plate and as the size of the trough in the
    // test phase, so that the ground follows the plate.
    constexpr double TestSettlement = 0.005;
    // Appended, so that what DrawWallAndCuts has drawn stays. The vertical dynamic loads of cargo
    // and crane are a fifth of the static ones, 8 of 40 and 180 of 900, which matches the 0.2 in
    // LoadFactor; change them together.
    Model.Structures.insert(Model.Structures.end(),
                            {Platform,
                             Approach,
                             Beam("Capping beam", spWall, {28, 0, 0}, {28, 0, Model.Breadth}, 1.5, -40),
                             Tie,
                             Pier,
                             TestPier,
                             Pile(fsEmbeddedPile, "Pile 1", {14, 0, 8}, {14, -16, 8}, 700),
                             Pile(fsEmbeddedPile, "Pile 2", {14, 0, 16}, {14, -16, 16}, 750),
                             Pile(fsEmbeddedPile, "Raking pile 1", {22, 0, 8}, {26, -16, 7}, 850),
                             Pile(fsEmbeddedPile, "Raking pile 2", {22, 0, 16}, {26, -16, 17}, 900),
                             {.Type = fsGeoGrid,
                              .Name = "Mattress",
                              .Part = spFooting,
                              .From = {6, -4, 6},
                              .To = {12, -4, 18},
                              .Forces = MattressForces},
                             {.Type = fsDistLoad,
                              .Name = "Cargo",
                              .Part = spLoad,
                              .From = PlatformFrom,
                              .To = PlatformTo,
                              .Vector = {0, -40, 0},
                              .DynamicLoad = {0, -8, 0}},
                             {.Type = fsLineLoad,
                              .Name = "Bollard pull",
                              .Part = spLoad,
                              .From = {28, 0, 6},
                              .To = {28, 0, 18},
                              .Vector = {15, 3, 0},
                              .DynamicLoad = {3, 0, 0}},
                             {.Type = fsPointLoad,
                              .Name = "Crane",
                              .Part = spLoad,
                              .From = Crane,
                              .To = Crane,
                              .Vector = {40, -900, 25},
                              .DynamicLoad = {0, -180, 0}},
                             {.Type = fsPrediscDispl,
                              .Name = "Test plate",
                              .Part = spPrescribedDisplacement,
                              .From = TestPlate,
                              .To = TestPlate,
                              .Vector = {0, -TestSettlement, 0}},
                             // Together they take what flows through the sand towards the harbour.
                             {.Type = fsWell,
                              .Name = "Relief well",
                              .Part = spWell,
                              .From = {24, -12, 6},
                              .To = {24, -20, 6},
                              .Discharge = -80,
                              .Head = -5},
                             {.Type = fsDrain,
                              .Name = "Collector",
                              .Part = spDrain,
                              .From = {24, -8, 0},
                              .To = {24, -8, Model.Breadth},
                              .Discharge = -0.3,
                              .Head = -5},
                             {.Type = fsSurfaceDrain,
                              .Name = "Drainage blanket",
                              .Part = spDrain,
                              .From = {24, -4, 0},
                              .To = {28, -4, Model.Breadth},
                              .Discharge = -0.1,
                              .Head = -4}});

    const TSampleLevel Dredged{0, -8, 28, 30}, Harbour{-4, -5, 12, 24};
    // Each set contains the one before, so nothing that has been built disappears in a later phase
    // that uses the larger set.
    const TSampleParts Wall{spWall, spFirstCut, spSecondCut, spWater, spWell, spDrain},
        Built = Wall | TSampleParts{spPiles, spFooting}, Loaded = Built | TSampleParts{spLoad};
    // Parents are indexes into the phases, with the initial one at 0. The crane phase continues
    // from phase 2, not from the plate test, which is thus a side branch: the test's settlement
    // isn't part of what follows.
    Model.Phases.insert(Model.Phases.end(),
                        {{.Name = "Wall and dredging",
                          .Parent = 0,
                          .StepCount = 2,
                          .Parts = Wall,
                          .Movements = {{smkTrough, -0.03, 48, 0, 14}, {smkBulge, 0.02, 28, 0, 9}},
                          .WallMoment = 160},
                         {.Name = "Piles and platform",
                          .Parent = 1,
                          .Parts = Built,
                          .Movements = {{smkTrough, 0.004, 16, 0, 9}}},
                         {.Name = "Plate load test",
                          .Parent = 2,
                          .Parts = Built | TSampleParts{spPrescribedDisplacement},
                          .Movements = {{smkTrough, TestSettlement, TestPlate.X, 0, 3, 0, true}}},
                         {.Name = "Crane and cargo",
                          .Parent = 2,
                          .StepCount = 2,
                          .Parts = Loaded,
                          .Movements = {{smkTrough, 0.014, 19, 0, 8, 0.001, true}},
                          .WallMoment = 30},
                         {.Name = "Crane swings",
                          .Parent = 4,
                          .CalcType = TSamplePhase::Dynamic,
                          .StepCount = 6,
                          .Seconds = 0.4,
                          .Parts = Loaded,
                          .Movements = {{smkTrough, 0.002, 19, 0, 8, 0.0003, true}},
                          .WallMoment = 6}});
    // Skips the initial phase, which keeps its own ground and water. It must run after the
    // insertion, both to reach the new phases and because a span taken earlier could point to
    // memory the vector has given up.
    for (TSamplePhase& Phase : std::span(Model.Phases).subspan(1)) {
        Phase.Ground = Dredged;
        Phase.Water = Harbour;
    }
}
