#include "loading/mesh/MeshBlocks.h"

#include "model/DataModel.h"

#include <algorithm>

TKernelFile OpenNeeded(const QString& Code, const QString& FileName)
{
    TKernelFile File(Code, FileName);
    if (!File.IsPresent())
        File.Raise(TranslateFormat("File not found: %s", FileName));
    return File;
}

void CheckCoords(const TKernelFile& File, const QString& Label, std::span<const TSvkPoint> Coords)
{
    const auto IsSomewhere = [](const TSvkPoint& Coord) {
        constexpr double Limit = 1e15;
        return std::abs(Coord.X) < Limit && std::abs(Coord.Y) < Limit && std::abs(Coord.Z) < Limit;
    };
    if (const auto Found = std::ranges::find_if_not(Coords, IsSomewhere); Found != Coords.end())
        File.Raise(Label + ": " +
                   TranslateFormat("The coordinates of node %d make no sense.", Found - Coords.begin() + 1));
}

std::vector<std::int32_t> ClustersInOrder(const TClusterList& Clusters, qint64 ElementCount)
{
    std::vector<std::int32_t> Result;
    Result.reserve(ElementCount);
    for (std::size_t Cluster = 0; Cluster < Clusters.size(); ++Cluster) {
        const qint64 Room = ElementCount + 1 - qint64(Result.size()); // one too many tells enough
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
        File.Raise(Label + ": " + Error.Message());
    }
    Model.Mesh.Finish();
}
