/*
 * Tells whether the program is in the middle of something, puts work off until it is not, and
 * shows the problems of projects one box after the other. RunWhenIdle polls from the event loop
 * through RunAfter, with IsBusy or a narrower condition. TProblemBoxes passes the narrower one:
 * its boxes wait for loading alone, not for an open dialog.
 */
#include "app/Busy.h"

#include "core/text/Translate.h"
#include "widgets/LoadingNotice.h"
#include "widgets/MessageBoxes.h"
#include "windows/MDIViewBase.h"

#include <QApplication>
#include <QMessageBox>
#include <QPushButton>
#include <QThread>
#include <QTimer>

namespace {

// Tests MustWait first after the given time and then every 100 ms. Context is the receiver of each
// timer, so its destruction ends the polling and Run is dropped.
void RunAfter(int Milliseconds, QObject& Context, std::function<void()> Run, bool (*MustWait)())
{
    QTimer::singleShot(Milliseconds, &Context, [&Context, Run = std::move(Run), MustWait] {
        if (MustWait())
            RunAfter(100, Context, Run, MustWait);
        else
            Run();
    });
}

bool AskToDelete(const TProjectProblem& Problem)
{
    QMessageBox Question(QMessageBox::Information, Problem.Caption, Problem.Text, QMessageBox::NoButton,
                         TopAppWindow());
    Question.setTextFormat(Qt::PlainText);
    const auto* Delete =
        Question.addButton(TranslateText("&Delete from project"), QMessageBox::DestructiveRole);
    auto* Keep = Question.addButton(TranslateText("&Keep"), QMessageBox::RejectRole);
    Question.setDefaultButton(Keep);
    Question.setEscapeButton(Keep);
    Question.exec();
    return Question.clickedButton() == Delete;
}

} // namespace

bool IsBusy()
{
    // A dialog closes before its exec() returns to whoever goes on with the answer.
    return TLoadingNotice::IsLoading() || TKeepViewsOpen::IsHeld() || QApplication::activeModalWidget() ||
           QThread::currentThread()->loopLevel() > IdleLoopLevel;
}

void RunWhenIdle(QObject& Context, std::function<void()> Run, bool (*MustWait)())
{
    RunAfter(0, Context, std::move(Run), MustWait);
}

void TProblemBoxes::Show(const TProjectProblem& Problem)
{
    Add(Problem);
    // Each problem that comes during loading starts its own wait. The first to end shows all of
    // them, and the others find FPending empty.
    if (TLoadingNotice::IsLoading())
        RunWhenIdle(
            *this, [this] { ShowPending(); }, TLoadingNotice::IsLoading);
    else
        ShowPending();
}

void TProblemBoxes::ShowPending()
{
    // All are taken first: the event loop of one box must not show the next on top of it.
    for (const TProjectProblem& Problem : std::exchange(FPending, {})) {
        // The action is held weakly. If its owner has gone by the time the box is due, the problem
        // is shown as a plain message without the choice.
        if (const auto Delete = Problem.Delete.lock()) {
            if (AskToDelete(Problem))
                (*Delete)();
            continue;
        }
        const auto ShowBox =
            Problem.Severity == TProjectProblem::TSeverity::Error ? ShowErrorMessage : ShowInfoMessage;
        ShowBox(Problem.Text, Problem.Caption);
    }
}
