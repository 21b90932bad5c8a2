/*
 * Meshes a rectangle with triangles that follow given lines, points and an optional circle. The
 * steps run in a fixed order: the TMesher constructor inserts the outline's points and ties them
 * with fixed edges, Refine adds vertices up to the wanted number, and Elements numbers the nodes
 * and writes the result. They share two arrays, vertices and half-edges, that refer to each other
 * by index and only grow. Splitting keeps an edge's kind and flipping leaves fixed edges alone, so
 * the outline survives the refinement.
 */
#include "samples/mesh/Triangulation.h"

#include "model/elements/ElementType.h"

#include <algorithm>
#include <numbers>
#include <numeric>

// Mixes both keys into 64 bits and keeps the top 53, which a double holds exactly. The result can
// be 0 but stays below 1, so int(3 * Scatter(...)) is 0, 1 or 2.
double Scatter(std::uint64_t Key, std::uint64_t SecondKey)
{
    std::uint64_t Bits = (Key + 1) * 0x9E3779B97F4A7C15 + SecondKey * 0xD1B54A32D192ED03;
    Bits = (Bits ^ Bits >> 30) * 0xBF58476D1CE4E5B9;
    Bits = (Bits ^ Bits >> 27) * 0x94D049BB133111EB;
    return double((Bits ^ Bits >> 31) >> 11) * 0x1p-53;
}

double TMeshLine::Along(const TSvkPoint& P) const
{
    const double Square = (To - From).GetSquaredLength();
    // A line of length zero gives 0, so DistanceTo then measures to its single point. Clamping
    // makes points beyond an end measure to that end.
    return Square > 0 ? std::clamp(TSvkPoint::InProd(P - From, To - From) / Square, 0., 1.) : 0;
}

double TMeshLine::DistanceTo(const TSvkPoint& P) const
{
    return TSvkPoint::Distance(P, From + Along(P) * (To - From));
}

namespace {

// Twice the area; positive when counter-clockwise.
double SignedArea(const TSvkPoint& A, const TSvkPoint& B, const TSvkPoint& C)
{
    return TSvkPoint::CrossProd(B - A, C - A).Z;
}

// Triangles as half-edges, three in a row. The outline is triangulated first. Then, round by round, the edges
// that are longest for their place are split, edges are flipped to Delaunay and free vertices smoothed.
class TMesher
{
public:
    explicit TMesher(const TMeshOutline& Outline) : FOutline(Outline)
    {
        const auto& [Min, Max] = std::pair(Outline.Min, Outline.Max);
        for (const TSvkPoint& Corner : {Min, {Max.X, Min.Y, 0}, Max, {Min.X, Max.Y, 0}})
            AddVertex(Corner, true);
        FEdges = {{0, -1, Kind::Line}, {1, -1, Kind::Line}, {2, 3, Kind::Free},
                  {0, 2, Kind::Free},  {2, -1, Kind::Line}, {3, -1, Kind::Line}};

        std::vector<int> Circle;
        constexpr int ArcCount = 6;
        for (int End = 0; Outline.CircleRadius > 0 && End <= ArcCount; ++End) {
            // Steps of 60 degrees on a full circle, of 30 on a half. On a full circle the last
            // point falls on the first, and Insert returns that vertex again, which closes the
            // ring.
            const double Angle = (Outline.IsHalfCircle ? 1 : 2) * std::numbers::pi * End / ArcCount;
            Circle.push_back(Insert(Outline.CircleCenter +
                                    Outline.CircleRadius * TSvkPoint{std::cos(Angle), std::sin(Angle), 0}));
        }
        for (const TMeshLine& Line : Outline.Lines) {
            Insert(Line.From);
            Insert(Line.To);
            for (const TMeshLine& Other : Outline.Lines)
                InsertCrossing(Line, Other);
        }
        for (std::size_t End = 1; End < Circle.size(); ++End)
            Connect(Circle[End - 1], Circle[End], Kind::Arc);
        for (const TMeshLine& Line : Outline.Lines) {
            std::vector<int> Vertices;
            // Collects the vertices on the line, including ends of other lines, crossings and
            // points that Connect added to an arc. An edge can't run through a vertex, so the line
            // is tied piece by piece. A line that is a single point has one vertex and gets no
            // edge.
            for (int Vertex = 0; Vertex < std::ssize(FVertices); ++Vertex)
                if (IsSame(Line.DistanceTo(FVertices[Vertex].P), 0))
                    Vertices.push_back(Vertex);
            std::ranges::sort(Vertices, {}, [&](int Vertex) { return Line.Along(FVertices[Vertex].P); });
            for (std::size_t Index = 1; Index < Vertices.size(); ++Index)
                Connect(Vertices[Index - 1], Vertices[Index], Kind::Line);
        }
    }

