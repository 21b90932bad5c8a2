/*
 * Offers filters on position or on the displayed quantity, applies them to the items of a plot and
 * remembers the last one of each kind. OfferFilter prepares a filter and binds the document to the
 * function that will apply it. ApplyFilter compares the verdict on each item with its present
 * state, changes the items that differ through SetPasses and notes a criterion. TextOf puts that
 * criterion into words, and UpdateFilters marks it as outdated once the calculation it was based
 * on has been replaced.
 */
#include "documents/PlotFilters.h"

#include "core/math/Fingerprint.h"
#include "core/tasks/Tasks.h"
#include "core/text/LocalNumber.h"
#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "curves/CurveQuantities.h"
#include "documents/ReadableValue.h"
#include "documents/VisualizationData.h"
#include "model/phases/PhaseResults.h"
#include "project/OutputProjectManager.h"
#include "results/ResultDigits.h"
#include "results/ResultInfo.h"
#include "results/ResultQuery.h"

#include <bit>

namespace {

constexpr TEntityKind FilteredKinds[] = {TEntityKind::SoilElem, TEntityKind::Structure, TEntityKind::Node,
                                         TEntityKind::StressPoint};

// Soil and structure elements have a visibility besides their filter state, and both must change
// together, because ApplyFilter judges by the visibility and ShowAllFiltered by the filter state.
// Nodes and stress points have the filter state alone changed.
void SetPasses(TVisualizationData& Document, const TLeafRange& Items, bool Passes)
{
    TVisibilityManager& Visibility = Document.VisibilityManager();
    if (Items.Kind == TEntityKind::SoilElem || Items.Kind == TEntityKind::Structure)
        (Passes ? Document.DefaultStatesOf(Items.Kind) : Visibility.Visibilities).SetStates(Items, Passes);
    Visibility.FilterStates.SetStates(Items, Passes);
}

// Every step has the same values, unless the calculation has moved the mesh.
bool IsOfMesh(TContourType Quantity)
{
    return Quantity == ctX || Quantity == ctY || Quantity == ctZ ||
           IsMeshQualityOrGeometryContourType(Quantity);
}

// With those that it uses.
void AddFormula(TFingerprint& Fingerprint, const TCalculatedResults& Formulas, int Position)
{
    if (Position < 0 || !Formulas.ProblemOf(Position).isEmpty()) // it may use itself
        return;
    for (const QChar Letter : Formulas[Position].Formula)
        Fingerprint.Add(Letter.unicode());
    // The text of a formula does not settle its result: the same text differs if its variables
    // stand for other quantities. A variable that is itself a formula is followed in turn.
    for (const auto& [Quantity, Parameter] : Formulas[Position].Variables) {
        Fingerprint.Add(Quantity);
        if (Quantity == ctCalcParameter)
            AddFormula(Fingerprint, Formulas, Formulas.PositionOf(Parameter));
    }
}

// Tells one calculation of a phase from another by what the kernel noted about its last step, because copies
// of a project have other times, and one formula from another. Empty if that can't be read now.
QString CalculationOf(TProjectManager& Project, int Phase, const TExtendedContourType& Quantity)
{
    if (!ShowsSteps(Project.CallType()))
        return {};
    const auto& Phases = Project.PhaseResults(TStepNotes::LastOfPhases).Phases;
    const auto Found = std::ranges::find_if(
        Phases, [&](const TPhaseResult& Result) { return Result.PhaseData->ID() == Phase; });
    const TStepResult* Last = Found == Phases.end() ? nullptr : Found->LastStep();
    if (!Last || !Last->HasCalcInfo)
        return {};
    const TCalcInfo& Info = Last->CalcInfo;
    TFingerprint Fingerprint;
    // Adds the exact bits, so that even the smallest difference between two calculations counts.
    const auto Add = [&](double Value) { Fingerprint.Add(std::bit_cast<std::uint64_t>(Value)); };
    for (const double Value : {Info.RelStiff, Info.ForceX, Info.ForceY, Info.ForceZ, Info.PPMax, Info.SMStage,
                               Info.SMSf, Info.SMTime, Info.ReachedAcc})
        Add(Value);
    for (const TIterInfo& Iteration : Info.IterInfo)
        std::ranges::for_each(Iteration.Data, Add);
    // A formula can be edited without a new calculation, so its content belongs to the fingerprint
    // too. If it no longer exists, there is nothing to compare.
    if (Quantity.ContourType == ctCalcParameter) {
        const TCalculatedResults& Formulas = Project.DataModel().CalculatedResults;
        if (!Formulas.Find(Quantity.Parameter))
            return {};
        AddFormula(Fingerprint, Formulas, Formulas.PositionOf(Quantity.Parameter));
    }
    return Fingerprint.Text();
}

TFilterCriterion CriterionOf(const TVisualizationData& Document, const TValueFilter& Filter)
{
    // By TFilterCompareType. A filter that shows items hides the others.
    static constexpr const char* Signs[] = {"<", "=", ">", "<>"};
    static constexpr const char* SignsOfOthers[] = {">=", "<>", "<=", "="};
    TOutputProjectManager& Project = Document.ProjectManager();
    const TDisplayManager& Display = Document.DisplayManager();
    const auto* Place = dynamic_cast<const TCoordinatesFilter*>(&Filter);
    TFilterCriterion Result;
    // A filter on coordinates judges by a position, whatever quantity the plot shows.
    Result.Quantity = Place ? TExtendedContourType{Place->UsedContourType}
                            : TExtendedContourType{Display.Quantity(), Display.Parameter};
    // The criterion tells what is hidden. A filter that hides values below 5 is noted as "< 5",
    // one that shows them as ">= 5".
    Result.Comparison = (Filter.EnableDisable == fedDisable ? Signs : SignsOfOthers)[Filter.CompareType];
    Result.Limit = Filter.TestValue;
    Result.Unit = GetUnit(Document.DataModel(), Result.Quantity.ContourType, Display.Parameter);
    Result.Step = TPlaceOfStep(Project.PhaseList(), TStep{Project.Step(), Project.Phase()});
    // Without a calculation the criterion can't become outdated, which is right for values that
    // are the same in every step. For the others an empty text would wrongly say the same, so a
    // word takes its place when the calculation can't be read.
    if (!IsOfMesh(Result.Quantity.ContourType) || Document.DataModel().Mesh.HasUpdatedCoords())
        if (Result.Calculation = CalculationOf(Project, Project.Phase(), Result.Quantity);
            Result.Calculation.isEmpty())
            Result.Calculation = "replaced"; // while the former results are still shown
    return Result;
}

} // namespace

