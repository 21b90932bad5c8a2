/*
 * Makes the soil mesh of a sample from its drawn clusters, structures and water levels. MeshSoil
 * checks the wanted element type and sets it, since both ways of meshing read it from the mesh. A
 * 2D section is triangulated directly; for 3D the plan is triangulated and extruded through layers
 * into wedges or tetrahedra. OutlineOf supplies the lines that element edges must follow, so that
 * clusters and structures end at element borders. Nodes may then be renumbered at random, and
 * Finish comes last.
 */
#include "samples/mesh/SoilMesh.h"

#include "core/tasks/Tasks.h"
#include "samples/Lining.h"
#include "samples/mesh/Triangulation.h"

#include <algorithm>
#include <numeric>
#include <random>

namespace {

// The section of a 2D sample, or the plan (X and B) of a 3D one.
TMeshOutline OutlineOf(const TSampleModel& Model)
{
    // In 3D the plan's Y is the model's Z; heights are dropped here and come back with the layers.
    const auto Flat = [&](const TSvkPoint& P) { return TSvkPoint{P.X, Model.Is3D() ? P.Z : P.Y, 0}; };
    TMeshOutline Result{.Min = Flat({0, -Model.Depth, 0}),
                        .Max = Flat({Model.Width, 0, Model.Breadth}),
                        .CircleCenter = Model.TunnelCenter,
                        .CircleRadius = Model.TunnelRadius,
                        .IsHalfCircle = Model.TunnelRadius > 0};
    // If A and C agree in X or Y, as for a vertical wall seen from above, this shrinks to a line
    // there and back and two single points.
    const auto Rectangle = [](const TSvkPoint& A, const TSvkPoint& C) {
        const TSvkPoint B{C.X, A.Y, 0}, D{A.X, C.Y, 0};
        return std::vector<TMeshLine>{{A, B}, {B, C}, {C, D}, {D, A}};
    };
    const auto Append = [](std::vector<TMeshLine>& Lines, const std::vector<TMeshLine>& More) {
        Lines.insert(Lines.end(), More.begin(), More.end());
    };
    for (const TDrawnCluster& Cluster : Model.Clusters) {
        // The outline has room for one circle, so a round cluster replaces the tunnel's center and
        // radius.
        if (Cluster.IsRound) {
            Result.CircleCenter = Flat(Cluster.Axis());
            Result.CircleRadius = Cluster.Radius();
        }
        for (std::size_t Index = 0; !Cluster.IsRound && Index < Cluster.Outline.size(); ++Index) {
            TSvkPoint From = Cluster.Outline[Index],
                      To = Cluster.Outline[(Index + 1) % Cluster.Outline.size()];
            // Edges reaching above the tunnel's center are left to the circle. The margin keeps
            // those that lie level with the center.
            if (Cluster.IsTunnel && std::max(From.Y, To.Y) > Model.TunnelCenter.Y + 1e-6)
                continue; // the arch
            // In 3D an edge of the section sweeps a rectangle in the plan, from FromB to ToB.
            From.Z = Cluster.FromB;
            To.Z = Cluster.ToB;
            Append(Result.Lines, Model.Is3D() ? Rectangle(Flat(From), Flat(To))
                                              : std::vector<TMeshLine>{{Flat(From), Flat(To)}});
        }
    }
    std::vector<TMeshLine> Refined;
    for (const TDrawnStructure& Structure : Model.Structures) {
        const TSvkPoint From = Flat(Structure.From), To = Flat(Structure.To);
        // The lining lies on the circle already, and these piles cross the elements wherever they
        // happen to be.
        if (Structure.IsRing || Structure.Type == fsEmbeddedPile || Structure.Type == fsVolumePile)
            continue;
        std::vector<TMeshLine> Lines{{From, To}};
        // An anchor needs nodes at its two ends but none between them, hence two lines without
        // length.
        if (Structure.Type == fsNodeToNodeAnchor)
            Lines = {{From, From}, {To, To}};
        else if (Structure.IsSurface())
            Lines = Rectangle(From, To);
        Append(Result.Lines, Lines);
        if (Structure.RefinesMesh)
            Append(Refined, Lines);
    }
    if (!Model.Is3D())
        for (const TDrawnBoundary& Boundary : Model.Boundaries)
            Result.Lines.push_back({Boundary.From, Boundary.To});
    else // tetrahedra and wedges can't show a bend in the water level inside them
        for (const TSamplePhase& Phase : Model.Phases)
            if (Phase.Water.Left != Phase.Water.Right)
                for (const double X : {Phase.Water.From, Phase.Water.To})
                    Result.Lines.push_back({{X, 0, 0}, {X, Model.Breadth, 0}});
    // Refined is captured by copy because it ends with this function. Model is captured by
    // reference and must outlive the outline.
    Result.SizeAt = [&Model, Refined](const TSvkPoint& P) {
        double Distance = Model.TunnelRadius > 0 ? DistanceToLining(Model, P) : Model.Width;
        for (const TMeshLine& Line : Refined)
            Distance = std::min(Distance, Line.DistanceTo(P));
        // 1 on a refined line or the lining, 2 at a distance of 5, and no more than 3.5 from 12.5
        // on.
        return 1 + std::min(Distance / 5, 2.5);
    };
    return Result;
}

TSvkPoint CenterOf(const TPlaneMesh& Plane, std::size_t FirstNode)
{
    // Corners come first in a triangle, so middle nodes play no part. Nodes must still be counted
    // from 0.
    const auto Corner = [&](int Index) { return Plane.Coords[Plane.Nodes[FirstNode + Index]]; };
    return 1. / 3 * (Corner(0) + Corner(1) + Corner(2));
}

void MeshSection(const TSampleModel& Model, std::int64_t NodeCount, TMesh& Mesh)
{
    const int PerElement = Mesh.ElementType().NrNodes;
    // Nodes per corner of the triangulation, which has about three edges and two triangles for
    // each corner. Six-node triangles add one node per edge: 1 + 3 = 4. Those of 15 nodes add
    // three per edge and three inside: 1 + 9 + 6 = 16. So 8000 nodes of the latter ask for 500
    // corners.
    const int PerCorner = PerElement == 3 ? 1 : PerElement == 6 ? 4 : 16;
    TPlaneMesh Plane =
        Triangulate(OutlineOf(Model), int(std::max<std::int64_t>(NodeCount / PerCorner, 130)), PerElement);
    std::vector<std::int32_t> Clusters;
    for (std::size_t First = 0; First < Plane.Nodes.size(); First += PerElement)
        Clusters.push_back(Model.ClusterAt(CenterOf(Plane, First)));
    // SetElements takes numbers from 1. CenterOf needs them from 0, so the clusters are found
    // first.
    for (std::int32_t& Node : Plane.Nodes)
        ++Node;
    Mesh.SetNodes(std::move(Plane.Coords));
    Mesh.SetElements(Plane.Nodes, std::move(Clusters));
}

// A plan of six-node triangles, extruded. A node's slot is its plan node and its half level: even half levels
// lie between two layers, odd ones inside a layer. Slots that no element uses get no node.
class TExtrusion
{
public:
    TExtrusion(const TSampleModel& Model, std::int64_t NodeCount, const TElementTraits& Type)
        : FModel(Model), FType(Type)
    {
        constexpr double MinCorners = 70, MinLayers = 6;
        // Nodes per plan corner and layer. For ten-node tetrahedra: the corner itself, an upright
        // edge, three level edges and three diagonals make 8. Wedges have no diagonals and no
        // nodes in the middle of their sides: 1 + 1 + 3 = 5.
        const double PerCorner = Type.NrNodes == 4 ? 1 : Type.NrNodes == 10 ? 8 : 5;
        // The cube root spreads the nodes over three directions: eight times the nodes double the
        // layers and the corners along a line. It is at least 1, which gives 2 + 1 + 1 + 2 = 6
        // layers, as MinLayers has it.
        const double Fineness =
            std::max(1., std::cbrt(double(NodeCount) / (PerCorner * MinCorners * MinLayers)));
        // From the bottom: the levels that clusters and structures need, and the layers up to each.
        constexpr std::pair<double, double> Zones[] = {{-12, 1.6}, {-8, 1.1}, {-4, 1.3}, {0, 2}};
        // The depth must be more than 12, the first top below, or the levels would not rise.
        FLevels = {{-Model.Depth, 0}};
        for (const auto& [Top, Share] : Zones) {
            const double Bottom = FLevels.back().Height;
            const int Count = int(std::lround(Share * Fineness));
            for (int Layer = 1; Layer <= Count; ++Layer) {
                const double Along = double(Layer) / Count;
                // The top of a zone stays flat, because clusters and structures end there.
                const bool IsUneven = Layer < Count && Type.Family == efTetrahedron;
                // Layers get thinner towards the top of a zone: two layers between -12 and -8 meet
                // at -9.8. The thinnest still has about 0.8 of the mean thickness, more than the
                // 0.45 over which nodes scatter, so levels can't cross.
                FLevels.push_back({std::lerp(Bottom, Top, Along + 0.2 * Along * (1 - Along)),
                                   IsUneven ? 0.45 * (Top - Bottom) / Count : 0});
            }
        }
        // Ten-node tetrahedra have 4 nodes per corner at a level and 4 between two levels, so 8 *
        // (levels - 0.5) together.
        const double Corners = double(NodeCount) / (PerCorner * (double(FLevels.size()) - 0.5));
        // Six nodes even for four-node tetrahedra, since FEnds and the slots count on middle nodes
        // in the plan.
        FPlan = Triangulate(OutlineOf(Model), int(std::max(Corners, MinCorners)), 6);
        FEnds.resize(FPlan.Coords.size());
        for (std::size_t First = 0; First < FPlan.Nodes.size(); First += 6)
            for (int Corner = 0; Corner < 3; ++Corner) {
                const int From = FPlan.Nodes[First + Corner], To = FPlan.Nodes[First + (Corner + 1) % 3];
                FEnds[From] = {From, From};
                // Neighbouring triangles may write the two ends in opposite order. PositionOf
                // sorts them by rank, so it makes no difference.
                FEnds[FPlan.Nodes[First + 3 + Corner]] = {From, To};
            }
    }

