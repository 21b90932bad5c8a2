#include "exporters/model/PolygonJoiner.h"

#include "core/text/Translate.h"
#include "exporters/model/JSONWriter.h"

#include <algorithm>
#include <map>

namespace {

constexpr double CellSize = 100 * TPolygonJoiner::Tolerance;
constexpr double StraightAngle = 1e-4; // radians

// Identifies the edge from a vertex to the next, regardless of its direction.
std::uint64_t EdgeAt(const TJoinPoly& Poly, std::size_t Vertex)
{
    const int A = Poly[Vertex], B = Poly[Vertex + 1 == Poly.size() ? 0 : Vertex + 1];
    return std::uint64_t(std::min(A, B)) << 32 | std::uint64_t(std::max(A, B));
}

// The vertex at which an edge starts; the polygon's size if it has no such edge.
std::size_t FindEdge(const TJoinPoly& Poly, std::uint64_t Edge)
{
    const int End = int(Edge >> 32);
    for (auto Found = Poly.begin(); (Found = std::find(Found, Poly.end(), End)) != Poly.end(); ++Found) {
        const std::size_t Vertex = Found - Poly.begin();
        if (Vertex > 0 && EdgeAt(Poly, Vertex - 1) == Edge)
            return Vertex - 1;
        if (EdgeAt(Poly, Vertex) == Edge)
            return Vertex;
    }
    return !Poly.empty() && EdgeAt(Poly, Poly.size() - 1) == Edge ? Poly.size() - 1 : Poly.size();
}

// An edge that a new polygon has in common with a stored one, and the vertex at which it starts in the
// latter.
struct TSharedEdge
{
    std::uint64_t Edge;
    std::size_t Vertex;
};

// Replaces the first of the shared edges in Poly by the rest of the boundary of Other.
void Join(TJoinPoly& Poly, const TJoinPoly& Other, std::span<const TSharedEdge> SharedEdges)
{
    std::size_t I = Poly.size(), J = 0;
    for (const TSharedEdge& Shared : SharedEdges)
        if (const std::size_t Vertex = FindEdge(Poly, Shared.Edge); Vertex < I)
            std::tie(I, J) = std::pair(Vertex, Shared.Vertex);
    if (I == Poly.size())
        throw EExport(TranslateText("Unable to merge polys"));
    const bool IsSameDirection = Other[J] == Poly[I];
    const std::size_t First = (J + 2) % Other.size(), Count = Other.size() - 2;
    const std::size_t BeforeWrap = std::min(Count, Other.size() - First);
    const auto Gap = Poly.insert(Poly.begin() + (I + 1) % Poly.size(), Count, 0);
    std::copy_n(Other.begin(), Count - BeforeWrap, std::copy_n(Other.begin() + First, BeforeWrap, Gap));
    if (IsSameDirection)
        std::reverse(Gap, Gap + Count);
}

} // namespace

void TJoinPoly::Cleanup()
{
    TJoinPoly& V = *this;
    while (!empty()) {
        // Walks once around and back to the start; a step back cancels the step before it.
        push_back(front());
        std::size_t Last = 0;
        for (const int Point : V)
            if (Last > 0 && Point == V[Last - 1])
                --Last;
            else if (Point != V[Last])
                V[++Last] = Point;
        resize(Last);
        if (size() < 3 || back() != V[1])
            return;
        erase(begin(), begin() + 2); // a spike whose tip is the first vertex
    }
}

// The first stored point within the tolerance, else a new one.
int TPolygonJoiner::IndexOfPoint(const TSvkPoint& Point)
{
    const auto CellOf = [&](const TSvkPoint& Shift) {
        const TSvkPoint P = 1 / CellSize * (Point + Tolerance * Shift);
        return TCell{std::round(P.X), std::round(P.Y), std::round(P.Z)};
    };
    const TCell Low = CellOf({-1, -1, -1}), High = CellOf({1, 1, 1});
    int Found = int(FPoints.size());
    for (int Corner = 0; Corner < (Low == High ? 1 : 8); ++Corner) {
        const TCell Cell{(Corner & 1 ? High : Low).X, (Corner & 2 ? High : Low).Y,
                         (Corner & 4 ? High : Low).Z};
        for (int Index = FLastInCell.value(Cell, -1); Index >= 0; Index = FPreviousInCell[Index])
            if (TSvkPoint::Distance(FPoints[Index], Point) < Tolerance)
                Found = std::min(Found, Index);
    }
    if (Found == std::ssize(FPoints)) {
        FPoints.push_back(Point);
        FPreviousInCell.push_back(FLastInCell.value(CellOf({}), -1));
        FLastInCell.insert(CellOf({}), Found);
    }
    return Found;
}