// Joins the parts with commas: quantity, sign, limit and unit, then the phase with its ID and
// step, as in "(2/14)" for step 14 of phase 2, and dots at the end if earlier filters still count.
QString TextOf(const TVisualizationData& Document, const TFilterCriterion& Filter)
{
    const TDataModel& Model = Document.DataModel();
    QStringList Words{QuantityCaption(Model, Filter.Quantity.ContourType, Filter.Quantity.Parameter),
                      Filter.Comparison, FormatGeneral(Filter.Limit)};
    if (!Filter.Unit.isEmpty())
        Words += Filter.Unit;
    QStringList Parts{Words.join(u' ')};

    if (!Filter.Calculation.isEmpty() || Model.Mesh.HasUpdatedCoords()) {
        const TPhaseDataList& Phases = Document.ProjectManager().PhaseList();
        // An outdated criterion is not looked up, because a step found at its place would belong
        // to the new calculation. The negative step then leaves out the numbers and adds the
        // remark below.
        const int Step = Filter.IsOutdated ? -1 : Filter.Step.Find(Phases);
        if (const TPhaseData* Phase = Phases.GetPhase(Filter.Step.Phase))
            Parts += EscapeMarkupText(Phase->Description()) +
                     (Step < 0 ? QString() : FormatText(u" (%d/%d)", Phase->ID(), Step));
        if (Step < 0)
            Parts += TranslateText("former calculation");
    }
    if (Filter.HasOthers)
        Parts += "...";
    return Parts.join(", ");
}

void TVisualizationData::UpdateFilters()
{
    for (TFilterCriterion& Filter : FVisibilityManager.LastFilters)
        if (!Filter.Calculation.isEmpty()) {
            const QString Now = CalculationOf(ProjectManager(), Filter.Step.Phase, Filter.Quantity);
            // An empty result means that the calculation can't be read at the moment, so the mark
            // stays as it was. Otherwise it is set afresh, and is also cleared if the fingerprints
            // match again.
            if (!Now.isEmpty())
                Filter.IsOutdated = Now != Filter.Calculation;
        }
}

TFilter OfferFilter(TVisualizationData& Document, TFilterWholeOne WholeOrOne,
                    void (*Apply)(TVisualizationData& Document, const TCoordinatesFilter& Filter))
{
    const TBox& Bounds = Document.DataModel().Mesh.Bounds();
    const double Factor = Document.LengthFactor();
    // The bounds are scaled by the same factor as the positions in FilterNodePositions, so that
    // limits and positions are in one unit.
    auto Filter =
        std::make_unique<TCoordinatesFilter>(TBox{Factor * Bounds.Min, Factor * Bounds.Max}, Document.Is3D());
    Filter->MinValueText = Filter->MaxValueText = GetUnit(Document.DataModel(), ctX);
    Filter->WholeorOne = WholeOrOne;
    // The document is bound by reference, so it must outlive the returned filter.
    return {std::move(Filter), std::bind_front(Apply, std::ref(Document))};
}

TFilter OfferFilter(TVisualizationData& Document, TFilterWholeOne WholeOrOne,
                    void (*Apply)(TVisualizationData& Document, const TValueFilter& Filter))
{
    const TDisplayManager& Display = Document.DisplayManager();
    const TDisplayedRange& Range = Display.DisplayedRange();
    // An empty range has no meaningful minimum or maximum, so both texts then say that there are
    // no results.
    const auto TextOf = [&](double Value) {
        return Range.IsEmpty() ? TranslateText("No results")
                               : ValueToMarkupText(Document.DataModel(), Display.Quantity(),
                                                   ReadableValue(Range, Value)) +
                                     u' ' + Document.GetUnitText();
    };
    auto Filter = std::make_unique<TValueFilter>();
    Filter->FilterTypeText = Display.GetTitle();
    Filter->MinValueText = TextOf(Range.MinValue);
    Filter->MaxValueText = TextOf(Range.MaxValue);
    Filter->WholeorOne = WholeOrOne;
    return {std::move(Filter), std::bind_front(Apply, std::ref(Document))};
}

