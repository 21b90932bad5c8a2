/*
 * Brings wells and drains into the state of a step: switches, heads and discharges, or just
 * material numbers for flow projects. ReadWellsAndDrains chooses between updating the elements
 * that the mesh already has, matched by chain number, and rebuilding them from the older blocks.
 * Total discharges come from the step file and are filled in last, once the elements are final.
 */
#include "loading/mesh/MeshBlocks.h"
#include "loading/steps/StepFiles.h"

// Wells and drains. Newer water files address the elements of the mesh by chain number; older 2D files
// describe them completely.

namespace {

// The values of an element's chain in a block with Width values per chain; empty when it has none there.
template <typename T>
std::span<const T> RecordOfChain(std::span<const T> Values, const TStructure& Element, qint64 Width = 1)
{
    // Chain numbers start at 1. With a Width of 2, chain 3 has the values 4 and 5 and needs a
    // block of at least 6; chain 0 or a chain beyond the end gets an empty span.
    const qint64 Chain = Element.ChainNo;
    return Chain > 0 && Chain * Width <= std::ssize(Values) ? Values.subspan((Chain - 1) * Width, Width)
                                                            : std::span<const T>();
}

// Discharge and head per chain. A well without discharge is switched off.
void ReadWells(const TStepReading& R)
{
    const auto Values = R.Files.WXX.Values<double>("WELLSPR");
    // Without the block, all wells keep their state.
    if (Values.empty())
        return;
    for (TStructure& Well : R.Model.Structures.Items(fsWell)) {
        const auto Record = RecordOfChain(Values, Well, 2);
        // A well whose chain has no record is switched off too, but keeps its former discharge and
        // head.
        Well.Enabled = !Record.empty() && Record[0] != 0;
        if (!Record.empty()) {
            Well.Get<TFlowFacts>().QWell = Record[0];
            Well.Get<TFlowFacts>().Head = Record[1];
        }
    }
}

void ReadDrains(const TStepReading& R, TStructureType Type, const char* HeadName, const char* SwitchName)
{
    const auto Heads = R.Files.WXX.Values<double>(HeadName);
    const auto Switches = R.Files.WXX.Values<std::int32_t>(SwitchName);
    // Both blocks are needed; with only one of them the drains stay as they were.
    if (Heads.empty() || Switches.empty())
        return;
    for (TStructure& Drain : R.Model.Structures.Items(Type)) {
        const auto Head = RecordOfChain(Heads, Drain);
        const auto Switch = RecordOfChain(Switches, Drain);
        // Requires a head as well as a switch of exactly 1. The head itself is stored even for a
        // drain that is off.
        Drain.Enabled = !Head.empty() && !Switch.empty() && Switch[0] == 1;
        if (!Head.empty())
            Drain.Get<TFlowFacts>().Head = Head[0];
    }
}

void ReadTotalDischarges(const TStepReading& R, TStructureType Type, const char* Name)
{
    const auto Values = R.Files.XXX.Values<double>(Name);
    for (TStructure& Element : R.Model.Structures.Items(Type)) {
        const auto Discharge = RecordOfChain(Values, Element);
        // A missing value becomes 0, so that no discharge of a former step remains. ReadWells and
        // ReadDrains leave old values in that case.
        Element.Get<TFlowFacts>().TotalDischarge = Discharge.empty() ? 0 : Discharge[0];
    }
}

// Replaces the elements of a kind: Build(Line, Values) gets each line with its Width values.
template <typename F>
void RebuildLines(const TStepReading& R, TStructureType Type, const TNodeLineBlocks& Blocks,
                  const char* ValuesName, int Width, F Build)
{
    const TKernelFile& File = R.Files.WXX;
    // Cleared before the tests, so a file without such lines leaves none of this kind.
    R.Model.Structures.Clear(Type);
    if (File.Count<std::int32_t>(Blocks.NodesName) == 0)
        return;
    // One record of Width values for each entry of RecordsName.
    const auto Values = File.Records<double>(ValuesName, File.Count<std::int32_t>(Blocks.RecordsName), Width);
    if (Values.empty())
        return;
    // ChainNo counts from 1 and has to lie within the records, since subspan doesn't check it.
    // Several lines with the same chain number share one record.
    for (const TNodeLine& Line : ReadNodeLines(File, Blocks))
        Build(Line, Values.subspan(std::size_t(Line.ChainNo - 1) * Width, Width));
}

void ReadOlderWellsAndDrains(const TStepReading& R)
{
    TStructureBuilder& Builder = R.Model.StructureBuilder;
    // A drain has one value per chain, a well two. Both kinds are handled separately, so one may
    // be missing without affecting the other.
    RebuildLines(R, fsDrain, DrainLineBlocks, "BCDRAIH", 1, [&](const TNodeLine& Line, auto Values) {
        Builder.BuildNewDrains(int(Line.Nodes.size()), Line.ChainNo, Line.Nodes, Values[0]);
    });
    RebuildLines(R, fsWell, WellLineBlocks, "BCWELLD", 2, [&](const TNodeLine& Line, auto Values) {
        Builder.BuildNewWells(int(Line.Nodes.size()), Line.ChainNo, Line.Nodes, Values[0], Values[1]);
    });
}

// Projects of the groundwater-flow program have a material set per element.
void ReadMaterialSets(const TStepReading& R, TStructureType Type, const char* Name,
                      TBlockRule::TPresence Presence, const char* Label)
{
    const auto Items = R.Model.Structures.Items(Type);
    if (Items.empty() || !R.Files.WXX.IsPresent())
        return;
    R.Files.WXX.Check({{Name, btInteger, Presence, TBlockRule::AtLeast, std::ssize(Items), Label}});
    const auto Values = R.Files.WXX.Values<std::int32_t>(Name);
    // An optional block may be empty, and then the numbers stay. Otherwise the check above has
    // ensured a value for each item. The values are stored with their sign.
    for (std::size_t Item = 0; Item < Items.size() && !Values.empty(); ++Item)
        Items[Item].MaterialID = Values[Item];
}

} // namespace

