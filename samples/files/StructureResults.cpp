/*
 * Writes the forces, rotations and tractions of structures from the closed-form solution. The 2D
 * and 3D methods receive a history of steps: its last entry supplies the current values, and the
 * whole of it the extremes. Structures lists the places for each kind of structure; Now and
 * Envelope turn a choice of forces into a function of such a place, and Tabulate runs it over the
 * list. Piles have helpers of their own, and interface tractions are written from a single step.
 */
#include "samples/Lining.h"
#include "samples/files/SampleFiles.h"

namespace {
using TPlace = TSampleStructures::TPlace;

// Turns a choice of a structure's forces into a function of the place: in one step, or its extremes over
// many.
template <typename F> auto Now(const TClosedForm& Exact, F Choose)
{
    // The step is held by reference and the choice by value, so the result must not outlive the
    // step. The place's RoughFactor multiplies every chosen force, whether Choose returns a number
    // or an array.
    return [&Exact, Choose](const TPlace& Place) {
        return Scaled(Place.RoughFactor, Choose(Exact.Forces(*Place.Drawn, Place.P)));
    };
}
template <typename F> auto Envelope(const std::vector<TClosedForm>& History, F Choose)
{
    // Applies Now to each step before comparing, so the extremes contain the same factor as the
    // current values. Each force yields a minimum and a maximum: N of 10, -5 and 20 over three
    // steps gives -5 and 20. Choose has to return an array, since Extremes takes its size from the
    // type.
    return [&History, Choose](const TPlace& Place) {
        return Extremes(History, [&](const TClosedForm& Step) { return Now(Step, Choose)(Place); });
    };
}

using TForces = const TSampleForces&;
// An array of one element rather than a plain number, because Envelope needs a type with a fixed
// size.
constexpr auto AxialForce = [](TForces F) { return std::array{F.N}; };
// The order of these arrays is the order in the blocks. EPILFOR also relies on there being four
// values.
constexpr auto LineForces2D = [](TForces F) { return std::array{F.M, F.N, F.Q, F.N2}; };
constexpr auto LineForces3D = [](TForces F) { return std::array{F.N, F.Q2, F.Q, F.M, F.M2}; };
constexpr auto PlateForces3D = [](TForces F) {
    return std::array{F.N, F.N2, F.Shear, F.Q, F.Q2, F.M, F.M2, F.Twist};
};
} // namespace

