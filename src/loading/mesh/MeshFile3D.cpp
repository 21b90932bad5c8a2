/*
 * Loads the ZMS file of a 3D project into the data model in two visits. ReadMeshFile3D runs a
 * fixed table of readers over a shared TReading3D: clusters and nodes come before the soil
 * elements, which need both, while beams, plates and the like are left as arrays in the
 * StructureBuilder for a later build. ReadGeneratedConditions3D opens the file again for fixities
 * and load values, and relies on the node count that the first visit stored in GenInfo. Readers
 * pass their results on through the model, so the order of the table matters.
 */
#include "core/program/Toggles.h"
#include "core/tasks/ReserveInParallel.h"
#include "loading/KernelFile.h"
#include "loading/mesh/LoadBlocks3D.h"
#include "loading/mesh/MeshBlocks.h"
#include "loading/projects/ProjectFiles.h"
#include "model/DataModel.h"
#include "storage/project/ProjectDir.h"

#include <algorithm>
#include <cmath>

// The mesh file of 3D projects: clusters, nodes, soil elements, and structures as arrays for the structure
// builder.

namespace {

// Holds references only, so the file, the directory and the model must outlive it.
struct TReading3D
{
    const TKernelFile& File;
    const TProjectDir& ProjectDir;
    TDataModel& Model;