    void Refine(int VertexCount)
    {
        VertexCount = std::max(VertexCount, 2 * int(FVertices.size())); // room to mend the outline's slivers
        // Each call splits at least the longest edge and stops at VertexCount, so this ends.
        while (std::ssize(FVertices) < VertexCount) {
            SplitLongestEdges(VertexCount);
            MakeDelaunay();
            Smooth();
        }
        for (int Round = 0; Round < 2; ++Round) {
            MakeDelaunay();
            Smooth();
        }
    }

    TPlaneMesh Elements(int NodesPerElement) const;

private:
    enum class Kind : std::uint8_t { Free, Line, Arc };
    struct TVertex
    {
        TSvkPoint P;
        double Size;
        bool IsFixed;
    };
    struct THalfEdge
    {
        int From;
        int Twin; // -1 at the border
        Kind EdgeKind;
    };

    static int Next(int Edge) { return Edge % 3 == 2 ? Edge - 2 : Edge + 1; }
    static int Previous(int Edge) { return Next(Next(Edge)); }
    int EdgeCount() const { return int(FEdges.size()); }
    const TSvkPoint& Start(int Edge) const { return FVertices[FEdges[Edge].From].P; }
    double AreaOf(int Edge) const
    {
        return SignedArea(Start(Edge), Start(Next(Edge)), Start(Previous(Edge)));
    }
    TSvkPoint PointOn(const TSvkPoint& From, const TSvkPoint& To, double Along, Kind EdgeKind) const
    {
        const TSvkPoint P = From + Along * (To - From), &Center = FOutline.CircleCenter;
        return EdgeKind == Kind::Arc ? Center + FOutline.CircleRadius * (P - Center).Normalized() : P;
    }

    int AddVertex(const TSvkPoint& P, bool IsFixed)
    {
        // SizeAt has to hold a function, since calling an empty std::function throws.
        FVertices.push_back({P, FOutline.SizeAt(P), IsFixed});
        return int(FVertices.size()) - 1;
    }
    // Stores a half-edge and makes its twin point back at it.
    void Put(int Edge, THalfEdge Value)
    {
        FEdges[Edge] = Value;
        if (Value.Twin >= 0)
            FEdges[Value.Twin].Twin = Edge;
    }

    // Cuts the edge's triangle in two. Returns the second half of the edge; both halves still lack a twin.
    int SplitTriangle(int Edge, int Vertex)
    {
        // With the edge from A to B and the opposite corner C, the old slots become A-Vertex-C and
        // the new ones Vertex-B-C. The side from B to C moves to the new triangle, so it is copied
        // before its slot is reused for the cut.
        const int Added = EdgeCount();
        FEdges.resize(Added + 3);
        FEdges[Added] = {Vertex, -1, FEdges[Edge].EdgeKind};
        Put(Added + 1, FEdges[Next(Edge)]);
        FEdges[Next(Edge)] = {Vertex, -1, Kind::Free};
        Put(Added + 2, {FEdges[Previous(Edge)].From, Next(Edge), Kind::Free});
        return Added;
    }
    void SplitEdge(int Edge, int Vertex)
    {
        const int Twin = FEdges[Edge].Twin, Second = SplitTriangle(Edge, Vertex);
        if (Twin < 0)
            return;
        const int TwinsSecond = SplitTriangle(Twin, Vertex);
        // The halves pair up crosswise, as the two sides run in opposite directions: the second
        // half on one side lies along the first half on the other.
        Put(Second, {Vertex, Twin, FEdges[Edge].EdgeKind});
        Put(TwinsSecond, {Vertex, Edge, FEdges[Edge].EdgeKind});
    }

