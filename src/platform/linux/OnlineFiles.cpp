#include "platform/OnlineFiles.h"

// Each client has a file system or a kind of placeholder of its own.
TFilePlace PlaceOf(const QString&)
{
    return TFilePlace::Unknown;
}
