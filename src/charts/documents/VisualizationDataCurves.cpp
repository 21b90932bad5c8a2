/*
 * Charts values over the steps of a project, from a copy of a graph definition. Initialize reads
 * all curves at once into FValues, whose Steps, Phases and Branches run in parallel, with one
 * series of values for each curve of FGraph in the same order. ChartData splits every curve by
 * branch of the phase tree and joins each branch to the step that it starts from. SetGraph must
 * therefore drop the values whenever they no longer match the curves.
 */
#include "charts/documents/VisualizationDataCurves.h"

#include "core/math/FieldSize.h"
#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "curves/CurveQuantities.h"
#include "curves/CurveVariables.h"
#include "curves/CurvesManager.h"
#include "curves/GraphList.h"
#include "project/OutputProjectManager.h"
#include "storage/quantities/QuantityFacts.h"

#include <cmath>
#include <ranges>
#include <set>

TVisualizationDataCurves::TVisualizationDataCurves(TOutputProjectManager& ProjectManager, TGraph Graph)
    : TChartDocument(ProjectManager), FGraph(std::move(Graph))
{
}

void TVisualizationDataCurves::SetGraph(TGraph Graph)
{
    // A change of title, legend or direction of an axis keeps the values that were read. A stopped
    // reading or unreadable files drop them even for equal curves, so that the next Initialize
    // tries again.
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
    // A curve counts only if both of its sources are available; otherwise an axis would name
    // something that has no values.
    for (const TCurve& Curve : FGraph.Curves)
        if (IsAvailable(DataModel(), Curve.X) && IsAvailable(DataModel(), Curve.Y)) {
            Captions += CaptionOf(DataModel(), Curve.*Source);
            Units += UnitOf(DataModel(), Curve.*Source);
            // One source that is not a variable without a Field is enough to clear this for the
            // whole axis.
            IsStep &= (Curve.*Source).Variable() && !(Curve.*Source).Variable()->Field;
        }
    Captions.removeDuplicates();
    Units.removeDuplicates();
    // The flag started as true, so without any counted curve it would claim a step axis.
    IsStep &= !Captions.isEmpty();
    // Steps in the order 1, 2, 5, 3, 4 are handed over as a list; in rising order, or on another
    // axis, the list stays empty.
    const bool IsInOrder = std::ranges::is_sorted(FValues.Steps);
    return {.Caption = Captions.join(", "),
            .Unit = Units.join(", "),
            .HasWholeNumbers = IsStep,
            .StepOrder = IsStep && !IsInOrder ? FValues.Steps : std::vector<int>()};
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
    // A fixed node has no displacements but rounding errors.
    const auto WithoutRoundOff = [Size = Model.Mesh.Bounds().Diagonal()](const TCurveSource& Source,
                                                                         double Value) {
        return FactsOf(Source.Quantity()).UnitType == utDeformation && IsNothingBeside(Size, Value) ? 0
                                                                                                    : Value;
    };
    for (std::size_t Index = 0; Index < FValues.Curves.size(); ++Index) {
        const TCurve& Curve = FGraph.Curves[Index];
        const TCurveValues::TSeries& Values = FValues.Curves[Index];
        const TUnitConversion X = ConversionOf(Model, Curve.X), Y = ConversionOf(Model, Curve.Y);
        const std::vector<int> Branches = BranchesOf(Values);
        for (const int Branch : Branches) {
            TChartData::TSeries Series{.Title = NameOf(Model, Curve),
                                       .XCaption = CaptionOf(Model, Curve.X),
                                       .YCaption = CaptionOf(Model, Curve.Y)};
            // With a single branch the name of the curve is enough.
            if (Branches.size() > 1)
                Series.Title += NameOfBranch(Branch);
            const auto AddPoint = [&](std::size_t Step) {
                Series.Points.push_back({FValues.Steps[Step], X(WithoutRoundOff(Curve.X, Values.X[Step])),
                                         Y(WithoutRoundOff(Curve.Y, Values.Y[Step]))});
            };
            // Step is a position in the parallel lists of FValues, not the number of a step.
            for (std::size_t Step = 0; Step < FValues.Steps.size(); ++Step) {
                if (FValues.Branches[Step] != Branch)
                    continue;
                // A branch gets the last point before it as its first one, so that its line begins
                // where its phase starts and not in the open.
                if (Series.Points.empty())
                    if (const std::optional<std::size_t> Start = StartOfPhase(Step))
                        AddPoint(*Start);
                AddPoint(Step);
            }
            Data.Series.push_back(std::move(Series));
        }
    }
    return Data;
}

