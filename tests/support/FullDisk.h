#pragma once

#include <QtGlobal>

#include <csignal>
#include <sys/resource.h>

// While it exists, no file of this process can grow beyond that many bytes.
class TFullDisk
{
public:
    explicit TFullDisk(rlim_t Bytes) : FHandler(std::signal(SIGXFSZ, SIG_IGN))
    {
        getrlimit(RLIMIT_FSIZE, &FLimit);
        const rlimit Small{Bytes, FLimit.rlim_max};
        setrlimit(RLIMIT_FSIZE, &Small);
    }
    ~TFullDisk()
    {
        setrlimit(RLIMIT_FSIZE, &FLimit);
        std::signal(SIGXFSZ, FHandler);
    }
    Q_DISABLE_COPY_MOVE(TFullDisk)

private:
    void (*const FHandler)(int);
    rlimit FLimit{};
};
