/*
 * Runs the test executable a second time as the child process, so that exit codes, time limits and
 * arguments can be checked without another program. Each TOtherProgram holds what the child does,
 * and CodeOf passes its arguments and returns what ExecuteAndWait reports.
 */
#include "core/program/ProgramLaunch.h"

#include "support/OtherProgram.h"

#include <QCoreApplication>
#include <QFile>
#include <QTemporaryDir>
#include <QThread>

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace {

// Holds a blank, a quote and a final backslash, which careless quoting would split or swallow.
// Ending returns the wanted code only if this text arrives unchanged, otherwise 1.
const QString Unusual = R"(a b" c\)";

const TOtherProgram Ending("ending",
                           [](const QString& Text, int Code) { std::_Exit(Text == Unusual ? Code : 1); });
const TOtherProgram Sleeping("sleeping", [](const QString&, int Time) { QThread::msleep(Time); });
const TOtherProgram Writing("writing", [](const QString& Name, int) {
    EXPECT_TRUE(QFile(Name).open(QIODevice::WriteOnly));
});

int CodeOf(const TOtherProgram& Program, const QString& Text, int Number, std::chrono::milliseconds Time)
{
    return ExecuteAndWait(QCoreApplication::applicationFilePath(), Program.Arguments(Text, Number), Time);
}

TEST(ProgramLaunch, ReturnsHowAProgramEnded)
{
    for (const int Code : {0, 7})
        EXPECT_EQ(CodeOf(Ending, Unusual, Code, 60s), Code);
    EXPECT_EQ(CodeOf(Sleeping, "", 60'000, 50ms), TimedOut);
    EXPECT_EQ(ExecuteAndWait("no-such-program", {}, 10s), NotStarted);
    EXPECT_FALSE(ExecuteProcess("no-such-program"));
    EXPECT_FALSE(ShellLaunch("/no/such/manual.pdf"));
}

TEST(ProgramLaunch, AVeryLongTimeOutDoesNotWrapAround)
{
    // The low 32 bits of 1 << 32 are all 0, so a time cut to 32 bits would run out before the
    // child's 100 ms are over.
    EXPECT_EQ(CodeOf(Sleeping, "", 100, std::chrono::milliseconds(1LL << 32)), 0);
}

TEST(ProgramLaunch, PassesOnParameters)
{
    const QTemporaryDir Folder;
    const QString Made = Folder.filePath("a b");
    ASSERT_TRUE(
        ShellLaunchWithParameters(QCoreApplication::applicationFilePath(), Writing.Arguments(Made, 0)));
    // The child may still be starting when the launch returns, so this looks for its file for up
    // to 2000 × 10 ms = 20 s.
    for (int Try = 0; Try < 2000 && !QFile::exists(Made); ++Try)
        QThread::msleep(10);
    EXPECT_TRUE(QFile::exists(Made));
}

} // namespace
