/*
 * Moves the results of piles from the step file into the model: the forces at the feet of embedded
 * piles, and the nodes, materials and displacements of volume piles. ReadVolumePiles has to come
 * before ReadVolumePileDisplacements, which finds its place in the buffers through the nodes of
 * the built piles and does nothing without them. The nodes of volume piles are numbered on from
 * those of the mesh, so other nodes must not come in between.
 */
#include "loading/mesh/MeshBlocks.h"
#include "loading/steps/StepFiles.h"

#include <algorithm>
#include <numeric>

// The feet of embedded piles, and volume piles: lines that the kernel lays through piles of soil elements.
// Volume piles have nodes of their own, which exist for one step.

void ReadPileFeet(const TStepReading& R)
{
    const TKernelFile& File = R.Files.XXX;
    const auto Nodes = File.Values<std::int32_t>("FOOTFOR");
    R.Model.InitializeEmbeddedPilesFootData(Nodes);
    TStructureFootDataArray& Feet = R.Model.EmbeddedPileFeet.Forces;
    // In 3D the three forces of a foot have a block of their own. In 2D the block that lists the
    // nodes also has one real number per foot, so only FNValue is set.
    if (R.Is3D()) {
        const auto Forces = File.Values<double>("FSEPFOF"); // may have more records than there are feet
        for (std::size_t Foot = 0; Foot < std::min(Feet.size(), Forces.size() / 3); ++Foot) {
            Feet[Foot].FNValue = Forces[3 * Foot];
            Feet[Foot].FSValue = Forces[3 * Foot + 1];
            Feet[Foot].FTValue = Forces[3 * Foot + 2];
        }
    } else {
        const auto Forces = File.Records<double>("FOOTFOR", Feet.size(), 1);
        for (std::size_t Foot = 0; Foot < Forces.size(); ++Foot)
            Feet[Foot].FNValue = Forces[Foot];
    }
}

// The number of piles, then each one's number of segments; every segment has three nodes of its own.
void ReadVolumePiles(const TStepReading& R)
{
    const TKernelFile& File = R.Files.XXX;
    const auto Counts = CutterOf<std::int32_t>(File, "FSVPILC");
    const auto Materials = File.Values<std::int32_t>("FSVPILM");
    const auto Values = File.Values<double>("FSVPILC");
    if (Counts.Values().empty() || Materials.empty() || Values.empty())
        return;
    std::vector<TSvkPoint> Coords;
    for (std::size_t Pos = 0; Pos + 3 <= Values.size(); Pos += 3)
        Coords.push_back({Values[Pos], Values[Pos + 1], Values[Pos + 2]});
    CheckCoords(File, "XXX.FSVPILCR", Coords);

    TMesh& Mesh = R.Model.Mesh;
    std::vector<TMshVolumePile> Piles;
    qint64 UsedNodes = 0;
    for (const qint64 Segments : Counts.Cut(1, Counts.Value(0))) {
        // The sign of a segment count makes no difference: both 2 and -2 give 6 nodes.
        const qint64 NodeCount = 3 * std::abs(Segments);
        if (UsedNodes + NodeCount > std::ssize(Coords))
            File.ThrowWrongSize("XXX.FSVPILCR");
        TArrayOfInteger& Numbers = Piles.emplace_back().Nodes;
        Numbers.resize(NodeCount);
        // Numbers count from 1 here. With 100 nodes in the mesh, piles of 2 and 3 segments get 101
        // to 106 and 107 to 115.
        std::iota(Numbers.begin(), Numbers.end(), Mesh.NodeCount() + int(UsedNodes) + 1);
        UsedNodes += NodeCount;
    }
    // Added only when every pile has passed the size check, so that a wrong file leaves the mesh
    // as it was. It also keeps Mesh.NodeCount() constant while the loop above numbers the nodes.
    for (const TSvkPoint& Coord : std::span(Coords).first(UsedNodes))
        Mesh.AddNode(Coord);

    TStructureBuilder& Builder = R.Model.StructureBuilder;
    Builder.Arrays.VolumePiles = std::move(Piles);
    Builder.Arrays.VolumePileMat.assign(Materials.begin(), Materials.end());
    Builder.BuildVolumePiles();
}

// Per node the total, the incremental and the phase displacement.
void ReadVolumePileDisplacements(const TStepReading& R, const TResultGroupSet& Groups)
{
    constexpr std::pair<TResultGroup, TResultBuffer> Columns[] = {
        {rgTotalDisplacements, rbTotalDisplacements},
        {rgIncrementalDisplacements, rbIncrementalDisplacements},
        {rgPhaseDisplacements, rbPhaseDisplacements}};
    const auto Piles = R.Model.Structures.Items(fsVolumePile);
    if (Piles.empty() || R.Files.XXX.Count<double>("FSVPILU") == 0)
        return;
    // Treats the nodes of all piles as one run, because they were added in a row.
    const qint64 FirstNode = Piles.front().FirstNode(), Count = Piles.back().LastNode() - FirstNode + 1;
    for (std::size_t Column = 0; Column < std::size(Columns); ++Column) {
        const auto [Group, Buffer] = Columns[Column];
        if (!Groups.Has(Group))
            continue;
        // Nine values per node, three per column: the phase displacement of node 4 starts at 9 * 4
        // + 3 * 2 = 42.
        const auto Values = CutterOf<double>(R.Files.XXX, "FSVPILU").Cut(0, 9 * Count);
        const std::span<double> Target = R.Results.Edit(Buffer);
        for (qint64 Node = 0; Node < Count && !Target.empty(); ++Node)
            std::copy_n(Values.begin() + 9 * Node + 3 * Column, 3, Target.begin() + 3 * (FirstNode + Node));
    }
}
