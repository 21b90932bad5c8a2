/*
 * Fills the result buffers of a step and finds out which quantities the step has. ReadResultGroups
 * picks the rows of ResultBlocks that are wanted; ReadBlock checks each one and either reads it
 * straight into its buffer or queues it for ReadScattered, which spreads values over the
 * components. What the table can't express follows, and part of it builds on buffers filled
 * before. ReadPresentQuantities has to run earlier, since ReadBlock asks whether phase
 * displacements are present. A failing group is reported and skipped, while the others are still
 * read.
 */
#include "core/tasks/Tasks.h"
#include "loading/steps/BlockValues.h"
#include "loading/steps/FlowQuantities.h"
#include "storage/quantities/QuantityFacts.h"

#include <algorithm>
#include <array>

// The results of the soil: most blocks go to the result buffers by one table.

namespace {

// Which component of the buffer each of an entity's values is, in the order of the block; Skip for none.
constexpr std::int8_t Skip = -1;
struct TComponents
{
    // Entries from Count on stay 0, which is a real component and not Skip, so loops have to stop
    // at Count.
    std::array<std::int8_t, 7> Targets{};
    int Count = 0;

    // Not explicit, so that a table row can give plain braces. {0, 3, 1, 4, 6} means that the
    // third value of an entity goes to component 1. An eighth component would write past Targets,
    // which the compiler rejects in a constexpr table.
    template <typename... T> constexpr TComponents(T... Components) : Count(sizeof...(Components))
    {
        int Pos = 0;
        ((Targets[Pos++] = std::int8_t(Components)), ...);
    }
};

enum TDimensions : std::uint8_t { in2D, in3D, inBoth };
// The order matters: ReadBlock takes every rule from frAtLeast on as one that accepts surplus
// values.
enum TFileRule : std::uint8_t {
    frExact,       // a block with values has as many as the mesh asks for
    frExactEmpty,  // also when it is empty
    frNeeded,      // as frExact, and the step file must have it
    frNeededFull,  // as frExactEmpty, and the step file must have it
    frAtLeast,     // more values don't matter
    frZeroIfEmpty, // as frAtLeast; an empty block stands for zeros
    frZeroIfNone   // as frZeroIfEmpty, and so does a missing one in a step that has not moved yet
};

// One row takes one block, or one part of it, to one buffer. A block whose values belong to
// several buffers has a row for each. Rows of the same buffer should stand together, because
// ReadResultGroups reads the queued blocks as soon as the buffer changes.
struct TResultBlock
{
    TResultGroup Group;
    const char* Name;
    TDimensions Dimensions;
    TResultBuffer Buffer;
    TComponents Components;
    TFileRule Rule = frExact;
    // Blocks that hold one part of the results after another: which one this is.
    int Part = 0;
    // The size check covers all parts together. For 1000 nodes with 2 values each, DISPE0T must
    // have 1000 * 2 * 3 = 6000 values, and its part 2, the total displacements, starts at 4000.
    int PartCount = 1;
    // Read only when the step file hasn't got that one; in 3D also when it has it empty.
    const char* InsteadOf = nullptr;
    const char* Label = nullptr;
    // Takes the block from the NXX file. Together with an InsteadOf that repeats the row's own
    // name, as for DARCYFL in 2D, it makes that file a fallback for when the step file lacks the
    // block.
    bool IsInNXX = false;
};

// clang-format off
constexpr TResultBlock ResultBlocks[] = {
    {rgTotalDisplacements, "DISPE0T", in2D, rbTotalDisplacements, {0, 1}, frZeroIfEmpty, 2, 3},
    {rgTotalDisplacements, "UTOT___", in2D, rbTotalDisplacements, {0, 1}, frExact, 0, 1, "DISPE0T"},
    {rgTotalDisplacements, "UTOT___", in3D, rbTotalDisplacements, {0, 1, 2}},
    {rgTotalDisplacements, "UEXTRCA", in2D, rbDisplacementTotalExtremes, {0, 3, 1, 4, 6}},
    {rgTotalDisplacements, "UEXTRCA", in3D, rbDisplacementTotalExtremes, {0, 3, 1, 4, 2, 5, 6}},
    {rgPhaseDisplacements, "DUTOTPH", in2D, rbPhaseDisplacements, {0, 1}, frZeroIfNone},
    {rgPhaseDisplacements, "DUTOTPH", in3D, rbPhaseDisplacements, {0, 1, 2}},
    {rgPhaseDisplacements, "UEXTRPH", inBoth, rbDisplacementPhaseExtremes, {0, 3, 1, 4, 6}},
    {rgSumPhaseDisplacements, "UTOTPH_", in2D, rbSumPhaseDisplacements, {0, 1}, frAtLeast},
    {rgSumPhaseDisplacements, "UTOTPH_", in3D, rbSumPhaseDisplacements, {0, 1, 2}, frAtLeast},
    {rgIncrementalDisplacements, "DISPE0T", in2D, rbIncrementalDisplacements, {0, 1}, frZeroIfEmpty, 1, 3},
    {rgIncrementalDisplacements, "DUTOT__", in2D, rbIncrementalDisplacements, {0, 1}, frExact, 0, 1, "DISPE0T"},
    {rgIncrementalDisplacements, "DUTOT__", in3D, rbIncrementalDisplacements, {0, 1, 2}},
    // Velocities of all nodes, then their accelerations.
    {rgAccelerations, "VELACC1", in2D, rbAccelerations, {0, 1}, frExactEmpty, 1, 2},
    {rgAccelerations, "ACCELEN", in3D, rbAccelerations, {0, 1, 2}},
    {rgAccelerations, "VELACC1", in3D, rbAccelerations, {0, 1, 2}, frExact, 1, 2, "ACCELEN"},
    {rgAccelerations, "AEXTRPH", inBoth, rbAccelerationPhaseExtremes, {0, 3, 1, 4, 6}},
    {rgAccelerations, "AEXTRCA", in2D, rbAccelerationTotalExtremes, {0, 3, 1, 4, 6}},
    {rgAccelerations, "AEXTRCA", in3D, rbAccelerationTotalExtremes, {0, 3, 1, 4, 2, 5, 6}},
    {rgVelocities, "VELACC1", in2D, rbVelocities, {0, 1}, frExactEmpty, 0, 2},
    {rgVelocities, "VELOCIN", in3D, rbVelocities, {0, 1, 2}},
    {rgVelocities, "VELACC1", in3D, rbVelocities, {0, 1, 2}, frExact, 0, 2, "VELOCIN"},
    {rgVelocities, "VEXTRPH", inBoth, rbVelocityPhaseExtremes, {0, 3, 1, 4, 6}},
    {rgVelocities, "VEXTRCA", in2D, rbVelocityTotalExtremes, {0, 3, 1, 4, 6}},
    {rgVelocities, "VEXTRCA", in3D, rbVelocityTotalExtremes, {0, 3, 1, 4, 2, 5, 6}},

    {rgStresses, "SOILSTP", in2D, rbStress, {0}, frNeeded, 0, 5},
    {rgStresses, "SOILSTP", in2D, rbStress, {1}, frNeeded, 1, 5},
    {rgStresses, "SOILSTP", in2D, rbStress, {3}, frNeeded, 2, 5},
    {rgStresses, "SOILSTP", in2D, rbStress, {2}, frNeeded, 3, 5},
    {rgExcessPorePressure, "SOILSTP", in2D, rbPExcess, {0}, frNeeded, 4, 5},
    {rgStresses, "SIG_XX0", in3D, rbStress, {0}},
    {rgStresses, "SIG_YY0", in3D, rbStress, {1}, frAtLeast},
    {rgStresses, "SIG_ZZ0", in3D, rbStress, {2}, frAtLeast},
    {rgStresses, "SIG_XY0", in3D, rbStress, {3}, frAtLeast},
    {rgStresses, "SIG_YZ0", in3D, rbStress, {4}, frAtLeast},
    {rgStresses, "SIG_ZX0", in3D, rbStress, {5}, frAtLeast},

    {rgActivePorePressure, "PHWPACT", inBoth, rbPActivePhase, {0}},
    {rgSteadyPorePressure, "WPINIT_", in2D, rbPSteadyWithSuction, {0}},
    {rgSteadyPorePressure, "WPINIT_", in3D, rbPSteadyWithSuction, {0}, frAtLeast},
    {rgExcessPorePressure, "SIG_WP0", in3D, rbPExcess, {0}, frAtLeast},
    {rgExcessPorePressure, "EPPEXTP", inBoth, rbPExcessPhaseMin, {0, Skip}},
    {rgExcessPorePressure, "EPPEXTP", inBoth, rbPExcessPhaseMax, {Skip, 0}},
    {rgExcessPorePressure, "EPPEXTR", inBoth, rbPExcessTotalMin, {0, Skip}},
    {rgExcessPorePressure, "EPPEXTR", inBoth, rbPExcessTotalMax, {Skip, 0}},

    {rgSaturation, "DSATURA", inBoth, rbFlowSaturation, {0}},
    {rgEffectiveSaturation, "SATEFFE", inBoth, rbFlowEffSaturation, {0}},
    {rgHardeningParameter, "DUNCANH", in2D, rbStateHardeningParam, {0}},
    {rgHardeningParameter, "DUNCANH", in3D, rbStateHardeningParam, {0}, frAtLeast},
    {rgStateE, "E__C___", in2D, rbStateE, {0, Skip}, frNeededFull},
    {rgStateC, "E__C___", in2D, rbStateC, {Skip, 0}, frNeededFull},
    {rgStateE, "E__C___", in3D, rbStateE, {0, Skip}, frAtLeast},
    {rgStateC, "E__C___", in3D, rbStateC, {Skip, 0}, frAtLeast},
    {rgGammaP, "ADPSTVA", inBoth, rbStateGamma_P, {0, Skip}},
    {rgRKappa, "ADPSTVA", inBoth, rbStateR_Kappa, {Skip, 0}},
    {rgPreconsolidationStress, "CAMDPMD", in2D, rbIsotropicPreconsolidationStress, {0}},
    {rgPreconsolidationStress, "CAMDPMD", in3D, rbIsotropicPreconsolidationStress, {0}, frAtLeast},

    {rgTemperature, "ACTIVET", in2D, rbHeatFlowTemperature, {0}, frAtLeast},
    {rgHeatFlow, "FOURIER", in2D, rbHeatFlowVector, {0, 1}},
    {rgGroundwaterFlow, "DARCYFL", in2D, rbFlowVector, {0, 1}, frExact, 0, 1, nullptr, "XXX.DARCYFL"},
    {rgGroundwaterFlow, "DARCYFL", in2D, rbFlowVector, {0, 1}, frExactEmpty, 0, 1, "DARCYFL", "XXX.DARCYFL", true},
    {rgGroundwaterFlow, "DARCYFL", in3D, rbFlowVector, {0, 1, 2}, frExact, 0, 1, nullptr, "XXX.DARCYFL"},
    {rgExcessPorePressureFlow, "FLOWEPP", in2D, rbFlowEPPVector, {0, 1}},
    {rgExcessPorePressureFlow, "FLOWEPP", in3D, rbFlowEPPVector, {0, 1, 2}},
    {rgRelativePermeability, "RELPERM", inBoth, rbFlowRelPermability, {0}},
    {rgActualPermeability, "KXKYRES", in2D, rbActualPermability, {0, 1}, frExactEmpty},
    {rgActualPermeability, "KXKYRES", in3D, rbActualPermability, {0, 1, 2}, frExactEmpty},
    {rgVapourFlux, "VAPOFLX", in2D, rbVapourFlux, {0, 1}, frExactEmpty},
    {rgVapourFlux, "VAPOFLX", in3D, rbVapourFlux, {0, 1, 2}, frExactEmpty},
};
// clang-format on

bool IsIn(TDimensions Dimensions, bool Is3D)
{
    // For a row that isn't inBoth, the two sides agree in 3D when it is in3D, and in 2D when it is
    // in2D.
    return Dimensions == inBoth || (Dimensions == in3D) == Is3D;
}

// Calls Read(First, End) for runs of the wanted nodes or soil elements; for the whole mesh, in parallel.
void ForEachRun(const TStepReading& R, bool OfNodes,
                const std::function<void(std::int64_t First, std::int64_t End)>& Read)
{
    // Read may be called from several threads at once here, so it must write only to what belongs
    // to its own run. With a part, the runs have a length of one and follow each other on the
    // calling thread.
    if (!R.Part)
        return ParallelFor(OfNodes ? R.Model.Mesh.FileNodeCount() : R.Model.Mesh.ElementCount(), Read);
    for (const int Index : OfNodes ? R.Part->Nodes : R.Part->Elements)
        Read(Index, Index + 1);
}

void CompleteCreatedNodes(const TStepReading& R, std::span<double> Values, int ValuesPerNode)
{
    // The blocks cover only the nodes of the mesh file. This has to follow the reading of a node
    // buffer, as the mesh completes the values of the nodes it created itself.
    R.Model.Mesh.CompleteCreatedNodes(Values, ValuesPerNode, R.Part ? &R.Part->Elements : nullptr);
}

// Move(First, Coords) sets the deformed positions of a run of the wanted nodes.
void MoveNodes(const TStepReading& R,
               const std::function<void(std::int64_t First, std::span<TSvkPoint> Coords)>& Move)
{
    // Each run gets its own stretch of the positions, so that parallel calls of Move don't touch
    // each other's nodes.
    const std::span<TSvkPoint> Coords = R.Model.Mesh.EditUpdatedCoords();
    ForEachRun(R, true, [&](std::int64_t First, std::int64_t End) {
        Move(First, Coords.subspan(First, End - First));
    });
    // The positions are passed on below as one row of doubles that starts at the first X. That
    // works only while a point is exactly three doubles without padding.
    static_assert(sizeof(TSvkPoint) == 3 * sizeof(double));
    // An empty span has no first element to take the address of.
    if (!Coords.empty())
        CompleteCreatedNodes(R, {&Coords[0].X, 3 * Coords.size()}, 3);
}

// A block that has another layout than its buffer.
struct TScatteredBlock
{
    // Refers to a row of the constant table and to a file of the step, so an entry must not
    // outlive the reading of that step.
    const TResultBlock& Block;
    const TKernelFile& File;
    std::span<double> Target;
};

// Reads the blocks of one buffer side by side, in pieces that stay in the processor's cache.
void ReadScattered(const TStepReading& R, std::span<const TScatteredBlock> Blocks)
{
    if (Blocks.empty())
        return;
    constexpr std::int64_t PieceLength = 4096;
    // The first block speaks for all: ReadResultGroups queues only blocks of one buffer at a time,
    // so kind, count and stride are the same for each of them.
    const TResultBuffer Buffer = Blocks[0].Block.Buffer;
    const bool OfNodes = TResultData::IsNodeBuffer(Buffer);
    const TMesh& Mesh = R.Model.Mesh;
    // Runs count elements when the buffer is one of stress points, whereas positions in the file
    // count the points. With 12 points per element, elements 10 up to 20 become points 120 up to
    // 240.
    const int PerItem = OfNodes ? 1 : Mesh.ElementType().NrStressPoints;
    const qint64 Count = OfNodes ? Mesh.FileNodeCount() : Mesh.StressPointCount();
    const int Stride = R.Results.ValuesPerEntity(Buffer);
    const auto ReadPiece = [&](const TScatteredBlock& Scattered, std::int64_t First, std::int64_t Length,
                               std::vector<double>& Values) {
        const TResultBlock& Block = Scattered.Block;
        const int Width = Block.Components.Count;
        Values.resize(Length * Width);
        // Skips the earlier parts first, then the earlier entities. For SOILSTP part 2, with one
        // value per point and 1200 points, the piece from point 100 on starts at 2 * 1200 + 100 =
        // 2500. Its values go to component 3 of the stresses.
        Scattered.File.ReadInto(Block.Name, std::span(Values), (Block.Part * Count + First) * Width);
        for (int Pos = 0; Pos < Width; ++Pos)
            if (const int Component = Block.Components.Targets[Pos]; Component != Skip)
                for (std::int64_t Entity = 0; Entity < Length; ++Entity)
                    Scattered.Target[(First + Entity) * Stride + Component] = Values[Entity * Width + Pos];
    };
    ForEachRun(R, OfNodes, [&](std::int64_t FirstItem, std::int64_t EndItem) {
        // One per run, because runs may be on different threads. ReadPiece resizes it for each
        // block, as the widths can differ.
        std::vector<double> Values;
        const std::int64_t End = EndItem * PerItem;
        // The blocks take turns within a piece, so the same stretch of the buffer is filled by all
        // of them before the next one is touched.
        for (std::int64_t First = FirstItem * PerItem; First < End; First += PieceLength)
            for (const TScatteredBlock& Block : Blocks)
                ReadPiece(Block, First, std::min(PieceLength, End - First), Values);
    });
    if (OfNodes)
        CompleteCreatedNodes(R, Blocks[0].Target, Stride);
}

// Leaves it to ReadScattered to read blocks that have another layout than their buffer.
void ReadBlock(const TStepReading& R, const TResultBlock& Block, std::vector<TScatteredBlock>& Scattered)
{
    const TKernelFile& StepFile = R.Files.StepFile();
    const TKernelFile& File = Block.IsInNXX ? R.Files.NXX : StepFile;
    // In 2D the mere presence of the other block is enough, even when it is empty. An empty
    // DISPE0T therefore still keeps UTOT___ from being read, and stands for zeros itself.
    const bool HasOther = Block.InsteadOf && (R.Is3D() ? StepFile.Count<double>(Block.InsteadOf) > 0
                                                       : StepFile.Has<double>(Block.InsteadOf));
    if (!File.IsPresent() || HasOther)
        return;
    const TMesh& Mesh = R.Model.Mesh;
    const qint64 Count =
        TResultData::IsNodeBuffer(Block.Buffer) ? Mesh.FileNodeCount() : Mesh.StressPointCount();
    const int Width = Block.Components.Count;
    // Present without values, which is different from missing: only the first satisfies
    // frZeroIfEmpty.
    const bool IsEmpty = File.Has<double>(Block.Name) && File.Count<double>(Block.Name) == 0;
    const bool IsFull = Block.Rule == frExactEmpty || Block.Rule == frNeededFull;
    // An empty block escapes the size check unless its rule asks for a full one. A missing block
    // does get here, so that the needed ones are reported.
    if (!IsEmpty || IsFull)
        File.Check({{Block.Name, btDouble,
                     Block.Rule == frNeeded || Block.Rule == frNeededFull ? TBlockRule::Needed
                                                                          : TBlockRule::Optional,
                     Block.Rule >= frAtLeast ? TBlockRule::AtLeast : TBlockRule::Exactly,
                     Count * Width * Block.PartCount, Block.Label}});
    if (File.Count<double>(Block.Name) == 0) {
        // Strains follow only from displacements that were written.
        const bool HasNoneYet = Block.Rule == frZeroIfNone && R.Results.IsContourTypePresent(ctPUtot);
        // Edit is called for its effect on the buffer alone; nothing is read into it. With
        // frZeroIfNone this depends on ReadPresentQuantities, which marks ctPUtot as not present
        // when the step has moved but lacks the phase displacements.
        if (HasNoneYet || (Block.Rule == frZeroIfEmpty && IsEmpty))
            R.Results.Edit(Block.Buffer);
        return;
    }
    const std::span<double> Target = R.Results.Edit(Block.Buffer);
    const int Stride = R.Results.ValuesPerEntity(Block.Buffer);
    if (Target.empty())
        return;

    // A block in the buffer's own layout goes there straight from the file.
    const auto& Targets = Block.Components.Targets;
    // The components must be 0, 1, 2 and so on, without gaps. Two values per node don't fit a
    // buffer with three components, for example. The first one is tested as well, because {Skip,
    // 0} is also in ascending order.
    const bool IsSameLayout = Width == Stride &&
                              std::ranges::is_sorted(Targets.begin(), Targets.begin() + Width) &&
                              Targets[0] == 0;
    // A direct read takes the whole block from its start, so a part of the block or a part of the
    // mesh has to go the other way.
    if (!IsSameLayout || Block.PartCount != 1 || R.Part) {
        Scattered.push_back({Block, File, Target});
        return;
    }
    // Stops behind the nodes of the mesh file; the buffer may be longer because of created nodes,
    // which are completed next.
    File.ReadInto(Block.Name, Target.first(Count * Stride));
    if (TResultData::IsNodeBuffer(Block.Buffer))
        CompleteCreatedNodes(R, Target, Stride);
}

// --- What doesn't fit the table

// As many values per stress point as the element's material has parameters; elements without soil have none.
void ReadStateParameters(const TStepReading& R)
{
    const TKernelFile& File = R.Files.XXX;
    // Only 3D steps fall back on the older block, and only when the usual one has no values.
    const bool IsOlder = File.Count<double>("STVARAL") == 0 && R.Is3D();
    const char* Name = IsOlder ? "FSUSRSL" : "STVARAL";
    if (File.Count<double>(Name) == 0)
        return;

    const TMesh& Mesh = R.Model.Mesh;
    const std::vector<int>& CountOfMaterial = R.Model.StateParameters.CountOfMaterial;
    // The range test comes before the look-up, so a material number without an entry counts as
    // having no parameters. In 3D an element has soil when it is active, in 2D when its cluster
    // has.
    const auto ParameterCount = [&](int Element) {
        const TCluster& Cluster = R.Model.Clusters[Mesh.ClusterOf(Element)];
        const int Material = Cluster.SoilMatNo();
        const bool HasSoil = R.Is3D() ? Mesh.IsActive(Element) : Cluster.HasSoil;
        return HasSoil && Material > 0 && Material < int(CountOfMaterial.size()) ? CountOfMaterial[Material]
                                                                                 : 0;
    };
    const int PointCount = Mesh.ElementType().NrStressPoints;
    // Elements differ in their number of values, so their places are summed up beforehand; the
    // parallel loop can then start anywhere. With 12 points and 3, 0 and 5 parameters, Starts is
    // 0, 36, 36, 96. The extra entry at the end is the total.
    std::vector<qint64> Starts(std::size_t(Mesh.ElementCount()) + 1);
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        Starts[Element + 1] = Starts[Element] + qint64(PointCount) * ParameterCount(Element);
    // More values than needed are accepted. Fewer would make the later elements read past the end.
    if (Starts.back() > File.Count<double>(Name))
        File.ThrowWrongSize(IsOlder ? "XXX.FSUSRSLR" : "XXX.STVARALR");

    const std::span<double> Target = R.Results.Edit(rbStateParameters); // sized by the checked counts
    if (Target.empty())
        return;
    const int Stride = R.Results.ValuesPerEntity(rbStateParameters);
    const TBlockValues Source(R, File, Name);
    ForEachRun(R, false, [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Element = First; Element < End; ++Element) {
            const auto Values = Source.Cut(Starts[Element], Starts[Element + 1] - Starts[Element]);
            const qint64 Count = std::ssize(Values) / PointCount;
            // Points are packed in the file but have a fixed stride in the buffer. With 3
            // parameters and a stride of 5, point 2 is copied from position 6 of the element to
            // position 10, and the last two places of each point are not written.
            for (int Point = 0; Point < PointCount; ++Point)
                std::copy_n(Values.begin() + Point * Count, Count,
                            Target.begin() + (Element * PointCount + Point) * Stride);
        }
    });
}

