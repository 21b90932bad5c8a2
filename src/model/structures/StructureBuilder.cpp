/*
 * Turns flat arrays of node numbers into structure elements and stores them in the shared element
 * list, finding each node in the mesh. A Build function makes one TNewElements for its kind, cuts
 * the array into chains or equal pieces, and hands these to AddChain, where nodes, extra facts,
 * centre nodes and geometry are settled in that order before the element enters the list. Forces
 * are filled in afterwards, by walking the elements just added. Invalid input only raises a flag
 * on the way; when the TNewElements goes out of scope, the flag becomes a single message in
 * FProblems.
 */
#include "model/structures/StructureBuilder.h"

#include "core/text/Translate.h"

#include <map>

namespace {

constexpr double DefaultThickness = 0.0001; // of an interface

// Lets callers read optional arrays without asking whether the file had them: an index past the
// end gives Default. The result takes its type from Default alone, so pass 0. rather than 0 for
// doubles, or the entry is cut to an int.
template <typename T, typename TArray> T EntryOr(const TArray& Array, std::size_t Index, T Default)
{
    return Index < Array.size() ? Array[Index] : Default;
}

// IsAll: not a single one could be loaded.
QString ProblemWith(TStructureType Type, bool IsAll)
{
    // Only these three kinds have a text of their own for a total failure. Any other kind gets the
    // general text below, even if none of its elements was built.
    if (IsAll && Type == fsBeam)
        return TranslateText(QStringLiteral("Unable to load beams."));
    if (IsAll && Type == fsPlate)
        return TranslateText(QStringLiteral("Unable to load plates."));
    if (IsAll && Type == fsGeoGrid)
        return TranslateText(QStringLiteral("Unable to load geogrids."));
    return TranslateFormat(QStringLiteral("Unable to load all structures of type %s."), CaptionOf(Type));
}

} // namespace

// A block of a chain: its elements of one class.
struct TStructureBuilder::TChain
{
    // Counts from 0. Both blocks of a two-block chain carry the same index, which is how they end
    // up with one chain number.
    int Index = 0;
    TStructureClass Class = scBeam;
    int NodesPerElement = 0;
    // A view into the caller's array without the header, so that array must outlive the chain.
    std::span<const int> Nodes;
};

// The elements that one call adds, all of one kind, numbered from 1. Their problems are reported once, at the
// end.
class TStructureBuilder::TNewElements
{
public:
    // FFirstItem is read from the list right here, so anything that clears this kind has to do so
    // before construction.
    TNewElements(TStructureBuilder& Builder, TStructureType Type, std::span<const double> Axes = {})
        : FMesh(Builder.FMesh), FList(Builder.FList), FProblems(Builder.FProblems), FType(Type), FAxes(Axes),
          FFirstItem(FList.Count(Type))
    {
    }
    // Runs when the Build function returns, after the last element is added, so FCount tells a
    // total failure from a partial one.
    ~TNewElements()
    {
        if (FIsDamaged)
            FProblems += ProblemWith(FType, FCount == 0);
    }

    int Count() const { return FCount; }
    void SetDamaged() { FIsDamaged = true; }
    bool IsDamaged() const { return FIsDamaged; }

    // A chain has a block for each of the classes. NodeCount: only for classes whose node count varies.
    // Returns the chains before the first invalid header; the rest of the array is dropped.
    std::vector<TChain> ReadChains(std::span<const int> Array, std::initializer_list<TStructureClass> Classes,
                                   int NodeCount = 0)
    {
        std::vector<TChain> Result;
        std::size_t Position = 0;
        // The chain number goes up only after a block for each class was read, not after each
        // block.
        for (int Chain = 0; Position < Array.size(); ++Chain)
            for (const TStructureClass Class : Classes) {
                if (Position == Array.size())
                    break; // the last chain has no elements of the second class
                const int Fixed = TStructure(Class).NodeCount, PerElement = Fixed > 0 ? Fixed : NodeCount;
                // The header is minus the element count. With 3 nodes per element, {-2, 1, 2, 3,
                // 3, 4, 5} gives Count 6 and leaves Position at 1, where the nodes start. The
                // 64-bit product can't overflow, even for the smallest int.
                const std::int64_t Count = -std::int64_t(Array[Position++]) * PerElement;
                // A positive header makes Count negative, and a class without a usable node count
                // gives PerElement 0; both end the reading. Position is already past the header,
                // so the last test compares with what really follows. A header of 0 is valid and
                // gives an empty block.
                if (PerElement <= 0 || Count < 0 || Count > std::int64_t(Array.size() - Position)) {
                    FIsDamaged = true;
                    return Result;
                }
                Result.push_back({Chain, Class, PerElement, Array.subspan(Position, Count)});
                Position += Count;
            }
        return Result;
    }

