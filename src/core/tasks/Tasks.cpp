/*
 * Runs counted loops and named tasks on one shared thread pool. A loop is cut into ranges that the
 * caller and its helper jobs take from a common counter, while each task is a job of its own and
 * keeps its state behind its own lock. A started task stands in one of two lists, for waited and
 * for asynchronous work, and System.Lock guards both. Jobs take that lock to leave their list, so
 * it must not be held while waiting for them. Exceptions are stored on the worker and rethrown in
 * the waiting thread; asynchronous tasks leave theirs to a callback or the log.
 */
#include "core/tasks/Tasks.h"

#include "core/program/Toggles.h"
#include "core/tasks/ThreadPool.h"
#include "core/text/Translate.h"
#include "platform/CrashReport.h"
#include "platform/Processors.h"

#include <QCoreApplication>
#include <QDebug>
#include <QScopedValueRollback>
#include <QThread>

#include <algorithm>
#include <atomic>

namespace {

// All that tasks share. The pool comes last, so that its threads end before the rest goes.
struct TTaskSystem
{
    std::mutex Lock;
    std::vector<TSvkTaskController::TTaskPointer> Running;
    std::vector<TSvkTaskController::TTaskPointer> RunningAsync;
    TSvkTaskController::TWaitHandler WaitHandler;
    bool MainThreadWaits = false;
    TThreadPool Pool;

    // Resume is needed as well as Stop, which is refused for a task without tfCanStop: left
    // paused, it would block the join in the pool's destructor. The guard ends with this body,
    // before Pool goes, so that finishing tasks can still unregister.
    ~TTaskSystem()
    {
        const std::lock_guard Guard(Lock);
        for (const auto& Task : RunningAsync) {
            Task->Resume();
            Task->Stop();
        }
    }
    static TTaskSystem& Instance()
    {
        static TTaskSystem System;
        return System;
    }
};

bool IsSingleThreaded()
{
    return IsToggleOn(QStringLiteral("TASKS_FORCE_SINGLE_THREAD"));
}

// PRETEND_4_CPUS gives 4 logical and 4 physical processors; with PRETEND_HYPERTHREADING as well, 8
// logical and 4 physical. If several counts are switched on, the lowest wins.
struct TProcessorCounts
{
    int Logical = CountLogicalProcessors();
    int Physical = std::min(Logical, CountPhysicalProcessors());

    TProcessorCounts()
    {
        for (int Count = 1; Count <= 64; ++Count)
            if (IsToggleOn(QStringLiteral("PRETEND_%1_CPUS").arg(Count))) {
                Logical = Physical = Count;
                break;
            }
        if (IsToggleOn(QStringLiteral("PRETEND_HYPERTHREADING")))
            Logical = 2 * Physical;
    }
};

const TProcessorCounts& ProcessorCounts()
{
    static const TProcessorCounts Counts;
    return Counts;
}

// Set while this thread runs loop ranges; a ParallelFor called from there then runs serially
// instead of queuing more jobs.
thread_local bool InLoop = false;

// No caller waits for this task, so its failure would go unnoticed.
void ReportFailure(const TSvkTask& Task)
{
    try {
        std::rethrow_exception(Task.Failure());
    } catch (const std::exception& Error) {
        qCritical().noquote() << "Task failed:" << Task.Name() << '\n' << CrashReport(Error);
    } catch (...) {
        qCritical().noquote() << "Task failed:" << Task.Name();
    }
}

} // namespace

int LogicalProcessorCount()
{
    return ProcessorCounts().Logical;
}

int PhysicalProcessorCount()
{
    return ProcessorCounts().Physical;
}

std::vector<TLoopRange> SplitLoop(std::int64_t Count, int MaximumRanges, std::int64_t MinimumPerRange)
{
    if (Count <= 0)
        return {};
    // With Count 10, MaximumRanges 4 and MinimumPerRange 3, Most is 3, so the ranges are 0-4, 4-7
    // and 7-10, the first with the one leftover item. If Most is 0, the loop still gets one range.
    const std::int64_t Most = Count / std::max<std::int64_t>(1, MinimumPerRange);
    const std::int64_t RangeCount = std::max<std::int64_t>(1, std::min<std::int64_t>(MaximumRanges, Most));
    std::vector<TLoopRange> Ranges(RangeCount);
    std::int64_t First = 0;
    for (std::int64_t Index = 0; Index < RangeCount; ++Index) {
        const std::int64_t End = First + Count / RangeCount + (Index < Count % RangeCount ? 1 : 0);
        Ranges[Index] = {First, End};
        First = End;
    }
    return Ranges;
}

