/*
 * Gathers the nodes that lie on a set of soil faces, gives them averaged normals, and places
 * fixity, node and boundary symbols on them. The constructor fills a list sorted by node index,
 * which Find searches and PlacesOf turns into symbol positions for the drawing functions. Fixities
 * and boundary conditions are stored as node numbers, so these pass through the mesh's FindNode
 * before the lookup. An exploded view changes only what PlacesOf returns, and the callers loop
 * over its result in either case. FindEdgeStressPoints uses the same node set to pick the stress
 * points near the surface.
 */
#include "builders/model3d/SurfaceNodes.h"

#include "builders/drawers/Points.h"
#include "builders/stages/Blocks.h"

#include <unordered_map>

namespace {

constexpr double FixitySize = 1.2;
constexpr double BoundaryNodeSize = 2.0;

// Member pointers let one loop serve the three axes: Numbers selects the list of fixed nodes,
// Component the part of the normal that decides between the three symbols.
constexpr struct TFixityAxis
{
    std::vector<int> TNodeFixities::*Numbers;
    double TSvkPoint::*Component;
    TSymbol Centered, Positive, Negative; // by the side of the node on which the soil is open
} FixityAxes[] = {
    {&TNodeFixities::X, &TSvkPoint::X, symXFixation, symXPFixation, symXNFixation},
    {&TNodeFixities::Y, &TSvkPoint::Y, symYFixation, symYPFixation, symYNFixation},
    {&TNodeFixities::Z, &TSvkPoint::Z, symZFixation, symZPFixation, symZNFixation},
};

// A further kind of boundary needs only a row here, since both the test for visibility and the
// drawing loop run over this table.
constexpr struct
{
    TGeometryFlag Flag;
    std::vector<int> TBoundaryConditions::*Numbers;
    TColorIndex Color;
} BoundaryKinds[] = {
    {gfSeepageBoundary, &TBoundaryConditions::SeepageNodes, clBoundarySeepage},
    {gfClosedBoundary, &TBoundaryConditions::ClosedNodes, clBoundaryClosed},
    {gfHeadBoundary, &TBoundaryConditions::HeadNodes, clBoundaryHead},
};

// A component smaller than RoundOff counts as zero, so rounding noise does not pick a side. For
// the normal (0, 1, 0) the Y axis gives symYPFixation, while X and Z give their centred symbols.
TSymbol FixitySymbol(const TFixityAxis& Axis, const TSvkPoint& Normal)
{
    const double Component = Normal.*Axis.Component;
    return std::abs(Component) < RoundOff ? Axis.Centered : Component > 0 ? Axis.Positive : Axis.Negative;
}

void AddFixity(const TPlotContext& Context, const TSvkPoint& Position, TSymbol Symbol, TPlotRecLayer Layer)
{
    Context.PlotData.AddSymbol(Position, Symbol, Layer,
                               {.Color = Context.Color(clFixations), .Size = FixitySize});
}

void DrawSoilFixities(const TPlotContext& Context, const TSurfaceNodes& Nodes, bool UseConnectivityOffset)
{
    for (const TFixityAxis& Axis : FixityAxes)
        for (int Number : Context.DataModel.Fixities.*Axis.Numbers) {
            // Find gives null when the number has no node or the node is off the surface, so the
            // test below covers both before Data is read.
            const TNodeData* Data = Nodes.Find(Context.Mesh.FindNode(Number));
            if (!Data || !Context.Mesh.IsSoilNode(Data->Node))
                continue;
            // Without an explosion there is one place, with element -1. With one, a node on the
            // border of two clusters gets two symbols, each turned by the normal of its own
            // cluster.
            for (const auto& [Element, Normal] : Nodes.PlacesOf(*Data))
                AddFixity(Context,
                          Context.Deformation.GetSoilNodePosition(Element, Data->Node, UseConnectivityOffset),
                          FixitySymbol(Axis, Normal), layerGeo);
        }
}

void DrawStructureFixities(const TPlotContext& Context, bool UseConnectivityOffset)
{
    // Keyed by node index. emplace keeps the first entry, so a node shared by several visible
    // structures gets one symbol per axis, at its position in the structure that was met first.
    std::unordered_map<int, const TStructure*> StructureAt;
    Context.DataModel.Structures.ForEach([&](const TStructure& Structure) {
        // Only the first NodeCount entries are read, and negative ones are passed over, so that a
        // failed FindNode cannot match an entry in the map.
        if (Context.IsStructureVisible(Structure))
            for (int Node : std::span(Structure.Nodes).first(Structure.NodeCount))
                if (Node >= 0)
                    StructureAt.emplace(Node, &Structure);
    });
    // There is no soil normal to choose a side by here, hence the centred symbol. A fixed node
    // that is on the soil surface as well has also been handled by DrawSoilFixities.
    for (const TFixityAxis& Axis : FixityAxes)
        for (int Number : Context.DataModel.Fixities.*Axis.Numbers)
            if (const auto Found = StructureAt.find(Context.Mesh.FindNode(Number));
                Found != StructureAt.end())
                AddFixity(Context,
                          Context.Deformation.GetStructureNodePosition(*Found->second, Found->first,
                                                                       UseConnectivityOffset),
                          Axis.Centered, layerGeo);
}

// Sums the normal twice: over the whole node and over the cluster of the element. Faces with
// normals (1, 0, 0) and (0, 1, 0) from two clusters leave (1, 1, 0) in Data.Normal and two
// separate entries in the list.
void AddNormal(TNodeData& Data, const TMesh& Mesh, int Element, const TSvkPoint& Normal)
{
    Data.Normal += Normal;
    for (TSoilNodeNormal& Entry : Data.SoilNodeNormalList)
        if (Mesh.ClusterOf(Entry.SoilElem) == Mesh.ClusterOf(Element)) {
            Entry.Normal += Normal;
            return;
        }
    // The first face of a cluster opens its entry, and later faces of that cluster leave SoilElem
    // as it is.
    Data.SoilNodeNormalList.push_back({Element, Normal});
}

} // namespace

