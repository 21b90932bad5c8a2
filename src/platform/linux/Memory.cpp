/*
 * Reads from /proc/meminfo how much memory is available, in bytes: a figure of 2048 kB gives
 * 2097152.
 */
#include "platform/Memory.h"

#include <QFile>

#include <limits>

qint64 AvailableMemory()
{
    QFile File(QStringLiteral("/proc/meminfo"));
    if (File.open(QFile::ReadOnly))
        for (const QByteArray& Line : File.readAll().split('\n'))
            if (Line.startsWith("MemAvailable:"))
                return Line.mid(13).simplified().split(' ').first().toLongLong() * 1024;
    // Without the figure no limit is assumed.
    return std::numeric_limits<qint64>::max();
}