void ParallelFor(std::int64_t Count, const std::function<void(std::int64_t, std::int64_t)>& Body,
                 std::int64_t MinimumPerRange)
{
    const bool Serial =
        InLoop || Count < 2 * std::max<std::int64_t>(1, MinimumPerRange) || IsSingleThreaded();
    const auto Ranges = SplitLoop(Count, Serial ? 1 : LogicalProcessorCount(), MinimumPerRange);
    if (Ranges.size() <= 1) {
        if (!Ranges.empty())
            Body(0, Count);
        return;
    }

    // Each thread fetches the next index until none is left, so a slow range doesn't hold up the
    // others. Every range has its own slot in Failures, which therefore needs no lock.
    std::atomic<std::size_t> Next = 0;
    std::vector<std::exception_ptr> Failures(Ranges.size());
    const auto RunRanges = [&] {
        InLoop = true;
        for (std::size_t Index; (Index = Next++) < Ranges.size();) {
            try {
                Body(Ranges[Index].First, Ranges[Index].End);
            } catch (...) {
                Failures[Index] = std::current_exception();
            }
        }
        InLoop = false;
    };

    // The caller works too, so the loop ends even when all other threads are busy.
    TThreadPool& Pool = TTaskSystem::Instance().Pool;
    try {
        for (std::size_t Helper = 1; Helper < Ranges.size(); ++Helper)
            Pool.Start(&Ranges, RunRanges, LogicalProcessorCount());
    } catch (const ETask&) {
        // No more threads: those that there are will do.
    }
    RunRanges();
    // Helpers still queued would find no range left, so they are dropped rather than waited for.
    // Those already running must end first, because they use Ranges, Next and Failures in this
    // stack frame.
    Pool.Withdraw(&Ranges);
    Pool.WaitFor(&Ranges);
    // Checked in range order: of several failures, the one with the lowest items is rethrown,
    // whichever came first.
    for (const std::exception_ptr& Failure : Failures)
        if (Failure)
            RethrowFromThread(Failure);
}

TSvkTask::TSvkTask(const QString& Name, TProcedure Procedure) : FName(Name), FProcedure(std::move(Procedure))
{
    FInfo.Name = Name;
}

void TSvkTask::Execute()
{
    if (FProcedure)
        FProcedure(*this);
}

// Keeps an exception from Execute for Failure() instead of letting it leave the pool thread. State
// and failure change under one lock, so whoever sees tsFinished can also read the failure.
void TSvkTask::Run()
{
    {
        const std::lock_guard Guard(FLock);
        FInfo.State = tsRunning;
        FInfo.StartTime = std::chrono::steady_clock::now();
    }
    std::exception_ptr Failure;
    try {
        Execute();
    } catch (...) {
        Failure = std::current_exception();
    }
    const std::lock_guard Guard(FLock);
    FInfo.CurrentActivity.clear();
    FInfo.State = tsFinished;
    FFailure = Failure;
}

void TSvkTask::SetProgress(const QString& Activity, TTaskFlags Flags, double Maximum, double Current)
{
    std::unique_lock Guard(FLock);
    FInfo.CurrentActivity = Activity;
    FInfo.Flags = Flags;
    if (Maximum != -1)
        FInfo.MaxProgress = Maximum;
    if (Current != -1)
        FInfo.CurrentProgress = Current;
    // A request accepted earlier stays pending while Flags lack tfCanPause. The wait releases
    // FLock, so that Resume, Stop and Info can get in, and a stop request ends the pause too.
    if (FPauseRequested && Flags.Has(tfCanPause)) {
        FInfo.State = tsPaused;
        FRequested.wait(Guard, [this] { return !FPauseRequested || FStopRequested; });
        FInfo.State = tsRunning;
    }
    if (FStopRequested)
        FInfo.State = tsWaitingToFinish;
}

bool TSvkTask::IsStopped() const
{
    const std::lock_guard Guard(FLock);
    return FStopRequested;
}

void TSvkTask::Pause()
{
    const std::lock_guard Guard(FLock);
    FPauseRequested |= FInfo.Flags.Has(tfCanPause) && FInfo.State == tsRunning;
}

