/*
 * Writes the input and mesh files of a project, with separate paths for 2D and 3D that start in
 * WriteMeshFiles. The helpers at the top turn the mesh and the structures into flat lists of
 * numbers, and the members arrange these in named blocks. Blocks refer to each other by position
 * or by numbers that start at 1, so the order in which elements, chains and interfaces are visited
 * has to stay the same between them. The 3D path ends with a further file for the state in which
 * everything drawn is present.
 */
#include "samples/files/SampleFiles.h"

#include "model/mesh/SoilElem.h"
#include "samples/Lining.h"

#include <algorithm>
#include <map>
#include <ranges>

namespace {
// The numbers of the nodes from one corner of a cluster to the next, without the last.
std::vector<int> NodesAlong(const TSampleMesh& Mesh, std::span<const std::int32_t> Elements,
                            const TSvkPoint& From, const TSvkPoint& To)
{
    // The tolerance is relative to the length of the side, both along it and across it.
    constexpr double Tolerance = 1e-6;
    const TSvkPoint Along = To - From;
    // The map sorts the nodes from From to To, whatever the order of the elements, and keeps a
    // node that several elements share only once, as its share is the same each time.
    std::map<double, int> Numbers; // by their share of the way
    for (const int Element : Elements)
        for (const int Node : Mesh.Mesh().ElementNodes(Element)) {
            const TSvkPoint Offset = Mesh.Mesh().Coords()[Node] - From;
            // The projection on the side, as a part of its length. From (0, 0) to (4, 0), a node
            // at (1, 0) gives 4 / 16 = 0.25. So does a node at (1, 1), which is why the distance
            // to the side is tested as well: 1 is more than 4e-6. The two corners must differ, or
            // the length is zero.
            const double Share = TSvkPoint::InProd(Offset, Along) / Along.GetSquaredLength();
            if (Share > -Tolerance && Share < 1 - Tolerance &&
                TSvkPoint::Distance(Offset, Share * Along) < Tolerance * Along.GetLength())
                Numbers[Share] = Mesh.NodeNumber(Element, Node);
        }
    const auto Values = Numbers | std::views::values;
    return {Values.begin(), Values.end()};
}

// Lists the nodes of the elements one element after another, behind as many zeros as Before says.
TRawVector<int> Connectivity(const TSampleMesh& Mesh, int Before)
{
    const int PerElement = Mesh.Mesh().ElementType().NrNodes;
    const auto Elements = Mesh.Elements();
    TRawVector<int> Result(Before + Elements.size() * PerElement);
    std::fill_n(Result.begin(), Before, 0);
    // Each position has its own range in Result, so the threads need no lock. With Before 1 and 6
    // nodes per element, position 2 fills the places 13 to 18.
    ParallelFor(std::ssize(Elements), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Position = First; Position < End; ++Position) {
            const auto Nodes = Mesh.Mesh().ElementNodes(Elements[Position]);
            for (int Node = 0; Node < PerElement; ++Node)
                Result[Before + Position * PerElement + Node] =
                    Mesh.NodeNumber(Elements[Position], Nodes[Node]);
        }
    });
    return Result;
}

// Wall and soil node of every pair.
std::vector<int> InterfacePairs(const TSampleStructures& Structures)
{
    // The two node lists of an interface run in parallel: the same index gives the wall node and
    // the soil node of one pair.
    std::vector<int> Result;
    for (const auto& Interface : Structures.Interfaces)
        for (std::size_t Node = 0; Node < Interface.SoilNodes.size(); ++Node)
            Result.insert(Result.end(), {Interface.WallNodes[Node], Interface.SoilNodes[Node]});
    return Result;
}

auto InterfaceChains(const TSampleStructures& Structures)
{
    return Tabulate(Structures.Interfaces,
                    [](const TSampleStructures::TInterface& Interface) { return Interface.ChainNo; });
}

