/*
 * Reads the drive's clock from the modification time of a newly created temporary file, converted
 * to UTC.
 */
#include "platform/DriveClock.h"

#include <QDir>
#include <QTemporaryFile>

std::optional<QDateTime> TimeOnDrive(const QString& Folder)
{
    QTemporaryFile File(QDir(Folder).filePath(".time-XXXXXX"));
    return File.open() ? std::optional(File.fileTime(QFileDevice::FileModificationTime).toUTC())
                       : std::nullopt;
}
