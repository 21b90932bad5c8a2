#pragma once

#include "platform/CompoundFile.h"

// Puts a stream into a compound file, in place of one of that path. The file and the storages on the way are
// made when they are missing. A stream in the newer form, with "W_" in front of its name, takes the place of
// the older one without. Everything else stays, and the old file does until the new one is complete; raises
// ECompoundFile when that fails.
void WriteCompoundStream(const QString& FileName, const QString& Path, const QByteArray& Bytes);

// A text as ReadStreamString reads it.
void WriteStreamString(QIODevice& Stream, const QString& Text);