TSurfaceNodes::TSurfaceNodes(const TPlotContext& Context, std::span<const TSoilElemSide> Faces)
    : FExplodes(Context.DisplayManager.DoExplode())
{
    const TMesh& Mesh = Context.Mesh;
    const auto ShapeOf = [&](const TSoilElemSide& Face) -> const TShapeData& {
        return *Mesh.Element(Face.Element).SideShapeData(Face.Side);
    };
    constexpr int NotOnSurface = -1;
    // Serves two steps: first it marks the nodes that occur in a face, then it holds their
    // positions in FNodes. This way a node shared by several faces is stored once.
    std::vector<int> IndexOfNode(Mesh.NodeCount(), NotOnSurface);
    for (const TSoilElemSide& Face : Faces)
        for (int Local : ShapeOf(Face).NodeIndices)
            IndexOfNode[Mesh.ElementNodes(Face.Element)[Local]] = 0;
    // Walking the indices upwards leaves FNodes sorted by Node, which the binary search in Find
    // depends on. Faces with the nodes 7, 3 and 9 give 3, 7, 9 at the positions 0, 1, 2.
    for (int Node = 0; Node < Mesh.NodeCount(); ++Node)
        if (IndexOfNode[Node] != NotOnSurface) {
            IndexOfNode[Node] = int(FNodes.size());
            FNodes.push_back({Node, {}});
        }

    for (const TSoilElemSide& Face : Faces) {
        const TShapeData& Shape = ShapeOf(Face);
        const auto Nodes = Mesh.ElementNodes(Face.Element);
        const auto Corner = [&](int Index) {
            return Context.Deformation.GetNodePosition(Nodes[Shape.Faces[0][Index]]);
        };
        // The first triangle of the side supplies the normal for all nodes of that side. It is
        // taken from the deformed positions, so the normals follow the displayed shape.
        const TSvkPoint Normal = TSvkPoint::TriNormal(Corner(0), Corner(1), Corner(2));
        for (int Local : Shape.NodeIndices)
            AddNormal(FNodes[IndexOfNode[Nodes[Local]]], Mesh, Face.Element, Normal);
    }
    // Normalizing has to wait until the faces are summed; done earlier, the faces added later
    // would weigh differently from the first ones.
    for (TNodeData& Data : FNodes) {
        Data.Normal.Normalize();
        for (TSoilNodeNormal& Entry : Data.SoilNodeNormalList)
            Entry.Normal.Normalize();
    }
}

const TNodeData* TSurfaceNodes::Find(int Node) const
{
    // lower_bound stops at the first node that is not smaller, so the index must be compared as
    // well: with nodes 3, 7 and 9, a search for 5 lands on 7 and returns null.
    const auto Found = std::ranges::lower_bound(FNodes, Node, {}, &TNodeData::Node);
    return Found != FNodes.end() && Found->Node == Node ? &*Found : nullptr;
}

