/*
 * Integrates soil stresses across a wall or slab into the forces N, Q and M at stations along its
 * centre line. ComputeSectionForces cuts the segment's line through the chosen elements; at each
 * point of that cut TSectionSoil cuts the normal line, and Integrate sums the tractions on it.
 * TSectionSoil reads the stresses of its elements once and isn't changed afterwards, which lets
 * the stations be computed in parallel.
 */
#include "forces/SectionForces.h"

#include "core/tasks/Tasks.h"
#include "forces/Quadrature.h"

namespace {

// The chosen elements that the sections of a segment can reach, with their stresses.
class TSectionSoil
{
public:
    TSectionSoil(const TResultData& Results, const TElementChoice& IsChosen, const TCutFrame& Frame,
                 double Radius, bool IsSmoothed)
        : FMesh(Results.Model().Mesh), FFrame(Frame)
    {
        for (const int Element : FindElementsNearCut(FMesh, Frame, Radius)) {
            if (!IsChosen(Element))
                continue;
            const auto Nodes = FMesh.ElementNodes(Element);
            const auto Along = [&](int Corner) { return Frame.Along(FMesh.UpdatedCoords()[Nodes[Corner]]); };
            const auto [From, To] = std::minmax({Along(0), Along(1), Along(2)});
            // Leaves out elements wholly before or behind the segment: for one from 0 to 10, an
            // element from 9 to 12 stays and one from 11 to 12 goes.
            if (To >= Frame.Start - Frame.Tolerance && From <= Frame.End + Frame.Tolerance) {
                FElements.push_back(Element);
                // Widened by the tolerance, so that a station on the border of an element finds it
                // despite round-off.
                FReaches.emplace_back(From - Frame.Tolerance, To + Frame.Tolerance);
            }
        }
        if (IsSmoothed)
            Results.NodeSmoothing(); // it is built in parallel only outside a parallel loop
        // Sized before the loop, so that each thread only fills entries of its own.
        FStresses.resize(FElements.size());
        ParallelFor(std::ssize(FElements), [&](std::int64_t First, std::int64_t End) {
            for (std::int64_t Index = First; Index < End; ++Index)
                FStresses[Index] = {Results, FElements[Index], IsSmoothed};
        });
    }

    // Ascending.
    std::span<const int> Elements() const { return FElements; }
    const TElementStresses& StressesOf(int Element) const
    {
        // The search relies on ascending elements, and Element must be one of them; for another it
        // would give the stresses of a neighbour or run past the end.
        return FStresses[std::ranges::lower_bound(FElements, Element) - FElements.begin()];
    }

    // The normal line at a station. Along a side between two elements it takes the one that lies towards
    // Inward.
    TSoilCut Section(const TSvkPoint& Station, double Radius, double Inward) const
    {
        TCutFrame Line = FFrame;
        Line.Origin = Station;
        // Inward turns the whole frame round. For a segment along (1, 0) with normal (0, 1),
        // Inward 1 gives the tangent (0, 1) and the normal (-1, 0), Inward -1 the opposite of
        // both. The one-sided cut thus picks the element on the other side.
        Line.Tangent = Inward * FFrame.Normal;
        Line.Normal = Line.Tangent.Perp2D();
        Line.Up = {}; // a level line shows the soil below it
        Line.Start = -Radius;
        Line.End = Radius;

        const double Position = FFrame.Along(Station);
        // Comparing reaches is cheap, and leaves only the few elements around the station to be
        // cut.
        std::vector<int> Candidates;
        for (std::size_t Index = 0; Index < FElements.size(); ++Index)
            if (FReaches[Index].first <= Position && Position <= FReaches[Index].second)
                Candidates.push_back(FElements[Index]);
        return CutSoilElements(FMesh, Line, Candidates, {.IsOneSided = true});
    }

private:
    // A reference to the mesh of the results, which must outlive this object.
    const TMesh& FMesh;
    const TCutFrame FFrame;
    // Elements, reaches and stresses share one index.
    std::vector<int> FElements;
    std::vector<std::pair<double, double>> FReaches; // along the segment
    std::vector<TElementStresses> FStresses;
};

// Sums the traction over the pieces of a section by five points on each. Every piece is integrated
// by itself, since the stress may jump from one element to the next.
std::array<double, 3> Integrate(const TDataModel& Model, const TSectionSoil& Soil, const TCutFrame& Frame,
                                const TSvkPoint& Station, const TSoilCut& Section)
{
    const bool IsAxisymmetric = Model.GenInfo.IsAxisymmetric();
    const auto ShapeValues = Model.Mesh.ElementType().ShapeFunctions->ShapeValues;
    constexpr double RoundOff = 1e-7; // of what adds up to a force, also far from the origin of coordinates
    double N = 0, Q = 0, M = 0, LargestForce = 0, LargestMoment = 0;
    for (const TCutPiece& Piece : Section.Pieces) {
        const int First = Piece.FirstPoint, Last = First + Piece.PointCount - 1;
        const TSvkPoint Along = Section.Coords[Last] - Section.Coords[First];
        const TElementStresses& Stresses = Soil.StressesOf(Piece.Element);
        for (const TGaussPoint& Point : LineRule()) {
            const TSvkPoint Position = Section.Coords[First] + Point.S * Along;
            // Local coordinates change linearly along a straight piece as long as the element's
            // sides are straight, so the two ends are enough.
            const TLocalPos Local = (1 - Point.S) * Section.Locals[First] + Point.S * Section.Locals[Last];
            // The weights of the rule add up to 1 and are scaled by the length: a uniform stress
            // of -100 over a piece of length 2 adds up to -200.
            const TSvkPoint Force = Point.Weight * Along.GetLength() * (IsAxisymmetric ? Position.X : 1) *
                                    Stresses.At(ShapeValues(Local)).TotalTraction(Frame.Tangent);
            N += TSvkPoint::InProd(Force, Frame.Tangent);
            Q -= TSvkPoint::InProd(Force, Frame.Normal);
            // A tension of 50 at the distance -0.5, on the right, adds +25.
            M -= TSvkPoint::InProd(Force, Frame.Tangent) * Frame.DistanceTo(Position);
            LargestForce += Force.GetLength();
            LargestMoment += Force.GetLength() * std::abs(Frame.DistanceTo(Position));
        }
    }
    // Sums are compared with the added sizes of their parts. If 1000 and -1000 leave 1e-5, the
    // limit is 1e-7 * 2000 = 2e-4, and the rest becomes 0.
    for (double* Sum : {&N, &Q})
        if (std::abs(*Sum) <= RoundOff * LargestForce)
            *Sum = 0;
    if (std::abs(M) <= RoundOff * LargestMoment)
        M = 0;
    // Only M is related to the station's own x. On the axis this would divide by zero, so there is
    // no value.
    if (IsAxisymmetric)
        M = std::abs(Station.X) > Frame.Tolerance ? M / Station.X : NAN;
    return {N, Q, M};
}

} // namespace

