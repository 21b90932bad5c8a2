#include "../XmlListFixture.h"

#include "platform/SharedLock.h"
#include "support/windows/SystemFunction.h"

#include <functional>

using testing::ElementsAre;

// On a share, Windows answers otherwise than on a disk while colleagues write there.

namespace {

int Denials = 0;
const auto RealOpen = SystemFunction<decltype(CreateFileW)>("CreateFileW");
HANDLE WINAPI Open(const wchar_t* Name, DWORD Access, DWORD Shares, SECURITY_ATTRIBUTES* Security,
                   DWORD Creation, DWORD Flags, HANDLE Template)
{
    if (Creation != OPEN_ALWAYS || Denials == 0)
        return RealOpen(Name, Access, Shares, Security, Creation, Flags, Template);
    --Denials;
    SetLastError(ERROR_ACCESS_DENIED);
    return INVALID_HANDLE_VALUE;
}

std::function<void()> BeforeRenaming;
const auto RealChange = SystemFunction<decltype(SetFileInformationByHandle)>("SetFileInformationByHandle");
BOOL WINAPI Change(HANDLE File, FILE_INFO_BY_HANDLE_CLASS Kind, void* Info, DWORD Size)
{
    if (const auto Event = std::exchange(BeforeRenaming, nullptr))
        Event();
    const BOOL IsDone = RealChange(File, Kind, Info, Size);
    if (!IsDone && GetLastError() == ERROR_ALREADY_EXISTS) // not every server says so
        SetLastError(ERROR_FILE_EXISTS);
    return IsDone;
}

// Access to a lock that was just removed is denied for a moment.
TEST_F(XmlListFile, IsLockedRightAfterAColleagueHasReleasedIt)
{
    ASSERT_TRUE(ReplaceSystemFunction(RealOpen, &Open));
    Denials = 3;
    EXPECT_TRUE(TSharedLock(Name).IsFree());
    EXPECT_EQ(Denials, 0);
}

// A server may refuse files with the name of a lock.
TEST_F(XmlListFile, IsSavedWhereNoLockCanBeCreated)
{
    ASSERT_TRUE(ReplaceSystemFunction(RealOpen, &Open));
    Denials = INT_MAX;
    TList List(Name);
    List.Items.push_back("<A>own</A>");
    EXPECT_NO_THROW(List.Save());
    Denials = 0;
    EXPECT_THAT(TList(Name).Items, ElementsAre("<A>own</A>"));
}

// For some seconds, a new file still seems to be missing. This one is.
TEST_F(XmlListFile, KeepsWhatAColleagueHasCreatedUnseen)
{
    ASSERT_TRUE(ReplaceSystemFunction(RealChange, &Change));
    TList List(Name);
    List.Items.push_back("<A>own</A>");
    BeforeRenaming = [&] { Folder.Write("list.xml", "<List><A>colleague's</A></List>"); };
    List.Save();
    EXPECT_THAT(TList(Name).Items, ElementsAre("<A>colleague's</A>", "<A>own</A>"));
}

} // namespace
