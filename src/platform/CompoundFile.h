#pragma once

#include "platform/SvkException.h"

#include <QByteArray>
#include <QStringList>

#include <memory>
#include <optional>

class QIODevice;

class ECompoundFile : public ESvkException
{
    using ESvkException::ESvkException;
};

// Reads a compound file: a container of storages (folders) and streams (files), in which older projects keep
// their settings. Elements are named by case-insensitive paths: "BATCH/Phase 1".
class TCompoundFile
{
public:
    // Throws ECompoundFile if the file is missing or is not a compound file.
    explicit TCompoundFile(const QString& FileName);
    ~TCompoundFile();

    bool HasStorage(const QString& Path) const;
    // The names in a storage, or in the file when Path is empty.
    QStringList Elements(const QString& Path) const;
    // Returns nullopt if the stream is missing or damaged.
    std::optional<QByteArray> ReadStream(const QString& Path) const;

    // Newer files replace a stream by a wide-character one with the prefix "W_". ReadNewestStream takes the
    // path without the prefix and prefers the wide stream.
    struct TStream
    {
        QByteArray Bytes;
        bool IsWide;
    };
    std::optional<TStream> ReadNewestStream(const QString& Path) const;

private:
    struct TData; // of the system's reader
    // Throws ECompoundFile unless the file begins as a compound file.
    static QByteArray ReadWhole(const QString& FileName);
    [[noreturn]] static void ThrowNoCompoundFile(const QString& FileName);

    std::unique_ptr<TData> FData;
};

// Reads a string stored as a count and that many UTF-16 units. Empty if the stream is too short.
QString ReadStreamString(QIODevice& Stream);
