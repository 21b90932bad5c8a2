#pragma once

#include <QString>

#include <memory>

// A lock for a file in a folder that many users and computers share: "NAME.lock" beside it, because not every
// drive has locks.
class TSharedLock
{
public:
    // Waits some seconds for others.
    explicit TSharedLock(const QString& FileName);
    ~TSharedLock();
    Q_DISABLE_COPY_MOVE(TSharedLock)

    // False if another program still has the file. Where no lock can be created, nobody has one: saving the
    // file may work all the same, or says why not.
    bool IsFree() const { return FIsFree; }

private:
    struct TFile;
    std::unique_ptr<TFile> FFile;
    bool FIsFree = false;
};
