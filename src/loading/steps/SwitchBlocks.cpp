/*
 * Turns the switch and material blocks of a step's files into the state of clusters, mesh elements
 * and structures. ReadSwitches is the entry for the model: it picks a reader by dimension and by
 * the blocks that are present, lets it fill in flags and material numbers, and resolves the
 * materials at the end. ReadClusterData builds on those flags and numbers, so it has to run
 * afterwards. ReadEnabledStructures interprets the same blocks a second time, but only lists the
 * existing structures in a phase result and leaves the model alone; a change to a block's layout
 * has to be made in both places.
 */
#include "loading/steps/StepFiles.h"

#include "core/tasks/Tasks.h"
#include "loading/mesh/MeshBlocks.h"
#include "model/MaterialLookup.h"

#include <algorithm>

// Which soil and which structures exist in a step, and their material sets. A value says both: the material
// set is its absolute value, and mostly only what has a positive one exists.

namespace {

// The mesh keeps the active state per element, so a cluster's switch is spread over all its
// elements.
void SetClusterActive(TDataModel& Model, int Cluster, bool IsActive)
{
    for (const int Element : Model.Mesh.ElementsOfCluster(Cluster))
        Model.Mesh.SetActive(Element, IsActive);
}

// --- 2D, the blocks of newer files

enum TPerWhat : std::uint8_t { pwChain, pwElement };
// A block with a name of its own and one kind of structures. PerWhat tells whether its values are
// counted by chain or by single element.
struct TSetBlock
{
    const char* Name;
    TStructureType Type;
    TPerWhat PerWhat = pwChain;
};
// The order is free here, since each kind is found by the name of its block. ReadEnabledStructures
// walks through the same table.
constexpr TSetBlock SetBlocks2D[] = {{"PLATSET", fsPlate2D},          {"GEOTSET", fsGeoGrid2D},
                                     {"NNANSET", fsNodeToNodeAnchor}, {"FEANSET", fsFixedAnchor},
                                     {"EPILSET", fsEmbeddedPileRow},  {"INTFSET", fsInterface, pwElement}};

// An empty block changes nothing: the structures keep the flags and materials they had.
void ReadStructureSets2D(const TKernelFile& File, const TSetBlock& Block, TStructureList& Structures)
{
    const auto Values = File.Values<std::int32_t>(Block.Name);
    if (Values.empty())
        return;
    if (Block.PerWhat == pwElement) {
        const auto Items = Structures.Items(Block.Type);
        // Per element the sizes must agree exactly. Per chain, further down, a longer block is
        // accepted and its surplus cut off.
        if (Values.size() != Items.size())
            File.ThrowWrongSize(Block.Name);
        for (std::size_t Item = 0; Item < Items.size(); ++Item) {
            // The number is stored even for a structure that is switched off; only a positive
            // value enables it.
            Items[Item].MaterialID = MaterialNumberOf(Values[Item]);
            Items[Item].Enabled = Values[Item] > 0;
        }
    } else {
        const std::size_t ChainCount = Structures.GetNrChains(Block.Type);
        if (Values.size() < ChainCount)
            File.ThrowWrongSize(Block.Name);
        Structures.SetEnableMatByChain(Block.Type, Values.first(ChainCount));
    }
}

void ReadEmbeddedPileRows2D(const TKernelFile& File, TStructureList& Structures)
{
    // ReadStructureSets2D returns early on a missing block and would leave the rows as the former
    // step had them. Switching them off first makes a missing block mean that no row exists.
    for (TStructure& Row : Structures.Items(fsEmbeddedPileRow))
        Row.Enabled = false;
    ReadStructureSets2D(File, {"EPILSET", fsEmbeddedPileRow}, Structures);
}

void ReadMaterialSets2D(const TKernelFile& File, const QString& Code, TDataModel& Model)
{
    const QByteArray Label = (Code + ".SMATSETI").toLatin1();
    // The loop below indexes Values without a test of its own and relies on this check for a value
    // per cluster.
    File.Check({{"SMATSET", btInteger, TBlockRule::Needed, TBlockRule::AtLeast, qint64(Model.Clusters.size()),
                 Label.constData()}});
    const auto Values = File.Values<std::int32_t>("SMATSET");
    for (std::size_t Index = 0; Index < Model.Clusters.size(); ++Index) {
        TCluster& Cluster = Model.Clusters[Index];
        Cluster.SetSoilMatNo(MaterialNumberOf(Values[Index]));
        // Zero and negative values both mean no soil here, though the material number is stored in
        // either case. ReadPhaseSwitches2D treats negative values differently.
        Cluster.HasSoil = Values[Index] > 0;
        SetClusterActive(Model, int(Index), Cluster.HasSoil);
    }
    ReadEmbeddedPileRows2D(File, Model.Structures);
    // The pile rows are left out because they were read just above, with their reset.
    for (const TSetBlock& Block : SetBlocks2D)
        if (Block.Type != fsEmbeddedPileRow)
            ReadStructureSets2D(File, Block, Model.Structures);
}

// --- 2D, the one block of older files: soil first, then one kind of structures after another

struct TSwitchReader
{
    // A cursor over ELEMSWT. The block has no marks between its parts, so a part is found only by
    // taking everything before it, in file order and with the right counts. One wrong count shifts
    // all that follows.
    const TKernelFile& File;
    TDataModel& Model;
    // Members are initialised in the order of their declaration, so File has to stand before this
    // one.
    std::span<const int> Values = File.Values<std::int32_t>("ELEMSWT");
    std::size_t Pos = 0;

