#include "app/Busy.h"

#include "widgets/LoadingNotice.h"
#include "widgets/MessageBoxes.h"
#include "windows/MDIViewBase.h"

#include <QApplication>
#include <QTimer>

namespace {

void RunAfter(int Milliseconds, QObject& Context, std::function<void()> Run, bool (*MustWait)())
{
    QTimer::singleShot(Milliseconds, &Context, [&Context, Run = std::move(Run), MustWait] {
        if (MustWait())
            RunAfter(100, Context, Run, MustWait);
        else
            Run();
    });
}

} // namespace

bool IsBusy()
{
    return TLoadingNotice::IsLoading() || TKeepViewsOpen::IsHeld() || QApplication::activeModalWidget();
}

void RunWhenIdle(QObject& Context, std::function<void()> Run, bool (*MustWait)())
{
    RunAfter(0, Context, std::move(Run), MustWait);
}

void TProblemBoxes::Show(const TProjectProblem& Problem)
{
    FPending.push_back(Problem);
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
        const auto ShowBox =
            Problem.Severity == TProjectProblem::TSeverity::Error ? ShowErrorMessage : ShowInfoMessage;
        ShowBox(Problem.Text, Problem.Caption);
    }
}
