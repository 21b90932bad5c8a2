#pragma once

#include <QDateTime>
#include <QFileInfo>

// Gives a file its present time back at the end of the block, in which a test damages it: a file with another
// time is of another calculation.
class TKeptFileTime
{
public:
    explicit TKeptFileTime(const QString& FileName)
        : FFileName(FileName), FTime(QFileInfo(FileName).lastModified())
    {
    }
    ~TKeptFileTime()
    {
        if (QFile File(FFileName); File.open(QIODevice::ReadWrite | QIODevice::ExistingOnly))
            File.setFileTime(FTime, QFileDevice::FileModificationTime);
    }
    Q_DISABLE_COPY_MOVE(TKeptFileTime)

private:
    const QString FFileName;
    const QDateTime FTime;
};
