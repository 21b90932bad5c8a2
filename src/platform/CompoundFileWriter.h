#pragma once

#include "platform/CompoundFile.h"

#include <vector>

// Writes or replaces one stream of a compound file, creating the file and storages as needed. A stream with
// the prefix "W_" also replaces the one without it. Everything else is preserved, and the file is replaced
// atomically. Throws ECompoundFile on failure.
void WriteCompoundStream(const QString& FileName, const QString& Path, const QByteArray& Bytes);

// A storage with what is in it, or a stream.
struct TCompoundElement
{
    QString Name;
    bool IsStorage = true;
    QByteArray Bytes;
    std::vector<TCompoundElement> Children;
};
// The contents of a file that has the children of Root. Throws ECompoundFile on failure.
QByteArray CompoundFileOf(const TCompoundElement& Root);

// Writes a string in the form that ReadStreamString reads.
void WriteStreamString(QIODevice& Stream, const QString& Text);
