#include "loading/mesh/StateParameters.h"

#include "core/text/Translate.h"
#include "materials/soil/SoilMaterial.h"
#include "model/MaterialLookup.h"

namespace {

struct TStateParameterBlock
{
    const TSvkMaterial* Material; // the first one of the model
    QString Model;                // with its library
    int Count = 0;                // 0: the model has no soil in this step
};

struct TStateParameterBlocks
{
    std::vector<TStateParameterBlock> Blocks;
    std::vector<int> BlockOfMaterial; // by number; -1 for other soils
};

TStateParameterBlocks BlocksOf(const TDataModel& Model)
{
    const std::vector<int>& Counts = Model.StateParameters.CountOfMaterial;
    const std::vector<TMatSoil*> Soils = MaterialsOfType<TMatSoil>(*Model.Materials);
    TStateParameterBlocks Result{{}, std::vector<int>(Counts.size(), -1)};
    auto& [Blocks, BlockOfMaterial] = Result;
    for (std::size_t Number = 1; Number < Counts.size() && Number <= Soils.size(); ++Number) {
        const TSvkMaterial* Material = Soils[Number - 1];
        if (GetUDSMModelName(Material).isEmpty())
            continue;
        const QString Description = GetUDSMModelDescription(Material);
        const auto Block = std::ranges::find(Blocks, Description, &TStateParameterBlock::Model);
        BlockOfMaterial[Number] = int(Block - Blocks.begin());
        if (Block == Blocks.end())
            Blocks.push_back({Material, Description});
        int& Count = Blocks[BlockOfMaterial[Number]].Count;
        Count = Count > 0 ? Count : Counts[Number];
    }
    return Result;
}

// Where the names of each model begin in the kernel's list, which has all models of the project; -1 where the
// step doesn't tell. It doesn't know how many parameters a model without soil has.
std::vector<int> StartsInList(std::span<const TStateParameterBlock> Blocks, int ListedCount)
{
    std::vector<int> Starts;
    int Known = 0;
    for (const TStateParameterBlock& Block : Blocks) {
        Starts.push_back(Known);
        Known += Block.Count;
    }
    const int Missing = ListedCount - Known;
    const auto IsAbsent = [](const TStateParameterBlock& Block) { return Block.Count == 0; };
    const auto FirstAbsent = std::ranges::find_if(Blocks, IsAbsent) - Blocks.begin();
    const auto BehindAbsent =
        std::ranges::find_if(Blocks.rbegin(), Blocks.rend(), IsAbsent).base() - Blocks.begin();
    for (std::ptrdiff_t Block = FirstAbsent; Missing > 0 && Block < std::ssize(Blocks); ++Block)
        Starts[Block] = Block < BehindAbsent ? -1 : Starts[Block] + Missing;
    return Starts;
}

} // namespace

// Materials of the same user-defined model share one block of state parameters. Other soils have theirs
// behind those, without descriptions. Names that the material doesn't know are those that the kernel wrote
// down.
void DescribeStateParameters(TDataModel& Model, TResultData&)
{
    TStateParameters& Parameters = Model.StateParameters;
    const std::vector<TStateParameterRec> Listed = std::exchange(Parameters.Descriptions, {});
    const int NumberCount = int(Parameters.CountOfMaterial.size());
    const auto [Blocks, BlockOfMaterial] = BlocksOf(Model);

    const std::vector<int> Starts = StartsInList(Blocks, int(Listed.size()));
    std::vector<int> Offsets;
    for (std::size_t Block = 0; Block < Blocks.size(); ++Block) {
        Offsets.push_back(int(Parameters.Descriptions.size()));
        const QString ModelName = GetUDSMModelName(Blocks[Block].Material);
        for (int Index = 0; Index < Blocks[Block].Count; ++Index) {
            TUDSMStateVariable Variable = GetUDSMStateVariable(Blocks[Block].Material, Index);
            if (const int Line = Starts[Block] + Index;
                Variable.Name.isEmpty() && Starts[Block] >= 0 && Line < std::ssize(Listed))
                Variable = {Listed[Line].Name, Listed[Line].Units};
            const QString Number = QString::number(Index + 1);
            const QString Name =
                Variable.Name.isEmpty() ? TranslateText("State parameter") + u' ' + Number : Variable.Name;
            // In English, because files have it, and a model may use a name twice.
            TResultParameter Parameter(
                u"[%1] %2"_qs.arg(ModelName, Variable.Name.isEmpty() ? u'#' + Number : Variable.Name));
            if (Parameters.PositionOf(Parameter) >= 0)
                Parameter = TResultParameter(u"[%1] #%2"_qs.arg(Blocks[Block].Model, Number));
            Parameters.Descriptions.push_back(
                {u"[%1] %2"_qs.arg(ModelName, Name), Variable.Units, Parameter});
        }
    }
    Parameters.OffsetOfMaterial.assign(NumberCount, int(Parameters.Descriptions.size()));
    for (int Number = 1; Number < NumberCount; ++Number)
        if (BlockOfMaterial[Number] >= 0)
            Parameters.OffsetOfMaterial[Number] = Offsets[BlockOfMaterial[Number]];

    for (TCluster& Cluster : Model.Clusters) {
        const int Number = Cluster.SoilMatNo();
        const bool IsKnown = Number < std::ssize(Parameters.CountOfMaterial);
        Cluster.UDSMOffset = IsKnown ? Parameters.OffsetOfMaterial[Number] : 0;
        Cluster.StateParameterCount = IsKnown ? Parameters.CountOfMaterial[Number] : 0;
    }
}
