/*
 * Takes a picture of a folder as a map from path to hash, so that a test can compare two of them
 * to see what was added, removed or changed. Two helpers read and write the bytes of a single
 * file.
 */
#pragma once

#include <QCryptographicHash>
#include <QDirIterator>
#include <QFile>

#include <map>
#include <string>

// Every file and folder below Folder, hidden ones included, with a hash of its bytes.
inline std::map<std::string, std::string> FolderHashes(const QString& Folder)
{
    std::map<std::string, std::string> Hashes;
    QDirIterator Entries(Folder, QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot,
                         QDirIterator::Subdirectories);
    while (Entries.hasNext()) {
        QFile File(Entries.next());
        QCryptographicHash Hash(QCryptographicHash::Md5);
        // A folder adds no bytes, so it has the hash of an empty file and still appears in the
        // map.
        if (Entries.fileInfo().isFile() && File.open(QIODevice::ReadOnly))
            Hash.addData(&File);
        // Relative paths let the pictures of two different folders be compared.
        Hashes[QDir(Folder).relativeFilePath(File.fileName()).toStdString()] =
            Hash.result().toHex().toStdString();
    }
    return Hashes;
}

inline QByteArray BytesOfFile(const QString& FileName)
{
    QFile File(FileName);
    return File.open(QIODevice::ReadOnly) ? File.readAll() : QByteArray();
}

inline void WriteBytes(const QString& FileName, const QByteArray& Bytes)
{
    // Opening it this way empties an existing file first.
    if (QFile File(FileName); File.open(QIODevice::WriteOnly))
        File.write(Bytes);
}