    std::span<const int> Take(std::size_t Count)
    {
        // Pos never passes the end, so this subtraction can't wrap around. With 10 values and Pos
        // at 7, a Count of 3 still fits and 4 is refused.
        if (Count > Values.size() - Pos)
            File.ThrowWrongSize("ELEMSWTI");
        Pos += Count;
        // Pos has already moved on, hence the step back to where this part starts.
        return Values.subspan(Pos - Count, Count);
    }
    std::span<const int> TakeChains(TStructureType Type) { return Take(Model.Structures.GetNrChains(Type)); }
    std::span<const int> TakeItems(TStructureType Type) { return Take(Model.Structures.Count(Type)); }

    void SwitchItems(TStructureType Type)
    {
        // As many switches are taken as there are items, which keeps the index below within both.
        // Only a 1 switches on.
        const auto Switches = TakeItems(Type);
        for (std::size_t Item = 0; Item < Switches.size(); ++Item)
            Model.Structures.Items(Type)[Item].Enabled = Switches[Item] == 1;
    }
};

// A material per soil element, cluster after cluster.
void SetSoilMaterials(const TKernelFile& File, const QString& Label, TDataModel& Model)
{
    const auto Values = File.Values<std::int32_t>("SOILSET");
    std::size_t Pos = 0;
    for (std::size_t Index = 0; Index < Model.Clusters.size(); ++Index) {
        const std::size_t Count = Model.Mesh.ElementsOfCluster(int(Index)).size();
        if (Pos + Count > Values.size())
            File.ThrowWrongSize(Label);
        // The first element speaks for its cluster. Without the test for Count, an empty cluster
        // at the end would read past the last value; as it is, such a cluster keeps its number.
        // The value is passed on as it stands, without MaterialNumberOf.
        if (Count > 0)
            Model.Clusters[Index].SetSoilMatNo(Values[Pos]);
        Pos += Count;
    }
}

// Runs over Materials, not Items: with an empty list all items keep their numbers. There must not
// be more materials than items, which the callers ensure by the count they ask for.
void SetMaterials(std::span<TStructure> Items, std::span<const int> Materials)
{
    for (std::size_t Item = 0; Item < Materials.size(); ++Item)
        Items[Item].MaterialID = Materials[Item];
}

// Beside the switches, step files have the material sets in blocks of their own.
void ReadStepMaterials2D(const TKernelFile& File, TStructureList& Structures)
{
    // Asks for nothing if the block is empty, so that a step file without it is accepted, and for
    // Count values otherwise.
    const auto AtLeast = [&](const char* Name, int Count) {
        const auto Block = CutterOf<std::int32_t>(File, Name);
        return Block.Cut(0, Block.Values().empty() ? 0 : Count);
    };
    // Plates get their numbers by chain, the anchors and geogrids below by item.
    Structures.SetMatByChain(fsPlate2D, AtLeast("BEAMSET", Structures.GetNrChains(fsPlate2D)));
    SetMaterials(Structures.Items(fsNodeToNodeAnchor),
                 AtLeast("NNANSET", Structures.Count(fsNodeToNodeAnchor)));
    // In this form the two blocks have a number per item. ReadStructureSets2D reads blocks of the
    // same names by chain, so the table above can't be used here.
    for (const TSetBlock& Block : {TSetBlock{"GEOTSET", fsGeoGrid2D}, TSetBlock{"FEANSET", fsFixedAnchor}})
        SetMaterials(Structures.Items(Block.Type),
                     File.Records<std::int32_t>(Block.Name, Structures.Count(Block.Type), 1));
}

// Step files of both forms need these. The numbers keep their sign.
void ReadInterfaceMaterials2D(const TKernelFile& File, TStructureList& Structures)
{
    // Without a step file, the numbers from the phase or water file stay.
    if (!File.IsPresent() || !Structures.Exists(fsInterface))
        return;
    File.Check({{"INTFSET", btInteger}});
    // ReadSwitches calls this after ReadSwitches2D, so these signed numbers replace those that
    // ReadStructureSets2D got from MaterialNumberOf.
    SetMaterials(Structures.Items(fsInterface),
                 File.Records<std::int32_t>("INTFSET", Structures.Count(fsInterface), 1));
}

// Step files: a switch per soil element and structure chain.
void ReadStepSwitches2D(const TStepReading& R)
{
    R.Files.XXX.Check({{"ELEMSWT", btInteger}, {"SOILSET", btInteger}});
    TSwitchReader Switches{R.Files.XXX, R.Model};
    for (std::size_t Index = 0; Index < R.Model.Clusters.size(); ++Index) {
        TCluster& Cluster = R.Model.Clusters[Index];
        // Taken for empty clusters too, with a count of zero. The first element's switch decides
        // for the whole cluster, and the test for an empty span protects Soil[0].
        const auto Soil = Switches.Take(R.Model.Mesh.ElementsOfCluster(int(Index)).size());
        Cluster.HasSoil = !Soil.empty() && Soil[0] != 0;
        SetClusterActive(R.Model, int(Index), Cluster.HasSoil);
    }
    SetSoilMaterials(R.Files.XXX, "XXX.SOILSETI", R.Model);
    // From here the order is that of the block: interfaces, plates, fixed anchors, node-to-node
    // anchors, geogrids. ReadEnabledStructures repeats it. Interfaces and geogrids have a switch
    // per item, the others one per chain.
    Switches.SwitchItems(fsInterface);
    for (const TStructureType Type : {fsPlate2D, fsFixedAnchor, fsNodeToNodeAnchor})
        R.Model.Structures.EnableByChain(Type, Switches.TakeChains(Type));
    Switches.SwitchItems(fsGeoGrid2D);
    ReadEmbeddedPileRows2D(R.Files.XXX, R.Model.Structures);
    // The switches only say what exists; the numbers of the materials come from these separate
    // blocks.
    ReadStepMaterials2D(R.Files.XXX, R.Model.Structures);
}

// Phase files, for previews: a material set per cluster and structure chain.
void ReadPhaseSwitches2D(const TStepReading& R)
{
    TSwitchReader Switches{R.Files.LXX, R.Model};
    // One value per cluster here, where step files have one per soil element.
    const auto Soil = Switches.Take(R.Model.Clusters.size());
    for (std::size_t Index = 0; Index < Soil.size(); ++Index) {
        R.Model.Clusters[Index].SetSoilMatNo(MaterialNumberOf(Soil[Index]));
        // A negative value keeps HasSoil set but switches the elements off: -2 stores the number
        // for -2, HasSoil is true and no element is active. A zero clears both.
        R.Model.Clusters[Index].HasSoil = Soil[Index] != 0;
        SetClusterActive(R.Model, int(Index), Soil[Index] > 0);
    }
    // Interfaces have their material in the same value as their switch, so SwitchItems, which
    // knows only a 1, doesn't fit.
    const auto Interfaces = Switches.TakeItems(fsInterface);
    for (std::size_t Item = 0; Item < Interfaces.size(); ++Item) {
        TStructure& Interface = R.Model.Structures.Items(fsInterface)[Item];
        Interface.MaterialID = MaterialNumberOf(Interfaces[Item]);
        Interface.Enabled = Interfaces[Item] > 0;
    }
    // The geogrids come second here and are counted by chain, unlike in step files, where they
    // come last and are counted by item.
    for (const TStructureType Type : {fsPlate2D, fsGeoGrid2D, fsFixedAnchor, fsNodeToNodeAnchor})
        R.Model.Structures.SetEnableMatByChain(Type, Switches.TakeChains(Type));
    ReadEmbeddedPileRows2D(R.Files.LXX, R.Model.Structures);
}

// Water files of groundwater-flow projects: a switch per soil element, interface and chain of plates.
void ReadFlowSwitches(const TStepReading& R)
{
    const TKernelFile& File = R.Files.WXX;
    TDataModel& Model = R.Model;
    const auto Interfaces = Model.Structures.Items(fsInterface);
    // INTFSET may only be missing if there are no interfaces; first() below needs at least as many
    // values as there are interfaces.
    File.Check({{"ELEMSWT", btInteger},
                {"INTFSET", btInteger, Interfaces.empty() ? TBlockRule::Optional : TBlockRule::Needed,
                 TBlockRule::AtLeast, qint64(Interfaces.size())}});
    SetMaterials(Interfaces, File.Values<std::int32_t>("INTFSET").first(Interfaces.size()));

    TSwitchReader Switches{File, Model};
    for (std::size_t Index = 0; Index < Model.Clusters.size(); ++Index) {
        const auto Elements = Model.Mesh.ElementsOfCluster(int(Index));
        const auto Soil = Switches.Take(Elements.size());
        Model.Clusters[Index].HasSoil = !Soil.empty() && Soil[0] != 0;
        // Each element follows its own switch, so a cluster may be partly active. HasSoil above
        // looks at the first element only.
        for (std::size_t Element = 0; Element < Soil.size(); ++Element)
            Model.Mesh.SetActive(Elements[Element], Soil[Element] > 0);
    }
    // The soil has to be taken completely before the interfaces, and these before the plates.
    Switches.SwitchItems(fsInterface);
    Model.Structures.EnableByChain(fsPlate2D, Switches.TakeChains(fsPlate2D));
}

// The first file that fits wins: a step file in the newer form, a step file in the older form, a
// phase file in the newer form, then the older phase file or, for flow projects, the water file.
void ReadSwitches2D(const TStepReading& R)
{
    const TStepFiles& Files = R.Files;
    if (Files.XXX.Has<std::int32_t>("SMATSET"))
        return ReadMaterialSets2D(Files.XXX, "XXX", R.Model);
    if (Files.XXX.IsPresent())
        return ReadStepSwitches2D(R);
    // A phase file without ELEMSWT is taken for a newer one. ReadMaterialSets2D then requires
    // SMATSET.
    if (Files.LXX.IsPresent() && !Files.LXX.Has<std::int32_t>("ELEMSWT"))
        return ReadMaterialSets2D(Files.LXX, "LXX", R.Model);
    if (Files.LXX.IsPresent())
        ReadPhaseSwitches2D(R);
    else if (Files.IsFlow && Files.WXX.IsPresent())
        ReadFlowSwitches(R);
    // Reached only without a step file, and not after a newer phase file. The numbers replace
    // those that a phase file gave for clusters with elements.
    if (Files.WXX.Count<std::int32_t>("SOILSET") > 0)
        SetSoilMaterials(Files.WXX, "WXX.SOILSETI", R.Model);
}

// --- 3D

struct TSetBlock3D
{
    // The blocks of 3D files have a value per structure, so no PerWhat is needed. What differs is
    // the meaning of zero.
    const char* Name;
    TStructureType Type;
    bool ExistsAtZero = true;