// Values: Width per element node, NodesPerElement nodes per element. They go to the components from
// FirstComponent on of a stress point buffer.
void InterpolateToStressPoints(const TStepReading& R, const char* Name, int NodesPerElement, int Width,
                               TResultBuffer Buffer, int FirstComponent = 0)
{
    const TMesh& Mesh = R.Model.Mesh;
    // NodesPerElement is the spacing in the file and may exceed the number of nodes that the
    // element has. It must not be smaller, as the sum below runs over all nodes of the element.
    R.Files.XXX.Check({{Name, btDouble, TBlockRule::MayBeEmpty, TBlockRule::AtLeast,
                        qint64(Mesh.ElementCount()) * NodesPerElement * Width}});
    const std::span<double> Target =
        R.Files.XXX.Count<double>(Name) == 0 ? std::span<double>() : R.Results.Edit(Buffer);
    if (Target.empty())
        return;
    const int NodeCount = Mesh.ElementType().NrNodes, PointCount = Mesh.ElementType().NrStressPoints;
    const int Stride = R.Results.ValuesPerEntity(Buffer);
    const auto& Weights = Mesh.ElementType().ShapeFunctions->StressPointValues;
    const TBlockValues Source(R, R.Files.XXX, Name);
    ForEachRun(R, false, [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Element = First; Element < End; ++Element) {
            const auto Values = Source.Cut(Element * NodesPerElement * Width, NodesPerElement * Width);
            for (int Point = 0; Point < PointCount; ++Point)
                for (int Component = 0; Component < Width; ++Component) {
                    // The value at a stress point is the sum of the nodal values, each multiplied
                    // by the shape function of its node at that point. Nodal values of 10 and 20
                    // with weights 0.25 and 0.75 would add 2.5 and 15, for instance.
                    double Sum = 0;
                    for (int Node = 0; Node < NodeCount; ++Node)
                        Sum += Weights[Point][Node] * Values[Width * Node + Component];
                    Target[Stride * (Element * PointCount + Point) + FirstComponent + Component] = Sum;
                }
        }
    });
}

