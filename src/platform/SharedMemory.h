#pragma once

#include "platform/SvkException.h"

#include <QByteArray>

#include <memory>

class ESharedMemory : public ESvkException
{
    using ESvkException::ESvkException;
};

// A small named block of memory shared between programs of the same user. It has no lock: the programs agree
// on a flag byte that is written last.
class TSharedMemory
{
public:
    // Creates a zero-filled block that exists as long as this object. Returns null if another program has one
    // of that name; a block left by a crashed program is taken over. Throws ESharedMemory on a system error.
    static std::unique_ptr<TSharedMemory> Create(const QString& Name, int Size);
    // Null when no program of this user has a block of that name.
    static std::unique_ptr<TSharedMemory> Open(const QString& Name);
    virtual ~TSharedMemory() = default;

    // At most Size bytes; fewer where the block ends.
    virtual QByteArray Read(int Offset, int Size) const = 0;
    // Throws ESharedMemory if the block is too small.
    virtual void Write(int Offset, const QByteArray& Bytes) = 0;
};