    // Adds the elements of a chain. Numbers: of their nodes, one element after the other, for kinds with two
    // sides in pairs. Finish(Structure) sets what else is known of an element, before it is measured.
    template <typename F>
    void AddChain(TStructureClass Class, int NodeCount, int ChainNo, std::span<const int> Numbers, F Finish)
    {
        const std::size_t Stride = std::size_t(NodeCount) * SidesOf(Class);
        // MaxNodes bounds the node arrays filled below. SetNodes also needs a mesh with at least
        // one node, to have something to collapse a broken element onto.
        if (NodeCount <= 0 || NodeCount > TStructure::MaxNodes || FMesh.FileNodeCount() == 0) {
            FIsDamaged = true;
            return;
        }
        // A remainder shorter than one element is skipped without a message, so callers that must
        // report one check the length themselves. With no numbers at all the body doesn't run,
        // which keeps front() and back() off an empty span.
        for (std::size_t First = 0; First + Stride <= Numbers.size(); First += Stride) {
            // Taken before FCount goes up: element 1 has values 0 to 8, element 2 has 9 to 17.
            // FCount runs on over all chains of the call, so one axes array serves them all.
            const std::size_t Axes = 9 * std::size_t(FCount);
            TStructure Structure(Class, ++FCount, NodeCount);
            Structure.ChainNo = ChainNo;
            // These are the ends of the whole chain, not of this element, so all elements cut from
            // the same Numbers get the same pair.
            Structure.FirstChainNode = FMesh.FindNode(Numbers.front());
            Structure.LastChainNode = FMesh.FindNode(Numbers.back());
            SetNodes(Structure, Numbers.subspan(First, Stride));
            // ID and ChainNo are already set, so Finish may replace them. FCount isn't touched by
            // that, and the axes keep following the real order of the elements.
            Finish(Structure);
            AddCentreNodes(Structure);
            // Without nine values left for this element the geometry gets an empty span instead of
            // a partial set.
            Structure.InitializeGeometry(FMesh, Axes + 9 <= FAxes.size() ? FAxes.subspan(Axes, 9)
                                                                         : std::span<const double>());
            FList.Add(std::move(Structure), FMesh);
        }
    }
    void AddChain(TStructureClass Class, int NodeCount, int ChainNo, std::span<const int> Numbers)
    {
        AddChain(Class, NodeCount, ChainNo, Numbers, [](TStructure&) {});
    }

    // Elements with three nodes each; numbers that make no whole elements are left out.
    template <typename F>
    void AddLine(TStructureClass Class, int ChainNo, std::span<const int> Numbers, F Finish)
    {
        // AddChain would build the whole elements and drop the rest silently. Here 7 numbers give
        // no elements and a message, not two elements.
        if (Numbers.size() % 3 == 0)
            AddChain(Class, 3, ChainNo, Numbers, Finish);
        else
            FIsDamaged = true;
    }

    // Elements that are chains of their own: Count times as many numbers as an element has.
    template <typename F>
    void AddFlat(TStructureClass Class, int NodeCount, std::size_t Count, std::span<const int> Numbers,
                 F Finish)
    {
        if (Count == 0)
            return;
        const std::size_t Stride = std::size_t(std::max(NodeCount, 0)) * SidesOf(Class);
        // Testing Stride first avoids a division by zero, and dividing instead of multiplying
        // avoids an overflow. Too few numbers for Count elements means that none is built: 17
        // numbers at a stride of 6 hold 2, so a Count of 3 fails. Surplus numbers are ignored.
        if (Stride == 0 || Numbers.size() / Stride < Count) {
            FIsDamaged = true;
            return;
        }
        // Each element gets its own AddChain call, so its chain ends are its own first and last
        // numbers. The chain number, Index + 1, is a default that Finish can replace; Index lets
        // it look up values per element.
        for (std::size_t Index = 0; Index < Count; ++Index)
            AddChain(Class, NodeCount, int(Index) + 1, Numbers.subspan(Index * Stride, Stride),
                     [&](TStructure& Structure) { Finish(Structure, Index); });
    }

