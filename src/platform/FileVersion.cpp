/*
 * Identifies a state of a file by size and UTC time; a folder or missing file keeps the size -1.
 */
#include "platform/FileVersion.h"

#include "platform/ProjectFs.h"

#include <algorithm>

TFileVersion::TFileVersion(const QString& FileName) : TFileVersion(QFileInfo(ProjectFs::Find(FileName))) {}

TFileVersion::TFileVersion(const QFileInfo& File)
{
    if (File.isFile()) {
        Size = File.size();
        Time = File.lastModified().toUTC();
    }
}

bool TFileVersion::IsCopyOf(const TFileVersion& Other) const
{
    if (*this == Other)
        return true;
    constexpr qint64 Ticks[] = {10, 1000, 2000}; // ms, of exFAT, of some servers, and of FAT and archives
    const qint64 A = Time.toMSecsSinceEpoch(), B = Other.Time.toMSecsSinceEpoch();
    // One time must lie on the coarse step: 13345 and 12000 ms match by the step of 2000, being
    // 1345 apart.
    return Size == Other.Size && std::ranges::any_of(Ticks, [&](qint64 Tick) {
               return std::abs(A - B) < Tick && (A % Tick == 0 || B % Tick == 0);
           });
}
