#include "core/program/ProgramLaunch.h"

#include "core/program/Log.h"
#include "core/text/FormatText.h"
#include "platform/IdlePriority.h"

#include <QDesktopServices>
#include <QFileInfo>
#include <QProcess>
#include <QUrl>

#include <utility>

namespace {
void RunAt(TProcessPriority Priority, const std::function<void()>& Work)
{
    Priority == TProcessPriority::Idle ? RunAtIdlePriority(Work) : Work();
}

// ProcessID is 0 for a program that did not start.
void LogStart(qint64 ProcessID, const QString& Program, const QStringList& Arguments)
{
    LogDebugMessage(FormatText(u"    WinExecGetProcessProp result = %d for command: %s", ProcessID,
                               (QStringList(Program) + Arguments).join(u' ')));
}

bool OpenWithDefaultProgram(const QString& FileNameOrAddress)
{
    const QUrl Address(FileNameOrAddress);
    if (Address.scheme() == "https" || Address.scheme() == "http")
        return QDesktopServices::openUrl(Address);
    const QFileInfo File(FileNameOrAddress);
    return File.exists() && QDesktopServices::openUrl(QUrl::fromLocalFile(File.absoluteFilePath()));
}
} // namespace

bool ExecuteProcess(const QString& Program, const QStringList& Arguments, TProcessPriority Priority)
{
    bool IsStarted = false;
    qint64 ProcessID = 0;
    RunAt(Priority, [&] { IsStarted = QProcess::startDetached(Program, Arguments, {}, &ProcessID); });
    LogStart(IsStarted ? ProcessID : 0, Program, Arguments);
    return IsStarted;
}

bool ExecuteWithSwitches(const QString& Program, const TSwitches& Switches)
{
    QProcess Process;
    SetCommandLine(Process, Program, Switches);
    qint64 ProcessID = 0;
    const bool IsStarted = Process.startDetached(&ProcessID);
    LogStart(IsStarted ? ProcessID : 0, Program, Process.arguments());
    return IsStarted;
}

int ExecuteAndWait(const QString& Program, const QStringList& Arguments, std::chrono::milliseconds TimeOut,
                   TProcessPriority Priority)
{
    int Result = NotStarted;
    qint64 ProcessID = 0;
    RunAt(Priority, [&] {
        QProcess Process;
        Process.setProcessChannelMode(QProcess::ForwardedChannels);
        Process.start(Program, Arguments);
        if (!Process.waitForStarted(-1))
            return;
        ProcessID = Process.processId();
        Process.closeWriteChannel();
        // Qt takes 32 bits; a longer wait (over 24 days) has no limit.
        const int MilliSeconds = std::in_range<int>(TimeOut.count()) ? int(TimeOut.count()) : -1;
        Result = Process.waitForFinished(MilliSeconds) ? Process.exitCode() : TimedOut;
        Process.kill();
        Process.waitForFinished(-1);
    });
    LogStart(ProcessID, Program, Arguments);
    return Result;
}

bool ShellLaunch(const QString& FileNameOrAddress)
{
    return ShellLaunchWithParameters(FileNameOrAddress, {});
}

bool ShellLaunchWithParameters(const QString& FileName, const QStringList& Parameters)
{
    // On a Windows share every file looks executable; starting a document fails, and it is then opened.
    const QFileInfo File(FileName);
    const bool MayBeProgram = !Parameters.isEmpty() && File.isFile() && File.isExecutable();
    const bool Result = (MayBeProgram && ExecuteProcess(File.absoluteFilePath(), Parameters)) ||
                        OpenWithDefaultProgram(FileName);
    LogDebugMessage(FormatText(u"    ShellLaunch result = %d for command: %s", Result, FileName));
    LogDebugMessage("        with parameters: " + Parameters.join(u' '));
    return Result;
}
