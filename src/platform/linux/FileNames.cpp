#include "platform/FileNames.h"

QString ReasonAgainstFileName(const QString&)
{
    return {}; // creating it says so at once
}