// For blocks that are left out when there is nothing to list. Blocks without this check go
// straight to the writer, even with an empty list.
void WriteUnlessEmpty(TBlockWriter& Writer, const char* Name, const std::vector<int>& Values)
{
    if (!Values.empty())
        Writer.Write(Name, Values);
}
} // namespace

void TSampleFiles::WriteMeshFiles() const
{
    if (Is3D()) {
        WriteInput3D();
        WriteMesh3D();
    } else {
        WriteInput2D();
        WriteMesh2D();
    }
}

void TSampleFiles::WriteCoords(TBlockWriter& Writer) const
{
    // Positions start at 0 and node numbers at 1.
    Writer.Write("NODECOO", Vectors(Is3D(), Mesh.NodeCount(),
                                    [&](std::int64_t Position) { return Mesh.Coord(int(Position) + 1); }));
}

void TSampleFiles::WriteInput2D() const
{
    const TElementTraits& Type = Mesh.Mesh().ElementType();
    TBlockWriter Writer = Create(".INP");
    Writer.Write("COUNTER", std::array{int(Mesh.Elements().size()), Mesh.NodeCount(),
                                       int(Structures.Interfaces.size()), 0, 0, 0, 0});
    Writer.Write("GENERAL", std::array{Type.NrNodes, Model.IsAxisymmetric() ? 4 : 3, 0, Type.NrStressPoints});
    Writer.Write("GENERAL", std::array{-90., TSampleModel::WaterWeight});
    Writer.Write("GRAVITY", std::array{9.81});
    Writer.Write("INTFACE", std::vector(Structures.Interfaces.size(), 0.1));
    // For an anchor the vector is its rod, written as an angle in radians from the X axis and a
    // length: (3, 4) becomes about 0.927 and 5.
    Writer.Write("FIXEDAN", Tabulate(Structures.ChainsOf(fsFixedAnchor), [](const TChain* Anchor) {
                     const TSvkPoint& Rod = Anchor->Drawn->Vector;
                     return std::array{std::atan2(Rod.Y, Rod.X), Rod.GetLength()};
                 }));
    if (HasOlderBlocks) {
        // No earthquake, and no declination.
        Writer.Write("ACCEL__", std::array{0., 0.});
        Writer.Write("GENVALU", std::array<double, 10>());
        Writer.Write("ADDITIO", std::array<double, 10>());
        // The number of interfaces comes first, then the cluster of each, counted from 1.
        std::vector<int> Clusters{int(Structures.Interfaces.size())};
        for (const auto& Interface : Structures.Interfaces)
            Clusters.push_back(Interface.Cluster + 1);
        Writer.Write("INTERFA", Clusters);
    }
    Writer.Commit();
}

