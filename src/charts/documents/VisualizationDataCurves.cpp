#include "charts/documents/VisualizationDataCurves.h"

#include "core/text/MarkupText.h"
#include "curves/CurveQuantities.h"
#include "curves/CurveVariables.h"
#include "curves/GraphList.h"
#include "project/OutputProjectManager.h"

#include <map>
#include <ranges>

TVisualizationDataCurves::TVisualizationDataCurves(TOutputProjectManager& ProjectManager, TGraph Graph)
    : TChartDocument(ProjectManager), FGraph(std::move(Graph))
{
}

std::unique_ptr<TVisualizationDataBase> TVisualizationDataCurves::Clone() const
{
    return std::make_unique<TVisualizationDataCurves>(ProjectManager(), FGraph);
}

void TVisualizationDataCurves::SetGraph(TGraph Graph)
{
    if (Graph.Curves != FGraph.Curves || FOutcome.IsStopped || !FOutcome.UnreadableFiles.isEmpty()) {
        FValues = {};
        FIsInitialized = false;
    }
    FGraph = std::move(Graph);
}

void TVisualizationDataCurves::Save()
{
    ProjectManager().CurvesManager().PrepareGraphs().Save(FGraph);
}

void TVisualizationDataCurves::Initialize()
{
    FValues = ProjectManager().CurvesManager().Reader().Read(FGraph.Curves);
    FOutcome = FValues.Outcome;
    TChartDocument::Initialize();
}

bool TVisualizationDataCurves::DependsOnUnits() const
{
    return std::ranges::any_of(FGraph.Curves, [](const TCurve& Curve) {
        return Curve.X.Quantity() == ctCalcParameter || Curve.Y.Quantity() == ctCalcParameter;
    });
}

// It names what its curves show. They share their unit, unless the file was edited by hand.
TChartData::TAxis TVisualizationDataCurves::AxisOf(TCurveSource TCurve::*Source) const
{
    QStringList Captions, Units;
    bool IsStep = true;
    for (const TCurve& Curve : FGraph.Curves)
        if (IsAvailable(DataModel(), Curve.X) && IsAvailable(DataModel(), Curve.Y)) {
            Captions += CaptionOf(DataModel(), Curve.*Source);
            Units += UnitOf(DataModel(), Curve.*Source);
            IsStep &= (Curve.*Source).Variable() && !(Curve.*Source).Variable()->Field;
        }
    Captions.removeDuplicates();
    Units.removeDuplicates();
    return {.Caption = Captions.join(", "), .Unit = Units.join(", "), .HasWholeNumbers = IsStep};
}

TChartData TVisualizationDataCurves::ChartData() const
{
    const TDataModel& Model = DataModel();
    TChartData Data{.Title = FGraph.Settings.ChartTitle,
                    .X = AxisOf(&TCurve::X),
                    .Y = AxisOf(&TCurve::Y),
                    .HasLegend = FGraph.Settings.LegendActive,
                    .HasMarkers = true};
    Data.X.IsInverted = FGraph.Settings.IsXInverted;
    Data.Y.IsInverted = FGraph.Settings.IsYInverted;
    for (std::size_t Index = 0; Index < FValues.Curves.size(); ++Index) {
        const TCurve& Curve = FGraph.Curves[Index];
        const TCurveValues::TSeries& Values = FValues.Curves[Index];
        const TUnitConversion X = ConversionOf(Model, Curve.X), Y = ConversionOf(Model, Curve.Y);
        std::map<int, std::size_t> SeriesOfBranch;
        for (std::size_t Step = 0; Step < FValues.Steps.size(); ++Step) {
            const auto [Found, IsNew] =
                SeriesOfBranch.try_emplace(FValues.Branches[Step], Data.Series.size());
            const auto AddPoint = [&, Series = Found->second](std::size_t At) {
                Data.Series[Series].Points.push_back({FValues.Steps[At], X(Values.X[At]), Y(Values.Y[At])});
            };
            if (IsNew) {
                Data.Series.push_back({NameOf(Model, Curve) + NameOfBranch(FValues.Branches[Step]),
                                       CaptionOf(Model, Curve.X), CaptionOf(Model, Curve.Y)});
                if (const std::optional<std::size_t> Start = StartOfPhase(Step))
                    AddPoint(*Start);
            }
            AddPoint(Step);
        }
    }
    return Data;
}

// The last step before the phase of Step, which need not be the one listed before it.
std::optional<std::size_t> TVisualizationDataCurves::StartOfPhase(std::size_t Step) const
{
    const TPhaseData* Phase = ProjectManager().PhaseList().GetPhase(FValues.Phases[Step]);
    if (!Phase)
        return {};
    const auto Before = FValues.Phases | std::views::take(Step) | std::views::reverse;
    const auto Found = std::ranges::find(Before, Phase->Parameters.StartPhase);
    return Found == Before.end() ? std::nullopt : std::optional(Step - 1 - (Found - Before.begin()));
}

// It is known by the phase that it leads to. Most charts have one branch only, which needs no name.
QString TVisualizationDataCurves::NameOfBranch(int Branch) const
{
    if (std::ranges::count(FValues.Branches, Branch) == std::ssize(FValues.Branches))
        return {};
    const auto Last = std::ranges::find(FValues.Branches | std::views::reverse, Branch).base() - 1;
    const TPhaseData* Phase =
        ProjectManager().PhaseList().GetPhase(FValues.Phases[Last - FValues.Branches.begin()]);
    return Phase ? ", " + EscapeMarkupText(Phase->Description()) : QString();
}
