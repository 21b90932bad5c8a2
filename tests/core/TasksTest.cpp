/*
 * Checks parallel loops, which split their items into ranges for a pool of threads, and tasks,
 * which run on threads of their own while the caller waits or goes on. Failures have to reach the
 * caller or stay stored in the task, and finished tasks must leave the list of running ones. The
 * wait handler and the toggles belong to the whole process, so a test that sets one resets it at
 * its end. Many lambdas refer to local variables, so each test waits for its tasks before it
 * returns.
 */
#include "core/tasks/Tasks.h"

#include "core/program/Toggles.h"
#include "platform/CrashReport.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <stdexcept>
#include <thread>

using TRanges = std::vector<TLoopRange>;
using namespace std::chrono_literals;

TEST(Tasks, LoopRanges)
{
    // 10 items in 4 ranges give 2 each, and the 2 left over go to the first ranges: 3, 3, 2, 2.
    EXPECT_EQ(SplitLoop(10, 4), (TRanges{{0, 3}, {3, 6}, {6, 8}, {8, 10}}));
    // The third argument is the smallest size of a range: 5 items with at least 2 each allow only
    // 2 of the 8 ranges. A loop shorter than that size still gets one range, as with 1 and 100
    // below.
    EXPECT_EQ(SplitLoop(5, 8, 2), (TRanges{{0, 3}, {3, 5}}));
    EXPECT_EQ(SplitLoop(3, 8), (TRanges{{0, 1}, {1, 2}, {2, 3}}));
    EXPECT_EQ(SplitLoop(1, 8, 100), (TRanges{{0, 1}}));
    EXPECT_TRUE(SplitLoop(0, 4).empty());
}

TEST(Tasks, LoopsReachEachItemOnceAlsoWhenNested)
{
    constexpr int Rows = 200, Columns = 300;
    // Plain integers are enough because each item belongs to a single range of a round. An item
    // missed or reached twice would not end at exactly 50.
    std::vector<int> Visits(Rows * Columns);
    for (int Round = 0; Round < 50; ++Round)
        ParallelFor(Rows, [&](std::int64_t First, std::int64_t End) {
            for (auto Row = First; Row < End; ++Row) {
                const auto Thread = std::this_thread::get_id();
                ParallelFor(Columns, [&](std::int64_t FirstColumn, std::int64_t EndColumn) {
                    // A loop inside a loop stays on the thread that started it, so it needn't wait
                    // for pool threads that the outer loop keeps busy.
                    EXPECT_EQ(std::this_thread::get_id(), Thread);
                    for (auto Column = FirstColumn; Column < EndColumn; ++Column)
                        ++Visits[Row * Columns + Column];
                });
            }
        });
    EXPECT_EQ(std::ranges::count(Visits, 50), Rows * Columns);
}

TEST(Tasks, ExceptionOfALoopReachesTheCallerAfterAllRangesEnded)
{
    std::atomic<int> Done = 0;
    EXPECT_THROW(ParallelFor(8,
                             [&](std::int64_t First, std::int64_t End) {
                                 for (auto Item = First; Item < End; ++Item) {
                                     ++Done;
                                     // Each range throws only at its last item, after counting it.
                                     // Done is therefore 8 only if the failure of one range
                                     // doesn't keep the others from running and the caller gets
                                     // the exception after all of them ended.
                                     if (Item == End - 1)
                                         throw std::out_of_range("damaged");
                                 }
                             }),
                 std::out_of_range);
    EXPECT_EQ(Done, 8);
    // The failed loop must leave the pool usable: 8 more items make 16.
    ParallelFor(8, [&](std::int64_t First, std::int64_t End) { Done += int(End - First); });
    EXPECT_EQ(Done, 16);
}

TEST(Tasks, ReportOfAFailedTaskShowsTheCallsOfBothThreads)
{
    try {
        // Calling at(3) on an empty vector throws std::out_of_range on the task's thread, and
        // ExecuteThreaded passes it on to this one.
        TSvkTaskController::ExecuteThreaded("Read", [](TSvkTask&) { std::vector<int>().at(3) = 0; });
        ADD_FAILURE();
    } catch (const std::out_of_range& Error) {
        const QString Report = CrashReport(Error);
        const auto Task = Report.indexOf("Subthread where the exception originated:");
        const auto Caller = Report.indexOf("Call stack:");
        // A text that isn't found has index -1, which this condition rules out too. The calls of
        // the task have to come before those of the caller.
        EXPECT_TRUE(0 < Task && Task < Caller) << Report.toStdString();
        // The C++ runtime function that raises exceptions is in the list only if the calls were
        // recorded at the throw and not where the exception was caught.
        EXPECT_TRUE(Report.mid(Task, Caller - Task).contains("__cxa_throw"));
        EXPECT_TRUE(Report.mid(Caller).contains("main+0x"));
    }
}

