#pragma once

#include <atomic>
#include <cerrno>
#include <cstdarg>

#include <fcntl.h>
#include <sys/syscall.h>
#include <unistd.h>

// Takes the place of the system's functions, also in Qt. One source of a test program may include this.

// Called before any thread opens a file. Returns the error to fail with, or 0.
inline std::atomic<int (*)(const char* Path)> OnOpen = nullptr;

extern "C" int open(const char* Path, int Flags, ...)
{
    const auto Ask = OnOpen.load();
    if (const int Error = Ask ? Ask(Path) : 0) {
        errno = Error;
        return -1;
    }
    va_list Mode;
    va_start(Mode, Flags);
    const int Handle = int(syscall(SYS_openat, AT_FDCWD, Path, Flags, va_arg(Mode, mode_t)));
    va_end(Mode);
    return Handle;
}
extern "C" int open64(const char* Path, int Flags, ...) __attribute__((alias("open")));
