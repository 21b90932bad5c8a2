#include "render/families/CollectionRenderers.h"

#include "render/batches/LabelAtlas.h"
#include "render/families/SymbolRenderer.h"
#include "render/shapes/SymbolShapes.h"

TPlotRecSymbolCollectionRenderer::TPlotRecSymbolCollectionRenderer(
    const std::deque<TPlotRecSymbolCollection>& Records, bool Is3D)
{
    for (const TPlotRecSymbolCollection& Record : Records) {
        TBatch& Batch = AddBatch(Record);
        Batch.Passes = {rqPicking, rqNormal, rqBetter};
        Batch.Instances = Record.Instances();
        if (IsPlasticPoint(Record.SymbolType())) {
            Batch.Shape = PlasticPointShape(Record.SymbolType(), Is3D);
            if (!Is3D)
                AddOutlines(Record);
        } else if (Record.SymbolType() == symStressPoint) {
            Batch.Shape = UnitOctahedron();
            Batch.ShapeUnit = suOneSymbol;
        } else if (Record.AsPointSprite) {
            Batch.Shape = UnitDisc;
            Batch.ShapeUnit = suOneSymbol;
            Batch.State.IsLit = false;
            Batch.State.IsTransparent = false; // the discs have no corners to blend away
        } else
            Batch.Shape = UnitSphere;
    }
}

TBatch& TPlotRecSymbolCollectionRenderer::AddBatch(const TPlotRecSymbolCollection& Record)
{
    FRecords.push_back(&Record);
    TBatch& Batch = FBatches.emplace_back();
    Batch.State = StateOf(Record);
    Batch.Origin = Record.Origin();
    Batch.Order = Record.Order;
    return Batch;
}

void TPlotRecSymbolCollectionRenderer::AddOutlines(const TPlotRecSymbolCollection& Record)
{
    std::vector<TSymbolInstance>& Outlines = FOutlines.emplace_back();
    for (const TSymbolInstance& Symbol : Record.Instances())
        if (IsLightColor(Symbol.Color()))
            Outlines.emplace_back(Symbol.Place(), 0, Symbol.RelativeSize);
    TBatch& Batch = AddBatch(Record);
    Batch.Passes = {rqNormal, rqBetter};
    Batch.Shape = PlasticPointOutline(Record.SymbolType());
    Batch.Instances = Outlines;
}

TPickedPlotRec TPlotRecSymbolCollectionRenderer::ItemAt(int Batch, std::size_t Index,
                                                        const TPickRay& Ray) const
{
    return DescribeRecord(*FRecords[Batch], int(Index), Ray);
}

void TPlotRecSymbolLabelRenderer::AddRecord(const TPlotRecSymbolCollection& Record, const TFrame& Frame)
{
    const std::span<const TSymbolLabel> Labels = Record.Labels();
    const auto PlaceOf = [&](const TSymbolLabel& Label) {
        return TSymbolLabelPlace::Of(Record.SymbolType(), 1, Label.Normal, Frame.Is3D);
    };
    const auto AnchorOf = [&](const TSymbolLabel& Label) {
        return Record.Position(Label.Index) + Frame.SymbolDrawFactor * PlaceOf(Label).Offset;
    };
    const auto NumberOf = [&](const TSymbolLabel& Label) { return Record.Instances()[Label.Index].ID; };
    const auto Project = [&](std::size_t Index) {
        return NumberOf(Labels[Index]) > 0 ? Frame.View.Project(AnchorOf(Labels[Index])) : std::nullopt;
    };

    const TShapeStyle Leader = TShapeStyle::Of(Record, {rqNormal, rqBetter}).BlackLines();
    for (const TLabelAnchor& Visible : FindVisibleLabels(Labels.size(), Project, Frame)) {
        const TSymbolLabel& Label = Labels[Visible.Index];
        if (Frame.Is3D)
            AddLine(Leader, Record.Position(Label.Index), AnchorOf(Label));
        AddLabel(AnchorOf(Label), Label.Script.isEmpty() ? QString::number(NumberOf(Label)) : Label.Script,
                 PlaceOf(Label).Alignment, FColors);
    }
}