    // Returns the fixed vertex at a point, adding it if there is none. Linear time: for the outline only.
    int Insert(const TSvkPoint& P)
    {
        for (int Vertex = 0; Vertex < std::ssize(FVertices); ++Vertex)
            if (IsSame(TSvkPoint::Distance(FVertices[Vertex].P, P), 0))
                return Vertex;
        // P has to lie in the rectangle, or no triangle would take up the new vertex.
        const int Vertex = AddVertex(P, true);
        for (int First = 0; First < EdgeCount(); First += 3) {
            const auto Inside = [&](int Edge) { return SignedArea(Start(Edge), Start(Next(Edge)), P); };
            // The smallest of the three areas tells where P is: negative means outside this
            // triangle, about zero on that very edge, positive inside.
            const int Edge = std::ranges::min({First, First + 1, First + 2}, {}, Inside);
            if (Inside(Edge) < -1e-9)
                continue;
            if (Inside(Edge) < 1e-9)
                SplitEdge(Edge, Vertex);
            else {
                // The gap between both halves and the original edge is the third triangle.
                const THalfEdge Original = FEdges[Edge];
                const int To = FEdges[Next(Edge)].From;
                FEdges[Edge].EdgeKind = Kind::Free;
                const int Second = SplitTriangle(Edge, Vertex), Added = EdgeCount();
                FEdges.resize(Added + 3);
                Put(Added, Original);
                Put(Added + 1, {To, Second, Kind::Free});
                Put(Added + 2, {Vertex, Edge, Kind::Free});
            }
            break;
        }
        MakeDelaunay();
        return Vertex;
    }
    void InsertCrossing(const TMeshLine& A, const TMeshLine& B)
    {
        const double AtFrom = SignedArea(B.From, B.To, A.From), AtTo = SignedArea(B.From, B.To, A.To);
        if (AtFrom * AtTo >= 0 || IsSame(AtFrom, AtTo))
            return;
        // The areas are proportional to the distance from B, so they give the place along A: 3 and
        // -1 put it at 3 / 4 = 0.75. B may end before that point, hence the distance test.
        if (const TSvkPoint P = PointOn(A.From, A.To, AtFrom / (AtFrom - AtTo), Kind::Line);
            IsSame(B.DistanceTo(P), 0))
            Insert(P);
    }
    // Fixes the edge between two vertices. A missing edge is halved until the triangulation has its pieces.
    void Connect(int From, int To, Kind EdgeKind)
    {
        bool IsFound = false;
        for (int Edge = 0; Edge < EdgeCount(); ++Edge)
            if (std::minmax(FEdges[Edge].From, FEdges[Next(Edge)].From) == std::minmax(From, To)) {
                FEdges[Edge].EdgeKind = EdgeKind;
                IsFound = true;
            }
        if (IsFound)
            return;
        const int Middle = Insert(PointOn(FVertices[From].P, FVertices[To].P, 0.5, EdgeKind));
        Connect(From, Middle, EdgeKind);
        Connect(Middle, To, EdgeKind);
    }

