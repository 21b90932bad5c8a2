/*
 * Fills the model from a 2D mesh file by running a fixed list of small readers over one open file.
 * The readers share a TReading2D and pass results on through the model: fixities look up nodes in
 * the mesh, soil elements need the clusters, and stress points need the elements. Structures and
 * loads go to the StructureBuilder as spans of chain and node numbers. The counts in GenInfo must
 * be set before, because block sizes are checked against them. A block that does not fit throws,
 * and what earlier readers stored stays in the model.
 */
#include "loading/KernelFile.h"
#include "loading/mesh/MeshBlocks.h"
#include "loading/projects/ProjectFiles.h"
#include "model/DataModel.h"
#include "model/mesh/PointHash.h"

#include <algorithm>
#include <cmath>

// The mesh file of 2D projects: nodes, fixities, clusters and soil elements; structures, loads, wells and
// drains as elements. SN is the number of nodes on one side of a soil element.

namespace {

struct TReading2D
{
    const TKernelFile& File;
    TDataModel& Model;
    // Computed from Model when a TReading2D is made from file and model alone. It must stay
    // declared after Model, since members are initialized in that order.
    int SN = Model.GenInfo.NrSideNodes;

    std::span<const int> Integers(const char* Name) const { return File.Values<std::int32_t>(Name); }
    std::span<const double> Doubles(const char* Name) const { return File.Values<double>(Name); }
};

// --- Nodes and soil

void ReadNodes(const TReading2D& R)
{
    const qint64 Count = R.Model.GenInfo.NrNodes;
    // Exactly two values per node, x and y in turn, which keeps the indexing below within the
    // block.
    R.File.Check({{"NODECOO", btDouble, TBlockRule::Needed, TBlockRule::Exactly, 2 * Count}});
    const auto Values = R.Doubles("NODECOO");
    std::vector<TSvkPoint> Coords(Count);
    for (std::size_t Node = 0; Node < Coords.size(); ++Node)
        Coords[Node] = {Values[2 * Node], Values[2 * Node + 1], 0};
    CheckCoords(R.File, "MSH.NODECOOR", Coords);
    R.Model.Mesh.SetElementType(R.Model.GenInfo.NrNodesPerElement, false);
    R.Model.Mesh.SetNodes(std::move(Coords));
}

// Of several input nodes at one place the first stays; nodes that don't exist stay, too.
void RemoveDuplicates(std::vector<int>& InputNodes, const TMesh& Mesh)
{
    TSvkPointHash Places;
    std::erase_if(InputNodes, [&](int Number) {
        // Known is taken before FindOrAdd, so an index below it means that the place was there
        // already. For places A, B, A the indices are 0, 1, 0 against counts of 0, 1, 2, and only
        // the third node goes. Number is an input node that may be missing from the mesh; then
        // Node is negative and nothing is looked up.
        const int Node = Mesh.FindNode(Number), Known = int(Places.Points().size());
        return Node >= 0 && Places.FindOrAdd(Mesh.Coords()[Node]) < Known;
    });
}

void ReadFixities(const TReading2D& R)
{
    TNodeFixities& Fixities = R.Model.Fixities;
    bool IsX = true; // a negative value switches to the other direction
    // 5, 6, -1, 7 fixes nodes 5 and 6 in X and node 7 in Y. Another negative value would switch
    // back to X.
    for (const int Node : R.Integers("FIXATIO"))
        if (Node < 0)
            IsX = !IsX;
        else
            (IsX ? Fixities.X : Fixities.Y).push_back(Node);
    const auto Rotation = R.Integers("FIXROTA");
    Fixities.Rotation.assign(Rotation.begin(), Rotation.end());
    // The first value of the block is not taken over as a node. The test for empty protects
    // begin() + 1, and without values the input nodes stay as they are.
    if (const auto InputNodes = R.Integers("SIGNODE"); !InputNodes.empty())
        R.Model.InputNodes.assign(InputNodes.begin() + 1, InputNodes.end());
    // Needs the coordinates in the mesh, so ReadNodes must have run.
    RemoveDuplicates(R.Model.InputNodes, R.Model.Mesh);
}

// Takes the place of the fixities before. A direction is fixed where the other one is either fixed or free.
void ReadPrescribedFixities(const TReading2D& R)
{
    // Without this block the fixities from ReadFixities stay. With it, all three directions are
    // cleared, but Rotation is kept.
    if (!R.File.Has<double>("DISPLA2"))
        return;
    TNodeFixities& Fixities = R.Model.Fixities;
    Fixities.X.clear();
    Fixities.Y.clear();
    Fixities.Z.clear();
    const auto Values = R.Doubles("DISPLA2");
    // Records of node, x and y; an incomplete one at the end is ignored. With x = 0 and y = 1e11
    // the node is fixed in X only, with x = 0 and y = 0.5 in neither direction.
    for (std::size_t Pos = 0; Pos + 3 <= Values.size(); Pos += 3) {
        const int Node = ToInteger(Values[Pos]);
        const double X = std::abs(Values[Pos + 1]), Y = std::abs(Values[Pos + 2]);
        if (IsFixed(X) && (IsFixed(Y) || Y > 1e10))
            Fixities.X.push_back(Node);
        if (IsFixed(Y) && (IsFixed(X) || X > 1e10))
            Fixities.Y.push_back(Node);
    }
}

// Pairs (outline nodes, elements) per cluster up to a -1, then the outlines.
void ReadClusters(const TReading2D& R)
{
    R.File.Check({{"CLUSTER", btInteger}});
    const auto Values = R.Integers("CLUSTER");
    TClusterList& Clusters = R.Model.Clusters;
    Clusters.clear();
    std::size_t Pos = 0;
    // 4, 10, 3, 6, -1 gives a cluster with 4 outline nodes and 10 elements and one with 3 and 6.
    // The outlines then start at position 5 and 9.
    for (; Pos + 2 < Values.size() && Values[Pos] != -1; Pos += 2) {
        // A negative NPts would wrap around in the unsigned sum of the bounds check below, and a
        // negative Nel would break ClustersInOrder.
        if (Values[Pos] < 0 || Values[Pos + 1] < 0)
            R.File.ThrowWrongSize("MSH.CLUSTERI");
        TCluster& Cluster = Clusters.emplace_back();
        // IDs count from 1, while the elements refer to clusters by index from 0.
        Cluster.ID = int(Clusters.size());
        Cluster.NPts = Values[Pos];
        Cluster.Nel = Values[Pos + 1];
    }
    ++Pos;
    for (TCluster& Cluster : Clusters) {
        if (Pos + Cluster.NPts > Values.size())
            R.File.Throw(TranslateText("Read past end of ") + "MSH.CLUSTERI");
        Cluster.Connectivity.assign(Values.begin() + Pos, Values.begin() + Pos + Cluster.NPts);
        Pos += Cluster.NPts;
    }
}

void ReadContour(const TReading2D& R)
{
    R.File.Check({{"CONTOUR", btInteger}});
    const auto Nodes = R.Integers("CONTOUR");
    R.Model.Contour.assign(Nodes.begin(), Nodes.end());
}

void ReadSoilElements(const TReading2D& R)
{
    TGenInfo& Info = R.Model.GenInfo;
    const qint64 Count = Info.NrSoilElements;
    // The integer block has one value in front of the node numbers, which subspan(1) skips below.
    // The double block has one value per element.
    R.File.Check(
        {{"SOILELM", btInteger, TBlockRule::Needed, TBlockRule::Exactly, Info.NrNodesPerElement * Count + 1},
         {"SOILELM", btDouble, TBlockRule::Needed, TBlockRule::Exactly, Count}});
    std::vector<std::int32_t> Clusters = ClustersInOrder(R.Model.Clusters, Count);
    // ClustersInOrder stops at one element too many, so too few and too many both show up as a
    // different size.
    if (qint64(Clusters.size()) != Count)
        R.File.ThrowWrongSize("MSH.CLUSTERI");
    SetSoilElements(R.Model, R.File, "MSH.SOILELMI", R.Integers("SOILELM").subspan(1), std::move(Clusters));

    double Smallest = 1e200;
    for (const double Det : R.Doubles("SOILELM"))
        Smallest = std::min(Smallest, std::abs(Det));
    // Half the root of the smallest absolute value: 0.04 gives 0.1. Without elements the start
    // value leaves a huge size of 5e99, not zero.
    Info.SmallestElem = std::sqrt(Smallest) * 0.5;
}

// All x, then all y. A block of another size belongs to another mesh.
void ReadStressPoints(const TReading2D& R)
{
    // The stress point count comes from the mesh, so the soil elements must be set before.
    R.File.Check({{"GPOINTS", btDouble, TBlockRule::Needed, TBlockRule::Exactly,
                   2 * qint64(R.Model.Mesh.StressPointCount())}});
    const auto Values = R.Doubles("GPOINTS");
    R.Model.Mesh.SetStressPointCoords(Values.first(Values.size() / 2), Values.last(Values.size() / 2));
    R.File.Release<double>("GPOINTS");
}

// --- Structures

void ReadInterfaces(const TReading2D& R)
{
    // Each interface element has 2 * SN nodes. With SN = 3 and 10 elements, PairValues is 60 and
    // the integer block holds 80 values: the nodes first, then two more per element.
    const qint64 Count = R.Model.GenInfo.NumIntEl, PairValues = 2 * R.SN * Count;
    R.File.Check({{"INTCHAI", btInteger, TBlockRule::Needed, TBlockRule::Exactly, Count},
                  {"INTFACE", btInteger, TBlockRule::Needed, TBlockRule::Exactly, PairValues + 2 * Count},
                  {"INTFGPO", btDouble, TBlockRule::Optional, TBlockRule::Exactly, PairValues}});
    const auto Elements = R.Integers("INTFACE");
    const auto Thickness = R.Doubles("INTFACE");
    // The size of the INTFACE doubles is not among the checks above. The minimum keeps first()
    // within a shorter block and drops what a longer one has beyond Count.
    R.Model.StructureBuilder.Build2DInterface(
        Elements.first(PairValues), R.Integers("INTCHAI"), Elements.subspan(PairValues),
        Thickness.first(std::min(Thickness.size(), std::size_t(Count))), R.Doubles("INTFGPO"));
}

// Several blocks hold one chain number per element and then the elements' nodes.
struct TChainedElements
{
    std::span<const int> Chains;
    std::span<const int> Nodes;