    // What the new elements carry: x and y per node.
    void SetExternalForces(std::span<const double> XY)
    {
        // Call this after the elements are added, since it walks the list. Starting at FFirstItem
        // skips those of earlier calls, so the first pair of XY belongs to the first new element.
        // After one element of 3 nodes, the next begins at value 6. Missing values count as 0.
        TStructureForces& Forces = FList.Kind(FType).Forces;
        std::size_t Position = 0;
        for (const TStructure& Structure : FList.Items(FType).subspan(FFirstItem))
            for (int Local = 0; Local < Structure.NodeCount; ++Local, Position += 2)
                Forces.SetVector(Structure.FirstForces + Local, ffExternalForce,
                                 {EntryOr(XY, Position, 0.), EntryOr(XY, Position + 1, 0.), 0});
    }

private:
    // For two-sided classes each node position takes two numbers in a row, so an element with 3
    // nodes per side uses 6. All strides depend on this, so a new two-sided class has to be listed
    // here.
    static std::size_t SidesOf(TStructureClass Class)
    {
        return Class == scInterface6 || Class == scInterface8 || Class == scInterface2D ||
                       Class == scEmbeddedPileRow
                   ? 2
                   : 1;
    }

    // An element with a node that the mesh hasn't got shrinks to a point: result files go on to count it. A
    // node that is missing on the other side only is the same as on this one, as 0 says there.
    void SetNodes(TStructure& Structure, std::span<const int> Numbers)
    {
        const std::size_t Sides = SidesOf(Structure.Class);
        // Nodes gets the number at offset Soil of each pair and NodesW the other one. For the pair
        // (12, 40) an interface takes 40 into Nodes and 12 into NodesW; an embedded pile row does
        // the reverse.
        const std::size_t Soil =
            Structure.StructureType() == fsInterface ? 1 : 0; // interfaces begin with the wall
        // Ends up as the last node that was found. If there is none it stays 0, which relies on
        // AddChain having turned away a mesh without nodes.
        int AnyNode = 0;
        bool IsComplete = true;
        for (int Local = 0; Local < Structure.NodeCount; ++Local) {
            const int Node = FMesh.FindNode(Numbers[Sides * Local + Soil]);
            Structure.Nodes[Local] = Node;
            if (Node < 0)
                IsComplete = false;
            else
                AnyNode = Node;
        }
        if (!IsComplete) {
            FIsDamaged = true;
            std::fill_n(Structure.Nodes.begin(), Structure.NodeCount, AnyNode);
        }
        // Skipped for one-sided classes, whose NodesW stays as constructed. When the element has
        // collapsed, Node is -1 throughout, so this side shrinks to the same point.
        for (int Local = 0; Sides == 2 && Local < Structure.NodeCount; ++Local) {
            const int Number = Numbers[Sides * Local + 1 - Soil],
                      Node = IsComplete ? FMesh.FindNode(Number) : -1;
            Structure.NodesW[Local] = Node >= 0 ? Node : Structure.Nodes[Local];
            // A missing partner is reported only if the file names one: 0 is silently replaced by
            // the node of this side, while a positive number unknown to the mesh is also replaced
            // but raises the flag.
            FIsDamaged |= Node < 0 && Number > 0;
        }
    }

    // Gives elements whose shape has one more node than the file their ninth node, on each side
    // that is present. It goes into slot 8 and is made from slots 0 to 7, so SetNodes must have
    // run; the geometry is set up later, when the nodes are complete.
    void AddCentreNodes(TStructure& Structure)
    {
        if (Structure.TotalNodeCount() == Structure.NodeCount)
            return;
        for (auto* Nodes : {&Structure.Nodes, &Structure.NodesW}) {
            if ((*Nodes)[0] < 0)
                continue; // no wall side
            std::array<std::int32_t, 8> Around;
            // The eight go to the mesh in the order of the shape's NodeIndices, not in that of the
            // file.
            for (int Index = 0; Index < 8; ++Index)
                Around[Index] = (*Nodes)[Structure.ShapeData()->NodeIndices[Index]];
            (*Nodes)[8] = FMesh.AddCentreNode(Around);
        }
    }

    TMesh& FMesh;
    TStructureList& FList;
    QStringList& FProblems;
    const TStructureType FType;
    const std::span<const double> FAxes;
    const int FFirstItem;
    // Also the number of the latest element, and through it the position in FAxes.
    int FCount = 0;
    bool FIsDamaged = false;
};