    void MakeDelaunay()
    {
        const auto OppositeCotangent = [&](int Edge) {
            const TSvkPoint& Apex = Start(Previous(Edge));
            return TSvkPoint::InProd(Start(Edge) - Apex, Start(Next(Edge)) - Apex) / AreaOf(Edge);
        };
        std::vector<int> Suspects;
        for (int First = 0; First < EdgeCount(); ++First) {
            if (FEdges[First].Twin > First)
                Suspects.push_back(First);
            while (!Suspects.empty()) {
                const int Edge = Suspects.back(), Twin = FEdges[Edge].Twin;
                Suspects.pop_back();
                // Opposite angles that add up to more than 180 degrees have a negative sum of
                // cotangents: 120 and 90 give -0.58 + 0 and flip the edge, 60 and 60 give 1.15 and
                // keep it. The small margin stops four corners on one circle from flipping back
                // and forth forever. The kind is tested first because only free edges are sure to
                // have a twin.
                if (FEdges[Edge].EdgeKind != Kind::Free ||
                    OppositeCotangent(Edge) + OppositeCotangent(Twin) > -1e-9)
                    continue;
                const std::array Around{Next(Edge), Previous(Edge), Next(Twin), Previous(Twin)};
                const THalfEdge Wrapped = FEdges[Around[0]];
                // The edge now joins the two corners that were opposite it, and the four outer
                // half-edges move on by one slot, so both triangles remain three in a row. The new
                // starts are read before that shift overwrites them; Wrapped saves the first one
                // lost.
                FEdges[Edge].From = FEdges[Around[3]].From;
                FEdges[Twin].From = FEdges[Around[1]].From;
                for (int Index = 0; Index < 4; ++Index)
                    Put(Around[Index], Index < 3 ? FEdges[Around[Index + 1]] : Wrapped);
                Suspects.insert(Suspects.end(), Around.begin(), Around.end());
            }
        }
    }

    void SplitLongestEdges(int VertexCount)
    {
        std::vector<std::pair<double, int>> Lengths;
        for (int Edge = 0; Edge < EdgeCount(); ++Edge)
            if (FEdges[Edge].Twin < Edge) {
                const TVertex &A = FVertices[FEdges[Edge].From], &B = FVertices[FEdges[Next(Edge)].From];
                // Length relative to the wanted size: 3 m between sizes 0.5 and 0.5 gives 3 and
                // goes before 4 m between sizes 1 and 1, which gives 2.
                Lengths.emplace_back(TSvkPoint::Distance(A.P, B.P) / (A.Size + B.Size), Edge);
            }
        // Few at a time, so that none is split while much longer ones remain.
        const auto Last = Lengths.begin() + std::max<std::ptrdiff_t>(1, std::ssize(Lengths) / 10);
        std::ranges::nth_element(Lengths, Last, std::ranges::greater());
        std::sort(Lengths.begin(), Last, std::greater());
        std::vector<bool> IsSplit(FEdges.size() / 3);
        for (const auto& [Length, Edge] : std::span(Lengths.begin(), Last)) {
            const int Triangle = Edge / 3, Other = FEdges[Edge].Twin < 0 ? Triangle : FEdges[Edge].Twin / 3;
            if (std::ssize(FVertices) >= VertexCount || Length < 0.6 * Lengths[0].first)
                break;
            // Splitting moves edges to other slots, so the numbers in Lengths no longer fit a
            // triangle that was split in this round. A triangle added in this round has a number
            // beyond IsSplit.
            if (IsSplit[Triangle] || Other >= std::ssize(IsSplit) || IsSplit[Other])
                continue;
            IsSplit[Triangle] = IsSplit[Other] = true;
            const Kind EdgeKind = FEdges[Edge].EdgeKind;
            const double Along = 0.44 + 0.12 * Scatter(FVertices.size());
            // A vertex on a line or an arc is fixed, else Smooth would pull it off.
            SplitEdge(Edge, AddVertex(PointOn(Start(Edge), Start(Next(Edge)), Along, EdgeKind),
                                      EdgeKind != Kind::Free));
        }
    }

    // Moves free vertices towards the mean of their neighbors, unless that folds a triangle.
    void Smooth()
    {
        std::vector<TSvkPoint> Sums(FVertices.size());
        std::vector<int> Counts(FVertices.size());
        for (int Edge = 0; Edge < EdgeCount(); ++Edge) {
            // Each half-edge that starts at a vertex leads to one neighbor. Free vertices lie
            // inside the mesh, so all their neighbors are counted and the count isn't 0.
            Sums[FEdges[Edge].From] += Start(Next(Edge));
            ++Counts[FEdges[Edge].From];
        }
        const std::vector<TVertex> Before = FVertices;
        for (std::size_t Index = 0; Index < FVertices.size(); ++Index)
            if (TVertex& Vertex = FVertices[Index]; !Vertex.IsFixed)
                Vertex.P = PointOn(Vertex.P, 1. / Counts[Index] * Sums[Index], 0.7, Kind::Free);
        // Putting back one triangle's corners can fold the triangle next to it, so this repeats
        // until none is folded. It relies on a mesh without folds before the move: then a folded
        // triangle has a moved corner to put back, and the loop ends.
        for (bool IsFolded = true; std::exchange(IsFolded, false);)
            for (int First = 0; First < EdgeCount(); First += 3)
                if (AreaOf(First) <= 0) {
                    IsFolded = true;
                    for (int Edge = First; Edge < First + 3; ++Edge)
                        FVertices[FEdges[Edge].From] = Before[FEdges[Edge].From];
                }
    }

