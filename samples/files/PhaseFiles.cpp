#include "samples/files/SampleFiles.h"

#include "samples/SampleMaterials.h"

#include <algorithm>
#include <numeric>

// The number of a material is negative for what doesn't exist.
void TSampleFiles::WriteSwitches(TBlockWriter& Writer, const TSampleParts& Parts) const
{
    const auto Switched = [&](int Material, bool IsThere) { return IsThere ? Material : -Material; };
    const auto SoilSwitch = [&](TSampleCluster Cluster) {
        return Switched(TSampleModel::SoilOf(Cluster) + 1, !TSampleModel::IsExcavated(Cluster, Parts));
    };
    const auto All = [](std::size_t Count, int Value) { return std::vector<int>(Count, Value); };
    const int Wall = Switched(WallMaterial, Parts.Has(spWall));
    const int Footing = Switched(FootingMaterial, Parts.Has(spFooting));
    const int Anchor = Switched(AnchorMaterial, Parts.Has(spAnchor));
    std::vector<int> Interfaces;
    for (const auto& Interface : Structures.Interfaces)
        Interfaces.push_back(Parts.Has(spWall) ? SoilSwitch(Interface.Cluster)
                                               : -std::abs(SoilSwitch(Interface.Cluster)));

    if (!Is3D()) {
        std::vector<int> Clusters;
        for (int Cluster = 0; Cluster < SampleClusterCount; ++Cluster)
            Clusters.push_back(SoilSwitch(TSampleCluster(Cluster)));
        Writer.Write("SMATSET", Clusters);
        Writer.Write("PLATSET", std::vector{Wall, Footing}); // per chain
        Writer.Write("GEOTSET", std::vector{Switched(GroutMaterial, Parts.Has(spAnchor))});
        Writer.Write("NNANSET", All(Structures.Anchors.size(), Anchor));
        Writer.Write("FEANSET", All(Structures.Struts.size(), Switched(StrutMaterial, Parts.Has(spAnchor))));
        Writer.Write("INTFSET", Interfaces);
        return;
    }

    std::vector<int> Soils;
    for (const int Element : Mesh.Elements())
        Soils.push_back(SoilSwitch(TSampleCluster(Mesh.Mesh().ClusterOf(Element))));
    Writer.Write("FSSOILS", Soils);
    // Wedges have quadrilaterals along the wall, which are walls; tetrahedra have plates there.
    std::vector<int> Plates = All(Structures.Wall.size(), Wall);
    if (Model.Kind == skWedges)
        Writer.Write("FSWALLS", std::exchange(Plates, {}));
    Plates.insert(Plates.end(), Structures.Footing.size(), Footing);
    Writer.Write("FSPLATS", Plates);
    Writer.Write("FSBEAMS", All(Structures.Walers.size(), Switched(WalerMaterial, Parts.Has(spAnchor))));
    Writer.Write("GEOGRDS", All(Structures.Geogrid.size(), Switched(GroutMaterial, Parts.Has(spFooting))));
    Writer.Write("FSINTFS", Interfaces);
    Writer.Write("FSANCHS", All(Structures.Anchors.size(), Anchor));
    Writer.Write("FSSUP1S", All(Structures.Struts.size(), Switched(SpringMaterial, Parts.Has(spAnchor))));
}

void TSampleFiles::WriteLoads(TBlockWriter& Writer, const TSampleParts& Parts, double Share,
                              bool IsApplied) const
{
    const double Factor = Parts.Has(spFooting) ? Share : 0;
    const TSvkPoint Load = Model.Global({0, -TSampleModel::FootingLoad * Factor, 0});
    const TSvkPoint Pull = Model.Global({-20 * Factor, -50 * Factor, 0}); // a crane behind the wall
    const auto Loads = Vectors(Is3D(), std::ssize(TSampleStructures::NodesOf(Structures.Footing)),
                               [&](std::int64_t) { return Load; });
    // Of a 2D project all X come before all Y: with one point load it is the same.
    const auto PointLoads =
        Vectors(Is3D(), std::ssize(Structures.PointLoads), [&](std::int64_t) { return Pull; });
    if (Is3D()) {
        Writer.Write(IsApplied ? "APDLOAD" : "FSDLOAD", Loads);
        Writer.Write(IsApplied ? "APLOAD1" : "FSLOAD1", PointLoads);
    } else {
        Writer.Write(IsApplied ? "APLOAD3" : "TRALOAD", Loads);
        Writer.Write(IsApplied ? "APLOAD1" : "NFORCES", PointLoads);
    }
}

