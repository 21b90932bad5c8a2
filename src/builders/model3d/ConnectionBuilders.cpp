/*
 * Draws the connections between structures: the joined nodes, pipes along the edge of connected
 * plates, and arrows and rings for the freedom of each axis. DrawStructureConnections gets a
 * builder for one connection at a time, and AddPlotData checks the node pairs before it calls the
 * builder's Draw. Each Draw works out three axes in its own way and hands them to DrawSymbols.
 * Code in a Draw may rely on having at least one pair, all with valid nodes.
 */
#include "builders/model3d/ConnectionBuilders.h"

#include "core/math/Math3D.h"

#include <numbers>

namespace {

// Of arrows, and the radius of rings. The renderer multiplies it by the symbol size, which follows the model.
constexpr double SymbolLength = 0.25;
constexpr double SymbolLineWidth = 2.6;
// The arc runs from 22.5 to 67.5 degrees, the middle half of a quarter turn, so it stays clear of
// the two axes that span it.
constexpr double TorusStart = std::numbers::pi / 8, TorusStop = 3 * std::numbers::pi / 8;
constexpr double NodeSize = 1.1;
// A little thicker than a beam, and the leading pipe thicker than the slave: the thickest shows.
constexpr double LeadingPipeWidth = 2.55, SlavePipeWidth = 2.525;
// Nodes no farther apart than this count as lying in the same place.
constexpr double MinSlaveDistance = 1e-12;

// A plate lists its nodes around its outline; the edge that closes the outline starts at this one.
constexpr int LastPlateCorner = 4;

} // namespace

std::unique_ptr<TConnectionBuilder> TConnectionBuilder::GetBuilder(const TPlotContext& Context,
                                                                   const TStructure& Connection)
{
    if (Connection.Class == scBeamPlateConnection)
        return std::make_unique<TConnectionBeamPlateBuilder>(Context, Connection);
    if (Connection.Class == scPlatePlateConnection)
        return std::make_unique<TConnectionPlatePlateBuilder>(Context, Connection);
    // Other classes have no builder, so the caller has to test the result.
    return nullptr;
}

void TConnectionBuilder::AddPlotData() const
{
    const auto HasNodes = [](const TConnectionNodePair& Pair) {
        return Pair.LeadingNode >= 0 && Pair.SlaveNode >= 0;
    };
    // The test for an empty list is needed because all_of is true for one, and the beam builder
    // takes the first pair. A single pair without a node suppresses the whole connection.
    if (FContext.IsVisible(FStructure) && !NodePairs().empty() && std::ranges::all_of(NodePairs(), HasNodes))
        Draw();
}

std::span<const TConnectionNodePair> TConnectionBuilder::NodePairs() const
{
    // The grouped edges keep pointers into this list, so it must not change while the connection
    // is drawn.
    return FStructure.Get<TConnectionFacts>().NodePairs;
}

TSvkPoint TConnectionBuilder::Position(int Structure, int Node) const
{
    const TStructure* Found = FContext.DataModel.Structures.Find(Structure);
    // If the structure is not found, the position of the node alone is used, so a pair still gets
    // a place.
    return Found ? FContext.Deformation.GetStructureNodePosition(*Found, Node, true)
                 : FContext.Deformation.GetNodePosition(Node, true);
}

std::optional<TColor> TConnectionBuilder::AxisColor(const TConnectionAxis& Axis, int Index) const
{
    // Index 0, 1 or 2 selects one of three successive colours from clAxes1 on. Whatever is not
    // cfFree is treated as fixed.
    if (Axis.Freedom == cfFree)
        return FContext.Color(TColorIndex(clAxes1 + Index));
    // Without a colour DrawSymbols leaves the axis out.
    return FSkipsFixedAxes ? std::nullopt : std::optional(FContext.Color(clInactiveStructure));
}

