/*
 * Writes one step of a sample calculation as named blocks: step data, multipliers, then results in
 * the soil and in the structures. Nothing is iterated here; the physical results come from a
 * closed-form solution evaluated at mesh coordinates. WriteStepFile creates one TClosedForm and
 * one TBlockWriter, hands both by reference to the methods that add blocks, and commits the writer
 * at the end. Those methods map a table position to a node or stress point, ask the closed form
 * for its value there, and write the table. 2D and 3D differ in block names, components and table
 * order. Tables are filled in parallel, so the functions passed to them may only read shared
 * state.
 */
#include "samples/files/SampleFiles.h"

#include "model/mesh/SoilElem.h"
#include "model/phases/PhaseData.h"

#include <algorithm>

namespace {
// The integer counterpart of Tabulate, with one value per index. The vector gets its full size
// first and each index is written once, so the parallel ranges need no lock. ValueAt runs on
// several threads at once and must not change anything shared.
template <typename F> std::vector<int> Integers(std::int64_t Count, const F& ValueAt)
{
    std::vector<int> Result(Count);
    ParallelFor(Count, [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Index = First; Index < End; ++Index)
            Result[Index] = ValueAt(Index);
    });
    return Result;
}
} // namespace

void TSampleFiles::WriteStepFile(int Step) const
{
    // Phase is a reference obtained from Exact, so Exact has to stay alive for as long as Phase is
    // used, which is the whole method.
    const TClosedForm Exact(Model, Step);
    const TSamplePhase& Phase = Exact.Phase();
    const int Number = Model.NumberOf(Phase);
    TBlockWriter Writer = Create(TPhaseDataList::DetermineExtensionFromStepNumber(Step), &Phase);
    Writer.Write("LXXFILE", std::array{Number});

    // Slots that are not assigned below stay zero, because the braces clear the array. The
    // position in the array is all that identifies a multiplier, so the indices must not shift.
    std::array<double, 26> Multipliers{};
    // The part of the phase that one step takes, so StepCount must not be zero. A phase of 10 days
    // in 4 steps has a share of 0.25, which puts 2.5 in slot 3; at a progress of 0.5, slot 15
    // holds 5 days.
    const double Share = 1. / Phase.StepCount;
    // Calculation type 6 swaps two pairs of multipliers: slots 6 and 24 become zero, while 7 and
    // 19 start to carry values. With 4 steps and a progress of 0.5, slot 7 is 0.0875 and slot 19
    // is 1.175; for other types these two are 0 and 1.
    const bool IsSafety = Phase.CalcType == 6;
    Multipliers[3] = Phase.Days * Share;
    Multipliers[6] = IsSafety ? 0 : Share;
    Multipliers[7] = IsSafety ? 0.35 * Share : 0;
    Multipliers[13] = Multipliers[14] = Multipliers[16] = Multipliers[18] = 1;
    Multipliers[15] = Phase.Days * Exact.Progress();
    Multipliers[19] = IsSafety ? 1 + 0.35 * Exact.Progress() : 1;
    Multipliers[24] = IsSafety ? 0 : Exact.Progress();
    Writer.Write("MULTIPN", Multipliers);
    // Each iteration has a fifth of the error of the one before.
    Writer.Write("ITERINF", Tabulate(4, toByValue, [](std::int64_t Iteration) {
                     // Ordered by value, the block starts with the four errors 0.25, 0.05, 0.01
                     // and 0.002, followed by 56 zeros for the other 14 values of the four
                     // iterations.
                     std::array<double, 15> Values{};
                     Values[0] = 0.25 * std::pow(0.2, Iteration);
                     return Values;
                 }));
    Writer.Write("CALINFO", std::array{1., 0.5, Exact.Progress()});
    if (Is3D()) {
        Writer.Write("FORCES_", std::array{0., 0., 0.});
        // Flow boundaries: node, kind and two values that nobody reads. Closed at the bottom, heads on the
        // left.
        std::vector<int> Boundary;
        // Node numbers start at 1. The bottom is tested before the left side, so the corner node
        // on both gets a single entry of kind 1 and is not listed twice. Nodes on neither side add
        // nothing, and P remains in scope in the else branch.
        for (int Node = 1; Node <= Mesh.NodeCount(); ++Node)
            if (const TSvkPoint P = Model.Local(Mesh.Coord(Node)); IsSame(P.Y, -TSampleModel::Depth))
                Boundary.insert(Boundary.end(), {Node, 1, 0, 0});
            else if (IsSame(P.X, 0))
                Boundary.insert(Boundary.end(), {Node, 2, 0, 0});
        Writer.Write("GWFBC__", Boundary);
    } else {
        Writer.Write("CALTYPE", std::array{0, 0, 0, 0, 0, 0, 0, 0, int(cmAdvanced)});
        Writer.Write("FORCEXY", std::array{0., 0.});
    }

    // From here on the helpers add their blocks to the same writer. They share Exact, so that
    // soil, structures and loads belong to the same step.
    WriteSwitches(Writer, Phase.Parts);
    WriteSoilResults(Writer, Exact);
    if (Is3D())
        WriteStructureResults3D(Writer, Exact);
    else {
        WriteStructureResults2D(Writer, Exact);
        WriteWaterLoads(Writer, Exact, true);
    }
    if (Mesh.HasStructures()) {
        // In 3D loads are written twice, first with a factor of 1 and then with the share of the
        // footing load reached in this step. In 2D only the second call is made. A footing load at
        // half of the model's full value gives a factor of 0.5.
        if (Is3D())
            WriteLoads(Writer, Phase.Parts, 1, false);
        WriteLoads(Writer, Phase.Parts, Exact.FootingLoad() / TSampleModel::FootingLoad, true);
    }
    // Commit has to remain the last call on the writer, after the blocks of all the helpers.
    Writer.Commit();
}

