/*
 * Gives the time of the inode's last change, which programs cannot set at will like the
 * modification time.
 */
#include "platform/DriveClock.h"

#include <QFileInfo>

QDateTime TimeOfChange(const QString& FileName)
{
    return QFileInfo(FileName).metadataChangeTime();
}
