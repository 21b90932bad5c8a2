#include "support/FullDisk.h"

#include <csignal>
#include <sys/resource.h>

namespace {

rlimit FormerLimit;
void (*FormerHandler)(int);

} // namespace

TFullDisk::TFullDisk(qint64 Bytes)
{
    FormerHandler = std::signal(SIGXFSZ, SIG_IGN);
    getrlimit(RLIMIT_FSIZE, &FormerLimit);
    const rlimit Small{rlim_t(Bytes), FormerLimit.rlim_max};
    setrlimit(RLIMIT_FSIZE, &Small);
}

TFullDisk::~TFullDisk()
{
    setrlimit(RLIMIT_FSIZE, &FormerLimit);
    std::signal(SIGXFSZ, FormerHandler);
}