// --- 3D structures

// All or nothing: after a wrong count every element would show the results of another.
bool TStructureBuilder::BuildAllChains(std::initializer_list<TStructureClass> Classes,
                                       std::span<const int> Array, const std::vector<int>& ChainNumbers,
                                       std::span<const double> Axes)
{
    if (Array.empty())
        return false;
    // The first class decides the kind for the whole call, so all Classes must belong to that
    // kind.
    TNewElements New(*this, TStructure(*Classes.begin()).StructureType(), Axes);
    const std::vector<TChain> Chains = New.ReadChains(Array, Classes);
    // The whole array is checked before anything is added, so a failure leaves the list as it was.
    // A beam chain must have elements, but a wall chain may lack one of its two sizes. Number 0
    // passes here and is left to SetNodes.
    for (const TChain& Chain : Chains)
        if ((Chain.Class == scBeam && Chain.Nodes.empty()) ||
            std::ranges::any_of(Chain.Nodes,
                                [this](int Number) { return Number < 0 || Number > FMesh.NodeCount(); }))
            New.SetDamaged();
    if (New.IsDamaged())
        return false;
    // Chain numbers are looked up per chain, not per element; without an entry the chains count
    // from 1.
    for (const TChain& Chain : Chains)
        New.AddChain(Chain.Class, Chain.NodesPerElement, EntryOr(ChainNumbers, Chain.Index, Chain.Index + 1),
                     Chain.Nodes);
    return true;
}

bool TStructureBuilder::BuildBeams()
{
    return BuildAllChains({scBeam}, Arrays.Beams, Arrays.BeamChainNumbers, Arrays.BeamLocalAxes);
}

bool TStructureBuilder::BuildPlates()
{
    return BuildAllChains({scPlate}, Arrays.Plates, Arrays.PlateChainNumbers, Arrays.PlateLocalAxes);
}

bool TStructureBuilder::BuildGeoGrids()
{
    return BuildAllChains({scGeoGrid}, Arrays.GeoGrids, Arrays.GeoGridChainNumbers, Arrays.GeoGridLocalAxes);
}

bool TStructureBuilder::BuildWalls()
{
    // Both sizes share one numbering: a chain with two 6-node elements and one 8-node element gets
    // 1, 2 and 3. Walls come without axes, hence the empty span.
    return BuildAllChains({scWall6, scWall8}, Arrays.Walls, Arrays.WallChainNumbers, {});
}

bool TStructureBuilder::BuildInterfaces(int NrNodes)
{
    // NrNodes must be positive because it divides. With 6 nodes an interface takes 12 numbers, so
    // 30 numbers give a Count of 2; the 6 left over are reported below, and the two whole
    // interfaces are still built.
    const std::size_t Count = Arrays.Interfaces.size() / (2 * std::size_t(NrNodes));
    TNewElements New(*this, fsInterface, Arrays.InterfaceLocalAxes);
    if (Arrays.Interfaces.size() != 2 * NrNodes * Count)
        New.SetDamaged(); // the last one isn't all there
    New.AddFlat(NrNodes == 8 ? scInterface8 : scInterface6, NrNodes, Count, Arrays.Interfaces,
                [&](TStructure& Interface, std::size_t Index) {
                    // ID is Index + 1 at this point, so interfaces without a chain number are each
                    // a chain of their own.
                    Interface.ChainNo = EntryOr(Arrays.InterfaceChainNumbers, Index, Interface.ID);
                    Interface.Get<TInterfaceFacts>().VirtualThickness =
                        EntryOr(Arrays.InterfaceVThickness, Index, DefaultThickness);
                });
    return Count > 0;
}

bool TStructureBuilder::BuildPointSupportElements()
{
    TNewElements New(*this, fsPointSupport);
    New.AddFlat(scPointSupport, 1, Arrays.PointSupports.size(), Arrays.PointSupports,
                [&](TStructure& Support, std::size_t Index) {
                    Support.ChainNo = EntryOr(Arrays.PointSupportChainNumbers, Index, Support.ID);
                });
    // Tells whether the input names supports, not whether they could be built.
    return !Arrays.PointSupports.empty();
}

bool TStructureBuilder::BuildAnchers()
{
    Build2DNodeToNodeAnchors(Arrays.Anchors);
    // The call above returns true even without anchors, so its result is no use here.
    return !Arrays.Anchors.empty();
}

