#pragma once

#include <QString>

#include <memory>
#include <optional>

// A small file that several programs change. While this object exists, others don't: on Windows, they respect
// that it has the file open alone, and cannot read it either.
class TExclusiveFile
{
public:
    // Waits some seconds for others.
    explicit TExclusiveFile(const QString& FileName);
    ~TExclusiveFile();
    Q_DISABLE_COPY_MOVE(TExclusiveFile)

    // False if others still had the file.
    bool IsLocked() const { return FLock != nullptr; }

    std::optional<QByteArray> Read() const;
    // Returns why that failed, or an empty text. Then the file is as it was.
    QString Write(const QByteArray& Contents);

    static constexpr qint64 MaxSize = 1 << 20;

private:
    struct TLock;
    const QString FFileName;
    std::unique_ptr<TLock> FLock;
};
