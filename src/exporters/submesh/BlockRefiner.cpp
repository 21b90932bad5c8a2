/*
 * Turns the blocks of a kernel file into those of the subdivided mesh, where a tetrahedron gives
 * eight parts, a triangle four and a line two. CheckRefinable only reads, and refuses blocks that
 * cannot be handled. RefineBlocks runs one TBlockRefiner over the file, with steps chosen by the
 * kind of file and by the tables below. A step reads old values, applies a TSplitPattern, looks up
 * node numbers in TNewNodes and puts the result back. It must run once per file, since a second
 * run would take new numbers for old ones.
 */
#include "exporters/submesh/BlockRefiner.h"

#include "core/CheckedCast.h"
#include "core/text/Translate.h"
#include "exporters/submesh/NewNodes.h"
#include "exporters/submesh/SplitPatterns.h"
#include "loading/mesh/MeshBlocks.h"
#include "model/DataModel.h"
#include "storage/blocks/BinaryFile.h"

#include <QFileInfo>

namespace {

constexpr int SoilParts = SplitTetrahedron.PartCount(), SurfaceParts = SplitSurface.PartCount();

// Structures, loads and conditions that are not subdivided: their node numbers would become wrong.
constexpr const char* UnsupportedIntegers[] = {"FSBEAMC", "FSWALLC", "FSEPILC", "NODANCH", "FSANCHC",
                                               "FSSUP1C", "FSLOA1C", "HPNODES", "WELLSCO", "DRAINLC",
                                               "DRAINSC", "CONNECC", "GWFBC__", "VISCOUS", "CLSCONS"};
constexpr const char* UnsupportedDoubles[] = {"DISPLAC", "NODPRES"};

// Blocks with a record per element, of which every part gets a copy.
struct TCopiedBlock
{
    const char* Name;
    int Copies;
    std::size_t RecordWidth = 1;
    std::size_t Header = 0; // values before the first record
};
constexpr TCopiedBlock CopiedIntegers[] = {{"ELCLUST", SoilParts},    {"FSCLUST", SoilParts, 1, 1},
                                           {"FSSOILS", SoilParts},    {"FSPLATS", SurfaceParts},
                                           {"GEOGRDS", SurfaceParts}, {"FSINTFS", SurfaceParts},
                                           {"FSINTFN", SurfaceParts}};
constexpr TCopiedBlock CopiedDoubles[] = {{"LOCALCG", SurfaceParts, 9},
                                          {"LOCALCP", SurfaceParts, 9},
                                          {"LOCALCI", SurfaceParts, 9},
                                          {"FSINTFA", SurfaceParts}};

// Blocks of chains: minus the number of elements, then their nodes.
struct TChainBlock
{
    const char* Name;
    const TSplitPattern& Pattern;
    bool HasQuadrilaterals = false; // every chain is followed by its eight-node elements
};
constexpr TChainBlock ChainBlocks[] = {{"FSPLATC", SplitSurface},
                                       {"GEOGRDC", SplitSurface},
                                       {"FSDLOAC", SplitSurface, true},
                                       {"FSEWPRC", SplitSurface, true},
                                       {"FSLOA3C", SplitLine}};

// Blocks with values at the nodes of each element, which are interpolated linearly.
struct TValueBlock
{
    const char* Name;
    const TSplitPattern& Pattern;
    std::size_t Components;
};
constexpr TValueBlock ValueBlocks[] = {{"FSDLOAD", SplitSurface, 3},
                                       {"FSEWPRS", SplitSurface, 3},
                                       {"FSLOAD3", SplitLine, 3},
                                       {"FSWPRES", SplitTetrahedron, 1},
                                       {"FSWPINT", SplitInterfacePressures, 1}};

// A displacement in DISPLA2 is 0 where it is fixed, and huge where it is free.
constexpr double Free = 1e20;
using TDisplacement = std::array<double, 3>;
constexpr TDisplacement AllFree{Free, Free, Free};

bool IsFree(double Displacement)
{
    // Negated so that a NaN, for which the comparison is false, counts as free. The limit is 1e19,
    // so a value need not be exactly 1e20 to be free.
    return !(std::abs(Displacement) <= Free / 10);
}

[[noreturn]] void ThrowUnsupported(const TBinaryFile& File, const char* Name)
{
    throw ESubMesh(
        TranslateFormat("Only soil, plates, geogrids, interfaces, line loads and surface loads can be "
                        "subdivided. This project has more: block %s of %s.",
                        Name, QFileInfo(File.FileName()).fileName()));
}

// Calls Add(A, B) for every node of an element's parts, with what OldNode returns for its two old local
// nodes.
template <typename FOld, typename FAdd> void Split(const TSplitPattern& Pattern, FOld OldNode, FAdd Add)
{
    // For a line with old nodes 5, 8, 6 SplitLine gives the pairs 5-5, 5-8, 8-8 and 8-8, 8-6, 6-6:
    // two parts of three nodes that share node 8. A pair of equal nodes stands for an old node
    // that stays.
    for (const auto [From, To] : Pattern.Nodes)
        Add(OldNode(From), OldNode(To));
}

// Holds references only, so the file, the model and the nodes must outlive it. When a step throws,
// earlier steps have already changed the file in memory, and it must not be saved.
class TBlockRefiner
{
public:
    TBlockRefiner(TBinaryFile& File, const TDataModel& Model, const TNewNodes& Nodes)
        : FFile(File), FModel(Model), FNodes(Nodes)
    {
    }