void TConnectionBuilder::DrawSymbols(const TConnectionNodePair& Pair, TAxes Axes) const
{
    TPlotData& Scene = FContext.PlotData;
    const TSvkPoint Anchor = Position(Pair.LeadingStructure, Pair.LeadingNode);
    const bool HasNumbers = FContext.Shows(gfNodeNumbers);
    // Nodes are indices from 0, but their numbers count from 1, so node 0 is labelled 1.
    Scene.AddNode(Anchor, Pair.LeadingNode + 1, NodeSize, FContext.Color(clConnectionLeading), HasNumbers,
                  TSvkPoint::UnitX());
    Scene.AddNode(Position(Pair.SlaveStructure, Pair.SlaveNode), Pair.SlaveNode + 1, NodeSize,
                  FContext.Color(clConnectionSlave), HasNumbers, -TSvkPoint::UnitZ());
    if (!FContext.Shows(gfHinge))
        return;

    // The axes may have any length other than zero: Along, for example, is as long as a piece of
    // the mesh. Without this step the arrows would grow with it. Axes is a copy, so the caller's
    // vectors stay as they are.
    for (TSvkPoint& Axis : Axes)
        Axis.Normalize();
    for (int Index = 0; Index < 3; ++Index) {
        if (const auto Color = AxisColor(Pair.Translation[Index], Index)) {
            TPlotRecArrow& Arrow =
                Scene.AddArrow(Anchor, Anchor + SymbolLength * Axes[Index], layerAboveStructures,
                               {.Color = *Color, .Width = SymbolLineWidth});
            Arrow.UseSymbolSize = true;
            Arrow.IndependentRadius = true;
        }
        if (const auto Color = AxisColor(Pair.Rotation[Index], Index)) {
            // The ring of an axis lies in the plane of the other two. For index 2 these are (2 +
            // 1) % 3 = 0 and (2 + 2) % 3 = 1.
            auto& Torus =
                Scene.AddTorusWithArrow(Anchor, Axes[(Index + 1) % 3], Axes[(Index + 2) % 3], Axes[Index],
                                        SymbolLength, SymbolLineWidth, TorusStart, TorusStop);
            Torus.UseSymbolSize = true;
            Torus.Color = *Color;
        }
    }
}

void TConnectionBeamPlateBuilder::Draw() const
{
    const TConnectionNodePair& Pair = NodePairs().front();
    const TStructure* Beam = FContext.DataModel.Structures.Find(Pair.LeadingStructure);
    // The beam has to be connected at one of its ends and have a second node, or there is no
    // single direction into it. Otherwise nothing is drawn, not even the nodes.
    if (!Beam || Beam->NodeCount < 2 ||
        (Pair.LeadingNode != Beam->FirstNode() && Pair.LeadingNode != Beam->LastNode()))
        return;
    // At the first node the neighbour is local node 1. At the last node of a beam with 3 nodes it
    // is 3 - 2 = 1 as well.
    const int Neighbor = Beam->Nodes[Pair.LeadingNode == Beam->FirstNode() ? 1 : Beam->NodeCount - 2];
    // This points from the connected end into the beam, as it is drawn with its deformation.
    const TSvkPoint Along = Position(Beam->GlobalID, Neighbor) - Position(Beam->GlobalID, Pair.LeadingNode);
    const TStructureCoordSystem& Local = FStructure.LocalCoords;
    TAxes Axes{Local.Axis1, Local.Axis2, Local.Axis3};
    // All three axes go through the same transformation, given by Axis1 and Along, so they turn
    // together with the drawn beam.
    for (TSvkPoint& Axis : Axes)
        Axis = TMath3D::TransformVec(Axis, Local.Axis1, Along);
    DrawSymbols(Pair, Axes);
}

