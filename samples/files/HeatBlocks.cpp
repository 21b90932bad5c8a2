/*
 * Writes the heat blocks of a phase and of a step into files that the caller has opened. Settings
 * depend on the heat pipes alone, and results on whether the model has a Cooling function. In 2D
 * the results lie at stress points and along structures; in 3D they lie at element nodes and along
 * the pipes.
 */
#include "samples/files/SampleFiles.h"

namespace {
// The brine enters this much colder than the grout, and warms on its way down and up again.
constexpr double InletGap = 5, OutletGap = 2; // K
} // namespace

void TSampleFiles::WriteHeatSettings(TBlockWriter& Writer, const TSamplePhase& Phase) const
{
    const auto Pipes = Structures.ChainsOf(fsHeatpipe);
    if (Pipes.empty())
        return;
    // The leading 0 fills the place of chain number 0, so that Switches[1] belongs to the first
    // pipe.
    std::vector<int> Switches{0}; // by chain number
    for (const TChain* Pipe : Pipes)
        Switches.push_back(Phase.Parts.Has(Pipe->Drawn->Part));
    Writer.Write("HTPPHAS", Switches);
    Writer.Write("BCENTAB", std::array{1.});
    Writer.Write("TEMPBC_", std::array{double(Phase.Days > 0), 1., 1.});
    // Duration, temperatures of the surface and at the inlet, activity of the pump, and whether the inlet
    // follows.
    Writer.Write("STEPCFG", Tabulate(Phase.StepCount, toByPlace, [&](std::int64_t Step) {
                     // Step counts from 0 within the phase: with FirstStep 4 and three steps, the
                     // closed form is asked for 4, 5 and 6.
                     const TClosedForm Exact(Model, Phase.FirstStep + int(Step));
                     // The pump follows the first pipe. At 0 the inlet has the temperature of the
                     // ground where that pipe begins; at 1 it is InletGap colder.
                     const double Activity = Switches[1];
                     return std::array{Exact.StepDays(), Model.GroundTemperature,
                                       Exact.Temperature(Pipes[0]->Coords[0]) - Activity * InletGap, Activity,
                                       1.};
                 }));
}

void TSampleFiles::WriteHeatResults(TBlockWriter& Writer, const TClosedForm& Exact) const
{
    if (!Model.Cooling)
        return;
    // Used as a condition in 2D and as a factor of 0 or 1 in 3D, where the blocks are also written
    // without cooling.
    const bool IsCooled = Exact.Phase().Parts.Has(spCooling);
    if (!Is3D()) {
        if (!IsCooled)
            return;
        const std::int64_t Count = Mesh.StressPointCount();
        Writer.Write("ACTIVET", Tabulate(Count, toByPlace, [&](std::int64_t Position) {
                         return Exact.Temperature(StressPointAt(Position));
                     }));
        for (const auto& Block :
             {std::pair{"FOURIER", &TClosedForm::HeatFlux}, {"VAPOFLX", &TClosedForm::VapourFlux}})
            Writer.Write(Block.first, Vectors(false, Count, [&](std::int64_t Position) {
                             return RoughFactorAt(Position) * (Exact.*Block.second)(StressPointAt(Position));
                         }));
        for (const auto& [Type, Temperatures, Flows] : {std::tuple{fsPlate2D, "THPL__T", "THPL_QT"},
                                                        {fsGeoGrid2D, "THTX__T", "THTX_QT"},
                                                        {fsNodeToNodeAnchor, "THNN__T", "THNN_QT"}}) {
            const auto Nodes = Structures.NodePlaces(Type);
            Writer.Write(Temperatures,
                         Tabulate(Nodes, [&](const TPlace& Place) { return Exact.Temperature(Place.P); }));
            Writer.Write(Flows, Tabulate(Nodes, [&](const TPlace& Place) { // along the structure
                             // The part of the flux along the line, positive from From to To: a
                             // flux of (3, 4, 0) on a line straight down gives -4. Kinds with Z up
                             // are all 3D, so the drawn ends need no change of axes here.
                             return TSvkPoint::InProd(Exact.HeatFlux(Place.P),
                                                      (Place.Drawn->To - Place.Drawn->From).Normalized());
                         }));
        }
        return;
    }

    const int PerElement = Mesh.Mesh().ElementType().NrNodes;
    Writer.Write(
        "HTTEMPN", Tabulate(std::ssize(Mesh.Elements()) * PerElement, toByPlace, [&](std::int64_t Position) {
            // Values stand element by element, so a shared node is repeated. With 15 nodes per
            // element, position 32 is the node at place 2 of the element at place 2, both counted
            // from 0.
            const int Node =
                Mesh.Mesh().ElementNodes(Mesh.Elements()[Position / PerElement])[Position % PerElement];
            return Exact.Temperature(Mesh.Mesh().Coords()[Node]);
        }));
    const auto Pipes = Structures.ChainsOf(fsHeatpipe);
    std::vector<double> Temperatures;
    // Two pipes of 5 points therefore give 5 + 4 = 9 records.
    for (const TChain* Pipe : Pipes)
        // The last record of one pipe is also the first of the next.
        for (const TSvkPoint& P : std::span(Pipe->Coords).subspan(Pipe == Pipes[0] ? 0 : 1)) {
            // 0 at the ground level and 1 at the lower end, whichever way the pipe was drawn. That
            // end must not lie at level 0.
            const double Depth = Model.Local(P).Y / std::min(Pipe->Drawn->From.Y, Pipe->Drawn->To.Y);
            const double Grout = Exact.Temperature(P), AtFoot = (InletGap + OutletGap) / 2;
            // Both flows meet at the foot with a gap of 3.5. At a quarter of the depth the gaps
            // are 4.625 on the way down and 2.375 on the way up. Without cooling, the three values
            // are equal.
            Append(Temperatures, std::array{Grout - IsCooled * std::lerp(InletGap, AtFoot, Depth),
                                            Grout - IsCooled * std::lerp(OutletGap, AtFoot, Depth), Grout});
        }
    Writer.Write("HTHPTMP", Temperatures);
    // One value per pipe, growing evenly with its length and the time: a discharge of 2 over 10 m
    // and 3 days gives 60000. It is called once with the days of the phase and once with those of
    // the step.
    const auto Joules = [&](double Days) {
        return Tabulate(Pipes, [&](const TChain* Pipe) {
            return 1000 * Pipe->Drawn->Discharge * TSvkPoint::Distance(Pipe->Drawn->From, Pipe->Drawn->To) *
                   Days;
        });
    };
    Writer.Write("HTPHENG", Joules(Exact.PhaseDays()));
    Writer.Write("HTSTENG", Joules(Exact.StepDays()));
    Writer.Write("STEPTIM", std::array{Exact.StepDays()});
}
