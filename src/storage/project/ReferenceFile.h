#pragma once

#include <QStringList>

// The reference file of a working copy: which project it belongs to, and which files were deleted in the copy
// but not yet in the project.
struct TReferenceFile
{
    static constexpr auto Name = "__reference_project__";

    QString ProjectBase; // full name without extension; empty for a project that was never saved
    QStringList Deleted;
    bool HasVersion = true; // some kinds of project write no version

    // Returns an empty one if the file does not exist.
    static TReferenceFile Load(const QString& FileName);
    // Throws EProjectDir on failure, leaving the old file intact.
    void Save(const QString& FileName) const;
};