bool TStructureBuilder::BuildEmbeddedPileAndAnchorGroutBodys()
{
    const auto& Records = Arrays.EmbeddedPilesAndAnchorGroutBodies;
    // Anchors holds two ends per anchor and each anchor has one grout body at the end of Records.
    // With 10 records and 6 anchor numbers, 3 are grout bodies and records 0 to 6 are piles.
    const std::size_t AnchorCount = Arrays.NoGroutBodies ? 0 : Arrays.Anchors.size() / 2;
    // The std::min keeps the unsigned subtraction from wrapping when there are fewer records than
    // anchors; all records then count as grout bodies.
    const std::size_t PileCount = Records.size() - std::min(AnchorCount, Records.size());
    // Piles and grout bodies are numbered together, and so are their axes.
    TNewElements New(*this, fsEmbeddedPile, Arrays.EmbeddedPileLocalAxes);
    for (std::size_t Record = 0; Record < Records.size(); ++Record) {
        const bool IsPile = Record < PileCount;
        // Starts again for each record. AddLine calls the lambda once per element and in order, so
        // Element follows the position in SoilElem.
        std::size_t Element = 0;
        New.AddLine(
            IsPile ? scEmbeddedPile : scAnchorGroutBody, int(IsPile ? Record : Record - PileCount) + 1,
            Records[Record].Nodes, [&](TStructure& Structure) {
                if (IsPile)
                    Structure.Get<TPileFacts>().SoilElement = EntryOr(Records[Record].SoilElem, Element++, 0);
            });
    }
    return PileCount > 0;
}

bool TStructureBuilder::BuildVolumePiles()
{
    TNewElements New(*this, fsVolumePile);
    // The material is looked up per pile and shared by all its elements; -1 means that none was
    // given.
    for (std::size_t Record = 0; Record < Arrays.VolumePiles.size(); ++Record)
        New.AddLine(scVolumePile, int(Record) + 1, Arrays.VolumePiles[Record].Nodes,
                    [&](TStructure& Pile) { Pile.MaterialID = EntryOr(Arrays.VolumePileMat, Record, -1); });
    return !Arrays.VolumePiles.empty();
}

bool TStructureBuilder::BuildHeatpipes(std::span<const std::vector<int>> MshHeatpipes)
{
    TNewElements New(*this, fsHeatpipe);
    for (std::size_t Record = 0; Record < MshHeatpipes.size(); ++Record) {
        // The elements of a heat pipe share the number of its last one.
        const int Last = New.Count() + int(MshHeatpipes[Record].size() / 3);
        // Last is worked out before AddLine moves the count. Pipes of 4 and 2 elements get the
        // number 4 four times and then 6 twice, so numbers in this kind are neither unique nor
        // consecutive.
        New.AddLine(scHeatpipe, int(Record) + 1, MshHeatpipes[Record],
                    [Last](TStructure& Heatpipe) { Heatpipe.ID = Last; });
    }
    return !MshHeatpipes.empty();
}

// --- Loads

// Elements of a load share a number: how many of the first class there are up to this load.
bool TStructureBuilder::BuildLoadChains(std::initializer_list<TStructureClass> Classes,
                                        std::span<const int> Array, int FirstChainNo)
{
    constexpr int NodesOfLineLoad = 3;
    const TStructureClass First = *Classes.begin();
    const TStructureType Type = TStructure(First).StructureType();
    // Happens before the array is looked at, so an empty one still removes the earlier loads.
    FList.Clear(Type);
    TNewElements New(*this, Type);
    int Number = 0;
    for (const TChain& Chain : New.ReadChains(Array, Classes, NodesOfLineLoad)) {
        // Only blocks of the first class raise the number. Two 6-node elements and one 8-node
        // element all get 2; if the next load has just 8-node elements, they get 2 as well.
        // ReadChains lets no block through with 0 nodes per element, so the division holds.
        if (Chain.Class == First)
            Number += int(Chain.Nodes.size()) / Chain.NodesPerElement;
        New.AddChain(Chain.Class, Chain.NodesPerElement, FirstChainNo + Chain.Index, Chain.Nodes,
                     [Number](TStructure& Load) { Load.ID = Number; });
    }
    return !Array.empty();
}

