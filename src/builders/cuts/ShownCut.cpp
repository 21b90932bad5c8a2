/*
 * Reduces the soil of a cut to what one view shows: visible elements, distinct points, values,
 * principal crosses. ForEachValue picks among these by plot type and hands them to a visitor.
 * Values and Crosses are cached under keys that hold the cut's revision, so a rebuilt cut yields
 * new results at the next call. Nothing here builds the cut, so callers must do that first.
 */
#include "builders/cuts/ShownCut.h"

#include "results/Smoothable.h"

#include <QSet>

#include <numeric>

namespace {

// Points closer than about this fraction of the mesh's diagonal are the same place.
constexpr double SamePlace = 1e-7;

TValueKey KeyOf(const TPlotContext& Context)
{
    return {Context, Context.DisplayManager.Quantity()};
}

// The sum starts from T(), which must be a zero, and PointCount must not be 0. Four points with
// the values 1, 2, 3 and 6 give 0.25 * 12 = 3.
template <typename T> T MeanOver(const TCutPiece& Piece, const std::vector<T>& AtPoints)
{
    const auto First = AtPoints.begin() + Piece.FirstPoint;
    return (1.0 / Piece.PointCount) * std::accumulate(First, First + Piece.PointCount, T());
}

} // namespace

std::vector<int> TShownCut::Elements(const TPlotContext& Context) const
{
    std::vector<int> Shown = Soil().Elements();
    // Tests visibility alone. Elements in which the quantity doesn't apply stay in the list, so
    // ForEachElementValue has to skip them itself.
    std::erase_if(Shown, [&](int Element) { return !Context.IsElementShown(Element); });
    return Shown;
}

std::vector<TCutPoint> TShownCut::DistinctPoints(const TPlotContext& Context) const
{
    const TSoilCut& Cut = Soil();
    const TSvkPoint Origin = Context.Mesh.Bounds().Min;
    // With a diagonal of 100 a grid cell is 1e-5 wide, so this is 1e5. Points much closer than a
    // cell usually round to the same one, but not if a cell border runs between them.
    const double CellsPerUnit = 1 / (SamePlace * Context.Mesh.Bounds().Diagonal());
    const TDisplayManager& Display = Context.DisplayManager;
    // An unsmoothed quantity that could be smoothed may jump between elements, so there each
    // element keeps its own point. Otherwise one point per place and cluster is enough.
    const bool SharesValues =
        Display.IsSmoothed() ||
        !IsSmoothable(Context.DataModel, {Display.Quantity(), Display.Parameter}, {fsSoil});
    QSet<std::size_t> Seen; // hashes of grid cell and cluster or element
    Seen.reserve(qsizetype(Cut.Coords.size() / 2));
    std::vector<TCutPoint> Points;
    for (int Index = 0; Index < Cut.Count(); ++Index) {
        const TCutPiece& Piece = Cut.Pieces[Index];
        if (!HasValues(Context, Piece.Element))
            continue;
        // The points beyond NrVisiblePoints are the last of a piece, so stopping early leaves them
        // out.
        for (int Point = Piece.FirstPoint; Point < Piece.FirstPoint + Cut[Index].NrVisiblePoints(); ++Point) {
            const TSvkPoint P = CellsPerUnit * (Cut.Coords[Point] - Origin);
            // Counted from the corner of the mesh, a coordinate within the bounds stays below
            // about 1 / SamePlace = 1e7 cells. Four entries of one type leave no padding bytes
            // that could disturb the hash.
            const long long Place[] = {std::llround(P.X), std::llround(P.Y), std::llround(P.Z),
                                       SharesValues ? Context.Mesh.ClusterOf(Piece.Element) : Piece.Element};
            const qsizetype Before = Seen.size();
            // The set grows only for a new hash, so comparing sizes replaces a separate lookup.
            Seen.insert(qHashBits(Place, sizeof Place));
            if (Seen.size() > Before)
                Points.push_back({Point, Piece.Element});
        }
    }
    return Points;
}

// ---- Values ----

TCutQuery TShownCut::Query(const TPlotContext& Context, TContourType Quantity) const
{
    return FCut.Query(Context.ResultData, Quantity, Context.DisplayManager.QueryOptions());
}

const std::vector<double>& TShownCut::Values(const TPlotContext& Context) const
{
    return FValues.Get({KeyOf(Context), FCut.Revision()},
                       [&] { return Query(Context, Context.DisplayManager.Quantity()).Values(Soil()); });
}

