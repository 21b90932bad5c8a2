#pragma once

#include <QString>

// A full path as users of this system write it. Other texts stay as they are.
QString ShownPath(const QString& Text);
