#pragma once

#include "platform/SvkException.h"

#include <cstddef>
#include <cstdint>
#include <span>

class EFileAccess : public ESvkException
{
    using ESvkException::ESvkException;
};

// An open file with positional reads, which several threads may do at once. Unbuffered: read large pieces.
class TRandomAccessFile
{
public:
    enum TAccess { aRead, aReadWrite };

    explicit TRandomAccessFile(const QString& FileName, TAccess Access = aRead);
    ~TRandomAccessFile();
    TRandomAccessFile(const TRandomAccessFile&) = delete;
    TRandomAccessFile& operator=(const TRandomAccessFile&) = delete;

    const QString& FileName() const { return FFileName; }
    qint64 Size() const { return FSize; }

    // Fills Target from Position on. Throws EFileAccess if the file is too short or has changed since it was
    // opened.
    void Read(qint64 Position, std::span<std::byte> Target) const;
    void Write(qint64 Position, std::span<const std::byte> Source);

private:
    QString FFileName;
    std::intptr_t FHandle = -1; // of the system
    qint64 FSize = 0;
    qint64 FTime = 0; // of the last change, where others can write meanwhile
};
