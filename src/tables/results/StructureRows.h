#pragma once

#include "model/DataModel.h"
#include "tablekit/columns/ElementColumnData.h"

#include <map>

// The rows of a table of structure elements: one per node (nspStructureNode), per stress point
// (nspStructureStressPoint) or per element (nspStructureElement).
class TElementColumnDataStructureElement : public TElementColumnDataList
{
public:
    // One block of rows. An interface may have a second one for the nodes of its other side.
    struct TItem
    {
        int Structure = 0; // an id that the model has
        bool IsOtherSide = false;
    };
    TElementColumnDataStructureElement(const TDataModel& Model, const std::vector<TItem>& Blocks,
                                       TNSPType Kind);
    // For points of the caller's own, such as those of a cut. Number and WallNumber do not apply to them.
    TElementColumnDataStructureElement(const TDataModel& Model, const std::vector<TItem>& Blocks,
                                       std::span<const int> RowsOfBlocks);

    const TStructure& Structure(const TElementColumnData& Row) const
    {
        return *FModel.Structures.Find(FBlocks[Row.Element].Structure);
    }
    bool IsOtherSide(const TElementColumnData& Row) const { return FBlocks[Row.Element].IsOtherSide; }
    // The first row of each run of structures that are alike in class, material and activity.
    std::vector<int> FirstRowsOfRuns() const;

    QString AsWideString(const TElementColumnData& Row) const override;
    int ElementID(const TElementColumnData& Row) const override { return Structure(Row).ID; }
    // These two are for rows of nodes. WallNumber is 0 for a structure with one side.
    int Number(const TElementColumnData& Row) const override;
    int WallNumber(const TElementColumnData& Row) const override;
    int ClusterNumber(const TElementColumnData& Row) const override { return Structure(Row).ChainNo; }
    int MatNumber(const TElementColumnData& Row) const override { return Structure(Row).MaterialID; }
    // By type, chain and number.
    double SortKey(const TElementColumnData& Row) const override { return FRanks[Row.Element]; }

    // --- The row headers that all structure tables have
    std::unique_ptr<TColumn> MakeStructuralElementColumn() const;
    // Hidden; it is there for its filter.
    std::unique_ptr<TColumn> MakeStructureMaterialColumn() const;

private:
    // Several kinds of structure number their materials alike, so the filter goes by FilterValue.
    struct TMaterialFacts
    {
        QString Name; // "(Steel)"; empty for none
        QString Key{};
        int FilterValue = 0;
    };
    const TMaterialFacts& Material(const TStructure& Structure) const
    {
        return FMaterials.at({Structure.StructureType(), Structure.MaterialID});
    }

    const TDataModel& FModel;
    const std::vector<TItem> FBlocks;
    std::vector<int> FRanks;
    // Copied, because cells are read on many threads and materials belong to the main one.
    std::map<std::pair<TStructureType, int>, TMaterialFacts> FMaterials;
    std::array<QString, StructureTypeCount> FTypeCaptions;
};
