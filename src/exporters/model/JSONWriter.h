#pragma once

#include "exporters/ExportFile.h"

#include <functional>

// Writes an indented JSON document as a stream, so that a large mesh is never held as a tree. Inside an array
// the names are empty.
//
//     Writer.Object({}, [&] { Writer.Array(u"nodes", [&] { Writer.Integer({}, 1); }); });
class TJSONWriter
{
public:
    explicit TJSONWriter(TExportFile& File) : FFile(File) {}

    void Object(QStringView Name, const std::function<void()>& WriteMembers);
    void Array(QStringView Name, const std::function<void()>& WriteItems);
    void Integer(QStringView Name, int Value);
    void Real(QStringView Name, double Value); // NaN and infinity are null
    void Text(QStringView Name, QStringView Value);
    void Boolean(QStringView Name, bool Value);
    void Point(QStringView Name, const TSvkPoint& Value); // an object of "x" and "y"

private:
    void Write(QStringView Name, QStringView Token);
    void Nest(QStringView Name, QStringView Brackets, const std::function<void()>& WriteContents);
    void NewLine();

    TExportFile& FFile;
    int FDepth = 0;
    bool FIsFirst = true; // in its object or array
};
