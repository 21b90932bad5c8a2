/*
 * Turns curves into a pair of numbers per step by loading the step files one after another into a
 * model apart from the open project's. Read chooses the steps, gives both axes of a curve a
 * reader, merges what the readers need into one part and passes a visitor to ForEachStep, which
 * loads on a task's thread and calls back after a load that succeeds. The project's state is
 * checked before the pass and again after it, because files may change meanwhile. The own model
 * can outlive a pass, so that the next one starts with its mesh.
 */
#include "curves/CurveReader.h"

#include "core/tasks/Tasks.h"
#include "core/text/Translate.h"
#include "curves/CurveQuantities.h"
#include "curves/CurveVariables.h"
#include "curves/PointValue.h"
#include "loading/projects/ProjectFiles.h"
#include "loading/projects/ProjectManager.h"
#include "materials/MaterialClient.h"
#include "results/HiddenMaterial.h"

#include <QFileInfo>
#include <QScopedValueRollback>

#include <map>
#include <set>

// The order of the fields counts: Results is built on Model and the loader is handed both, so the
// loader has to go first when they are destroyed.
struct TCurveReader::TOwnModel
{
    explicit TOwnModel(const TProjectManager& Project)
    {
        Model.CallType = catCurveResults;
        Model.GenInfo = Project.DataModel().GenInfo;
        Model.GenInfo.ProjectType = Project.ProjectDir().ProjectType(); // that of its files
        Model.Structures.ShareIDs(Project.DataModel().Structures);
        Loader.emplace(Project.ProjectDir(), Model, Results);
    }

    // Needed for a kept model as well as for a new one, since the open project may have changed
    // these settings after the last pass.
    void TakeSettingsOf(const TDataModel& Open)
    {
        Model.CalculatedResults = Open.CalculatedResults;
        Model.ShowStressForNonPorous = Open.ShowStressForNonPorous;
    }

    TDataModel Model;
    TResultData Results{Model};
    // Optional only so that the constructor can fill in Model before the loader gets it.
    std::optional<TDataLoader> Loader;
};

namespace {

// One axis of one curve.
class TAxisReader
{
public:
    // Values is held by reference and written by index, so it must already have one element per
    // step and must not move while the reader lives.
    TAxisReader(const TDataModel& Model, const TCurveSource& Source, std::vector<double>& Values)
        : FVariable(Source.Variable()), FValues(Values)
    {
        // FPoint stays empty for a variable of the step, and the other methods choose between the
        // two kinds of source by that.
        if (!FVariable)
            FPoint.emplace(Model, Source.Point, Source.Quantity(), Source.Parameter, Source.IsSmoothed);
    }

    void AddNeeds(TStepPart& Part) const
    {
        if (FPoint)
            FPoint->AddNeeds(Part);
    }
    void Read(std::size_t Index, const TResultData& Results)
    {
        FValues[Index] = FPoint ? FPoint->Of(Results) : ValueOfVariable(Results.Model());
        // Only a NaN raises the question of hidden material, and one such step is enough to set
        // the flag for the whole pass.
        FHidesMaterial |= FPoint && std::isnan(FValues[Index]) && FPoint->IsHiddenByUser(Results);
    }
    bool HidesMaterial() const { return FHidesMaterial; }

private:
    double ValueOfVariable(const TDataModel& Model) const
    {
        if (!FVariable->Field)
            return Model.LoadedStep.Step;
        // In these projects the time comes from the total water time instead of the variable's own
        // field; a dynamic time is not affected.
        const bool IsFlowTime = FVariable->UnitType == utTime && Model.GenInfo.IsSorvflow;
        const double Value = IsFlowTime ? Model.CalcInfo.TotalWaterTime : Model.CalcInfo.*FVariable->Field;
        // An infinite number becomes a gap too, so that a chart never has to scale to it.
        return std::isfinite(Value) ? Value : NAN;
    }

