/*
 * Shifts the file times that this process sees, while the files stay as they are. A
 * TShiftedFileTimes sets a function from path to seconds, and the statx defined here adds its
 * result to what the kernel reports.
 */
#include "support/FileTimes.h"

#include <mutex>

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace {

std::mutex Guard;
std::function<int(const QString& Path)> Shift;

QString PathOf(int Folder, const char* Name)
{
    // With an empty name the call is about the open handle itself, whose path the link in /proc
    // gives.
    if (*Name != 0)
        return QString::fromLocal8Bit(Name);
    char Path[4096];
    const auto Length = readlink(("/proc/self/fd/" + std::to_string(Folder)).c_str(), Path, sizeof Path);
    return QString::fromLocal8Bit(Path, std::max<ssize_t>(Length, 0));
}

} // namespace

TShiftedFileTimes::TShiftedFileTimes(std::function<int(const QString& Path)> SecondsOf)
{
    const std::scoped_lock Lock(Guard);
    Shift = std::move(SecondsOf);
}

TShiftedFileTimes::~TShiftedFileTimes()
{
    const std::scoped_lock Lock(Guard);
    Shift = nullptr;
}

// Takes the place of the system's function, from which Qt has the times.
extern "C" int statx(int Folder, const char* Name, int Flags, unsigned Mask, struct statx* Result) noexcept
{
    const auto Outcome = int(syscall(SYS_statx, Folder, Name, Flags, Mask, Result));
    // The lock is held while Shift runs, so that function must not ask for file times itself: the
    // mutex is not recursive.
    const std::scoped_lock Lock(Guard);
    if (Outcome == 0 && Shift) {
        const int Seconds = Shift(PathOf(Folder, Name));
        Result->stx_mtime.tv_sec += Seconds;
        Result->stx_ctime.tv_sec += Seconds;
    }
    return Outcome;
}
