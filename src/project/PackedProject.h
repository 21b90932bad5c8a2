#pragma once

#include "loading/LoadProgress.h"
#include "platform/SvkException.h"

#include <QStringList>

class TTemporaryFolder;

class EPackedProject : public ESvkException
{
    using ESvkException::ESvkException;
};

struct TUnpackLimits
{
    int MaxEntries = 200'000;
    qint64 MaxBytes = qint64(512) << 30; // the free space of the disk limits it, too
};

// A project packed as a zip file. It is unpacked into the folder in which it lies, unless another is chosen.
// Only what is named after a project in it is unpacked ("Dam.SVK", "Dam.DTA/..."): that folder also holds the
// user's other files. In the zip file one folder may lie around all that; it is left out.
class TPackedProject
{
public:
    // By its extension: ".SVKZIP" or ".QK3ZIP", case-insensitive.
    static bool IsPacked(const QString& FileName);

    // Reads the table of contents. Throws EPackedProject for what is no zip file, exceeds the limits, or
    // holds no project, or anything but files and folders inside the target folder.
    explicit TPackedProject(const QString& FileName, const TUnpackLimits& Limits = {});

    const QString& Folder() const { return FFolder; } // ends with "/"
    void UnpackInto(const QString& Folder);

    // The files and folders there that Unpack would replace.
    QStringList Conflicts() const;
    // Whether they are what Unpack would write. The user's own files (views, annotations) may differ.
    bool IsUnpacked() const;
    // The project file that Unpack produces: the one named like the zip file, else the first in it.
    QString ProjectFileName() const;

    // All or nothing: the folder changes only after everything was extracted. Returns false when Progress
    // cancelled it. Throws EPackedProject.
    [[nodiscard]] bool Unpack(const TLoadProgress& Progress = {}) const;
    // Unpacks only the lists of the user's work, and what says where they lie. Returns the project file
    // there.
    QString UnpackLists(const TTemporaryFolder& Folder) const;

private:
    enum class TPart { All, Lists };

    // Where the entry belongs in the target folder; empty if it is no part of a project.
    QString TargetOf(const QString& Path) const;
    bool ExtractTo(const QString& Folder, TPart Part, const TLoadProgress& Progress) const;
    bool MoveIntoPlace(const QString& Extracted, const TLoadProgress& Progress) const;

    QString FFileName;
    QString FFolder;
    QString FAround;       // the folder around the project in the zip file, with "/"; empty without one
    QStringList FTopNames; // of the files and folders that are unpacked
    int FEntryCount = 0;
    qint64 FBytes = 0;
};
