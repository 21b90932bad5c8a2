/*
 * Finds the displayed range of a cut, moves picks onto it, and draws the line and the letters for
 * the derived builders. FindRange rebuilds the cut, drops the surface if the revision changed,
 * then visits the shown values for the range and the positions of its extremes. A pick goes
 * through ProcessHitData first, because CoordAtHit and ValueAtHit rely on the element and local
 * position that it stores.
 */
#include "builders/cuts/VisualizationCrossSection.h"

#include "builders/cuts/CutPosition.h"
#include "builders/cuts/CutSoil.h"

namespace {

bool ShowsValues(const TDisplayManager& Display)
{
    return Display.DisplayType().HasScalar() && !Display.DisplayType().HasPlasticPoints();
}

} // namespace

// FShownCut is initialized from FCrossSectionData in the class, so the latter must stay declared
// before it.
TVisualizationCrossSection::TVisualizationCrossSection(TOutputProjectManager& ProjectManager,
                                                       const TViewParts& Parts,
                                                       TBaseCrossSection& CrossSectionData)
    : TVisualizationBase(ProjectManager, Parts), FCrossSectionData(CrossSectionData)
{
}

// ---- Values ----

std::optional<TDisplayedRange> TVisualizationCrossSection::FindRange(const TPlotContext& Context)
{
    TDisplayManager& Display = DisplayManager();
    FCrossSectionData.BuildCrossSectionList();
    // The build above may raise the revision, so it has to come first. The exchange stores the new
    // revision and returns the old one, which makes the test true once per change.
    if (std::exchange(FCutRevision, FCrossSectionData.Revision()) != FCrossSectionData.Revision())
        InvalidateSurface();

    if (Display.IsConnectivityPlot()) // it scales the offset of interfaces
        return Context.Values.Range({TValueSource::AllSoilNodes, ctCUtot});
    if (!ShowsValues(Display))
        return std::nullopt;
    TDisplayedRange Range;
    // Widening comes before the comparisons, so a value equals a limit exactly if it is an extreme
    // so far. For 3, 1, 2 the first sets both positions, the second moves only the minimum, and
    // the third changes nothing. Of equal extremes the last visited gives the position, and NaN
    // never matches.
    FShownCut.ForEachValue(Context, [&](const TShownValue& At) {
        Widen(Range, At.Value, At.MeshPoint, At.Element + 1);
        if (At.Value == Range.MinValue)
            FMinPosition = At.Position;
        if (At.Value == Range.MaxValue)
            FMaxPosition = At.Position;
    });
    // The function gives the range over the model instead of the cut. Cut quantities have no
    // values at nodes or stress points, so the related principal quantity is used for them.
    FScale.SetRange(Context, Display, Range, [&] {
        using enum TValueSource;
        const TContourType Quantity = Display.Quantity();
        return IsCutQuantity(Quantity)
                   ? Context.Values.Range({PrincipalValues, PrincipalQuantityOf(Quantity)})
                   : Context.Values.Range(
                         {IsSoilNodeContourType(Quantity) ? AllSoilNodes : StressPoints, Quantity});
    });
    // Listeners are told after FScale has the range. The result is empty because the range went
    // there and not to the caller.
    OnMinMaxCalculated.Notify();
    return std::nullopt;
}

std::vector<double> TVisualizationCrossSection::CollectValues(const TPlotContext& Context) const
{
    // Builds the cut itself, so it doesn't depend on an earlier FindRange.
    FCrossSectionData.BuildCrossSectionList();
    std::vector<double> Values;
    if (ShowsValues(Context.DisplayManager))
        FShownCut.ForEachValue(Context, [&](const TShownValue& At) {
            if (std::isfinite(At.Value))
                Values.push_back(At.Value);
        });
    return Values;
}

// ---- Picks ----

