#pragma once

#include <QString>

// While it exists, a file is there that cannot be read or copied.
class TUnreadableFile
{
public:
    explicit TUnreadableFile(const QString& FileName);
    ~TUnreadableFile();
    Q_DISABLE_COPY_MOVE(TUnreadableFile)

private:
    const QString FFileName;
    void* FHandle = nullptr;
};
