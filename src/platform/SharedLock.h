#pragma once

#include <QByteArray>
#include <QString>

#include <chrono>

// Lets only one program at a time change a file in a folder that many users and computers share. It is a file
// "NAME.lock" beside it, which names its owner, because not every drive has locks, and some only for the
// programs of one computer.
class TSharedLock
{
public:
    explicit TSharedLock(const QString& FileName) : FFileName(FileName + ".lock") {}
    ~TSharedLock();
    Q_DISABLE_COPY_MOVE(TSharedLock)

    // Waits some seconds, and takes over what a killed program has left. Returns false if another program
    // holds the lock. Where none can be created, the file cannot be written either, and will say why.
    [[nodiscard]] bool Acquire();
    // False when another program has taken it over, because this computer slept meanwhile, or its drive did
    // not answer. Ask this last, before the file is replaced.
    [[nodiscard]] bool IsStillHeld() const;
    // Of the lock itself.
    const QString& FileName() const { return FFileName; }

private:
    enum class TOutcome { Created, Exists, Impossible };

    bool TryFor(std::chrono::milliseconds Time);
    TOutcome Create();
    void RemoveLeftover() const;

    const QString FFileName;
    QByteArray FOwner; // as the file names it
    int FHandle = -1;
};