bool TStructureBuilder::BuildPointLoads()
{
    FList.Clear(fsPointLoad);
    TNewElements New(*this, fsPointLoad);
    // Point loads are numbered from 0, unlike the elements that keep the number AddChain gave
    // them.
    New.AddFlat(scPointLoad, 1, Arrays.PointLoads.size(), Arrays.PointLoads,
                [](TStructure& Load, std::size_t Index) { Load.ID = int(Index); });
    return !Arrays.PointLoads.empty();
}

bool TStructureBuilder::BuildLineLoads()
{
    return BuildLoadChains({scLineLoad}, Arrays.LineLoads, 0);
}

bool TStructureBuilder::BuildDistLoads()
{
    return BuildLoadChains({scDistLoad6, scDistLoad8}, Arrays.DistLoads, 1);
}

bool TStructureBuilder::BuildWDistLoads()
{
    const bool Result = BuildLoadChains({scWDistLoad6, scWDistLoad8}, Arrays.WDistLoads, 0);
    // Tells loads on the same nodes apart: the first with a given node array gets 0, the next one
    // 1. The whole array is the key, so the same nodes in another order count separately.
    std::map<std::array<std::int32_t, TStructure::MaxNodes>, int> Counts;
    for (TStructure& Load : FList.Items(fsWDistLoad))
        Load.Get<TLoadFacts>().UniqueCounter = Counts[Load.Nodes]++;
    return Result;
}

// --- 2D structures

bool TStructureBuilder::Build2DLines(TStructureClass Class, int NodeCount, std::span<const int> Chains,
                                     std::span<const int> Nodes)
{
    // The list isn't cleared, so elements join any earlier ones of their kind while their numbers
    // start at 1 again. Chains sets how many elements are expected; if Nodes is too short for
    // them, none is built and the result is still true.
    TNewElements New(*this, TStructure(Class).StructureType());
    New.AddFlat(Class, NodeCount, Chains.size(), Nodes,
                [&](TStructure& Structure, std::size_t Index) { Structure.ChainNo = Chains[Index]; });
    return !Chains.empty();
}

bool TStructureBuilder::Build2DPlate(int NodeCount, std::span<const int> Chains, std::span<const int> Nodes)
{
    return Build2DLines(scPlate2D, NodeCount, Chains, Nodes);
}

bool TStructureBuilder::Build2DGeoTextile(int NodeCount, std::span<const int> Chains,
                                          std::span<const int> Nodes)
{
    return Build2DLines(scGeoGrid2D, NodeCount, Chains, Nodes);
}

bool TStructureBuilder::BuildEmbeddedBeams(int NodeCount, std::span<const int> Chains,
                                           std::span<const int> Nodes)
{
    return Build2DLines(scEmbeddedPileRow, NodeCount, Chains, Nodes);
}

bool TStructureBuilder::BuildDrains(int NodeCount, std::span<const int> Chains, std::span<const int> Nodes)
{
    return Build2DLines(scDrain, NodeCount, Chains, Nodes);
}

bool TStructureBuilder::Build2DInterface(std::span<const int> Nodes, std::span<const int> Chains,
                                         std::span<const int> ConnData, std::span<const double> Thickness,
                                         std::span<const double> SPCoord)
{
    if (Chains.empty())
        return false;
    // Nobody passes the node count, so it follows from the sizes: 40 numbers for 4 interfaces make
    // 5 nodes per side. The cap keeps the conversion to int in range, and one above MaxNodes is
    // still enough for AddChain to refuse. A result of 0 is refused by AddFlat.
    const std::size_t NodeCount =
        std::min(Nodes.size() / (2 * Chains.size()), std::size_t(TStructure::MaxNodes) + 1);
    TNewElements New(*this, fsInterface);
    New.AddFlat(
        scInterface2D, int(NodeCount), Chains.size(), Nodes, [&](TStructure& Interface, std::size_t Index) {
            Interface.ChainNo = Chains[Index];
            TInterfaceFacts& Facts = Interface.Get<TInterfaceFacts>();
            // A thickness in Arrays goes before the one passed in, and the default is used only if
            // both lack this interface.
            Facts.VirtualThickness =
                EntryOr(Arrays.InterfaceVThickness, Index, EntryOr(Thickness, Index, DefaultThickness));
            Facts.LinkedSoilSide = EntryOr(ConnData, 2 * Index, 0);
            Facts.LinkedSoil = EntryOr(ConnData, 2 * Index + 1, 0);
            Facts.ClusterID = EntryOr(Arrays.InterfaceClusters, Index, 0);
            // One point per node, two values each: with 5 nodes, the interface at index 1 reads
            // values 10 to 19. An empty SPCoord leaves the list empty instead of filling it with
            // zeros.
            for (std::size_t Value = 2 * NodeCount * Index;
                 !SPCoord.empty() && Value < 2 * NodeCount * (Index + 1); Value += 2)
                Facts.StressPointCoords.push_back(
                    {EntryOr(SPCoord, Value, 0.), EntryOr(SPCoord, Value + 1, 0.), 0});
        });
    return true;
}