void TPolygonJoiner::RegisterEdges(const TJoinPoly& Poly, int Position)
{
    for (std::size_t Vertex = 0; Vertex < Poly.size(); ++Vertex)
        FEdges.insert(EdgeAt(Poly, Vertex), Position);
}

// Where the polygon is now that was stored at Position.
int TPolygonJoiner::CurrentPosition(int Position)
{
    while (FMergedInto[Position] != Position)
        Position = FMergedInto[Position] = FMergedInto[FMergedInto[Position]];
    return Position;
}

void TPolygonJoiner::AddPolygon(std::span<const TSvkPoint> Points)
{
    TJoinPoly Poly;
    for (const TSvkPoint& Point : Points)
        Poly.push_back(IndexOfPoint(Point));
    Poly.Cleanup();
    if (Poly.size() <= 2)
        return;

    std::map<int, std::vector<TSharedEdge>, std::greater<>> SharedEdges; // by stored polygon, last first
    for (std::size_t Vertex = 0; Vertex < Poly.size(); ++Vertex) {
        const std::uint64_t Edge = EdgeAt(Poly, Vertex);
        const auto Owner = FEdges.constFind(Edge);
        if (Owner == FEdges.constEnd())
            continue;
        const int Other = CurrentPosition(*Owner);
        if (const std::size_t Start = FindEdge(FPolygons[Other], Edge); Start < FPolygons[Other].size())
            SharedEdges[Other].push_back({Edge, Start});
    }

    const int Position = int(FPolygons.size());
    RegisterEdges(Poly, Position);
    FMergedInto.push_back(Position);
    TJoinPoly& Merged = FPolygons.emplace_back(std::move(Poly));
    bool MayHaveSpikes = false; // only a second edge in common can become one
    for (const auto& [Other, Edges] : SharedEdges) {
        MayHaveSpikes |= Edges.size() > 1;
        Join(Merged, std::exchange(FPolygons[Other], {}), Edges);
        FMergedInto[Other] = Position;
    }
    if (MayHaveSpikes)
        Merged.Cleanup();
}

void TPolygonJoiner::FixAllStraightLines()
{
    FEdges.clear();
    for (int Position = 0; Position < std::ssize(FPolygons); ++Position) {
        TJoinPoly& Poly = FPolygons[Position];
        for (std::size_t Vertex = Poly.size(); Vertex-- > 0;) {
            const TSvkPoint& Before = FPoints[Poly[(Vertex + Poly.size() - 1) % Poly.size()]];
            const TSvkPoint& Here = FPoints[Poly[Vertex]];
            const TSvkPoint& After = FPoints[Poly[(Vertex + 1) % Poly.size()]];
            if (TSvkPoint::Angle(Here - Before, After - Here) < StraightAngle)
                Poly.erase(Poly.begin() + Vertex);
        }
        RegisterEdges(Poly, Position);
    }
}

std::vector<std::vector<TSvkPoint>> TPolygonJoiner::Polygons() const
{
    std::vector<std::vector<TSvkPoint>> Result;
    for (const TJoinPoly& Poly : FPolygons)
        if (!Poly.empty())
            std::ranges::transform(Poly, std::back_inserter(Result.emplace_back()),
                                   [&](int Index) { return FPoints[Index]; });
    return Result;
}

void TPolygonJoiner::Encode(TJSONWriter& Writer) const
{
    Writer.Array(u"polygons", [&] {
        for (const std::vector<TSvkPoint>& Polygon : Polygons())
            Writer.Object({}, [&] {
                Writer.Array(u"points", [&] {
                    for (const TSvkPoint& Point : Polygon)
                        Writer.Point({}, Point);
                });
            });
    });
}
