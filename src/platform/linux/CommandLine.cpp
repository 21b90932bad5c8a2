/*
 * Hands each switch to the process as two arguments, name and value.
 */
#include "platform/CommandLine.h"

#include <QProcess>

void SetCommandLine(QProcess& Process, const QString& Program, const TSwitches& Switches)
{
    QStringList Arguments;
    for (const auto& [Name, Value] : Switches)
        Arguments << Name << Value;
    // As a list, a value with spaces stays one argument without quotes.
    Process.setProgram(Program);
    Process.setArguments(Arguments);
}
