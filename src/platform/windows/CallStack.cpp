/*
 * Collects the calls that led to a place in the program, turns them into text, and writes a report
 * when the program crashes. CatchCrashes must run first: it stores the report's name and installs
 * OnCrash and OnAbort. Both pass a reason and a stack to WriteCrashReport, one from the state at
 * the exception, the other from its own. The work on a crash uses fixed buffers, since the heap
 * may be damaged by then.
 */
#include "platform/CallStack.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <csignal>
#include <cstdio>

#include <fcntl.h>
#include <io.h>
#include <sys/stat.h>
#include <windows.h>

namespace {

// The calls that led to this state of the processor.
TCallStack CallsBefore(CONTEXT Context)
{
    // The context is a copy, because each step below turns it into that of the caller.
    TCallStack Stack{.Thread = GetCurrentThreadId()};
    while (Context.Rip != 0 && Stack.Depth < int(Stack.Calls.size())) {
        // A call that never returns may be its function's last instruction: the address after it is no longer
        // inside.
        const DWORD64 Call = Context.Rip - (Stack.Depth > 0);
        // A return address of 0x1005 is kept as 0x1004, inside the call. The first address is no
        // return address and stays as it is.
        Stack.Calls[std::size_t(Stack.Depth++)] = reinterpret_cast<void*>(Call);
        DWORD64 Module = 0, Frame = 0;
        void* Data = nullptr;
        if (const PRUNTIME_FUNCTION Function = RtlLookupFunctionEntry(Call, &Module, nullptr)) {
            RtlVirtualUnwind(UNW_FLAG_NHANDLER, Module, Context.Rip, Function, &Context, &Data, &Frame,
                             nullptr);
        } else { // a function that calls no other
            // Such a function has no unwind data and has not moved the stack pointer, so the
            // return address lies on top of the stack.
            Context.Rip = *reinterpret_cast<const DWORD64*>(Context.Rsp);
            Context.Rsp += sizeof(DWORD64);
        }
    }
    return Stack;
}

using TLine = std::array<char, 4096>;

void Describe(void* Call, TLine& Line)
{
    HMODULE Module = nullptr;
    std::array<wchar_t, 1024> Path{};
    std::array<char, 1024> Name{};
    if (GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS |
                               GET_MODULE_HANDLE_EX_FLAG_UNCHANGED_REFCOUNT,
                           static_cast<const wchar_t*>(Call), &Module))
        GetModuleFileNameW(Module, Path.data(), DWORD(Path.size() - 1));
    // The base of the reverse iterator is the character after the last backslash, or the start of
    // the path if there is none.
    const auto Slash = std::find(Path.rbegin(), Path.rend(), L'\\');
    WideCharToMultiByte(CP_UTF8, 0, &*Slash.base(), -1, Name.data(), int(Name.size() - 1), nullptr, nullptr);
    // The offset stays the same wherever the module is loaded: 0x7FF612341234 in a module at
    // 0x7FF612340000 gives 0x1234. Outside any module the handle is null, and the offset is the
    // address itself.
    const std::ptrdiff_t Offset = static_cast<char*>(Call) - reinterpret_cast<char*>(Module);
    std::snprintf(Line.data(), Line.size(), "%s(+0x%llx) [%p]\n", Name.data(), Offset, Call);
}

// Filled in advance, so that a crash needs no memory for the name.
std::array<wchar_t, 4096> ReportName{};

void WriteCrashReport(const char* Reason, const TCallStack& Stack)
{
    // Never cleared, so only the first crash writes a report.
    static std::atomic_flag IsWriting;
    while (IsWriting.test_and_set())
        Sleep(INFINITE); // the crash of another thread is about to end the program
    const int File = _wopen(ReportName.data(), _O_WRONLY | _O_CREAT | _O_TRUNC | _O_BINARY | _O_NOINHERIT,
                            _S_IREAD | _S_IWRITE);
    if (File >= 0) {
        WriteCrash(File, Reason, Stack);
        _close(File);
    }
}

LPTOP_LEVEL_EXCEPTION_FILTER FilterBefore = nullptr;

LONG WINAPI OnCrash(EXCEPTION_POINTERS* Crash)
{
    // The run-time library ends the program with std::terminate when nobody catches a C++ exception.
    constexpr DWORD ThrownByGcc = 0x20474343;
    const DWORD Code = Crash->ExceptionRecord->ExceptionCode;
    // The earlier filter leads to std::terminate, which by default aborts, so the report then
    // comes from OnAbort.
    if (Code == ThrownByGcc && FilterBefore)
        return FilterBefore(Crash);
    std::array<char, 64> Reason{};
    std::snprintf(Reason.data(), Reason.size(), "Exception 0x%08lX", Code);
    WriteCrashReport(Reason.data(), CallsBefore(*Crash->ContextRecord));
    // Lets the system go on with its usual handling, which ends the program.
    return EXCEPTION_CONTINUE_SEARCH;
}

void OnAbort(int)
{
    WriteCrashReport("Aborted", CurrentCalls());
}

} // namespace

TCallStack CurrentCalls()
{
    CONTEXT Context;
    // Captures the state inside this function, so the list begins here and not with the caller.
    RtlCaptureContext(&Context);
    return CallsBefore(Context);
}

QString TextOf(const TCallStack& Stack)
{
    QString Text;
    TLine Line;
    for (int Call = 0; Call < Stack.Depth; ++Call) {
        Describe(Stack.Calls[std::size_t(Call)], Line);
        Text += QString::fromUtf8(Line.data());
    }
    return Text;
}

// Gives the same lines as TextOf, but straight to the file and without building a QString.
void WriteCalls(const TCallStack& Stack, int File)
{
    TLine Line;
    for (int Call = 0; Call < Stack.Depth; ++Call) {
        Describe(Stack.Calls[std::size_t(Call)], Line);
        _write(File, Line.data(), unsigned(std::strlen(Line.data())));
    }
}

void CatchCrashes(const QString& FileName)
{
    // One place is left for the final null, which toWCharArray doesn't write.
    FileName.left(qsizetype(ReportName.size()) - 1).toWCharArray(ReportName.data());
    // On a second call the filter before is OnCrash itself. Keeping that would make it call itself
    // without end.
    if (const auto Before = SetUnhandledExceptionFilter(&OnCrash); Before != &OnCrash)
        FilterBefore = Before;
    std::signal(SIGABRT, &OnAbort);
}
