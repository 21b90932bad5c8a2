/*
 * Draws collections of symbols as instanced batches, and their labels separately. Plastic points
 * are split into spread groups, while any other collection becomes a single batch. Dots that must
 * stay apart get a copy of their instances, with sizes limited by the distance to their
 * neighbours. Records and indices are kept by batch, so that a picked instance can be traced back
 * to its symbol in the record. Labels are built only for the symbols that are visible in the
 * frame.
 */
#include "render/families/CollectionRenderers.h"

#include "core/tasks/Tasks.h"
#include "render/batches/LabelAtlas.h"
#include "render/batches/SpreadMarks.h"
#include "render/families/SymbolRenderer.h"
#include "render/shapes/SymbolShapes.h"

namespace {

// The distance from each symbol to the nearest one in the X-Y plane. The nodes on the sides of a wall count
// as one: they are in one place, or a little apart where the soil has slipped.
std::vector<float> DistancesToNeighbours(std::span<const TSymbolInstance> Symbols)
{
    constexpr float SlipShare = 1 / 3.f; // of the distance to the last of the neighbours
    // Pointers are sorted rather than symbols, so that each result can be written back at the
    // symbol's own index.
    std::vector<const TSymbolInstance*> Sorted;
    for (const TSymbolInstance& Symbol : Symbols)
        Sorted.push_back(&Symbol);
    const auto PlaceOf = [](const TSymbolInstance* Symbol) { return std::pair(Symbol->X, Symbol->Y); };
    // By X and then by Y. This puts symbols in the same place next to each other, on which the
    // check for duplicates below relies.
    std::ranges::sort(Sorted, {}, PlaceOf);
    std::vector<float> Distances(Symbols.size());
    ParallelFor(std::int64_t(Sorted.size()), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Index = First; Index < End; ++Index) {
            const TSymbolInstance& Own = *Sorted[Index];
            std::array<float, 3> Nearest; // of other places, ascending
            // With fewer than three other places the last entry stays infinite, and so does the
            // resulting distance.
            Nearest.fill(INFINITY);
            for (const int Step : {-1, 1})
                for (std::int64_t Other = Index + Step; Other >= 0 && Other < std::ssize(Sorted);
                     Other += Step) {
                    // Along the sorted row this can only grow, so once it reaches the third
                    // nearest distance, nothing further on that side can be nearer.
                    const float Away = std::abs(Sorted[Other]->X - Own.X);
                    if (Away >= Nearest.back())
                        break;
                    // Compares with the symbol visited just before, which at the first step is the
                    // symbol itself. So its own duplicates are skipped, and any other place counts
                    // once.
                    if (PlaceOf(Sorted[Other]) == PlaceOf(Sorted[Other - Step]))
                        continue; // each structure that meets there draws the node again
                    const float Distance = std::hypot(Away, Sorted[Other]->Y - Own.Y);
                    if (Distance >= Nearest.back())
                        continue;
                    // Inserts in ascending order and drops the farthest: 2 put into 1, 3, 5 gives
                    // 1, 2, 3.
                    std::size_t Place = Nearest.size() - 1;
                    for (; Place > 0 && Nearest[Place - 1] > Distance; --Place)
                        Nearest[Place] = Nearest[Place - 1];
                    Nearest[Place] = Distance;
                }
            // Distances of 0.1, 3 and 4 have a limit of 1.33, so 0.1 counts as slip and the result
            // is 3. With 1, 1.2 and 2 the limit is 0.67 and the result is 1. The last entry passes
            // its own test, so there is always a result.
            Distances[&Own - Symbols.data()] = *std::ranges::find_if(
                Nearest, [&](float Distance) { return Distance >= SlipShare * Nearest.back(); });
        }
    });
    return Distances;
}

} // namespace

TPlotRecSymbolCollectionRenderer::TPlotRecSymbolCollectionRenderer(
    const std::deque<TPlotRecSymbolCollection>& Records, bool Is3D)
{
    for (const TPlotRecSymbolCollection& Record : Records) {
        if (IsPlasticPoint(Record.SymbolType())) {
            AddPlasticPoints(Record, Is3D);
            continue;
        }
        TBatch& Batch = AddBatch(Record);
        Batch.Passes = {rqPicking, rqNormal, rqBetter};
        // Must be set before KeepApart, which reads the instances from the batch and then replaces
        // them.
        Batch.Instances = Record.Instances();
        if (Record.SymbolType() == symStressPoint) {
            Batch.Shape = UnitOctahedron();
            // In 2D KeepApart overrides this unit, so it has to be called afterwards.
            Batch.ShapeUnit = suOneSymbol;
            if (!Is3D)
                KeepApart(Batch);
        } else if (Record.AsPointSprite) {
            Batch.Shape = UnitDisc;
            KeepApart(Batch);
            Batch.State.IsLit = false;
            Batch.State.IsTransparent = false; // the discs have no corners to blend away
        } else
            Batch.Shape = UnitSphere;
    }
}

void TPlotRecSymbolCollectionRenderer::KeepApart(TBatch& Batch)
{
    constexpr float Share = 0.5f; // of the distance to the next dot
    const std::vector<float> Distances = DistancesToNeighbours(Batch.Instances);
    // A copy, because the record is constant and other sizes are needed. The order is unchanged,
    // so an index into the copy is still an index into the record.
    auto& Dots = FOwnInstances.emplace_back(Batch.Instances.begin(), Batch.Instances.end());
    // Neighbours 4 apart give a size of 2. An infinite distance is capped to the largest float,
    // which keeps the size finite.
    for (std::size_t Index = 0; Index < Dots.size(); ++Index)
        Dots[Index].RelativeSize = std::min(Share * Distances[Index], std::numeric_limits<float>::max());
    Batch.Instances = Dots;
    Batch.ShapeUnit = suUpToOneSymbol;
}

