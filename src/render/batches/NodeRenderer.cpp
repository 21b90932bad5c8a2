/*
 * Symbol collections of nodes become batches of spheres, and in 3D the labels of a record get
 * leader lines in a batch of their own. The spheres refer to the instances of the record, the
 * leaders to arrays kept in FLeaders. FRecords grows with every batch, pickable or not, so that
 * ItemAt finds the record by the number of the batch.
 */
#include "render/batches/NodeRenderer.h"

namespace {
constexpr double LeaderLength = 3;
} // namespace

TPlotRecNodeCollectionRenderer::TPlotRecNodeCollectionRenderer(
    const std::deque<TPlotRecSymbolCollection>& Records, bool Is3D, const TColorTable& Colors)
{
    for (const TPlotRecSymbolCollection& Record : Records) {
        if (Record.SymbolType() != symNode)
            continue;
        TBatch& Batch = FBatches.emplace_back();
        Batch.State = {.IsTransparent = Record.IsTransparent,
                       .TestsDepth = Record.IsDepthSensitive,
                       .WritesDepth = Record.WritesDepth()};
        Batch.Passes = {rqPicking, rqNormal, rqBetter};
        Batch.Origin = Record.Origin();
        Batch.Shape = UnitSphere;
        Batch.Instances = Record.Instances();
        Batch.Order = Record.Order;
        FRecords.push_back(&Record);
        // This comes last: it may add to FBatches, after which the reference Batch can dangle.
        AddLabels(Record, Is3D, Colors);
    }
}

void TPlotRecNodeCollectionRenderer::AddLabels(const TPlotRecSymbolCollection& Record, bool Is3D,
                                               const TColorTable& Colors)
{
    TLeaders Leaders;
    for (const TSymbolLabel& Source : Record.Labels()) {
        const TSymbolInstance& Node = Record.Instances()[Source.Index];
        if (Node.ID <= 0)
            continue;
        TLabel& Label = FLabels.emplace_back();
        Label.Position = Record.Position(Source.Index);
        Label.Text = Source.Script.isEmpty() ? QString::number(Node.ID) : Source.Script;
        Label.TextColor = Colors(clPenColor);
        Label.BoxColor = Colors(clHintBoxBg);
        Label.Order = Record.Order;
        if (!Is3D) {
            Label.SymbolOffset = {0, 0.5, 0};
            Label.Alignment = Qt::AlignHCenter | Qt::AlignBottom;
            continue;
        }
        const TSvkPoint Leader = LeaderLength * Source.Normal;
        Label.SymbolOffset = Leader;
        Leaders.Instances.emplace_back(TSvkPoint{Node.X, Node.Y, Node.Z}, 0, 1);
        // The image of the Z axis carries both the direction and the length of the leader, so the
        // instance itself only needs the position of the node.
        Leaders.Axes.push_back({.Z = {float(Leader.X), float(Leader.Y), float(Leader.Z)}});
    }
    if (Leaders.Instances.empty())
        return;
    // The batch holds only spans, so the arrays first move into a member that lives on after this
    // call. A deque leaves its elements in place as it grows.
    const TLeaders& Kept = FLeaders.emplace_back(std::move(Leaders));
    TBatch& Batch = FBatches.emplace_back();
    Batch.Passes = {rqNormal, rqBetter};
    Batch.Origin = Record.Origin();
    Batch.Shape = UnitSegment;
    Batch.Instances = Kept.Instances;
    Batch.Axes = Kept.Axes;
    Batch.Order = Record.Order;
    FRecords.push_back(&Record);
}

TPickedPlotRec TPlotRecNodeCollectionRenderer::ItemAt(int Batch, std::size_t Index, const TPickRay& Ray) const
{
    return DescribeRecord(*FRecords[Batch], int(Index), Ray);
}
