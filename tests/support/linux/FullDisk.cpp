/*
 * Makes writes beyond a given size fail by lowering the process's own limit, until the destructor
 * puts it back.
 */
#include "support/FullDisk.h"

#include <cerrno>
#include <csignal>
#include <sys/resource.h>

namespace {

rlimit FormerLimit;
void (*FormerHandler)(int);

} // namespace

const QString TFullDisk::Reason = qt_error_string(EFBIG);

TFullDisk::TFullDisk(qint64 Bytes)
{
    // Otherwise the signal would end the process; ignored, it lets the write fail with EFBIG.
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
