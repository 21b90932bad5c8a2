#pragma once

#include <QString>

// Hides a file or folder that means nothing to the user, where a dot before its name doesn't do that.
void HideFile(const QString& FileName);
