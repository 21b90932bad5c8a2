#pragma once

#include "platform/CompoundFile.h"

// Writes or replaces one stream of a compound file, creating the file and storages as needed. A stream with
// the prefix "W_" also replaces the one without it. Everything else is preserved, and the file is replaced
// atomically. Throws ECompoundFile on failure.
void WriteCompoundStream(const QString& FileName, const QString& Path, const QByteArray& Bytes);

// Writes a string in the form that ReadStreamString reads.
void WriteStreamString(QIODevice& Stream, const QString& Text);
