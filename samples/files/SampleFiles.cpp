/*
 * Writes one step of a sample project as a sequence of named blocks, with numbers that come from a
 * closed-form solution instead of a calculation. WriteStepFile builds the history of states up to
 * the step, takes the last one as the current state, and hands either that state or the whole
 * history to the block writers. Each of them adds to the same writer, so the order of the calls is
 * the order of the blocks. The writer starts with a header that depends on program, dimension and
 * phase, and is committed after its last block.
 */
#include "samples/files/SampleFiles.h"

#include "model/phases/PhaseData.h"
#include "storage/project/ProjectTypes.h"

#include <QFile>

#include <map>

namespace {
// An updated mesh goes before the kind of calculation: a consolidation phase with one gives UPDA,
// not CONS. Kinds without a case of their own, such as Safety, come out as PLAS.
const char* CalculationKeyword(const TSamplePhase& Phase)
{
    if (Phase.IsUpdatedMesh)
        return "UPDA";
    switch (Phase.CalcType) {
    case TSamplePhase::K0:
        return "MENU";
    case TSamplePhase::Consolidation:
        return "CONS";
    case TSamplePhase::Dynamic:
        return "DYNA";
    case TSamplePhase::SteadyFlow:
    case TSamplePhase::TransientFlow:
        return "GWAT";
    default:
        return "PLAS";
    }
}

// Places that are not set here stay zero. Amounts per step are the phase's total divided by
// StepCount, which must not be zero; totals follow Progress. In a safety phase of 10 steps, place
// 7 holds 0.35 * 0.1 = 0.035, and place 19 reaches 1.35 when Progress is 1.
std::array<double, 26> MultipliersOf(const TClosedForm& Exact, double LargestExcessPressure)
{
    const TSamplePhase& Phase = Exact.Phase();
    const double Share = 1. / Phase.StepCount;
    const bool IsSafety = Phase.CalcType == TSamplePhase::Safety, IsStaged = !IsSafety && !Phase.IsDynamic();
    std::array<double, 26> Result{};
    Result[3] = Exact.StepDays();
    Result[5] = Phase.Seconds * Share;
    Result[6] = IsStaged ? Share : 0;
    Result[7] = IsSafety ? 0.35 * Share : 0;
    Result[11] = LargestExcessPressure;
    Result[12] = Result[21] = Exact.Share(spPrescribedDisplacement) * (Phase.IsDynamic() ? 0 : 1);
    Result[13] = Result[14] = Result[16] = Result[18] = 1;
    Result[15] = Exact.TotalDays();
    Result[17] = Phase.Seconds * Exact.Progress();
    Result[19] = IsSafety ? 1 + 0.35 * Exact.Progress() : 1;
    Result[24] = IsStaged ? Exact.Progress() : 0;
    return Result;
}

// What it takes to move the soil as prescribed: the phase's stresses under the line or the test plate.
TSvkPoint PrescribingForce(const TClosedForm& Exact)
{
    const TSampleModel& Model = Exact.Model();
    const TDrawnStructure* Drawn = Model.FindStructure(fsPrediscDispl, 1);
    // A line or plate that is not part of this phase gives no force. The test for null has to come
    // first, since Drawn is dereferenced right after it.
    if (!Drawn || !Exact.Phase().Parts.Has(Drawn->Part))
        return {};
    const TSvkPoint P = Model.Global(TSvkPoint::Average(Drawn->From, Drawn->To));
    // Only the change since the parent phase ended counts, so the same point is also evaluated at
    // the parent's last step. Parent serves as an index here, so a phase that has this part needs
    // a valid one.
    const TStressRec Now = Exact.EffectiveStress(P),
                     Start =
                         TClosedForm(Model, Model.Phases[Exact.Phase().Parent].LastStep).EffectiveStress(P);
    constexpr double PlateArea = 4;
    if (Model.Is3D())
        return {0, 0, PlateArea * (Now.Szz - Start.Szz)};
    // Sxy and Syy act on a horizontal plane, so the line is taken as horizontal. If Syy changes by
    // -10 over a length of 2, the force in Y is +20.
    return -TSvkPoint::Distance(Drawn->From, Drawn->To) *
           TSvkPoint{Now.Sxy - Start.Sxy, Now.Syy - Start.Syy, 0};
}
} // namespace

