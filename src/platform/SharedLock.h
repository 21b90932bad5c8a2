#pragma once

#include <QLockFile>

// Lets only one program at a time change a file in a folder that many users and computers share. It is a file
// "NAME.lock" beside it, which names its owner, because not every drive has locks, and some only for the
// programs of one computer.
class TSharedLock
{
public:
    explicit TSharedLock(const QString& FileName);

    // Waits some seconds, and takes over what a killed program has left. Returns false if another program
    // holds the lock. Where none can be created, the file cannot be written either, and will say why.
    [[nodiscard]] bool Acquire();
    // Of the lock itself.
    QString FileName() const { return FLock.fileName(); }

private:
    bool TryFor(std::chrono::milliseconds Time);
    bool IsLeftover() const;
    void RemoveLeftover() const;

    QLockFile FLock;
};
