#include "platform/OnlineFiles.h"

#include "platform/windows/SystemFile.h"

TFilePlace PlaceOf(const QString& FileName)
{
    // The compiler's headers lack the first two. The second is only in the list of a folder.
    constexpr DWORD RecallOnDataAccess = 0x400000, RecallOnOpen = 0x40000;
    constexpr DWORD OfOnlineFiles = RecallOnDataAccess | RecallOnOpen | FILE_ATTRIBUTE_OFFLINE;
    WIN32_FIND_DATAW Entry = {};
    const HANDLE Search = FindFirstFileExW(SystemName(FileName).c_str(), FindExInfoBasic, &Entry,
                                           FindExSearchNameMatch, nullptr, 0);
    if (Search == INVALID_HANDLE_VALUE)
        return TFilePlace::Here; // or nowhere
    FindClose(Search);
    return Entry.dwFileAttributes & OfOnlineFiles ? TFilePlace::Online : TFilePlace::Here;
}
