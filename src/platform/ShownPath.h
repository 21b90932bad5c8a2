#pragma once

#include <QString>

// A full path as users of this system write it. Other texts stay as they are.
QString ShownPath(const QString& Text);

// So many characters may a full path have that the file manager and word processors of this system open.
int LongestCommonPath();
