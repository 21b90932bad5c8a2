#pragma once

#include "core/MulticastEvent.h"
#include "storage/project/UserFile.h"

#include <QStringList>

// Decides when the user's files of a project are saved: at every change that their lists announce, and once
// more before anything closes. Nothing else saves them.
class TUserFiles
{
public:
    // The file's contents change with this event. Name says what it holds.
    TUserFile& Add(const QString& Name, TMulticastEvent<>& Changed, TUserFile::TPrepare Prepare);
    // Is called with name and reason when a file could not be saved and nobody has asked the user about it.
    std::function<void(const QString& Name, const QString& Problem)> OnFailed;

    // Call this before the project closes or is opened again, while everything is still there. Saves what is
    // not saved yet, or not any more; when that fails, AskUser decides. False means "not saved, stay open".
    [[nodiscard]] bool PrepareClosing();
    std::function<bool()> AskUser;

    // --- For AskUser
    // Returns whether everything is saved. Problems says what is not, and why.
    [[nodiscard]] bool SaveAll();
    QStringList Problems() const;
    // Writes copies of what is not saved into a new folder inside Parent, and returns its name. Throws when
    // one of them fails, after the others are written.
    QString WriteCopies(const QString& Parent, const QString& Name) const;

    // The project closes now, whatever happens.
    void Close();

private:
    std::vector<std::unique_ptr<TUserFile>> FFiles;
    std::vector<TEventLink> FLinks;
    bool FIsLossAccepted = false;
};