// Older files of wedges have the stresses at the nodes of the elements: xx, yy, zz, and xy, yz, zx.
void ReadNodeStresses(const TStepReading& R)
{
    const TKernelFile& File = R.Files.XXX;
    constexpr const char* First = "SIG_XX0";
    // Stresses at stress points take precedence, and ReadBlock has dealt with them already.
    // Presence alone decides, so nodal stresses don't replace an empty block.
    if (File.Has<double>(First))
        return;
    // Other components may be left out where they are zero, but this one tells that there are stresses.
    constexpr const char* Others[] = {"SIG_YY0", "SIG_ZZ0", "SIG_XY0", "SIG_YZ0", "SIG_ZX0"};
    // The block is known to be missing here, so this check is made for its error: stresses were
    // written, but without their first component. When none of the blocks exist, the step simply
    // has no stresses.
    if (File.Count<double>("FSNSTRS") == 0 &&
        std::ranges::any_of(Others, [&](const char* Name) { return File.Has<double>(Name); }))
        File.Check({{First, btDouble, TBlockRule::Needed, TBlockRule::AtLeast, 0}});
    const int NodeCount = R.Model.Mesh.ElementType().NrNodes;
    // The two blocks fill one buffer: the first gives components 0 to 2, the second 3 to 5, so
    // that yz, its value 1, becomes component 4.
    InterpolateToStressPoints(R, "FSNSTRS", NodeCount, 3, rbStress);
    InterpolateToStressPoints(R, "FSSSTRS", NodeCount, 3, rbStress, 3);
}

