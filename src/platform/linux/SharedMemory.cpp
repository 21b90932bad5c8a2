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

// Through the file and not a mapping: a block that its owner makes shorter can't crash this program.
class TSharedFile : public TSharedMemory
{
public:
    explicit TSharedFile(int Handle) : FHandle(Handle) {}
    ~TSharedFile() override
    {
        if (!OwnName.isEmpty())
            unlink(OwnName.constData());
        close(FHandle);
    }
    Q_DISABLE_COPY_MOVE(TSharedFile)

    QByteArray Read(int Offset, int Size) const override
    {
        QByteArray Bytes(Size, Qt::Uninitialized);
        Bytes.resize(std::max<qsizetype>(pread(FHandle, Bytes.data(), Size, Offset), 0));
        return Bytes;
    }
    void Write(int Offset, const QByteArray& Bytes) override
    {
        const qint64 Size = TState(FHandle).st_size;
        if (Offset < 0 || Offset + Bytes.size() > Size ||
            pwrite(FHandle, Bytes.constData(), Bytes.size(), Offset) != Bytes.size())
            throw ESharedMemory("A block of shared memory could not be written.");
    }

    QByteArray OwnName; // empty if another program created the block

private:
    const int FHandle;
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
        auto Block = std::make_unique<TSharedFile>(Handle);
        if (flock(Handle, LOCK_EX | LOCK_NB) != 0)
            return nullptr;
        if (!TState(Handle).IsNamed()) // removed by its creator just now
            continue;
        Block->OwnName = SharedName;
        if (ftruncate(Handle, 0) != 0 || ftruncate(Handle, Size) != 0)
            throw ESharedMemory(QString("%1: %2").arg(Name, qt_error_string()));
        return Block;
    }
}

std::unique_ptr<TSharedMemory> TSharedMemory::Open(const QString& Name)
{
    const int Handle = open(FileName(Name).constData(), O_RDWR | O_CLOEXEC);
    return Handle < 0 ? nullptr : std::make_unique<TSharedFile>(Handle);
}