void TSampleFiles::WriteSoilResults(TBlockWriter& Writer, const TClosedForm& Exact) const
{
    // Table positions count from 0 and mesh nodes from 1, hence the added one.
    const auto Node = [&](std::int64_t Position) { return Mesh.Coord(int(Position) + 1); };
    // Displacement is a pointer to a member function of TClosedForm, so one lambda serves all the
    // nodal blocks. Vectors writes two components per node in 2D and three in 3D.
    const auto WriteNodes = [&](const char* Name, auto Displacement) {
        Writer.Write(Name, Vectors(Is3D(), Mesh.NodeCount(), [&](std::int64_t Position) {
                         return (Exact.*Displacement)(Node(Position));
                     }));
    };
    WriteNodes("UTOT___", &TClosedForm::TotalDisplacement);
    WriteNodes("DUTOT__", &TClosedForm::IncrementalDisplacement);
    WriteNodes("DUTOTPH", &TClosedForm::PhaseDisplacement);
    WriteNodes("UTOTPH_", &TClosedForm::TotalDisplacement); // no phase starts from zero again

    const int PerElement = Mesh.Mesh().ElementType().NrStressPoints;
    const std::int64_t Count = Mesh.StressPointCount();
    // Finds a stress point in two steps, because Mesh.Elements() lists element numbers, which need
    // not equal their positions in the list. With 12 points per element, position 30 is point 6 of
    // the third listed element; if that is element 7, the mesh index is 7 * 12 + 6 = 90. All soil
    // tables use this order, so their rows refer to the same points.
    const auto Point = [&](std::int64_t Position) {
        const int Element = Mesh.Elements()[Position / PerElement];
        return Mesh.Mesh().StressPoint(Element * PerElement + int(Position % PerElement)).Coord();
    };
    // With one value per point both table orders give the same result. The braces wrap the number
    // in an array of one element.
    const auto WriteValues = [&](const char* Name, auto Value) {
        Writer.Write(Name, Tabulate(Count, toByPlace, [&](std::int64_t Position) {
                         return std::array{(Exact.*Value)(Point(Position))};
                     }));
    };
    const auto WriteVectors = [&](const char* Name, auto Vector) {
        Writer.Write(Name, Vectors(Is3D(), Count,
                                   [&](std::int64_t Position) { return (Exact.*Vector)(Point(Position)); }));
    };

    if (Is3D()) {
        // One pass evaluates the stress tensor once per point, and ordering by value puts each
        // component in a contiguous run that can be written as a block of its own.
        const auto Stresses = Tabulate(Count, toByValue, [&](std::int64_t Position) {
            const TStressRec S = Exact.EffectiveStress(Point(Position));
            return std::array{S.Sxx, S.Syy, S.Szz, S.Sxy, S.Syz, S.Szx};
        });
        // The names must stay in the order of the components returned above, since the index alone
        // links them. With 1000 points, SIG_ZZ0 has index 2 and takes the values 2000 to 2999.
        constexpr const char* Names[] = {"SIG_XX0", "SIG_YY0", "SIG_ZZ0", "SIG_XY0", "SIG_YZ0", "SIG_ZX0"};
        for (std::size_t Index = 0; Index < std::size(Names); ++Index)
            Writer.Write(Names[Index], std::span<const double>(Stresses).subspan(Index * Count, Count));
    } else
        Writer.Write("SOILSTP", Tabulate(Count, toByValue, [&](std::int64_t Position) {
                         // In 2D the components share one block, as five runs of Count values. Sxy
                         // comes before Szz here, unlike in the 3D list, and the excess pore
                         // pressure is the last run instead of a separate block.
                         const TSvkPoint P = Point(Position);
                         const TStressRec S = Exact.EffectiveStress(P);
                         return std::array{S.Sxx, S.Syy, S.Sxy, S.Szz, Exact.ExcessPorePressure(P)};
                     }));
    if (Is3D())
        WriteValues("SIG_WP0", &TClosedForm::ExcessPorePressure);
    WriteValues("WPINIT_", &TClosedForm::SteadyPorePressureWithSuction);
    WriteValues("PHWPACT", &TClosedForm::ActivePorePressure);
    WriteValues("DSATURA", &TClosedForm::Saturation);
    WriteValues("SATEFFE", &TClosedForm::EffectiveSaturation);
    WriteValues("RELPERM", &TClosedForm::RelativePermeability);
    WriteVectors("KXKYRES", &TClosedForm::Permeability);
    WriteVectors("DARCYFL", &TClosedForm::GroundwaterFlow);
    // Two numbers per point, stiffness and cohesion side by side. The soil is chosen by height in
    // the model's local coordinates, so the mesh coordinate has to be converted first.
    Writer.Write("E__C___", Tabulate(Count, toByPlace, [&](std::int64_t Position) {
                     const TSampleSoil& Soil = Model.SoilAt(Model.Local(Point(Position)).Y);
                     return std::array{Soil.YoungsModulus, Soil.Cohesion};
                 }));

    // Points in clusters that are excavated in this phase get 0 without asking the closed form.
    // The vector is not const because the interface points are appended to it later.
    std::vector<int> Plastic = Integers(Count, [&](std::int64_t Position) {
        const int Element = Mesh.Elements()[Position / PerElement];
        return TSampleModel::IsExcavated(TSampleCluster(Mesh.Mesh().ClusterOf(Element)), Exact.Phase().Parts)
                   ? 0
                   : Exact.PlasticPoint(Point(Position));
    });
    // Four flags per point, of which only the first two can be set: the first for code 1 and the
    // second for code 2. Point 5 with code 2 fills the indices 20 to 23 with 0, 1, 0, 0. Any other
    // code leaves all four at zero. Index / 4 stays below Count, so only soil points are read.
    Writer.Write("IPLHIST", Integers(4 * Count, [&](std::int64_t Index) {
                     return int(Index % 4 < 2 && Plastic[Index / 4] == Index % 4 + 1);
                 }));
    // The interfaces' stress points follow, all elastic.
    for (const auto& Interface : Structures.Interfaces)
        Plastic.insert(Plastic.end(),
                       !Is3D()                  ? Interface.SoilNodes.size()
                       : Model.Kind == skWedges ? 9
                                                : 6,
                       0);
    // The soil points come first and the interface points after them. In 3D the number of zeros
    // added per interface has to match the points that WriteStructureResults3D creates: 6 for an
    // interface with six soil nodes, 9 for the others.
    Writer.Write("PLASGPS", Plastic);

    // Starts at zero, so a cluster without listed elements keeps a volume of 0. The absolute value
    // makes the orientation of an element irrelevant; in 2D half the determinant counts, so a
    // determinant of -3 adds 1.5.
    std::vector<double> Volumes(SampleClusterCount);
    for (const int Element : Mesh.Elements())
        Volumes[Mesh.Mesh().ClusterOf(Element)] += std::abs(Mesh.Mesh().Det(Element)) * (Is3D() ? 1 : 0.5);
    Writer.Write("V0CLUST", Volumes);
}

