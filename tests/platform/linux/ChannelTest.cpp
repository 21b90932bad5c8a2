#include "platform/MessageChannel.h"
#include "platform/SharedMemory.h"

#include <QCoreApplication>
#include <QDeadlineTimer>

#include <gtest/gtest.h>

#include <future>

#include <sys/wait.h>
#include <unistd.h>

// Here files and sockets stand in for what Windows has, and can outlive their programs.
namespace {
QString OwnName(const char* Name)
{
    return QString("%1%2").arg(Name).arg(QCoreApplication::applicationPid());
}
} // namespace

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

// Else it would be started a second time.
TEST(MessageChannel, BringsAProgramToFrontThatIsBusy)
{
    const QString Name = OwnName("Busy");
    EXPECT_FALSE(TMessageChannel::BringToFront(Name));
    int Heard = 0;
    const TMessageChannel Channel(Name, [&](int Message, const QByteArray&) { return Heard = Message; });
    EXPECT_TRUE(TMessageChannel::BringToFront(Name));
    for (const QDeadlineTimer End(5000); !End.hasExpired() && Heard == 0;)
        QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
    EXPECT_EQ(Heard, TMessageChannel::ComeToFrontMessage);
}

TEST(MessageChannel, RefusesWhatNoProgramHasToSay)
{
    constexpr int Most = 64 * 1024;
    const QString Name = OwnName("Large");
    const TMessageChannel Channel(Name, [](int, const QByteArray& Data) { return Data.size(); });
    const auto Send = [&](int Size) {
        auto Answer = std::async([=] { return TMessageChannel::Send(Name, 1, QByteArray(Size, 'x')); });
        while (Answer.wait_for(std::chrono::milliseconds(1)) != std::future_status::ready)
            QCoreApplication::processEvents();
        return Answer.get();
    };
    EXPECT_EQ(Send(Most), Most);
    EXPECT_EQ(Send(Most + 1), std::nullopt);
}
