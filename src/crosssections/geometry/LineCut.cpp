#include "crosssections/geometry/LineCut.h"

#include "crosssections/geometry/CurvedElement.h"
#include "crosssections/geometry/StraightElement.h"

#include <algorithm>
#include <bit>
#include <functional>

namespace {

// The stretch of the line inside one element or on its border; empty unless From < To.
struct TStretch
{
    double From = 0, To = 0;
    std::uint8_t Sides = AllSides; // one bit per direction of TSides: where the element lies beside the line
    int Element = -1;

    static constexpr std::uint8_t AllSides = 0xF;
    bool IsBesideLine() const { return Sides != AllSides; }
};

// The directions from a line that its elements may lie in, the one to show first. In 3D they are no multiples
// of an axis, so that none runs in the same wall as the line.
using TSides = TShortList<TSvkPoint, 4>;
TSides SidesOf(const TCutFrame& Frame)
{
    const TSvkPoint Shown = Frame.SideToShow();
    TSides Result;
    if (Frame.Type == cst2D) {
        Result.Add(Shown);
        Result.Add(-Shown);
        return Result;
    }
    const TSvkPoint Across = 0.37 * TSvkPoint::CrossProd(Frame.Tangent, Shown);
    for (const TSvkPoint& Side : {Shown + Across, Shown - Across, -Shown + Across, -Shown - Across})
        Result.Add(Side);
    return Result;
}

// Those that point into the half space of an element, behind a face that the line runs in.
std::uint8_t SidesBehind(const TSvkPoint& Outward, const TSides& Sides)
{
    std::uint8_t Result = 0;
    for (int Side = 0; Side < Sides.Count(); ++Side)
        if (TSvkPoint::InProd(Outward, Sides[Side]) < 0)
            Result |= 1 << Side;
    return Result;
}

TStretch StretchInTriangle(const TStraightElement& Element, const TCutFrame& Frame, const TSides& Sides)
{
    const TSlice Slice = Element.Slice(Frame);
    if (Slice.Points.Count() != 2)
        return {};
    const auto [From, To] = std::minmax({Frame.Along(Slice.Points[0]), Frame.Along(Slice.Points[1])});
    return {From, To,
            Slice.Side == TSliceSide::Both
                ? TStretch::AllSides
                : SidesBehind(Slice.Side == TSliceSide::Behind ? Frame.Normal : -Frame.Normal, Sides)};
}

// Clips the line by the plane of every face.
TStretch StretchInVolume(const TStraightElement& Element, const TCutFrame& Frame, const TSides& Sides)
{
    TStretch Stretch{Frame.Start, Frame.End};
    const TSvkPoint Inside = CenterOf(Element.Corners());
    for (const TFaceNodes& FaceNodes : Element.Shape().Faces) {
        TCorners Face;
        for (const int Corner : FaceNodes)
            Face.Add(Element.Corners()[Corner]);
        const auto Normal = PolygonNormal(Face, Frame.Tolerance);
        if (!Normal) // a collapsed side of a wedge
            continue;
        const TSvkPoint Center = CenterOf(Face);
        const TSvkPoint Outward = TSvkPoint::InProd(*Normal, Center - Inside) > 0 ? *Normal : -*Normal;
        // The line lies Offset + Slope * s outside the face.
        const double Offset = TSvkPoint::InProd(Outward, Frame.Origin - Center);
        const double Slope = TSvkPoint::InProd(Outward, Frame.Tangent);
        // Judged at the face's own corners, so that both elements of the face agree.
        const bool RunsInFace = std::abs(Slope) < 0.5 && std::ranges::all_of(Face, [&](const TSvkPoint& P) {
                                    return std::abs(Offset + Slope * Frame.Along(P)) <= Frame.Tolerance;
                                });
        if (RunsInFace) {
            Stretch.Sides &= SidesBehind(Outward, Sides);
            continue;
        }
        if (Slope > 0)
            Stretch.To = std::min(Stretch.To, -Offset / Slope);
        else if (Slope < 0)
            Stretch.From = std::max(Stretch.From, -Offset / Slope);
        else if (Offset > 0)
            return {};
    }
    return Stretch;
}

// Whether elements of different soils lie side by side along the line.
bool DoSoilsMeet(std::span<const TStretch> Stretches, double Tolerance,
                 const std::function<int(const TStretch&)>& SoilOf)
{
    std::vector<TStretch> BesideLine;
    std::ranges::copy_if(Stretches, std::back_inserter(BesideLine), &TStretch::IsBesideLine);
    std::ranges::sort(BesideLine, {}, &TStretch::From);
    for (auto First = BesideLine.begin(); First != BesideLine.end(); ++First)
        for (auto Next = First + 1; Next != BesideLine.end() && Next->From < First->To - Tolerance; ++Next)
            if (SoilOf(*First) != SoilOf(*Next))
                return true;
    return false;
}

// Drops the other elements beside the line. Returns the side that is left; zero if none lie beside it.
TSvkPoint KeepOneSide(std::vector<TStretch>& Stretches, const TSides& Sides)
{
    for (int Side = 0; Side < Sides.Count(); ++Side) {
        const auto IsThere = [Side](const TStretch& Stretch) { return (Stretch.Sides >> Side & 1) != 0; };
        if (std::ranges::any_of(Stretches, [&](const TStretch& Stretch) {
                return Stretch.IsBesideLine() && IsThere(Stretch);
            })) {
            std::erase_if(Stretches, std::not_fn(IsThere));
            return Sides[Side];
        }
    }
    return {};
}

// Gives every part of the line to one element, on the first side that has any, and returns the stretches in
// the order of the line. Ends within the tolerance become one, so neighbours join exactly and touched
// elements vanish.
std::vector<TStretch> ShareOut(std::vector<TStretch> Stretches, double Tolerance)
{
    std::vector<double> Ends, Stations;
    for (const TStretch& Stretch : Stretches)
        Ends.insert(Ends.end(), {Stretch.From, Stretch.To});
    std::ranges::sort(Ends);
    for (const double End : Ends)
        if (Stations.empty() || End - Stations.back() > Tolerance)
            Stations.push_back(End);
    const auto StationAt = [&](double End) {
        return std::ranges::upper_bound(Stations, End) - Stations.begin() - 1;
    };

    std::ranges::sort(Stretches, {}, [](const TStretch& Stretch) {
        return std::pair(std::countr_zero(Stretch.Sides), Stretch.Element);
    });
    std::vector<int> Owners(Stations.size(), -1); // from each station to the next
    for (const TStretch& Stretch : Stretches)
        std::replace(Owners.begin() + StationAt(Stretch.From), Owners.begin() + StationAt(Stretch.To), -1,
                     Stretch.Element);

    std::vector<TStretch> Result;
    for (std::size_t Station = 0; Station + 1 < Stations.size(); ++Station) {
        if (Owners[Station] < 0)
            continue;
        if (Station == 0 || Owners[Station] != Owners[Station - 1])
            Result.push_back({.From = Stations[Station], .Element = Owners[Station]});
        Result.back().To = Stations[Station + 1];
    }
    return Result;
}

std::uint8_t NodesPerEdge(const TElementTraits& Type)
{
    if (Type.SoilElemType == set2DTriangle15Nodes)
        return 5;
    return Type.NrNodes > TStraightElement::ShapeOf(Type).NodeIndices.Count() ? 3 : 2;
}

} // namespace