    std::span<const int> Integers(const char* Name) const { return File.Values<std::int32_t>(Name); }
    std::span<const double> Doubles(const char* Name) const { return File.Values<double>(Name); }
};

// --- Nodes and soil

void ReadClusters(const TReading3D& R)
{
    R.File.Check({{"CLUSTEL", btInteger, TBlockRule::Needed, TBlockRule::AtLeast, 0, "ZMS.CLUSTERI"}});
    if (!R.File.Has<std::int32_t>("FSCLUST") && !R.File.Has<std::int32_t>("ELCLUST"))
        R.File.Throw(TranslateText("Unable to find ZMS.FSCLUSTI or ZMS.ELCLUSTI"));
    R.Model.Clusters.clear();
    for (const int ElementCount : R.Integers("CLUSTEL")) {
        if (ElementCount < 0)
            R.File.ThrowWrongSize("ZMS.CLUSTELI");
        TCluster& Cluster = R.Model.Clusters.emplace_back();
        // A running number from 1, which ReadSoilElements replaces where FSCLUST has an ID for the
        // cluster.
        Cluster.ID = int(R.Model.Clusters.size());
        Cluster.Nel = ElementCount;
    }
}

void ReadNodes(const TReading3D& R)
{
    R.File.Check({{"NODECOO", btDouble}});
    const qint64 Count = R.File.Count<double>("NODECOO") / 3;
    std::vector<TSvkPoint> Coords;
    ReserveInParallel(Coords, Count);
    Coords.resize(Count);
    // The coordinates are read straight into the points as one flat run of doubles, which works
    // only while a point is exactly three doubles without padding.
    static_assert(sizeof(TSvkPoint) == 3 * sizeof(double));
    R.File.ReadInto("NODECOO", std::span(reinterpret_cast<double*>(Coords.data()), 3 * Coords.size()));
    CheckCoords(R.File, "ZMS.NODECOOR", Coords);
    R.Model.Mesh.SetElementType(R.Model.GenInfo.NrNodesPerElement, true);
    R.Model.Mesh.SetNodes(std::move(Coords));
    // ReadFixities later uses this count to limit what it takes from DISPLAC.
    R.Model.GenInfo.NrNodes = int(Count);
}

// Newer files name the cluster of every element, older ones have the elements cluster after cluster.
std::vector<std::int32_t> ClustersOfElements(const TReading3D& R, qint64 Count)
{
    const qint64 ClusterCount = qint64(R.Model.Clusters.size());
    std::vector<std::int32_t> Clusters;
    if (R.File.Has<std::int32_t>("FSCLUST")) {
        Clusters = ClustersInOrder(R.Model.Clusters, Count);
    } else {
        const auto Numbers = R.Integers("ELCLUST");
        // Numbers count from 1 in the file and from 0 in the result. The first one outside the
        // clusters ends the loop, so the list stays short and the check below reports the
        // position: 1, 1, 0 for three elements stops with two entries and names element 2, counted
        // from 0.
        for (const qint64 Number : Numbers.first(std::min(Numbers.size(), std::size_t(Count)))) {
            if (Number < 1 || Number > ClusterCount)
                break;
            Clusters.push_back(int(Number - 1));
        }
    }
    if (qint64(Clusters.size()) < Count)
        R.File.Throw(TranslateText("No cluster found for soil element") + ' ' +
                     QString::number(Clusters.size()));
    // Can only shorten the list, as one below Count has thrown already.
    Clusters.resize(Count);
    return Clusters;
}

void ReadSoilElements(const TReading3D& R)
{
    TGenInfo& Info = R.Model.GenInfo;
    const int NodeCount = Info.NrNodesPerElement;
    // Elements of 15 nodes are taken from SOILELM even if FSSOILC exists; others prefer FSSOILC.
    const char* Name = NodeCount != 15 && R.File.Has<std::int32_t>("FSSOILC") ? "FSSOILC" : "SOILELM";
    if (!R.File.Has<std::int32_t>(Name))
        R.File.Throw(TranslateText("Unable to find soil element connectivity block(ZMS)"));
    auto Nodes = R.Integers(Name);
    // Without a count the block itself sets it, and an incomplete element at its end is dropped:
    // 47 values at 10 nodes give 47 / 10 * 10 = 40 values and 4 elements. A count that is already
    // set must match the block exactly, or the next check throws.
    if (Info.NrSoilElements == 0) {
        Nodes = Nodes.first(Nodes.size() / NodeCount * NodeCount);
        Info.NrSoilElements = int(Nodes.size() / NodeCount);
    }
    if (qint64(Nodes.size()) != qint64(NodeCount) * Info.NrSoilElements)
        R.File.Throw(TranslateText("Wrong size of soil element connectivity block(ZMS)"));
    SetSoilElements(R.Model, R.File, QString("ZMS.%1I").arg(Name), Nodes,
                    ClustersOfElements(R, Info.NrSoilElements));

    // A cluster of an older file is called as its first element says.
    const TMesh& Mesh = R.Model.Mesh;
    if (const auto IDs = R.Integers("FSCLUST"); !IDs.empty()) {
        // The IDs are per element and start at index 1, so First steps over whole clusters: with 4
        // and 3 elements they take IDs[1] and IDs[5]. Clusters past the end of the block keep
        // their running number. The elements must have been assigned by SetSoilElements before.
        std::size_t First = 1;
        for (std::size_t Cluster = 0; Cluster < R.Model.Clusters.size(); ++Cluster) {
            if (First < IDs.size())
                R.Model.Clusters[Cluster].ID = IDs[First];
            First += Mesh.ElementsOfCluster(int(Cluster)).size();
        }
    }

    double Smallest = 1e200;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        Smallest = std::min(Smallest, Mesh.Det(Element));
    // A negative determinant counts as 0, so that the root stays a number. A smallest determinant
    // of 16 gives 2.
    Info.SmallestElem = std::sqrt(std::max(Smallest, 0.0)) * 0.5;
}

// Replaces all fixities by those from DISPLAC, then appends the single nodes of DISPLA2.
void ReadFixities(const TReading3D& R)
{
    TNodeFixities& Fixities = R.Model.Fixities;
    const auto All = R.Doubles("DISPLAC");
    Fixities = FixitiesOfAllNodes(All.first(std::min(All.size(), 3 * std::size_t(R.Model.GenInfo.NrNodes))));

    // Single nodes: a direction is fixed where the other two are either fixed or free.
    const auto Single = R.Doubles("DISPLA2");
    // Records of four values: the node number, then one value per direction. An incomplete record
    // at the end is ignored.
    for (std::size_t Pos = 0; Pos + 4 <= Single.size(); Pos += 4) {
        const int Number = ToInteger(Single[Pos]);
        const auto IsClear = [&](int Direction) {
            return IsFixed(Single[Pos + Direction]) || std::abs(Single[Pos + Direction]) > 1e10;
        };
        // One direction that is neither fixed nor beyond 1e10 drops the whole record, even if the
        // other two are fixed. Where X and Z are fixed and Y is merely beyond 1e10, the node goes
        // into the lists of X and Z.
        if (!IsClear(1) || !IsClear(2) || !IsClear(3))
            continue;
        std::vector<int>* Lists[] = {&Fixities.X, &Fixities.Y, &Fixities.Z};
        for (int Direction = 0; Direction < 3; ++Direction)
            if (IsFixed(Single[Pos + 1 + Direction]))
                Lists[Direction]->push_back(Number);
    }
}

// --- Structures

// Blocks that go to the structure builder as they are. Those of a line count only when its first block has
// values.
struct TStructureBlocks
{
    // Pairs a block with the array it fills. The pointer to member lets one loop in ReadStructures
    // serve every row of the table.
    struct TIntegers
    {
        const char* Name;
        std::vector<int> TStructureArrays::*Target;
    };
    TIntegers Elements;
    TIntegers Chains;
    // Both stay null for kinds without local axes in the table, such as walls, and ReadStructures
    // tests Axes before it uses the name.
    const char* AxesName = nullptr;
    std::vector<double> TStructureArrays::*Axes = nullptr;
};
using TArrays = TStructureArrays;
constexpr TStructureBlocks StructureBlocks[] = {
    {{"FSBEAMC", &TArrays::Beams},
     {"FSBEAMN", &TArrays::BeamChainNumbers},
     "LOCALCB",
     &TArrays::BeamLocalAxes},
    {{"FSPLATC", &TArrays::Plates},
     {"FSPLATN", &TArrays::PlateChainNumbers},
     "LOCALCP",
     &TArrays::PlateLocalAxes},
    {{"GEOGRDC", &TArrays::GeoGrids},
     {"GEOGRDN", &TArrays::GeoGridChainNumbers},
     "LOCALCG",
     &TArrays::GeoGridLocalAxes},
    {{"FSWALLC", &TArrays::Walls}, {"FSWALLN", &TArrays::WallChainNumbers}},
    {{"FSINTFA", &TArrays::Interfaces},
     {"FSINTFN", &TArrays::InterfaceChainNumbers},
     "LOCALCI",
     &TArrays::InterfaceLocalAxes},
    {{"FSSUP1C", &TArrays::PointSupports}, {"FSSUP1N", &TArrays::PointSupportChainNumbers}},
};

void ReadStructures(const TReading3D& R)
{
    TStructureArrays& Arrays = R.Model.StructureBuilder.Arrays;
    // Overwrites the target even if the block has no values, and tells whether it had some.
    const auto Take = [&](const TStructureBlocks::TIntegers& Block) {
        const auto Values = R.Integers(Block.Name);
        (Arrays.*Block.Target).assign(Values.begin(), Values.end());
        return !Values.empty();
    };
    for (const TStructureBlocks& Blocks : StructureBlocks) {
        // The elements are empty now, but chains and axes keep what the arrays held before.
        if (!Take(Blocks.Elements))
            continue;
        Take(Blocks.Chains);
        if (Blocks.Axes) {
            const auto Axes = R.Doubles(Blocks.AxesName);
            (Arrays.*Blocks.Axes).assign(Axes.begin(), Axes.end());
        }
    }
    // Else those of the input file hold.
    if (!Arrays.Interfaces.empty() && R.File.Has<double>("FSINTFA")) {
        // The name stands for two blocks, told apart by value type: the integers are the interface
        // elements taken above, the doubles their thickness.
        const auto Thickness = R.Doubles("FSINTFA");
        Arrays.InterfaceVThickness.assign(Thickness.begin(), Thickness.end());
    }
    const auto Anchors = R.Integers(R.File.Has<std::int32_t>("NODANCH") ? "NODANCH" : "FSANCHC");
    Arrays.Anchors.assign(Anchors.begin(), Anchors.end());
}

// Walks a block of groups that start with their number of elements, whose sign doesn't matter.
template <typename F>
void ForEachGroup(const TKernelFile& File, const QString& Label, std::span<const int> Values, qint64 Pos,
                  int ValuesPerElement, F Visit)
{
    const TCutter Block(File, Label, Values);
    while (Pos < qint64(Values.size())) {
        // Widened before abs, since the smallest int has no positive counterpart. With 3 values
        // per element, a header of -2 at position 0 gives a count of 6: the group is at positions
        // 1 to 6 and the next header at 7. A header of 0 makes an empty group and doesn't end the
        // walk.
        const qint64 Count = ValuesPerElement * std::abs(qint64(Values[Pos]));
        Visit(Block.Cut(Pos + 1, Count));
        Pos += Count + 1;
    }
}

// Per element 3 nodes and the soil element that holds it.
void ReadEmbeddedPiles(const TReading3D& R)
{
    std::vector<TMshEmbeddedStructure> Piles;
    // The groups start at index 2; the two values before them are not used here. Each group makes
    // one pile, even one without elements.
    ForEachGroup(R.File, "ZMS.FSEPILCI", R.Integers("FSEPILC"), 2, 4, [&](std::span<const int> Elements) {
        TMshEmbeddedStructure& Pile = Piles.emplace_back();
        for (std::size_t Pos = 0; Pos < Elements.size(); Pos += 4) {
            Pile.Nodes.insert(Pile.Nodes.end(), {Elements[Pos], Elements[Pos + 1], Elements[Pos + 2]});
            Pile.SoilElem.push_back(Elements[Pos + 3]);
        }
    });
    if (!Piles.empty()) {
        TStructureArrays& Arrays = R.Model.StructureBuilder.Arrays;
        const auto Axes = R.Doubles("LOCALCE");
        Arrays.EmbeddedPileLocalAxes.assign(Axes.begin(), Axes.end());
        Arrays.EmbeddedPilesAndAnchorGroutBodies = std::move(Piles);
        Arrays.NoGroutBodies = R.Model.GenInfo.ProjectType != ptSorvik3DKanvo;
    }
    R.File.Check({{"EPBASEP", btDouble, TBlockRule::MayBeEmpty, TBlockRule::Multiple, 6}});
}

void ReadHeatpipes(const TReading3D& R)
{
    const auto Values = R.Integers("HPNODES");
    // Without this block the heat pipes, their properties and the found flag stay as they were.
    if (Values.empty())
        return;
    TVarmonData& Varmon = R.Model.VarmonData;
    Varmon.MshHeatpipes.clear();
    ForEachGroup(R.File, "ZMS.HPNODESI", Values, 0, 3, [&](std::span<const int> Nodes) {
        Varmon.MshHeatpipes.emplace_back(Nodes.begin(), Nodes.end());
    });
    Varmon.FoundBlocks.Include(vmbHPNODESI);
    Varmon.MshHPProps.clear();
    const auto Properties = R.Doubles("HPDIPRP");
    // Each record has two integers stored as doubles, then two real values. An incomplete last
    // record is ignored.
    for (std::size_t Pos = 0; Pos + 4 <= Properties.size(); Pos += 4)
        Varmon.MshHPProps.push_back({ToInteger(Properties[Pos]), ToInteger(Properties[Pos + 1]),
                                     Properties[Pos + 2], Properties[Pos + 3]});
}

// --- Loads, wells and drains

void ReadLoads(const TReading3D& R)
{
    // This hands over the loads themselves; ReadLoadValues goes through the same table later and
    // fills in their values.
    for (const TLoadBlocks3D& Blocks : LoadBlocks3D)
        BuildLoads3D(R.File, Blocks, R.Model.StructureBuilder);
}

void ReadLoadValues(const TReading3D& R)
{
    for (const TLoadBlocks3D& Blocks : LoadBlocks3D)
        ReadLoadValues3D(R.File, Blocks, R.Model.Structures.Kind(Blocks.Type));
}

void ReadWellsAndDrains(const TReading3D& R)
{
    TStructureBuilder& Builder = R.Model.StructureBuilder;
    const int SideNodes = R.Model.GenInfo.NrSideNodes;
    // These are built at once, while beams or plates wait in the arrays until ConnectMesh.
    Builder.Build3DWells(R.Integers("WELLSCO"), SideNodes);
    Builder.Build3DLineDrains(R.Integers("DRAINLC"), SideNodes);
    Builder.Build3DSurfaceDrains(R.Integers("DRAINSC"));
}

// --- Frames: outlines from a file of their own, a hidden feature

void ReadFrames(const TReading3D& R)
{
    // With the toggle off, or without the file, the frames in the model stay untouched.
    if (!IsToggleOn("OUTPUT_KNOWS_FSD_FILE"))
        return;
    const TKernelFile File("FSD", R.ProjectDir.FSD());
    if (!File.IsPresent())
        return;
    // The node numbers below refer to these coordinates, not to the nodes of the mesh.
    const auto Coords = File.Values<double>("NODECOO");
    R.Model.Frames.clear();
    std::vector<TSvkPoint> Frame;
    for (const qint64 Node : File.Values<std::int32_t>("GENERAL")) {
        // A value of 0 or less closes the outline, and the exchange leaves an empty one to go on
        // with: 1, 2, 3, 0 makes one frame of three points. Points after the last closing value
        // are not kept.
        if (Node <= 0) {
            R.Model.Frames.push_back(std::exchange(Frame, {}));
            continue;
        }
        // Nodes count from 1, and node n takes the values 3n - 3 to 3n - 1, so node 2 needs at
        // least 6 values.
        if (3 * Node > qint64(Coords.size()))
            File.ThrowWrongSize("FSD.NODECOOR");
        Frame.push_back({Coords[3 * Node - 3], Coords[3 * Node - 2], Coords[3 * Node - 1]});
    }
}

} // namespace

void ReadMeshFile3D(const TProjectDir& ProjectDir, TDataModel& Model, TLoadSteps& Steps)
{
    using TRead = void (*)(const TReading3D&);
    // ReadClusters and ReadNodes must stay ahead of ReadSoilElements, which assigns elements to
    // clusters and takes determinants from the mesh.
    static constexpr TRead Reads[] = {ReadClusters,   ReadNodes,         ReadSoilElements,
                                      ReadStructures, ReadEmbeddedPiles, ReadHeatpipes,
                                      ReadLoads,      ReadFrames,        ReadWellsAndDrains};
    const TKernelFile File = OpenNeeded("ZMS", ProjectDir.ZMS());
    ReadAll(std::span<const TRead>(Reads), ReadSoilElements, TReading3D{File, ProjectDir, Model}, Steps);
}

void ReadGeneratedConditions3D(const TProjectDir& ProjectDir, TDataModel& Model)
{
    const TKernelFile File = OpenNeeded("ZMS", ProjectDir.ZMS());
    const TReading3D Reading{File, ProjectDir, Model};
    ReadFixities(Reading);
    ReadLoadValues(Reading);
}