    const TCurveVariable* FVariable;
    std::optional<TPointValue> FPoint;
    std::vector<double>& FValues;
    bool FHidesMaterial = false;
};

bool IsOverTime(const TCurve& Curve)
{
    // Only the x axis decides. A quantity at a point has no variable here and so is not over time.
    const TCurveVariable* X = Curve.X.Variable();
    return X && (X->UnitType == utTime || X->UnitType == utDynamicTime);
}

// Where several phases start from the same one, such as a safety analysis and the next excavation, the one
// that most other phases build on continues the branch.
class TPhaseTree
{
public:
    // Phase 0 gets no parent, which makes it the root. Say 1 starts from 0, 2 and 3 start from 1,
    // and 4 starts from 3: phase 3 has one follower and 2 has none, so 3 becomes the heir of 1.
    // BranchOf then gives 0 for phases 1, 3 and 4, and 2 for phase 2.
    TPhaseTree(const TPhaseDataList& Phases, bool HasSafetyAnalyses)
    {
        for (int Index = 0; Index < Phases.Count(); ++Index)
            if (Phases[Index].ID() != 0 && (HasSafetyAnalyses || !Phases[Index].IsSafetyAnalysis()))
                FParents[Phases[Index].ID()] = Phases[Index].Parameters.StartPhase;
        std::map<int, int> Followers;
        // Counts all descendants, not just the direct ones, because each phase adds one to every
        // ancestor on its way up.
        for (const auto& [Phase, Parent] : FParents)
            VisitAncestors(Phase, [&](int Ancestor) {
                ++Followers[Ancestor];
                return true;
            });
        // The map runs by ascending ID and only a larger count replaces an heir, so the lowest ID
        // wins a tie.
        for (const auto& [Phase, Parent] : FParents)
            if (const auto [Heir, IsFirst] = FHeirs.try_emplace(Parent, Phase);
                !IsFirst && Followers[Phase] > Followers[Heir->second])
                Heir->second = Phase;
    }

    // The phase that the branch begins with.
    int BranchOf(int Phase) const
    {
        int First = Phase;
        VisitAncestors(Phase, [&](int Ancestor) {
            // The lookup cannot fail: an ancestor is the parent of some phase, and the constructor
            // entered an heir for each parent.
            const bool Continues = FHeirs.at(Ancestor) == First;
            if (Continues)
                First = Ancestor;
            return Continues;
        });
        return First;
    }

private:
    // From the parent up, while Visit returns true. A damaged project may have a circle of phases.
    template <typename F> void VisitAncestors(int Phase, F Visit) const
    {
        auto Found = FParents.find(Phase);
        // No path without a circle is longer than the number of phases, so the count ends the walk
        // in a circle without cutting a proper path short.
        for (std::size_t Left = FParents.size(); Found != FParents.end() && Left > 0; --Left) {
            if (!Visit(Found->second))
                return;
            Found = FParents.find(Found->second);
        }
    }

    std::map<int, int> FParents, FHeirs; // by the ID of the phase
};

} // namespace

std::vector<TStep> StepsInOrder(const TProjectManager& Project)
{
    std::vector<TStep> Steps = Project.ExistingSteps();
    std::set<int> Listed;
    // The insertion fails for a step number met before, so the first entry stays in its place and
    // later ones go.
    std::erase_if(Steps, [&](const TStep& Step) { return !Listed.insert(Step.Step).second; });
    return Steps;
}

QString TReadOutcome::Message() const
{
    constexpr int MaxNames = 20;
    // A refused pass lists the files of all its steps, so naming them would say nothing; the
    // problem itself is the message.
    if (UnreadableFiles.isEmpty() || IsRefused || FirstProblem.isEmpty())
        return FirstProblem;
    QStringList Names;
    for (const QString& File : UnreadableFiles.mid(0, MaxNames))
        Names += QFileInfo(File).fileName();
    // With 23 files, 20 are named and "and 3 more" follows.
    if (UnreadableFiles.size() > MaxNames)
        Names += TranslateFormat("and %d more", int(UnreadableFiles.size()) - MaxNames);
    return TranslateText("These steps could not be read and are left out:") + '\n' + Names.join(", ") +
           "\n\n" + FirstProblem;
}

// The count covers outdated steps as well, because LeaveOutOutdated adds their files to the
// unreadable ones.
QStringList TReadOutcome::Notes() const
{
    QStringList Lines;
    if (!UnreadableFiles.isEmpty())
        Lines += TranslateFormat("Steps that could not be read: %d.", int(UnreadableFiles.size()));
    if (IsStopped)
        Lines += TranslateText("Reading was stopped: the later steps are missing.");
    if (HidesMaterial)
        Lines += HiddenMaterialText();
    return Lines;
}