    // A beam with 0 exists, a point support or an embedded pile with 0 doesn't. Negative values
    // never do.
    bool Exists(int Value) const { return Value > 0 || (Value == 0 && ExistsAtZero); }
};
constexpr TSetBlock3D SetBlocks3D[] = {{"FSBEAMS", fsBeam},
                                       {"FSPLATS", fsPlate},
                                       {"GEOGRDS", fsGeoGrid},
                                       {"FSWALLS", fsWall},
                                       {"FSINTFS", fsInterface},
                                       {"FSANCHS", fsNodeToNodeAnchor},
                                       {"FSSUP1S", fsPointSupport, false},
                                       {"FSEPILS", fsEmbeddedPile, false}};

// Layered projects call their plates floors. What kind of project it is changes once it's open.
TStructureType TypeOf(const TSetBlock3D& Block, const TDataModel& Model)
{
    // Asked anew at each use, since the answer depends on the model and can't be part of the
    // constant table.
    return Block.Type == fsPlate && Model.Structures.Exists(fsFloor) ? fsFloor : Block.Type;
}

void ReadStructureSets3D(const TStepReading& R)
{
    // The step file goes first; the phase file serves where there is none.
    const TKernelFile& File = R.Files.XXX.IsPresent() ? R.Files.XXX : R.Files.LXX;
    for (const TSetBlock3D& Block : SetBlocks3D) {
        const auto Values = File.Values<std::int32_t>(Block.Name);
        if (Values.empty())
            continue;
        // Shared by both calls of Apply, so the second kind goes on where the first stopped: after
        // 3 piles, the first grout body gets Values[3].
        std::size_t Pos = 0;
        const auto Apply = [&](TStructureType Type) {
            for (TStructure& Structure : R.Model.Structures.Items(Type)) {
                // Too few values are an error, but values left over at the end are ignored.
                if (Pos == Values.size())
                    File.ThrowWrongSize(Block.Name);
                const int Value = Values[Pos++];
                Structure.Enabled = Block.Exists(Value);
                Structure.MaterialID = MaterialNumberOf(Value);
            }
        };
        Apply(TypeOf(Block, R.Model));
        if (Block.Type == fsEmbeddedPile) // the grout bodies of the anchors follow
            Apply(fsAnchorGroutBody);
    }
}

// A value per soil element; the last element of a cluster speaks for it.
void ReadSoilSets3D(const TStepReading& R)
{
    // The choice depends on the block, not on the file: a step file without soil sets falls back
    // to the phase file.
    const TKernelFile& File = R.Files.XXX.Has<std::int32_t>("FSSOILS") ? R.Files.XXX : R.Files.LXX;
    TMesh& Mesh = R.Model.Mesh;
    // Exactly one value per element is required if there are any, because the loops below use
    // element indices directly.
    File.Check({{"FSSOILS", btInteger, TBlockRule::MayBeEmpty, TBlockRule::Exactly, Mesh.ElementCount(),
                 "XXX.FSSOILSI"}});
    const auto Values = File.Values<std::int32_t>("FSSOILS");
    if (Values.empty())
        return;
    // Each call writes only the elements of its own range and merely reads Values, so the ranges
    // don't depend on each other.
    ParallelFor(Mesh.ElementCount(), [&](std::int64_t First, std::int64_t End) {
        // Zero counts as active, unlike in 2D, and only negative values switch an element off.
        for (int Element = int(First); Element < End; ++Element)
            Mesh.SetActive(Element, Values[Element] >= 0);
    });
    for (std::size_t Index = 0; Index < R.Model.Clusters.size(); ++Index) {
        const auto Elements = Mesh.ElementsOfCluster(int(Index));
        // The first value stands in for a cluster without elements, just to have a valid index;
        // DoDraw is false for it anyway.
        const int Value = Values[Elements.empty() ? 0 : Elements.back()];
        TCluster& Cluster = R.Model.Clusters[Index];
        // The number is at least 1. With a value of 0, the elements are active and the cluster
        // gets material 1, but it isn't drawn.
        Cluster.SetSoilMatNo(std::max(MaterialNumberOf(Value), 1));
        Cluster.DoDraw = Value > 0 && !Elements.empty();
    }
}

void ReadConnections(const TStepReading& R)
{
    const TKernelFile& File = R.Files.LXX;
    // Three numbers make a connection, and CONNEC3 exists both as integers and as reals, sized by
    // the number of connections: 12 values in CONNECC are 4 connections, with 24 integers and 72
    // reals.
    if (const qint64 Values = File.Count<std::int32_t>("CONNECC"), Count = Values / 3; Values > 0)
        File.Check(
            {{"CONNECC", btInteger, TBlockRule::Needed, TBlockRule::Multiple, 3, "LXX.CONNECCI"},
             {"CONNEC3", btInteger, TBlockRule::MayBeEmpty, TBlockRule::Exactly, 6 * Count, "LXX.CONNEC3I"},
             {"CONNEC3", btDouble, TBlockRule::MayBeEmpty, TBlockRule::Exactly, 18 * Count, "LXX.CONNEC3R"}});
    // Without any, those of the former step go.
    R.Model.StructureBuilder.BuildConnections(File.Values<std::int32_t>("CONNECC"),
                                              File.Values<std::int32_t>("CONNEC3"),
                                              File.Values<double>("CONNEC3"));
}

// Det is twice the area of an element.
double AreaOf(const TMesh& Mesh, int Cluster)
{
    // A cluster without elements has area 0.
    double Sum = 0;
    for (const int Element : Mesh.ElementsOfCluster(Cluster))
        Sum += Mesh.Det(Element);
    return Sum / 2;
}

} // namespace