    void Fill(TMesh& Mesh) const
    {
        const std::int64_t Triangles = std::ssize(FPlan.Nodes) / 6,
                           PerPrism = FType.Family == efWedge ? 1 : 3;
        const std::int64_t Prisms = Triangles * (std::ssize(FLevels) - 1);
        // Sized beforehand, so that parallel blocks write to separate ranges and need no lock.
        std::vector<std::int32_t> Nodes(Prisms * PerPrism * FType.NrNodes), Clusters(Prisms * PerPrism);
        ParallelFor(Prisms, [&](std::int64_t First, std::int64_t End) {
            for (std::int64_t Prism = First; Prism < End; ++Prism) {
                // Prisms go layer by layer from the bottom: with 200 triangles, prism 450 is
                // triangle 50 in layer 2.
                const int Layer = int(Prism / Triangles);
                const std::size_t FirstNode = 6 * (Prism % Triangles);
                const TSvkPoint Center = CenterOf(FPlan, FirstNode);
                const double Height = (FLevels[Layer].Height + FLevels[Layer + 1].Height) / 2;
                // One cluster for the whole prism, so its three tetrahedra can't fall on two sides
                // of a border.
                std::fill_n(&Clusters[Prism * PerPrism], PerPrism,
                            FModel.ClusterAt({Center.X, Height, Center.Y}));
                std::int32_t* Slots = &Nodes[Prism * PerPrism * FType.NrNodes];
                if (FType.Family == efWedge)
                    MakeWedge(&FPlan.Nodes[FirstNode], Layer, Slots);
                else
                    MakeTetrahedra(&FPlan.Nodes[FirstNode], Layer, Slots);
            }
        });

        // Half levels lie at the levels and between them: 13 levels make 25. First a mark for used
        // slots, then their numbers from 1.
        std::vector<std::int32_t> Numbers(FPlan.Coords.size() * (2 * FLevels.size() - 1));
        for (const int Slot : Nodes)
            Numbers[Slot] = 1;
        std::vector<TSvkPoint> Coords;
        for (std::size_t Slot = 0; Slot < Numbers.size(); ++Slot)
            if (Numbers[Slot] != 0) {
                Coords.push_back(PositionOf(Slot));
                Numbers[Slot] = std::int32_t(Coords.size());
            }
        for (std::int32_t& Node : Nodes)
            Node = Numbers[Node];
        Mesh.SetNodes(std::move(Coords));
        Mesh.SetElements(Nodes, std::move(Clusters));
    }

private:
    struct TLevel
    {
        double Height;
        double Unevenness; // the range in which its nodes scatter
    };
    struct TCorner
    {
        int Local; // of the plan's triangle
        int Level;
    };

