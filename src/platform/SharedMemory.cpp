/*
 * Shares bytes between programs of one user through a named POSIX shared memory object. The
 * creator keeps an exclusive lock on its handle, by which a second creator sees that the name is
 * in use. Open takes no lock and only checks the owner. Reading and writing go through the handle
 * at absolute offsets.
 */
#include "platform/SharedMemory.h"

#include <algorithm>
#include <cerrno>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {
QByteArray SystemName(const QString& Name)
{
    return "/Sorvik_" + QString(Name).remove('/').toUtf8();
}

struct TState : stat
{
    explicit TState(int Handle) : stat{} { fstat(Handle, this); }
    bool IsOurs() const { return st_uid == geteuid(); }
    bool IsNamed() const { return st_nlink > 0; }
};
} // namespace

std::unique_ptr<TSharedMemory> TSharedMemory::Create(const QString& Name, int Size)
{
    const QByteArray SharedName = SystemName(Name);
    for (;;) {
        const int Handle = shm_open(SharedName.constData(), O_RDWR | O_CREAT, 0600);
        if (Handle < 0 && errno == EACCES) // another user's
            return nullptr;
        if (Handle < 0)
            throw ESharedMemory(QString("%1: %2").arg(Name, qt_error_string()));

        // The creator holds a lock for life, so a free lock means that it has gone.
        std::unique_ptr<TSharedMemory> Block(new TSharedMemory(Handle, {}));
        if (!TState(Handle).IsOurs() || flock(Handle, LOCK_EX | LOCK_NB) != 0)
            return nullptr;
        // The former creator may remove the name between shm_open and flock. This lock would then
        // be on an object that nobody else can open, so the next round makes a new one.
        if (!TState(Handle).IsNamed()) // removed by its creator just now
            continue;
        // Set only now, because the destructor removes this name: on the earlier ways out it may
        // belong to another creator.
        Block->FOwnName = SharedName;
        // Cutting to 0 drops what a crashed creator left, and growing again fills with zeros.
        if (ftruncate(Handle, 0) != 0 || ftruncate(Handle, Size) != 0)
            throw ESharedMemory(QString("%1: %2").arg(Name, qt_error_string()));
        return Block;
    }
}

std::unique_ptr<TSharedMemory> TSharedMemory::Open(const QString& Name)
{
    const int Handle = shm_open(SystemName(Name).constData(), O_RDWR, 0);
    if (Handle < 0)
        return nullptr;
    std::unique_ptr<TSharedMemory> Block(new TSharedMemory(Handle, {}));
    return TState(Handle).IsOurs() ? std::move(Block) : nullptr;
}

TSharedMemory::~TSharedMemory()
{
    // The name goes before the lock, so whoever gets the lock next finds the object unnamed and
    // tries again.
    if (!FOwnName.isEmpty())
        shm_unlink(FOwnName.constData());
    close(FHandle);
}

// Through the file and not a mapping: a block that its owner makes shorter can't crash this program.
QByteArray TSharedMemory::Read(int Offset, int Size) const
{
    QByteArray Bytes(Size, Qt::Uninitialized);
    // pread returns -1 on failure, which becomes an empty result.
    Bytes.resize(std::max<qsizetype>(pread(FHandle, Bytes.data(), Size, Offset), 0));
    return Bytes;
}

void TSharedMemory::Write(int Offset, const QByteArray& Bytes)
{
    const qint64 Size = TState(FHandle).st_size;
    // Checked first, since pwrite could make the block longer: 8 bytes at offset 96 of 100 would
    // end at 104.
    if (Offset < 0 || Offset + Bytes.size() > Size ||
        pwrite(FHandle, Bytes.constData(), Bytes.size(), Offset) != Bytes.size())
        throw ESharedMemory("A block of shared memory could not be written.");
}
