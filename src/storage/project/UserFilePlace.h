#pragma once

#include "platform/ProjectFs.h"

#include <QFileInfo>

// Where a list of the user's work lies: in the project, also while a working copy is open, because that may
// end without being saved.
struct TUserFilePlace
{
    QString Home;   // also before it is there
    QString Copy{}; // of another program, in the working copy; it counts as a conflict copy
    // It lies in a data folder. Elsewhere, lists with similar names are those of other projects.
    bool HasConflictCopies = false;

    // Not from a listing that was read before another program created the file.
    static QString Find(const QString& FileName)
    {
        const QFileInfo File(FileName);
        return File.exists() || File.isSymLink() ? FileName : ProjectFs::Find(FileName);
    }
    // What clients that synchronise folders make of a list that two users have saved at the same time: one
    // stays, and the other lies beside it as "Dam-PC.SVS", "Dam (conflicted copy 2026-12-31).SVS" or
    // "Dam.sync-conflict-20261231-104500-ABCDEFG.SVS". Only its contents say whether it is a list.
    // "Dam.SVS" beside "data.SVS" is one, too: the input program gives the files of a project that name,
    // while a colleague without a connection still writes the former one. The other way round, "data.SVS" is
    // a copy that other programs leave behind each time, with all that was deleted since.
    QStringList ConflictCopies() const;
    // A new name of that kind, which counts everywhere.
    QString NameOfCopy() const;
};
