/*
 * Starts a program in a console window of its own, with a command line built here instead of by
 * QProcess. The program and each value stand in quotes, so they may contain spaces.
 */
#include "platform/CommandLine.h"

#include <QDir>
#include <QProcess>

#include <windows.h>

void SetCommandLine(QProcess& Process, const QString& Program, const TSwitches& Switches)
{
    QString CommandLine = '"' + QDir::toNativeSeparators(Program) + '"';
    // The pair is a copy, as replace changes the value. A switch -x with the value a b adds -x "a
    // b".
    for (auto [Name, Value] : Switches)
        // A quote would end the value, and nothing can take that from it.
        CommandLine += ' ' + Name + " \"" + Value.replace('"', QChar(0x201D)) + '"';
    Process.setProgram(Program);
    Process.setCreateProcessArgumentsModifier(
        [Line = CommandLine.toStdWString()](QProcess::CreateProcessArguments* Arguments) mutable {
            // Windows may write into this buffer, hence the mutable lambda. It owns the text,
            // which therefore still exists when the process starts later.
            Arguments->arguments = Line.data();
            Arguments->flags &= ~DWORD(CREATE_NO_WINDOW);
            Arguments->flags |= CREATE_NEW_CONSOLE;
        });
}
