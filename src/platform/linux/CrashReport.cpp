#include "platform/CrashReport.h"

#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>
#include <QStandardPaths>

#include <atomic>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <typeinfo>

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

namespace {

struct TCallStack
{
    const void* Exception = nullptr;
    pid_t Thread = 0;
    int Depth = 0;
    std::array<void*, 64> Calls{};
};

TCallStack CurrentCalls(const void* Exception = nullptr)
{
    TCallStack Stack{.Exception = Exception, .Thread = gettid()};
    Stack.Depth = backtrace(Stack.Calls.data(), int(Stack.Calls.size()));
    // A call that never returns may be its function's last instruction: the address after it is no longer
    // inside.
    for (void*& Call : std::span(Stack.Calls).first(std::size_t(Stack.Depth)))
        Call = static_cast<char*>(Call) - 1;
    return Stack;
}

// The calls that led to the latest exceptions. Only the throw can note them: who catches finds them gone.
class TThrownExceptions
{
public:
    // An exception is new when it is thrown; later it may come to other threads.
    void Add(const TCallStack& Calls, bool IsNew)
    {
        const std::lock_guard Guard(FLock);
        for (TCallStack& Stack : FStacks)
            if (Stack.Exception == Calls.Exception) {
                if (IsNew)
                    Stack.Exception = nullptr; // an earlier one at the same address
                else if (Stack.Thread == Calls.Thread)
                    return;
            }
        FStacks[FNext++ % FStacks.size()] = Calls;
    }
    // The throw comes first.
    std::vector<TCallStack> Find(const void* Exception)
    {
        const std::lock_guard Guard(FLock);
        std::vector<TCallStack> Found;
        for (std::size_t Age = 0; Age < FStacks.size(); ++Age)
            if (const TCallStack& Stack = FStacks[(FNext + Age) % FStacks.size()];
                Stack.Exception == Exception)
                Found.push_back(Stack);
        return Found;
    }

private:
    std::mutex FLock;
    std::array<TCallStack, 64> FStacks{};
    std::size_t FNext = 0;
};
constinit TThrownExceptions ThrownExceptions;

const void* AddressOf(const std::exception& Exception)
{
    return dynamic_cast<const void*>(&Exception);
}

QString Demangle(const QString& Name)
{
    const std::unique_ptr<char, decltype(&std::free)> Text(
        abi::__cxa_demangle(Name.toLatin1().constData(), nullptr, nullptr, nullptr), &std::free);
    return Text ? QString::fromUtf8(Text.get()) : Name;
}

// "/path/program(_ZN3FooEv+0x12) [0x55d0]", as the system writes calls, becomes "program: Foo()+0x12".
QString ReadableCalls(const QString& Text)
{
    static const QRegularExpression Call(R"(^(?:.*/)?([^/(]+)\((\w*)(\+0x\w+)\) ?\[0x\w+\]$)");
    QStringList Lines = Text.split('\n');
    for (QString& Line : Lines)
        if (const auto Match = Call.match(Line); Match.hasMatch())
            Line = Match.captured(1) + ": " + Demangle(Match.captured(2)) + Match.captured(3);
    return Lines.join('\n');
}

std::vector<std::function<QString()>>& Contributors()
{
    static std::vector<std::function<QString()>> Functions;
    return Functions;
}

QString ReportHead()
{
    QString Head;
    for (const auto& Lines : Contributors())
        Head += Lines() + '\n';
    return Head;
}

QString CrashFileName(const QString& Name)
{
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/Sorvik/" + Name;
}

// What the report of a crash needs, made ready before: a crashing program can't allocate.
struct TCrash
{
    std::array<char, 4096> FileName{}, Head{}, Message{};
    std::terminate_handler Terminate = nullptr;

