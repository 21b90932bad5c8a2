// Plays the calculation kernel, which writes the files of its steps again and again while this program reads
// them. It shares no code with this one, whose mistakes it would repeat.
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <string>

#include <windows.h>

#include <shellapi.h>

namespace {

[[noreturn]] void Fail(const char* What)
{
    std::printf("%s: error %lu\n", What, GetLastError());
    std::exit(1);
}

// Holds a name as the only one.
HANDLE CreateNewMutex(const std::wstring& Name)
{
    for (int Try = 0; Try <= 10; ++Try) {
        const HANDLE Mutex = CreateMutexW(nullptr, FALSE, Name.c_str());
        if (Mutex && GetLastError() != ERROR_ALREADY_EXISTS)
            return Mutex;
        if (Mutex)
            CloseHandle(Mutex);
        Sleep(200);
    }
    Fail("The file stays locked");
}

void WriteFileOf(const wchar_t* Name, const std::string& Bytes)
{
    std::wstring LockName(Name);
    for (wchar_t& Character : LockName)
        if (Character == '\\')
            Character = '_';
    CharLowerW(LockName.data());
    const HANDLE WriteLock = CreateNewMutex(LockName + L"_write");
    const HANDLE ReadLock = CreateNewMutex(LockName + L"_read");

    const HANDLE File = CreateFileW(Name, GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS, 0, nullptr);
    if (File == INVALID_HANDLE_VALUE)
        Fail("The file cannot be created");
    for (std::size_t Half : {std::size_t(0), Bytes.size() / 2}) {
        DWORD Written = 0;
        if (!WriteFile(File, Bytes.data() + Half, DWORD(Half ? Bytes.size() - Half : Bytes.size() / 2),
                       &Written, nullptr))
            Fail("The file cannot be written");
        Sleep(20);
    }
    CloseHandle(File);
    CloseHandle(WriteLock);
    CloseHandle(ReadLock);
}

std::string Read(const wchar_t* Name)
{
    std::ifstream File(Name, std::ios::binary);
    return {std::istreambuf_iterator<char>(File), {}};
}

} // namespace

// FILE TIMES FIRST SECOND: writes the contents of two other files into one in turn.
int main()
{
    int Count = 0;
    wchar_t** Arguments = CommandLineToArgvW(GetCommandLineW(), &Count);
    if (Count != 5)
        return 1;
    const std::string Contents[] = {Read(Arguments[3]), Read(Arguments[4])};
    const int Times = int(std::wcstol(Arguments[2], nullptr, 10));
    for (int Time = 0; Time < Times; ++Time) {
        WriteFileOf(Arguments[1], Contents[Time % 2]);
        Sleep(30);
    }
    std::puts("done");
}
