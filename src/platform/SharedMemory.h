#pragma once

#include "platform/SvkException.h"

#include <QByteArray>

#include <memory>

class ESharedMemory : public ESvkException
{
    using ESvkException::ESvkException;
};

// A small named block of bytes that two programs of the same user see. No lock guards it: the programs agree
// on a byte that is written last.
class TSharedMemory
{
public:
    // A new block of zeros, which lives as long as its creator. Null when another program has one of that
    // name; what a crashed one left is taken over. Raises ESharedMemory when the system refuses.
    static std::unique_ptr<TSharedMemory> Create(const QString& Name, int Size);
    // Null when no program of this user has a block of that name.
    static std::unique_ptr<TSharedMemory> Open(const QString& Name);
    ~TSharedMemory();
    TSharedMemory(const TSharedMemory&) = delete;
    TSharedMemory& operator=(const TSharedMemory&) = delete;

    // At most Size bytes; fewer where the block ends.
    QByteArray Read(int Offset, int Size) const;
    void Write(int Offset, const QByteArray& Bytes);

private:
    TSharedMemory(int Handle, const QByteArray& OwnName) : FHandle(Handle), FOwnName(OwnName) {}

    int FHandle;
    QByteArray FOwnName; // empty for somebody else's block
};