TCurveReader::TCurveReader(const TProjectManager& Project) : FProject(Project) {}

// Defined here because the unique pointer can only delete TOwnModel where that type is complete.
TCurveReader::~TCurveReader() = default;

TCurveValues TCurveReader::Read(std::span<const TCurve> Curves)
{
    const TDataModel& Model = FProject.DataModel();
    const TPhaseDataList& Phases = FProject.PhaseList();
    std::vector<TStep> Steps = StepsInOrder(FProject);
    TCurveValues Result;
    // The test for an empty list is needed, as all_of is true for no curves. A single curve that
    // is not over time keeps the safety analyses in for all.
    Result.IsOverTime = !Curves.empty() && std::ranges::all_of(Curves, IsOverTime);
    if (Result.IsOverTime)
        std::erase_if(Steps,
                      [&](const TStep& Step) { return Phases.GetPhase(Step.Phase)->IsSafetyAnalysis(); });
    // The tree must leave out the same phases as the steps above, or a safety analysis without
    // steps could become the heir and break a branch.
    const TPhaseTree Tree(Phases, !Result.IsOverTime);
    for (std::size_t Index = 0; Index < Steps.size(); ++Index) {
        Result.Steps.push_back(Steps[Index].Step);
        Result.Phases.push_back(Steps[Index].Phase);
        Result.Branches.push_back(Tree.BranchOf(Steps[Index].Phase));
    }

    // Everything starts as a gap, so a step that is not reached or not loaded, and a curve that is
    // not available, need no further care.
    const std::vector<double> Gaps(Steps.size(), NAN);
    Result.Curves.assign(Curves.size(), {Gaps, Gaps});
    std::vector<TAxisReader> Axes;
    // A curve needs both axes: if one is not available, neither is read. From here on the series
    // must not be reallocated, since the axes refer to them.
    for (std::size_t Index = 0; Index < Curves.size(); ++Index)
        if (IsAvailable(Model, Curves[Index].X) && IsAvailable(Model, Curves[Index].Y)) {
            Axes.emplace_back(Model, Curves[Index].X, Result.Curves[Index].X);
            Axes.emplace_back(Model, Curves[Index].Y, Result.Curves[Index].Y);
        }
    if (Axes.empty())
        return Result;

    // All needs go into one part, so each step is loaded once however many curves there are.
    TStepPart Part;
    for (const TAxisReader& Axis : Axes)
        Axis.AddNeeds(Part);
    Result.Outcome = ForEachStep(Steps, Part, [&](std::size_t Index, const TResultData& Results) {
        for (TAxisReader& Axis : Axes)
            Axis.Read(Index, Results);
    });
    // Must follow the assignment of the outcome, which would overwrite it.
    Result.Outcome.HidesMaterial = std::ranges::any_of(Axes, &TAxisReader::HidesMaterial);
    // The refusal may come only after the pass, when values have already been written.
    if (Result.Outcome.IsRefused)
        Result.Curves.assign(Curves.size(), {Gaps, Gaps});
    for (const std::size_t Index : Result.Outcome.Outdated)
        for (TCurveValues::TSeries& Series : Result.Curves)
            Series.X[Index] = Series.Y[Index] = NAN;
    return Result;
}

