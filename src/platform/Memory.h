#pragma once

#include <QtGlobal>

// The bytes available without swapping. The system overcommits, so allocating more may succeed and then get
// the process killed.
qint64 AvailableMemory();