// Both program names take 12 characters, so the keyword starts at the same offset in every header.
// The padding then puts the kernel text at offset 23 in 3D and 39 in 2D. Without a phase, a
// default-constructed one supplies the keyword.
TBlockWriter TSampleFiles::Create(const QString& Extension, const TSamplePhase* Phase) const
{
    // What the program reads of it: program, version, kind of calculation and version of the kernel.
    const QByteArray Header = QByteArray(IsFlowProgram ? "SORVIK7.20  " : "SORVIK 9.10 ")
                                  .append(CalculationKeyword(Phase ? *Phase : TSamplePhase()))
                                  .leftJustified(Is3D() ? 23 : 39) +
                              "Kernel 9.10.1\r\n";
    return TBlockWriter(Stem + Extension, Header, false);
}

void TSampleFiles::WriteText(const QString& Extension, const QByteArray& Text) const
{
    QFile File(Stem + Extension);
    // A buffered write may fail only when it is flushed, so the count and the flush are both
    // tested. The file is not opened in text mode, which keeps line endings as they are in Text.
    if (!File.open(QIODevice::WriteOnly) || File.write(Text) != Text.size() || !File.flush())
        throw EProjectDir(File.fileName() + ": " + File.errorString());
}

QString TSampleFiles::PhaseExtension(char Letter, const TSamplePhase& Phase) const
{
    // Two digits are the minimum, not the limit: phase 123 with letter L gives ".L123".
    return QString::asprintf(".%c%02d", Letter, Model.NumberOf(Phase));
}

// What the ground below does to the nodes at the bottom.
void TSampleFiles::WriteReactions(TBlockWriter& Writer, const TClosedForm& Exact) const
{
    // Integration weights along a side of 2, 3 or 5 nodes; each set adds up to 1. A count other
    // than 2 or 3 is treated as 5.
    const std::vector<double> Weights = Mesh.NodesPerLine() == 2 ? std::vector{1. / 2, 1. / 2}
                                        : Mesh.NodesPerLine() == 3
                                            ? std::vector{1. / 6, 4. / 6, 1. / 6}
                                            : std::vector{7. / 90, 32. / 90, 12. / 90, 32. / 90, 7. / 90};
    const std::vector<int> Sides = SidesAlong({{0, -Model.Depth, 0}, {Model.Width, -Model.Depth, 0}});
    std::map<int, TSvkPoint> Forces;
    for (std::size_t First = 0; First < Sides.size(); First += Weights.size()) {
        const double Length = Mesh.Coord(Sides[First + Weights.size() - 1]).X - Mesh.Coord(Sides[First]).X;
        for (std::size_t Local = 0; Local < Weights.size(); ++Local) {
            const int Node = Sides[First + Local];
            const TStressRec S = Exact.EffectiveStress(Mesh.Coord(Node));
            const double Water = Exact.ActivePorePressure(Mesh.Coord(Node));
            // Adding up in the map joins the two shares of a corner that is listed for both of its
            // sides. With three nodes, a length of 2 and Syy + Water = -60, the middle node gets
            // 80 and each end 20, so a corner between two such sides gets 40.
            Forces[Node] -= Weights[Local] * Length * TSvkPoint{S.Sxy, S.Syy + Water, 0};
        }
    }
    const std::vector<std::pair<int, TSvkPoint>> Records(Forces.begin(), Forces.end());
    Writer.Write("BFORCES", Tabulate(Records, [](const auto& Record) { return Record.first; }));
    Writer.Write("BFORCES", Tabulate(Records, [](const auto& Record) {
                     return std::array{Record.second.X, Record.second.Y};
                 }));
}