    static void Keep(const QByteArray& Text, std::array<char, 4096>& Place)
    {
        qstrncpy(Place.data(), Text.constData(), Place.size());
    }
};
constinit TCrash Crash;

void WriteCrashReport(int Signal)
{
    static std::atomic_flag IsWriting;
    while (IsWriting.test_and_set())
        pause(); // the crash of another thread is about to end the program
    const int File = open(Crash.FileName.data(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (File >= 0) {
        bool IsWritten = true;
        const std::array<const char*, 6> Texts = {
            Crash.Head.data(), "\n", sigdescr_np(Signal), "\n", Crash.Message.data(), "\n\nCall stack:\n"};
        for (const char* Text : Texts)
            IsWritten &= write(File, Text, std::strlen(Text)) >= 0;
        const TCallStack Stack = CurrentCalls();
        if (IsWritten)
            backtrace_symbols_fd(Stack.Calls.data(), Stack.Depth, File);
        close(File);
    }
    std::signal(Signal, SIG_DFL);
    std::raise(Signal); // comes through when this function returns
}

void Terminate()
{
    try {
        if (const std::exception_ptr Exception = std::current_exception())
            std::rethrow_exception(Exception);
    } catch (const std::exception& Exception) {
        TCrash::Keep(Exception.what(), Crash.Message);
    } catch (...) {
        TCrash::Keep("Unknown exception", Crash.Message);
    }
    Crash.Terminate(); // raises SIGABRT
}

} // namespace

// Stands in front of the function of the same name in the run-time library, which every throw calls.
extern "C" void __cxxabiv1::__cxa_throw(void* Exception, std::type_info* Type, void (*Destroy)(void*))
{
    ThrownExceptions.Add(CurrentCalls(Exception), true);
    using TThrow = void (*)(void*, std::type_info*, void (*)(void*));
    static const auto Throw = reinterpret_cast<TThrow>(dlsym(RTLD_NEXT, "__cxa_throw"));
    Throw(Exception, Type, Destroy);
    std::abort(); // never comes here
}

void RethrowFromThread(const std::exception_ptr& Exception)
{
    try {
        std::rethrow_exception(Exception);
    } catch (const std::exception& Error) {
        ThrownExceptions.Add(CurrentCalls(AddressOf(Error)), false);
        throw;
    }
}

QString CrashReport(const std::exception& Exception)
{
    return QDateTime::currentDateTime().toString(Qt::ISODate) + '\n' + ReportHead() + '\n' +
           ExceptionClassName(Exception) + '\n' + QString::fromUtf8(Exception.what()) + '\n' +
           ExceptionStackTrace(Exception);
}

QString ExceptionClassName(const std::exception& Exception)
{
    return Demangle(typeid(Exception).name());
}

QString ExceptionStackTrace(const std::exception& Exception)
{
    QString Report;
    for (const TCallStack& Stack : ThrownExceptions.Find(AddressOf(Exception))) {
        Report +=
            Stack.Thread == gettid() ? "\nCall stack:\n" : "\nSubthread where the exception originated:\n";
        const std::unique_ptr<char*, decltype(&std::free)> Calls(
            backtrace_symbols(Stack.Calls.data(), Stack.Depth), &std::free);
        for (int Call = 0; Calls && Call < Stack.Depth; ++Call)
            Report += ReadableCalls(QString::fromLocal8Bit(Calls.get()[Call])) + '\n';
    }
    return Report;
}

void AddReportLines(std::function<QString()> Lines)
{
    Contributors().push_back(std::move(Lines));
}

void WatchForCrashes()
{
    const QString FileName = CrashFileName("Crash.txt");
    QDir().mkpath(QFileInfo(FileName).path());
    TCrash::Keep(QFile::encodeName(FileName), Crash.FileName);
    TCrash::Keep(ReportHead().toUtf8(), Crash.Head);
    CurrentCalls(); // the first time loads a library

    if (!Crash.Terminate)
        Crash.Terminate = std::set_terminate(&Terminate);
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

QString TakeReportOfLastCrash()
{
    // Reported once, but kept in case support asks for it.
    const QString KeptName = CrashFileName("Last crash.txt");
    if (std::rename(QFile::encodeName(CrashFileName("Crash.txt")).constData(),
                    QFile::encodeName(KeptName).constData()) != 0)
        return {};
    QFile File(KeptName);
    if (!File.open(QFile::ReadOnly))
        return {};
    return QFileInfo(File).lastModified().toString(Qt::ISODate) + '\n' +
           ReadableCalls(QString::fromUtf8(File.readAll()));
}
