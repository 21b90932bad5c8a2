#include "exporters/model/PolygonJoiner.h"

#include "core/text/Translate.h"
#include "exporters/model/JSONWriter.h"

#include <QHashFunctions>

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
    std::size_t Vertex = 0;
    while (Vertex < Poly.size() && EdgeAt(Poly, Vertex) != Edge)
        ++Vertex;
    return Vertex;
}

// Replaces the first of the shared edges in Poly by the rest of the boundary of Other.
void Join(TJoinPoly& Poly, const TJoinPoly& Other, std::span<const std::uint64_t> SharedEdges)
{
    std::size_t I = Poly.size();
    for (const std::uint64_t Edge : SharedEdges)
        I = std::min(I, FindEdge(Poly, Edge));
    if (I == Poly.size())
        throw EExport(TranslateText("Unable to merge polys"));
    const std::size_t J = FindEdge(Other, EdgeAt(Poly, I));
    TJoinPoly Rest = Other;
    std::ranges::rotate(Rest, Rest.begin() + (J + 2) % Rest.size());
    Rest.resize(Rest.size() - 2);
    if (Other[J] == Poly[I])
        std::ranges::reverse(Rest);
    Poly.insert(Poly.begin() + (I + 1) % Poly.size(), Rest.begin(), Rest.end());
}

} // namespace

void TJoinPoly::Cleanup()
{
    TJoinPoly& V = *this;
    const auto Count = [&] { return int(size()); };
    const auto At = [&](int Position) { return V[Position < Count() ? Position : Position % Count()]; };
    for (;;) {
        for (int P = Count() - 1; P >= 0; --P)
            if (V[P] == At(P + 1))
                erase(begin() + P);
        for (int P = Count() - 2; P >= 0 && Count() >= 2; --P)
            if (P < Count() - 1 && V[P] == At(P + 2))
                erase(begin() + P, begin() + P + 2);
        if (Count() < 3 || back() != V[1])
            return;
        erase(begin(), begin() + 2); // a spike whose tip is the first vertex
    }
}

std::size_t TPolygonJoiner::TCellHash::operator()(const TCell& Cell) const
{
    return qHashMulti(0, Cell[0], Cell[1], Cell[2]);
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
        const TCell Cell{(Corner & 1 ? High : Low)[0], (Corner & 2 ? High : Low)[1],
                         (Corner & 4 ? High : Low)[2]};
        for (auto [Item, End] = FPointsByCell.equal_range(Cell); Item != End; ++Item)
            if (TSvkPoint::Distance(FPoints[Item->second], Point) < Tolerance)
                Found = std::min(Found, Item->second);
    }
    if (Found == std::ssize(FPoints)) {
        FPoints.push_back(Point);
        FPointsByCell.emplace(CellOf({}), Found);
    }
    return Found;
}

void TPolygonJoiner::RegisterEdges(const TJoinPoly& Poly, int Position)
{
    for (std::size_t Vertex = 0; Vertex < Poly.size(); ++Vertex)
        FEdges.emplace(EdgeAt(Poly, Vertex), Position);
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

    std::map<int, std::vector<std::uint64_t>, std::greater<>> SharedEdges; // by stored polygon, last first
    for (std::size_t Vertex = 0; Vertex < Poly.size(); ++Vertex)
        for (auto [Item, End] = FEdges.equal_range(EdgeAt(Poly, Vertex)); Item != End; ++Item)
            if (const int Other = CurrentPosition(Item->second);
                FindEdge(FPolygons[Other], Item->first) < FPolygons[Other].size())
                SharedEdges[Other].push_back(Item->first);

    const int Position = int(FPolygons.size());
    RegisterEdges(Poly, Position);
    FMergedInto.push_back(Position);
    TJoinPoly& Merged = FPolygons.emplace_back(std::move(Poly));
    for (const auto& [Other, Edges] : SharedEdges) {
        Join(Merged, std::exchange(FPolygons[Other], {}), Edges);
        FMergedInto[Other] = Position;
    }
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
