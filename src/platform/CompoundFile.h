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

// A file that holds storages (folders) and streams (files) of its own, in which older projects keep their
// settings. Read only. Elements are named by their path, whatever the letter case: "BATCH/Phase 1".
class TCompoundFile
{
public:
    // Raises ECompoundFile when there is no such file or it is none.
    explicit TCompoundFile(const QString& FileName);
    ~TCompoundFile();

    bool HasStorage(const QString& Path) const;
    // The names in a storage, or in the file when Path is empty.
    QStringList Elements(const QString& Path) const;
    // Nothing when there is no such stream, or it is damaged.
    std::optional<QByteArray> ReadStream(const QString& Path) const;

    // Newer files keep a stream with wide characters, named with "W_" in front, in place of the older one.
    // The newer one by its name without "W_", else the older.
    struct TStream
    {
        QByteArray Bytes;
        bool IsWide;
    };
    std::optional<TStream> ReadNewestStream(const QString& Path) const;

private:
    struct TData;
    std::unique_ptr<TData> FData;
};

// A text as such streams hold it: a count and as many UTF-16 units. Empty when the stream ends before.
QString ReadStreamString(QIODevice& Stream);