void AppendLinePieces(TSoilCut& Cut, const TCutFrame& Frame, std::span<const int> Elements,
                      const TSideRule& Rule, std::uint8_t Layer)
{
    const TMesh& Mesh = *Cut.Mesh;
    const TSides Sides = SidesOf(Frame);
    std::vector<TStretch> Stretches;
    const auto AddStretch = [&](int Index, const TStraightElement& Element) {
        TStretch Stretch = Frame.Type == cst2D ? StretchInTriangle(Element, Frame, Sides)
                                               : StretchInVolume(Element, Frame, Sides);
        Stretch.From = std::max(Stretch.From, Frame.Start);
        Stretch.To = std::min(Stretch.To, Frame.End);
        Stretch.Element = Index;
        if (Stretch.From < Stretch.To && std::isfinite(Stretch.To - Stretch.From))
            Stretches.push_back(Stretch);
    };
    for (const int Index : Elements) {
        const TSoilElem Soil = Mesh.Element(Index);
        const TStraightElement Element(Soil);
        if (!Element.HasVolume(Frame.Tolerance))
            continue;
        if (!Soil.IsCurved())
            AddStretch(Index, Element);
        else
            for (const TCorners& Part : TCurvedElement(Soil).Parts())
                AddStretch(Index, {Soil, Part});
    }

    std::erase_if(Stretches,
                  [&](const TStretch& Stretch) { return Stretch.To - Stretch.From <= Frame.Tolerance; });
    const auto SoilOf = [&](const TStretch& Stretch) { return Rule.Soils[Mesh.ClusterOf(Stretch.Element)]; };
    if (Rule.IsOneSided || (!Rule.Soils.empty() && DoSoilsMeet(Stretches, Frame.Tolerance, SoilOf)))
        if (const TSvkPoint Side = KeepOneSide(Stretches, Sides); Side != TSvkPoint())
            Cut.ShownSide = Side;

    const std::uint8_t PointCount = NodesPerEdge(Mesh.ElementType());
    for (const TStretch& Stretch : ShareOut(std::move(Stretches), Frame.Tolerance)) {
        Cut.Pieces.push_back({.Element = Stretch.Element,
                              .FirstPoint = int(Cut.Coords.size()),
                              .Layer = Layer,
                              .CornerCount = 2,
                              .PointCount = PointCount});
        const TStraightElement Element(Mesh.Element(Stretch.Element));
        for (int Point = 0; Point < PointCount; ++Point) {
            Cut.Coords.push_back(
                Frame.PointAt(std::lerp(Stretch.From, Stretch.To, double(Point) / (PointCount - 1))));
            Cut.Locals.push_back(Element.LocalPosition(Cut.Coords.back()));
        }
    }
}