// Loops from several tasks at once share the pool, and none waits for the other.
TEST(Tasks, TasksRunTogetherAndTheirLoopsToo)
{
    std::atomic<int> Present = 0;
    std::atomic<long> Sum = 0;
    std::vector<TSvkTaskController::TTaskPointer> Tasks;
    for (int Task = 0; Task < 100; ++Task)
        Tasks.push_back(std::make_shared<TSvkTask>("Meeting", [&](TSvkTask&) {
            ++Present;
            while (Present < 100) // needs a thread for each task
                std::this_thread::sleep_for(1ms);
            ParallelFor(1000, [&](std::int64_t First, std::int64_t End) { Sum += End - First; });
        }));
    TSvkTaskController::ExecuteThreaded(Tasks);
    // 100 tasks with 1000 items each.
    EXPECT_EQ(Sum, 100000);
    EXPECT_TRUE(TSvkTaskController::RunningTasks().empty());
    EXPECT_THROW(TSvkTaskController::ExecuteThreaded(Tasks), ETask) << "a task runs only once";
}

TEST(Tasks, PauseResumeAndStop)
{
    const auto Task = std::make_shared<TSvkTask>("Counting", [&](TSvkTask& Self) {
        // A task is stopped by cooperation: Stop only makes IsStopped return true, and the body
        // has to ask for it and leave.
        for (int Count = 0; !Self.IsStopped(); ++Count) {
            Self.SetProgress("Up", {tfCanPause, tfCanStop, tfShouldConfirmStop}, 100, Count);
            std::this_thread::sleep_for(1ms);
        }
        throw std::runtime_error("stopped");
    });
    const auto WaitForState = [&](TTaskState State) {
        // Gives up after 5000 tries of at least 1 ms, so a state that isn't reached fails the test
        // and doesn't hang it.
        for (int Try = 0; Try < 5000 && Task->Info().State != State; ++Try)
            std::this_thread::sleep_for(1ms);
        return Task->Info().State == State;
    };
    std::atomic<bool> Finished = false;
    TSvkTaskController::ExecuteAsync(Task, [&](TSvkTask&) { Finished = true; });
    // Makes sure that the task is really counting before it is paused.
    while (Task->Info().CurrentProgress < 2)
        std::this_thread::sleep_for(1ms);
    EXPECT_EQ(Task->GetConfirmStopString(), "Stop \"Counting\"?");

    Task->Pause();
    EXPECT_TRUE(WaitForState(tsPaused));
    EXPECT_TRUE(TSvkTaskController::IsRunningAsyncTasks());
    const double Reached = Task->Info().CurrentProgress;
    // Long enough for several counts of about 1 ms, so a task that went on would show another
    // progress.
    std::this_thread::sleep_for(20ms);
    EXPECT_EQ(Task->Info().CurrentProgress, Reached);
    Task->Resume();
    EXPECT_TRUE(WaitForState(tsRunning));
    Task->Stop();
    EXPECT_TRUE(WaitForState(tsFinished));
    // The finished state doesn't tell that the callback has run. The callback writes to a local
    // variable, so the test must not end before it.
    while (!Finished)
        std::this_thread::sleep_for(1ms);
    EXPECT_FALSE(TSvkTaskController::IsRunningAsyncTasks());
    // Nobody waits for an asynchronous task, so its exception is kept in the task and has to be
    // fetched from there.
    EXPECT_THROW(std::rethrow_exception(Task->Failure()), std::runtime_error);
}

TEST(Tasks, SingleThreadStopsAtTheFirstFailureAndLeavesNothingRegistered)
{
    // Holds for the whole process until it is reset with nullopt below. The check in between is an
    // EXPECT, which goes on after a failure, so the reset is reached.
    OverrideToggle("TASKS_FORCE_SINGLE_THREAD", true);
    bool SecondRan = false;
    const auto Here = std::this_thread::get_id();
    const std::vector Tasks{std::make_shared<TSvkTask>("Fails",
                                                       [&](TSvkTask&) {
                                                           // In this mode the tasks run one after the other on
                                                           // the calling thread, so the first exception keeps
                                                           // the second task from starting.
                                                           EXPECT_EQ(std::this_thread::get_id(), Here);
                                                           throw std::runtime_error("no");
                                                       }),
                            std::make_shared<TSvkTask>("Second", [&](TSvkTask&) { SecondRan = true; })};
    EXPECT_THROW(TSvkTaskController::ExecuteThreaded(Tasks), std::runtime_error);
    OverrideToggle("TASKS_FORCE_SINGLE_THREAD", std::nullopt);
    EXPECT_FALSE(SecondRan);
    EXPECT_TRUE(TSvkTaskController::RunningTasks().empty());
}

