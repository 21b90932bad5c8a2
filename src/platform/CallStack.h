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
// One line per call, as Linux writes them: "/path/program(_ZN3FooEv+0x12) [0x55d0]".
QString TextOf(const TCallStack& Stack);
// The same without allocating memory.
void WriteCalls(const TCallStack& Stack, int File);

// From now on a crash writes its report to FileName. Each system calls WriteCrash for it, which allocates no
// memory.
void CatchCrashes(const QString& FileName);
void WriteCrash(int File, const char* Reason, const TCallStack& Stack);

// Called for every exception that is thrown.
void NoteThrow(const void* Exception);