// Every batch of this renderer must be made here: it adds one entry each to FRecords, FIndices and
// FBatches, which ItemAt and FollowCamera read with the same batch number.
TBatch& TPlotRecSymbolCollectionRenderer::AddBatch(const TPlotRecSymbolCollection& Record)
{
    FRecords.push_back(&Record);
    FIndices.emplace_back();
    TBatch& Batch = FBatches.emplace_back();
    Batch.State = StateOf(Record);
    Batch.Origin = Record.Origin();
    Batch.Order = Record.Order;
    return Batch;
}

// Each spread group gives a batch of faces and, in 2D, a second batch with outlines around the
// light-coloured symbols, if there are any.
void TPlotRecSymbolCollectionRenderer::AddPlasticPoints(const TPlotRecSymbolCollection& Record, bool Is3D)
{
    for (TSpreadGroup& Group : SpreadOut(Record.Instances())) {
        std::vector<TSymbolInstance>& Symbols = FOwnInstances.emplace_back();
        // Adding to the end of a deque leaves references to its elements valid, so Symbols can
        // still be used.
        std::vector<TSymbolInstance>& Outlines = FOwnInstances.emplace_back();
        for (const int Index : Group.Marks) {
            const TSymbolInstance& Symbol = Symbols.emplace_back(Record.Instances()[Index]);
            if (!Is3D && IsLightColor(Symbol.Color()))
                Outlines.emplace_back(Symbol.Place(), 0, Symbol.RelativeSize);
        }
        TBatch& Faces = AddBatch(Record);
        Faces.Passes = {rqPicking, rqNormal, rqBetter};
        Faces.Shape = PlasticPointShape(Record.SymbolType(), Is3D, false);
        Faces.Instances = Symbols;
        Faces.Spacing = Group.Spacing;
        // Belongs to the batch of faces, so it must be stored before the outlines add their own
        // entry. The marks are moved away, which is possible only after the loop above.
        FIndices.back() = std::move(Group.Marks);
        if (Outlines.empty())
            continue;
        TBatch& Lines = AddBatch(Record);
        // Outlines are not picked: their instances are a selection for which no indices are kept.
        Lines.Passes = {rqNormal, rqBetter};
        Lines.Shape = PlasticPointOutline(Record.SymbolType());
        Lines.Instances = Outlines;
        Lines.Spacing = Group.Spacing;
    }
}

// Only in 3D is there anything to turn. Outlines exist only in 2D, so each batch of plastic points
// found here consists of faces, and its shape can be replaced.
bool TPlotRecSymbolCollectionRenderer::FollowCamera(const TFrame& Frame)
{
    for (std::size_t Index = 0; Frame.Is3D && Index < FBatches.size(); ++Index)
        if (const TSymbol Type = FRecords[Index]->SymbolType(); IsPlasticPoint(Type))
            FBatches[Index].Shape = PlasticPointShape(Type, true, Frame.IsZUp);
    return false; // they remain the same items
}

TPickedPlotRec TPlotRecSymbolCollectionRenderer::ItemAt(int Batch, std::size_t Index,
                                                        const TPickRay& Ray) const
{
    // With indices 4 and 9, instance 1 of the batch is symbol 9 of the record. Without indices, it
    // is symbol 1.
    const std::vector<int>& Indices = FIndices[Batch];
    return DescribeRecord(*FRecords[Batch], Indices.empty() ? int(Index) : Indices[Index], Ray);
}

void TPlotRecSymbolLabelRenderer::AddRecord(const TPlotRecSymbolCollection& Record, const TFrame& Frame)
{
    const std::span<const TSymbolLabel> Labels = Record.Labels();
    const auto PlaceOf = [&](const TSymbolLabel& Label) {
        return TSymbolLabelPlace::Of(Record.SymbolType(), 1, Label.Normal, Frame);
    };
    const auto AnchorOf = [&](const TSymbolLabel& Label) {
        // The offset is in symbol sizes, so a label keeps its place beside the symbol when the
        // symbols are scaled.
        return Record.Position(Label.Index) + Frame.SymbolDrawFactor * PlaceOf(Label).Offset;
    };
    const auto NumberOf = [&](const TSymbolLabel& Label) { return Record.Instances()[Label.Index].ID; };
    const auto Project = [&](std::size_t Index) {
        // A symbol without a positive number gets no label.
        return NumberOf(Labels[Index]) > 0 ? Frame.View.Project(AnchorOf(Labels[Index])) : std::nullopt;
    };

    const TShapeStyle Leader = TShapeStyle::Of(Record, {rqNormal, rqBetter}).BlackLines();
    for (const TLabelAnchor& Visible : FindVisibleLabels(Labels.size(), Project, Frame)) {
        const TSymbolLabel& Label = Labels[Visible.Index];
        // The leader runs from the symbol itself to the anchor of its label.
        if (Frame.Is3D)
            AddLine(Leader, Record.Position(Label.Index), AnchorOf(Label));
        AddLabel(AnchorOf(Label), Label.Digits > 0 ? Label.Script() : QString::number(NumberOf(Label)),
                 PlaceOf(Label).Alignment, FColors);
    }
}