QVarLengthArray<TSoilNodeNormal, 1> TSurfaceNodes::PlacesOf(const TNodeData& Node) const
{
    if (FExplodes)
        return Node.SoilNodeNormalList;
    return {TSoilNodeNormal{-1, Node.Normal}};
}

void DrawSoilNodes(const TPlotContext& Context, const TSurfaceNodes& Nodes)
{
    for (const TNodeData& Data : Nodes.All())
        for (const auto& [Element, Normal] : Nodes.PlacesOf(Data))
            DrawSoilNode(Context, Data.Node, Element, Normal);
}

void DrawFixities3D(const TPlotContext& Context, const TSurfaceNodes& Nodes)
{
    const bool UseConnectivityOffset = Context.DisplayManager.IsConnectivityPlot();
    DrawSoilFixities(Context, Nodes, UseConnectivityOffset);
    DrawStructureFixities(Context, UseConnectivityOffset);
    // Rotations do not go through the surface nodes, so the check for a negative index is made
    // here.
    for (int Number : Context.DataModel.Fixities.Rotation)
        if (const int Node = Context.Mesh.FindNode(Number); Node >= 0)
            AddFixity(Context, Context.Deformation.GetNodePosition(Node, UseConnectivityOffset), symRoxFix,
                      layerAboveStructures);
}

bool ShowsBoundaryConditionNodes(const TPlotContext& Context)
{
    return std::ranges::any_of(BoundaryKinds, [&](const auto& Kind) { return Context.Shows(Kind.Flag); });
}

void DrawBoundaryConditionNodes(const TPlotContext& Context, const TSurfaceNodes& Nodes)
{
    for (const auto& Kind : BoundaryKinds) {
        if (!Context.Shows(Kind.Flag))
            continue;
        // The symbol is placed by node index, but its Item carries the node number from the
        // boundary condition.
        for (int Number : Context.DataModel.BoundaryConditions.*Kind.Numbers)
            if (const TNodeData* Data = Nodes.Find(Context.Mesh.FindNode(Number)))
                for (const auto& [Element, Normal] : Nodes.PlacesOf(*Data))
                    Context.PlotData.AddSymbol(Context.Deformation.GetSoilNodePosition(Element, Data->Node),
                                               symPipe, layerGeo,
                                               {.Color = Context.Color(Kind.Color),
                                                .Size = BoundaryNodeSize,
                                                .Normal = &Normal,
                                                .Item = T3DElemSide::Node(Number)});
    }
}

std::vector<TStressPoint> FindEdgeStressPoints(const TPlotContext& Context, const TSurfaceNodes& Nodes)
{
    const TMesh& Mesh = Context.Mesh;
    // The faces that only an explosion opens bring no stress points of their own.
    std::vector<bool> IsEdgeNode(Mesh.NodeCount());
    // All nodes of an element with an outer face are tested, not just those of the face. A node
    // must also occur in Nodes to be marked.
    for (const TSoilElemSide& Face : FindOuterFaces(Context, {}))
        for (int Node : Mesh.ElementNodes(Face.Element))
            IsEdgeNode[Node] = IsEdgeNode[Node] || Nodes.Find(Node);

    // Handles the elements from First up to but not including End. It appends to the Part it is
    // given and only reads what it captures, so blocks do not touch one another's points.
    const auto Fill = [&](std::vector<TStressPoint>& Part, int First, int End) {
        for (int Element = First; Element < End; ++Element) {
            if (!Context.IsElementShown(Element))
                continue;
            // Several nodes of an element can lead to the same stress point. Searching from here
            // on finds those repeats without going through the points of earlier elements.
            const auto FirstOfElement = std::ssize(Part);
            for (int Node : Mesh.ElementNodes(Element)) {
                if (!IsEdgeNode[Node])
                    continue;
                // The result can be empty, which the test below filters out.
                const TStressPoint Point = Mesh.Element(Element).StressPointForNode(Mesh.Node(Node));
                if (Point && std::find(Part.begin() + FirstOfElement, Part.end(), Point) == Part.end())
                    Part.push_back(Point);
            }
        }
    };
    std::vector<TStressPoint> Points;
    for (const auto& Part : FillBlocks(Mesh.ElementCount(), std::vector<TStressPoint>(), Fill))
        Points.insert(Points.end(), Part.begin(), Part.end());
    return Points;
}
