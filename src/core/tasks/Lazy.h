#pragma once

#include <atomic>
#include <mutex>

// A value that the first who asks for it makes; others wait meanwhile.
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
    // Not while somebody may ask.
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
