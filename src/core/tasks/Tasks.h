#pragma once

#include "core/EnumSet.h"
#include "platform/SvkException.h"

#include <QString>

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

// Work on all processors: counted loops with ParallelFor, longer named work with TSvkTaskController. One pool
// of threads serves both for the life of the program.

// Runs Body over the items 0 .. Count - 1, one range per processor, and returns when all are done:
//
//   ParallelFor(NodeCount, [&](std::int64_t First, std::int64_t End) {
//       for (std::int64_t Node = First; Node < End; ++Node)
//           Values[Node] = ...;
//   });
//
// End is one past the last item. Write results per item, so that they don't depend on the ranges. A loop
// inside a loop runs where it stands. An exception in a range reaches the caller after the other ranges have
// ended.
void ParallelFor(std::int64_t Count, const std::function<void(std::int64_t First, std::int64_t End)>& Body,
                 std::int64_t MinimumPerRange = 1);

struct TLoopRange
{
    std::int64_t First = 0;
    std::int64_t End = 0; // one past the last item
    friend bool operator==(const TLoopRange&, const TLoopRange&) = default;
};
// The ranges of a loop: at most MaximumRanges, each with at least MinimumPerRange items, the longer ones
// first.
std::vector<TLoopRange> SplitLoop(std::int64_t Count, int MaximumRanges, std::int64_t MinimumPerRange = 1);

// Threads that can run at once, and the cores behind them.
int LogicalProcessorCount();
int PhysicalProcessorCount();

enum TTaskState : std::uint8_t {
    tsNotStarted,
    tsRunning,
    tsPaused,
    tsFinished,
    tsWaitingToPause,
    tsWaitingToFinish
};

enum TTaskFlag : std::uint8_t { tfCanPause, tfCanStop, tfHasProgress, tfShouldConfirmStop };
using TTaskFlags = TEnumSet<TTaskFlag, 4>;

// What a task tells about itself, copied for the one who shows it.
struct TSvkTaskInfo
{
    QString Name;
    QString CurrentActivity;
    std::chrono::steady_clock::time_point StartTime;
    TTaskFlags Flags;
    TTaskState State = tsNotStarted;
    double CurrentProgress = 0;
    double MaxProgress = 0;
};

class ETask : public ESvkException
{
    using ESvkException::ESvkException;
};

// One piece of work that runs once, on a thread of its own. Its work is the procedure it is given, or the
// Execute of a derived class.
class TSvkTask
{
public:
    using TProcedure = std::function<void(TSvkTask& Task)>;

    explicit TSvkTask(const QString& Name, TProcedure Procedure = {});
    virtual ~TSvkTask() = default;
    TSvkTask(const TSvkTask&) = delete;
    TSvkTask& operator=(const TSvkTask&) = delete;

    // For the work itself: tells how far it is, and rests here while somebody has paused the task.
    // A progress of -1 leaves the value as it was.
    void SetProgress(const QString& Activity, TTaskFlags Flags, double Maximum = -1, double Current = -1);
    // Somebody asked to stop: the work should end early.
    bool IsStopped() const;

    // Requests from any thread; they act when the task reports progress next. Refused while the task's flags
    // don't allow them.
    void Pause();
    void Resume();
    void Stop();

    QString Name() const { return FName; }
    // With a pending request shown as the state it leads to.
    TSvkTaskInfo Info() const;
    // The exception that ended the work, if any.
    std::exception_ptr Failure() const;
    // The question to ask before stopping; empty when none is needed.
    QString GetConfirmStopString(const QString& Text = {}) const;

protected:
    virtual void Execute();

private:
    friend class TSvkTaskController;
    void Run();

    const QString FName;
    const TProcedure FProcedure;
    mutable std::mutex FLock; // guards what follows
    std::condition_variable FRequested;
    TSvkTaskInfo FInfo;
    bool FPauseRequested = false;
    bool FStopRequested = false;
    bool FStarted = false; // guarded by the controller
    std::exception_ptr FFailure;
};

// Starts tasks, waits for them and tells which are running.
class TSvkTaskController
{
public:
    using TTaskPointer = std::shared_ptr<TSvkTask>;

    // Runs the tasks at the same time and waits for all; then raises the first task's exception that there
    // is.
    static void ExecuteThreaded(std::span<const TTaskPointer> Tasks);
    static void ExecuteThreaded(const QString& Name, TSvkTask::TProcedure Procedure);
    // Starts the task and returns. OnFinished is called on the task's thread; it finds the task's failure
    // there.
    static void ExecuteAsync(const TTaskPointer& Task, std::function<void(TSvkTask&)> OnFinished = {});

    // The tasks for which somebody is waiting at this moment.
    static std::vector<TTaskPointer> RunningTasks();
    // Whether work goes on that nobody waits for.
    static bool IsRunningAsyncTasks();

    // Keeps the user interface alive while the main thread waits for tasks. The handler gets a function that
    // waits some time and answers whether all tasks have ended; it may return before they have.
    using TWaitFor = std::function<bool(std::chrono::milliseconds)>;
    using TWaitHandler = std::function<void(const TWaitFor& WaitFor)>;
    static void SetOnWaitFor(TWaitHandler Handler);

private:
    struct TExecution;
    static void Register(std::span<const TTaskPointer> Tasks, std::vector<TTaskPointer>& Running);
};
