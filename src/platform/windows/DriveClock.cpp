#include "platform/DriveClock.h"

#include "platform/windows/SystemFile.h"

#include <algorithm>

// Qt knows only the time that a copy keeps. Memory sticks have no time of changes.
QDateTime TimeOfChange(const QString& FileName)
{
    const TSystemFile File(FileName);
    FILE_BASIC_INFO Info = {};
    if (!GetFileInformationByHandleEx(File.Handle(), FileBasicInfo, &Info, sizeof Info))
        return {};
    constexpr qint64 TicksPerMs = 10'000, MsBefore1970 = 11'644'473'600'000;
    const qint64 Time =
        std::max({Info.ChangeTime.QuadPart, Info.CreationTime.QuadPart, Info.LastWriteTime.QuadPart});
    return QDateTime::fromMSecsSinceEpoch(Time / TicksPerMs - MsBefore1970);
}
