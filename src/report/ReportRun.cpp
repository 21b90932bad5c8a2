/*
 * Takes the project through the chosen steps and lets the node tree write its chapters, once for
 * no step and then once for each step that loads. WriteReport clears the selection, follows the
 * phases and numbers the chapters before WritePasses loads and writes. However WritePasses ends,
 * the project is then sent back to its former step, and the selection is restored if that
 * succeeds. Trouble with a single step is collected in Report.Problems, while cancelling travels
 * as an exception and becomes the result false.
 */
#include "report/ReportRun.h"

#include "core/text/Translate.h"
#include "entities/selection/SelectionManager.h"
#include "loading/projects/ChosenSteps.h"
#include "project/OutputProjectManager.h"
#include "windows/MDIViewBase.h"

namespace {

TChangeStepErrorType GoToStep(TProjectManager& Project, int Step, const TLoadProgress& Progress = {})
{
    // A running calculation adds steps meanwhile; that is no modified project.
    if (Project.CallType() == catPreviewIntermediateResults)
        Project.ReloadPhaseData();
    return Project.SetStep(Step, Progress);
}

// Why the step change failed, if the project knows.
QString WithReason(const QString& Failure, const TProjectManager& Project)
{
    // Trimming removes the line break if the project gives no reason.
    return (Failure + '\n' + Project.Problems()).trimmed();
}

// What the loaded step lacks. A second pass finds the same.
void AddProblemOfStep(TReportResultData& Report, const TProjectManager& Project, const QString& Problem)
{
    // The step number makes the same problem at two steps give two lines, while a repetition at
    // one step is dropped.
    const QString Line = TranslateFormat("Step %d", Project.Step()) + ": " + Problem;
    if (!Problem.isEmpty() && !Report.Problems.contains(Line))
        Report.Problems += Line;
}

void FollowPhases(TOutputProjectManager& Project, TReportResultData& Report)
{
    std::vector<int> Present = FollowChosenSteps(Project, Report.Steps);
    for (std::size_t Index = 0; Index < Present.size(); ++Index)
        if (Present[Index] < 0)
            Report.Problems +=
                TranslateFormat("Step %d could not be loaded and was left out.", Report.Steps[Index]);
    // Erased after the loop, which needs both lists to have the same positions to name the lost
    // step.
    std::erase(Present, -1);
    Report.Steps = std::move(Present);
}

void WritePasses(TOutputProjectManager& Project, TReportBuilderNode& Root, TReportResultData& Report,
                 TReportType ReportType)
{
    const auto CheckCancelled = [&] {
        if (!Report.ShouldContinue() || Root.Cancel())
            throw EReportCancelled();
    };
    // Returns whether the step was loaded. A changed model ends the run by an exception; other
    // failures return false, and the caller decides whether to go on without the step.
    const auto Load = [&](int Step) {
        const TChangeStepErrorType Error =
            GoToStep(Project, Step, [&](double, const QString&) { return Report.ShouldContinue(); });
        // Comes before Error is judged, so that a load broken off by the user is not noted as a
        // step that failed.
        CheckCancelled();
        // A phase that is calculated again meanwhile costs its own steps only.
        if (const TProjectState Model = Project.Watch().StateOfModel();
            Error == ceProjectModified && Model != TProjectState::Same)
            throw ESvkException(Project.ReasonOf(Model));
        if (Error == ceNone)
            AddProblemOfStep(Report, Project, Project.Problems());
        return Error == ceNone;
    };

    // Read before PrepareRun gets Load, with which the step can change.
    const int PresentStep = Project.Step();
    Root.PrepareRun(Load);
    // Not every project has a step 0.
    if (!Load(0) && !Load(PresentStep) && !Project.HasStep())
        throw ESvkException(Project.Problems());
    // Some step is loaded here: step 0, else the one the project was at, else whatever the project
    // still holds.
    Root.AddToReport(Report, ReportType, TReportBuilderNode::NoStep);
    for (int Index = 0; Index < std::ssize(Report.Steps); ++Index) {
        CheckCancelled();
        if (!Load(Report.Steps[Index])) {
            Report.Problems += WithReason(
                TranslateFormat("Step %d could not be loaded and was left out.", Report.Steps[Index]),
                Project);
            continue;
        }
        // Passes the position in Report.Steps, not the step number: of the steps 4 and 9, step 9
        // is passed as 1.
        Root.AddToReport(Report, ReportType, Index);
        // Its later chapters lack what had not been read by then.
        AddProblemOfStep(Report, Project, Project.ReasonOf(Project.State()));
    }
    // Without this, cancelling during the last step would count as a complete report.
    CheckCancelled();
}

} // namespace

bool WriteReport(TOutputProjectManager& Project, TReportBuilderNode& Root, TReportResultData& Report,
                 TReportType ReportType)
{
    const TKeepViewsOpen KeepOpen;
    const auto Hold = Project.HoldViews();
    const TEventLink Problems = Project.OnProblem.AddHandler(
        [&](const TProjectProblem& Problem) { AddProblemOfStep(Report, Project, Problem.Text); });
    // What is selected in the windows is not to be marked in a report, and ends with its step.
    TSelectionManager& Selection = Project.SelectionManager();
    // A copy, because RemoveAllElements empties what it is taken from.
    const std::vector<T3DElemSide> Selected(Selection.Elements().begin(), Selection.Elements().end());
    if (!Selected.empty())
        Selection.RemoveAllElements();
    // Step is captured by value now, before the passes move the project.
    const auto Return = [&, Step = Project.Step()] {
        if (GoToStep(Project, Step) != ceNone) {
            Report.Problems +=
                WithReason(TranslateFormat("The project could not return to step %d.", Step), Project);
            Project.ReloadPhaseData(); // if that was outdated, charts have its former curves
            // Leaves the selection empty, since its elements belong to the step that could not be
            // loaded.
            return;
        }
        for (const T3DElemSide& Element : Selected)
            Selection.AddElement(Element);
    };

    FollowPhases(Project, Report);
    // Has to precede the numbering, which counts used nodes.
    Root.SetParentUsed();
    Root.FillChapterNumbering();
    bool IsComplete = true;
    try {
        WritePasses(Project, Root, Report, ReportType);
    } catch (const EReportCancelled&) {
        // Not passed on: the chapters written so far stay in Report, and the project returns to
        // its step below.
        IsComplete = false;
    } catch (...) {
        Return();
        throw;
    }
    Return();
    return IsComplete;
}

int TReportProgress::PercentDone() const
{
    // An image weighs as much as 1000 rows. A run of 2000 rows and 3 images starts at 5000; after
    // one image 4000 are left, which gives 20. A run without weight counts as done.
    return FStartWeight == 0 ? 100 : 100 - qRound(100.0 * double(Weight()) / double(FStartWeight));
}

void TReportProgress::Advance(std::int64_t NrRows, std::int64_t NrImages)
{
    // Stops at zero if more is reported than was announced: with 3 rows left, an advance of 5
    // leaves 0.
    FNrRows -= std::min(FNrRows, NrRows);
    FNrImages -= std::min(FNrImages, NrImages);
}
