/*
 * Runs a read function as a task while the calling thread first executes Meanwhile and then shows
 * the progress about every 20 ms. The reading side leaves its latest figures through operator(),
 * and ShowProgress fetches them under the same lock. A cancellation goes the other way, as the
 * result of the next call of operator().
 */
#include "loading/projects/BackgroundReading.h"

#include "core/tasks/Tasks.h"
#include "core/text/Translate.h"
#include "platform/CrashReport.h"

#include <QScopeGuard>

#include <future>

namespace {
thread_local TBackgroundReading* Current = nullptr;
}

TBackgroundReading::TBackgroundReading(TLoadProgress Progress, std::function<void()> Meanwhile)
    : FProgress(std::move(Progress)), FMeanwhile(std::move(Meanwhile))
{
    Q_ASSERT(!Current);
    Current = this;
}

TBackgroundReading::~TBackgroundReading()
{
    Current = nullptr;
}

void TBackgroundReading::Execute(const std::function<void()>& Read)
{
    Current ? Current->Run(Read) : Read();
}

void TBackgroundReading::Run(const std::function<void()>& Read)
{
    const auto Ended = std::make_shared<std::promise<void>>(); // the task may need it longest
    const auto End = Ended->get_future();
    const auto Task = std::make_shared<TSvkTask>(TranslateText("Loading"), [&](TSvkTask&) { Read(); });
    TSvkTaskController::ExecuteAsync(Task, [Ended](TSvkTask&) { Ended->set_value(); });
    {
        // The task refers to Read by reference. If Meanwhile or the progress callback throws, this
        // guard still waits for the task before the frame is left.
        const auto WaitForEnd = qScopeGuard([&] { End.wait(); });
        FMeanwhile();
        while (End.wait_for(std::chrono::milliseconds(20)) != std::future_status::ready)
            ShowProgress();
    }
    if (const std::exception_ptr Failure = Task->Failure())
        RethrowFromThread(Failure);
}

bool TBackgroundReading::operator()(double Done, const QString& Activity)
{
    const std::lock_guard Guard(FLock);
    FDone = Done;
    FActivity = Activity;
    return !FIsCancelled;
}

void TBackgroundReading::ShowProgress()
{
    // Copied under the lock, so that FProgress runs without it and can't hold up the reading
    // thread.
    const auto [Done, Activity, IsCancelled] = [this] {
        const std::lock_guard Guard(FLock);
        return std::tuple(FDone, FActivity, FIsCancelled);
    }();
    if (!IsCancelled && !FProgress(Done, Activity)) { // the notice would appear again
        const std::lock_guard Guard(FLock);
        FIsCancelled = true;
    }
}