// The group that was read last decides.
void FindDynamicResults3D(const TStepReading& R, const TResultGroupSet& Groups)
{
    const TKernelFile& File = R.Files.XXX;
    // Velocities come second and so overrule accelerations when both groups are asked for. If
    // neither is, the answer of ReadPresentQuantities stands.
    for (const auto& [Group, Name] :
         {std::pair(rgAccelerations, "ACCELEN"), std::pair(rgVelocities, "VELOCIN")})
        if (Groups.Has(Group) && File.IsPresent())
            R.Model.GenInfo.HasDynamicResults = File.Count<double>(Name) > 0 || File.Has<double>("VELACC1");
}

// Previews have steady pore pressures at nodes, in the phase's water file. 3D steps may have them there, too.
void ReadNodePorePressures(const TStepReading& R)
{
    const TMesh& Mesh = R.Model.Mesh;
    const int NodeCount = Mesh.ElementType().NrNodes;
    const bool IsPreview = R.Model.CallType == catWaterPreview || R.Model.CallType == catPreview;
    // Apart from previews, only a 3D step that got no steady pore pressures from WPINIT_ goes on.
    // This must therefore run after the blocks of the table.
    if (!IsPreview && (!R.Is3D() || !R.Results.Values(rbPSteadyWithSuction).empty()))
        return;
    // 3D: per element node. 2D: per node.
    const char* Name = R.Is3D() ? "FSWPRES" : "NODPRES";
    const qint64 Count = R.Is3D() ? qint64(Mesh.ElementCount()) * NodeCount : Mesh.FileNodeCount();
    R.Files.WXX.Check({{Name, btDouble, R.Is3D() ? TBlockRule::MayBeEmpty : TBlockRule::Optional,
                        R.Is3D() ? TBlockRule::AtLeast : TBlockRule::Exactly, Count}});
    const auto Values = R.Files.WXX.Values<double>(Name);
    // The target has a place for each node of each element, in 2D as well, although the 2D file
    // has one value per node.
    const std::span<double> Target =
        Values.empty() ? std::span<double>() : R.Results.EditAtElementNodes(rbPSteadyWithSuction);
    if (Target.empty())
        return;
    if (R.Is3D()) {
        // The file already has the layout of the target. The count limits the copy, because the
        // block may be longer.
        std::copy_n(Values.begin(), Count, Target.begin());
        return;
    }
    // A node shared by several elements is copied to each of them. With 15 nodes per element, the
    // values of element 2 start at 30.
    ParallelFor(Mesh.ElementCount(), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Element = First; Element < End; ++Element)
            std::ranges::transform(Mesh.ElementNodes(int(Element)), Target.begin() + Element * NodeCount,
                                   [&](int Node) { return Values[Node]; });
    });
}

