#pragma once

#include <QString>

// While it exists, no file of this process can grow beyond that many bytes.
class TFullDisk
{
public:
    explicit TFullDisk(qint64 Bytes);
    ~TFullDisk();
    Q_DISABLE_COPY_MOVE(TFullDisk)

    static const QString Reason; // why nothing more can be written, says the system
};
