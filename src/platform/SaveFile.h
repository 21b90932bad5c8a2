#pragma once

#include <QSaveFile>

// Use this instead of QSaveFile::commit, which in Qt 6.4 ignores a failure of its own last flush: on a full
// disk it replaces the target by a truncated file and reports success.
[[nodiscard]] inline bool CommitFile(QSaveFile& File)
{
    return File.flush() && File.commit();
}
