#include "app/StepChange.h"

#include "app/MainWindow.h"
#include "core/text/Translate.h"
#include "widgets/LoadingNotice.h"
#include "widgets/MessageBoxes.h"

#include <QMessageBox>
#include <QPushButton>

namespace {

TChangeStepErrorType WithNotice(TKnvOutMainForm& MainForm,
                                const std::function<TChangeStepErrorType(const TLoadProgress&)>& Change)
{
    TChangeStepErrorType Error = ceNone;
    {
        TLoadingNotice Notice(&MainForm);
        Error = Change(std::ref(Notice));
    }
    MainForm.ProblemBoxes().ShowPending();
    return Error;
}

void HandleModifiedProject(TKnvOutMainForm& MainForm, TOpenProject& Project)
{
    QMessageBox Question(QMessageBox::Question, TranslateText("Modified project"),
                         TranslateText("The project has been modified."), QMessageBox::NoButton, &MainForm);
    const auto* Reload = Question.addButton(TranslateText("&Reload"), QMessageBox::AcceptRole);
    Question.setEscapeButton(Question.addButton(TranslateText("&Continue"), QMessageBox::RejectRole));
    const auto* Close = Question.addButton(TranslateText("C&lose"), QMessageBox::DestructiveRole);
    Question.exec();
    if (Question.clickedButton() != Reload && Question.clickedButton() != Close) {
        Project.IsModified = true;
        return;
    }

    // The step may no longer exist.
    const TOutputProjectManager& Manager = Project.Manager;
    const bool HasResults = Manager.CallType() == catCalculationResults;
    const TProjectRequest Again{Manager.FileName(), HasResults ? -1 : 0,
                                HasResults ? catCalculationResultsPhase : Manager.CallType(),
                                Manager.OpenMode(), Manager.InputLink()};
    // Closed first, so that the reloaded project finds the views and annotations that this one saves.
    MainForm.Projects().Remove(&Project);
    if (Question.clickedButton() == Reload)
        MainForm.Opener().LoadProject(Again);
}

} // namespace

void ChangeStepWithNotice(TKnvOutMainForm& MainForm, TOpenProject& Project, int Step, int Phase)
{
    TOutputProjectManager& Manager = Project.Manager;
    TChangeStepErrorType Error = WithNotice(MainForm, [&](const TLoadProgress& Progress) {
        return Step < 0 ? Manager.SetPhase(Phase, Progress) : Manager.SetStep(Step, Progress);
    });
    // Usually the former step is back by itself, and the project has reported why.
    while (Error == ceDataModelError && !Manager.HasStep()) {
        if (!AskYesNo(
                TranslateText(
                    "The selected step could not be opened. Do you want to return to the previous step? "
                    "(If not, the project will be closed.)"),
                TranslateText("Reload step")))
            return MainForm.Projects().Remove(&Project);
        Error = WithNotice(MainForm,
                           [&](const TLoadProgress& Progress) { return Manager.ReturnToLastStep(Progress); });
    }
    if (Error == ceStepNotFound)
        ShowErrorMessage(TranslateText("The selected calculation step was not found."),
                         TranslateText("Error"));
    else if (Error == ceProjectModified)
        HandleModifiedProject(MainForm, Project);
}
