#pragma once

#include <QStringList>

#include <chrono>
#include <optional>

// The reference file of a working copy: which project it belongs to, and which files were deleted in the copy
// but not yet in the project.
struct TReferenceFile
{
    static constexpr auto Name = "__reference_project__";

    QString ProjectBase; // full name without extension; empty for a project that was never saved
    QStringList Deleted{};
    bool HasVersion = true; // some kinds of project write no version

    // Nullopt if there is none, or another program is changing it for longer than that.
    static std::optional<QByteArray> Read(const QString& FileName, std::chrono::milliseconds Patience);
    static TReferenceFile Parse(const QByteArray& Text);
    QByteArray Text() const;
    // Throws EProjectDir on failure, leaving the old file intact.
    void Save(const QString& FileName) const;
};
