#pragma once

#include <QString>

#include <functional>

// While it exists, this process sees files with other times than they have: SecondsOf says by how much, for
// each path. So a test can play a server whose clock is off, or a project that is old, because nothing else
// can set the time of a file's last change.
class TShiftedFileTimes
{
public:
    explicit TShiftedFileTimes(std::function<int(const QString& Path)> SecondsOf);
    ~TShiftedFileTimes();
    Q_DISABLE_COPY_MOVE(TShiftedFileTimes)
};