void TSvkTask::Resume()
{
    const std::lock_guard Guard(FLock);
    FPauseRequested = false;
    FRequested.notify_all();
}

void TSvkTask::Stop()
{
    const std::lock_guard Guard(FLock);
    FStopRequested |= FInfo.Flags.Has(tfCanStop) && FInfo.State != tsFinished;
    FRequested.notify_all();
}

TSvkTaskInfo TSvkTask::Info() const
{
    const std::lock_guard Guard(FLock);
    TSvkTaskInfo Info = FInfo;
    // The stored state changes only when the task itself gets there, so requests are merged in
    // here. Running with a pause requested shows as tsWaitingToPause; paused with the request
    // withdrawn shows as tsRunning, though the thread has yet to wake.
    if (Info.State == tsRunning || Info.State == tsPaused) {
        if (FStopRequested)
            Info.State = tsWaitingToFinish;
        else if (FPauseRequested != (Info.State == tsPaused))
            Info.State = FPauseRequested ? tsWaitingToPause : tsRunning;
    }
    return Info;
}

std::exception_ptr TSvkTask::Failure() const
{
    const std::lock_guard Guard(FLock);
    return FFailure;
}

QString TSvkTask::GetConfirmStopString(const QString& Text) const
{
    if (!Info().Flags.Has(tfShouldConfirmStop))
        return {};
    const QString Subject = Text.trimmed();
    return TranslateFormat(QStringLiteral("Stop \"%s\"?"), Subject.isEmpty() ? FName : Subject);
}

// The caller must hold the lock of the lists, which also guards FStarted. All tasks are checked
// before any is marked, so a refusal leaves everything unchanged. FStarted is never reset: a task
// cannot be started again, even after a failure.
void TSvkTaskController::Register(std::span<const TTaskPointer> Tasks, std::vector<TTaskPointer>& Running)
{
    for (const TTaskPointer& Task : Tasks)
        if (Task->FStarted || std::ranges::count(Tasks, Task) > 1)
            throw ETask(FormatText(u"Cannot execute one thread more than once: %s @ %d", Task->FName,
                                   reinterpret_cast<std::intptr_t>(Task.get())));
    for (const TTaskPointer& Task : Tasks)
        Task->FStarted = true;
    Running.insert(Running.end(), Tasks.begin(), Tasks.end());
}

// One call of ExecuteThreaded. Whatever happens, no task outlives it or stays registered.
struct TSvkTaskController::TExecution
{
    TTaskSystem& System = TTaskSystem::Instance();
    std::span<const TTaskPointer> Tasks;
    TWaitHandler WaitHandler; // only for the main thread's outermost call
    bool IsOutermost = false;

    // If Register throws, the destructor doesn't run, and there is nothing to undo. Of nested
    // calls on the main thread, only the first finds MainThreadWaits false and gets the handler.
    explicit TExecution(std::span<const TTaskPointer> TheTasks) : Tasks(TheTasks)
    {
        const std::lock_guard Guard(System.Lock);
        Register(Tasks, System.Running);
        const auto* Application = QCoreApplication::instance();
        if (Application && Application->thread() == QThread::currentThread())
            IsOutermost = !std::exchange(System.MainThreadWaits, true);
        if (IsOutermost)
            WaitHandler = System.WaitHandler;
    }
    ~TExecution()
    {
        // Must come before taking Lock, which running jobs need to unregister. They also use this
        // object, so it has to outlive them. The loop below then removes the tasks that never ran.
        System.Pool.WaitFor(this);
        const std::lock_guard Guard(System.Lock);
        for (const TTaskPointer& Task : Tasks)
            std::erase(System.Running, Task);
        if (IsOutermost)
            System.MainThreadWaits = false;
    }

    void Run(const TTaskPointer& Task)
    {
        Task->Run();
        const std::lock_guard Guard(System.Lock);
        std::erase(System.Running, Task);
    }
    void Start(const TTaskPointer& Task)
    {
        try {
            // No thread limit: a paused task keeps its thread, and with a limit the tasks behind
            // it might not start.
            System.Pool.Start(
                this, [=, this] { Run(Task); }, TThreadPool::AnyNumber);
        } catch (const ETask&) {
            // Tasks queued earlier are withdrawn; those already running are waited for by the
            // destructor.
            System.Pool.Withdraw(this);
            throw;
        }
    }
};