void ReadSwitches(const TStepReading& R)
{
    if (R.Is3D()) {
        ReadSoilSets3D(R);
        ReadConnections(R);
        ReadStructureSets3D(R);
    } else {
        ReadSwitches2D(R);
        // Must follow ReadSwitches2D, whose interface numbers it may replace.
        ReadInterfaceMaterials2D(R.Files.XXX, R.Model.Structures);
    }
    // Comes last, when soil and structures of either dimension have their final numbers.
    R.Model.ResolveMaterials();
}

// Reads HasSoil and SoilMatNo of the clusters, so the switches of the same step have to be read
// before.
void ReadClusterData(const TStepReading& R)
{
    const TKernelFile& File = R.Files.XXX;
    TDataModel& Model = R.Model;
    const qint64 Count = qint64(Model.Clusters.size());
    File.Check(
        {{"CLUSINF", btInteger, TBlockRule::MayBeEmpty, TBlockRule::Exactly, 3 * Count, "XXX.CLUSINF"}});
    // Three numbers per cluster, of which only the middle one is used below.
    const auto Info = File.Values<std::int32_t>("CLUSINF");
    // The volumes are optional; if empty, their size of 0 also makes the request for changes below
    // ask for none.
    const auto Volumes = File.Records<double>("V0CLUST", Count, 1);
    // In the phase, then in total; they mean nothing without the volumes.
    const auto Changes = File.Records<double>("DVOLCLU", Volumes.size(), 2);
    std::vector<int>& StateParameters = Model.StateParameters.CountOfMaterial;
    for (qint64 Index = 0; Index < Count; ++Index) {
        TCluster& Cluster = Model.Clusters[Index];
        if (const int Number = Cluster.SoilMatNo();
            !Info.empty() && Cluster.HasSoil && Number > 0 &&
            (!R.Is3D() || IsClusterActive(Model.Clusters, int(Index), Model.Mesh))) {
            // Each parameter gets a name and a place at every stress point: no soil model has so many.
            constexpr int MaxStateParameterCount = 100000;
            if (Info[3 * Index + 1] > MaxStateParameterCount)
                File.ThrowWrongSize("XXX.CLUSINF");
            // Another phase may have more materials.
            StateParameters.resize(std::max(StateParameters.size(), std::size_t(Number) + 1));
            // The list is indexed by material number, which is why it was extended to Number + 1
            // places and never shrinks. If clusters share a material, the last one's count stays;
            // negative counts become 0.
            StateParameters[Number] = std::max(Info[3 * Index + 1], 0);
        }
        if (!Volumes.empty())
            Cluster.Volume = Volumes[Index];
        else // the kernel for flow writes none; nothing reads them in 3D
            Cluster.Volume = R.Is3D() ? 0 : AreaOf(Model.Mesh, int(Index));
        // All changes in the phase come first, then all total ones: with 4 clusters, the one at
        // index 1 has its values at 1 and 5.
        Cluster.ddVolume = Changes.empty() ? 0 : Changes[Index];
        Cluster.dVolume = Changes.empty() ? 0 : Changes[Index + Count];
    }
}

