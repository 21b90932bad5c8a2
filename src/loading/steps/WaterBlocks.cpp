/*
 * Reads the water conditions of a step into the model, with ReadWater deciding what applies. Flow
 * projects only get phreatic lines; other projects get dry clusters and water loads, and in 2D
 * phreatic lines as well. What a former step left is reset before reading, because most blocks are
 * optional and the readers return early without them. Loads are taken from the step file if
 * possible and otherwise from the water file.
 */
#include "loading/mesh/MeshBlocks.h"
#include "loading/steps/StepFiles.h"

#include <algorithm>

// The water of a step: dry clusters, phreatic lines as they were drawn, and the pressure on the outside of
// the model.

namespace {

void ReadDryClusters(const TStepReading& R)
{
    TDataModel& Model = R.Model;
    // Without the block, this is the result: no cluster is dry.
    for (TCluster& Cluster : Model.Clusters)
        Cluster.IsDry = false;
    const char* Name = R.Is3D() ? "CLUSDRY" : "ELEMDRY";
    // In 3D there is a value per cluster, in 2D one per element; the check covers the indices used
    // below.
    R.Files.WXX.Check(
        {{Name, btInteger, TBlockRule::MayBeEmpty, R.Is3D() ? TBlockRule::Exactly : TBlockRule::AtLeast,
          R.Is3D() ? qint64(Model.Clusters.size()) : Model.Mesh.ElementCount(),
          R.Is3D() ? "XXX.CLUSDRYI" : nullptr}});
    // A 1 has opposite meanings: in 3D it marks a dry cluster, in 2D a wet element. A 2D cluster
    // without elements counts as dry once the block has values.
    const auto Values = R.Files.WXX.Values<std::int32_t>(Name);
    for (std::size_t Index = 0; Index < Model.Clusters.size() && !Values.empty(); ++Index)
        Model.Clusters[Index].IsDry =
            R.Is3D() ? Values[Index] == 1 // a cluster; in 2D a wet element keeps its cluster wet
                     : std::ranges::none_of(Model.Mesh.ElementsOfCluster(int(Index)),
                                            [&](int Element) { return Values[Element] == 1; });
}

// --- 2D

// The ends of the segments between points that are given as x, y, x, y ...
std::vector<TSvkPoint> SegmentsOf(std::span<const double> Points)
{
    std::vector<TSvkPoint> Result;
    // Inner points appear twice, as the end of one segment and the start of the next: A, B, C
    // becomes A, B, B, C. A single point gives nothing.
    for (std::size_t Pos = 0; Pos + 4 <= Points.size(); Pos += 2) {
        Result.push_back({Points[Pos], Points[Pos + 1], 0});
        Result.push_back({Points[Pos + 2], Points[Pos + 3], 0});
    }
    return Result;
}

void ReadPhreaticLines(const TStepReading& R)
{
    TDataModel& Model = R.Model;
    const TKernelFile& File = R.Files.WXX;
    Model.InputPhreaticLine.clear();
    for (TCluster& Cluster : Model.Clusters)
        Cluster.PhreaticLine.clear();

    // The number of points of the general line, then a flag and a number per cluster.
    if (!R.Files.IsFlow && File.Count<std::int32_t>("PHREAT_") > 0 && File.Has<double>("PHREAT_")) {
        // One count plus two numbers per cluster; the indices below depend on this size.
        File.Check({{"PHREAT_", btInteger, TBlockRule::Needed, TBlockRule::Exactly,
                     2 * qint64(Model.Clusters.size()) + 1}});
        const auto Counts = File.Values<std::int32_t>("PHREAT_");
        const TCutter Points(File, "WXX.PHREAT_R", File.Values<double>("PHREAT_"));
        Model.InputPhreaticLine = SegmentsOf(Points.Cut(0, 2 * qint64(Counts[0])));
        qint64 Pos = 2 * qint64(Counts[0]);
        for (std::size_t Index = 0; Index < Model.Clusters.size(); ++Index)
            if (Counts[2 * Index + 1] > 0) {
                const auto Line = Points.Cut(Pos, 2 * qint64(Counts[2 * Index + 2]));
                Model.Clusters[Index].PhreaticLine = SegmentsOf(Line);
                Pos += qint64(Line.size());
            }
    }
    // Newer files give the general line as segments.
    const TKernelFile& Segments = R.Files.IsFlow ? R.Files.NXX : File;
    // Replaces only the general line; lines of clusters read above stay.
    if (Segments.Has<double>("PHREATF")) {
        Segments.Check({{"PHREATF", btDouble, TBlockRule::Needed, TBlockRule::Multiple, 4}});
        const auto Points = Segments.Values<double>("PHREATF");
        Model.InputPhreaticLine.clear();
        // The points already come as pairs of ends, so they are copied as they are. SegmentsOf
        // would double the inner ones.
        for (std::size_t Pos = 0; Pos < Points.size(); Pos += 2)
            Model.InputPhreaticLine.push_back({Points[Pos], Points[Pos + 1], 0});
    }
}

void ReadWaterLoads2D(const TStepReading& R)
{
    const bool HasStep = R.Files.XXX.IsPresent();
    const TKernelFile& File = HasStep ? R.Files.XXX : R.Files.WXX;
    // PRBNDWP is preferred in the water file, but only if both its integers and its reals are
    // there.
    const char* Name =
        !HasStep && File.Has<std::int32_t>("PRBNDWP") && File.Has<double>("PRBNDWP") ? "PRBNDWP" : "BOUNDWP";
    auto Nodes = File.Values<std::int32_t>(Name);
    const int SideNodes = R.Model.GenInfo.NrSideNodes;
    std::vector<int> Chains;
    if (HasStep) {
        // A step file has no chain numbers, so the sides are simply counted from 0.
        for (std::size_t Side = 0; Side < Nodes.size() / SideNodes; ++Side)
            Chains.push_back(int(Side));
    } else if (const auto End = std::ranges::find(Nodes, -1); End != Nodes.end()) {
        // The phase's file has the sides' chains first, up to a -1.
        Chains.assign(Nodes.begin(), End);
        // Skips the chains and the -1 itself: after 4, 7, -1 the nodes start at index 3. Without a
        // -1 there are no chains, and nothing is built.
        Nodes = Nodes.subspan(Chains.size() + 1);
    }
    if (Chains.empty() || !File.Has<double>(Name))
        return;
    const qint64 Count = qint64(Chains.size()) * SideNodes;
    const QString Label = HasStep ? "XXX.BOUNDWP" : "WXX.BOUNDWP";
    const auto Numbers = TCutter(File, Label + 'I', Nodes).Cut(0, Count);
    // Node numbers beyond those of the mesh file are refused before the builder gets them.
    if (std::ranges::any_of(Numbers, [&](int Number) { return Number > R.Model.Mesh.FileNodeCount(); }))
        File.ThrowWrongSize(Label + 'I');
    R.Model.StructureBuilder.BuildWaterLoads2D(
        SideNodes, Chains, Numbers, TCutter(File, Label + 'R', File.Values<double>(Name)).Cut(0, Count));
}

// --- 3D

void ReadWaterLoads3D(const TStepReading& R)
{
    const bool IsInStep = R.Files.XXX.Has<std::int32_t>("FSEWPRC");
    const TKernelFile& File = IsInStep ? R.Files.XXX : R.Files.WXX;
    const auto Nodes = File.Values<std::int32_t>("FSEWPRC");
    if (Nodes.empty())
        return;
    File.Check({{"FSEWPRS", btDouble}});
    // The loads have to be built from the nodes first, as the forces below are stored at the
    // places of the new items.
    R.Model.StructureBuilder.Arrays.WDistLoads.assign(Nodes.begin(), Nodes.end());
    R.Model.StructureBuilder.BuildWDistLoads();
    TStructureKind& Loads = R.Model.Structures.Kind(fsWDistLoad);
    const TCutter Forces(File, IsInStep ? "XXX.FSEWPRSR" : "WXX.FSEWPRSR", File.Values<double>("FSEWPRS"));
    // Runs on from load to load, three components per node, so the items must be in the order of
    // the file. After a load with 6 nodes, the next starts at 18.
    qint64 Pos = 0;
    for (const TStructure& Load : Loads.Items)
        for (int Node = 0; Node < Load.NodeCount; ++Node, Pos += 3) {
            const auto Force = Forces.Cut(Pos, 3);
            Loads.Forces.SetVector(Load.FirstForces + Node, ffExternalForce, {Force[0], Force[1], Force[2]});
        }
}

} // namespace

void ReadWater(const TStepReading& R)
{
    // Returns before the resets below, so dry flags and loads are not touched.
    if (R.Files.IsFlow)
        return ReadPhreaticLines(R); // all that these projects have
    ReadDryClusters(R);
    // Done for both dimensions before reading, since either reader may return without building
    // any.
    R.Model.Structures.Clear(fsWDistLoad); // those of the former step
    if (R.Is3D()) {
        ReadWaterLoads3D(R);
    } else {
        ReadPhreaticLines(R);
        ReadWaterLoads2D(R);
    }
}