void TVisualizationCrossSection::ProcessHitData(THitData& Hit) const
{
    const TCutFrame Frame = FShownCut.Frame();
    if (Hit.IsSoilSide()) {
        const std::optional<TCutPosition> Position =
            FindCutPosition(FShownCut.Soil(), Frame, Hit.Location, Hit.SoilElem ? Hit.SoilElem.Index() : -1);
        // Without a position on the cut the element is cleared, and CoordAtHit then falls back to
        // the base class.
        Hit.SoilElem = Position ? DataModel().Mesh.Element(Position->Element) : TSoilElem();
        if (Position) {
            Hit.Location = Position->Coord;
            Hit.Local = Position->Local;
        }
    } else {
        TVisualizationBase::ProcessHitData(Hit);
    }
    Hit.Normal = Frame.Normal;
}

// On the updated mesh the two positions cancel and the location is returned as it is. Otherwise
// the displacement is taken off: at X = 5.2 with a displacement of 0.2, 5.2 + (5.0 - 5.2) gives
// 5.0.
TSvkPoint TVisualizationCrossSection::CoordAtHit(const THitData& Hit, bool IsUpdatedMesh) const
{
    if (!Hit.IsSoilSide() || !Hit.SoilElem)
        return TVisualizationBase::CoordAtHit(Hit, IsUpdatedMesh);
    // The cut shows the soil where it is in the loaded step.
    return Hit.Location +
           (Hit.SoilElem.PositionAt(Hit.Local, IsUpdatedMesh) - Hit.SoilElem.PositionAt(Hit.Local, true));
}

double TVisualizationCrossSection::ValueAtHit(TContourType Quantity, const THitData& Hit) const
{
    // Hit.Local must be that of the cut position, as ProcessHitData leaves it; -1 stands for no
    // element.
    if (Hit.IsSoilSide())
        return FShownCut.Query(Context(), Quantity)
            .Value(Hit.SoilElem ? Hit.SoilElem.Index() : -1, Hit.Local);
    // Nodes and stress points lie beside the cut.
    return IsCutQuantity(Quantity) ? NAN : TVisualizationBase::ValueAtHit(Quantity, Hit);
}

// ---- Parts of the picture ----

void TVisualizationCrossSection::DrawLine(const TPlotContext& Context) const
{
    // It shows where the line leaves the soil.
    for (const std::vector<TSvkPoint>& Ends : FCrossSectionData.Outlines())
        Context.PlotData.AddLine(Ends[0], Ends[1], layerMain,
                                 {.Color = Context.Color(clCrossSection), .Width = 1, .Pen = Qt::DashLine});
    const TPlotType PlotType = Context.DisplayManager.PlotType();
    if (PlotType == ptDistribution || PlotType == ptDistributionOpen)
        DrawCutDistribution(Context, FShownCut);
    DrawCutLinePieces(Context, FShownCut);
}

void TVisualizationCrossSection::DrawLetters(const TPlotContext& Context) const
{
    // The corners of other planes are arbitrary, and may lie far outside the model.
    if (!FCrossSectionData.GetCSPoints().IsLine() && FCrossSectionData.CrossSectionType() != cstVertical)
        return;
    const QString Letter = FCrossSectionData.ID();
    // Front and back are read unchecked, so no outline may be empty. Each outline gets its own
    // pair of letters.
    for (const std::vector<TSvkPoint>& Outline : FCrossSectionData.Outlines())
        for (const auto& [Position, Text] :
             {std::pair(Outline.front(), Letter), {Outline.back(), Letter + u'*'}})
            Context.PlotData
                .AddText(Position, Text, layerTopMost,
                         {.Color = Context.Color(clPenColor),
                          .Background = Context.Color(clHintBoxBg),
                          .IsTransparent = !FCrossSectionData.MultiLayer(), // they may cover each other
                          .Font = {.Size = 10, .Bold = true},
                          .Alignment = Qt::AlignHCenter | Qt::AlignBottom})
                .IsDepthSensitive = false;
}