// 2D: the node positions of the deformed mesh.
constexpr const char* NodePositions = "PHICUSM";

// The mesh deforms with the total displacements, unless the step says where its nodes are: displacements may
// have been set to zero after the mesh had moved.
void UpdateCoordinates(const TStepReading& R)
{
    const auto Displacements = R.Results.Values(rbTotalDisplacements);
    // Given positions are handled by ReadUpdatedCoordinates, and this function must not overwrite
    // them.
    const bool HasPositions = !R.Is3D() && R.Files.XXX.Count<double>(NodePositions) > 0;
    if (!R.Model.CalcInfo.UpdatedMesh || HasPositions || Displacements.empty())
        return;
    // Starts from the original coordinates and not from the updated ones, so reading another step
    // doesn't add its displacements to the previous ones. The buffer has three components per node
    // in 2D, too.
    const auto MovedNode = [&](std::int64_t Node) {
        const double* Move = &Displacements[3 * Node];
        return R.Model.Mesh.Coords()[Node] + TSvkPoint{Move[0], Move[1], Move[2]};
    };
    // Node is a copy that belongs to the run, so it can serve as a counter while other runs are
    // being moved.
    MoveNodes(R, [&](std::int64_t Node, std::span<TSvkPoint> Coords) {
        for (TSvkPoint& Coord : Coords)
            Coord = MovedNode(Node++);
    });
    // These have nodes that the mesh file lacks.
    for (const TStructure& Pile : R.Model.Structures.Items(fsVolumePile))
        for (const int Node : std::span(Pile.Nodes).first(Pile.NodeCount))
            R.Model.Mesh.EditUpdatedCoords()[Node] = MovedNode(Node);
}

