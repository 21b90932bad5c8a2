/*
 * Adds the symbols of a structures view to the scene: nodes or their value labels, stress points,
 * plastic points, fixities and local axes. The plot decides which structures take part and where
 * their nodes stand; nothing is kept between calls. Nodes and fixities go through CollectNodes,
 * which merges the elements into one map, so that a shared node is drawn once. Labels and stress
 * points run over the elements instead, because their values belong to an element. Axes are drawn
 * per stretch of equal direction in 2D and per small group in 3D.
 */
#include "builders/structures/StructurePoints.h"

#include "builders/drawers/Points.h"
#include "builders/glyphs/ResultGlyphs.h"
#include "builders/glyphs/ShownNodes.h"
#include "builders/model2d/Points2D.h"
#include "model/structures/LocalAxes.h"

#include <map>

namespace {

constexpr double NodeSize = 1, FixitySize = 1.2;

// What the elements that share a node have in common: one place, and a normal that is not of unit
// length until DrawViewNodes normalizes it.
struct TNodeData
{
    TSvkPoint Position;
    TSvkPoint Normal{}; // the sum over its elements
};

// By index. In 3D, those of disabled structures too.
std::map<int, TNodeData> CollectNodes(const TStructurePlot& Plot, bool WithSecondSides)
{
    std::map<int, TNodeData> Nodes;
    for (const TStructure& Structure : Plot.VisibleStructures()) {
        if (!Plot.Is3D && !Structure.Enabled)
            continue;
        const auto Add = [&](int Node, const TSvkPoint& Normal) {
            // The first element to name a node fixes its position; later ones only add their
            // normal. Elements with normals (1, 0, 0) and (0, 1, 0) give the sum (1, 1, 0), which
            // is later drawn as about (0.71, 0.71, 0).
            Nodes.try_emplace(Node, TNodeData{Plot.NodePosition(Structure, Node)}).first->second.Normal +=
                Normal;
        };
        for (int Local = 0; Local < Structure.NodeCount; ++Local) {
            Add(Structure.Nodes[Local], Structure.LocalCoords.Axis3);
            // The second side of an interface faces the other way, hence the minus sign. Where
            // both sides are the same node it must be left out, or the two normals would cancel to
            // zero.
            if (WithSecondSides && Structure.StructureType() == fsInterface &&
                Structure.NodeW(Local) != Structure.Nodes[Local])
                Add(Structure.NodeW(Local), -Structure.LocalCoords.Axis3);
        }
    }
    return Nodes;
}

// A node has one label per element: forces may jump there.
void DrawNodeLabels(const TStructurePlot& Plot)
{
    const TPlotContext& Context = Plot.Context;
    const TResultQuery Quantity = Context.DisplayedQuantity();
    for (const TStructure& Structure : Plot.StructuresWithResults())
        for (int Local = 0; Local < Structure.NodeCount; ++Local) {
            const int Node = Structure.Nodes[Local];
            if (!Context.PassesFilter(Context.Mesh.Node(Node)))
                continue;
            const double Value = Quantity.Value(TResultEntity::StructureNode(Structure.GlobalID, Local));
            // The label number is the node index plus one. Two elements that share a node each add
            // a label at it, with their own value and, in 3D, their own normal.
            Context.PlotData.AddNode(
                Plot.NodePosition(Structure, Node), Node + 1, NodeSize, Context.Color(clNodes), false,
                Plot.Is3D ? Structure.LocalCoords.Axis3 : TSvkPoint::UnitY(), LabelOf(Context, Value));
        }
}

// Elements whose axes agree.
using TStretch = std::vector<const TStructure*>;

// An interface may turn around corners and around the toe of a wall.
std::vector<TStretch> StretchesWithOneDirection(const TStructurePlot& Plot)
{
    std::vector<TStretch> Stretches;
    for (const TStructure& Structure : Plot.StructuresWithResults()) {
        // Comparing with the first element is enough, since each member was admitted by agreeing
        // with it. Stretch[0] exists because a new stretch gets its element in the same statement
        // that creates it.
        const auto Found = std::ranges::find_if(Stretches, [&](const TStretch& Stretch) {
            return Stretch[0]->CurvedGroup == Structure.CurvedGroup && ShareAxes(*Stretch[0], Structure);
        });
        (Found == Stretches.end() ? Stretches.emplace_back() : *Found).push_back(&Structure);
    }
    return Stretches;
}

// On the element in the middle: that of an arc lies beside its mean.
void DrawAxesAmid(const TStructurePlot& Plot, const TStretch& Stretch)
{
    const auto MiddleOf = [&](const TStructure* Element) {
        // The node at half the count stands for the element: index 1 of three nodes, index 2 of
        // five.
        return Plot.NodePosition(*Element, Element->Nodes[Element->NodeCount / 2]);
    };
    // The mean only serves to choose an element. With element middles at x = 1, 3 and 8 the mean
    // is 4, so the axes are drawn at 3, which lies on the structure.
    TSvkPoint Mean;
    for (const TStructure* Element : Stretch)
        Mean += 1. / double(Stretch.size()) * MiddleOf(Element);
    const TStructure* Middle = std::ranges::min(
        Stretch, {}, [&](const TStructure* Element) { return TSvkPoint::Distance(MiddleOf(Element), Mean); });
    DrawLocalAxes(Plot.Context, MiddleOf(Middle),
                  LocalAxesAtNode(*Middle, Plot.Context.Mesh, Middle->NodeCount / 2));
}

// How far the mesh has moved them, on average.
TSvkPoint MovementOf(const TStretch& Structures, const TMesh& Mesh)
{
    TSvkPoint Sum;
    int Count = 0;
    // Nodes are counted per element, so one shared by two elements weighs double: two elements of
    // three nodes give a count of 6. There must be at least one node, because the sum is divided
    // by that count.
    for (const TStructure* Structure : Structures)
        for (int Local = 0; Local < Structure->NodeCount; ++Local, ++Count)
            Sum += Mesh.UpdatedCoords()[Structure->Nodes[Local]] - Mesh.Coords()[Structure->Nodes[Local]];
    return 1. / Count * Sum;
}

} // namespace

