/*
 * Collects coloured triangles and line pieces in flat float arrays and gives their points back in
 * model coordinates. The floats are relative to the origin of their set, so Append shifts those
 * that come from a set with another origin. One index finds a triangle or segment in each array,
 * and the colours give the count, so a change must keep the arrays in step. Line pieces also carry
 * lengths until FadeWhereDense sorts them into groups, which must come after the last line is
 * added.
 */
#include "render/scene/PlotSets.h"

#include "render/scene/PackedPoints.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace {

void Push(TRawVector<float>& Vectors, std::initializer_list<TSvkPoint> Points)
{
    const std::size_t First = Vectors.size();
    Vectors.resize(First + 3 * Points.size());
    // Taken after the resize, which may move the array.
    float* Next = Vectors.data() + First;
    for (const TSvkPoint& P : Points) {
        *Next++ = float(P.X);
        *Next++ = float(P.Y);
        *Next++ = float(P.Z);
    }
}

TSvkPoint PointAt(std::span<const float> Vectors, std::size_t Index, const TSvkPoint& Origin)
{
    const float* P = Vectors.data() + 3 * Index;
    return Origin + TSvkPoint{P[0], P[1], P[2]};
}

// Adds the points of a set with another origin.
void AppendShifted(TRawVector<float>& Vectors, std::span<const float> Others, const TSvkPoint& Shift)
{
    const std::size_t First = Vectors.size();
    AppendNumbers(Vectors, Others);
    if (Shift == TSvkPoint::Zero())
        return;
    // Only the new numbers move. With X origins of 10 there and 4 here, the shift is 6: a stored 1
    // becomes 7, and both mean 11.
    for (std::size_t Index = First; Index < Vectors.size(); Index += 3) {
        Vectors[Index] = float(Vectors[Index] + Shift.X);
        Vectors[Index + 1] = float(Vectors[Index + 1] + Shift.Y);
        Vectors[Index + 2] = float(Vectors[Index + 2] + Shift.Z);
    }
}

} // namespace

void TElemSideRuns::Add(std::uint32_t First, const T3DElemSide& ElemSide)
{
    // Calls must come with rising First, because At searches the runs by halving.
    if (FRuns.empty() || FRuns.back().ElemSide != ElemSide)
        FRuns.push_back({First, ElemSide});
}

void TElemSideRuns::Append(const TElemSideRuns& Other, std::uint32_t FirstOfOther)
{
    // Going through Add joins the first run of the other set to the last one here if both show the
    // same item.
    for (const TRun& Run : Other.FRuns)
        Add(FirstOfOther + Run.First, Run.ElemSide);
}

T3DElemSide TElemSideRuns::At(std::uint32_t Index) const
{
    // Finds the first run that starts after Index; the one before it holds Index. With runs from 0
    // and 5, index 4 belongs to the first and 5 to the second. Without a run before it, the item
    // is a default one.
    const auto Next = std::ranges::upper_bound(FRuns, Index, {}, &TRun::First);
    return Next == FRuns.begin() ? T3DElemSide() : std::prev(Next)->ElemSide;
}

void TPlotRecTris::AddTri(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3, TColor Color,
                          const T3DElemSide& ElemSide)
{
    // The normal follows from the corners in the order given, before they are reversed below. Set
    // OneNormal before the first triangle, or the normals no longer line up with the triangles.
    const TSvkPoint N = OneNormal ? Normal : TSvkPoint::TriNormal(P1, P2, P3);
    AddNormaledTri(P3, P2, P1, N, N, N, Color, ElemSide);
}

void TPlotRecTris::AddNormaledTri(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3,
                                  const TSvkPoint& N1, const TSvkPoint& N2, const TSvkPoint& N3, TColor Color,
                                  const T3DElemSide& ElemSide)
{
    Push(FVectors, {P1 - FOrigin, P2 - FOrigin, P3 - FOrigin});
    if (!OneNormal)
        Push(FNormals, {N1, N2, N3});
    // Must come before the colour is added: until then Count() is the index of the new triangle.
    FElementSides.Add(std::uint32_t(Count()), ElemSide);
    FColors.push_back(Color & 0xFFFFFF);
}

void TPlotRecTris::AddQuad(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3, const TSvkPoint& P4,
                           TColor Color, const T3DElemSide& ElemSide)
{
    // The halves share the diagonal P1-P3 and run the same way round, so both face the same side.
    AddTri(P1, P2, P3, Color, ElemSide);
    AddTri(P3, P4, P1, Color, ElemSide);
}

void TPlotRecTris::Append(const TPlotRecTris& Other)
{
    // Needs the count from before the colours are appended: with 8 triangles here, a run from 5 in
    // the other set starts at 13.
    FElementSides.Append(Other.FElementSides, std::uint32_t(Count()));
    AppendShifted(FVectors, Other.FVectors, Other.FOrigin - FOrigin);
    AppendNumbers(FNormals, Other.Normals());
    AppendNumbers(FColors, Other.Colors());
}

void TPlotRecTris::Append(TPlotRecTris&& Other)
{
    // Floats relative to another origin can't be taken over unchanged. Other has a name and so is
    // an lvalue here, which selects the copying overload and not this one again.
    if (Count() > 0 || FOrigin != Other.FOrigin)
        return Append(Other);
    FVectors = std::move(Other.FVectors);
    FNormals = std::move(Other.FNormals);
    FColors = std::move(Other.FColors);
    FElementSides = std::move(Other.FElementSides);
}

