/*
 * Records call stacks on 64-bit Windows, both when C++ exceptions are thrown and when the program
 * crashes. OnThrow is registered during static initialization and hands the stack of a new
 * exception to NoteThrow. CatchCrashes stores the name of the report and installs OnCrash and
 * OnAbort, which pass a processor state to WriteCrashReport. There CallsBefore unwinds the state
 * into addresses, and Describe turns each into a line with module, function and offset.
 */
#include "platform/CrashWatch.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <csignal>
#include <cstdio>
#include <exception>

#include <fcntl.h>
#include <io.h>
#include <sys/stat.h>
#include <unwind.h>
#include <windows.h>

namespace {

// The calls that led to this state of the processor.
TCallStack CallsBefore(CONTEXT Context)
{
    TCallStack Stack{.Thread = GetCurrentThreadId()};
    // The address of the state itself is stored before the first step, even if it is 0 after a
    // call through a null pointer. No function entry exists for 0, so the other branch takes the
    // return address from the stack and the caller comes next.
    do {
        Stack.Calls[std::size_t(Stack.Depth++)] = reinterpret_cast<void*>(Context.Rip);
        DWORD64 Module = 0, Frame = 0;
        void* Data = nullptr;
        if (const PRUNTIME_FUNCTION Function = RtlLookupFunctionEntry(Context.Rip, &Module, nullptr)) {
            // Changes the local copy of Context into the state of the caller; the flag keeps
            // exception handlers from being looked up.
            RtlVirtualUnwind(UNW_FLAG_NHANDLER, Module, Context.Rip, Function, &Context, &Data, &Frame,
                             nullptr);
        } else { // a function that calls no other
            Context.Rip = *reinterpret_cast<const DWORD64*>(Context.Rsp);
            Context.Rsp += sizeof(DWORD64);
        }
    } while (Context.Rip != 0 && Stack.Depth < int(Stack.Calls.size()));
    return Stack;
}

// A file in memory, for as long as the object lives. Empty if it can't be read.
class TMappedFile
{
public:
    explicit TMappedFile(const wchar_t* FileName)
    {
        const HANDLE File = CreateFileW(FileName, GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_DELETE, nullptr,
                                        OPEN_EXISTING, 0, nullptr);
        // A failure needs no check of its own: without a file, a mapping of size 0 is refused, the
        // view of a null mapping is null, and FSize becomes 0.
        const HANDLE Mapping = CreateFileMappingW(File, nullptr, PAGE_READONLY, 0, 0, nullptr);
        LARGE_INTEGER Size = {};
        GetFileSizeEx(File, &Size);
        FBytes = static_cast<const char*>(MapViewOfFile(Mapping, FILE_MAP_READ, 0, 0, 0));
        FSize = FBytes ? std::size_t(Size.QuadPart) : 0;
        // The view keeps the mapping alive, so both handles can go at once.
        CloseHandle(Mapping);
        CloseHandle(File);
    }
    ~TMappedFile() { UnmapViewOfFile(FBytes); }
    Q_DISABLE_COPY_MOVE(TMappedFile)