void ReadEnabledStructures(const TKernelFile& File, const TDataModel& Model, TPhaseResult& PhaseResult)
{
    // Cleared before anything can return, so a missing file leaves no kind known. A kind that is
    // known but has no entries was described by the file, and none of it exists.
    PhaseResult.EnabledStructures = {};
    PhaseResult.KnownStructures = {};
    const auto Add = [&](TStructureType Type, TPerWhat PerWhat, std::span<const int> Values, auto Exists) {
        const auto Items = Model.Structures.Items(Type);
        PhaseResult.KnownStructures.Include(Type);
        for (std::size_t Item = 0; Item < Items.size(); ++Item) {
            // Chain numbers start at 1. A 0 would wrap to a huge position and fail the test below.
            // An item at index 4 in chain 2 looks at Values[1] and is listed as 5, as the list
            // counts from 1 too.
            const std::size_t Pos = PerWhat == pwChain ? std::size_t(Items[Item].ChainNo) - 1 : Item;
            if (Pos < Values.size() && Exists(Values[Pos]))
                PhaseResult.EnabledStructures[Type].push_back(int(Item) + 1);
        }
    };
    // As for the plots, only pile rows do not exist where their block is missing.
    const auto AddSet2D = [&](const TSetBlock& Block) {
        // For a missing block of pile rows, Add gets no values: the kind becomes known with
        // nothing enabled. Other kinds stay unknown.
        const auto Values = File.Values<std::int32_t>(Block.Name);
        if (!Values.empty() || Block.Type == fsEmbeddedPileRow)
            Add(Block.Type, Block.PerWhat, Values, [](int Value) { return Value > 0; });
    };

    if (!File.IsPresent())
        return;
    if (Model.GenInfo.Is3D) {
        // A block that is empty or missing leaves its kind unknown.
        for (const TSetBlock3D& Block : SetBlocks3D)
            if (const auto Values = File.Values<std::int32_t>(Block.Name); !Values.empty())
                Add(TypeOf(Block, Model), pwElement, Values, [&](int Value) { return Block.Exists(Value); });
    } else if (File.Has<std::int32_t>("SMATSET")) {
        std::ranges::for_each(SetBlocks2D, AddSet2D);
    } else {
        File.Check({{"ELEMSWT", btInteger}});
        // Rest plays the part of Pos in TSwitchReader: each Take cuts its values off the front.
        auto Rest = File.Values<std::int32_t>("ELEMSWT");
        const auto Take = [&](std::size_t Count) {
            if (Count > Rest.size())
                File.ThrowWrongSize("ELEMSWTI");
            const auto Taken = Rest.first(Count);
            Rest = Rest.subspan(Count);
            return Taken;
        };
        // Only skips the soil, which has a switch per element.
        Take(Model.Mesh.ElementCount());
        // The kinds must stand in the order in which ReadStepSwitches2D takes them, with the same
        // counts by chain or by item.
        for (const TSetBlock& Block :
             {TSetBlock{"", fsInterface, pwElement}, TSetBlock{"", fsPlate2D}, TSetBlock{"", fsFixedAnchor},
              TSetBlock{"", fsNodeToNodeAnchor}, TSetBlock{"", fsGeoGrid2D, pwElement}})
            Add(Block.Type, Block.PerWhat,
                Take(Block.PerWhat == pwChain ? Model.Structures.GetNrChains(Block.Type)
                                              : Model.Structures.Count(Block.Type)),
                [](int Value) { return Value == 1; });
        // Pile rows aren't among the switches of ELEMSWT; their own block is read in this form as
        // well.
        AddSet2D({"EPILSET", fsEmbeddedPileRow});
    }
}
