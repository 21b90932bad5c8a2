/*
 * Offers no installed video codecs: callers get an empty list.
 */
#include "platform/VideoCodec.h"

QList<std::shared_ptr<TVideoCodec>> InstalledVideoCodecs()
{
    return {};
}