void DrawViewNodes(const TStructurePlot& Plot)
{
    const TPlotContext& Context = Plot.Context;
    if (Context.DisplayManager.PlotType() == ptNodeLabels)
        return DrawNodeLabels(Plot);
    if (!IsAnyVisible(Context, TEntityKind::Node))
        return;
    // The second sides of interfaces are collected in 3D only. Visibility is tested per node here,
    // after the map has gathered the normals of all elements around it.
    for (const auto& [Node, Data] : CollectNodes(Plot, Plot.Is3D))
        if (Context.IsVisible(Context.Mesh.Node(Node)))
            Context.PlotData.AddNode(Data.Position, Node + 1, NodeSize, Context.Color(clNodes),
                                     Context.Shows(gfNodeNumbers), Data.Normal.Normalized());
}

void DrawViewStressPoints(const TStructurePlot& Plot)
{
    const TPlotContext& Context = Plot.Context;
    const TColor Plain = Context.Color(clStressPoint3D);
    const TStressPointDrawer Drawer(Context, Plain);
    const TResultQuery Quantity = Context.DisplayedQuantity();
    const bool IsColored = Context.DisplayManager.PlotType() == ptStressPointColoring;
    for (const TStructure& Structure : Plot.VisibleStructures())
        for (int Local = 0; Local < Structure.NrStressPoints(); ++Local) {
            const TStructureStressPoint Point(Context.Mesh, Context.DataModel.Structures, Structure, Local);
            // Without colouring, the points of disabled structures are not drawn at all. With it,
            // they are drawn if they pass the filter, but get NAN for a value, so that no stored
            // result is read for them.
            if (!IsColored && Structure.Enabled)
                Drawer.DrawStressPoint(Point);
            else if (IsColored && Context.PassesFilter(Point)) {
                const double Value =
                    Structure.Enabled
                        ? Quantity.Value(TResultEntity::StructureStressPoint(Structure.GlobalID, Local))
                        : NAN;
                Context.PlotData.AddStressPoint(Point.Coord(true), Point.GlobalID(), StressPointSize,
                                                Context.Legend.GetValueColor(Value, Plain),
                                                Context.Shows(gfStressPointNumbers));
            }
        }
}

void DrawViewPlasticPoints2D(const TStructurePlot& Plot)
{
    for (const TStructure& Structure : Plot.VisibleStructures())
        if (Structure.StructureType() == fsInterface)
            DrawInterfacePlasticPoints2D(Plot.Context, Structure, Plot.Positions(Structure));
}

void DrawViewFixities(const TStructurePlot& Plot)
{
    const TPlotContext& Context = Plot.Context;
    if (!Context.Shows(gfFixities))
        return;
    // Second sides are left out here. A fixity is drawn only if its node is in this map, which
    // keeps those elsewhere in the model out of the view.
    const std::map<int, TNodeData> Nodes = CollectNodes(Plot, false);
    const auto Draw = [&](const std::vector<int>& Numbers, TSymbol Symbol) {
        for (const int Number : Numbers)
            if (const auto Found = Nodes.find(Context.Mesh.FindNode(Number)); Found != Nodes.end())
                Context.PlotData.AddSymbol(Found->second.Position, Symbol, layerGeo,
                                           {.Color = Context.Color(clFixations), .Size = FixitySize});
    };
    const TNodeFixities& Fixities = Context.DataModel.Fixities;
    // A node that is fixed in several ways gets one symbol for each, all at the same position. The
    // third list is that of Z in 3D and of rotation in 2D.
    Draw(Fixities.X, symXFixation);
    Draw(Fixities.Y, symYFixation);
    Draw(Plot.Is3D ? Fixities.Z : Fixities.Rotation, Plot.Is3D ? symZFixation : symRoxFix);
}

void DrawViewLocalAxes(const TStructurePlot& Plot)
{
    const TDisplayManager& Display = Plot.Context.DisplayManager;
    const bool RefersToAxes = Display.IsLinearMoment() || Display.IsPlaneMoment() || Display.IsForce() ||
                              Display.IsStress() || Display.IsLinearForce() || Display.IsLocalDisplacement();
    if (!Plot.Context.Shows(gfStructureAxes) || !(Plot.Is3D || RefersToAxes))
        return;
    if (!Plot.Is3D) {
        for (const TStretch& Stretch : StretchesWithOneDirection(Plot))
            DrawAxesAmid(Plot, Stretch);
        return;
    }
    // The first element of a small group lends its axes to the whole group. Their location is
    // shifted by the mean movement of the group's nodes, so that they follow an updated mesh:
    // movements of 0.2 and 0.4 shift it by 0.3.
    std::map<int, TStretch> Groups;
    for (const TStructure& Structure : Plot.StructuresWithResults())
        Groups[Structure.SmallGroup].push_back(&Structure);
    for (const TStretch& Group : Groups | std::views::values) {
        const TStructureCoordSystem& Axes = Group[0]->LocalCoords;
        DrawLocalAxes(Plot.Context, Axes.Location + MovementOf(Group, Plot.Context.Mesh), Axes);
    }
}
