#pragma once

#include <QString>

#include <array>

// What CrashReport.cpp needs of each system.

struct TCallStack
{
    quint64 Thread = 0;
    int Depth = 0;
    std::array<void*, 64> Calls{};
};
TCallStack CurrentCalls();
// One line per call: "/path/program(_ZN3FooEv+0x12) [0x55d0]".
QString TextOf(const TCallStack& Stack);

// Each system calls this for every exception that is thrown.
void NoteThrow(const void* Exception, const TCallStack& Calls);

// From now on a crash writes its report to FileName: what WriteCrashHead writes, and the lines of its calls.
void CatchCrashes(const QString& FileName);
// Allocates no memory.
void WriteCrashHead(int File, const char* Reason);