    TChainedElements(const TReading2D& R, const char* Name, TBlockRule::TPresence Presence)
    {
        // The block must be a multiple of SN + 1. With SN = 3, 40 values are 10 chain numbers
        // followed by 30 nodes. Both spans are views into the file's block and are valid no longer
        // than it is.
        R.File.Check({{Name, btInteger, Presence, TBlockRule::Multiple, R.SN + 1}});
        const auto Values = R.Integers(Name);
        Chains = Values.first(Values.size() / (R.SN + 1));
        Nodes = Values.subspan(Chains.size());
    }
};

void ReadPlates(const TReading2D& R)
{
    const TChainedElements Plates(R, "MINBEAM", TBlockRule::Needed);
    R.Model.StructureBuilder.Build2DPlate(R.SN, Plates.Chains, Plates.Nodes);

    // The plate chains of tunnel 1, 2 ...
    const auto Tunnels = R.Integers("CIRBEAM");
    // Runs after the plates are built, because it looks for them by chain number. If CIRBEAM holds
    // 4, 7, the plates of chain 7 get TunnelID 2; if a chain is listed twice, the later position
    // wins.
    for (TStructure& Plate : R.Model.Structures.Items(fsPlate2D))
        for (std::size_t Tunnel = 0; Tunnel < Tunnels.size(); ++Tunnel)
            if (Tunnels[Tunnel] == Plate.ChainNo)
                Plate.Get<TTunnelFacts>().TunnelID = int(Tunnel) + 1;
}

void ReadGeotextiles(const TReading2D& R)
{
    const TChainedElements Geotextiles(R, "TEXTILE", TBlockRule::Needed);
    R.Model.StructureBuilder.Build2DGeoTextile(R.SN, Geotextiles.Chains, Geotextiles.Nodes);
}

void ReadAnchors(const TReading2D& R)
{
    R.File.Check({{"NODANCH", btInteger}, {"FIXANCH", btInteger}});
    TStructureBuilder& Builder = R.Model.StructureBuilder;
    // Stored before the anchors are built, so that the builder has the data when it gets to the
    // fixed anchors.
    if (R.File.Has<double>("FIXEDAN")) {
        const auto Data = R.Doubles("FIXEDAN");
        Builder.Arrays.FixedAnchorData.assign(Data.begin(), Data.end());
    }
    Builder.Build2DNodeToNodeAnchors(R.Integers("NODANCH"));
    Builder.Build2DFixedAnchors(R.Integers("FIXANCH"));
}

// --- Loads, of the systems A and B

void ReadPointLoads(const TReading2D& R)
{
    // The integers are the counts of A and B, then the nodes of A, then those of B. With counts 2
    // and 1, A has nodes at 2 and 3 and B at 4; A has x at 0 and 1 and y at 2 and 3 of the
    // doubles, B has x at 4 and y at 5. The cutters throw for a negative count or one that runs
    // past the end.
    const TCutter Numbers(R.File, "MSH.NFORCESI", R.Integers("NFORCES"));
    const TCutter Forces(R.File, "MSH.NFORCESR", R.Doubles("NFORCES"));
    const qint64 Counts[] = {Numbers.Value(0), Numbers.Value(1)};
    qint64 Node = 2, Force = 0;
    for (const TLoadType Type : {LoadTypeA, LoadTypeB}) {
        const qint64 Count = Counts[Type == LoadTypeB];
        const auto Nodes = Numbers.Cut(Node, Count);
        // All x, then all y.
        const auto X = Forces.Cut(Force, Count), Y = Forces.Cut(Force + Count, Count);
        std::vector<double> Vectors;
        // Turns the separate rows of x and y into pairs per load, as passed to the builder.
        for (qint64 Load = 0; Load < Count; ++Load)
            Vectors.insert(Vectors.end(), {X[Load], Y[Load]});
        R.Model.StructureBuilder.BuildPointLoads2D(Type, Nodes, Vectors);
        Node += Count;
        Force += 2 * Count;
    }
}

// Per system: the elements' chains, -1, their nodes, and one more value.
void ReadLineLoads(const TReading2D& R)
{
    // With SN = 3 and two elements in A, the chains are at 0 and 1, the -1 at 2, the nodes at 3 to
    // 8 and the extra value at 9. B then starts at 4 * 2 + 2 = 10.
    const auto Values = R.Integers("TRALOAD");
    const TCutter Numbers(R.File, "MSH.TRALOADI", Values);
    const TCutter Forces(R.File, "MSH.TRALOADR", R.Doubles("TRALOAD"));
    qint64 Pos = 0, Force = 0;
    for (const TLoadType Type : {LoadTypeA, LoadTypeB}) {
        // Pos can lie past the end after system A, where subspan would be undefined; the minimum
        // gives an empty rest instead.
        const auto Rest = Values.subspan(std::min(std::size_t(Pos), Values.size()));
        const auto End = std::ranges::find(Rest, -1);
        // Without a -1 the system counts as empty, and Cut accepts a count of zero at any
        // position.
        const qint64 Count = End == Rest.end() ? 0 : End - Rest.begin();
        // Two values for each node of each element. Too few throw before anything is built for
        // this system.
        const auto Vectors = Forces.Cut(Force, 2 * R.SN * Count);
        R.Model.StructureBuilder.BuildLineLoads2D(Type, R.SN, Numbers.Cut(Pos, Count),
                                                  Numbers.Cut(Pos + Count + 1, R.SN * Count), Vectors);
        Pos += (R.SN + 1) * Count + 2;
        Force += qint64(Vectors.size());
    }
}

void ReadLoads(const TReading2D& R)
{
    // Two NFORCES values are the least, because both counts are stored even when there are no
    // loads.
    R.File.Check({{"TRALOAD", btInteger, TBlockRule::Needed, TBlockRule::AtLeast, 3},
                  {"TRALOAD", btDouble},
                  {"NFORCES", btInteger, TBlockRule::Needed, TBlockRule::AtLeast, 2},
                  {"NFORCES", btDouble}});
    ReadPointLoads(R);
    ReadLineLoads(R);
}

void ReadPrescribedDisplacements(const TReading2D& R)
{
    const TChainedElements Elements(R, "PRESDIS", TBlockRule::MayBeEmpty);
    // Returns before the check of the doubles, so that block is required only when there are
    // elements.
    if (Elements.Chains.empty())
        return;
    R.File.Check({{"PRESDIS", btDouble}});
    const TCutter Displacements(R.File, "MSH.PRESDISR", R.Doubles("PRESDIS"));
    // Two values per node; Cut throws if there are fewer and leaves out what follows.
    R.Model.StructureBuilder.Build2DPrescibedDispl(R.SN, Elements.Chains, Elements.Nodes,
                                                   Displacements.Cut(0, 2 * qint64(Elements.Nodes.size())));
}

void ReadHinges(const TReading2D& R)
{
    // The blank belongs to the block name and must be the same here and where the hinges are read.
    R.File.Check({{"HINGES ", btInteger, TBlockRule::Optional, TBlockRule::Multiple, 3, "MSH.HINGESI"},
                  {"ROTSPRI", btInteger, TBlockRule::Optional, TBlockRule::Multiple, 3},
                  {"ROTSPRI", btDouble, TBlockRule::Optional, TBlockRule::Multiple, 3}});
    const auto Springs = R.Integers("ROTSPRI");
    const auto SpringValues = R.Doubles("ROTSPRI");
    // Springs need both blocks, and one without the other is ignored. If both are there, their
    // sizes must match, since integers and doubles are passed on together.
    const bool HasSprings = R.File.Has<std::int32_t>("ROTSPRI") && R.File.Has<double>("ROTSPRI");
    if (HasSprings && Springs.size() != SpringValues.size())
        R.File.ThrowWrongSize("MSH.ROTSPRII");
    R.Model.StructureBuilder.BuildHinges(R.Integers("HINGES "));
    if (HasSprings)
        R.Model.StructureBuilder.BuildRotationSprings(Springs, SpringValues);
}

void ReadEmbeddedBeams(const TReading2D& R)
{
    // No chain numbers in this block: they are in EMBBECH, one per element. With SN = 3, 60 nodes
    // make 10 elements and require 10 chain numbers.
    R.File.Check({{"EMBBEAM", btInteger, TBlockRule::MayBeEmpty, TBlockRule::Multiple, 2 * R.SN}});
    const auto Nodes = R.Integers("EMBBEAM");
    if (Nodes.empty())
        return;
    R.File.Check({{"EMBBECH", btInteger, TBlockRule::Needed, TBlockRule::Exactly,
                   qint64(Nodes.size()) / (2 * R.SN), "MSH.EMBBEAMI, EMBBECHI.Count "}});
    R.Model.StructureBuilder.BuildEmbeddedBeams(R.SN, R.Integers("EMBBECH"), Nodes);
}

// --- Wells and drains. A newer file has two blocks per kind, which replace the elements of the older one.

void ReadOldWellsAndDrains(const TReading2D& R)
{
    const TChainedElements Drains(R, "NDRAINS", TBlockRule::MayBeEmpty);
    R.Model.StructureBuilder.BuildDrains(R.SN, Drains.Chains, Drains.Nodes);
    // Unlike the drains, these wells have no chain numbers, just SN nodes per element.
    R.File.Check({{"NODWELL", btInteger, TBlockRule::MayBeEmpty, TBlockRule::Multiple, R.SN}});
    R.Model.StructureBuilder.BuildWells(R.SN, R.Integers("NODWELL"));
}

void ReadWellsAndDrains(const TReading2D& R)
{
    TStructureBuilder& Builder = R.Model.StructureBuilder;
    R.Model.Structures.Clear(fsDrain);
    // A line can have any number of nodes, so its own count is passed instead of SN. ChainNo also
    // counts the records without nodes, so the numbers can have gaps.
    for (const TNodeLine& Line : ReadNodeLines(R.File, DrainLineBlocks))
        Builder.BuildNewDrains(int(Line.Nodes.size()), Line.ChainNo, Line.Nodes, 0);
    R.Model.Structures.Clear(fsWell);
    for (const TNodeLine& Line : ReadNodeLines(R.File, WellLineBlocks))
        Builder.BuildNewWells(int(Line.Nodes.size()), Line.ChainNo, Line.Nodes, 0, 0);
    Builder.Build3DLineDrains(R.Integers("DRAINLC"), R.SN);
    Builder.Build3DWells(R.Integers("WELLSCO"), R.SN);
}

} // namespace