void TSampleFiles::WriteMesh2D() const
{
    TBlockWriter Writer = Create(".MSH");
    WriteCoords(Writer);
    WriteAllFixities(Writer);

    std::vector<int> Clusters, Outlines, Corners;
    // Clusters gets two counts per cluster and Outlines the node lists; they are joined after the
    // loop, since all counts come before the first list. A cluster needs at least one element
    // here, because its first one is used to number the corners.
    for (int Cluster = 0; Cluster < std::ssize(Model.Clusters); ++Cluster) {
        const auto Elements = Mesh.Mesh().ElementsOfCluster(Cluster);
        const std::vector<TSvkPoint>& Drawn = Model.Clusters[Cluster].Outline;
        std::vector<int> Outline;
        for (std::size_t Corner = 0; Corner < Drawn.size(); ++Corner) {
            Corners.push_back(Mesh.NodeNumber(Elements[0], Mesh.NodeAt(Drawn[Corner])));
            // The remainder leads from the last corner back to the first: with 4 corners, (3 + 1)
            // % 4 is 0. NodesAlong leaves out the node at the far corner, as the next side starts
            // with it.
            Append(Outline, NodesAlong(Mesh, Elements, Drawn[Corner], Drawn[(Corner + 1) % Drawn.size()]));
        }
        Outline.push_back(Outline.front()); // a border is drawn only between listed neighbours
        Append(Outlines, Outline);
        // The size includes the repeated first node. A square with one node between the corners of
        // each side has 4 * 2 + 1 = 9.
        Clusters.insert(Clusters.end(), {int(Outline.size()), int(Elements.size())});
    }
    // Ends the counts. A reader can split the node lists that follow only by the sizes before this
    // value.
    Clusters.push_back(-1);
    Append(Clusters, Outlines);
    Writer.Write("CLUSTER", Clusters);
    // The points that the user drew, after a value that nobody reads.
    Corners.insert(Corners.begin(), int(Corners.size()));
    Writer.Write("SIGNODE", Corners);

    std::vector<int> Contour;
    for (const auto& Side : Mesh.Outline())
        for (const int Node : Side.Nodes)
            Contour.push_back(Mesh.NodeNumber(Side.Element, Node));
    Writer.Write("CONTOUR", Contour);

    // Two blocks with the same name follow each other: the connectivity behind one leading zero,
    // then a value per element. Both go through the elements in the same order.
    Writer.Write("SOILELM", Connectivity(Mesh, 1));
    Writer.Write("SOILELM", Tabulate(std::ssize(Mesh.Elements()), toByPlace, [&](std::int64_t Position) {
                     return std::array{Mesh.Mesh().Det(Mesh.Elements()[Position])};
                 }));
    Writer.Write("GPOINTS", Tabulate(Mesh.StressPointCount(), toByValue, [&](std::int64_t Position) {
                     const TSvkPoint P = StressPointAt(Position);
                     return std::array{P.X, P.Y};
                 }));
    WriteStructures2D(Writer);
    WriteHinges2D(Writer);
    WriteLoadPlaces(Writer);
    // The mesh file has every load in full, whether or not a phase uses it.
    WriteLoads(Writer, TLoadBlocks::Drawn, [](TSamplePart) { return 1.; });
    Writer.Commit();
}

void TSampleFiles::WriteStructures2D(TBlockWriter& Writer) const
{
    // After the pairs the soil on which every interface lies.
    std::vector<int> Interfaces = InterfacePairs(Structures);
    for (const auto& Interface : Structures.Interfaces)
        Interfaces.insert(Interfaces.end(), {Interface.SoilSide, Interface.SoilElement});
    Writer.Write("INTCHAI", InterfaceChains(Structures));
    Writer.Write("INTFACE", Interfaces);
    Writer.Write("INTFGPO", Tabulate(Structures.InterfaceStressPoints(), [](const TPlace& Place) {
                     return std::array{Place.P.X, Place.P.Y};
                 }));

    // One number per element, counted from 1 within the type. Chains of 2 and 1 elements give 1,
    // 1, 2.
    const auto ChainNumbers = [&](TStructureType Type) {
        std::vector<int> Result;
        int ChainNo = 0;
        for (const TChain* Chain : Structures.ChainsOf(Type))
            Result.insert(Result.end(), Chain->ElementCount(), ++ChainNo);
        return Result;
    };
    // The nodes follow the chain numbers without a separator. The number of nodes per element
    // tells where the first part ends.
    const auto ChainedElements = [&](TStructureType Type) {
        std::vector<int> Result = ChainNumbers(Type);
        Append(Result, Structures.NodesOf(Type));
        return Result;
    };
    Writer.Write("MINBEAM", ChainedElements(fsPlate2D));
    Writer.Write("TEXTILE", ChainedElements(fsGeoGrid2D));
    WriteUnlessEmpty(Writer, "PRESDIS", ChainedElements(fsPrediscDispl));
    Writer.Write("NODANCH", Structures.NodesOf(fsNodeToNodeAnchor));
    Writer.Write("FIXANCH", Structures.NodesOf(fsFixedAnchor));

    std::vector<int> Piles;
    // Here Soil has an entry per node of the pile, in the same order; WriteStructures3D reads one
    // per element.
    for (const TChain* Pile : Structures.ChainsOf(fsEmbeddedPileRow))
        for (std::size_t Node = 0; Node < Pile->Nodes.size(); ++Node)
            Piles.insert(Piles.end(), {Pile->Nodes[Node], Pile->Soil[Node]});
    WriteUnlessEmpty(Writer, "EMBBEAM", Piles);
    WriteUnlessEmpty(Writer, "EMBBECH", ChainNumbers(fsEmbeddedPileRow));
    if (HasOlderBlocks) {
        // The oldest kernels knew these; the others count.
        WriteUnlessEmpty(Writer, "NDRAINS", ChainedElements(fsDrain));
        WriteUnlessEmpty(Writer, "NODWELL", Structures.NodesOf(fsWell));
        WriteOlderFlowLines(Writer, nullptr);
    } else {
        WriteUnlessEmpty(Writer, "WELLSCO", Groups(fsWell));
        WriteUnlessEmpty(Writer, "DRAINLC", Groups(fsDrain));
    }
}