    void Counts()
    {
        // Positions in COUNTER. The numbers of elements are multiplied by 8 and 4. The number of
        // nodes has no such factor, as neighbouring elements share new nodes, so it comes from
        // FNodes.
        constexpr int SoilElements = 0, Nodes = 1, Interfaces = 4;
        for (const auto& [Pos, Parts] : {std::pair{SoilElements, SoilParts}, {Interfaces, SurfaceParts}})
            FFile.SetIntValue("COUNTER", Pos, Times(FFile.GetIntValue("COUNTER", Pos), Parts));
        FFile.SetIntValue("COUNTER", Nodes, FNodes.NrSoilNodes());
    }

    void Soil()
    {
        const TMesh& Mesh = FModel.Mesh;
        const char* Name = FFile.Find<TIntegerBlock>("FSSOILC") ? "FSSOILC" : "SOILELM";
        // The model lacks collapsed elements, and the file may have changed since it was loaded.
        if (std::ssize(Values<TIntegerBlock>(Name)) !=
            qint64(SplitTetrahedron.NodeCount) * Mesh.ElementCount())
            ThrowMisfit(Name);
        if (std::ssize(Values<TDoubleBlock>("NODECOO")) != 3 * qint64(Mesh.FileNodeCount()))
            ThrowMisfit("NODECOO");

        TRawVector<double> Coords;
        // Mesh.Coords() is indexed from 0, while node numbers start at 1. An old node is averaged
        // with itself. The position in this list is the number that FNodes.Find gives, so the
        // order must not change.
        for (const auto [Org1, Org2] : FNodes.NodesData()) {
            const TSvkPoint P = TSvkPoint::Average(Mesh.Coords()[Org1 - 1], Mesh.Coords()[Org2 - 1]);
            Coords.insert(Coords.end(), {P.X, P.Y, P.Z});
        }
        Replace<TDoubleBlock>("NODECOO", std::move(Coords));

        TRawVector<int> Elements;
        // The nodes come from the model, which counts from 0, and not from the block. The eight
        // parts of the first element precede those of the second, and Copy repeats the records per
        // element in that same order.
        for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
            Split(
                SplitTetrahedron, [&](int Local) { return Mesh.ElementNodes(Element)[Local] + 1; },
                [&](int A, int B) { Elements.push_back(Number(Name, A, B)); });
        Replace<TIntegerBlock>(Name, std::move(Elements));

        TRawVector<int> ClusterSizes;
        for (const int Count : Values<TIntegerBlock>("CLUSTEL"))
            ClusterSizes.push_back(Times(Count, SoilParts));
        Replace<TIntegerBlock>("CLUSTEL", std::move(ClusterSizes));
    }

    template <typename TBlock> void Copy(const TCopiedBlock& Block)
    {
        const auto Old = Values<TBlock>(Block.Name);
        std::size_t Pos = std::min(Block.Header, Old.size());
        TRawVector<typename decltype(Old)::value_type> New(Old.begin(), Old.begin() + Pos);
        // With a width of 9 and 4 copies, two records (18 values) become 72 values: the first
        // record four times, then the second four times.
        for (; Pos + Block.RecordWidth <= Old.size(); Pos += Block.RecordWidth)
            for (int Part = 0; Part < Block.Copies; ++Part)
                New.insert(New.end(), Old.begin() + Pos, Old.begin() + Pos + Block.RecordWidth);
        Replace<TBlock>(Block.Name, std::move(New));
    }

