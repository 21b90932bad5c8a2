#pragma once

#include <QtGlobal>

// Bytes that programs can still use without pushing others out. The system promises more than it has and ends
// a program that takes it at its word.
qint64 AvailableMemory();
