/*
 * Saves changed contents on a task's thread, while the state is kept on the main thread. Changed
 * queues a call of WriteInBackground, and BeginWriting lets FPrepare capture the contents and
 * starts the task. When that ends, Finish is queued, which notes the outcome and begins again if
 * more has changed. A failure sets FIsChanged again and starts the retry timer. Save takes the
 * same steps but waits for them, and FIsSaving keeps the background calls out meanwhile.
 */
#include "storage/project/UserFile.h"

#include "core/tasks/Tasks.h"
#include "core/text/Translate.h"

#include <QScopedValueRollback>

TUserFile::TUserFile(QString Name, TPrepare Prepare) : FName(std::move(Name)), FPrepare(std::move(Prepare))
{
    FRetry.setSingleShot(true);
    SetRetryInterval(std::chrono::seconds(10));
    FRetry.callOnTimeout([this] { WriteInBackground(); });
}

TUserFile::~TUserFile()
{
    if (FWriting.valid())
        FWriting.wait();
}

void TUserFile::Changed()
{
    // Ten changes in one event queue one call, as only the first finds the flag unset. After a
    // failure each change queues one, so that it need not wait for the timer.
    if (!std::exchange(FIsChanged, true) || !FProblem.isEmpty())
        QMetaObject::invokeMethod(
            &FEvents, [this] { WriteInBackground(); }, Qt::QueuedConnection);
}

void TUserFile::BeginWriting()
{
    // The flag is cleared before FPrepare takes the contents, so a change during the writing sets
    // it again and is not lost.
    if (FWriting.valid() || !std::exchange(FIsChanged, false))
        return;
    const auto Written = std::make_shared<std::promise<void>>();
    FWriting = Written->get_future();
    const auto OnFinished = [this, Written](TSvkTask& Task) {
        QMetaObject::invokeMethod(
            &FEvents, [this] { Finish(); }, Qt::QueuedConnection);
        // Last: from here on this object may be gone.
        if (Task.Failure())
            Written->set_exception(Task.Failure());
        else
            Written->set_value();
    };
    try {
        const auto Task = std::make_shared<TSvkTask>(FName, [Write = FPrepare({})](TSvkTask&) { Write(); });
        TSvkTaskController::ExecuteAsync(Task, OnFinished);
    } catch (...) {
        Written->set_exception(std::current_exception());
        Finish();
    }
}

void TUserFile::WriteInBackground()
{
    if (!FIsSaving)
        BeginWriting();
}

void TUserFile::Finish()
{
    if (FIsSaving || !FWriting.valid())
        return;
    const QString Known = FProblem;
    NoteOutcome();
    if (FProblem.isEmpty())
        WriteInBackground();
    else if (FProblem != Known && OnFailed)
        OnFailed(*this);
}

void TUserFile::NoteOutcome()
{
    try {
        // FWriting is emptied before get can throw; while it is valid, BeginWriting would start
        // nothing.
        std::exchange(FWriting, {}).get();
        FProblem.clear();
        FIsAtStake = true;
    } catch (const std::exception& Error) {
        FProblem = QString::fromUtf8(Error.what());
        FIsChanged = true;
        FRetry.start();
    }
}

bool TUserFile::Save()
{
    // The former value is restored, so a nested Save leaves the flag set for the outer one.
    const QScopedValueRollback Saving(FIsSaving, true);
    // While this waits, the event loop runs: the contents may change again, and at a log-off this function is
    // called once more.
    const auto WaitForWriting = [this] {
        try {
            TSvkTaskController::ExecuteThreaded(FName, [Writing = FWriting](TSvkTask& Task) {
                Task.SetProgress(TranslateText("Saving"), {});
                Writing.wait();
            });
        } catch (const ETask&) { // no thread is left for that
            FWriting.wait();
        }
        if (FWriting.valid())
            NoteOutcome();
    };
    // If this writing fails, it sets FIsChanged again, and the loop below makes one more attempt.
    if (FWriting.valid())
        WaitForWriting();
    while (FIsChanged) {
        BeginWriting();
        WaitForWriting();
        if (!FProblem.isEmpty())
            return false;
    }
    return true;
}

void TUserFile::WriteCopy(const QString& Folder) const
{
    if (FWriting.valid())
        FWriting.wait();
    FPrepare(Folder)();
}