    // Pos moves past each count and each element. In FSLOA3C, -2 followed by 2 x 3 nodes becomes
    // -4 followed by 4 x 3 nodes.
    void Chains(const TChainBlock& Block)
    {
        const auto Old = Values<TIntegerBlock>(Block.Name);
        const std::size_t Width = Block.Pattern.NodeCount;
        TRawVector<int> New;
        for (std::size_t Pos = 0, Group = 0; Pos < Old.size(); ++Group) {
            // Widened before the sign is turned, as the negative of the lowest int does not fit an
            // int. A positive number in the block ends up below 0 here and is refused.
            const qint64 Count = -qint64(Old[Pos++]);
            if (Count < 0 || std::size_t(Count) * Width > Old.size() - Pos)
                ThrowMisfit(Block.Name);
            // Odd groups are the lists of eight-node elements that follow a chain of triangles. An
            // empty list, a 0, is passed on as 0; for one with elements there is no pattern.
            if (Block.HasQuadrilaterals && Group % 2 == 1 && Count > 0)
                ThrowUnsupported(FFile, Block.Name);
            New.push_back(Times(-Count, Block.Pattern.PartCount()));
            for (qint64 Element = 0; Element < Count; ++Element, Pos += Width)
                Split(
                    Block.Pattern, [&](int Local) { return Old[Pos + Local]; },
                    [&](int A, int B) { New.push_back(Number(Block.Name, A, B)); });
        }
        Replace<TIntegerBlock>(Block.Name, std::move(New));
    }

    // Pairs of the wall's node and the soil's. A wall's node 0 means that both are the same.
    void Interfaces()
    {
        constexpr auto Name = "FSINTFA";
        constexpr std::size_t Width = 2 * SplitInterface.NodeCount;
        const auto Old = Values<TIntegerBlock>(Name);
        TRawVector<int> New;
        std::size_t Pos = 0;
        // The parts of SplitInterface come in the same order as those of ContourParts: at corner
        // 0, corner 1, corner 2, then the middle. So the pairs here, the copied records and the
        // pressures in FSWPINT go on describing the same parts.
        for (; Pos + Width <= Old.size(); Pos += Width)
            Split(
                SplitInterface, [&](int Local) { return Old.subspan(Pos + 2 * Local, 2); },
                [&](std::span<const int> A, std::span<const int> B) {
                    const auto Wall = [](std::span<const int> Pair) {
                        return Pair[0] > 0 ? Pair[0] : Pair[1];
                    };
                    // With the pairs (0, 7) and (12, 9) the wall's new node lies between 7 and 12,
                    // and the soil's between 7 and 9. Only if both wall nodes are 0 does the new
                    // one stay 0.
                    New.push_back(A[0] > 0 || B[0] > 0 ? Number(Name, Wall(A), Wall(B)) : 0);
                    New.push_back(Number(Name, A[1], B[1]));
                });
        // Fewer than twelve values are left. Zeros are kept as the end of the list; other values
        // cannot form a whole element.
        for (const int Terminator : Old.subspan(Pos))
            Terminator == 0 ? New.push_back(0) : ThrowMisfit(Name);
        Replace<TIntegerBlock>(Name, std::move(New));
    }

    void Interpolate(const TValueBlock& Block)
    {
        const auto Old = Values<TDoubleBlock>(Block.Name);
        const std::size_t Width = Block.Pattern.NodeCount * Block.Components;
        TRawVector<double> New;
        // The first function gives the position of a node's first value here, not a node number.
        // An old node gets its own value back, a new one the mean: 10 and 14 give 12.
        for (std::size_t Pos = 0; Pos + Width <= Old.size(); Pos += Width)
            Split(
                Block.Pattern, [&](int Local) { return Pos + Local * Block.Components; },
                [&](std::size_t A, std::size_t B) {
                    for (std::size_t Component = 0; Component < Block.Components; ++Component)
                        New.push_back((Old[A + Component] + Old[B + Component]) / 2);
                });
        Replace<TDoubleBlock>(Block.Name, std::move(New));
    }

