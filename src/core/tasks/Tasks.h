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

// Parallel work: counted loops with ParallelFor, longer named tasks with TSvkTaskController. Both use one
// thread pool that lives as long as the program.

// Runs Body over the items 0 .. Count - 1, one range per processor, and returns when all are done:
//
//   ParallelFor(NodeCount, [&](std::int64_t First, std::int64_t End) {
//       for (std::int64_t Node = First; Node < End; ++Node)
//           Values[Node] = ...;
//   });
//
// End is one past the last item. Write results per item, so that they don't depend on the ranges. A nested
// loop runs on the calling thread. An exception in a range is rethrown to the caller after the other ranges
// have finished.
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

// The numbers of hardware threads and of physical cores.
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

// A snapshot of a task's state, for display.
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

// Work that runs once, on its own thread: the given procedure, or the Execute of a derived class.
class TSvkTask
{
public:
    using TProcedure = std::function<void(TSvkTask& Task)>;

    explicit TSvkTask(const QString& Name, TProcedure Procedure = {});
    virtual ~TSvkTask() = default;
    TSvkTask(const TSvkTask&) = delete;
    TSvkTask& operator=(const TSvkTask&) = delete;

    // Called by the task itself: reports progress, and blocks while the task is paused. A value of -1 leaves
    // Maximum or Current unchanged.
    void SetProgress(const QString& Activity, TTaskFlags Flags, double Maximum = -1, double Current = -1);
    // Whether a stop was requested; the task should then return early.
    bool IsStopped() const;

    // Requests from any thread, which take effect at the task's next SetProgress. Refused while the task's
    // flags do not allow them.
    void Pause();
    void Resume();
    void Stop();

    QString Name() const { return FName; }
    // A pending request appears as the state that it leads to.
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

// Starts tasks, waits for them and lists the running ones.
class TSvkTaskController
{
public:
    using TTaskPointer = std::shared_ptr<TSvkTask>;

    // Runs the tasks concurrently and waits for all, then rethrows the exception of the first one that
    // failed.
    static void ExecuteThreaded(std::span<const TTaskPointer> Tasks);
    static void ExecuteThreaded(const QString& Name, TSvkTask::TProcedure Procedure);
    // Like ParallelFor, but each range is a task, "Name (2/8)", so that the progress window shows it.
    static void ExecuteThreadedLoop(const QString& Name, std::int64_t Count,
                                    const std::function<void(std::int64_t First, std::int64_t End)>& Body,
                                    std::int64_t MinimumPerRange = 1);
    // Starts the task and returns. OnFinished is called on the task's thread and can check Failure().
    static void ExecuteAsync(const TTaskPointer& Task, std::function<void(TSvkTask&)> OnFinished = {});

    // The tasks that an ExecuteThreaded call is waiting for.
    static std::vector<TTaskPointer> RunningTasks();
    // Whether a task started by ExecuteAsync is running.
    static bool IsRunningAsyncTasks();

    // A handler that keeps the user interface responsive while the main thread waits for tasks. WaitFor
    // blocks for at most the given time and returns whether all tasks have finished; the handler may return
    // earlier.
    using TWaitFor = std::function<bool(std::chrono::milliseconds)>;
    using TWaitHandler = std::function<void(const TWaitFor& WaitFor)>;
    static void SetOnWaitFor(TWaitHandler Handler);

private:
    struct TExecution;
    static void Register(std::span<const TTaskPointer> Tasks, std::vector<TTaskPointer>& Running);
};