void TSampleFiles::WriteStructureResults2D(TBlockWriter& Writer, const THistory& History) const
{
    // The history must hold at least one step, and the step being written must be the last, as
    // back() on an empty list is undefined.
    const TClosedForm& Exact = History.back();

    const auto Plates = Structures.NodePlaces(fsPlate2D);
    Writer.Write("BEAMFST", Tabulate(Plates,
                                     Now(Exact,
                                         [](TForces F) {
                                             return std::array{F.M, F.N, F.Q};
                                         }),
                                     toByValue));
    Writer.Write("BMFORMX", Tabulate(Plates, Envelope(History, LineForces2D)));
    // N2 gets a block of its own only in axisymmetric models; BMFORMX carries its extremes in both
    // cases.
    if (Model.IsAxisymmetric())
        Writer.Write("HOOP_BM", Tabulate(Plates, Now(Exact, [](TForces F) { return F.N2; })));
    Writer.Write("ROTTOT_",
                 Tabulate(Plates, [&](const TPlace& Place) { return Exact.TotalRotation(Place.P).Z; }));
    Writer.Write("DROTTOT",
                 Tabulate(Plates, [&](const TPlace& Place) { return Exact.IncrementalRotation(Place.P).Z; }));
    // The wall may be absent or not a ring. The null test has to come first, since IsRing is read
    // through the pointer.
    if (const TDrawnStructure* Lining = Structures.Wall; Lining && Lining->IsRing) {
        Writer.Write("ROTSPRM", std::array{Exact.Forces(*Lining, TunnelCrown(Model)).M});
        // The lost part of the tunnel's area, in percent: so far, and in the end.
        constexpr double Contraction = 0.4;
        // With a share of 0.5 this writes 0.2 and 0.4.
        Writer.Write("CONTRAC", std::array{Contraction * Exact.Share(Lining->Part), Contraction});
    }

    const auto Grids = Structures.NodePlaces(fsGeoGrid2D);
    const auto GridForces = [](TForces F) { return std::array{F.N, F.N2}; };
    Writer.Write("GEOTEXF", Tabulate(Grids, Now(Exact, GridForces), toByValue));
    Writer.Write("GTFORMX", Tabulate(Grids, Envelope(History, GridForces)));

    const auto Anchors = Structures.ChainsOf(fsNodeToNodeAnchor);
    // An anchor is evaluated at its first end only, and that value stands for its whole length.
    const auto Head = [](const TChain* Anchor) { return TPlace{Anchor->Drawn, Anchor->Coords[0]}; };
    Writer.Write("LINEFOR", Tabulate(
                                Anchors,
                                [&](const TChain* Anchor) {
                                    // The forces on both ends; tension pulls the first away from the second.
                                    const TSvkPoint Force =
                                        Now(Exact, AxialForce)(Head(Anchor))[0] *
                                        (Anchor->Coords[0] - Anchor->Coords[1]).Normalized();
                                    // Both ends carry the same force in opposite directions. With
                                    // N = 100, a first end at (0, 0) and a second at (3, 4), the
                                    // values are -60, -80, 60 and 80. Ordering by value then
                                    // groups all first X components, and so on.
                                    return std::array{Force.X, Force.Y, -Force.X, -Force.Y};
                                },
                                toByValue));
    Writer.Write("FLFORMX", Tabulate(Anchors, [&](const TChain* Anchor) {
                     return Envelope(History, AxialForce)(Head(Anchor));
                 }));
    const auto Struts = Structures.NodePlaces(fsFixedAnchor);
    Writer.Write("ANCHRFO", Tabulate(Struts, Now(Exact, AxialForce)));
    Writer.Write("ANFORMX", Tabulate(Struts, Envelope(History, AxialForce)));

    const auto Piles = Structures.NodePlaces(fsEmbeddedPileRow);
    // Without pile rows none of the blocks below are written. Blocks for other structures have to
    // come before this return.
    if (Piles.empty())
        return;
    Writer.Write("EPILSIG", Tabulate(Piles, Now(Exact, [](TForces F) {
                                         return std::array{F.Skin.X, F.Skin.Y};
                                     })));
    Writer.Write("EPILFOR", Tabulate(Piles, [&](const TPlace& Place) {
                     // Left uninitialised because the two copies fill it completely: four current
                     // forces in 0 to 3, then four pairs of minimum and maximum in 4 to 11.
                     std::array<double, 12> Values;
                     std::ranges::copy(Now(Exact, LineForces2D)(Place), Values.begin());
                     std::ranges::copy(Envelope(History, LineForces2D)(Place), Values.begin() + 4);
                     return Values;
                 }));
    Writer.Write("EMBTMAX", Tabulate(Piles, Now(Exact, [](TForces F) { return F.MaxSkin; })));
    WritePileFeet(Writer, Exact);
}

