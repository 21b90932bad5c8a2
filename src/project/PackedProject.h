#pragma once

#include "loading/LoadProgress.h"
#include "platform/SvkException.h"

#include <QStringList>

class EPackedProject : public ESvkException
{
    using ESvkException::ESvkException;
};

struct TUnpackLimits
{
    int MaxEntries = 200'000;
    qint64 MaxBytes = qint64(512) << 30; // the free space of the disk limits it, too
};

// A project packed as a zip file. It is unpacked into the folder in which it lies. Only what is named after a
// project in it is unpacked ("Dam.SVK", "Dam.DTA/..."): that folder also holds the user's other files.
class TPackedProject
{
public:
    // By its extension: ".SVKZIP" or ".QK3ZIP", case-insensitive.
    static bool IsPacked(const QString& FileName);

    // Reads the table of contents. Throws EPackedProject for what is no zip file, exceeds the limits, or
    // holds no project, or anything but files and folders inside the target folder.
    explicit TPackedProject(const QString& FileName, const TUnpackLimits& Limits = {});

    // The files and folders beside the zip file that Unpack would replace.
    QStringList Conflicts() const;
    // The project file that Unpack produces: the one named like the zip file, else the first in it.
    QString ProjectFileName() const;

    // All or nothing: the folder changes only after everything was extracted. Returns false when Progress
    // cancelled it. Throws EPackedProject.
    [[nodiscard]] bool Unpack(const TLoadProgress& Progress = {}) const;

private:
    bool ExtractTo(const QString& Folder, const TLoadProgress& Progress) const;
    void MoveIntoPlace(const QString& Extracted) const;

    QString FFileName;
    QString FFolder;       // ends with "/"
    QStringList FTopNames; // of the files and folders that are unpacked
    int FEntryCount = 0;
    qint64 FBytes = 0;
};