void TPlotRecTris::Reserve(int Triangles)
{
    FVectors.reserve(9 * std::size_t(Triangles));
    if (!OneNormal)
        FNormals.reserve(9 * std::size_t(Triangles));
    FColors.reserve(Triangles);
}

TSvkPoint TPlotRecTris::Corner(int Index, int Corner) const
{
    // Corner 1 of triangle 2 is point 7, at floats 21 to 23.
    return PointAt(FVectors, 3 * std::size_t(Index) + Corner, FOrigin);
}

std::optional<TSvkPoint> TPlotRecTris::PointOn(int Index, const TPickRay& Ray) const
{
    return TPoly{Corner(Index, 0), Corner(Index, 1), Corner(Index, 2)}.IntersectPoint(Ray.Start,
                                                                                      Ray.Direction);
}

void TPlotRecTris::ExpandBoundingBox(TBox& Box) const
{
    ExpandByPackedPoints(Box, FVectors.data(), FVectors.size() / 3, 3, FOrigin);
}

void TPlotRecLinePieces::AddLine(const TSvkPoint& P1, const TSvkPoint& P2, TColor Color,
                                 std::optional<double> EdgeLength)
{
    // Grouping drops the lengths and reorders the segments, so a line added later would belong to
    // no group.
    Q_ASSERT(FLengthGroups.empty());
    Push(FVectors, {P1 - FOrigin, P2 - FOrigin});
    FEdgeLengths.push_back(float(EdgeLength ? *EdgeLength : TSvkPoint::Distance(P1, P2)));
    FColors.push_back(Color & 0xFFFFFF);
}

void TPlotRecLinePieces::SetEdgeLength(int First, double Length)
{
    std::fill(FEdgeLengths.begin() + First, FEdgeLengths.end(), float(Length));
}

void TPlotRecLinePieces::Append(const TPlotRecLinePieces& Other)
{
    // Append before FadeWhereDense is called on either set: it empties the lengths, which must
    // match the segments one to one.
    AppendShifted(FVectors, Other.FVectors, Other.FOrigin - FOrigin);
    AppendNumbers(FEdgeLengths, std::span<const float>(Other.FEdgeLengths));
    AppendNumbers(FColors, Other.Colors());
}

void TPlotRecLinePieces::Reserve(int Segments)
{
    FVectors.reserve(6 * std::size_t(Segments));
    FEdgeLengths.reserve(Segments);
    FColors.reserve(Segments);
}

// A counting sort: finds the kind of each segment, counts the kinds, turns the counts into first
// places, then moves the segments there.
void TPlotRecLinePieces::FadeWhereDense()
{
    // By powers of two of the squared length, the longest first.
    constexpr int Shortest = -60, Longest = 60, Kinds = Longest - Shortest + 1;
    const auto KindOf = [&](int Index) {
        const double Length = FEdgeLengths[Index];
        // Length 3 has the square 9, between 2^3 and 2^4, so its kind is 60 - 3 = 57. The clamp
        // puts length 0 into the last kind, 120, which still fits a byte.
        return Longest - std::clamp(std::ilogb(Length * Length), Shortest, Longest);
    };
    std::vector<std::uint8_t> KindOfLine(Count());
    ParallelFor(
        Count(),
        [&](std::int64_t First, std::int64_t End) {
            for (std::int64_t Index = First; Index < End; ++Index)
                KindOfLine[Index] = std::uint8_t(KindOf(int(Index)));
        },
        20000);
    std::array<int, Kinds> Places{};
    for (const std::uint8_t Kind : KindOfLine)
        ++Places[Kind];
    FLengthGroups.clear();
    for (int Kind = 0, First = 0; Kind < Kinds; ++Kind) {
        // Swaps the count of a kind for its first place: counts of 2, 0 and 3 give the places 0, 2
        // and 2.
        const int Lines = std::exchange(Places[Kind], First);
        // The group's length is the middle of its range on a log scale: kind 57 holds lengths from
        // 2.83 to 4 and gets 2^1.75, about 3.36.
        if (Lines > 0)
            FLengthGroups.push_back({First, std::exp2((Longest - Kind + 0.5) / 2)});
        First += Lines;
    }
    FEdgeLengths = {};
    // A single group is in order already, and an empty set has nothing to move.
    if (FLengthGroups.size() < 2)
        return;
    TRawVector<float> Vectors(FVectors.size());
    TRawVector<TColor> Colors(FColors.size());
    for (int Index = 0; Index < Count(); ++Index) {
        // Takes the next free place of the kind, so segments of one kind keep their order.
        const int Place = Places[KindOfLine[Index]]++;
        std::copy_n(&FVectors[6 * std::size_t(Index)], 6, &Vectors[6 * std::size_t(Place)]);
        Colors[Place] = FColors[Index];
    }
    FVectors = std::move(Vectors);
    FColors = std::move(Colors);
}

TSvkPoint TPlotRecLinePieces::EndPoint(int Index, int End) const
{
    return PointAt(FVectors, 2 * std::size_t(Index) + End, FOrigin);
}

void TPlotRecLinePieces::ExpandBoundingBox(TBox& Box) const
{
    ExpandByPackedPoints(Box, FVectors.data(), FVectors.size() / 3, 3, FOrigin);
}