    // The diagonal of a prism's side rises from the plan node of lower rank to that of higher rank.
    static double RankOf(int PlanNode, int Layer) { return Scatter(PlanNode, 1000 + Layer); }
    double HeightAt(int PlanCorner, int Level) const
    {
        // Depends on the plan corner and the level alone, so neighbouring prisms agree on the
        // height of a shared node.
        return FLevels[Level].Height + FLevels[Level].Unevenness * (Scatter(PlanCorner, Level) - 0.5);
    }
    TSvkPoint PointAt(int PlanNode, double Height) const
    {
        return FModel.Global({FPlan.Coords[PlanNode].X, Height, FPlan.Coords[PlanNode].Y});
    }
    TSvkPoint PositionOf(std::size_t Slot) const
    {
        // With 500 plan nodes, slot 2620 is plan node 120 at half level 5, which is inside layer
        // 2.
        auto [Low, High] = FEnds[Slot % FEnds.size()];
        const int HalfLevel = int(Slot / FEnds.size()), Layer = HalfLevel / 2;
        if (RankOf(Low, Layer) > RankOf(High, Layer))
            std::swap(Low, High);
        // At an even half level both ends lie on the same level. At an odd one the lower rank lies
        // at the bottom of the layer and the higher at its top, which gives the middle of the
        // diagonal, or of an upright edge when both ends are one corner.
        return PointAt(int(Slot % FEnds.size()),
                       (HeightAt(Low, Layer) + HeightAt(High, HalfLevel - Layer)) / 2);
    }
    // The slot midway between two corners of a prism; that of the corner when both are the same.
    std::int32_t SlotOf(const std::int32_t* Triangle, const TCorner& A, const TCorner& B) const
    {
        // Middle node 3 + n lies between corners n and n + 1, in either direction: 0 and 2 give 5,
        // between 2 and 0.
        const int Local =
            A.Local == B.Local ? A.Local : 3 + ((A.Local + 1) % 3 == B.Local ? A.Local : B.Local);
        // The sum of two levels is the half level midway: 2 and 3 give 5, 2 and 2 give 4.
        return std::int32_t((A.Level + B.Level) * FEnds.size() + Triangle[Local]);
    }