// Steps must already be in a stage: Begin is not called here, and without a stage the progress
// would not move.
void ReadMeshFile2D(const QString& FileName, TDataModel& Model, TLoadSteps& Steps)
{
    using TRead = void (*)(const TReading2D&);
    // The order matters: each reader relies on what those before it left in the model, and
    // ReadPrescribedFixities replaces what ReadFixities stored.
    static constexpr TRead AllSteps[] = {ReadNodes,
                                         ReadFixities,
                                         ReadPrescribedFixities,
                                         ReadClusters,
                                         ReadContour,
                                         ReadSoilElements,
                                         ReadStressPoints,
                                         ReadInterfaces,
                                         ReadPlates,
                                         ReadGeotextiles,
                                         ReadAnchors,
                                         ReadLoads,
                                         ReadPrescribedDisplacements,
                                         ReadHinges,
                                         ReadEmbeddedBeams,
                                         ReadOldWellsAndDrains,
                                         ReadWellsAndDrains};
    // Files of the groundwater-flow program.
    static constexpr TRead FlowSteps[] = {ReadNodes, ReadClusters, ReadSoilElements, ReadInterfaces};

    const TKernelFile File = OpenNeeded("MSH", FileName);
    const QByteArray Header = File.HeaderLine();
    // The size is tested first, so that a short header is not read past its end and counts as an
    // ordinary mesh file.
    const bool IsFlow = Header.size() >= 8 && Header[6] == '7';
    // ReadSoilElements is in both lists, so the shares add up to 1: 0.9 for it and 0.1 / 16 =
    // 0.00625 for each of the other 16 readers, or 0.1 / 3 for a flow file.
    ReadAll(IsFlow ? std::span<const TRead>(FlowSteps) : AllSteps, ReadSoilElements, TReading2D{File, Model},
            Steps);
}