TReadOutcome TCurveReader::ForEachStep(std::span<const TStep> Steps, const TStepPart& Part,
                                       const TVisit& Visit)
{
    // The progress window handles events, and one of them may ask for another chart.
    if (FIsReading)
        return {.IsStopped = true};
    // Clears the flag on every way out, an exception included; otherwise all later calls would
    // return as stopped.
    const QScopedValueRollback Reading(FIsReading, true);
    if (TReadOutcome Refused = Refusal(Steps); Refused.IsRefused)
        return Refused;
    if (FOwn)
        FOwn->TakeSettingsOf(FProject.DataModel());

    TReadOutcome Outcome;
    TSvkTaskController::ExecuteThreaded(TranslateText("Reading curves"), [&](TSvkTask& Task) {
        const TThreadMaterialClient MaterialClient;
        for (std::size_t Index = 0; Index < Steps.size() && !Outcome.IsStopped; ++Index) {
            const QString Activity = TranslateFormat("Step %d", Steps[Index].Step);
            // Serves both as the loader's callback and as a direct check. It ignores the progress
            // within a file and reports the step's index out of the number of steps, then notes in
            // the outcome whether the user has stopped.
            const auto Continues = [&](double = 0, const QString& = {}) {
                Task.SetProgress(Activity, {tfCanStop, tfHasProgress}, double(Steps.size()), double(Index));
                return !(Outcome.IsStopped = Task.IsStopped());
            };
            if (!Continues())
                break;
            const bool IsNew = !FOwn;
            if (IsNew) {
                FOwn = std::make_unique<TOwnModel>(FProject);
                FOwn->TakeSettingsOf(FProject.DataModel());
            }
            const bool IsLoaded =
                FOwn->Loader->LoadPart(Steps[Index].Step, Steps[Index].Phase, Part, Continues);
            // A step that loaded only in part is still visited, but falls through to be reported
            // below.
            if (IsLoaded) {
                // Visitors see each step with the general data of the open project, whatever the
                // load has put there.
                GeneralData(FOwn->Model.GenInfo) = GeneralData(FProject.DataModel().GenInfo);
                Visit(Index, FOwn->Results);
            }
            if (IsLoaded && !FOwn->Loader->HasUnreadResults())
                continue;
            // A load that ends because the user stopped it says nothing about the file.
            if (!Outcome.IsStopped) {
                if (Outcome.UnreadableFiles.isEmpty())
                    Outcome.FirstProblem = FOwn->Loader->LoadProblems();
                Outcome.UnreadableFiles += FProject.ProjectDir().StepFile(Steps[Index].Step);
            }
            // A new model whose first load failed has no mesh to rely on, so the next step starts
            // afresh. One that has loaded a step before is kept.
            if (IsNew && !IsLoaded)
                FOwn.reset();
        }
    });
    // Only the mesh is worth keeping: buffers and smoothing cover the whole mesh, even for one point.
    if (FOwn) {
        FOwn->Results.UnloadResultGroups(AllResultGroups());
        FOwn->Results.ModelChanged();
        FOwn->Loader->ForgetPhase();
    }
    // Whatever happened to the files, and when: what they held then may be anything.
    if (TReadOutcome Refused = Refusal(Steps); Refused.IsRefused) {
        FOwn.reset(); // the mesh may be another one
        return Refused;
    }
    LeaveOutOutdated(Steps, Outcome);
    return Outcome;
}

// Judges the project as a whole; LeaveOutOutdated looks at single steps. When nothing has changed,
// the result is a default outcome, whose IsRefused is false.
TReadOutcome TCurveReader::Refusal(std::span<const TStep> Steps) const
{
    const TProjectState Now = FProject.Watch().StateOfModel();
    if (Now == TProjectState::Same)
        return {};
    TReadOutcome Refused{.FirstProblem = FProject.Refuse(Now), .IsRefused = true};
    for (const TStep& Step : Steps)
        Refused.UnreadableFiles += FProject.ProjectDir().StepFile(Step.Step);
    return Refused;
}

// Their values would stand in one curve with those of another calculation.
void TCurveReader::LeaveOutOutdated(std::span<const TStep> Steps, TReadOutcome& Outcome) const
{
    const std::vector<TProjectState> States = FProject.Watch().StatesBefore(Steps);
    // Taken before the loop adds files, so that a step which failed to load and is outdated too is
    // listed and counted once.
    const QSet<QString> Unreadable(Outcome.UnreadableFiles.begin(), Outcome.UnreadableFiles.end());
    std::set<TProjectState> Refused; // each once: a phase may have thousands of steps
    for (std::size_t Index = 0; Index < Steps.size(); ++Index) {
        if (States[Index] == TProjectState::Same)
            continue;
        Outcome.Outdated.push_back(Index);
        if (const QString File = FProject.ProjectDir().StepFile(Steps[Index].Step);
            !Unreadable.contains(File))
            Outcome.UnreadableFiles += File;
        // A problem met while loading takes precedence. If the text for one state is empty, the
        // next different state gets its turn.
        if (Outcome.FirstProblem.isEmpty() && Refused.insert(States[Index]).second)
            Outcome.FirstProblem = FProject.Refuse(States[Index]);
    }
}
