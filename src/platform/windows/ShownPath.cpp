/*
 * Brings paths into the form that users see, and tells how long a path may commonly be.
 */
#include "platform/ShownPath.h"

#include <QDir>

#include <windows.h>

// Other programs put "\\?\" before long paths.
QString ShownPath(const QString& Text)
{
    const bool IsPath = Text.startsWith("//") || Text.startsWith(R"(\\)") || Text.indexOf(":/") == 1;
    return IsPath ? QDir::toNativeSeparators(QDir::fromNativeSeparators(Text)) : Text;
}

int LongestCommonPath()
{
    // MAX_PATH counts the terminating null character too.
    return MAX_PATH - 1;
}
