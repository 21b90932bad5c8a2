#pragma once

#include "platform/ProjectFs.h"

#include <QFileInfo>

// Where a list of the user's work lies. It belongs in the project. A working copy may have one, too, which
// takes precedence, replaces the project's when the copy is saved, and is lost when the copy ends without.
struct TUserFilePlace
{
    QString Home;                 // in the project, also before it is there
    QString Copy{};               // the same in the working copy; empty without one
    bool IsHomeWritable = true;   // else the copy takes the list for now
    bool IsDeletedInCopy = false; // saving the copy deletes the project's
    // It lies in a data folder. Elsewhere, lists with similar names are those of other projects.
    bool HasConflictCopies = false;

    // Not from a listing that was read before another program created the file.
    static QString Find(const QString& FileName)
    {
        const QFileInfo File(FileName);
        return File.exists() || File.isSymLink() ? FileName : ProjectFs::Find(FileName);
    }
    // Where it is now, or will be.
    const QString& File() const { return Find(Copy).isEmpty() && !Home.isEmpty() ? Home : Copy; }
    // Where changes are saved.
    const QString& Target() const { return IsHomeWritable ? Home : Copy; }
    // The working copy has a list that belongs in the project.
    bool HasToComeHome() const { return IsHomeWritable && !Find(Copy).isEmpty(); }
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