// Verdict tells whether the item with this index should be shown. It is called from several
// threads at once, so it must not change anything shared.
void ApplyFilter(TVisualizationData& Document, const TValueFilter& Filter, const TLeafRange& Items,
                 const std::function<bool(int Index)>& Verdict)
{
    TVisibilityManager& Visibility = Document.VisibilityManager();
    const TStateUpdate Update(Visibility, {auaPropagation});
    const bool StartsAnew = Filter.StartPos == fspNewSelection;
    // A new selection first undoes the former ones: a filter that shows items starts with all of
    // them hidden, any other with all of them shown.
    if (StartsAnew)
        SetPasses(Document, Items, Filter.EnableDisable != fedEnable);
    // Asked before this filter hides anything, or it would take its own effect for that of an
    // earlier one.
    const bool IsFirst = !Visibility.HasFiltered(Items.Kind);

    const bool AreElements = Items.Kind == TEntityKind::SoilElem || Items.Kind == TEntityKind::Structure;
    // Whether the plot shows it in the phases that have it.
    const TStateBits Shown = AreElements ? BitOf(stVisibility) | BitOf(stAutomatic) : BitOf(stFiltered);
    // What only other phases have has a place now, but no value.
    const bool JudgesAll = dynamic_cast<const TCoordinatesFilter*>(&Filter);
    const TStateBits Judged = BitOf(stActive) | BitOf(stVisibility);
    const TLeafStates Before = Visibility.Leaves(Items.Kind);
    // Bytes rather than a vector of bool, whose neighbouring elements share a byte and could not
    // be written from different threads.
    std::vector<std::uint8_t> Changes(Items.Count);
    ParallelFor(
        Items.Count,
        [&](std::int64_t First, std::int64_t End) {
            for (int Position = int(First); Position < End; ++Position) {
                const int Index = Items[Position];
                const bool IsShown = Before[Index] & Shown;
                // The verdict is asked only for items that the filter may judge in their present
                // state. Just those whose state has to change are noted.
                Changes[Position] = (JudgesAll || Before[Index] & Judged) && Filter.Applies(IsShown) &&
                                    Verdict(Index) != IsShown;
            }
        },
        1000);
    // Both lists are complete before the first state changes, so each item is sorted by the state
    // it was judged in.
    std::vector<int> ToShow, ToHide;
    for (int Position = 0; Position < Items.Count; ++Position)
        if (Changes[Position])
            (Before[Items[Position]] & Shown ? ToHide : ToShow).push_back(Items[Position]);
    SetPasses(Document, TLeafRange::Of(Items.Kind, ToShow), true);
    SetPasses(Document, TLeafRange::Of(Items.Kind, ToHide), false);
    // A filter that merely brings items back leaves the former criterion in place, because that
    // one still explains what is hidden.
    if (StartsAnew || !ToHide.empty()) {
        TFilterCriterion& Last = Visibility.LastFilters[int(Items.Kind)];
        Last = CriterionOf(Document, Filter);
        // Earlier filters still have a part in the result only if this one built on them and they
        // had hidden something.
        Last.HasOthers = !StartsAnew && !IsFirst;
    }
}

void FilterNodePositions(TVisualizationData& Document, const TCoordinatesFilter& Filter)
{
    const auto Coords = Document.DataModel().Mesh.UpdatedCoords();
    const double Factor = Document.LengthFactor();
    ApplyFilter(Document, Filter, {TEntityKind::Node, int(Coords.size())},
                [&](int Node) { return Filter.FilterCoordinate(Factor * Coords[Node]); });
}

TResultQuery QueryOf(const TVisualizationData& Document)
{
    return Document.DisplayManager().Query(Document.ProjectManager().ResultData());
}

void TVisualizationData::ShowAllFiltered()
{
    const TStateUpdate Update(FVisibilityManager, {auaPropagation});
    for (const TEntityKind Kind : FilteredKinds) {
        const TLeafStates States = FVisibilityManager.Leaves(Kind);
        std::vector<int> Hidden;
        // Items that pass have stFiltered set, so the ones without it are those to bring back. The
        // others are not touched.
        for (int Index = 0; Index < States.Count(); ++Index)
            if (!States.Get(Index, stFiltered))
                Hidden.push_back(Index);
        SetPasses(*this, TLeafRange::Of(Kind, Hidden), true);
    }
}

void TValueSpan::Add(double Value)
{
    // NaN and infinite values would spoil the span. If Min and Max are still NaN, fmin and fmax
    // return the other operand, so the first finite value becomes both.
    if (std::isfinite(Value)) {
        Min = std::fmin(Min, Value);
        Max = std::fmax(Max, Value);
    }
}