// Any one of these blocks marks the newer form. GWFBC__ serves only as such a mark here; its
// values aren't read by the functions below.
bool HasResultsByChain(const TKernelFile& WaterFile)
{
    return WaterFile.Has<double>("WELLSPR") || WaterFile.Has<double>("DRAINLH") ||
           WaterFile.Has<std::int32_t>("DRAINLA") || WaterFile.Has<std::int32_t>("GWFBC__");
}

void ReadWellsAndDrains(const TStepReading& R)
{
    // Flow projects stop after the material sets: heads, switches and discharges are not read for
    // them.
    if (R.Files.IsFlow) {
        ReadMaterialSets(R, fsWell, "WELLSSW", TBlockRule::Needed, "WXX.WELLSSWI");
        ReadMaterialSets(R, fsDrain, "DRAINSW", TBlockRule::MayBeEmpty, "WXX.DRAINSW");
        return;
    }
    if (!R.Is3D() && R.Model.CallType == catGeneratedMesh)
        return;
    // In 3D the form by chain is taken without looking at the blocks, as the older form exists
    // only in 2D.
    if (R.Is3D() || HasResultsByChain(R.Files.WXX)) {
        ReadWells(R);
        ReadDrains(R, fsDrain, "DRAINLH", "DRAINLA");
    } else {
        ReadOlderWellsAndDrains(R);
    }
    if (R.Is3D())
        ReadDrains(R, fsSurfaceDrain, "DRAINSH", "DRAINSA");
    // Has to come last: the older form replaces the elements, and discharges set before would be
    // lost with them.
    ReadDischarges(R);
}

void ReadDischarges(const TStepReading& R)
{
    ReadTotalDischarges(R, fsWell, "WLL_DIS");
    // The block for drains has a different name in each dimension, while that for wells is the
    // same.
    ReadTotalDischarges(R, fsDrain, R.Is3D() ? "DRAINLD" : "DRN_DIS");
    if (R.Is3D())
        ReadTotalDischarges(R, fsSurfaceDrain, "DRAINSD");
}