void TSvkTaskController::ExecuteThreaded(std::span<const TTaskPointer> Tasks)
{
    if (Tasks.empty())
        return;
    {
        // The end of this block waits for all jobs, even if the handler returns early or throws,
        // so the failures read afterwards are final.
        TExecution Execution(Tasks);
        if (IsSingleThreaded()) {
            for (const TTaskPointer& Task : Tasks) {
                Execution.Run(Task);
                if (Task->Failure())
                    break;
            }
        } else {
            for (const TTaskPointer& Task : Tasks)
                Execution.Start(Task);
            if (Execution.WaitHandler)
                Execution.WaitHandler([&](std::chrono::milliseconds Time) {
                    return Execution.System.Pool.WaitFor(&Execution, Time);
                });
        }
    }
    for (const TTaskPointer& Task : Tasks)
        if (const std::exception_ptr Failure = Task->Failure())
            RethrowFromThread(Failure);
}

void TSvkTaskController::ExecuteThreaded(const QString& Name, TSvkTask::TProcedure Procedure)
{
    const TTaskPointer Task = std::make_shared<TSvkTask>(Name, std::move(Procedure));
    ExecuteThreaded(std::span(&Task, 1));
}

void TSvkTaskController::ExecuteThreadedLoop(const QString& Name, std::int64_t Count,
                                             const std::function<void(std::int64_t, std::int64_t)>& Body,
                                             std::int64_t MinimumPerRange)
{
    const auto Ranges = SplitLoop(Count, IsSingleThreaded() ? 1 : LogicalProcessorCount(), MinimumPerRange);
    std::vector<TTaskPointer> Tasks;
    for (const TLoopRange Range : Ranges) {
        const QString TaskName = FormatText(u"%s (%d/%d)", Name, Tasks.size() + 1, Ranges.size());
        Tasks.push_back(std::make_shared<TSvkTask>(TaskName, [&Body, Range](TSvkTask& Task) {
            Task.SetProgress(Task.Name(), {});
            // A ParallelFor inside Body stays on this thread, since the loop is already divided
            // among the processors.
            const QScopedValueRollback Nested(InLoop, true);
            Body(Range.First, Range.End);
        }));
    }
    ExecuteThreaded(Tasks);
}

void TSvkTaskController::ExecuteAsync(const TTaskPointer& Task, std::function<void(TSvkTask&)> OnFinished)
{
    TTaskSystem& System = TTaskSystem::Instance();
    {
        const std::lock_guard Guard(System.Lock);
        Register(std::span(&Task, 1), System.RunningAsync);
    }
    const auto Unregister = [=, &System] {
        const std::lock_guard Guard(System.Lock);
        std::erase(System.RunningAsync, Task);
    };
    // Unregistering precedes OnFinished, so IsRunningAsyncTasks no longer counts this task when
    // the callback runs. The captured pointer keeps the task alive until then.
    const auto Run = [=] {
        Task->Run();
        Unregister();
        if (OnFinished)
            OnFinished(*Task);
        else if (Task->Failure())
            ReportFailure(*Task);
    };
    // Here the task and OnFinished run on the calling thread, before ExecuteAsync returns.
    if (IsSingleThreaded()) {
        Run();
        return;
    }
    try {
        System.Pool.Start(nullptr, Run, TThreadPool::AnyNumber);
    } catch (const ETask&) {
        Unregister();
        throw;
    }
}

std::vector<TSvkTaskController::TTaskPointer> TSvkTaskController::RunningTasks()
{
    TTaskSystem& System = TTaskSystem::Instance();
    const std::lock_guard Guard(System.Lock);
    // A copy made under the lock; its shared pointers keep the tasks alive for the caller after
    // they have left the list.
    return System.Running;
}

bool TSvkTaskController::IsRunningAsyncTasks()
{
    TTaskSystem& System = TTaskSystem::Instance();
    const std::lock_guard Guard(System.Lock);
    return !System.RunningAsync.empty();
}

void TSvkTaskController::SetOnWaitFor(TWaitHandler Handler)
{
    TTaskSystem& System = TTaskSystem::Instance();
    const std::lock_guard Guard(System.Lock);
    if (!System.Running.empty())
        throw ETask(QStringLiteral("Cannot set OnWaitFor event while tasks are running!"));
    System.WaitHandler = std::move(Handler);
}
