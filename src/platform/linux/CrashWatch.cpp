#include "platform/CrashWatch.h"

#include <QFile>

#include <atomic>
#include <csignal>
#include <cstdlib>
#include <memory>
#include <span>
#include <typeinfo>

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

TCallStack CurrentCalls()
{
    TCallStack Stack{.Thread = quint64(gettid())};
    Stack.Depth = backtrace(Stack.Calls.data(), int(Stack.Calls.size()));
    // A call that never returns may be its function's last instruction: the address after it is no longer
    // inside.
    for (void*& Call : std::span(Stack.Calls).first(std::size_t(Stack.Depth)))
        Call = static_cast<char*>(Call) - 1;
    return Stack;
}

QString TextOf(const TCallStack& Stack)
{
    QString Text;
    const std::unique_ptr<char*, decltype(&std::free)> Calls(
        backtrace_symbols(Stack.Calls.data(), Stack.Depth), &std::free);
    for (int Call = 0; Calls && Call < Stack.Depth; ++Call)
        Text += QString::fromLocal8Bit(Calls.get()[Call]) + '\n';
    return Text;
}

// Stands in front of the function of the same name in the run-time library, which every throw calls.
extern "C" void __cxxabiv1::__cxa_throw(void* Exception, std::type_info* Type, void (*Destroy)(void*))
{
    NoteThrow(Exception, CurrentCalls());
    using TThrow = void (*)(void*, std::type_info*, void (*)(void*));
    static const auto Throw = reinterpret_cast<TThrow>(dlsym(RTLD_NEXT, "__cxa_throw"));
    Throw(Exception, Type, Destroy);
    std::abort(); // never comes here
}

namespace {
constinit std::array<char, 4096> ReportName{};

void WriteCrashReport(int Signal)
{
    static std::atomic_flag IsWriting;
    while (IsWriting.test_and_set())
        pause(); // the crash of another thread is about to end the program
    const int File = open(ReportName.data(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (File >= 0) {
        WriteCrashHead(File, sigdescr_np(Signal));
        const TCallStack Stack = CurrentCalls();
        backtrace_symbols_fd(Stack.Calls.data(), Stack.Depth, File);
        close(File);
    }
    std::signal(Signal, SIG_DFL);
    std::raise(Signal); // comes through when this function returns
}
} // namespace

void CatchCrashes(const QString& FileName)
{
    qstrncpy(ReportName.data(), QFile::encodeName(FileName).constData(), ReportName.size());
    CurrentCalls(); // the first time loads a library

    // Room of its own to report that the stack is full.
    static std::array<char, 65536> SignalStack;
    const stack_t Stack{SignalStack.data(), 0, SignalStack.size()};
    sigaltstack(&Stack, nullptr);
    struct sigaction Action = {};
    Action.sa_handler = &WriteCrashReport;
    Action.sa_flags = SA_ONSTACK;
    sigfillset(&Action.sa_mask);
    for (const int Signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT})
        sigaction(Signal, &Action, nullptr);
}
