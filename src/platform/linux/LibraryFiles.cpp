/*
 * Lists the *.so files directly in a folder, sorted by name, all with the same third field.
 */
#include "platform/LibraryFiles.h"

#include <QDir>

std::vector<TLibraryFile> FindLibraryFiles(const QString& Folder)
{
    std::vector<TLibraryFile> Result;
    for (const QFileInfo& File : QDir(Folder).entryInfoList({"*.so"}, QDir::Files, QDir::Name))
        Result.push_back({File.absoluteFilePath(), File.fileName(), "sorvik-udsm"});
    return Result;
}