// --- Which quantities there are

struct TQuantities
{
    const char* Name;
    TDimensions Dimensions;
    // Both ends belong to a range. AbsentQuantities marks all quantities in between, so the order
    // of TContourType matters to this table.
    std::array<std::pair<std::uint16_t, std::uint16_t>, 2> Ranges; // of TContourType, first and last
    const char* OrName = nullptr;                                  // this block will do as well
};
// Its first is greater than its last, so a loop over it does nothing.
constexpr std::pair<std::uint16_t, std::uint16_t> NoMore = {1, 0};
// clang-format off
constexpr TQuantities Quantities[] = {
    {"UTOTPH_", inBoth, {{{ctSPUx, ctSPUtot}, NoMore}}},
    {"VELACC1", in2D, {{{ctVx, ctVtot}, {ctVxMin, ctVtotMax}}}},
    {"VELACC1", in2D, {{{ctAx, ctAtot}, {ctAgx, ctAgtot}}}},
    {"VELACC1", in2D, {{{ctAxMin, ctAgtotMax}, NoMore}}},
    {"VELOCIN", in3D, {{{ctVx, ctVtot}, NoMore}}, "VELACC1"},
    {"ACCELEN", in3D, {{{ctAx, ctAtot}, {ctAgx, ctAgtot}}}, "VELACC1"},
    {"UEXTRCA", inBoth, {{{ctUxMin, ctUtotMax}, NoMore}}},
    {"VEXTRCA", inBoth, {{{ctVxMin, ctVtotMax}, NoMore}}},
    {"AEXTRCA", inBoth, {{{ctAxMin, ctAgtotMax}, NoMore}}},
    {"UEXTRPH", inBoth, {{{ctPUxMin, ctPUtotMax}, NoMore}}},
    {"VEXTRPH", inBoth, {{{ctPVxMin, ctPVtotMax}, NoMore}}},
    {"AEXTRPH", inBoth, {{{ctPAxMin, ctPAgtotMax}, NoMore}}},
    {"EPPEXTR", inBoth, {{{ctPExcessMin, ctPExcessMax}, NoMore}}},
    {"EPPEXTP", inBoth, {{{ctPExcessPhaseMin, ctPExcessPhaseMax}, NoMore}}},
    {"PHWPACT", inBoth, {{{ctPActivePhase, ctPActivePhase}, NoMore}}},
    {"FLOWEPP", inBoth, {{{ctQEPP, ctQEPPz}, NoMore}}},
    {"FOURIER", in2D, {{{ctQtx, ctQtTot}, NoMore}}},
    {"ACTIVET", in2D, {{{ctSoilTemperatures, ctSoilTemperatures}, NoMore}}},
    {"VAPOFLX", in2D, {{{ctVapourFluxX, ctVapourFluxTot}, NoMore}}},
};
// clang-format on

