#include "storage/project/UserFile.h"

#include "core/tasks/Tasks.h"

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
    if (!FIsChanged || FWriting.valid())
        return; // Finish looks again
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
        FIsSaved = true;
    } catch (const std::exception& Error) {
        FProblem = QString::fromUtf8(Error.what());
        FIsChanged = true;
    }
    return FProblem.isEmpty();
}

bool TUserFile::Save()
{
    if (FWriting.valid())
        Attempt([this] { FWriting.get(); });
    return !std::exchange(FIsChanged, false) || Attempt([this] { FPrepare({})(); });
}
