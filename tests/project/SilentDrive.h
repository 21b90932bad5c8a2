#pragma once

#include <atomic>
#include <string>
#include <thread>
#include <vector>

// Plays a drive that does not answer about folders with this in their path, for as long as it is set.
inline std::atomic<const char*> Silent = nullptr;

// What the main thread has asked it all the same. The windows would have stopped there.
inline std::vector<std::string> Stops;

// Called for every question to a drive.
inline void LookAt(const std::string& Path)
{
    static const std::thread::id MainThread = std::this_thread::get_id();
    if (const char* Part = Silent;
        Part && Path.find(Part) != std::string::npos && std::this_thread::get_id() == MainThread)
        Stops.push_back(Path);
}

// Called when the free space is asked for, which no system knows by itself.
inline void WaitForAnswer(const std::string& Path)
{
    for (const char* Part = Silent; Part && Path.find(Part) != std::string::npos; Part = Silent)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
}
