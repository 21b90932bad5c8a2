#include "loading/steps/BlockValues.h"

#include <algorithm>
#include <array>
#include <map>

// Forces, tractions, rotations and temperatures of structures. The blocks differ only in data, so one loop
// reads them from tables.

namespace {

// The fields that the values of one record go to, in the order of the block.
constexpr TForceField Unused = TForceField(ForceFieldCount);
struct TFields
{
    std::array<TForceField, 16> Items{};
    int Count = 0;

    template <typename... T> constexpr TFields(T... Fields) : Items{Fields...}, Count(sizeof...(Fields)) {}
};

// What an element has a record for.
enum class TPer : std::uint8_t {
    Node,
    SideNode,            // as Node, with room for as many nodes as the side of a soil element has
    NodeOfEight,         // as Node, with room for eight nodes
    Element,             // one record that holds for all of its nodes
    StressPoint,         // the nodes have a block of their own
    StressPointAndNodes, // the nodes are extrapolated
};

enum class TOrder : std::uint8_t {
    ByRecord, // all values of a record, then those of the next
    ByField   // one field of all records, then the next field
};

struct TForceBlock
{
    const char* Name;
    std::array<TStructureType, 2> Types; // the elements of the second kind follow those of the first
    TPer Per;
    TBlockRule::TSizeRule SizeRule;
    TFields Fields;
    TOrder Order = TOrder::ByRecord;
    const char* OnlyWith = nullptr; // ignored unless that block has values
    const char* Label = nullptr;    // in messages, when it isn't made of file, name and type
};

using enum TPer;
using enum TOrder;
constexpr auto Exactly = TBlockRule::Exactly, AtLeast = TBlockRule::AtLeast;

constexpr TFields BeamForces{ffN, ffQy, ffQz, ffM22, ffM33};
constexpr TFields PlateForces{ffN11, ffN22, ffQ12, ffQ13, ffQ23, ffM11, ffM22, ffM12};
constexpr std::array PlatesOrFloors{fsPlate, fsFloor}; // a project has one or the other
constexpr std::array PilesAndGroutBodies{fsEmbeddedPile, fsAnchorGroutBody};
static_assert(fsNone == TStructureType(), "a row with one kind has fsNone as its second");

// clang-format off
constexpr TForceBlock ForceBlocks2D[] = {
    {"BEAMFST", {fsPlate2D}, Node, AtLeast, {ffM11, ffN11, ffQ12}, ByField},
    {"HOOP_BM", {fsPlate2D}, Node, Exactly, {ffN22}},
    {"BMFORMX", {fsPlate2D}, Node, Exactly, {ffM11_EMin, ffM11_EMax, ffN11_EMin, ffN11_EMax,
                                             ffQ12_EMin, ffQ12_EMax, ffN22_EMin, ffN22_EMax}},
    {"ROTTOT_", {fsPlate2D}, Node, Exactly, {ffRotX}},
    {"DROTTOT", {fsPlate2D}, Node, Exactly, {ffdRotX}},
    {"THPL__T", {fsPlate2D}, Node, Exactly, {ffTemperature}},
    {"THPL_QT", {fsPlate2D}, Node, Exactly, {ffTemperatureFlow}, ByRecord, "THPL__T"},

    {"GEOTEXF", {fsGeoGrid2D}, Node, AtLeast, {ffN11, ffN22}, ByField},
    {"GTFORMX", {fsGeoGrid2D}, Node, Exactly, {ffN11_EMin, ffN11_EMax, ffN22_EMin, ffN22_EMax}},
    {"THTX__T", {fsGeoGrid2D}, Node, Exactly, {ffTemperature}},
    {"THTX_QT", {fsGeoGrid2D}, Node, Exactly, {ffTemperatureFlow}, ByRecord, "THTX__T"},

    {"INTSTPR", {fsInterface}, Node, Exactly, {ffTrs, ffTrn, ffPExcess}, ByField},
    {"SATEFFI", {fsInterface}, Node, Exactly, {ffEffSat}},
    {"WP_INTE", {fsInterface}, Node, Exactly, {ffPSteadyWithSuction}},

    {"FLFORMX", {fsNodeToNodeAnchor}, Element, Exactly, {ffN_EMin, ffN_EMax}},
    {"THNN__T", {fsNodeToNodeAnchor}, Node, Exactly, {ffTemperature}},
    {"THNN_QT", {fsNodeToNodeAnchor}, Node, Exactly, {ffTemperatureFlow}, ByRecord, "THNN__T"},

    {"EPILSIG", {fsEmbeddedPileRow}, Node, Exactly, {ffTractionN, ffTractionS}},
    {"EPILFOR", {fsEmbeddedPileRow}, Node, Exactly, {ffM11, ffN11, ffQ12, ffN22,
                                                     ffM11_EMin, ffM11_EMax, ffN11_EMin, ffN11_EMax,
                                                     ffQ12_EMin, ffQ12_EMax, ffN22_EMin, ffN22_EMax}},
    {"EMBTMAX", {fsEmbeddedPileRow}, Node, Exactly, {ffTMax}},

    {"ANCHRFO", {fsFixedAnchor}, Element, Exactly, {ffN}},
    {"ANFORMX", {fsFixedAnchor}, Element, Exactly, {ffN_EMin, ffN_EMax}},
};

constexpr TForceBlock ForceBlocks3D[] = {
    {"FSVPILF", {fsVolumePile}, Node, AtLeast, BeamForces},
    {"FSBEAMF", {fsBeam}, SideNode, Exactly, BeamForces},
    {"FSPLATF", PlatesOrFloors, Node, AtLeast, PlateForces},
    // Q23 before Q13, unlike at the nodes.
    {"BMFOR__", PlatesOrFloors, StressPoint, AtLeast, {ffN11, ffN22, ffQ12, ffQ23, ffQ13, ffM11, ffM22, ffM12}},
    {"BMFORMX", PlatesOrFloors, StressPoint, AtLeast, {ffN11_EMin, ffN11_EMax, ffN22_EMin, ffN22_EMax,
                                                       ffQ12_EMin, ffQ12_EMax, ffQ13_EMin, ffQ13_EMax,
                                                       ffQ23_EMin, ffQ23_EMax, ffM11_EMin, ffM11_EMax,
                                                       ffM22_EMin, ffM22_EMax, ffM33_EMin, ffM33_EMax}},
    {"ROTTOT_", {fsPlate}, NodeOfEight, Exactly, {ffRotX, ffRotY, ffRotZ}},
    {"DROTTOT", {fsPlate}, NodeOfEight, Exactly, {ffdRotX, ffdRotY, ffdRotZ}},
    {"FSWALLF", {fsWall}, Node, AtLeast, PlateForces},
    {"GTFOR__", {fsGeoGrid}, StressPointAndNodes, AtLeast, {ffN11, ffN22, ffQ12}},
    {"FSINTFF", {fsInterface}, Node, AtLeast, {Unused, Unused, Unused, ffTrn, ffTrsz, ffTrs}},
    {"LINEFOR", {fsNodeToNodeAnchor}, Element, Exactly, {ffN}, ByRecord, nullptr, "XXX.LINEFOR"},
    {"FSEPILF", PilesAndGroutBodies, Node, AtLeast, BeamForces},
    {"TEMBED_", PilesAndGroutBodies, Node, AtLeast, {ffTractionN, ffTractionS, ffTractionT}},
    {"UEMBED_", PilesAndGroutBodies, Node, AtLeast, {ffRelDeformationN, ffRelDeformationS, ffRelDeformationT}},
};

constexpr TForceBlock InterfacePointBlocks3D[] = {
    {"SIGIEX0", {fsInterface}, StressPointAndNodes, AtLeast, {ffPExcess}},
    {"WP_INTE", {fsInterface}, StressPointAndNodes, AtLeast, {ffPSteadyWithSuction}},
    {"SATEFFI", {fsInterface}, StressPointAndNodes, AtLeast, {ffEffSat}},
    {"SIGIN00", {fsInterface}, StressPoint, AtLeast, {ffTrn}},
    {"SIGIS10", {fsInterface}, StressPoint, AtLeast, {ffTrs}},
    {"SIGIS20", {fsInterface}, StressPoint, AtLeast, {ffTrsz}},
};
// clang-format on

bool IsAtStressPoints(TPer Per)
{
    return Per == StressPoint || Per == StressPointAndNodes;
}

// How many records of the block belong to an element.
int RecordCountOf(const TStructure& Structure, TPer Per, const TGenInfo& Info)
{
    return IsAtStressPoints(Per) ? Structure.NrStressPoints()
           : Per == SideNode     ? Info.NrSideNodes
           : Per == NodeOfEight  ? 8
           : Per == Element      ? 1
                                 : Structure.NodeCount;
}

// Where the records of an element are in a block.
struct TRecords
{
    const TStructure* Structure;
    qint64 First;
    int Count;
};

// Fills one field of elements of a kind; ValueOf takes a record of the block.
template <typename F>
void FillField(TStructureKind& Kind, TForceField Field, TPer Per, std::span<const TRecords> Wanted, F ValueOf)
{
    const bool IsAtPoints = IsAtStressPoints(Per);
    const std::span<double> Target = (IsAtPoints ? Kind.StressPointForces : Kind.Forces).Edit(Field);
    for (const auto& [Structure, First, Count] : Wanted) {
        const auto Own = IsAtPoints ? Target.subspan(Structure->FirstStressPoint, Count)
                                    : Target.subspan(Structure->FirstForces, Structure->NodeCount);
        if (Per == Element)
            std::ranges::fill(Own, ValueOf(First));
        else
            for (int Local = 0; Local < std::min(Count, int(Own.size())); ++Local)
                Own[Local] = ValueOf(First + Local);
    }
}

void ExtrapolateToNodes(TStructureList& Structures, TStructureType Type, TForceField Field)
{
    Structures.ExtrapolateToNodes(Type, Field);
    // The extrapolation overshoots where the water level crosses an element.
    if (Field == ffEffSat)
        for (double& Saturation : Structures.Kind(Type).Forces.Edit(Field))
            Saturation = std::clamp(Saturation, 0., 1.);
}

void ReadBlock(const TStepReading& R, const TForceBlock& Block)
{
    const TKernelFile& File = R.Files.XXX;
    if (File.Count<double>(Block.Name) == 0 || (Block.OnlyWith && File.Count<double>(Block.OnlyWith) == 0))
        return;
    if (R.Part && std::ranges::none_of(Block.Types, [&](TStructureType Type) { return R.Part->Has(Type); }))
        return;
    TStructureList& Structures = R.Model.Structures;
    qint64 RecordCount = 0;
    std::map<TStructureType, std::vector<TRecords>> Wanted;
    for (const TStructureType Type : Block.Types) {
        std::vector<TRecords>& OfType = Wanted[Type];
        for (const TStructure& Structure : Structures.Items(Type)) {
            const int Count = RecordCountOf(Structure, Block.Per, R.Model.GenInfo);
            if (!R.Part || R.Part->Has(Structure))
                OfType.push_back({&Structure, RecordCount, Count});
            RecordCount += Count;
        }
    }
    if (RecordCount == 0)
        return;
    const int Width = Block.Fields.Count;
    File.Check(
        {{Block.Name, btDouble, TBlockRule::Needed, Block.SizeRule, RecordCount * Width, Block.Label}});

    const TBlockValues Values(R, File, Block.Name);
    for (int Column = 0; Column < Width; ++Column) {
        const TForceField Field = Block.Fields.Items[Column];
        if (Field == Unused)
            continue;
        const auto ValueOf = [&](qint64 Record) {
            return Values.Cut(
                Block.Order == ByField ? Column * RecordCount + Record : Record * Width + Column, 1)[0];
        };
        for (const auto& [Type, Records] : Wanted)
            FillField(Structures.Kind(Type), Field, Block.Per, Records, ValueOf);
        if (Block.Per == StressPointAndNodes)
            ExtrapolateToNodes(Structures, Block.Types[0], Field);
    }
    File.Release<double>(Block.Name);
}

} // namespace

bool HasInterfacePoints3D(const TStepReading& R)
{
    const qint64 Count = R.Files.XXX.Count<std::int32_t>("PLASGPS");
    return Count == 0 || Count - R.Model.Mesh.StressPointCount() ==
                             R.Model.Structures.Kind(fsInterface).StressPointForces.RecordCount();
}

void ReadStructureForces(const TStepReading& R)
{
    if (R.Part && R.Part->Structures.empty())
        return;
    const auto Read = [&](std::span<const TForceBlock> Blocks) {
        for (const TForceBlock& Block : Blocks)
            ReadBlock(R, Block);
    };
    if (!R.Is3D())
        return Read(ForceBlocks2D);
    Read(ForceBlocks3D);
    if (HasInterfacePoints3D(R))
        Read(InterfacePointBlocks3D);
}
