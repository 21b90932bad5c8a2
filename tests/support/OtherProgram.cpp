/*
 * Runs a function of a test in a process of its own by starting the same executable again with
 * arguments that name the function. Static objects link themselves into a list before main, and in
 * the new process Run searches that list for the name.
 */
#include "support/OtherProgram.h"

#include <QCoreApplication>

#include <string_view>

namespace {

constexpr char Option[] = "--part";
// Set at compile time, so it cannot be reset after a constructor in another source file has linked
// its object.
constinit const TOtherProgram* First = nullptr;

} // namespace

TOtherProgram::TOtherProgram(const char* Name, TWork Work)
    : FName(Name), FWork(Work), FNext(std::exchange(First, this))
{
}

std::unique_ptr<QProcess> TOtherProgram::Start(const QString& Folder, int Number) const
{
    auto Program = std::make_unique<QProcess>();
    Program->setProcessChannelMode(QProcess::ForwardedChannels);
    Program->start(QCoreApplication::applicationFilePath(), Arguments(Folder, Number));
    return Program;
}

QStringList TOtherProgram::Arguments(const QString& Folder, int Number) const
{
    return {Option, FName, Folder, QString::number(Number)};
}

bool TOtherProgram::IsMeant(int ArgumentCount, char** Arguments)
{
    return ArgumentCount > 1 && Arguments[1] == std::string_view(Option);
}

int TOtherProgram::Run()
{
    const QStringList Arguments = QCoreApplication::arguments();
    for (const TOtherProgram* Part = First; Part; Part = Part->FNext)
        if (Arguments.value(2) == Part->FName) {
            Part->FWork(Arguments.value(3), Arguments.value(4).toInt());
            return 0;
        }
    return 1;
}
