#pragma once

#include <QString>
#include <QStringList>

#include <memory>

// Case-insensitive file lookup: projects come from Windows, where "Dam.Q2D" and "DAM.q2d" are one file.
// Folder listings are cached until the folder changes, so hundreds of lookups are cheap. Thread-safe.
namespace ProjectFs {
// The path of a file or folder as spelled on disk; empty if it does not exist. Every path component is
// case-insensitive, and "\" is a separator like "/". If two names differ only in case, the exact match wins.
QString Find(const QString& Path);
inline bool Exists(const QString& Path)
{
    return !Find(Path).isEmpty();
}

// The path to write a file to: the existing file, or else the new name in the folder as spelled on disk.
QString Target(const QString& Path);

// The names of the files in a folder, without sub-folders, sorted case-insensitively.
QStringList FileNames(const QString& Folder);

// While one exists, this thread looks at each folder once, however many names it asks for. It is for
// questions about many files at one moment: write nothing and handle no events meanwhile.
class TOneLook
{
public:
    explicit TOneLook(bool IsWanted = true);
    ~TOneLook();
    Q_DISABLE_COPY_MOVE(TOneLook)

private:
    struct TSeen;
    const std::unique_ptr<TSeen> FSeen; // null within another one
};
} // namespace ProjectFs
