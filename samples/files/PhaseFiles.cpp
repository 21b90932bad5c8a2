/*
 * Writes what a phase changes: which soil and structures exist and with what material, which nodes
 * are held, the anchor forces, the connections and the loads. WritePhaseFile creates the file,
 * calls the other members in the order of its blocks and commits at the end. A set of parts
 * decides what exists, and the sign of a material number carries that through the switches.
 * WriteSwitches passes its lists on to WriteOlderSwitches when a 2D model has the older blocks.
 * The fixities start from FixityAt, which works in local axes and is turned to global ones before
 * writing.
 */
#include "samples/files/SampleFiles.h"

#include <map>

// The number of a material is negative for what doesn't exist.
void TSampleFiles::WriteSwitches(TBlockWriter& Writer, const TSampleParts& Parts, bool IsStepFile) const
{
    // Both the sign and the number depend on the parts, as a cluster can have another soil in
    // another phase. Soil 3 gives 3 where the cluster exists and -3 where it doesn't.
    const auto SoilSwitch = [&](const TDrawnCluster& Cluster) {
        return (Cluster.Exists(Parts) ? 1 : -1) * Model.NumberOfSoil(Cluster.SoilIn(Parts));
    };
    const bool HasOneBlock = HasOlderBlocks && !Is3D();
    TRawVector<int> Soils;
    // Soil is listed per element in 3D and in older 2D step files, otherwise per cluster.
    if (Is3D() || (HasOneBlock && IsStepFile))
        Soils = Tabulate(std::ssize(Mesh.Elements()), toByPlace, [&](std::int64_t Position) {
            return SoilSwitch(Model.Clusters[Mesh.Mesh().ClusterOf(Mesh.Elements()[Position])]);
        });
    else
        Soils = Tabulate(Model.Clusters, SoilSwitch);
    const auto Interfaces =
        Tabulate(Structures.Interfaces, [&](const TSampleStructures::TInterface& Interface) {
            const int Soil = SoilSwitch(Model.Clusters[Interface.Cluster]);
            // An interface counts only if both the wall and its soil exist. Without the wall the
            // absolute value is needed: a plain minus would turn the -3 of absent soil into 3.
            return Parts.Has(Structures.Wall->Part) ? Soil : -std::abs(Soil);
        });
    if (HasOneBlock)
        return WriteOlderSwitches(Writer, Parts, IsStepFile, Soils, Interfaces);
    Writer.Write(Is3D() ? "FSSOILS" : "SMATSET", Soils);
    Writer.Write(Is3D() ? "FSINTFS" : "INTFSET", Interfaces);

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
    // Types that the model doesn't have give an empty list and no block, so one table serves 2D
    // and 3D.
    for (const auto& [Type, Name] : Blocks)
        if (const auto Values = SwitchesOf(Type, Parts, Is3D()); !Values.empty())
            Writer.Write(Name, Values);
}

// An absent chain of material 2 with 3 elements gives -2, -2, -2 per element, or a single -2 per
// chain.
std::vector<int> TSampleFiles::SwitchesOf(TStructureType Type, const TSampleParts& Parts,
                                          bool PerElement) const
{
    std::vector<int> Result;
    for (const TChain* Chain : Structures.ChainsOf(Type))
        Result.insert(Result.end(), PerElement ? Chain->ElementCount() : 1,
                      (Parts.Has(Chain->Drawn->Part) ? 1 : -1) * Chain->Drawn->Material);
    return Result;
}

// One block for soil and structures. In phase files it has the materials, too; step files have a 1 for what
// exists, and blocks of their own for the materials.
void TSampleFiles::WriteOlderSwitches(TBlockWriter& Writer, const TSampleParts& Parts, bool IsStepFile,
                                      const TRawVector<int>& Soils, const TRawVector<int>& Interfaces) const
{
    std::vector<int> Switches;
    // Appends to the common list and, in step files, writes the materials at once to their own
    // block. The values 3 and -2 add 1 and 0 there, with materials 3 and 2; in phase files they
    // stay 3 and -2.
    const auto Add = [&](const auto& Values, const char* MaterialsName = nullptr) {
        for (const int Value : Values)
            Switches.push_back(IsStepFile ? Value > 0 : Value);
        if (IsStepFile && MaterialsName)
            Writer.Write(MaterialsName, Tabulate(std::ssize(Values), toByPlace, [&](std::int64_t Index) {
                             return std::abs(Values[Index]);
                         }));
    };
    const auto AddStructures = [&](TStructureType Type, const char* MaterialsName, bool PerElement = false) {
        Add(SwitchesOf(Type, Parts, PerElement), MaterialsName);
    };
    // The common list has no separators, so the order of these calls is what tells soil,
    // interfaces and structures apart. The geogrids take a different place in the two kinds of
    // file: after the plates in phase files, at the end and per element in step files.
    Add(Soils, "SOILSET");
    Add(Interfaces);
    // Unlike the other materials of a step file, these keep their sign.
    if (IsStepFile)
        Writer.Write("INTFSET", Interfaces);
    AddStructures(fsPlate2D, "BEAMSET");
    if (!IsStepFile)
        AddStructures(fsGeoGrid2D, nullptr);
    AddStructures(fsFixedAnchor, "FEANSET");
    AddStructures(fsNodeToNodeAnchor, "NNANSET");
    if (IsStepFile)
        AddStructures(fsGeoGrid2D, "GEOTSET", true);
    // Has to come after the last Add, when the list is complete. The piles aren't part of it.
    Writer.Write("ELEMSWT", Switches);
    if (const auto Piles = SwitchesOf(fsEmbeddedPileRow, Parts, false); !Piles.empty())
        Writer.Write("EPILSET", Piles);
}