void TSampleFiles::WriteStructureResults3D(TBlockWriter& Writer, const THistory& History) const
{
    const TClosedForm& Exact = History.back();

    if (const auto Walls = Structures.NodePlaces(fsWall); !Walls.empty())
        Writer.Write("FSWALLF", Tabulate(Walls, Now(Exact, PlateForces3D)));
    // Plates are listed twice, at nodes and at stress points. The two lists are not
    // interchangeable: forces at nodes and rotations use the first, BMFOR__ and BMFORMX the
    // second.
    const auto Plates = Structures.NodePlaces(fsPlate), PlatePoints = Structures.StressPointPlaces(fsPlate);
    Writer.Write("FSPLATF", Tabulate(Plates, Now(Exact, PlateForces3D)));
    // At stress points the two transverse shear forces change places.
    Writer.Write("BMFOR__", Tabulate(PlatePoints, Now(Exact, [](TForces F) {
                                         return std::array{F.N, F.N2, F.Shear, F.Q2, F.Q, F.M, F.M2, F.Twist};
                                     })));
    Writer.Write("BMFORMX", Tabulate(PlatePoints, Envelope(History, PlateForces3D)));
    const auto Rotations = [&](auto RotationAt) {
        // Every element has room for eight nodes.
        return Vectors(true, std::ssize(Plates) / 6 * 8, [&](std::int64_t Slot) {
            // Plates has six places per element, while the block has eight slots. Slot 19 is node
            // 3 of element 2 and reads Plates[15]; slot 22 would be node 6 and gets a default
            // point. The size divides by 6 before multiplying by 8, so 12 places give 16 slots.
            return Slot % 8 < 6 ? (Exact.*RotationAt)(Plates[Slot / 8 * 6 + Slot % 8].P) : TSvkPoint();
        });
    };
    Writer.Write("ROTTOT_", Rotations(&TClosedForm::TotalRotation));
    Writer.Write("DROTTOT", Rotations(&TClosedForm::IncrementalRotation));

    Writer.Write("FSBEAMF", Tabulate(Structures.NodePlaces(fsBeam), Now(Exact, LineForces3D)));
    Writer.Write("GTFOR__", Tabulate(Structures.StressPointPlaces(fsGeoGrid), Now(Exact, [](TForces F) {
                                         return std::array{F.N, F.N2, F.Shear};
                                     })));
    Writer.Write("LINEFOR", Tabulate(Structures.ChainsOf(fsNodeToNodeAnchor), [&](const TChain* Anchor) {
                     // In 3D an anchor has a single axial force and no direction. It is taken
                     // straight from the closed form, without the factor that Now applies.
                     return Exact.Forces(*Anchor->Drawn, Anchor->Coords[0]).N;
                 }));
    Writer.Write("FSSUP1F", Tabulate(Structures.NodePlaces(fsPointSupport), Now(Exact, AxialForce)));
    WritePileResults3D(Writer, Exact);
}

void TSampleFiles::WritePileResults3D(TBlockWriter& Writer, const TClosedForm& Exact) const
{
    if (const auto Piles = Structures.NodePlaces(fsEmbeddedPile); !Piles.empty()) {
        Writer.Write("FSEPILF", Tabulate(Piles, Now(Exact, LineForces3D)));
        Writer.Write("TEMBED_", Tabulate(Piles, Now(Exact, [](TForces F) { return Components(F.Skin); })));
        Writer.Write("UEMBED_", Tabulate(Piles, [&](const TPlace& Place) {
                         // The slip is a fixed part of the total displacement, resolved along the
                         // three axes of the drawn pile by inner products, so the values are in
                         // the pile's own directions.
                         const TSvkPoint Slip = Model.Slip * Exact.TotalDisplacement(Place.P);
                         const auto [First, Second, Third] = Model.AxesOf(*Place.Drawn);
                         return std::array{TSvkPoint::InProd(Slip, First), TSvkPoint::InProd(Slip, Second),
                                           TSvkPoint::InProd(Slip, Third)};
                     }));
        WritePileFeet(Writer, Exact);
    }

    // Volume piles are the kernel's summary of a concrete cluster: they exist in step files only.
    std::vector<int> Counts{0}, Materials;
    std::vector<TPlace> Nodes;
    auto Piles = Structures.ChainsOf(fsVolumePile);
    // Sorts a local copy of the list, leaving Structures as it is. Piles with the same X may end
    // up in either order, because this sort is not stable.
    std::ranges::sort(Piles, {}, [](const TChain* Pile) { return Pile->Drawn->From.X; }); // as it finds them
    for (const TChain* Pile : Piles)
        if (Exact.Phase().Parts.Has(Pile->Drawn->Part)) {
            ++Counts[0];
            // The first entry counts the active piles, and one negative element count per pile
            // follows. Two piles of 3 and 4 elements give 2, -3, -4. Counts, Materials and Nodes
            // grow in the same pass and so keep the same pile order.
            Counts.push_back(-Pile->ElementCount());
            Materials.push_back(Pile->Drawn->Material);
            Append(Nodes, Structures.NodePlaces(*Pile));
        }
    if (Nodes.empty())
        return;
    Writer.Write("FSVPILC", Counts);
    Writer.Write("FSVPILM", Materials);
    // The name FSVPILC is used a second time, now for the coordinates of the nodes; the integer
    // counts go first.
    Writer.Write("FSVPILC", Tabulate(Nodes, [](const TPlace& Place) { return Components(Place.P); }));
    Writer.Write("FSVPILF", Tabulate(Nodes, Now(Exact, LineForces3D)));
    Writer.Write("FSVPILU", Vectors(true, 3 * std::ssize(Nodes), [&](std::int64_t Position) {
                     constexpr std::array Displacements{&TClosedForm::TotalDisplacement,
                                                        &TClosedForm::IncrementalDisplacement,
                                                        &TClosedForm::PhaseDisplacement};
                     // Three vectors per node: total, incremental and phase displacement. Position
                     // 7 is the incremental displacement of node 2, and a node takes nine numbers
                     // in all.
                     return (Exact.*Displacements[Position % 3])(Nodes[Position / 3].P);
                 }));
}