struct TDisplacementBlock
{
    // OlderName is a block that can hold the same displacements, or nullptr. DISPE0T stands in for
    // both total and incremental displacements.
    const char *Name, *OlderName;
    TResultGroup Group;
};
constexpr TDisplacementBlock DisplacementBlocks[] = {{"UTOT___", "DISPE0T", rgTotalDisplacements},
                                                     {"DUTOT__", "DISPE0T", rgIncrementalDisplacements},
                                                     {"DUTOTPH", nullptr, rgPhaseDisplacements}};

// Tells whether any value differs from zero. A missing or empty block has no values, so it counts
// as no movement. A block of 10000 zeros is read to its end, in pieces of 4096, 4096 and 1808.
bool HasMovement(const TKernelFile& StepFile, const char* Name)
{
    constexpr qint64 PieceLength = 4096; // most steps have some in the first one
    const qint64 Count = StepFile.Count<double>(Name);
    std::vector<double> Values;
    for (qint64 First = 0; First < Count; First += PieceLength) {
        Values.resize(std::min(PieceLength, Count - First));
        StepFile.ReadInto(Name, std::span(Values), First);
        if (std::ranges::any_of(Values, [](double Value) { return Value != 0; }))
            return true;
    }
    return false;
}

// The groups of displacements that a step lacks. One that has not moved yet has zeros in all of them.
TResultGroupSet AbsentDisplacements(const TKernelFile& StepFile)
{
    TResultGroupSet Absent;
    for (const TDisplacementBlock& Block : DisplacementBlocks) // an empty one stands for zeros
        if (!StepFile.Has<double>(Block.Name) && !(Block.OlderName && StepFile.Has<double>(Block.OlderName)))
            Absent.Include(Block.Group);
    // Looks at the values only when a group is absent, which spares most of the reading for a
    // complete step. A single block with movement is enough.
    const bool HasMoved =
        !Absent.IsEmpty() && std::ranges::any_of(DisplacementBlocks, [&](const TDisplacementBlock& Block) {
            return HasMovement(StepFile, Block.Name) ||
                   (Block.OlderName && HasMovement(StepFile, Block.OlderName));
        });
    // A step with zeros in UTOT___ and no DUTOTPH lacks nothing. Once UTOT___ has another value,
    // the phase displacements are absent.
    return HasMoved ? Absent : TResultGroupSet();
}

} // namespace

// Collects the quantities that a step can't show, from the sizes of its blocks and, for
// displacements, sometimes their values. It needs no model, only the step file.
TContourTypeSet AbsentQuantities(const TKernelFile& StepFile, bool Is3D)
{
    TContourTypeSet Absent;
    const auto Include = [&](std::pair<std::uint16_t, std::uint16_t> Range) {
        for (int Quantity = Range.first; Quantity <= Range.second; ++Quantity)
            Absent.Include(TContourType(Quantity));
    };
    // Nothing ever holds minima of lengths.
    Include({ctUtotMin, ctAgtotMin});
    Include({ctPUtotMin, ctPAgtotMin});
    // An empty block doesn't count as there, unlike in AbsentDisplacements, where it stands for
    // zeros.
    const auto IsThere = [&](const TQuantities& Row) {
        return StepFile.Count<double>(Row.Name) > 0 || (Row.OrName && StepFile.Count<double>(Row.OrName) > 0);
    };
    // A quantity that is in several rows needs the blocks of all of them. The extremes of
    // velocities in 2D are absent when either VELACC1 or VEXTRCA has no values.
    for (const TQuantities& Row : Quantities)
        if (IsIn(Row.Dimensions, Is3D) && !IsThere(Row))
            std::ranges::for_each(Row.Ranges, Include);
    // With all that is made of them, such as strains. Extremes have blocks of their own.
    if (const TResultGroupSet Groups = AbsentDisplacements(StepFile); !Groups.IsEmpty())
        for (int Quantity = 0; Quantity < ContourTypeCount; ++Quantity)
            if (const TQuantityFacts& Facts = FactsOf(TContourType(Quantity));
                Facts.DrawnAs != TDrawnAs::Extreme && Groups.Intersects(Facts.Results))
                Absent.Include(TContourType(Quantity));
    if (StepFile.Count<std::int32_t>("IPLHIST") == 0)
        Include({ctPlasticPointHistoryMohrCoulomb, ctPlasticPointHistoryCapHardening});
    return Absent;
}