// Water that stands on the ground, 2D.
void TSampleFiles::WriteWaterLoads(TBlockWriter& Writer, const TClosedForm& Exact, bool IsStepFile) const
{
    if (!Exact.Phase().Parts.Has(spWater))
        return;
    const TSampleLevel& Ground = Exact.Phase().Ground;
    std::vector<int> Nodes;
    std::vector<double> Pressures;
    for (const auto& Side :
         Mesh.FindSides([&](const TSvkPoint& P) { return IsSame(P.Y, Ground.At(P.X)) && P.Y < 0; })) {
        std::vector<double> OfSide;
        for (const int Node : Side.Nodes) {
            const TSvkPoint P = Mesh.Mesh().Coords()[Node];
            OfSide.push_back(TSampleModel::WaterWeight * std::max(0., Exact.WaterLevel(P.X) - P.Y));
        }
        if (std::ranges::max(OfSide) < 1e-6)
            continue;
        for (const int Node : Side.Nodes)
            Nodes.push_back(Mesh.NodeNumber(Side.Element, Node));
        Pressures.insert(Pressures.end(), OfSide.begin(), OfSide.end());
    }
    if (!IsStepFile) {
        // Here the numbers of the chains come first.
        std::vector<int> Chains(Nodes.size() /
                                Mesh.Mesh().ElementType().SideShapeData[0]->NodeIndices.Count());
        std::iota(Chains.begin(), Chains.end(), 1);
        Chains.push_back(-1);
        Nodes.insert(Nodes.begin(), Chains.begin(), Chains.end());
    }
    Writer.Write(IsStepFile ? "BOUNDWP" : "PRBNDWP", Nodes);
    Writer.Write(IsStepFile ? "BOUNDWP" : "PRBNDWP", Pressures);
}

void TSampleFiles::WritePhaseFile(const TSamplePhase& Phase) const
{
    TBlockWriter Writer =
        Create(QStringLiteral(".L%1").arg(Model.NumberOf(Phase), 2, 10, QLatin1Char('0')), &Phase);
    WriteSwitches(Writer, Phase.Parts);
    // Fixed at the bottom, and at the sides in the direction across them.
    std::vector<double> Fixed;
    for (int Node = 1; Node <= Mesh.NodeCount(); ++Node) {
        const TSvkPoint P = Model.Local(Mesh.Coord(Node));
        const bool Bottom = IsSame(P.Y, -TSampleModel::Depth);
        const bool Side = IsSame(P.X, 0) || IsSame(P.X, TSampleModel::Width);
        const bool End = Is3D() && (IsSame(P.Z, 0) || IsSame(P.Z, TSampleModel::Breadth));
        if (!Bottom && !Side && !End)
            continue;
        constexpr double Free = 1e20; // a displacement that nothing prescribes
        const TSvkPoint U =
            Model.Global({Bottom || Side ? 0 : Free, Bottom ? 0 : Free, Bottom || End ? 0 : Free});
        Fixed.insert(Fixed.end(), {double(Node), U.X, U.Y});
        if (Is3D())
            Fixed.push_back(U.Z);
    }
    Writer.Write("DISPLA2", Fixed);
    // Prestress: a flag and the force.
    const bool IsStressed = Phase.AnchorForce > 100;
    const double Prestress = IsStressed ? Phase.AnchorForce : 0;
    const std::size_t Struts = Structures.Struts.size(), Anchors = Structures.Anchors.size();
    if (Is3D()) {
        std::vector<double> OfAnchors, Directions, Supports;
        for (std::size_t Anchor = 0; Anchor < Anchors; ++Anchor)
            OfAnchors.insert(OfAnchors.end(), {double(IsStressed), Prestress});
        for (std::size_t Strut = 0; Strut < Struts; ++Strut) {
            Directions.insert(Directions.end(), {1, 0, 0});
            Supports.insert(Supports.end(), {0, 20});
        }
        Writer.Write("PRSTRFE", std::vector<double>(2 * Struts));
        Writer.Write("PRSTRNN", OfAnchors);
        Writer.Write("SPRIDIR", Directions);
        Writer.Write("FIXANCH", Supports);
        WriteLoadPlaces(Writer);
    } else {
        std::vector<int> Flags(Struts);
        std::vector<double> Forces(Struts);
        Flags.resize(Struts + Anchors, IsStressed);
        Forces.resize(Struts + Anchors, Prestress);
        Writer.Write("PRESTRE", Flags);
        Writer.Write("PRESTRE", Forces);
    }
    WriteLoads(Writer, Phase.Parts, 1, false);
    Writer.Commit();
}