std::map<int, TConnectionPlatePlateBuilder::TEdge>
TConnectionPlatePlateBuilder::GroupConnectionNodePairsByPlate() const
{
    const TStructureList& Structures = FContext.DataModel.Structures;
    std::map<int, TEdge> Edges;
    // Several pairs may share a leading node, so a plain map would lose some of them.
    std::multimap<int, const TConnectionNodePair*> PairsAtNode;
    for (const TConnectionNodePair& Pair : NodePairs()) {
        PairsAtNode.emplace(Pair.LeadingNode, &Pair);
        // This only creates an empty edge; the pairs follow below. Plates that are not found get
        // no entry, so the lookups by these keys do not give null.
        if (Structures.Find(Pair.LeadingStructure))
            Edges[Pair.LeadingStructure];
    }
    for (auto& [ID, Edge] : Edges) {
        const TStructure& Plate = *Structures.Find(ID);
        // Going through the nodes of the plate puts the pairs in order along its outline, however
        // the connection lists them. A pair at a node that two plates share goes into the edges of
        // both.
        for (int Node : std::span(Plate.Nodes).first(Plate.NodeCount))
            for (auto [Pair, End] = PairsAtNode.equal_range(Node); Pair != End; ++Pair)
                Edge.push_back(Pair->second);
        // The closing edge of a plate with local nodes 0 to 5 is found as 0, 4, 5. Its second node
        // is corner 4, so the first pair moves to the end and gives 4, 5, 0, the order along the
        // edge. On the edge 0, 1, 2 the second node is 1 and nothing moves.
        if (Edge.size() > 1 && Plate.LocalNodeIndex(Edge[1]->LeadingNode) == LastPlateCorner)
            std::ranges::rotate(Edge, Edge.begin() + 1);
    }
    // A single pair gives no direction along an edge, and the size() - 2 in DrawEdgeSymbols would
    // wrap around for it.
    std::erase_if(Edges, [](const auto& Entry) { return Entry.second.size() < 2; });
    return Edges;
}

void TConnectionPlatePlateBuilder::Draw() const
{
    for (const auto& [Plate, Edge] : GroupConnectionNodePairsByPlate()) {
        DrawPipes(Edge);
        DrawEdgeSymbols(*FContext.DataModel.Structures.Find(Plate), Edge);
    }
}

void TConnectionPlatePlateBuilder::DrawPipes(const TEdge& Edge) const
{
    const auto Leading = [&](std::size_t Index) {
        return Position(Edge[Index]->LeadingStructure, Edge[Index]->LeadingNode);
    };
    const auto Slave = [&](std::size_t Index) {
        return Position(Edge[Index]->SlaveStructure, Edge[Index]->SlaveNode);
    };
    const auto IsApart = [&](std::size_t Index) {
        return TSvkPoint::Distance(Leading(Index), Slave(Index)) > MinSlaveDistance;
    };
    for (std::size_t Index = 0; Index + 1 < Edge.size(); ++Index) {
        FContext.PlotData.AddPipe(Leading(Index), Leading(Index + 1), layerAboveStructures,
                                  {.Color = FContext.Color(clConnectionLeading), .Width = LeadingPipeWidth});
        // The slave pipe is left out only if both of its ends coincide with the leading ones,
        // where the thicker leading pipe would hide it.
        if (IsApart(Index) || IsApart(Index + 1))
            FContext.PlotData.AddPipe(Slave(Index), Slave(Index + 1), layerAboveStructures,
                                      {.Color = FContext.Color(clConnectionSlave), .Width = SlavePipeWidth});
    }
}

void TConnectionPlatePlateBuilder::DrawEdgeSymbols(const TStructure& Plate, const TEdge& Edge) const
{
    const std::size_t Middle = Edge.size() / 2;
    // The segment starts at the middle pair if another one follows. Of 3 pairs the middle is 1 and
    // the segment runs from 1 to 2; of 2 pairs the middle is also 1, but the segment has to start
    // at 0.
    const std::size_t From = std::min(Middle, Edge.size() - 2);
    const TSvkPoint Along = Position(Plate.GlobalID, Edge[From + 1]->LeadingNode) -
                            Position(Plate.GlobalID, Edge[From]->LeadingNode);
    const TSvkPoint Normal =
        FContext.Deformation.GetDeformedPlateNodeNormal(Plate, Edge[Middle]->LeadingNode);
    // The cross product is perpendicular to both the edge and the normal, so it completes the
    // system. DrawSymbols brings the three to unit length.
    DrawSymbols(*Edge[Middle], {Along, TSvkPoint::CrossProd(Normal, Along), Normal});
}

void DrawStructureConnections(const TPlotContext& Context)
{
    // Connections are listed among the hinge points, so the loop also meets items for which there
    // is no builder.
    for (const TStructure& Connection : Context.DataModel.Structures.Items(fsHingePoint))
        if (const auto Builder = TConnectionBuilder::GetBuilder(Context, Connection))
            Builder->AddPlotData();
}