void TSampleFiles::WriteStructureResults2D(TBlockWriter& Writer, const TClosedForm& Exact) const
{
    const auto Nodes = TSampleStructures::NodesOf;
    const std::vector<int> Wall = Nodes(Structures.Wall), Footing = Nodes(Structures.Footing);
    // Plate tables hold the wall's nodes first and the footing's after them. PlatePoint and Plate
    // both split at the size of Wall, so they have to change together. With 10 wall nodes,
    // position 12 is the third node of the footing.
    const std::int64_t PlateNodes = std::ssize(Wall) + std::ssize(Footing);
    const auto PlatePoint = [&](std::int64_t Position) {
        return Mesh.Coord(Position < std::ssize(Wall) ? Wall[Position]
                                                      : Footing[Position - std::ssize(Wall)]);
    };
    const auto Plate = [&](std::int64_t Position) {
        const TSvkPoint P = PlatePoint(Position);
        return Position < std::ssize(Wall) ? Exact.WallForces(P) : Exact.FootingForces(P);
    };
    // The range runs from zero to the present value, as if the force had grown steadily from
    // nothing: -3 gives -3 and 0, while 5 gives 0 and 5.
    const auto Extremes = [](double Value) { return std::array{std::min(0., Value), std::max(0., Value)}; };

    Writer.Write("BEAMFST", Tabulate(PlateNodes, toByValue, [&](std::int64_t Position) {
                     // The closed form returns M, Q, N, but the block wants M, N, Q. The binding
                     // goes by position, so its names must follow the order of the members.
                     const auto [M, Q, N] = Plate(Position);
                     return std::array{M, N, Q};
                 }));
    Writer.Write("BMFORMX", Tabulate(PlateNodes, toByPlace, [&](std::int64_t Position) {
                     const auto [M, Q, N] = Plate(Position);
                     const auto OfM = Extremes(M), OfN = Extremes(N), OfQ = Extremes(Q);
                     // Pairs of minimum and maximum for M, N and Q; the fourth pair stays zero.
                     return std::array{OfM[0], OfM[1], OfN[0], OfN[1], OfQ[0], OfQ[1], 0., 0.};
                 }));
    Writer.Write("ROTTOT_", Tabulate(PlateNodes, toByPlace, [&](std::int64_t Position) {
                     // In 2D a rotation has only its component about the Z axis.
                     return std::array{Exact.TotalRotation(PlatePoint(Position)).Z};
                 }));
    Writer.Write("DROTTOT", Tabulate(PlateNodes, toByPlace, [&](std::int64_t Position) {
                     return std::array{Exact.IncrementalRotation(PlatePoint(Position)).Z};
                 }));

    const std::vector<int> Grout = Nodes(Structures.Geogrid);
    const auto GroutForce = [&](std::int64_t Position) {
        return Exact.GroutForce(Mesh.Coord(Grout[Position]));
    };
    Writer.Write("GEOTEXF", Tabulate(std::ssize(Grout), toByValue, [&](std::int64_t Position) {
                     return std::array{GroutForce(Position), 0.};
                 }));
    Writer.Write("GTFORMX", Tabulate(std::ssize(Grout), toByPlace, [&](std::int64_t Position) {
                     // The force stands in the place of the maximum with a fixed minimum of zero,
                     // so the pair is in order only as long as the force is not negative.
                     return std::array{0., GroutForce(Position), 0., 0.};
                 }));

    Writer.Write("LINEFOR", Tabulate(std::ssize(Structures.Anchors), toByValue, [&](std::int64_t Anchor) {
                     // The force on the first end, which pulls towards the second one when it is tension.
                     const auto [From, To] = Structures.Anchors[Anchor];
                     const TSvkPoint Force =
                         -Exact.AnchorForce() * (Mesh.Coord(To) - Mesh.Coord(From)).Normalized();
                     return std::array{Force.X, Force.Y, 0., 0.};
                 }));
    // AnchorForce takes no place, so all anchors get the same pair; the same goes for the struts.
    Writer.Write("FLFORMX", Tabulate(std::ssize(Structures.Anchors), toByPlace,
                                     [&](std::int64_t) { return Extremes(Exact.AnchorForce()); }));
    Writer.Write("ANCHRFO", std::vector(Structures.Struts.size(), Exact.StrutForce()));
    Writer.Write("ANFORMX", Tabulate(std::ssize(Structures.Struts), toByPlace,
                                     [&](std::int64_t) { return Extremes(Exact.StrutForce()); }));

    // Interfaces: tractions of the soil on the wall.
    std::vector<int> Interface;
    // Joins the soil nodes of all interfaces into one list. The three interface blocks below walk
    // through it in the same order, and in 2D PLASGPS has one entry per node of it.
    for (const auto& Element : Structures.Interfaces)
        Interface.insert(Interface.end(), Element.SoilNodes.begin(), Element.SoilNodes.end());
    const auto InterfacePoint = [&](std::int64_t Position) { return Mesh.Coord(Interface[Position]); };
    Writer.Write("INTSTPR", Tabulate(std::ssize(Interface), toByValue, [&](std::int64_t Position) {
                     const auto [Normal, Up, Along] = Exact.WallTraction(InterfacePoint(Position));
                     // The order of the block differs from that of the traction. Along is left out
                     // in 2D, and the third run holds the pore pressure.
                     return std::array{Up, Normal, Exact.ExcessPorePressure(InterfacePoint(Position))};
                 }));
    Writer.Write("WP_INTE", Tabulate(std::ssize(Interface), toByPlace, [&](std::int64_t Position) {
                     return std::array{Exact.SteadyPorePressureWithSuction(InterfacePoint(Position))};
                 }));
    Writer.Write("SATEFFI", Tabulate(std::ssize(Interface), toByPlace, [&](std::int64_t Position) {
                     return std::array{Exact.EffectiveSaturation(InterfacePoint(Position))};
                 }));
}

