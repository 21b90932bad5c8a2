#include "platform/SharedMemory.h"

#include "platform/RuntimeFolder.h"

#include <QFile>

#include <algorithm>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {
QByteArray FileName(const QString& Name)
{
    return QFile::encodeName(RuntimeFolder() + "/Sorvik_" + QString(Name).remove('/') + ".shared");
}

struct TState : stat
{
    explicit TState(int Handle) : stat{} { fstat(Handle, this); }
    bool IsNamed() const { return st_nlink > 0; }
};
} // namespace

std::unique_ptr<TSharedMemory> TSharedMemory::Create(const QString& Name, int Size)
{
    const QByteArray SharedName = FileName(Name);
    for (;;) {
        const int Handle = open(SharedName.constData(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
        if (Handle < 0)
            throw ESharedMemory(QString("%1: %2").arg(Name, qt_error_string()));

        // The creator holds a lock for life, so a free lock means that it has gone.
        std::unique_ptr<TSharedMemory> Block(new TSharedMemory(Handle, {}));
        if (flock(Handle, LOCK_EX | LOCK_NB) != 0)
            return nullptr;
        if (!TState(Handle).IsNamed()) // removed by its creator just now
            continue;
        Block->FOwnName = SharedName;
        if (ftruncate(Handle, 0) != 0 || ftruncate(Handle, Size) != 0)
            throw ESharedMemory(QString("%1: %2").arg(Name, qt_error_string()));
        return Block;
    }
}

std::unique_ptr<TSharedMemory> TSharedMemory::Open(const QString& Name)
{
    const int Handle = open(FileName(Name).constData(), O_RDWR | O_CLOEXEC);
    return std::unique_ptr<TSharedMemory>(Handle < 0 ? nullptr : new TSharedMemory(Handle, {}));
}

TSharedMemory::~TSharedMemory()
{
    if (!FOwnName.isEmpty())
        unlink(FOwnName.constData());
    close(FHandle);
}

// Through the file and not a mapping: a block that its owner makes shorter can't crash this program.
QByteArray TSharedMemory::Read(int Offset, int Size) const
{
    QByteArray Bytes(Size, Qt::Uninitialized);
    Bytes.resize(std::max<qsizetype>(pread(FHandle, Bytes.data(), Size, Offset), 0));
    return Bytes;
}

void TSharedMemory::Write(int Offset, const QByteArray& Bytes)
{
    const qint64 Size = TState(FHandle).st_size;
    if (Offset < 0 || Offset + Bytes.size() > Size ||
        pwrite(FHandle, Bytes.constData(), Bytes.size(), Offset) != Bytes.size())
        throw ESharedMemory("A block of shared memory could not be written.");
}