bool TStructureBuilder::Build2DPrescibedDispl(int NodeCount, std::span<const int> Chains,
                                              std::span<const int> Nodes, std::span<const double> Dir)
{
    TNewElements New(*this, fsPrediscDispl);
    New.AddFlat(scPrescribedDisplacement, NodeCount, Chains.size(), Nodes,
                [&](TStructure& Structure, std::size_t Index) { Structure.ChainNo = Chains[Index]; });
    New.SetExternalForces(Dir);
    return !Chains.empty();
}

bool TStructureBuilder::BuildPointLoads2D(TLoadType LoadType, std::span<const int> Nodes,
                                          std::span<const double> Dir)
{
    // Earlier point loads stay, so calls for different load types add up in one kind.
    TNewElements New(*this, fsPointLoad);
    New.AddFlat(scPointLoad, 1, Nodes.size(), Nodes,
                [&](TStructure& Load, std::size_t) { Load.Get<TLoadFacts>().LoadType = LoadType; });
    New.SetExternalForces(Dir);
    return !Nodes.empty();
}

bool TStructureBuilder::BuildLineLoads2D(TLoadType LoadType, int NodeCount, std::span<const int> Chains,
                                         std::span<const int> Nodes, std::span<const double> Dir)
{
    TNewElements New(*this, fsLineLoad);
    New.AddFlat(scLineLoad, NodeCount, Chains.size(), Nodes, [&](TStructure& Load, std::size_t Index) {
        Load.ChainNo = Chains[Index];
        Load.Get<TLoadFacts>().LoadType = LoadType;
    });
    New.SetExternalForces(Dir);
    return !Nodes.empty();
}

bool TStructureBuilder::BuildWaterLoads2D(int NodeCount, std::span<const int> Chains,
                                          std::span<const int> Nodes, std::span<const double> Pressure)
{
    // The loop below walks all items of the kind and counts Pressure from 0, so it fits only if no
    // earlier load is left in the list.
    FList.Clear(fsWDistLoad);
    Build2DLines(scWDistLoad2D, NodeCount, Chains, Nodes);
    TStructureForces& Forces = FList.Kind(fsWDistLoad).Forces;
    std::size_t Position = 0;
    for (const TStructure& Load : FList.Items(fsWDistLoad))
        for (int Local = 0; Local < Load.NodeCount; ++Local) {
            const double Value = EntryOr(Pressure, Position++, 0.);
            // The stored pressure is zero or negative whatever the sign of the input, while the
            // force keeps that sign: 10 and -10 both store -10, but their force vectors point in
            // opposite directions.
            Forces.Set(Load.FirstForces + Local, ffWaterPressure, -std::abs(Value));
            Forces.SetVector(Load.FirstForces + Local, ffExternalForce,
                             Value * Load.WaterLoadDirection(FMesh, Local));
        }
    return !Nodes.empty();
}

bool TStructureBuilder::Build2DNodeToNodeAnchors(std::span<const int> Nodes)
{
    TNewElements New(*this, fsNodeToNodeAnchor);
    // A last number without a partner is reported and left out: 5 numbers give 2 anchors.
    if (Nodes.size() % 2 != 0)
        New.SetDamaged();
    New.AddFlat(scNodeToNodeAnchor, 2, Nodes.size() / 2, Nodes, [](TStructure&, std::size_t) {});
    return true;
}

bool TStructureBuilder::Build2DFixedAnchors(std::span<const int> Nodes)
{
    if (Nodes.empty())
        return false;
    TNewElements New(*this, fsFixedAnchor);
    // Demands exactly two values per anchor and builds nothing otherwise, which is why the lambda
    // below can index the data directly.
    if (Arrays.FixedAnchorData.size() != 2 * Nodes.size()) {
        New.SetDamaged();
        return false;
    }
    New.AddFlat(scFixedAnchor, 1, Nodes.size(), Nodes, [&](TStructure& Anchor, std::size_t Index) {
        Anchor.Get<TFixedAnchorFacts>() = {.Length = Arrays.FixedAnchorData[2 * Index + 1],
                                           .Angle = Arrays.FixedAnchorData[2 * Index]};
    });
    return true;
}

