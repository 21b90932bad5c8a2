#include "app/StepChange.h"

#include "app/MainWindow.h"
#include "app/opening/ProjectOutline.h"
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

// At the step or phase that is shown; if that no longer exists, at the last one.
TProjectRequest RequestToReload(const TOutputProjectManager& Manager)
{
    TProjectRequest Request{Manager.FileName(), 0, Manager.CallType(), Manager.OpenMode(),
                            Manager.InputLink()};
    if (Manager.CallType() == catPreviewIntermediateResults)
        return Request; // finds its step by itself
    const auto Outline = TProjectOutline::Load(Manager.FileName());
    if (Manager.CallType() != catCalculationResults) {
        const TPhaseData* Phase = Outline ? Outline->PhaseList().GetPhase(Manager.Phase()) : nullptr;
        Request.Step = Phase && Phase->HasPreviewData ? Manager.Phase() : 0;
    } else if (Outline && std::ranges::count(Outline->PhaseList().GetExistingStepsList(Outline->ProjectDir()),
                                             Manager.Step(), &TStep::Step) > 0) {
        Request.Step = Manager.Step();
    } else {
        Request.Step = -1;
        Request.CallType = catCalculationResultsPhase;
    }
    return Request;
}

[[nodiscard]] bool OpenAgain(TKnvOutMainForm& MainForm, TOutputProjectManager& Manager)
{
    // The new project reads the user's files.
    return Manager.UserFiles().PrepareClosing() && MainForm.Opener().LoadProject(RequestToReload(Manager));
}

void HandleModifiedProject(TKnvOutMainForm& MainForm, TOpenProject& Project)
{
    QMessageBox Question(QMessageBox::Question, TranslateText("Modified project"),
                         TranslateText("The project has been modified."), QMessageBox::NoButton, &MainForm);
    const auto* Reload = Question.addButton(TranslateText("&Reload"), QMessageBox::AcceptRole);
    Question.setEscapeButton(Question.addButton(TranslateText("&Continue"), QMessageBox::RejectRole));
    const auto* Close = Question.addButton(TranslateText("C&lose"), QMessageBox::DestructiveRole);
    Question.exec();
    Project.IsModified = true;
    if (Question.clickedButton() == Close)
        MainForm.Projects().Close(Project);
    else if (Question.clickedButton() == Reload && OpenAgain(MainForm, Project.Manager))
        MainForm.Projects().Remove(&Project);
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
                TranslateText("Reload step")) &&
            MainForm.Projects().Close(Project))
            return;
        Error = WithNotice(MainForm,
                           [&](const TLoadProgress& Progress) { return Manager.ReturnToLastStep(Progress); });
    }
    if (Error == ceStepNotFound)
        ShowErrorMessage(TranslateText("The selected calculation step was not found."),
                         TranslateText("Error"));
    else if (Error == ceProjectModified)
        HandleModifiedProject(MainForm, Project);
}
