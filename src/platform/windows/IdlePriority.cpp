#include "platform/IdlePriority.h"

#include <windows.h>

void RunAtIdlePriority(const std::function<void()>& Work)
{
    // Programs inherit the priority class of the whole process, not that of a thread.
    const HANDLE Process = GetCurrentProcess();
    const DWORD Before = GetPriorityClass(Process);
    SetPriorityClass(Process, IDLE_PRIORITY_CLASS);
    Work();
    SetPriorityClass(Process, Before);
}
