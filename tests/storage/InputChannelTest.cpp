/*
 * Plays the input program against TOutputCommunicator over two shared memory blocks, one for each
 * side. A TIOCommunicationData record is written into the block of the communicator, which hands
 * it to a callback, and the answer comes back as the first byte of the block named in InputName.
 * That byte goes from 0 to 1 when the request is taken, to 4 when the project is accepted and to 3
 * on an update. The layout tests pin down the record itself, because both programs must agree on
 * each byte.
 */
#include "platform/SharedMemory.h"
#include "storage/project/OutputCommunicator.h"

#include <QCoreApplication>
#include <QElapsedTimer>

#include <gtest/gtest.h>

#include <cmath>
#include <stdexcept>

namespace {
// What stands for the input program: a block of its own, and the way in which it asks.
struct TInputProgram
{
    // The process id in the name keeps test programs that run side by side out of each other's
    // block.
    TInputProgram()
        : Name(QString("InputCommunicationTest%1").arg(QCoreApplication::applicationPid())),
          Block(TSharedMemory::Create(Name, TIOCommunicationData::RecordSize))
    {
    }

    TIOCommunicationData Request() const
    {
        TIOCommunicationData Data;
        Data.CallType = 5;
        Data.InputProductType = ptSorvik3DComplete;
        Data.InputCompatibilityVersion = 6;
        Data.Step = 12;
        Data.ProjectName = "C:\\Dämme\\Dam.Q3D";
        Data.InputName = Name;
        return Data;
    }

    // The first byte flags the record as complete, so it is written last.
    static void Send(const QString& OutputName, const QByteArray& Record)
    {
        // A failed ASSERT_TRUE returns from Send only, so the calling test goes on without a
        // record having been written.
        const auto Target = TSharedMemory::Open(OutputName);
        ASSERT_TRUE(Target);
        Target->Write(1, Record.mid(1));
        Target->Write(0, Record.left(1));
    }

    int Answer() const { return Block->Read(0, 1).at(0); }

    // Name must stay declared before Block: members are initialised in this order, and Block is
    // created under Name.
    QString Name;
    std::unique_ptr<TSharedMemory> Block;
};
} // namespace

TEST(IOCommunicationData, HasTheAgreedLayout)
{
    TIOCommunicationData Data;
    Data.CallType = 5;
    Data.InputProductType = ptSorvik2DX;
    Data.Step = 12;
    Data.ProjectName = "Däm";
    Data.InputName = "Input1";
    Data.InputCompatibilityVersion = 1;
    // Numbers are little-endian and texts are UTF-16 after a count of characters: Step 12 is
    // 0c000000 at offset 3, and "Däm" is 03000000 at offset 11, followed by six bytes.
    const QByteArray Expected = QByteArray::fromHex("01050d0c000000ffffff7f030000004400e4006d00"
                                                    "0600000049006e0070007500740031000100"
                                                    "0000");
    const QByteArray Record = Data.ToRecord();
    EXPECT_EQ(Record.left(41).toHex(), Expected.toHex());
    EXPECT_EQ(Record.mid(41), QByteArray(2048 - 41, '\0'));

    Data.Camera3D = T3DCamera{{1, 2, 3}, {4, 5, 6}, {0, 0, 1}, 45};
    const auto Again = TIOCommunicationData::FromRecord(Data.ToRecord());
    ASSERT_TRUE(Again && Again->Camera3D);
    EXPECT_FALSE(Again->ViewPort2D);
    EXPECT_EQ(Again->ProjectName, "Däm");
    EXPECT_EQ(Again->Camera3D->LookAtPoint.Y, 5);
    EXPECT_EQ(Again->Camera3D->FieldOfView, 45);
    EXPECT_EQ(Again->InputCompatibilityVersion, 1);
}

