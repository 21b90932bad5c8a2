#include "loading/mesh/MeshBlocks.h"
#include "loading/steps/StepFiles.h"

#include <algorithm>

// Fixed nodes and prescribed displacements of single nodes. The kernel writes both as the displacement of a
// node: 0 is a fixed direction, a huge value a free one, and anything else is prescribed.

namespace {

constexpr double FreeDisplacement = 1e20;

struct TNodeDisplacement
{
    int Position; // of the record in its block, from 1
    int Node;     // index
    TSvkPoint Value;

    static bool IsFree(double U) { return std::abs(U) > FreeDisplacement / 10; }
    bool IsPrescribed() const
    {
        const auto Prescribes = [](double U) { return !IsFixed(U) && !IsFree(U); };
        return Prescribes(Value.X) || Prescribes(Value.Y) || Prescribes(Value.Z);
    }
};

// Records of a node number and its displacement; Z is free in 2D. Those that name no node are left out.
std::vector<TNodeDisplacement> ReadDisplacements(const TStepReading& R, const TKernelFile& File)
{
    const auto Values = File.Values<double>("DISPLA2");
    const std::size_t Width = R.Is3D() ? 4 : 3;
    std::vector<TNodeDisplacement> Result;
    Result.reserve(Values.size() / Width);
    for (std::size_t Pos = 0; Pos + Width <= Values.size(); Pos += Width)
        if (const int Node = R.Model.Mesh.FindNode(ToInteger(Values[Pos])); Node >= 0)
            Result.push_back(
                {int(Pos / Width) + 1,
                 Node,
                 {Values[Pos + 1], Values[Pos + 2], R.Is3D() ? Values[Pos + 3] : FreeDisplacement}});
    return Result;
}

const TKernelFile& StepFileElsePhaseFile(const TStepReading& R)
{
    return R.Files.XXX.Has<double>("DISPLA2") ? R.Files.XXX : R.Files.LXX;
}

// A node that is named several times gets the sum of what is not free.
std::vector<TNodeDisplacement> SumPerNode(std::vector<TNodeDisplacement> Records)
{
    const auto Add = [](double& Sum, double U) {
        if (TNodeDisplacement::IsFree(Sum))
            Sum = U;
        else if (!TNodeDisplacement::IsFree(U))
            Sum += U;
    };
    std::ranges::stable_sort(Records, {}, &TNodeDisplacement::Node);
    std::vector<TNodeDisplacement> Result;
    for (const TNodeDisplacement& Record : Records)
        if (!Result.empty() && Result.back().Node == Record.Node) {
            TSvkPoint& Sum = Result.back().Value;
            Add(Sum.X, Record.Value.X);
            Add(Sum.Y, Record.Value.Y);
            Add(Sum.Z, Record.Value.Z);
        } else
            Result.push_back(Record);
    return Result;
}

} // namespace

void ReadFixities(const TStepReading& R)
{
    const TKernelFile& PhaseFile = R.Files.LXX;
    TNodeFixities& Fixities = R.Model.Fixities;
    if (R.Is3D()) {
        const auto OfAllNodes = PhaseFile.Records<double>("DISPLAC", R.Model.Mesh.FileNodeCount(), 3);
        if (!OfAllNodes.empty())
            Fixities = FixitiesOfAllNodes(OfAllNodes);
    } else if (PhaseFile.Has<std::int32_t>("FIXROTA")) {
        const auto Nodes = PhaseFile.Values<std::int32_t>("FIXROTA");
        Fixities.Rotation.assign(Nodes.begin(), Nodes.end());
    }

    const TKernelFile& File = R.Is3D() ? PhaseFile : StepFileElsePhaseFile(R);
    if (!File.Has<double>("DISPLA2"))
        return;
    Fixities.X = Fixities.Y = Fixities.Z = {};
    for (const TNodeDisplacement& Record : ReadDisplacements(R, File)) {
        if (IsFixed(Record.Value.X))
            Fixities.X.push_back(Record.Node + 1);
        if (IsFixed(Record.Value.Y))
            Fixities.Y.push_back(Record.Node + 1);
        if (IsFixed(Record.Value.Z))
            Fixities.Z.push_back(Record.Node + 1);
    }
}

void ReadNodeDisplacements(const TStepReading& R)
{
    TStructureList& Structures = R.Model.Structures;
    int Count = 0;
    for (const TNodeDisplacement& Record : R.Is3D()
                                               ? SumPerNode(ReadDisplacements(R, StepFileElsePhaseFile(R)))
                                               : ReadDisplacements(R, R.Files.LXX)) {
        if (!Record.IsPrescribed())
            continue;
        TStructure Point(scPrescribedDisplacement, R.Is3D() ? ++Count : Record.Position, 1);
        Point.Nodes[0] = Record.Node;
        Point.LocalCoords.Location = R.Model.Mesh.Coords()[Record.Node];
        const int ForceRecord = Structures.Add(std::move(Point), R.Model.Mesh).FirstForces;
        Structures.Kind(fsPrediscDispl).Forces.SetVector(ForceRecord, ffExternalForce, Record.Value);
    }
}
