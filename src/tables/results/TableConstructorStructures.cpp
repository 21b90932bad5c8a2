/*
 * Builds the rows, columns and cell values of a table about structure elements. CreateRows turns
 * the structure ids into blocks of rows held in FRows, and CreateColumns, ValueAdaptor and
 * CurvePointOf read FRows, so the rows must exist first. A row on the structure's own side gets
 * its value from a result query. A row on the wall side of an interface gets it from a temporary
 * point that joins the wall node's movements to the interface's axes.
 */
#include "tables/results/TableConstructorStructures.h"

#include "core/text/Translate.h"
#include "model/phases/DisplayUnits.h"
#include "model/structures/LocalAxes.h"
#include "results/ResultQuery.h"
#include "results/SoilResultPoint.h"

namespace {

// A node on the wall side of an interface: its own place and movements, and the axes of the interface.
class TOtherSidePoint final : public TResultPoint
{
public:
    TOtherSidePoint(const TResultData& Results, const TStructure& Interface, int Local)
        : TResultPoint(Results.Model().GenInfo, Results.Model().CalcInfo),
          FAxes(LocalAxesAtNode(Interface, Results.Model().Mesh, Local)),
          FNode(Results, TResultEntity::Node(Interface.NodeW(Local)), FOptions)
    {
    }
    double DisplayedValue(TContourType Quantity) const
    {
        return ConversionOf(GenInfo(), ContourTypeUnitType(Quantity))(Scalar(Quantity));
    }

    TSvkPoint OwnVector(TContourType Quantity) const override { return FNode.OwnVector(Quantity); }
    std::optional<TStructureCoordSystem> LocalCoords() const override { return FAxes; }

private:
    const TStructureCoordSystem FAxes;
    // Must stay declared before FNode: members are initialised in order of declaration, and the
    // constructor hands these options to FNode.
    const TQueryOptions FOptions{.IsSmoothed = false};
    const TSoilResultPoint FNode;
};

} // namespace

TTableConstructorReportStructure::TTableConstructorReportStructure(const TResultData& Results,
                                                                   TOptions Options, TNSPType Kind,
                                                                   std::vector<int> Structures)
    : TTableConstructorReport(Results, std::move(Options)), FKind(Kind),
      FStructuralElements(std::move(Structures))
{
    Q_ASSERT(Kind == nspStructureNode || Kind == nspStructureStressPoint || Kind == nspStructureElement);
}

std::optional<TNodeStressPoint> TTableConstructorReportStructure::CurvePointOf(int DataRow) const
{
    if (FKind != nspStructureNode)
        return std::nullopt;
    const TElementColumnData Row = FRows->Items(DataRow);
    const TStructure& Structure = FRows->Structure(Row);
    // Row numbers count from one and mesh nodes from zero, so number 12 is read at index 11.
    const TNode Node = DataModel().Mesh.Node(FRows->Number(Row) - 1);
    // A structure has results at its own nodes only.
    return FRows->IsOtherSide(Row) ? TNodeStressPoint(Node) : TNodeStressPoint(Node, Structure);
}

bool TTableConstructorReportStructure::IsInterface(int Structure) const
{
    // Structure is an id, not an index. The result of Find is dereferenced at once, so the model
    // must have that id.
    return DataModel().Structures.Find(Structure)->StructureType() == fsInterface;
}

void TTableConstructorReportStructure::CreateRows()
{
    // The last result column decides for the whole table. Without result columns it is
    // ctUndefined, which matches none of the three quantities below, so wall sides are not listed.
    const TContourType Last = ResultColumns().empty() ? ctUndefined : ResultColumns().back().Quantity;
    const bool ListsBothSides =
        FKind == nspStructureNode && (Last == ctUtot || Last == ctdUtot || Last == ctPUtot);
    std::vector<TElementColumnDataStructureElement::TItem> Blocks;
    for (const int Structure : FStructuralElements) {
        // The wall side follows its own interface directly: interface 4 and plate 7 give the
        // blocks 4, 4 on the other side, 7.
        Blocks.push_back({Structure});
        if (ListsBothSides && IsInterface(Structure))
            Blocks.push_back({Structure, true});
    }
    FRows.emplace(DataModel(), std::move(Blocks), FKind);
}

void TTableConstructorReportStructure::CreateColumns()
{
    TableManager().DefaultSearchColumn = &AddColumn(FRows->MakeStructuralElementColumn());
    AddColumn(FRows->MakeStructureMaterialColumn());
    if (FKind == nspStructureNode) {
        AddColumn(FRows->MakeNumberColumn(TranslateText("Node"), &TElementColumnDataList::Number));
        // The first structure stands for the whole list here, and an empty list has none to ask.
        if (!FStructuralElements.empty() && IsInterface(FStructuralElements.front()))
            AddColumn(
                FRows->MakeNumberColumn(TranslateText("Wall node"), &TElementColumnDataList::WallNumber));
    }
    if (FKind != nspStructureElement)
        AddLocalNumberColumn(*FRows);
    AddContourTypeColumns(*FRows, FKind, FRows->FirstRowsOfRuns());
}

TColumnDataAdaptor TTableConstructorReportStructure::ValueAdaptor(const TResultColumn& Column) const
{
    const TContourType Quantity = Column.Quantity;
    // Made once per column and copied into the lambda. The lambda also holds this, so the adaptor
    // must not outlive the constructor object. Smoothing applies to nodes; at stress points and
    // per element it is switched off whatever the option says.
    const TResultQuery Query(
        Results(), Quantity,
        {.IsSmoothed = Smoothed() && FKind == nspStructureNode, .Parameter = Column.Parameter});
    return TColumnDataAdaptorDouble(FRows->ByRow([=, this](const TElementColumnData& Row) {
        const TStructure& Structure = FRows->Structure(Row);
        // LocalEnumeration counts from one, while the query and NodeW are given an index from
        // zero.
        const int Local = Row.LocalEnumeration - 1;
        // The rows of a disabled structure stay in a node table with empty cells. Tables of stress
        // points and elements do not pass this test and go on to the query.
        if (FKind == nspStructureNode && !DataModel().Structures.IsEnabled(Structure))
            return TResultPoint::NoValue;
        return FRows->IsOtherSide(Row) ? TOtherSidePoint(Results(), Structure, Local).DisplayedValue(Quantity)
                                       : Query.Value({FKind, Structure.GlobalID, Local});
    }));
}
