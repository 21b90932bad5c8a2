#include "platform/IdlePriority.h"

#include <QThread>

#include <memory>

#include <sys/resource.h>

void RunAtIdlePriority(const std::function<void()>& Work)
{
    // Linux keeps the nice value per thread, and an unprivileged thread cannot lower it again.
    const std::unique_ptr<QThread> Thread(QThread::create([&] {
        constexpr int Nicest = 19;
        setpriority(PRIO_PROCESS, 0, Nicest);
        Work();
    }));
    Thread->start();
    Thread->wait();
}
