/*
 * Turns the rows of a structure table into structures and their nodes, and makes the header
 * columns. Rows come in blocks, and one structure may own two of them. The constructor walks the
 * blocks once to copy material facts and type captions and to rank the blocks for sorting; the
 * cell methods and the material filter then read these copies.
 */
#include "tables/results/StructureRows.h"

#include "core/text/Translate.h"
#include "materials/Material.h"
#include "results/ResultInfo.h"
#include "tables/results/TableConstructorReport.h"

namespace {

using TItem = TElementColumnDataStructureElement::TItem;

// Gives one count per block, so a structure listed for both sides is counted twice. Each id must
// be in the model, as the result of Find is dereferenced unchecked.
std::vector<int> RowsOfBlocks(const TDataModel& Model, std::span<const TItem> Blocks, TNSPType Kind)
{
    std::vector<int> Rows;
    for (const TItem& Block : Blocks) {
        const TStructure& Structure = *Model.Structures.Find(Block.Structure);
        Rows.push_back(Kind == nspStructureNode          ? Structure.NodeCount
                       : Kind == nspStructureStressPoint ? Structure.NrStressPoints()
                                                         : 1);
    }
    return Rows;
}

} // namespace

TElementColumnDataStructureElement::TElementColumnDataStructureElement(const TDataModel& Model,
                                                                       const std::vector<TItem>& Blocks,
                                                                       TNSPType Kind)
    : TElementColumnDataStructureElement(Model, Blocks, RowsOfBlocks(Model, Blocks, Kind))
{
}

TElementColumnDataStructureElement::TElementColumnDataStructureElement(const TDataModel& Model,
                                                                       const std::vector<TItem>& Blocks,
                                                                       std::span<const int> Rows)
    : TElementColumnDataList(Rows), FModel(Model), FBlocks(Blocks)
{
    std::vector<std::tuple<TStructureType, int, int>> Keys;
    for (int Block = 0; Block < ElementCount(); ++Block) {
        const TStructure& Element = Structure({Block});
        const TStructureType Type = Element.StructureType();
        Keys.emplace_back(Type, Element.ChainNo, Element.ID);
        // Looks up name and key once per pair of type and material. The type's caption can be set
        // here as well, since the first block of a type brings a new pair.
        if (const auto [Material, IsNew] = FMaterials.try_emplace({Type, Element.MaterialID}); IsNew) {
            Material->second.Name = GetStructureMaterialName(Model, Element);
            if (const TSvkMaterial* Set = GetStructureMaterial(Model, Element))
                Material->second.Key = Set->UniqueID().AsText();
            FTypeCaptions[Type] = CaptionOf(Type);
        }
    }
    int NamedMaterials = 0;
    // Materials without a name share 0; the others get 1, 2, 3 in the order of the map. Two types
    // that both use material number 1 thus get different values if both are named.
    for (auto& [Key, Material] : FMaterials)
        Material.FilterValue = Material.Name.isEmpty() ? 0 : ++NamedMaterials;
    // Sorts a copy, because FRanks must follow the order of the blocks. Within one type, chain and
    // ID 2-1, 1-1, 1-1 give the ranks 2, 0, 0: both blocks of a structure share a rank, as
    // lower_bound finds the first equal key.
    auto Sorted = Keys;
    std::ranges::sort(Sorted);
    for (const auto& Key : Keys)
        FRanks.push_back(int(std::ranges::lower_bound(Sorted, Key) - Sorted.begin()));
}

std::vector<int> TElementColumnDataStructureElement::FirstRowsOfRuns() const
{
    std::vector<int> Rows;
    std::optional<std::tuple<TStructureClass, int, bool>> Run;
    for (int Block = 0; Block < ElementCount(); ++Block) {
        const TStructure& Element = Structure({Block});
        const std::tuple Key(Element.Class, Element.MaterialID, Element.Enabled);
        // A block without rows is passed over before the exchange, so it neither starts nor ends a
        // run. The empty Run differs from any key, so the first block with rows starts one. Keys
        // A, A, B, A give three rows, as a key that returns starts a new run.
        if (FirstRowOf(Block) < FirstRowOf(Block + 1) && std::exchange(Run, Key) != Key)
            Rows.push_back(FirstRowOf(Block));
    }
    return Rows;
}

QString TElementColumnDataStructureElement::AsWideString(const TElementColumnData& Row) const
{
    const TStructure& Element = Structure(Row);
    const TStructureType Type = Element.StructureType();
    if (Row.LocalRowIndex == 0)
        return FormatText(u"%s %d-%d", FTypeCaptions[Type], Element.ChainNo, Element.ID);
    return Row.LocalRowIndex == 1 ? Material(Element).Name : QString();
}

int TElementColumnDataStructureElement::Number(const TElementColumnData& Row) const
{
    const int Local = Row.LocalEnumeration - 1;
    return (IsOtherSide(Row) ? Structure(Row).NodeW(Local) : Structure(Row).Nodes[Local]) + 1;
}

int TElementColumnDataStructureElement::WallNumber(const TElementColumnData& Row) const
{
    // An entry of -1 comes out as 0.
    return Structure(Row).NodesW[Row.LocalEnumeration - 1] + 1;
}

std::unique_ptr<TColumn> TElementColumnDataStructureElement::MakeStructuralElementColumn() const
{
    return MakeElementColumn(*this, TranslateText("Structural element"),
                             TranslateText("Structural element to find"),
                             TranslateText("Find structural element"));
}

std::unique_ptr<TColumn> TElementColumnDataStructureElement::MakeStructureMaterialColumn() const
{
    std::map<int, TFilteredMaterial> Materials;
    // The nameless materials all have the value 0, so emplace reduces them to a single "None".
    // Names lose their brackets: "(Steel)" is offered as "Steel".
    for (const auto& [Key, Material] : FMaterials)
        Materials.emplace(Material.FilterValue,
                          TFilteredMaterial{Material.Name.isEmpty() ? TranslateText("None")
                                                                    : Material.Name.chopped(1).sliced(1),
                                            Material.Key});
    auto Column = MakeMaterialColumn(*this, Materials);
    // Replaces the material numbers as the values, so that they match those offered by the filter.
    // The lambda holds this, so the rows must outlive the column.
    Column->ColumnDataAdaptor.Values =
        ByRow([this](const TElementColumnData& Row) { return Material(Structure(Row)).FilterValue; });
    Column->Width = 0;
    return Column;
}
