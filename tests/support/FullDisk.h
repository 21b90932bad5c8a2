#pragma once

#include <QtGlobal>

// While it exists, no file of this process can grow beyond that many bytes.
class TFullDisk
{
public:
    explicit TFullDisk(qint64 Bytes);
    ~TFullDisk();
    Q_DISABLE_COPY_MOVE(TFullDisk)
};
