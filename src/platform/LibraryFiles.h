#pragma once

#include <QString>

#include <vector>

// A library in a folder of the user's.
struct TLibraryFile
{
    QString FileName;
    QString Name;   // as projects store it
    QString Helper; // the program beside this one that can load it
};

// In the order of their names.
std::vector<TLibraryFile> FindLibraryFiles(const QString& Folder);
