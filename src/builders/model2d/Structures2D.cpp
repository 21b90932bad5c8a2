/*
 * Draws line structures as pipes between successive nodes, and structures of one node as symbols:
 * a circle for a hinge, an anchor sign for a fixed anchor. DrawStructures2D works through them
 * type by type, and the order of its calls decides what lies on top within layerStructures.
 * DrawSelectedStructure2D repeats the same shapes in the colour of the mark, so a change to the
 * shape or size of a structure has to be made in both.
 */
#include "builders/model2d/Structures2D.h"

#include "builders/drawers/Structures.h"
#include "builders/model2d/Points2D.h"
#include "entities/selection/PickedItems.h"
#include "model/MaterialLookup.h"

#include <map>

namespace {

// In drawing order.
constexpr TStructureType PipeTypes[] = {
    fsInterface, fsPlate2D, fsEmbeddedPileRow, fsGeoGrid2D, fsNodeToNodeAnchor, fsDrain, fsWell};

// The selection marks use the same sizes, so that they fit what they mark. Only the mark of an
// interface has a width of its own.
constexpr double PipeWidth = 3, HingeRadius = 2, AnchorSize = 2;
// The circles receive a pointer to this normal, so it lives at namespace scope rather than in a
// function.
constexpr TSvkPoint ViewNormal = TSvkPoint::UnitZ();

// An interface is drawn beside the line that it lies on.
TStructurePositions PositionsOf(const TPlotContext& Context, const TStructure& Structure)
{
    return StructurePositions(Context, Structure, Structure.StructureType() == fsInterface);
}

TSvkPoint DirectionOf(const TStructure& FixedAnchor)
{
    // The angle is in radians and counts from the x axis towards the y axis: 0 gives (1, 0, 0),
    // and a quarter turn gives (0, 1, 0).
    const double Angle = FixedAnchor.Get<TFixedAnchorFacts>().Angle;
    return {std::cos(Angle), std::sin(Angle), 0};
}

void DrawLineStructure(const TPlotContext& Context, const TStructure& Structure)
{
    const TStructurePositions At = PositionsOf(Context, Structure);
    const TColor Color = GetStructureColor(Context, Structure);
    const T3DElemSide Side = CreateDummyStructuralElementSide(Structure);
    // Each pipe runs back to the node before it, so the loop starts at 1 and n nodes give n - 1
    // pipes. All of them carry the same Item, so each segment stands for the whole structure.
    for (int End = 1; End < At.Count(); ++End)
        Context.PlotData.AddPipe(At[End - 1], At[End], layerStructures,
                                 {.Color = Color, .Width = PipeWidth, .Item = Side});
}

// On the segment that ends at the local node End.
void DrawMaterialLabel(const TPlotContext& Context, const TStructure& Structure, int End)
{
    const TStructurePositions At = PositionsOf(Context, Structure);
    // End 0 has no segment before it. It occurs when a grouped structure has a single node, since
    // 1 / 2 is 0.
    if (End > 0 && Structure.MaterialID != 0) // wells and drains have none
        Context.PlotData.AddText(TSvkPoint::Average(At[End - 1], At[End]),
                                 QString::number(MaterialNumberOf(Structure.MaterialID)),
                                 layerAboveStructures,
                                 {.Color = Context.Color(clPenColor),
                                  .Background = Context.Color(clHintBoxBg),
                                  .Font = {.Size = 10, .Bold = true}});
}

// On every segment, or once in the middle of each group. An interface passes through several materials.
void DrawMaterialLabels(const TPlotContext& Context, TStructureType Type)
{
    // The material is part of the key, so a group that runs through two materials gets a label for
    // each. The lists hold pointers, so the structures must stay in place until the labels are
    // drawn.
    std::map<std::pair<int, int>, std::vector<const TStructure*>> Groups;
    for (const TStructure& Structure : Context.VisibleStructures(Type)) {
        if (Context.Shows(gfGroupClusters))
            Groups[{Structure.CurvedGroup, Structure.MaterialID}].push_back(&Structure);
        else
            for (int End = 1; End < Structure.NodeCount; ++End)
                DrawMaterialLabel(Context, Structure, End);
    }
    for (const auto& [Group, Members] : Groups) {
        // A group comes into being with its first member, so it is never empty. The middle is that
        // of the list and not of the length: of 5 members it is index 2, and of 4 also index 2.
        const TStructure& Middle = *Members[Members.size() / 2];
        // For 5 nodes this is End 2, the segment between the local nodes 1 and 2.
        DrawMaterialLabel(Context, Middle, Middle.NodeCount / 2);
    }
}

} // namespace

void DrawStructures2D(const TPlotContext& Context)
{
    // The hinges are drawn first, so the pipes of the same layer lie over them.
    for (const TStructure& Hinge : Context.VisibleStructures(fsHingePoint)) {
        Context.PlotData.AddCircle(Context.Deformation.GetNodePosition(Hinge.FirstNode()), HingeRadius,
                                   layerStructures,
                                   {.Color = GetStructureColor(Context, Hinge),
                                    .IsFilled = true,
                                    .AsSymbol = true,
                                    .Normal = &ViewNormal,
                                    .Item = CreateDummyStructuralElementSide(Hinge)});
    }
    for (const TStructureType Type : PipeTypes) {
        for (const TStructure& Structure : Context.VisibleStructures(Type))
            DrawLineStructure(Context, Structure);
        // Both switches have to be on. The numbers go into layerAboveStructures, so pipes of a
        // later type do not cover them.
        if (Context.Shows(gfStructureMaterialNumbers) && Context.Shows(gfMaterialNumbers))
            DrawMaterialLabels(Context, Type);
    }
    for (const TStructure& Anchor : Context.VisibleStructures(fsFixedAnchor))
        DrawFixedAnchor(Context, Anchor);
}

void DrawFixedAnchor(const TPlotContext& Context, const TStructure& Anchor)
{
    // The direction is passed as the normal of the symbol, which is how the symbol gets the angle
    // of the anchor.
    const TSvkPoint Direction = DirectionOf(Anchor);
    Context.PlotData.AddSymbol(NodePosition2D(Context, Anchor.FirstNode()), symAnchor, layerStructures,
                               {.Color = GetStructureColor(Context, Anchor),
                                .Size = AnchorSize,
                                .Normal = &Direction,
                                .Item = CreateDummyStructuralElementSide(Anchor)});
}

void DrawSelectedStructure2D(const TPlotContext& Context, const TStructure& Structure, TPlotRecLayer Layer,
                             TColor Color)
{
    TPlotData& Scene = Context.PlotData;
    const TStructureType Type = Structure.StructureType();
    const TSvkPoint First = Context.Deformation.GetNodePosition(Structure.FirstNode());
    // The two types with one node have to be sorted out first, because the pipes of the last
    // branch need at least two positions.
    if (Type == fsHingePoint) {
        Scene.AddSelectedCircle(First, HingeRadius, true, Layer, Color, &ViewNormal);
    } else if (Type == fsFixedAnchor) {
        const TSvkPoint Direction = DirectionOf(Structure);
        Scene.AddSymbol(First, symAnchor, Layer,
                        {.Color = Color, .Size = AnchorSize, .IsSelected = true, .Normal = &Direction});
    } else {
        const TStructurePositions At = StructurePositions(Context, Structure, true);
        // The mark of an interface is 2 wide, narrower than the 3 of its own pipe and of the other
        // marks.
        for (int End = 1; End < At.Count(); ++End)
            Scene.AddSelectedPipe(At[End - 1], At[End], Type == fsInterface ? 2 : PipeWidth, Layer, Color);
    }
}