// The lining has a joint with a spring in its crown; a hinged plate has hinges at both ends.
void TSampleFiles::WriteHinges2D(TBlockWriter& Writer) const
{
    std::vector<int> Hinges;
    // Elements are numbered through all plates, also those without hinges, so Last has to grow for
    // each plate. If the first has 4 elements and the second 3, the second gets First 5 and Last
    // 7.
    int Last = 0, ChainNo = 0;
    for (const TChain* Plate : Structures.ChainsOf(fsPlate2D)) {
        const int First = Last + 1, PerElement = Plate->NodesPerElement;
        Last += Plate->ElementCount();
        ++ChainNo;
        const std::vector<int>& Nodes = Plate->Nodes;
        // The element and its two ends, of which the one without the hinge is negative.
        const auto AddHinges = [&](int HingedAtStart, int HingedAtEnd) {
            // Nodes holds the full node list of each element in turn, so a number less First,
            // times the nodes per element, finds its start. For element 7 of a plate that begins
            // with 5, at 5 nodes each, that is index 10.
            const int *Start = &Nodes[(HingedAtStart - First) * PerElement],
                      *End = &Nodes[(HingedAtEnd - First) * PerElement];
            Append(Hinges, std::array{HingedAtStart, Start[0], -Start[PerElement - 1], HingedAtEnd, -End[0],
                                      End[PerElement - 1]});
        };
        // The start of the first element and the end of the last are the two ends of the plate.
        if (*Plate->Drawn->HingedTo)
            AddHinges(First, Last);
        if (Plate->Drawn->IsRing) {
            const int Crown = Mesh.WallNodeNumber(Mesh.NodeAt(TunnelCrown(Model)));
            // The first place where the crown occurs is the end of the element before it. With 5
            // nodes per element, index 14 gives 14 / 5 = 2, the third element, and the next one
            // starts in the crown. This needs a ring that has the crown among its nodes but
            // doesn't begin there.
            const int Before = First + int(std::ranges::find(Nodes, Crown) - Nodes.begin()) / PerElement;
            AddHinges(Before + 1, Before);
            Writer.Write("CIRBEAM", std::array{ChainNo});
            Writer.Write("ROTSPRI", std::array{Before, Before + 1, Crown});
            Writer.Write("ROTSPRI", std::array{4e4, -120., 120.}); // stiffness, smallest and largest moment
        }
    }
    WriteUnlessEmpty(Writer, "HINGES ", Hinges);
}

// Lists per chain the negated number of elements and then the nodes; the sign sets a count apart
// from the node numbers, which are positive. With HasQuadrilaterals each chain has two such parts,
// the one with 8 nodes per element last, and a 0 stands for the empty part. A chain of 2 elements
// gives 0, -2, nodes if they have 8 nodes, and otherwise -2, nodes, 0.
std::vector<int> TSampleFiles::Groups(TStructureType Type, bool HasQuadrilaterals) const
{
    std::vector<int> Result;
    for (const TChain* Chain : Structures.ChainsOf(Type)) {
        if (HasQuadrilaterals && Chain->NodesPerElement == 8)
            Result.push_back(0);
        Result.push_back(-Chain->ElementCount());
        Append(Result, Chain->Nodes);
        if (HasQuadrilaterals && Chain->NodesPerElement != 8)
            Result.push_back(0);
    }
    return Result;
}

