#include "platform/FileNames.h"

#include <algorithm>

#include <windows.h>

// What follows a colon would be written unseen into another file, "Dam 12" instead of "Dam 12:30.avi".
QString ReasonAgainstFileName(const QString& Name)
{
    const auto IsForbidden = [](QChar Character) { return QStringView(u"\"*/:<>?\\|").contains(Character); };
    return std::ranges::any_of(Name, IsForbidden) ? qt_error_string(ERROR_INVALID_NAME) : QString();
}
