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
    if (!std::exchange(FIsChanged, true) || !FProblem.isEmpty())
        QMetaObject::invokeMethod(
            &FEvents, [this] { WriteInBackground(); }, Qt::QueuedConnection);
}

void TUserFile::WriteInBackground()
{
    if (!FIsChanged || FIsSaving || FWriting.valid())
        return; // Save or Finish looks again
    FIsChanged = false;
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

void TUserFile::Finish()
{
    if (!FWriting.valid())
        return; // Save was faster
    const QString Known = FProblem;
    if (!Attempt([this] { FWriting.get(); }) && FProblem != Known && OnFailed)
        OnFailed(*this);
    else if (FProblem.isEmpty())
        WriteInBackground();
}

bool TUserFile::Attempt(const std::function<void()>& Run)
{
    try {
        Run();
        FProblem.clear();
        FIsAtStake = true;
    } catch (const std::exception& Error) {
        FProblem = QString::fromUtf8(Error.what());
        FIsChanged = true;
        FRetry.start();
    }
    return FProblem.isEmpty();
}

bool TUserFile::Save()
{
    // While this waits, the event loop runs, and the contents may change again.
    const QScopedValueRollback Saving(FIsSaving, true);
    const auto WaitFor = [this](const std::function<void()>& Work) {
        TSvkTaskController::ExecuteThreaded(FName, [&](TSvkTask& Task) {
            Task.SetProgress(TranslateText("Saving"), {});
            Work();
        });
    };
    if (std::future<void> Writing = std::move(FWriting); Writing.valid())
        Attempt([&] { WaitFor([&] { Writing.get(); }); });
    while (std::exchange(FIsChanged, false))
        if (!Attempt([&] { WaitFor(FPrepare({})); }))
            return false;
    return true;
}

void TUserFile::WriteCopy(const QString& Folder) const
{
    if (FWriting.valid())
        FWriting.wait();
    FPrepare(Folder)();
}