// Has to run before ReadResultGroups, which uses the marks set here and may still change
// HasDynamicResults in 3D.
void ReadPresentQuantities(const TStepReading& R)
{
    const TKernelFile& File = R.Files.XXX;
    const auto SetNotPresent = [&](TContourType Quantity) { R.Results.SetContourTypeNotPresent({Quantity}); };
    AbsentQuantities(File, R.Is3D()).ForEach(SetNotPresent);
    if (R.Files.IsFlow)
        AbsentInFlowProjects().ForEach(SetNotPresent);

    // This one needs values, whereas for the dynamic results below a block that is merely present
    // will do.
    R.Model.GenInfo.HasEffectiveSaturation = File.Count<double>("SATEFFE") > 0;
    R.Model.GenInfo.HasDynamicResults = File.Has<double>("VELACC1");
    if (R.Is3D())
        for (const char* Name : {"VELOCIN", "VELOCIR", "ACCELEN", "ACCELER"})
            R.Model.GenInfo.HasDynamicResults |= File.Has<double>(Name);
}

void ReadUpdatedCoordinates(const TStepReading& R)
{
    const qint64 Count = R.Model.Mesh.FileNodeCount();
    // Checked before asking whether the mesh is updated, so that a wrong size is reported even if
    // the positions would not be used.
    R.Files.XXX.Check({{NodePositions, btDouble, TBlockRule::MayBeEmpty, TBlockRule::Exactly, 2 * Count}});
    if (!R.Model.CalcInfo.UpdatedMesh || R.Files.XXX.Count<double>(NodePositions) == 0)
        return;
    const TBlockValues Source(R, R.Files.XXX, NodePositions);
    MoveNodes(R, [&](std::int64_t First, std::span<TSvkPoint> Coords) {
        // Two values per node: a run of 50 nodes from node 100 on takes 100 values from position
        // 200. They are positions and not displacements, so they replace the coordinates, with 0
        // for Z.
        const auto Values = Source.Cut(2 * First, 2 * std::ssize(Coords));
        for (std::size_t Node = 0; Node < Coords.size(); ++Node)
            Coords[Node] = {Values[2 * Node], Values[2 * Node + 1], 0};
    });
}

// Reads the wanted groups and returns those that failed, each with its message. Buffers that a
// failed group had already filled are not cleared here.
std::vector<TUnreadGroup> ReadResultGroups(const TStepReading& R, const TResultGroupSet& Groups,
                                           TLoadSteps& Steps)
{
    // Keeps the order of the table, on which the grouping by buffer below depends.
    std::vector<const TResultBlock*> Blocks;
    for (const TResultBlock& Block : ResultBlocks)
        if (Groups.Has(Block.Group) && IsIn(Block.Dimensions, R.Is3D()) &&
            (!R.Files.IsFlow || GroupsOfFlowProjects.Has(Block.Group)))
            Blocks.push_back(&Block);

    // A damaged block costs its own group only.
    std::vector<TUnreadGroup> Unread;
    // Runs a step for a group unless nobody asked for the group or it has failed before. After the
    // first error its remaining blocks are skipped, so a group is reported once. Exceptions of
    // other kinds pass through.
    const auto Try = [&](TResultGroup Group, const auto& Read) {
        if (!Groups.Has(Group) || std::ranges::count(Unread, Group, &TUnreadGroup::Group))
            return;
        try {
            Read();
        } catch (const ESvkException& Error) {
            Unread.push_back({Group, Error.Message()});
        }
    };
    std::vector<TScatteredBlock> Scattered;
    // An error in the queued blocks is charged to the group of the first one. If that group has
    // failed since, they are dropped unread. The queue is emptied either way, so that they don't
    // mix with the next buffer.
    const auto FinishBuffer = [&] {
        if (!Scattered.empty())
            Try(Scattered[0].Block.Group, [&] { ReadScattered(R, Scattered); });
        Scattered.clear();
    };
    for (const TResultBlock* Block : Blocks) {
        // Equal shares that add up to 1 over all blocks: with 40 blocks, each one is 0.025.
        Steps.Next(1.0 / double(Blocks.size()));
        // Must come before the block is read, because ReadBlock may add it to the queue, which has
        // to stay with one buffer.
        if (!Scattered.empty() && Scattered[0].Block.Buffer != Block->Buffer)
            FinishBuffer();
        Try(Block->Group, [&] { ReadBlock(R, *Block, Scattered); });
    }
    // The last buffer has no successor that would trigger its reading.
    FinishBuffer();

    if (R.Is3D()) {
        // One group at a time, so that an error is charged to the group being read. This precedes
        // UpdateCoordinates, which moves the nodes of volume piles by their total displacements.
        for (const TResultGroup Group :
             {rgTotalDisplacements, rgIncrementalDisplacements, rgPhaseDisplacements})
            Try(Group, [&] { ReadVolumePileDisplacements(R, {Group}); });
        Try(rgStresses, [&] { ReadNodeStresses(R); });
        constexpr int NodesOfWedge = 15; // other elements leave the rest unused
        Try(rgTemperature,
            [&] { InterpolateToStressPoints(R, "HTTEMPN", NodesOfWedge, 1, rbHeatFlowTemperature); });
        FindDynamicResults3D(R, Groups);
    } else { // a saturation that doesn't fit the mesh discredits this one
        Try(rgEffectiveSaturation, [&] {
            R.Files.StepFile().Check({{"DSATURA", btDouble, TBlockRule::MayBeEmpty, TBlockRule::Exactly,
                                       R.Model.Mesh.StressPointCount()}});
        });
    }
    // Needs the total displacements complete, those of volume piles included. If that group failed
    // or wasn't asked for, the coordinates are left alone.
    Try(rgTotalDisplacements, [&] { UpdateCoordinates(R); });
    Try(rgStateParameters, [&] { ReadStateParameters(R); });
    Try(rgSteadyPorePressure, [&] { ReadNodePorePressures(R); });
    return Unread;
}
