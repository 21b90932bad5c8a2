/*
 * Computes the section forces along the centre lines of a 2D model and draws one of them as a
 * filled diagram. FindRange brings the segments in line with the mesh and the shown soil, then
 * walks the stations for the extremes; DoDrawPlot and CollectValues go over the same segments
 * afterwards, so they rely on it having run. All three get their numbers from ForcesOf, which
 * keeps a result per segment in FForces. Lines drawn for a segment carry its index as a negative
 * link, which SegmentOf turns back into the index.
 */
#include "builders/forces/VisualizationSoilStructureForces.h"

#include "builders/drawers/Distributions.h"

namespace {

constexpr double CenterLineWidth = 2;

// Links from 0 on are annotations.
int ToLink(int Index)
{
    // Index 0 becomes link -1 and index 2 becomes -3. The mapping is its own inverse, since -1 -
    // (-3) = 2, so SegmentOf uses it to decode.
    return -1 - Index;
}

} // namespace

int TVisualizationSoilStructureForces::SegmentOf(const T3DElemSide& Item) const
{
    // An annotation link such as 4 gives -5 here and fails the range check below, so it needs no
    // test of its own.
    const int Index = ToLink(Item.Elem);
    return Item.Side == T3DElemSide::GenericLink && IsValidIndex(Index, int(FCenterLines.Segments().size()))
               ? Index
               : -1;
}

TSectionForce TVisualizationSoilStructureForces::ShownForce() const
{
    // The cast is not checked at run time, so this builder must be given a display manager of
    // exactly this kind.
    return static_cast<const TDisplayManagerSoilStructure&>(DisplayManager()).SectionForce();
}

double TVisualizationSoilStructureForces::UnitFactor() const
{
    return DataModel().GenInfo.GetConversionFactor(UnitTypeOf(ShownForce()));
}

const TSectionForces& TVisualizationSoilStructureForces::ForcesOf(const TPlotContext& Context,
                                                                  int Index) const
{
    // Results of segments that keep their index survive the resize. A reference returned earlier
    // holds only until the number of segments changes.
    FForces.resize(FCenterLines.Segments().size());
    const TCenterLineSegment& Segment = FCenterLines.Segments()[Index];
    const bool IsSmoothed = Context.DisplayManager.SmoothMode;
    // The shown force is not part of the key: a result holds the forces side by side and callers
    // pick one by index, so switching the diagram needs no new computation.
    return FForces[Index].Get(
        {Context.ResultData.Revision(), Context.VisibilityManager.Leaves(TEntityKind::SoilElem).Revision(),
         IsSmoothed, Segment},
        [&] {
            return ComputeSectionForces(
                Context.ResultData, [&](int Element) { return Context.IsElementShown(Element); }, Segment,
                IsSmoothed);
        });
}

std::optional<TDisplayedRange> TVisualizationSoilStructureForces::FindRange(const TPlotContext& Context)
{
    // Must come first, because the loop below and later drawing use the segments that this call
    // leaves behind.
    FCenterLines.FollowMesh(Context.DataModel, [&](int Element) { return Context.IsElementShown(Element); });
    const double Factor = UnitFactor();
    DisplayManager().ScaleFactors().SetUnitFactor(DisplayManager().GetScaleGroup(), Factor);
    TDisplayedRange Range;
    for (int Segment = 0; Segment < std::ssize(FCenterLines.Segments()); ++Segment) {
        const TSectionForces& Forces = ForcesOf(Context, Segment);
        for (std::size_t Station = 0; Station < Forces.Stations.Coords.size(); ++Station) {
            // The copy shows whether this station moved a limit. The comparisons are strict, so
            // the first of equal extremes keeps its position: for 3, 5, 5, -2 the maximum lies at
            // the first 5. They are separate tests because one value can move both limits. Without
            // any station, the positions keep their earlier contents.
            const TDisplayedRange Before = Range;
            Widen(Range, Factor * Forces[ShownForce()][Station], -1, -1);
            if (Range.MinValue < Before.MinValue)
                FExtremePositions[0] = Forces.Stations.Coords[Station];
            if (Range.MaxValue > Before.MaxValue)
                FExtremePositions[1] = Forces.Stations.Coords[Station];
        }
    }
    return Range;
}