// --- Wells and drains

bool TStructureBuilder::BuildWells(int NodeCount, std::span<const int> Nodes)
{
    // The test guards the division. Numbers beyond the last whole well are dropped without a
    // message.
    const std::size_t Count = NodeCount > 0 ? Nodes.size() / NodeCount : 0;
    TNewElements New(*this, fsWell);
    New.AddFlat(scWell, NodeCount, Count, Nodes, [](TStructure& Well, std::size_t) { Well.ChainNo = 0; });
    return Count > 0;
}

bool TStructureBuilder::BuildNewFlowLine(TStructureClass Class, int NodeCount, int ChainNo,
                                         std::span<const int> Nodes, const TFlowFacts& Facts)
{
    const TStructureType Type = TStructure(Class).StructureType();
    // Read before anything is added, so that the new IDs, which start at 1, can be shifted: after
    // 3 existing elements the first new one becomes 4.
    const int Earlier = FList.Count(Type);
    // A whole line that is too long for one element becomes one per side of the soil, or per pair of nodes.
    std::vector<int> Pieces;
    if (NodeCount > TStructure::MaxNodes && std::ssize(Nodes) == NodeCount) {
        const int SideSteps = FMesh.ElementType().SideShapeData[0]->NodeIndices.Count() - 1;
        // With 3 nodes on a side SideSteps is 2: a line of 21 nodes has 20 steps and becomes 10
        // pieces of 3 nodes, one of 22 nodes has 21 steps and becomes 21 pieces of 2.
        const int Steps = (NodeCount - 1) % SideSteps == 0 ? SideSteps : 1;
        // Neighbouring pieces share their end node. Steps divides NodeCount - 1, so First lands
        // exactly on the last node; otherwise the loop would run past it.
        for (auto First = Nodes.begin(); First + 1 != Nodes.end(); First += Steps)
            Pieces.insert(Pieces.end(), First, First + Steps + 1);
        NodeCount = Steps + 1;
        // Nodes now looks into Pieces, which is therefore declared outside this block. The first
        // and last numbers are still those of the line, and so are the chain ends.
        Nodes = Pieces;
    }
    TNewElements New(*this, Type);
    New.AddChain(Class, NodeCount, ChainNo, Nodes, [&](TStructure& Structure) {
        Structure.ID += Earlier;
        Structure.Facts = Facts;
    });
    // Unlike in most functions here, the result depends on what was built, not on what was passed
    // in.
    return New.Count() > 0;
}

bool TStructureBuilder::BuildNewWells(int NodeCount, int ChainNo, std::span<const int> Nodes, double QWell,
                                      double Head)
{
    return BuildNewFlowLine(scWell, NodeCount, ChainNo, Nodes, {.Head = Head, .QWell = QWell});
}

bool TStructureBuilder::BuildNewDrains(int NodeCount, int ChainNo, std::span<const int> Nodes, double Head)
{
    return BuildNewFlowLine(scDrain, NodeCount, ChainNo, Nodes, {.Head = Head});
}

bool TStructureBuilder::BuildFlowChains(TStructureClass Class, std::span<const int> Blocks, int NodeCount)
{
    TNewElements New(*this, TStructure(Class).StructureType());
    // NodeCount counts only for a class without a fixed node count. With the default of 0 such a
    // class would fail at its first header. Element numbers run on from one chain to the next.
    for (const TChain& Chain : New.ReadChains(Blocks, {Class}, NodeCount))
        New.AddChain(Class, Chain.NodesPerElement, Chain.Index + 1, Chain.Nodes);
    return !Blocks.empty();
}

bool TStructureBuilder::Build3DWells(std::span<const int> Blocks, int NodeCount)
{
    return BuildFlowChains(scWell, Blocks, NodeCount);
}

bool TStructureBuilder::Build3DLineDrains(std::span<const int> Blocks, int NodeCount)
{
    return BuildFlowChains(scDrain, Blocks, NodeCount);
}

bool TStructureBuilder::Build3DSurfaceDrains(std::span<const int> Blocks)
{
    return BuildFlowChains(scSurfaceDrain, Blocks);
}
