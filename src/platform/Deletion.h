#pragma once

#include <QString>

#include <cstdint>

// Nothing else in this program deletes a folder with its contents. Other users may be able to write where it
// lies, and put a link in its place at any moment: so these functions work on open folders and follow no
// link.

// Deletes a file and returns whether it succeeded. Throws for a puffer file (*.PUF), which must never be
// deleted.
bool SafeDeleteFile(const QString& FileName);
void RefusePuffer(const QString& FileName);

// Deletes a folder's contents, and DeleteDirectoryTree the folder too, under the same rule; returns whether
// everything was deleted. Refuses a link, a root, and an empty name, which would mean the current folder.
bool DeleteDirectoryContents(const QString& Folder);
bool DeleteDirectoryTree(const QString& Folder);

// A new private folder for temporary files, which is deleted with this object.
class TTemporaryFolder
{
public:
    // Its path is the stem with six more characters.
    explicit TTemporaryFolder(const QString& Stem);
    ~TTemporaryFolder();
    Q_DISABLE_COPY_MOVE(TTemporaryFolder)

    bool IsValid() const { return FHandle >= 0; }
    const QString& ErrorString() const { return FError; }

    const QString& Path() const { return FPath; }
    // Leads to this folder also when another one has got its name. Use it where other users can write.
    QString OpenPath() const;

    // It stays when this object goes.
    void Keep() { FIsKept = true; }
    bool IsKept() const { return FIsKept; }

    // Deletes those with this stem that are a day old and whose program has ended.
    static void DeleteLeftovers(const QString& Stem);

private:
    QString FPath, FError;
    std::intptr_t FHandle = -1; // of the system, for the open folder
    bool FIsKept = false;
};