void TSampleFiles::WriteInput3D() const
{
    const TElementTraits& Type = Mesh.Mesh().ElementType();
    TBlockWriter Writer = Create(".ZIN");
    // The interfaces are the fifth count here, and the third in 2D.
    Writer.Write("COUNTER", std::array{int(Mesh.Elements().size()), Mesh.NodeCount(), 0, 0,
                                       int(Structures.Interfaces.size()), 0, 0});
    Writer.Write("GENERAL", std::array{Type.NrNodes, 3, 0, Type.NrStressPoints});
    Writer.Write("GENERAL", std::array{0., TSampleModel::WaterWeight});
    Writer.Write("GRAVITY", std::array{9.81});
    // The vertical axis by its number: the third if Z points up, else the second.
    Writer.Write("GRAVTDI", std::array{Model.IsZUp() ? 3 : 2});
    if (!Workplanes.empty()) {
        std::array<int, 39> Counts{};
        Counts.back() = int(Workplanes.size());
        Writer.Write("COUNT3D", std::array{0, 0, 0, 0, 0, 0, int(Model.Clusters.size())}); // drawn in plan
        Writer.Write("FSCOUNT", Counts);
        Writer.Write("FSWORKP", Workplanes);
    }
    Writer.Commit();
}

void TSampleFiles::WriteMesh3D() const
{
    TBlockWriter Writer = Create(".ZMS");
    std::vector<int> Counts, OfElements;
    for (int Cluster = 0; Cluster < std::ssize(Model.Clusters); ++Cluster) {
        Counts.push_back(int(Mesh.Mesh().ElementsOfCluster(Cluster).size()));
        // Repeats the number of the cluster for each of its elements: clusters of 2 and 3 elements
        // give 1, 1, 2, 2, 2. This fits the connectivity only if the mesh lists its elements
        // cluster by cluster.
        OfElements.insert(OfElements.end(), Counts.back(), Cluster + 1);
    }
    Writer.Write("CLUSTEL", Counts);
    if (HasOlderBlocks)
        OfElements.insert(OfElements.begin(), 0); // nobody reads it
    Writer.Write(HasOlderBlocks ? "FSCLUST" : "ELCLUST", OfElements);
    WriteCoords(Writer);
    // The mesh has the fixities of the first phase; each phase file writes its own.
    WriteFixities(Writer, Model.Phases.front());
    Writer.Write(Mesh.Mesh().ElementType().Family == efWedge ? "SOILELM" : "FSSOILC", Connectivity(Mesh, 0));
    WriteStructures3D(Writer);
    WriteLoadPlaces(Writer);
    WriteLoads(Writer, TLoadBlocks::Drawn, [](TSamplePart) { return 1.; });
    Writer.Commit();

    // What the mesh consists of before any phase: all that was drawn.
    TSampleParts Parts;
    for (const TDrawnStructure& Structure : Model.Structures)
        Parts.Include(Structure.Part);
    TBlockWriter Drawn = Create(".H00");
    WriteSwitches(Drawn, Parts);
    WriteConnections(Drawn);
    Drawn.Commit();
}

