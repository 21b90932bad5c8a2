/*
 * Writes the files of the groundwater-flow program from the closed-form solution. WriteFlowFiles
 * goes through the phases for their switches, materials and boundaries, then through the steps for
 * their results, and ends with the table of times. Conditions depend on the parts and the water
 * level of a phase, results on a TClosedForm made for the step.
 */
#include "samples/files/SampleFiles.h"

// The groundwater-flow program keeps a water file per phase, a flow file per step, and the times of all
// steps.

void TSampleFiles::WriteFlowFiles() const
{
    for (const TSamplePhase& Phase : Model.Phases)
        WriteFlowConditions(Phase);
    for (int Step = 0; Step <= Model.HighestStep(); ++Step)
        WriteFlowStep(Step);

    TBlockWriter Writer = Create(".KG");
    // Step 0 has a record too, hence the one more than the highest step. The time is the ninth of
    // ten doubles; the others stay 0.
    Writer.Write("STEPSD_", Tabulate(Model.HighestStep() + 1, toByPlace, [&](std::int64_t Step) {
                     std::array<double, 10> Record{};
                     Record[8] = TClosedForm(Model, int(Step)).TotalDays();
                     return Record;
                 }));
    Writer.Commit();
}

void TSampleFiles::WriteFlowConditions(const TSamplePhase& Phase) const
{
    // A switch and a material per soil element, then per interface element.
    std::vector<int> Switches, Soils, InterfaceSoils;
    for (const int Element : Mesh.Elements()) {
        const TDrawnCluster& Cluster = Model.Clusters[Mesh.Mesh().ClusterOf(Element)];
        // Soil elements are switched with 1 and -1, interfaces below with 1 and 0.
        Switches.push_back(Cluster.Exists(Phase.Parts) ? 1 : -1);
        Soils.push_back(Model.NumberOfSoil(Cluster.SoilIn(Phase.Parts)));
    }
    for (const TSampleStructures::TInterface& Interface : Structures.Interfaces) {
        const TDrawnCluster& Cluster = Model.Clusters[Interface.Cluster];
        // An interface works only while both the wall and the soil cluster beside it are there.
        // Structures.Wall must be set whenever there are interfaces.
        Switches.push_back(Phase.Parts.Has(Structures.Wall->Part) && Cluster.Exists(Phase.Parts));
        InterfaceSoils.push_back(Model.NumberOfSoil(Cluster.SoilIn(Phase.Parts)));
    }
    TBlockWriter Writer = Create(PhaseExtension('W', Phase), &Phase);
    Writer.Write("ELEMSWT", Switches);
    Writer.Write("SOILSET", Soils);
    Writer.Write("INTFSET", InterfaceSoils);
    WriteFlowBoundaries(Writer, Phase.Water);
    Writer.Commit();
}

// A number of values to skip, then element sides, with a -1 behind each boundary; the doubles stand beside
// the integers. Heads have nothing to skip.
void TSampleFiles::WriteFlowBoundaries(TBlockWriter& Writer, const TSampleLevel& Water) const
{
    constexpr double Rain = 0.002; // m/day
    constexpr const char* Names[] = {"BCSEEPA", "BCCLOSE", "BCWHEAD", "BCINFIL", "BCWFLUX"};
    // Kind is both the place in Names and the value compared with Condition, so the order of Names
    // has to follow that of the conditions.
    for (int Kind = 0; Kind < std::ssize(Names); ++Kind) {
        std::vector<int> Nodes;
        for (const TDrawnBoundary& Boundary : Model.Boundaries)
            if (Boundary.Condition == Kind) {
                Append(Nodes, SidesAlong({Boundary.From, Boundary.To}));
                Nodes.push_back(-1);
            }
        if (Nodes.empty())
            continue;
        // If the sides gave nodes 5, 6, 7, a head would store 5, 6, 7, -1 and another kind 0, 5,
        // 6, 7, -1.
        if (Kind != TDrawnBoundary::Head)
            Nodes.insert(Nodes.begin(), 0);
        Writer.Write(Names[Kind], Nodes);
        // One double goes with each entry of Nodes, markers included, to keep both blocks the same
        // length. The test for Node > 0 keeps a -1 from being looked up as a node; such an entry
        // gets the rain value as a filler.
        if (Kind >= TDrawnBoundary::Head)
            Writer.Write(Names[Kind], Tabulate(Nodes, [&](int Node) {
                             return Kind == TDrawnBoundary::Head && Node > 0 ? Water.At(Mesh.Coord(Node).X)
                                                                             : Rain;
                         }));
    }
}

void TSampleFiles::WriteGroundwaterFlow(TBlockWriter& Writer, const TClosedForm& Exact) const
{
    Writer.Write("DARCYFL", Vectors(Is3D(), Mesh.StressPointCount(), [&](std::int64_t Position) {
                     return RoughFactorAt(Position) * Exact.GroundwaterFlow(StressPointAt(Position));
                 }));
}

void TSampleFiles::WriteFlowStep(int Step) const
{
    const TClosedForm Exact(Model, Step);
    const std::int64_t Count = Mesh.StressPointCount();
    // The width is a minimum: step 7 gives .N07 and step 123 gives .N123.
    TBlockWriter Writer = Create(QString::asprintf(".N%02d", Step), &Exact.Phase());
    Writer.Write("WCONFIL", std::array{Model.NumberOf(Exact.Phase())});
    Writer.Write("ITERCAL", std::array{4});
    // A step of 2 days that ends at day 10 is stored as 8 and 10.
    Writer.Write("ITERCAL", std::array{Exact.TotalDays() - Exact.StepDays(), Exact.TotalDays(), 0.002});
    WriteGroundwaterFlow(Writer, Exact);
    Writer.Write("DSATURA", Tabulate(Count, toByPlace, [&](std::int64_t Position) {
                     return Exact.Saturation(StressPointAt(Position));
                 }));
    // This is the level reached at the end of the phase, the same for its earlier steps.
    WriteWaterLevel(Writer, Exact.Phase().Water);
    Writer.Commit();
}
