#pragma once

#include <QString>

// Deletes a file and answers whether that worked. Puffer files (*.PUF) are never deleted: asking raises an
// exception.
bool SafeDeleteFile(const QString& FileName);

// Copies a file and answers whether that worked. An existing destination is replaced only by a complete copy.
bool CopyFileTo(const QString& Source, const QString& Destination, bool FailIfExists);
