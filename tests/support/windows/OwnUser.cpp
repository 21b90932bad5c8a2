#include "support/OwnUser.h"

#include <QDir>

#include <array>

#include <windows.h>

std::vector<const char*> UserVariables()
{
    return {"APPDATA", "ProgramData"};
}

// In the registry of the user who runs the tests, each folder has a key that serves as that of his own user.
void UseOwnSettings()
{
    HKEY Users = nullptr, User = nullptr;
    RegCreateKeyExW(HKEY_CURRENT_USER, L"Software\\Sorvik tests", 0, nullptr, 0, KEY_ALL_ACCESS, nullptr,
                    &Users, nullptr);
    std::array<wchar_t, 256> Name;
    for (DWORD Index = 0; RegEnumKeyW(Users, Index, Name.data(), DWORD(Name.size())) == ERROR_SUCCESS;)
        if (QFile::exists(QString::fromWCharArray(Name.data())) ||
            RegDeleteTreeW(Users, Name.data()) != ERROR_SUCCESS)
            ++Index;
    const std::wstring Folder = QDir::fromNativeSeparators(qEnvironmentVariable("APPDATA")).toStdWString();
    RegCreateKeyExW(Users, Folder.c_str(), 0, nullptr, 0, KEY_ALL_ACCESS, nullptr, &User, nullptr);
    if (RegOverridePredefKey(HKEY_CURRENT_USER, User) != ERROR_SUCCESS)
        qFatal("The tests would change the settings of this user.");
    RegCloseKey(User);
    RegCloseKey(Users);
}