    const TMeshOutline& FOutline;
    std::vector<TVertex> FVertices;
    std::vector<THalfEdge> FEdges;
};

TPlaneMesh TMesher::Elements(int NodesPerElement) const
{
    // In vertical strips, from left to right.
    const double StripWidth = (FOutline.Max.X - FOutline.Min.X) / std::sqrt(EdgeCount() / 24.);
    // There are about sqrt(triangles / 8) strips: 2400 half-edges are 800 triangles and give 10.
    // Within a strip the triangles go up by Y.
    std::vector<std::tuple<int, double, int>> Order;
    for (int First = 0; First < EdgeCount(); First += 3)
        Order.emplace_back(int(Start(First).X / StripWidth), Start(First).Y, First);
    std::ranges::sort(Order);

    const TElementTraits& Type = TElementTraits::Find(NodesPerElement, false);
    const int Degree = Type.SideShapeData[0]->NodeIndices.Count() - 1;
    TPlaneMesh Result;
    std::vector<std::int32_t> OfVertex(FVertices.size(), -1), OfEdge(FEdges.size() * (Degree - 1), -1);
    for (const auto& [Strip, Y, First] : Order) {
        const int Edge = First + int(3 * Scatter(First, 1));
        const std::array Sides{Edge, Next(Edge), Previous(Edge)};
        for (int Node = 0; Node < NodesPerElement; ++Node) {
            const TLocalPos& Local = Type.ShapeData->Locations[Node];
            const std::array Weights{1 - Local.Xi - Local.Eta, Local.Xi, Local.Eta};
            std::int32_t Inner = -1, *Index = Node < 3 ? &OfVertex[FEdges[Sides[Node]].From] : &Inner;
            TSvkPoint P;
            for (int Corner = 0; Corner < 3; ++Corner) {
                const int Side = Sides[Corner], Twin = FEdges[Side].Twin;
                const double From = Weights[Corner], To = Weights[(Corner + 1) % 3];
                P += From * Start(Side);
                if (From == 0 || To == 0)
                    continue;
                // An arc bulges the nodes inside less than its own.
                const auto At = [&](Kind EdgeKind) {
                    return PointOn(Start(Side), Start(Next(Side)), To / (From + To), EdgeKind);
                };
                // This is zero for a straight side. On an arc, a node on the side itself moves by
                // the full bulge, while one with shares of 0.25 and 0.25 moves by a quarter of it.
                P += (From + To) * (From + To) * (At(FEdges[Side].EdgeKind) - At(Kind::Line));
                // Both triangles at a side have to find the same slot, so the position is counted
                // from the start of the half-edge with the higher number. With Degree 4, a node a
                // quarter along it has To = 0.25 there and From = 0.25 in the other triangle: 1 -
                // 1 = 0 in both.
                if (From + To == 1)
                    Index = &OfEdge[std::size_t(std::max(Side, Twin)) * (Degree - 1) +
                                    int((Side > Twin ? To : From) * Degree) - 1];
            }
            // Nodes are numbered at first use, in the order of the strips. Inner nodes belong to
            // one triangle and always get a new number.
            if (*Index < 0) {
                *Index = std::int32_t(Result.Coords.size());
                Result.Coords.push_back(P);
            }
            Result.Nodes.push_back(*Index);
        }
    }
    return Result;
}

} // namespace

TPlaneMesh Triangulate(const TMeshOutline& Outline, int CornerCount, int NodesPerElement)
{
    TMesher Mesher(Outline);
    Mesher.Refine(CornerCount);
    return Mesher.Elements(NodesPerElement);
}
