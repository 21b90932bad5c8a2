#include "crosssections/geometry/LineCut.h"

#include "crosssections/geometry/StraightElement.h"

#include <algorithm>

namespace {

// The stretch of the line inside one element or on its border; empty unless From < To.
struct TStretch
{
    double From = 0, To = 0;
    bool IsInFront = false; // 2D: along a side of an element in front of the line
    int Element = -1;
};

TStretch StretchInTriangle(const TStraightElement& Element, const TCutFrame& Frame)
{
    const TSlice Slice = Element.Slice(Frame);
    if (Slice.Points.Count() != 2)
        return {};
    const auto [From, To] = std::minmax({Frame.Along(Slice.Points[0]), Frame.Along(Slice.Points[1])});
    return {From, To, Slice.Side == TSliceSide::InFront};
}

// Clips the line by the plane of every face.
TStretch StretchInVolume(const TStraightElement& Element, const TCutFrame& Frame)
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
        if (RunsInFace)
            continue;
        if (Slope > 0)
            Stretch.To = std::min(Stretch.To, -Offset / Slope);
        else if (Slope < 0)
            Stretch.From = std::max(Stretch.From, -Offset / Slope);
        else if (Offset > 0)
            return {};
    }
    return Stretch;
}

// Gives every part of the line to one element, and returns the stretches in the order of the line. Ends
// within the tolerance become one, so neighbours join exactly and touched elements vanish.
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

    std::ranges::sort(Stretches, {}, [](const TStretch& S) { return std::pair(S.IsInFront, S.Element); });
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
                      std::uint8_t Layer)
{
    const TMesh& Mesh = *Cut.Mesh;
    std::vector<TStretch> Stretches;
    for (const int Index : Elements) {
        const TStraightElement Element(Mesh.Element(Index));
        if (!Element.HasVolume(Frame.Tolerance))
            continue;
        TStretch Stretch =
            Frame.Type == cst2D ? StretchInTriangle(Element, Frame) : StretchInVolume(Element, Frame);
        Stretch.From = std::max(Stretch.From, Frame.Start);
        Stretch.To = std::min(Stretch.To, Frame.End);
        Stretch.Element = Index;
        if (Stretch.From < Stretch.To && std::isfinite(Stretch.To - Stretch.From))
            Stretches.push_back(Stretch);
    }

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