const std::vector<TCutCross>& TShownCut::Crosses(const TPlotContext& Context) const
{
    const bool AtCenters = Is(Context.DisplayManager.PlotType(), TPlotTrait::IsAtCenters);
    // Unlike the key of Values, this one holds the visibility of the elements, because FindCrosses
    // leaves out hidden ones while Values covers every point of the cut.
    return FCrosses.Get({KeyOf(Context), FCut.Revision(),
                         Context.VisibilityManager.Leaves(TEntityKind::SoilElem).Revision(), AtCenters},
                        [&] { return FindCrosses(Context, AtCenters); });
}

std::vector<TCutCross> TShownCut::FindCrosses(const TPlotContext& Context, bool AtCenters) const
{
    // Each cross is the mean over a run of points: all of an element, or a single one.
    std::vector<TCutPiece> Runs;
    if (AtCenters) {
        // Pieces of one element and layer are joined, which needs them and their points to be
        // consecutive: 4 points from index 10 and 5 from index 14 become a run of 9 from 10. An
        // element without values never opens a run, so its later pieces are refused as well.
        for (const TCutPiece& Piece : Soil().Pieces)
            if (!Runs.empty() && Runs.back().Element == Piece.Element && Runs.back().Layer == Piece.Layer)
                Runs.back().PointCount += Piece.PointCount;
            else if (HasValues(Context, Piece.Element))
                Runs.push_back(Piece);
    } else {
        for (const auto& [Point, Element] : DistinctPoints(Context))
            Runs.push_back({.Element = Element, .FirstPoint = Point, .PointCount = 1});
    }

    // The tensor components are averaged first and the axes found from the means, since principal
    // values and directions of single points can't be averaged meaningfully.
    const std::vector<TPrincipalAxes> Axes = TElementTensors(Context).AtPoints([&](TContourType Component) {
        const std::vector<double> AtPoints = Query(Context, Component).Values(Soil());
        std::vector<double> Means(Runs.size());
        std::ranges::transform(Runs, Means.begin(),
                               [&](const TCutPiece& Run) { return MeanOver(Run, AtPoints); });
        return Means;
    });
    std::vector<TCutCross> Result;
    Result.reserve(Runs.size());
    // Result.size() is read before push_back adds the cross, so it is the index of the current run
    // in Axes.
    for (const TCutPiece& Run : Runs)
        Result.push_back({MeanOver(Run, Soil().Coords), Run.Element, Axes[Result.size()]});
    return Result;
}

void TShownCut::ForEachValue(const TPlotContext& Context,
                             const std::function<void(const TShownValue&)>& Visit) const
{
    const TPlotType PlotType = Context.DisplayManager.PlotType();
    if (ShowsPrincipalDirections(PlotType)) {
        // A cross gives one visit per axis, all at the same position.
        for (const TCutCross& Cross : Crosses(Context))
            for (const TPrincipalAxes::TAxis& Axis : Cross.Axes.Axes)
                Visit({Axis.Value, Cross.Position, Cross.Element});
    } else if (PlotType == ptNodeLabels) {
        ForEachElementValue(Context, nspNode, Visit);
    } else if (ShowsStressPointValues(PlotType)) {
        ForEachElementValue(Context, nspStressPoint, Visit);
    } else {
        // A point where pieces meet is visited once for each piece. MeshPoint keeps its -1 here.
        const std::vector<double>& AtPoints = Values(Context);
        for (int Index = 0; Index < Soil().Count(); ++Index) {
            const TCutPiece& Piece = Soil().Pieces[Index];
            if (HasValues(Context, Piece.Element))
                for (int Point = Piece.FirstPoint; Point < Piece.FirstPoint + Soil()[Index].NrVisiblePoints();
                     ++Point)
                    Visit({AtPoints[Point], Soil().Coords[Point], Piece.Element});
        }
    }
}

void TShownCut::ForEachElementValue(const TPlotContext& Context, TNSPType Kind,
                                    const std::function<void(const TShownValue&)>& Visit) const
{
    const TResultQuery Quantity = Context.DisplayedQuantity();
    for (const int Index : Elements(Context)) {
        if (Context.IsElementSkipped(Index))
            continue;
        const TSoilElem Element = Context.Mesh.Element(Index);
        const int Count = Kind == nspNode ? Element.NrNodes() : Element.NrStressPoints();
        for (int Local = 0; Local < Count; ++Local) {
            // Local counts from 0 in the query and in the element alike, so value and position
            // belong together. Node numbers are shown from 1: index 0 becomes 1.
            const double Value = Quantity.Value({Kind, Index, Local});
            if (Kind == nspNode)
                Visit({Value, Element.Node(Local).UpdatedCoord(), Index, Element.Node(Local).Index() + 1});
            else
                Visit({Value, Element.StressPoint(Local).Coord(true), Index,
                       Element.StressPoint(Local).Number()});
        }
    }
}
