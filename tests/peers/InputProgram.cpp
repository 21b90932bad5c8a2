// Plays the input program, which asks this one to show a project and has a window of its own. It shares no
// code with this one, whose mistakes it would repeat. What it sees is printed, line by line.
#include <cstdint>
#include <cstdio>
#include <cstring>
#include <string>
#include <vector>

#include <windows.h>

#include <shellapi.h>

namespace {

int Print(const char* Text, long long Number = 0)
{
    std::printf("%s %lld\n", Text, Number);
    std::fflush(stdout);
    return 0;
}

template <typename T> void Append(std::string& Record, T Number)
{
    Record.append(reinterpret_cast<const char*>(&Number), sizeof Number);
}

void Append(std::string& Record, const std::wstring& Text)
{
    Append(Record, std::int32_t(Text.size()));
    Record.append(reinterpret_cast<const char*>(Text.data()), Text.size() * sizeof(wchar_t));
}

void* MapBlock(HANDLE Mapping)
{
    return Mapping ? MapViewOfFile(Mapping, FILE_MAP_ALL_ACCESS, 0, 0, 0) : nullptr;
}

// Prints the answers until the project is open.
int AskThroughMemory(const std::wstring& Project, int Code, int Step, const std::wstring& Space)
{
    constexpr int Size = 2048, ProjectIsOpen = 4;
    constexpr char No2DOr3DView = 1, Product2DX = 13;
    const std::wstring OwnName = L"InputCommunication" + std::to_wstring(GetCurrentProcessId());
    const auto* Answer = static_cast<const volatile char*>(MapBlock(CreateFileMappingW(
        INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, Size, (Space + L"\\Sorvik_" + OwnName).c_str())));
    auto* Request = static_cast<char*>(
        MapBlock(OpenFileMappingW(FILE_MAP_ALL_ACCESS, FALSE, L"Local\\Sorvik_OutputCommunication0")));
    if (!Answer || !Request)
        return Print("no block", GetLastError());

    std::string Record{No2DOr3DView, char(Code), Product2DX};
    Append(Record, std::int32_t(Step));
    Append(Record, std::int32_t(0x7FFFFFFF));
    Append(Record, Project);
    Append(Record, OwnName);
    Append(Record, std::int32_t(1)); // version
    Record.resize(Size);
    std::memcpy(Request + 1, Record.data() + 1, Size - 1);
    *static_cast<volatile char*>(Request) = Record[0];

    for (char Last = 0; Last != ProjectIsOpen; Sleep(1))
        if (const char Now = *Answer; Now != Last)
            Print("answer", Last = Now);
    return 0;
}

int AskByMessage(const std::wstring& Project, int Code, int Step, int Length)
{
    char Name[256] = {};
    WideCharToMultiByte(CP_ACP, 0, Project.c_str(), -1, Name, sizeof Name - 1, nullptr, nullptr);
    std::string Record;
    Append(Record, std::int32_t(Step));
    Record += char(std::strlen(Name));
    Record += Name;
    COPYDATASTRUCT Sent = {ULONG_PTR(Code), DWORD(Length ? Length : Record.size()), Record.data()};
    const HWND Window = FindWindowW(L"TKnvOutMainForm", nullptr);
    return Window ? Print("reply", SendMessageW(Window, WM_COPYDATA, 0, LPARAM(&Sent)))
                  : Print("no window", GetLastError());
}

LRESULT CALLBACK HandleMessage(HWND Window, UINT Message, WPARAM First, LPARAM Second)
{
    if (Message == WM_ACTIVATE)
        Print(LOWORD(First) == WA_INACTIVE ? "behind" : "in front");
    if (Message >= WM_USER && Message < 0xC000)
        Print("message", Message);
    return DefWindowProcW(Window, Message, First, Second);
}

// In quotes, because a name may have blanks.
HANDLE Start(const std::vector<std::wstring>& Command)
{
    std::wstring Line;
    for (const std::wstring& Argument : Command)
        Line += L'"' + Argument + L"\" ";
    STARTUPINFOW Startup = {};
    Startup.cb = sizeof Startup;
    PROCESS_INFORMATION Program = {};
    if (!CreateProcessW(nullptr, Line.data(), nullptr, nullptr, FALSE, 0, nullptr, nullptr, &Startup,
                        &Program))
        std::exit(Print("not started", GetLastError()));
    return Program.hProcess;
}

// Ends with the program that it starts.
int ShowWindowOf(const std::wstring& ClassName, const std::vector<std::wstring>& Command)
{
    WNDCLASSW Class = {};
    Class.lpfnWndProc = HandleMessage;
    Class.lpszClassName = ClassName.c_str();
    RegisterClassW(&Class);
    CreateWindowExW(0, ClassName.c_str(), L"Input", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 300, 200, nullptr,
                    nullptr, nullptr, nullptr);
    const HANDLE Program = Start(Command);
    for (DWORD Ended = 0; !Ended;) {
        Ended = MsgWaitForMultipleObjects(1, &Program, FALSE, INFINITE, QS_ALLINPUT) == WAIT_OBJECT_0;
        for (MSG Message; PeekMessageW(&Message, nullptr, 0, 0, PM_REMOVE);)
            DispatchMessageW(&Message);
    }
    DWORD ExitCode = 0;
    GetExitCodeProcess(Program, &ExitCode);
    Print("ended", ExitCode);
    return int(ExitCode);
}

} // namespace

// memory PROJECT CODE STEP Local|Global
// message PROJECT CODE STEP LENGTH, which is that of the record unless it is given
// window CLASS PROGRAM ARGUMENTS...
int main()
{
    int Count = 0;
    wchar_t** Arguments = CommandLineToArgvW(GetCommandLineW(), &Count);
    const auto Argument = [&](int Index) { return std::wstring(Index < Count ? Arguments[Index] : L""); };
    const auto Number = [&](int Index) { return int(std::wcstol(Argument(Index).c_str(), nullptr, 10)); };
    if (Argument(1) == L"memory")
        return AskThroughMemory(Argument(2), Number(3), Number(4), Argument(5));
    if (Argument(1) == L"message")
        return AskByMessage(Argument(2), Number(3), Number(4), Number(5));
    return ShowWindowOf(Argument(2), {Arguments + 3, Arguments + Count});
}