TEST(IOCommunicationData, RecordsThatDontHoldWhatTheySayAreNone)
{
    TIOCommunicationData Data;
    Data.ProjectName = "Dam";
    const QByteArray Good = Data.ToRecord();
    ASSERT_TRUE(TIOCommunicationData::FromRecord(Good));
    // Offset 11 holds the length of the project name, and 21 that of the input name, after 15 + 2
    // * 3 bytes. The first two lengths are negative. 0x3f6 is 1014, whose text ends at 15 + 2028 =
    // 2043, too near to 2048 for the rest. Product type 0e is one above ptSorvik2DX.
    const struct
    {
        int Offset;
        const char* Bytes;
    } Damages[] = {{11, "ffffffff"}, {11, "00000080"}, {11, "f6030000"}, {21, "ffffff7f"}, {2, "0e"}};
    for (const auto& Damage : Damages) {
        const QByteArray Bytes = QByteArray::fromHex(Damage.Bytes);
        EXPECT_FALSE(
            TIOCommunicationData::FromRecord(QByteArray(Good).replace(Damage.Offset, Bytes.size(), Bytes)))
            << Damage.Bytes;
    }
    EXPECT_FALSE(TIOCommunicationData::FromRecord(Good.left(20)));
    Data.ViewPort2D = T2DViewPort{{std::nan(""), 0, 0}, {}};
    EXPECT_FALSE(TIOCommunicationData::FromRecord(Data.ToRecord()));
    // Besides its texts a record needs 23 bytes, so 23 + 2 * 1013 = 2049 is one too many. Writing
    // throws, whereas reading just gives nothing.
    Data.ProjectName = QString(1013, 'x');
    EXPECT_THROW(Data.ToRecord(), std::length_error);
}

TEST(OutputCommunicator, HandlesARequestOnceAndSignalsWhenTheProjectIsOpen)
{
    const TInputProgram Input;
    int Requests = 0;
    TOutputCommunicator Output([&](const TIOCommunicationData& Data) {
        EXPECT_EQ(Input.Answer(), 1);
        EXPECT_EQ(Data.Step, 12);
        ++Requests;
        SignalInputProjectAccepted(Data.InputName);
    });
    ASSERT_FALSE(Output.SharedMemName().isEmpty());

    Input.Send(Output.SharedMemName(), Input.Request().ToRecord());
    QElapsedTimer Clock;
    Clock.start();
    // Poll is not called here, so the request has to be picked up from within the event loop.
    while (!Requests && Clock.elapsed() < 5000)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    EXPECT_EQ(Requests, 1);
    EXPECT_EQ(Input.Answer(), 4);
    // The cleared flag frees the block for the next request and keeps this one from being handled
    // twice.
    EXPECT_EQ(TSharedMemory::Open(Output.SharedMemName())->Read(0, 1), QByteArray(1, '\0'));
    SignalInputUpdate(Input.Name);
    EXPECT_EQ(Input.Answer(), 3);
    EXPECT_NO_THROW(SignalInputUpdate("nobody"));
}

TEST(OutputCommunicator, RequestsThatDontFitWait)
{
    const TInputProgram Input;
    int Requests = 0;
    TOutputCommunicator Output([&](const TIOCommunicationData&) { ++Requests; });
    const auto SendAndPoll = [&](const TIOCommunicationData& Data) {
        Input.Send(Output.SharedMemName(), Data.ToRecord());
        Output.Poll();
    };
    TIOCommunicationData Old = Input.Request();
    Old.InputCompatibilityVersion = 5;
    SendAndPoll(Old);
    TIOCommunicationData Nameless = Input.Request();
    Nameless.InputName.clear();
    SendAndPoll(Nameless);
    EXPECT_EQ(Requests, 0);
    EXPECT_EQ(Input.Answer(), 0);
    // A refused request keeps its flag and gets no answer. The next Send simply overwrites it,
    // which is how the good request below gets through.
    EXPECT_EQ(TSharedMemory::Open(Output.SharedMemName())->Read(0, 1), QByteArray(1, '\1'));
    SendAndPoll(Input.Request());
    EXPECT_EQ(Requests, 1);
}

TEST(OutputCommunicator, EachProgramHasItsOwnBlock)
{
    // Both must be alive at once, otherwise the second could take over the name of the first.
    const TOutputCommunicator First({}), Second({});
    EXPECT_FALSE(Second.SharedMemName().isEmpty());
    EXPECT_NE(First.SharedMemName(), Second.SharedMemName());
}
