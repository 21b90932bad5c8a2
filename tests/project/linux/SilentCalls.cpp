/*
 * Stands in for three C library calls, so that LookAt and WaitForAnswer hear of the paths.
 */
#include "../SilentDrive.h"

#include <cerrno>
#include <cstdarg>

#include <dlfcn.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <sys/statvfs.h>

namespace {

template <typename F> F* SystemCall(const char* Name)
{
    // RTLD_NEXT skips the definitions here, which would otherwise call themselves.
    return reinterpret_cast<F*>(dlsym(RTLD_NEXT, Name));
}

} // namespace

extern "C" int stat(const char* Path, struct stat* Result) noexcept
{
    static const auto Call = SystemCall<int(const char*, struct stat*)>("stat");
    LookAt(Path);
    return Call(Path, Result);
}

extern "C" int open64(const char* Path, int Flags, ...)
{
    static const auto Call = SystemCall<int(const char*, int, ...)>("open64");
    LookAt(Path);
    va_list Rest;
    va_start(Rest, Flags);
    // Callers pass a mode only with these flags; reading it otherwise is undefined.
    const mode_t Mode = Flags & (O_CREAT | O_TMPFILE) ? va_arg(Rest, mode_t) : 0;
    va_end(Rest);
    return Call(Path, Flags, Mode);
}

extern "C" int statvfs(const char* Path, struct statvfs*) noexcept
{
    // Fails even after the wait.
    WaitForAnswer(Path);
    errno = EIO;
    return -1;
}