void TSampleFiles::WriteWaterFile(const TSamplePhase& Phase) const
{
    const TClosedForm Exact(Model, Phase.LastStep);
    TBlockWriter Writer =
        Create(QStringLiteral(".W%1").arg(Model.NumberOf(Phase), 2, 10, QLatin1Char('0')), &Phase);
    // The pressures are for previews of the phase, which have no step.
    if (Is3D()) {
        const int PerElement = Mesh.Mesh().ElementType().NrNodes;
        Writer.Write("CLUSDRY", std::vector<int>(SampleClusterCount));
        Writer.Write(
            "FSWPRES",
            Tabulate(std::ssize(Mesh.Elements()) * PerElement, toByPlace, [&](std::int64_t Position) {
                const int Element = Mesh.Elements()[Position / PerElement];
                const int Node = Mesh.Mesh().ElementNodes(Element)[Position % PerElement];
                return std::array{Exact.SteadyPorePressureWithSuction(Mesh.Mesh().Coords()[Node])};
            }));
    } else {
        // The water level as pairs of points.
        const TSampleLevel& Level = Phase.Water;
        std::vector<double> Line;
        const std::array Places{0., Level.From, Level.To, TSampleModel::Width};
        for (std::size_t Index = 0; Index + 1 < Places.size(); ++Index)
            if (Places[Index + 1] > Places[Index])
                for (const double X : {Places[Index], Places[Index + 1]})
                    Line.insert(Line.end(), {X, Level.At(X)});
        Writer.Write("PHREATF", Line);
        Writer.Write("ELEMDRY", std::vector<int>(Mesh.Elements().size(), 1));
        // Chains of boundary nodes: their number, and for heads two values that nobody reads.
        const auto Chain = [&](const auto& Contains) {
            std::vector<int> Nodes;
            for (const auto& Side : Mesh.Outline())
                if (std::ranges::all_of(Side.Nodes,
                                        [&](int Node) { return Contains(Mesh.Mesh().Coords()[Node]); }))
                    for (const int Node : Side.Nodes)
                        if (Nodes.empty() || Nodes.back() != Node + 1)
                            Nodes.push_back(Node + 1);
            return Nodes;
        };
        const auto Closed = Chain([](const TSvkPoint& P) { return IsSame(P.Y, -TSampleModel::Depth); });
        const auto Heads = Chain([](const TSvkPoint& P) { return IsSame(P.X, 0); });
        Writer.Write("BCCLOSC", Closed);
        Writer.Write("BCCLOSI", std::array{int(Closed.size())});
        Writer.Write("BCHEADC", Heads);
        Writer.Write("BCHEADI", std::array{int(Heads.size()), 0, 0});
        WriteWaterLoads(Writer, Exact, false);
        Writer.Write("NODPRES", Tabulate(Mesh.NodeCount(), toByPlace, [&](std::int64_t Position) {
                         return std::array{
                             Exact.SteadyPorePressureWithSuction(Mesh.Coord(int(Position) + 1))};
                     }));
    }
    Writer.Commit();
}

void TSampleFiles::WriteLoadPlaces(TBlockWriter& Writer) const
{
    if (!Mesh.HasStructures())
        return;
    // One chain of elements with six nodes, and none with eight.
    std::vector<int> Loaded{-int(Structures.Footing.size())};
    const std::vector<int> Nodes = TSampleStructures::NodesOf(Structures.Footing);
    Loaded.insert(Loaded.end(), Nodes.begin(), Nodes.end());
    Loaded.push_back(0);
    Writer.Write("FSDLOAC", Loaded);
    Writer.Write("FSLOA1C", Structures.PointLoads);
}