void TSampleFiles::WriteStepFile(int Step) const
{
    // Exact refers to an element of History, which therefore has to stay alive and unchanged until
    // the last block is written.
    const THistory History = TClosedForm(Model, Step).History();
    const TClosedForm& Exact = History.back();
    const TSamplePhase& Phase = Exact.Phase();
    TBlockWriter Writer = Create(TPhaseDataList::DetermineExtensionFromStepNumber(Step), &Phase);
    Writer.Write("LXXFILE", std::array{Model.NumberOf(Phase)});
    if (HasOlderBlocks)
        Writer.Write("SITGWNS", std::array{Model.NumberOf(Phase)}); // the water file
    else
        Writer.Write("64BVERS", std::array{1});
    if (HasOlderBlocks && !Is3D()) {
        Writer.Write("NXXFILE", std::array{Step});
        TBlockWriter Flow = Create(QString::asprintf(".N%02d", Step), &Phase);
        WriteGroundwaterFlow(Flow, Exact);
        Flow.Commit();
    } else
        WriteGroundwaterFlow(Writer, Exact);
    // Each iteration has a fifth of the error of the one before. Then come its number, the plastic and the
    // inaccurate points of soil, apex, interfaces and tension, and the cap and hardening points.
    const int Iterations = Mesh.Roughness() == 0 ? 4 : 4 + int(Mesh.Roughness() + 5 * Step) % 13;
    // A smooth mesh takes 4 iterations, a rough one 4 to 16: roughness 0.5 at step 3 gives 4 + 15
    // % 13 = 6. Left falls to 0, so the last iteration has no inaccurate points. The three places
    // without an initializer are zero.
    Writer.Write("ITERINF", Tabulate(Iterations, toByValue, [&](std::int64_t Iteration) {
                     const double Done = double(Iteration), Left = Iterations - 1 - Done;
                     return std::array<double, 15>{0.25 * std::pow(0.2, Done),
                                                   Done + 1,
                                                   120 + 8 * Done,
                                                   30 * Left,
                                                   2,
                                                   Left,
                                                   14 + Done,
                                                   4 * Left,
                                                   9,
                                                   2 * Left,
                                                   40,
                                                   25 + Done};
                 }));
    Writer.Write("CALINFO", std::array{1., 0.5, Exact.Progress()});
    const TSvkPoint Force = PrescribingForce(Exact);
    if (Is3D()) {
        Writer.Write("FORCES_", Components(Force));
        WriteBoundaries(Writer);
    } else {
        // Steady flow is tested first, so it gives cmFlow in classic mode too.
        const TCalculationMode Mode = Phase.CalcType == TSamplePhase::SteadyFlow ? cmFlow
                                      : Model.IsClassicMode                      ? cmClassic
                                                                                 : cmAdvanced;
        Writer.Write("CALTYPE", std::array{0, int(Phase.IsUpdatedMesh), 0, 0, 0, 0, 0, 0, int(Mode)});
        Writer.Write("FORCEXY", std::array{Force.X, Force.Y});
        if (HasOlderBlocks) {
            // What pore pressures may rise to in tension and in cavitation.
            Writer.Write("PPTCOPC", std::array{0.});
            Writer.Write("CAVCUTO", std::array{100.});
            WriteReactions(Writer, Exact);
        }
    }

    WriteSwitches(Writer, Phase.Parts, true);
    WriteMovements(Writer, History);
    // WriteStresses runs while the arguments are evaluated, so its blocks come before MULTIPN,
    // which needs the largest excess pressure that it returns.
    Writer.Write("MULTIPN", MultipliersOf(Exact, WriteStresses(Writer, History)));
    WritePlasticPoints(Writer, History);
    WriteSoilState(Writer, History);
    WriteVolumes(Writer, Exact);
    WriteHeatResults(Writer, Exact);
    if (Mesh.HasStructures()) {
        if (Is3D()) {
            WriteStructureResults3D(Writer, History);
            WriteDrawnLoads(Writer, Phase.Parts);
        } else
            WriteStructureResults2D(Writer, History);
        WriteInterfaceResults(Writer, Exact);
        WriteWaterLoads(Writer, Exact, true);
        WriteDischarges(Writer, Phase.Parts);
        WriteLoads(Writer, TLoadBlocks::Applied, [&](TSamplePart Part) { return Exact.Share(Part); });
        if (Is3D() && Phase.IsDynamic())
            WriteLoads(Writer, TLoadBlocks::Dynamic,
                       [&](TSamplePart Part) { return Exact.Share(Part) * Exact.Oscillation(); });
    }
    Writer.Commit();
}
