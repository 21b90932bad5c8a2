#include "charts/documents/VisualizationDataCurves.h"

#include "curves/CurveQuantities.h"
#include "curves/CurveVariables.h"
#include "curves/GraphList.h"
#include "project/OutputProjectManager.h"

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
        TChartData::TSeries Series{NameOf(Model, Curve), CaptionOf(Model, Curve.X),
                                   CaptionOf(Model, Curve.Y)};
        for (std::size_t Step = 0; Step < FValues.Steps.size(); ++Step)
            Series.Points.push_back(
                {FValues.Steps[Step], X(Values.X[Step]), Y(Values.Y[Step]), FValues.IsBranch[Step]});
        Data.Series.push_back(std::move(Series));
    }
    return Data;
}