TEST(Tasks, MainThreadWaitsThroughTheHandler)
{
    int Waits = 0;
    std::atomic<bool> MayEnd = false;
    TSvkTaskController::SetOnWaitFor([&](const TSvkTaskController::TWaitFor& WaitFor) {
        // Returns false while the task is still running, which is certain here because MayEnd is
        // set only further down.
        EXPECT_FALSE(WaitFor(1ms));
        EXPECT_EQ(TSvkTaskController::RunningTasks().size(), 1);
        // The handler can't be replaced while it is in use.
        EXPECT_THROW(TSvkTaskController::SetOnWaitFor({}), ETask);
        // What the window starts while it waits has no window of its own.
        TSvkTaskController::ExecuteThreaded("Inner", [](TSvkTask&) {});
        ++Waits;
        MayEnd = true;
    });
    bool Done = false;
    TSvkTaskController::ExecuteThreaded("Outer", [&](TSvkTask&) {
        while (!MayEnd)
            std::this_thread::sleep_for(1ms);
        // Keeps the task running for a while after the handler returned, so Done is true only if
        // ExecuteThreaded goes on waiting by itself.
        std::this_thread::sleep_for(5ms);
        Done = true;
    });
    TSvkTaskController::SetOnWaitFor({});
    // The inner ExecuteThreaded would raise this to 2 or more if it called the handler again.
    EXPECT_EQ(Waits, 1);
    EXPECT_TRUE(Done) << "a handler that leaves early doesn't end the wait";
}

TEST(Tasks, MainThreadWaitsThroughTheHandlerAlsoWhileAnotherThreadWaits)
{
    std::atomic<bool> OtherWaits = false, MayEnd = false, HasEnded = false;
    bool IsAlive = false;
    TSvkTaskController::SetOnWaitFor([&](const TSvkTaskController::TWaitFor&) { IsAlive = true; });
    TSvkTaskController::ExecuteAsync(
        std::make_shared<TSvkTask>("Other",
                                   [&](TSvkTask&) {
                                       TSvkTaskController::ExecuteThreaded("Nested", [&](TSvkTask&) {
                                           OtherWaits = true;
                                           while (!MayEnd)
                                               std::this_thread::sleep_for(1ms);
                                       });
                                   }),
        [&](TSvkTask&) { HasEnded = true; });
    // The other thread has to be inside its own ExecuteThreaded before the main thread starts to
    // wait; otherwise the two waits wouldn't overlap.
    while (!OtherWaits)
        std::this_thread::sleep_for(1ms);
    TSvkTaskController::ExecuteThreaded("Main", [](TSvkTask&) {});
    EXPECT_TRUE(IsAlive);
    // The nested task ends only now, after the main wait is over. The callback and both bodies
    // refer to local variables, so the loop below waits for the last of them.
    MayEnd = true;
    while (!HasEnded)
        std::this_thread::sleep_for(1ms);
    TSvkTaskController::SetOnWaitFor({});
}

TEST(Tasks, ThreadedLoopShowsItsRangesWhileTheMainThreadWaits)
{
    std::vector<int> Visits(1000);
    std::atomic<bool> MayEnd = false;
    QString FirstName;
    TSvkTaskController::SetOnWaitFor([&](const TSvkTaskController::TWaitFor&) {
        FirstName = TSvkTaskController::RunningTasks().front()->Name();
        MayEnd = true;
    });
    TSvkTaskController::ExecuteThreadedLoop("Loop", std::ssize(Visits),
                                            [&](std::int64_t First, std::int64_t End) {
                                                // Holds all ranges back until the handler has read
                                                // the list, so that the first one is still
                                                // registered and front() has an element.
                                                while (!MayEnd)
                                                    std::this_thread::sleep_for(1ms);
                                                for (std::int64_t Index = First; Index < End; ++Index)
                                                    ++Visits[Index];
                                            });
    TSvkTaskController::SetOnWaitFor({});
    // The loop gets one task per logical processor, numbered from 1, so with 8 of them the first
    // is "Loop (1/8)".
    EXPECT_EQ(FirstName, QString("Loop (1/%1)").arg(LogicalProcessorCount()));
    EXPECT_EQ(Visits, std::vector<int>(1000, 1));
}
