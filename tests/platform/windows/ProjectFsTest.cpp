/*
 * Checks that looking up files stays right where Windows gives poor hints: a folder whose time
 * doesn't change, a short name instead of the long one, and a drive that no longer exists.
 */
#include "platform/ProjectFs.h"

#include "support/ProjectFolder.h"

#include <gtest/gtest.h>

#include <QDir>

#include <chrono>
#include <thread>

#include <windows.h>

// Memory sticks and some network drives count whole seconds.
TEST(ProjectFs, SeesAChangeInTheSameSecondOfACoarseClock)
{
    const TProjectFolder Folder({"a.001"});
    // Windows opens a folder only with FILE_FLAG_BACKUP_SEMANTICS.
    const HANDLE Handle = CreateFileW(QDir::toNativeSeparators(Folder("")).toStdWString().c_str(),
                                      FILE_WRITE_ATTRIBUTES, FILE_SHARE_READ | FILE_SHARE_WRITE, nullptr,
                                      OPEN_EXISTING, FILE_FLAG_BACKUP_SEMANTICS, nullptr);
    const auto SetTime = [&] {
        // Seconds since 1601 times the 10,000,000 steps of 100 ns in each; the two lines below
        // split the product into its lower and upper 32 bits.
        constexpr std::uint64_t Time = 13'400'000'000 * 10'000'000; // in 2025
        const FILETIME Second = {.dwLowDateTime = DWORD(Time), .dwHighDateTime = Time >> 32};
        ASSERT_TRUE(SetFileTime(Handle, nullptr, nullptr, &Second));
    };
    SetTime();
    // Asking twice lets an answer that is remembered settle before the file appears.
    for (int Look = 0; Look < 2; ++Look) {
        EXPECT_FALSE(ProjectFs::Exists(Folder("a.002")));
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    Folder.Write("a.002");
    // The new file has moved the folder's time, so it is set back to look unchanged.
    SetTime();
    EXPECT_TRUE(ProjectFs::Exists(Folder("a.002")));
    CloseHandle(Handle);
}

// Older programs pass that on.
TEST(ProjectFs, FindsAFileByItsShortName)
{
    const TProjectFolder Folder({"Old wedges.QK3"});
    wchar_t Short[MAX_PATH] = {};
    GetShortPathNameW(QDir::toNativeSeparators(Folder("Old wedges.QK3")).toStdWString().c_str(), Short,
                      MAX_PATH);
    // On a drive without short names, this is the long name, and the test still holds.
    const QString Name = QString::fromWCharArray(Short).section('\\', -1);
    EXPECT_EQ(ProjectFs::Find(Folder(Name)), Folder("Old wedges.QK3")) << Name.toStdString();
}

// A memory stick is pulled out whose current folder Windows remembers.
TEST(ProjectFs, FindsNothingOnADriveThatHasGone)
{
    // Windows keeps the current folder of each drive in a variable with such a name.
    SetEnvironmentVariableW(L"=Q:", L"Q:\\Dam");
    EXPECT_FALSE(ProjectFs::Exists("Q:/Dam/data"));
    SetEnvironmentVariableW(L"=Q:", nullptr);
}
