/*
 * Counts logical processors through the standard library, and physical ones by the different
 * sibling lists among the processors this thread may use.
 */
#include "platform/Processors.h"

#include <QFile>
#include <QSet>

#include <algorithm>
#include <thread>

#include <sched.h>

int CountLogicalProcessors()
{
    // The library may answer 0 when it can't tell.
    return std::max(1, int(std::thread::hardware_concurrency()));
}

int CountPhysicalProcessors()
{
    cpu_set_t Allowed;
    CPU_ZERO(&Allowed);
    // If this fails, the set stays empty, no core is found, and the logical count is returned
    // below.
    sched_getaffinity(0, sizeof Allowed, &Allowed);
    // The threads of one core all name the same list of siblings.
    QSet<QByteArray> Cores;
    for (int Cpu = 0; Cpu < CPU_SETSIZE; ++Cpu) {
        QFile Siblings(
            QStringLiteral("/sys/devices/system/cpu/cpu%1/topology/thread_siblings_list").arg(Cpu));
        // With processors 0 and 4 on one core, both files hold the same text, and the set keeps it
        // once: 8 such threads give 4 cores.
        if (CPU_ISSET(Cpu, &Allowed) && Siblings.open(QFile::ReadOnly))
            Cores.insert(Siblings.readAll());
    }
    return Cores.isEmpty() ? CountLogicalProcessors() : int(Cores.size());
}