void TSampleFiles::WritePileFeet(TBlockWriter& Writer, const TClosedForm& Exact) const
{
    std::vector<int> Nodes;
    std::vector<double> Forces;
    for (const TChain* Pile : Structures.ChainsOf(Is3D() ? fsEmbeddedPile : fsEmbeddedPileRow)) {
        // The foot is the last point of the chain, so Coords and Nodes must both run from head to
        // foot.
        const TSampleForces Foot = Exact.Forces(*Pile->Drawn, Pile->Coords.back());
        Nodes.push_back(Pile->Nodes.back());
        Append(Forces, Is3D() ? std::vector{Foot.N, Foot.Q, Foot.Q2} : std::vector{Foot.N});
    }
    Writer.Write("FOOTFOR", Nodes);
    // In 2D the forces reuse the name of the node numbers, one force per pile. In 3D they have
    // their own block with three forces per pile. Both lists follow the same order of piles.
    Writer.Write(Is3D() ? "FSEPFOF" : "FOOTFOR", Forces);
}

// Tractions of the soil on the wall. In 3D they stand at the nodes and again at stress points.
void TSampleFiles::WriteInterfaceResults(TBlockWriter& Writer, const TClosedForm& Exact) const
{
    const std::vector<TPlace> Points = Structures.InterfaceStressPoints();
    // Multiplies whatever is evaluated by the place's RoughFactor, pore pressures and saturation
    // included. Tabulate returns a table of its own, so a temporary list of places may be passed
    // in.
    const auto Values = [&](const std::vector<TPlace>& Places, const auto& ValuesAt,
                            TTableOrder Order = toByPlace) {
        return Tabulate(
            Places, [&](const TPlace& Place) { return Scaled(Place.RoughFactor, ValuesAt(Place.P)); }, Order);
    };
    using TPoint = const TSvkPoint&;
    Writer.Write("WP_INTE", Values(Points, [&](TPoint P) { return Exact.SteadyPorePressureWithSuction(P); }));
    Writer.Write("SATEFFI", Values(Points, [&](TPoint P) { return Exact.EffectiveSaturation(P); }));
    if (!Is3D()) {
        Writer.Write("INTSTPR",
                     Values(
                         Points,
                         [&](TPoint P) {
                             const TClosedForm::TTraction Traction = Exact.WallTraction(P);
                             return std::array{Traction.Up, Traction.Normal, Exact.ExcessPorePressure(P)};
                         },
                         toByValue));
        // The remaining blocks are for 3D, where the tractions are split into one block per
        // component.
        return;
    }
    // The only block here that uses the interface nodes; the others use the stress points. Three
    // zeros precede the traction.
    Writer.Write("FSINTFF", Values(Structures.InterfaceNodes(), [&](TPoint P) {
                     const TClosedForm::TTraction Traction = Exact.WallTraction(P);
                     return std::array{0., 0., 0., Traction.Normal, Traction.Along, Traction.Up};
                 }));
    Writer.Write("SIGIEX0", Values(Points, [&](TPoint P) { return Exact.ExcessPorePressure(P); }));
    Writer.Write("SIGIN00", Values(Points, [&](TPoint P) { return Exact.WallTraction(P).Normal; }));
    Writer.Write("SIGIS10", Values(Points, [&](TPoint P) { return Exact.WallTraction(P).Up; }));
    Writer.Write("SIGIS20", Values(Points, [&](TPoint P) { return Exact.WallTraction(P).Along; }));
}
