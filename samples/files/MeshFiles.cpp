#include "samples/files/SampleFiles.h"

#include "model/mesh/SoilElem.h"

#include <algorithm>

namespace {
void Append(std::vector<int>& Numbers, const std::vector<int>& More)
{
    Numbers.insert(Numbers.end(), More.begin(), More.end());
}

TRawVector<int> Connectivity(const TSampleMesh& Mesh, int Before)
{
    const int PerElement = Mesh.Mesh().ElementType().NrNodes;
    const auto Elements = Mesh.Elements();
    TRawVector<int> Result(Before + Elements.size() * PerElement);
    std::fill_n(Result.begin(), Before, 0);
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
    std::vector<int> Result;
    for (const auto& Interface : Structures.Interfaces)
        for (std::size_t Node = 0; Node < Interface.SoilNodes.size(); ++Node)
            Result.insert(Result.end(), {Interface.WallNodes[Node], Interface.SoilNodes[Node]});
    return Result;
}

// Left and right of the wall in turn.
std::vector<int> InterfaceChains(const TSampleStructures& Structures)
{
    std::vector<int> Result;
    for (std::size_t Interface = 0; Interface < Structures.Interfaces.size(); ++Interface)
        Result.push_back(int(Interface) % 2 + 1);
    return Result;
}

std::vector<int> AnchorEnds(const TSampleStructures& Structures)
{
    std::vector<int> Result;
    for (const auto& [From, To] : Structures.Anchors)
        Result.insert(Result.end(), {From, To});
    return Result;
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
    Writer.Write("NODECOO", Vectors(Is3D(), Mesh.NodeCount(),
                                    [&](std::int64_t Position) { return Mesh.Coord(int(Position) + 1); }));
}

void TSampleFiles::WriteInput2D() const
{
    const TElementTraits& Type = Mesh.Mesh().ElementType();
    TBlockWriter Writer = Create(".INP");
    Writer.Write("COUNTER", std::array{int(Mesh.Elements().size()), Mesh.NodeCount(),
                                       int(Structures.Interfaces.size()), 0, 0, 0, 0});
    Writer.Write("GENERAL", std::array{Type.NrNodes, 3, 0, Type.NrStressPoints});
    Writer.Write("GENERAL", std::array{-90., TSampleModel::WaterWeight});
    Writer.Write("GRAVITY", std::array{9.81});
    Writer.Write("INTFACE", std::vector(Structures.Interfaces.size(), 0.1));
    const bool IsSlope = Model.Kind == skSlope;
    Writer.Write("FIXEDAN", IsSlope ? std::array{3.14159265358979, 15.} : std::array{0., 20.});
    Writer.Commit();
}

void TSampleFiles::WriteMesh2D() const
{
    TBlockWriter Writer = Create(".MSH");
    WriteCoords(Writer);

    std::vector<int> Clusters, Corners;
    for (int Cluster = 0; Cluster < SampleClusterCount; ++Cluster) {
        Clusters.insert(Clusters.end(), {4, int(Mesh.Mesh().ElementsOfCluster(Cluster).size())});
        const int Element = Mesh.Mesh().ElementsOfCluster(Cluster)[0];
        for (const TSvkPoint& Corner : Model.Clusters[Cluster].Outline)
            Corners.push_back(Mesh.NodeNumber(Element, Mesh.NodeAt(Corner)));
    }
    Clusters.push_back(-1);
    Append(Clusters, Corners);
    Writer.Write("CLUSTER", Clusters);

    std::vector<int> Contour;
    for (const auto& Side : Mesh.Outline())
        for (const int Node : Side.Nodes)
            Contour.push_back(Mesh.NodeNumber(Side.Element, Node));
    Writer.Write("CONTOUR", Contour);

    Writer.Write("SOILELM", Connectivity(Mesh, 1));
    Writer.Write("SOILELM", Tabulate(std::ssize(Mesh.Elements()), toByPlace, [&](std::int64_t Position) {
                     return std::array{Mesh.Mesh().Det(Mesh.Elements()[Position])};
                 }));
    const int PerElement = Mesh.Mesh().ElementType().NrStressPoints;
    Writer.Write("GPOINTS", Tabulate(Mesh.StressPointCount(), toByValue, [&](std::int64_t Position) {
                     const int Element = Mesh.Elements()[Position / PerElement];
                     const TSvkPoint P =
                         Mesh.Mesh().StressPoint(Element * PerElement + int(Position % PerElement)).Coord();
                     return std::array{P.X, P.Y};
                 }));

    // After the pairs the soil on which every interface lies.
    std::vector<int> Interfaces = InterfacePairs(Structures);
    std::vector<double> Points;
    for (const auto& Interface : Structures.Interfaces) {
        Interfaces.insert(Interfaces.end(), {Interface.SoilSide, Interface.SoilElement});
        for (const int Node : Interface.SoilNodes) {
            const TSvkPoint P = Mesh.Coord(Node);
            Points.insert(Points.end(), {P.X, P.Y});
        }
    }
    Writer.Write("INTCHAI", InterfaceChains(Structures));
    Writer.Write("INTFACE", Interfaces);
    Writer.Write("INTFGPO", Points);

    const auto Chained = [](std::initializer_list<const std::vector<TSampleStructures::TElement>*> Parts) {
        std::vector<int> Result;
        int Chain = 0;
        for (const auto* Elements : Parts)
            Result.insert(Result.end(), Elements->size(), ++Chain);
        for (const auto* Elements : Parts)
            Append(Result, TSampleStructures::NodesOf(*Elements));
        return Result;
    };
    Writer.Write("MINBEAM", Chained({&Structures.Wall, &Structures.Footing}));
    Writer.Write("TEXTILE", Chained({&Structures.Geogrid}));
    Writer.Write("NODANCH", AnchorEnds(Structures));
    Writer.Write("FIXANCH", Structures.Struts);

    // Loads of system A; there are none of system B.
    std::vector<int> Loads(Structures.Footing.size(), 1);
    Loads.push_back(-1);
    Append(Loads, TSampleStructures::NodesOf(Structures.Footing));
    Loads.insert(Loads.end(), {-1, -1});
    Writer.Write("TRALOAD", Loads);
    std::vector<int> PointLoads{int(Structures.PointLoads.size()), 0};
    Append(PointLoads, Structures.PointLoads);
    Writer.Write("NFORCES", PointLoads);
    WriteLoads(Writer, {spFooting}, 1, false);
    Writer.Commit();
}

void TSampleFiles::WriteInput3D() const
{
    const TElementTraits& Type = Mesh.Mesh().ElementType();
    TBlockWriter Writer = Create(".ZIN");
    Writer.Write("COUNTER", std::array{int(Mesh.Elements().size()), Mesh.NodeCount(), 0, 0,
                                       int(Structures.Interfaces.size()), 0, 0});
    Writer.Write("GENERAL", std::array{Type.NrNodes, 3, 0, Type.NrStressPoints});
    Writer.Write("GENERAL", std::array{0., TSampleModel::WaterWeight});
    Writer.Write("GRAVITY", std::array{9.81});
    Writer.Write("GRAVTDI", std::array{Model.IsZUp() ? 3 : 2});
    Writer.Commit();
}

void TSampleFiles::WriteMesh3D() const
{
    TBlockWriter Writer = Create(".ZMS");
    std::vector<int> Counts, OfElements;
    for (int Cluster = 0; Cluster < SampleClusterCount; ++Cluster) {
        Counts.push_back(int(Mesh.Mesh().ElementsOfCluster(Cluster).size()));
        OfElements.insert(OfElements.end(), Counts.back(), Cluster + 1);
    }
    Writer.Write("CLUSTEL", Counts);
    Writer.Write("ELCLUST", OfElements);
    WriteCoords(Writer);
    Writer.Write(Model.Kind == skWedges ? "SOILELM" : "FSSOILC", Connectivity(Mesh, 0));

    if (Mesh.HasStructures()) {
        const auto Chain = [](const std::vector<TSampleStructures::TElement>& Elements) {
            std::vector<int> Result{-int(Elements.size())};
            Append(Result, TSampleStructures::NodesOf(Elements));
            return Result;
        };
        std::vector<int> Plates = Chain(Structures.Wall);
        if (Model.Kind == skWedges) {
            // No elements of six nodes, then those of eight.
            Plates.insert(Plates.begin(), 0);
            Writer.Write("FSWALLC", std::exchange(Plates, {}));
            Writer.Write("FSWALLN", std::array{1});
        }
        Append(Plates, Chain(Structures.Footing));
        Writer.Write("FSPLATC", Plates);
        Writer.Write("GEOGRDC", Chain(Structures.Geogrid));
        Writer.Write("FSBEAMC", Chain(Structures.Walers));

        Writer.Write("FSINTFA", InterfacePairs(Structures));
        Writer.Write("FSINTFN", InterfaceChains(Structures));
        Writer.Write("FSINTFA", std::vector(Structures.Interfaces.size(), 0.1));
        Writer.Write("FSSUP1C", Structures.Struts);
        Writer.Write("NODANCH", AnchorEnds(Structures));
        WriteLoadPlaces(Writer);
    }
    Writer.Commit();

    // What the mesh consists of before any phase: all that was drawn.
    TBlockWriter Drawn = Create(".H00");
    WriteSwitches(Drawn, {spWall, spAnchor, spFooting});
    Drawn.Commit();
}
