#pragma once

#include <atomic>
#include <mutex>

// A value computed on first use. Other threads block until it is ready.
template <typename T> class TLazy
{
public:
    template <typename F> const T& Get(F Make)
    {
        if (!FIsReady.load(std::memory_order_acquire)) {
            const std::lock_guard Guard(FLock);
            if (!FIsReady.load(std::memory_order_relaxed)) {
                FValue = Make();
                FIsReady.store(true, std::memory_order_release);
            }
        }
        return FValue;
    }
    // Must not run concurrently with Get.
    void Reset()
    {
        FIsReady = false;
        FValue = T();
    }

private:
    std::mutex FLock;
    std::atomic<bool> FIsReady = false;
    T FValue{};
};
