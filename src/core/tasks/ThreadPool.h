#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <limits>
#include <mutex>
#include <thread>
#include <vector>

// Threads that wait for jobs: what ParallelFor and tasks run on. A job belongs to whoever started it, so that
// its owner can wait for it.
class TThreadPool
{
public:
    static constexpr auto AnyNumber = std::numeric_limits<std::size_t>::max();

    TThreadPool() = default;
    // Waits for the jobs that run; the others never begin.
    ~TThreadPool();

    // Adds a thread when none is free for the job and there are fewer than MaximumThreads. Raises ETask when
    // the system has no thread left for it; the job isn't taken then.
    void Start(const void* Owner, std::function<void()> Run, std::size_t MaximumThreads);
    // Takes back the jobs that no thread has begun.
    void Withdraw(const void* Owner);

    void WaitFor(const void* Owner);
    // False when there are jobs left after that time.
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
    std::vector<const void*> FRunning; // an entry per job at work: its owner
    std::vector<std::thread> FThreads;
    std::size_t FIdle = 0;
    bool FClosing = false;
};