    void MakeWedge(const std::int32_t* Triangle, int Layer, std::int32_t* Slots) const
    {
        // Counter-clockwise seen from above, which is clockwise in the plan.
        const int First = int(3 * Scatter(Triangle[3], Layer));
        const auto Corner = [&](int Index) { return TCorner{(First + 6 - Index) % 3, Layer + Index / 3}; };
        // Six corners, then the edges at the bottom, the upright ones and those at the top.
        constexpr int Ends[15][2] = {{0, 0}, {1, 1}, {2, 2}, {3, 3}, {4, 4}, {5, 5}, {0, 1}, {1, 2},
                                     {2, 0}, {0, 3}, {1, 4}, {2, 5}, {3, 4}, {4, 5}, {5, 3}};
        for (const auto& [From, To] : Ends)
            *Slots++ = SlotOf(Triangle, Corner(From), Corner(To));
    }
    void MakeTetrahedra(const std::int32_t* Triangle, int Layer, std::int32_t* Slots) const
    {
        // Ranks depend on the plan node and the layer, so the prisms on both sides of a shared
        // face cut it along the same diagonal.
        std::array Ranked{0, 1, 2};
        std::ranges::sort(Ranked, {}, [&](int Local) { return RankOf(Triangle[Local], Layer); });
        for (int Upright = 0; Upright < 3; ++Upright) {
            // One vertical edge; corners of lower rank lie at the bottom, those of higher rank at the top.
            std::array<TCorner, 4> Corners;
            // With corners R0, R1, R2 by rank, the upright edge stands at R0, then R1, then R2.
            // For Upright = 1 that is R0 and R1 at the bottom, R1 and R2 at the top. The three
            // together fill the prism.
            for (int Index = 0; Index < 4; ++Index)
                Corners[Index] =
                    Index <= Upright ? TCorner{Ranked[Index], Layer} : TCorner{Ranked[Index - 1], Layer + 1};
            // Varies which corners come first. The offset stays below 4 - Index, so the swap can't
            // leave the array.
            for (int Index = 0; Index < 2; ++Index)
                std::swap(
                    Corners[Index],
                    Corners[Index + int((4 - Index) * Scatter(Triangle[3 + Upright], 2 * Layer + Index))]);
            const auto At = [&](int Index) {
                const int PlanNode = Triangle[Corners[Index].Local];
                return PointAt(PlanNode, HeightAt(PlanNode, Corners[Index].Level));
            };
            const TSvkPoint Origin = At(0);
            // A negative product means the corners are in mirrored order; swapping two of them
            // gives the volume its sign back. The test uses final positions, with uneven heights.
            if (TSvkPoint::InProd(At(1) - Origin, TSvkPoint::CrossProd(At(2) - Origin, At(3) - Origin)) < 0)
                std::swap(Corners[2], Corners[3]);
            for (const TCorner& Corner : Corners)
                *Slots++ = SlotOf(Triangle, Corner, Corner);
            // No round for four nodes, six for ten.
            for (int Edge = 0; Edge < FType.NrNodes - 4; ++Edge)
                *Slots++ = SlotOf(Triangle, Corners[ShapeDataTetra.Edges[Edge].NodeIndex1],
                                  Corners[ShapeDataTetra.Edges[Edge].NodeIndex2]);
        }
    }

