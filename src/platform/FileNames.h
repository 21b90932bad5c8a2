#pragma once

#include <QString>

// The system's reason why no file can have that name, without a folder. Empty if one can.
QString ReasonAgainstFileName(const QString& Name);
