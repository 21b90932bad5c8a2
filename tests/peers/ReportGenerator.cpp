// Plays the report generator: writes its command line, as it arrives, into the file NAME.exe.txt beside it.
#include <fstream>
#include <string>

#include <windows.h>

int main()
{
    wchar_t Name[MAX_PATH] = {};
    GetModuleFileNameW(nullptr, Name, MAX_PATH);
    const std::wstring CommandLine = GetCommandLineW();
    std::ofstream((Name + std::wstring(L".txt")).c_str(), std::ios::binary)
        .write(reinterpret_cast<const char*>(CommandLine.data()),
               std::streamsize(CommandLine.size() * sizeof(wchar_t)));
}