    std::span<const char> Bytes() const { return {FBytes, FSize}; }

private:
    const char* FBytes = nullptr;
    std::size_t FSize = 0;
};

// Without a match, Name stays empty and Start 0, so the offset in the report counts from the start
// of the module.
struct TFunction
{
    std::array<char, 2048> Name{};
    DWORD Start = 0;
};

// The linker leaves the names of functions behind what is loaded of a program or library.
TFunction FunctionAt(DWORD Offset, const char* Module, const wchar_t* FileName)
{
    TFunction Found;
    const auto* Start = reinterpret_cast<const IMAGE_DOS_HEADER*>(Module);
    const auto* Head = reinterpret_cast<const IMAGE_NT_HEADERS*>(Module + Start->e_lfanew);
    const std::size_t Place = Head->FileHeader.PointerToSymbolTable;
    const std::size_t Count = Head->FileHeader.NumberOfSymbols;
    const TMappedFile File(FileName);
    // Place is 0 if the symbols were stripped. The second test keeps the loop below within the
    // mapped file.
    if (Place == 0 || Place + Count * sizeof(IMAGE_SYMBOL) > File.Bytes().size())
        return Found;
    const auto* Symbols = reinterpret_cast<const IMAGE_SYMBOL*>(File.Bytes().data() + Place);
    const IMAGE_SYMBOL* Best = nullptr;
    // Auxiliary records follow their symbol in the same table and have another layout, so they are
    // stepped over.
    for (std::size_t Index = 0; Index < Count; Index += 1 + Symbols[Index].NumberOfAuxSymbols) {
        const IMAGE_SYMBOL& Symbol = Symbols[Index];
        if (!ISFCN(Symbol.Type) || Symbol.SectionNumber <= 0)
            continue;
        // Symbol values count from their section, offsets from the module: a value of 0x230 in a
        // section at 0x1000 gives 0x1230.
        const DWORD Begin = IMAGE_FIRST_SECTION(Head)[Symbol.SectionNumber - 1].VirtualAddress + Symbol.Value;
        // Keeps the last start that isn't behind the offset. For 0x1250 and functions at 0x1000,
        // 0x1230 and 0x1300, that is 0x1230.
        if (Begin <= Offset && Begin >= Found.Start) {
            Found.Start = Begin;
            Best = &Symbol;
        }
    }
    // A name of up to eight characters stands in the symbol itself, without a final zero if it has
    // all eight; hence the size plus 1 below. For a longer one, Long is the distance from the end
    // of the table.
    if (Best && Best->N.Name.Short == 0) // in the texts behind the table
        qstrncpy(Found.Name.data(), reinterpret_cast<const char*>(Symbols + Count) + Best->N.Name.Long,
                 Found.Name.size());
    else if (Best)
        qstrncpy(Found.Name.data(), reinterpret_cast<const char*>(Best->N.ShortName),
                 sizeof Best->N.ShortName + 1);
    return Found;
}

using TLine = std::array<char, 4096>;

// Allocates no memory.
TLine Describe(void* Call)
{
    HMODULE Handle = nullptr;
    std::array<wchar_t, 1024> FileName{};
    std::array<char, 256> Name{};
    if (Call && // 0 would stand for the program
        GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS |
                               GET_MODULE_HANDLE_EX_FLAG_UNCHANGED_REFCOUNT,
                           static_cast<const wchar_t*>(Call), &Handle))
        GetModuleFileNameW(Handle, FileName.data(), DWORD(FileName.size()));
    const auto* Module = reinterpret_cast<const char*>(Handle);
    const auto Offset = DWORD(static_cast<const char*>(Call) - Module);
    const TFunction Function = Module ? FunctionAt(Offset, Module, FileName.data()) : TFunction();
    // The base of the reverse iterator is the character behind the last backslash, or the start of
    // the text if there is none.
    const auto Slash = std::find(FileName.rbegin(), FileName.rend(), L'\\');
    WideCharToMultiByte(CP_UTF8, 0, &*Slash.base(), -1, Name.data(), int(Name.size()), nullptr, nullptr);
    TLine Line;
    std::snprintf(Line.data(), Line.size(), "%s(%s+0x%lx) [0x%llx]\n", Name.data(), Function.Name.data(),
                  Offset - Function.Start, reinterpret_cast<quint64>(Call));
    return Line;
}

// A fixed buffer that CatchCrashes fills beforehand, so that a crash handler needn't build the
// name on a heap that may be damaged.
std::array<wchar_t, 4096> ReportName{};

void WriteCrashReport(const char* Reason, const CONTEXT& Context)
{
    // Never cleared: a run of the program writes one report at most.
    static std::atomic_flag IsWriting;
    while (IsWriting.test_and_set())
        Sleep(INFINITE); // the crash of another thread is about to end the program
    const int File = _wopen(ReportName.data(), _O_WRONLY | _O_CREAT | _O_TRUNC | _O_BINARY | _O_NOINHERIT,
                            _S_IREAD | _S_IWRITE);
    if (File < 0)
        return;
    WriteCrashHead(File, Reason);
    const TCallStack Stack = CallsBefore(Context);
    for (void* Call : std::span(Stack.Calls).first(std::size_t(Stack.Depth))) {
        const TLine Line = Describe(Call);
        // Written without a buffer, so the lines so far are in the file if a later address causes
        // trouble.
        _write(File, Line.data(), unsigned(qstrlen(Line.data())));
    }
    _close(File);
}

