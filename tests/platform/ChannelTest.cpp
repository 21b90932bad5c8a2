#include "platform/MessageChannel.h"
#include "platform/SharedMemory.h"

#include <QCoreApplication>
#include <QDeadlineTimer>

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include <sys/wait.h>
#include <unistd.h>

namespace {
QString OwnName(const char* Name)
{
    return QString("%1%2").arg(Name).arg(QCoreApplication::applicationPid());
}
} // namespace

TEST(SharedMemory, ABlockBelongsToOneAndIsSeenByAll)
{
    const QString Name = OwnName("Block");
    EXPECT_FALSE(TSharedMemory::Open(Name));
    {
        const auto Own = TSharedMemory::Create(Name, 64);
        ASSERT_TRUE(Own);
        EXPECT_FALSE(TSharedMemory::Create(Name, 64));
        const auto Other = TSharedMemory::Open(Name);
        ASSERT_TRUE(Other);
        Other->Write(60, "abcd");
        EXPECT_EQ(Own->Read(59, 100), QByteArray("\0abcd", 5));
        EXPECT_THROW(Other->Write(61, "abcd"), ESharedMemory);
    }
    EXPECT_FALSE(TSharedMemory::Open(Name));
}

TEST(SharedMemory, WhatACrashedProgramLeftIsTakenOver)
{
    const QString Name = OwnName("Crashed");
    const pid_t Crashing = fork();
    if (Crashing == 0) {
        const auto Block = TSharedMemory::Create(Name, 8);
        if (Block)
            Block->Write(0, "old");
        _exit(Block ? 0 : 1);
    }
    int Status = -1;
    waitpid(Crashing, &Status, 0);
    ASSERT_EQ(Status, 0);
    ASSERT_TRUE(TSharedMemory::Open(Name));
    const auto Block = TSharedMemory::Create(Name, 8);
    ASSERT_TRUE(Block);
    EXPECT_EQ(Block->Read(0, 8), QByteArray(8, '\0'));
}

TEST(MessageChannel, FollowsWhenTheProgramThatListensEnds)
{
    const QString Name = OwnName("Follow");
    const auto Answer = [](int Number) { return [Number](int, const QByteArray&) { return Number; }; };
    auto First = std::make_unique<TMessageChannel>(Name, Answer(1));
    const TMessageChannel Second(Name, Answer(2)), Third(Name, Answer(3));
    QCoreApplication::processEvents();
    EXPECT_FALSE(Second.IsListening() || Third.IsListening());
    First.reset();
    for (const QDeadlineTimer End(5000); !End.hasExpired() && !Second.IsListening() && !Third.IsListening();)
        QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
    EXPECT_NE(Second.IsListening(), Third.IsListening());
}

TEST(MessageChannel, RepliesToOtherPrograms)
{
    const QString Name = OwnName("Channel");
    EXPECT_EQ(TMessageChannel::Send(Name, 1), std::nullopt);

    TMessageChannel Channel(Name, [](int Message, const QByteArray& Data) { return Message + Data.size(); });
    ASSERT_TRUE(Channel.IsListening());
    EXPECT_FALSE(TMessageChannel(Name, [](int, const QByteArray&) { return 0; }).IsListening());

    std::optional<int> Answer, Large, TooLarge;
    std::atomic<bool> Done = false;
    std::thread Sender([&] {
        Answer = TMessageChannel::Send(Name, 1195);
        Large = TMessageChannel::Send(Name, 1, QByteArray(TMessageChannel::MaxDataSize, 'x'));
        TooLarge = TMessageChannel::Send(Name, 1, QByteArray(TMessageChannel::MaxDataSize + 1, 'x'));
        Done = true;
    });
    while (!Done)
        QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
    Sender.join();
    EXPECT_EQ(Answer, 1195);
    EXPECT_EQ(Large, 1 + TMessageChannel::MaxDataSize);
    EXPECT_EQ(TooLarge, std::nullopt);
}
