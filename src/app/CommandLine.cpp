/*
 * Deals with what can be said before there is a window: the options that only print something, and
 * the reason why the display can't be opened. TDisplayNotice diverts Qt's messages into
 * HeldMessages, and its destructor hands them on to the former handler.
 */
#include "app/CommandLine.h"

#include "core/program/ProgramInfo.h"

#include <cstdio>
#include <cstdlib>

namespace {

constexpr char Help[] = R"(Usage: sorvik-output [OPTION]... [PROJECT]
Shows the results of a calculated finite-element project. PROJECT is any file of it, or a packed project.

  -h, --help     show this text
  -v, --version  show the version
  --OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_PASS
                 open projects of other versions, too
)";

void Print(std::FILE* Where, const QString& Text)
{
    std::fputs(Text.toLocal8Bit().constData(), Where);
}

QStringList HeldMessages;

// The text is stored before the type is tested, so HeldMessages[0] exists even if the fatal
// message is the first. _Exit ends the process before Qt can abort it.
void HoldMessage(QtMsgType Type, const QMessageLogContext&, const QString& Text)
{
    HeldMessages += Text;
    if (Type != QtFatalMsg)
        return;
    // The first one has the reason.
    Print(stderr, "sorvik-output: no window can be opened: " + HeldMessages[0].simplified() + '\n');
    std::_Exit(1);
}

} // namespace

bool AnswerInTerminal(std::span<char* const> Arguments)
{
    // Skips the program's name; the minimum keeps subspan within range when there are no arguments
    // at all. The first option that matches wins: "-h -v" prints the help only.
    for (const char* Argument : Arguments.subspan(std::min<std::size_t>(1, Arguments.size()))) {
        const QLatin1String Option(Argument);
        const bool IsVersion = Option == QLatin1String("--version") || Option == QLatin1String("-v");
        if (!IsVersion && Option != QLatin1String("--help") && Option != QLatin1String("-h"))
            continue;
        Print(stdout, IsVersion ? ProgramBuild() + '\n' : QString(Help));
        return true;
    }
    return false;
}

TDisplayNotice::TDisplayNotice() : FFormerHandler(qInstallMessageHandler(HoldMessage)) {}

TDisplayNotice::~TDisplayNotice()
{
    // Must come before the loop, or HoldMessage would catch the warnings again.
    qInstallMessageHandler(FFormerHandler);
    for (const QString& Message : std::exchange(HeldMessages, {}))
        qWarning().noquote() << Message;
}
