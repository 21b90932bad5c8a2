/*
 * Checks that waiting for slow files happens beside the caller, whose callback runs meanwhile and
 * can end the wait by throwing.
 */
#include "platform/OnlineFiles.h"
#include "support/ProjectFolder.h"

#include <gtest/gtest.h>

#include <thread>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

// Who reads a pipe waits for somebody to write it.
TEST(OnlineFiles, AreAwaitedByOtherThreadsUntilTheCallerGivesUp)
{
    const TProjectFolder Folder({"here"});
    const QString Pipe = Folder("online");
    ASSERT_EQ(mkfifo(qPrintable(Pipe), 0600), 0);
    // Opening without blocking fails while nobody reads; otherwise, the close gives the reader its
    // end of file.
    const auto Arrive = [&] { close(open(qPrintable(Pipe), O_WRONLY | O_NONBLOCK | O_CLOEXEC)); };

    int Calls = 0;
    const auto GiveUp = [&] {
        if (++Calls == 3)
            throw Calls;
    };
    EXPECT_THROW(FetchFiles({Folder("here"), "", Pipe}, GiveUp), int);
    // Releases a reader that the abandoned wait may have left at the pipe.
    Arrive();
    FetchFiles({Pipe}, Arrive);
}

TEST(OnlineFiles, EndAWaitWithTheFileThatIsBeingRead)
{
    int Files = 0, Calls = 0;
    const auto Read = [&](const std::atomic<bool>& IsStopped) {
        while (!IsStopped)
            std::this_thread::yield();
        ++Files;
    };
    const auto GiveUp = [&] {
        if (++Calls == 2)
            throw Calls;
    };
    EXPECT_THROW(ReadBeside(Read, GiveUp), int);
    // The file counts only if the exception waited for Read to return.
    EXPECT_EQ(Files, 1);
    EXPECT_EQ(Calls, 2);
}