void TSampleFiles::WriteStructureResults3D(TBlockWriter& Writer, const TClosedForm& Exact) const
{
    if (!Mesh.HasStructures())
        return;
    using TForces = TClosedForm::TWallForces;
    // N11, N22, Q12, Q13, Q23, M11, M22, M12: bent about the second axis only.
    const auto PlateForces = [](const TForces& F) {
        // M22 is a fifth of M11: a moment of 50 comes with 10 about the other axis.
        return std::array{F.N, 0., 0., F.Q, 0., F.M, 0.2 * F.M, 0.};
    };
    // Makes eight forces per node for a list of elements. ForcesAt selects the wall's or the
    // footing's formula.
    const auto OfNodes = [&](const std::vector<TSampleStructures::TElement>& Elements, auto ForcesAt) {
        const std::vector<int> Nodes = TSampleStructures::NodesOf(Elements);
        return Tabulate(std::ssize(Nodes), toByPlace, [&](std::int64_t Position) {
            return PlateForces((Exact.*ForcesAt)(Mesh.Coord(Nodes[Position])));
        });
    };
    TRawVector<double> Plates = OfNodes(Structures.Wall, &TClosedForm::WallForces);
    std::vector<TSampleStructures::TElement> PlateElements = Structures.Wall;
    // For wedges the wall has a block of its own. The exchange hands its values over and leaves
    // Plates empty, and PlateElements is cleared with it, so that FSPLATF and the rotations then
    // describe the footing alone. In the other case the wall stays in front of the footing in both
    // lists.
    if (Model.Kind == skWedges) {
        Writer.Write("FSWALLF", std::exchange(Plates, {}));
        PlateElements.clear();
    }
    const auto Footing = OfNodes(Structures.Footing, &TClosedForm::FootingForces);
    Plates.insert(Plates.end(), Footing.begin(), Footing.end());
    PlateElements.insert(PlateElements.end(), Structures.Footing.begin(), Structures.Footing.end());
    Writer.Write("FSPLATF", Plates);
    const auto Rotations = [&](auto RotationAt) {
        // Three components for each of eight slots make 24 numbers per element. Slots beyond an
        // element's own nodes stay zero, and an element must not have more than eight nodes. Node
        // 3 of element 2 starts at 48 + 9 = 57.
        std::vector<double> Result(24 * PlateElements.size()); // room for eight nodes each
        for (std::size_t Element = 0; Element < PlateElements.size(); ++Element)
            for (std::size_t Node = 0; Node < PlateElements[Element].Nodes.size(); ++Node) {
                const TSvkPoint R = (Exact.*RotationAt)(Mesh.Coord(PlateElements[Element].Nodes[Node]));
                std::ranges::copy(std::array{R.X, R.Y, R.Z}, Result.begin() + 24 * Element + 3 * Node);
            }
        return Result;
    };
    Writer.Write("ROTTOT_", Rotations(&TClosedForm::TotalRotation));
    Writer.Write("DROTTOT", Rotations(&TClosedForm::IncrementalRotation));

    // N, Qy, Qz, M22, M33 of the walers: pressed by the anchors.
    Writer.Write("FSBEAMF", Tabulate(3 * std::ssize(Structures.Walers), toByPlace, [&](std::int64_t) {
                     return std::array{-0.1 * Exact.AnchorForce(), 0., 0., 0.4 * Exact.AnchorForce(), 0.};
                 }));
    Writer.Write("GTFOR__", Tabulate(3 * std::ssize(Structures.Geogrid), toByPlace, [&](std::int64_t) {
                     return std::array{Exact.MatForce(), Exact.MatForce(), 0.};
                 }));
    Writer.Write("LINEFOR", std::vector(Structures.Anchors.size(), Exact.AnchorForce()));
    Writer.Write("FSSUP1F", std::vector(Structures.Struts.size(), Exact.StrutForce()));

    // Interfaces have tractions at their nodes, and stresses at points of their own.
    std::vector<TSvkPoint> Nodes, Points;
    for (const auto& Interface : Structures.Interfaces) {
        const auto Corner = [&](int Index) { return Mesh.Coord(Interface.SoilNodes[Index]); };
        for (const int Node : Interface.SoilNodes)
            Nodes.push_back(Mesh.Coord(Node));
        const TSvkPoint Origin = Corner(0), U = Corner(1) - Origin;
        // Six soil nodes mean a triangle, with its second edge towards corner 2. Otherwise corner
        // 2 lies opposite the origin, so the second edge runs to corner 3. The points are placed
        // from the corners alone, which presumes straight edges and, for four corners, a
        // parallelogram.
        if (Interface.SoilNodes.size() == 6) {
            constexpr double A = 0.091576213509771, B = 0.816847572980459, C = 0.10810301816807,
                             D = 0.445948490915965;
            constexpr double Places[][2] = {{A, B}, {A, A}, {B, A}, {C, D}, {D, C}, {D, D}};
            for (const auto& [Xi, Eta] : Places)
                Points.push_back(Origin + Xi * U + Eta * (Corner(2) - Origin));
        } else {
            constexpr double Places[] = {0.112701665379258, 0.5, 0.887298334620742};
            for (const double Eta : Places)
                for (const double Xi : Places)
                    Points.push_back(Origin + Xi * U + Eta * (Corner(3) - Origin));
        }
    }
    // Six values per node, of which the first three stay zero. The traction follows as normal,
    // along, up, an order that differs from the 2D block.
    Writer.Write("FSINTFF", Tabulate(std::ssize(Nodes), toByPlace, [&](std::int64_t Node) {
                     const auto [Normal, Up, Along] = Exact.WallTraction(Nodes[Node]);
                     return std::array{0., 0., 0., Normal, Along, Up};
                 }));
    // Writes one value for each of the interfaces' own points. All five blocks below read the same
    // list, so a row means the same point in each of them.
    const auto WritePoints = [&](const char* Name, auto ValueAt) {
        Writer.Write(Name, Tabulate(std::ssize(Points), toByPlace,
                                    [&](std::int64_t Point) { return std::array{ValueAt(Points[Point])}; }));
    };
    using TPoint = const TSvkPoint&;
    WritePoints("SATEFFI", [&](TPoint P) { return Exact.EffectiveSaturation(P); });
    WritePoints("WP_INTE", [&](TPoint P) { return Exact.SteadyPorePressureWithSuction(P); });
    WritePoints("SIGIEX0", [&](TPoint P) { return Exact.ExcessPorePressure(P); });
    WritePoints("SIGIN00", [&](TPoint P) { return Exact.WallTraction(P).Normal; });
    WritePoints("SIGIS10", [&](TPoint P) { return Exact.WallTraction(P).Up; });
    WritePoints("SIGIS20", [&](TPoint P) { return Exact.WallTraction(P).Along; });
}
