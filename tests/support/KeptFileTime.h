#pragma once

#include <QFileInfo>

#include <filesystem>

// Gives a file its present time back at the end of the block, in which a test damages it: a file with another
// time is of another calculation.
class TKeptFileTime
{
public:
    explicit TKeptFileTime(const QString& FileName)
        : FFile(QFileInfo(FileName).filesystemFilePath()), FTime(std::filesystem::last_write_time(FFile))
    {
    }
    ~TKeptFileTime()
    {
        std::error_code Ignored;
        std::filesystem::last_write_time(FFile, FTime, Ignored);
    }
    Q_DISABLE_COPY_MOVE(TKeptFileTime)

private:
    const std::filesystem::path FFile;
    const std::filesystem::file_time_type FTime;
};
