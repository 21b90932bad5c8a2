#include "core/program/ProgramLaunch.h"

#include <QDesktopServices>
#include <QFileInfo>
#include <QProcess>
#include <QUrl>

bool ExecuteProcess(const QString& Program, const QStringList& Arguments)
{
    return QProcess::startDetached(Program, Arguments);
}

int ExecuteAndWait(const QString& Program, const QStringList& Arguments, std::chrono::milliseconds TimeOut)
{
    QProcess Process;
    Process.setProcessChannelMode(QProcess::ForwardedChannels);
    Process.start(Program, Arguments);
    if (!Process.waitForStarted(-1))
        return NotStarted;
    Process.closeWriteChannel();
    if (Process.waitForFinished(int(TimeOut.count())))
        return Process.exitCode();
    Process.kill();
    Process.waitForFinished(-1);
    return TimedOut;
}

bool ShellLaunch(const QString& FileNameOrAddress)
{
    const QUrl Address(FileNameOrAddress);
    if (Address.scheme() == "https" || Address.scheme() == "http")
        return QDesktopServices::openUrl(Address);
    const QFileInfo File(FileNameOrAddress);
    return File.exists() && QDesktopServices::openUrl(QUrl::fromLocalFile(File.absoluteFilePath()));
}
