#pragma once

#include "storage/project/IOCommunicationData.h"

#include <QTimer>

#include <functional>
#include <memory>

class TSharedMemory;

// Receives requests of the input program through a block of shared memory, polled five times a second. A
// request from an incompatible input program is left in the block, without a reply.
class TOutputCommunicator
{
public:
    using TUpdateFunc = std::function<void(const TIOCommunicationData&)>;

    // If no block is free, the program runs without this channel.
    explicit TOutputCommunicator(TUpdateFunc OnRequest);
    ~TOutputCommunicator();

    // "OutputCommunication0" for the first program that runs; empty without a block.
    const QString& SharedMemName() const { return FSharedMemName; }
    // Handles a pending request; called by the timer.
    void Poll();

private:
    TUpdateFunc FUpdateFunc;
    std::unique_ptr<TSharedMemory> FOwnBlock;
    QString FSharedMemName;
    QTimer FTimer;
};

// Replies through the input program's block, named in the request. No effect if that block no longer exists.
void SignalInputUpdate(const QString& InputName);          // the user wants to go back to the input program
void SignalInputProjectAccepted(const QString& InputName); // its project has been opened
