#pragma once

#include <QStringList>

// The note in the working copy of a project: which project that is, and which of its files were deleted in
// the copy but not yet from the project.
struct TReferenceFile
{
    static constexpr auto Name = "__reference_project__";

    QString ProjectBase; // full name without extension; empty for a project that was never saved
    QStringList Deleted;
    bool HasVersion = true; // some kinds of project have notes without a version

    // An empty note when there is no such file.
    static TReferenceFile Load(const QString& FileName);
    // Raises EProjectDir when it can't be written; the old note stays then.
    void Save(const QString& FileName) const;
};