    // A direction of a new node is fixed or prescribed where it is at both of its old nodes.
    void Fixities()
    {
        const std::vector<TDisplacement> Old = OldDisplacements();
        TRawVector<double> New;
        // A double because DISPLA2 stores node numbers among its values. It counts from 1 along
        // with NodesData, and hides the method Number in this scope.
        double Number = 0;
        for (const auto [Org1, Org2] : FNodes.NodesData()) {
            ++Number;
            TDisplacement U = AllFree;
            // Fixed at 0 and prescribed 0.02 give 0.01; fixed at 0 and free give free.
            for (int Axis = 0; Axis < 3; ++Axis)
                if (const double A = Old[Org1 - 1][Axis], B = Old[Org2 - 1][Axis]; !IsFree(A) && !IsFree(B))
                    U[Axis] = (A + B) / 2;
            if (U != AllFree)
                New.insert(New.end(), {Number, U[0], U[1], U[2]});
        }
        // Unlike Replace this makes the block if the file had none, so fixities taken from the
        // model are written out with their new numbers.
        FFile.GetOrCreateDataBlock<TDoubleBlock>("DISPLA2", false).Assign(std::move(New));
    }

private:
    // Per old node. Phases differ, so each file's own count; only a file without any gets those of the model.
    std::vector<TDisplacement> OldDisplacements() const
    {
        std::vector<TDisplacement> Result(FModel.Mesh.NodeCount(), AllFree);
        // Values for the same node and axis add up: 0.01 and 0.02 give 0.03. The first one
        // replaces Free, as it would be lost in a sum with 1e20. Numbers that FindNode does not
        // find are skipped.
        const auto Add = [&](int Number, int Axis, double Value) {
            if (const int Node = FModel.Mesh.FindNode(Number); Node >= 0 && !IsFree(Value)) {
                double& Sum = Result[Node][Axis];
                Sum = IsFree(Sum) ? Value : Sum + Value;
            }
        };
        const auto Records = Values<TDoubleBlock>("DISPLA2");
        const std::array OfModel{&FModel.Fixities.X, &FModel.Fixities.Y, &FModel.Fixities.Z};
        for (int Axis = 0; Axis < 3; ++Axis) {
            for (std::size_t Pos = 0; Pos + 4 <= Records.size(); Pos += 4)
                Add(ToInteger(Records[Pos]), Axis, Records[Pos + 1 + Axis]);
            if (!FFile.Find<TDoubleBlock>("DISPLA2"))
                for (const int Number : *OfModel[Axis])
                    Add(Number, Axis, 0);
        }
        return Result;
    }

    // Empty for a missing block.
    template <typename TBlock> auto Values(const char* Name) const -> decltype(TBlock({}).Values())
    {
        if (const TBlock* Block = FFile.Find<TBlock>(Name))
            return Block->Values();
        return {};
    }
    // A missing block stays missing: to a reader an empty one may mean something else.
    template <typename TBlock> void Replace(const char* Name, auto New)
    {
        if (TBlock* Block = FFile.Find<TBlock>(Name))
            Block->Assign(std::move(New));
    }

    static int Times(qint64 Count, int Parts) { return CheckedCast<int>(Count * Parts); }
    int Number(const char* Name, int Org1, int Org2) const
    {
        const int Found = FNodes.Find(Org1, Org2);
        if (Found < 0)
            ThrowMisfit(Name);
        return Found;
    }
    [[noreturn]] void ThrowMisfit(const char* Name) const
    {
        throw ESubMesh(TranslateFormat("Block %s of %s does not fit the mesh.", Name,
                                       QFileInfo(FFile.FileName()).fileName()));
    }

    TBinaryFile& FFile;
    const TDataModel& FModel;
    const TNewNodes& FNodes;
};

} // namespace

void CheckRefinable(const TBinaryFile& File)
{
    // The values 0 0 0 pass, and so does an empty block; 0 2 0 does not.
    for (const char* Name : UnsupportedIntegers) // zeros are the counts of empty lists
        if (const auto* Block = File.Find<TIntegerBlock>(Name);
            Block && std::ranges::count(Block->Values(), 0) < Block->Count())
            ThrowUnsupported(File, Name);
    for (const char* Name : UnsupportedDoubles)
        if (const auto* Block = File.Find<TDoubleBlock>(Name); Block && Block->Count() > 0)
            ThrowUnsupported(File, Name);
}

// A Water file goes through the common steps alone. A common step whose block is missing does
// nothing: Values is empty and Replace finds no block to fill.
void RefineBlocks(TBinaryFile& File, TKernelFileKind Kind, const TDataModel& Model, const TNewNodes& Nodes)
{
    TBlockRefiner Refiner(File, Model, Nodes);
    if (Kind == TKernelFileKind::Input)
        Refiner.Counts();
    if (Kind == TKernelFileKind::Mesh)
        Refiner.Soil();
    if (Kind == TKernelFileKind::Mesh || Kind == TKernelFileKind::Phase)
        Refiner.Fixities();

    // These have the same names and layouts in every kind of file.
    Refiner.Interfaces();
    for (const TChainBlock& Block : ChainBlocks)
        Refiner.Chains(Block);
    for (const TValueBlock& Block : ValueBlocks)
        Refiner.Interpolate(Block);
    for (const TCopiedBlock& Block : CopiedIntegers)
        Refiner.Copy<TIntegerBlock>(Block);
    for (const TCopiedBlock& Block : CopiedDoubles)
        Refiner.Copy<TDoubleBlock>(Block);
}