// Fixed at the bottom, and at the sides in the direction across them.
TSvkPoint TSampleFiles::FixityAt(const TSvkPoint& P, bool HasFixedSides) const
{
    // Takes a point in local axes, with the surface at Y = 0 and the bottom at -Depth. In the
    // result 0 is fixed and Free is not. At the bottom all three directions are fixed, so a corner
    // there needs no case of its own.
    const bool Bottom = IsSame(P.Y, -Model.Depth);
    const bool Side = HasFixedSides && (IsSame(P.X, 0) || IsSame(P.X, Model.Width));
    const bool End = Is3D() && (IsSame(P.Z, 0) || IsSame(P.Z, Model.Breadth));
    return {Bottom || Side ? 0 : Free, Bottom ? 0 : Free, Bottom || End ? 0 : Free};
}

// Those of every node: in 2D in the mesh, in 3D older ones.
void TSampleFiles::WriteAllFixities(TBlockWriter& Writer) const
{
    const auto FixityOf = [&](std::int64_t Position) {
        return Model.Global(FixityAt(Model.Local(Mesh.Coord(int(Position) + 1))));
    };
    if (Is3D())
        return Writer.Write("DISPLAC", Vectors(true, Mesh.NodeCount(), FixityOf));
    // Those that are fixed along X, a negative value, and those along Y.
    std::vector<int> Nodes;
    // A node that is fixed both ways, such as one at the bottom, is in both lists.
    for (double TSvkPoint::*Axis : {&TSvkPoint::X, &TSvkPoint::Y}) {
        for (int Node = 0; Node < Mesh.NodeCount(); ++Node)
            if (FixityOf(Node).*Axis == 0)
                Nodes.push_back(Node + 1);
        if (Axis == &TSvkPoint::X)
            Nodes.push_back(-1);
    }
    Writer.Write("FIXATIO", Nodes);
}

void TSampleFiles::WriteFixities(TBlockWriter& Writer, const TSamplePhase& Phase) const
{
    std::map<int, TSvkPoint> Prescribed;
    // Only chains that exist in this phase count. Where two of them share a node, the later one
    // replaces the earlier.
    for (const TChain* Chain : Structures.ChainsOf(fsPrediscDispl))
        for (const int Node : Phase.Parts.Has(Chain->Drawn->Part) ? Chain->Nodes : std::vector<int>()) {
            const auto [X, V, B] = Chain->Drawn->Vector;
            // A component of zero leaves that direction free and doesn't hold it: (0, -0.05, 0)
            // becomes Free, -0.05, Free. These values replace the fixity of the node altogether,
            // also at a side or the bottom.
            Prescribed[Node] = {X != 0 ? X : Free, V != 0 ? V : Free, B != 0 ? B : Free};
        }
    // The sides of a shaken 2D model absorb its waves instead.
    const bool Absorbs = Phase.IsDynamic() && !Is3D();
    if (HasOlderBlocks && Is3D() && Prescribed.empty())
        return WriteAllFixities(Writer);
    std::vector<double> Records;
    for (int Node = 1; Node <= Mesh.NodeCount(); ++Node) {
        const auto Given = Prescribed.find(Node);
        const TSvkPoint U = Model.Global(
            Given != Prescribed.end() ? Given->second : FixityAt(Model.Local(Mesh.Coord(Node)), !Absorbs));
        // Nodes that nothing holds get no record, so each record starts with its node number. The
        // test relies on Free coming through Global unchanged.
        if (U.X == Free && U.Y == Free && U.Z == Free)
            continue;
        Records.insert(Records.end(), {double(Node), U.X, U.Y});
        if (Is3D())
            Records.push_back(U.Z);
    }
    Writer.Write("DISPLA2", Records);
    if (Absorbs) {
        std::vector<int> Nodes;
        for (const double X : {0., Model.Width})
            Append(Nodes, SidesAlong({{X, 0, 0}, {X, -Model.Depth, 0}}));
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
    // The struts come first and keep their zeros, because resize fills only what it adds. With 2
    // struts, 3 anchors and a force of 100 the flags are 0, 0, 1, 1, 1 and the forces 0, 0, 100,
    // 100, 100.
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
    // The real values under the same name: 18 zeros for each hinge, in the order of the two blocks
    // before.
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
    // A 3D phase file repeats the places of all loads, present or not, so that the values below
    // have something to match. In 2D the places are in the mesh file only.
    if (Is3D())
        WriteLoadPlaces(Writer);
    else if (Phase.CalcType == TSamplePhase::Safety) {
        Writer.Write("DSGAPPR", std::array{3});
        Writer.Write("DSGAPPR", QStringList{"Design approach 3"});
    }
    WriteDrawnLoads(Writer, Phase.Parts);
    Writer.Commit();
}