void TSectionForces::Append(const TSectionForces& Other)
{
    // The pieces are moved up before the coordinates are added, while the size is still that of
    // the former points: behind 6 points, a piece that began at 0 begins at 6. Other must be a
    // different object, as it is read while these vectors grow.
    for (TCutPiece Piece : Other.Stations.Pieces) {
        Piece.FirstPoint += int(Stations.Coords.size());
        Stations.Pieces.push_back(Piece);
    }
    std::ranges::copy(Other.Stations.Coords, std::back_inserter(Stations.Coords));
    std::ranges::copy(Other.Stations.Locals, std::back_inserter(Stations.Locals));
    for (const TSectionForce Force : SectionForces)
        std::ranges::copy(Other[Force], std::back_inserter(Values[int(Force)]));
}

TSectionForces ComputeSectionForces(const TResultData& Results, const TElementChoice& IsChosen,
                                    const TCenterLineSegment& Segment, bool IsSmoothed)
{
    const TDataModel& Model = Results.Model();
    TSectionForces Forces;
    // Set before the early return, so that an empty result knows its mesh too.
    Forces.Stations.Mesh = &Model.Mesh;
    const std::optional<TCutFrame> Frame = Segment.GetCrossSection(Model);
    // The soil is collected once for all stations, so the larger radius counts; each station then
    // uses its own.
    const double Radius = std::max(Segment.GetRadius(0), Segment.GetRadius(1));
    if (!Frame || !HasStresses(Results) || !(Radius > 0))
        return Forces;

    const TSectionSoil Soil(Results, IsChosen, *Frame, Radius, IsSmoothed);
    const TSoilCut& Stations = Forces.Stations = CutSoilElements(Model.Mesh, *Frame, Soil.Elements());
    // Sized in advance: every point has a fixed entry, and no thread makes a vector grow.
    for (std::vector<double>& Values : Forces.Values)
        Values.resize(Stations.Coords.size());
    ParallelFor(Stations.Count(), [&](std::int64_t First, std::int64_t End) {
        for (const TCutPiece& Piece : std::span(Stations.Pieces).subspan(First, End - First))
            for (int Point = 0; Point < Piece.PointCount; ++Point) {
                // Both ends of a piece look into it, so that a jump between two pieces stays a jump.
                const TSvkPoint& Station = Stations.Coords[Piece.FirstPoint + Point];
                // Only the last point of a piece looks back: three points get the directions 1, 1
                // and -1.
                const TSoilCut Section =
                    Soil.Section(Station, Segment.RadiusAt(Station), Point + 1 < Piece.PointCount ? 1 : -1);
                const auto Values = Integrate(Model, Soil, *Frame, Station, Section);
                for (std::size_t Force = 0; Force < Values.size(); ++Force)
                    Forces.Values[Force][Piece.FirstPoint + Point] = Values[Force];
            }
    });
    return Forces;
}
