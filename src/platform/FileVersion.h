#pragma once

#include <QDateTime>
#include <QFileInfo>

// What tells one state of a file from another, without reading it.
struct TFileVersion
{
    qint64 Size = -1; // -1: there is no such file
    QDateTime Time{}; // UTC: a laptop may change its time zone

    TFileVersion() = default;
    explicit TFileVersion(const QString& FileName);
    explicit TFileVersion(const QFileInfo& File); // named as on disk
    friend bool operator==(const TFileVersion&, const TFileVersion&) = default;
    // The same state, though perhaps saved to another drive since: some keep the time in steps of up to 2 s.
    bool IsCopyOf(const TFileVersion& Other) const;
};
