#pragma once

#include <cerrno>
#include <chrono>
#include <thread>

// Repeats what opens a file as long as that fails because a program on Windows has the file, which lies on a
// server, open alone.
template <typename F> bool RepeatWhileHeld(std::chrono::milliseconds Patience, F Open)
{
    constexpr std::chrono::milliseconds Pause(50);
    for (auto Waited = Patience.zero();; Waited += Pause) {
        if (Open())
            return true;
        if (errno != EBUSY || Waited >= Patience)
            return false;
        std::this_thread::sleep_for(Pause);
    }
}
