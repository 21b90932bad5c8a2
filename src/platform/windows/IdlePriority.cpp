#include "platform/IdlePriority.h"

#include <windows.h>

void RunAtIdlePriority(const std::function<void()>& Work)
{
    // Programs inherit the priority of the whole process, not that of a thread.
    const HANDLE Process = GetCurrentProcess();
    static const DWORD Usual = GetPriorityClass(Process); // the same for calls that overlap
    SetPriorityClass(Process, IDLE_PRIORITY_CLASS);
    Work();
    SetPriorityClass(Process, Usual);
}
