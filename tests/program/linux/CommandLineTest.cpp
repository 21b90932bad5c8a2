/*
 * Starts the built program once for each row of a table of arguments and compares its exit code
 * and output with that row. Home folder and display are set for the child process alone, so the
 * test's own environment stays as it is.
 */
#include "support/HasMatch.h"

#include <QProcess>
#include <QTemporaryDir>

namespace {

// What the program writes and returns without opening a window. On Windows it has no terminal.
TEST(CommandLine, AnswersInTheTerminal)
{
    const QTemporaryDir Home;
    const struct
    {
        QStringList Arguments;
        int ExitCode;
        const char* Output;
    } Cases[] = {
        {{"--version"}, 0, "^Sorvik Output [0-9.]+(, revision [0-9]+)?( \\([0-9a-f]+(-changed)?\\))?\n$"},
        {{"some.svk", "--help"}, 0, "^Usage: sorvik-output "},
        {{}, 1, "^sorvik-output: no window can be opened: [^\n]*\n$"},
    };
    for (const auto& [Arguments, ExitCode, Output] : Cases) {
        QProcessEnvironment Environment = QProcessEnvironment::systemEnvironment();
        Environment.insert("HOME", Home.path());
        // With no display to open, the row without arguments has to end in the message and code 1.
        Environment.remove("DISPLAY");
        QProcess Program;
        Program.setProcessEnvironment(Environment);
        // Errors and normal output arrive as one text, which the patterns match from its start.
        Program.setProcessChannelMode(QProcess::MergedChannels);
        Program.start(PROGRAM_FILE, Arguments);
        ASSERT_TRUE(Program.waitForFinished(60'000));
        EXPECT_EQ(Program.exitStatus(), QProcess::NormalExit);
        EXPECT_EQ(Program.exitCode(), ExitCode);
        EXPECT_THAT(Program.readAll().toStdString(), HasMatch(Output)) << Arguments.join(' ').toStdString();
    }
}

} // namespace