constexpr DWORD ThrownByCpp = 0x20474343; // "CCG"

// Whether a handler throws the exception again that it has caught.
bool IsThrownAgain(const void* Exception)
{
    // An exception_ptr of this run-time library is just the address of the exception object. With
    // "throw;" that object is still the current one; outside a handler the pointer is null and
    // equals no thrown object.
    const std::exception_ptr Caught = std::current_exception();
    static_assert(sizeof Caught == sizeof Exception);
    return *reinterpret_cast<const void* const*>(&Caught) == Exception;
}

LONG WINAPI OnThrow(EXCEPTION_POINTERS* Thrown)
{
    const EXCEPTION_RECORD& Record = *Thrown->ExceptionRecord;
    if (Record.ExceptionCode == ThrownByCpp) {
        const auto* Head = reinterpret_cast<const _Unwind_Exception*>(Record.ExceptionInformation[0]);
        const bool IsReference = Head->exception_class & 1; // from std::rethrow_exception
        // The thrown object lies directly behind its header, except in a reference. Exceptions
        // thrown on are left out, so that NoteThrow gets the calls of the original throw.
        if (const void* Exception = Head + 1; !IsReference && !IsThrownAgain(Exception))
            NoteThrow(Exception, CallsBefore(*Thrown->ContextRecord));
    }
    return EXCEPTION_CONTINUE_SEARCH;
}
// Called first for each exception in the process, also for those that are caught later, so OnThrow
// tests the code before it reads anything else.
[[maybe_unused]] void* const ThrowWatch = AddVectoredExceptionHandler(true, &OnThrow);

LPTOP_LEVEL_EXCEPTION_FILTER FilterBefore = nullptr;

LONG WINAPI OnCrash(EXCEPTION_POINTERS* Crash)
{
    const DWORD Code = Crash->ExceptionRecord->ExceptionCode;
    // By default, std::terminate then aborts, and OnAbort writes the report.
    if (Code == ThrownByCpp && FilterBefore)
        return FilterBefore(Crash); // makes the run-time library call std::terminate
    std::array<char, 64> Reason{};
    std::snprintf(Reason.data(), Reason.size(), "Exception 0x%08lX", Code);
    WriteCrashReport(Reason.data(), *Crash->ContextRecord);
    return EXCEPTION_CONTINUE_SEARCH;
}

void OnAbort(int)
{
    // A signal handler gets no processor state. The stack therefore starts in this function and
    // leads back through the abort to its cause.
    CONTEXT Context;
    RtlCaptureContext(&Context);
    WriteCrashReport("Aborted", Context);
}

} // namespace

TCallStack CurrentCalls()
{
    CONTEXT Context;
    RtlCaptureContext(&Context);
    return CallsBefore(Context);
}

QString TextOf(const TCallStack& Stack)
{
    QString Text;
    for (void* Call : std::span(Stack.Calls).first(std::size_t(Stack.Depth)))
        Text += QString::fromUtf8(Describe(Call).data());
    return Text;
}

void CatchCrashes(const QString& FileName)
{
    FileName.left(qsizetype(ReportName.size()) - 1).toWCharArray(ReportName.data());
    // Else Windows asks for the disk of an empty drive, and the program waits for it.
    SetErrorMode(GetErrorMode() | SEM_FAILCRITICALERRORS);
    // A second call gets OnCrash back. Kept as FilterBefore, it would make OnCrash call itself
    // without end.
    if (const auto Before = SetUnhandledExceptionFilter(&OnCrash); Before != &OnCrash)
        FilterBefore = Before;
    std::signal(SIGABRT, &OnAbort);
    ULONG RoomToReportThatTheStackIsFull = 65536;
    // Holds for the calling thread only; others keep their smaller reserve.
    SetThreadStackGuarantee(&RoomToReportThatTheStackIsFull);
}