std::vector<double> TVisualizationSoilStructureForces::CollectValues(const TPlotContext& Context) const
{
    std::vector<double> Values;
    // Converted with the same unit factor as the range, so that both can be compared; NaN and
    // infinite values are left out.
    for (int Segment = 0; Segment < std::ssize(FCenterLines.Segments()); ++Segment)
        for (const double Value : ForcesOf(Context, Segment)[ShownForce()])
            if (std::isfinite(Value))
                Values.push_back(UnitFactor() * Value);
    return Values;
}

void TVisualizationSoilStructureForces::DoDrawPlot(const TPlotContext& Context)
{
    TVisualizationModel2D::DoDrawPlot(Context);
    TDistributionDrawer Diagram(Context);
    const double Factor = UnitFactor();
    for (int Index = 0; Index < std::ssize(FCenterLines.Segments()); ++Index) {
        const TCenterLineSegment& Segment = FCenterLines.Segments()[Index];
        const TSectionForces& Forces = ForcesOf(Context, Index);
        // A moment is drawn on the side of the tension.
        const TSvkPoint Direction = ShownForce() == TSectionForce::M ? -Segment.Normal() : Segment.Normal();
        const auto EndAt = [&](int Station) {
            return TDistributionEnd{Forces.Stations.Coords[Station], Direction,
                                    Factor * Forces[ShownForce()][Station]};
        };
        // Pieces are stretches of the common station list, and only neighbours within a piece are
        // joined, which leaves the gaps between pieces open. A piece with FirstPoint 4 and
        // PointCount 3 gives the parts 4-5 and 5-6; a piece of one point gives none.
        for (const TCutPiece& Piece : Forces.Stations.Pieces)
            for (int Station = Piece.FirstPoint + 1; Station < Piece.FirstPoint + Piece.PointCount; ++Station)
                Diagram.DrawDistributionFilled(EndAt(Station - 1), EndAt(Station));
        Context.PlotData.AddPipe(Segment.GetPoint(0), Segment.GetPoint(1), layerAboveStructures,
                                 {.Color = Context.Color(clStructureForces),
                                  .Width = CenterLineWidth,
                                  .Item = T3DElemSide::Link(ToLink(Index))});
    }
}

// The outline of the soil that each segment's sections cover.
void TVisualizationSoilStructureForces::DrawHighlights(const TPlotContext& Context)
{
    TVisualizationModel2D::DrawHighlights(Context);
    for (int Index = 0; FShowRadiiInfluence && Index < std::ssize(FCenterLines.Segments()); ++Index) {
        const TCenterLineSegment& Segment = FCenterLines.Segments()[Index];
        // The radius is taken at each end separately, so the outline may be a trapezium: radii 2
        // and 3 put the corners at +2, +3, -3 and -2 from the centre line.
        const auto Corner = [&](int End, double Side) {
            return Segment.GetPoint(End) + Side * Segment.GetRadius(End) * Segment.Normal();
        };
        // The corners run round the outline, as the loop joins each to the next and the last to
        // the first. In another order the sides would cross.
        const std::array Corners{Corner(0, 1), Corner(1, 1), Corner(1, -1), Corner(0, -1)};
        // With FSelectedSegment at -1 no index matches, and the outlines are all dashed.
        const bool IsSelected = Index == FSelectedSegment;
        const TColor Color = Context.Color(IsSelected ? clSelectedObjects : clPenColor);
        for (int Side = 0; Side < 4; ++Side)
            Context.PlotData.AddLine(Corners[Side], Corners[(Side + 1) % 4], layerInteraction,
                                     {.Color = Color,
                                      .Width = IsSelected ? 3.0 : 2.0,
                                      .Pen = IsSelected ? Qt::SolidLine : Qt::DashLine,
                                      .Item = T3DElemSide::Link(ToLink(Index))});
        if (IsSelected)
            Context.PlotData.AddSelectedPipe(Segment.GetPoint(0), Segment.GetPoint(1), CenterLineWidth,
                                             layerInteraction, Color);
    }
}