    const TSampleModel& FModel;
    // Belongs to the mesh to be filled, which must keep its element type as long as this object is
    // in use.
    const TElementTraits& FType;
    std::vector<TLevel> FLevels;
    TPlaneMesh FPlan;
    std::vector<std::pair<int, int>> FEnds; // per plan node: the corners that it lies between
};

// Only elements of one cluster stay together, as in all files.
void Renumber(TMesh& Mesh, std::uint32_t Seed)
{
    std::mt19937 Random(Seed);
    const auto AtRandom = [&](int Count) {
        std::vector<std::int32_t> Numbers(Count);
        std::iota(Numbers.begin(), Numbers.end(), 0);
        std::ranges::shuffle(Numbers, Random);
        return Numbers;
    };
    // Read as old to new, whereas the element list below is read as new to old.
    const std::vector<std::int32_t> NewNodes = AtRandom(Mesh.NodeCount());
    std::vector<TSvkPoint> Coords(Mesh.NodeCount());
    for (int Node = 0; Node < Mesh.NodeCount(); ++Node)
        Coords[NewNodes[Node]] = Mesh.Coords()[Node];
    std::vector<std::int32_t> Nodes, Clusters;
    for (const int Element : AtRandom(Mesh.ElementCount())) {
        for (const int Node : Mesh.ElementNodes(Element))
            Nodes.push_back(NewNodes[Node] + 1);
        Clusters.push_back(Mesh.ClusterOf(Element));
    }
    // The loop above still reads the old mesh, so the new nodes and elements go in only now.
    Mesh.SetNodes(std::move(Coords));
    Mesh.SetElements(Nodes, std::move(Clusters));
}

std::vector<int> PossibleNodesPerElement(const TSampleKindInfo& Info)
{
    // The family of a sample is fixed; what can be chosen is the number of nodes within it.
    switch (TElementTraits::Find(Info.NodesPerElement, Info.Is3D).Family) {
    case efTriangle:
        return {3, 6, 15};
    case efTetrahedron:
        return {4, 10};
    default:
        return {15};
    }
}

} // namespace

TMesh MeshSoil(const TSampleModel& Model, const TSampleOptions& Options)
{
    const TSampleKindInfo& Info = InfoOf(Model.Kind);
    // Zero leaves the choice to the kind of sample.
    const int Wanted = Options.NodesPerElement ? Options.NodesPerElement : Info.NodesPerElement;
    const std::vector<int> Possible = PossibleNodesPerElement(Info);
    if (std::ranges::count(Possible, Wanted) == 0) {
        QStringList Numbers;
        for (const int Number : Possible)
            Numbers += QString::number(Number);
        throw EMesh(QString("Elements of \"%1\" cannot have %2 nodes. Possible: %3.")
                        .arg(Info.Keyword)
                        .arg(Wanted)
                        .arg(Numbers.join(", ")));
    }
    TMesh Mesh;
    Mesh.SetElementType(Wanted, Info.Is3D);
    if (Info.Is3D)
        TExtrusion(Model, Options.NodeCount, Mesh.ElementType()).Fill(Mesh);
    else
        MeshSection(Model, Options.NodeCount, Mesh);
    if (Options.Numbering != 0)
        Renumber(Mesh, Options.Numbering);
    Mesh.Finish();
    return Mesh;
}
