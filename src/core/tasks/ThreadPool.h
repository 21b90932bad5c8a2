#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <limits>
#include <mutex>
#include <thread>
#include <vector>

// The worker threads behind ParallelFor and tasks. Each job has an owner, which can wait for or withdraw its
// jobs.
class TThreadPool
{
public:
    static constexpr auto AnyNumber = std::numeric_limits<std::size_t>::max();

    TThreadPool() = default;
    // Waits for running jobs; queued jobs are dropped.
    ~TThreadPool();

    // Queues a job, and adds a thread if none is idle and there are fewer than MaximumThreads. Throws ETask,
    // without queuing the job, if the system cannot provide a thread for it.
    void Start(const void* Owner, std::function<void()> Run, std::size_t MaximumThreads);
    // Removes the owner's jobs that have not started.
    void Withdraw(const void* Owner);

    void WaitFor(const void* Owner);
    // Returns false on timeout.
    bool WaitFor(const void* Owner, std::chrono::milliseconds Time);

private:
    struct TJob
    {
        const void* Owner;
        std::function<void()> Run;
    };

    bool HasEnded(const void* Owner) const;
    void Work();

    std::mutex FLock;
    std::condition_variable FJobsChanged;
    std::condition_variable FJobEnded;
    std::deque<TJob> FJobs;
    std::vector<const void*> FRunning; // the owner of each running job
    std::vector<std::thread> FThreads;
    std::size_t FIdle = 0;
    bool FClosing = false;
};
