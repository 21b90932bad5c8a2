#include "platform/FileVersion.h"

#include "platform/ProjectFs.h"

TFileVersion::TFileVersion(const QString& FileName) : TFileVersion(QFileInfo(ProjectFs::Find(FileName))) {}

TFileVersion::TFileVersion(const QFileInfo& File)
{
    if (File.isFile()) {
        Size = File.size();
        Time = File.lastModified().toUTC();
    }
}
