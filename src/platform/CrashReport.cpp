/*
 * Serves two kinds of failure. For exceptions, NoteThrow records the calls of each throw in a
 * ring, and ExceptionStackTrace later finds them by the address of the exception object. For
 * crashes, WatchForCrashes prepares the head of the report and a terminate handler in advance,
 * WriteCrashHead writes from these fixed buffers, and TakeReportOfLastCrash fetches the file
 * afterwards. Lines from AddReportLines head both kinds of report.
 */
#include "platform/CrashReport.h"

#include "platform/CrashWatch.h"
#include "platform/UserFolders.h"

#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QMutex>
#include <QRegularExpression>

#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <memory>
#include <mutex>
#include <typeinfo>

#include <cxxabi.h>
#include <unistd.h>

namespace {

// The calls that led to the latest exceptions. Only the throw can note them: who catches finds them gone.
class TThrownExceptions
{
public:
    // An exception is new when it is thrown; later it may come to other threads.
    void Add(const void* Exception, const TCallStack& Calls, bool IsNew)
    {
        const std::lock_guard Guard(FLock);
        // Memory of a dead exception is used again, so a new one disowns the entries at its
        // address; otherwise Find would return calls of the old one too. If the exception is known
        // already, a second stack of the same thread is dropped, and the one of the throw stays.
        for (TThrow& Throw : FThrows)
            if (Throw.Exception == Exception) {
                if (IsNew)
                    Throw.Exception = nullptr; // an earlier one at the same address
                else if (Throw.Calls.Thread == Calls.Thread)
                    return;
            }
        // Overwrites the oldest entry once all 64 are used: when FNext is 64, slot 0 is next.
        FThrows[FNext++ % FThrows.size()] = {Exception, Calls};
    }
    // The throw comes first.
    std::vector<TCallStack> Find(const void* Exception)
    {
        const std::lock_guard Guard(FLock);
        std::vector<TCallStack> Found;
        // Begins at the slot to be overwritten next, which is the oldest. With FNext at 66 the
        // order is 2, 3 and so on to 63, then 0 and 1.
        for (std::size_t Age = 0; Age < FThrows.size(); ++Age)
            if (const TThrow& Throw = FThrows[(FNext + Age) % FThrows.size()]; Throw.Exception == Exception)
                Found.push_back(Throw.Calls);
        return Found;
    }

private:
    struct TThrow
    {
        const void* Exception = nullptr;
        TCallStack Calls;
    };
    QBasicMutex FLock;
    std::array<TThrow, 64> FThrows{};
    std::size_t FNext = 0;
};
constinit TThrownExceptions ThrownExceptions; // the first exception may say that there is no memory left

const void* AddressOf(const std::exception& Exception)
{
    // A caught reference may point to a base inside the exception. This cast gives the start of
    // the whole object, so the address is the same whichever base was caught.
    return dynamic_cast<const void*>(&Exception);
}

QString Demangle(const QString& Name)
{
    // The demangler allocates its result with malloc, hence std::free. It returns null for what is
    // no mangled name, and then the name is used as it is.
    const std::unique_ptr<char, decltype(&std::free)> Text(
        abi::__cxa_demangle(Name.toLatin1().constData(), nullptr, nullptr, nullptr), &std::free);
    return Text ? QString::fromUtf8(Text.get()) : Name;
}

// "/path/program(_ZN3FooEv+0x12) [0x55d0]", as the system writes calls, becomes "program: Foo()+0x12".
QString ReadableCalls(const QString& Text)
{
    // Lines of another form stay unchanged, so a complete crash file, head included, can pass
    // through here.
    static const QRegularExpression Call(R"(^(?:.*/)?([^/(]+)\(([\w.]*)(\+0x\w+)\) ?\[0x\w+\]$)");
    QStringList Lines = Text.split('\n');
    for (QString& Line : Lines)
        if (const auto Match = Call.match(Line); Match.hasMatch())
            Line = Match.captured(1) + ": " + Demangle(Match.captured(2)) + Match.captured(3);
    return Lines.join('\n');
}

std::vector<std::function<QString()>>& Contributors()
{
    // Made at the first call, so that registering works even while other static objects are being
    // initialised.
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
    return UserFolder() + '/' + Name;
}

// What the report of a crash needs, made ready before: a crashing program can't allocate.
struct TCrash
{
    std::array<char, 4096> Head{}, Message{};
    std::terminate_handler Terminate = nullptr;

    static void Keep(const QByteArray& Text, std::array<char, 4096>& Place)
    {
        // Cuts the text to 4095 bytes and ends it with a zero, which WriteCrashHead needs for
        // strlen.
        qstrncpy(Place.data(), Text.constData(), Place.size());
    }
};
constinit TCrash Crash;

void Terminate()
{
    try {
        // Rethrowing is the way to learn the type and message. Without a current exception Message
        // stays empty, as it does after a signal.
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

void NoteThrow(const void* Exception, const TCallStack& Calls)
{
    ThrownExceptions.Add(Exception, Calls, true);
}

void WriteCrashHead(int File, const char* Reason)
{
    // The array lies on the stack and points to static buffers and literals, so nothing here needs
    // the heap.
    const std::array<const char*, 6> Texts = {Crash.Head.data(),  "\n", Reason, "\n", Crash.Message.data(),
                                              "\n\nCall stack:\n"};
    for (const char* Text : Texts)
        if (write(File, Text, std::strlen(Text)) < 0)
            return;
}

void RethrowFromThread(const std::exception_ptr& Exception)
{
    // Catching by reference and a bare throw keep the same object, so its address still leads to
    // the stack of the original thread, and this thread's calls are added as a second one.
    // Exceptions not derived from std::exception pass without a note.
    try {
        std::rethrow_exception(Exception);
    } catch (const std::exception& Error) {
        ThrownExceptions.Add(AddressOf(Error), CurrentCalls(), false);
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
    // The heading depends on who asks. If thread 7 threw and thread 1 rethrew and reports, the
    // stack of 7 comes first, as the subthread, then that of 1 as the call stack.
    const quint64 Thread = CurrentCalls().Thread;
    for (const TCallStack& Stack : ThrownExceptions.Find(AddressOf(Exception))) {
        Report +=
            Stack.Thread == Thread ? "\nCall stack:\n" : "\nSubthread where the exception originated:\n";
        Report += ReadableCalls(TextOf(Stack));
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
    // The head is fixed at this moment: lines registered later are missing from a crash report
    // unless this function is called again.
    TCrash::Keep(ReportHead().toUtf8(), Crash.Head);
    // Only the first call installs the handler. A second would get Terminate itself back as the
    // previous one, and it would then call itself without end.
    if (!Crash.Terminate)
        Crash.Terminate = std::set_terminate(&Terminate);
    CatchCrashes(FileName);
}

QString TakeReportOfLastCrash()
{
    // Reported once, but kept in case support asks for it.
    const QString KeptName = CrashFileName("Last crash.txt");
    std::error_code Error;
    // Moving the file is what makes the report appear only once; it also replaces the one kept
    // before. Without a new crash file the rename fails, and the result is empty.
    std::filesystem::rename(QFileInfo(CrashFileName("Crash.txt")).filesystemFilePath(),
                            QFileInfo(KeptName).filesystemFilePath(), Error);
    if (Error)
        return {};
    QFile File(KeptName);
    if (!File.open(QFile::ReadOnly))
        return {};
    // Renaming leaves the modification time alone, so this is when the report was written.
    return QFileInfo(File).lastModified().toString(Qt::ISODate) + '\n' +
           ReadableCalls(QString::fromUtf8(File.readAll()));
}
