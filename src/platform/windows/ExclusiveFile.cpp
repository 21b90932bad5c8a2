#include "platform/ExclusiveFile.h"

#include "platform/SaveFile.h"
#include "platform/windows/SystemFile.h"

#include <QFile>

#include <fcntl.h>
#include <io.h>

#include <algorithm>

struct TExclusiveFile::TLock
{
    QFile File;
};

// Its folder can be deleted with it.
TExclusiveFile::TExclusiveFile(const QString& FileName) : FFileName(FileName)
{
    constexpr std::chrono::seconds Patience(5); // as the others have
    const HANDLE Opened = OpenHandle(FileName, GENERIC_READ | GENERIC_WRITE, FILE_SHARE_DELETE, 0, Patience);
    if (Opened == INVALID_HANDLE_VALUE)
        return;
    FLock = std::make_unique<TLock>();
    const int Handle = _open_osfhandle(reinterpret_cast<std::intptr_t>(Opened), _O_BINARY);
    if (!FLock->File.open(Handle, QIODevice::ReadWrite, QFile::AutoCloseHandle))
        FLock.reset();
}

TExclusiveFile::~TExclusiveFile() = default;

std::optional<QByteArray> TExclusiveFile::Read() const
{
    return FLock->File.seek(0) ? std::optional(FLock->File.read(MaxSize)) : std::nullopt;
}

// In place, because others would miss the new file while they wait for this one. Its space comes first: a
// full disk must not cut it.
QString TExclusiveFile::Write(const QByteArray& Contents)
{
    QFile& File = FLock->File;
    const qint64 Size = File.size();
    if (!File.resize(std::max(Size, qint64(Contents.size())))) {
        const QString Reason = File.errorString();
        File.resize(Size);
        return Reason;
    }
    const bool IsDone =
        File.seek(0) && WriteAll(File, Contents) && File.resize(Contents.size()) && FlushToDisk(File);
    return IsDone ? QString() : File.errorString();
}
