#include "platform/LibraryFiles.h"

#include <QDir>

// Libraries are of 32 bits, and projects name these. "Clay64.dll" is the same as "Clay.dll" for 64 bits.
std::vector<TLibraryFile> FindLibraryFiles(const QString& Folder)
{
    const QString Extension = ".dll", Extension64 = "64.dll";
    std::vector<TLibraryFile> Result;
    for (const QFileInfo& File : QDir(Folder).entryInfoList({"*.dll"}, QDir::Files, QDir::Name)) {
        const QString FileName = QDir::toNativeSeparators(File.absoluteFilePath());
        if (!FileName.endsWith(Extension64, Qt::CaseInsensitive))
            Result.push_back({FileName, File.fileName(), "sorvik-udsm32"});
        else if (const QString Name = File.fileName().chopped(Extension64.size()) + Extension;
                 !File.dir().exists(Name))
            Result.push_back({FileName, Name, "sorvik-udsm"});
    }
    return Result;
}
