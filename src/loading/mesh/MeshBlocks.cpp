/*
 * Holds the steps that several mesh readers have in common: cutting node lines out of blocks,
 * deriving fixities, checking coordinates and handing soil elements to the mesh. Sizes and offsets
 * come from the file, so they are checked or limited before use. Errors are thrown through the
 * TKernelFile.
 */
#include "loading/mesh/MeshBlocks.h"

#include "model/DataModel.h"

#include <algorithm>

std::vector<TNodeLine> ReadNodeLines(const TKernelFile& File, const TNodeLineBlocks& Blocks)
{
    const auto Nodes = CutterOf<std::int32_t>(File, Blocks.NodesName);
    if (Nodes.Values().empty())
        return {};
    const auto Records = File.Values<std::int32_t>(Blocks.RecordsName);
    const std::size_t Width = Blocks.RecordWidth;
    std::vector<TNodeLine> Result;
    qint64 Pos = 0;
    for (std::size_t Line = 0; Line < Records.size() / Width; ++Line) {
        const auto Record = Records.subspan(Line * Width, Width);
        if (Record[0] != 0)
            Result.push_back({int(Line) + 1, Record, Nodes.Cut(Pos, Record[0])});
        Pos += Record[0];
    }
    return Result;
}

TNodeFixities FixitiesOfAllNodes(std::span<const double> Displacements)
{
    const auto IsFixedOrFree = [](double U) { return IsFixed(U) || U > 99000; };
    TNodeFixities Result;
    for (std::size_t Node = 0; Node < Displacements.size() / 3; ++Node) {
        const double X = Displacements[3 * Node], Y = Displacements[3 * Node + 1],
                     Z = Displacements[3 * Node + 2];
        const int Number = int(Node) + 1;
        // X = 0 with Y = 100000 fixes X only; X = 0 with Y = 0.5 fixes neither.
        if (IsFixed(X) && IsFixedOrFree(Y))
            Result.X.push_back(Number);
        if (IsFixed(Y) && IsFixedOrFree(X))
            Result.Y.push_back(Number);
        if (IsFixed(Z))
            Result.Z.push_back(Number);
    }
    return Result;
}

TKernelFile OpenNeeded(const QString& Code, const QString& FileName)
{
    TKernelFile File(Code, FileName);
    if (!File.IsPresent())
        File.Throw(TranslateFormat("File not found: %s", FileName));
    return File;
}

void CheckCoords(const TKernelFile& File, const QString& Label, std::span<const TSvkPoint> Coords)
{
    const auto IsPlausible = [](const TSvkPoint& Coord) {
        constexpr double Limit = 1e15;
        // Comparisons with NaN are false, so NaN fails here as well as infinity.
        return std::abs(Coord.X) < Limit && std::abs(Coord.Y) < Limit && std::abs(Coord.Z) < Limit;
    };
    if (const auto Found = std::ranges::find_if_not(Coords, IsPlausible); Found != Coords.end())
        File.Throw(Label + ": " +
                   TranslateFormat("The coordinates of node %d make no sense.", Found - Coords.begin() + 1));
}

std::vector<std::int32_t> ClustersInOrder(const TClusterList& Clusters, qint64 ElementCount)
{
    std::vector<std::int32_t> Result;
    Result.reserve(ElementCount);
    for (std::size_t Cluster = 0; Cluster < Clusters.size(); ++Cluster) {
        // Counts 1 and 2 give 0, 1, 1. The limit keeps a huge count in a damaged file from filling
        // the memory: the result never exceeds ElementCount + 1.
        const qint64 Room = ElementCount + 1 - qint64(Result.size()); // one too many shows the mismatch
        Result.insert(Result.end(), std::min<qint64>(Clusters[Cluster].Nel, Room), std::int32_t(Cluster));
    }
    return Result;
}

void SetSoilElements(TDataModel& Model, const TKernelFile& File, const QString& Label,
                     std::span<const std::int32_t> NodeNumbers, std::vector<std::int32_t> ClusterIndices)
{
    try {
        Model.Mesh.SetElements(NodeNumbers, std::move(ClusterIndices));
    } catch (const EMesh& Error) {
        // EMesh knows nothing of the file, so the error is thrown again with the block's label.
        File.Throw(Label + ": " + Error.Message());
    }
    Model.Mesh.Finish();
}
