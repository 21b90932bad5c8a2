#include "samples/files/SampleFiles.h"

#include <map>

// The number of a material is negative for what doesn't exist.
void TSampleFiles::WriteSwitches(TBlockWriter& Writer, const TSampleParts& Parts) const
{
    const auto SoilSwitch = [&](const TDrawnCluster& Cluster) {
        return (Cluster.Exists(Parts) ? 1 : -1) * (Cluster.SoilIn(Parts) + 1);
    };
    if (Is3D())
        Writer.Write("FSSOILS", Tabulate(std::ssize(Mesh.Elements()), toByPlace, [&](std::int64_t Position) {
                         return SoilSwitch(Model.Clusters[Mesh.Mesh().ClusterOf(Mesh.Elements()[Position])]);
                     }));
    else
        Writer.Write("SMATSET", Tabulate(Model.Clusters, SoilSwitch));
    Writer.Write(Is3D() ? "FSINTFS" : "INTFSET",
                 Tabulate(Structures.Interfaces, [&](const TSampleStructures::TInterface& Interface) {
                     const int Soil = SoilSwitch(Model.Clusters[Interface.Cluster]);
                     return Parts.Has(Structures.Wall->Part) ? Soil : -std::abs(Soil);
                 }));

    // In 2D one value per chain, in 3D per element.
    const std::pair<TStructureType, const char*> Blocks[] = {
        {fsPlate2D, "PLATSET"},
        {fsGeoGrid2D, "GEOTSET"},
        {fsFixedAnchor, "FEANSET"},
        {fsEmbeddedPileRow, "EPILSET"},
        {fsWall, "FSWALLS"},
        {fsPlate, "FSPLATS"},
        {fsBeam, "FSBEAMS"},
        {fsGeoGrid, "GEOGRDS"},
        {fsPointSupport, "FSSUP1S"},
        {fsEmbeddedPile, "FSEPILS"},
        {fsNodeToNodeAnchor, Is3D() ? "FSANCHS" : "NNANSET"}};
    for (const auto& [Type, Name] : Blocks) {
        std::vector<int> Values;
        for (const TChain* Chain : Structures.ChainsOf(Type))
            Values.insert(Values.end(), Is3D() ? Chain->ElementCount() : 1,
                          (Parts.Has(Chain->Drawn->Part) ? 1 : -1) * Chain->Drawn->Material);
        if (!Values.empty())
            Writer.Write(Name, Values);
    }
}

// Fixed at the bottom, and at the sides in the direction across them.
void TSampleFiles::WriteFixities(TBlockWriter& Writer, const TSamplePhase& Phase) const
{
    constexpr double Free = 1e20; // a displacement that nothing prescribes
    std::map<int, TSvkPoint> Prescribed;
    for (const TChain* Chain : Structures.ChainsOf(fsPrediscDispl))
        for (const int Node : Phase.Parts.Has(Chain->Drawn->Part) ? Chain->Nodes : std::vector<int>()) {
            const auto [X, V, B] = Chain->Drawn->Vector;
            Prescribed[Node] = {X != 0 ? X : Free, V != 0 ? V : Free, B != 0 ? B : Free};
        }
    // The sides of a shaken 2D model absorb its waves instead.
    const bool Absorbs = Phase.IsDynamic() && !Is3D();
    std::vector<double> Records;
    for (int Node = 1; Node <= Mesh.NodeCount(); ++Node) {
        const TSvkPoint P = Model.Local(Mesh.Coord(Node));
        const bool Bottom = IsSame(P.Y, -Model.Depth);
        const bool Side = !Absorbs && (IsSame(P.X, 0) || IsSame(P.X, Model.Width));
        const bool End = Is3D() && (IsSame(P.Z, 0) || IsSame(P.Z, Model.Breadth));
        const auto Given = Prescribed.find(Node);
        if (!Bottom && !Side && !End && Given == Prescribed.end())
            continue;
        const TSvkPoint U =
            Model.Global(Given != Prescribed.end() ? Given->second
                                                   : TSvkPoint{Bottom || Side ? 0 : Free, Bottom ? 0 : Free,
                                                               Bottom || End ? 0 : Free});
        Records.insert(Records.end(), {double(Node), U.X, U.Y});
        if (Is3D())
            Records.push_back(U.Z);
    }
    Writer.Write("DISPLA2", Records);
    if (Absorbs) {
        // One element side after another: the corner between two of them is listed twice.
        std::vector<int> Nodes;
        const std::size_t PerSide = Mesh.NodesPerLine();
        for (const double X : {0., Model.Width}) {
            const std::vector<int> Chain = Mesh.NumbersAlong({{X, 0, 0}, {X, -Model.Depth, 0}}, true);
            for (std::size_t First = 0; First + PerSide <= Chain.size(); First += PerSide - 1)
                Append(Nodes, std::span(Chain).subspan(First, PerSide));
        }
        Writer.Write("VISCOUS", Nodes);
    }
    if (Model.IsAxisymmetric()) // a slab stays level on the axis
        Writer.Write("FIXROTA", Mesh.NumbersAlong({}, false));
}

