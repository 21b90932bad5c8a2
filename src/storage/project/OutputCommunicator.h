#pragma once

#include "storage/project/IOCommunicationData.h"

#include <QTimer>

#include <functional>
#include <memory>

class TSharedMemory;

// Takes requests of the input program: offers it a block of shared memory and looks into it five times a
// second. What comes from an input program that doesn't fit stays in the block unanswered.
class TOutputCommunicator
{
public:
    using TUpdateFunc = std::function<void(const TIOCommunicationData&)>;

    // OnRequest opens the project; it may run for long. While IsBusy answers true (a project is loading, a
    // dialog is open) requests wait. Without a free block the program runs without the channel.
    explicit TOutputCommunicator(TUpdateFunc OnRequest, std::function<bool()> IsBusy = {});
    ~TOutputCommunicator();

    // "OutputCommunication0" for the first program that runs; empty without a block.
    const QString& SharedMemName() const { return FSharedMemName; }
    // Answers a waiting request; the timer calls it.
    void Poll();

private:
    TUpdateFunc FUpdateFunc;
    std::function<bool()> FIsBusy;
    std::unique_ptr<TSharedMemory> FOwnBlock;
    QString FSharedMemName;
    QTimer FTimer;
    bool FHandling = false;
};

// Answers in the block of the input program, whose name came with the request. No effect when that has gone.
void SignalInputUpdate(const QString& InputName);          // the user wants to go back to the input program
void SignalInputProjectAccepted(const QString& InputName); // its project has been opened
