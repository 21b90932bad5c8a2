#include "platform/FileLock.h"

#include "platform/windows/WideString.h"

#include <QDeadlineTimer>
#include <QThread>

#include <windows.h>

namespace {

// Whoever has a handle to the mutex holds its name; nobody waits for the mutex itself. Returns null while
// another program has it, which a reader's one may.
std::shared_ptr<void> TryMutex(const QString& Name, bool OnlyAsCreator)
{
    const HANDLE Handle = CreateMutexExW(nullptr, WideString(Name), 0, SYNCHRONIZE);
    const DWORD Error = GetLastError();
    // If the system refuses the name, for example because it is too long, no other program has it either.
    if (!Handle)
        return Error == ERROR_ACCESS_DENIED ? nullptr : std::make_shared<bool>();
    const std::shared_ptr<void> Mutex(Handle, CloseHandle);
    return OnlyAsCreator && Error == ERROR_ALREADY_EXISTS ? nullptr : Mutex;
}

} // namespace

// Qt has other letters for some rare ones, such as "ẞ".
QString LowerCaseOf(QString Name)
{
    CharLowerBuffW(reinterpret_cast<wchar_t*>(Name.data()), DWORD(Name.size()));
    return Name;
}

// The other programs use the same two names in the same way.
bool TGlobalMultiReadExclusiveWriteLock::Acquire(bool IsWriter)
{
    Release();
    const auto Take = [this](const char* Suffix, bool OnlyAsCreator) {
        // More often than asked: the kernel leaves the file for a moment only between two steps.
        const QDeadlineTimer End(qint64(FSleepTimeBeforeNewTry) * FNumberOfTries);
        std::shared_ptr<void> Mutex = TryMutex(FMutexName + Suffix, OnlyAsCreator);
        while (!Mutex && !End.hasExpired()) {
            QThread::msleep(5);
            Mutex = TryMutex(FMutexName + Suffix, OnlyAsCreator);
        }
        return Mutex;
    };
    const auto Write = Take("_write", true);
    const auto Read = Write ? Take("_read", IsWriter) : nullptr;
    if (Read && IsWriter)
        FHeld = std::make_shared<std::array<std::shared_ptr<void>, 2>>(std::array{Read, Write});
    else
        FHeld = Read;
    return FHeld != nullptr;
}