void TSampleFiles::WriteStructures3D(TBlockWriter& Writer) const
{
    for (const auto& [Type, Name] : {std::pair{fsPlate, "FSPLATC"},
                                     {fsGeoGrid, "GEOGRDC"},
                                     {fsBeam, "FSBEAMC"},
                                     {fsWell, "WELLSCO"},
                                     {fsDrain, "DRAINLC"},
                                     {fsSurfaceDrain, "DRAINSC"},
                                     {fsHeatpipe, "HPNODES"}})
        WriteUnlessEmpty(Writer, Name, Groups(Type));
    if (!Structures.ChainsOf(fsWall).empty()) {
        Writer.Write("FSWALLC", Groups(fsWall, true));
        Writer.Write("FSWALLN", std::array{1});
    }
    // The chains are numbered from 1 in the order in which Groups lists them above.
    for (const auto& [Type, Name] :
         {std::pair{fsPlate, "FSPLATN"}, {fsGeoGrid, "GEOGRDN"}, {fsBeam, "FSBEAMN"}})
        if (const auto Chains = Structures.ChainsOf(Type); !Chains.empty() && !HasOlderBlocks)
            Writer.Write(Name, Tabulate(std::ssize(Chains), toByPlace,
                                        [](std::int64_t Index) { return int(Index) + 1; }));
    // Projects of wedges leave it to the program to derive the axes.
    if (Mesh.Mesh().ElementType().Family != efWedge)
        for (const auto& [Type, Name] : {std::pair{fsPlate, "LOCALCP"},
                                         {fsGeoGrid, "LOCALCG"},
                                         {fsBeam, "LOCALCB"},
                                         {fsEmbeddedPile, "LOCALCE"}}) {
            // The axes belong to the chain but are written per element, so they are repeated for
            // each one, in the order of the nodes in the connectivity blocks.
            std::vector<double> Axes;
            for (const TChain* Chain : Structures.ChainsOf(Type))
                for (int Element = 0; Element < Chain->ElementCount(); ++Element)
                    for (const TSvkPoint& Axis : Model.AxesOf(*Chain->Drawn))
                        Append(Axes, Components(Axis));
            Writer.Write(Name, Axes);
        }

    Writer.Write("FSINTFA", InterfacePairs(Structures));
    Writer.Write("FSINTFN", InterfaceChains(Structures));
    Writer.Write("FSINTFA", std::vector(Structures.Interfaces.size(), 0.1));
    Writer.Write("FSSUP1C", Structures.NodesOf(fsPointSupport));
    Writer.Write(HasOlderBlocks ? "FSANCHC" : "NODANCH", Structures.NodesOf(fsNodeToNodeAnchor));

    if (const auto Piles = Structures.ChainsOf(fsEmbeddedPile); !Piles.empty()) {
        // The number of piles and a 0, then per pile its negated element count and four values per
        // element: three pile nodes and the entry of Soil. One pile of 2 elements gives 1, 0, -2,
        // three nodes, soil, three nodes, soil.
        std::vector<int> Values{int(Piles.size()), 0};
        for (const TChain* Pile : Piles) {
            Values.push_back(-Pile->ElementCount());
            for (int Element = 0; Element < Pile->ElementCount(); ++Element) {
                Append(Values, std::span(Pile->Nodes).subspan(3 * Element, 3));
                Values.push_back(Pile->Soil[Element]);
            }
        }
        Writer.Write("FSEPILC", Values);
        // Two points per pile: an even index is its first point, an odd one its last. Index 3 is
        // the last point of the second pile.
        Writer.Write("EPBASEP", Vectors(true, 2 * std::ssize(Piles), [&](std::int64_t End) {
                         return End % 2 == 0 ? Piles[End / 2]->Coords.front() : Piles[End / 2]->Coords.back();
                     }));
    }
    if (const auto Pipes = Structures.ChainsOf(fsHeatpipe); !Pipes.empty())
        Writer.Write("HPDIPRP", Tabulate(std::ssize(Pipes), toByPlace, [&](std::int64_t Index) {
                         const TDrawnStructure& Pipe = *Pipes[Index]->Drawn;
                         // The higher end comes before the lower one, in whichever direction the
                         // pipe was drawn.
                         return std::array{double(Index + 1), double(Pipe.Material),
                                           std::max(Pipe.From.Y, Pipe.To.Y),
                                           std::min(Pipe.From.Y, Pipe.To.Y)};
                     }));
}
