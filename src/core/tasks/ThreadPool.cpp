/*
 * Workers take jobs from one queue in order and run them outside the lock. An owner has finished
 * when it has neither queued nor running jobs, and each job that ends wakes the waiters to check
 * this again. Threads are added on demand and stay until the destructor, which drops the queue and
 * joins them.
 */
#include "core/tasks/ThreadPool.h"

#include "core/tasks/Tasks.h"
#include "core/text/FormatText.h"

#include <algorithm>
#include <system_error>

TThreadPool::~TThreadPool()
{
    {
        const std::lock_guard Guard(FLock);
        FClosing = true;
        FJobs.clear();
    }
    FJobsChanged.notify_all();
    for (std::thread& Thread : FThreads)
        Thread.join();
}

void TThreadPool::Start(const void* Owner, std::function<void()> Run, std::size_t MaximumThreads)
{
    const std::lock_guard Guard(FLock);
    FJobs.push_back({Owner, std::move(Run)});
    // Idle threads are compared with all queued jobs, because a notified thread counts as idle
    // until it wakes: with 1 idle thread and 2 queued jobs, another thread is needed.
    if (FIdle < FJobs.size() && FThreads.size() < MaximumThreads) {
        try {
            FThreads.emplace_back([this] { Work(); });
        } catch (const std::system_error& Error) {
            FJobs.pop_back();
            throw ETask(FormatText(u"Thread creation error: %s", Error.what()));
        }
    }
    FJobsChanged.notify_one();
}

void TThreadPool::Withdraw(const void* Owner)
{
    const std::lock_guard Guard(FLock);
    std::erase_if(FJobs, [&](const TJob& Job) { return Job.Owner == Owner; });
}

void TThreadPool::WaitFor(const void* Owner)
{
    std::unique_lock Guard(FLock);
    FJobEnded.wait(Guard, [&] { return HasEnded(Owner); });
}

bool TThreadPool::WaitFor(const void* Owner, std::chrono::milliseconds Time)
{
    std::unique_lock Guard(FLock);
    return FJobEnded.wait_for(Guard, Time, [&] { return HasEnded(Owner); });
}

bool TThreadPool::HasEnded(const void* Owner) const
{
    return std::ranges::find(FRunning, Owner) == FRunning.end() &&
           std::ranges::find(FJobs, Owner, &TJob::Owner) == FJobs.end();
}

void TThreadPool::Work()
{
    std::unique_lock Guard(FLock);
    while (true) {
        ++FIdle;
        FJobsChanged.wait(Guard, [this] { return FClosing || !FJobs.empty(); });
        --FIdle;
        // Woken with an empty queue: the pool is closing.
        if (FJobs.empty())
            return;
        TJob Job = std::move(FJobs.front());
        FJobs.pop_front();
        FRunning.push_back(Job.Owner);
        Guard.unlock();
        Job.Run();
        Job.Run = {}; // release the job's captures before its owner is woken
        Guard.lock();
        // Removes one entry only: an owner with three running jobs still has two here.
        FRunning.erase(std::ranges::find(FRunning, Job.Owner));
        FJobEnded.notify_all();
    }
}