void TSampleFiles::WriteAnchors(TBlockWriter& Writer, const TSamplePhase& Phase) const
{
    // Prestress is a flag and the force, in the phase that installs the anchors.
    const bool IsStressed = Phase.Parts.Has(spAnchor) && !Model.Phases[Phase.Parent].Parts.Has(spAnchor);
    const double Prestress = IsStressed ? Phase.AnchorForce : 0;
    const auto Struts = Structures.ChainsOf(Is3D() ? fsPointSupport : fsFixedAnchor),
               Anchors = Structures.ChainsOf(fsNodeToNodeAnchor);
    if (Is3D()) {
        Writer.Write("PRSTRFE", std::vector<double>(2 * Struts.size()));
        Writer.Write("PRSTRNN", Tabulate(Anchors, [&](const TChain*) {
                         return std::array{double(IsStressed), Prestress};
                     }));
        Writer.Write("SPRIDIR", Tabulate(Struts, [&](const TChain* Strut) {
                         return Components(Model.Global(Strut->Drawn->Vector).Normalized());
                     }));
        Writer.Write("FIXANCH", Tabulate(Struts, [](const TChain* Strut) {
                         return std::array{0., Strut->Drawn->Vector.GetLength()};
                     }));
        return;
    }
    std::vector<int> Flags(Struts.size());
    std::vector<double> Forces(Struts.size());
    Flags.resize(Struts.size() + Anchors.size(), IsStressed);
    Forces.resize(Struts.size() + Anchors.size(), Prestress);
    Writer.Write("PRESTRE", Flags);
    Writer.Write("PRESTRE", Forces);
}

void TSampleFiles::WriteConnections(TBlockWriter& Writer) const
{
    using THinge = const TSampleStructures::THinge&;
    if (Structures.Hinges.empty())
        return;
    const auto IsBeam = [](THinge Hinge) { return Hinge.Drawn->Type == fsBeam; };
    // Kind, leading node, following node. A beam leads its plate.
    Writer.Write("CONNECC", Tabulate(Structures.Hinges, [&](THinge Hinge) {
                     return IsBeam(Hinge) ? std::array{1, Hinge.Node, Hinge.PlateNode}
                                          : std::array{2, Hinge.PlateNode, Hinge.Node};
                 }));
    // Three rotations, then three translations: 0 is fixed, 1 free. Plates turn about their common edge only.
    Writer.Write("CONNEC3", Tabulate(Structures.Hinges, [&](THinge Hinge) {
                     return IsBeam(Hinge) ? std::array{0, 1, 1, 0, 0, 0} : std::array{1, 0, 0, 0, 0, 0};
                 }));
    Writer.Write("CONNEC3", std::vector<double>(18 * Structures.Hinges.size()));
}

void TSampleFiles::WritePhaseFile(const TSamplePhase& Phase) const
{
    TBlockWriter Writer = Create(PhaseExtension('L', Phase), &Phase);
    WriteSwitches(Writer, Phase.Parts);
    WriteFixities(Writer, Phase);
    WriteAnchors(Writer, Phase);
    WriteConnections(Writer);
    WriteHeatSettings(Writer, Phase);
    if (Is3D())
        WriteLoadPlaces(Writer);
    WriteDrawnLoads(Writer, Phase.Parts);
    Writer.Commit();
}