QStringList TVisualizationDataCurves::Notes() const
{
    QStringList Texts = TChartDocument::Notes();
    if (LacksSteps())
        Texts += TranslateText("Values are read from the step files: a step without a file has no point.");
    return Texts;
}

bool TVisualizationDataCurves::LacksSteps() const
{
    // A set, because each step number of each phase is looked up in it.
    const std::set<int> Steps(FValues.Steps.begin(), FValues.Steps.end());
    const TPhaseDataList& Phases = ProjectManager().PhaseList();
    // Phases without steps are passed over, and so are safety analyses when the values are over
    // time. With steps 1 to 3 in a phase and only 1 and 2 read, step 3 makes this true.
    for (int Index = 0; Index < Phases.Count(); ++Index)
        if (const TPhaseData& Phase = Phases[Index];
            Phase.NrSteps() > 0 && !(FValues.IsOverTime && Phase.IsSafetyAnalysis()))
            for (int Step = std::max(Phase.FirstStep, 1); Step <= Phase.LastStep; ++Step) // some have no 0
                if (!Steps.contains(Step))
                    return true;
    return false;
}

// Only those in which the curve has values: soil may be excavated before a branch begins.
std::vector<int> TVisualizationDataCurves::BranchesOf(const TCurveValues::TSeries& Curve) const
{
    std::vector<int> Branches;
    // Both coordinates must be finite. Branches appear once, in the order of their first such
    // step.
    for (std::size_t Step = 0; Step < FValues.Steps.size(); ++Step)
        if (std::isfinite(Curve.X[Step]) && std::isfinite(Curve.Y[Step]) &&
            std::ranges::count(Branches, FValues.Branches[Step]) == 0)
            Branches.push_back(FValues.Branches[Step]);
    if (Branches.empty() && !FValues.Branches.empty())
        Branches.push_back(FValues.Branches.front()); // names what has no values
    return Branches;
}

// The last step before the phase of Step, which need not be the one listed before it. Earlier phases without
// files are passed over.
std::optional<std::size_t> TVisualizationDataCurves::StartOfPhase(std::size_t Step) const
{
    const TPhaseDataList& Phases = ProjectManager().PhaseList();
    const auto Before = FValues.Phases | std::views::take(Step) | std::views::reverse;
    const TPhaseData* Phase = Phases.GetPhase(FValues.Phases[Step]);
    // Left allows no more rounds than there are phases, so start phases that refer to each other
    // in a circle cannot keep this going. The phase with ID 0 ends the search, as nothing precedes
    // it.
    for (int Left = Phases.Count(); Phase && Phase->ID() != 0 && Left > 0; --Left) {
        const int Start = Phase->Parameters.StartPhase;
        // The view runs backwards from the step before Step, so its offset is subtracted. Say
        // steps 1 to 5 are of phase 1, 6 to 8 of phase 2 and 9 to 12 of phase 3, which also starts
        // from phase 1. For position 8, step 9, the offset is 3 and 8 - 1 - 3 = 4, which is step
        // 5.
        if (const auto Found = std::ranges::find(Before, Start); Found != Before.end())
            return Step - 1 - (Found - Before.begin());
        Phase = Phases.GetPhase(Start);
    }
    return {};
}

// It is known by the phase that it leads to.
QString TVisualizationDataCurves::NameOfBranch(int Branch) const
{
    // The search from the back finds the last step of the branch, and base() lies one past it. For
    // branches 0, 0, 1 and branch 0 this gives position 1. The branch must occur in the list, as
    // those from BranchesOf do.
    const auto Last = std::ranges::find(FValues.Branches | std::views::reverse, Branch).base() - 1;
    const TPhaseData* Phase =
        ProjectManager().PhaseList().GetPhase(FValues.Phases[Last - FValues.Branches.begin()]);
    return Phase ? ", " + EscapeMarkupText(Phase->Description()) : QString();
}
