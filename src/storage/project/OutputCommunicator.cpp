/*
 * Claims one of ten numbered shared memory blocks, watches its first byte on a timer and hands
 * each accepted request to a callback. Replies go the other way, as one byte at the start of the
 * block that the request names.
 */
#include "storage/project/OutputCommunicator.h"

#include "platform/SharedMemory.h"
#include "storage/project/CompatibilityChecker.h"

namespace {
// What the first byte of the input program's block says.
enum TAnswer : char { aRequestTaken = 1, aBackToInput = 3, aProjectOpened = 4 };

void Answer(const QString& InputName, TAnswer Code)
{
    const auto Block = InputName.isEmpty() ? nullptr : TSharedMemory::Open(InputName);
    try {
        if (Block)
            Block->Write(0, QByteArray(1, Code));
    } catch (const ESharedMemory&) {
        // It has just ended or is restarting, so nothing waits for this reply.
    }
}
} // namespace

TOutputCommunicator::TOutputCommunicator(TUpdateFunc OnRequest) : FUpdateFunc(std::move(OnRequest))
{
    try {
        // A null result moves on to the next digit; an exception ends the search.
        for (int Digit = 0; Digit < 10 && !FOwnBlock; ++Digit) {
            FSharedMemName = QString("OutputCommunication%1").arg(Digit);
            FOwnBlock = TSharedMemory::Create(FSharedMemName, TIOCommunicationData::RecordSize);
        }
    } catch (const ESharedMemory& Error) {
        qWarning("No channel to the input program: %s", Error.what());
    }
    // Otherwise the name would still be that of the last block tried.
    if (!FOwnBlock) {
        FSharedMemName.clear();
        return;
    }
    // FTimer is the last member and so is destroyed first, which ends the polling before the block
    // and the callback go.
    QObject::connect(&FTimer, &QTimer::timeout, &FTimer, [this] { Poll(); });
    FTimer.start(199);
}

TOutputCommunicator::~TOutputCommunicator() = default;

void TOutputCommunicator::Poll()
{
    if (!FOwnBlock)
        return;
    const QByteArray Flag = FOwnBlock->Read(0, 1);
    if (Flag.isEmpty() || Flag[0] < 1 || Flag[0] > 3)
        return;
    const auto Request =
        TIOCommunicationData::FromRecord(FOwnBlock->Read(0, TIOCommunicationData::RecordSize));
    if (!Request || Request->InputName.isEmpty() || !TCompatibilityChecker::Check(*Request))
        return;

    Answer(Request->InputName, aRequestTaken);
    // Cleared before the callback, so that a Poll from an event loop running inside it does not
    // take the same request again.
    FOwnBlock->Write(0, QByteArray(1, '\0'));
    FUpdateFunc(*Request);
}

void SignalInputUpdate(const QString& InputName)
{
    Answer(InputName, aBackToInput);
}

void SignalInputProjectAccepted(const QString& InputName)
{
    Answer(InputName, aProjectOpened);
}
