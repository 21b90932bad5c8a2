#include "platform/ShownPath.h"

#include <QDir>

// Other programs put "\\?\" before long paths.
QString ShownPath(const QString& Text)
{
    const bool IsPath = Text.startsWith("//") || Text.startsWith(R"(\\)") || Text.indexOf(":/") == 1;
    return IsPath ? QDir::toNativeSeparators(QDir::fromNativeSeparators(Text)) : Text;
}
